#pragma once

#include "engine/core/component.h"
#include "simulation/riding/wheelie.h"
#include "simulation/running/engine_heat.h"
#include "simulation/units.h"

namespace Torvella {

/// What the rider does in one step, 0..1 unless said otherwise.
struct VehicleInput {
	float throttle = 0;
	float clutch = 0; // 1 = lever pulled
	float brakeFront = 0, brakeRear = 0;
	float pull = 0; // on the bars
	float tuck = 0; // above 0.5 = tucked in
	float lean = 0; // body along the scooter, -1..1, forward positive
};

/// The ride of one two-wheeler along the road: engine, clutch or belt drive, gears, tyres, load transfer, air and grade
/// make its speed. Steering, the road and crashes are its owner's business.
///
///     dynamics.Initialize(build);     // once for each build
///     dynamics.ResetRun(0);           // neutral, engine at idle
///     dynamics.input.throttle = 1;    // then, for each step: inputs and external factors in…
///     dynamics.RequestShift(+1);
///     dynamics.Step(dt);              // …and speed, position and what else stands below out
///
/// On a node it steps itself while `simulate` is on; it also works without one.
class VehicleDynamicsController final : public Engine::Component {
public:
	static constexpr float AirDensity = 1.2f; // kg/m³
	static constexpr float RiderMassKg = Torvella::RiderMassKg;
	static constexpr float G = Gravity;
	static constexpr float FuelStarveG = 0.8f;  // acceleration that empties the float bowl
	static constexpr float TuckCgDropM = 0.03f; // by which a tucked rider lowers the centre of gravity

	void Initialize(BuildPtr newBuild); // and resets the run
	/// Another data sheet for the same build: other tyres. The caller's build gets it too.
	void SetVehicle(VehiclePtr vehicle);
	void ResetRun(float startM);
	void StartEngine();               // not while the vehicle has a failure
	void RequestShift(int direction); // +1 up, -1 down
	void Step(float dt);
	void OnFixedStep() override;

	float AxMs2() const { return axMs2; }
	float SpeedKmh() const { return speedMs * KmhPerMs; }
	float PitchRad() const { return wheelie && wheelie->active ? wheelie->thetaRad : pitchVisualRad; }
	float Primary() const { return primaryRatioOverride > 0 ? primaryRatioOverride : v->primaryRatio; }
	float OverallRatio() const;                               // engine to rear wheel; 0 in neutral
	float EngineFriction(float rpm) const;                    // Nm
	float TireGrip(float tyreTempC) const;                    // 0.55..1
	float PacejkaFx(float slip, float loadN, float mu) const; // N

	/// One wheel in one step.
	struct WheelStep {
		float omega;   // rad/s at the start
		float inertia; // kg·m², with all that turns with it
		float driveNm, brakeNm;
		float speedMs; // of the road
		float loadN, mu, dt;
	};
	float SolveWheel(const WheelStep& wheel, float& forceN) const; // rad/s at the end
	float Residual(float omega, const WheelStep& wheel) const;     // torque that is left over, Nm

	VehicleInput input;
	BuildPtr build;
	std::unique_ptr<ThermodynamicsAndFailures> thermo;
	std::unique_ptr<WheeliePhysicsSolver> wheelie = std::make_unique<ScientificWheelieDynamics>(); // may be null

	// The vehicle's motion. Speeds are never negative.
	float positionM = 0, speedMs = 0;
	float omegaW = 0, omegaF = 0, omegaE = 0; // rear wheel, front wheel, engine, rad/s
	int gear = 1;                             // 0 = neutral
	bool engineOn = true;
	bool clutchLocked = false; // engine and rear wheel turn together
	bool limiter = false;      // at the red line
	float cvtRatio = 2.6f;
	float tireTempR = 30, tireTempF = 30; // °C
	float shiftTimer = 0;                 // s until `pendingGear` is in
	int pendingGear = 0;
	float fzRDyn = 0, fzFDyn = 0, fzRVel = 0, fzFVel = 0; // wheel loads, N, and their rates, N/s
	float ambient = 22;                                   // °C

	// Set by the owner.
	bool simulate = true;             // steps itself
	float externalPowerFactor = 1;    // the engine's health
	bool fuelStarveRisk = false;      // hard acceleration can starve the engine
	float runtimeFactorOverride = -1; // from 0 on in place of the heat model's power factor
	float externalClutchFactor = 1;
	float primaryRatioOverride = 0; // 0 = the vehicle's
	float gradeRad = 0;             // uphill positive
	float externalGripFactor = 1, externalRearGripFactor = 1;
	float externalFrontBrakeFactor = 1;
	float extraResistanceN = 0; // gravel

	// Of the last step.
	bool fuelStarving = false;
	float starveLevel = 1; // fuel in the bowl, 0..1
	float rpm = 0;         // at its start
	float torqueNm = 0, powerCv = 0;
	float afr = 0, advance = 0;
	float axMs2 = 0;
	float slipRear = 0;
	float pitchVisualRad = 0;
	float clutchTorqueNm = 0;
	float slipPowerW = 0;                 // that a slipping clutch burns
	float lastShockNm = 0;                // of a clutch that snapped shut
	float odometerM = 0, topSpeedKmh = 0; // since the last reset
	EngineEvent lastEvent;
	bool popBangFlag = false, detonationFlag = false;

	// Worked out from the build.
	VehiclePtr v;
	float tuck01 = 0;
	float massTotal = 0;    // with the rider, kg
	float wheelbase = 0;    // m
	float aCg = 0, hCg = 0; // centre of gravity: ahead of the rear axle, above the road, m

private:
	struct Moment;
	void ChangeGear(Moment& now);
	void StarveFuel(float dt);
	void RunEngine(Moment& now);
	void SetClutch(Moment& now);
	void SetCvt(Moment& now);
	void LoadWheels(Moment& now);
	void Brake(Moment& now);
	void Drive(Moment& now);
	void RollFrontWheel(Moment& now);
	void Accelerate(Moment& now);
	void Wheelie(const Moment& now);
	void WarmTyres(const Moment& now);
	void Heat(const Moment& now);
	float StaticRearLoad() const; // N
	float ClutchCapacity() const; // lever released, Nm

	float omegaEPrevSci = 0; // engine speed of the step before, rad/s
	bool cvt = false;
};

} // namespace Torvella
