// An evening of play: from scene to scene, again and again.

#include <malloc.h>

#include <gtest/gtest.h>

#include "classic/shell/game_app.h"
#include "coast/world/coast_world.h"
#include "data/career/workshop_file.h"
#include "engine/core/scenes.h"
#include "support/driver.h"
#include "ui_input/transitions/scene_transition.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;

/// Of showroom, workshop, coast and porting bench nothing is left when the next is there.
TEST(Lasting, RoundsLeaveNoMemoryBehind) {
	Tests::Driver game("", {.pictures = false});
	WorkshopSaveSystem::Sim()->pendingRaceId = "race_testtune";
	const auto enter = [&](std::string_view scene) {
		Engine::Scenes::LoadNow(scene);
		game.Seconds(0.5);
	};
	const auto round = [&] {
		enter(SceneTransitionManager::HubScene);
		enter(WorkshopSaveSystem::WorkshopScene);
		enter(WorkshopSaveSystem::RaceScene);
		EXPECT_TRUE(game.Wait([] { return CoastWorld::ReadyAt > 0; }));
		GameApp::OpenDremelFromWorkshop = true;
		enter(WorkshopSaveSystem::ClassicScene);
		const auto heap = mallinfo2();
		return heap.uordblks + heap.hblkhd;
	};
	round(); // what is kept for the next one stays
	const size_t after = round();
	EXPECT_LT(round(), after + (1 << 18));
}
