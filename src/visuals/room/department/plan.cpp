/*
 * Derives walls and distances from the floor box and the back wall's direction.
 */
#include "visuals/room/department/plan.h"

namespace Torvella::AllodolaSim::RacingDepartmentDressing {

using namespace Engine;

std::array<Vec3, 3> Plan::ClosedWalls() const {
	// Swapping x and z turns a direction along one axis to the other: (0, 0, 1) gives (1, 0, 0).
	const Vec3 side{back.z, 0, back.x};
	return {back, side, -side};
}

Vec3 Plan::WallFace(Vec3 wall) const { return floor.Centre() + wall * glm::abs(wall) * floor.Size() / 2.f; }

float Plan::HalfLength(Vec3 wall) const { return (wall.x == 0 ? floor.Size().x : floor.Size().z) / 2; }

float Plan::WallDist(Vec3 point) const {
	float nearest = std::numeric_limits<float>::max();
	// Measured along the wall's direction, so negative for points beyond it.
	for (const Vec3 wall : ClosedWalls()) nearest = std::min(nearest, glm::dot(WallFace(wall) - point, wall));
	return nearest;
}

} // namespace Torvella::AllodolaSim::RacingDepartmentDressing
