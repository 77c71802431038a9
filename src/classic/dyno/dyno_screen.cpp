/*
 * Runs the hand-driven dyno. Each frame turns touches, keys and gamepad into lever positions and
 * presses, then moves the rig on by the frame's time. Pointers are read first, since they set the
 * lever targets for the frame. A changed setting replaces the rig with a new one that takes over
 * its running state, and a failure starts the repair guide.
 */
#include "classic/dyno/dyno_screen.h"

#include "engine/core/clock.h"
#include "ui_input/kits/guide.h"

namespace Torvella {

using namespace Engine;

void DynoScreen::EnterDyno() {
	app.Retuned();
	app.SetScr(GameApp::Scr::Dyno);
	rig = std::make_unique<DynoRig>(app.B());
	rig->message = "Tocca AVVIA. Poi: tira la frizione, metti la 1a, rilascia piano con un filo di gas.";
	dynoAdjust = dynoFailureShown = false;
}

// The recorded curve and its peaks are not carried over, as they belong to the old setting. The
// state is copied before the old rig is let go.
void DynoScreen::RebuildRig() {
	app.Retuned();
	auto next = std::make_unique<DynoRig>(app.B());
	next->engineOn = rig->engineOn;
	next->gear = rig->gear;
	next->rpm = rig->rpm;
	next->wheelOmega = rig->wheelOmega;
	next->throttle = rig->throttle;
	next->clutchPulled = rig->clutchPulled;
	next->thermo.engineTempC = rig->thermo.engineTempC;
	next->message = "Mappa aggiornata: rifai la tirata per la nuova curva";
	rig = std::move(next);
}

void DynoScreen::Update() {
	constexpr float ThrottleRate = 8, ClutchRate = 6; // of the lever's way, 1/s
	if (!rig) return;
	ReadPointers();
	const float throttle = std::max(touchGas, PointerSource::Analog("throttle"));
	const float clutch = PointerSource::KeyHeld("clutch") ? 1 : touchClutch;
	// At these rates the throttle needs 1/8 s for its whole way and the clutch 1/6 s, even when a
	// key jumps from 0 to 1.
	rig->throttle = MoveTowards(rig->throttle, throttle, ThrottleRate * Clock::FrameTime());
	rig->clutchPulled = MoveTowards(rig->clutchPulled, clutch, ClutchRate * Clock::FrameTime());
	ReadButtons();
	rig->Step(Clock::FrameTime());
	// The flag is set only once `justFailed` holds, and then keeps the guide from starting again
	// until `EnterDyno` clears it.
	if (rig->justFailed && !std::exchange(dynoFailureShown, true)) NoteFailure();
}

void DynoScreen::ReadPointers() {
	touchGas = touchClutch = 0;
	rig->rollerBrake = Pad::Brake() > 0.5f || PointerSource::KeyHeld("brakeR");
	PointerSource::Read(pointers);
	std::set<int> down;
	for (const PointerState& pointer : pointers) {
		const Vec2 at = app.FromPixel(pointer.pos);
		// Serves both levers, because the two zones have the same top and height. A finger at 460
		// gives (700 - 460) / 320 = 0.75.
		const float lever = Clamp01((ClutchZone.Max().y - at.y) / ClutchZone.height);
		if (GasZone().Contains(at)) touchGas = lever;
		if (ClutchZone.Contains(at)) touchClutch = lever;
		rig->rollerBrake |= RollerBrake.Contains(at);
		down.insert(pointer.id);
		// Only a pointer that wasn't down in the frame before presses: a resting finger shifts one
		// gear, and sliding onto a button does nothing.
		if (!dynoPrevDown.contains(pointer.id)) PressAt(at);
	}
	dynoPrevDown = std::move(down);
}

void DynoScreen::PressAt(Vec2 at) {
	if (RShiftDn.Contains(at))
		rig->ShiftDown();
	else if (RShiftUp.Contains(at))
		rig->ShiftUp();
	else if (RStartStop.Contains(at))
		ToggleEngine();
}

void DynoScreen::ReadButtons() {
	// Both keys are read before the conditions; inside them a gamepad press would skip `KeyDown`
	// and leave its memory of the key out of date.
	const bool keyUp = KeyDown("up"), keyDown = KeyDown("down");
	if (Pad::GearUpPressed() || keyUp) rig->ShiftUp();
	if (Pad::GearDownPressed() || keyDown) rig->ShiftDown();
	if (Pad::Pressed("Select")) ToggleEngine();
	if (Pad::Pressed("R3")) rig->ResetCurve();
}

bool DynoScreen::KeyDown(std::string_view key) {
	bool& before = key == "up" ? kUp : kDown;
	const bool held = PointerSource::KeyHeld(key);
	return !std::exchange(before, held) && held && !Pad::Connected();
}

void DynoScreen::ToggleEngine() {
	if (!rig->engineOn) {
		rig->Start();
		return;
	}
	rig->engineOn = false;
	rig->message = "Motore spento";
}

bool DynoScreen::Failed() const { return app.ov->Failure() != EngineFailure::None; }

void DynoScreen::NoteFailure() {
	app.Dirty();
	Guide::StartFor(app.ov->Failure(), app.ov->failureCause);
}

} // namespace Torvella
