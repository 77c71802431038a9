// Races as they are played. Run with GALLIUM_NOOP=1, a driver that draws nothing. Wanted: a frame with four riders
// below 3 ms, from the press on a race to its first picture below 2 s, no frame of the master's advice above 16 ms.

#include <chrono>

#include <benchmark/benchmark.h>

#include "data/career/workshop_file.h"
#include "played_game.h"
#include "racing/race/race_manager.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;

namespace {

constexpr const char *Circuit = "race_circuito", *Strip = "race_drag800", *Coast = "race_testtune";

StreetRaceManager* Race() { return Engine::Scenes::First<StreetRaceManager>(); }

double Ms(const std::function<void()>& work) {
	const auto start = std::chrono::steady_clock::now();
	work();
	return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count();
}

/// From the workshop, without the time for which the curtain stays closed on purpose.
void FirstPicture(benchmark::State& run, const char* raceId) {
	const PlayedGame game("Garage_Allodola_Workshop", PlayedGame::Mode::Headless);
	WorkshopSaveSystem::Sim()->pendingRaceId = raceId;
	for (auto _ : run) {
		Engine::Scenes::LoadNow(WorkshopSaveSystem::RaceScene);
		game.Frames(1);
	}
}
BENCHMARK_CAPTURE(FirstPicture, Circuit, Circuit)->Unit(benchmark::kMillisecond)->Iterations(1)->UseRealTime();
BENCHMARK_CAPTURE(FirstPicture, Strip, Strip)->Unit(benchmark::kMillisecond)->Iterations(1)->UseRealTime();
BENCHMARK_CAPTURE(FirstPicture, Coast, Coast)->Unit(benchmark::kMillisecond)->Iterations(1)->UseRealTime();

void FrameDrawn(benchmark::State& run, const char* raceId) {
	PlayedGame game("Garage_Allodola_Workshop", PlayedGame::Mode::Headless);
	WorkshopSaveSystem::Sim()->pendingRaceId = raceId;
	Engine::Scenes::LoadNow(WorkshopSaveSystem::RaceScene);
	game.Frames(300); // the rivals are on their way
	for (auto _ : run) game.Frames(1);
	run.counters["riders"] = double(Race()->riders.size());
	run.counters["colour draws"] = Engine::Graphics::LastFrame().colourDraws;
	run.counters["shadow draws"] = Engine::Graphics::LastFrame().shadowDraws;
}
BENCHMARK_CAPTURE(FrameDrawn, Circuit, Circuit)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(FrameDrawn, Strip, Strip)->Unit(benchmark::kMillisecond);

/// The longest frame while the master tries his primaries.
void Advice(benchmark::State& run, const char* raceId) {
	double longest = 0;
	for (auto _ : run) {
		const PlayedGame game("Garage_Allodola_Workshop");
		WorkshopSaveSystem::Sim()->pendingRaceId = raceId;
		Engine::Scenes::LoadNow(WorkshopSaveSystem::RaceScene);
		game.Frames(1);
		while (!Race()->Advisor()->done) longest = std::max(longest, Ms([&] { game.Frames(1); }));
	}
	run.counters["longest frame, ms"] = longest;
}
BENCHMARK_CAPTURE(Advice, Strip, Strip)->Unit(benchmark::kMillisecond)->Iterations(1);
BENCHMARK_CAPTURE(Advice, Coast, Coast)->Unit(benchmark::kMillisecond)->Iterations(1);

} // namespace
