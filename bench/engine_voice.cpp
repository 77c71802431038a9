// One engine's sound, a second of it in buffers of 1024 frames. Wanted, on one core: below 12 ms.

#include <benchmark/benchmark.h>

#include "simulation/running/engine_diagnostics.h"
#include "simulation/running/sound_synthesis.h"

using namespace Torvella;

namespace {

void OneSecond(benchmark::State& state) {
	EngineSoundSynth voice;
	voice.exhaustKind = ExhaustKind::Espansione;
	LiveEngineState live;
	live.afr = 15; // it ticks, rings and bangs all the time
	live.chtC = 200;
	live.detonating = live.backfire = state.range(0) != 0;
	std::vector<float> buffer(2 * 1024);
	for (auto _ : state)
		for (int frames = 0; frames < 48000; frames += 1024) {
			voice.SetEngine(true, 9000, 1, live);
			voice.Fill(buffer, 2);
			benchmark::DoNotOptimize(buffer.data());
		}
}
BENCHMARK(OneSecond)->ArgName("detonating")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

} // namespace
