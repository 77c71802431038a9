/*
 * Loads the workshop scene, works it by clicks and keys, and reads both the screen and the session
 * behind it. Enter loads the scene and fetches its screen and session, so whatever the hub would
 * leave behind is set before Enter is called. Later changes go straight into the session's state,
 * and Changed or Rebuild carries them to the scene. The tests cover the drawers, the way in and
 * out, the refusal of races, saving, and what the scooter shows.
 */
#include "workshop_scene/workshop_screen.h"

#include <gtest/gtest.h>

#include "advisor/notice_log.h"
#include "data/career/workshop_file.h"
#include "data/online/cloud_session.h"
#include "engine/core/scenes.h"
#include "engine/render/effects.h"
#include "simulation/engine/build_factory.h"
#include "support/driver.h"
#include "ui_input/transitions/scene_transition.h"
#include "visuals/scooter/vehicle_visual.h"
#include "workshop_rules/session/dyno_run.h"
#include "workshop_scene/bench/engine_bench.h"
#include "workshop_scene/bench/pad_bench.h"
#include "workshop_scene/workshop_bootstrap.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Engine::Node;
using Engine::Scenes::First;

namespace {

constexpr std::string_view Workshop = WorkshopSaveSystem::WorkshopScene;

class WorkshopScreen : public testing::Test {
protected:
	// May be called again within a test. The scene is then loaded anew, and the screen and session
	// kept from before must be replaced.
	void Enter() {
		Engine::Scenes::LoadNow(Workshop);
		game.Frames(3);
		screen = First<WorkshopUIManager>();
		session = WorkshopSession::Current();
	}
	bool Shown(std::string_view name) const { return Node::FindActive(name); }

	Tests::Driver game{"", {.pictures = false}};
	Engine::Handle<WorkshopUIManager> screen;
	SessionPtr session;
};

} // namespace

TEST_F(WorkshopScreen, OpensAndClosesItsDrawers) {
	Enter();
	EXPECT_TRUE(screen->BenchVisible());
	EXPECT_FALSE(game.Sees("LANCIO"));

	game.Click("BANCO PROVA");
	EXPECT_FALSE(screen->BenchVisible());
	EXPECT_EQ(screen->rig->StationName(), "Banco prova");
	EXPECT_TRUE(game.WaitFor("LANCIO"));
	// The same button closes what it opened. The half second below lets the drawer leave the
	// screen before the text is looked for.
	game.Click("BANCO PROVA");
	EXPECT_TRUE(screen->BenchVisible());
	game.Seconds(0.5);
	EXPECT_FALSE(game.Sees("LANCIO"));

	game.Click("GARE");
	EXPECT_FALSE(screen->BenchVisible());
	game.Key("escape");
	EXPECT_TRUE(screen->BenchVisible());
	// Escape closed the menu only and did not leave the workshop.
	EXPECT_EQ(Engine::Scenes::ActiveName(), Workshop);
	game.Click("GARE");
	game.Click("MOTORE");
	EXPECT_TRUE(screen->BenchVisible());
	game.Click("CANDELA");
	game.Click("GARE");
	// The race menu had covered this tab, so the second click brings it back and does not close it
	// as a second click in a row would.
	game.Click("CANDELA"); // to see it again
	EXPECT_EQ(screen->ActiveTab(), WorkshopTab::SparkPlug);
	screen->ShowTab(WorkshopTab::Bench);

	// The first press hides the menus and the second brings them back.
	for (const bool shown : {false, true}) {
		game.Key("tab");
		EXPECT_EQ(screen->MenusShown(), shown);
	}
}

TEST_F(WorkshopScreen, EscapeLeadsFromTheFrameBackToAWorkingBench) {
	Enter();
	// Bench and frame exclude each other: while the frame is worked on, the bench's things are
	// hidden, its controls are off and the menus are away.
	const auto expectBench = [&](bool works) {
		game.Frames(2);
		EXPECT_EQ(screen->TelaioActive(), !works);
		for (const char* inTheWay : {"AreaTelecamera", "Carrello_pezzi_motore", "Centralina_banco", "G_ponte_zoccolo"})
			EXPECT_EQ(Shown(inTheWay), works) << inTheWay;
		EXPECT_EQ(screen->node().Get<WorkshopBenchController>()->Enabled(), works);
		EXPECT_EQ(EngineBenchDirect::Instance()->Active(), works);
		EXPECT_EQ(screen->MenusShown(), works);
	};
	game.Click("TELAIO");
	expectBench(false);
	game.Key("escape");
	expectBench(true);
	EXPECT_EQ(Engine::Scenes::ActiveName(), Workshop);

	WorkshopSaveSystem::Sim()->pendingStation = "STATION_ponte_alzamoto"; // from the hub
	Enter();
	expectBench(false);
	game.Seconds(0.5);
	game.Click("LinguettaMenu");
	game.Seconds(0.5);
	const auto on = [](const char* name) { return Node::FindActive(name)->Get<Engine::UiTransform>()->OnScreen(); };
	// Screen y grows downwards, so the icon must end before the menu begins.
	EXPECT_LE(on("IconaConsiglioMaestro").Max().y, on("MenuPrincipale").y);
	game.Click("GARE"); // nothing of the scooter lies over its menu
	EXPECT_FALSE(screen->TelaioActive());
	EXPECT_TRUE(screen->RaceMenuOpen());
	game.Click("TELAIO");
	EXPECT_FALSE(screen->RaceMenuOpen());
}

