/*
 * Works out where laid-out elements stand, over two kinds of pass. Gathering stores elements and
 * containers as trees in one flat vector, linked by index; the first reading turns them into
 * rectangles, and reading calls then walk them with a cursor for each open container. Widths are
 * settled before heights, because the height of a text depends on its width. Areas are laid out
 * one by one, each as the root of its own tree. Containers must be opened and closed in the same
 * order in both passes to find their rectangles again.
 */
#include "engine/gui/gui_layout.h"

#include "engine/gui/text_cache.h"

namespace Torvella::Engine::Gui {

// Gathering and reading

void GuiLayout::BeginGathering() {
	// Item 0 stands for the screen and starts with an empty rectangle, so the size from
	// `SetScreen` has to come after this and before `BeginReading`.
	gathering = true;
	items.clear();
	items.push_back({.kind = Kind::Area});
	areas.assign(1, 0);
	open.assign(1, {0, None});
}

void GuiLayout::BeginReading() {
	// Only the first reading after a gathering computes; later ones rewind the cursors and hand
	// out the same rectangles.
	if (gathering)
		for (const int area : areas) {
			Item& item = items[size_t(area)];
			SetWidth(item, item.at.width);
			PlaceStack(item, Vec2(0), item.at.height);
		}
	gathering = false;
	nextArea = 1;
	open.assign(1, {0, items[0].firstChild});
}

GuiLayout::Item* GuiLayout::Add(Item item) {
	const int number = int(items.size());
	items.push_back(std::move(item));
	// Taken only after `push_back`, which may move the whole vector; for the same reason the
	// returned pointer lasts only until the next item is added.
	Item& parent = items[size_t(open.back().item)];
	(parent.lastChild == None ? parent.firstChild : items[size_t(parent.lastChild)].next) = number;
	parent.lastChild = number;
	return &items.back();
}

/// The next child of the open container, or null when something else stands there.
GuiLayout::Item* GuiLayout::Next(Kind kind) {
	// On a mismatch the cursor stays put, so a call that was not gathered gets nothing and the one
	// after it can still find its item.
	int& next = open.back().next;
	if (next == None || items[size_t(next)].kind != kind) return nullptr;
	Item& item = items[size_t(next)];
	next = item.next;
	return &item;
}

Rect GuiLayout::Element(std::string_view text, const Style& style, Size size) {
	if (!gathering) {
		const Item* item = Next(Kind::Element);
		return item ? item->at : Rect();
	}
	if (!size.width && style.fixedWidth > 0) size.width = style.fixedWidth;
	if (!size.height && style.fixedHeight > 0) size.height = style.fixedHeight;
	Item item{.kind = Kind::Element, .size = size, .margin = style.margin, .padding = style.padding};
	item.text = text;
	item.style = style.text;
	Add(std::move(item));
	return {};
}

void GuiLayout::Space(float amount) {
	if (gathering)
		Add({.kind = Kind::Space, .size = {amount, amount}});
	else
		Next(Kind::Space);
}

Rect GuiLayout::OpenNext(Item item) {
	if (gathering) {
		Add(std::move(item));
		open.push_back({int(items.size()) - 1, None});
		return {};
	}
	// A container that was not gathered is pushed all the same, so that its `Close` takes away the
	// right entry.
	const Item* found = Next(item.kind);
	open.push_back(found ? Container{int(found - items.data()), found->firstChild} : Container{None, None});
	return found ? found->at : Rect();
}

Rect GuiLayout::OpenRow(const Style* box) {
	Item row{.kind = Kind::Row};
	if (box) {
		row.margin = box->margin;
		row.padding = box->padding;
		row.boxed = true;
	}
	return OpenNext(std::move(row));
}
Rect GuiLayout::OpenColumn(Size size) { return OpenNext({.kind = Kind::Column, .size = size}); }
Rect GuiLayout::OpenScroll(Size size) { return OpenNext({.kind = Kind::Scroll, .size = size}); }

/// Areas are known by their rectangle: some stand in one kind of pass only.
void GuiLayout::OpenArea(Rect at) {
	// An area does not go through `Add`: it is no child of the open container and takes no room
	// there.
	if (gathering) {
		areas.push_back(int(items.size()));
		open.push_back({areas.back(), None});
		items.push_back({.kind = Kind::Area, .at = at});
		return;
	}
	// The search only goes forward and skips areas that this pass leaves out. Two areas with the
	// same rectangle are told apart by their order; one that is not found leaves `nextArea` alone.
	for (size_t i = nextArea; i < areas.size(); ++i) {
		const Item& item = items[size_t(areas[i])];
		if (item.at != at) continue;
		nextArea = i + 1;
		open.push_back({areas[i], item.firstChild});
		return;
	}
	open.push_back({None, None});
}

void GuiLayout::Close() {
	if (open.size() > 1) open.pop_back();
}

// Sizes. Margins are left, top, right, bottom.

template <class Call>
void GuiLayout::ForEachChild(const Item& item, Call call) {
	for (int child = item.firstChild; child != None; child = items[size_t(child)].next) call(items[size_t(child)]);
}

/// Rows and columns without a box keep the distances that their children want above and below.
Vec4 GuiLayout::Margin(const Item& item) {
	// A plain row or column hands its children's margins outward, where they merge with those of
	// its neighbours; a box keeps them inside and shows its own.
	if (item.boxed || (item.kind != Kind::Row && item.kind != Kind::Column) || item.firstChild == None)
		return item.margin;
	if (item.kind == Kind::Column)
		return {0, Margin(items[size_t(item.firstChild)]).y, 0, Margin(items[size_t(item.lastChild)]).w};
	Vec4 margin(0);
	ForEachChild(item, [&](const Item& child) { margin = glm::max(margin, Margin(child)); });
	return {0, margin.y, 0, margin.w};
}

float GuiLayout::PreferredWidth(const Item& item) {
	if (item.size.width) return *item.size.width;
	const float sides = item.padding.x + item.padding.z;
	if (item.kind == Kind::Element) return TextCache::Width(item.text, item.style) + sides;
	float sum = 0, widest = 0;
	ForEachChild(item, [&](const Item& child) {
		const Vec4 margin = Margin(child);
		const float width = PreferredWidth(child) + margin.x + margin.z;
		sum += width;
		widest = std::max(widest, width);
	});
	return (item.kind == Kind::Row ? sum : widest) + sides;
}

void GuiLayout::SetWidth(Item& item, float width) {
	item.at.width = width;
	const float room = width - item.padding.x - item.padding.z;
	if (item.kind == Kind::Row) return ShareWidth(item, room);
	ForEachChild(item, [&](Item& child) {
		const Vec4 margin = Margin(child);
		SetWidth(child, child.size.width.value_or(std::max(room - margin.x - margin.z, 0.f)));
	});
}

/// Children without a width of their own share what the others leave, each at least what its text needs.
void GuiLayout::ShareWidth(Item& row, float room) {
	// The first walk takes fixed widths and gaps off the room and adds up what the others wish
	// for; the second hands out the rest. With 200 left and wishes of 50 and 70, the spare 80 is
	// halved and they get 90 and 110. With only 60 left they shrink in proportion, to 25 and 35;
	// `wished` is above `room` there, so it cannot be zero.
	float lastMargin = 0, wished = 0;
	int sharing = 0;
	ForEachChild(row, [&](const Item& child) {
		const Vec4 margin = Margin(child);
		room -= std::max(lastMargin, margin.x) + child.size.width.value_or(0);
		lastMargin = margin.z;
		if (!child.size.width) {
			wished += PreferredWidth(child);
			++sharing;
		}
	});
	room = std::max(room - lastMargin, 0.f);
	ForEachChild(row, [&](Item& child) {
		if (child.size.width) return SetWidth(child, *child.size.width);
		const float wish = PreferredWidth(child);
		SetWidth(child, room >= wished ? wish + (room - wished) / float(sharing) : wish * room / wished);
	});
}

bool GuiLayout::Grows(const Item& item) {
	// A fixed height stops growth, also for a container with a scroll view inside.
	if (item.size.height) return false;
	bool grows = item.kind == Kind::Scroll;
	if (item.kind == Kind::Row || item.kind == Kind::Column)
		ForEachChild(item, [&](const Item& child) { grows |= Grows(child); });
	return grows;
}

// Needs the width from `SetWidth`, since text is measured at the width inside its padding.
float GuiLayout::NaturalHeight(Item& item) {
	if (item.size.height) return *item.size.height;
	const float ends = item.padding.y + item.padding.w;
	if (item.kind == Kind::Element)
		return TextCache::Height(item.text, item.at.width - item.padding.x - item.padding.z, item.style) + ends;
	if (item.kind != Kind::Row) return StackHeight(item, true);
	float highest = 0;
	ForEachChild(item, [&](Item& child) {
		if (child.kind == Kind::Space) return;
		// Without a box the margins count outside the row, through `Margin`; adding them here
		// would count them twice.
		const Vec4 margin = item.boxed ? Margin(child) : Vec4(0);
		highest = std::max(highest, NaturalHeight(child) + margin.y + margin.w);
	});
	return highest + ends;
}

// Two children of 20 and 30 with margins of 6 above and 4 below make 20 + 6 + 30 = 56 in a column.
// An area or scroll view adds the ends, 6 and 4, which gives 66. Without the growing children
// their margins still count.
float GuiLayout::StackHeight(Item& column, bool withGrowing) {
	const bool ownEnds = column.kind != Kind::Column; // a column's first and last margin lie outside it
	float height = 0, lastMargin = 0;
	ForEachChild(column, [&](Item& child) {
		const Vec4 margin = Margin(child);
		if (ownEnds || &child != &items[size_t(column.firstChild)]) height += std::max(lastMargin, margin.y);
		if (withGrowing || !Grows(child)) height += NaturalHeight(child);
		lastMargin = margin.w;
	});
	return height + (ownEnds ? lastMargin : 0);
}

// Places

void GuiLayout::Place(Item& item, Vec2 corner, float height) {
	item.at = {corner.x, corner.y, item.at.width, height};
	if (item.kind == Kind::Row) return PlaceRow(item, corner, height);
	if (item.kind == Kind::Column) return PlaceStack(item, corner, height);
	// The infinite height tells `PlaceStack` that there is nothing to share out, so the content
	// may be longer than the window.
	if (item.kind == Kind::Scroll) PlaceStack(item, Vec2(0), INFINITY); // in coordinates of its own
}

/// Children that grow share the height that the others leave; without an end to it they are as high as their content.
void GuiLayout::PlaceStack(Item& column, Vec2 corner, float height) {
	int growing = 0;
	if (std::isfinite(height)) ForEachChild(column, [&](const Item& child) { growing += Grows(child); });
	// With a height of 400, of which the others and the margins need 100, two growing children get
	// 150 each. If nothing is left they get 0.
	const float share = growing ? std::max(height - StackHeight(column, false), 0.f) / float(growing) : 0;
	const bool ownEnds = column.kind != Kind::Column;
	float y = corner.y, lastMargin = 0;
	ForEachChild(column, [&](Item& child) {
		const Vec4 margin = Margin(child);
		if (ownEnds || &child != &items[size_t(column.firstChild)]) y += std::max(lastMargin, margin.y);
		lastMargin = margin.w;
		const float own = growing && Grows(child) ? share : NaturalHeight(child);
		Place(child, {corner.x + margin.x, y}, own);
		y += own;
	});
}

/// Elements stand in the row's middle, containers from its top.
void GuiLayout::PlaceRow(Item& row, Vec2 corner, float height) {
	corner += Vec2(row.padding);
	height -= row.padding.y + row.padding.w;
	float lastMargin = 0;
	ForEachChild(row, [&](Item& child) {
		const Vec4 margin = Margin(child);
		corner.x += std::max(lastMargin, margin.x);
		lastMargin = margin.z;
		const float own = Grows(child) ? height : NaturalHeight(child);
		// In a row 40 high an element of 24 starts 8 down. In a box, a container starts below its
		// top margin, which `NaturalHeight` counted into the row.
		const float above = child.kind == Kind::Element ? (height - own) / 2 : row.boxed ? margin.y : 0;
		Place(child, corner + Vec2(0, above), own);
		corner.x += child.at.width;
	});
}

} // namespace Torvella::Engine::Gui
