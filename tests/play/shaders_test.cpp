// A shader takes longer to make than a frame: none may be missing once the loading screen is gone.

#include <gtest/gtest.h>

#include "data/career/workshop_file.h"
#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "engine/render/graphics.h"
#include "support/rider.h"
#include "ui_input/transitions/scene_transition.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;

namespace {

/// Plays with the picture on, in large steps.
class WatchedPlay : public testing::Test {
protected:
	void Watch(int frames = 3) {
		while (frames-- > 0) Engine::Loop::Frame(0.4);
	}
	/// Until the loading screen is gone.
	void Arrive(std::string_view scene) {
		// Waits for both, the transition and the shaders still in the making. The count at that
		// point is the mark for every later check.
		for (int frames = 0; SceneTransitionManager::Busy() || Engine::Graphics::MakesShaders(); ++frames) {
			ASSERT_LT(frames, 1000);
			Watch(1);
		}
		ASSERT_EQ(Engine::Scenes::ActiveName(), scene);
		made = Engine::Graphics::ShadersMade();
		// If no shaders were made at all, none could be late either, and every check below would
		// pass without meaning.
		EXPECT_GT(made, 0);
	}
	void ExpectNoneMadeSince(std::string_view moment) {
		Watch();
		EXPECT_EQ(Engine::Graphics::ShadersMade(), made) << moment;
		// Takes the new count as the mark even after a failure, so a late shader is reported at
		// its own moment and not at all that follow.
		made = Engine::Graphics::ShadersMade();
	}
	void Press(std::string_view what) {
		game.Click(what);
		game.Seconds(0.5);
		ExpectNoneMadeSince(what);
	}

	// The picture has to be drawn here, as it is what needs the shaders; the small size keeps it
	// cheap.
	Tests::Driver game{SceneTransitionManager::HubScene, {.width = 320, .height = 200, .preset = 1}};
	int made = 0;
};

} // namespace

TEST_F(WatchedPlay, MakesItsShadersBehindTheLoadingScreen) {
	Watch(1);
	ASSERT_NO_FATAL_FAILURE(Arrive(SceneTransitionManager::HubScene));
	for (const char* page : {"ENTRA IN OFFICINA", "Inizia", "GARE SU STRADA", "Garage hub"}) Press(page);

	SceneTransitionManager::Load(std::string(WorkshopSaveSystem::WorkshopScene), "verso l'officina");
	Watch(1);
	ASSERT_NO_FATAL_FAILURE(Arrive(WorkshopSaveSystem::WorkshopScene));
	for (const char* tab : {"BANCO PROVA", "BANCO PROVA", "TELAIO", "MOTORE", "REPARTI", "SubVerniciatura", "CANDELA"})
		Press(tab);

	SceneTransitionManager::Load(std::string(WorkshopSaveSystem::ClassicScene), "verso il banco Dremel");
	Watch(1);
	ASSERT_NO_FATAL_FAILURE(Arrive(WorkshopSaveSystem::ClassicScene));
	ExpectNoneMadeSince("at the porting bench");

	for (const char* race : {"race_drag400", "race_circuito", "race_amalfi"}) {
		WorkshopSaveSystem::Sim()->pendingRaceId = race;
		SceneTransitionManager::Load(std::string(WorkshopSaveSystem::RaceScene), "verso la gara");
		Watch(1);
		ASSERT_NO_FATAL_FAILURE(Arrive(WorkshopSaveSystem::RaceScene));
		// Rides by itself, so that the camera passes along the course. The switch is static and is
		// turned off after each race.
		TestDrive::TestAutopilot = true;
		game.SetFrameRate(15);
		// Four stretches of 5 s at 15 frames a second: 300 frames a race, with a check after every
		// 75, which narrows down where a late shader turned up.
		for (int i = 0; i < 4; ++i) {
			game.Seconds(5);
			ExpectNoneMadeSince(race);
		}
		TestDrive::TestAutopilot = false;
		game.SetFrameRate(60);
	}
}