TEST_F(WorkshopScreen, OpensWhereTheHubSendsThePlayer) {
	const auto sim = WorkshopSaveSystem::Sim();
	sim->pendingTab = WorkshopTab::Departments;
	sim->pendingStation = "FUOCO_banco_dima";
	sim->lastRaceResult = "Drag 200 m: vinta";
	Enter();
	EXPECT_EQ(screen->ActiveTab(), WorkshopTab::Departments);
	EXPECT_EQ(screen->rig->StationName(), "Banco dima");
	// The hub's wishes hold for one visit. If they stayed, the next visit would open in the same
	// place again.
	EXPECT_EQ(sim->pendingTab, WorkshopTab::None);
	EXPECT_EQ(sim->pendingStation, "");
	EXPECT_EQ(MaestroAdviceCenter::Latest(), "Rientro in officina – Drag 200 m: vinta");
	// DrawerEnd is not a drawer, and a value that names none falls back to the bench.
	sim->pendingTab = WorkshopTab::DrawerEnd; // from a damaged file
	Enter();
	EXPECT_EQ(screen->ActiveTab(), WorkshopTab::Bench);
}

TEST_F(WorkshopScreen, LetsNoBrokenScooterRace) {
	Enter();
	// Picks the 200 m race from the menu and returns the id left for the hub, or an empty text if
	// the race was refused. The id is cleared first so that an earlier choice cannot pass for this
	// one.
	const auto race = [&] {
		WorkshopSaveSystem::Sim()->pendingRaceId.clear();
		game.Click("GARE");
		game.Click("Drag200");
		game.Click("Chiudi");
		return WorkshopSaveSystem::Sim()->pendingRaceId;
	};
	session->state->chassis->bent = true;
	EXPECT_EQ(race(), "");
	EXPECT_EQ(MaestroAdviceCenter::Latest(), "Telaio piegato: raddrizzalo sul Banco Dima prima di andare in strada");
	EXPECT_TRUE(game.Sees("Telaio piegato")) << "also without opening the log";
	session->state->chassis->bent = false;

	session->state->fuelOilPct = 0.5f; // a risk: the first choice only warns
	EXPECT_EQ(race(), "");
	EXPECT_TRUE(MaestroAdviceCenter::Latest().ends_with("(scegli di nuovo la gara per partire comunque)"));
	EXPECT_TRUE(game.Sees("scegli di nuovo la gara"));

	// Kept so that the very same record can be put back after the check.
	const InstalledPtr plug = session->state->assembly->Get("candela");
	session->state->assembly->Remove("candela");
	EXPECT_EQ(race(), "");
	EXPECT_TRUE(game.Sees("La Allodolina non è completa: finisci il montaggio (Fasi 3 e 4)"));
	session->state->assembly->installed.push_back(plug);

	session->vehicle->SetFailure(EngineFailure::Seizure);
	// Takes the engine away by emptying its uid and keeps the old value to restore it below.
	const std::string engine = std::exchange(session->vehicle->engineItemUid, ""); // the broken one is on the rack
	session->Rebuild();
	EXPECT_EQ(race(), "");
	EXPECT_TRUE(game.Sees("La Allodolina è senza motore"));
	session->vehicle->engineItemUid = engine;

	// A bent frame stops only a player who can pay for the jig. One coin short of the price he may
	// race, or he could never earn the money.
	session->state->chassis->bent = true;
	session->save->money = 299; // the jig costs 300
	EXPECT_EQ(race(), "race_drag200");
}

TEST_F(WorkshopScreen, SavesWhenItIsLeftAndHearsNothingAfterwards) {
	Enter();
	session->state->chassis->damperClicks = 3;
	Engine::Scenes::Register("Altrove", [] {});
	Engine::Scenes::LoadNow("Altrove");
	// Forces the next lookup to read what was saved and not the copy in memory.
	WorkshopSaveSystem::ResetCache();
	EXPECT_EQ(WorkshopSaveSystem::FindState(session->vehicle->uid)->chassis->damperClicks, 3);

	const int notices = MaestroAdviceCenter::Count();
	// The test still holds the session, but the screen that listened to it is gone. A listener
	// left behind would show here as a new notice.
	session->Message("Nessuno ascolta");
	session->Sfx("clink");
	session->Changed();
	EXPECT_EQ(MaestroAdviceCenter::Count(), notices);
}

