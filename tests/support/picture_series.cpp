#include "support/picture_series.h"

#include <cstdio>
#include <cstdlib>

#include "engine/core/loop.h"
#include "ui_input/transitions/scene_transition.h"

namespace Torvella::Tests {

PictureSeries::PictureSeries(int argc, char** argv) {
	if (argc < 2) {
		std::printf("%s FOLDER [WIDTH HEIGHT] [PRESET]\n", argv[0]);
		std::exit(1);
	}
	folder = argv[1];
	std::filesystem::create_directories(folder);
	if (argc > 3) options.width = std::atoi(argv[2]), options.height = std::atoi(argv[3]);
	options.preset = argc > 4 ? std::atoi(argv[4]) : 3;
}

Driver& PictureSeries::Play(std::string_view scene) {
	game.reset(); // there is only one at a time
	game = std::make_unique<Driver>(scene, options);
	game->Seconds(1);
	return *game;
}

void PictureSeries::Snap(const std::string& name) {
	while (AllodolaSim::SceneTransitionManager::Busy()) Engine::Loop::Frame(0.1); // until drawn frames have its shaders
	game->MouseTo({300, 12}); // on the bar of hints the pointer hides nothing
	game->Picture(folder / (name + ".png"));
	std::puts(name.c_str());
}

void PictureSeries::Take(const std::string& name) {
	game->Seconds(1.5);
	Snap(name);
}

void PictureSeries::See(std::string_view press, const std::string& name) {
	game->Click(press);
	Take(name);
}

} // namespace Torvella::Tests
