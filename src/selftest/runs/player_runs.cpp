/*
 * Rides the player's scooter through two scripted runs and returns each outcome as text. The
 * launch keeps the clutch pulled while the engine revs up, drops it and samples the dynamics after
 * each step. The pull sets up a rolling start in third gear, measures two seconds, then works out
 * the same acceleration from the engine curve for comparison. Both choose the manual clutch and
 * reset the rider before the first input, and both turn an exception into the returned text.
 */
#include "selftest/line.h"
#include "selftest/runs/road_runs.h"
#include "selftest/runs/workshop_runs.h"
#include "selftest/selftest.h"
#include "simulation/engine/engine_curve.h"

namespace Torvella::AllodolaSim::AllodolaSimSelfTest {

// A start by hand

namespace {

/// The clutch dropped at 80 % of the peak-power speed.
struct DroppedClutch {
	// Negative means not yet: no release, no lock.
	float releasedAtS = -1, lockRpm = -1, lockKmh = 0;
	float minRpm = std::numeric_limits<float>::max();

	// Does nothing before the release, so minRpm leaves out the revving up. After it, minRpm
	// follows the engine to the end of the run, the first locked step fixes lockRpm and lockKmh,
	// and trace lines stop after 1.2 s, about 60 of them at 0.02 s a step.
	void Watch(const VehicleDynamicsController& d, float t, std::vector<std::string>& trace) {
		if (releasedAtS < 0) return;
		minRpm = std::min(minRpm, d.rpm);
		if (lockRpm < 0 && d.clutchLocked) {
			lockRpm = d.rpm;
			lockKmh = d.SpeedKmh();
		}
		if (t - releasedAtS >= 1.2f) return;
		trace.push_back(Line("t+{0.00} giri {0} leva {0.00}{} km/h {0.0} Tfriz {0.0} Tmot {0.0} slittamento ruota "
							 "{0.00}{}",
							 t - releasedAtS, d.rpm, d.input.clutch, d.clutchLocked ? " INCOLLATA" : "", d.SpeedKmh(),
							 d.clutchTorqueNm, d.torqueNm, d.slipRear, d.engineOn ? "" : " SPENTO"));
	}
};

std::string LaunchByHand(AllodolaRoadController& rider) {
	const VehicleDynamicsController& d = *rider.dyn;
	const EngineBuild& build = *rider.build;
	rider.orders.clutchMode = ClutchMode::Manual;
	rider.ResetAt(0);
	std::vector<std::string> trace{Line("veicolo {} · picco {0} giri · frizione {0.0} Nm · inerzia volano {0.0000}",
										rider.owned->vehicleId, build.peakRpm, build.clutchCapacityNm,
										build.flywheelInertia)};
	rider.ApplyRiderInput(StepS, 0, true);
	rider.RequestShift(+1);

	// With peak power at 8000 rpm the clutch drops above 6400.
	const float releaseRpm = 0.8f * build.peakRpm;
	DroppedClutch clutch;
	for (float t = 0; t < 8 && d.engineOn; t += StepS) {
		const bool throttle = t > 0.6f;
		// Decided before RideStep, so the lever is let go in this same step. Once set, the time
		// stays, even when the revs fall below the threshold again.
		if (clutch.releasedAtS < 0 && throttle && d.rpm > releaseRpm) clutch.releasedAtS = t;
		RideStep(rider, StepS, throttle, clutch.releasedAtS < 0);
		clutch.Watch(d, t, trace);
	}
	WriteTrace("AllodolaSim_LaunchTrace.txt", trace);

	const bool locked = clutch.lockRpm >= 0;
	return Line("{} · rilascio a {} · giri minimi {0}{} · dopo 8 s {0} km/h", d.engineOn ? "parte" : "SI SPEGNE",
				clutch.releasedAtS >= 0 ? Line("{0} giri", releaseRpm) : "mai", clutch.minRpm,
				locked ? Line(" · frizione incollata a {0} giri e {0.0} km/h", clutch.lockRpm, clutch.lockKmh) : "",
				d.SpeedKmh());
}

} // namespace

std::string ManualLaunchTrace(const DatabasePtr& db) {
	try {
		const TempObject object("SelfTest_PartenzaGiocatore");
		// The rider sits on the object's node, so the object has to outlast this call.
		return LaunchByHand(PlayerOnRoad(object, db));
	} catch (const std::exception& e) {
		return Line("non eseguibile: {}", e.what());
	}
}

// A pull against the curve

namespace {

/// Two seconds at full throttle in third gear.
struct Pull {
	float fromMs, toMs, meanTorqueNm;
};

Pull PullFrom50(AllodolaRoadController& rider) {
	VehicleDynamicsController& d = *rider.dyn;
	rider.orders.clutchMode = ClutchMode::Manual;
	rider.ResetAt(0);
	rider.ApplyRiderInput(StepS, 0, true);
	// One gear at a time, with the clutch pulled for 20 steps (0.4 s) after each request.
	for (int gear = 1; gear <= 3; ++gear) {
		rider.RequestShift(+1);
		RideSteps(20, rider, StepS, 0, true);
	}
	// Set after the shifts, because stepping would change these speeds. 50 km/h is 13.9 m/s;
	// wheels and engine are matched to it, so the closing clutch has no speed difference to even
	// out.
	d.speedMs = 50 / KmhPerMs;
	d.omegaW = d.omegaF = d.speedMs / d.v->wheelRadiusM;
	d.omegaE = d.omegaW * rider.OverallRatio(3);
	// Half a second to close the clutch and settle before the starting speed is read.
	RideSteps(25, rider, StepS, 1, false);

	Pull pull{.fromMs = d.speedMs, .toMs = 0, .meanTorqueNm = 0};
	constexpr int Steps = 100;
	for (int i = 0; i < Steps; ++i) {
		RideStep(rider, StepS, 1, false);
		// Each step adds a hundredth of its torque, so the sum is the mean.
		pull.meanTorqueNm += d.torqueNm / Steps;
	}
	pull.toMs = d.speedMs;
	return pull;
}

/// What the curve gives at the pull's mean speed.
struct Promise {
	float rpm, torqueNm, massKg, airN, rollingN, accelMs2;
};

Promise PromiseOf(const AllodolaRoadController& rider, const Pull& pull) {
	const VehicleData& v = *rider.build->vehicle;
	const float r = v.wheelRadiusM, ratio = rider.OverallRatio(3), meanMs = (pull.fromMs + pull.toMs) / 2;
	Promise p{};
	// Wheel speed times ratio, turned from rad/s into rpm: 15 m/s on a 0.25 m wheel with a ratio
	// of 8 is 480 rad/s, about 4584 rpm.
	p.rpm = ratio * meanMs / r * RpmPerRad;
	p.torqueNm = DynoMathSolver::TorqueNm(DynoMathSolver::PowerCV(*rider.build, p.rpm), p.rpm);
	p.massKg = rider.build->totalMassKg + VehicleDynamicsController::RiderMassKg;
	// Uses the tucked drag area where the vehicle has one, otherwise the plain one.
	p.airN = meanMs * meanMs * (v.cdATuck > 0 ? v.cdATuck : v.cdA) * VehicleDynamicsController::AirDensity / 2;
	p.rollingN = p.massKg * v.rollingResistance * VehicleDynamicsController::G;
	// Seen from the wheel, the flywheel counts with the square of the ratio: 64 times its own
	// inertia at a ratio of 8. Dividing the sum by r² below turns it into extra mass to
	// accelerate.
	const float turning = v.wheelInertia + v.frontWheelInertia + ratio * ratio * rider.build->flywheelInertia; // kg·m²
	p.accelMs2 = (ratio * p.torqueNm * v.drivetrainEfficiency / r - p.airN - p.rollingN) / (p.massKg + turning / r / r);
	return p;
}

} // namespace

std::string ThirdGearPull(const DatabasePtr& db) {
	try {
		const TempObject object("SelfTest_Ripresa");
		AllodolaRoadController& rider = PlayerOnRoad(object, db);
		const Pull pull = PullFrom50(rider);
		const Promise p = PromiseOf(rider, pull);
		const EngineBuild& b = *rider.build;
		const float advance = b.Advance(p.rpm), best = b.MbtAdvance(p.rpm), afr = b.Afr();
		// An override of 0 or more replaces the thermal factor; a negative one leaves it in force.
		const float heat = rider.dyn->runtimeFactorOverride >= 0 ? rider.dyn->runtimeFactorOverride
																 : rider.dyn->thermo->RuntimePowerFactor();
		// The division by 2 is the length of the pull in seconds, so it has to change along with
		// Steps in PullFrom50.
		return Line("3ª: {it 0} → {it 0} km/h in 2 s = {it 0.00} m/s² (atteso dalla curva {it 0.00})",
					pull.fromMs * KmhPerMs, pull.toMs * KmhPerMs, (pull.toMs - pull.fromMs) / 2, p.accelMs2) +
			   Line(" · coppia motore media {it 0.0} Nm (curva {it 0.0} a {0} giri)", pull.meanTorqueNm, p.torqueNm,
					p.rpm) +
			   Line(" · fattori: statico {it 0.00}, miscela {it 0.00} (AFR {it 0.0}), anticipo {it 0.00}",
					b.staticFactor, DynoMathSolver::MixtureFactor(afr), afr,
					DynoMathSolver::IgnitionFactor(advance, best)) +
			   Line(", guasti {it 0.00}, calore {it 0.00}", rider.diag->PowerFactor(), heat) +
			   Line(" · massa {0} kg, aria {0} N, rotolamento {0} N", p.massKg, p.airN, p.rollingN);
	} catch (const std::exception& e) {
		return Line("non eseguibile: {}", e.what());
	}
}

} // namespace Torvella::AllodolaSim::AllodolaSimSelfTest
