#pragma once

#include "coast/world/coast_world.h"

namespace Torvella::Tests {

/// The coast in a scene of its own, with a camera at one place on the road. It is built for 900 m around at once.
AllodolaSim::CoastWorld& ShowCoast(float s);
/// Moves the camera to the rider's eyes at a place on the road.
void LookAsRider(Engine::Camera& camera, const AllodolaSim::TrackPath& track, float s);

/// Stretches of the coastal road, from the rider's seat and from outside.
void RegisterCoastRoadGallery();

} // namespace Torvella::Tests
