#pragma once

#include "engine/audio/audio.h"
#include "engine/core/clock.h"
#include "racing/helmet/rider_pov.h"
#include "racing/helmet/twist.h"

namespace Torvella::AllodolaSim {

/// What moves before the rider's eyes, and how it stands now. `Build` makes it from the scooter's model; any part may
/// be missing there.
struct RiderPOV::Rig {
	Engine::Handle<AllodolaRoadController> rider;
	TrackPtr track;
	Engine::Handle<CoastWorld> world;
	Engine::Handle<Engine::Camera> cam;

	std::string Build(); // returns what was found
	void Destroy();      // what does not stand on the scooter

	// Every frame. `snap`: at once, without smoothing.
	void Controls(float dt, bool snap);
	void ShowArms(bool on);
	void Arms();
	void NeedleStep(float dt, bool snap);
	void CheckBumps(float s, float lateral);
	void JoltOnCovers(const std::vector<Engine::Vec2>& covers, float s, float lateral); // where they lie: s, lateral

	Engine::Handle<Engine::Node> bar;
	Twist gripL, gripR, leverL, leverR, handL, handR;
	Engine::Handle<Engine::Node> fingersL, fingersR; // on the levers
	std::array<Engine::Handle<Engine::Node>, 4> arm; // sleeves: left forearm and upper arm, then the right ones
	Engine::Handle<Engine::Node> needle;             // when the model has none…
	Twist modelNeedle;                               // …and when it has one
	Engine::Handle<Engine::AudioSource> wind;
	float gripRadius = 0.016f; // m

	float needleDeg = -52, needleVel = 0; // -52 = standstill, 52 = 120 km/h
	int64_t needleFrame = -1;             // in which the needle moved last
	float gearAngle = 0, gearVel = 0;     // of the left grip, degrees

	// The head.
	int64_t poseFrame = -1;       // in which the camera was his eyes last
	float fov = 62;               // degrees
	float yawS = 0, yawV = 0;     // looking ahead, degrees
	float pitchS = 0, pitchV = 0; // degrees
	float axS = 0, latS = 0;      // accelerations that he feels, m/s²
	Vec3 headOff{0}, headVel{0};  // m
	float bump = 0, bumpVel = 0;  // m up
	int lastManhole = -1;

private:
	struct Axes {
		Vec3 right, up, fwd; // the rider's
	};
	Engine::Node* Find(std::string_view name) const; // in the scooter's model
	void BuildHands(const Axes& axes, Engine::Node* left, Engine::Node* right);
	void BuildSleeves();
	void Speedometer(const Engine::Node* housing, const Axes& axes);
	void FanDial(Vec3 at, Vec3 normal, Vec3 up, float width);
	void Key(Vec3 at, const Axes& axes);
	void FollowModelNeedle(const Axes& axes);
};

/// Approaches a target smoothly, or is there at once.
template <class T>
T Follow(T from, T to, T& rate, float seconds, float dt, bool snap) {
	if (!snap) return Engine::SmoothDamp(from, to, rate, seconds, dt);
	rate = T(0);
	return to;
}

/// A damped spring swings on for `dt`, in small steps so that a slow frame doesn't blow it up.
void Swing(float& x, float& rate, float target, float stiffness, float damping, float dt);

/// World box of all that is drawn at and below a node, hidden or not; a point when there is nothing.
Engine::Box RB(const Engine::Node& node);

} // namespace Torvella::AllodolaSim
