// What the game's own catalogue has to come to. `bench/figures` prints the same.

#include "simulation/build_test.h"
#include "simulation/test_rider.h"

using namespace Torvella;
using testing::HasSubstr;

using FiguresTest = DataTest;

TEST_F(FiguresTest, EveryLevelHasItsPowerAndSquish) {
	for (const LevelPtr& level : AllodolaSimDatabase::Load()->levels) {
		// Each level gets its own rider, whose curve must fall within the power range that the
		// level declares.
		const TestRider rider({.level = level->level});
		EXPECT_GE(rider.curve->peakCv, level->cvMin) << level->name;
		EXPECT_LE(rider.curve->peakCv, level->cvMax) << level->name;
		EXPECT_LT(rider.curve->MaxDeviationVsDyno(*rider.build), 0.05f) << level->name;
		EXPECT_FALSE(rider.build->squishCollision) << level->name;
	}
	const TestRider stock({.level = 1});
	// Fixed figures for the stock scooter catch a shift in the catalogue that the level's own
	// range would let through.
	EXPECT_NEAR(stock.curve->peakCv, 1.8f, 0.15f);
	EXPECT_NEAR(stock.build->squishMm, 1.5f, 0.1f);
}

TEST_F(FiguresTest, MorePowerIsFaster) {
	struct Case {
		int level;
		float kmhMin, kmhMax;
	};
	// Each level must beat the 400 m time of the one before; the first only has to stay under 60
	// s.
	float before = 60;
	for (const Case& c : {Case{1, 45, 50}, {2, 80, 90}, {3, 105, 115}, {4, 130, 170}}) {
		const TestRider::Run run = TestRider({.level = c.level}).StandingStart();
		EXPECT_FALSE(run.stalled || run.crashed) << c.level;
		EXPECT_TRUE(run.t400 > 0 && run.t400 < before) << c.level << ": " << run.t400 << " s";
		EXPECT_TRUE(run.vmax >= c.kmhMin && run.vmax <= c.kmhMax) << c.level << ": " << run.vmax << " km/h";
		before = run.t400;

		// The length of a step is no part of the scooter.
		const TestRider::Run fine = TestRider({.level = c.level}).StandingStart(1 / 120.0f);
		// The same run in steps of 1/120 s may differ by 2 % at most, so results don't hang on the
		// frame rate.
		EXPECT_NEAR(fine.t400, run.t400, 0.02f * run.t400) << c.level;
		EXPECT_NEAR(fine.vmax, run.vmax, 0.02f * run.vmax) << c.level;
	}
	float gain = 0;
	for (float scale : {0.75f, 1.0f, 1.25f, 1.5f}) {
		// Each extra quarter of power must add more than 1 to the pull, so a gain that levels off
		// fails as well.
		const float next = TestRider({.level = 2, .powerScale = scale}).ThirdGearPull();
		EXPECT_GT(next, gain + 1) << scale;
		gain = next;
	}
}

TEST_F(FiguresTest, EnginesSeizeWhenTheyShould) {
	struct Case {
		const char* what;
		TestRider::Settings settings;
		float seconds;
		bool seizes;
		const char* plug = "";
	};
	// The rows work in groups around a healthy setting. A jet of 68 seizes where the right one
	// lasts 180 s, and 98 only fouls the plug. Oil at 1 % seizes within a minute while 3 % holds.
	// The horn needs a larger jet: the old one seizes and 112 survives the same time.
	const Case cases[] = {
		{"right jet", {.level = 2}, 180, false, "PERFETTA"},
		{"lean jet", {.level = 2, .jet = 68}, 180, true},
		{"rich jet", {.level = 2, .jet = 98}, 30, false, "GRASSA"},
		{"reversed piston", {.level = 2, .pistonReversed = true}, 20, true},
		{"1 % oil", {.level = 3, .oilPct = 1}, 60, true},
		{"3 % oil", {.level = 3, .oilPct = 3}, 60, false},
		{"5 % oil", {.level = 3, .oilPct = 5}, 20, false, "OLIO"},
		{"horn with the old jet", {.level = 3, .parts = {TestRider::Horn}}, 180, true},
		{"horn with its jet", {.level = 3, .jet = 112, .parts = {TestRider::Horn}}, 180, false},
	};
	for (const Case& c : cases) {
		TestRider rider(c.settings);
		EXPECT_EQ(rider.Soak(c.seconds), c.seizes) << c.what;
		// The plug is read after the soak, since its verdict depends on the history gathered
		// during it.
		EXPECT_THAT(rider.diagnostics->ReadPlug().verdict, HasSubstr(c.plug)) << c.what;
		// The limit of 185 degrees applies to engines meant to survive; those expected to seize
		// may run hotter.
		EXPECT_TRUE(c.seizes || rider.diagnostics->thermal.chtC <= 185) << c.what;
	}
}

TEST_F(FiguresTest, ClutchDecidesTheStart) {
	EXPECT_TRUE(TestRider({.level = 2}).StallsAtIdle());
	// Two riders, so that the second launch doesn't start with the heat and speed of the first.
	TestRider assisted({.level = 2}), manual({.level = 2});
	const float dosed = assisted.Launch(true), dropped = manual.Launch(false);
	EXPECT_GE(dosed, dropped);
	// Dosing the clutch must keep the engine near its power band, no more than 15 % below the
	// lower end, without putting 20 kJ or more into the clutch.
	EXPECT_GE(assisted.lowestRpm, 0.85f * assisted.band.bandLowRpm);
	EXPECT_LT(assisted.dyn.thermo->clutchHeatJ, 20000);

	TestRider weak({.level = 4, .parts = {TestRider::WeakClutch}});
	// The times of this run don't matter; it loads the clutch so that the fault is reported.
	weak.StandingStart();
	EXPECT_TRUE(weak.Reported(FaultType::WeakClutch));
}
