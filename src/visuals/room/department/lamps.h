#pragma once

#include "engine/core/node.h"
#include "visuals/room/department/plan.h"

namespace Torvella::AllodolaSim::RacingDepartmentDressing {

/// Two lamps over the lift and two over the engine stand (may be null), low sun through the windows, and what metal
/// mirrors of the room. Dims the garage's neon lights. Returns the number of lamps.
int Lamps(Engine::Node& root, const Plan& plan, const Engine::Node& garage, const Engine::Node& lift,
		  const Engine::Node* stand);

} // namespace Torvella::AllodolaSim::RacingDepartmentDressing
