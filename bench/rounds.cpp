// Twenty rounds of showroom, workshop, coast and porting bench, drawn by the processor (LIBGL_ALWAYS_SOFTWARE=1).
// Wanted: after the last no more memory than after the second. "resident" is what the system counts, "heap" what is in
// use of it; MB.

#include <fstream>

#include <malloc.h>
#include <unistd.h>

#include <benchmark/benchmark.h>

#include "classic/shell/game_app.h"
#include "coast/world/coast_world.h"
#include "data/career/workshop_file.h"
#include "engine/core/system.h"
#include "played_game.h"
#include "ui_input/transitions/scene_transition.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;

namespace {

void Enter(std::string_view scene) {
	Engine::Scenes::LoadNow(scene);
	for (int i = 0; i < 30; ++i) Engine::Loop::Frame(1 / 60.0, false);
	while (scene == WorkshopSaveSystem::RaceScene && CoastWorld::ReadyAt == 0) Engine::Loop::Frame(1 / 60.0, false);
	PlayedGame::Frames(2);
}

double ResidentMb() {
	size_t whole = 0, resident = 0;
	std::ifstream("/proc/self/statm") >> whole >> resident;
	return double(resident) * double(sysconf(_SC_PAGESIZE)) / 1e6;
}

void Rounds(benchmark::State& run) {
	Engine::System::KeepFreedMemory({.keptMB = 64, .stepMB = 4, .largestMB = 64}); // as the game begins
	const PlayedGame game("", PlayedGame::Mode::Headless, 0);
	if (!game.started) return run.SkipWithError("no pictures to be had here");
	WorkshopSaveSystem::Sim()->pendingRaceId = "race_testtune";
	int rounds = 0;
	for (auto _ : run) {
		Enter(SceneTransitionManager::HubScene);
		Enter(WorkshopSaveSystem::WorkshopScene);
		Enter(WorkshopSaveSystem::RaceScene);
		GameApp::OpenDremelFromWorkshop = true;
		Enter(WorkshopSaveSystem::ClassicScene);
		if (++rounds != 2 && rounds != run.max_iterations) continue;
		const std::string when = " after " + std::to_string(rounds);
		malloc_trim(0); // what is free and kept for the next scene does not count
		const auto heap = mallinfo2();
		run.counters["heap" + when] = double(heap.uordblks + heap.hblkhd) / 1e6;
		run.counters["resident" + when] = ResidentMb();
	}
}
BENCHMARK(Rounds)->Unit(benchmark::kSecond)->Iterations(20)->UseRealTime();

} // namespace
