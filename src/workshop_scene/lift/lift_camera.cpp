#include "workshop_scene/lift/lift_camera.h"

#include <algorithm>

namespace Torvella {

using namespace Engine;

void LiftCamera::Turn(float yawBy, float pitchBy) {
	yaw += yawBy;
	pitch = std::clamp(pitch + pitchBy, MinPitch, MaxPitch);
}

void LiftCamera::SetDistance(float metres) { distGoal = std::clamp(metres, MinDist, MaxDist); }

void LiftCamera::LookFrom(Vec3 direction) {
	const Vec3 angles = EulerAngles(LookRotation(-direction, std::abs(direction.y) > 0.9f ? Forward : Up));
	yaw = angles.y;
	pitch = std::clamp(DeltaAngle(0, angles.x), MinPitch, MaxPitch);
}

void LiftCamera::Move(Camera& camera, float seconds) {
	constexpr float Glide = 6; // 1/s
	const float step = 1 - std::exp(-Glide * seconds);
	target = Lerp(target, targetGoal, step);
	dist = Lerp(dist, distGoal, step);
	const Quat look = Euler(pitch, yaw, 0);
	camera.node().SetPose(target - look * Forward * dist, look);
}

} // namespace Torvella
