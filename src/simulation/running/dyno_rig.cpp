/*
 * Simulates a hand-driven roller pull and, separately, plays back a computed sweep. DynoRig cuts
 * each step into short sub-steps that settle engine torque, clutch and roller speed. The state
 * they leave then feeds heat and failures, the wheel readings and the recorded curve, in that
 * order, so a breakdown stops recording within the same step. DynoBenchController works out its
 * whole curve at once in Run; OnFrame only advances the position that CurrentPoint reads.
 */
#include "simulation/running/dyno_rig.h"

#include "engine/core/clock.h"
#include "engine/core/format.h"

namespace Torvella {

using Engine::Number;

namespace {

constexpr float LockSlip = 2;         // rad/s below which a clutch can take hold
constexpr float LongOnLimiter = 2.5f; // s

/// Resistance of the roller's bearings, Nm.
float RollerDrag(float wheelOmega) { return 0.25f + 0.004f * wheelOmega; }

} // namespace

// Tyre and roller share one surface speed, so the roller's inertia counts at the wheel by the
// square of the radius ratio: a 0.2 m wheel feels about 10.7 of the 14 kg·m². The initialisers
// read `b` and `v`, which therefore must stay declared first.
DynoRig::DynoRig(BuildPtr build)
	: b(std::move(build)), v(b->vehicle), J_engine(std::max(b->flywheelInertia, 0.0015f)),
	  J_wheelSide(v->wheelInertia +
				  RollerInertia * (v->wheelRadiusM / RollerRadius) * (v->wheelRadiusM / RollerRadius)),
	  thermo(b), efficiency(v->drivetrainEfficiency > 0 ? v->drivetrainEfficiency : 0.9f) {}

float DynoRig::Ratio(int gearNumber) const {
	// Gears count from 1 here, the solver's index from 0.
	return gearNumber <= 0 ? 0 : DynoMathSolver::OverallRatio(*v, gearNumber - 1);
}

bool DynoRig::Start() {
	if (engineOn) return true;
	if (gear > 0 && clutchPulled < 0.8f) {
		message = "Metti in folle o tira la frizione per avviare";
		return false;
	}
	if (const EngineFailure failure = b->owned->Failure(); failure != EngineFailure::None) {
		message = "Il motore non parte: guasto " + std::string(EnumUtil::Name(failure)) + " da riparare";
		return false;
	}
	engineOn = true;
	rpm = b->idleRpm;
	message = "Motore avviato (minimo " + Number(b->idleRpm, "0") + " giri)";
	return true;
}

void DynoRig::ShiftUp() {
	if (gear < GearCount()) ++gear;
	Shifted();
}

void DynoRig::ShiftDown() {
	if (gear > 0) --gear;
	Shifted();
}

void DynoRig::Shifted() {
	if (engineOn && clutchPulled < 0.5f) {
		shiftShock = true;
		// The shock grows with the throttle: 2.5 times the engine's torque when fully open, 1.5
		// times when closed. It waits here until StepEngine hands it on.
		shockNm = std::abs(EngineTorque(rpm, throttle)) * (throttle + 1.5f);
		if (throttle > 0.3f) {
			message = "Cambiata senza frizione: attenzione alla crociera";
			// Leaves early so that the gear's name does not overwrite the warning.
			return;
		}
	}
	message = gear > 0 ? "Marcia " + std::to_string(gear) : "Folle";
}

float DynoRig::EngineTorque(float atRpm, float atThrottle) const {
	if (!engineOn) return -(atRpm / 4000 + 0.6f); // dragged along
	const float drag = atRpm / 9000 + 0.35f;
	// Torque turns negative at the red line, so the engine falls back below it and fires again.
	if (atRpm >= b->redlineRpm) return -2 * drag; // no fuel

	const float turning = std::max(atRpm, 800.0f);
	const float full = DynoMathSolver::TorqueNm(*b, turning);
	// Holds the idle: 100 rpm too low adds 0.4 Nm.
	const float governor = atRpm < b->idleRpm ? 0.004f * (b->idleRpm - atRpm) : 0;
	// The exponent makes the first part of the throttle count more: half open gives about 64 % of
	// full torque. The drag term fades out toward full throttle.
	return std::pow(std::clamp(atThrottle, 0.0f, 1.0f), 0.65f) * full - drag * (1 - atThrottle) + governor;
}

/// Engine, clutch and roller for a moment too short to overshoot the lock-up.
void DynoRig::Turn(float h) {
	torque = EngineTorque(rpm, throttle);
	// Gathered over the sub-steps, since a single touch may be gone again by the end of the step.
	limiter |= engineOn && rpm >= b->redlineRpm;
	const float ratio = Ratio(gear), engagement = 1 - std::clamp(clutchPulled, 0.0f, 1.0f);
	const float load = RollerDrag(wheelOmega) + (rollerBrake && wheelOmega > 0.01f ? RollerBrakeNm : 0);
	float omega = rpm / RpmPerRad;
	clutchSlipping = false;

	if (ratio <= 0 || engagement <= 0.01f) {
		wheelAccel = -load / J_wheelSide;
		wheelOmega = std::max(0.0f, wheelOmega + h * wheelAccel);
		omega += h * torque / J_engine;
	} else {
		const float slip = omega - ratio * wheelOmega;
		const float capacity = engagement * b->clutchCapacityNm;
		// Engine and wheel side as one body: load and inertia are carried to the crank through the
		// ratio, and efficiency makes both weigh more there.
		const float together = (torque - load / (efficiency * ratio)) /
							   (J_engine + J_wheelSide / (efficiency * ratio * ratio)); // rad/s² at the crank
		// The clutch holds only if the speeds nearly match and it can carry what the engine has
		// left after speeding up itself.
		if (std::abs(slip) < LockSlip && capacity >= std::abs(torque - J_engine * together)) {
			omega = ratio * wheelOmega + h * together;
			wheelOmega = omega / ratio;
			wheelAccel = together / ratio;
		} else {
			clutchSlipping = true;
			// A slipping clutch passes its full capacity toward the slower side; a faster wheel
			// drags the engine up.
			const float passed = slip < 0 ? -capacity : capacity;
			wheelAccel = (efficiency * ratio * passed - load) / J_wheelSide;
			wheelOmega = std::max(0.0f, wheelOmega + h * wheelAccel);
			slipPowerW = std::abs(slip * passed);
			omega += h * (torque - passed) / J_engine;
		}
	}

	rpm = std::max(0.0f, omega * RpmPerRad);
	// Only a locked clutch can stall the engine; while it slips, the engine may drop below this
	// speed and live.
	if (engineOn && rpm < StallRpm && engagement > 0.6f && ratio > 0 && !clutchSlipping) {
		engineOn = false;
		message = "Motore spento: frizione rilasciata a giri troppo bassi";
	}
	if (!engineOn && rpm < 5) rpm = 0;
}

void DynoRig::Step(float dt) {
	constexpr float SubStep = 0.001f; // s
	// A frame of 1/60 s becomes 17 sub-steps; a zero dt still gets one, which moves nothing.
	const int count = std::max(1, Engine::CeilToInt(dt / SubStep));
	slipPowerW = 0;
	limiter = false;
	for (int i = 0; i < count; ++i) Turn(dt / float(count));
	if (engineOn) StepEngine(dt);
	Measure();

	limiterTime = limiter ? limiterTime + dt : 0;
	if (limiterTime > LongOnLimiter) message = "Fuori giri da troppo: rischi la biella. Molla il gas!";
	Record(dt);
	topKmh = std::max(topKmh, SpeedKmh());
}

void DynoRig::StepEngine(float dt) {
	const float afr = b->Afr(), pushing = std::max(torque, 0.0f);
	thermo.StepThermal(dt, pushing * rpm / 7023.5f, fanAirMs, afr);
	lastEvent = thermo.Step(dt, rpm, throttle, afr, b->Advance(rpm), pushing, slipPowerW, shiftShock, shockNm);
	// Cleared once handed over, so one forced shift strikes once.
	shiftShock = false;
	if (!lastEvent.failure) return;
	engineOn = limiter = false;
	justFailed = true;
	message = "GUASTO: " + std::string(lastEvent.message);
}

void DynoRig::Measure() {
	// What the wheel must be receiving: the torque that speeds up wheel and roller, plus what the
	// bearings eat.
	wheelNmNow = RollerDrag(wheelOmega) + wheelAccel * J_wheelSide;
	wheelCvNow = std::max(0.0f, wheelOmega * wheelNmNow / (1000 * CvToKw));
	crankCvEst = wheelCvNow / std::max(efficiency, 0.5f);
}

void DynoRig::Record(float dt) {
	const float ratio = Ratio(gear);
	// Only a clean pull counts: in gear, throttle open, clutch gripping, off the limiter. Anything
	// else would put false points on the curve.
	if (!engineOn || ratio <= 0 || throttle <= 0.95f || clutchSlipping || clutchPulled >= 0.05f || limiter) return;
	runTime += dt;
	// 7240 rpm goes to 7200, 7260 to 7300.
	const int bucket = Engine::RoundToInt(rpm / 100) * 100;
	const auto keepBest = [bucket](std::map<int, float>& curve, float value) {
		const auto [known, isNew] = curve.try_emplace(bucket, value);
		if (!isNew) known->second = std::max(known->second, value);
	};
	// Divided back through gear and losses, so pulls in different gears compare.
	const float crankNm = wheelNmNow / (ratio * efficiency);
	keepBest(wheelCvByRpm, wheelCvNow);
	keepBest(wheelNmByRpm, crankNm);
	if (wheelCvNow > peakWheelCv) {
		peakWheelCv = wheelCvNow;
		peakWheelCvRpm = rpm;
		runGear = gear;
	}
	if (crankNm > peakWheelNm) {
		peakWheelNm = crankNm;
		peakWheelNmRpm = rpm;
	}
}

void DynoRig::ResetCurve() {
	wheelCvByRpm.clear();
	wheelNmByRpm.clear();
	peakWheelCv = peakWheelNm = topKmh = 0;
	runGear = 0;
}

// The instant sweep

static std::string Warnings(const EngineBuild& b, AfrBand mixture) {
	std::string text;
	if (mixture == AfrBand::DangerousLean) text += "Miscela pericolosamente magra: rischio grippaggio. ";
	if (mixture == AfrBand::Rich) text += "Miscela troppo ricca: candela sporca. ";
	if (b.squishCollision) text += "Squish sotto il minimo: il pistone tocca la testa. ";
	if (b.exhaustMatch < 0.95f) text += "Scarico non adatto alla cilindrata. ";
	if (b.carbFlow < 0.95f)
		text += "Carburatore non adatto (venturi " + Number(b.venturiMm, "0") + " mm, ideale " +
				Number(b.optimalVenturiMm, "0") + " mm). ";
	if (b.engineItem && b.engineItem->workFraction > 1.05f) text += "Luci lavorate oltre il limite: usura accelerata. ";
	return text;
}

void DynoBenchController::Run(const BuildPtr& b) {
	// An idle of 1500 rpm starts the sweep at 2400; below 1250 the floor of 2000 applies.
	const float startRpm = std::max(1.6f * b->idleRpm, 2000.0f);
	// A fresh result for each run: whoever still holds the previous one keeps it unchanged.
	const auto made = std::make_shared<DynoResult>();
	DynoResult& r = *made;
	r.points = DynoMathSolver::Sweep(*b, startRpm, 100);
	for (const DynoPoint& point : r.points) {
		if (point.cv > r.peakCv) {
			r.peakCv = point.cv;
			r.peakCvRpm = point.rpm;
		}
		if (point.nm > r.peakNm) {
			r.peakNm = point.nm;
			r.peakNmRpm = point.rpm;
		}
		r.peakBmep = std::max(r.peakBmep, point.bmepBar);
	}
	r.afr = b->Afr();
	r.afrBand = ThermodynamicsAndFailures::ClassifyAfr(r.afr);
	r.runTimeS = DynoMathSolver::InertiaRunTime(*b, RollerInertia, startRpm, r.rollerPeakCv);
	r.topSpeedKmh = DynoMathSolver::BestTopSpeedKmh(*b, r.topGear);
	r.warnings = Warnings(*b, r.afrBand);

	build = b;
	result = made;
	progress01 = t = 0;
	running = true;
}

void DynoBenchController::OnFrame() {
	if (!running || !result) return;
	t += Engine::Clock::FrameTime();
	// Playback lasts half as long again as the computed run, 9 s for 6 s, and at least 1.5 s,
	// which also keeps the divisor above zero.
	progress01 = std::clamp(t / std::max(1.5f * result->runTimeS, 1.5f), 0.0f, 1.0f);
	running = progress01 < 1;
}

DynoPoint DynoBenchController::CurrentPoint() const {
	if (!result || result->points.empty()) return {};
	const int last = int(result->points.size()) - 1;
	// Takes the nearest point without interpolating: halfway through 101 points is index 50.
	return result->points[size_t(std::clamp(Engine::RoundToInt(progress01 * float(last)), 0, last))];
}

} // namespace Torvella
