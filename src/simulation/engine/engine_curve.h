#pragma once

#include "data/career/ignition_advance.h"
#include "simulation/engine/engine_build.h"
#include "simulation/units.h"

namespace Torvella {

/// One sample of a dyno run.
struct DynoPoint {
	float rpm = 0, cv = 0, nm = 0, bmepBar = 0, afr = 0, advance = 0;
	RECORD_FIELDS(rpm, cv, nm, bmepBar, afr, advance)
};

/// The power formulas. Torque from power is always CV × 0.7355 × 9549 / rpm.
namespace DynoMathSolver {

// Power at full throttle: with a mixture and an advance, or with the build's own. 0 beyond the red line.
float PowerCV(const EngineBuild& build, float rpm, float afr, float advanceDeg);
float PowerCV(const EngineBuild& build, float rpm);
float TorqueNm(float cv, float rpm);
float TorqueNm(const EngineBuild& build, float rpm);

// What the power is a product of, beside `nominalCV` and `staticFactor`.
float Shape(const EngineBuild& build, float rpm); // 1 at the peak
float MixtureFactor(float afr);
float IgnitionFactor(float advanceDeg, float bestDeg);
using Torvella::OptimalAdvanceDeg;
float Afr(const EngineBuild& build, float jetRatio); // a ratio of 1 is the right jet

// What `staticFactor` is a product of.
float ExhaustMatch(float displacementCc, float idealMinCc, float idealMaxCc);
float OptimalVenturi(float displacementCc, float peakRpm); // mm
float CarbFlowFactor(float venturiMm, float optimalMm);
float SquishFactor(float squishMm, float min, float max, bool& collision);

// What a dyno and a road make of it.
float BmepBar(float torqueNm, float displacementCc, bool twoStroke);
std::vector<DynoPoint> Sweep(const EngineBuild& build, float startRpm, float stepRpm);
float InertiaRunTime(const EngineBuild& build, float rollerInertia, float startRpm, float& peakCv); // s
float OverallRatio(const VehicleData& vehicle, int gearIndex); // gears count from 0 here
float TopSpeedKmh(const EngineBuild& build, float overallRatio, float& atRpm);
float BestTopSpeedKmh(const EngineBuild& build, int& gearIndex);

} // namespace DynoMathSolver

/// Torque and power over engine speed, as dyno, road and graphs all read them.
struct UnifiedEngineCurve {
	Engine::KeyCurve torqueNm, powerCv;
	float idleRpm = 0, redlineRpm = 0;
	float peakNm = 0, peakNmRpm = 0, peakCv = 0, peakCvRpm = 0;

	static std::shared_ptr<UnifiedEngineCurve> Build(const EngineBuild& build, float stepRpm);
	float TorqueAt(float rpm) const;
	float PowerAt(float rpm) const;
	std::vector<Vec2> GraphNm(float stepRpm) const;
	float MaxDeviationVsDyno(const EngineBuild& build) const; // Nm
};
using CurvePtr = std::shared_ptr<UnifiedEngineCurve>;

} // namespace Torvella
