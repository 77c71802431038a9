/*
 * Builds the dyno drawer alone on a canvas, without the workshop scene, over a session that the
 * fixture opens itself. A pull moves on only when a test steps it, and a frame then lets the
 * drawer show the new state. That lets the tests stop in the middle of a pull, press buttons and
 * compare exact values.
 */
#include "workshop_drawers/dyno_drawer.h"

#include <gmock/gmock.h>

#include "advisor/notice_log.h"
#include "support/driver.h"
#include "ui_input/kits/allodola_ui.h"
#include "workshop_rules/session/dyno_run.h"
#include "workshop_rules/session/workshop_session.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;

namespace {

class DynoDrawer : public testing::Test {
protected:
	DynoDrawer() {
		DynoTelemetryUI::Build(Engine::Canvas::Create("Officina", 10).node());
		game.Frames(1);
	}
	// The session was made current for this test alone; left in place, it would still be current
	// for whatever runs next in the same process.
	~DynoDrawer() override { WorkshopSession::SetCurrent(nullptr); }

	void Pull() {
		game.Click("LANCIO");
		while (s->dyno->phase == RunPhase::Running) Step();
		game.Frames(1);
	}
	void Step() {
		// One sixtieth of a second of the run for each frame drawn.
		s->dyno->Step(1 / 60.f);
		game.Frames(1);
	}

	Tests::Driver game{"", {.pictures = false}};
	const SessionPtr s = WorkshopSession::Open();
};

} // namespace

TEST_F(DynoDrawer, ShowsAPullAndKeepsItAsGhost) {
	EXPECT_TRUE(game.Sees("Potenza max: 0,0 CV a 0 giri"));
	EXPECT_TRUE(game.Sees("Pronto: premi LANCIO"));
	game.Click("LANCIO");
	Step();
	EXPECT_TRUE(game.Sees("LANCIO IN CORSO"));
	const int gear = s->dyno->gear, jet = s->CurrentJet();
	game.Click("Marcia +"); // not during a pull
	game.Click("Getto +");
	// Pressing "LANCIO" again must not restart the run, which the unchanged time shows.
	const float seconds = s->dyno->time;
	game.Click("LANCIO");
	EXPECT_EQ(s->dyno->time, seconds);
	EXPECT_EQ(s->dyno->gear, gear);
	EXPECT_EQ(s->CurrentJet(), jet);
	while (s->dyno->phase == RunPhase::Running) Step();
	game.Frames(1);

	EXPECT_TRUE(game.Sees("Lancio completato"));
	// Formatted with the interface's own function, so the comparison holds whatever the decimal
	// sign.
	const std::string peak = AllodolaUI::Num(s->dyno->peakCv, "0.0");
	EXPECT_TRUE(game.Sees("Potenza max: " + peak + " CV a " + AllodolaUI::Num(s->dyno->peakCvRpm, "#,0") + " giri"));
	game.Click("Salva fantasma");
	EXPECT_TRUE(game.Sees("(fantasma " + peak + ")"));
	// A missing part must be reported, yet the figures of the last pull stay, even after the
	// rebuild.
	s->state->assembly->Remove("marmitta");
	game.Frames(1);
	EXPECT_TRUE(game.Sees("Motore incompleto: manca Marmitta"));
	s->Rebuild(); // as after any change: the last pull is still there
	game.Frames(1);
	EXPECT_TRUE(game.Sees("Potenza max: " + peak));
}

TEST_F(DynoDrawer, SetsUpTheEngineBetweenPulls) {
	game.Click("Getto +"); // nobody knows the stock carburettor's jet
	EXPECT_TRUE(game.Sees("Getto n.d."));
	EXPECT_TRUE(game.Sees("Getto di riferimento non disponibile per questo carburatore"));
	// Gives the carburettor a known jet, from which one press down leads to 88.
	s->SetJet(90);
	const int gears = int(s->build->vehicle->gearRatios.size());
	const float advance = s->build->Advance(s->build->peakRpm);
	// One press more than there are gears, to show that the highest one holds.
	for (int i = 0; i < gears + 1; ++i) game.Click("Marcia +");
	EXPECT_EQ(s->dyno->gear, gears);
	game.Click("Getto −");
	game.Click("Antic. +");
	game.Frames(1);
	EXPECT_TRUE(game.Sees("Getto max 88"));
	EXPECT_NEAR(s->build->Advance(s->build->peakRpm), advance + 1, 0.01f);
	EXPECT_EQ(s->dyno->gear, gears); // whatever else changes
}

TEST_F(DynoDrawer, TellsOfAFailureOnce) {
	for (const int count : {1, 2}) {
		// The failure is set by hand, without a pull. Over three frames the drawer may speak of it
		// once only, so the count of notices equals the round.
		s->vehicle->SetFailure(EngineFailure::Seizure);
		s->vehicle->failureCause = "grippato " + std::to_string(count);
		s->dyno->phase = RunPhase::Failed;
		game.Frames(3);
		EXPECT_EQ(MaestroAdviceCenter::Count(), count);
		EXPECT_TRUE(game.Sees("GUASTO: grippato"));
		// Leaving the failed phase for a frame makes the next failure a new one.
		s->dyno->phase = RunPhase::Idle;
		game.Frames(1);
	}
	MaestroAdviceCenter::Reopen();
	EXPECT_TRUE(game.Sees("Guidami alla riparazione"));
}
