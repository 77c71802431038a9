// The coastal road from end to end: three rivals and a scooter that rides by itself.

#include <gmock/gmock.h>

#include "data/career/workshop_file.h"
#include "engine/core/scenes.h"
#include "racing/race/race_results.h"
#include "support/rider.h"
#include "workshop_rules/master/homologation.h"
#include "workshop_rules/session/workshop_session.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Tests::Rider;

/// Without a certificate a scooter may still be tried out here, and nothing is at stake.
TEST(TestAndTune, IsRiddenAloneAndLeftAtAnyTime) {
	Tests::Driver game(WorkshopSaveSystem::WorkshopScene, {.pictures = false});
	game.Seconds(1);
	WorkshopSession& workshop = *WorkshopSession::Current();
	workshop.ApplyLevelPreset(*workshop.db->Level(3));
	// Read after the preset, so that only what the ride itself costs or pays could show in the
	// comparison at the end.
	const int money = workshop.save->money;
	game.Click("GARE");
	game.Click("TestTune");
	ASSERT_TRUE(game.Arrives(WorkshopSaveSystem::RaceScene));

	const StreetRaceManager& race = Rider::Race();
	ASSERT_EQ(race.race->id, "race_testtune");
	EXPECT_EQ(race.riders.size(), 1u);
	game.Click("PARTI SUBITO");
	Rider rider(game);
	// Rides only part of the way, since the point is to leave while the race is still running.
	ASSERT_TRUE(rider.RideTo(400, 60));
	EXPECT_EQ(race.state, StreetRaceManager::State::Running);
	EXPECT_EQ(race.Player()->ride.recoveries, 0);
	EXPECT_TRUE(game.Sees("Test & Tune"));
	// Multiplying by the sea's side makes the probe lean towards the wall whichever side it is on.
	// A rider 4.7 out must be held to less than 4.2, at least half a metre further in.
	const auto sea = float(race.course.coast->SeaAt(400));
	EXPECT_LT(std::abs(race.course.BeforeWall({400, 4.7f * sea, 0.5f * sea, 0})), 4.2f)
		<< "or his wheel is in the wall";

	// Kept so that the engine can still be examined after the race scene is gone.
	const OwnedVehiclePtr scooter = race.Player()->owned;
	game.Click("Officina");
	ASSERT_TRUE(game.Arrives(WorkshopSaveSystem::WorkshopScene));
	EXPECT_EQ(WorkshopSaveSystem::Main()->money, money);
	EXPECT_EQ(scooter->Failure(), EngineFailure::None);
	const AllodolaVehicleState& state = *WorkshopSaveSystem::Sim()->vehicles.front();
	EXPECT_EQ(state.racesRun, 0);
	EXPECT_THAT(state.raceRecords, testing::IsEmpty());
}

TEST(CoastRace, IsRiddenToTheEndByAllFour) {
	Tests::Driver game(WorkshopSaveSystem::WorkshopScene, {.pictures = false});
	game.Seconds(1);
	WorkshopSession& session = *WorkshopSession::Current();
	session.ApplyLevelPreset(*session.db->Level(3));
	// Issued after the preset, for the scooter as it will race, and before the money is read, so
	// that no cost of it enters the sum below.
	Homologation::TryIssue(*session.save, session.vehicle.get(), session.state.get());
	const int money = session.save->money;

	TestDrive::TestAutopilot = true;
	// The race scene is loaded directly, without the button that would choose a race, so the race
	// must be named beforehand.
	WorkshopSaveSystem::Sim()->pendingRaceId = "race_amalfi";
	Engine::Scenes::LoadNow(WorkshopSaveSystem::RaceScene);
	game.Frames(2);
	const StreetRaceManager& race = Rider::Race();
	ASSERT_EQ(race.race->id, "race_amalfi");
	ASSERT_EQ(race.riders.size(), 4u);
	ASSERT_TRUE(game.Wait([&] { return race.state == StreetRaceManager::State::Running; }, 10));
	EXPECT_GT(CoastWorld::ReadyAt, 0) << "the whole coast stands before the riders leave";

	game.SetFrameRate(15); // nobody looks: the physics keeps its own step
	EXPECT_TRUE(game.Wait([&] { return race.state == StreetRaceManager::State::Finished; }, 1500));
	TestDrive::TestAutopilot = false;
	for (const auto& rider : race.riders) EXPECT_TRUE(rider->finished) << rider->riderName;
	EXPECT_EQ(race.Player()->ride.recoveries, 0);

	const int place = RaceResults::Position(*race.Player(), race.riders);
	// Guards the index below: places count from 1 and prizes from 0, so third place reads
	// prizes[2] and fourth would ask for prizes[3].
	ASSERT_LE(place, 3);
	// With a fee of 50 and a prize of 200, for example, the career would end 150 richer.
	EXPECT_EQ(WorkshopSaveSystem::Main()->money, money - race.race->entryFee + race.race->prizes[size_t(place) - 1]);
	const auto& records = race.Player()->state->raceRecords;
	ASSERT_EQ(records.size(), 1u);
	EXPECT_EQ(records[0]->raceId, "race_amalfi");
	// Compared exactly: with a single race run, the best time is the finish time itself.
	EXPECT_EQ(records[0]->bestTime, race.Player()->finishTime);
}
