// Making the rule database with the scooter's 273 assembly nodes, which happens once, on first use.
// Wanted, on one core: below 5 ms.

#include <benchmark/benchmark.h>

#include "data/rules/rule_database.h"

using namespace Torvella;

namespace {

void CreateRules(benchmark::State& state) {
	for (auto _ : state) benchmark::DoNotOptimize(AllodolaSimDatabase::CreateDefault());
}

void AssembleAtTheFactory(benchmark::State& state) {
	const BlueprintPtr blueprint = AllodolaVudazaruzoData::Vudazaruzo();
	for (auto _ : state) benchmark::DoNotOptimize(AssemblyProgress::FactoryAssembled(*blueprint));
}

BENCHMARK(CreateRules)->Unit(benchmark::kMillisecond);
BENCHMARK(AssembleAtTheFactory)->Unit(benchmark::kMillisecond);

} // namespace
