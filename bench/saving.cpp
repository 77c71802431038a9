// A full save, as at every tightened bolt: a career with three scooters is sealed and written, with the workshop state
// and the slot's summary. Wanted: below 8 ms.

#include <filesystem>

#include <benchmark/benchmark.h>

#include "data/career/career_file.h"
#include "data/career/save_slots.h"
#include "data/career/workshop_file.h"
#include "data/catalogue/database_manager.h"
#include "engine/core/log.h"

using namespace Torvella;
namespace fs = std::filesystem;

/// Three scooters, each with all its nodes mounted and a stored dyno run, and every part of the catalogue twice.
static void StartLongCareer() {
	const DatabasePtr database = AllodolaSimDatabase::Load();
	SaveGameSystem::NewCareer(1, 6000, "ru3", true, RealismLevel::Facile, database);
	SaveData& career = *EncryptedLocalSaveManager::Current();
	while (career.vehicles.size() < 4) career.CreateVehicle("allodola_ru3", 100, 5); // the fourth is the car
	for (const OwnedVehiclePtr& vehicle : career.vehicles) {
		const StatePtr state = WorkshopSaveSystem::StateFor(*vehicle, *database);
		for (float rpm = 1000; rpm < 12000; rpm += 100) {
			state->lastRun.cv.push_back({rpm, rpm * 0.0013f});
			state->lastRun.nm.push_back({rpm, 9.1f});
		}
	}
	for (int i = 0; i < 2; ++i)
		for (const PartPtr& part : DatabaseManager::AllParts()) career.AddItem(part->id, 12.5f);
}

static void FullSave(benchmark::State& state) {
	Engine::Log::SetPrinted(Engine::Log::Level::Error);
	const fs::path folder = fs::temp_directory_path() / "allodola-bench-saving";
	fs::remove_all(folder);
	Engine::Files::SetDataFolder(folder);
	StartLongCareer();
	const bool durable = state.range(0) != 0;
	for (auto _ : state)
		if (!SaveGameSystem::Save(false, "", durable)) state.SkipWithError("not saved");
	fs::remove_all(folder);
}
BENCHMARK(FullSave)->ArgName("durable")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);
