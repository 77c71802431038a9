/*
 * Enters races with a given purse and checks which race is really run, whether its fee was taken
 * and what the player is told; a last test checks the starting lanes. Enter returns the id of the
 * race that was chosen, which may differ from the one asked for. Money carries over from call to
 * call within a test, while the messages start empty each time.
 */
#include "racing/race/start/race_entry.h"

#include <gmock/gmock.h>

#include "data/career/workshop_file.h"
#include "data/online/cloud_session.h"
#include "simulation/engine/build_factory.h"
#include "support/driver.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using testing::ElementsAre, testing::HasSubstr;

namespace {

class RaceEntryTest : public testing::Test {
protected:
	std::string Enter(std::string_view raceId) {
		said.clear();
		entry = RaceEntry::Enter(*AllodolaSimDatabase::Load(), raceId, *career, scooter.get(),
								 [this](const std::string& text, float) { said.push_back(text); });
		return entry.race->id;
	}

	Tests::Driver game{"", {.pictures = false}};
	SavePtr career = WorkshopSaveSystem::Main();
	// Built from the career, which therefore has to be declared above it.
	OwnedVehiclePtr scooter = AllodolaBuildFactory::PlayerAllodola(*career);
	RaceEntry entry;
	std::vector<std::string> said;
};

} // namespace

TEST_F(RaceEntryTest, TakesTheFeeOfTheRaceThatIsRun) {
	career->money = 130;
	EXPECT_EQ(Enter("race_circuito"), "race_circuito");
	EXPECT_TRUE(entry.feePaid);
	// The fee is 120: 130 pays it once and leaves 10, too little for the second try.
	EXPECT_EQ(career->money, 10);
	EXPECT_THAT(said, ElementsAre());

	EXPECT_EQ(Enter("race_circuito"), "race_testtune");
	EXPECT_FALSE(entry.feePaid);
	EXPECT_EQ(career->money, 10);
	EXPECT_THAT(said, ElementsAre("Fondi insufficienti: Test & Tune. Senza soldi si corre il Drag 200 m"));

	EXPECT_EQ(Enter("race_drag200"), "race_drag200") << "or nobody without money would ever win any";
	EXPECT_FALSE(entry.feePaid);
	EXPECT_EQ(career->money, 10);
	EXPECT_THAT(said, ElementsAre());
}

TEST_F(RaceEntryTest, TakesNoFeeWhileTheWalletPaysThePrizes) {
	career->money = 130;
	Cloud::CloudSession::SetRefreshToken("signed in");
	EXPECT_EQ(Enter("race_drag800"), "race_drag800");
	EXPECT_FALSE(entry.feePaid);
	EXPECT_EQ(career->money, 130);
}

TEST_F(RaceEntryTest, RunsTheUsualRaceForAnUnknownOne) {
	// Plenty of money, so that a lack of it can't be what changes the race.
	career->money = 1000;
	for (const char* id : {"", "race_luna"}) EXPECT_EQ(Enter(id), "race_drag400");
}

TEST_F(RaceEntryTest, SendsAnEngineWithoutCertificateToTheFreeRide) {
	career->money = 1000;
	scooter->crankcaseBored = true;
	EXPECT_EQ(Enter("race_drag400"), "race_testtune");
	EXPECT_EQ(career->money, 1000);
	EXPECT_THAT(said, ElementsAre(HasSubstr("gara ufficiale non ammessa, Test & Tune")));
}

TEST(StartingLanesTest, PutsThePlayerOnTheLeft) {
	EXPECT_THAT(StartingLanes(0, true), ElementsAre(0));
	EXPECT_THAT(StartingLanes(1, true), ElementsAre(-3, 3));
	EXPECT_THAT(StartingLanes(1, false), ElementsAre(-1.6f, 1.6f));
	// Five rivals still get only four lanes, 1.6 apart and centred on the road.
	EXPECT_THAT(StartingLanes(5, false), ElementsAre(-2.4f, -0.8f, 0.8f, 2.4f));
}
