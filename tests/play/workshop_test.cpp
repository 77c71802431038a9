// The workshop from end to end, by pressing what a player presses.

#include <gtest/gtest.h>

#include "support/mechanic.h"
#include "workshop_rules/dyno_run.h"
#include "workshop_rules/workshop_session.h"
#include "workshop_scene/bench/engine_bench.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Tests::Mechanic;

namespace {

constexpr std::string_view Workshop = "Garage_Allodola_Workshop";

class WorkshopPlay : public testing::Test {
protected:
	WorkshopPlay() { game.Seconds(1); }

	static size_t Mounted() { return WorkshopSession::Current()->state->assembly->installed.size(); }
	static const EngineBenchDirect& Bench() { return *EngineBenchDirect::Instance(); }

	/// Horsepower of a pull on the dyno.
	float Pull() {
		game.Click("BANCO PROVA");
		game.Seconds(1);
		game.Click("LANCIO");
		EXPECT_TRUE(game.WaitFor("Lancio completato", 120));
		const float cv = WorkshopSession::Current()->dyno->peakCv;
		game.Click("BANCO PROVA");
		game.Seconds(1);
		return cv;
	}
	/// Works until so many nodes are on; with each hand for a part in turn, or with the mouse.
	void WorkUntil(size_t mounted, bool handsInTurn = false) {
		mechanic.TakeApart(mounted < Mounted());
		for (int presses = 0; Mounted() != mounted; ++presses) {
			if (handsInTurn) mechanic.hand = Mechanic::Hand(Mounted() % 3);
			const NodePtr part = Bench().WorkTarget();
			ASSERT_TRUE(mechanic.Step()) << (part ? part->id : "no part");
			ASSERT_LT(presses, 2000) << part->id;
		}
		mechanic.hand = Mechanic::Hand::Mouse;
	}

	Tests::Driver game{Workshop, {.pictures = false}};
	Mechanic mechanic{game};
};

} // namespace

TEST_F(WorkshopPlay, StripsTheEngineAndBuildsItUpAgain) {
	const size_t whole = Mounted();
	const float before = Pull();
	EXPECT_GT(before, 3);

	// The first twenty parts off and on again with mouse, finger and pad in turn.
	WorkUntil(whole - 20, true);
	WorkUntil(whole, true);

	mechanic.TakeApart(true);
	while (const NodePtr part = Bench().WorkTarget()) {
		if (part->phase < 3)
			mechanic.GoToArea(0); // the engine is out of the frame: on to the stand
		else
			ASSERT_TRUE(mechanic.Step()) << part->id;
	}
	const size_t bare = Mounted();
	EXPECT_LT(bare, whole / 5);
	game.Restart(Workshop);
	game.Seconds(1);
	EXPECT_EQ(Mounted(), bare);

	WorkUntil(whole);
	EXPECT_TRUE(game.WaitFor("Allodolina completa"));
	EXPECT_NEAR(Pull(), before, 0.05f);
	game.Restart(Workshop);
	EXPECT_EQ(Mounted(), whole);
}
