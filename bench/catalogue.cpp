// The catalogue with its exhaust sheets, read and cleaned, as at start-up. Wanted: below 30 ms.

#include <benchmark/benchmark.h>

#include "data/catalogue/database_manager.h"
#include "data/catalogue/exhaust_database.h"

static void LoadCatalogue(benchmark::State& state) {
	for (auto _ : state) {
		Torvella::ExhaustDatabase::Reload();
		Torvella::DatabaseManager::Reload();
	}
	if (Torvella::DatabaseManager::AllParts().empty()) state.SkipWithError("there is no catalogue");
}
BENCHMARK(LoadCatalogue)->Unit(benchmark::kMillisecond);
