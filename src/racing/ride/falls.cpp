/*
 * Crash marks the ride as interrupted, WillRecover tells whether it can go on, and Recover clears
 * both the ride and the motion of the scooter. OnChassis files chassis events as faults; a wobble
 * or a break also throws him off, while flex and cracks let him ride on.
 */
#include "racing/ride/ride_machinery.h"

/// How a ride is interrupted, and what it leaves on the scooter.
namespace Torvella::AllodolaSim {

static constexpr const char* BentFrame = "La scocca si è piegata al centro"; // nobody rides on with it

void AllodolaRoadController::Crash(const std::string& reason) {
	ride.crashed = true;
	ride.crashReason = reason;
	hidden->course.fallenS = 0;
	Emit("crash");
}

// The reason's text itself marks a broken frame, so BentFrame has to reach Crash unchanged.
bool AllodolaRoadController::WillRecover() const {
	return ride.crashed && !finished && dyn && diag && dyn->thermo->failure == EngineFailure::None && !diag->seized &&
		   ride.crashReason != BentFrame;
}

/// Where he fell, in his lane, standing in first gear with the clutch pulled. What his hands did before is forgotten.
void AllodolaRoadController::Recover() {
	const int recoveries = ride.recoveries + 1;
	// Wipes the crash and his place in the lane's motion alike, so the count is saved before and
	// the lever set after.
	ride = {};
	ride.recoveries = recoveries;
	ride.lever = 1;
	hidden->hands = {};
	hidden->steerSmooth = 0;
	// Keeps the lever pulled until he takes the clutch or opens the throttle beyond half, see
	// ApplyRiderInput.
	hidden->course.waitsPulled = true;
	hidden->course.slideS = 0;
	hidden->course.gripLeft = 1;
	orders.brakeAssist = 0;

	VehicleDynamicsController& d = *dyn;
	d.speedMs = d.omegaW = d.omegaF = 0;
	d.gear = 1;
	d.clutchLocked = false;
	d.StartEngine();
	if (d.wheelie) d.wheelie->Reset();
	d.input.throttle = d.input.brakeFront = d.input.brakeRear = 0;
	d.input.clutch = 1;
	hidden->posed = false;
	SnapshotPhysics();
	Emit("recover");
}

void AllodolaRoadController::OnChassis(std::string_view event) {
	using enum DiagnosisSeverity;
	if (event == "wobble_crash") {
		diag->ReportFault(FaultType::SpeedWobble, Critical, true);
		Crash("Sbacchettamento violento dell'avantreno");
	} else if (event == "flex") {
		diag->ReportFault(FaultType::ChassisFlex, Warning, false);
		Emit("chassis_flex");
	} else if (event == "crack") {
		diag->ReportFault(FaultType::ChassisCrack, Warning, false);
		Emit("chassis_crack");
	} else if (event == "break") {
		diag->ReportFault(FaultType::ChassisBroken, Critical, true);
		Crash(BentFrame);
	}
}

void AllodolaRoadController::PersistAfterRace() {
	if (!owned || !dyn) return;
	float& booked = hidden->course.bookedM;
	// With 5200 m on the odometer and 3000 booked, 2.2 km are added. A second call adds nothing.
	owned->totalKm += (dyn->odometerM - std::exchange(booked, dyn->odometerM)) / 1000;
	if (!state || !diag) return;
	state->clutchDiscWear = owned->clutchWear;
	diag->PersistResidual();
}

} // namespace Torvella::AllodolaSim
