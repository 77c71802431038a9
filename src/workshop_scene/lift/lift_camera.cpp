/*
 * Keeps an orbit of yaw and pitch around a target and places the camera on it. Angles take effect
 * with the next `Move`, while target and distance glide towards their goals there.
 */
#include "workshop_scene/lift/lift_camera.h"

#include <algorithm>

#include "visuals/room/department/racing_department.h"

namespace Torvella {

using namespace Engine;

void LiftCamera::Turn(float yawBy, float pitchBy) {
	yaw += yawBy;
	pitch = std::clamp(pitch + pitchBy, MinPitch, MaxPitch);
}

void LiftCamera::SetDistance(float metres) {
	// The wall may hold the eye nearer than the goal. With a goal of 4, a room of 2 and a wish for
	// 3.6, the new goal is 1.8, so zooming in shows at once.
	if (metres < distGoal) metres *= std::min(room / distGoal, 1.f); // nearer than what is seen
	distGoal = std::clamp(metres, MinDist, MaxDist);
}

void LiftCamera::LookFrom(Vec3 direction) {
	const Vec3 angles = EulerAngles(LookRotation(-direction, std::abs(direction.y) > 0.9f ? Forward : Up));
	yaw = angles.y;
	// `DeltaAngle` turns an angle such as 350 into -10, which the clamp would otherwise take for a
	// steep look down.
	pitch = std::clamp(DeltaAngle(0, angles.x), MinPitch, MaxPitch);
}

void LiftCamera::Move(Camera& camera, float seconds) {
	constexpr float Glide = 6; // 1/s
	// The exponential makes the glide independent of the frame rate.
	const float step = 1 - std::exp(-Glide * seconds);
	target = Lerp(target, targetGoal, step);
	dist = Lerp(dist, distGoal, step);
	const Quat look = Euler(pitch, yaw, 0);
	const Vec3 away = -(look * Forward);
	room = AllodolaSim::RacingDepartmentDressing::RoomFrom(target, away);
	camera.node().SetPose(target + away * std::min(dist, room), look);
}

} // namespace Torvella
