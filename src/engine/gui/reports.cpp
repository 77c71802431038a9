/*
 * Translates mouse and touches into the list of reports that the passes work through. `Gather`
 * follows a single pointer, either the mouse or one finger, compares it with its last state and
 * appends presses, drags, scrolls and releases; `Take` empties the list. Whether a canvas owns a
 * press is decided when it begins and holds until its release.
 */
#include "engine/gui/pass.h"
#include "engine/input/devices.h"
#include "engine/ui/canvas.h"
#include "engine/ui/events.h"

namespace Torvella::Engine::Gui::Reports {

namespace {

/// The mouse, or the first finger: one that came down while there was no other.
struct Pointer {
	static constexpr int Mouse = -1;
	int id = Mouse;
	Vec2 position{0}; // pixels from the bottom left
	bool down = false;
	bool forCanvas = false;
	bool underCanvas = false; // now
};
Pointer pointer;
std::vector<Report> reports;

Vec2 Down(Vec2 pixel) { return {pixel.x, ScreenHeight() - pixel.y}; }

bool UnderCanvas(Vec2 pixel) {
	const auto canvases = Canvas::All();
	// Spares the hit test when no canvas is above the GUI. This relies on the last canvas having
	// the highest order.
	if (canvases.empty() || canvases.back()->order <= Canvas::GuiOrder) return false;
	int order = 0;
	return UiEvents::Hit(pixel, &order) && order > Canvas::GuiOrder;
}

void Add(EventType type, Vec2 moved = Vec2(0)) {
	reports.push_back({type, Down(pointer.position), moved, pointer.forCanvas});
}

void Press(int id, Vec2 position) {
	pointer = {id, position, true, UnderCanvas(position), false};
	Add(EventType::Press);
}

void Follow(Vec2 position, bool released) {
	const Vec2 moved = position - pointer.position;
	pointer.position = position;
	// Positions count from the bottom, reports from the top: 5 pixels up become -5.
	if (pointer.down && moved != Vec2(0)) Add(EventType::Drag, {moved.x, -moved.y});
	if (!pointer.down || !released) return;
	pointer.down = false;
	// Must come before the release is added, so that no control is held any more and none is
	// clicked.
	if (Input::PressesTaken()) ClearHotControl();
	Add(EventType::Release);
	// Only after the report, which still has to carry the flag.
	pointer.forCanvas = false;
}

const Input::Touch* FirstFinger() {
	for (const Input::Touch& touch : Input::Touches())
		if (touch.phase != Input::Touch::Phase::Ended) return &touch;
	return nullptr;
}

void FollowFinger() {
	for (const Input::Touch& touch : Input::Touches())
		if (touch.id == pointer.id) return Follow(touch.position, touch.phase == Input::Touch::Phase::Ended);
	Follow(pointer.position, true); // it is gone
}

void FollowMouse() {
	const Input::Control* button = Input::Mouse().Find("leftButton");
	const bool moved = Input::MouseDelta() != Vec2(0) || Input::MouseScroll() != Vec2(0);
	// After a touch, a resting mouse does not take the pointer back.
	if (pointer.id != Pointer::Mouse && !moved && !button->Pressed()) return; // the player touches
	pointer.id = Pointer::Mouse;
	// Comes before the press, so the way to the new position does not count as a drag.
	Follow(Input::MousePosition(), !button->Held());
	if (button->Pressed()) Press(Pointer::Mouse, pointer.position);
	const Vec2 notches = Input::MouseScroll();
	if (notches != Vec2(0) && !UnderCanvas(pointer.position)) Add(EventType::Scroll, {notches.x, -notches.y});
}

} // namespace

void Gather() {
	const Input::Touch* first = FirstFinger();
	if (pointer.down && pointer.id != Pointer::Mouse)
		FollowFinger();
	else if (pointer.down || !first)
		FollowMouse();
	else if (first->phase == Input::Touch::Phase::Began)
		Press(first->id, first->position);
	pointer.underCanvas = !pointer.down && UnderCanvas(pointer.position);
	if (Typing::On() && (!Input::TypedText().empty() || !Input::TypedKeys().empty()))
		reports.push_back({EventType::Typing, Down(pointer.position), Vec2(0), false});
}

std::vector<Report> Take() { return std::exchange(reports, {}); }

/// A finger hovers only while it is down.
bool PointerHovers() {
	return !pointer.forCanvas && !pointer.underCanvas && (pointer.down || pointer.id == Pointer::Mouse);
}
Vec2 Pointer() { return Down(pointer.position); }

} // namespace Torvella::Engine::Gui::Reports
