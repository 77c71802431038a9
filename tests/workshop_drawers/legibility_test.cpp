// Whatever the shop, the inventory and their dialogs say stands whole inside its box, on every kind of screen.

#include "data/catalogue/database_manager.h"
#include "data/catalogue/part_function.h"
#include "engine/core/scenes.h"
#include "simulation/engine/build_factory.h"
#include "simulation/running/engine_diagnostics.h"
#include "support/driver.h"
#include "support/legibility.h"
#include "workshop_drawers/guide/guide_tools.h"
#include "workshop_drawers/inventory/inventory_drawer.h"
#include "workshop_drawers/parts/installed_parts_sheet.h"
#include "workshop_drawers/shop/adaptation_dialog.h"
#include "workshop_drawers/shop/tuning_shop.h"
#include "workshop_rules/session/workshop_session.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Engine::Node;
using Tests::ExpectWholeTexts;

// Opens the whole workshop scene at the width and height given by the parameter. The session is
// the one that the scene has made current, so the driver must be declared before it.
class DrawerLegibility : public testing::TestWithParam<std::pair<int, int>> {
protected:
	DrawerLegibility() { game.Seconds(1); }

	/// After the responsive adapter has been there.
	void Look(std::string_view at) {
		game.Frames(2);
		ExpectWholeTexts(at);
	}

	Tests::Driver game{"Garage_Allodola_Workshop",
					   {.width = GetParam().first, .height = GetParam().second, .pictures = false}};
	const SessionPtr session = WorkshopSession::Current();
};

TEST_P(DrawerLegibility, Shop) {
	game.Click("NEGOZIO");
	game.Seconds(1);
	auto& shop = *Engine::Scenes::First<TuningShopUI>();
	for (int department = 0; department < ShopCatalog::DepartmentCount; ++department) {
		shop.OpenCategoryForTest(department);
		Look("TuningShopUI");
		for (const PartPtr& part : DatabaseManager::AllParts()) {
			// A part is opened only under the departments that list it; selecting it elsewhere
			// would show a page that the player can't reach.
			if (!ShopCatalog::InCat(part.get(), ShopCatalog::Departments[department].key)) continue;
			shop.SelectForTest(department, part->id);
			Look("Articolo");
			// The stroke changes the texts on the article's page, so a crank is looked at again in
			// every stroke that it comes in. A part without stroke options skips this loop.
			for (const float stroke : PartData::StrokeOptions(part.get())) {
				shop.ChooseStrokeForTest(stroke);
				Look("Articolo");
			}
		}
	}
	game.Click("◄  Elenco");
	game.Click("Consulente");
	// Eleven wishes, from 5 to 55 in steps of 5, because the adviser's project and so its texts
	// depend on the slider.
	for (int cv = 5; cv <= 55; cv += 5) {
		Node::FindActive("CvSlider")->Get<Engine::Slider>()->Set(float(cv));
		Look("ConsulenteElaborazioni");
	}
}

TEST_P(DrawerLegibility, InventoryAndPlans) {
	// Shows the plan of every part that needs adapting at that moment. It reads the session anew
	// on each call, so the second call sees the inventory filled in between.
	const auto lookAtPlans = [this] {
		for (const PartPtr& part : DatabaseManager::AllParts()) {
			if (!AdaptationPlan::For(session.get(), part).NeedsAdaptation()) continue;
			AdaptationPlanUI::Show(part, nullptr);
			Look("PianoAdattamento");
		}
		AdaptationPlanUI::Hide();
	};
	lookAtPlans(); // with nothing at hand, then with everything
	// Every part goes in twice, once new without wear and once used with 40% wear, so that the
	// lists below are as long and as varied as they can get.
	for (const PartPtr& part : DatabaseManager::AllParts())
		for (const bool used : {false, true}) session->save->AddItem(part->id, used ? 40 : 0)->used = used;
	lookAtPlans();

	game.Click("INVENTARIO");
	game.Seconds(1);
	auto& inventory = *Engine::Scenes::First<InventoryUI>();
	for (int category = 0; category < InventoryUI::CatCount; ++category) {
		inventory.OpenCategoryForTest(category);
		Look("InventarioUI");
	}
	// With no node installed any more, the engine lies in pieces and the trolley has its longest
	// list.
	session->state->assembly->installed.clear();
	game.Frames(2);
	inventory.OpenCategoryForTest(InventoryUI::TrolleyCat);
	// Guards the check after it: an empty trolley would pass as legible without showing anything.
	EXPECT_GT(inventory.RowCount, 100);
	Look("InventarioUI");
}

TEST_P(DrawerLegibility, InstalledParts) {
	// Level 0 stands for the scooter as the scene brings it; the others are applied one after the
	// other to the same session.
	for (const int level : {0, 1, 4, 7}) {
		if (level > 0) session->ApplyLevelPreset(*session->db->Level(level));
		InstalledPartsSheet::Open();
		Look("SchedaPezziMontati");
	}
}

