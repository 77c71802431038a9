#pragma once

#include "engine/gui/gui_layout.h"
#include "engine/gui/painter.h"

/// What the files of the GUI share: the pass under way, and what lasts from one to the next.
namespace Torvella::Engine::Gui {

/// A control, by its place among those of its component: the same ones are drawn in every pass.
struct ControlId {
	uint64_t component = 0;
	int number = 0; // from 1, 0 = none
	explicit operator bool() const { return number != 0; }
	bool operator==(const ControlId&) const = default;
};

/// What each pass begins anew. Pixels count from the upper left corner here.
struct Pass {
	uint64_t number = 0; // never used again
	Event event;
	Vec2 pointer{0}, moved{0}; // pixels, or notches of the wheel

	Mat4 matrix{1};
	Vec2 origin{0}; // of the innermost area or scroll view, in units of the matrix
	Rect clip;      // pixels
	Colour tint{1, 1, 1};
	bool enabled = true;

	struct Opened { // a container, and what was before it
		Rect at;
		Vec2 origin;
		Rect clip;
	};
	std::vector<Opened> open;
	Rect last;             // laid out
	ControlId lastControl; // so far

	Placement Here() const; // of the present coordinates
	void Locate();          // the event in them
	Painter::Where Where(Rect at, Colour colour) const;
};
Pass& Now();
GuiLayout& Layout();
Painter& Paint();

/// What this pass's event means to a control.
struct Contact {
	ControlId id;
	bool over = false;     // the pointer is; in the repaint only for the control that a press would reach
	bool pressed = false;  // the press came in this pass
	bool held = false;     // it holds the press
	bool dragged = false;  // and the pointer moved
	bool released = false; // it held the press that ended in this pass
	bool Clicked() const { return released && over && Now().enabled; }
};
/// Each control calls it once in every pass.
Contact Touch(Rect at);
/// Keeps canvases below from getting presses there.
void Cover(Rect at);

Rect Inside(Rect at, Vec4 padding);
void DrawBackground(Rect at, const Style& style, const Contact& contact = {});
void DrawText(Rect at, std::string_view text, const Style& style);

/// What the pointer and the keys did in this frame, in order.
struct Report {
	EventType type;
	Vec2 pointer, moved; // as in `Pass`
	bool forCanvas;      // a canvas above the GUI got the press
};
namespace Reports {
void Gather(); // before the canvases react: they may be gone afterwards
std::vector<Report> Take();
bool PointerHovers(); // over the GUI, not over a canvas above it
Vec2 Pointer();
} // namespace Reports

/// The text field into which the keys go.
namespace Typing {
bool On();
void End();
void BeforePress();
void AfterPress();   // ends unless a field took the press
void AfterRepaint(); // ends when its field was not drawn
} // namespace Typing

} // namespace Torvella::Engine::Gui
