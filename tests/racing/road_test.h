#pragma once

#include "data/data_test.h"
#include "engine/core/node.h"
#include "engine/core/preferences.h"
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

	RoadTest() { Torvella::Engine::Preferences::Reload(); } // of the new data folder
	~RoadTest() override { Torvella::Engine::SceneTree::DestroyAll(); }

	/// On a scooter set up to a tuning level, with more parts on top. A strong one gets what its frame needs.
	Rider& Mount(int number, bool ai, std::vector<std::string> parts = {}) {
		using namespace Torvella;
		const LevelPtr level = database->Level(number);
		const auto scooter = AllodolaBuildFactory::CreateTemp(*level);
		const auto state = std::make_shared<AllodolaVehicleState>();
		if (ChassisCatalog::NeedsReinforcement(level->displacementCc, level->cvMin)) {
			parts.insert(parts.end(), {std::string(ChassisCatalog::BarId), std::string(ChassisCatalog::DamperId)});
			for (const char* node : {"barra_rinforzo_centrale", "ammortizzatore_sterzo_regolabile"})
				state->assembly->installed.emplace_back(std::make_shared<InstalledNodeRecord>())->nodeId = node;
			state->chassis->damperClicks = 16;
		}
		for (const std::string& part : parts)
			AllodolaBuildFactory::InstallPart(*scooter.career, *scooter.vehicle, part);
		return Enter(scooter, state, ai);
	}
	/// Onto the start line, with the engine running.
	Rider& Enter(const Torvella::AllodolaBuildFactory::TempScooter& scooter, Torvella::StatePtr state, bool ai) {
		auto& node = Torvella::Engine::Node::Create("pilota");
		node.Add<Torvella::VehicleDynamicsController>();
		Rider& rider = node.Add<Rider>();
		rider.Setup(scooter.career, scooter.vehicle, state, database, ai);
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
	static float Race(Rider& rider, Brain& brain, const Track& track, float limitS = 180,
					  const std::function<void()>& afterStep = nullptr) {
		float time = 0;
		for (; time < limitS && rider.dyn->positionM < track.finishM; time += Dt) {
			brain.Step(Dt, true, time);
			Step(rider, track);
			if (afterStep) afterStep();
		}
		return time;
	}

	static constexpr const char* StrongGearbox = "cambio_fabbri_fabbri_crociera_cambio_rinforzata";
	static constexpr float Dt = 1 / 120.0f; // s
	const Torvella::DatabasePtr database = Torvella::AllodolaSimDatabase::Load();
	std::vector<std::string> events; // of every rider
};
