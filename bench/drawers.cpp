// What slides into the workshop's screen. Run with GALLIUM_NOOP=1, a driver that draws nothing. Wanted: to open a
// drawer or another department below 16 ms; a frame with the shop open and its preview turning below 4 ms.

#include <filesystem>

#include <benchmark/benchmark.h>

#include "app/start_up.h"
#include "data/catalogue/database_manager.h"
#include "engine/core/log.h"
#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "engine/engine.h"
#include "workshop_drawers/inventory/inventory_drawer.h"
#include "workshop_drawers/shop/tuning_shop.h"
#include "workshop_rules/session/workshop_session.h"
#include "workshop_scene/workshop_screen.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;

namespace {

/// The workshop on a new career, with one of every part in the inventory.
class Workshop {
public:
	Workshop() {
		Engine::Log::SetPrinted(Engine::Log::Level::Error);
		std::filesystem::remove_all(folder);
		Engine::Files::SetDataFolder(folder);
		static const bool connected = (App::Connect(), true);
		if (connected) Engine::StartEngine(Engine::Graphics::Mode::Headless, 1280, 800);
		App::BeforeFirstScene();
		Engine::Scenes::LoadNow("Garage_Allodola_Workshop");
		App::AfterFirstScene();
		Frames(60);
		SaveData& career = *WorkshopSession::Current()->save;
		for (const PartPtr& part : DatabaseManager::AllParts()) career.AddItem(part->id);
		screen = Engine::Scenes::First<WorkshopUIManager>();
	}
	~Workshop() {
		Engine::Loop::Shutdown();
		Engine::StopEngine();
		std::filesystem::remove_all(folder);
	}
	static void Frames(int count) {
		while (count-- > 0) Engine::Loop::Frame(1 / 60.0);
	}
	WorkshopUIManager* screen;

private:
	const std::filesystem::path folder = std::filesystem::temp_directory_path() / "allodola-bench-drawers";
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
