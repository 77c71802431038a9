// The porting bench at work. Run with GALLIUM_NOOP=1, a driver that draws nothing. Wanted: a frame while grinding the
// largest bore below 4 ms.

#include <benchmark/benchmark.h>

#include "classic/porting/dremel_screen.h"
#include "played_game.h"

using namespace Torvella;

/// The burr wanders along the exhaust's top, with the jig, so that it always cuts.
static void FrameWhileGrinding(benchmark::State& run) {
	constexpr const char* LargestBore = "cil_proto_bfax288_h2o";
	const PlayedGame game("Main", PlayedGame::Mode::Headless);
	GameApp& app = *Engine::Scenes::First<GameApp>();
	for (const std::string_view tool : {DremelBench::ToolPartId, DremelBench::KindPartId[2], DremelBench::JigPartId})
		app.save->AddItem(std::string(tool));
	DremelScreen& screen = app.Screen<DremelScreen>();
	app.SetScr(GameApp::Scr::Dremel);
	std::string reason;
	if (!screen.dremel.Begin(app.save, app.save->AddItem(LargestBore), reason))
		return run.SkipWithError(reason.c_str());
	screen.contactLock = true;
	game.Frames(30);
	int frame = 0;
	for (auto _ : run) {
		screen.burrMm = {float(++frame % 400) / 20 - 10, screen.dremel.Exhaust().origTop};
		game.Frames(1);
	}
}
BENCHMARK(FrameWhileGrinding)->Unit(benchmark::kMillisecond);
