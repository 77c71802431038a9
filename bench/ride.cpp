// One rider on the road at full throttle through the gears: what a race does for each of its riders at every step.
// Wanted, on one core: at least 500,000 steps a second.

#include <benchmark/benchmark.h>

#include "simulation/engine/build_factory.h"
#include "simulation/riding/chassis.h"
#include "simulation/riding/vehicle_dynamics.h"
#include "simulation/running/engine_diagnostics.h"

using namespace Torvella;

namespace {

// At 120 steps a second of riding, the wanted 500,000 steps cover some 4,167 seconds of one
// rider's ride.
constexpr float Dt = 1 / 120.0f;

// Members are initialised in the order in which they stand: the scooter needs the database, and
// the build needs scooter, state and database. Don't reorder them.
struct Rider {
	DatabasePtr database = AllodolaSimDatabase::Load();
	AllodolaBuildFactory::TempScooter scooter = AllodolaBuildFactory::CreateTemp(*database->Level(4));
	StatePtr state = std::make_shared<AllodolaVehicleState>();
	BuildPtr build = AllodolaBuildFactory::Build(*scooter.career, scooter.vehicle, state.get(), *database);
	VehicleDynamicsController dynamics;

	Rider() {
		dynamics.Initialize(build);
		dynamics.runtimeFactorOverride = 1;
		dynamics.input.throttle = 1;
	}
	void Step() {
		// Leaves neutral first, then shifts up above 10,800 rpm until fourth gear, where it stays.
		if (dynamics.gear == 0 || (dynamics.rpm > 10800 && dynamics.gear < 4)) dynamics.RequestShift(+1);
		// Starts again after a kilometre, so that the ride can go on for as many iterations as the
		// benchmark asks.
		if (dynamics.positionM > 1000) dynamics.ResetRun(0);
		dynamics.Step(Dt);
	}
};

void Dynamics(benchmark::State& state) {
	Rider rider;
	for (auto _ : state) rider.Step();
	state.counters["steps/s"] = benchmark::Counter(double(state.iterations()), benchmark::Counter::kIsRate);
}
BENCHMARK(Dynamics);

// The same ride with engine health and chassis added; the difference from Dynamics is what those
// two cost.
void WholeRider(benchmark::State& state) {
	Rider rider;
	EngineDiagnosticsAndFailureSystem health(rider.build, rider.state, 12);
	ChassisDynamics chassis;
	// Looked up once, outside the loop, so that the search for the setup is not timed.
	const ChassisSetup setup = ChassisCatalog::Current(*rider.scooter.career, rider.scooter.vehicle.get(), nullptr);
	// A reference, not a copy: health and chassis read the values that rider.Step has just
	// produced.
	const VehicleDynamicsController& d = rider.dynamics;
	for (auto _ : state) {
		rider.Step();
		health.Step(Dt, d.rpm, 1, d.powerCv, d.torqueNm, d.speedMs, 0, d.OverallRatio());
		chassis.Step(Dt, setup, rider.state->chassis.get(), rider.build->nominalCV, d.speedMs, d.gear, 1, d.axMs2,
					 false, 0);
	}
	state.counters["steps/s"] = benchmark::Counter(double(state.iterations()), benchmark::Counter::kIsRate);
}
BENCHMARK(WholeRider);

} // namespace
