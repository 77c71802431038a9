#pragma once

#include <array>

#include "engine/core/maths.h"

namespace Torvella::AllodolaSim::RacingDepartmentDressing {

inline constexpr float RoomHeight = 5;    // m, of the walls
inline constexpr float LampHeight = 3.5f; // m above the floor
inline constexpr int FloorLayer = 6;      // the low sun, which casts no shadows, would burn out the floor

/// The room as seen from above. Its front is glazed and lies opposite the back wall. A wall is named by the direction
/// from the room's middle to it, along x or z.
struct Plan {
	Engine::Box floor;                   // flat; m
	Engine::Vec3 back = Engine::Forward; // the back wall

	float FloorY() const { return floor.max.y; }
	/// Back wall and both sides, in the order in which furniture looks for room.
	std::array<Engine::Vec3, 3> ClosedWalls() const;
	Engine::Vec3 WallFace(Engine::Vec3 wall) const; // the middle of its foot
	float HalfLength(Engine::Vec3 wall) const;
	/// From a point to the nearest of the closed walls, m.
	float WallDist(Engine::Vec3 point) const;
};

/// Along a wall, to the left of someone who faces it.
inline Engine::Vec3 SideOf(Engine::Vec3 wall) { return glm::cross(Engine::Up, wall); }

} // namespace Torvella::AllodolaSim::RacingDepartmentDressing
