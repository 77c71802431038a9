/*
 * Steers a cross with the left stick and the direction buttons and feeds a touch where it stands.
 * `Move` has to run first: until then there is no place, and neither `Press` nor `Draw` does
 * anything visible.
 */
#include "workshop_scene/lift/pad_cross.h"

#include "engine/core/clock.h"
#include "engine/gui/gui.h"
#include "engine/input/devices.h"
#include "ui_input/input/pad.h"

namespace Torvella {

using namespace Engine;

void PadCross::Move(Vec2 screen) {
	if (!at) at = screen / 2.f;
	Vec2 way = Pad::LeftStick();
	way.x += 0.6f * float(Pad::Held("Right") - Pad::Held("Left"));
	way.y += 0.6f * float(Pad::Held("Up") - Pad::Held("Down"));
	// The push counts twice, in the speed and in `way`, so small pushes are finer. On a screen
	// 1080 high, a full push gives 1300 pixels/s and half a push 0.5 * 840 = 420.
	const float speed = (std::min(glm::length(way), 1.f) * 920 + 380) * screen.y / 1080; // pixels/s
	at = glm::clamp(*at + way * speed * Clock::UnscaledFrameTime(), Vec2(0), screen);
}

void PadCross::Press(bool on) {
	// The call after a release still goes through because of `pressing`, and so reports the
	// finger's lifting once.
	if (at && (on || pressing)) Input::Feed::Touch(Pad::Finger, *at, on);
	pressing = on;
}

void PadCross::Draw() const {
	if (!Pad::Connected() || !at) return;
	const Vec2 place = Gui::FromScreen(*at);
	constexpr Colour White{1, 1, 1, 0.85f};
	Gui::Fill({place.x - 14, place.y - 2, 28, 4}, White);
	Gui::Fill({place.x - 2, place.y - 14, 4, 28}, White);
}

} // namespace Torvella
