// What breaks is mended, by pressing what a player presses.

#include <gtest/gtest.h>

#include "advisor/notice_log.h"
#include "advisor/repair_routes.h"
#include "simulation/riding/frame_jig.h"
#include "support/mechanic.h"
#include "visuals/scooter/paint_booth.h"
#include "workshop_rules/session/dyno_run.h"
#include "workshop_rules/session/workshop_session.h"
#include "workshop_scene/bench/engine_bench.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Engine::Node;

namespace {

class RepairPlay : public testing::Test {
protected:
	RepairPlay() { game.Seconds(1); }

	void Open(std::string_view drawer) {
		game.Click(drawer);
		game.Seconds(0.5);
	}
	/// How it ended.
	RunPhase Pull() {
		if (!Node::FindActive("Lancio")) Open("BANCO PROVA");
		game.Click("LANCIO");
		game.Wait([&] { return s->dyno->phase != RunPhase::Running; }, 120);
		game.Frames(2);
		return s->dyno->phase;
	}
	/// Until nothing is left to do at the bench.
	void FollowTheMarkers() {
		mechanic.TakeApart(false);
		for (int presses = 0; mechanic.Step(); ++presses) ASSERT_LT(presses, 2000);
	}

	Tests::Driver game{"Garage_Allodola_Workshop", {.pictures = false}};
	Tests::Mechanic mechanic{game};
	const SessionPtr s = WorkshopSession::Current();
};

} // namespace

TEST_F(RepairPlay, SeizesTheEngineAndGetsItRunningAgain) {
	s->ApplyLevelPreset(*s->db->Level(3)); // of the stock carburettor nobody knows the jet
	const float soundCv = s->curve->peakCv;
	Open("REPARTI");
	while (!game.Sees("MAGRA: sul rettilineo scalda e grippa")) game.Click("Getto −1");
	for (int i = 0; i < 10; ++i) game.Click("Getto −1");
	EXPECT_EQ(Pull(), RunPhase::Done);
	Open("CANDELA");
	game.Click("Svita e ispeziona la candela");
	EXPECT_TRUE(game.Sees("PERICOLO GRIPRIDAZU"));
	int pulls = 0;
	while (Pull() == RunPhase::Done) ASSERT_LT(++pulls, 10);
	EXPECT_EQ(s->vehicle->Failure(), EngineFailure::Seizure);

	game.Click("IconaConsiglioMaestro");
	game.Click("Guidami alla riparazione");
	for (int presses = 0; RepairGuide::Active(); ++presses) {
		ASSERT_LT(presses, 500);
		game.Seconds(0.5);
		const RepairGuide::Step* step = RepairGuide::CurrentStep();
		if (step && step->nodeId.empty())
			game.Click(step->target);
		else if (step)
			mechanic.Step();
	}
	game.Click("RettificaCilindro");
	ASSERT_NO_FATAL_FAILURE(FollowTheMarkers());
	EXPECT_TRUE(game.Sees("Allodolina completa"));

	Open("REPARTI");
	game.Click("GettoGiusto");
	EXPECT_EQ(Pull(), RunPhase::Done);
	EXPECT_NEAR(s->dyno->peakCv, soundCv, 1);
	Open("CANDELA");
	game.Click("Svita e ispeziona la candela");
	EXPECT_TRUE(game.Sees("PERFETTA"));
}

TEST_F(RepairPlay, StraightensWeldsAndPaintsTheFrame) {
	ChassisState& frame = *s->state->chassis;
	frame.stress = 0.9f;
	frame.cracked = frame.bent = true;
	frame.misalignMm = 6;
	const int money = s->save->money;
	Open("REPARTI");
	game.Click("Banco dima");
	game.Click("MontaDima");
	game.Click("TogliDima");
	EXPECT_EQ(MaestroAdviceCenter::Latest(), "Fuori-asse 6,00 mm: riportalo a 0,00 mm (tolleranza ±0,05)");
	game.Click("Raddrizzatura");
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
