#include <cstdio>
#include <cstdlib>

#include "engine/core/scenes.h"
#include "support/driver.h"
#include "support/galleries.h"

/// shot SCENE OUT.png [SECONDS] [WIDTH HEIGHT] [PRESET]: a picture of any scene after some seconds of play, for looking
/// at one's own work; without a preset (1 to 4), as a PC with a graphics card draws it. Without arguments it lists the
/// scenes.
int main(int argc, char** argv) {
	using namespace Torvella;
	Tests::RegisterGalleries();
	Tests::Driver::Options options{.preset = argc > 6 ? std::atoi(argv[6]) : 3};
	if (argc > 5) options.width = std::atoi(argv[4]), options.height = std::atoi(argv[5]);
	if (argc < 3) {
		options.pictures = false;
		Tests::Driver game("", options);
		for (const std::string& name : Engine::Scenes::Names()) std::printf("%s\n", name.c_str());
		return argc > 1;
	}
	Tests::Driver game(argv[1], options);
	if (Engine::Scenes::ActiveName() != argv[1]) {
		std::fprintf(stderr, "There is no scene '%s'.\n", argv[1]);
		return 1;
	}
	game.Seconds(argc > 3 ? std::atof(argv[3]) : 2);
	return game.Picture(argv[2]) ? 0 : 1;
}
