/*
 * Drives the assembly guide inside the running workshop scene: each test presses buttons by name
 * or caption, lets frames or seconds pass, then compares the texts on screen with the session
 * behind them. The fixture opens the guide's detail and keeps the current session, so a test can
 * also change the state directly, for instance take a part off or file reports, and watch the
 * panel follow. Such a change needs a frame before a text on screen can show it.
 */
#include "workshop_drawers/guide/assembly_guide.h"

#include <gmock/gmock.h>

#include "advisor/notice_log.h"
#include "advisor/repair_routes.h"
#include "data/catalogue/database_manager.h"
#include "engine/core/scenes.h"
#include "engine/render/graphics.h"
#include "simulation/running/engine_diagnostics.h"
#include "support/driver.h"
#include "workshop_drawers/guide/guide_tools.h"
#include "workshop_rules/session/workshop_session.h"
#include "workshop_scene/bench/engine_bench.h"
#include "workshop_scene/engine_stand/holographic_ghost.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using testing::HasSubstr;

namespace {

class AssemblyGuidePanel : public testing::Test {
protected:
	AssemblyGuidePanel() {
		game.Seconds(1);
		game.Click("Mostra dettaglio");
		game.Seconds(0.5);
	}
	// Edits the session's assembly directly, past the bench and its tools. Mounting appends a
	// record without looking for an older one, so take the part off first if it must be there just
	// once.
	void Mounted(const char* node, bool on) {
		AssemblyProgress& assembly = *s->state->assembly;
		if (!on) return assembly.Remove(node);
		const auto record = std::make_shared<InstalledNodeRecord>();
		record->nodeId = node;
		assembly.installed.push_back(record);
	}

	// Has to stand before `s`: members are built in the order of declaration, and the session is
	// asked for while the fixture is being built.
	Tests::Driver game{"Garage_Allodola_Workshop", {.pictures = false}};
	const SessionPtr s = WorkshopSession::Current();
};

} // namespace

TEST_F(AssemblyGuidePanel, ShowsTheNextPartWhereTheBenchDoesNot) {
	// Looks the ghost up anew on each call, so one check can't see what an earlier one saw.
	const auto shown = [] { return Engine::Scenes::First<HolographicGhost>()->Shown(); };
	Mounted("candela", false);
	game.Frames(2);
	EXPECT_TRUE(game.Sees("Prossimo pezzo: "));
	// With the bench in view the guide names the part in words alone. The ghost is expected once a
	// drawer covers the bench.
	EXPECT_FALSE(shown());
	game.Click("CANDELA"); // the drawer takes the bench's place, and the window's
	game.Seconds(0.5);
	ASSERT_TRUE(shown());
	EXPECT_EQ(shown()->name, "Ghost_candela");
	Mounted("candela", true);
	game.Frames(2);
	EXPECT_FALSE(shown());
}

TEST_F(AssemblyGuidePanel, AsksAnewHowAPartGoesThatCameOffAgain) {
	auto& guide = *Engine::Scenes::First<MasterMechanicHUD>();
	Mounted("pistone", false);
	game.Frames(1);
	ASSERT_EQ(guide.CurrentNode()->id, "pistone");
	guide.ChooseOption(0);
	game.Frames(1);
	EXPECT_EQ(guide.Choice(), 0);
	Mounted("pistone", true);
	game.Frames(1);
	Mounted("pistone", false);
	// No frame runs after the second removal, so the old choice has to be gone by the time it is
	// asked for; -1 stands for no choice.
	EXPECT_EQ(guide.Choice(), -1);
}

