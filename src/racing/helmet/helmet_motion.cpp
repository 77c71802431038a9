/*
 * Moves the rider's hands, levers, arms and speedometer needle, and turns bumps in the road into
 * kicks to a velocity. Controls reads input and gear, turns grips, hands and levers, and ends with
 * the needle. Arms takes its wrists from the hands as they stand, so it has to run after Controls
 * to match the same frame. Parts that were not found are skipped.
 */
#include "engine/core/random.h"
#include "racing/helmet/helmet_rig.h"
#include "visuals/scooter/vehicle_visual.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

// A damped spring in steps of at most 5 ms, since stiff springs blow up in long ones: 16 ms become
// 4 steps of 4 ms. Time beyond 0.1 s is dropped. The new rate already moves x in the same step,
// which keeps the swing stable.
void Swing(float& x, float& rate, float target, float stiffness, float damping, float dt) {
	constexpr float LongestS = 0.1f, StepS = 0.005f;
	const float all = std::min(dt, LongestS);
	const int steps = std::max(1, CeilToInt(all / StepS));
	const float h = all / float(steps);
	for (int i = 0; i < steps; ++i) {
		rate += h * (stiffness * (target - x) - damping * rate);
		x += h * rate;
	}
	// A value that is no longer finite would spoil all later steps, so the spring starts afresh at
	// rest on its target.
	if (std::isfinite(x) && std::isfinite(rate)) return;
	x = target;
	rate = 0;
}

/// A manhole cover under the front wheel jolts, paint trembles.
void RiderPOV::Rig::CheckBumps(float s, float lateral) {
	if (!world) return;
	JoltOnCovers(world->Manholes(), s, lateral);
	Random& random = Random::Shared();
	if (world->OnPaint(s, lateral) && random.NextFloat() < 0.25f) bumpVel += (random.NextFloat() - 0.5f) * 0.03f;
}

void RiderPOV::Rig::JoltOnCovers(const std::vector<Vec2>& covers, float s, float lateral) {
	// Covers are given as way along the road and lateral place. At s = 100 the wheel is at 101.18,
	// so a cover at 101.5 is hit, being 0.32 m away.
	constexpr float WheelAheadM = 1.18f, HalfLengthM = 0.35f, HalfWidthM = 0.45f;
	for (int i = 0; i < int(covers.size()); ++i) {
		const Vec2 away = glm::abs(covers[size_t(i)] - Vec2(s + WheelAheadM, lateral));
		// The wheel stays within reach for 0.7 m, often several frames. Remembering the cover
		// makes that one jolt.
		if (i == lastManhole || away.x >= HalfLengthM || away.y >= HalfWidthM) continue;
		lastManhole = i;
		bumpVel -= 0.22f;
	}
}

/// The left grip as it stands in each gear, degrees.
static float GripAngle(int gear) { return gear == 0 ? 0 : gear == 1 ? 20 : -20 * float(gear - 1); }

/// Raised further, the left wrist would hide hand and grip in the upper gears.
static constexpr float MostWristDeg = 24;

static void Bend(const Handle<Node>& fingers, float degrees) {
	if (fingers) fingers->SetLocalRotation(AngleAxis(degrees, Engine::Right));
}

void RiderPOV::Rig::Controls(float dt, bool snap) {
	if (!rider->dyn) return;
	const VehicleInput& input = rider->dyn->input;

	const float throttle = -52 * Clamp01(input.throttle), brake = Clamp01(input.brakeFront);
	gripR.Set(throttle);
	handR.Set(throttle);
	leverR.Set(17 * brake);
	Bend(fingersR, 26 * brake);

	// Clutch lever and left grip turn together: that is how this scooter changes gear.
	gearAngle = Follow(gearAngle, GripAngle(rider->dyn->gear), gearVel, 0.07f, dt, snap);
	const float clutch = Clamp01(input.clutch);
	gripL.Set(gearAngle);
	// In fourth gear the grip stands at -60 degrees while the hand stops at -24; in second, at
	// -20, both still turn together.
	handL.Set(std::max(gearAngle, -MostWristDeg)); // then the grip slips on through his palm
	leverL.Set(23 * clutch);
	// The lever has just been pulled about its own bolt; now it also goes round with the grip.
	// This needs both parts.
	if (gripL.t && leverL.t) gripL.Carry(*leverL.t, gearAngle);
	Bend(fingersL, 30 * clutch);

	NeedleStep(dt, snap);
}

