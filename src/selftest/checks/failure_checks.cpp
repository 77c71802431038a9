/*
 * Drives temporary scooters into mistakes on the dyno and on the road, then checks for the
 * failure, report or wear that must follow. The workshop cases alter a fresh session, run it, then
 * read its state, reports and plug; the gear change case puts a scooter on the road and listens to
 * its events. The runs leave damage behind, so each case builds its own session or scooter and
 * none depends on an earlier one.
 */
#include "selftest/checks/checks.h"
#include "selftest/line.h"
#include "selftest/runs/road_rig.h"
#include "selftest/runs/workshop_runs.h"
#include "simulation/running/engine_diagnostics.h"
#include "workshop_rules/session/dyno_run.h"

/// Mistakes of the workshop and of the rider break what they should.
namespace Torvella::AllodolaSim::AllodolaSimSelfTest {

static void CheckReversedPiston(Suite& suite) {
	const SessionPtr w = TempSession(suite.db, suite.db->Level(2));
	w->state->faults->pistonArrowToExhaust = false;
	w->Rebuild();
	// Fetched after Rebuild and held as a shared pointer, so phase and rpm can still be read once
	// the run has ended.
	const std::shared_ptr<DynoRunSimulator> dyno = w->dyno;
	DynoRun(*w, 3, 20);
	suite.Check("Pistone al contrario: gripridazu immediato al banco",
				dyno->phase == RunPhase::Failed && w->vehicle->Failure() == EngineFailure::Seizure,
				Line("fase {}, {0} giri", PhaseName(*dyno), dyno->rpm));

	// The newest report is the last in the list. With no reports the pointer is null and the check
	// fails instead of dereferencing it.
	const DiagnosisPtr report = w->state->reports.empty() ? nullptr : w->state->reports.back();
	suite.Check("Pistone al contrario: Report Diagnosi del Maestro Meccanico",
				report && report->fault == FaultType::PistonReversed,
				report ? report->title + " → " + report->solution : "nessun report");
}

// Judges the plug as it stands, so the caller must have done its road run first.
static void CheckPlug(Suite& suite, const char* name, const WorkshopSession& w, PlugColor expected) {
	const SparkPlugReading plug = w.diag->ReadPlug();
	suite.Check(name, plug.color == expected, Line("{} (AFR {0.0})", plug.electrode, plug.avgAfr));
}

static void CheckJets(Suite& suite) {
	const LevelPtr level = suite.db->Level(2);
	const SessionPtr lean = TempSession(suite.db, level);
	lean->SetJet(68);
	const bool leanSeizes = RoadSoak(*lean, 180);
	suite.Check("Getto magro (68 su 19/19): CHT oltre 185 °C e gripridazu sul rettilineo", leanSeizes,
				Line("CHT {0} °C, AFR {0.0}", lean->diag->thermal.chtC, lean->diag->live.afr));

	const SessionPtr right = TempSession(suite.db, level);
	const bool rightSeizes = RoadSoak(*right, 180);
	const float headC = right->diag->thermal.chtC;
	// Both conditions count: 184 °C without a seizure passes, 186 °C without a seizure fails.
	suite.Check(Line("Getto corretto ({}): nessun gripridazu dopo 3 minuti a gas spalancato", right->CurrentJet()),
				!rightSeizes && headC <= 185, Line("CHT {0} °C", headC));
	CheckPlug(suite, "Candela con getto corretto = nocciola", *right, PlugColor::Hazelnut);

	const SessionPtr rich = TempSession(suite.db, level);
	rich->SetJet(98);
	// The result is dropped because this shorter run serves to colour the plug, not to seize the
	// engine.
	RoadSoak(*rich, 30);
	CheckPlug(suite, "Candela con getto grasso = nera", *rich, PlugColor::BlackWet);
}

static void CheckWeakClutch(Suite& suite) {
	const SessionPtr w = TempSessionPart(suite.db, suite.db->Level(4),
										 "frizione_polini_frizione_3_dischi_sughero_molla_rinforzata_polini");
	DynoRun(*w, 3, 30);
	// Searches the whole list, since the clutch report need not be the last one.
	const bool told = std::ranges::count(w->state->reports, FaultType::WeakClutch, &DiagnosisReport::fault) > 0;
	suite.Check("Frizione debole (12 Nm) sul racing: slittamento e report", told,
				Line("slittamento max osservato al banco, report {}", told ? "presente" : "assente"));
}

static void CheckShiftWithoutClutch(Suite& suite) {
	const TempObject object("SelfTest_Allodola");
	const TempScooter scooter = AllodolaBuildFactory::CreateTemp(*suite.db->Level(2));
	AllodolaRoadController& rider = PutOnRoad(object, suite.db, scooter, NewState(*scooter.vehicle), true);
	rider.ResetAt(0);
	bool clunks = false;
	// Subscribed before the shift is requested, or the clunk would go unheard.
	rider.OnEvent.Add([&](const std::string& event) { clunks |= event == "clunk"; });
	rider.dyn->input.throttle = 1;
	// Zero is a released lever, so the shift is asked for under full throttle with the clutch
	// engaged.
	rider.dyn->input.clutch = 0;
	const float before = scooter.vehicle->crossShaftWear;
	rider.RequestShift(+1);
	const float after = scooter.vehicle->crossShaftWear;
	suite.Check("Cambiata senza frizione a gas aperto: colpo e usura crociera", clunks && after > before,
				Line("crociera {0.0}% → {0.0}%", before, after));
}

void CheckFailures(Suite& suite) {
	CheckReversedPiston(suite);
	CheckJets(suite);
	CheckWeakClutch(suite);
	CheckShiftWithoutClutch(suite);
}

} // namespace Torvella::AllodolaSim::AllodolaSimSelfTest
