// Pad focus on a screen of 300 controls. Wanted: at most 0.2 ms a frame.

#include <benchmark/benchmark.h>

#include "engine/core/clock.h"
#include "engine/core/loop.h"
#include "engine/input/devices.h"
#include "engine/render/graphics.h"
#include "ui_input/adaptation/gamepad_focus.h"
#include "ui_input/kits/allodola_ui.h"

using namespace Torvella::Engine;
using namespace Torvella::AllodolaSim;

/// A top bar of 10 buttons, 40 below it, and a list of 250. Somebody holds the pad's down key in the list.
static void ThreeHundredControls(benchmark::State& state) {
	// Mode None opens with the size of a full HD screen but draws no pictures, so what is timed
	// below is work of the processor.
	Graphics::Start(Graphics::Mode::None, 1920, 1080);
	Clock::UseVirtualTime(true);
	Input::AddVirtualGamepad("Pad");
	SmartGamepadFocusManager::Boot();
	Node& screen = Canvas::Create("Schermo", 10).node();
	const auto add = [&](int count, float y0, float y1) {
		std::vector<Button*> made;
		// Each button gets an equal share of the width: with a count of 10, button 3 spans 0.3 to
		// 0.4.
		for (int i = 0; i < count; ++i)
			made.push_back(&AllodolaUI::Button(screen, "Tasto", "Tasto",
											   {float(i) / float(count), y0, float(i + 1) / float(count), y1}));
		return made;
	};
	SmartGamepadFocusManager::SetTopBar(add(10, 0.94f, 1));
	// With the next line, the 40 buttons below the bar. Their pointers are dropped, as only the
	// top bar's are handed on.
	add(20, 0, 0.05f);
	add(20, 0.06f, 0.1f);
	Node& rows = AllodolaUI::ScrollList(screen, "Elenco", {0.7f, 0.12f, 1, 0.92f}).node();
	for (int i = 0; i < 250; ++i)
		AllodolaUI::Button(AllodolaUI::Row(rows, "Riga", 50, {}).node(), "Tasto", "Tasto", {});
	Loop::Layout();
	PadUI::SelectFirstIn(&rows);

	std::vector<double> taken; // ms
	int frame = 0;
	for (auto _ : state) {
		// Clock, selection and layout are kept out of the timing, so that BeforeCanvasEvents alone
		// is measured.
		state.PauseTiming();
		Clock::BeginFrame(1 / 60.0);
		// Every twelfth frame is five moves a second at 60 frames, so 416 moves in 5,000 frames.
		if (++frame % 12 == 0) UiEvents::MoveSelection(MoveDirection::Down);
		Loop::Layout();
		state.ResumeTiming();
		// Timed by hand as well, because the benchmark reports a mean and the percentile needs
		// each frame's own time.
		const auto start = std::chrono::steady_clock::now();
		Loop::BeforeCanvasEvents();
		const std::chrono::duration<double, std::milli> took = std::chrono::steady_clock::now() - start;
		taken.push_back(took.count());
	}
	std::sort(taken.begin(), taken.end());
	// Needs the sorted order. With 5,000 frames the index is 4950: the quickest of the 50 slowest.
	state.counters["slowest_percent_ms"] = taken[taken.size() * 99 / 100];
	screen.DestroyNow();
}
BENCHMARK(ThreeHundredControls)->Unit(benchmark::kMillisecond)->Iterations(5000);
