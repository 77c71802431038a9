#pragma once

#include <span>

#include "engine/core/node.h"
#include "visuals/room/department/plan.h"

namespace Torvella::AllodolaSim::RacingDepartmentDressing {

/// A rectangle on the floor, m.
struct Footprint {
	Engine::Vec2 min, max; // x and z

	static Footprint Of(Engine::Vec3 centre, Engine::Vec2 size);
	bool Overlaps(const Footprint& other) const; // not when they only touch
};

/// What already stands in the workshop, with some room around it, and wide squares around the `work` places.
std::vector<Footprint> Obstacles(const Engine::Node& root, const Plan& plan, std::span<const Engine::Node* const> work);

/// Hangs the signs and sets each piece of furniture along the first closed wall that has room for it. Returns how many
/// things it has placed.
int Furnish(Engine::Node& root, const Plan& plan, std::vector<Footprint> taken);

} // namespace Torvella::AllodolaSim::RacingDepartmentDressing
