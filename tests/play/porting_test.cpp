// From the workshop's shop to the porting bench and back, by pressing what a player presses.

#include <gtest/gtest.h>

#include "advisor/notice_log.h"
#include "classic/porting/dremel_screen.h"
#include "engine/core/scenes.h"
#include "support/driver.h"
#include "workshop_rules/session/dyno_run.h"
#include "workshop_rules/session/workshop_session.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Engine::Vec2;

namespace {

class PortingPlay : public testing::Test {
protected:
	PortingPlay() { game.Seconds(1); }

	float DynoCv() {
		game.Click("BANCO PROVA");
		game.Seconds(1);
		game.Click("LANCIO");
		EXPECT_TRUE(game.WaitFor("Lancio completato", 120));
		const float cv = WorkshopSession::Current()->dyno->peakCv;
		game.Click("BANCO PROVA");
		game.Seconds(1);
		return cv;
	}
	void Buy(const char* partId) {
		game.Scroll("Lista", -20); // they are at its end
		game.Seconds(1);
		game.Click(partId);
		game.Click("Compra");
		game.Click("◄  Elenco");
		game.Seconds(0.5);
	}
	void OpenBench() {
		game.Click("DREMEL");
		ASSERT_TRUE(game.WaitFor("MISURE AL CALIBRO - SCARICO"));
		game.Seconds(1); // until the curtain is gone
		app = Engine::Scenes::First<GameApp>();
	}
	DremelScreen& Bench() { return app->Screen<DremelScreen>(); }
	const PortState& Exhaust() { return Bench().dremel.Exhaust(); }

	/// A point of the canvas, as the player's hand finds it.
	Vec2 Pixel(Engine::Rect at, Vec2 from = Vec2(0)) {
		const Vec2 unit = at.Centre() + from;
		return {unit.x * app->scale, (app->vh - unit.y) * app->scale};
	}

	Tests::Driver game{"Garage_Allodola_Workshop", {.width = 1920, .height = 1080, .pictures = false}};
	Engine::Handle<GameApp> app;
};

} // namespace

TEST_F(PortingPlay, GrindsPortsForMorePower) {
	const float before = DynoCv();
	game.Click("NEGOZIO");
	game.Seconds(1);
	game.Click("Attrezzi & Dremel");
	game.Seconds(0.5);
	for (const char* tool : {"tool_dremel_kit", "attrezzi_frese_sferiche", "attrezzi_dima_riscontro"}) Buy(tool);
	ASSERT_NO_FATAL_FAILURE(OpenBench());
	game.SetFrameRate(30);
	const float factoryRoof = Exhaust().roof, factoryChord = Exhaust().chord;

	// With the jig: the mouse holds the button, then one finger steers and another presses.
	game.MouseTo(Pixel(Bench().GrindRect()));
	game.MouseButton(true);
	game.Seconds(5);
	game.MouseButton(false);
	const float mouseRoof = Exhaust().roof;
	EXPECT_LT(mouseRoof, factoryRoof);

	const Vec2 start = Bench().burrMm;
	game.Touch(1, Pixel(Bench().JoyRect(), {0, -50})); // up
	game.Touch(2, Pixel(Bench().GrindRect()));
	game.Seconds(2);
	game.Lift(1);
	game.Seconds(6);
	game.Lift(2);
	EXPECT_LT(Bench().burrMm.y, start.y);
	EXPECT_EQ(Bench().burrMm.x, start.x);
	EXPECT_LT(Exhaust().roof, mouseRoof);

	// By hand and pad, out to the right until the port is too wide.
	game.PadMenu("Dima assistita");
	EXPECT_FALSE(Bench().dremel.assisted);
	game.Trigger("rightTrigger", 0.8f);
	const auto steer = [&](Vec2 to) { game.Stick("leftStick", Vec2(1, -1) * (to - Bench().burrMm) * 0.4f); };
	for (int step = 0; step < 900 && !Bench().dremel.holed; ++step) steer({Exhaust().edgeHi, 44});
	game.Stick("leftStick", {0, 0});
	game.Trigger("rightTrigger", 0);
	EXPECT_FALSE(Bench().dremel.ruined);
	ASSERT_TRUE(Bench().dremel.holed);
	EXPECT_GT(Exhaust().chord, factoryChord + 3);
	EXPECT_TRUE(game.Sees("TIG: «Saldatura TIG & Spianatura», in fondo"));
	game.PadMenu("< Indietro");
	EXPECT_TRUE(Bench().dremel.item) << "the work can still be saved";

	const int money = app->save->money;
	Bench().contactLock = true; // as whoever has only a mouse works
	game.PadMenu("Saldatura TIG & Spianatura (81 €)");
	EXPECT_EQ(app->save->money, money - 81);
	EXPECT_FALSE(Bench().dremel.holed);
	game.Seconds(2);
	EXPECT_FALSE(Bench().dremel.ruined) << "the burr was left on the new metal";
	const float roof = Exhaust().roof, chord = Exhaust().chord;
	game.Tap("IconaConsiglioMaestro");
	game.Pad("dpad/up"); // back onto it, to close the notices
	game.Pad("buttonSouth");
	EXPECT_FALSE(MaestroAdviceCenter::PanelOpen());
	game.PadMenu("Termina e salva");
	EXPECT_TRUE(MaestroAdviceCenter::Latest().starts_with("Lavorazione salvata: resa "))
		<< MaestroAdviceCenter::Latest();

	game.PadMenu("< Indietro");
	ASSERT_TRUE(game.WaitFor("BANCO PROVA"));
	game.Seconds(3);
	EXPECT_GT(DynoCv(), before + 0.1f);

	ASSERT_NO_FATAL_FAILURE(OpenBench());
	EXPECT_FLOAT_EQ(Exhaust().roof, roof);
	EXPECT_FLOAT_EQ(Exhaust().chord, chord);
	EXPECT_FLOAT_EQ(Exhaust().origTop, factoryRoof);

	EXPECT_TRUE(Bench().dremel.assisted);
	Bench().dremel.item->assistedJig = false; // as if all had been cut by hand
	game.PadMenu("< Indietro");
	ASSERT_TRUE(game.WaitFor("BANCO PROVA"));
	game.Seconds(3);
	ASSERT_NO_FATAL_FAILURE(OpenBench());
	EXPECT_FALSE(Bench().dremel.assisted) << "the next cut would cost the certificate";
	app->save->AddItem("cil_polini75ghisa");
	game.PadMenu("Termina e salva");
	game.PadMenu("lavorazione 0%");
	EXPECT_TRUE(Bench().dremel.assisted) << "who counts on the jig would score the wall";
}
