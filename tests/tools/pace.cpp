#include <chrono>
#include <cstdio>
#include <cstdlib>

#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "engine/render/camera.h"
#include "engine/render/graphics.h"
#include "support/driver.h"
#include "support/galleries.h"
#include "ui_input/adaptation/quality_manager.h"

/// pace SCENE PRESET [OUT.png]: how long this machine takes to draw a frame of 1280 x 720 at a quality preset (1 =
/// lowest, 4 = highest), with the processor if it has no graphics card; and what that looks like. Run it while nothing
/// else runs.
int main(int argc, char** argv) {
	using namespace Torvella;
	using AllodolaSim::AdaptiveQualityManager;
	if (argc < 3) return std::puts("pace SCENE PRESET [OUT.png]"), 1;
	Tests::RegisterGalleries();
	Tests::Driver game(argv[1], {1280, 720, true});
	AdaptiveQualityManager::SetPreset(AllodolaSim::QualityPreset(std::atoi(argv[2])));
	AdaptiveQualityManager::I().Apply();

	const auto draw = [] {
		if (Engine::Camera* camera = Engine::Camera::Main()) camera->node().RotateAbout({}, Engine::Up, 0.01f);
		Engine::Loop::Frame(1 / 60.0);
		Engine::Graphics::ReadScreen(); // waits until it is there
	};
	for (int i = 0; i < 5; ++i) draw();
	constexpr int Frames = 40;
	const auto start = std::chrono::steady_clock::now();
	for (int i = 0; i < Frames; ++i) draw();
	const std::chrono::duration<double, std::milli> taken = std::chrono::steady_clock::now() - start;
	std::printf("%.1f ms a frame, %.0f frames a second\n", taken.count() / Frames, Frames * 1000 / taken.count());
	return argc > 3 && !game.Picture(argv[3]);
}
