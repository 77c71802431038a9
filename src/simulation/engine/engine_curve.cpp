#include "simulation/engine/engine_curve.h"

namespace Torvella {

using Engine::Pi;

namespace {

constexpr float HalfAirDensity = 0.6f; // kg/m³

} // namespace

// Power

float DynoMathSolver::PowerCV(const EngineBuild& build, float rpm, float afr, float advanceDeg) {
	if (rpm > build.redlineRpm) return 0;
	if (build.HasPhysicsCurve()) return build.PhysicsCV(rpm) * build.wearFactor;
	return build.nominalCV * build.staticFactor * Shape(build, rpm) * MixtureFactor(afr) *
		   IgnitionFactor(advanceDeg, build.MbtAdvance(rpm));
}

float DynoMathSolver::PowerCV(const EngineBuild& build, float rpm) {
	return PowerCV(build, rpm, build.Afr(), build.Advance(rpm));
}

/// P = M · ω, so Nm = kW · 9549 / rpm.
float DynoMathSolver::TorqueNm(float cv, float rpm) { return rpm < 1 ? 0 : cv * CvToKw * 9549 / rpm; }

float DynoMathSolver::TorqueNm(const EngineBuild& build, float rpm) { return TorqueNm(PowerCV(build, rpm), rpm); }

/// The narrower the band, the more power the engine makes for its size.
static float BandWidth(const EngineBuild& build, bool belowPeak) {
	if (!belowPeak) return 0.26f;
	const float abovePlain = build.displacement > 1 ? build.nominalCV / (build.displacement / 1000) - 90 : 10; // CV/l
	return 0.5f + (0.3f - 0.5f) * std::clamp(abovePlain / 70, 0.0f, 1.0f);
}

float DynoMathSolver::Shape(const EngineBuild& build, float rpm) {
	const float peak = std::max(1.0f, build.peakRpm);
	if (build.twoStroke) {
		const float x = (rpm - peak) / (peak * BandWidth(build, rpm < peak));
		return 0.1f + 0.9f * std::exp(-x * x);
	}
	const float a = rpm / peak;
	float shape = a + a * a - a * a * a;
	if (build.turbo) shape *= 0.55f + 0.45f / (1 + std::exp((rpm - 0.4f * peak) / (-0.07f * peak))); // spools up
	return std::max(0.0f, shape);
}

float DynoMathSolver::MixtureFactor(float afr) {
	if (afr < 12.4f) return std::max(0.8f, 1 - 0.035f * (12.4f - afr));
	return afr <= 13.2f ? 1 : std::max(0.7f, 1 - 0.05f * (afr - 13.2f));
}

float DynoMathSolver::IgnitionFactor(float advanceDeg, float bestDeg) {
	const float off = advanceDeg - bestDeg;
	return std::clamp(1 - 0.0045f * off * off, 0.7f, 1.0f);
}

float DynoMathSolver::Afr(const EngineBuild& build, float jetRatio) {
	const float afr = 13 / std::max(0.5f, jetRatio);
	if (build.optimalVenturiMm <= 0 || build.venturiMm <= build.optimalVenturiMm) return afr;
	return afr * (1 + 0.05f * (build.venturiMm / build.optimalVenturiMm - 1)); // too large a throat runs lean
}

// Static factors

float DynoMathSolver::ExhaustMatch(float displacementCc, float idealMinCc, float idealMaxCc) {
	if (idealMaxCc <= 0) return 1;
	float deviation = 0;
	if (displacementCc < idealMinCc)
		deviation = (idealMinCc - displacementCc) / idealMinCc;
	else if (displacementCc > idealMaxCc)
		deviation = (displacementCc - idealMaxCc) / idealMaxCc;
	return std::clamp(1 - 0.9f * deviation, 0.7f, 1.0f);
}

/// The throat's area follows the air that flows through it, so d ∝ √(V · n): mm from cm³ and rpm.
float DynoMathSolver::OptimalVenturi(float displacementCc, float peakRpm) {
	return 0.73f * std::sqrt(std::max(1.0f, displacementCc * peakRpm / 1000));
}

float DynoMathSolver::CarbFlowFactor(float venturiMm, float optimalMm) {
	if (venturiMm <= 0 || optimalMm <= 0) return 1;
	const float ratio = venturiMm / optimalMm;
	return ratio < 1 ? std::max(0.6f, 1 - 1.1f * (1 - ratio)) : std::max(0.85f, 1 - 0.18f * (ratio - 1));
}

float DynoMathSolver::SquishFactor(float squishMm, float min, float max, bool& collision) {
	collision = squishMm < min;
	if (min >= max) return 1;
	if (collision) return 0.8f;
	const float bestFrom = min + 0.25f * (max - min), bestTo = min + 0.65f * (max - min);
	if (squishMm < bestFrom) return 0.93f + (squishMm - min) / (bestFrom - min) * (1.02f - 0.93f);
	if (squishMm <= bestTo) return 1.02f;
	if (squishMm <= max) return 1.02f + (squishMm - bestTo) / (max - bestTo) * (0.88f - 1.02f);
	return std::max(0.7f, 0.88f - 0.6f * (squishMm - max));
}

// Dyno and road

float DynoMathSolver::BmepBar(float torqueNm, float displacementCc, bool twoStroke) {
	const float turnsPerCycle = twoStroke ? 1 : 2;
	// Mean pressure: p = 2π · turns per cycle · M / V; litres × 100 make it bar.
	return 2 * turnsPerCycle * torqueNm * Pi / (std::max(0.01f, displacementCc / 1000) * 100);
}

std::vector<DynoPoint> DynoMathSolver::Sweep(const EngineBuild& build, float startRpm, float stepRpm) {
	const int count = std::max(2, Engine::FloorToInt((build.redlineRpm - startRpm) / stepRpm) + 1);
	const float ownAfr = build.Afr();
	std::vector<DynoPoint> points;
	for (int i = 0; i < count; ++i) {
		DynoPoint p;
		p.rpm = startRpm + float(i) * stepRpm;
		p.afr = build.HasPhysicsCurve() ? build.PhysicsAfr(p.rpm) : ownAfr;
		p.advance = build.Advance(p.rpm);
		p.cv = PowerCV(build, p.rpm, p.afr, p.advance);
		p.nm = TorqueNm(p.cv, p.rpm);
		p.bmepBar = BmepBar(p.nm, build.displacement, build.twoStroke);
		points.push_back(p);
	}
	return points;
}

float DynoMathSolver::InertiaRunTime(const EngineBuild& build, float rollerInertia, float startRpm, float& peakCv) {
	constexpr float Step = 0.002f, Longest = 60; // s
	const float inertia = build.flywheelInertia + rollerInertia;
	const float end = build.redlineRpm * RadPerRpm;
	float omega = startRpm * RadPerRpm, time = 0;
	peakCv = 0;
	while (omega < end) {
		const float rpm = omega / RadPerRpm;
		const float drag = 0.0015f * rpm * 0.01f; // Nm
		// M = I · dω/dt, and P = M · ω: how a roller measures power.
		const float acceleration = std::max(0.01f, TorqueNm(build, rpm) - drag) / inertia;
		peakCv = std::max(peakCv, inertia * omega * acceleration / 1000 / CvToKw);
		time += Step;
		if (time >= Longest) break;
		omega += acceleration * Step;
	}
	return time;
}

float DynoMathSolver::OverallRatio(const VehicleData& vehicle, int gearIndex) {
	if (vehicle.gearRatios.empty()) return 0;
	const int gear = std::clamp(gearIndex, 0, int(vehicle.gearRatios.size()) - 1);
	return vehicle.gearRatios[size_t(gear)] * vehicle.primaryRatio * vehicle.finalDrive;
}

float DynoMathSolver::TopSpeedKmh(const EngineBuild& build, float overallRatio, float& atRpm) {
	const VehicleData& vehicle = *build.vehicle;
	const float dragArea = vehicle.cdATuck > 0 ? vehicle.cdATuck : vehicle.cdA;
	const float weight = (build.totalMassKg + RiderMassKg) * Gravity;
	float best = 0;
	atRpm = 0;
	if (overallRatio <= 0) return 0;
	for (float rpm = std::max(0.0f, build.idleRpm); rpm <= build.redlineRpm; rpm += 25) {
		// At top speed P = (½ · ρ · cdA · v² + c · m · g) · v, W.
		const float v = rpm * RadPerRpm * vehicle.wheelRadiusM / overallRatio;                      // m/s
		const float available = PowerCV(build, rpm) * CvToKw * vehicle.drivetrainEfficiency * 1000; // W
		const float needed = v * v * v * dragArea * HalfAirDensity + v * weight * vehicle.rollingResistance;
		if (available < needed || v <= best) continue;
		best = v;
		atRpm = rpm;
	}
	return best * KmhPerMs;
}

float DynoMathSolver::BestTopSpeedKmh(const EngineBuild& build, int& gearIndex) {
	float best = 0;
	gearIndex = 0;
	for (int gear = 0; gear < int(build.vehicle->gearRatios.size()); ++gear) {
		float atRpm = 0;
		const float speed = TopSpeedKmh(build, OverallRatio(*build.vehicle, gear), atRpm);
		if (speed <= best) continue;
		best = speed;
		gearIndex = gear;
	}
	return best;
}

// The curve

std::shared_ptr<UnifiedEngineCurve> UnifiedEngineCurve::Build(const EngineBuild& build, float stepRpm) {
	const auto curve = std::make_shared<UnifiedEngineCurve>();
	UnifiedEngineCurve& c = *curve;
	c.idleRpm = std::max(500.0f, build.idleRpm);
	c.redlineRpm = build.redlineRpm;
	for (float rpm = c.idleRpm; rpm <= c.redlineRpm + 0.1f; rpm += std::max(1.0f, stepRpm)) {
		const float cv = DynoMathSolver::PowerCV(build, rpm), nm = DynoMathSolver::TorqueNm(cv, rpm);
		c.torqueNm.Add(rpm, nm);
		c.powerCv.Add(rpm, cv);
		if (nm > c.peakNm) {
			c.peakNm = nm;
			c.peakNmRpm = rpm;
		}
		if (cv > c.peakCv) {
			c.peakCv = cv;
			c.peakCvRpm = rpm;
		}
	}
	return curve;
}

float UnifiedEngineCurve::TorqueAt(float rpm) const {
	return rpm > redlineRpm ? 0 : std::max(0.0f, torqueNm.At(std::max(rpm, idleRpm)));
}

float UnifiedEngineCurve::PowerAt(float rpm) const {
	return rpm > redlineRpm ? 0 : std::max(0.0f, powerCv.At(std::max(rpm, idleRpm)));
}

std::vector<Vec2> UnifiedEngineCurve::GraphNm(float stepRpm) const {
	std::vector<Vec2> points;
	for (float rpm = idleRpm; rpm <= redlineRpm; rpm += std::max(1.0f, stepRpm)) points.push_back({rpm, TorqueAt(rpm)});
	return points;
}

float UnifiedEngineCurve::MaxDeviationVsDyno(const EngineBuild& build) const {
	float largest = 0;
	for (float rpm = idleRpm + 50; rpm < redlineRpm; rpm += 175)
		largest = std::max(largest, std::abs(TorqueAt(rpm) - DynoMathSolver::TorqueNm(build, rpm)));
	return largest;
}

} // namespace Torvella
