// The game's start, up to the menu's first picture. Run with GALLIUM_NOOP=1, a driver that draws nothing. Wanted: 1.5
// s.

#include <benchmark/benchmark.h>

#include "played_game.h"
#include "ui_input/transitions/scene_transition.h"

/// Run once: later starts find models and materials made.
static void FirstPicture(benchmark::State& run) {
	std::optional<PlayedGame> game;
	for (auto _ : run)
		game.emplace(Torvella::AllodolaSim::SceneTransitionManager::HubScene, PlayedGame::Mode::Headless, 1);
	if (!game->started) run.SkipWithError("the engine does not start");
}
BENCHMARK(FirstPicture)->Unit(benchmark::kMillisecond)->Iterations(1)->UseRealTime();
