// Whatever the shop, the inventory and their dialogs say stands whole inside its box, on every kind of screen.

#include "data/catalogue/database_manager.h"
#include "engine/core/scenes.h"
#include "support/driver.h"
#include "support/legibility.h"
#include "workshop_drawers/inventory/inventory_drawer.h"
#include "workshop_drawers/parts/installed_parts_sheet.h"
#include "workshop_drawers/shop/adaptation_dialog.h"
#include "workshop_drawers/shop/tuning_shop.h"
#include "workshop_rules/session/workshop_session.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Engine::Node;
using Tests::ExpectWholeTexts;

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
			if (!ShopCatalog::InCat(part.get(), ShopCatalog::Departments[department].key)) continue;
			shop.SelectForTest(department, part->id);
			Look("Articolo");
			for (const float stroke : PartData::StrokeOptions(part.get())) {
				shop.ChooseStrokeForTest(stroke);
				Look("Articolo");
			}
		}
	}
	game.Click("◄  Elenco");
	game.Click("Consulente");
	for (int cv = 5; cv <= 55; cv += 5) {
		Node::FindActive("CvSlider")->Get<Engine::Slider>()->Set(float(cv));
		Look("ConsulenteElaborazioni");
	}
}

TEST_P(DrawerLegibility, InventoryAndPlans) {
	const auto lookAtPlans = [this] {
		for (const PartPtr& part : DatabaseManager::AllParts()) {
			if (!AdaptationPlan::For(session.get(), part).NeedsAdaptation()) continue;
			AdaptationPlanUI::Show(part, nullptr);
			Look("PianoAdattamento");
		}
		AdaptationPlanUI::Hide();
	};
	lookAtPlans(); // with nothing at hand, then with everything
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
	session->state->assembly->installed.clear();
	game.Frames(2);
	inventory.OpenCategoryForTest(InventoryUI::TrolleyCat);
	EXPECT_GT(inventory.RowCount, 100);
	Look("InventarioUI");
}

TEST_P(DrawerLegibility, InstalledParts) {
	for (const int level : {0, 1, 4, 7}) {
		if (level > 0) session->ApplyLevelPreset(*session->db->Level(level));
		InstalledPartsSheet::Open();
		Look("SchedaPezziMontati");
	}
}

INSTANTIATE_TEST_SUITE_P(Screens, DrawerLegibility,
						 testing::Values(std::pair{1280, 800}, std::pair{1920, 1080}, std::pair{2340, 1080}));
