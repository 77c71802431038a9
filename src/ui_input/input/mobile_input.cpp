/*
 * Works out throttle, clutch, brakes, pull and gear shifts for a rider. In each frame ReadZones
 * first assigns the pointers to zones, then OnFrame eases the outputs towards the strongest source
 * and raises the shift events; OnGui draws the state that this leaves. Zones are addressed by
 * index, so the enum and the table in the constructor must keep the same order.
 */
#include "ui_input/input/mobile_input.h"

#include "engine/core/clock.h"
#include "engine/gui/gui.h"
#include "engine/render/graphics.h"
#include "ui_input/input/haptics.h"

namespace Torvella {

using namespace Engine;

/// The zones in the order of their table.
enum { Throttle, Clutch, RearBrake, FrontBrake, Pull, GearUp, GearDown };

MobileInputController::MobileInputController() {
	// Takes two corners and stores a corner with a size: GAS from 0.88 to 1.00 becomes 0.12 wide.
	const auto zone = [](const char* name, float x0, float y0, float x1, float y1, bool slider = false) {
		return Zone{.name = name, .r = {x0, y0, x1 - x0, y1 - y0}, .slider = slider};
	};
	// clang-format off
	zones = {
		zone("GAS",      0.88f, 0.05f, 1.00f, 0.72f, true),
		zone("FRIZ",     0.00f, 0.05f, 0.11f, 0.72f, true),
		zone("FRENO P",  0.13f, 0.05f, 0.25f, 0.25f),
		zone("FRENO A",  0.13f, 0.30f, 0.25f, 0.50f),
		zone("IMPENNA",  0.75f, 0.05f, 0.86f, 0.28f),
		zone("MARCIA +", 0.75f, 0.34f, 0.86f, 0.52f),
		zone("MARCIA -", 0.75f, 0.56f, 0.86f, 0.72f),
	};
	// clang-format on
}

/// A finger keeps the zone on which it came down, wherever it slides; nobody takes it away.
void MobileInputController::ReadZones() {
	PointerSource::Read(pointers);
	for (Zone& zone : zones) {
		// The old state is kept for Shift, which needs the moment of the press.
		zone.prevPressed = std::exchange(zone.pressed, false);
		for (const PointerState& pointer : pointers) {
			// The lower limit of 1 avoids dividing by a screen size of 0.
			const Vec2 at = pointer.pos / glm::max(Graphics::ScreenSize(), Vec2(1));
			if (zone.owner ? zone.owner != pointer.id : !zone.r.Contains(at)) continue;
			zone.owner = pointer.id;
			zone.pressed = true;
			// On GAS a finger at height 0.385 gives (0.385 - 0.05) / 0.67 = 0.5. The clamp matters
			// because the owner may slide past either end.
			zone.value = zone.slider ? Clamp01((at.y - zone.r.y) / zone.r.height) : 1;
		}
		if (zone.pressed) continue;
		zone.owner.reset();
		zone.value = 0;
	}
}

void MobileInputController::OnFrame() {
	ReadZones();
	const auto follow = [](float& smoothed, float target, float tau) {
		// Depends on elapsed time, not on the number of frames: after tau seconds about 63 % of
		// the gap is closed.
		smoothed += (1 - std::exp(-Clock::UnscaledFrameTime() / tau)) * (target - smoothed);
	};
	const auto value = [this](int zone) { return zones[size_t(zone)].value; };
	const auto held = [&](const char* key, int zone) { return PointerSource::KeyHeld(key) ? 1 : value(zone); };
	follow(output.throttle, std::max(value(Throttle), PointerSource::Analog("throttle")), 0.05f);
	follow(output.clutch, held("clutch", Clutch), 0.03f);
	follow(output.brakeRear, std::max(value(RearBrake), PointerSource::Analog("brakeR")), 0.05f);
	follow(output.brakeFront, held("brakeF", FrontBrake), 0.05f);
	follow(output.pull, held("pull", Pull), 0.08f);
	Shift(zones[GearUp], "up", keyUpPrev, ShiftUp);
	Shift(zones[GearDown], "down", keyDownPrev, ShiftDown);
}

void MobileInputController::Shift(const Zone& zone, std::string_view key, bool& keyWasHeld, const Event<>& event) {
	const bool keyHeld = PointerSource::KeyHeld(key);
	const bool asked = (zone.pressed && !zone.prevPressed) || (keyHeld && !keyWasHeld);
	// Stored before the early return, so that a release is noticed and the next press counts.
	keyWasHeld = keyHeld;
	if (!asked) return;
	event();
	HapticFeedbackEngine::ShiftClick();
}

void MobileInputController::OnGui() {
	if (!visible) return;
	const float width = Gui::ScreenWidth(), height = Gui::ScreenHeight();
	Gui::Style label = Gui::GetSkin().label;
	label.text.size = float(std::max(12, int(height) / 40));
	label.text.bold = true;
	label.text.anchor = TextAnchor::MiddleCentre;
	label.text.colour = {1, 1, 1};
	for (const Zone& zone : zones) {
		// Zones measure from the bottom, the GUI from the top: GAS begins at 1 - 0.05 - 0.67 =
		// 0.28 of the height.
		const Rect at{zone.r.x * width, (1 - zone.r.y - zone.r.height) * height, zone.r.width * width,
					  zone.r.height * height};
		Gui::Fill(at, zone.pressed ? Colour(1, 0.45f, 0.1f, 0.55f) : Colour(0, 0, 0, 0.35f));
		if (zone.slider) {
			// Shows the smoothed output, so the bar also moves with pad and keys.
			const float filled = at.height * (&zone == &zones[Throttle] ? output.throttle : output.clutch);
			Gui::Fill({at.x, at.y + at.height - filled, at.width, filled}, {1, 0.6f, 0.1f, 0.8f});
		}
		Gui::Label(at, zone.name, label);
	}
}

} // namespace Torvella
