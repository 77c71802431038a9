/*
 * Works out the sizes and places of rectangles that stand in layout groups or fit their content.
 * The components enter themselves in their rectangle's links and mark it when a setting changes;
 * RunLayout later walks down the marked rectangles. Where a group or a fitted rectangle begins,
 * widths are finished before heights, because the height of a text or a free grid depends on its
 * width. For each axis the wishes are gathered from the leaves up into links.wish, and from there
 * sizes and places are given from the top down.
 */
#include "engine/ui/layout.h"

#include "engine/ui/graphic.h"
#include "engine/ui/ui_links.h"

namespace Torvella::Engine {

using Wish = UiTransform::Links::Wish;

// Components: each tells its rectangle that it is there, and of its changes

static UiTransform& RectOf(const Component& component) { return component.node().GetOrAdd<UiTransform>(); }

void LayoutElement::OnEnable() {
	RectOf(*this).links.element = this;
	Changed();
}
void LayoutElement::OnDisable() {
	RectOf(*this).links.element = nullptr;
	Changed();
}
void LayoutElement::Changed() { MarkLayout(RectOf(*this)); }

void LayoutGroup::OnEnable() {
	RectOf(*this).links.group = this;
	Changed();
}
void LayoutGroup::OnDisable() {
	Changed();
	RectOf(*this).links.group = nullptr;
}
void LayoutGroup::Changed() { MarkLayout(RectOf(*this)); }
void LayoutGroup::Set(const Settings& value) {
	if (value == settings) return;
	settings = value;
	Changed();
}

void GridGroup::SetCells(Vec2 size, Vec2 spacing, int columnCount) {
	if (size == cell && spacing == cellSpacing && columnCount == columns) return;
	cell = size;
	cellSpacing = spacing;
	columns = std::max(columnCount, 0);
	Changed();
}

void FitContent::OnEnable() {
	RectOf(*this).links.fit = this;
	MarkLayout(RectOf(*this));
}
void FitContent::OnDisable() { RectOf(*this).links.fit = nullptr; }
void FitContent::Set(bool fitWidth, bool fitHeight) {
	if (fitWidth == width && fitHeight == height) return;
	width = fitWidth;
	height = fitHeight;
	MarkLayout(RectOf(*this));
}

// Placing a child along one axis. A group counts from the left and from the top.

/// `start`: from the group's left or upper side to the child's.
static void SetAlong(UiTransform& child, int axis, float start, float size, bool setSize) {
	Vec2 min = child.AnchorMin(), max = child.AnchorMax(), position = child.Position(), delta = child.SizeDelta();
	const float kept = setSize ? size : child.Size()[axis];
	// Both anchors go to the group's left or upper side, so the position counts from there and the
	// size delta is the whole size.
	min[axis] = max[axis] = axis == 0 ? 0 : 1;
	delta[axis] = kept;
	// Canvas heights grow upwards while the group counts downwards, hence the minus: start 10,
	// height 40 and pivot 0.5 give -10 - 20 = -30.
	position[axis] = axis == 0 ? start + kept * child.Pivot().x : -start - kept * (1 - child.Pivot().y);
	child.SetPlace(min, max, position, delta);
}

/// Of the spare room, how much lies before the content: 0, half or all.
static float AlignmentAlong(TextAnchor anchor, int axis) {
	// The anchors count in rows of three, and the division is meant to be whole: value 5 is column
	// 2 and row 1, so 1 across and 0.5 down.
	return float(axis == 0 ? int(anchor) % 3 : int(anchor) / 3) * 0.5f;
}

struct Along {
	float paddingBefore, paddingAfter;
	bool control, expand;
};
static Along SettingsAlong(const LayoutGroup::Settings& all, int axis) {
	if (axis == 0) return {all.padding.x, all.padding.z, all.controlWidth, all.expandWidth};
	// Heights count from above, so the upper padding (w) comes before the content and the lower
	// one (y) after it.
	return {all.padding.w, all.padding.y, all.controlHeight, all.expandHeight};
}

/// What a child asks for when its group looks at it.
static Wish WishIn(const UiTransform& child, const Along& along, int axis) {
	Wish wish = child.links.wish[axis];
	// A child whose size the group leaves alone asks for exactly the size it has. Expansion may
	// still give it a larger slot, in which it is then aligned.
	if (!along.control) wish.minimum = wish.preferred = child.Size()[axis], wish.flexible = 0;
	if (along.expand) wish.flexible = std::max(wish.flexible, 1.f);
	return wish;
}

// Rows and columns: along their own axis children share the room, across it each has all of it

static Wish GatherLine(const LayoutGroup::Settings& settings, std::span<UiTransform* const> children, int axis,
					   bool isMain) {
	const Along along = SettingsAlong(settings, axis);
	Wish sum;
	for (const UiTransform* child : children) {
		const Wish wish = WishIn(*child, along, axis);
		if (isMain) {
			sum.minimum += wish.minimum;
			sum.preferred += wish.preferred;
			sum.flexible += wish.flexible;
		} else {
			sum.minimum = std::max(sum.minimum, wish.minimum);
			sum.preferred = std::max(sum.preferred, wish.preferred);
			sum.flexible = std::max(sum.flexible, wish.flexible);
		}
	}
	// The size is unsigned: without the check for an empty group, minus one would wrap round to a
	// huge number of gaps.
	const float gaps = isMain && !children.empty() ? settings.spacing * float(children.size() - 1) : 0;
	const float extra = along.paddingBefore + along.paddingAfter + gaps;
	sum.minimum += extra;
	// Two children preferring 50 and 30 with spacing 10 and padding 5 on both sides make 50 + 30 +
	// 10 + 10 = 100 along the main axis, but 50 + 10 = 60 across it.
	sum.preferred = std::max(sum.preferred + extra, sum.minimum);
	return sum;
}

static void ArrangeAcross(const LayoutGroup::Settings& settings, std::span<UiTransform* const> children, int axis,
						  float size) {
	const Along along = SettingsAlong(settings, axis);
	const float room = size - along.paddingBefore - along.paddingAfter;
	for (UiTransform* child : children) {
		const Wish wish = WishIn(*child, along, axis);
		// A stretching child fills the room, another stays between its minimum and preferred size:
		// room 100 with 20 and 60 gives 60. In a room below its minimum it sticks out. The max
		// keeps the upper bound from falling below the lower, which std::clamp requires.
		const float wanted =
			wish.flexible > 0 ? room : std::clamp(room, wish.minimum, std::max(wish.preferred, wish.minimum));
		const float own = along.control ? wanted : wish.preferred;
		SetAlong(*child, axis, along.paddingBefore + (room - own) * AlignmentAlong(settings.align, axis), own,
				 along.control);
	}
}

static void ArrangeAlong(const LayoutGroup::Settings& settings, std::span<UiTransform* const> children, int axis,
						 float size, const Wish& total) {
	const Along along = SettingsAlong(settings, axis);
	float at = along.paddingBefore;
	const float spare = size - total.preferred;
	// Below the preferred size all shrink towards their minimum by the same share.
	const float shrink =
		total.preferred > total.minimum ? Clamp01((size - total.minimum) / (total.preferred - total.minimum)) : 1;
	// With a minimum of 100 and a preferred size of 200, a size of 150 gives shrink 0.5, and each
	// child lands half way between its two sizes. A size of 260 leaves 60 spare, of which flexible
	// shares 1 and 2 get 20 and 40.
	const float stretch = spare > 0 && total.flexible > 0 ? spare / total.flexible : 0;
	// The children move as a block only if none of them stretches; otherwise the stretching uses
	// up the spare room.
	if (spare > 0 && total.flexible <= 0) at += spare * AlignmentAlong(settings.align, axis);
	for (UiTransform* child : children) {
		const Wish wish = WishIn(*child, along, axis);
		const float slot = Lerp(wish.minimum, std::max(wish.preferred, wish.minimum), shrink) + wish.flexible * stretch;
		// A child that keeps its size is aligned in its slot: 40 wide in a slot of 100, centred,
		// it starts 30 further on.
		const float inSlot = along.control ? 0 : (slot - wish.preferred) * AlignmentAlong(settings.align, axis);
		SetAlong(*child, axis, at + inSlot, slot, along.control);
		at += slot + settings.spacing;
	}
}

Wish HorizontalGroup::Gather(std::span<UiTransform* const> children, int axis) {
	return GatherLine(settings, children, axis, axis == 0);
}
Wish VerticalGroup::Gather(std::span<UiTransform* const> children, int axis) {
	return GatherLine(settings, children, axis, axis == 1);
}
static void ArrangeLine(const LayoutGroup& group, std::span<UiTransform* const> children, int axis, bool isMain) {
	const UiTransform& rect = RectOf(group);
	const float size = rect.Size()[axis];
	// The sum is gathered afresh, since the group's stored wish may have been replaced by a
	// LayoutElement on the same node and then no longer matches its children.
	if (isMain)
		ArrangeAlong(group.Get(), children, axis, size, GatherLine(group.Get(), children, axis, true));
	else
		ArrangeAcross(group.Get(), children, axis, size);
}
void HorizontalGroup::Arrange(std::span<UiTransform* const> children, int axis) {
	ArrangeLine(*this, children, axis, axis == 0);
}
void VerticalGroup::Arrange(std::span<UiTransform* const> children, int axis) {
	ArrangeLine(*this, children, axis, axis == 1);
}

// Grid

int GridGroup::Columns(size_t count) const {
	if (columns > 0) return columns;
	const float room = RectOf(*this).Size().x - settings.padding.x - settings.padding.z;
	// n columns need n cells but only n - 1 gaps, so one gap is added to the room: 320 with cells
	// of 100 and gaps of 10 gives 330 / 110 = 3. The 0.001 saves a column from rounding errors,
	// and the 1 rules out a division by zero.
	const int fitting = int((room + cellSpacing.x + 0.001f) / std::max(cell.x + cellSpacing.x, 1.f));
	// At least one column, even when empty or too narrow, because the callers divide by the
	// result.
	return std::clamp(fitting, 1, std::max(int(count), 1));
}

Wish GridGroup::Gather(std::span<UiTransform* const> children, int axis) {
	// Rows are rounded up: 7 children in 3 columns make (7 + 2) / 3 = 3.
	const int across = Columns(children.size()), rows = (int(children.size()) + across - 1) / across;
	const int lines = axis == 0 ? across : rows;
	const Along along = SettingsAlong(settings, axis);
	const float size = along.paddingBefore + along.paddingAfter + float(lines) * cell[axis] +
					   float(std::max(lines - 1, 0)) * cellSpacing[axis];
	// With a free number of columns the grid can shrink to the width of one cell; otherwise its
	// minimum is its full size.
	const float least = axis == 0 && columns == 0 ? along.paddingBefore + along.paddingAfter + cell.x : size;
	return {least, size, 0};
}

void GridGroup::Arrange(std::span<UiTransform* const> children, int axis) {
	const int across = Columns(children.size()), rows = (int(children.size()) + across - 1) / across;
	// Columns that stay empty don't count, so two cells in a grid of four columns are centred as
	// two.
	const int lines = axis == 0 ? std::min(across, int(children.size())) : rows;
	const Along along = SettingsAlong(settings, axis);
	const float step = cell[axis] + cellSpacing[axis];
	const float spare =
		RectOf(*this).Size()[axis] - along.paddingBefore - along.paddingAfter - float(lines) * step + cellSpacing[axis];
	// Counting whole steps includes one gap too many, which is why the spare room gets one back:
	// two cells of 100 with a gap of 10 in a width of 300 leave 300 - 220 + 10 = 90, and centred
	// they start at 45.
	const float start = along.paddingBefore + spare * AlignmentAlong(settings.align, axis);
	for (size_t i = 0; i < children.size(); ++i) {
		const int line = axis == 0 ? int(i) % across : int(i) / across;
		SetAlong(*children[i], axis, start + float(line) * step, cell[axis], true);
	}
}

// The pass

/// The children that a group arranges.
static std::vector<UiTransform*> ChildrenOf(const UiTransform& at) {
	std::vector<UiTransform*> children;
	for (Node* node : at.node().Children()) {
		if (!node->ActiveSelf()) continue;
		UiTransform* child = node->Get<UiTransform>();
		// Gathering and arranging both take their list from here, so a child left out neither adds
		// to the group's wish nor gets a place from it.
		if (child && !child->links.canvas && !(child->links.element && child->links.element->Ignored()))
			children.push_back(child);
	}
	return children;
}

static Wish OwnWish(const UiTransform& at, int axis) {
	if (const Text* text = dynamic_cast<const Text*>(at.links.graphic))
		return {0, axis == 0 ? text->PreferredWidth() : text->PreferredHeight(), 0};
	if (const Image* image = dynamic_cast<const Image*>(at.links.graphic)) return {0, image->PreferredSize()[axis], 0};
	return {};
}

/// From the leaves up: what each rectangle below wants to be.
static void GatherWishes(UiTransform& at, int axis) {
	Wish& wish = at.links.wish[axis];
	if (at.links.group) {
		const std::vector<UiTransform*> children = ChildrenOf(at);
		for (UiTransform* child : children) GatherWishes(*child, axis);
		wish = at.links.group->Gather(children, axis);
	} else {
		// The search ends at a rectangle without a group: what stands below doesn't affect its
		// wish, and Visit comes to it later. Texts and images have a minimum of 0 and may be
		// squeezed to nothing unless a LayoutElement sets one.
		wish = OwnWish(at, axis);
	}
	if (const LayoutElement* element = at.links.element) {
		if (element->Minimum()[axis] >= 0) wish.minimum = element->Minimum()[axis];
		if (element->Preferred()[axis] >= 0) wish.preferred = element->Preferred()[axis];
		if (element->Flexible()[axis] >= 0) wish.flexible = element->Flexible()[axis];
	}
	// An element's minimum of 50 on a text that prefers 30 makes it prefer 50.
	wish.preferred = std::max(wish.preferred, wish.minimum);
}

/// From the top down: gives each its size and place. `sized`: a group above has set this one's size.
static void Arrange(UiTransform& at, int axis, bool sized) {
	const FitContent* fit = at.links.fit;
	// Comes before the children are arranged, because the group measures its own rectangle to
	// share out the room. Where a group above sets the size on this axis, that size wins.
	if (fit && !sized && (axis == 0 ? fit->Width() : fit->Height())) at.SetSize(axis, at.links.wish[axis].preferred);
	if (!at.links.group) return;
	const std::vector<UiTransform*> children = ChildrenOf(at);
	at.links.group->Arrange(children, axis);
	const bool controls = SettingsAlong(at.links.group->Get(), axis).control;
	for (UiTransform* child : children) Arrange(*child, axis, controls);
}

/// Works at the topmost group that has something to do, and then at what stands below on its own. `done`: a group above
/// has already arranged this one with what it holds.
static void Visit(UiTransform& at, bool all, bool done) {
	// Nothing below an unmarked rectangle is reached unless `all` is set, so a change needs marks
	// all the way down from the root.
	if (!all && !(at.links.changed & LayoutChanged)) return;
	at.links.changed &= ~LayoutChanged;
	if (!done && (at.links.group || at.links.fit)) {
		markStop = &at; // changes of sizes below are seen on the way down
		for (const int axis : {0, 1}) {
			GatherWishes(at, axis);
			Arrange(at, axis, false);
		}
		markStop = nullptr;
	}
	for (Node* node : at.node().Children()) {
		UiTransform* child = node->ActiveSelf() ? node->Get<UiTransform>() : nullptr;
		if (!child || child->links.canvas) continue;
		const bool ignored = child->links.element && child->links.element->Ignored();
		// A child that this group arranged is done, but its children are still visited: a group
		// beneath a plain rectangle has not had its turn. An ignored child begins a pass of its
		// own.
		Visit(*child, all, at.links.group && !ignored);
	}
}

void RunLayout(UiTransform& root, bool all) { Visit(root, all, false); }

} // namespace Torvella::Engine
