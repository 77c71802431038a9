/*
 * Checks the guide that leads a player step by step to a repair. A route is built from a setting,
 * a plug reading or an engine failure and handed to RepairGuide::Begin; over the next frames the
 * guide settles on the step whose target is on screen, and a click on that target moves it on. The
 * RepairRoutes fixture puts up bare buttons of its own, while the bench tests load the workshop
 * scene and work on the vehicle there.
 */
#include "advisor/repair_routes.h"

#include <gmock/gmock.h>

#include "advisor/notice_log.h"
#include "simulation/running/fault_descriptions.h"
#include "support/driver.h"
#include "ui_input/kits/allodola_ui.h"
#include "workshop_scene/bench/engine_bench.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;

namespace {

class RepairRoutes : public testing::Test {
protected:
	// Each button is 0.1 high, so the places 0.1, 0.3 and 0.5 used below leave gaps and a click
	// meets one button alone.
	Engine::Button& AddButton(std::string_view name, float y) {
		return AllodolaUI::Button(screen, name, name, {0.4f, y, 0.6f, y + 0.1f});
	}
	// Compares places instead of asking the guide: the frame must enclose the spot where the
	// driver finds the button. No active frame counts as not framed.
	bool Framed(std::string_view name) const {
		const Node* frame = Node::FindActive("CorniceGPS");
		return frame && frame->Get<Engine::UiTransform>()->Contains(game.Where(name));
	}

	// Declared before screen because members are built in this order: the driver is up before the
	// canvas is created.
	Tests::Driver game{"", {.pictures = false}};
	Node& screen = Engine::Canvas::Create("Schermo", 10).node();
};

} // namespace

TEST_F(RepairRoutes, LeadsFromTapToTap) {
	int entered = 0;
	AddButton("Continua", 0.1f).clicked.Add([&] {
		// Only the first press puts up the next button; the second press further down must not
		// create a twin of BancoProva.
		if (++entered == 1) AddButton("BancoProva", 0.3f);
	});
	RepairGuide::Begin(RepairGuide::ToJet(-1));
	game.Frames(1);
	EXPECT_TRUE(game.Sees("GPS · 1/4  tocca ENTRA IN OFFICINA"));
	EXPECT_TRUE(Framed("Continua"));

	game.Click("Continua");
	EXPECT_EQ(entered, 1); // the button still does its own work
	EXPECT_TRUE(game.Sees("GPS · 2/4  tocca BANCO PROVA"));
	game.Click("Continua"); // no longer the route's
	EXPECT_EQ(entered, 2);
	// The index counts from 0, so 1 is the step shown as 2/4.
	EXPECT_EQ(RepairGuide::Index(), 1);

	AddButton("GettoGiu", 0.5f); // the player went another way and is there already
	game.Click("BancoProva");
	game.Frames(2);
	// GettoGiu is on screen already, so the guide passes over step 3 and goes from 2/4 to 4/4.
	EXPECT_TRUE(game.Sees("GPS · 4/4  tocca Getto −"));
	game.Click("GettoGiu");
	EXPECT_FALSE(RepairGuide::Active());
	EXPECT_FALSE(Node::FindActive("BarraGPS"));
	EXPECT_THAT(MaestroAdviceCenter::Latest(),
				testing::AllOf(testing::HasSubstr("GPS riparazione"),
							   testing::HasSubstr("Sei arrivato: ridurre il getto del massimo.")));
}

TEST_F(RepairRoutes, TellsWhereToGoWhenNothingIsInSight) {
	RepairGuide::Begin(RepairGuide::ToJet(+1));
	game.Frames(1);
	EXPECT_TRUE(game.Sees("aumentare il getto del massimo: torna in officina e apri ENTRA IN OFFICINA"));
	EXPECT_FALSE(Node::FindActive("CorniceGPS"));
	RepairGuide::Begin({}); // no way to go
	// Even a route without steps stays active until it is closed, and closing leaves no notice,
	// unlike arriving.
	EXPECT_TRUE(RepairGuide::Active());
	game.Click("ChiudiGPS");
	EXPECT_FALSE(RepairGuide::Active());
	EXPECT_EQ(MaestroAdviceCenter::Count(), 0);
}

TEST_F(RepairRoutes, OnlyForward) {
	RepairGuide::Begin(RepairGuide::ToJet(+1));
	// The jet route has four steps, so its indexes run from 0 to 3. From 2, a jump to 1 is
	// backward and one to 4 is past the end; both leave the index at 2, while 3 is taken.
	const struct { int to, index; } jumps[] = {{2, 2}, {1, 2}, {2, 2}, {4, 2}, {3, 3}};
	for (const auto& jump : jumps) {
		RepairGuide::JumpTo(jump.to);
		EXPECT_EQ(RepairGuide::Index(), jump.index);
	}
}

TEST_F(RepairRoutes, AFaultOfThePlugLeadsToItsRepair) {
	using enum FaultType;
	const std::pair<FaultType, const char*> cases[] = {
		// with the target or node of the last step
		{LeanMixture, "GettoSu"},         {RichMixture, "GettoGiu"},
		{AdvanceTooHigh, "AnticipoGiu"},  {AdvanceTooLow, "AnticipoSu"},
		{SquishTooLow, "GuarnizioneSu"},  {SquishTooHigh, "GuarnizioneGiu"},
		{KeySheared, "chiavetta_volano"}, {ClutchSealReversed, "paraolio_frizione"}};
	SparkPlugReading reading;
	for (const auto& [fault, last] : cases) {
		reading.fault = fault;
		const auto route = RepairGuide::ForPlug(reading);
		ASSERT_TRUE(route) << last;
		// A last step names either a button or a part and leaves the other field empty, so joining
		// the two gives the one that is set.
		EXPECT_EQ(route->steps.back().target + route->steps.back().nodeId, last);
		// Faults cured by a setting end at a button and have a ForSetting route; KeySheared and
		// ClutchSealReversed end at a part and have none.
		EXPECT_EQ(RepairGuide::ForSetting(fault).has_value(), route->steps.back().nodeId.empty()) << last;
	}
	for (const FaultType fault : {None, OilMixTooRich}) {
		reading.fault = fault;
		EXPECT_FALSE(RepairGuide::ForPlug(reading)) << int(fault);
	}
}

