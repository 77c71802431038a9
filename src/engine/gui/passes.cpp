/*
 * Turns the frame's input into calls of `OnGui` and keeps what must outlast a single call.
 * `RunPasses` hands the reports over in order, each going from component to component until one
 * uses it, and then repaints them all. Ahead of each of these passes goes a layout pass, whose
 * measurements the second one reads. Controls are known only by their count of `Touch` calls, so a
 * component must make the same calls in both passes and while a press is held. `Run` resets
 * `Pass`, whereas `Kept` carries the held control and the covered areas onward.
 */
#include "engine/core/loop.h"
#include "engine/core/node.h"
#include "engine/gui/pass.h"
#include "engine/gui/text_cache.h"
#include "engine/render/graphics.h"
#include "engine/ui/canvas.h"
#include "engine/ui/events.h"

namespace Torvella::Engine::Gui {

namespace {

/// Thrown by `EndPass`.
struct PassEnd {};

constexpr int MostLayouts = 4; // in a row, when each of them ends early

/// What lasts from one pass to the next.
struct Kept {
	// Set by a press on an enabled control. A release, `ClearHotControl` or a repaint in which the
	// control is missing empties it.
	ControlId hot; // holds the press
	bool hotWasDrawn = false;
	bool hoverTaken = false;   // in this repaint
	std::vector<Rect> covered; // by controls in the last repaint; pixels from the upper left corner
};
Kept kept;

} // namespace

Pass& Now() {
	// Never deleted, so it can still be used while other statics are destroyed at exit.
	static Pass& pass = *new Pass;
	return pass;
}
GuiLayout& Layout() {
	static GuiLayout& layout = *new GuiLayout;
	return layout;
}
Painter& Paint() {
	static Painter& painter = *new Painter;
	return painter;
}

// Coordinates and state

/// A minimised window keeps its last size.
static Vec2 ScreenSize() {
	static Vec2 size(1280, 720);
	const Vec2 now = Graphics::ScreenSize();
	if (now.x >= 1 && now.y >= 1) size = now;
	return size;
}
float ScreenWidth() { return ScreenSize().x; }
float ScreenHeight() { return ScreenSize().y; }

Placement Pass::Here() const {
	Placement here{Vec2(matrix[0]), Vec2(matrix[1]), Vec2(matrix[3])};
	// The area's origin is in units of the matrix, so it goes through the matrix before it takes
	// the place of the translation. With scale 2, translation 10 and an area at 5, the origin
	// becomes 10 + 2 * 5 = 20 pixels.
	here.origin = here.Pixel(origin);
	return here;
}
void Pass::Locate() {
	event.position = Here().Point(pointer);
	// Notches have no place on the screen and stay as they are. A drag is a difference, so it is
	// scaled and turned but not shifted.
	event.delta = event.type == EventType::Scroll ? moved : Here().Direction(moved);
}
Painter::Where Pass::Where(Rect at, Colour colour) const { return {at, Here(), clip, colour * tint}; }

void SetMatrix(const Mat4& matrix) {
	Now().matrix = matrix;
	// The event's position is stored in local units and would be stale after the change.
	Now().Locate();
}
const Mat4& Matrix() { return Now().matrix; }
Mat4 Scaled(float factor) { return Compose(Vec3(0), Quat(1, 0, 0, 0), Vec3(factor, factor, 1)); }
void RotateAbout(float degrees, Vec2 pivot) {
	// The matrix does not contain the area's origin, so the pivot needs it added.
	const Vec3 at(pivot + Now().origin, 0);
	// With y down, a turn about z from x to y is clockwise.
	SetMatrix(Now().matrix * Compose(at, AngleAxis(degrees, Forward), Vec3(1)) *
			  Compose(-at, Quat(1, 0, 0, 0), Vec3(1)));
}
Vec2 FromScreen(Vec2 pixel) { return Now().Here().Point({pixel.x, ScreenHeight() - pixel.y}); }
Rect Visible() {
	const Rect& clip = Now().clip;
	const Vec2 from = Now().Here().Point(clip.Min()), to = Now().Here().Point(clip.Max());
	return {from.x, from.y, to.x - from.x, to.y - from.y};
}
void SetTint(Colour tint) { Now().tint = tint; }
void SetEnabled(bool on) { Now().enabled = on; }
bool Enabled() { return Now().enabled; }

// The event

Event& Current() { return Now().event; }
void Event::Use() {
	if (type != EventType::Layout && type != EventType::Repaint) type = EventType::Used;
}
void EndPass() { throw PassEnd(); }

Contact Touch(Rect at) {
	Pass& pass = Now();
	// Counts in every kind of pass and for disabled controls too, otherwise the numbers after this
	// one would shift and the press would pass to a neighbour.
	pass.lastControl.number++;
	Contact contact{.id = pass.lastControl};
	contact.held = kept.hot == contact.id;
	contact.over = at.Contains(pass.event.position) && pass.clip.Contains(pass.pointer);
	switch (pass.event.type) {
	case EventType::Press:
		if (!contact.over) break;
		// Used before the check for `enabled`: a disabled control swallows the press, so nothing
		// behind it reacts.
		pass.event.Use();
		if (!pass.enabled) break;
		kept.hot = contact.id;
		contact.pressed = contact.held = true;
		break;
	case EventType::Drag:
		// Only holding counts here, so a drag goes on when the pointer has left the control.
		if (!contact.held) break;
		pass.event.Use();
		contact.dragged = true;
		break;
	case EventType::Release:
		if (!contact.held) break;
		pass.event.Use();
		kept.hot = {};
		contact.held = false;
		// `over` stays as computed, so letting go outside is a release but no click.
		contact.released = true;
		break;
	case EventType::Repaint:
		Cover(at);
		kept.hotWasDrawn |= contact.held;
		// The first control touched wins, just as it would take a press. While one is held, no
		// other lights up.
		contact.over &= Reports::PointerHovers() && !kept.hoverTaken && (!kept.hot || contact.held);
		kept.hoverTaken |= contact.over;
		break;
	default:
		break;
	}
	return contact;
}

int HotControl() { return kept.hot.number; }
void ClearHotControl() {
	kept.hot = {};
	Typing::End();
}

void Cover(Rect at) {
	const Rect seen = Common(Now().Here().BoxAround(at), Now().clip);
	if (Repainting() && seen.width > 0 && seen.height > 0) kept.covered.push_back(seen);
}
bool Covers(Vec2 pixel) {
	// Callers count from the bottom, the stored areas from the top.
	const Vec2 point(pixel.x, ScreenHeight() - pixel.y);
	return std::any_of(kept.covered.begin(), kept.covered.end(), [&](const Rect& at) { return at.Contains(point); });
}

// Passes

/// One call of `OnGui`. False when it was ended before its time.
static bool Run(Component& component, const Report& report) {
	static uint64_t lastNumber = 0;
	Pass& pass = Now();
	// Matrix, clip, tint and open containers go back to their defaults, so nothing leaks from one
	// component into the next, even after a pass that ended early.
	pass = {};
	pass.number = ++lastNumber;
	pass.event.type = report.type;
	pass.pointer = report.pointer;
	pass.moved = report.moved;
	pass.clip = {0, 0, ScreenWidth(), ScreenHeight()};
	pass.lastControl.component = component.id;
	pass.Locate();
	try {
		component.OnGui();
		return true;
	} catch (const PassEnd&) {
		return false;
	}
}

/// A layout pass and the one for which it lays out. False when that one used the event.
static bool RunLaidOut(Component& component, const Report& report) {
	// A layout pass that ended early has gathered only part, so it is repeated, four times at
	// most. `OnGui` may stop its own component, hence the check before each call.
	for (int i = 0; i < MostLayouts && component.Running(); ++i) {
		Layout().BeginGathering();
		if (Run(component, {EventType::Layout, report.pointer, Vec2(0), false})) break;
	}
	Layout().BeginReading();
	if (component.Running()) Run(component, report);
	return Current().type != EventType::Used;
}

static void Deliver(const Report& report) {
	const bool press = report.type == EventType::Press;
	if (press) Typing::BeforePress();
	// Reports for a canvas reach no component, yet the calls around the loop and the clearing of
	// the held control still happen.
	bool unused = !report.forCanvas;
	Loop::CallGui([&](Component& component) {
		if (unused) unused = RunLaidOut(component, report);
	});
	if (press) Typing::AfterPress();
	// Also when no control took the release, for instance because the held one was no longer
	// drawn.
	if (report.type == EventType::Release) kept.hot = {};
}

static void Repaint() {
	Paint().Clear();
	kept.covered.clear();
	kept.hotWasDrawn = kept.hoverTaken = false;
	Loop::CallGui([](Component& component) {
		RunLaidOut(component, {EventType::Repaint, Reports::Pointer(), Vec2(0), false});
	});
	// A control that vanished while held must not keep the press, since it would block hovering
	// for the others.
	if (!kept.hotWasDrawn) kept.hot = {};
	Typing::AfterRepaint();
	TextCache::ForgetOld();
}

static void JoinTheFrame() {
	static bool joined = false;
	// The hooks are added on the first call only; a second set would gather and draw everything
	// twice.
	if (std::exchange(joined, true)) return;
	Loop::BeforeCanvasEvents.Add(Reports::Gather);
	UiEvents::CoveredByGui.Set(Covers);
	Overlays::Gather.Add([](const Camera* camera) {
		if (camera) return;
		Overlays::Add(Canvas::GuiOrder, Paint().Draw(Graphics::ScreenSize()));
		GlyphAtlas::Upload();
	});
}

void RunPasses() {
	JoinTheFrame();
	for (const Report& report : Reports::Take()) Deliver(report);
	Repaint();
}

std::vector<ShownText> ShownTexts() { return Paint().Texts(ScreenHeight()); }

} // namespace Torvella::Engine::Gui