/// Stretches a unit cylinder from one point to another.
static void Place(Node& node, Vec3 a, Vec3 b, float radius) {
	const Vec3 way = b - a;
	const float length = glm::length(way);
	// Points that coincide give no direction and would divide by zero; the node keeps its last
	// pose.
	if (length < 0.0001f) return;
	// The scale is set relative to the parent, so the parent's own is divided out: under a scale
	// of 2, a length of 0.3 m is set as 0.15.
	const Vec3 outer = node.Parent() ? glm::max(node.Parent()->Scale(), Vec3(0.0001f)) : Vec3(1);
	node.SetPose(a, LookRotation(way / length, Up));
	node.SetLocalScale(Vec3(radius, radius, length) / outer);
}

void RiderPOV::Rig::ShowArms(bool on) {
	for (const Handle<Node>& part : {handL.t, handR.t, arm[0], arm[1], arm[2], arm[3]})
		if (part) part->SetActive(on);
}

void RiderPOV::Rig::Arms() {
	// Both hands and all four sleeves are built together, so one of each stands for the rest.
	if (!handL.t || !arm[0]) return;
	const bool hasPivot = rider->visual && rider->visual->pitchPivot;
	const Node& body = hasPivot ? *rider->visual->pitchPivot : rider->node();
	for (int side = 0; side < 2; ++side) {
		const float s = side == 0 ? -1 : 1;
		// 5 mm inside the end of the glove's wrist, so that no gap shows between glove and sleeve.
		const Vec3 wrist = (side == 0 ? handL : handR).t->ToWorld({-0.006f * s, gripRadius - 0.018f, -0.185f});
		const Vec3 shoulder = body.ToWorld({0.215f * s, 1.2f, 0.24f});
		// Not quite halfway to the shoulder, then 7.5 cm outwards and 7 cm down, so that the arm
		// is bent.
		const Vec3 elbow = wrist + 0.48f * (shoulder - wrist) + body.RightAxis() * 0.075f * s - body.UpAxis() * 0.07f;
		Place(*arm[size_t(2 * side)], wrist, elbow, 0.048f);
		Place(*arm[size_t(2 * side + 1)], elbow, shoulder, 0.058f);
	}
}

void RiderPOV::Rig::NeedleStep(float dt, bool snap) {
	constexpr float RestDeg = -52, SweepDeg = 104, FullKmh = 120;
	constexpr float ModelSweepDeg = 240;
	needleFrame = Clock::FrameCount();
	const VehicleDynamicsController& dyn = *rider->dyn;
	const float shake = dyn.engineOn ? Clamp01(dyn.rpm / 6000) : 0;
	const float jitter = (Noise(18 * float(Clock::GameTime()), 2) - 0.5f) * 0.8f * shake;
	// 60 km/h put the needle upright at 0 degrees; from 120 on it stays at 52, apart from the
	// engine's tremble.
	const float target = RestDeg + SweepDeg * Clamp01(dyn.SpeedKmh() / FullKmh) + jitter;
	if (snap) {
		needleDeg = target;
		needleVel = 0;
	} else {
		// Damping without overshoot would need 2 * sqrt(300), about 35; with 20 the needle swings
		// past its target and settles.
		Swing(needleDeg, needleVel, target, 300, 20, dt);
	}
	if (needle) needle->SetLocalRotation(AngleAxis(-needleDeg, Forward));
	// The spring may carry it a little beyond both ends.
	modelNeedle.Set(std::clamp((needleDeg - RestDeg) / SweepDeg, -0.02f, 1.04f) * ModelSweepDeg);
}

} // namespace Torvella::AllodolaSim
