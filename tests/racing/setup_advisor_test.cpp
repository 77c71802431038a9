/*
 * Runs the setup advisor to its end for a race and a tuning level, then checks the times that it
 * found and the advice that it wrote. Ask builds a temporary scooter with a fresh workshop state
 * and resumes the advisor's routine until it ends, with one game frame between two resumptions. A
 * test may ask the same advisor again, so its expectations read the outcome of the latest call.
 */
#include "racing/race/start/setup_advisor.h"

#include <gmock/gmock.h>

#include "simulation/engine/build_factory.h"
#include "support/driver.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using testing::ContainsRegex, testing::HasSubstr, testing::Not;

namespace {

class SetupAdvisorTest : public testing::Test {
protected:
	void Ask(std::string_view raceId, int level) {
		const DatabasePtr database = AllodolaSimDatabase::Load();
		const auto scooter = AllodolaBuildFactory::CreateTemp(*database->Level(level));
		const auto state = std::make_shared<AllodolaVehicleState>();
		Engine::Routine routine =
			advisor.Compute({database->Race(raceId), scooter.career, scooter.vehicle, state, database, nullptr});
		while (routine.Resume()) game.Frames(1);
	}

	Tests::Driver game{"", {.pictures = false}};
	RaceSetupAdvisor advisor;
};

} // namespace

TEST_F(SetupAdvisorTest, FindsThePrimaryThatIsFastest) {
	Ask("race_drag400", 3);
	ASSERT_TRUE(advisor.done);
	// Equal times are allowed, since the mounted primary may already be the fastest.
	EXPECT_LE(advisor.bestTime, advisor.currentTime);
	EXPECT_GT(advisor.bestTime, 12);
	EXPECT_GT(advisor.topKmh, 80);
	EXPECT_THAT(advisor.text,
				HasSubstr("Primaria: <b>" + advisor.bestPrimary + "</b>  (tempo da fermo sulla distanza"));
	EXPECT_THAT(advisor.text, ContainsRegex("Cambio: 1ª→2ª a [0-9]+, 2ª→3ª a [0-9]+, 3ª→4ª a [0-9]+ giri"));
	EXPECT_THAT(advisor.text, HasSubstr("Miscela: 3,0% (motore elaborato: 3-3,5%)"));
	EXPECT_FALSE(Engine::Node::FindActive("Maestro_simulazione"));
}

TEST_F(SetupAdvisorTest, AsksForTheBarWhereItIsNeeded) {
	Ask("race_drag800", 6);
	EXPECT_THAT(advisor.text, HasSubstr("Serve la Barra di Rinforzo Centrale"));
	EXPECT_THAT(advisor.text, HasSubstr("Monta l'ammortizzatore di sterzo"));
	Ask("race_drag200", 7);
	EXPECT_THAT(advisor.text, HasSubstr("Serve la Barra di Rinforzo Centrale")) << "with the mounted primary";
	EXPECT_LT(advisor.topKmh, 125);
	// The same race again with a weaker scooter, so the missing bar advice comes from the level,
	// not from the distance.
	Ask("race_drag200", 1);
	EXPECT_THAT(advisor.text, HasSubstr("Getto: 55"));
	EXPECT_THAT(advisor.text, HasSubstr("gas dosato in 1ª contro l'impennata"));
	EXPECT_THAT(advisor.text, Not(HasSubstr("Barra di Rinforzo")));
}
