/*
 * Turns the way an engine is assembled, tuned and ridden into head temperature, damage, power
 * losses and diagnoses. Step gathers its inputs into a Moment, moves the head temperature,
 * rebuilds the live readings and, while the engine runs, passes the Moment through checks that add
 * to shared damage counters. Seizure or detonation damage of 1 ends in Seize, which stores the
 * failure on the owned engine and in the workshop state. Warnings and seizures alike go through
 * Report, which drops repeated warnings, files the diagnosis and announces it.
 */
#include "simulation/running/engine_diagnostics.h"

#include "engine/core/clock.h"
#include "engine/core/format.h"
#include "simulation/engine/build_factory.h"
#include "simulation/engine/engine_curve.h"
#include "simulation/engine/fuel_mix.h"
#include "simulation/engine/squish.h"
#include "simulation/riding/clutch_band.h"
#include "simulation/running/engine_heat.h"

namespace Torvella {

namespace {

constexpr size_t ReportsKept = 30;
constexpr float RunningRpm = 300; // below it the engine stands

// Least torques at which the joint still holds, Nm.
constexpr float HeadNutsNm = 14, CaseBoltsNm = 13, FlywheelNutNm = 45;
bool Loose(float appliedNm, float leastNm) { return appliedNm > 0 && appliedNm < leastNm; } // 0 and -1: not measured

float Heal(float damage, float amount) { return std::max(0.0f, damage - amount); }

} // namespace

/// One step's conditions.
struct EngineDiagnosticsAndFailureSystem::Moment {
	float dt, rpm, throttle, revs; // revs: share of the red line
	float powerCv, speedMs, clutchSlipPct;
	float buildAfr, afr; // as set up, and with the leaks
	float advance;       // degrees
	float oil;           // %
	float advOverDeg, squishUnderMm;
	bool running;
};

// A new instance resumes from what was saved: the head starts at the stored residual heat, though
// not below the air's temperature, and an engine that failed by seizure starts seized.
EngineDiagnosticsAndFailureSystem::EngineDiagnosticsAndFailureSystem(BuildPtr b, StatePtr st, float ratio)
	: build(std::move(b)), state(std::move(st)), compressionRatio(ratio) {
	const auto targets = AllodolaBuildFactory::Targets(build->engine.get());
	sqMin = targets.squishMin;
	sqMax = targets.squishMax;
	advMin = targets.advanceMin;
	advMax = targets.advanceMax;
	if (state) thermal.chtC = std::max(thermal.ambientC, state->chtResidualC);
	const float safeC = build->engine ? build->engine->chtSafeMaxC : 0;
	if (safeC > CylinderHeadThermal::YellowMaxC) {
		thermal.yellowMaxC = safeC;
		thermal.seizeC = safeC + 45;
	}
	seized = build->owned->Failure() == EngineFailure::Seizure;
}

// How it was put together

const AssemblyFaults& EngineDiagnosticsAndFailureSystem::F() const {
	static const AssemblyFaults none;
	return state && state->faults ? *state->faults : none;
}

bool EngineDiagnosticsAndFailureSystem::AirLeak() const {
	return !F().flywheelSealLipOk || Loose(F().caseBoltsNm, CaseBoltsNm);
}
bool EngineDiagnosticsAndFailureSystem::OilLeak() const { return !F().clutchSealLipOk; }
bool EngineDiagnosticsAndFailureSystem::HeadLeak() const { return Loose(F().headNutsNm, HeadNutsNm); }
bool EngineDiagnosticsAndFailureSystem::FlywheelSlips() const { return Loose(F().flywheelNutNm, FlywheelNutNm); }
float EngineDiagnosticsAndFailureSystem::Oil() const { return state ? state->fuelOilPct : FuelMixSystem::Default; }

std::string EngineDiagnosticsAndFailureSystem::WhatHolesThePiston() const {
	std::string setting = FaultDescriptions::WhatHolesThePiston(*build);
	if (!setting.empty() || !FlywheelSlips()) return setting;
	return "Così il pistone si fora: dado del volano a " + Engine::Number(F().flywheelNutNm, "0") + " Nm, minimo " +
		   Engine::Number(FlywheelNutNm, "0") + ". Nel dettaglio del Maestro: «Sostituisci: Volano»";
}

// The losses multiply. A head leak with a sheared key and detonation damage of 0.5 leaves 0.9 *
// 0.85 * 0.9, about 0.69.
float EngineDiagnosticsAndFailureSystem::PowerFactor() const {
	if (seized) return 0;
	return (HeadLeak() ? 0.9f : 1) * (keySheared ? 0.85f : 1) * (1 - 0.2f * std::clamp(detonationDamage, 0.0f, 1.0f));
}

float EngineDiagnosticsAndFailureSystem::ClutchFactor() const { return F().clutchDiscsOiled ? 1 : 0.7f; }

float EngineDiagnosticsAndFailureSystem::CompressionBar() const {
	if (!(compressionRatio > 1)) return NAN;
	// A ratio of 10 gives about 20.2 bar when healthy. Rings worn to 100 take off 30 %, which
	// leaves about 14.1 bar.
	const float ringWear = state ? std::clamp(state->ringWear, 0.0f, 100.0f) : 0;
	return std::pow(compressionRatio, 1.3f) * 1.013f * (HeadLeak() ? 0.85f : 1) * (pistonHoled ? 0.2f : 1) *
		   (1 - 0.003f * ringWear);
}

float EngineDiagnosticsAndFailureSystem::EffectiveAfr(float baseAfr) const {
	// The leaks partly cancel: from 12.5 an air leak gives 14, an oil leak 11.5, both together 13.
	return baseAfr + (AirLeak() ? 1.5f : 0) - (OilLeak() ? 1 : 0);
}

float EngineDiagnosticsAndFailureSystem::EffectiveAdvance(float baseDeg) const { return baseDeg + keyOffsetDeg; }

void EngineDiagnosticsAndFailureSystem::StartupChecks() {
	using enum DiagnosisSeverity;
	if (F().strippedThread) Report(FaultType::StrippedThread, Critical, true);
	if (HeadLeak()) Report(FaultType::HeadNutsUnderTorque, Warning, false);
	// One cause is named even when both apply, the reversed seal before the loose bolts.
	if (AirLeak())
		Report(F().flywheelSealLipOk ? FaultType::CaseBoltsUnderTorque : FaultType::FlywheelSealReversed, Warning,
			   false);
	if (OilLeak()) Report(FaultType::ClutchSealReversed, Warning, false);
	if (!F().clutchDiscsOiled) Report(FaultType::DryClutchDiscs, Warning, false);
}

// Running

void EngineDiagnosticsAndFailureSystem::Step(float dt, float rpm, float throttle, float powerCv, float torqueNm,
											 float speedMs, float clutchSlipPct, float gearRatio) {
	Moment now{};
	now.dt = dt;
	now.rpm = rpm;
	now.throttle = throttle;
	now.revs = rpm / std::max(build->redlineRpm, 1000.0f);
	now.powerCv = powerCv;
	now.speedMs = speedMs;
	now.clutchSlipPct = clutchSlipPct;
	now.buildAfr = build->Afr();
	now.afr = EffectiveAfr(now.buildAfr);
	now.advance = EffectiveAdvance(build->Advance(rpm));
	now.oil = Oil();
	// Both are positive past the harmful edge of the window: a squish of 0.8 mm against a least of
	// 1.0 gives 0.2.
	now.advOverDeg = now.advance - advMax;
	now.squishUnderMm = sqMin - build->squishMm;
	now.running = !seized && rpm > RunningRpm;
	// Runs for a standing engine too, so the head can cool, and comes before the readings and
	// checks, which use the new temperature.
	UpdateHead(now);

	// Replacing the whole struct also clears detonating, backfire and fourStroking, so the checks
	// that set them must come afterwards.
	live = {.rpm = rpm,
			.throttle = throttle,
			.powerCv = powerCv,
			.torqueNm = torqueNm,
			.chtC = thermal.chtC,
			.afr = now.afr,
			.advanceDeg = now.advance,
			.compressionBar = CompressionBar(),
			.bmepBar = DynoMathSolver::BmepBar(torqueNm, build->displacement, true),
			.clutchSlipPct = clutchSlipPct,
			.speedMs = speedMs,
			.gearRatio = gearRatio,
			.running = now.running,
			.seized = seized,
			.airLeak = AirLeak(),
			.oilSmoke = now.running && (OilLeak() || FuelMixSystem::Smoky(now.oil)),
			.coldStart = now.running && thermal.chtC < 70};

	if (!now.running) {
		// Kept up while the engine stands, so its first running step doesn't compare with a stale
		// throttle.
		prevThrottle = throttle;
		return;
	}
	// Whichever seizes the engine ends the step.
	for (const auto check :
		 {&EngineDiagnosticsAndFailureSystem::WearWrongAssembly, &EngineDiagnosticsAndFailureSystem::Overheat,
		  &EngineDiagnosticsAndFailureSystem::StarveOfOil, &EngineDiagnosticsAndFailureSystem::Detonate}) {
		(this->*check)(now);
		// The first three checks share seizureDamage, so their order settles the blame: whichever
		// lifts it to 1 names the cause.
		if (seized) return;
	}
	CheckTuning(now);
	// Before Backfire, so a key that shears now can already backfire in this step.
	ShearKey(now);
	Backfire(now);
	// After Backfire, which needs the previous step's throttle to see it snap shut.
	prevThrottle = throttle;
	SlipClutch(now);
	if (state && state->plug) ExposePlug(now);
}

void EngineDiagnosticsAndFailureSystem::UpdateHead(const Moment& now) {
	float target = thermal.ambientC;
	if (now.running) {
		// A poor mixture costs power, not heat.
		const float mixture = std::max(DynoMathSolver::MixtureFactor(now.buildAfr), 0.5f);
		// Dividing by the mixture factor undoes the power lost to the mixture: 4 CV at a factor of
		// 0.8 heat like 5 CV.
		const float powerFrac = now.powerCv / mixture / std::max(build->nominalCV, 0.1f);
		const float steady =
			thermal.Steady(powerFrac, now.revs, now.afr, now.advOverDeg, now.squishUnderMm, now.speedMs, AirLeak());
		// Oil scales the rise above the air's temperature, not the temperature itself: 180 °C
		// steady in air of 20 °C with a factor of 1.1 gives 196 °C.
		target += (steady - thermal.ambientC) * FuelMixSystem::HeatFactor(build.get(), now.oil);
	}
	thermal.Step(now.dt, target);
}

void EngineDiagnosticsAndFailureSystem::WearWrongAssembly(const Moment& now) {
	const AssemblyFaults& faults = F();
	if (!faults.pistonArrowToExhaust && now.throttle > 0.2f && now.rpm > 2500) {
		// From no damage a reversed piston seizes after about 0.8 s of its conditions, misaligned
		// rings after 0.5 s. With both faults the rates add up.
		seizureDamage += 1.2f * now.dt;
		if (seizureDamage >= 1) Seize(FaultType::PistonReversed, now);
	}
	if (!faults.ringsOnPins && now.rpm > 3000) {
		seizureDamage += 2 * now.dt;
		if (seizureDamage >= 1) Seize(FaultType::RingGapsMisaligned, now);
	}
	if (!faults.seegerOpeningVertical && now.revs > 0.75f) {
		seegerExposureS += now.dt;
		if (seegerExposureS > 20) Seize(FaultType::SeegerLateral, now);
	}
}

static bool Lean(float afr) { return afr > 13.5f; }
FaultType EngineDiagnosticsAndFailureSystem::HeatCause(float afr) {
	return Lean(afr) ? FaultType::LeanMixture : FaultType::Overheat;
}

void EngineDiagnosticsAndFailureSystem::Overheat(const Moment& now) {
	const FaultType cause = HeatCause(now.afr);
	if (thermal.chtC > thermal.yellowMaxC) {
		// Quadratic in units of 20 °C: 20 °C over costs 0.25 a second, 40 °C over a full 1, and a
		// lean mixture half as much again.
		const float over = (thermal.chtC - thermal.yellowMaxC) / 20;
		seizureDamage += 0.25f * over * over * (Lean(now.afr) ? 1.5f : 1) * now.dt;
		Warn(cause, DiagnosisSeverity::Warning, now);
	} else {
		seizureDamage = Heal(seizureDamage, 0.01f * now.dt);
	}
	if (thermal.chtC > thermal.seizeC || seizureDamage >= 1) Seize(cause, now);
}

void EngineDiagnosticsAndFailureSystem::StarveOfOil(const Moment& now) {
	const float rate = FuelMixSystem::SeizeRate(build.get(), now.oil, now.revs, now.throttle);
	if (rate > 0) {
		seizureDamage += rate * now.dt;
		Warn(FaultType::OilMixTooLean, DiagnosisSeverity::Warning, now);
		if (seizureDamage >= 1) return Seize(FaultType::OilMixTooLean, now);
	}
	if (now.throttle > 0.3f && FuelMixSystem::Smoky(now.oil))
		Warn(FaultType::OilMixTooRich, DiagnosisSeverity::Info, now);
}

void EngineDiagnosticsAndFailureSystem::Detonate(const Moment& now) {
	const bool squishTooLow = now.squishUnderMm > FaultDescriptions::SquishToleranceMm;
	const bool advanceTooHigh = now.advOverDeg > FaultDescriptions::AdvanceToleranceDeg;
	live.detonating = now.throttle > 0.6f && (advanceTooHigh || squishTooLow || thermal.chtC > 200);
	if (!live.detonating) {
		detonationDamage = Heal(detonationDamage, 0.005f * now.dt);
		return;
	}
	// Both excesses count in full, even the part within the tolerance: 5 degrees over and 0.1 mm
	// under give 0.03 + 0.1 + 0.03 = 0.16 a second, so a hole in about 6 s.
	detonationDamage +=
		(0.03f + 0.02f * std::max(0.0f, now.advOverDeg) + 0.3f * std::max(0.0f, now.squishUnderMm)) * now.dt;
	// One cause is told per step: squish first, then heat if the advance is fine. A sheared key
	// stays silent here, as ShearKey has reported it.
	if (squishTooLow)
		Warn(FaultType::SquishTooLow, DiagnosisSeverity::Warning, now);
	else if (!advanceTooHigh)
		Warn(HeatCause(now.afr), DiagnosisSeverity::Warning, now);
	else if (!keySheared) // a slipped flywheel is no setting
		Warn(FaultType::AdvanceTooHigh, DiagnosisSeverity::Warning, now);
	if (detonationDamage < 1) return;
	// Set before Seize, so whoever receives its report already finds CompressionBar down to a
	// fifth.
	pistonHoled = true;
	Seize(FaultType::PistonHole, now);
}

void EngineDiagnosticsAndFailureSystem::CheckTuning(const Moment& now) {
	if (now.afr < 11.5f) {
		live.fourStroking = now.throttle > 0.15f && now.throttle < 0.85f;
		Warn(FaultType::RichMixture, DiagnosisSeverity::Info, now);
	}
	if (build->squishMm > sqMax + FaultDescriptions::WideSquishToleranceMm)
		Warn(FaultType::SquishTooHigh, DiagnosisSeverity::Info, now);
}

void EngineDiagnosticsAndFailureSystem::ShearKey(const Moment& now) {
	// Happens once per instance. Time above 70 % of the red line adds up over several bursts, as
	// slowing down doesn't reset it.
	if (keySheared || !FlywheelSlips() || now.revs <= 0.7f) return;
	keyShearExposureS += now.dt;
	if (keyShearExposureS <= 5) return;
	keySheared = true;
	// A positive offset means earlier ignition, so an engine at the top of its window lands 6
	// degrees over it and can detonate. The generator's fixed seed makes the outcome repeatable.
	keyOffsetDeg = rng.NextFloat() < 0.5f ? -6 : 6; // from the next step on
	Warn(FaultType::KeySheared, DiagnosisSeverity::Critical, now);
}

void EngineDiagnosticsAndFailureSystem::Backfire(const Moment& now) {
	backfireCooldown -= now.dt;
	const bool late = !keySheared && now.advance < advMin - FaultDescriptions::LateAdvanceToleranceDeg;
	// The throttle must close within one step: 0.6 then 0.1 counts, 0.6, 0.3, 0.1 doesn't.
	const bool throttleClosed = now.throttle < 0.15f && prevThrottle > 0.5f;
	if (!(keySheared || late) || !throttleClosed || now.revs <= 0.5f || backfireCooldown > 0) return;
	live.backfire = true;
	backfireCooldown = 0.25f;
	if (late) Warn(FaultType::AdvanceTooLow, DiagnosisSeverity::Warning, now);
}

void EngineDiagnosticsAndFailureSystem::SlipClutch(const Moment& now) {
	if (now.throttle > 0.8f && now.clutchSlipPct > 8) {
		// Builds up and runs down at the same pace: 2 s of slip followed by 0.5 s of grip leave
		// 1.5 s on the timer.
		slipTimer += now.dt;
		if (slipTimer > 1 && F().clutchDiscsOiled) // dry discs slip, however strong the clutch
			Warn(FaultType::WeakClutch, DiagnosisSeverity::Warning, now);
	} else {
		slipTimer = std::max(0.0f, slipTimer - now.dt);
	}
}

void EngineDiagnosticsAndFailureSystem::ExposePlug(const Moment& now) {
	SparkPlugHistory& plug = *state->plug;
	const float load = std::clamp(now.throttle, 0.0f, 1.0f);
	plug.runTime += now.dt;
	if (load > 0.3f) {
		// Weighted by load, so afrWeighted / loadTime is the mean mixture under load: 10 s at full
		// throttle on 12 and 10 s at half throttle on 14 give 190 / 15, about 12.7.
		plug.afrWeighted += load * now.afr * now.dt;
		plug.loadTime += load * now.dt;
	}
	if (live.detonating) plug.detonationTime += now.dt;
	if (OilLeak()) plug.oilTime += now.dt;
	if (FuelMixSystem::Smoky(now.oil)) plug.oilRichTime += now.dt;
}

// Reports

DiagnosisPtr EngineDiagnosticsAndFailureSystem::ReportFault(FaultType fault, DiagnosisSeverity severity, bool fatal) {
	return Report(fault, severity, fatal);
}

void EngineDiagnosticsAndFailureSystem::Warn(FaultType fault, DiagnosisSeverity severity, const Moment& now) {
	Report(fault, severity, false, now.rpm, thermal.chtC, now.afr);
}

DiagnosisPtr EngineDiagnosticsAndFailureSystem::Report(FaultType fault, DiagnosisSeverity severity, bool fatal,
													   float rpm, float chtC, float afr) {
	// Null tells the caller it was known. A fatal report passes regardless, which Seize counts on
	// when it reads the result. The fault's number indexes 32 bits, so FaultType must stay within
	// them.
	if (reported[size_t(fault)] && !fatal) return nullptr;
	reported[size_t(fault)] = true;
	const DiagnosisPtr report = Describe(fault, *build);
	report->severity = severity;
	report->fatal = fatal;
	report->rpm = rpm;
	report->chtC = chtC;
	report->afr = afr;
	if (state && !fatal) // every build of a faulty engine tells it anew: that would push all others out of the list
		std::erase_if(state->reports, [fault](const DiagnosisPtr& earlier) {
			return earlier && earlier->fault == fault && !earlier->fatal;
		});
	// Filed before it is announced, so listeners see it dated and, with a state, already in the
	// list.
	File(report);
	OnReport(report);
	return report;
}

bool EngineDiagnosticsAndFailureSystem::StillHas(FaultType fault) const {
	// On a broken engine nothing counts as put right until the failure is cleared.
	if (build->owned->Failure() != EngineFailure::None) return true;
	const AfrBand mixture = ThermodynamicsAndFailures::ClassifyAfr(EffectiveAfr(build->Afr()));
	switch (fault) {
	case FaultType::PistonReversed:
		return !F().pistonArrowToExhaust;
	case FaultType::SeegerLateral:
		return !F().seegerOpeningVertical;
	case FaultType::RingGapsMisaligned:
		return !F().ringsOnPins;
	case FaultType::FlywheelSealReversed:
		return !F().flywheelSealLipOk;
	case FaultType::ClutchSealReversed:
		return OilLeak();
	case FaultType::HeadNutsUnderTorque:
		return HeadLeak();
	case FaultType::CaseBoltsUnderTorque:
		return AirLeak();
	case FaultType::DryClutchDiscs:
		return !F().clutchDiscsOiled;
	case FaultType::PistonHole:
		return build->owned->cylinderSeized;
	case FaultType::KeySheared: {
		// Judged by the flywheel nut now fitted, since keySheared belongs to this instance. No
		// state or no nut counts as not cured.
		const InstalledPtr nut = state ? state->assembly->Get("volano") : nullptr;
		return !nut || nut->torque == TorqueVerdict::Under;
	}
	case FaultType::WeakClutch:
		return ClutchHoldsNm(*build) < UnifiedEngineCurve::Build(*build, 100)->peakNm;
	case FaultType::LeanMixture:
		return mixture == AfrBand::Lean || mixture == AfrBand::DangerousLean;
	case FaultType::RichMixture:
		return mixture == AfrBand::Rich;
	case FaultType::SquishTooLow:
		return FaultDescriptions::SquishTooLow(*build);
	case FaultType::SquishTooHigh:
		return build->squishMm > sqMax + FaultDescriptions::WideSquishToleranceMm;
	case FaultType::AdvanceTooHigh:
		return FaultDescriptions::AdvanceTooHigh(*build);
	case FaultType::AdvanceTooLow:
		return build->Advance(build->peakRpm) < advMin - FaultDescriptions::LateAdvanceToleranceDeg;
	default:
		return true;
	}
}

void EngineDiagnosticsAndFailureSystem::File(const DiagnosisPtr& report) {
	report->whenUtc = Engine::Clock::UtcSortable();
	if (!state) return;
	state->reports.push_back(report);
	if (state->reports.size() > ReportsKept) state->reports.erase(state->reports.begin());
}

void EngineDiagnosticsAndFailureSystem::Seize(FaultType cause, const Moment& now) {
	// The first cause stands when a second fault strikes in the same step.
	if (seized) return;
	seized = true;
	// The readings were filled before the checks ran, so they are corrected here.
	live.running = false;
	live.seized = true;
	const DiagnosisPtr report = Report(cause, DiagnosisSeverity::Critical, true, now.rpm, thermal.chtC, now.afr);
	// Comes after Report, whose diagnosis supplies the cause. The stored failure makes a later
	// instance for the same owned engine start seized.
	build->owned->SetFailure(EngineFailure::Seizure, report->cause);
	if (!state) return;
	state->needsRepair = true;
	state->repairReason = report->title;
}

void EngineDiagnosticsAndFailureSystem::PersistResidual() {
	if (!state) return;
	// The constructor starts the next instance from this heat.
	state->chtResidualC = thermal.chtC;
	state->chtSavedUtcTicks = Engine::Clock::UtcTicks();
}

} // namespace Torvella
