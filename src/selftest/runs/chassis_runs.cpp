/*
 * Drives ChassisDynamics by itself with given speed, power and acceleration, and reads the wobble
 * and the crash event that come out.
 */
#include "selftest/runs/chassis_runs.h"

#include "selftest/runs/workshop_runs.h"

namespace Torvella::AllodolaSim::AllodolaSimSelfTest {

float WobbleRun(const ChassisSetup& cs, float cv, float speed, int gear, float ax, float seconds, bool& crashed) {
	ChassisDynamics chassis;
	ChassisState frame;
	crashed = false;
	// A crash sets the flag for good but doesn't end the run, so the largest wobble covers the
	// full time.
	chassis.OnEvent.Add([&](std::string_view event) { crashed |= event == "wobble_crash"; });
	float largestDeg = 0;
	for (float t = 0; t < seconds; t += StepS) {
		chassis.Step(StepS, cs, &frame, cv, speed, gear, 1, ax, false, 0);
		largestDeg = std::max(largestDeg, chassis.wobbleAmpDeg);
	}
	return largestDeg;
}

void ThrottleSnap(ChassisDynamics& d, const ChassisSetup& cs, ChassisState& st, float cv, float speed) {
	// The closed step gives the next one a throttle to jump from, 0 to 1.
	d.Step(StepS, cs, &st, cv, speed, 3, 0, 0.5f, false, 0);
	d.Step(StepS, cs, &st, cv, speed, 3, 1, 1, false, 0);
}

} // namespace Torvella::AllodolaSim::AllodolaSimSelfTest
