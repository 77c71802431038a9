#pragma once

#include "coast/world/coast_world.h"
#include "data/rules/rule_database.h"
#include "racing/drag/drag_strip.h"
#include "racing/ride/road_controller.h"

namespace Torvella::AllodolaSim {

/// The road of a race, with what stands around it.
struct RaceCourse {
	TrackPtr track;
	Engine::Handle<DragStrip> strip;       // drag races only
	CoastLayoutPtr coast;                  // races on the coastal road only
	Engine::Handle<CoastWorld> coastWorld; // the same

	static RaceCourse Build(RaceMode mode, Engine::Camera* camera);

	/// How high the asphalt lies above the centre line, m.
	float CrownY(float lateral) const;
	/// What a tyre meets on the coastal road. For a wall, `wallName` says in Italian how one hit it.
	TrackSurface CoastSurface(float s, float lateral, std::string& wallName) const;
	/// Where across the road a rider is drawn: who turns or leans into a wall there stays on the road's side of it.
	float BeforeWall(const AllodolaRoadController::Pose& pose) const;
};

} // namespace Torvella::AllodolaSim
