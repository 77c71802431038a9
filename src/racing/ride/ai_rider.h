#pragma once

#include "racing/ride/road_controller.h"

namespace Torvella::AllodolaSim {

/// Decides throttle, brakes, clutch and gears of a rider in every physics step. The player's automatic gearbox shifts
/// at its speeds, too.
class AIRiderBrain {
public:
	/// The controller must have been set up.
	AIRiderBrain(AllodolaRoadController& controller, RiderPtr profile, TrackPtr track);
	void Step(float dt, bool started, float elapsedS);
	float UpshiftRpm(int gear) const;
	void ThrottleBrake(const VehicleDynamicsController& dynamics, VehicleInput& input) const;

	bool exactBraking = false; // brakes for all bends ahead, not only the next one
	bool throttleOnly = false; // leaves clutch and gears to the automatic gearbox
	float shiftRpm = 0;        // the latest for a shift up, worked out from the rider's engine

private:
	void Wait(VehicleInput& input);
	bool Shift(float dt, VehicleInput& input);
	void Ride(float dt, VehicleInput& input);
	bool MustBrake(float& allowed) const;
	void DoseClutch(float dt, bool brakes, VehicleInput& input);

	Engine::Handle<AllodolaRoadController> c;
	RiderPtr p;
	TrackPtr t;
	std::vector<float> upRpm;
	float shiftTimer = 0, clutchTimer = 0; // s
	int pendingShift = 0;
};

} // namespace Torvella::AllodolaSim