TEST_F(WorkshopScreen, TurnsWheelAndRollerWhileTheDynoRuns) {
	Enter();
	const auto* room = WorkshopSceneBootstrap::Instance.Get();
	ASSERT_TRUE(room->Allodola());
	const Node& wheel = *room->Allodola()->rearWheels.front();
	const Node& roller = *Node::FindActive("Rullo_banco_prova");
	const auto wheelBefore = wheel.Rotation(), rollerBefore = roller.Rotation();
	game.Seconds(0.2);
	// The wheel must stand still before the start, or the turning measured below would prove
	// nothing.
	EXPECT_LT(Engine::Angle(wheelBefore, wheel.Rotation()), 0.1f);
	ASSERT_TRUE(session->dyno->Start());
	game.Frames(2);
	EXPECT_GT(Engine::Angle(wheelBefore, wheel.Rotation()), 1);
	EXPECT_GT(Engine::Angle(rollerBefore, roller.Rotation()), 1);
}

TEST_F(WorkshopScreen, ShowsANewExhaustOnTheScooterAtOnce) {
	Enter();
	game.Frames(2);
	AllodolaBuildFactory::InstallPart(*session->save, *session->vehicle, "scarico_egig_egig_unico");
	session->Changed();
	Node& scooter = *WorkshopSceneBootstrap::Instance->AllodolaRoot();
	// No frame passes after Changed, so the new exhaust has to be there when that call returns.
	EXPECT_TRUE(scooter.Find("Scarico_6_Espansione Racing High-End"));
}

TEST_F(WorkshopScreen, WhatIsTakenOffLeavesTheScooter) {
	Enter();
	// The tuned seat is needed for the seat's row in the table below, which looks for
	// Sella_Elaborata.
	for (const char* tuned : {"sella_vari_sella_corta_monoposto", "sospensione_ohlins_ammortizzatore_ohlins_adattato"})
		AllodolaBuildFactory::InstallPart(*session->save, *session->vehicle, tuned);
	session->Changed();
	game.Frames(2);
	const auto shown = [](const char* part) {
		const Node* node = WorkshopSceneBootstrap::Instance->AllodolaRoot()->Find(part);
		// A part that is missing and one that is switched off both count as gone.
		return node && node->Active();
	};
	static constexpr struct {
		const char *node, *part;
	} Parts[] = {{"ruota_ant", "ALD_ruota_ant_pneumatico"},
				 {"motore_punto1", "ALD_pedale_avviamento"},
				 {"sella", "Sella_Elaborata"},
				 {"faro_ant", "ALD_faro_vetro"},
				 {"filtro_aria", "ALD_filtro_aria"},
				 {"forcella", "ALD_parafango_ant"},
				 {"listelli_pedana", "Listello_alluminio_3"}};
	EXPECT_TRUE(shown("Avantreno_Biscotto")) << "the stock link, though there is none of a disc brake's kit";
	AssemblyProgress& assembly = *session->state->assembly;
	for (const auto& [node, part] : Parts) {
		EXPECT_TRUE(shown(part)) << part;
		const InstalledPtr mounted = assembly.Get(node);
		assembly.Remove(node);
		session->Changed();
		EXPECT_FALSE(shown(part)) << part;
		// The scooter is built anew here, and the new one must also leave out what has been taken
		// off.
		WorkshopSceneBootstrap::Instance->RespawnAllodola();
		EXPECT_FALSE(shown(part)) << part << " after a visit to the lift";
		// Each row puts its part back, so the next one starts from a whole scooter.
		assembly.installed.push_back(mounted);
		session->Changed();
		EXPECT_TRUE(shown(part)) << part;
	}
}

TEST_F(WorkshopScreen, LetsNoEngineRunInPieces) {
	Enter();
	game.Seconds(1);
	const auto smoke = [] { return Node::FindActive("FumoScarico")->Get<Engine::ParticleEmitter>()->rate; };
	EXPECT_GT(smoke(), 0);
	// Taking out a plug that was not there would leave the smoke unexplained.
	ASSERT_TRUE(session->state->assembly->IsInstalled("candela"));
	session->state->assembly->Remove("candela");
	session->Changed();
	game.Frames(1);
	EXPECT_EQ(smoke(), 0);
}

// The label needs only a database, so the scene is not loaded. An id the database does not know is
// shown as it stands.
TEST_F(WorkshopScreen, NamesARaceWithPrizeAndFee) {
	AllodolaSimDatabase database;
	const auto race = std::make_shared<RaceEventDef>();
	race->id = "gara";
	race->name = "Lungomare";
	database.races = {race};
	const auto label = [&](std::string_view id) { return WorkshopUIBuilder::RaceLabel(database, id); };
	EXPECT_EQ(label("race_drag800"), "race_drag800");
	// Torn nowhere but before a dot.
	EXPECT_EQ(label("gara"), "Lungomare  ·\u00A0\u00A0senza\u00A0montepremi");
	// Of the two prizes only the first, 300, appears in the label.
	race->prizes = {300, 100};
	race->entryFee = 50;
	EXPECT_EQ(label("gara"),
			  "Lungomare  ·\u00A0\u00A01°\u00A0premio\u00A0300\u00A0€  ·\u00A0\u00A0iscrizione\u00A050\u00A0€");
	Cloud::CloudSession::SetRefreshToken("signed in");
	EXPECT_EQ(label("gara"), "Lungomare") << "a win is paid in coins, and there is no fee";
}
