// From the wish for more power to the dyno, by pressing what a player presses.

#include <gtest/gtest.h>

#include "support/tuner.h"
#include "workshop_rules/session/workshop_session.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;

TEST(TuningPlay, AsksForPowerAndGetsIt) {
	Tests::Driver game("Garage_Allodola_Workshop", {.pictures = false});
	game.Seconds(1);
	Tests::Tuner tuner(game);
	tuner.ConfirmProject(9);
	tuner.FinishReplacement();
	EXPECT_TRUE(game.Sees("Allodolina completa"));
	tuner.ConfirmProject(15);
	tuner.FinishReplacement();
	EXPECT_TRUE(game.Sees("Allodolina completa"));

	EXPECT_EQ(tuner.Pull(), RunPhase::Done);
	const float cv = WorkshopSession::Current()->dyno->peakCv;
	EXPECT_GE(cv, 14);
	EXPECT_LE(cv, 17);
}
