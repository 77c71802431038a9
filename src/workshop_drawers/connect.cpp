/*
 * Fills the hooks of the workshop's screen builder, its bench and the gamepad focus with functions
 * of the drawers. Connecting builds no drawer yet: the build functions run when their hook is
 * called with a screen. ConnectWorkshopDrawers therefore has to run before those hooks are needed.
 */
#include "workshop_drawers/connect.h"

#include "ui_input/adaptation/gamepad_focus.h"
#include "workshop_drawers/departments/departments_drawer.h"
#include "workshop_drawers/dyno_drawer.h"
#include "workshop_drawers/guide/assembly_guide.h"
#include "workshop_drawers/inventory/inventory_drawer.h"
#include "workshop_drawers/parts/installed_parts_sheet.h"
#include "workshop_drawers/shop/tuning_shop.h"
#include "workshop_drawers/spark_plug_drawer.h"
#include "workshop_scene/bench/pad_bench.h"

namespace Torvella::AllodolaSim {

static void ConnectShop() {
	// Static, so that both functions below reach the same handle without capturing it; building a
	// shop again replaces what it points to.
	static Engine::Handle<TuningShopUI> shop; // of the present workshop
	WorkshopUIBuilder::BuildShop.Set([](Node& screen) {
		shop = TuningShopUI::Build(screen);
		return shop.Get();
	});
	// The handle is tested first, because the question may come while there is no shop.
	WorkshopBenchController::ShopTakesBack.Set([] { return shop && !shop->InList(); });
}

static void ConnectInstalledParts() {
	WorkshopUIBuilder::OpensInstalledParts.Set(
		[](Engine::Button& button) { button.node().Add<InstalledPartsButton>(); });
	SmartGamepadFocusManager::InstalledPartsButton.Set(InstalledPartsButton::Shown);
}

void ConnectWorkshopDrawers() {
	WorkshopUIBuilder::BuildDynoDrawer.Set([](Node& screen) { return &DynoTelemetryUI::Build(screen); });
	WorkshopUIBuilder::BuildSparkPlugDrawer.Set([](Node& screen) { return &SparkPlugReaderUI::Build(screen); });
	WorkshopUIBuilder::BuildDepartments.Set([](Node& screen) { return &WorkshopDepartmentsUI::Build(screen); });
	WorkshopUIBuilder::BuildGuide.Set([](Node& screen) { return &MasterMechanicHUD::Build(screen); });
	WorkshopUIBuilder::BuildInventory.Set([](Node& screen) { return &InventoryUI::Build(screen); });
	ConnectShop();
	ConnectInstalledParts();
}

} // namespace Torvella::AllodolaSim
