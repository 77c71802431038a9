/*
 * Turns the state of the physics into throttle, brakes, clutch and shift requests, once a step.
 * Step first settles the cases in which nobody rides on: fallen, broken, home, engine off or still
 * waiting. After that Shift goes first, and Ride runs when no shift keeps the hands busy. Ride
 * chooses a gear through pendingShift and shiftTimer, Shift asks for it when the timer is out and
 * starts clutchTimer, and until that has run down in DoseClutch no new gear is chosen.
 */
#include "racing/ride/ai_rider.h"

#include "simulation/engine/engine_curve.h"

namespace Torvella::AllodolaSim {

namespace {

constexpr float FrontBrake = 0.8f, RearBrake = 0.5f; // pressure
constexpr float BrakingMs2 = 6;                      // that he counts on before the next bend
constexpr float AllBendsMs2 = 5;                     // …and when he minds all of them
constexpr float NextBendM = 90, AllBendsM = 120;     // how far he looks
constexpr float EngageS = 0.3f;                      // from a shift to the next thought of one
constexpr float ReleaseS = 0.15f;                    // of it the lever moves
constexpr float HottestClutchJ = 12000;              // at which he still doses it

/// The lowest engine speed from peak power on at which the next gear is as strong.
float BestShiftRpm(const UnifiedEngineCurve& curve, float ratio, float nextRatio, float latestRpm) {
	// With ratios 10 and 7, 6000 rpm here would be 4200 rpm in the next gear, so the power at both
	// speeds is compared. If the next gear never catches up, the latest speed counts.
	for (float rpm = curve.peakCvRpm; rpm < latestRpm; rpm += 25)
		if (curve.PowerAt(nextRatio / std::max(ratio, 0.01f) * rpm) >= curve.PowerAt(rpm)) return rpm;
	return latestRpm;
}

void Press(VehicleInput& input, bool brakes, bool nearLimit) {
	input.throttle = brakes ? 0 : nearLimit ? 0.4f : 1;
	if (!brakes) return;
	input.brakeFront = FrontBrake;
	input.brakeRear = RearBrake;
}

} // namespace

AIRiderBrain::AIRiderBrain(AllodolaRoadController& controller, RiderPtr profile, TrackPtr track)
	: c(controller), p(profile ? std::move(profile) : std::make_shared<AIRiderProfile>()), t(std::move(track)) {
	if (!controller.build) return;
	const EngineBuild& build = *controller.build;
	const CurvePtr curve = UnifiedEngineCurve::Build(build, 100);
	// Peak power at 6000 and a redline of 8000 rpm give 7100. The cap of 97 % matters when the
	// peak lies close to the redline.
	shiftRpm = std::min(0.97f * build.redlineRpm, Engine::Lerp(curve->peakCvRpm, build.redlineRpm, 0.55f));
	const int gears = controller.GearCount();
	// Indexed by gear. The top gear's entry stays 0, so whoever asks must first check that there
	// is a higher gear.
	upRpm.resize(size_t(gears) + 1);
	for (int gear = 1; gear < gears; ++gear)
		upRpm[size_t(gear)] =
			BestShiftRpm(*curve, controller.OverallRatio(gear), controller.OverallRatio(gear + 1), shiftRpm);
}

float AIRiderBrain::UpshiftRpm(int gear) const {
	return gear > 0 && gear < int(upRpm.size()) ? upRpm[size_t(gear)] : shiftRpm;
}

void AIRiderBrain::Step(float dt, bool started, float elapsedS) {
	if (!c || !c->dyn || !c->build) return;
	const VehicleDynamicsController& d = *c->dyn;
	VehicleInput& input = c->dyn->input;
	const bool home = c->finished && d.positionM > t->finishM + 5;
	if (c->ride.crashed || d.thermo->failure != EngineFailure::None || home) {
		input.throttle = 0;
		input.clutch = 1;
		input.brakeFront = input.brakeRear = 0.6f;
	} else if (!d.engineOn) {
		input.throttle = 0;
		input.clutch = 1;
		c->Kickstart();
	} else if (!started || elapsedS < p->reactionS) {
		Wait(input);
	} else {
		// Press sets the brakes but doesn't release them, so without this he would go on braking
		// after the bend.
		input.brakeFront = input.brakeRear = input.pull = 0;
		if (throttleOnly)
			ThrottleBrake(d, input);
		else if (!Shift(dt, input))
			Ride(dt, input);
	}
}

/// On the line, with the engine at its launch speed.
void AIRiderBrain::Wait(VehicleInput& input) {
	input.throttle = 0;
	if (throttleOnly) return;
	input.clutch = 1;
	if (c->dyn->gear == 0) c->RequestShift(+1);
	// Full throttle below the launch speed and a quarter above it keep the engine hovering around
	// it.
	input.throttle = c->dyn->rpm < c->band.holdRpm ? 1 : 0.25f;
}

/// True while his hands are busy with it.
bool AIRiderBrain::Shift(float dt, VehicleInput& input) {
	if (shiftTimer > 0) {
		shiftTimer -= dt;
		input.throttle = 0;
		// Must be set before the request below, which takes an unpulled clutch for a grinding
		// shift and wears the cross shaft.
		input.clutch = 1;
		if (shiftTimer > 0 || pendingShift == 0) return true;
		c->RequestShift(std::exchange(pendingShift, 0));
		clutchTimer = EngageS;
		return true;
	}
	if (c->dyn->gear > 0 || clutchTimer > 0) return false;
	input.clutch = 1;
	c->RequestShift(+1);
	clutchTimer = EngageS;
	return true;
}

void AIRiderBrain::Ride(float dt, VehicleInput& input) {
	const VehicleDynamicsController& d = *c->dyn;
	float allowed = 0; // m/s
	const bool brakes = MustBrake(allowed);
	// When 15 m/s are allowed, he eases to 0.4 throttle above 14.4.
	Press(input, brakes, d.speedMs > 0.96f * allowed);
	DoseClutch(dt, brakes, input);
	if (clutchTimer > 0) return;

	if (brakes && d.gear >= 2 && d.rpm < 0.55f * shiftRpm)
		pendingShift = -1;
	else if (!brakes && d.gear >= 1 && d.gear < c->GearCount() &&
			 std::min(d.rpm, c->WheelRpm(d.gear)) > UpshiftRpm(d.gear))
		pendingShift = +1;
	if (pendingShift != 0) shiftTimer = p->shiftDelayS;
}

/// `allowed`: to be kept without braking, m/s.
bool AIRiderBrain::MustBrake(float& allowed) const {
	const VehicleDynamicsController& d = *c->dyn;
	if (exactBraking) {
		allowed = t->AllowedSpeed(d.positionM, AllBendsM, d.v->tractionMu, p->brakingMargin, AllBendsMs2);
		return d.speedMs > allowed;
	}
	// Stays infinite on this path, so Ride doesn't ease the throttle before the limit.
	allowed = INFINITY;
	float distance = 0;
	const float limit = t->NextLimit(d.positionM, NextBendM, d.v->tractionMu, distance) / p->brakingMargin;
	// From 20 down to 10 m/s takes (400 - 100) / 12 = 25 m, so he brakes once the bend is within
	// 27 m.
	const float needed = (d.speedMs * d.speedMs - limit * limit) / (2 * BrakingMs2); // m
	return d.speedMs > limit && needed >= distance - 2;
}

void AIRiderBrain::DoseClutch(float dt, bool brakes, VehicleInput& input) {
	const VehicleDynamicsController& d = *c->dyn;
	const float wheelRpm = c->WheelRpm(d.gear);
	const bool calm = !brakes && d.thermo->clutchHeatJ <= HottestClutchJ;
	const bool wouldStall = !calm && wheelRpm < 1.3f * c->build->idleRpm;
	if (clutchTimer > 0) {
		clutchTimer -= dt;
		// The timer starts at 0.3 s, so the lever stays pulled for the first half and then comes
		// out evenly; with 0.075 s left it is at 0.5.
		input.clutch = wouldStall ? 1 : Engine::Clamp01(clutchTimer / ReleaseS);
	} else if (calm && wheelRpm < c->band.bandLowRpm) {
		input.clutch = c->band.Modulate(input.clutch, d.rpm, dt);
	} else {
		input.clutch = wouldStall;
	}
}

void AIRiderBrain::ThrottleBrake(const VehicleDynamicsController& d, VehicleInput& input) const {
	const float allowed = t->AllowedSpeed(d.positionM, AllBendsM, d.v->tractionMu, p->brakingMargin, AllBendsMs2);
	Press(input, d.speedMs > allowed, d.speedMs > 0.96f * allowed);
}

} // namespace Torvella::AllodolaSim
