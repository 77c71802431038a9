#include "racing/ride/ride_machinery.h"
#include "racing/ride/rider_assists.h"

/// How a rider goes round bends, what he rides on, and when he falls. How he gets up again stands in `falls.cpp`.
namespace Torvella::AllodolaSim {

using Engine::Clamp01;

namespace {

constexpr float G = VehicleDynamicsController::G;
constexpr float TightestTurnM = 2.2f;    // radius, with the bars at their stop
constexpr float AssistedShare = 0.92f;   // of the grip that an assisted rider uses
constexpr float AssistedSteering = 0.6f; // he only corrects, the bend is steered for him
constexpr float SlideFallS = 0.35f, SlideFallMs = 6;
constexpr float EdgeGuardM = 1.2f;    // from the road's edge
constexpr float WidestHeading = 0.9f; // rad
constexpr float LeastGrip = 0.04f;    // squared share that never goes to the other direction

constexpr const char* IntoTheWall = "Uscita di strada contro il muretto";

struct Surface {
	float lateral, longitudinal; // grip
	const char* slide;           // why he fell, in Italian
};
// clang-format off
constexpr const char* TooMuchSteering = "Scivolata in piega: troppo sterzo per l'aderenza";
constexpr Surface Surfaces[] = {
	/* Asphalt         */ {1,     1,    TooMuchSteering},
	/* RubberedAsphalt */ {1.05f, 1,    TooMuchSteering},
	/* Curb            */ {0.8f,  0.9f, "Scivolata sul cordolo in piega"},
	/* Gravel          */ {0.45f, 0.6f, "Scivolata sulla ghiaia a bordo strada"},
	/* Wall            */ {0.2f,  1,    TooMuchSteering},
	/* Paint           */ {0.7f,  0.7f, TooMuchSteering},
};
// clang-format on
const Surface& Of(TrackSurface surface) { return Surfaces[size_t(surface)]; }

/// What is left of a tyre's grip in one direction while the other takes this share, 0..1.
float GripLeft(float used) {
	const float share = Clamp01(used);
	return std::sqrt(std::max(1 - share * share, LeastGrip));
}

/// The scooter turns at once. Its lean, and the grip that it takes, follow the later the faster it is.
float FollowLean(float curvature, float target, float speedMs, float dt) {
	const float tau = 0.1f + 0.2f * Clamp01((speedMs - 8) / 12.5f); // s
	return curvature + (target - curvature) * (1 - std::exp(-dt / tau));
}

} // namespace

float AllodolaRoadController::SurfaceGrip(TrackSurface surface) { return Of(surface).lateral; }

/// Who doesn't steer follows the bend in his lane.
void AllodolaRoadController::LeanWithRoad(float dt) {
	const float v = std::max(dyn->speedMs, 0.0f);
	ride.kAct = FollowLean(ride.kAct, road.trackCurvature, v, dt);
	ride.leanRad = std::atan(v * v * ride.kAct / G);
}

void AllodolaRoadController::StepLateral(float dt) {
	const float v = std::max(dyn->speedMs, 0.0f), v2 = v * v;
	const bool roadSteers = SteerSettings::Assist();
	const bool assisted = roadSteers && !isAI && !orders.autopilot;

	// What the bars ask for, as the curvature of his path.
	const float traction = dyn->v->tractionMu, mu = traction * TrackPath::LateralMuFactor;
	const float reach = std::min(mu * G / std::max(v2, 0.5f), 1 / TightestTurnM);
	const float steer = std::pow(std::abs(ride.steerInput), assisted ? 1.35f : 1);
	float curvature = std::copysign(reach * steer, ride.steerInput);
	if (roadSteers) curvature = AssistedSteering * curvature + road.trackCurvature;
	ride.kAct = FollowLean(ride.kAct, curvature, v, dt);

	// What the tyres give.
	const float cap = mu * SurfaceGrip(ride.surface) * chassisDyn->precision * G; // m/s²
	const float most = cap * GripLeft(std::abs(dyn->axMs2) / std::max(traction * G, 0.1f));
	if (assisted && v > 1) {
		const float limit = AssistedShare * most / v2;
		ride.kAct = std::clamp(ride.kAct, -limit, limit);
		curvature = std::clamp(curvature, -limit, limit);
	}
	Slide(dt, curvature, most);

	float& heading = ride.headingRad;
	heading += v * (curvature - road.trackCurvature) * dt;
	if (std::abs(ride.steerInput) < 0.05f && std::abs(road.trackCurvature) < 0.0001f)
		heading -= Clamp01(dt / 1.2f) * heading; // with his hands off the bars it runs straight
	heading = std::clamp(heading, -WidestHeading, WidestHeading);
	const float place = road.lane + ride.lateralM, edge = road.halfRoad - std::abs(place);
	const bool outwards = place >= 0 ? heading > 0 : heading < 0;
	if (assisted && edge < EdgeGuardM && outwards)
		heading -= heading * Clamp01((EdgeGuardM - std::max(edge, 0.0f)) / EdgeGuardM * dt * 6);

	ride.lateralM += v * std::sin(heading) * dt;
	ride.latAccel = v2 * ride.kAct;
	ride.leanRad = std::atan(ride.latAccel / G);
	hidden->course.gripLeft = GripLeft(std::abs(ride.latAccel) / std::max(cap, 0.1f));
	TouchSurface();
}

/// Beyond the tyres' grip he runs wide, and soon falls.
void AllodolaRoadController::Slide(float dt, float& curvature, float mostMs2) {
	const float v = std::max(dyn->speedMs, 0.0f), v2 = v * v;
	float& slideS = hidden->course.slideS;
	if (v2 * std::max(std::abs(ride.kAct), std::abs(curvature)) <= mostMs2) {
		slideS = std::max(0.0f, slideS - 2 * dt);
		return;
	}
	slideS += dt;
	const float limit = mostMs2 / std::max(v2, 0.5f);
	ride.kAct = std::clamp(ride.kAct, -limit, limit);
	curvature = std::clamp(curvature, -limit, limit);
	if (v > SlideFallMs && slideS > SlideFallS && !ride.crashed) Crash(Of(ride.surface).slide);
}

void AllodolaRoadController::TouchSurface() {
	const float place = road.lane + ride.lateralM, off = std::abs(place);
	std::string wall;
	if (road.surfaceQuery)
		ride.surface = road.surfaceQuery(dyn->positionM, place, wall);
	else if (off <= road.halfRoad - road.curbWidth)
		ride.surface = TrackSurface::Asphalt;
	else if (off <= road.halfRoad)
		ride.surface = TrackSurface::Curb;
	else
		ride.surface = off <= road.halfRoad + road.gravelWidth ? TrackSurface::Gravel : TrackSurface::Wall;
	ride.surfaceGripLong = Of(ride.surface).longitudinal;

	if (ride.surface != TrackSurface::Wall || ride.crashed) return;
	if (!road.surfaceQuery && LeavesTraces())
		chassisDyn->ViolentImpact(chassisSetup, state->chassis.get(), dyn->speedMs);
	Crash(wall.empty() ? IntoTheWall : wall);
}

} // namespace Torvella::AllodolaSim
