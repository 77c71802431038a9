#pragma once

namespace Torvella::Tests {

/// Registers scenes for looking at the scooter: "Scooter", "Scooter_Red", "Scooter_White"; "Scooter_Mirror", on which
/// every dent shows; details such as "Scooter_Handlebar"; "Scooter_Far", its version for a distance.
void RegisterScooterGallery();
/// Where the next of these scenes is seen from: the camera's heading and how far it looks down, degrees.
void LookAtScooter(float yaw, float pitch);

} // namespace Torvella::Tests
