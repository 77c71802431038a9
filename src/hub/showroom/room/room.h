#pragma once

#include "hub/showroom/room/kit.h"

/// A closed garage of 18 × 16 m round the turntable, whose axis is the y axis. The back wall with two windows onto the
/// sunset is at −z; the camera looks at it from the entrance, so that +x lies on the left.
namespace Torvella::AllodolaSim::ShowroomKit {

inline constexpr float ZBack = -6.5f; // inner face of the back wall
inline constexpr float WallT = 0.3f, RoomH = 5.6f;
inline constexpr Vec3 RoomCentre{0, RoomH / 2, -0.5f}, RoomSize{18, RoomH, 16};
inline constexpr float TopY = 0.068f;                                     // of the turntable
inline constexpr Vec3 SunTravel{-0.26658508f, -0.37321907f, 0.88861686f}; // the way its light goes

void Atmosphere();
void Room(Node& showroom); // with its windows
void Props(Node& showroom);
Engine::Renderer& Sign(Node& showroom); // its back panel
Node& Turntable(Node& showroom);        // the plate that turns

} // namespace Torvella::AllodolaSim::ShowroomKit
