#include "engine/core/clock.h"
#include "engine/input/devices.h"
#include "engine/render/graphics.h"
#include "ui_input/adaptation/gamepad_focus.h"
#include "ui_input/input/input_adapter.h"
#include "workshop_scene/bench/engine_bench.h"
#include "workshop_scene/bench/pad_bench.h"
#include "workshop_scene/workshop_screen.h"

/// Keys, mouse position and pad at the bench. Touches and mouse presses come from the screen behind the widgets.
namespace Torvella::AllodolaSim {

using namespace Engine;

static constexpr float StickMoved = 0.2f; // deflection; below it the stick rests

void EngineBenchDirect::RequestCursorSnap() { snapAt = Clock::UnscaledTime() + 0.2; }

void EngineBenchDirect::HandleDevices() {
	CrossPlatformInputAndUIAdapter& adapter = CrossPlatformInputAndUIAdapter::I();
	const BenchInput input = adapter.Bench();
	const auto* layer = node().Get<WorkshopBenchController>();
	const bool menu = layer && !layer->benchMode; // the pad is walking the buttons
	const bool touch = adapter.Scheme == InputScheme::Touch, pad = adapter.Scheme == InputScheme::Gamepad;
	cursorShown = !touch && !menu;
	if (pad && !menu) MoveCursor(input.cursor);
	if (adapter.Scheme == InputScheme::KeyboardMouse) cursor = Input::MousePosition();
	cursor = glm::clamp(cursor, Vec2(0), Graphics::ScreenSize());
	if (Tightening() && !touch && !input.actionHeld && !pointerHeld) ReleaseTorque(); // whatever has opened meanwhile
	if (menu || SmartGamepadFocusManager::DialogActive()) return;
	const int64_t frame = Clock::FrameCount();
	// Else A has answered or closed something, or the ring is still where the mouse lies.
	const bool wasAtWork = std::exchange(workFrame, pad ? frame : -1) == frame - 1;

	if (pad) SnapCursor(input.cursor);
	if (input.stepPrev) SetArea((area + BenchAreas::Count - 1) % BenchAreas::Count);
	if (input.stepNext) SetArea((area + 1) % BenchAreas::Count);
	if (screen.choiceBox->ActiveSelf()) {
		if (input.toolPrev) Choose(0);
		if (input.toolNext) Choose(1);
	} else if (input.toolPrev || input.toolNext) {
		SwitchMode();
	}
	if (input.back) {
		if (held.empty() && placed.empty())
			SwitchMode();
		else
			CancelHand(true);
	}
	if (touch || !input.actionPressed) return;
	Node* under = pad && wasAtWork && !Nearest(cursor, PressReach) ? UiEvents::Hit(cursor) : nullptr;
	if (under && under->GetInParents<Button>())
		UiEvents::Click(*under);
	else
		PressAt(cursor);
	RequestCursorSnap();
}

/// Slow near the middle of the stick; a stick at rest lets the nearest marker draw the cursor in.
void EngineBenchDirect::MoveCursor(Vec2 stick) {
	const float dt = Clock::FrameTime(), amount = glm::length(stick);
	const float speed = (std::min(amount, 1.f) * 920 + 380) * Graphics::ScreenSize().y / 1080; // pixels/s
	cursor += stick * speed * dt;
	if (amount >= StickMoved) return;
	if (const Marker* marker = Nearest(cursor, 120))
		cursor += (marker->screen - cursor) * Clamp01(1 - std::exp(-dt / 0.08f));
}

/// Onto the next marker, and then along with it until the camera rests or the player moves the stick.
void EngineBenchDirect::SnapCursor(Vec2 stick) {
	const double now = Clock::UnscaledTime();
	if (snapAt < 0 || now < snapAt) return;
	for (const Marker* marker : {&screen.mTorque, &screen.mTake, &screen.mMount, &screen.mRemove}) {
		if (!marker->shown) continue;
		cursor = marker->screen;
		if (camera.Settled() || glm::length(stick) >= StickMoved) snapAt = -1;
		return;
	}
	if (now > snapAt + 1.5) snapAt = -1;
}

} // namespace Torvella::AllodolaSim