TEST_P(DrawerLegibility, SparkPlug) {
	game.Click("CANDELA");
	game.Seconds(1);
	Look("SparkPlugReaderUI");
	SparkPlugHistory& plug = *session->state->plug;
	for (const float afr : {11.f, 12.f, 13.f, 14.f, 15.f}) {
		// The weighted sum is ratio times seconds, so 10 * 11 = 110 over 10 seconds under load
		// reads as a mean of 11. Assigning the whole struct also resets the fields not named here.
		plug = {.afrWeighted = 10 * afr, .loadTime = 10, .runTime = 10};
		game.Click("Svita");
		Look("SparkPlugReaderUI");
	}
	// A pointer to member picks one cause for each round. The plug is reset first, so that no
	// earlier cause is left over, and then gets 5 seconds of this one.
	for (float SparkPlugHistory::*cause :
		 {&SparkPlugHistory::detonationTime, &SparkPlugHistory::oilTime, &SparkPlugHistory::oilRichTime}) {
		plug = {.afrWeighted = 100, .loadTime = 10, .runTime = 10};
		plug.*cause = 5;
		game.Click("Svita");
		Look("SparkPlugReaderUI");
	}
}

TEST_P(DrawerLegibility, Departments) {
	game.Click("REPARTI");
	game.Seconds(1);
	for (const char* part :
		 {"", "carburatore_dell_orto_dell_orto_phbl_24", "filtro_vari_tromboncino_d_aspirazione_aperto"}) {
		// The empty id leaves the carburettor as it is; the filter is then added on top of the
		// carburettor from the round before.
		if (*part) AllodolaBuildFactory::InstallPart(*session->save, *session->vehicle, part);
		for (const float oil : {1.f, 2.f, 5.f}) {
			session->SetOil(oil);
			Look("RepartiUI");
		}
	}

	ChassisState& frame = *session->state->chassis;
	// All the frame's faults at once, with a negative figure of two digits before the comma, to
	// make the report long.
	frame.cracked = frame.bent = true;
	frame.misalignMm = -12.34f;
	frame.stress = 1;
	game.Click("Banco dima");
	Look("RepartiUI");
	game.Click("MontaDima");
	// Welding takes a held button rather than a click, and the jig is mounted before it.
	game.Hold("SaldaCrepe", 1);
	Look("RepartiUI");

	frame.needsPaint = true;
	AllodolaBuildFactory::InstallPart(*session->save, *session->vehicle, "cerchi_lega_10r_oro");
	session->state->paint->rimColor = "Azzurro Cina";
	game.Click("SubVerniciatura");
	Look("RepartiUI");
	for (const char* press : {"Grigio Antracite", "Finitura", "Bicolore", "SecondoColore", "NumeroPiu"})
		game.Click(press);
	// Every seat in the catalogue is fitted in turn, since the department's texts change with the
	// seat's name.
	for (const PartPtr& seat : DatabaseManager::AllParts()) {
		if (PartFunction(seat.get()) != PartFunctions::Seat) continue;
		AllodolaBuildFactory::InstallPart(*session->save, *session->vehicle, seat->id);
		Look("RepartiUI");
	}
}

TEST_P(DrawerLegibility, AssemblyGuide) {
	game.Click("Mostra dettaglio");
	game.Seconds(1);
	Look("DettaglioMaestro");
	session->vehicle->SetFailure(EngineFailure::Seizure);
	AssemblyProgress& assembly = *session->state->assembly;
	assembly.installed.clear();
	game.Click("MontaSmonta"); // else the bench chooses the phase
	int steps = 0;
	for (int phase = AssemblyPhase::Body; phase <= AssemblyPhase::Frame; ++phase) {
		game.Click("Fase" + std::to_string(phase));
		// Walks the phase step by step: the current step is looked at and then recorded as
		// installed, which makes the session hand out the next one. Without that record the loop
		// would not end; it stops when the phase has no step left.
		for (; const NodePtr next = session->CurrentStep(phase); ++steps) {
			Look("DettaglioMaestro");
			const auto mounted = std::make_shared<InstalledNodeRecord>();
			mounted->nodeId = next->id;
			assembly.installed.push_back(mounted);
		}
	}
	// Makes sure that the walk really went through the guide and didn't end early with little to
	// look at.
	EXPECT_GT(steps, 200);
	for (int component = 0; component < GuideTools::ReplaceCount; ++component) {
		GuideTools::StartReplace(component);
		Look("DettaglioMaestro");
	}

	// Files one report for each fault after value 0, with a five-digit engine speed and marked
	// fatal, so that the texts come out long.
	for (int fault = 1; fault <= int(FaultType::DirtyIntakeWear); ++fault) {
		const DiagnosisPtr report = session->diag->Describe(FaultType(fault), *session->build);
		report->rpm = 10000;
		report->fatal = true;
		session->diag->File(report);
	}
	game.Click("ReportDiagnosi");
	// One press for each filed report, which takes the page through the whole list.
	for (size_t i = 0; i < session->state->reports.size(); ++i) {
		Look("MasterMechanicHUD");
		game.Click("Prec");
	}
}

// Six tests on three screens make 18 runs. The widths differ far more than the heights, from 1280
// by 800 to 2340 by 1080.
INSTANTIATE_TEST_SUITE_P(Screens, DrawerLegibility,
						 testing::Values(std::pair{1280, 800}, std::pair{1920, 1080}, std::pair{2340, 1080}));
