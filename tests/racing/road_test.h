#pragma once

#include "data/data_test.h"
#include "engine/core/node.h"
#include "engine/core/scene_tree.h"
#include "racing/ride/ai_rider.h"
#include "racing/ride/rider_assists.h"
#include "simulation/engine/build_factory.h"

/// A test with riders on a road, without a picture and without the game's other parts.
class RoadTest : public DataTest {
protected:
	using Rider = Torvella::AllodolaSim::AllodolaRoadController;
	using Brain = Torvella::AllodolaSim::AIRiderBrain;
	using Track = Torvella::AllodolaSim::TrackPath;
	using TrackPtr = Torvella::AllodolaSim::TrackPtr;

	~RoadTest() override { Torvella::Engine::SceneTree::DestroyAll(); }

	/// On a scooter set up to a tuning level, with more parts on top.
	Rider& Mount(int level, bool ai, const std::vector<std::string>& parts = {}) {
		const auto scooter = Torvella::AllodolaBuildFactory::CreateTemp(*database->Level(level));
		for (const std::string& part : parts)
			Torvella::AllodolaBuildFactory::InstallPart(*scooter.career, *scooter.vehicle, part);
		auto& node = Torvella::Engine::Node::Create("pilota");
		node.Add<Torvella::VehicleDynamicsController>();
		Rider& rider = node.Add<Rider>();
		rider.Setup(scooter.career, scooter.vehicle, std::make_shared<Torvella::AllodolaVehicleState>(), database, ai);
		rider.ResetAt(0);
		rider.OnEvent.Add([this](const std::string& event) { events.push_back(event); });
		return rider;
	}
	/// One physics step on that track, as the race does it.
	static void Step(Rider& rider, const Track& track, float dt = Dt) {
		rider.dyn->gradeRad = track.GradeRad(rider.dyn->positionM);
		rider.road.trackCurvature = track.CurvatureAt(rider.dyn->positionM);
		rider.Step(dt);
	}
	/// Seconds until he crosses the line, or `limitS`.
	static float Race(Rider& rider, Brain& brain, const Track& track, float limitS = 180) {
		float time = 0;
		for (; time < limitS && rider.dyn->positionM < track.finishM; time += Dt) {
			brain.Step(Dt, true, time);
			Step(rider, track);
		}
		return time;
	}

	static constexpr float Dt = 1 / 120.0f; // s
	const Torvella::DatabasePtr database = Torvella::AllodolaSimDatabase::Load();
	std::vector<std::string> events; // of every rider
};
