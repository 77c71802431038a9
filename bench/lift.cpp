// The scooter on the lift. Run with GALLIUM_NOOP=1, a driver that draws nothing. Wanted: the page "TELAIO" open within
// 0.2 s, a frame of it below 3 ms, also with every part on the floor; a turned-out screw saved within 12 ms.

#include <benchmark/benchmark.h>

#include "played_game.h"
#include "workshop_scene/lift/frame_tab.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;

namespace {

class Lift : public PlayedGame {
public:
	explicit Lift(Mode mode = Mode::Headless) : PlayedGame("Garage_Allodola_Workshop", mode) {}
	WorkshopUIManager& screen = *Engine::Scenes::First<WorkshopUIManager>();

	/// Every part that comes off without those that carry others.
	static void TakeApart(DetailedVehicleView& view) {
		std::string reason;
		for (int round = 0; round < 4; ++round)
			for (const DPart& part : view.logic.Parts()) {
				if (part.name == "ALD_carter_sx") continue;
				for (const std::string& screw : part.fasteners)
					for (int i = 0; i < 2; ++i) view.logic.Rotate(screw, 1e5);
				view.logic.RemovePart(part.name, reason);
			}
		view.Refresh();
	}
};

void OpenFramePage(benchmark::State& run) {
	const Lift lift;
	for (auto _ : run) {
		lift.screen.ShowTab(WorkshopTab::Frame);
		lift.Frames(1);
		run.PauseTiming();
		lift.screen.ShowTab(WorkshopTab::Bench);
		lift.Frames(1);
		run.ResumeTiming();
	}
}
BENCHMARK(OpenFramePage)->Unit(benchmark::kMillisecond)->Iterations(5);

void FrameDrawn(benchmark::State& run) {
	const Lift lift;
	lift.screen.ShowTab(WorkshopTab::Frame);
	DetailedVehicleView& view = *Engine::Scenes::First<DetailedVehicleView>();
	if (run.range(0)) lift.TakeApart(view);
	lift.Frames(90);
	for (auto _ : run) lift.Frames(1);
	run.counters["parts off"] = double(view.BenchOrder().size());
	run.counters["colour draws"] = Engine::Graphics::LastFrame().colourDraws;
}
BENCHMARK(FrameDrawn)->ArgName("apart")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

void TurnScrewOut(benchmark::State& run) {
	const Lift lift(Lift::Mode::None);
	lift.screen.ShowTab(WorkshopTab::Frame);
	DirectInteraction& hands = *Engine::Scenes::First<DirectInteraction>();
	hands.SelectFastener("ALD_sella__vite_01");
	hands.ApplyRotation(30); // it breaks loose
	hands.ApplyRotation(1e5f);
	std::string reason;
	for (auto _ : run) {
		run.PauseTiming();
		hands.View()->logic.InsertFastener("ALD_sella__vite_01", reason);
		hands.SelectFastener("ALD_sella__vite_01");
		run.ResumeTiming();
		hands.ApplyRotation(1);
	}
}
BENCHMARK(TurnScrewOut)->Unit(benchmark::kMillisecond)->Iterations(100);

} // namespace
