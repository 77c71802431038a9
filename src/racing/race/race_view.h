#pragma once

#include "racing/helmet/rider_pov.h"
#include "racing/race/start/race_course.h"

/// What moves in the picture of a race: the riders, each between his last two physics steps, then the camera.
namespace Torvella::AllodolaSim {

class RiderView {
public:
	explicit RiderView(AllodolaRoadController& rider) : rider(rider) {}
	void Place(const RaceCourse& course, float alpha, float dt); // alpha: share of the physics step that has passed

private:
	void TurnHandlebar(float dt);

	Engine::Handle<AllodolaRoadController> rider;
	std::optional<Engine::Quat> handlebarBase; // straight ahead
	float steerVis = 0, steerVisVel = 0;       // steering as the bars show it
	float visPitch = 0;                        // rad
};

/// Follows the player from behind, or looks out of his helmet.
class RaceCamera {
public:
	enum Mode { Chase, Helmet };
	explicit RaceCamera(Engine::Camera& camera);

	int camMode = Chase;
	Engine::Handle<Engine::Camera> cam;
	Engine::Handle<RiderPOV> pov; // drag and coast races; otherwise the helmet's view is a plain one

	void Update(const AllodolaRoadController& player, const RaceCourse& course, float alpha, float dt);

private:
	void LookFromHead(const AllodolaRoadController& player);
	void Follow(const AllodolaRoadController& player, const RaceCourse& course, float alpha, float dt);
	void StabilizeCamera(const AllodolaRoadController& player, float dt);

	float chaseFieldOfView; // the helmet's view has its own
	Vec3 camVel{0};
	// The last smoothing of the finished view: rotation, and place from the player.
	Engine::Quat camRotSm{1, 0, 0, 0};
	Vec3 camOffSm{0}, camOffVel{0};
	int lastCamMode = -1; // -1 = not smoothed yet
};

} // namespace Torvella::AllodolaSim
