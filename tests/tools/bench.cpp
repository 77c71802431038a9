#include "simulation/engine/build_factory.h"
#include "support/mechanic.h"
#include "support/picture_series.h"
#include "workshop_rules/session/workshop_session.h"
#include "workshop_scene/bench/engine_bench.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;

namespace {

const EngineBenchDirect& Bench() { return *EngineBenchDirect::Instance(); }
size_t Mounted() { return WorkshopSession::Current()->state->assembly->installed.size(); }

class Pictures {
public:
	explicit Pictures(Tests::PictureSeries& series) : series(series), game(series.Play("Garage_Allodola_Workshop")) {}

	/// The stock engine, then a tuned one against it.
	void Dyno() {
		game.Click("BANCO PROVA");
		game.Seconds(1);
		game.Click("LANCIO");
		game.Seconds(4);
		series.Snap("20_dyno_running");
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
		series.Take("30_taking_apart");
		const size_t whole = Mounted();
		for (const size_t left : {whole - 12, whole - 60, whole - 130, size_t(30)}) {
			while (Mounted() > left && mechanic.StripStep()) {
			}
			series.Take("31_parts_left_" + std::to_string(Mounted()));
		}
	}

	/// The moments between the presses.
	void BuildUp() {
		mechanic.TakeApart(false);
		series.Take("40_building_up");
		for (int presses = 0; presses < 18 && mechanic.Step(); ++presses)
			if (presses % 4 == 1) series.Take("41_step_" + std::to_string(presses));
	}

	/// A nut of the cylinder head goes on, and too tight.
	void Wrench() {
		while (Bench().WorkTarget()->id != "dado_testata_1" && mechanic.Step()) {
		}
		const NodePtr nut = Bench().WorkTarget();
		series.Take("50_nut_on_trolley");
		mechanic.Step();
		series.Take("51_part_in_hand");
		mechanic.Step();
		series.Take("52_wrench_ready");
		game.MouseTo(game.Where("Marcatore_Chiave"));
		game.MouseButton(true);
		game.Wait([&] { return Bench().TorqueNm() >= nut->TorqueSpecNm(); });
		series.Snap("53_wrench_in_window");
		game.Wait([&] { return Bench().TorqueNm() >= 1.5f * nut->torqueSpecNmMax; });
		game.MouseButton(false);
		series.Take("54_thread_stripped");
		game.Click("IconaConsiglioMaestro");
		series.Take("55_masters_notice");
	}

private:
	void FinishPull(const std::string& name) {
		game.WaitFor("Lancio completato", 120);
		series.Take(name);
	}

	Tests::PictureSeries& series;
	Tests::Driver& game;
	Tests::Mechanic mechanic{game};
};

} // namespace

/// bench FOLDER [WIDTH HEIGHT] [PRESET]: pictures of the engine on its stand: the dyno with its curves, the engine
/// coming apart and going together, the torque wrench, the master's notice. `shot Garage_Station_0` … 6 shows the
/// stations.
int main(int argc, char** argv) {
	Tests::PictureSeries series(argc, argv);
	Pictures(series).Dyno();
	Pictures pictures(series); // a new game, with the stock engine
	pictures.TakeApart();
	pictures.BuildUp();
	pictures.Wrench();
}
