#pragma once

#include "data/career/save_slots.h"
#include "selftest/runs/road_rig.h"

/// What riders try out on the road, each by a fixed schedule. Speeds are m/s unless a name says otherwise.
namespace Torvella::AllodolaSim::AllodolaSimSelfTest {

// With a scooter that is there.
/// Along a bend of that curvature (1/m): how far off the lane it ends, m. Leaves the steering assist as it was asked.
float LateralRun(AllodolaRoadController& c, bool assist, float curvature, float speed, float steer, float seconds);
/// Rolls with the clutch pulled; the speed that is left.
float Coast(AllodolaRoadController& c, TrackSurface surface, float speed, float seconds);
/// Full throttle in a gear: revs gained a second, over three seconds. `log` has them second by second.
float PullOn(AllodolaRoadController& c, int gear, std::string& log);
float PeakCvOf(const EngineBuild& build);

// With one of their own.
/// Clutch dropped at full throttle; the speed after six seconds.
struct Launch {
	float speedMs = 0, minRpm = 0, clutchHeatJ = 0;
	bool stalled = false;
};
Launch PlayerLaunch(const DatabasePtr& db, const ElaborationLevel& lv, ClutchMode mode);
float GearPull(const DatabasePtr& db, const ElaborationLevel& lv, float powerScale, int gear, float& peakCv,
			   std::string& log);

/// From rest through all gears, for a minute. Times in s, -1 = never reached; speeds in km/h.
struct AccelResult {
	float peakCv = 0;
	float t50 = -1, t80 = -1, t400 = -1; // to 50 and 80 km/h, and over 400 m
	float v400 = 0, vmax = 0;
	float rpmPerS3 = 0; // revs gained a second in third gear
	bool stalled = false;
	std::string log3;  // third gear second by second, and where he shifted
	std::string crash; // why he fell; empty = he didn't
};
AccelResult StandingStart(const DatabasePtr& db, const ElaborationLevel& lv, float powerScale);

// With the player's scooter; each tells how it went.
float PlayerGearPull(const DatabasePtr& db, int gear, float& peakCv, std::string& log);
std::string ManualLaunchTrace(const DatabasePtr& db); // and leaves a trace
std::string ThirdGearPull(const DatabasePtr& db);     // against what the engine's curve promises

std::string Sec(float seconds); // as the player reads it; "—" for never

} // namespace Torvella::AllodolaSim::AllodolaSimSelfTest
