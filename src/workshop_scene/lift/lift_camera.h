#pragma once

#include "engine/render/camera.h"

namespace Torvella {

/// Circles a point and glides when that point or the distance changes.
struct LiftCamera {
	static constexpr float MinDist = 0.45f, MaxDist = 5;  // m
	static constexpr float MinPitch = -10, MaxPitch = 80; // degrees

	Engine::Vec3 target{0}, targetGoal{0};
	float yaw = 35, pitch = 18; // degrees; positive pitch looks down
	float dist = 2.6f, distGoal = 2.6f;
	float room = MaxDist; // m behind the eye's target: it stays nearer, whatever its distance

	void Turn(float yawBy, float pitchBy); // degrees
	void SetDistance(float metres);        // the goal
	void LookFrom(Engine::Vec3 direction); // that points from the target to the eye
	void Move(Engine::Camera& camera, float seconds);
};

} // namespace Torvella
