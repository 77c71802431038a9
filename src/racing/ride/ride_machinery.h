#pragma once

#include "racing/ride/automatic_gearbox.h"
#include "racing/ride/road_controller.h"

namespace Torvella::AllodolaSim {

/// What only the road controller's own files use.
struct AllodolaRoadController::Hidden {
	/// The player's controls as last read, for the next physics steps.
	struct Hands {
		bool read = false; // at least once
		float throttle = 0;
		bool clutchButton = false, analogHeld = false;
		float analogLever = 0; // 0..1
		bool wantsTuck = false;
	} hands;
	bool clutchHeld = false; // by the player, in whichever way
	float steerSmooth = 0;   // before the damper slows the bars
	AutomaticGearbox gearbox;

	VehiclePtr standardTyres;                         // the scooter's data before its tyres count
	float tyreLongRatio = 1;                          // their grip along the road, relative to that in bends
	float dirtWearPerMin = 0;                         // of the rings, %
	bool dirtReported = false, shiftReported = false; // in this race
	bool seizeAnnounced = false;

	/// Since he was put on the road.
	struct Course {
		float slideS = 0;   // beyond the tyres' grip
		float gripLeft = 1; // share that cornering leaves for driving and braking
		float lockS = 0;    // with the rear wheel locked by a seized engine
		float fallenS = 0;
		bool waitsPulled = false;  // up again: the clutch lever stays pulled until he rides on
		bool wheelieBrake = false; // holds the front wheel down
		bool landedHard = false;   // as of the last step
		float bookedM = 0;         // of the distance, already in the scooter's total
	} course;

	Pose previous, current; // of the last two steps
	bool posed = false;

	Engine::Subscription onReport, onChassis;
};

} // namespace Torvella::AllodolaSim
