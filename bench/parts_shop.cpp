// The classic garage's shop. Run with GALLIUM_NOOP=1, a driver that draws nothing. Wanted: a frame with every part
// listed below 3 ms.

#include <benchmark/benchmark.h>

#include "classic/shell/game_app.h"
#include "played_game.h"

using namespace Torvella;

static void FrameWithEveryPart(benchmark::State& run) {
	const PlayedGame game("Main", PlayedGame::Mode::Headless);
	Engine::Scenes::First<GameApp>()->SetScr(GameApp::Scr::Shop);
	game.Frames(30);
	for (auto _ : run) game.Frames(1);
}
BENCHMARK(FrameWithEveryPart)->Unit(benchmark::kMillisecond);
