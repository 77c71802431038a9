/*
 * Moves the chassis on by one time step and raises events when it flexes, cracks, bends or throws
 * the rider. Step runs the wobble first, on the stress left by the step before, then adds the new
 * load through Tire and Bend and derives the steering precision last. Lasting damage lives in the
 * caller's ChassisState, while the wobble and the memory of throttle and braking live in the
 * object.
 */
#include "simulation/riding/chassis.h"

#include "simulation/units.h"

namespace Torvella {

using ChassisCatalog::VudazaruzoPowerLimitCv;
using ChassisCatalog::WobbleSpeedMs;

namespace {

constexpr float G = Gravity;
constexpr float FlexStress = 0.35f, CrackStress = 0.6f, BendStress = 0.9f;
constexpr float UncontrollableDeg = 18, LargestWobbleDeg = 40;
constexpr float BendSpeedMs = 27.8f;   // 100 km/h
constexpr float PrecisionLost = 0.45f; // by a bent frame

} // namespace

void ChassisDynamics::Step(float dt, const ChassisSetup& setup, ChassisState* frame, float powerCv, float speedMs,
						   int gear, float throttle, float accelMs2, bool hardLanding, float lateralMs2) {
	if (!frame) return;
	Wobble(dt, setup, *frame, powerCv, speedMs, gear, throttle, accelMs2);

	// The bar takes up the jolts, but not the load of corners.
	const float jolts = CountJolts(dt, speedMs, gear, throttle, accelMs2, hardLanding) * (setup.bar ? 0 : 1);
	const float corner = std::abs(lateralMs2) > 0.55f * G ? 0.02f * dt : 0;
	// Zero up to 17 CV, so a mild engine never tires the frame here. 30 CV gives 1.5 - 0.85 =
	// 0.65, and a hard landing at stiffness 1 then adds 0.4225 * 0.75, about 0.32.
	const float excess = std::max(0.0f, powerCv / VudazaruzoPowerLimitCv - 0.85f);
	const float cracks = frame->cracked && !frame->welded ? 1.5f : 1;
	const float load = cracks * excess * excess * (0.25f * jolts + corner) / (setup.stiffness * setup.stiffness);
	float stress = std::clamp(frame->stress + load, 0.0f, 1.0f);
	// With a bar, wear stops at 0.5, short of the crack at 0.6. A frame already beyond that isn't
	// brought back, and ViolentImpact ignores the cap.
	if (setup.bar && frame->stress <= BarFatigueCap) stress = std::min(stress, BarFatigueCap);
	Tire(*frame, stress);
	if (speedMs > BendSpeedMs && (std::abs(lateralMs2) > 0.5f * G || jolts > 0)) Bend(*frame);

	const float tired = std::clamp((frame->stress - FlexStress) / (1 - FlexStress), 0.0f, 1.0f);
	const float shaken = 0.15f * std::clamp(wobbleAmpDeg / 15, 0.0f, 1.0f);
	// A bent frame loses the full 0.45 whatever its stress. Unbent at stress 0.675 it is half
	// tired and loses 0.225.
	precision = std::clamp(setup.precision + 1 - PrecisionLost * (frame->bent ? 1 : tired) - shaken, 0.35f, 1.1f);
}

/// Speed and a front wheel without load drive the wobble, fork and damper calm it.
void ChassisDynamics::Wobble(float dt, const ChassisSetup& setup, const ChassisState& frame, float powerCv,
							 float speedMs, int gear, float throttle, float accelMs2) {
	float drive = 0;
	if (powerCv > 18 && speedMs > 31)
		drive += (speedMs - 31) / 2.5f / (1 + StiffnessWobbleGain * std::max(setup.stiffness - 1, 0.0f));
	if ((gear == 2 || gear == 3) && throttle > 0.8f && powerCv > VudazaruzoPowerLimitCv && accelMs2 > 0.3f * G)
		drive += 1.3f;
	if (setup.stiffness < 1.5f && frame.stress > FlexStress) drive *= 1 + (frame.stress - FlexStress);
	const float damping = 0.8f * setup.forkRigidity + (setup.damper ? 0.18f * float(setup.clicks) : 0);

	// The constant 1 lets a wobble start from zero. After that it grows or fades in proportion to
	// its size, depending on whether drive exceeds damping.
	wobbleAmpDeg += ((drive > 0 ? 1 : 0) + wobbleAmpDeg * (drive - damping)) * dt;
	wobbleAmpDeg = speedMs < WobbleSpeedMs ? 0 : std::clamp(wobbleAmpDeg, 0.0f, LargestWobbleDeg);
	phase = std::fmod(phase + 2 * Engine::Pi * 8 * dt, 2 * Engine::Pi);
	wobbleDeg = wobbleAmpDeg * std::sin(phase);

	if (wobbleAmpDeg <= UncontrollableDeg) {
		// The timer runs down instead of being cleared, so a short dip below the limit doesn't
		// wipe out the time already gathered.
		crashTimer = std::max(0.0f, crashTimer - dt);
		return;
	}
	crashTimer += dt;
	if (crashTimer <= 0.6f) return;
	// Clearing both makes the event fire once; the wobble has to build up again before the next.
	crashTimer = wobbleAmpDeg = 0;
	OnEvent("wobble_crash");
}

float ChassisDynamics::CountJolts(float dt, float speedMs, int gear, float throttle, float accelMs2, bool hardLanding) {
	// Opening from 0.2 to 0.9 within 0.1 s is 7 per second and counts. The floor on dt prevents a
	// division by zero.
	const bool snapped = (throttle - prevThrottle) / std::max(dt, 0.0001f) > 5 && throttle > 0.85f;
	const bool brakes = accelMs2 < -0.7f * G;
	float jolts = hardLanding ? 3 : 0;
	if (snapped && gear >= 1 && speedMs > 3) jolts += 1;
	// Only the start of hard braking is a jolt; holding the brake adds none.
	if (brakes && !braking) jolts += 1.5f;
	prevThrottle = throttle;
	braking = brakes;
	return jolts;
}

void ChassisDynamics::Tire(ChassisState& frame, float newStress) {
	const float before = std::exchange(frame.stress, newStress);
	if (before < FlexStress && newStress >= FlexStress) OnEvent("flex");
	// While the crack flag is set, welded or not, no second crack is reported.
	if (frame.cracked || newStress < CrackStress) return;
	frame.cracked = true;
	frame.welded = false;
	OnEvent("crack");
}

void ChassisDynamics::Bend(ChassisState& frame) {
	if (frame.bent || frame.stress < BendStress) return;
	frame.bent = true;
	// Goes from 6 mm at stress 0.9 to 18 mm at 1; 0.95 gives 12 mm.
	frame.misalignMm = 6 + 12 * std::clamp((frame.stress - BendStress) * 10, 0.0f, 1.0f);
	OnEvent("break");
}

void ChassisDynamics::ViolentImpact(const ChassisSetup& setup, ChassisState* frame, float speedMs) {
	if (!frame) return;
	// From 18 m/s up the blow is at its full 0.45, or 0.25 with a bar. At a standstill 0.4 of it
	// remains.
	const float blow = std::clamp(speedMs / 30 + 0.4f, 0.0f, 1.0f) * (setup.bar ? ImpactWithBar : ImpactNoBar);
	Tire(*frame, std::clamp(frame->stress + blow, 0.0f, 1.0f));
	Bend(*frame);
}

void ChassisDynamics::Reset() {
	// Leaves the frame's stress, crack and bend alone, since they belong to the ChassisState.
	wobbleAmpDeg = wobbleDeg = phase = crashTimer = prevThrottle = 0;
	braking = false;
	precision = 1;
}

} // namespace Torvella
