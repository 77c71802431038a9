#pragma once

#include "racing/ride/road_controller.h"

namespace Torvella::AllodolaSim {

/// What the road does to the rider's hands: pulses in the pad for a wobbling front end, gravel, kerbs, a screaming
/// engine.
class RoadRumble {
public:
	void Step(float dt, const AllodolaRoadController& player); // every physics step while the race runs

private:
	float surfaceBuzz = 0; // s until the next pulse
};

} // namespace Torvella::AllodolaSim
