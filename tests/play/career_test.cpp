// A whole career from an empty data folder, by pressing what a player presses.

#include <gmock/gmock.h>

#include "advisor/notice_log.h"
#include "classic/porting/dremel_screen.h"
#include "data/career/workshop_file.h"
#include "engine/core/scenes.h"
#include "racing/race/race_results.h"
#include "support/rider.h"
#include "support/tuner.h"
#include "ui_input/transitions/scene_transition.h"
#include "workshop_rules/session/workshop_session.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Engine::Node;
using Engine::Vec2;
using Tests::Rider;
using testing::StartsWith;

namespace {

class CareerPlay : public testing::Test {
protected:
	static constexpr std::string_view Hub = SceneTransitionManager::HubScene,
									  Workshop = WorkshopSaveSystem::WorkshopScene;
	static SavePtr Career() { return WorkshopSaveSystem::Main(); }
	static const WorkshopSession& Session() { return *WorkshopSession::Current(); }

	void Arrive(std::string_view scene) {
		ASSERT_TRUE(game.Wait([&] { return Engine::Scenes::ActiveName() == scene; }, 5))
			<< scene << "\n" << MaestroAdviceCenter::Latest();
		game.Seconds(1);
	}
	void BeginCareer() {
		game.Click("ENTRA IN OFFICINA");
		game.Seconds(0.5);
		game.Click("Inizia");
		game.Seconds(0.5);
	}
	/// Rides it to the end, and comes home with the prize for this place.
	void Race(std::string_view button, int& place) {
		const int money = Career()->money;
		game.Click(button);
		game.Seconds(0.5);
		if (Engine::Scenes::ActiveName() != WorkshopSaveSystem::RaceScene) game.Click(button);
		ASSERT_NO_FATAL_FAILURE(Arrive(WorkshopSaveSystem::RaceScene));
		const RacePtr race = Rider::Race().race;
		printf("race %s\n", race->name.c_str());
		if (game.Sees("PARTI SUBITO")) game.Click("PARTI SUBITO");
		Rider rider(game);
		rider.reactionS = float(atof(getenv("RS") ? getenv("RS") : "0.25"));
		game.SetFrameRate(atoi(getenv("FR") ? getenv("FR") : "60"));
		ASSERT_TRUE(rider.RideToTheEnd(3000)) << Rider::Race().Player()->dyn->positionM;
		game.SetFrameRate(60);
		{ auto* p = Rider::Race().Player(); printf("at %f m after %f s, crashed %d recoveries %d failure %d recover %d\n", p->dyn->positionM, Rider::Race().elapsed, p->ride.crashed, p->ride.recoveries, int(p->dyn->thermo->failure), p->WillRecover()); }
		place = RaceResults::Position(*Rider::Race().Player(), Rider::Race().riders);
		for (auto& t : game.Texts()) if (t.size() > 30) printf("  %s\n", t.c_str());
		game.Seconds(1);
		game.Click("OfficinaRisultati");
		ASSERT_NO_FATAL_FAILURE(Arrive(Workshop));
		printf("money %d -> %d place %d\n", money, Career()->money, place);
	}

	void Buy(const char* partId) {
		if (!game.Sees("Attrezzi & Dremel")) tuner.Open("NEGOZIO");
		if (game.Sees("◄  Elenco")) game.Click("◄  Elenco");
		game.Click("Attrezzi & Dremel");
		game.Seconds(0.5);
		game.Scroll("Lista", -20); // they are at its end
		game.Seconds(1);
		game.Click(partId);
		game.Click("Compra");
	}
	void PortByHand() {
		game.Click("DREMEL");
		ASSERT_TRUE(game.WaitFor("MISURE AL CALIBRO - SCARICO"));
		game.Seconds(1); // until the curtain is gone
		DremelScreen& bench = Engine::Scenes::First<GameApp>()->Screen<DremelScreen>();
		printf("assisted %d quality %f %f\n", bench.dremel.assisted, bench.dremel.Quality().quality, bench.dremel.item->workFraction);
		game.SetFrameRate(30);
		game.Trigger("rightTrigger", 0.6f);
		const auto& x = bench.dremel.Exhaust();
		double t = 0;
		for (int n = 0; n < 30*600 && x.Raised() < 1.2f && !bench.dremel.holed; ++n, t += 1/30.) {
			const float side = 5 * std::sin(float(t));
			const Vec2 to(side, x.origTop - 1.4f + bench.dremel.burrDiaMm / 2);
			game.Stick("leftStick", Vec2(1, -1) * (to - bench.burrMm) * 0.4f);
		}
		game.Trigger("rightTrigger", 0);
		game.Stick("leftStick", Vec2(0));
		printf("%f s raised %f chord %f (%f..%f)\n", t, x.Raised(), x.chord, x.tgtChordMin, x.tgtChordMax);
		printf("quality %f\n", bench.dremel.Quality().quality);
		game.SetFrameRate(60);
		game.PadMenu("Termina e salva");
		EXPECT_THAT(MaestroAdviceCenter::Latest(), StartsWith("Lavorazione salvata: resa "));
		game.PadMenu("< Indietro");
		ASSERT_TRUE(game.WaitFor("BANCO PROVA"));
		game.Seconds(3);
	}
	void Seize() {
		tuner.Open("REPARTI");
		while (!game.Sees("MAGRA: sul rettilineo scalda e grippa")) game.Click("Getto −1");
		for (int i = 0; i < 10; ++i) game.Click("Getto −1");
		int pulls = 0;
		while (tuner.Pull() == RunPhase::Done) ASSERT_LT(++pulls, 10);
		printf("seized after %d: %s\n", pulls, MaestroAdviceCenter::Latest().c_str());
		EXPECT_EQ(Session().vehicle->Failure(), EngineFailure::Seizure);
		game.Click("IconaConsiglioMaestro");
		game.Click("Guidami alla riparazione");
		tuner.FollowRepairGuide();
		game.Click("RettificaCilindro");
		tuner.BuildUp();
		EXPECT_TRUE(game.Sees("Allodolina completa"));
		tuner.Open("REPARTI");
		game.Click("GettoGiusto");
	}

