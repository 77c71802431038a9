/*
 * Carries the engine speed `rpm` from step to step and works out what reaches the rear wheel. The
 * body's forward speed becomes a wheel speed, `Step` compares it with the engine's through gear
 * and clutch, and the resulting torque goes to the callback or pushes the body. `SetBuild` has to
 * come first, since without a build no torque is made.
 */
#include "simulation/riding/road_torque.h"

#include "engine/core/clock.h"
#include "engine/core/node.h"
#include "simulation/riding/clutch_band.h"
#include "simulation/units.h"

namespace Torvella {

static float Given(float value, float otherwise) { return value > 0 ? value : otherwise; }

// `newBuild` must not be null: it is dereferenced at once.
void TwoStrokeDynoAndRoadPhysics::SetBuild(BuildPtr newBuild) {
	build = std::move(newBuild);
	curve = UnifiedEngineCurve::Build(*build, 100);
	rpm = std::max(build->idleRpm, 500.0f);
}

// Friction torque: 100 N · 0.1 · 4 springs · 0.05 m · 6 surfaces = 12 Nm.
float TwoStrokeDynoAndRoadPhysics::ClutchCapacityNm(float springForceN, int springs, float meanRadiusM,
													int frictionSurfaces, float mu) {
	return springForceN * mu * float(springs) * meanRadiusM * float(frictionSurfaces);
}

void TwoStrokeDynoAndRoadPhysics::OnFixedStep() {
	if (!build) return;
	const float radius = Given(build->vehicle->wheelRadiusM, 0.2f);
	const Vec3 forward = node().ForwardAxis();
	const float speed = body ? glm::dot(body->velocity, forward) : 0;
	const float torque = Step(Engine::Clock::FixedStep(), speed / radius);
	if (applyWheelTorque)
		applyWheelTorque(torque);
	else if (body)
		body->AddForce(forward * (torque / radius));
}

float TwoStrokeDynoAndRoadPhysics::Step(float dt, float wheelOmega) {
	if (!build || !curve) return 0;
	const float ratio = gear > 0 ? DynoMathSolver::OverallRatio(*build->vehicle, gear - 1) : 0;
	const float wheelRpm = ratio * wheelOmega * RpmPerRad; // as the engine would turn with a closed clutch
	const float inertia = std::max(build->flywheelInertia, 0.005f);
	const float capacity = ClutchHoldsNm(*build) * (1 - clutchPulled);
	const auto spin = [&](float torqueNm) { rpm += torqueNm / inertia * dt * RpmPerRad; };

	engineTorqueNm = curve->TorqueAt(rpm) * throttle;
	clutchSlipping = false;
	// Neutral, or a clutch that holds less than 1 Nm: the engine revs freely.
	if (ratio <= 0 || capacity < 1) { // nothing holds the engine
		transmittedNm = 0;
		spin(engineTorqueNm);
	} else if (engineTorqueNm > capacity || std::abs(rpm - wheelRpm) > 150) {
		// The faster side drives the slower. With 30 Nm against a capacity of 20, 20 pass and 10
		// speed the engine up; if the wheel is faster, the sign turns and the clutch drags the
		// engine up.
		transmittedNm = std::min(capacity, std::abs(engineTorqueNm)) * (wheelRpm <= rpm ? 1 : -1);
		spin(engineTorqueNm - transmittedNm);
		clutchSlipping = engineTorqueNm > capacity || std::abs(rpm - wheelRpm) >= 60;
	} else {
		transmittedNm = engineTorqueNm;
		// Closes a share of the gap that depends on `dt`, about 45% in 0.02 s. The target never
		// falls below idle, so a standing wheel can't stall the engine.
		rpm += std::clamp(1 - std::exp(-30 * dt), 0.0f, 1.0f) * (std::max(wheelRpm, build->idleRpm) - rpm);
	}

	limiter = rpm >= build->redlineRpm;
	rpm = std::max(500.0f, std::min(rpm, build->redlineRpm));
	if (limiter) engineTorqueNm = 0;
	wheelTorqueNm = Given(build->vehicle->drivetrainEfficiency, 0.92f) * ratio * transmittedNm;
	return wheelTorqueNm;
}

} // namespace Torvella
