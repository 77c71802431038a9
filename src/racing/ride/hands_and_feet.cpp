/*
 * Brings the player's controls to the scooter in two stages. Once a frame ReadPlayerInput writes
 * brakes and pull straight into the physics input, but leaves throttle and clutch in the stored
 * hands. ApplyRiderInput takes such wishes as arguments, moves the lever towards them at limited
 * speed and passes on throttle and clutch. RequestShift and Kickstart serve player and AI riders
 * alike and judge by themselves whether the clutch is pulled.
 */
#include "engine/core/clock.h"
#include "racing/ride/ride_machinery.h"
#include "simulation/units.h"

/// What a rider does with bars, throttle, brakes, clutch, gears and kick-start lever.
namespace Torvella::AllodolaSim {

namespace {

// The clutch lever's speeds, full travels a second.
constexpr float PullRate = 8, ReleaseRate = 4, AnalogRate = 12;
constexpr float PulledLever = 0.6f;     // from here on the clutch counts as pulled
constexpr float HottestClutchJ = 12000; // at which it is still dosed
constexpr const char* BrokenCross = "crociera del cambio consumata dalle cambiate senza frizione";

/// Dead in the middle, fine around it.
float ShapeSteer(float raw) {
	// A push of 0.53 leaves 0.47 / 0.94 = 0.5 beyond the dead zone and steers with about 0.35.
	// Rescaling makes the steering start from 0 at its edge, without a jump.
	constexpr float DeadZone = 0.06f;
	const float pushed = std::max(0.0f, (std::abs(raw) - DeadZone) / (1 - DeadZone));
	return std::copysign(std::pow(pushed, 1.5f), raw);
}

/// By the button, or with the lever well pulled.
bool HoldsClutch(ClutchMode mode, bool button, bool analogHeld, float analogLever) {
	return button || (mode == ClutchMode::AnalogLever && analogHeld && analogLever > PulledLever);
}

} // namespace

void AllodolaRoadController::OnFrame() {
	if (dyn && build && !isAI && !ride.crashed && !orders.scriptedHuman && !orders.autopilot)
		ReadPlayerInput(Engine::Clock::FrameTime());
}

void AllodolaRoadController::ReadPlayerInput(float dt) {
	RideInput in = CrossPlatformInputAndUIAdapter::I().Ride(dyn->speedMs, dt);
	// Replaces the whole input, so steering, throttle and gear buttons are dropped as well.
	if (const float braking = orders.onlyBrakes; braking > 0)
		in = {.frontBrake = braking, .rearBrake = braking, .clutchHeld = true};

	// Large corrections follow faster than fine ones.
	float& steer = hidden->steerSmooth;
	const float target = ShapeSteer(in.steer);
	// The rate falls from 18 a second, for gaps of 0.25 and more, to 7 for the smallest. The
	// exponential never overshoots, however long the frame.
	const float fine = Engine::Clamp01(1 - 4 * std::abs(target - steer));
	steer += (target - steer) * (1 - std::exp(-(18 - 11 * fine) * dt));
	ride.steerInput = chassisSetup.SteerFactor() * steer;

	hidden->hands = {.read = true,
					 .throttle = in.throttle,
					 .clutchButton = in.clutchHeld,
					 .analogHeld = in.clutchAnalogActive,
					 .analogLever = in.clutchAnalog,
					 .wantsTuck = in.tuck};
	// Has to be up to date before the shifts and the kick below, which read it.
	hidden->clutchHeld = HoldsClutch(orders.clutchMode, in.clutchHeld, in.clutchAnalogActive, in.clutchAnalog);
	dyn->input.brakeFront = in.frontBrake;
	dyn->input.brakeRear = in.rearBrake;
	dyn->input.pull = in.wheelie;

	if (!orders.autoGearbox) {
		if (in.gearUp) RequestShift(+1);
		if (in.gearDown) RequestShift(-1);
	}
	if (in.kick) Kickstart();
	if (in.clutchMode) Emit("clutch_mode");
	if (in.camera) Emit("camera");
	if (in.plug) Emit("plug");
}

// The clutch lever

void AllodolaRoadController::ApplyRiderInput(float dt, float throttle, bool clutchHeld, bool analogHeld,
											 float analogLever) {
	VehicleDynamicsController& d = *dyn;
	// An analog lever counts for nothing in the other clutch modes.
	analogHeld &= orders.clutchMode == ClutchMode::AnalogLever;
	hidden->clutchHeld = HoldsClutch(orders.clutchMode, clutchHeld, analogHeld, analogLever);
	bool& waitsPulled = hidden->course.waitsPulled;
	// Can only be cleared here; Recover sets it again.
	waitsPulled &= !clutchHeld && !analogHeld && throttle <= 0.5f && !orders.autoGearbox; // which manages by itself
	ride.assistActive = orders.clutchMode == ClutchMode::Assist && !clutchHeld && throttle > 0.5f && d.engineOn &&
						d.gear > 0 && WheelRpm(d.gear) < band.bandLowRpm && d.thermo->clutchHeatJ < HottestClutchJ;
	// The assist goes first because it slips the clutch by engine speed. Otherwise a full pull
	// takes 1/8 s and a full release 1/4 s.
	if (ride.assistActive)
		ride.lever = band.Modulate(ride.lever, d.rpm, dt);
	else if (clutchHeld || waitsPulled)
		ride.lever = Engine::MoveTowards(ride.lever, 1, PullRate * dt);
	else if (analogHeld)
		ride.lever = Engine::MoveTowards(ride.lever, analogLever, AnalogRate * dt);
	else
		ride.lever = Engine::MoveTowards(ride.lever, 0, ReleaseRate * dt);
	d.input.throttle = throttle;
	d.input.clutch = ride.lever;
}

// Gears

int AllodolaRoadController::GearCount() const { return build ? int(build->vehicle->gearRatios.size()) : 4; }

float AllodolaRoadController::OverallRatio(int gear) const {
	// Neutral gives 0, and so does WheelRpm for it. Gears above the top one count as the top one.
	if (gear < 1 || !build || build->vehicle->gearRatios.empty()) return 0;
	const VehicleData& sheet = *build->vehicle;
	return sheet.gearRatios[size_t(std::min(gear, GearCount()) - 1)] * primaryRatio * sheet.finalDrive;
}

// The engine speed that would match the rear wheel in this gear, with no slip in the clutch. Needs
// `dyn`.
float AllodolaRoadController::WheelRpm(int gear) const { return dyn->omegaW * OverallRatio(gear) * RpmPerRad; }

bool AllodolaRoadController::RequestShift(int direction) {
	if (!dyn || !build || ride.crashed) return false;
	VehicleDynamicsController& d = *dyn;
	const int target = std::clamp(d.gear + direction, 0, GearCount());
	if (target == d.gear) return false;

	const float mismatch = target == 0 ? 0 : std::abs(d.rpm - WheelRpm(target)); // rpm
	// The player's hand counts at once, although the lever needs a moment to pass 0.6. For AI
	// riders only the lever's position is known.
	const bool clutchPulled = d.input.clutch > PulledLever || (!isAI && hidden->clutchHeld);
	// Without the clutch a shift still does no harm if the speeds lie within 1500 rpm and the
	// throttle is nearly closed.
	if (!clutchPulled && (mismatch > 1500 || d.input.throttle > 0.3f)) {
		float& wear = owned->crossShaftWear;
		// 2000 rpm apart at half throttle cost 1.5 + 3 + 1 = 5.5 of the 100 points.
		wear = std::min(100.0f, wear + 1.5f + 1.5f * mismatch / 1000 + 2 * d.input.throttle);
		Emit("clunk");
		if (!isAI && !std::exchange(hidden->shiftReported, true)) // many would push all others out of the list
			diag->File(diag->Describe(FaultType::ShiftWithoutClutch, *build));
		if (wear >= 100) {
			if (owned->Failure() == EngineFailure::None) // else its repair would mend a seizure too
				owned->SetFailure(EngineFailure::CrossShaft, BrokenCross);
			// The worn-out cross shaft leaves him in neutral, and the shift itself is not carried
			// out.
			d.gear = 0;
			d.thermo->failure = EngineFailure::CrossShaft;
			Emit("cross_broken");
			return false;
		}
	}
	d.RequestShift(direction);
	return true;
}

bool AllodolaRoadController::Kickstart() {
	if (!dyn || !build || ride.crashed || dyn->engineOn) return false;
	VehicleDynamicsController& d = *dyn;
	if (d.thermo->failure != EngineFailure::None || diag->seized || owned->Failure() != EngineFailure::None) {
		Emit("kick_fail");
		return false;
	}
	const bool clutchPulled = d.input.clutch > PulledLever || (!isAI && hidden->clutchHeld);
	// In neutral the engine may be kicked without the clutch.
	if (!clutchPulled && d.gear > 0) {
		Emit("kick_gear");
		return false;
	}
	if (clutchPulled) {
		d.input.clutch = 1;
		// ApplyRiderInput writes this lever back into the input, so it must match or the clutch
		// would jump back.
		if (!isAI) ride.lever = 1;
	}
	d.clutchLocked = false;
	d.StartEngine();
	Emit("kick");
	return true;
}

} // namespace Torvella::AllodolaSim
