#include <cstdio>
#include <cstdlib>

#include "engine/core/scenes.h"
#include "support/driver.h"
#include "support/gallery/coast_road.h"

/// coast_sheet FOLDER [EVERY] [FROM] [TO] [PRESET]: what a rider sees on the coastal road every 400 m, as pictures
/// "00400.png" in the folder.
int main(int argc, char** argv) {
	using namespace Torvella;
	if (argc < 2) return std::puts("coast_sheet FOLDER [EVERY] [FROM] [TO] [PRESET]"), 1;
	const auto number = [&](int i, int otherwise) { return argc > i ? std::atoi(argv[i]) : otherwise; };
	Engine::Scenes::Register("Coast", [&] { Tests::ShowCoast(float(number(3, 0))); });
	Tests::Driver game("Coast", {.width = 960, .height = 540, .preset = number(5, 3)});
	game.Wait([] { return AllodolaSim::CoastWorld::ReadyAt > 0; }, 60);

	const auto layout = AllodolaSim::CoastLayout::Build();
	for (int s = number(3, 0); s < std::min(number(4, 16600), int(layout->length)); s += std::max(number(2, 400), 1)) {
		Tests::LookAsRider(*Engine::Camera::Main(), *layout->track, float(s));
		game.Seconds(1); // his eyes get used to a tunnel
		char name[20];
		std::snprintf(name, sizeof name, "%05d.png", s);
		if (!game.Picture(std::filesystem::path(argv[1]) / name)) return 1;
	}
}
