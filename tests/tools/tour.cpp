#include <cstdio>
#include <cstdlib>

#include "simulation/engine/build_factory.h"
#include "support/mechanic.h"
#include "workshop_rules/session/workshop_session.h"
#include "workshop_scene/bench/engine_bench.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;

namespace {

const EngineBenchDirect& Bench() { return *EngineBenchDirect::Instance(); }
size_t Mounted() { return WorkshopSession::Current()->state->assembly->installed.size(); }

class Tour {
public:
	Tour(std::filesystem::path folder, Tests::Driver::Options options)
		: folder(std::move(folder)), game("Garage_Allodola_Workshop", options) {
		game.Seconds(1);
	}

	void Start() { Rest("00_start"); }

	/// The stock engine, then a tuned one against it.
	void Dyno() {
		game.Click("BANCO PROVA");
		game.Seconds(1);
		game.Click("LANCIO");
		game.Seconds(4);
		Take("20_dyno_running");
		FinishPull("21_dyno_curves");
		game.Click("Salva fantasma");
		const SessionPtr session = WorkshopSession::Current();
		AllodolaBuildFactory::ApplyLevel(*session->save, *session->vehicle, *session->db->Level(2));
		session->Rebuild();
		game.Click("LANCIO");
		FinishPull("22_dyno_against_last");
	}

	/// Every so many parts a picture.
	void TakeApart() {
		mechanic.TakeApart(true);
		Rest("30_taking_apart");
		const size_t whole = Mounted();
		for (const size_t left : {whole - 12, whole - 60, whole - 130, size_t(30)}) {
			while (Mounted() > left && mechanic.StripStep()) {
			}
			Rest("31_parts_left_" + std::to_string(Mounted()));
		}
	}

	/// The moments between the presses.
	void BuildUp() {
		mechanic.TakeApart(false);
		Rest("40_building_up");
		for (int presses = 0; presses < 18 && mechanic.Step(); ++presses)
			if (presses % 4 == 1) Rest("41_step_" + std::to_string(presses));
	}

	/// A nut of the cylinder head goes on, and too tight.
	void Wrench() {
		while (Bench().WorkTarget()->id != "dado_testata_1" && mechanic.Step()) {
		}
		const NodePtr nut = Bench().WorkTarget();
		Rest("50_nut_on_trolley");
		mechanic.Step();
		Rest("51_part_in_hand");
		mechanic.Step();
		Rest("52_wrench_ready");
		game.MouseTo(game.Where("Marcatore_Chiave"));
		game.MouseButton(true);
		game.Wait([&] { return Bench().TorqueNm() >= nut->TorqueSpecNm(); });
		game.MouseTo(Aside);
		Take("53_wrench_in_window");
		game.Wait([&] { return Bench().TorqueNm() >= 1.5f * nut->torqueSpecNmMax; });
		game.MouseButton(false);
		Rest("54_thread_stripped");
		game.Click("IconaConsiglioMaestro");
		Rest("55_masters_notice");
	}

private:
	static constexpr Engine::Vec2 Aside{300, 12}; // pixels: on the bar of hints the pointer hides nothing

	void Take(const std::string& name) {
		game.Picture(folder / (name + ".png"));
		std::puts(name.c_str());
	}
	/// Once the camera has arrived.
	void Rest(const std::string& name) {
		game.MouseTo(Aside);
		game.Seconds(2);
		Take(name);
	}
	void FinishPull(const std::string& name) {
		game.WaitFor("Lancio completato", 120);
		game.MouseTo(Aside);
		game.Seconds(1);
		Take(name);
	}

	std::filesystem::path folder;
	Tests::Driver game;
	Tests::Mechanic mechanic{game};
};

} // namespace

/// tour FOLDER [WIDTH HEIGHT] [PRESET]: pictures of the workshop as a player meets it: the dyno with its curves, the
/// engine coming apart and going together, the master's questions, the torque wrench. `shot Garage_Station_0` … 6
/// shows the stations.
int main(int argc, char** argv) {
	if (argc < 2) return std::puts("tour FOLDER [WIDTH HEIGHT] [PRESET]"), 1;
	const std::filesystem::path folder = argv[1];
	std::filesystem::create_directories(folder);
	Tests::Driver::Options options{.preset = argc > 4 ? std::atoi(argv[4]) : 3};
	if (argc > 3) options.width = std::atoi(argv[2]), options.height = std::atoi(argv[3]);
	{
		Tour tour(folder, options);
		tour.Start();
		tour.Dyno();
	}
	Tour tour(folder, options); // a new game, with the stock engine
	tour.TakeApart();
	tour.BuildUp();
	tour.Wrench();
}
