#pragma once

#include "engine/core/node.h"

namespace Torvella::Tests {

/// Registers scenes for looking at the scooter: "Scooter", "Scooter_Red", "Scooter_White"; "Scooter_Mirror", on which
/// every dent shows; details such as "Scooter_Handlebar"; "Scooter_Far", its version for a distance.
void RegisterScooterGallery();
/// Where the next of these scenes is seen from: the camera's heading and how far it looks down, degrees.
void LookAtScooter(float yaw, float pitch);

struct ScooterView {
	Engine::Vec3 target; // m
	float high;          // what fits into the picture from top to bottom, m
	float yaw, pitch;    // degrees
};
/// Puts studio, light and camera round any scooter.
void PhotographScooter(Engine::Node& scooter, const ScooterView& view);

} // namespace Torvella::Tests
