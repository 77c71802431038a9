// A whole career, from the first start on an empty data folder, by pressing what a player presses.

#include <gmock/gmock.h>

#include "advisor/notice_log.h"
#include "classic/porting/dremel_screen.h"
#include "data/career/workshop_file.h"
#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "racing/race/race_results.h"
#include "support/rider.h"
#include "support/tuner.h"
#include "ui_input/transitions/scene_transition.h"
#include "workshop_rules/master/homologation.h"
#include "workshop_rules/session/workshop_session.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Engine::Vec2;
using testing::HasSubstr, testing::StartsWith;
using Tests::Hand, Tests::Rider;

namespace {

constexpr std::string_view Hub = SceneTransitionManager::HubScene, Workshop = WorkshopSaveSystem::WorkshopScene,
						   Road = WorkshopSaveSystem::RaceScene;

class CareerPlay : public testing::Test {
protected:
	CareerPlay() { game.SetFrameRate(30); }
	static const WorkshopSession& Session() { return *WorkshopSession::Current(); }

	void Press(std::string_view what) {
		game.Click(what);
		game.Seconds(0.5);
	}
	/// To its end, and home to the workshop; his place, from 1.
	int Race(std::string_view button) {
		game.Click(button);
		if (!game.Arrives(Road)) throw std::runtime_error("no race: " + MaestroAdviceCenter::Latest());
		if (Rider::Race().SetupOpen()) game.Click("PARTI SUBITO");
		Rider rider(game);
		EXPECT_TRUE(rider.RideToTheEnd(1200));
		const AllodolaRoadController& player = *Rider::Race().Player();
		EXPECT_TRUE(player.finished) << button;
		const int place = RaceResults::Position(player, Rider::Race().riders);
		game.Seconds(1); // until the results take a press
		Press("OfficinaRisultati");
		if (!game.Arrives(Workshop)) throw std::runtime_error("no way home from the race");
		return place;
	}

	void BuyTool(const char* partId) {
		tuner.Open("NEGOZIO");
		Press("◄  Elenco");
		Press("Attrezzi & Dremel");
		game.Scroll("Lista", -20); // they are at its end
		game.Seconds(1);
		game.Click(partId);
		game.Click("Compra");
	}
	/// Raises the exhaust's roof to where the master wants it, without the jig.
	void PortByHand() {
		game.Click("DREMEL");
		ASSERT_TRUE(game.WaitFor("MISURE AL CALIBRO - SCARICO"));
		game.Seconds(1); // until the curtain is gone
		const DremelScreen& bench = Engine::Scenes::First<GameApp>()->Screen<DremelScreen>();
		const DremelBench& work = bench.dremel;
		const float raise = work.d->exhaustRaiseTargetMinMm;
		game.SetFrameRate(10);
		game.Trigger("rightTrigger", 0.6f);
		for (int frame = 0; work.Exhaust().Raised() < raise; ++frame) {
			ASSERT_LT(frame, 3000);
			const float aside = 5 * std::sin(float(frame) / 10), roof = work.Exhaust().origTop - raise; // mm
			const Vec2 way = Vec2(aside, roof + work.burrDiaMm / 2) - bench.burrMm;
			game.Stick("leftStick", Vec2(0.4f, -0.4f) * way);
		}
		game.Trigger("rightTrigger", 0);
		game.Stick("leftStick", Vec2(0));
		game.SetFrameRate(30);
		game.PadMenu("Termina e salva");
		EXPECT_THAT(MaestroAdviceCenter::Latest(), StartsWith("Lavorazione salvata: resa "));
		game.PadMenu("< Indietro");
		ASSERT_TRUE(game.Arrives(Workshop));
	}

	Tests::Driver game{Hub, {.pictures = false}};
	Tests::Tuner tuner{game};
};

} // namespace

