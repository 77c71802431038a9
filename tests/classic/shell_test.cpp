/*
 * Drives the Main scene through its screens by pad, touch and click, and checks what is shown and
 * what stays in the career. Open loads the scene and picks up its GameApp, so what the app must
 * find at its start, such as the workshop flag or a full disk, has to be set before it. The
 * current career and the static OpenDremelFromWorkshop are shared with the app and outlast a
 * change of scene. Tests reach into DremelScreen and its bench to read the burr, the view and the
 * cuts directly.
 */
#include <gmock/gmock.h>

#include "advisor/notice_log.h"
#include "classic/garage/garage_3d_workspace.h"
#include "classic/porting/dremel_screen.h"
#include "data/career/career_file.h"
#include "engine/core/scenes.h"
#include "engine/gui/gui.h"
#include "engine/render/environment.h"
#include "engine_core/full_disk.h"
#include "online/updates/update_checker.h"
#include "support/driver.h"
#include "ui_input/adaptation/quality_manager.h"
#include "ui_input/input/pad_nav.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Engine::Quality;
using Scr = GameApp::Scr;

namespace {

class Shell : public testing::Test {
protected:
	// The flag is static; left on, it would send the next test's app straight to the porting
	// bench.
	~Shell() override { GameApp::OpenDremelFromWorkshop = false; }
	void Open() {
		Engine::Scenes::LoadNow("Main");
		game.Frames(3);
		app = Engine::Scenes::First<GameApp>();
	}
	const SavePtr& Career() { return EncryptedLocalSaveManager::Current(); }

	Tests::Driver game{"", {.pictures = false}};
	Engine::Handle<GameApp> app;
};

} // namespace

TEST_F(Shell, ComesFromTheWorkshopAndGoesBackThere) {
	EncryptedLocalSaveManager::LoadOrCreate()->AddItem("tool_dremel_kit");
	GameApp::OpenDremelFromWorkshop = true;
	Open();
	EXPECT_EQ(app->scr, Scr::Dremel);
	EXPECT_TRUE(game.Sees("MISURE AL CALIBRO - SCARICO")) << "the kit was bought after the last save";
	EXPECT_FALSE(app->garage->node().ActiveSelf());

	game.Pad("buttonEast");
	EXPECT_FALSE(GameApp::OpenDremelFromWorkshop);
	// The screen stays on Dremel until the workshop is loaded, so the garage does not appear in
	// between.
	EXPECT_EQ(app->scr, Scr::Dremel);
	EXPECT_TRUE(game.Wait([] { return Engine::Scenes::ActiveName() == "Garage_Allodola_Workshop"; }));
}

TEST_F(Shell, APadAtThePortingBenchBeginsAtThePort) {
	EncryptedLocalSaveManager::LoadOrCreate()->AddItem("tool_dremel_kit");
	GameApp::OpenDremelFromWorkshop = true;
	Open();
	Tests::Driver::ThePad();
	game.Frames(2);
	DremelScreen& bench = app->Screen<DremelScreen>();
	EXPECT_EQ(PadNav::FocusText, bench.dremel.View().name);

	const Engine::Vec2 before = bench.burrMm;
	game.Stick("leftStick", {0, 1});
	game.Stick("leftStick", {0, 0});
	EXPECT_NE(bench.burrMm, before);
	// The focus is still on the port's view, so the stick has not also moved on to a button.
	EXPECT_EQ(PadNav::FocusText, bench.dremel.View().name) << "the stick moves the burr alone";
	game.Pad("rightShoulder");
	EXPECT_EQ(bench.dremel.view, 1);
	game.Pad("buttonSouth");
	EXPECT_EQ(bench.dremel.view, 1);

	bench.dremel.burrRpm = 28000;
	// From 28000 the menu goes up to 30000 and then starts over with 5000 and 10000.
	for (const float rpm : {30000, 5000, 10000}) {
		game.PadMenu("Giri: ");
		game.Frames(1);
		EXPECT_EQ(bench.dremel.burrRpm, rpm);
	}
}

