// What every change of the scooter's parts costs: its engine, the curve and the diagnostics are made anew.
// Wanted: below 0.3 ms.

#include <benchmark/benchmark.h>

#include "simulation/engine/build_factory.h"
#include "simulation/engine/engine_curve.h"
#include "simulation/running/engine_diagnostics.h"

using namespace Torvella;

namespace {

void RebuildEngine(benchmark::State& run) {
	const DatabasePtr database = AllodolaSimDatabase::Load();
	const AllodolaBuildFactory::TempScooter scooter = AllodolaBuildFactory::CreateTemp(*database->Level(4));
	AllodolaBuildFactory::InstallPart(*scooter.career, *scooter.vehicle,
									  "cambio_fabbri_fabbri_crociera_cambio_rinforzata");
	for (int i = 0; i < 300; ++i) scooter.career->AddItem("gasket_04"); // as after a long career
	const auto state = std::make_shared<AllodolaVehicleState>();
	for (auto _ : run) {
		const BuildPtr build = AllodolaBuildFactory::Build(*scooter.career, scooter.vehicle, state.get(), *database);
		benchmark::DoNotOptimize(UnifiedEngineCurve::Build(*build, 100));
		benchmark::DoNotOptimize(std::make_unique<EngineDiagnosticsAndFailureSystem>(build, state, 12.0f));
	}
}
BENCHMARK(RebuildEngine)->Unit(benchmark::kMicrosecond);

} // namespace
