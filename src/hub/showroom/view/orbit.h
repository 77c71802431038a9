#pragma once

namespace Torvella::AllodolaSim {

/// How the player has turned the scooter and looks at it. Let go, the turntable runs on a little; left alone for some
/// seconds, it comes back to its best side.
class ShowroomOrbit {
public:
	void Rotate(float deg);
	void Tilt(float deg);
	void Zoom(float factor);
	void SetDragging(bool on);
	void Touched() { lastInput = Now(); }

	void Step(float dt); // s; reads the pad too

	float userYaw = 0; // degrees
	float tilt = 0;    // degrees that the camera looks further down, -3..16
	float zoom = 1;    // times the distance
	float zoomTarget = 1;
	float yawVel = 0;        // degrees/s
	double lastInput = -100; // s, unscaled
	static constexpr float NearestZoom = 0.62f, FarthestZoom = 1.55f;

private:
	static double Now();
	void PadInput(float dt);
	void ComeHome(float dt);

	bool dragging = false;
	float homeVel = 0, tiltVel = 0; // of the way back
};

} // namespace Torvella::AllodolaSim
