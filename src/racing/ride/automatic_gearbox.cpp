/*
 * Runs each shift through three timers: a pause with closed throttle and pulled clutch, then the
 * request and the release of the lever, then a cooldown before the next choice. Step returns early
 * during the pause, so neither clutch nor gear choice can interfere with it. The clutch and
 * throttle it finds in the rider's input are overwritten where needed, so the input must be filled
 * in before.
 */
#include "racing/ride/automatic_gearbox.h"

#include "racing/ride/road_controller.h"

namespace Torvella::AllodolaSim {

namespace {
constexpr float PauseS = 0.12f, EngageS = 0.15f;
constexpr float AfterUpshiftS = 0.6f, AfterDownshiftS = 1.5f;
constexpr float DownshiftShare = 0.85f;            // of the lower gear's upshift speed
constexpr float OpenShare = 1.3f, ClosedShare = 2; // of the idle speed, between which the clutch takes hold
} // namespace

void AutomaticGearbox::Step(AllodolaRoadController& rider, float dt) {
	VehicleDynamicsController& d = *rider.dyn;
	if (!d.engineOn) {
		d.input.clutch = 1;
		return;
	}
	if (pauseS > 0) {
		pauseS -= dt;
		d.input.throttle = 0;
		d.input.clutch = 1;
		if (pauseS > 0 || pending == 0) return;
		d.RequestShift(std::exchange(pending, 0));
		engageS = EngageS;
		return;
	}
	if (rider.orders.holdStart || d.gear == 0) return TakeFirstGear(rider);

	DoseClutch(rider, dt);
	if (cooldownS > 0)
		cooldownS -= dt;
	else if (engageS <= 0)
		ChooseGear(rider);
}

void AutomaticGearbox::TakeFirstGear(AllodolaRoadController& rider) {
	VehicleDynamicsController& d = *rider.dyn;
	d.input.clutch = 1;
	if (!rider.orders.holdStart && d.input.throttle <= 0.05f && d.speedMs <= 1) return;
	if (d.gear == 0) d.RequestShift(+1);
	// Renewed in every step of a held start, so that the lever comes out from fully pulled once
	// the hold ends.
	engageS = EngageS;
}

void AutomaticGearbox::DoseClutch(AllodolaRoadController& rider, float dt) {
	VehicleDynamicsController& d = *rider.dyn;
	if (engageS > 0) {
		engageS -= dt;
		d.input.clutch = Engine::Clamp01(engageS / EngageS);
	} else if (rider.WheelRpm(d.gear) < rider.band.bandLowRpm) {
		d.input.clutch = rider.band.Modulate(d.input.clutch, d.rpm, dt);
	} else {
		d.input.clutch = 0;
	}
	// Near idle it lets go, so that he can stop in gear.
	const float speed = std::max(d.rpm, rider.WheelRpm(d.gear)) / rider.build->idleRpm;
	// At an idle of 1500 rpm the clutch is fully open up to 1950 and free to close from 3000; at
	// 2475 it is at least half pulled.
	d.input.clutch = std::max(d.input.clutch, Engine::Clamp01((ClosedShare - speed) / (ClosedShare - OpenShare)));
}

void AutomaticGearbox::ChooseGear(const AllodolaRoadController& rider) {
	const VehicleDynamicsController& d = *rider.dyn;
	const auto& upshiftRpm = rider.orders.upshiftRpm;
	// The lower of both speeds: a slipping clutch must not shift early.
	if (d.gear < rider.GearCount() && d.input.throttle > 0.3f &&
		std::min(d.rpm, rider.WheelRpm(d.gear)) > upshiftRpm(d.gear)) {
		pending = +1;
		cooldownS = AfterUpshiftS;
	} else if (d.gear >= 2 && rider.WheelRpm(d.gear - 1) < DownshiftShare * upshiftRpm(d.gear - 1)) {
		// If the lower gear shifts up at 7000 rpm, it comes back below 5950. The gap keeps the
		// gearbox from hopping between two gears.
		pending = -1;
		cooldownS = AfterDownshiftS;
	} else {
		return;
	}
	pauseS = PauseS;
}

} // namespace Torvella::AllodolaSim
