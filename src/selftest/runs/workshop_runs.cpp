/*
 * Sets up workshop sessions for a tuning level and puts their engines under load, either on the
 * dyno or at a steady road speed. TempSession fills the session from a temporary scooter and
 * rebuilds it; the oil and part variants start from that and change one thing. The load runs step
 * the session's own simulators, so wear and heat carry over when a session is used again.
 */
#include "selftest/runs/workshop_runs.h"

#include "simulation/engine/build_factory.h"
#include "simulation/running/engine_diagnostics.h"
#include "workshop_rules/session/dyno_run.h"

namespace Torvella::AllodolaSim::AllodolaSimSelfTest {

SessionPtr TempSession(const DatabasePtr& db, const LevelPtr& lv, const RiderPtr& ai) {
	const auto session = std::make_shared<WorkshopSession>();
	const AllodolaBuildFactory::TempScooter scooter = AllodolaBuildFactory::CreateTemp(*lv, ai.get());
	session->persist = false;
	session->db = db;
	session->save = scooter.career;
	session->vehicle = scooter.vehicle;
	session->blueprint = db->Vudazaruzo();
	session->garage = db->Garage(session->blueprint->garageEnvironmentId);
	session->state = std::make_shared<AllodolaVehicleState>();
	session->state->vehicleUid = scooter.vehicle->uid;
	session->state->levelId = lv->id;
	session->state->machiningDone = lv->requiredMachining;
	session->state->assembly = AssemblyProgress::FactoryAssembled(*session->blueprint, lv->requiredMachining);
	// Needs the scooter, blueprint and state set above.
	session->Rebuild();
	// The factory knows nothing of the optional steps that tuned parts bring.
	AssemblyRules::MatchToGates(*session->blueprint, *session->state->assembly);
	return session;
}

SessionPtr TempSessionOil(const DatabasePtr& db, const LevelPtr& lv, float oilPercent) {
	const SessionPtr session = TempSession(db, lv);
	session->SetOil(oilPercent);
	return session;
}

SessionPtr TempSessionPart(const DatabasePtr& db, const LevelPtr& lv, const std::string& partId) {
	const SessionPtr session = TempSession(db, lv);
	AllodolaBuildFactory::InstallPart(*session->save, *session->vehicle, partId);
	// InstallPart is given the save and the vehicle but not the session, so a second Rebuild
	// brings the part in.
	session->Rebuild();
	return session;
}

float DynoRun(WorkshopSession& w, int gear, float maxSeconds) {
	const std::shared_ptr<DynoRunSimulator> dyno = w.dyno;
	dyno->gear = gear;
	if (!dyno->Start()) return -1;
	// When time runs out first, the phase is still Running and the result is the peak so far.
	for (float t = 0; t < maxSeconds && dyno->phase == RunPhase::Running; t += StepS) dyno->Step(StepS);
	return dyno->peakCv;
}

std::string_view PhaseName(const DynoRunSimulator& dyno) {
	// Indexed by the phase's number, so the names must follow the order of RunPhase and cover all
	// its values.
	constexpr std::string_view Names[] = {"Idle", "Running", "Done", "Failed"};
	return Names[size_t(dyno.phase)];
}

bool RoadSoak(WorkshopSession& w, float seconds) {
	constexpr float SoakStepS = 0.05f, SpeedMs = 25;
	EngineDiagnosticsAndFailureSystem& engine = *w.diag;
	// Revs, power and torque are read once and held, as is the speed of 25 m/s (90 km/h). Inside
	// the loop the power is scaled by the current PowerFactor, so an engine losing power is loaded
	// less; the torque stays the same. A minute takes about 1200 steps unless the engine seizes
	// first.
	const float rpm = w.build->peakRpm, powerCv = w.curve->PowerAt(rpm), torqueNm = w.curve->TorqueAt(rpm);
	for (float t = 0; t < seconds && !engine.seized; t += SoakStepS)
		engine.Step(SoakStepS, rpm, 1, powerCv * engine.PowerFactor(), torqueNm, SpeedMs, 0, w.GearOverallRatio(4));
	return engine.seized;
}

} // namespace Torvella::AllodolaSim::AllodolaSimSelfTest
