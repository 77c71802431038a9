/*
 * Plays the spark plug drawer on a plug history written straight into the session, so no real run
 * is needed. The plug has to be unscrewed before it tells anything, and what it then tells may put
 * a notice in the advice centre.
 */
#include "workshop_drawers/spark_plug_drawer.h"

#include <gtest/gtest.h>

#include "advisor/notice_log.h"
#include "engine/ui/canvas.h"
#include "support/driver.h"
#include "workshop_rules/session/dyno_run.h"
#include "workshop_rules/session/workshop_session.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Engine::Node;

namespace {

class SparkPlugDrawer : public testing::Test {
protected:
	SparkPlugDrawer() {
		drawer = &SparkPlugReaderUI::Build(canvas).node();
		game.Frames(1);
	}
	~SparkPlugDrawer() override { WorkshopSession::SetCurrent(nullptr); }

	/// So many seconds under load at that air-fuel ratio.
	void Run(float seconds, float afr) {
		*s->state->plug = {.afrWeighted = seconds * afr, .loadTime = seconds, .runTime = seconds};
	}
	// Closes and opens the same drawer instead of building a new one, to see what it keeps and
	// what it reads afresh.
	void Reopen() {
		drawer->SetActive(false);
		drawer->SetActive(true);
		game.Frames(1);
	}

	Tests::Driver game{"", {.pictures = false}};
	const SessionPtr s = WorkshopSession::Open();
	Node& canvas = Engine::Canvas::Create("Officina", 10).node();
	Node* drawer;
	std::string told;
	Engine::Subscription messages{s->OnMessage, [this](const std::string& text) { told = text; }};
};

} // namespace

TEST_F(SparkPlugDrawer, OnlyAnUnscrewedPlugCanBeRead) {
	Run(10, 13);
	Reopen();
	EXPECT_TRUE(game.Sees("Candela montata nel motore"));
	// Only the phase is set, which is enough for the drawer to refuse; the refusal must both be
	// sent as a message and stand on screen.
	s->dyno->phase = RunPhase::Running;
	game.Click("Svita");
	EXPECT_EQ(told, "Ferma il banco prima di svitare la candela");
	EXPECT_TRUE(game.Sees("Ferma il banco prima di svitare la candela"));
	EXPECT_TRUE(game.Sees("Candela montata nel motore"));
	s->dyno->phase = RunPhase::Done;
	game.Click("Svita");
	// An unscrewed plug stays out when the drawer is closed and opened again.
	Reopen();
	EXPECT_TRUE(game.Sees("Nocciola / marrone chiaro"));
	EXPECT_TRUE(game.Sees("AFR medio sotto carico: 13,0"));
	// A new plug has no history to read, and after reopening it counts as mounted.
	game.Click("Nuova");
	EXPECT_TRUE(game.Sees("Nessun dato"));
	Reopen();
	EXPECT_TRUE(game.Sees("Candela montata nel motore"));
}

TEST_F(SparkPlugDrawer, OffersTheRepairThatItAsksFor) {
	Run(10, 13);
	game.Click("Svita");
	EXPECT_EQ(MaestroAdviceCenter::Count(), 0); // all is well
	// A mean of 11 reads as rich, whereas the 13 before it raised no notice.
	Run(10, 11);
	game.Click("Svita");
	MaestroAdviceCenter::Reopen();
	EXPECT_TRUE(game.Sees("GRASSA: Riduci il getto massimo"));
	EXPECT_TRUE(game.Sees("Guidami alla riparazione"));
}
