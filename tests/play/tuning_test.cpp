// From the wish for more power to the dyno, by pressing what a player presses.

#include <gtest/gtest.h>

#include "engine/ui/ui_transform.h"
#include "support/mechanic.h"
#include "workshop_rules/session/dyno_run.h"
#include "workshop_rules/session/workshop_session.h"
#include "workshop_scene/bench/engine_bench.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Engine::Node;

namespace {

class TuningPlay : public testing::Test {
protected:
	TuningPlay() { game.Seconds(1); }

	void OpenDrawer(std::string_view tab) {
		game.Click(tab);
		game.Seconds(0.5);
	}
	/// With a press on the slider.
	void AskFor(int cv) {
		constexpr float Least = 5, Most = 55;
		const Engine::Rect track = Node::FindActive("CvSlider")->Get<Engine::UiTransform>()->OnScreen();
		game.Click({track.x + track.width * (float(cv) - Least) / (Most - Least), track.Centre().y});
	}
	/// Takes off what the replacement asks for, and builds up again.
	void FollowTheMarkers() {
		game.Seconds(1);
		for (int presses = 0; s->ReplacementActive(); ++presses) {
			ASSERT_TRUE(mechanic.Step());
			ASSERT_LT(presses, 1000);
		}
		mechanic.TakeApart(false);
		for (int presses = 0; mechanic.Step(); ++presses) ASSERT_LT(presses, 2000);
		EXPECT_TRUE(game.Sees("Allodolina completa"));
	}

	Tests::Driver game{"Garage_Allodola_Workshop", {.pictures = false}};
	Tests::Mechanic mechanic{game};
	const SessionPtr s = WorkshopSession::Current();
};

} // namespace

TEST_F(TuningPlay, AsksForPowerAndGetsIt) {
	OpenDrawer("NEGOZIO");
	game.Click("Consulente");
	AskFor(15);
	EXPECT_TRUE(game.Sees("CV desiderati: 15"));
	game.Click("Conferma progetto");
	ASSERT_NO_FATAL_FAILURE(FollowTheMarkers());

	OpenDrawer("NEGOZIO");
	game.Click("◄  Elenco");
	game.Click("Cilindri");
	game.Seconds(0.5);
	while (game.Where("Polari 130 ghisa").y < 200) game.Scroll("Lista", -3); // from the list's lower edge
	game.Seconds(0.5);
	game.Click("Polari 130 ghisa");
	game.Click("Adatta e monta");
	while (game.Sees("Completa i passi arancioni")) game.Click("Azione");
	game.Click("SELEZIONA / MONTA SUL BANCO");
	ASSERT_NO_FATAL_FAILURE(FollowTheMarkers());

	OpenDrawer("BANCO PROVA");
	game.Click("LANCIO");
	EXPECT_TRUE(game.WaitFor("Lancio completato", 120));
	EXPECT_GE(s->dyno->peakCv, 14);
	EXPECT_LE(s->dyno->peakCv, 17);
}
