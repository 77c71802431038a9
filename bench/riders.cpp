// A rider's whole physics step on the town circuit: an AI rider's decision, the road, engine, health and chassis.
// Wanted, on one core: below 1 µs.

#include <benchmark/benchmark.h>

#include "engine/core/node.h"
#include "racing/ride/ai_rider.h"
#include "simulation/engine/build_factory.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;

namespace {

// Both benchmarks run this same loop, the brain's step included; the flag only changes how the
// rider is set up.
void Lap(benchmark::State& state, bool ai) {
	constexpr float Dt = 1 / 120.0f;
	const DatabasePtr database = AllodolaSimDatabase::Load();
	const auto scooter = AllodolaBuildFactory::CreateTemp(*database->Level(4));
	Engine::Node& node = Engine::Node::Create("pilota");
	VehicleDynamicsController& dynamics = node.Add<VehicleDynamicsController>();
	auto& rider = node.Add<AllodolaRoadController>();
	rider.Setup(scooter.career, scooter.vehicle, std::make_shared<AllodolaVehicleState>(), database, ai);
	const TrackPtr track = TrackPath::CityHillclimb(Engine::Vec3(0));
	AIRiderBrain brain(rider, std::make_shared<AIRiderProfile>(), track);
	// Both switches get the same value: on for the player, who thus rides without anyone at the
	// controls, and off for the AI rider.
	rider.orders.autopilot = rider.road.lateralEnabled = !ai;
	rider.ResetAt(0);
	for (auto _ : state) {
		// Checked before the track is asked for anything, so that the lap begins anew once the
		// finish is reached.
		if (dynamics.positionM >= track->finishM) rider.ResetAt(0);
		brain.Step(Dt, true, 1);
		// Slope and curvature are taken at the present position and must be set before rider.Step,
		// which would otherwise ride on those of the step before.
		dynamics.gradeRad = track->GradeRad(dynamics.positionM);
		rider.road.trackCurvature = track->CurvatureAt(dynamics.positionM);
		rider.Step(Dt);
	}
	// The benchmark may call this function several times, and each call makes a node of its own.
	node.DestroyNow();
}

void AiRider(benchmark::State& state) { Lap(state, true); }
BENCHMARK(AiRider);
void Player(benchmark::State& state) { Lap(state, false); }
BENCHMARK(Player);

} // namespace
