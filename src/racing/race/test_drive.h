#pragma once

#include <deque>

#include "racing/race/start/race_course.h"
#include "racing/ride/ai_rider.h"

namespace Torvella::AllodolaSim {

/// Rides the player's scooter by itself and notes how the ride went, for whoever tunes the physics. The game never
/// switches it on.
class TestDrive {
public:
	// Set before the race starts.
	static inline bool TestAutopilot = false;  // rides as well as it can
	static inline bool TestRough = false;      // full throttle, jerking the bars
	static inline float TestForceCrashAtM = 0; // falls there once; 0 = never
	static inline std::string TestLog;         // shifts, falls and hairpins, one line each, in Italian
	static bool Wanted() { return TestAutopilot || TestRough || TestForceCrashAtM > 0; }

	TestDrive(AllodolaRoadController& player, const RaceCourse& course);
	void Drive(float dt, bool started, float elapsedS); // before the riders step
	void Record(float dt, bool started);                // after they have
	std::string TestSummary() const;                    // one Italian line

private:
	void StartTestDrive(const RaceCourse& course);
	void SteerAlongLine(float dt);
	void RideRoughly(bool started);
	float MeanCurvature(float fromM, float toM) const;
	void Trace(float brakeG);
	void LogShift();
	void LogCrash();
	void LogHairpin(float dt, float brakeG);

	Engine::Handle<AllodolaRoadController> player;
	TrackPtr track;
	std::unique_ptr<AIRiderBrain> playerBrain; // null = the rough rider, or the player himself
	float autoLine = 0;                        // that it follows, m from the lane
	float roughJerk = 0;                       // on the bars, -1..1
	bool forcedCrashDone = false, testCrashLogged = false;

	// Since the start.
	float testT = 0, testDist = 0;                         // s, m
	float testMaxKmh = 0, testMaxLean = 0, testMaxDec = 0; // km/h, rad, g
	float testCurbS = 0, testGravelS = 0;                  // s
	int testShifts = 0, lastGear = 0, traceSteps = 0;
	std::deque<std::string> testTrace;

	// The hairpin under way.
	std::vector<CoastLayout::Zone> testZones;
	int zoneIdx = -1;
	float zEntry = 0, zMin = 0, zLean = 0, zDec = 0, zT0 = 0; // km/h, km/h, rad, g, s
};

} // namespace Torvella::AllodolaSim
