// The engine bench in the whole workshop. Wanted: from letting go of the wrench to the saved result below 12 ms, so
// that no tightened bolt drops a frame.

#include <filesystem>

#include <benchmark/benchmark.h>

#include "app/start_up.h"
#include "engine/core/log.h"
#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "engine/engine.h"
#include "workshop_scene/bench/engine_bench.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Engine::Node;

namespace {

constexpr std::string_view Nut = "dado_testata_4"; // 14 to 16 Nm

/// The workshop on a new career, kept in a folder that goes with it.
class Workshop {
public:
	Workshop() {
		Engine::Log::SetPrinted(Engine::Log::Level::Error);
		std::filesystem::remove_all(folder);
		Engine::Files::SetDataFolder(folder);
		static const bool connected = (App::Connect(), true);
		started = connected && Engine::StartEngine(Engine::Graphics::Mode::None, 1280, 800);
		App::BeforeFirstScene();
		Engine::Scenes::LoadNow("Garage_Allodola_Workshop");
		App::AfterFirstScene();
		Frames(30);
	}
	~Workshop() {
		Engine::Loop::Shutdown();
		Engine::StopEngine();
		std::filesystem::remove_all(folder);
	}
	static void Frames(int count) {
		while (count-- > 0) Engine::Loop::Frame(1 / 60.0);
	}
	static void Press(std::string_view marker) {
		EngineBenchDirect::Instance()->PointerDown(
			Node::FindActive(marker)->Get<Engine::UiTransform>()->OnScreen().Centre());
	}
	bool started = false;

private:
	const std::filesystem::path folder = std::filesystem::temp_directory_path() / "allodola-bench-workshop";
};

void TightenBolt(benchmark::State& run) {
	const Workshop workshop;
	if (!workshop.started) return run.SkipWithError("the engine does not start");
	const SessionPtr session = WorkshopSession::Current();
	EngineBenchDirect& bench = *EngineBenchDirect::Instance();
	const int from = session->blueprint->Find(Nut)->installationOrderIndex;
	std::erase_if(session->state->assembly->installed, [&](const InstalledPtr& record) {
		const NodePtr node = session->blueprint->Find(record->nodeId);
		return node && node->installationOrderIndex >= from;
	});
	for (auto _ : run) {
		run.PauseTiming();
		session->state->assembly->Remove(Nut);
		workshop.Frames(90); // it flies back to the trolley
		for (const char* marker : {"Marcatore_Prendi", "Marcatore_MontaQui", "Marcatore_Chiave"}) {
			workshop.Press(marker);
			workshop.Frames(2);
		}
		while (bench.TorqueNm() < 15) workshop.Frames(1);
		run.ResumeTiming();
		bench.PointerUp({});
		workshop.Frames(1);
		if (!session->state->assembly->IsInstalled(Nut)) return run.SkipWithError("not tightened");
	}
}
BENCHMARK(TightenBolt)->Unit(benchmark::kMillisecond);

void FrameAtRest(benchmark::State& run) { // without drawing
	const Workshop workshop;
	for (auto _ : run) workshop.Frames(1);
}
BENCHMARK(FrameAtRest)->Unit(benchmark::kMillisecond);

} // namespace
