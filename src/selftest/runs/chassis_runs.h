#pragma once

#include "simulation/riding/chassis.h"

/// Frame and front end alone, driven by given speeds and powers.
namespace Torvella::AllodolaSim::AllodolaSimSelfTest {

/// Full throttle at one speed (m/s) and acceleration (m/s²): the largest wobble, degrees.
float WobbleRun(const ChassisSetup& cs, float cv, float speed, int gear, float ax, float seconds, bool& crashed);
/// The throttle thrown open once.
void ThrottleSnap(ChassisDynamics& d, const ChassisSetup& cs, ChassisState& st, float cv, float speed);

} // namespace Torvella::AllodolaSim::AllodolaSimSelfTest
