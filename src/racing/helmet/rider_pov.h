#pragma once

#include "coast/world/coast_world.h"
#include "racing/ride/road_controller.h"

namespace Torvella::AllodolaSim {

/// The view from the rider's helmet: his hands on the bars, the speedometer, a head that leans into bends.
class RiderPOV final : public Engine::Component {
public:
	static constexpr int LateOrder = 200; // after the race has placed riders and camera

	/// `world` is null away from the coast.
	static RiderPOV& Attach(Engine::Camera& cam, AllodolaRoadController& rider, TrackPtr track, CoastWorld* world);
	/// Places the camera and moves the hands. `snap`: at once, without smoothing.
	void UpdatePose(float dt, bool snap);

	Engine::Vec3 eyeLocal{0, 1.47f, 0.24f}; // in the frame of the scooter's pitch pivot, m
	float headUpright = 0.55f;              // 0 = leans with the scooter, 1 = stays upright
	float extraPitch = 0;                   // degrees, positive looks down
	float fovOverride = 0;                  // degrees; 0 = it follows the speed
	std::string report;                     // what was found of the scooter's model

	RiderPOV();
	~RiderPOV() override;
	void OnLateFrame() override;
	void OnDestroy() override;

private:
	struct Rig;
	struct Moment;
	void MoveHead(const Moment& now);
	void PlaceCamera(const Moment& now);
	void Blow(float speedMs);
	std::unique_ptr<Rig> rig;
};

} // namespace Torvella::AllodolaSim