TEST_F(Shell, ShowsTheVehiclesThatTheCatalogueKnowsInRowsOfFour) {
	const SavePtr career = EncryptedLocalSaveManager::LoadOrCreate();
	for (int i = 0; i < 4; ++i) career->CreateVehicle("allodola_ru3", 100, 0); // beside a scooter and a car
	career->vehicles.back()->vehicleId = "sconosciuta";
	// The active vehicle is the one that the catalogue does not know, and the scene must open all
	// the same.
	career->activeVehicleUid = career->vehicles.back()->uid;
	EncryptedLocalSaveManager::Save(career);
	Open();
	EXPECT_TRUE(app->B());
	std::map<float, int> rows;
	// Counts one title per vehicle by its height on the screen. Five of the six are known: four
	// fill one row, and the fifth stands alone at the smaller y, which the map lists first.
	for (const auto& [text, at] : Engine::Gui::ShownTexts())
		if (text == "ALLODOLINA" || text == "AUTO") ++rows[at.y];
	EXPECT_THAT(rows, testing::ElementsAre(testing::Pair(testing::_, 1), testing::Pair(testing::_, 4)));
}

TEST_F(Shell, KeepsACareerThatCannotBeSaved) {
	const SavePtr career = EncryptedLocalSaveManager::LoadOrCreate();
	career->money = 1234;
	{
		// The disk is full only within this block; the second Open comes after it, when there is
		// room again.
		const FullDisk full(100);
		Open();
		EXPECT_EQ(app->save, career);
		app->SetScr(Scr::Dremel);
		DremelScreen& bench = app->Screen<DremelScreen>();
		// The kit must be there before DremelOpenMounted, since the bench refuses to open without
		// it.
		career->AddItem("tool_dremel_kit");
		bench.DremelOpenMounted();
		bench.contactLock = false;
		game.PadMenu("Termina e salva");
		EXPECT_THAT(MaestroAdviceCenter::Latest(), testing::StartsWith("Salvataggio non riuscito: il disco è pieno ("));
	}
	// After the failed save the career still counts as unsaved, and the next Open must go on with
	// the one in memory instead of an older file.
	EXPECT_TRUE(app->Dirty());
	Open();
	EXPECT_EQ(Career()->money, 1234);
}

TEST_F(Shell, PassesOnWhatIsKnownOfNewerBuilds) {
	Open();
	EXPECT_TRUE(app->node().Get<Cloud::UpdateChecker>());
	Cloud::UpdateChecker::Message("Nuova versione");
	EXPECT_EQ(MaestroAdviceCenter::Latest(), "Nuova versione");
}

TEST_F(Shell, LeavesThePlayersRenderSettingsBehindIt) {
	AdaptiveQualityManager::I();
	// A copy, not a reference, since the scene changes Quality::Current while it is open.
	const Quality chosen = Quality::Current();
	Open();
	EXPECT_EQ(Quality::Current().shadowDistance, 15);
	app->SetScr(Scr::Settings);
	game.Frames(2);
	// The label shows the setting before the click; the click moves on to one with 30 frames.
	game.Click("Grafica: FLUIDA (60 FPS)");
	EXPECT_EQ(Quality::Current().targetFrameRate, 30);
	// Leaving Main must undo both its own shadow distance and what was clicked in its settings.
	Engine::Scenes::LoadNow("Garage_Allodola_Workshop");
	EXPECT_EQ(Quality::Current().shadowDistance, chosen.shadowDistance);
	EXPECT_EQ(Quality::Current().targetFrameRate, chosen.targetFrameRate);
	EXPECT_EQ(Quality::Current().samples, chosen.samples);
}

TEST_F(Shell, DeletesACareerAtTheSecondPress) {
	Open();
	Career()->money = 7;
	app->SetScr(Scr::Settings);
	game.Frames(2);
	game.Click("Nuova partita");
	EXPECT_EQ(Career()->money, 7);
	game.Click("Conferma: CANCELLA TUTTO");
	// 6000 is what a new career starts with. Career() is asked again here because another object
	// is now current, and the app must hold that one too.
	EXPECT_EQ(Career()->money, 6000);
	EXPECT_EQ(app->save, Career());
	EXPECT_EQ(app->scr, Scr::Garage);
	EXPECT_TRUE(app->garage->node().ActiveSelf());
}

