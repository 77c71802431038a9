/*
 * Runs riding trials by fixed schedules and boils each down to a few figures. Some work on a rider
 * handed in; the others mount a scooter on a TempObject, which goes when the run ends, and then
 * use the same helpers. GearPull and PlayerGearPull share PullOf and differ in what they mount,
 * while StandingStart lets FullThrottle ride and ThirdGear watch. Each trial resets the rider
 * before setting speeds, and those built on PullOf or StandingStart report an exception in their
 * log.
 */
#include "selftest/runs/road_runs.h"

#include "racing/ride/rider_assists.h"
#include "selftest/line.h"
#include "selftest/runs/workshop_runs.h"
#include "simulation/engine/engine_curve.h"

namespace Torvella::AllodolaSim::AllodolaSimSelfTest {

float LateralRun(AllodolaRoadController& c, bool assist, float curvature, float speed, float steer, float seconds) {
	SteerSettings::SetAssist(assist);
	c.ResetAt(0);
	c.road.lane = 0;
	c.road.lateralEnabled = true;
	c.road.halfRoad = 4;
	c.road.curbWidth = 0.6f;
	c.road.gravelWidth = 3;
	c.road.trackCurvature = curvature;
	c.ride.steerInput = steer;
	c.dyn->speedMs = speed;
	// StepLateral runs without the rider's full Step. A crash ends the run early, and the offset
	// at that moment is returned.
	for (float t = 0; t < seconds && !c.ride.crashed; t += StepS) c.StepLateral(StepS);
	return c.ride.lateralM;
}

float Coast(AllodolaRoadController& c, TrackSurface surface, float speed, float seconds) {
	c.ResetAt(0);
	c.road.lateralEnabled = false;
	c.ride.surface = surface;
	// Grip along the road: 0.6 on gravel, 0.9 on the curb, 1 on anything else.
	c.ride.surfaceGripLong = surface == TrackSurface::Gravel ? 0.6f : surface == TrackSurface::Curb ? 0.9f : 1;
	c.dyn->speedMs = speed;
	for (float t = 0; t < seconds; t += StepS) RideStep(c, StepS, 0, true);
	return c.dyn->speedMs;
}

float PeakCvOf(const EngineBuild& build) {
	float peak = 0;
	// Samples every 50 rpm from idle up to the redline, so a peak between two samples comes out
	// slightly low.
	for (float rpm = build.idleRpm; rpm <= build.redlineRpm; rpm += 50)
		peak = std::max(peak, DynoMathSolver::PowerCV(build, rpm));
	return peak;
}

// Pulls in one gear

/// Into the gear, with the engine already at 55 % of its peak-power speed.
static void RollIn(AllodolaRoadController& c, int gear) {
	c.orders.clutchMode = ClutchMode::Manual;
	c.ResetAt(0);
	c.ApplyRiderInput(StepS, 0, true);
	for (int i = 0; i < gear; ++i) {
		c.RequestShift(+1);
		RideSteps(20, c, StepS, 0, true);
	}
	VehicleDynamicsController& d = *c.dyn;
	// The reverse of setting a road speed: the engine is given and wheels and speed follow from
	// it. A peak at 8000 rpm gives 4400 rpm, about 461 rad/s, which the ratio divides down to the
	// wheels. It comes after the shifts, whose steps would change it.
	d.omegaE = 0.55f * c.build->peakRpm / RpmPerRad;
	d.omegaW = d.omegaF = d.omegaE / c.OverallRatio(gear);
	d.speedMs = c.build->vehicle->wheelRadiusM * d.omegaW;
}

float PullOn(AllodolaRoadController& c, int gear, std::string& log) {
	RollIn(c, gear);
	const VehicleDynamicsController& d = *c.dyn;
	// Waits up to 2 s for a locked clutch and a released lever, then 0.3 s more, so that slip
	// stays out of the starting revs.
	for (int i = 0; i < 100 && !(d.clutchLocked && d.input.clutch < 0.01f); ++i) RideStep(c, StepS, 1, false);
	RideSteps(15, c, StepS, 1, false);

	const float startRpm = d.rpm, startKmh = d.SpeedKmh();
	float thirdRpm = startRpm;
	log = Line("{0}", startRpm);
	int seconds = 0;
	// Blocks of 50 steps are one second each. The run ends after five, or sooner at 97 % of the
	// redline, before the limit can flatten the pull.
	do {
		RideSteps(50, c, StepS, 1, false);
		log += Line("→{0}", d.rpm);
		if (++seconds == 3) thirdRpm = d.rpm;
	} while (seconds < 5 && d.rpm < 0.97f * c.build->redlineRpm);
	log += Line(" giri, {0}→{0} km/h", startKmh, d.SpeedKmh());
	// From 4000 rpm at the start to 7000 after the third second gives 1000 rpm a second.
	return (thirdRpm - startRpm) / 3;
}

/// The pull of whatever `mount` puts on the road.
static float PullOf(std::string_view object, int gear, float& peakCv, std::string& log,
					const std::function<AllodolaRoadController&(Engine::Node&)>& mount) {
	// Cleared first and filled in after the pull, so a failed run leaves 0 here as well as in the
	// result.
	peakCv = 0;
	try {
		const TempObject scooter(object);
		AllodolaRoadController& rider = mount(scooter);
		const float peak = PeakCvOf(*rider.build), gain = PullOn(rider, gear, log);
		peakCv = peak;
		return gain;
	} catch (const std::exception& e) {
		log = Line("non eseguibile: {}", e.what());
		return 0;
	}
}

float GearPull(const DatabasePtr& db, const ElaborationLevel& lv, float powerScale, int gear, float& peakCv,
			   std::string& log) {
	// The scooter is mounted inside PullOf, so an error while building it also ends up in the log.
	return PullOf(
		Line("SelfTest_Ripresa_{}", gear), gear, peakCv,
		log, [&](Engine::Node & object) -> auto& { return TempRoadAllodola(object, db, lv, powerScale); });
}

float PlayerGearPull(const DatabasePtr& db, int gear, float& peakCv, std::string& log) {
	return PullOf(
		"SelfTest_RipresaGiocatore", gear, peakCv,
		log, [&](Engine::Node & object) -> auto& { return PlayerOnRoad(object, db); });
}

// Starts

Launch PlayerLaunch(const DatabasePtr& db, const ElaborationLevel& lv, ClutchMode mode) {
	const TempObject object("SelfTest_Partenza");
	const TempScooter scooter = AllodolaBuildFactory::CreateTemp(lv);
	AllodolaRoadController& c = PutOnRoad(object, db, scooter, NewState(*scooter.vehicle), false);
	c.orders.clutchMode = mode;
	c.ResetAt(0);
	c.ApplyRiderInput(StepS, 0, true);
	c.RequestShift(+1);
	// Clutch pulled for 1.5 s, with full throttle from 0.3 s on, so the engine is revving when the
	// lever is let go. An exception here goes on to the caller.
	for (float t = 0; t < 1.5f; t += StepS) RideStep(c, StepS, t > 0.3f, true);

	Launch launch{.minRpm = std::numeric_limits<float>::max()};
	for (float t = 0; t < 6; t += StepS) {
		RideStep(c, StepS, 1, false);
		// Stays true once the engine has died, even if it should run again later.
		launch.stalled |= !c.dyn->engineOn;
		// The first half second after the drop doesn't count towards the lowest revs.
		if (t > 0.5f) launch.minRpm = std::min(launch.minRpm, c.dyn->rpm);
	}
	launch.clutchHeatJ = c.dyn->thermo->clutchHeatJ;
	launch.speedMs = c.dyn->speedMs;
	return launch;
}

namespace {

/// How fast the engine gains revs in third gear, once the clutch has held for a moment.
class ThirdGear {
public:
	std::string log = "3ª ogni secondo:";

