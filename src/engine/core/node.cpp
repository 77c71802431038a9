/*
 * Keeps the tree of nodes: who is whose child, which nodes are active and where each stands in the
 * world. Local pose and scale are the source; `UpdateWorld` and `WorldInverse` derive cached
 * matrices from them on demand, and `TransformChanged` marks those caches stale down the tree.
 * Switching, moving and destroying a node meet in `UpdateActivity`, which tells the components.
 * Since callbacks may change the tree at that point, links and flags are set before it is called.
 */
#include "engine/core/node.h"

#include "engine/core/component_runner.h"
#include "engine/core/log.h"
#include "engine/core/scene_tree.h"

namespace Torvella::Engine {

Node& Node::Create(std::string_view name, Node* parent) {
	Node& node = *new Node;
	node.name = name;
	node.parent = parent;
	node.activeInTree = !parent || parent->activeInTree;
	// `Siblings` chooses its list by `parent`, which must therefore be set first. From here on the
	// tree owns the node.
	node.Siblings().push_back(&node);
	return node;
}

// Frees the whole subtree but does not take the node out of its sibling list; `Destroy` does that
// beforehand.
Node::~Node() {
	for (Component* component : components) delete component;
	for (Node* child : children) delete child;
}

void Node::SetLayerBelow(int newLayer) {
	layer = newLayer;
	for (Node* child : children) child->SetLayerBelow(newLayer);
}

// The tree

std::vector<Node*>& Node::Siblings() {
	if (parent) return parent->children;
	return kept ? SceneTree::KeptRoots() : SceneTree::Roots();
}

Node& Node::Root() {
	Node* at = this;
	while (at->parent) at = at->parent;
	return *at;
}

bool Node::IsBelow(const Node& other) const {
	for (const Node* at = this; at; at = at->parent)
		if (at == &other) return true;
	return false;
}

void Node::SetParent(Node* newParent, Keep keep) {
	if (destroyed || newParent == parent) return;
	// `IsBelow` counts the node itself, so this also refuses a node as its own parent. A loop
	// would make the walks along parents and children endless.
	if (newParent && newParent->IsBelow(*this)) {
		Log::Error("[Engine] '" + name + "' can't be put below itself");
		return;
	}
	// Copied before the parent changes, since afterwards both would be worked out from the new
	// one.
	const Mat4 oldWorld = World();
	const Quat rotation = Rotation();
	// Leave the old list before `parent` and `kept` change, because `Siblings` looks at both. A
	// kept root that is given a parent thereby stops being kept.
	std::erase(Siblings(), this);
	parent = newParent;
	++orderVersion;
	kept = false;
	Siblings().push_back(this);
	if (keep == Keep::WorldPose) {
		const Mat4 relative = parent ? parent->WorldInverse() * oldWorld : oldWorld;
		localPosition = DVec3(relative[3]);
		localRotation = RotationBelow(parent, rotation);
		// Taking the rotation out leaves the scale on the diagonal. Skew from unevenly scaled
		// parents lies beside it and is dropped, as a local scale can't express it.
		const glm::mat3 scaled = glm::mat3_cast(glm::conjugate(localRotation)) * glm::mat3(relative);
		for (int axis = 0; axis < 3; ++axis) // below a parent of scale 0 it keeps its own
			if (scaled[axis][axis] != 0) localScale[axis] = scaled[axis][axis];
	}
	TransformChanged();
	UpdateActivity();
}

int Node::SiblingIndex() const {
	const std::vector<Node*>& siblings = const_cast<Node*>(this)->Siblings();
	return int(std::find(siblings.begin(), siblings.end(), this) - siblings.begin());
}

void Node::SetSiblingIndex(int index) {
	if (destroyed) return;
	std::vector<Node*>& siblings = Siblings();
	std::erase(siblings, this);
	// The limit is the count without this node: with three siblings, index 9 becomes 2, the last
	// place.
	siblings.insert(siblings.begin() + std::clamp(index, 0, int(siblings.size())), this);
	++orderVersion;
}

void Node::KeepAcrossScenes() {
	if (parent || kept || destroyed) return;
	std::erase(Siblings(), this);
	kept = true;
	Siblings().push_back(this);
}

// Look-ups

Node* Node::Find(std::string_view wanted, Which which) {
	// An inactive node hides its whole subtree from this search.
	if (which == Which::ActiveOnly && !activeInTree) return nullptr;
	if (name == wanted) return this;
	for (Node* child : children)
		if (Node* found = child->Find(wanted, which)) return found;
	return nullptr;
}

Node* Node::Child(std::string_view wanted) const {
	for (Node* child : children)
		if (child->name == wanted) return child;
	return nullptr;
}

Node* Node::ChildAt(std::string_view path) const {
	const size_t slash = path.find('/');
	// "Arm/Hand" looks for the child "Arm" and asks it for "Hand". Only the first child of a name
	// is followed; there is no return to a second "Arm".
	Node* child = Child(path.substr(0, slash));
	return child && slash != path.npos ? child->ChildAt(path.substr(slash + 1)) : child;
}

Node* Node::FindActive(std::string_view name) {
	for (const std::vector<Node*>* roots : {&SceneTree::Roots(), &SceneTree::KeptRoots()})
		for (Node* root : *roots)
			if (Node* found = root->Find(name, Which::ActiveOnly)) return found;
	return nullptr;
}

// Components and activity

void Node::Attach(Component& component, uint32_t callbacks, int frameOrder, int lateOrder) {
	// The component must come from `new`: the node's destructor deletes it. Owner, callbacks and
	// orders are in place before `Create` gets to see it.
	component.owner = this;
	component.callbacks = callbacks;
	component.frameOrder = frameOrder;
	component.lateOrder = lateOrder;
	components.push_back(&component);
	ComponentRunner::Create(component);
	component.created = true;
	component.UpdateRunning();
}

void Node::SetActive(bool on) {
	activeSelf = on;
	UpdateActivity();
}

void Node::UpdateActivity() {
	const bool active = activeSelf && !destroyed && (!parent || parent->activeInTree);
	// No change here means none below, so the walk and the callbacks are spared.
	if (active == activeInTree) return;
	std::vector<Handle<Component>> affected;
	const auto spread = [&](const auto& self, Node& at) -> void {
		// The flags of the whole subtree change before the first component hears of it, so a
		// callback doesn't meet a half-switched tree. Children switched off themselves were
		// inactive and stay so.
		at.activeInTree = active;
		affected.insert(affected.end(), at.components.begin(), at.components.end());
		for (Node* child : at.children)
			if (child->activeSelf) self(self, *child);
	};
	spread(spread, *this);
	// A callback may destroy, move or switch any of them: each looks at its own state when its turn comes.
	for (const Handle<Component>& component : affected) {
		if (component) component->UpdateRunning();
		// Tested again because the call before may have destroyed the component or switched its
		// node back on.
		if (component && !component->owner->activeInTree) component->StopRoutines();
	}
}

void Node::Destroy() { Destroy(false); }
void Node::DestroyNow() { Destroy(true); }
void Node::Destroy(bool freeNow) {
	if (destroyed) return;
	// Set before the callbacks, so that a second `Destroy` from one of them returns at once; it
	// also makes `UpdateActivity` count the node as inactive.
	destroyed = true;
	std::erase(Siblings(), this); // `parent` stays readable for the callbacks
	UpdateActivity();
	SceneTree::End(*this);
	parent = nullptr;
	SceneTree::Bury(*this, freeNow);
}

void Node::DestroyChildren() {
	// Walks a copy, as each `Destroy` takes a child out of `children`; the handles notice children
	// that an earlier callback destroyed.
	for (const Handle<Node>& child : std::vector<Handle<Node>>(children.begin(), children.end()))
		if (child) child->Destroy();
}

// Transform

void Node::SetLocalPosition(Vec3 position) {
	if (DVec3(position) == localPosition) return;
	localPosition = position;
	TransformChanged();
}
void Node::SetLocalRotation(const Quat& rotation) {
	const Quat unit = glm::normalize(rotation);
	if (unit == localRotation) return;
	localRotation = unit;
	TransformChanged();
}
void Node::SetLocalScale(Vec3 scale) {
	if (scale == localScale) return;
	localScale = scale;
	TransformChanged();
}
void Node::SetLocalPose(Vec3 position, const Quat& rotation) {
	SetLocalPosition(position);
	SetLocalRotation(rotation);
}

void Node::TransformChanged() {
	// Below a stale node all is stale already, since a child's update refreshes its parent first.
	// Repeated moves between two reads thus walk the subtree once.
	if (worldStale) return;
	worldStale = true;
	for (Node* child : children) child->TransformChanged();
}

static Vec3 Signs(Vec3 v) { return {v.x < 0 ? -1 : 1, v.y < 0 ? -1 : 1, v.z < 0 ? -1 : 1}; }

/// The rotation as it appears in a frame that is mirrored along the axes whose sign is -1.
static Quat Mirrored(const Quat& q, Vec3 signs) {
	// Each component takes the signs of the other two axes: mirrored along x, a turn about x stays
	// and turns about y and z reverse.
	return {q.w, q.x * signs.y * signs.z, q.y * signs.x * signs.z, q.z * signs.x * signs.y};
}

void Node::UpdateWorld() const {
	static uint64_t lastVersion = 0;
	world = Compose(LocalPosition(), localRotation, localScale);
	worldPosition = localPosition;
	worldRotation = localRotation;
	mirror = Signs(localScale);
	if (parent) {
		// The position is worked out separately in doubles and then replaces the matrix's
		// translation, which has only float precision.
		worldPosition = parent->ToExactWorld(LocalPosition());
		world = parent->World() * world;
		world[3] = Vec4(Vec3(worldPosition), 1);
		// The parent's mirroring is moved past the local rotation, so that `worldRotation` stays a
		// pure rotation and the signs gather in `mirror`.
		worldRotation = parent->worldRotation * Mirrored(localRotation, parent->mirror);
		mirror *= parent->mirror;
	}
	worldStale = false;
	inverseStale = true;
	// One counter serves all nodes, so an equal version means that the same result is still in
	// place.
	version = ++lastVersion;
}

const Mat4& Node::WorldInverse() const {
	World();
	if (!inverseStale) return worldInverse;
	// Scale 0 (something that grows out of nothing) has no inverse: there every point is taken for the origin.
	const auto inverse = [](float scale) { return scale == 0 ? 0 : 1 / scale; };
	const Vec3 unscale{inverse(localScale.x), inverse(localScale.y), inverse(localScale.z)};
	// The inverse of translation · rotation · scale is each part undone in reverse order; the
	// conjugate undoes a unit rotation.
	worldInverse = glm::scale(Mat4(1), unscale) * glm::mat4_cast(glm::conjugate(localRotation)) *
				   glm::translate(Mat4(1), -LocalPosition());
	if (parent) worldInverse = worldInverse * parent->WorldInverse();
	inverseStale = false;
	return worldInverse;
}

uint64_t Node::TransformVersion() const {
	World();
	return version;
}

Quat Node::Rotation() const {
	World();
	return worldRotation;
}

Vec3 Node::Scale() const {
	const glm::mat3 scaled = glm::mat3_cast(glm::conjugate(Rotation())) * glm::mat3(World());
	return {scaled[0][0], scaled[1][1], scaled[2][2]};
}

Quat Node::RotationBelow(const Node* newParent, const Quat& rotation) const {
	if (!newParent) return rotation;
	// Reverses the step in `UpdateWorld`. Mirroring twice by the same signs changes nothing, so
	// `Mirrored` undoes itself.
	return glm::normalize(Mirrored(glm::conjugate(newParent->Rotation()) * rotation, newParent->mirror));
}

Vec3 Node::ToLocal(Vec3 worldPoint) const { return VectorToLocal(Vec3(DVec3(worldPoint) - ExactPosition())); }
void Node::SetExactPose(DVec3 position, const Quat& rotation) {
	// Subtracting in doubles before narrowing saves small distances far out: near 1,000,000 floats
	// are 0.0625 apart, yet an offset of 0.01 from the parent survives.
	const DVec3 local = parent ? DVec3(parent->VectorToLocal(Vec3(position - parent->ExactPosition()))) : position;
	if (local != localPosition) {
		localPosition = local;
		TransformChanged();
	}
	SetRotation(rotation);
}
void Node::SetPosition(Vec3 position) { SetLocalPosition(parent ? parent->ToLocal(position) : position); }
void Node::SetRotation(const Quat& rotation) { SetLocalRotation(RotationBelow(parent, rotation)); }
void Node::SetPose(Vec3 position, const Quat& rotation) {
	SetPosition(position);
	SetRotation(rotation);
}

Vec3 Node::DirectionToLocal(Vec3 direction) const { return glm::conjugate(Rotation()) * direction; }

void Node::RotateAbout(Vec3 worldPoint, Vec3 worldAxis, float degrees) {
	const Quat turn = AngleAxis(degrees, worldAxis);
	// The offset from the point turns along with the node: 2 metres along +z, turned by 90 about
	// `Up`, becomes 2 metres along +x.
	SetPose(worldPoint + turn * (Position() - worldPoint), turn * Rotation());
}

void Node::LookAt(Vec3 worldPoint, Vec3 up) {
	const Vec3 direction = Normalise(worldPoint - Position());
	// Standing on the point itself there is no direction, and the rotation stays.
	if (direction != Vec3(0)) SetRotation(LookRotation(direction, up));
}

} // namespace Torvella::Engine
