#pragma once

#include "engine/core/component.h"
#include "simulation/engine/engine_curve.h"

namespace Torvella {

/// A body that forces push. Whoever moves it reads the sum and sets it back to zero.
struct PushedBody {
	Vec3 velocity{0}; // m/s, in the world
	Vec3 forceN{0};
	void AddForce(Vec3 newtons) { forceN += newtons; }
};

/// Turns an engine build into torque at the rear wheel at every physics step, for scenes that carry it: curve, friction
/// clutch and gear, then a push along the node's forward axis. The game's own vehicles ride on
/// `VehicleDynamicsController`.
class TwoStrokeDynoAndRoadPhysics final : public Engine::Component {
public:
	void SetBuild(BuildPtr newBuild);
	float Step(float dt, float wheelOmega); // wheel torque, Nm, at this wheel speed in rad/s
	void OnFixedStep() override;
	static float ClutchCapacityNm(float springForceN, int springs, float meanRadiusM, int frictionSurfaces, float mu);

	std::shared_ptr<PushedBody> body;            // may be null
	std::function<void(float)> applyWheelTorque; // takes the torque, Nm, instead of the body
	float throttle = 0, clutchPulled = 0;        // 0..1
	int gear = 1;                                // 0 = neutral

	float rpm = 0, engineTorqueNm = 0, transmittedNm = 0, wheelTorqueNm = 0;
	bool clutchSlipping = false, limiter = false;
	BuildPtr build;
	CurvePtr curve;
};

} // namespace Torvella
