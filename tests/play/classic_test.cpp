// Through the classic garage with a pad alone; only the test strip's display wants a pointer.

#include <gtest/gtest.h>

#include "advisor/notice_log.h"
#include "classic/dyno/dyno_screen.h"
#include "classic/garage/garage_3d_workspace.h"
#include "classic/track/track_screen.h"
#include "engine/core/scenes.h"
#include "support/driver.h"

using namespace Torvella;
namespace MaestroAdviceCenter = AllodolaSim::MaestroAdviceCenter;

namespace {

class ClassicPlay : public testing::Test {
protected:
	ClassicPlay() {
		// The scene gets a few frames to start before its GameApp is looked up.
		game.Frames(3);
		app = Engine::Scenes::First<GameApp>();
	}
	// Checks by a text that the screen shows, since a button may be pressed without its screen
	// opening.
	void Open(std::string_view button, std::string_view shows) {
		game.PadMenu(button);
		game.Frames(2);
		EXPECT_TRUE(game.Sees(shows)) << button;
	}
	// Any button may be given, because not every screen is left with buttonEast: on the dyno that
	// one shifts down.
	void Leave(std::string_view button = "buttonEast") {
		game.Pad(button);
		game.Frames(2);
		EXPECT_EQ(app->scr, GameApp::Scr::Garage);
	}

	Tests::Driver game{"Main", {.pictures = false}};
	// Declared after the driver, so the handle is destroyed before the game it points into.
	Engine::Handle<GameApp> app;
};

} // namespace

TEST_F(ClassicPlay, APadReachesEveryScreen) {
	app->save->money = 5000;
	Open("Negozio", "CATALOGO");
	// Bought first so that the inventory has a part to mount in the next step.
	game.PadMenu("Guarnizioni");
	game.PadMenu("ACQUISTA");
	EXPECT_TRUE(MaestroAdviceCenter::Latest().starts_with("Acquistato: "));
	EXPECT_LT(app->save->money, 5000);
	Leave();

	Open("Montaggio pezzi", "INVENTARIO");
	const size_t mounted = app->ov->installedItemUids.size();
	game.PadMenu("Monta");
	EXPECT_TRUE(MaestroAdviceCenter::Latest().starts_with("Montato: "));
	// Not strictly more: a part may take the place of one already mounted, which leaves the count
	// as it was.
	EXPECT_GE(app->ov->installedItemUids.size(), mounted);
	Leave();

	Open("Meccanico", "Servizi");
	game.PadMenu("Barenatura carter");
	EXPECT_TRUE(game.Sees("in corso, "));
	Leave();

	Open("Misura squish", "Banda ottimale");
	Leave();
	Open("Dremel", "< Indietro");
	Leave();
	Open("Impostazioni", "Nuova partita");
	Leave();

	Open("Smonta / Monta", "OFFICINA  -  ");
	EXPECT_TRUE(game.Sees("FINE"));
	Leave();

	Open("Pista di test", "Nessun record");
	Leave();
}

TEST_F(ClassicPlay, ADragInTheMiddleTurnsTheCamera) {
	const auto direction = [&] { return app->cam->node().ForwardAxis(); };
	const Engine::Vec3 before = direction();
	// The same 100 pixels as the next drag, but begun over the panel, so the camera must keep
	// exactly the direction it had.
	game.Drag({256, 400}, {356, 400}); // over the panel at the left
	EXPECT_EQ(direction(), before);
	game.Drag({640, 400}, {740, 400});
	EXPECT_GT(Engine::Angle(direction(), before), 10);
	// Two drags of 780 pixels each are meant to reach the lower limit whatever the tilt was. There
	// the view points 70 degrees down, so y is about -0.94.
	game.Drag({640, 790}, {640, 10}, 1);
	game.Drag({640, 790}, {640, 10}, 1);
	EXPECT_NEAR(direction().y, -std::sin(70 * Engine::DegToRad), 0.01f);
}

