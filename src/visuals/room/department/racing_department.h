#pragma once

#include <optional>
#include <string>

#include "visuals/room/department/plan.h"

/// Makes a racing department of the workshop's garage: most of the garage is hidden, and a larger room with furniture,
/// signs and lamps is built around the work stations.
namespace Torvella::AllodolaSim::RacingDepartmentDressing {

/// Once a scene, after the stations and before the scooter. Does nothing without a garage or a lift.
void Build();

/// What the last build has made.
struct Department {
	Plan Room;
	float MinWallDistance = 0; // m, from lift and engine stand to the closed walls
	int Props = 0;             // windows, furniture, signs and lamps
	std::string Diag;          // all that in one line
};
const Department& Last();

/// How far a camera that looks at a point can move away from it in that direction before the room ends or a lamp hangs
/// in the way, m. Endless without a department.
float RoomFrom(Engine::Vec3 point, Engine::Vec3 direction);

struct Pose {
	Engine::Vec3 position;
	Engine::Quat rotation;
};
/// For a camera that overlooks the whole room; none before it is built.
std::optional<Pose> PanoramaPose();

} // namespace Torvella::AllodolaSim::RacingDepartmentDressing
