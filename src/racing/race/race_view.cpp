#include "racing/race/race_view.h"

#include "visuals/scooter/vehicle_visual.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

/// Degrees by which the front end wobbles for all to see: only at speed.
static float ShownWobble(const AllodolaRoadController& rider) {
	return rider.dyn->speedMs >= ChassisCatalog::WobbleSpeedMs ? rider.chassisDyn->wobbleDeg : 0;
}

// Riders

void RiderView::Place(const RaceCourse& course, float alpha, float dt) {
	const AllodolaRoadController::Pose pose = rider->RenderState(alpha);
	const TrackPath& track = *course.track;
	const Quat rotation = LookRotation(track.Forward(pose.s)) * AngleAxis(pose.heading * RadToDeg, Up) *
						  AngleAxis(-pose.lean * RadToDeg, Forward);
	// A leaning tyre rolls on its side: the scooter sinks a little.
	const float sinkM = 0.03f * (1 / std::max(std::cos(pose.lean), 0.5f) - 1);
	const float lateral = course.BeforeWall(pose);
	const Vec3 place = track.Position(pose.s, lateral) + Up * course.CrownY(lateral);
	rider->node().SetPose(place - rotation * Up * sinkM, rotation);

	VehicleVisual* visual = rider->visual.Get();
	if (!visual) return;
	if (!rider->isAI) TurnHandlebar(dt);
	const VehicleDynamicsController& dynamics = *rider->dyn;
	visual->Spin(dynamics.omegaW * dt * RadToDeg, dynamics.omegaF * dt * RadToDeg);
	visPitch += (dynamics.PitchRad() - visPitch) * Clamp01(1 - std::exp(-18 * dt));
	visual->SetPitchRad(visPitch);
}

void RiderView::TurnHandlebar(float dt) {
	constexpr float FullSteerDeg = 6, FollowS = 0.07f;
	Node* handlebar = rider->visual->handlebar.Get();
	if (!handlebar) return;
	if (!handlebarBase) handlebarBase = handlebar->LocalRotation();
	steerVis = SmoothDamp(steerVis, rider->ride.steerInput, steerVisVel, FollowS, std::max(dt, 0.0001f));
	handlebar->SetLocalRotation(*handlebarBase * Euler(0, ShownWobble(*rider) + FullSteerDeg * steerVis, 0));
}

// Camera

RaceCamera::RaceCamera(Camera& camera) : cam(camera), chaseFieldOfView(camera.fieldOfView) {}

void RaceCamera::Update(const AllodolaRoadController& player, const RaceCourse& course, float alpha, float dt) {
	// From his own eyes the ball over his head would fill half of the sky.
	if (Node* marker = player.node().Child("Segnaposto")) marker->SetActive(camMode == Chase && !pov);
	if (camMode == Chase) {
		Follow(player, course, alpha, dt);
	} else {
		camVel = Vec3(0);
		if (pov)
			pov->UpdatePose(dt, false);
		else
			LookFromHead(player);
	}
	StabilizeCamera(player, dt);
}

void RaceCamera::LookFromHead(const AllodolaRoadController& player) {
	const Node& rider = player.node();
	const Vec3 eye = rider.Position() + 1.42f * rider.UpAxis() + 0.02f * rider.ForwardAxis();
	const float wobble = ShownWobble(player);
	const Quat look = LookRotation(rider.ForwardAxis(), Slerp(Up, rider.UpAxis(), 0.5f)); // half of the lean
	cam->node().SetPose(eye, look * Euler(6, 0.25f * wobble, 0.15f * wobble));
}

void RaceCamera::Follow(const AllodolaRoadController& player, const RaceCourse& course, float alpha, float dt) {
	constexpr float Behind = 4.8f, Above = 1.9f, FollowS = 0.12f; // m, m, s
	const AllodolaRoadController::Pose pose = player.RenderState(alpha);
	const Vec3 ahead = course.track->Forward(pose.s), rider = player.node().Position();
	// On the coast it keeps to the road, or it would cut through rock in the bends.
	const Vec3 from =
		course.coast ? course.track->Position(std::max(pose.s - Behind, 0.0f), pose.lateral) : rider - Behind * ahead;

	if (cam->nearPlane < 0.05f) cam->nearPlane = 0.1f; // as the helmet's view left it
	cam->fieldOfView = chaseFieldOfView;
	Node& eye = cam->node();
	eye.SetPosition(SmoothDamp(eye.Position(), from + Above * Up, camVel, FollowS, dt));
	const Quat look = LookRotation(rider + 3.0f * ahead + 0.6f * Up - eye.Position());
	eye.SetRotation(Slerp(eye.Rotation(), look, 10 * dt));
}

void RaceCamera::StabilizeCamera(const AllodolaRoadController& player, float dt) {
	Node& eye = cam->node();
	const Vec3 rider = player.node().Position();
	if (lastCamMode != camMode || player.ride.crashed) { // jumps to its new place
		lastCamMode = camMode;
		camRotSm = eye.Rotation();
		camOffSm = eye.Position() - rider;
		camOffVel = Vec3(0);
		return;
	}
	dt = std::max(dt, 0.0001f);
	camRotSm = Slerp(camRotSm, eye.Rotation(), 1 - std::exp(-25 * dt));
	camOffSm = SmoothDamp(camOffSm, eye.Position() - rider, camOffVel, 0.035f, dt);
	eye.SetPose(rider + camOffSm, camRotSm);
}

} // namespace Torvella::AllodolaSim
