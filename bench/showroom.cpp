// The hub's showroom with seven scooters and the mirror floor. Run with GALLIUM_NOOP=1, a driver that draws nothing.
// Wanted: the first picture within 1.5 s, a frame below 4 ms.

#include <filesystem>

#include <benchmark/benchmark.h>

#include "app/start_up.h"
#include "data/catalogue/database_manager.h"
#include "engine/core/log.h"
#include "engine/core/loop.h"
#include "engine/engine.h"
#include "hub/showroom/parked_vehicles.h"
#include "simulation/engine/build_factory.h"
#include "ui_input/adaptation/quality_manager.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;

namespace {

/// Kept in a folder that goes with it.
class Showroom {
public:
	explicit Showroom(QualityPreset quality) {
		Engine::Log::SetPrinted(Engine::Log::Level::Error);
		std::filesystem::remove_all(folder);
		Engine::Files::SetDataFolder(folder);
		static const bool connected = (App::Connect(), true);
		started = connected && Engine::StartEngine(Engine::Graphics::Mode::Headless, 1280, 800);
		if (!started) return;
		AdaptiveQualityManager::SetPreset(quality);
		Engine::Node::Create("MainCamera").Add<Engine::Camera>();
		HubShowroom& room = HubShowroom::Create();

		const SavePtr career = SaveData::CreateNew();
		const OwnedVehiclePtr own = AllodolaBuildFactory::PlayerAllodola(*career);
		career->activeVehicleUid = own->uid;
		for (int i = 0; i < 6; ++i) career->CreateVehicle(own->vehicleId, 100, 0);
		const auto database = AllodolaSimDatabase::Load();
		room.SetVehicle(*DatabaseManager::GetVehicle(own->vehicleId), &own->disassembly, career, own, *database);
		RealMultiVehicleShowroom::Ensure(&room)->Refresh(career, *database, room.LowEnd());
	}
	~Showroom() {
		Engine::Loop::Shutdown();
		Engine::StopEngine();
		std::filesystem::remove_all(folder);
	}
	bool started = false;

private:
	const std::filesystem::path folder = std::filesystem::temp_directory_path() / "allodola-bench-showroom";
};

/// From the start of the engine on. The first benchmark, and run once: later starts find models and materials made.
void FirstPicture(benchmark::State& run) {
	std::optional<Showroom> showroom;
	for (auto _ : run) {
		showroom.emplace(QualityPreset::Balanced);
		Engine::Loop::Frame(1 / 60.0);
	}
}
BENCHMARK(FirstPicture)->Unit(benchmark::kMillisecond)->Iterations(1)->UseRealTime();

void FrameDrawn(benchmark::State& run, QualityPreset quality) {
	const Showroom showroom(quality);
	if (!showroom.started) return run.SkipWithError("the engine does not start");
	for (int i = 0; i < 120; ++i) Engine::Loop::Frame(1 / 60.0); // probe taken, scooters placed
	for (auto _ : run) Engine::Loop::Frame(1 / 60.0);
	run.counters["colour draws"] = Engine::Graphics::LastFrame().colourDraws;
	run.counters["shadow draws"] = Engine::Graphics::LastFrame().shadowDraws;
}
BENCHMARK_CAPTURE(FrameDrawn, Balanced, QualityPreset::Balanced)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(FrameDrawn, MaxPC, QualityPreset::MaxPC)->Unit(benchmark::kMillisecond);

} // namespace
