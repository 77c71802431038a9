// What slides into the workshop's screen. Run with GALLIUM_NOOP=1, a driver that draws nothing. Wanted: to open a
// drawer or another department below 16 ms; a frame with the shop open and its preview turning below 4 ms.

#include <benchmark/benchmark.h>

#include "data/catalogue/database_manager.h"
#include "played_game.h"
#include "workshop_drawers/inventory/inventory_drawer.h"
#include "workshop_drawers/shop/tuning_shop.h"
#include "workshop_rules/session/workshop_session.h"
#include "workshop_scene/workshop_screen.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;

namespace {

/// With one of every part in the inventory.
class Workshop : public PlayedGame {
public:
	Workshop() : PlayedGame("Garage_Allodola_Workshop", Mode::Headless, 60) {
		SaveData& career = *WorkshopSession::Current()->save;
		for (const PartPtr& part : DatabaseManager::AllParts()) career.AddItem(part->id);
		screen = Engine::Scenes::First<WorkshopUIManager>();
	}
	WorkshopUIManager* screen;
};

void OpenDrawer(benchmark::State& run, int tab) {
	const Workshop workshop;
	workshop.screen->ShowTab(tab);
	workshop.Frames(30);
	for (auto _ : run) {
		run.PauseTiming();
		workshop.screen->ShowTab(WorkshopTab::Bench);
		workshop.Frames(30);
		run.ResumeTiming();
		workshop.screen->ShowTab(tab);
		workshop.Frames(1);
	}
}
BENCHMARK_CAPTURE(OpenDrawer, Shop, WorkshopTab::Shop)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(OpenDrawer, Inventory, WorkshopTab::Inventory)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(OpenDrawer, SparkPlug, WorkshopTab::SparkPlug)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(OpenDrawer, Departments, WorkshopTab::Departments)->Unit(benchmark::kMillisecond);

/// The next one each time, with its list.
void ChangeDepartment(benchmark::State& run) {
	const Workshop workshop;
	workshop.screen->ShowTab(WorkshopTab::Shop);
	workshop.Frames(30);
	auto& shop = *Engine::Scenes::First<TuningShopUI>();
	int department = 0;
	for (auto _ : run) {
		shop.OpenCategoryForTest(++department % ShopCatalog::DepartmentCount);
		workshop.Frames(1);
	}
}
BENCHMARK(ChangeDepartment)->Unit(benchmark::kMillisecond);

void FrameWithGuide(benchmark::State& run) {
	const Workshop workshop;
	workshop.screen->canvas.hud->SetDetail(true);
	workshop.Frames(30);
	for (auto _ : run) workshop.Frames(1);
}
BENCHMARK(FrameWithGuide)->Unit(benchmark::kMillisecond);

void FrameWithPreview(benchmark::State& run) {
	const Workshop workshop;
	workshop.screen->ShowTab(WorkshopTab::Shop);
	workshop.Frames(30);
	Engine::Scenes::First<TuningShopUI>()->SelectForTest(0, "cil_polini130ghisaaspcarter");
	workshop.Frames(30);
	for (auto _ : run) workshop.Frames(1);
}
BENCHMARK(FrameWithPreview)->Unit(benchmark::kMillisecond);

} // namespace
