// The processor's share of the post effects: at most 0.3 ms a frame for all of them. Run with GALLIUM_NOOP=1, see
// draws.cpp.

#include <benchmark/benchmark.h>

#include "engine/core/loop.h"
#include "engine/render/camera.h"
#include "engine/render/graphics.h"
#include "engine/render/light.h"
#include "engine/render/post_volume.h"

using namespace Torvella::Engine;

/// One after the other, then all together.
static void Effects(benchmark::State& state) {
	if (!Graphics::Start(Graphics::Mode::Headless, 1280, 800)) return state.SkipWithError("no OpenGL");
	Camera& camera = Node::Create("MainCamera").Add<Camera>();
	camera.node().SetPosition({0, 0, -3});
	Node::Create("Lamp").Add<Light>().node().SetPosition({0, 2, 0});
	MeshRenderer::Create("Ball", nullptr, Mesh::Sphere(), {Material::Create("Steel", {0.7f, 0.7f, 0.7f}, 1, 0.9f)});

	const int64_t which = state.range(0);
	Quality::Current().samples = 1;
	Quality::Current().ambientOcclusion = which == 1 || which == 5;
	camera.smoothing = which == 4 || which == 5 ? Camera::Smoothing::Fine : Camera::Smoothing::Off;
	PostEffects& effects = Node::Create("Volume").Add<PostVolume>().effects;
	if (which == 2 || which == 5) effects.bloomIntensity = 0.5f;
	if (which == 3 || which == 5) effects.depthOfField = true;
	if (which == 5) effects.vignette = effects.grain = 0.2f;
	for (auto _ : state) {
		if (which == 5) effects.exposure = float(state.iterations() % 7) / 10; // as where volumes fade into each other
		Loop::Frame(1 / 60.0);
	}
	const char* const Names[] = {"none", "ambient occlusion", "bloom", "depth of field", "smooth edges", "all"};
	state.SetLabel(Names[which]);
	Quality::Current() = {};
	Loop::Shutdown();
	Graphics::Stop();
}
BENCHMARK(Effects)->DenseRange(0, 5)->Unit(benchmark::kMillisecond);
