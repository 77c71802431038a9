/*
 * Checks that a scene change saves, covers the screen, keeps input away from what lies beneath and
 * then lets go. The fixture registers two scenes whose buttons add to one shared counter, and
 * gathers log lines through a listener. A test starts a change, lets the driver run for some
 * frames or seconds, then reads the active scene, the visible text, the log and the counter.
 */
#include "data/career/save_slots.h"
#include "data/career/workshop_file.h"
#include "engine/core/log.h"
#include "engine/core/scenes.h"
#include "engine/core/text.h"
#include "hands_test.h"
#include "ui_input/connect.h"
#include "ui_input/input/pad.h"
#include "ui_input/kits/allodola_ui.h"
#include "ui_input/transitions/scene_transition.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using namespace Torvella::Engine;

/// Two scenes with a button each, and what was heard meanwhile.
class SceneTransitionTest : public HandsTest {
protected:
	SceneTransitionTest() {
		for (const char* scene : {"Garage_Allodola_Workshop", "StreetRace_TestTrack"})
			Scenes::Register(scene, [scene, this] {
				Node& screen = Canvas::Create("Schermo", 10).node();
				AllodolaUI::Button(screen, "Tasto", scene, {0.3f, 0.3f, 0.7f, 0.7f}).clicked.Add([this] { ++clicks; });
			});
		Scenes::LoadNow("Garage_Allodola_Workshop");
		Log::SetPrinted(Log::Level::Error);
		listener = Log::AddListener([this](Log::Level, const std::string& line) { lines.push_back(line); });
		ConnectUiInput();
	}
	~SceneTransitionTest() override {
		Log::RemoveListener(listener);
		// The registered builders hold this fixture's address, so empty ones take their place
		// before it goes.
		for (const char* scene : {"Garage_Allodola_Workshop", "StreetRace_TestTrack"}) Scenes::Register(scene, [] {});
	}
	bool Heard(std::string_view part) const {
		return std::any_of(lines.begin(), lines.end(), [&](const std::string& line) { return Contains(line, part); });
	}
	// Text alone could come from the scene itself, so the manager must be busy as well.
	bool Sees(const char* text) { return game.Sees(text) && SceneTransitionManager::Busy(); }

	int clicks = 0, listener = 0;
	std::vector<std::string> lines;
};

TEST_F(SceneTransitionTest, SavesCoversAndArrives) {
	SceneTransitionManager::Load("StreetRace_TestTrack", "prima della gara");
	EXPECT_TRUE(Heard("salvato (prima della gara)"));
	EXPECT_TRUE(Sees("Si va in strada…")) << "in the same frame";
	game.Seconds(1.1);
	EXPECT_TRUE(Sees("IL MAESTRO MECCANICO DICE:")) << "there is time to read";
	EXPECT_EQ(Scenes::ActiveName(), "Garage_Allodola_Workshop");
	// The swap falls between 1.1 and 1.4 seconds after the call, and the overlay is gone by then
	// too.
	game.Seconds(0.3);
	EXPECT_EQ(Scenes::ActiveName(), "StreetRace_TestTrack");
	EXPECT_FALSE(SceneTransitionManager::Busy());
	EXPECT_FALSE(game.Sees("Si va in strada…"));

	WorkshopSaveSystem::ReturnToWorkshop("vinta"); // the saved data's own way
	EXPECT_TRUE(Sees("In officina…"));
}

TEST_F(SceneTransitionTest, CoversTheFirstSceneUntilItCanBeDrawn) {
	SceneTransitionManager::CoverFirst();
	EXPECT_TRUE(Sees("IL MAESTRO MECCANICO DICE:"));
	game.Frames(3);
	EXPECT_FALSE(SceneTransitionManager::Busy());
	game.Click("Tasto");
	EXPECT_EQ(clicks, 1);
}

TEST_F(SceneTransitionTest, RefusesAnUnknownSceneAndASecondChange) {
	SceneTransitionManager::Load("Luna", "verso la luna");
	EXPECT_TRUE(Heard("[Transizioni] scena non inclusa nella build: Luna"));
	// The reason given to Load would appear in the log if it had saved, so an unknown scene is
	// turned down before the save.
	EXPECT_FALSE(Heard("verso la luna"));
	EXPECT_FALSE(SceneTransitionManager::Busy());

	SceneTransitionManager::Load("StreetRace_TestTrack", "prima");
	game.Frames(5);
	SceneTransitionManager::Load("Garage_Allodola_Workshop", "seconda");
	EXPECT_TRUE(Heard("salvato (seconda)"));
	// Long enough for the first change to end and for a queued second one to bring the garage
	// back, which must not happen. The second call still saves.
	game.Seconds(3);
	EXPECT_EQ(Scenes::ActiveName(), "StreetRace_TestTrack");
}

TEST_F(SceneTransitionTest, NothingBeneathTheOverlayCanBeUsed) {
	game.Pad("buttonNorth");
	// The pad's south button needs a selected target. One pad press and one click make the 2
	// below, proving that both ways work before the overlay has to stop them.
	PadUI::Select(Selectable::All().front());
	game.Pad("buttonSouth");
	game.Click("Tasto");
	ASSERT_EQ(clicks, 2);

	SceneTransitionManager::Load("StreetRace_TestTrack", "prova");
	game.Pad("buttonSouth");
	game.Click("Tasto");
	game.Key("enter");
	// Held down rather than tapped, so that its state can be read while the button is still
	// pressed.
	Input::Feed::Set(*Input::Gamepad(), "buttonEast", 1);
	game.Frames(1);
	EXPECT_FALSE(Pad::Pressed("B"));
	EXPECT_FALSE(Hands().Bench().back);
	EXPECT_EQ(clicks, 2);
	Input::Feed::Set(*Input::Gamepad(), "buttonEast", 0);
	game.Seconds(2);
	game.Click("Tasto");
	EXPECT_EQ(clicks, 3);
}
