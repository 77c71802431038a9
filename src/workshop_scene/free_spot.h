#pragma once

#include <string>

#include "engine/core/node.h"

/// Where the engine stand has most room around it.
namespace Torvella::AllodolaSim::FreeSpot {

struct Wish {
	Engine::Vec3 near{0};                 // it should stand close to this…
	Engine::Vec3 liftTop{0}, liftAxis{0}; // …and not in the way of the scooter
	Engine::Vec3 fallback{0};             // when the floor is too small
	const Engine::Node* ignore = nullptr; // what is to be moved
};
struct Found {
	Engine::Vec3 at{0};       // on the floor
	float StandClearance = 0; // m to whatever stands next; 0 = nothing was found
	std::string StandDiag;    // what was looked at, in one line
};
/// Looks at everything that is drawn in the scene.
Found FindFreeSpot(const Wish& wish);

} // namespace Torvella::AllodolaSim::FreeSpot