TEST_F(ClassicPlay, TheDynoIsDrivenWithThePad) {
	game.PadMenu("Banco prova a rulli");
	DynoScreen& dyno = app->Screen<DynoScreen>();
	ASSERT_TRUE(game.WaitFor("AVVIA MOTORE"));
	game.Pad("select");
	ASSERT_TRUE(dyno.rig->engineOn) << dyno.rig->message;
	const auto clutch = [&](bool pulled) { game.PadButton("leftShoulder", pulled); };
	game.Trigger("rightTrigger", 1);
	for (int gear = 1; gear <= 3; ++gear) {
		clutch(true);
		game.Seconds(0.3);
		game.Pad("rightShoulder");
		// Runs again at each step of the wait. Below 4000 rpm it pulls the clutch so that the
		// engine can recover, above that it lets go, and it ends once the clutch is released and
		// no longer slips.
		const auto pullsAway = [&] { // he lets it slip, by ear
			clutch(dyno.rig->rpm < 4000);
			return !dyno.rig->clutchSlipping && dyno.rig->clutchPulled == 0;
		};
		ASSERT_TRUE(game.Wait(pullsAway, 20)) << gear << dyno.rig->message;
		// The first two gears get two seconds each; the third gets eight, for the pull whose peak
		// is checked below.
		game.Seconds(gear < 3 ? 2 : 8);
	}
	EXPECT_TRUE(dyno.rig->engineOn) << dyno.rig->message;
	EXPECT_GT(dyno.rig->peakWheelCv, 0.6f * app->B()->nominalCV);
	EXPECT_TRUE(game.Sees("Max ruota: "));

	// Changed with the engine still running: the new jet must take effect without stopping the
	// engine or costing the roller more than half its speed.
	game.Click("Regolazioni");
	const float speed = dyno.rig->wheelOmega;
	game.Drag({696, 611}, {756, 611}); // the jet's slider
	EXPECT_GT(app->ov->jetRatio, 1.05f);
	EXPECT_TRUE(dyno.rig->engineOn);
	EXPECT_GT(dyno.rig->wheelOmega, speed / 2);
	EXPECT_TRUE(game.Sees("Mappa aggiornata: rifai la tirata"));

	game.Pad("buttonEast"); // shifts down
	EXPECT_EQ(app->scr, GameApp::Scr::Dyno);
	Leave("start");
	// The screen outlives the visit, so the reference still holds, but leaving must have let go of
	// the rig.
	EXPECT_FALSE(dyno.rig);
}

TEST_F(ClassicPlay, ADragRunSetsTheRecordThatTheGhostRides) {
	const auto run = [&] {
		game.PadMenu("Pista di test");
		game.PadMenu("VIA");
		auto& track = app->Screen<TrackScreen>().track;
		// First gear goes in with the clutch held, and the clutch stays held until the fourth
		// light. Let go earlier, the scooter would creep off and make a false start.
		game.PadButton("leftShoulder", true);
		game.Seconds(0.2);
		game.Pad("rightShoulder");
		game.Seconds(0.3);
		game.Click("SEMAFORO");
		EXPECT_TRUE(game.Wait([&] { return track->lights == 4; }));
		EXPECT_FALSE(track->falseStart);
		game.Trigger("rightTrigger", 1);
		game.PadButton("leftShoulder", false);
		// Called at each step until the finish. It shifts up above 95% of the peak's revs, so with
		// a peak at 8000 it would shift past 7600, and never beyond fourth gear.
		const auto shift = [&] {
			if (track->dyn->rpm > 0.95f * track->dyn->build->peakRpm && track->dyn->gear < 4) game.Pad("rightShoulder");
			return track->state == RunState::Finished;
		};
		EXPECT_TRUE(game.Wait(shift, 100));
		game.Trigger("rightTrigger", 0);
	};
	run();
	EXPECT_TRUE(game.Sees("NUOVO RECORD!"));
	ASSERT_EQ(app->save->records.size(), 1u);
	// A record with its time alone would not do: the ghost needs the samples of the whole run to
	// ride by.
	EXPECT_GT(app->save->records[0]->ghost.size(), 50u);
	game.Click("Esci");
	game.Frames(2);
	EXPECT_EQ(app->scr, GameApp::Scr::Garage);
	EXPECT_TRUE(app->garage->node().Active());
	// Opened again from the garage, so the ghost must come from the record just kept and not from
	// the run still on screen.
	game.PadMenu("Pista di test");
	EXPECT_TRUE(game.Sees("(ghost attivo)"));
}