	// Call it after each step, with the revs from before it. Steps count once third gear has
	// pulled on a locked clutch for more than 0.3 s; a break starts that wait again but keeps the
	// gain and time gathered so far.
	void Watch(const AllodolaRoadController& rider, bool clutchHeld, float rpmBefore, float t) {
		const VehicleDynamicsController& d = *rider.dyn;
		const bool pulls = d.gear == 3 && d.clutchLocked && !clutchHeld && d.input.clutch < 0.01f;
		heldS = pulls ? heldS + StepS : 0;
		if (heldS <= 0.3f) return;
		gain += d.rpm - rpmBefore;
		time += StepS;
		if (nextLog >= 0 && t < nextLog) return;
		log += Line(" {0} giri/{0} km/h", d.rpm, d.SpeedKmh());
		// The first entry sets the rhythm: after one at 12.34 s the next are due at 13.34 and
		// 14.34.
		nextLog = (nextLog < 0 ? t : nextLog) + 1;
	}
	// Needs more than 0.3 s of counted time, otherwise 0; 600 rpm gained in 0.5 s gives 1200.
	float RpmPerS() const { return time > 0.3f ? gain / time : 0; }

private:
	float heldS = 0, gain = 0, time = 0, nextLog = -1;
};

void Accelerate(AllodolaRoadController& rider, FullThrottle& hands, ThirdGear& third, AccelResult& result) {
	const VehicleDynamicsController& d = *rider.dyn;
	// Writes a time once, while it is still negative, and returns true on that occasion alone.
	// That is how v400 gets the speed at the 400 m mark and not a later one.
	const auto first = [](float& time, bool reached, float now) {
		if (time >= 0 || !reached) return false;
		time = now;
		return true;
	};
	for (float t = 0; t < 60; t += StepS) {
		// A copy, because d shows the live dynamics and hands.Step() changes them.
		const float rpmBefore = d.rpm;
		hands.Step();
		result.stalled = !d.engineOn;
		if (rider.ride.crashed) result.crash = Line("{} a {0} km/h", rider.ride.crashReason, d.SpeedKmh());
		// Leaves before the times are taken, so the step that stalls or crashes sets no record.
		if (result.stalled || rider.ride.crashed) return;

		// The step is already ridden, so its end is the time that counts.
		const float kmh = d.SpeedKmh(), now = t + StepS;
		first(result.t50, kmh >= 50, now);
		first(result.t80, kmh >= 80, now);
		if (first(result.t400, d.positionM >= 400, now)) result.v400 = kmh;
		result.vmax = std::max(result.vmax, kmh);
		third.Watch(rider, hands.clutchHeld, rpmBefore, t);
	}
}

} // namespace

AccelResult StandingStart(const DatabasePtr& db, const ElaborationLevel& lv, float powerScale) {
	AccelResult result;
	try {
		const TempObject object(Line("SelfTest_Partenza_L{}", lv.level));
		AllodolaRoadController& rider = TempRoadAllodola(object, db, lv, powerScale);
		// Read after the power scaling, from the build that is about to ride.
		result.peakCv = PeakCvOf(*rider.build);
		FullThrottle hands(rider, *db);
		ThirdGear third;
		Accelerate(rider, hands, third, result);
		result.rpmPerS3 = third.RpmPerS();
		result.log3 = Line("{} · cambiate a {0}/{0}/{0} giri", third.log, hands.UpshiftRpm(1), hands.UpshiftRpm(2),
						   hands.UpshiftRpm(3));
	} catch (const std::exception& e) {
		result.log3 = Line("non eseguibile: {}", e.what());
		// A run that couldn't be made counts as stalled.
		result.stalled = true;
	}
	return result;
}

std::string Sec(float seconds) { return seconds < 0 ? "—" : Line("{it 0.0} s", seconds); }

} // namespace Torvella::AllodolaSim::AllodolaSimSelfTest
