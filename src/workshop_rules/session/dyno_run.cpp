/*
 * Simulates a pull on a roller dyno. Start checks that the engine is whole and sets the speeds;
 * Step then turns engine and rollers in short substeps, feeds the load to the session's
 * diagnostics and samples the curves. The speeds of engine and wheel are kept apart, so a slipping
 * clutch can let them drift. A pull ends in Finish, which stores the curves and saves. Outside a
 * pull Step still has to be called, as it brings the engine to idle or to a standstill.
 */
#include "workshop_rules/session/dyno_run.h"

#include "data/career/save_slots.h"
#include "engine/core/format.h"
#include "simulation/dismantling.h"
#include "simulation/riding/chassis.h"
#include "simulation/riding/clutch_band.h"
#include "simulation/running/engine_diagnostics.h"
#include "workshop_rules/master/homologation.h"
#include "workshop_rules/session/workshop_session.h"

namespace Torvella::AllodolaSim {

namespace {

constexpr float CvPerNmRpm = 1 / 7023.289f; // CV = Nm × rpm / 7023.289
constexpr float SubStep = 0.002f;           // s; a light flywheel and a stiff clutch want it short
constexpr float LongestPull = 90;           // s
constexpr float IdlingRate = 4000;          // rpm/s

float EfficiencyOf(const VehicleData& vehicle) {
	// Without a usable value the wheel would get no drive, so 0.9 stands in.
	return vehicle.drivetrainEfficiency > 0 ? vehicle.drivetrainEfficiency : 0.9f;
}

/// Wheel and roller, as the wheel feels them; kg·m².
float WheelSideInertia(const VehicleData& vehicle) {
	// Inertia goes with the square of the speed ratio: a wheel of 0.21 m turns the roller 0.919
	// times, so it feels 14 × 0.844 = 11.8 kg·m² of it.
	const float turns = vehicle.wheelRadiusM / DynoRunSimulator::RollerRadiusM;
	return vehicle.wheelInertia + DynoRunSimulator::RollerInertia * turns * turns;
}

} // namespace

DynoRunSimulator::DynoRunSimulator(WorkshopSession& session) : s(session) {}

std::string DynoRunSimulator::MissingPart() const {
	if (!EngineRack::HasEngine(*s.save, s.vehicle.get())) return "il gruppo termico (INVENTARIO o RASTRELLIERA MOTORI)";
	const auto named = [](const PartNode& node) { return node.displayName + " (" + node.step + ")"; };
	const AssemblyProgress& assembly = *s.state->assembly;
	if (!AssemblyRules::PhaseComplete(*s.blueprint, assembly, AssemblyPhase::Engine)) {
		const NodePtr next = s.CurrentStep(AssemblyPhase::Engine);
		return next ? named(*next) : "un pezzo";
	}
	for (const char* id : {"carburatore", "marmitta", "bobina_at"}) // which go on in the frame
		if (const NodePtr node = s.blueprint->Find(id); node && !assembly.IsInstalled(id)) return named(*node);
	return "";
}

bool DynoRunSimulator::CanStart(std::string& reason) const {
	// The first obstacle found wins, and `reason` ends up empty exactly when a pull may start.
	reason = WhyNotReady(s.vehicle->disassembly);
	if (!reason.empty()) return false;
	if (s.vehicle->Failure() != EngineFailure::None) {
		reason = "Motore da riparare: " + s.vehicle->failureCause;
	} else if (const std::string missing = MissingPart(); !missing.empty()) {
		reason = "Motore incompleto: manca " + missing;
	} else if (s.state->faults->strippedThread) {
		reason = "Filetto spanato da riparare prima dell'avviamento";
	}
	return reason.empty();
}

bool DynoRunSimulator::Start() {
	if (phase == RunPhase::Running) return true; // a second press
	std::string reason;
	if (!CanStart(reason)) {
		blockReason = reason;
		s.Message(reason);
		return false;
	}
	const EngineBuild& build = *s.build;
	cvPts.clear();
	nmPts.clear();
	peakCv = peakCvRpm = peakNm = peakNmRpm = 0;
	time = clutchSlipPct = lastSampleRpm = 0;
	overallRatio = s.GearOverallRatio(gear);

	// The cap in the next line comes last and wins over these lower bounds: with peakRpm 6000 and
	// idle 1200 the pull starts at 3600 rpm under a red line of 8000, but at 3000 under one of
	// 4000.
	rpm = std::max({0.6f * build.peakRpm, StartRpm, build.idleRpm + 300});
	rpm = std::min(rpm, build.redlineRpm - 1000);
	engineOmega = rpm * RadPerRpm;
	// The pull begins without clutch slip; the floor keeps a ratio of zero from dividing by zero.
	wheelOmega = engineOmega / std::max(overallRatio, 0.01f);
	throttle = 1;
	phase = RunPhase::Running;

	const auto diag = s.diag;
	if (build.Advance(build.idleRpm) > diag->advMax + 3) s.Sfx(SoundCues::Kickback);
	diag->StartupChecks();
	return true;
}

void DynoRunSimulator::Step(float dt) {
	const auto alive = weak_from_this().lock(); // whoever hears of a fault may change the engine, and with it the dyno
	if (phase != RunPhase::Running) {
		Idle(dt);
		return;
	}
	const auto diag = s.diag;
	const float clutchNm = ClutchHoldsNm(*s.build) * diag->ClutchFactor();
	TurnRollers(dt, clutchNm);

	rpm = engineOmega / RadPerRpm;
	const float rollerRpm = wheelOmega * overallRatio / RadPerRpm;
	// An engine at 5000 rpm with the rollers at 4500 slips by 10 %; near standstill the division
	// is skipped.
	clutchSlipPct = rpm > 1 ? std::clamp((rpm - rollerRpm) / rpm, 0.0f, 1.0f) * 100 : 0;
	time += dt;

	// What the clutch can't hold doesn't reach the rollers, so the curves flatten at its limit
	// instead of following the engine.
	const float torque = std::min(s.curve->TorqueAt(rpm) * diag->PowerFactor() * throttle, clutchNm);
	diag->Step(dt, rpm, throttle, torque * rpm * CvPerNmRpm, torque, 0, clutchSlipPct, overallRatio);
	if (s.diag != diag) return; // the engine was changed: this run is no more
	if (diag->seized) {
		Finish(RunPhase::Failed);
		return;
	}
	// The speed of the rollers spaces the samples and ends the pull, so an engine that runs ahead
	// of a slipping clutch doesn't end it early. LongestPull stops a pull that can't reach the red
	// line.
	if (rollerRpm - lastSampleRpm >= SampleStep) Sample(rollerRpm, torque);
	if (rollerRpm >= s.build->redlineRpm - 20 || time > LongestPull) Finish(RunPhase::Done);
}

void DynoRunSimulator::Idle(float dt) {
	// MissingPart runs again only when the number of mounted parts has changed; partsSeen starts
	// at size_t(-1) to force the first look.
	if (const size_t parts = s.state->assembly->installed.size(); parts != std::exchange(partsSeen, parts))
		inPieces = !MissingPart().empty();
	const bool dead = inPieces || !s.vehicle->disassembly.removedParts.empty() || phase == RunPhase::Failed ||
					  s.vehicle->Failure() != EngineFailure::None;
	throttle = 0;
	rpm = Engine::MoveTowards(rpm, dead ? 0 : s.build->idleRpm, IdlingRate * dt);
	const auto diag = s.diag;
	diag->Step(dt, rpm, 0, 0, 0, 0, 0, overallRatio);
}

/// Engine and wheel are one while the clutch holds the torque; beyond that the engine runs ahead.
void DynoRunSimulator::TurnRollers(float dt, float clutchNm) {
	const VehicleData& vehicle = *s.build->vehicle;
	const float efficiency = EfficiencyOf(vehicle), wheelSide = WheelSideInertia(vehicle);
	const float engineSide = s.build->flywheelInertia, ratio = overallRatio;
	// A frame of 1/60 s becomes 9 steps of about 1.85 ms.
	const int steps = std::max(1, Engine::CeilToInt(dt / SubStep));
	const float h = dt / float(steps);
	const float power = throttle * s.diag->PowerFactor();
	for (int i = 0; i < steps; ++i) {
		const float engineRpm = engineOmega / RadPerRpm;
		const float drive = engineRpm >= s.build->redlineRpm ? 0 : s.curve->TorqueAt(engineRpm) * power;
		// Within 2 rad/s, about 19 rpm, the clutch counts as closed; the wheel then also has to
		// speed up the engine's inertia, which it feels times ratio².
		if (drive <= clutchNm && engineOmega - wheelOmega * ratio <= 2) {
			wheelOmega += h * efficiency * drive * ratio / (wheelSide + ratio * ratio * engineSide);
			engineOmega = ratio * wheelOmega;
		} else {
			// Torque beyond the clutch's limit spins up the engine alone. When the drive falls
			// back below the limit that surplus is zero, and the wheel catches up until the clutch
			// closes again.
			const float passed = std::min(drive, clutchNm);
			engineOmega += h * (drive - passed) / std::max(engineSide, 0.002f);
			wheelOmega += h * efficiency * passed * ratio / wheelSide;
			engineOmega = std::max(engineOmega, ratio * wheelOmega);
		}
	}
}

void DynoRunSimulator::Sample(float rollerRpm, float torqueNm) {
	lastSampleRpm = rollerRpm;
	const float cv = rollerRpm * torqueNm * CvPerNmRpm;
	cvPts.push_back({rollerRpm, cv});
	nmPts.push_back({rollerRpm, torqueNm});
	if (cv > peakCv) {
		peakCv = cv;
		peakCvRpm = rollerRpm;
	}
	if (torqueNm > peakNm) {
		peakNm = torqueNm;
		peakNmRpm = rollerRpm;
	}
}

void DynoRunSimulator::Abort() {
	const auto alive = weak_from_this().lock();
	if (phase == RunPhase::Running) Finish(RunPhase::Done);
}

void DynoRunSimulator::Finish(RunPhase end) {
	phase = end;
	throttle = 0;
	const PartPtr cylinder = s.Cylinder();
	// Stored for a failed pull too; RecordDyno and the certificate need one that ended as Done,
	// which includes an aborted one.
	s.state->lastRun = {cylinder ? cylinder->name : "motore", cvPts, nmPts, peakCv, peakCvRpm, peakNm, peakNmRpm};
	if (end == RunPhase::Done) {
		SaveGameSystem::RecordDyno(s.state.get(), peakCv, peakCvRpm);
		const std::string certificate = Homologation::TryIssue(*s.save, s.vehicle.get(), s.state.get());
		if (!certificate.empty()) s.Message(certificate);
	}
	const ChassisSetup chassis = ChassisCatalog::Current(*s.save, s.vehicle.get(), s.state.get());
	if (peakCv > ChassisCatalog::VudazaruzoPowerLimitCv && !(chassis.bar && chassis.damper))
		s.Message(std::string(ChassisCatalog::PowerWarning));
	s.Save();
	s.Changed();
}

void DynoRunSimulator::SaveGhost() {
	if (!s.state->lastRun.HasData()) {
		s.Message("Fai prima un lancio");
		return;
	}
	s.state->ghost = s.state->lastRun;
	s.Save();
	s.Message("Curva fantasma salvata: " + Engine::Number(s.state->ghost.peakCv, "0.0") + " CV");
}

void DynoRunSimulator::ClearGhost() {
	s.state->ghost = {};
	s.Save();
}

} // namespace Torvella::AllodolaSim