	void Say(const char* what) {
		printf("== %s: %d €, %s\n", what, Career() ? Career()->money : 0, MaestroAdviceCenter::Latest().c_str());
		if (!getenv("CAREER_KEEP")) return;
		std::filesystem::path to = std::string("/tmp/career_t8/") + what;
		std::filesystem::remove_all(to);
		std::filesystem::create_directories("/tmp/career_t8");
		std::filesystem::copy(game.DataFolder(), to, std::filesystem::copy_options::recursive);
	}

	Tests::Driver game{Hub, {.pictures = false}};
	Tests::Tuner tuner{game};
};

} // namespace

TEST_F(CareerPlay, GoesFromTheStockScooterToTheCoast) {
	const char* from = getenv("CAREER_FROM");
	if (from) {
		game.Restart(Workshop);
		game.Seconds(1);
	}
	const int stage = from ? from[0] - '0' : 0;
	int place = 0;
	if (stage < 1) {
	BeginCareer();
	Say("begun");
	game.Click("GARE SU STRADA");
	game.Seconds(0.5);
	ASSERT_NO_FATAL_FAILURE(Race("Drag 400 m", place));
	EXPECT_EQ(place, 2);
	Say("1lost");
	}
	if (stage < 2) {
	tuner.ConfirmProject(15);
	printf("%s\n", MaestroAdviceCenter::Latest().c_str());
	Say("project");
	tuner.FinishReplacement();
	EXPECT_TRUE(game.Sees("Allodolina completa"));
	tuner.AdaptAndMount("Cilindri", "Polari 130 ghisa");
	Say("adapted");
	tuner.FinishReplacement();
	EXPECT_TRUE(game.Sees("Allodolina completa"));
	EXPECT_EQ(tuner.Pull(), RunPhase::Done);
	printf("%f CV\n", Session().dyno->peakCv);
	tuner.Open("BANCO PROVA");
	Say("2tuned");
	}
	if (stage < 3) {
		Buy("tool_dremel_kit");
		Say("bought");
		PortByHand();
		Say("3ported");
	}
	if (stage < 4) {
		Seize();
		Say("4mended");
	}
	if (stage < 5) {
		printf("CHT before %f\n", Session().state->chtResidualC);
		EXPECT_EQ(tuner.Pull(), RunPhase::Done);
		printf("%f CV\n", Session().dyno->peakCv);
		for (auto& t : game.Texts()) if (t.size() > 30) printf("  %s\n", t.c_str());
		printf("CHT after %f cyl work %f\n", Session().state->chtResidualC, 0.f);
		Say("5certified");
	}
	if (stage < 6) {
		tuner.Open("REPARTI");
		game.Click("Verniciatura");
		game.Click("Rosso Corsa");
		game.Click("Vernicia");
		Say("6painted");
		game.Click("GARE");
		game.Seconds(0.5);
		Race("Drag400", place);
		EXPECT_EQ(place, 1);
		Say("6won");
	}
	if (stage < 7) {
		game.Click("GARE");
		game.Seconds(0.5);
		Race("Circuito", place);
		Say("7circuit");
	}
	if (stage < 8) {
		game.Click("GARE");
		game.Seconds(0.5);
		Race("Amalfi", place);
		Say("8coast");
	}
	if (stage < 9) {
		game.Click("MenuPrincipale");
		Arrive(Hub);
		game.Click("GARAGE HUB");
		game.Seconds(0.5);
		const auto press = [&](const char* what) { game.Click(what); game.Seconds(0.4); };
		press("RASTRELLIERA MOTORI · cambio motore");
		press("SMONTA MOTORE COMPLETO");
		press("SMONTA");
		press("CHIUDI");
		press("COLLEZIONE PRIVATA · i tuoi mezzi");
		press("Compra");
		press("Si");
		press("PORTA SUL PONTE");
		press("✕");
		press("RASTRELLIERA MOTORI · cambio motore");
		press("MONTA SULLA ALLODOLINA");
		press("Si");
		for (auto& t : game.Texts()) printf("  %s\n", t.c_str());
		press("CHIUDI");
		Say("9moved");
	}
}
