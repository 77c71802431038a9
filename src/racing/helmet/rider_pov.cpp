#include "racing/helmet/rider_pov.h"

#include "engine/core/random.h"
#include "racing/helmet/helmet_rig.h"
#include "simulation/units.h"
#include "visuals/scooter/vehicle_visual.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

/// Share of the way to go in `dt`, for a value that nears its target at `rate` a second.
static float Near(float rate, float dt, bool snap) { return snap ? 1 : Clamp01(1 - std::exp(-rate * dt)); }

/// One frame, as the rider feels it. Directions are the scooter's.
struct RiderPOV::Moment {
	float dt;
	bool snap;
	const VehicleDynamicsController* dyn; // may be null
	const Node& pivot;
	Vec3 right, up, fwd;
	float v;      // m/s
	float tuck;   // 0..1
	float wobble; // of the bar, degrees
	DVec3 eye;
};

RiderPOV::RiderPOV() : rig(std::make_unique<Rig>()) {}
RiderPOV::~RiderPOV() = default;

RiderPOV& RiderPOV::Attach(Camera& cam, AllodolaRoadController& rider, TrackPtr track, CoastWorld* world) {
	RiderPOV& pov = cam.node().GetOrAdd<RiderPOV>();
	pov.rig->cam = cam;
	pov.rig->rider = rider;
	pov.rig->track = std::move(track);
	pov.rig->world = world;
	pov.report = pov.rig->Build();
	return pov;
}

void RiderPOV::OnDestroy() { rig->Destroy(); }

/// While another camera looks on, nobody's arms float behind the bar and the wind is out of his ears; the model's
/// needle moves on.
void RiderPOV::OnLateFrame() {
	if (rig->poseFrame != Clock::FrameCount()) {
		rig->ShowArms(false);
		if (rig->wind) rig->wind->volume = 0;
	}
	if (rig->modelNeedle.t && rig->rider && rig->rider->dyn && rig->needleFrame != Clock::FrameCount())
		rig->NeedleStep(Clock::FrameTime(), false);
}

void RiderPOV::UpdatePose(float dt, bool snap) {
	if (!rig->rider || !rig->cam) return;
	const AllodolaRoadController& rider = *rig->rider;
	const VehicleDynamicsController* dyn = rider.dyn.Get();
	const bool hasPivot = rider.visual && rider.visual->pitchPivot;
	const Node& pivot = hasPivot ? *rider.visual->pitchPivot : rider.node();
	const float v = dyn ? std::max(dyn->speedMs, 0.f) : 0, tuck = dyn ? dyn->tuck01 : 0;
	const bool wobbles = rider.chassisDyn && v >= ChassisCatalog::WobbleSpeedMs;
	const Moment now{.dt = dt > 0 ? dt : Clock::UnscaledFrameTime(),
					 .snap = snap,
					 .dyn = dyn,
					 .pivot = pivot,
					 .right = pivot.RightAxis(),
					 .up = pivot.UpAxis(),
					 .fwd = pivot.ForwardAxis(),
					 .v = v,
					 .tuck = tuck,
					 .wobble = wobbles ? rider.chassisDyn->wobbleDeg : 0,
					 .eye = pivot.ToExactWorld(eyeLocal + Vec3(0, -0.1f, 0.06f) * tuck)};
	MoveHead(now);
	PlaceCamera(now);
	rig->poseFrame = Clock::FrameCount();
	rig->ShowArms(true);
	rig->Controls(now.dt, snap);
	rig->Arms();
	Blow(v);
}

/// Degrees by which he turns his head towards where the road will be.
static float LookAhead(const TrackPath& track, float s, float lateral, float v, Vec3 eye, Vec3 fwd) {
	constexpr float Share = 0.45f, MostDeg = 14;
	const float ahead = std::clamp(0.9f * v + 9, 10.f, 38.f); // m
	const Vec3 way = track.Position(std::min(s + ahead, track.Length() - 1), lateral / 2) - eye;
	const Vec3 from(fwd.x, 0, fwd.z), to(way.x, 0, way.z);
	if (glm::dot(from, from) <= 0.0001f || glm::dot(to, to) <= 0.0001f) return 0;
	return std::clamp(Share * SignedAngle(from, to, Up), -MostDeg, MostDeg);
}

