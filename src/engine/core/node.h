#pragma once

#include <span>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

#include "engine/core/component.h"
#include "engine/core/maths.h"

namespace Torvella::Engine {

/// Bits of the callbacks that a component type overrides; worked out by the compiler in `Node::Add`.
namespace Callback {
enum : uint32_t { Start = 1, FixedStep = 2, Frame = 4, LateFrame = 8, Gui = 16, Pause = 32, Quit = 64 };
template <class T>
constexpr uint32_t Of() {
	uint32_t bits = 0;
	if constexpr (!std::is_same_v<decltype(&T::OnStart), void (Component::*)()>) bits |= Start;
	if constexpr (!std::is_same_v<decltype(&T::OnFixedStep), void (Component::*)()>) bits |= FixedStep;
	if constexpr (!std::is_same_v<decltype(&T::OnFrame), void (Component::*)()>) bits |= Frame;
	if constexpr (!std::is_same_v<decltype(&T::OnLateFrame), void (Component::*)()>) bits |= LateFrame;
	if constexpr (!std::is_same_v<decltype(&T::OnGui), void (Component::*)()>) bits |= Gui;
	if constexpr (!std::is_same_v<decltype(&T::OnPause), void (Component::*)(bool)>) bits |= Pause;
	if constexpr (!std::is_same_v<decltype(&T::OnQuit), void (Component::*)()>) bits |= Quit;
	return bits;
}
} // namespace Callback

/// A named place in the scene tree, with a transform, components and children. The parent owns it, the scene owns its
/// roots; everyone else keeps a `Handle<Node>`.
class Node final : public Object {
public:
	/// A new active node at the parent's origin, or a root of the active scene.
	static Node& Create(std::string_view name, Node* parent = nullptr);

	std::string name;
	int layer = 0;                    // 0..31; cameras, lights and ray tests choose by it
	void SetLayerBelow(int newLayer); // this node and all below it

	// The tree.
	Node* Parent() const { return parent; }
	std::span<Node* const> Children() const { return children; } // in drawing order
	Node& Root();
	enum class Keep { WorldPose, LocalPose };
	void SetParent(Node* newParent, Keep keep = Keep::WorldPose); // null = a root of the scene
	int SiblingIndex() const;
	void SetSiblingIndex(int index);       // 0 = first; beyond the end = last
	bool IsBelow(const Node& other) const; // or the same
	/// Another number whenever a node got another parent or another place among its siblings: for lists in tree order.
	static uint64_t OrderVersion() { return orderVersion; }

	// Look-ups: exact names, depth first, the node itself included, first one wins.
	enum class Which { All, ActiveOnly };
	Node* Find(std::string_view name, Which which = Which::All);
	Node* Child(std::string_view name) const; // direct child
	/// The child at "a/b/c" below this node.
	Node* ChildAt(std::string_view path) const;
	static Node* FindActive(std::string_view name); // among all active nodes of the process

	// Components.
	template <class T>
	T& Add();
	template <class T>
	T* Get() const; // first one on this node
	template <class T>
	T& GetOrAdd() {
		T* found = Get<T>();
		return found ? *found : Add<T>();
	}
	template <class T>
	T* GetInParents() const; // this node or the nearest parent that has one
	template <class T>
	T* GetBelow(Which which = Which::All) const;
	template <class T>
	std::vector<T*> AllBelow(Which which = Which::All) const; // in tree order
	std::span<Component* const> Components() const { return components; }

	// Activity.
	bool ActiveSelf() const { return activeSelf; }
	bool Active() const { return activeInTree; } // with all its parents
	void SetActive(bool on);

	/// Hides and detaches the node, runs the disable and destroy callbacks below it and empties every handle, all
	/// inside the call. The memory goes at the end of the frame; with `DestroyNow` at once, unless one of its callbacks
	/// is running.
	void Destroy();
	void DestroyNow();
	void DestroyChildren(); // all of them, as `Destroy`
	/// Survives scene changes, with everything below. Only a root can; for others it does nothing.
	void KeepAcrossScenes();

	// Transform, relative to the parent.
	Vec3 LocalPosition() const { return Vec3(localPosition); }
	Quat LocalRotation() const { return localRotation; }
	Vec3 LocalScale() const { return localScale; }
	void SetLocalPosition(Vec3 position);
	void SetLocalRotation(const Quat& rotation);
	void SetLocalEuler(Vec3 degrees) { SetLocalRotation(Euler(degrees)); }
	void SetLocalScale(Vec3 scale);
	void SetLocalScale(float scale) { SetLocalScale(Vec3(scale)); }
	void SetLocalPose(Vec3 position, const Quat& rotation);

