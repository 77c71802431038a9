/*
 * Builds a temporary workshop session for a tuning level, runs it on the dyno and reads power,
 * squish and torque curve from that session. Level 1 is judged by checks with fixed limits. Levels
 * 2 to 4 are only reported, as notes with the figures needed for tuning.
 */
#include "selftest/checks/checks.h"
#include "selftest/line.h"
#include "selftest/runs/workshop_runs.h"
#include "simulation/running/engine_diagnostics.h"
#include "workshop_rules/session/dyno_run.h"

/// What the tuning levels give on the dyno.
namespace Torvella::AllodolaSim::AllodolaSimSelfTest {

static void CheckStockEngine(Suite& suite) {
	const LevelPtr level = suite.db->Level(1);
	const SessionPtr w = TempSession(suite.db, level);
	// The run has to come first: the rpm of the peak is read from the session's dyno afterwards.
	const float cv = DynoRun(*w, 3, 90);
	// Two ranges must hold at once, the narrow one around 1.8 CV written here and the level's own.
	suite.Check("Banco: 50 cc originale ~1,8 CV (bibbia 1,5–2,2)",
				cv >= 1.65f && cv <= 1.95f && cv >= level->cvMin && cv <= level->cvMax,
				Line("{0.00} CV a {0} giri", cv, w->dyno->peakCvRpm));

	const float squish = w->MeasureSquishNow();
	suite.Check("Squish 50 cc originale ~1,5 mm (target 1,4–1,6)", squish >= 1.4f && squish <= 1.6f,
				Line("{0.00} mm con guarnizione 0,4 mm", squish));

	// Compares the session's curve with the dyno for the same build; at 0.05 Nm or more the two no
	// longer count as one curve.
	const float deviation = w->curve->MaxDeviationVsDyno(*w->build);
	suite.Check("Curva unica: banco = strada", deviation < 0.05f, Line("scarto massimo {0.000} Nm", deviation));
}

// Adds a note and no check, so a level outside its range says so in the text without failing.
static void ShowLevel(Suite& suite, int number) {
	const LevelPtr level = suite.db->Level(number);
	const SessionPtr w = TempSession(suite.db, level);
	const float cv = DynoRun(*w, 3, 90);
	const EngineBuild& b = *w->build;
	const DynoRunSimulator& dyno = *w->dyno;
	const bool within = cv >= level->cvMin && cv <= level->cvMax;
	suite.Note(
		"Banco livello " + level->Label(),
		Line("{0.0} CV (bibbia {0.#}–{0.#}){}", cv, level->cvMin, level->cvMax,
			 within ? " dentro il range" : " FUORI range") +
			Line(" | curva {0.0} CV a {0}, nominale {0.0}, fattore {0.00}, picco {0}/limite {0}, frizione {0} Nm",
				 w->curve->peakCv, w->curve->peakCvRpm, b.nominalCV, b.staticFactor, b.peakRpm, b.redlineRpm,
				 b.clutchCapacityNm) +
			Line(" | fine {} t={0.0}s giri {0} slit {0}% CHT {0}", PhaseName(dyno), dyno.time, dyno.rpm,
				 dyno.clutchSlipPct, w->diag->thermal.chtC) +
			(w->state->reports.empty() ? "" : " report: " + w->state->reports.front()->title));
}

void CheckBench(Suite& suite) {
	CheckStockEngine(suite);
	for (int level : {2, 3, 4}) ShowLevel(suite, level);
}

} // namespace Torvella::AllodolaSim::AllodolaSimSelfTest
