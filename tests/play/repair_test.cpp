// What breaks is mended, by pressing what a player presses.

#include <gtest/gtest.h>

#include "advisor/notice_log.h"
#include "advisor/repair_routes.h"
#include "simulation/riding/frame_jig.h"
#include "support/tuner.h"
#include "visuals/scooter/paint_booth.h"
#include "workshop_rules/session/workshop_session.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;

namespace {

// The members depend on their order: the driver opens the workshop, the tuner is built on it, and
// only then is there a session for s to hold. Tests may change the state through s directly and
// press the rest.
class RepairPlay : public testing::Test {
protected:
	RepairPlay() { game.Seconds(1); }

	Tests::Driver game{"Garage_Allodola_Workshop", {.pictures = false}};
	Tests::Tuner tuner{game};
	const SessionPtr s = WorkshopSession::Current();
};

} // namespace

TEST_F(RepairPlay, SeizesTheEngineAndGetsItRunningAgain) {
	s->ApplyLevelPreset(*s->db->Level(3)); // of the stock carburettor nobody knows the jet
	// The measure for the end of the test: with the right jet back in, the repaired engine must
	// come within 1 of this peak.
	const float soundCv = s->curve->peakCv;
	tuner.JetDown(10);
	// The first pull on the smaller jet still succeeds, so that the spark plug can warn before
	// anything breaks.
	EXPECT_EQ(tuner.Pull(), RunPhase::Done);
	tuner.Open("CANDELA");
	game.Click("Svita e ispeziona la candela");
	EXPECT_TRUE(game.Sees("PERICOLO GRIPPAGGIO"));
	// A bound for the loop: if the engine survives ten more pulls, the test fails instead of
	// pulling for ever.
	int pulls = 0;
	while (tuner.Pull() == RunPhase::Done) ASSERT_LT(++pulls, 10);
	EXPECT_EQ(s->vehicle->Failure(), EngineFailure::Seizure);

	tuner.MendSeizure();
	EXPECT_TRUE(game.Sees("Allodolina completa"));

	tuner.Open("REPARTI");
	game.Click("GettoGiusto");
	EXPECT_EQ(tuner.Pull(), RunPhase::Done);
	EXPECT_NEAR(s->dyno->peakCv, soundCv, 1);
	tuner.Open("CANDELA");
	game.Click("Svita e ispeziona la candela");
	EXPECT_TRUE(game.Sees("PERFETTA"));
}

TEST_F(RepairPlay, MendsABrokenCrossShaftWithoutTheCylinder) {
	// The damage is set by hand, and the guide is opened for it directly, without a ride or a pull
	// that causes it.
	s->vehicle->crossShaftWear = 100;
	s->vehicle->SetFailure(EngineFailure::CrossShaft);
	RepairGuide::Begin(*RepairGuide::ForFailure(EngineFailure::CrossShaft));
	game.Frames(6);
	game.Click("MostraDettaglio");
	game.Seconds(0.5);
	EXPECT_TRUE(game.Sees("Ripara il motore"));
	game.Click("Ripara");
	EXPECT_FALSE(RepairGuide::Active());
	tuner.BuildUp();
	EXPECT_TRUE(game.Sees("Allodolina completa"));
	EXPECT_EQ(tuner.Pull(), RunPhase::Done);
}

TEST_F(RepairPlay, StraightensWeldsAndPaintsTheFrame) {
	ChassisState& frame = *s->state->chassis;
	frame.stress = 0.9f;
	frame.cracked = frame.bent = true;
	frame.misalignMm = 6;
	const int money = s->save->money;
	tuner.Open("REPARTI");
	game.Click("Banco dima");
	game.Click("MontaDima");
	// The jig can't be taken off while the frame is out of line. The press has to be answered with
	// the distance that is left, and the same press works after straightening and welding.
	game.Click("TogliDima");
	EXPECT_EQ(MaestroAdviceCenter::Latest(), "Fuori-asse 6,00 mm: riportalo a 0,00 mm (tolleranza ±0,05)");
	game.Click("Raddrizzatura");
	// Two seconds are too short and 1.2 more are enough. As the second hold is the shorter one, it
	// can finish the weld only if the first still counts.
	game.Hold("SaldaCrepe", 2);
	EXPECT_FALSE(frame.welded);
	game.Hold("SaldaCrepe", 1.2); // goes on where it was left
	EXPECT_TRUE(frame.welded);
	game.Click("TogliDima");
	EXPECT_FALSE(FrameAlignmentJigSystem::NeedsJig(&frame));

	game.Click("Verniciatura");
	game.Click("Rosso Corsa");
	game.Frames(1);
	EXPECT_TRUE(game.Sees("ANTEPRIMA DAL VIVO"));
	// Refused until the frame has been sanded and primed. The sum at the end contains the paint
	// once, so this attempt must cost nothing.
	game.Click("Vernicia");
	EXPECT_TRUE(frame.needsPaint); // not on bare welds
	game.Click("Carteggia");
	game.Click("Fondo");
	game.Click("Vernicia");
	EXPECT_FALSE(frame.needsPaint);
	EXPECT_EQ(s->state->paint->colorName, "Rosso Corsa");
	using namespace PaintBoothSystem;
	using Jig = FrameAlignmentJigSystem;
	EXPECT_EQ(money - s->save->money, Jig::StrippingCost + Jig::StraighteningPrice + SandCost + PrimerCost + PaintCost);
}