void RiderPOV::MoveHead(const Moment& now) {
	Rig& r = *rig;
	const AllodolaRoadController& rider = *r.rider;
	const float s = now.dyn ? now.dyn->positionM : 0, lateral = rider.road.lane + rider.ride.lateralM;

	const float yaw = r.track ? LookAhead(*r.track, s, lateral, now.v, Vec3(now.eye), now.fwd) : 0;
	r.yawS = Follow(r.yawS, r.yawS + DeltaAngle(r.yawS, yaw), r.yawV, 0.28f, now.dt, now.snap);

	const float share = Near(6, now.dt, now.snap);
	r.axS += share * ((now.dyn ? now.dyn->axMs2 : 0) - r.axS);
	r.latS += share * (rider.ride.latAccel - r.latS);

	// Throttle presses the head back and down, the brakes push it forward and up; it leans into bends.
	const Vec3 aside = Normalise(Vec3(now.right.x, 0, now.right.z));
	const Vec3 offset = Up * std::clamp(-0.002f * r.axS, -0.015f, 0.012f) -
						now.fwd * std::clamp(0.0055f * r.axS, -0.045f, 0.038f) +
						aside * 0.07f * std::clamp(r.latS / Gravity, -0.9f, 0.9f);
	r.headOff = Follow(r.headOff, offset, r.headVel, 0.16f, now.dt, now.snap);

	// Standing still he sees his instruments; the faster he goes, the farther he looks.
	const float pitch = 12.5f - 3.5f * Clamp01(now.v / 30) + std::clamp(-0.32f * r.axS, -3.2f, 4.f);
	r.pitchS = Follow(r.pitchS, pitch, r.pitchV, 0.2f, now.dt, now.snap);

	const float fov = 62 + 10 * Clamp01((now.v - 12) / 28) + std::clamp(0.6f * r.axS, -2.5f, 3.5f);
	r.fov += Near(3, now.dt, now.snap) * (fov - r.fov);

	r.CheckBumps(s, lateral);
	Swing(r.bump, r.bumpVel, 0, 260, 22, now.dt);
}

void RiderPOV::PlaceCamera(const Moment& now) {
	const AllodolaRoadController& rider = *rig->rider;
	float engineM = 0; // by which the engine shakes him
	if (now.dyn && now.dyn->engineOn) {
		const float redline = rider.build ? rider.build->redlineRpm : 0;
		engineM =
			0.001f * Clamp01(now.dyn->rpm / std::max(redline, 1000.f)) * (0.45f + 0.55f * now.dyn->input.throttle);
	}
	float roadM = now.v > 0.3f ? 0.0005f + 0.0018f * std::min(now.v / 28, 1.f) : 0;
	if (rider.ride.surface == TrackSurface::Gravel) roadM *= 3;

	const float t = float(Clock::GameTime());
	const auto noise = [&](float perSecond, float row) { return 2 * (Noise(perSecond * t, row) - 0.5f); };
	const Vec3 shake = engineM * (noise(31, 1.3f) * now.right + noise(37, 7.1f) * now.up) +
					   roadM * (noise(9, 3.3f) * now.right + noise(12, 5.7f) * now.up) + Up * rig->bump;

	const Quat look = LookRotation(now.fwd, Normalise(Slerp(now.up, Up, headUpright)));
	const Quat turn =
		Euler(4 * now.tuck + rig->pitchS + extraPitch, rig->yawS + 0.22f * now.wobble, 0.12f * now.wobble);
	rig->cam->node().SetExactPose(now.eye + DVec3(rig->headOff + 0.15f * shake), look * turn);
	rig->cam->fieldOfView = fovOverride > 0 ? fovOverride : rig->fov;
	rig->cam->nearPlane = 0.03f;
}

/// The wind is heard from 55 km/h on.
void RiderPOV::Blow(float speedMs) {
	if (!rig->wind) return;
	const float kmh = 3.6f * speedMs;
	rig->wind->volume = 0.55f * std::pow(Clamp01((kmh - 55) / 75), 1.4f) + 0.06f * Clamp01((kmh - 80) / 10);
	rig->wind->pitch = 0.75f + 0.6f * Clamp01(kmh / 140);
}

} // namespace Torvella::AllodolaSim
