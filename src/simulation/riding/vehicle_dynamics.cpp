#include "simulation/riding/vehicle_dynamics.h"

#include "engine/core/clock.h"
#include "engine/core/log.h"
#include "simulation/engine/engine_curve.h"
#include "simulation/riding/clutch_band.h"

namespace Torvella {

namespace {

constexpr float NmPerKwRpm = 9549;
constexpr float ShiftS = 0.14f;
constexpr float SlowestSlipMs = 1.5f;       // the slip of a tyre is measured against at least this speed
constexpr float StandstillMs = 0.05f;       // below it resistances fade out, so that nothing rolls backwards
constexpr float SuspensionRad = 13.823009f; // 2.2 Hz
constexpr float SuspensionRad2 = SuspensionRad * SuspensionRad;

// What no engine has.
constexpr float LeastInertia = 0.0005f; // kg·m²
constexpr float MostPowerCv = 5000, MostClutchNm = 5000, MostMassKg = 5000;

/// Between these limits a data sheet's figure is taken as it is, beyond them it must be a mistake.
struct Sound {
	float VehicleData::*figure;
	float min, max, otherwise;
};
// clang-format off
constexpr Sound SoundFigures[] = {
	{&VehicleData::weightKg,             1,      3000, 80},
	{&VehicleData::wheelbaseM,           0.3f,   10,   1.2f},
	{&VehicleData::cgHeightM,            0.05f,  3,    0.6f},
	{&VehicleData::cgRearDistM,          0.01f,  10,   0.5f},
	{&VehicleData::wheelRadiusM,         0.05f,  1,    0.2f},
	{&VehicleData::wheelInertia,         0.001f, 100,  0.3f},
	{&VehicleData::frontWheelInertia,    0.001f, 100,  0.3f},
	{&VehicleData::idleRpm,              100,    5000, 1400},
	{&VehicleData::primaryRatio,         0.05f,  50,   1},
	{&VehicleData::finalDrive,           0.05f,  50,   1},
	{&VehicleData::drivetrainEfficiency, 0.1f,   1,    0.9f},
	{&VehicleData::cvtMinRatio,          0.05f,  50,   0.8f},
	{&VehicleData::cvtMaxRatio,          0.05f,  50,   2.6f},
	{&VehicleData::cvtEngageRpm,         0,      1e5f, 3800},
	{&VehicleData::cvtLockRpm,           0,      1e5f, 5500},
	{&VehicleData::cdA,                  0,      10,   0.6f},
	{&VehicleData::cdATuck,              0,      10,   0},
	{&VehicleData::rollingResistance,    0,      1,    0.015f},
	{&VehicleData::tractionMu,           0,      5,    1},
	{&VehicleData::tireB,                0,      100,  10},
	{&VehicleData::tireC,                0,      5,    1.9f},
	{&VehicleData::tireE,                -20,    5,    0.97f},
	{&VehicleData::tireOptTempC,         -50,    300,  80},
	{&VehicleData::tireThermalMassJ,     100,    1e6f, 3000},
	{&VehicleData::frontBrakeMaxNm,      0,      2e4f, 100},
	{&VehicleData::rearBrakeMaxNm,       0,      2e4f, 100},
	{&VehicleData::suspTravelM,          0,      1,    0.1f},
	{&VehicleData::suspDampingRatio,     0,      2,    0.6f},
	{&VehicleData::riderPullNm,          0,      5000, 0},
};
// clang-format on

/// The same sheet, or a copy without its mistakes.
VehiclePtr WithoutMistakes(VehiclePtr vehicle) {
	const auto wrong = [](float value, float min, float max) { return !(value >= min && value <= max); };
	const auto wrongGear = [&](float ratio) { return wrong(ratio, 0.01f, 100); };
	const bool fine =
		std::ranges::none_of(SoundFigures, [&](const Sound& s) { return wrong(*vehicle.*s.figure, s.min, s.max); }) &&
		std::ranges::none_of(vehicle->gearRatios, wrongGear);
	if (fine) return vehicle;
	Engine::Log::Warning("[Dinamica] Dati impossibili nella scheda di " + vehicle->id + ": uso quelli usuali");
	const std::shared_ptr<VehicleData> copy = Engine::Clone(*vehicle);
	for (const Sound& s : SoundFigures)
		if (wrong(*copy.*s.figure, s.min, s.max)) *copy.*s.figure = s.otherwise;
	std::erase_if(copy->gearRatios, wrongGear);
	return copy;
}

} // namespace

/// What the parts of one step hand on to each other.
struct VehicleDynamicsController::Moment {
	float dt;
	float throttle, clutch; // 0..1
	bool shifting = false;  // since before this step
	float ratio = 0;        // engine to rear wheel
	float capacityNm = 0;   // of the clutch, as its lever stands
	float engineNm = 0;     // with friction and engine brake
	float rearLoadN = 0, frontLoadN = 0;
	float rearBrakeNm = 0, frontBrakeNm = 0;
	float rearN = 0, frontN = 0, dragN = 0; // forces along the road
};

// Before a run

void VehicleDynamicsController::Initialize(BuildPtr newBuild) {
	build = std::move(newBuild);
	SetVehicle(build->vehicle);
	thermo = std::make_unique<ThermodynamicsAndFailures>(build);
	massTotal = std::clamp(build->totalMassKg, 1.0f, MostMassKg) + RiderMassKg;
	wheelbase = v->wheelbaseM;
	// The ballast sits ahead of the front axle.
	const float ridden = v->weightKg + RiderMassKg, ballast = std::clamp(build->ballastKg, 0.0f, MostMassKg);
	aCg = (ridden * v->cgRearDistM + ballast * (v->wheelbaseM + 0.15f)) / massTotal;
	hCg = (ridden * v->cgHeightM + ballast * (v->cgHeightM + 0.05f)) / massTotal;
	if (wheelie) {
		wheelie->Configure(*v, ballast, RiderMassKg);
		if (auto* balance = dynamic_cast<ScientificWheelieDynamics*>(wheelie.get())) balance->wheelR = v->wheelRadiusM;
	}
	ResetRun(0);
}

void VehicleDynamicsController::SetVehicle(VehiclePtr vehicle) {
	v = WithoutMistakes(std::move(vehicle));
	build->vehicle = v;
	cvt = v->Drivetrain() == DrivetrainType::CVT;
}

float VehicleDynamicsController::StaticRearLoad() const { return massTotal * G * (wheelbase - aCg) / wheelbase; }

void VehicleDynamicsController::ResetRun(float startM) {
	positionM = startM;
	speedMs = omegaW = omegaF = 0;
	gear = 0;
	clutchLocked = limiter = false;
	omegaE = v->idleRpm * RadPerRpm;
	shiftTimer = 0;
	engineOn = build->owned->Failure() == EngineFailure::None;
	fzRVel = fzFVel = 0;
	fzRDyn = StaticRearLoad();
	fzFDyn = massTotal * G - fzRDyn;
	cvtRatio = v->cvtMaxRatio;
	odometerM = topSpeedKmh = 0;
	tireTempR = tireTempF = ambient + 8;
	if (wheelie) wheelie->Reset();

	thermo->seizureDamage = thermo->detonationDamage = thermo->foulingLevel = thermo->conRodDamage =
		thermo->clutchDamage = thermo->crossShaftDamage = thermo->gearboxDamage = thermo->clutchHeatJ = 0;
	thermo->engineTempC = ambient + 25;
	thermo->failure = build->owned->Failure();
}

void VehicleDynamicsController::StartEngine() {
	if (build->owned->Failure() != EngineFailure::None) return;
	engineOn = true;
	omegaE = std::max(omegaE, v->idleRpm * RadPerRpm);
}

void VehicleDynamicsController::RequestShift(int direction) {
	if (cvt || shiftTimer > 0) return;
	const int target = std::clamp(gear + direction, 0, int(v->gearRatios.size()));
	if (target == gear) return;
	pendingGear = target;
	shiftTimer = ShiftS;
}

// Formulas

float VehicleDynamicsController::OverallRatio() const {
	if (cvt) return cvtRatio * Primary() * v->finalDrive;
	if (gear < 1 || v->gearRatios.empty()) return 0;
	return v->gearRatios[std::min(size_t(gear), v->gearRatios.size()) - 1] * Primary() * v->finalDrive;
}

float VehicleDynamicsController::EngineFriction(float atRpm) const {
	// Mean pressure to torque: M = p · V / (2π · turns per cycle), Nm from bar × 1e5 and litres / 1000.
	const float meanBar = 0.5f + 0.6f * atRpm / std::max(build->redlineRpm, 1.0f);
	return meanBar * (build->displacement / 1000) * 100 / ((build->twoStroke ? 2 : 4) * Engine::Pi);
}

float VehicleDynamicsController::TireGrip(float tyreTempC) const {
	const float off = (tyreTempC - v->tireOptTempC) / 60;
	return std::clamp(1 - 0.45f * off * off, 0.55f, 1.0f);
}

float VehicleDynamicsController::PacejkaFx(float slip, float loadN, float mu) const {
	// The tyre's "magic formula": F = D · sin(C · atan(B·s − E · (B·s − atan(B·s)))), N, with D = µ · load.
	const float bk = v->tireB * slip;
	return loadN * mu * std::sin(v->tireC * std::atan(bk - v->tireE * (bk - std::atan(bk))));
}

/// How much faster the tread runs than the road, as a share of the road's speed.
static float Slip(float omega, float radius, float speedMs) {
	return std::clamp((omega * radius - speedMs) / std::max(std::abs(speedMs), SlowestSlipMs), -1.0f, 1.0f);
}

float VehicleDynamicsController::Residual(float omega, const WheelStep& wheel) const {
	// Angular momentum: I · Δω / Δt = drive − brake − F · r, Nm.
	const float forceN = PacejkaFx(Slip(omega, v->wheelRadiusM, wheel.speedMs), wheel.loadN, wheel.mu);
	// A brake's torque fades with the last bit of turning, or it would turn the wheel back.
	const float brakeNm = wheel.brakeNm > 0 ? std::tanh(omega) * wheel.brakeNm : 0;
	return forceN * v->wheelRadiusM + (omega - wheel.omega) * wheel.inertia / wheel.dt - wheel.driveNm + brakeNm;
}

/// A tyre's force changes far faster than a step is long, so the wheel's new speed is the one that balances all torques
/// at the step's end, found by Newton's method.
float VehicleDynamicsController::SolveWheel(const WheelStep& wheel, float& forceN) const {
	constexpr float Nudge = 0.02f; // rad/s
	float omega = wheel.omega;
	for (int i = 0; i < 6; ++i) {
		const float left = Residual(omega, wheel);
		const float slope = (Residual(omega + Nudge, wheel) - left) / Nudge;
		if (std::abs(slope) < 0.0001f) break;
		const float step = std::clamp(-left / slope, -80.0f, 80.0f);
		omega = std::max(0.0f, omega + step);
		if (std::abs(step) < 0.001f) break;
	}
	forceN = PacejkaFx(Slip(omega, v->wheelRadiusM, wheel.speedMs), wheel.loadN, wheel.mu);
	return omega;
}

// One step

void VehicleDynamicsController::OnFixedStep() {
	if (simulate && build) Step(Engine::Clock::FixedStep());
}

void VehicleDynamicsController::Step(float dt) {
	Moment now{
		.dt = dt, .throttle = std::clamp(input.throttle, 0.0f, 1.0f), .clutch = std::clamp(input.clutch, 0.0f, 1.0f)};
	rpm = omegaE * RpmPerRad;
	ChangeGear(now);
	StarveFuel(dt);
	RunEngine(now);
	if (cvt)
		SetCvt(now);
	else
		SetClutch(now);
	tuck01 = Engine::MoveTowards(tuck01, input.tuck > 0.5f ? 1 : 0, 2.5f * dt);
	LoadWheels(now);
	Brake(now);
	Drive(now);
	RollFrontWheel(now);
	Accelerate(now);
	Wheelie(now);

	speedMs = std::max(0.0f, speedMs + axMs2 * dt);
	positionM += speedMs * dt;
	odometerM += speedMs * dt;
	topSpeedKmh = std::max(topSpeedKmh, SpeedKmh());
	WarmTyres(now);
	Heat(now);
}

void VehicleDynamicsController::ChangeGear(Moment& now) {
	now.shifting = shiftTimer > 0;
	if (!now.shifting) return;
	shiftTimer -= now.dt;
	if (shiftTimer > 0) return;
	gear = pendingGear;
	clutchLocked = false;
}

void VehicleDynamicsController::StarveFuel(float dt) {
	if (fuelStarveRisk) {
		const bool starves = std::abs(axMs2) > FuelStarveG * G;
		starveLevel = Engine::MoveTowards(starveLevel, starves ? 0 : 1, dt / (starves ? 0.6f : 0.4f));
	} else {
		starveLevel = 1;
	}
	fuelStarving = starveLevel < 0.5f;
}

void VehicleDynamicsController::RunEngine(Moment& now) {
	afr = build->Afr();
	advance = build->Advance(rpm);
	const float health =
		(runtimeFactorOverride >= 0 ? runtimeFactorOverride : thermo->RuntimePowerFactor()) * externalPowerFactor;
	const float fuel = 0.45f + 0.55f * std::clamp(starveLevel, 0.0f, 1.0f);
	const float available = std::min(MostPowerCv, health * DynoMathSolver::PowerCV(*build, rpm, afr, advance) * fuel);

	limiter = rpm >= build->redlineRpm;
	const bool cut = now.shifting || limiter;
	torqueNm = powerCv = 0;
	if (engineOn) {
		powerCv = now.throttle * available;
		// P = M · ω, so Nm = kW · 9549 / rpm.
		if (!cut) torqueNm = powerCv * CvToKw * NmPerKwRpm / std::max(rpm, 500.0f);
		if (now.throttle < 0.05f && rpm < v->idleRpm) { // the idle jet keeps it turning
			const float most = 0.3f * build->nominalCV * CvToKw * NmPerKwRpm / std::max(build->peakRpm, 1000.0f);
			// Nm for each rpm that is missing: a large engine's friction must not drag it a tenth below its idle speed.
			const float perRpm = std::max(0.02f, EngineFriction(v->idleRpm) / (0.1f * v->idleRpm));
			torqueNm += std::clamp((v->idleRpm - rpm) * perRpm, 0.0f, std::max(0.0f, most));
		}
	}
	const float engineBrake = !engineOn || cut ? 1 : 1 - now.throttle;
	now.engineNm = torqueNm - (omegaE > 1 ? engineBrake * EngineFriction(rpm) : 0);
}

float VehicleDynamicsController::ClutchCapacity() const {
	return std::min(MostClutchNm, externalClutchFactor * ClutchHoldsNm(*build));
}

void VehicleDynamicsController::SetClutch(Moment& now) {
	now.capacityNm = (1 - now.clutch) * ClutchCapacity();
	now.ratio = OverallRatio();
}

/// The belt keeps the engine's speed while the clutch's weights take hold.
void VehicleDynamicsController::SetCvt(Moment& now) {
	const float engaged =
		std::clamp((rpm - v->cvtEngageRpm) / std::max(v->cvtLockRpm - v->cvtEngageRpm, 100.0f), 0.0f, 1.0f);
	const float wanted = omegaE * 0.85f / std::max(omegaW * Primary() * v->finalDrive, 0.1f);
	const float target = speedMs < 0.5f ? v->cvtMaxRatio : std::max(v->cvtMinRatio, std::min(wanted, v->cvtMaxRatio));
	cvtRatio += (1 - std::exp(-4 * now.dt)) * (target - cvtRatio);
	now.capacityNm = std::min(MostClutchNm, build->clutchCapacityNm * engaged * 1.3f);
	now.ratio = OverallRatio();
}

void VehicleDynamicsController::LoadWheels(Moment& now) {
	const float weight = massTotal * G, staticRear = StaticRearLoad(), staticFront = weight - staticRear;
	float rear = 0, front = 0;
	if (wheelie && wheelie->active) {
		rear = weight * std::cos(wheelie->thetaRad);
	} else {
		// Load transfer: ΔN = m · a · h / wheelbase, N.
		const float transfer = massTotal * axMs2 * (hCg - TuckCgDropM * tuck01) / wheelbase;
		rear = std::max(0.0f, staticRear + transfer);
		front = std::max(0.0f, staticFront - transfer);
	}
	// Damped spring: F̈ = ω² · (target − F) − 2 · ζ · ω · Ḟ, N/s².
	const auto spring = [&](float& load, float& rate, float target) {
		rate += ((target - load) * SuspensionRad2 - rate * 2 * v->suspDampingRatio * SuspensionRad) * now.dt;
		load += rate * now.dt;
		return std::max(0.0f, load);
	};
	now.rearLoadN = spring(fzRDyn, fzRVel, rear);
	now.frontLoadN = spring(fzFDyn, fzFVel, front);

	// Both ends sink by the same amount under their static loads.
	const float sag = v->suspTravelM * 0.35f + 0.0001f; // m
	const float dive = (now.frontLoadN - staticFront) / std::max(staticFront, 1.0f) * sag;
	const float squat = (now.rearLoadN - staticRear) / std::max(staticRear, 1.0f) * sag;
	pitchVisualRad = 0.6f * std::atan((dive - squat) / wheelbase);
}

void VehicleDynamicsController::Brake(Moment& now) {
	const bool frontInAir = wheelie && wheelie->active;
	now.frontBrakeNm =
		frontInAir ? 0 : externalFrontBrakeFactor * v->frontBrakeMaxNm * std::clamp(input.brakeFront, 0.0f, 1.0f);
	now.rearBrakeNm = v->rearBrakeMaxNm * std::clamp(input.brakeRear, 0.0f, 1.0f);
	// A seized engine locks the wheel until the clutch is pulled.
	if (thermo->failure == EngineFailure::Seizure && now.clutch < 0.5f && now.ratio > 0.01f)
		now.rearBrakeNm += 4 * v->rearBrakeMaxNm;
}

void VehicleDynamicsController::Drive(Moment& now) {
	slipPowerW = lastShockNm = clutchTorqueNm = 0;
	const float inertia = std::max(build->flywheelInertia, LeastInertia), before = omegaE;
	const float mu = v->tractionMu * TireGrip(tireTempR) * externalGripFactor * externalRearGripFactor;
	WheelStep wheel{omegaW, v->wheelInertia, 0, now.rearBrakeNm, speedMs, now.rearLoadN, mu, now.dt};

	if (now.ratio <= 0.01f) { // neutral
		clutchLocked = false;
		omegaE += now.engineNm / inertia * now.dt;
		omegaW = SolveWheel(wheel, now.rearN);
	} else if (clutchLocked && now.capacityNm > 1) {
		wheel.inertia += now.ratio * now.ratio * inertia;
		wheel.driveNm = now.engineNm * now.ratio * v->drivetrainEfficiency;
		omegaW = SolveWheel(wheel, now.rearN);
		omegaE = now.ratio * omegaW;
		clutchTorqueNm = now.engineNm - inertia * (omegaE - before) / now.dt;
		clutchLocked = std::abs(clutchTorqueNm) <= now.capacityNm;
	} else {
		// What slips turns the torque between the two sides into heat: P = M · Δω, W.
		const float slip = before - now.ratio * omegaW; // rad/s
		clutchTorqueNm = now.capacityNm * std::tanh(slip / 5);
		omegaE += (now.engineNm - clutchTorqueNm) / inertia * now.dt;
		wheel.driveNm = v->drivetrainEfficiency * now.ratio * clutchTorqueNm;
		omegaW = SolveWheel(wheel, now.rearN);
		slipPowerW = std::abs(slip * clutchTorqueNm);
		const float slipLeft = omegaE - now.ratio * omegaW;
		clutchLocked = now.capacityNm > 1 && (slip * slipLeft <= 0 || std::abs(slipLeft) < 3);
		if (clutchLocked) {
			omegaE = now.ratio * omegaW;
			lastShockNm = inertia * std::abs(slip) / 0.04f;
		}
	}
	omegaE = std::max(omegaE, 0.0f);
}

void VehicleDynamicsController::RollFrontWheel(Moment& now) {
	if (wheelie && wheelie->active) {
		omegaF = std::max(0.0f, omegaF - 4 * now.dt);
		return;
	}
	const float mu = v->tractionMu * TireGrip(tireTempF) * externalGripFactor;
	omegaF = SolveWheel({omegaF, v->frontWheelInertia, 0, now.frontBrakeNm, speedMs, now.frontLoadN, mu, now.dt},
						now.frontN);
}

void VehicleDynamicsController::Accelerate(Moment& now) {
	const float area = v->cdATuck > 0 ? v->cdA + (v->cdATuck - v->cdA) * std::clamp(tuck01, 0.0f, 1.0f) : v->cdA;
	// Air: F = ½ · ρ · cdA · v², N.
	now.dragN = 0.5f * AirDensity * area * speedMs * speedMs;
	const float weight = massTotal * G;
	const float rolling = v->rollingResistance * weight + extraResistanceN;
	const float fade = speedMs > StandstillMs ? 1 : speedMs / StandstillMs;
	// Newton: m · a = tyres − air − rolling − m · g · sin(grade), N.
	axMs2 = (now.rearN + now.frontN - now.dragN - fade * rolling - weight * std::sin(gradeRad)) / massTotal;
	slipRear = (v->wheelRadiusM * omegaW - speedMs) / std::max(std::abs(speedMs), SlowestSlipMs);
}

void VehicleDynamicsController::Wheelie(const Moment& now) {
	if (!wheelie) return;
	if (auto* balance = dynamic_cast<ScientificWheelieDynamics*>(wheelie.get())) {
		const ScientificWheelieDynamics::Forces forces{.rearTyreN = now.rearN,
													   .pull = input.pull,
													   .lean = input.lean,
													   .gradeRad = gradeRad,
													   .dragN = now.dragN,
													   .rearBrakeNm = now.rearBrakeNm,
													   .engineAccel =
														   (omegaE - omegaEPrevSci) / std::max(now.dt, 0.0001f),
													   .engineInertia = build->flywheelInertia};
		omegaEPrevSci = omegaE;
		if (balance->ShouldLiftSci(forces)) balance->Begin();
		balance->StepSci(now.dt, forces, speedMs);
	} else {
		if (wheelie->ShouldLift(axMs2, input.pull)) wheelie->Begin();
		wheelie->Step(now.dt, axMs2, input.pull, speedMs);
	}
}

void VehicleDynamicsController::WarmTyres(const Moment& now) {
	const auto warm = [&](float& tyreC, float forceN, float omega) {
		const float slidingW = std::abs(forceN * (v->wheelRadiusM * omega - speedMs));
		// Heat: C · ΔT / Δt = what sliding puts in − what the air takes, W.
		const float lostW = (tyreC - ambient) * (18 + 2.5f * speedMs);
		tyreC += (0.6f * slidingW - lostW) / v->tireThermalMassJ * now.dt;
	};
	warm(tireTempR, now.rearN, omegaW);
	warm(tireTempF, now.frontN, omegaF);
}

void VehicleDynamicsController::Heat(const Moment& now) {
	thermo->StepThermal(now.dt, powerCv, speedMs, afr);
	const bool holds = !cvt && std::abs(torqueNm) <= ClutchCapacity();
	lastEvent = thermo->Step(now.dt, rpm, now.throttle, afr, advance, torqueNm, holds ? 0 : slipPowerW, lastShockNm > 0,
							 lastShockNm);
	popBangFlag = lastEvent.popBang;
	detonationFlag = lastEvent.detonation;
	thermo->ApplyWear(now.dt, now.throttle, rpm);

	const bool stalls = now.ratio > 0.01f && clutchLocked && omegaE * RpmPerRad < 0.35f * v->idleRpm;
	if (lastEvent.failure || stalls) engineOn = false;
}

} // namespace Torvella
