/*
 * Measures how engine power shows in third gear pulls and standing starts. The player's scooter
 * yields notes that cannot fail; the level scooters yield checks in which every run must beat the
 * one before it. Both comparisons go through all their runs even after a miss, so the message
 * shows the full series.
 */
#include "engine/core/text.h"
#include "selftest/checks/checks.h"
#include "selftest/line.h"
#include "selftest/runs/road_runs.h"

/// More power is felt on the road.
namespace Torvella::AllodolaSim::AllodolaSimSelfTest {

static void ShowPlayersScooter(Suite& suite) {
	suite.Note("Partenza manuale (frizione lasciata in 0,25 s) con la Allodolina del giocatore",
			   ManualLaunchTrace(suite.db));
	suite.Note("Ripresa in 3ª da 50 km/h a gas spalancato con la Allodolina del giocatore", ThirdGearPull(suite.db));
	float cv = 0;
	std::string log;
	const float gain = PlayerGearPull(suite.db, 3, cv, log);
	suite.Note(Line("Allodolina del giocatore ({0.0} CV): giri in 3ª letti ogni secondo", cv),
			   Line("+{0} giri/s · {}", gain, log));
}

static void CheckPulls(Suite& suite) {
	const LevelPtr level = suite.db->Level(2);
	std::vector<std::string> pulls;
	float before = 0;
	bool rising = true;
	for (float power : {0.75f, 1.0f, 1.25f, 1.5f}) {
		float cv = 0;
		std::string log;
		const float gain = GearPull(suite.db, *level, power, 3, cv, log);
		// The first pull need only gain revs; later ones must beat the previous by more than 1 rpm
		// per second. After 200, a gain of 200.5 fails and 202 passes.
		rising &= pulls.empty() ? gain > 0 : gain > before + 1;
		before = gain;
		pulls.push_back(Line("{0.0} CV: +{0} giri/s ({})", cv, gain, log));
	}
	suite.Check("Stessa Allodolina in 3ª, solo il motore più forte: i giri salgono più in fretta", rising,
				Engine::Join(pulls, " | "));
}

static std::string StartSummary(const ElaborationLevel& level, const AccelResult& r) {
	return Line("L{} {0.0} CV: 0-50 {}, 0-80 {}, 400 m {} a {0} km/h", level.level, r.peakCv, Sec(r.t50), Sec(r.t80),
				Sec(r.t400), r.v400) +
		   Line(", max {0} km/h (bibbia {0}–{}), 3ª +{0} giri/s", r.vmax, level.kmhMin,
				level.kmhMax > 0 ? Line("{0}", level.kmhMax) : "oltre", r.rpmPerS3) +
		   (r.stalled ? " SPENTO" : "") + (r.crash.empty() ? "" : " · caduta: " + r.crash);
}

static void CheckStandingStarts(Suite& suite) {
	std::vector<std::string> starts;
	// Starts at the largest float so that the first level has only to finish without stalling.
	float before = std::numeric_limits<float>::max();
	bool faster = true;
	for (int number : {1, 2, 3, 4}) {
		const LevelPtr level = suite.db->Level(number);
		const AccelResult result = StandingStart(suite.db, *level, 1);
		suite.Note("Partenza da fermo livello " + level->Label(), result.log3);
		starts.push_back(StartSummary(*level, result));
		// A negative time means the 400 m were not completed. Times of 20, 18, 17 and 16 s pass;
		// an equal time fails, as the comparison is strict.
		faster &= !result.stalled && result.t400 >= 0 && result.t400 < before;
		before = std::max(result.t400, 0.0f);
	}
	suite.Check("Partenza da fermo, motori reali L1→L4: più CV = 400 m più corti, nessuno si spegne", faster,
				Engine::Join(starts, " | "));
}

void CheckPerformance(Suite& suite) {
	ShowPlayersScooter(suite);
	CheckPulls(suite);
	CheckStandingStarts(suite);
}

} // namespace Torvella::AllodolaSim::AllodolaSimSelfTest
