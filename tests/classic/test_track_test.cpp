/*
 * Runs the track mode in a windowless app and moves the vehicle by writing its position, so a run
 * of hundreds of metres takes a few frames. A test opens the track screen through Begin, waits for
 * the green light, places the vehicle and lets some frames pass before it reads the run's state,
 * the text on screen or the saved records.
 */
#include <gtest/gtest.h>

#include "classic/track/track_screen.h"
#include "engine/core/scenes.h"
#include "support/driver.h"

using namespace Torvella;

namespace {

/// On the strip, with a vehicle that is moved by hand.
class TestTrack : public testing::Test {
protected:
	TestTrack() {
		// The app is looked up after some frames have run, and from then on the handle serves the
		// whole test.
		game.Frames(3);
		app = Engine::Scenes::First<GameApp>();
	}
	OfflineTestTrackManager& Begin(TrackMode mode) {
		app->Screen<TrackScreen>().BeginTrack(mode);
		return *app->Screen<TrackScreen>().track;
	}
	// A failed assertion here leaves only this helper, so the test itself goes on.
	void Green(OfflineTestTrackManager& track) {
		track.StartCountdown();
		ASSERT_TRUE(game.Wait([&] { return track.state == RunState::Running; }));
	}

	Tests::Driver game{"Main", {.pictures = false}};
	Engine::Handle<GameApp> app;
};

} // namespace

TEST_F(TestTrack, LightsCountAndAFalseStartSetsNoRecord) {
	OfflineTestTrackManager& track = Begin(TrackMode::Drag);
	track.StartCountdown();
	// Looks at 0.5 s, 1.5 s and 2.5 s, in the middle of each light, so a frame more or less can't
	// matter.
	for (int lights = 1; lights <= 3; ++lights) {
		game.Seconds(0.5);
		EXPECT_EQ(track.lights, lights);
		game.Seconds(0.5);
	}
	track.dyn->positionM = 0.5f;
	ASSERT_TRUE(game.Wait([&] { return track.state == RunState::Running; }, 1.2));
	EXPECT_TRUE(game.Sees("Falsa partenza (tempo non valido)"));
	game.Seconds(1);
	track.dyn->positionM = 403;
	game.Frames(2);
	EXPECT_EQ(track.state, RunState::Finished);
	EXPECT_TRUE(app->save->records.empty());

	// The same distance now gives one record, so it was the false start that kept the list empty.
	track.Restart();
	EXPECT_FALSE(track.falseStart);
	Green(track);
	track.dyn->positionM = 403;
	game.Frames(2);
	EXPECT_EQ(app->save->records.size(), 1u);
}

TEST_F(TestTrack, OtherRunsEndBeforeTheStripDoes) {
	OfflineTestTrackManager& track = Begin(TrackMode::TopSpeed);
	Green(track);
	track.dyn->positionM = 1379;
	game.Frames(2);
	EXPECT_EQ(track.state, RunState::Running);
	track.dyn->positionM = 1381;
	game.Frames(2);
	EXPECT_TRUE(game.Sees("Velocita' massima: "));
	EXPECT_TRUE(app->save->records.empty());
}

TEST_F(TestTrack, ABreakageEndsTheRun) {
	OfflineTestTrackManager& track = Begin(TrackMode::Drag);
	Green(track);
	track.dyn->thermo->seizureDamage = 2;
	game.Frames(3);
	EXPECT_EQ(track.state, RunState::Finished);
	EXPECT_EQ(track.message, "Motore grippato!");
}

TEST_F(TestTrack, ABrokenEngineStaysAtTheStart) {
	app->ov->SetFailure(EngineFailure::Seizure);
	OfflineTestTrackManager& track = Begin(TrackMode::Drag);
	game.Frames(2);
	EXPECT_TRUE(game.Sees("Motore fuori uso"));
	// The countdown is refused, so the run stays in staging.
	track.StartCountdown();
	EXPECT_EQ(track.state, RunState::Staging);
}