TEST_F(CareerPlay, GoesFromTheFirstStartToTheSecondScooter) {
	Press("ENTRA IN OFFICINA");
	Press("Inizia");
	Press("GARE SU STRADA");
	EXPECT_EQ(Race("Drag 400 m"), 2);

	// More power, some of it by hand.
	tuner.ConfirmProject(15);
	tuner.FinishReplacement();
	EXPECT_TRUE(game.Sees("Allodolina completa"));
	EXPECT_EQ(tuner.Pull(), RunPhase::Done);
	const float untouchedCv = Session().dyno->peakCv;
	BuyTool("tool_dremel_kit");
	ASSERT_NO_FATAL_FAILURE(PortByHand());

	const auto mayRace = [] { return Homologation::BlockReason(*Session().save, Session().vehicle.get()).empty(); };
	EXPECT_FALSE(mayRace()); // before the work has been on the dyno

	tuner.JetDown(30);
	for (int pulls = 0; tuner.Pull() == RunPhase::Done; ++pulls) ASSERT_LT(pulls, 10);
	EXPECT_EQ(Session().vehicle->Failure(), EngineFailure::Seizure);
	tuner.MendSeizure();
	tuner.Open("REPARTI");
	game.Click("GettoGiusto");
	EXPECT_EQ(tuner.Pull(), RunPhase::Done);
	EXPECT_TRUE(mayRace());
	EXPECT_GT(Session().dyno->peakCv, untouchedCv + 0.1f);

	tuner.Open("REPARTI");
	game.Click("Verniciatura");
	game.Click("Rosso Corsa");
	game.Click("Vernicia");

	Press("GARE");
	EXPECT_EQ(Race("Drag400"), 1);
	Press("GARE");
	Race("Circuito");
	Press("GARE");
	Race("Amalfi");

	// Another scooter for the engine.
	Press("MenuPrincipale");
	ASSERT_TRUE(game.Arrives(Hub));
	Press("GARAGE HUB");
	Press("RASTRELLIERA MOTORI · cambio motore");
	Press("SMONTA MOTORE COMPLETO");
	Press("SMONTA");
	Press("CHIUDI");
	Press("COLLEZIONE PRIVATA · i tuoi mezzi");
	Press("Compra");
	Press("Si");
	Press("PORTA SUL PONTE");
	Press("✕");
	Press("RASTRELLIERA MOTORI · cambio motore");
	Press("MONTA SULLA ALLODOLINA");
	Press("Si");
	Press("CHIUDI");

	/// Money, looks, engines and races, as the collection shows them; and the best times.
	const auto career = [&] {
		Press("COLLEZIONE PRIVATA · i tuoi mezzi");
		game.Seconds(5); // until no notice is left over it
		std::vector<std::string> all = game.Texts();
		Press("✕");
		for (const StatePtr& scooter : WorkshopSaveSystem::Sim()->vehicles)
			for (const auto& record : scooter->raceRecords)
				all.push_back(record->raceId + ": " + std::to_string(record->bestTime));
		return all;
	};
	const std::vector<std::string> before = career();
	EXPECT_THAT(before, testing::Contains(HasSubstr("Rosso Corsa Lucido · gare 4 (vinte 1)")));
	EXPECT_THAT(before, testing::Contains(HasSubstr("Polari 130 ghisa")));
	Press("Menu principale");
	game.Click("Esci");
	EXPECT_TRUE(Engine::Loop::QuitRequested());

	game.Restart(Hub);
	game.Seconds(1);
	Press("GARAGE HUB");
	EXPECT_EQ(career(), before);
}

// The first race, for those who have neither mouse nor keyboard.

class FirstRace : public testing::TestWithParam<Hand> {};

TEST_P(FirstRace, IsRiddenToItsResults) {
	Tests::Driver game(Hub, {.pictures = false});
	if (GetParam() == Hand::Pad) game.Pad("buttonEast"); // now there is one
	const auto press = [&](std::string_view what) {
		game.Seconds(0.5);
		game.Press(what, GetParam());
	};
	for (const char* button : {"ENTRA IN OFFICINA", "Inizia", "GARE SU STRADA", "Drag 400 m"}) press(button);
	ASSERT_TRUE(game.Arrives(Road));
	press("PARTI SUBITO");
	Rider rider(game, GetParam());
	ASSERT_TRUE(rider.RideToTheEnd(60));
	EXPECT_TRUE(game.Sees("2. Tu   RT "));
	game.Seconds(1); // until the results take a press
	press("OfficinaRisultati");
	EXPECT_TRUE(game.Arrives(Workshop));
}

INSTANTIATE_TEST_SUITE_P(, FirstRace, testing::Values(Hand::Pad, Hand::Touch));
