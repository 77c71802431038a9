#include <cstdio>
#include <cstdlib>

#include "support/mechanic.h"
#include "workshop_rules/workshop_session.h"
#include "workshop_scene/bench/engine_bench.h"

/// tour FOLDER [WIDTH HEIGHT] [PRESET]: pictures of the workshop as a player meets it: the dyno with its curves, the
/// engine coming apart and going together, questions of the master's. `shot Garage_Station_0` … 6 shows the stations.
int main(int argc, char** argv) {
	using namespace Torvella;
	using namespace Torvella::AllodolaSim;
	if (argc < 2) return std::puts("tour FOLDER [WIDTH HEIGHT] [PRESET]"), 1;
	const std::filesystem::path folder = argv[1];
	std::filesystem::create_directories(folder);
	Tests::Driver::Options options{.preset = argc > 4 ? std::atoi(argv[4]) : 3};
	if (argc > 3) options.width = std::atoi(argv[2]), options.height = std::atoi(argv[3]);
	Tests::Driver game("Garage_Allodola_Workshop", options);
	Tests::Mechanic mechanic(game);
	const auto take = [&](const std::string& name) {
		game.Picture(folder / (name + ".png"));
		std::puts(name.c_str());
	};
	const auto mounted = [] { return WorkshopSession::Current()->state->assembly->installed.size(); };
	game.Seconds(1.5);
	take("00_start");

	game.Click("BANCO PROVA");
	game.Seconds(1);
	game.Click("LANCIO");
	game.Seconds(4);
	take("20_dyno_running");
	game.WaitFor("Lancio completato", 120);
	game.Seconds(1);
	take("21_dyno_curves");
	game.Click("BANCO PROVA");
	game.Seconds(1);

	// The engine comes apart; every so many parts a picture.
	mechanic.TakeApart(true);
	game.Seconds(2);
	take("30_taking_apart");
	const size_t whole = mounted();
	for (const size_t left : {whole - 12, whole - 60, whole - 130, size_t(30)}) {
		for (int presses = 0; mounted() > left && presses < 2000; ++presses) {
			const NodePtr part = EngineBenchDirect::Instance()->WorkTarget();
			if (part && part->phase < 3)
				mechanic.GoToArea(0); // the engine is out of the frame: on to the stand
			else if (!mechanic.Step())
				break;
		}
		game.Seconds(2);
		take("31_parts_left_" + std::to_string(mounted()));
	}

	// And together again: the moments between the presses.
	mechanic.TakeApart(false);
	game.Seconds(2);
	take("40_building_up");
	for (int presses = 0, pictures = 0; pictures < 8 && presses < 60; ++presses) {
		if (!mechanic.Step()) break;
		if (presses % 4 == 1) {
			game.Seconds(0.7);
			take("41_step_" + std::to_string(presses));
			++pictures;
		}
	}
}
