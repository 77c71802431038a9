/*
 * Checks the timing of a drag race and the ranking, prizes and disqualifications drawn from it.
 * The first test tries the interpolation on its own. The fixture then moves two riders at constant
 * speeds, so the expected times follow from distance divided by speed, and passes each step to the
 * timing before the results are read.
 */
#include <gmock/gmock.h>

#include "racing/race/race_results.h"
#include "racing/race/start/starters.h"
#include "simulation/engine/build_factory.h"
#include "support/driver.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using testing::HasSubstr, testing::Not;

TEST(DragTimingTest, TakesTheTimeBetweenTwoSteps) {
	struct {
		float s0, s1, mark, time, expected;
	} const Cases[] = {
		{10, 12, 11.5f, -1, 5.75f}, // three quarters of the way
		{10, 12, 12, -1, 6},        // on the mark
		{10, 12, 10, -1, -1},       // that was the step before
		{10, 12, 11, 3, 3},         // was taken already
		{10, 10, 10, -1, -1},       // he stands
	};
	for (const auto& c : Cases) {
		float time = c.time;
		// A mark counts if it lies beyond s0 and up to s1, so neighbouring steps cannot both take
		// it. For 11.5 between 10 and 12, three quarters of the second from 5 to 6 gives 5.75. A
		// time of -1 means not taken yet.
		DragTiming::Cross(c.s0, c.s1, 5, 6, c.mark, time);
		EXPECT_FLOAT_EQ(time, c.expected) << c.mark;
	}
}

namespace {

/// The player and a rival, moved by hand down a strip of 400 m.
class DragRace : public testing::Test {
protected:
	DragRace() {
		const DatabasePtr database = AllodolaSimDatabase::Load();
		// The player must come first, because Player() and Marco() go by position in riders.
		for (const bool ai : {false, true}) {
			const auto scooter = AllodolaBuildFactory::CreateTemp(*database->Level(1));
			auto& rider = Engine::Node::Create("Pilota").Add<AllodolaRoadController>();
			rider.node().Add<VehicleDynamicsController>();
			rider.riderName = ai ? "Marco" : "Tu";
			rider.road.lane = ai ? 3 : -3;
			rider.Setup(scooter.career, scooter.vehicle, std::make_shared<AllodolaVehicleState>(), database, ai);
			rider.ResetAt(0);
			riders.push_back(rider);
			timing.Enter(rider);
		}
	}
	AllodolaRoadController& Player() { return *riders[0]; }
	AllodolaRoadController& Marco() { return *riders[1]; }

	void Step(DragTiming::Phase phase) {
		// Messages are joined without a separator, so a repeated one would show up in said. The
		// step of 0.01 s must match the one in Race.
		timing.Step(0.01f, phase, *track, nullptr, [this](const std::string& text, float) { said += text; });
	}
	/// Both drive down the strip at their speeds, m/s, from the green on.
	void Race(float player, float marco) {
		for (float t = 0; t < 60; t += 0.01f) {
			for (const auto& [rider, speed] : {std::pair(&Player(), player), std::pair(&Marco(), marco)}) {
				rider->dyn->speedMs = speed;
				rider->dyn->positionM += speed * 0.01f;
			}
			Step(DragTiming::Phase::Running);
			for (const auto& rider : riders) {
				const float time = timing.Run(*rider)->tFinish;
				if (rider->dyn->positionM < track->finishM || rider->finished) continue;
				rider->finished = true;
				// The interpolated time is preferred; the loop's own time stands in when the clock
				// has none.
				rider->finishTime = time > 0 ? time : t;
			}
		}
	}
	RaceResults Results(bool coins = false) { return RaceResults::Of(*race, riders, timing, coins); }
	std::string Text() { return Results().Text(*race, timing, track->finishM, 0, ""); }

	Tests::Driver game{"", {.pictures = false}};
	RacePtr race = AllodolaSimDatabase::Load()->Race("race_drag400");
	TrackPtr track = TrackPath::Drag(400, 320, Vec3(0), Engine::Forward);
	RaceResults::Riders riders;
	DragTiming timing;
	std::string said;
};

} // namespace

TEST_F(DragRace, RanksByTheClockAndPaysTheWinner) {
	Race(20, 19);
	const DragRun& run = *timing.Run(Player());
	// At 20 m/s, 400 m take 20 s, the first 0.15 m take 0.0075 s, and the speed is 72 km/h. The
	// 200 m time counts from that roll: 10 - 0.0075 = 9.9925 s.
	EXPECT_NEAR(run.tFinish, 20, 0.01f);
	EXPECT_NEAR(run.tRoll, 0.15f / 20, 0.001f);
	EXPECT_NEAR(run.trapKmh, 72, 0.1f);
	EXPECT_EQ(Results().prize, 300);
	EXPECT_EQ(Results(true).prize, 50);
	EXPECT_THAT(Text(), HasSubstr("1. Tu   RT 0,008  60ft 0,914  200 m 9,99"));
}

TEST_F(DragRace, PutsWhoeverLeftBeforeTheGreenLast) {
	Player().dyn->positionM = 0.2f;
	Step(DragTiming::Phase::BeforeGreen);
	Step(DragTiming::Phase::BeforeGreen);
	EXPECT_EQ(said, "LUCE ROSSA: partenza prima del verde, squalificato"); // once
	Race(30, 20);
	const RaceResults results = Results();
	// Places count from 0, so this is second, although he was the faster one.
	EXPECT_EQ(results.place, 1);
	EXPECT_EQ(results.prize, 0);
	EXPECT_EQ(results.Time(), 0); // sets no record
	EXPECT_THAT(Text(), HasSubstr("2. Tu   <color=#F2332A>LUCE ROSSA</color>  RT -"));
}

TEST_F(DragRace, DisqualifiesThePlayerWithoutBarAbove125) {
	// 35 m/s is 126 km/h. Marco does 129.6 and is not disqualified, since the rule is for the
	// player.
	Race(35, 36);
	EXPECT_THAT(said, HasSubstr("SQUALIFICA"));
	EXPECT_TRUE(timing.Run(Player())->dsqBar);
	EXPECT_FALSE(timing.Run(Marco())->dsqBar);
	EXPECT_THAT(Text(), Not(HasSubstr("Premio")));
}

TEST_F(DragRace, LooksForTheBarOnlyUpToTheLine) {
	Race(30, 20);
	// He crossed the line at 108 km/h; reaching 129.6 afterwards must not count.
	Player().dyn->speedMs = 36;
	Step(DragTiming::Phase::Running);
	EXPECT_FALSE(timing.Run(Player())->dsqBar);
	EXPECT_TRUE(Results().Won());
	riders.pop_back();
	EXPECT_FALSE(Results().Won()) << "against nobody";
}