/// The list keeps only the last thirty.
TEST_F(AssemblyGuidePanel, CountsReportsThatNobodyHasRead) {
	// Runs one frame after the whole batch, so that the number on the button can catch up.
	const auto report = [this](int count) {
		while (count-- > 0) s->diag->File(std::make_shared<DiagnosisReport>());
		game.Frames(1);
	};
	report(35);
	EXPECT_TRUE(game.Sees("REPORT DIAGNOSI (30)"));
	game.Click("ReportDiagnosi");
	EXPECT_TRUE(game.Sees("(30/30)"));
	RepairGuide::Begin(RepairGuide::ToJet(+1)); // its bar leaves the buttons free
	game.Frames(2);
	// Heights grow upwards here, so the bar must lie in the top tenth of the screen.
	EXPECT_GT(game.Where("BarraGPS").y, 0.9f * Engine::Graphics::ScreenSize().y);
	RepairGuide::Stop();
	// With thirty reports kept, index 28 is the 29th, which one press of "Prec" brings up from the
	// newest. The ratio of 0.9 leaves its jet still to be changed, so a route must start.
	s->state->reports[28]->fault = FaultType::LeanMixture;
	s->vehicle->jetRatio = 0.9f;
	game.Click("Prec");
	EXPECT_TRUE(game.Sees("(29/30)"));
	game.Click("RisolviMaestro"); // which takes nothing apart for a jet
	EXPECT_TRUE(RepairGuide::Active() && !s->ReplacementActive());
	RepairGuide::Stop();
	s->vehicle->jetRatio = 1;
	using enum FaultType;
	for (const FaultType mended : {CaseBoltsUnderTorque, PistonHole, KeySheared, WeakClutch, LeanMixture, RichMixture,
								   SquishTooLow, SquishTooHigh, AdvanceTooHigh, AdvanceTooLow}) {
		// The log opens at the newest report, so rewriting the last one is enough to put each
		// fault before the solver.
		s->state->reports.back()->fault = mended;
		game.Click("ReportDiagnosi");
		game.Click("RisolviMaestro");
		EXPECT_FALSE(s->ReplacementActive() || RepairGuide::Active()) << int(mended);
		EXPECT_TRUE(game.Sees("questo è già sistemato")) << "also without opening the log";
	}
	s->state->reports.back()->fault = LeanMixture;
	s->state->reports.back()->fatal = true;
	// The seal lip is damaged in both passes, so the jet alone decides about the route: 0.9 starts
	// one, 1.0 does not.
	for (const float jet : {0.9f, 1.0f}) { // repaired, but its jet is as it was; or air leaks in
		s->vehicle->jetRatio = jet;
		s->state->faults->flywheelSealLipOk = false;
		game.Click("ReportDiagnosi");
		game.Click("RisolviMaestro");
		EXPECT_EQ(RepairGuide::Active(), jet < 1);
		RepairGuide::Stop();
	}
	s->vehicle->SetFailure(EngineFailure::Seizure);
	// Switched on beforehand, so that the check below can see it being switched off.
	EngineBenchDirect::Instance()->SetRemoveMode(true);
	game.Click("ReportDiagnosi");
	game.Click("RisolviMaestro");
	EXPECT_FALSE(EngineBenchDirect::Instance()->RemoveMode()) << "what broke is off, the new one goes on";
	// Opening the log has counted everything so far as read, which leaves the two new ones. Forty
	// more would make 42, but the list holds only thirty.
	report(2);
	EXPECT_TRUE(game.Sees("REPORT DIAGNOSI (2)"));
	report(40);
	EXPECT_TRUE(game.Sees("REPORT DIAGNOSI (30)"));

	game.Click("ReportDiagnosi");
	Engine::Scenes::LoadNow("Garage_Allodola_Workshop"); // back from a race
	game.Seconds(1);
	game.Click("Mostra dettaglio");
	game.Seconds(0.5);
	EXPECT_TRUE(game.Sees("Report Diagnosi"));
}

TEST_F(AssemblyGuidePanel, MachinesOneThingAtATime) {
	game.Click("Lavorazione");
	EXPECT_EQ(MaestroAdviceCenter::Latest(), "Nessuna lavorazione richiesta per il cilindro montato");
	s->ApplyLevelPreset(*s->db->Level(3));
	game.Click("Lavorazione"); // the crankcase goes out first
	std::vector<std::string>& done = s->state->machiningDone;
	// Takes the operations with price 0 out of the done list again, so there is work left to
	// start. `before` must be read after this, or the comparison below would be off.
	std::erase_if(done, [&](const std::string& id) { return s->db->Machining(id)->price == 0; });
	const size_t before = done.size();
	game.Click("Lavorazione");
	ASSERT_THAT(MaestroAdviceCenter::Latest(), HasSubstr("Lavorazione in corso: "));
	game.Click("Lavorazione");
	game.Click("CANDELA"); // it goes on while the window is away
	// Two seconds are not enough to finish, three are. The count then rises by exactly one, so the
	// second press has not added a job of its own.
	game.Seconds(2);
	EXPECT_EQ(done.size(), before);
	game.Seconds(1);
	EXPECT_EQ(done.size(), before + 1);
}

TEST_F(AssemblyGuidePanel, ChangesTheBaseGasket) {
	// Each id is the thinnest gasket allowed before that press. The repeated "gasket_02" presses
	// once more at the lower end, where the gasket must stay. Comparing the ids as text works
	// because their numbers have equal width.
	for (const char* part : {"gasket_04", "gasket_02", "gasket_02"}) {
		EXPECT_TRUE(!s->build->gasket || s->build->gasket->id >= part);
		game.Click("GuarnizioneGiu");
	}
	EXPECT_EQ(s->build->gasket->id, "gasket_02");
	EXPECT_THAT(MaestroAdviceCenter::Latest(), HasSubstr("Guarnizione di base 0,2 mm"));
	// Pressing goes on until a gasket comes up that was already seen, whether the choice wraps
	// round or stops at its end. What was collected must then be exactly the gaskets of the
	// catalogue.
	std::set<std::string> offered;
	while (offered.insert(s->build->gasket->id).second) game.Click("GuarnizioneSu");
	for (const PartPtr& part : DatabaseManager::AllParts())
		EXPECT_EQ(offered.contains(part->id), part->Category() == PartCategory::Gasket) << part->id;
}

TEST_F(AssemblyGuidePanel, LeadsThroughAReplacement) {
	game.Click("SostituisciScelta");
	game.Frames(1);
	EXPECT_TRUE(game.Sees("Sostituisci: Pistone e fasce"));
	game.Click("SostituisciAvvia");
	game.Frames(1);
	EXPECT_EQ(s->ReplacementLabel(), "pistone e fasce");
	EXPECT_TRUE(game.Sees("smontaggio 1/" + std::to_string(s->ReplacementTotal())));
	EXPECT_TRUE(game.Sees(", …")); // more than five parts
	// The button that started the replacement also calls it off.
	game.Click("SostituisciAvvia");
	EXPECT_FALSE(s->ReplacementActive());
}
