#pragma once

#include "engine/gui/gui.h"

namespace Torvella::Engine::Gui {

/// Where laid-out elements stand. The layout pass gathers them, the pass after it gets their rectangles in the same
/// order. Whoever asks for more than was gathered gets empty ones.
class GuiLayout {
public:
	void BeginGathering();
	void BeginReading(); // works out the rectangles first
	bool Gathering() const { return gathering; }

	/// Its rectangle in the coordinates of the innermost area or scroll view; empty while gathering.
	Rect Element(std::string_view text, const Style& style, Size size);
	void Space(float amount);
	Rect OpenRow(const Style* box);
	Rect OpenColumn(Size size);
	Rect OpenScroll(Size size);
	void OpenArea(Rect at);
	void Close();
	/// Is nothing open? Then elements stand in the screen itself, which needs its size.
	bool OnScreen() const { return open.size() == 1; }
	void SetScreen(Vec2 size) { items[0].at = {0, 0, size.x, size.y}; }

private:
	enum class Kind { Element, Space, Row, Column, Scroll, Area };
	static constexpr int None = -1;
	struct Item {
		Kind kind;
		Size size{};
		Vec4 margin{0}, padding{0};
		bool boxed = false;
		std::string text{};
		TextStyle style{};
		Rect at{};
		int firstChild = None, lastChild = None, next = None;
	};
	struct Container {
		int item; // None = not gathered: all in it is empty
		int next; // child to hand out
	};

	Item* Next(Kind kind);
	Item* Add(Item item);
	Rect OpenNext(Item item);
	template <class Call>
	void ForEachChild(const Item& item, Call call);

	Vec4 Margin(const Item& item);
	float PreferredWidth(const Item& item);
	void SetWidth(Item& item, float width);
	void ShareWidth(Item& row, float room);
	bool Grows(const Item& item); // takes what is left of the height
	float NaturalHeight(Item& item);
	float StackHeight(Item& column, bool withGrowing);
	void Place(Item& item, Vec2 corner, float height);
	void PlaceStack(Item& column, Vec2 corner, float height);
	void PlaceRow(Item& row, Vec2 corner, float height);

	bool gathering = false;
	std::vector<Item> items; // the first is the screen
	std::vector<int> areas;  // in drawing order
	size_t nextArea = 0;
	std::vector<Container> open;
};

} // namespace Torvella::Engine::Gui
