/*
 * Sends the player's pad at most one short pulse per step, then waits a time that depends on the
 * cause.
 */
#include "racing/race/road_rumble.h"

namespace Torvella::AllodolaSim {

void RoadRumble::Step(float dt, const AllodolaRoadController& player) {
	// Only a pulse sets this again. On a quiet road it stays below zero, so the next cause is felt
	// at once.
	surfaceBuzz -= dt;
	if (surfaceBuzz > 0) return;
	const auto pulse = [&](float low, float high, float seconds, float nextAfter) {
		CrossPlatformInputAndUIAdapter::I().Rumble(low, high, seconds);
		surfaceBuzz = nextAfter;
	};
	const VehicleDynamicsController& dynamics = *player.dyn;
	const float wobble = player.chassisDyn->wobbleAmpDeg, throttle = dynamics.input.throttle;
	const TrackSurface surface = player.ride.surface;
	const bool rolling = !player.ride.crashed && dynamics.speedMs > 2;

	// The first cause that fits wins, and a wobble needs no minimum speed here. An amplitude of 5
	// gives 0.5 low and about 0.42 high. The next pulse is due before this one ends, so the
	// shaking doesn't break off.
	if (wobble > 2)
		pulse(wobble / 25 + 0.3f, wobble / 12, 0.09f, 0.06f);
	else if (rolling && surface == TrackSurface::Gravel)
		pulse(0.75f, 0.3f, 0.07f, 0.1f);
	else if (rolling && surface == TrackSurface::Curb)
		pulse(0.45f, 0.8f, 0.07f, 0.12f);
	else if (rolling && dynamics.engineOn && throttle > 0.6f && dynamics.rpm > 0.88f * player.build->redlineRpm)
		pulse(0.08f, 0.22f + 0.2f * throttle, 0.05f, 0.11f);
}

} // namespace Torvella::AllodolaSim