	// Transform in the world.
	Vec3 Position() const { return Vec3(World()[3]); }
	Quat Rotation() const;
	Vec3 Scale() const; // overall scale along the node's own axes; exact while no parent is skewed
	void SetPosition(Vec3 position);
	void SetRotation(const Quat& rotation);
	void SetPose(Vec3 position, const Quat& rotation);
	const Mat4& World() const { // local to world
		if (worldStale) UpdateWorld();
		return world;
	}
	const Mat4& WorldInverse() const;
	/// Changes whenever the world transform does: what depends on it can keep its result.
	uint64_t TransformVersion() const;

	Vec3 ToWorld(Vec3 localPoint) const { return TransformPoint(World(), localPoint); }
	Vec3 ToLocal(Vec3 worldPoint) const;
	Vec3 DirectionToWorld(Vec3 local) const { return Rotation() * local; } // rotation only
	Vec3 DirectionToLocal(Vec3 world) const;
	Vec3 VectorToWorld(Vec3 local) const { return TransformVector(World(), local); } // with scale
	Vec3 VectorToLocal(Vec3 world) const { return TransformVector(WorldInverse(), world); }
	Vec3 RightAxis() const { return Rotation() * Engine::Right; }
	Vec3 UpAxis() const { return Rotation() * Engine::Up; }
	Vec3 ForwardAxis() const { return Rotation() * Engine::Forward; }

	// Kilometres from the origin a float steps by half a millimetre. A camera that looks at something from close by and
	// moves with it is placed exactly.
	DVec3 ExactPosition() const {
		World();
		return worldPosition;
	}
	DVec3 ToExactWorld(Vec3 localPoint) const { return ExactPosition() + DVec3(VectorToWorld(localPoint)); }
	void SetExactPose(DVec3 position, const Quat& rotation);

	void RotateAbout(Vec3 worldPoint, Vec3 worldAxis, float degrees);
	void LookAt(Vec3 worldPoint, Vec3 up = Engine::Up);

private:
	friend class Component;
	friend class ComponentRunner;
	friend class SceneTree;

	Node() = default;
	~Node() override;
	void Attach(Component& component, uint32_t callbacks, int frameOrder, int lateOrder);
	std::vector<Node*>& Siblings(); // the list in which this node stands
	void Destroy(bool freeNow);
	void UpdateActivity();
	void TransformChanged();
	void UpdateWorld() const;
	Quat RotationBelow(const Node* newParent, const Quat& worldRotation) const;
	template <class T>
	static T* As(Component* component) {
		if constexpr (std::is_final_v<T>)
			return typeid(*component) == typeid(T) ? static_cast<T*>(component) : nullptr;
		else
			return dynamic_cast<T*>(component);
	}

	static inline uint64_t orderVersion = 1;
	Node* parent = nullptr;
	std::vector<Node*> children;
	std::vector<Component*> components;
	bool activeSelf = true, activeInTree = false, kept = false, destroyed = false;

	DVec3 localPosition{0};
	Quat localRotation{1, 0, 0, 0};
	Vec3 localScale{1};
	// Worked out when asked for. Below a stale node all are stale.
	mutable bool worldStale = true, inverseStale = true;
	mutable uint64_t version = 0;
	mutable Mat4 world{1}, worldInverse{1};
	mutable DVec3 worldPosition{0};
	mutable Quat worldRotation{1, 0, 0, 0};
	mutable Vec3 mirror{1}; // signs of the overall scale, 1 or -1 each
};

template <class T>
T& Node::Add() {
	T* component = new T();
	Attach(*component, Callback::Of<T>(), T::FrameOrder, T::LateOrder);
	return *component;
}

template <class T>
T* Node::Get() const {
	for (Component* component : components)
		if (T* found = As<T>(component)) return found;
	return nullptr;
}

template <class T>
T* Node::GetInParents() const {
	for (const Node* at = this; at; at = at->parent)
		if (T* found = at->Get<T>()) return found;
	return nullptr;
}

template <class T>
T* Node::GetBelow(Which which) const {
	if (which == Which::ActiveOnly && !activeInTree) return nullptr;
	if (T* found = Get<T>()) return found;
	for (Node* child : children)
		if (T* found = child->GetBelow<T>(which)) return found;
	return nullptr;
}

template <class T>
std::vector<T*> Node::AllBelow(Which which) const {
	std::vector<T*> all;
	const auto gather = [&](const auto& self, const Node& at) -> void {
		if (which == Which::ActiveOnly && !at.activeInTree) return;
		for (Component* component : at.components)
			if (T* found = As<T>(component)) all.push_back(found);
		for (const Node* child : at.children) self(self, *child);
	};
	gather(gather, *this);
	return all;
}

} // namespace Torvella::Engine
