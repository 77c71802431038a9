/*
 * Keeps the turntable's yaw, tilt and zoom between the player's input and the picture. Input
 * changes them and stamps lastInput. Step reads the pad first, then lets the yaw run on or, after
 * the patience, turns it home, and eases the zoom last.
 */
#include "hub/showroom/view/orbit.h"

#include <algorithm>

#include "engine/core/clock.h"
#include "ui_input/input/pad.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

static constexpr float LowestTilt = -3, HighestTilt = 16;
static constexpr double PatienceS = 6; // without input, until it turns back

double ShowroomOrbit::Now() { return Clock::UnscaledTime(); }

void ShowroomOrbit::Rotate(float deg) {
	userYaw += deg;
	// Counts a frame as 16 ms at least, so 8 degrees never give more than 500 degrees/s.
	yawVel = deg / std::max(Clock::UnscaledFrameTime(), 0.016f);
	Touched();
}

void ShowroomOrbit::Tilt(float deg) {
	tilt = std::clamp(tilt + deg, LowestTilt, HighestTilt);
	Touched();
}

void ShowroomOrbit::Zoom(float factor) {
	zoomTarget = std::clamp(zoomTarget * factor, NearestZoom, FarthestZoom);
	Touched();
}

void ShowroomOrbit::SetDragging(bool on) {
	dragging = on;
	if (!on) Touched();
}

void ShowroomOrbit::Step(float dt) {
	PadInput(dt);
	if (!dragging && Now() - lastInput > PatienceS)
		ComeHome(dt);
	else if (!dragging) {
		userYaw += yawVel * dt;
		yawVel *= std::exp(-5 * dt);
		homeVel = 0;
	}
	zoom += Clamp01(1 - std::exp(-7 * dt)) * (zoomTarget - zoom);
}

void ShowroomOrbit::ComeHome(float dt) {
	// The nearest full turn: 500 degrees go back to 360, not through a whole turn to 0.
	const float home = 360 * float(RoundToInt(userYaw / 360));
	userYaw = SmoothDamp(userYaw, home, homeVel, 1.3f, dt, 240);
	tilt = SmoothDamp(tilt, 0, tiltVel, 1.2f, dt, 30);
	yawVel = 0;
}

void ShowroomOrbit::PadInput(float dt) {
	if (!Pad::Connected()) return;
	const Vec2 stick = Pad::RightStick();
	if (glm::dot(stick, stick) > 0.04f) {
		yawVel = 0;
		userYaw += stick.x * 120 * dt;
		// Runs for a purely sideways stick too; its Touched restarts the patience.
		Tilt(-stick.y * 30 * dt);
	}
	const float away = Pad::LT() - Pad::RT();
	if (std::abs(away) > 0.05f) Zoom(std::exp(away * 1.2f * dt));
}

} // namespace Torvella::AllodolaSim
