// Races as they are played. Run with GALLIUM_NOOP=1, a driver that draws nothing. Wanted: a frame with four riders
// below 3 ms, from the press on a race to its first picture below 2 s, no frame of the master's advice above 16 ms.

#include <ctime>
#include <fstream>
#include <numeric>

#include <malloc.h>
#include <unistd.h>

#include <benchmark/benchmark.h>

#include "data/career/workshop_file.h"
#include "played_game.h"
#include "racing/race/race_manager.h"
#include "ui_input/adaptation/quality_manager.h"
#include "workshop_rules/master/homologation.h"
#include "workshop_rules/session/workshop_session.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;

namespace {

constexpr const char *Circuit = "race_circuito", *Strip = "race_drag800", *Coast = "race_testtune";

StreetRaceManager* Race() { return Engine::Scenes::First<StreetRaceManager>(); }

/// Processor time of this thread: what else the machine does doesn't count.
double Ms(const std::function<void()>& work) {
	const auto now = [] {
		timespec time{};
		clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
		return double(time.tv_sec) * 1000 + double(time.tv_nsec) / 1e6;
	};
	const double start = now();
	work();
	return now() - start;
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

double MemoryMB() { // of the process, now
	std::ifstream status("/proc/self/statm");
	double all = 0, resident = 0;
	status >> all >> resident;
	return resident * double(sysconf(_SC_PAGESIZE)) / (1 << 20);
}

/// Four riders over the whole coastal road, at the highest preset, from the start lights on. Wanted: a frame below 3
/// ms, none above 8 ms; the process, run without GALLIUM_NOOP (which frees nothing), below 900 MB.
void CoastRide(benchmark::State& run) {
	using Graphics = Engine::Graphics::Statistics;
	PlayedGame game("Garage_Allodola_Workshop", PlayedGame::Mode::Headless, 1);
	Engine::Graphics::SetHeadlessSize(160, 90);
	AdaptiveQualityManager::SetPreset(QualityPreset::UltraPC);
	AdaptiveQualityManager::I().Apply();
	WorkshopSession& session = *WorkshopSession::Current();
	session.ApplyLevelPreset(*session.db->Level(3));
	Homologation::TryIssue(*session.save, session.vehicle.get(), session.state.get());
	WorkshopSaveSystem::Sim()->pendingRaceId = "race_amalfi";
	TestDrive::TestAutopilot = true;
	Engine::Scenes::LoadNow(WorkshopSaveSystem::RaceScene);
	const auto state = [] { return Race()->state; };
	double building = 0;
	do building = std::max(building, Ms([&] { game.Frames(1); }));
	while (state() == StreetRaceManager::State::Countdown);
	if (CoastWorld::ReadyAt == 0) run.SkipWithError("the coast is not there when the race begins");

	std::vector<double> frames;
	Graphics most;
	for (auto _ : run)
		while (state() == StreetRaceManager::State::Running) {
			frames.push_back(Ms([&] { game.Frames(1, 1 / 15.0); }));
			const Graphics& drawn = Engine::Graphics::LastFrame();
			most.colourDraws = std::max(most.colourDraws, drawn.colourDraws);
			most.shadowDraws = std::max(most.shadowDraws, drawn.shadowDraws);
		}
	TestDrive::TestAutopilot = false;
	std::ranges::sort(frames);
	run.counters["riders"] = double(Race()->riders.size());
	run.counters["mean frame, ms"] = std::reduce(frames.begin(), frames.end()) / double(frames.size());
	run.counters["99 % below, ms"] = frames[frames.size() * 99 / 100];
	run.counters["worst frame, ms"] = frames.back();
	run.counters["worst while it is built, ms"] = building;
	run.counters["most colour draws"] = most.colourDraws;
	run.counters["most shadow draws"] = most.shadowDraws;
	run.counters["memory, MB"] = MemoryMB();
}
BENCHMARK(CoastRide)->Unit(benchmark::kSecond)->Iterations(1);

/// What is in use in the workshop after the second race, and how much more after the tenth. Run without GALLIUM_NOOP.
void TenRaces(benchmark::State& run) {
	PlayedGame game("Garage_Allodola_Workshop", PlayedGame::Mode::Headless, 1);
	Engine::Graphics::SetHeadlessSize(160, 90);
	std::vector<double> used; // MB
	for (auto _ : run)
		for (int race = 0; race < 10; ++race) {
			WorkshopSaveSystem::Sim()->pendingRaceId = Coast;
			Engine::Scenes::LoadNow(WorkshopSaveSystem::RaceScene);
			do game.Frames(1);
			while (CoastWorld::ReadyAt == 0);
			Engine::Scenes::LoadNow(WorkshopSaveSystem::WorkshopScene);
			game.Frames(5);
			const auto heap = mallinfo2();
			used.push_back(double(heap.uordblks + heap.hblkhd) / (1 << 20));
		}
	run.counters["after the second, MB"] = used[1];
	run.counters["more after the tenth, MB"] = used[9] - used[1];
}
BENCHMARK(TenRaces)->Unit(benchmark::kSecond)->Iterations(1);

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
