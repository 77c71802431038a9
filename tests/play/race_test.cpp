// Races from end to end: chosen in the workshop, ridden with keys, pad or fingers, and back with result and prize.

#include <gmock/gmock.h>

#include "advisor/notice_log.h"
#include "data/career/workshop_file.h"
#include "engine/core/scenes.h"
#include "support/rider.h"
#include "workshop_rules/master/homologation.h"
#include "workshop_rules/session/workshop_session.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using testing::HasSubstr;
using Tests::Rider;

namespace {

class RacePlay : public testing::TestWithParam<Rider::Hand> {
protected:
	/// With a tuned and homologated scooter, so that there is a prize to bring home.
	RacePlay() {
		game.Seconds(1);
		WorkshopSession& session = *WorkshopSession::Current();
		session.ApplyLevelPreset(*session.db->Level(3));
		Homologation::TryIssue(*session.save, session.vehicle.get(), session.state.get());
		money = session.save->money;
	}

	static SaveData& Career() { return *WorkshopSaveSystem::Main(); }
	bool Arrives(std::string_view scene) {
		return game.Wait([&] { return Engine::Scenes::ActiveName() == scene; }, 5);
	}
	void Press(std::string_view what) {
		if (GetParam() == Rider::Hand::Touch)
			game.Tap(what);
		else
			game.Click(what);
	}
	void GoRace(std::string_view button) {
		Press("GARE");
		Press(button);
		if (Arrives(WorkshopSaveSystem::RaceScene)) return;
		Press(button); // the master had a word to say first
		ASSERT_TRUE(Arrives(WorkshopSaveSystem::RaceScene)) << MaestroAdviceCenter::Latest();
	}
	/// From the results to the workshop, which has the race in its books.
	void ComeHome(const std::string& result, int prize) {
		EXPECT_TRUE(game.Sees("Premio: " + std::to_string(prize) + " €"));
		game.Seconds(1);
		Press("OfficinaRisultati");
		ASSERT_TRUE(Arrives(WorkshopSaveSystem::WorkshopScene));
		game.Seconds(1);
		EXPECT_EQ(WorkshopSaveSystem::Sim()->lastRaceResult, result);
		EXPECT_EQ(WorkshopSaveSystem::Sim()->vehicles.front()->racesRun, 1);
	}

	Tests::Driver game{WorkshopSaveSystem::WorkshopScene, {.pictures = false}};
	Rider rider{game, GetParam()};
	int money = 0;
};

} // namespace

TEST_P(RacePlay, WinsTheDragRace) {
	ASSERT_NO_FATAL_FAILURE(GoRace("Drag400"));
	game.Seconds(1);
	EXPECT_TRUE(game.Sees("ASSETTO & PRESSIONE GOMME"));
	Press("PARTI SUBITO");
	ASSERT_TRUE(rider.RideToTheEnd(60));
	for (const std::string& text : game.Texts()) std::printf("%s\n", text.c_str());
	ComeHome("Drag 400 m – 1 contro 1: 1° posto, premio 300 €", 300);
	EXPECT_EQ(Career().money, money - 50 + 300);
}

TEST_P(RacePlay, ClimbsTheTownCircuit) {
	rider.reactionS = 0.25f;
	ASSERT_NO_FATAL_FAILURE(GoRace("Circuito"));
	ASSERT_TRUE(rider.RideToTheEnd(120));
	EXPECT_EQ(Rider::Race().Player()->ride.recoveries, 0);
	for (const std::string& text : game.Texts()) std::printf("%s\n", text.c_str());
	ComeHome("Circuito cittadino e tornanti in salita: 3° posto, premio 200 €", 200);
	EXPECT_EQ(Career().money, money - 120 + 200);
}

INSTANTIATE_TEST_SUITE_P(, RacePlay, testing::Values(Rider::Hand::Keyboard, Rider::Hand::Pad, Rider::Hand::Touch));
