// A buffer of 1024 frames with eight clips that play at other speeds than they were recorded: 21.3 ms of sound.
// Wanted: below 2 % of that, 0.43 ms.

#include <benchmark/benchmark.h>

#include "engine/audio/audio.h"
#include "engine/core/scene_tree.h"

using namespace Torvella::Engine;

namespace {

void MixEightClips(benchmark::State& state) {
	static constexpr size_t Frames = 1024;
	std::vector<float> wave(Audio::SampleRate);
	for (size_t i = 0; i < wave.size(); ++i) wave[i] = 0.1f * std::sin(float(i) * 0.05f);
	const AudioClipPtr clip = AudioClip::Create("wave", std::move(wave), 44100);
	Node& scooter = Node::Create("scooter");
	for (int i = 0; i < 8; ++i) {
		AudioSource& source = scooter.Add<AudioSource>();
		source.clip = clip;
		source.loop = true;
		source.pitch = 0.7f + 0.1f * float(i);
		source.spatialBlend = 0.5f;
		source.Play();
	}
	std::vector<float> buffer(2 * Frames);
	for (auto _ : state) {
		Audio::Render(buffer);
		benchmark::DoNotOptimize(buffer.data());
	}
	const double duration = double(Frames) / Audio::SampleRate; // s
	state.counters["% of its duration"] = benchmark::Counter(duration / 100 * double(state.iterations()),
															 benchmark::Counter::kIsRate | benchmark::Counter::kInvert);
	SceneTree::DestroyAll();
}
BENCHMARK(MixEightClips)->Unit(benchmark::kMicrosecond);

} // namespace
