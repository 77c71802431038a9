#include <cstdio>
#include <cstdlib>

#include "engine/core/scenes.h"
#include "support/driver.h"
#include "workshop_scene/lift/frame_tab.h"

using namespace Torvella;

/// lift FOLDER [WIDTH HEIGHT] [PRESET]: pictures of the scooter as it comes apart on the lift.
int main(int argc, char** argv) {
	if (argc < 2) return std::puts("lift FOLDER [WIDTH HEIGHT] [PRESET]"), 1;
	const std::filesystem::path folder = argv[1];
	std::filesystem::create_directories(folder);
	Tests::Driver::Options options{.preset = argc > 4 ? std::atoi(argv[4]) : 3};
	if (argc > 3) options.width = std::atoi(argv[2]), options.height = std::atoi(argv[3]);
	Tests::Driver game("Garage_Allodola_Workshop", options);
	game.Seconds(1);
	const auto take = [&](const std::string& name) {
		game.Seconds(1.5);
		game.Picture(folder / (name + ".png"));
		std::puts(name.c_str());
	};
	game.Click("TELAIO");
	take("10_whole");
	auto& hands = *Engine::Scenes::First<DirectInteraction>();
	hands.SelectPart("ALD_cofano_dx");
	take("11_part");
	hands.SelectFastener("ALD_cofano_dx__vite_01");
	take("12_screw");
	const auto eye = Engine::Camera::Main()->node().Position();
	const auto to = hands.View()->Find("ALD_cofano_dx__vite_01")->Position();
	std::printf("eye %f %f %f to %f %f %f\n", eye.x, eye.y, eye.z, to.x, to.y, to.z);
	for (auto* r : Engine::Scenes::All<Engine::MeshRenderer>()) {
		const Engine::Ray ray{eye, Engine::Normalise(to - eye)};
		const float d = Hit(ray, r->Bounds());
		if (d >= 0 && d < 0.5f) {
			std::string path;
			for (const Engine::Node* n = &r->node(); n; n = n->Parent()) path = n->name + "/" + path;
			const auto size = r->Bounds().Size();
			std::printf("%s %f  %f %f %f\n", path.c_str(), d, size.x, size.y, size.z);
		}
	}
	return 0;
}
