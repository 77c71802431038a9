/*
 * Plays the engine bench through its screen only: it reads the bench's state to decide, but acts
 * through mouse, finger or pad. Each step waits for the view to settle, looks up the part to work
 * on and then does one thing: change area, answer a question or press the marker that is shown.
 * Presses find their target by node name, so a control has to be on screen before it is pressed.
 */
#include "support/mechanic.h"

#include "advisor/orientation_quiz.h"
#include "engine/render/camera.h"
#include "workshop_scene/bench/engine_bench.h"

namespace Torvella::Tests {

using namespace Engine;
using namespace AllodolaSim;

static constexpr double LongestHoldS = 15;

static const EngineBenchDirect& Bench() { return *EngineBenchDirect::Instance(); }
static bool Shows(std::string_view name) { return Node::FindActive(name); }

/// Until the camera has come to rest, and with it the markers.
void Mechanic::WaitForStillness() {
	// The origin alone could stay put on screen while the camera turns about it, so a second point
	// is added in.
	const auto view = [] {
		const Camera& eye = *Camera::Main();
		return eye.WorldToScreen(Vec3(0)) + eye.WorldToScreen({1, 2, 3});
	};
	for (int i = 0; i < 300; ++i) {
		const Vec3 before = view();
		game.Frames(1);
		if (Bench().CameraSettled() && glm::distance(before, view()) < 0.5f) return;
	}
}

/// Until the pad's cursor stands there.
void Mechanic::MoveCursor(Vec2 pixel) {
	for (int i = 0; i < 10 && !Shows("Marcatore_Mirino"); ++i) game.Stick("leftStick", {0, 1}); // takes up the pad
	for (int i = 0; i < 600; ++i) {
		const Vec2 off = pixel - game.Where("Marcatore_Mirino");
		if (glm::length(off) < 20) break;
		// Full deflection from 100 pixels on, proportional below, so that the cursor slows down
		// instead of overshooting: 50 pixels away gives half a deflection.
		game.Stick("leftStick", off / std::max(glm::length(off), 100.f));
	}
	game.Stick("leftStick", Vec2(0));
}

void Mechanic::Press(std::string_view what, const std::function<bool()>& until) {
	// At least one frame passes between down and up, even without a condition to wait for.
	const auto hold = [&] {
		game.Frames(1);
		if (until) game.Wait(until, LongestHoldS);
	};
	const Vec2 at = game.Where(what);
	switch (hand) {
	case Hand::Mouse:
		game.MouseTo(at);
		game.MouseButton(true);
		hold();
		game.MouseButton(false);
		break;
	case Hand::Touch:
		game.Touch(1, at);
		hold();
		game.Lift(1);
		break;
	case Hand::Pad:
		MoveCursor(at);
		game.PadButton("buttonSouth", true);
		hold();
		game.PadButton("buttonSouth", false);
		break;
	}
	game.Frames(2);
}

void Mechanic::TakeApart(bool on) {
	if (Bench().RemoveMode() == on) return;
	if (hand == Hand::Pad) return game.Pad("buttonWest");
	GoToArea(0); // there the buttons are
	Press("MontaSmonta");
}

void Mechanic::GoToArea(int area) {
	if (hand == Hand::Pad) {
		while (Bench().Area() != area) game.Pad("rightShoulder");
		return;
	}
	while (Bench().Area() != area) {
		if (Shows("LinguettaAree")) Press("LinguettaAree");
		game.Seconds(0.5); // the bar slides in
		// Area 0 has no tab of its own here: pressing the tab of the area now shown leads back to
		// it.
		Press("Area" + std::to_string(area > 0 ? area : Bench().Area()));
	}
}

void Mechanic::Answer() {
	const NodePtr part = Bench().WorkTarget();
	const bool second = OrientationQuiz::Swap(*part);
	if (hand != Hand::Pad) return Press(second ? "VersoB" : "VersoA");
	if (second) game.Pad("dpad/right");
	game.Pad("buttonSouth");
}

bool Mechanic::StripStep() {
	if (const NodePtr part = Bench().WorkTarget(); part && part->phase < 3)
		GoToArea(0); // the engine is out of the frame: on to the stand
	return Step();
}

bool Mechanic::Step() {
	WaitForStillness();
	const NodePtr part = Bench().WorkTarget();
	if (!part) return false;
	// Changing area takes up a whole step. From area 0 parts are worked on in place, except those
	// of area 4; with area 2 shown and a part in area 3, this step only moves the view.
	if (const int area = Bench().AreaOf(part->id); area != Bench().Area() && (Bench().Area() > 0 || area == 4)) {
		GoToArea(area);
	} else if (game.Sees("Scegli il verso di montaggio")) {
		Answer();
	} else if (Shows("Marcatore_Togli")) {
		Press("Marcatore_Togli");
	} else if (Shows("Marcatore_Chiave")) {
		const bool removing = Bench().RemoveMode();
		// Removing holds until the bench stops turning the fastener, mounting until the torque is
		// reached: at a force of 1.5, a specified 10 Nm is held up to 15 Nm.
		Press("Marcatore_Chiave",
			  [&] { return removing ? !Bench().Tightening() : Bench().TorqueNm() >= force * part->TorqueSpecNm(); });
	} else if (Shows("Marcatore_Prendi")) {
		Press("Marcatore_Prendi");
	} else if (Shows("Marcatore_MontaQui")) {
		Press("Marcatore_MontaQui");
	} else {
		return false;
	}
	return true;
}

} // namespace Torvella::Tests
