#pragma once

#include <cstdint>

#include "engine/core/object.h"
#include "engine/core/routine.h"

namespace Torvella::Engine {

class Node;

/// Behaviour of a node. Override the callbacks you need, in the public part (the engine calls only those that a type
/// overrides):
///
///     create      at once, inside `Node::Add`, before the caller has set any field
///     enable      at once after create when the node is active; again each time it becomes active
///     start       once, before its first active frame
///     fixed step  0..n times a frame, `Clock::FixedStep` apart
///     frame       every frame
///     late frame  every frame, after all frame callbacks and routines
///     GUI         the immediate-mode passes of a frame (engine/gui)
///     disable     when it or a parent goes inactive, and before destroy
///     destroy     once, inside the call that destroys it
class Component : public Object {
public:
	/// Frame callbacks (and fixed steps) and late callbacks run by these numbers, lowest first; equal ones in the order
	/// in which they were enabled. A type sets its own by declaring the same constant.
	static constexpr int FrameOrder = 0;
	static constexpr int LateOrder = 0;

	virtual void OnCreate() {}
	virtual void OnEnable() {}
	virtual void OnStart() {}
	virtual void OnFixedStep() {}
	virtual void OnFrame() {}
	virtual void OnLateFrame() {}
	virtual void OnGui() {}
	virtual void OnDisable() {}
	virtual void OnDestroy() {}
	virtual void OnPause(bool paused) { (void)paused; }
	virtual void OnQuit() {}

	Node& node() const { return *owner; }
	bool Enabled() const { return enabled; }
	void SetEnabled(bool on);
	bool Running() const { return running; } // enabled, and the node is active with all its parents

	/// Runs the routine: its first part inside this call, the rest once a frame. It ends with this component, and when
	/// the node goes inactive; on an inactive node it does not begin.
	RoutineRef Run(Routine routine);
	void StopRoutines();

	/// Destroys this component alone; see Node::Destroy.
	void Destroy();
	void DestroyNow();

	/// While one of these stands, the component and its node stay in memory, whatever is destroyed. Callbacks and
	/// routines have one; whoever calls a component in another way (a button's click) makes a local one. Never across a
	/// `co_await`.
	class InUse {
	public:
		explicit InUse(Component* component) : component(component), outer(innermost) { innermost = this; }
		~InUse() { innermost = outer; }
		InUse(const InUse&) = delete;
		InUse& operator=(const InUse&) = delete;

	private:
		friend class ComponentRunner;
		friend class SceneTree;
		Component* component;
		InUse* outer;
		static inline InUse* innermost = nullptr;
	};

protected:
	Component();
	~Component() override;

private:
	friend class Node;
	friend class ComponentRunner;
	friend class SceneTree;
	void UpdateRunning(); // calls enable or disable when `Running` has to change
	void Destroy(bool freeNow);

	Node* owner = nullptr;
	uint32_t callbacks = 0; // which callbacks the type overrides, see `Callback` in node.h
	int frameOrder = 0, lateOrder = 0;
	uint64_t turn = 0; // rises with every enabling in the process
	bool created = false, enabled = true, running = false, started = false, destroyed = false, hasRoutines = false;
};

} // namespace Torvella::Engine