TEST_F(Shell, UnsavedCutsAreThrownAwayOnlyByASecondPress) {
	const SavePtr career = EncryptedLocalSaveManager::LoadOrCreate();
	career->AddItem("tool_dremel_kit");
	career->AddItem("attrezzi_frese_sferiche");
	GameApp::OpenDremelFromWorkshop = true;
	Open();
	DremelScreen& screen = app->Screen<DremelScreen>();
	DremelBench& bench = screen.dremel;
	const auto asks = [&](const char* button) {
		SCOPED_TRACE(button);
		game.PadMenu(button);
		game.Frames(2);
		EXPECT_TRUE(game.Sees("Lavorazione non salvata"));
		EXPECT_TRUE(bench.item);
		// The warning lapses within seven seconds, so a later press counts as a first one and asks
		// again.
		game.Seconds(7);
		EXPECT_FALSE(game.Sees("Lavorazione non salvata"));
	};
	bench.Grind(0, bench.Exhaust().roof, 5);
	ASSERT_EQ(bench.cuts, 1);
	asks("< Indietro");
	screen.burrMm = {6, bench.Exhaust().origTop};
	// With contactLock on, the burr at the port's roof goes on cutting from frame to frame without
	// a call to Grind.
	screen.contactLock = true;
	ASSERT_TRUE(game.Wait([&] { return bench.cuts > 1; }));
	asks("< Indietro");
	const int cuts = bench.cuts; // the burr is off the wall

	// The bench's own way to the shop leads back to it.
	game.PadMenu("Acquista in Negozio: Dima di Riscontro");
	EXPECT_EQ(app->scr, Scr::Shop);
	game.PadMenu("< Indietro");
	EXPECT_EQ(app->scr, Scr::Dremel);
	// The way to the shop and back does not ask and does not lose the cuts.
	EXPECT_EQ(bench.cuts, cuts);
	game.Pad("buttonEast");
	EXPECT_FALSE(bench.item);
	EXPECT_TRUE(game.Wait([] { return Engine::Scenes::ActiveName() == "Garage_Allodola_Workshop"; }));
}

TEST_F(Shell, ThePadMovesTheBurrAndTheStickObeysItsFirstFinger) {
	EncryptedLocalSaveManager::LoadOrCreate()->AddItem("tool_dremel_kit");
	GameApp::OpenDremelFromWorkshop = true;
	Open();
	DremelScreen& bench = app->Screen<DremelScreen>();
	const auto pixel = [&](Engine::Rect at, Engine::Vec2 from) {
		const Engine::Vec2 unit = at.Centre() + from;
		// Touch pixels count y from the opposite end, so it is turned over by app->vh before the
		// scale is applied.
		return Engine::Vec2(unit.x, app->vh - unit.y) * app->scale;
	};
	// Gives the burr's way in x over the time, in millimetres; to the left is negative.
	const auto moves = [&](double seconds) {
		const float before = bench.burrMm.x;
		game.Seconds(seconds);
		return bench.burrMm.x - before;
	};
	bench.speedMode = 2;
	game.Touch(1, pixel(bench.JoyRect(), {85, 0}));
	// In speed mode 2 a push of 85 to the side moves the burr 6 mm a second.
	EXPECT_NEAR(moves(1), 6, 0.1f);
	// Were this finger obeyed, the burr would run back to the left instead of going on by 6 mm.
	game.Touch(2, pixel(bench.JoyRect(), {-85, 0})); // a second one steals nothing
	EXPECT_NEAR(moves(1), 6, 0.1f);
	game.Lift(2);
	game.Touch(1, pixel(bench.JoyRect(), {42.5f, 0}));
	// Half the push gives 1.25 and not 3: speed grows faster than the way of the stick, so small
	// pushes allow fine work.
	EXPECT_NEAR(moves(1), 1.25f, 0.05f);
	game.Touch(1, pixel(bench.JoyRect(), {6, 0}));
	// A push of 6 out of 85 lies in the dead zone and moves nothing.
	EXPECT_EQ(moves(1), 0);
	game.Lift(1);

	for (int port = 1; port <= 4; ++port) {
		game.Pad("rightShoulder");
		// The views go 1, 2, 3 and then, as 4 % 4, back to 0.
		EXPECT_EQ(bench.dremel.view, port % 4);
	}
	game.Stick("leftStick", {-1, 0});
	game.Seconds(9);
	// At 6 mm a second nine seconds would make 54 mm; the burr stops at its limit of -32.
	EXPECT_EQ(bench.burrMm.x, -32);
}
