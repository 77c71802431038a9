// The frame loop's own share of a frame, and look-ups in a large scene.
#include <benchmark/benchmark.h>

#include "engine/core/loop.h"
#include "engine/core/node.h"

using namespace Torvella::Engine;

class Idle : public Component {
public:
	void OnFrame() override { benchmark::ClobberMemory(); }
};

/// Ten thousand nodes in groups of a hundred.
static void FillScene() {
	for (int group = 0; group < 100; ++group) {
		Node& parent = Node::Create("group");
		for (int i = 0; i < 100; ++i) Node::Create("node " + std::to_string(group * 100 + i), &parent).Add<Idle>();
	}
}

static void FrameOf10000Components(benchmark::State& state) { // budget: 0.2 ms
	FillScene();
	for (auto _ : state) Loop::Frame(0, false);
	Loop::Shutdown();
}
BENCHMARK(FrameOf10000Components)->Unit(benchmark::kMicrosecond);

static void FindLastOf10000(benchmark::State& state) {
	FillScene();
	for (auto _ : state) benchmark::DoNotOptimize(Node::FindActive("node 9999"));
	Loop::Shutdown();
}
BENCHMARK(FindLastOf10000)->Unit(benchmark::kMicrosecond);

static void CreateAndDestroy10000(benchmark::State& state) {
	for (auto _ : state) {
		FillScene();
		Loop::Shutdown();
	}
}
BENCHMARK(CreateAndDestroy10000)->Unit(benchmark::kMillisecond);
