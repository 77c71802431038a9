/*
 * Keeps each UI rectangle in step with its parent's and carries word of changes up to the canvas.
 * Setters store a value and call Recalculate, which derives size and node position and goes down
 * to the children when the size has changed. Readings pass through Local, which catches up first
 * if the node order has changed since the last look. Changes travel the other way as bits in
 * links.changed, from a node up to its canvas. Groups and clips enter themselves in the links of
 * their node while enabled and report a structure change.
 */
#include "engine/ui/ui_transform.h"

#include "engine/render/camera.h"
#include "engine/ui/canvas.h"
#include "engine/ui/graphic.h"
#include "engine/ui/ui_links.h"

namespace Torvella::Engine {

// Changes

UiTransform* Above(const UiTransform& at) {
	// Nodes without a rectangle are stepped over, so the result may be several levels up.
	for (Node* node = at.node().Parent(); node; node = node->Parent())
		if (UiTransform* found = node->Get<UiTransform>()) return found;
	return nullptr;
}

// Sets the bits on the way up to and including the canvas. A rectangle that already has them ends
// the walk, since the earlier walk went on from there: a second change in the same leaf costs one
// step.
void Mark(UiTransform& from, UiChange what) {
	// Counted before the walk, so it rises even when the bits are already set or nothing above is
	// active.
	if (what & StructureChanged) ++structureVersion;
	UiTransform* at = &from;
	while (at && !at->node().Active()) at = Above(*at);
	for (; at; at = Above(*at)) {
		if (at->links.changed & what || at == markStop) return;
		at->links.changed |= what;
		if (at->links.canvas) return;
	}
}

static bool Arranges(const UiTransform* at) { return at && (at->links.group || at->links.fit); }

void MarkLayout(UiTransform& at) {
	// Asks the direct parent, not Above: a plain node in between means that no layout group
	// arranges this one.
	const Node* parent = at.node().Parent();
	if (Arranges(&at) || (parent && Arranges(parent->Get<UiTransform>()))) Mark(at, LayoutChanged);
}

// Every group from here up to the nearest canvas must have the flag. A group with ignoreParents
// still has its own say before it ends the walk.
bool GroupsAllow(const UiTransform& from, bool CanvasGroup::*what) {
	for (const UiTransform* at = &from; at; at = Above(*at)) {
		const CanvasGroup* group = at->links.fade;
		if (group && !(group->*what)) return false;
		if (at->links.canvas || (group && group->ignoreParents)) return true;
	}
	return true;
}

// The rectangle

UiTransform& UiTransform::Create(std::string_view name, Node* parent) {
	Node& node = Node::Create(name, parent);
	node.layer = UiLayer;
	return node.Add<UiTransform>();
}

void UiTransform::OnCreate() { Recalculate(); }
void UiTransform::OnEnable() { MarkLayout(*this); }
void UiTransform::OnDisable() {
	MarkLayout(*this);
	// Bits left standing would make a later Mark stop here and never reach the canvas.
	links.changed = 0;
}

template <class T>
static bool Change(T& value, const T& newValue) {
	if (value == newValue) return false;
	value = newValue;
	return true;
}

void UiTransform::SetAnchors(Vec2 min, Vec2 max) {
	// A single | so that both values are stored; || would skip the second one once the first had
	// changed.
	if (Change(anchorMin, min) | Change(anchorMax, max)) Recalculate();
}
void UiTransform::SetPosition(Vec2 value) {
	if (Change(position, value)) Recalculate();
}
void UiTransform::SetSizeDelta(Vec2 value) {
	if (Change(sizeDelta, value)) Recalculate();
}
void UiTransform::SetPivot(Vec2 value) {
	if (!Change(pivot, value)) return;
	Recalculate();
	if (links.graphic) links.graphic->MarkChanged();
	// Recalculate goes down only when the size changes, but a new pivot shifts the origin from
	// which the children are placed, so they are redone here.
	for (Node* child : node().Children())
		if (UiTransform* below = child->Get<UiTransform>()) below->Recalculate();
}

void UiTransform::SetOffsets(Vec2 min, Vec2 max) {
	// With pivot 0.5, offsets of 10 and -30 give a sizeDelta of -40 and a position of 10 - 20 =
	// -10.
	if (Change(sizeDelta, max - min) | Change(position, min + (max - min) * pivot)) Recalculate();
}

void UiTransform::SetPlace(Vec2 newAnchorMin, Vec2 newAnchorMax, Vec2 newPosition, Vec2 newSizeDelta) {
	if (Change(anchorMin, newAnchorMin) | Change(anchorMax, newAnchorMax) | Change(position, newPosition) |
		Change(sizeDelta, newSizeDelta))
		Recalculate();
}
void UiTransform::SetSize(int axis, float value) {
	Vec2 delta = sizeDelta;
	// Adds just the difference, so the anchors' share stays out of it. Stretched over a parent 300
	// wide with sizeDelta -20, the width is 280; asking for 200 makes sizeDelta -100, and 300 -
	// 100 = 200.
	delta[axis] += value - Size()[axis];
	SetSizeDelta(delta);
}

void UiTransform::SetParent(Node* parent) {
	node().SetParent(parent, Node::Keep::LocalPose);
	Recalculate();
}

// In a parent 400 wide with its pivot in the middle, anchors 0.25 and 0.75, sizeDelta 20, position
// 10 and pivot 0.5 give a width of 200 + 20 = 220 and an anchor point at -200 + 400 × 0.5 = 0, so
// the node stands at x = 10.
void UiTransform::Recalculate() {
	const Node* parent = node().Parent();
	// Noted first, because the children call Local() on this node further down; with the version
	// current, that call returns at once instead of starting another check.
	orderSeen = Node::OrderVersion();
	parentSeen = parent;
	Vec2 newSize = sizeDelta;
	if (!links.canvas) { // a canvas places itself
		const UiTransform* above = parent ? parent->Get<UiTransform>() : nullptr;
		// Below a node without a rectangle the outer one is empty: anchors then have no effect and
		// the size is sizeDelta alone.
		const Rect outer = above ? above->Local() : Rect();
		const Vec2 outerSize{outer.width, outer.height};
		newSize += outerSize * (anchorMax - anchorMin);
		const Vec2 anchor = outer.Min() + outerSize * glm::mix(anchorMin, anchorMax, pivot);
		node().SetLocalPosition(Vec3(anchor + position, node().LocalPosition().z));
	}
	// Children are placed relative to this node, so a mere move leaves them right.
	if (newSize == size) return;
	size = newSize;
	if (links.graphic) links.graphic->MarkChanged();
	if (Arranges(this)) Mark(*this, LayoutChanged);
	for (Node* child : node().Children())
		if (UiTransform* below = child->Get<UiTransform>()) below->Recalculate();
}

/// Nodes can be moved below others without this being told.
void UiTransform::CheckParent() const {
	// The parent catches up before this node does. If its size changes it recalculates this child
	// on the way, which also updates parentSeen; otherwise the comparison below finds a changed
	// parent.
	orderSeen = Node::OrderVersion();
	const Node* parent = node().Parent();
	if (const UiTransform* above = parent ? parent->Get<UiTransform>() : nullptr) above->Local();
	if (parent != parentSeen) const_cast<UiTransform*>(this)->Recalculate();
}

Rect UiTransform::Local() const {
	if (orderSeen != Node::OrderVersion()) CheckParent();
	return {-pivot.x * size.x, -pivot.y * size.y, size.x, size.y};
}

// On the screen and in the world

std::array<Vec3, 4> UiTransform::WorldCorners() const {
	const Rect local = Local();
	const Vec2 min = local.Min(), max = local.Max();
	const Mat4& world = node().World();
	return {TransformPoint(world, {min.x, min.y, 0}), TransformPoint(world, {min.x, max.y, 0}),
			TransformPoint(world, {max.x, max.y, 0}), TransformPoint(world, {max.x, min.y, 0})};
}

static bool StandsInWorld(const Canvas* canvas) { return canvas && canvas->GetSpace() == Canvas::Space::World; }

Rect UiTransform::OnScreen() const {
	std::array<Vec3, 4> corners = WorldCorners();
	if (StandsInWorld(GetCanvas()))
		if (const Camera* camera = Camera::Main())
			for (Vec3& corner : corners) corner = camera->WorldToScreen(corner);
	Box box;
	// A rotated rectangle has slanted edges, so the box is grown around all four corners.
	for (const Vec3& corner : corners) box.Add(corner);
	return {box.min.x, box.min.y, box.max.x - box.min.x, box.max.y - box.min.y};
}

Vec2 UiTransform::PixelToLocal(Vec2 pixel) const {
	const Camera* camera = StandsInWorld(GetCanvas()) ? Camera::Main() : nullptr;
	if (!camera) return Vec2(node().ToLocal(Vec3(pixel, 0)));
	const Ray ray = camera->ScreenToRay(pixel);
	const Vec3 from = node().ToLocal(ray.origin), along = node().VectorToLocal(ray.direction);
	// Follows the ray to the plane z = 0 of the rectangle. From (1, 2, -10) along (0, 0.1, 1) the
	// factor is -10 and the hit is (1, 3). A ray parallel to the plane has no such point and gives
	// its origin.
	return Vec2(along.z != 0 ? from - along * (from.z / along.z) : from);
}

bool UiTransform::Contains(Vec2 pixel) const { return Local().Contains(PixelToLocal(pixel)); }

void UiTransform::SetPixel(Vec2 pixel) {
	const Node* parent = node().Parent();
	if (!parent) return;
	const UiTransform* above = parent->Get<UiTransform>();
	const Vec2 at = above ? above->PixelToLocal(pixel) : Vec2(parent->ToLocal(Vec3(pixel, 0)));
	// Moves by the distance still missing, which leaves the anchor out of the sum. With the node
	// at 40, position 10 and the target at 100, position becomes 70.
	SetPosition(position + at - Vec2(node().LocalPosition()));
}

Canvas* UiTransform::GetCanvas() const {
	for (const UiTransform* at = this; at; at = Above(*at))
		if (at->links.canvas) return at->links.canvas;
	return nullptr;
}

// Groups and clips

void CanvasGroup::SetAlpha(float value) {
	value = Clamp01(value);
	if (value == alpha) return;
	alpha = value;
	// While the group isn't running nothing needs telling: OnEnable marks the structure anyway.
	if (Running()) Mark(node().GetOrAdd<UiTransform>(), StructureChanged);
}
void CanvasGroup::OnEnable() {
	UiTransform& transform = node().GetOrAdd<UiTransform>();
	transform.links.fade = this;
	Mark(transform, StructureChanged);
}
void CanvasGroup::OnDisable() {
	// Get rather than GetOrAdd: switching off must not give the node a new rectangle.
	UiTransform* transform = node().Get<UiTransform>();
	if (!transform) return;
	transform->links.fade = nullptr;
	Mark(*transform, StructureChanged);
}

void ClipRect::OnEnable() {
	UiTransform& transform = node().GetOrAdd<UiTransform>();
	transform.links.clip = this;
	Mark(transform, StructureChanged);
}
void ClipRect::OnDisable() {
	UiTransform* transform = node().Get<UiTransform>();
	if (!transform) return;
	transform->links.clip = nullptr;
	Mark(*transform, StructureChanged);
}

} // namespace Torvella::Engine
