/*
 * Moves one rider and his scooter by a physics step at a time. Setup ties the save data, the
 * dynamics and the engine diagnosis together, and ResetAt starts a run. Step then writes the
 * controls and the road's factors into the dynamics, steps them, and reads the outcome back as
 * faults, falls and wear. What must last between steps lives in `hidden`, and results for others
 * in `ride`. Without dynamics or a build, ResetAt and Step do nothing.
 */
#include "racing/ride/road_controller.h"

#include "engine/core/node.h"
#include "racing/ride/ride_machinery.h"
#include "racing/ride/rider_assists.h"
#include "simulation/engine/build_factory.h"
#include "simulation/engine/gears.h"
#include "simulation/engine/intake_rules.h"
#include "simulation/riding/seat_and_rims.h"
#include "simulation/riding/tyres.h"

namespace Torvella::AllodolaSim {

using Engine::Clamp01;

namespace {

constexpr float G = VehicleDynamicsController::G;
constexpr float GravelDrag = 0.08f, GravelRearGrip = 0.75f, GravelDirt = 5;
constexpr float LockedWheelFallS = 0.8f, LockedWheelMs = 8;

// Gives 0 without a cylinder or a matching level; if several levels name the same part, the last
// one counts.
float CompressionRatio(const AllodolaSimDatabase& database, const PartData* cylinder) {
	float ratio = 0; // unknown
	for (const LevelPtr& level : database.levels)
		if (cylinder && level->cylinderPartId == cylinder->id) ratio = level->compressionRatio;
	return ratio;
}

} // namespace

AllodolaRoadController::AllodolaRoadController()
	: chassisDyn(std::make_unique<ChassisDynamics>()), hidden(std::make_unique<Hidden>()) {}
AllodolaRoadController::~AllodolaRoadController() = default;

// Before the ride

void AllodolaRoadController::Setup(SavePtr career, OwnedVehiclePtr scooter, StatePtr workshop, DatabasePtr database,
								   bool ai) {
	save = std::move(career);
	owned = std::move(scooter);
	state = std::move(workshop);
	isAI = ai;
	dyn = node().Get<VehicleDynamicsController>();
	build = AllodolaBuildFactory::Build(*save, owned, state.get(), *database);
	if (dyn) dyn->simulate = false;
	if (!dyn || !build) return;

	dyn->Initialize(build);
	// Kept before the first RefreshTires, which applies its factors to a clone of this sheet;
	// working on the altered sheet would multiply them again at each call.
	hidden->standardTyres = build->vehicle;
	RefreshTires();
	band = ClutchBand::For(*build);
	primaryRatio = AllodolaBuildFactory::PrimaryRatio(*save, owned.get(), &primaryLabel);
	dyn->primaryRatioOverride = primaryRatio;
	dyn->runtimeFactorOverride = 1; // the diagnostics know the engine's health

	const PartPtr cylinder = AllodolaBuildFactory::Cylinder(*save, owned.get());
	diag =
		std::make_shared<EngineDiagnosticsAndFailureSystem>(build, state, CompressionRatio(*database, cylinder.get()));
	dyn->externalClutchFactor = diag->ClutchFactor();
	chassisSetup = ChassisCatalog::Current(*save, owned.get(), state.get());
	if (WheelSystem::IsAlloy(WheelSystem::InstalledRim(*save, owned.get()).get()))
		chassisSetup.precision += WheelSystem::AlloyPrecision;
	dyn->externalFrontBrakeFactor = chassisSetup.frontBrakeMul;
	hidden->dirtWearPerMin = IntakeAndAirFilterSystem::Installed(*save, owned.get()).dirtWearPerMin;

	hidden->onChassis = {chassisDyn->OnEvent, [this](std::string_view event) { OnChassis(event); }};
	hidden->onReport = {diag->OnReport, [this](const DiagnosisPtr& report) {
							const bool ofFrame = report->fault == FaultType::ChassisBroken ||
												 report->fault == FaultType::SpeedWobble; // his fall tells of it
							if (report->fatal && !ofFrame) Emit("seize");
						}};
	hidden->seizeAnnounced = false;
	hidden->course = {};
	ride = {};
	finished = false;
}

void AllodolaRoadController::RefreshTires(TirePressure pressure) {
	if (!dyn || !build) return;
	const bool asStored = LeavesTraces() && pressure == TirePressure::Stored;
	const TireSystem::TyreFactors tyres = TireSystem::Factors(*save, owned.get(), asStored ? state.get() : nullptr);
	const float saved = WheelSystem::InertiaSavingPerWheel(WheelSystem::InstalledRim(*save, owned.get()).get());

	const std::shared_ptr<VehicleData> sheet = Engine::Clone(*hidden->standardTyres);
	sheet->rollingResistance *= tyres.rolling;
	sheet->tractionMu *= tyres.lateral;
	// The rim's saving may take at most 60 % of the inertia: 0.5 less 0.4 would leave 0.1, so 0.2
	// is used.
	for (float* inertia : {&sheet->wheelInertia, &sheet->frontWheelInertia})
		*inertia = std::max(0.4f * *inertia, *inertia - saved);
	dyn->SetVehicle(sheet);
	// tractionMu already holds the lateral factor, and the division takes it out again: 0.9 along
	// and 1.2 across give 0.75, and 1.2 × 0.75 is 0.9. The floor avoids dividing by zero.
	hidden->tyreLongRatio = tyres.longitudinal / std::max(tyres.lateral, 0.01f);
}

// The lever is set after `ride` is emptied, since its default of 0 is a released clutch. With
// `posed` false, the next snapshot starts afresh instead of blending from the old place.
void AllodolaRoadController::ResetAt(float s) {
	if (!dyn || !build) return;
	dyn->ResetRun(s);
	dyn->StartEngine();
	ride = {};
	ride.lever = 1;
	finished = false;
	finishTime = 0;
	hidden->course = {};
	hidden->gearbox = {};
	hidden->steerSmooth = 0;
	hidden->posed = false;
	chassisDyn->Reset();
	if (!isAI) diag->StartupChecks();
}

// One step

void AllodolaRoadController::Step(float dt) {
	if (!dyn || !build) return;
	RiseAfterFall(dt);
	SetControls(dt);
	LimitWheelie();
	TuckIn();
	FollowRoad(dt);
	// Read before the physics step, because WatchEngine compares both sides of it to find an
	// engine that died.
	const bool ranBefore = dyn->engineOn;
	dyn->Step(dt);
	WatchEngine(dt, ranBefore);
	FallWhenItMust(dt);
	if (LeavesTraces()) WearScooter(dt);
	ShowStress();
}

void AllodolaRoadController::RiseAfterFall(float dt) {
	if (!WillRecover()) return;
	hidden->course.fallenS += dt;
	if (hidden->course.fallenS >= RecoverDelay) Recover();
}

void AllodolaRoadController::SetControls(float dt) {
	VehicleInput& input = dyn->input;
	if (ride.crashed) {
		input.throttle = 0;
		input.brakeFront = input.brakeRear = 1;
		return;
	}
	if (isAI) return;
	const Hidden::Hands& hands = hidden->hands;
	// Autopilot and script write the inputs themselves, so the player's hands must not overwrite
	// them.
	if (hands.read && !orders.autopilot && !orders.scriptedHuman)
		ApplyRiderInput(dt, hands.throttle, hands.clutchButton, hands.analogHeld, hands.analogLever);
	// Limits what the rider does instead of replacing it: at 0.6 the throttle is at most 0.4, the
	// front brake at least 0.42 and the rear at least 0.3.
	if (const float braking = orders.brakeAssist; braking > 0) {
		input.throttle = std::min(input.throttle, 1 - braking);
		input.brakeFront = std::max(input.brakeFront, 0.7f * braking);
		input.brakeRear = std::max(input.brakeRear, 0.5f * braking);
	}
	if (orders.autoGearbox && orders.upshiftRpm) hidden->gearbox.Step(*this, dt);
}

/// A good rider, or an assisted one, closes the throttle before he falls on his back, and then brakes behind.
void AllodolaRoadController::LimitWheelie() {
	// From 4° to 14° the throttle fades out, with half of it left at 9°. From 24° to 36° rear
	// brake and clutch come in, reaching one half at 30°.
	constexpr float FirstDeg = 4, ClosedDeg = 14, BrakeDeg = 24, LockDeg = 36;
	const WheeliePhysicsSolver* wheelie = dyn->wheelie.get();
	VehicleInput& input = dyn->input;
	const bool helped = isAI || orders.autopilot || orders.scriptedHuman || orders.clutchMode == ClutchMode::Assist;
	const bool limits = helped && !ride.crashed && wheelie && wheelie->active;
	if (!helped) input.lean = 0; // he may have switched the help off
	const float angle = limits ? wheelie->ThetaDeg() : 0;
	bool& braking = hidden->course.wheelieBrake;
	// Must come before the early return: once the wheelie is over the angle counts as 0, and the
	// brake applied further down is let go. Without the flag, this would also release brakes
	// pulled for other reasons.
	if (braking && angle <= BrakeDeg) {
		input.brakeRear = 0;
		braking = false;
	}
	if (!limits) return;
	input.pull = 0;
	input.lean = 1;
	input.throttle *= Clamp01((ClosedDeg - angle) / (ClosedDeg - FirstDeg));
	if (angle <= BrakeDeg) return;
	const float pressure = Clamp01((angle - BrakeDeg) / (LockDeg - BrakeDeg));
	input.brakeRear = std::max(input.brakeRear, pressure);
	// Pulling the clutch along parts the engine from the braked wheel.
	input.clutch = std::max(input.clutch, pressure);
	braking = true;
}

void AllodolaRoadController::TuckIn() {
	const float kmh = dyn->SpeedKmh();
	// Called behind the speed check, so the stored steering preference is not looked up at 100
	// km/h or less.
	const auto byItself = [&] {
		return isAI || orders.autopilot || orders.scriptedHuman || orders.clutchMode == ClutchMode::Assist ||
			   SteerSettings::Assist();
	};
	const bool wants = (kmh > TuckAutoKmh && byItself()) || (kmh > TuckManualKmh && !isAI && hidden->hands.wantsTuck);
	const bool busy = ride.crashed || dyn->input.brakeFront > 0.1f || dyn->input.brakeRear > 0.1f ||
					  (dyn->wheelie && dyn->wheelie->active) || std::abs(ride.latAccel) > 3;
	ride.tuck = wants && !busy;
	dyn->input.tuck = ride.tuck;
}

// Must run before the dynamics' own step, for which it sets the factors. A crashed rider who
// steers gets no lateral step.
void AllodolaRoadController::FollowRoad(float dt) {
	if (!road.lateralEnabled)
		LeanWithRoad(dt);
	else if (!ride.crashed)
		StepLateral(dt);

	const bool gravel = ride.surface == TrackSurface::Gravel;
	const float gripLeft = road.lateralEnabled ? hidden->course.gripLeft : 1;
	dyn->externalPowerFactor = diag->PowerFactor();
	dyn->externalGripFactor = ride.surfaceGripLong * gripLeft * hidden->tyreLongRatio;
	dyn->externalRearGripFactor = gravel ? GravelRearGrip : 1;
	dyn->extraResistanceN = gravel ? (build->totalMassKg + VehicleDynamicsController::RiderMassKg) * GravelDrag * G : 0;
}

void AllodolaRoadController::WatchEngine(float dt, bool ranBefore) {
	VehicleDynamicsController& d = *dyn;
	// True just in the step in which the engine died; the checks below tell a stall, a seizure and
	// other failures apart.
	const bool diedNow = ranBefore && !d.engineOn;
	const EngineFailure failure = d.thermo->failure;
	if (diedNow && failure == EngineFailure::None && !diag->seized) Emit("stall");
	if (diedNow && failure == EngineFailure::Seizure && !std::exchange(hidden->seizeAnnounced, true)) {
		if (isAI)
			Emit("seize");
		else // is read in the workshop, and emits it, too
			diag->ReportFault(diag->HeatCause(diag->live.afr), DiagnosisSeverity::Critical, true);
	}
	if (diedNow && failure != EngineFailure::None && failure != EngineFailure::Seizure) Emit("kick_fail");

	const float ratio = OverallRatio(d.gear);
	const bool slips = d.gear > 0 && !d.clutchLocked && d.omegaE > 1;
	const bool letGo = d.input.clutch < 0.4f && !ride.assistActive; // the help lets it slip on purpose
	// The share of the engine's speed that the wheel does not take up: 600 rad/s against a ratio
	// of 10 and a wheel at 45 gives (600 − 450) / 600, so 25 %.
	ride.clutchSlipPct = slips ? Clamp01((d.omegaE - ratio * d.omegaW) / d.omegaE) * 100 : 0;
	diag->Step(dt, d.engineOn ? d.rpm : 0, d.input.throttle, d.powerCv, d.torqueNm, d.speedMs,
			   letGo ? ride.clutchSlipPct : 0, ratio);
	if (diag->live.backfire) Emit("backfire");

	// Carries a seizure found by the diagnosis over to the dynamics, so that FallWhenItMust sees
	// it in this same step. Once the failure is set, later steps return here.
	if (!diag->seized || d.thermo->failure != EngineFailure::None) return;
	d.engineOn = false;
	d.thermo->failure = EngineFailure::Seizure;
	if (!std::exchange(hidden->seizeAnnounced, true)) Emit("seize");
}

void AllodolaRoadController::FallWhenItMust(float dt) {
	const VehicleDynamicsController& d = *dyn;
	// Adds up unbroken time with a locked wheel. A clutch pulled to 0.5, neutral, or a speed down
	// to 8 m/s (28.8 km/h) sets it back to 0.
	float& lockS = hidden->course.lockS;
	const bool locked =
		d.thermo->failure == EngineFailure::Seizure && d.gear > 0 && d.input.clutch < 0.5f && d.speedMs > LockedWheelMs;
	lockS = locked ? lockS + dt : 0;
	if (lockS > LockedWheelFallS && !ride.crashed)
		Crash("Grippaggio: ruota posteriore bloccata senza tirare la frizione");

	if (!d.wheelie || !d.wheelie->crashed || ride.crashed) return;
	if (LeavesTraces()) chassisDyn->ViolentImpact(chassisSetup, state->chassis.get(), d.speedMs);
	Crash("Impennata oltre il punto di equilibrio");
}

void AllodolaRoadController::WearScooter(float dt) {
	const VehicleDynamicsController& d = *dyn;
	if (hidden->dirtWearPerMin > 0 && d.speedMs > 3 && d.input.throttle > 0.2f) {
		const float dust = ride.surface == TrackSurface::Gravel ? GravelDirt : 1;
		// A rate of 0.6 % per minute is 0.01 % per second, and 0.05 % on gravel. The total stops
		// at 100.
		state->ringWear = std::min(100.0f, state->ringWear + hidden->dirtWearPerMin / 60 * dt * dust);
		if (state->ringWear > 15 && !std::exchange(hidden->dirtReported, true))
			diag->ReportFault(FaultType::DirtyIntakeWear, DiagnosisSeverity::Warning, false);
	}
	if (ride.crashed) return;
	const bool landedHard = d.wheelie && d.wheelie->landedHard;
	// True in the first step of a hard landing. The exchange stands in front so that a soft state
	// is stored, too; behind the && it would be skipped, and the next hard landing would go
	// unnoticed.
	const bool justNow = !std::exchange(hidden->course.landedHard, landedHard) && landedHard;
	chassisDyn->Step(dt, chassisSetup, state->chassis.get(), build->nominalCV, d.speedMs, d.gear, d.input.throttle,
					 d.axMs2, justNow, ride.latAccel);
}

void AllodolaRoadController::ShowStress() {
	ride.stressClutch = Clamp01(dyn->thermo->clutchHeatJ / ThermodynamicsAndFailures::ClutchHeatBufferJ);
	ride.stressGearbox = Clamp01(std::max(owned->gearboxWear, owned->crossShaftWear) / 100);
	// 155 °C gives 0, 192.5 one half, and 230 or more the full 1.
	ride.stressThermal = Clamp01((diag->thermal.chtC - 155) / 75);
}

float AllodolaRoadController::SpeedKmh() const { return dyn ? dyn->SpeedKmh() : 0; }

// For drawing

void AllodolaRoadController::SnapshotPhysics() {
	if (!dyn) return;
	const Pose now{dyn->positionM, road.lane + ride.lateralM, ride.headingRad, ride.leanRad};
	// The first snapshot after a reset fills both poses alike, so nothing is drawn between the old
	// place and the new.
	hidden->previous = std::exchange(hidden->posed, true) ? hidden->current : now;
	hidden->current = now;
}

AllodolaRoadController::Pose AllodolaRoadController::RenderState(float alpha) const {
	if (!hidden->posed || !dyn)
		return {dyn ? dyn->positionM : 0, road.lane + ride.lateralM, ride.headingRad, ride.leanRad};
	// At alpha 0.25, a scooter that went from 10 m to 10.4 m is drawn at 10.1 m.
	const Pose &from = hidden->previous, &to = hidden->current;
	return {Engine::Lerp(from.s, to.s, alpha), Engine::Lerp(from.lateral, to.lateral, alpha),
			Engine::Lerp(from.heading, to.heading, alpha), Engine::Lerp(from.lean, to.lean, alpha)};
}

} // namespace Torvella::AllodolaSim