TEST_F(RepairRoutes, OnlyASeizedCylinderComesOffBeforeTheRepair) {
	const auto route = RepairGuide::ForFailure(EngineFailure::CrossShaft);
	ASSERT_TRUE(route);
	EXPECT_EQ(route->title, "riparare il motore");
	// Counts the steps that name no part. When this equals the number of steps, nothing has to
	// come off on the way.
	EXPECT_EQ(std::ranges::count(route->steps, "", &RepairGuide::Step::nodeId), ptrdiff_t(route->steps.size()));
	EXPECT_EQ(route->steps.back().label, "Ripara il motore");
}

/// What stands before the part comes off first.
TEST(RepairRoutesAtTheBench, LeadFromPartToPart) {
	Tests::Driver game("Garage_Allodola_Workshop", {.pictures = false});
	EngineBenchDirect* bench = EngineBenchDirect::Instance();
	ASSERT_TRUE(game.Wait([&] { return bench && bench->Active(); }));
	const SessionPtr session = WorkshopSession::Current();
	session->vehicle->SetFailure(EngineFailure::Seizure);
	RepairGuide::Begin(*RepairGuide::ForFailure(EngineFailure::Seizure));

	game.Frames(6); // he is at the bench already: the way there is no step any more
	game.Click("Area1");
	ASSERT_TRUE(game.WaitFor("GPS · 6/8"));

	int removed = 0;
	// The guide stays at step 6 while the parts come off in the order that WorkTarget gives. The
	// limit of 50 ends the loop should the cylinder never come free.
	for (; session->state->assembly->IsInstalled("cilindro") && removed < 50; ++removed) {
		game.Frames(3);
		const NodePtr next = bench->WorkTarget();
		ASSERT_TRUE(next);
		EXPECT_TRUE(game.Sees("GPS · 6/8")) << next->id;
		EXPECT_TRUE(game.Sees(next->displayName + (next->id == "cilindro" ? "" : "  (verso CILINDRO)"))) << next->id;
		std::string refusal;
		ASSERT_TRUE(session->Remove(*next, refusal)) << refusal;
		game.Frames(1);
	}
	EXPECT_GT(removed, 5);
	ASSERT_TRUE(game.WaitFor("GPS · 7/8"));
	game.Click("MostraDettaglio");
	game.Seconds(0.5);
	EXPECT_TRUE(game.Sees("GPS · 8/8"));
	game.Click("Ripara");
	game.Frames(2);
	// The press alone ends the route: the cylinder still counts as seized, and the latest notice
	// is not the one for arriving.
	EXPECT_TRUE(session->vehicle->cylinderSeized);
	EXPECT_FALSE(RepairGuide::Active());
	EXPECT_THAT(MaestroAdviceCenter::Latest(), testing::Not(testing::HasSubstr("Sei arrivato"))); // it is done
}

TEST(RepairRoutesAtTheBench, LeadToTheGasketInTheOpenWindow) {
	Tests::Driver game("Garage_Allodola_Workshop", {.pictures = false});
	ASSERT_TRUE(game.Wait([] { return EngineBenchDirect::Instance() && EngineBenchDirect::Instance()->Active(); }));
	const auto report = std::make_shared<DiagnosisReport>();
	report->fault = FaultType::SquishTooLow;
	WorkshopSession::Current()->state->reports.push_back(report);
	WorkshopSession::Current()->SetGasket("gasket_02");
	game.Click("MostraDettaglio");
	game.Seconds(0.5);
	game.Click("ReportDiagnosi");
	game.Click("RisolviMaestro");
	game.Frames(6);
	// The window with the target is open when the route begins, so the guide goes straight to the
	// last of the five steps.
	EXPECT_TRUE(game.Sees("GPS · 5/5"));
	game.Click("GuarnizioneSu");
	EXPECT_FALSE(RepairGuide::Active());
}

TEST(RepairRoutesAtTheBench, LeadBackToAPageThatWasLeft) {
	Tests::Driver game("Garage_Allodola_Workshop", {.pictures = false});
	ASSERT_TRUE(game.Wait([] { return EngineBenchDirect::Instance() && EngineBenchDirect::Instance()->Active(); }));
	game.Seconds(0.5);
	game.Key("tab"); // the tabs give way
	game.Seconds(0.5);
	RepairGuide::Begin(RepairGuide::ToAdvance(-1));
	game.Frames(3);
	EXPECT_TRUE(game.Sees("tocca ▼ MENU"));
	game.Click("LinguettaMenu");
	game.Seconds(0.5);
	// The first visit leaves the page again by Tab_MOTORE, and the guide must then name BANCO
	// PROVA once more, though JumpTo refuses to go back. The second visit stays, so that the
	// button can be clicked.
	for (int visit = 0; visit < 2; ++visit) {
		EXPECT_TRUE(game.Sees("tocca BANCO PROVA")) << visit;
		game.Click("Tab_BANCO PROVA");
		game.Seconds(0.5);
		EXPECT_TRUE(game.Sees("GPS · 4/4  tocca Antic. −")) << visit;
		if (visit > 0) break;
		game.Click("Tab_MOTORE");
		game.Seconds(0.5);
	}
	game.Click("AnticipoGiu");
	EXPECT_FALSE(RepairGuide::Active());
}
