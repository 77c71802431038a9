#pragma once

namespace Torvella::AllodolaSim {
class AllodolaRoadController;

/// Shifts and doses the clutch for the player, at the speeds of `Orders::upshiftRpm`.
class AutomaticGearbox {
public:
	void Step(AllodolaRoadController& rider, float dt);

private:
	void TakeFirstGear(AllodolaRoadController& rider);
	void DoseClutch(AllodolaRoadController& rider, float dt);
	void ChooseGear(const AllodolaRoadController& rider);

	int pending = 0;  // -1 or +1 once the pause is over
	float pauseS = 0; // with the throttle closed, before a shift
	float engageS = 0;
	float cooldownS = 0; // until the next shift
};

} // namespace Torvella::AllodolaSim
