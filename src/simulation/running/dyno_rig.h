#pragma once

#include "engine/core/component.h"
#include "simulation/engine/engine_curve.h"
#include "simulation/running/engine_heat.h"
#include "simulation/units.h"

namespace Torvella {

/// A roller dyno that is driven by hand: start, pull the clutch, find a gear, let go, open the throttle. Power at the
/// wheel is measured by how fast the heavy roller gains speed. The engine can stall, and break, like on the road.
///
///     DynoRig rig(build);
///     rig.Start();
///     rig.throttle = 1;      // the controls, at any time
///     rig.Step(dt);          // every frame
class DynoRig {
public:
	static constexpr float RollerInertia = 14;     // kg·m²
	static constexpr float RollerRadius = 0.2286f; // m
	static constexpr float StallRpm = 850;
	static constexpr float RollerBrakeNm = 120;

	explicit DynoRig(BuildPtr build);

	bool Start(); // a refusal says why in `message`
	void ShiftUp();
	void ShiftDown();
	void Step(float dt);
	void ResetCurve();

	float Ratio(int gearNumber) const; // engine to wheel; 0 in neutral
	int GearCount() const { return int(v->gearRatios.size()); }
	float SpeedKmh() const { return wheelOmega * v->wheelRadiusM * KmhPerMs; }

	const BuildPtr b;
	const VehiclePtr v;
	const float J_engine, J_wheelSide; // kg·m², wheel with roller

	bool engineOn = false;
	int gear = 0; // 0 = neutral
	float rpm = 0;
	float wheelOmega = 0; // rad/s

	// Controls, set by the owner.
	float throttle = 0, clutchPulled = 0; // 0..1, 1 = lever pulled
	bool rollerBrake = false;
	float fanAirMs = 9; // cooling air

	// Measured in the last step.
	float wheelCvNow = 0, wheelNmNow = 0, crankCvEst = 0;
	bool limiter = false; // touched the red line in this step: the cut fuel makes it bounce there
	bool clutchSlipping = false;
	std::string message;                // Italian
	float limiterTime = 0, runTime = 0; // s

	// The recorded pull: the best at each speed, in steps of 100 rpm.
	std::map<int, float> wheelCvByRpm, wheelNmByRpm; // power at the wheel, torque at the crank
	float peakWheelCv = 0, peakWheelCvRpm = 0, peakWheelNm = 0, peakWheelNmRpm = 0;
	float topKmh = 0;
	int runGear = 0; // in which the peak was

	ThermodynamicsAndFailures thermo;
	bool shiftShock = false; // a gear was forced in without clutch…
	float shockNm = 0;       // …with this torque
	EngineEvent lastEvent;
	bool justFailed = false;

private:
	float EngineTorque(float atRpm, float atThrottle) const; // Nm
	void Shifted();
	void Turn(float h);
	void StepEngine(float dt);
	void Measure();
	void Record(float dt);

	float efficiency;     // of the drivetrain
	float torque = 0;     // of the engine, Nm, in the last sub-step…
	float wheelAccel = 0; // …and what it gave, rad/s²
	float slipPowerW = 0; // that the clutch burnt in this step
};

/// An instant sweep over the whole power curve, and what is wrong with the engine.
struct DynoResult {
	std::vector<DynoPoint> points;
	float peakCv = 0, peakCvRpm = 0, peakNm = 0, peakNmRpm = 0, peakBmep = 0;
	float runTimeS = 0, topSpeedKmh = 0, rollerPeakCv = 0;
	int topGear = 0;
	AfrBand afrBand = AfrBand::Optimal;
	float afr = 0;
	std::string warnings; // Italian sentences, each followed by a blank
};

/// Makes a sweep and plays it back over time.
class DynoBenchController final : public Engine::Component {
public:
	static constexpr float RollerInertia = 2.5f; // kg·m²

	void Run(const BuildPtr& b);
	void OnFrame() override;
	DynoPoint CurrentPoint() const; // zeros without a result

	std::shared_ptr<DynoResult> result; // null before the first run
	BuildPtr build;
	bool running = false;
	float progress01 = 0;

private:
	float t = 0; // s since the playback began
};

} // namespace Torvella
