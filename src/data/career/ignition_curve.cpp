/*
 * Holds an ignition curve as two lists of equal length, speeds and advances, and reads between
 * their points in straight lines. New curves and regridded ones are built by `CurveOf` at fixed
 * shares of the red line, and advances are limited both when stored and when read.
 */
#include "data/career/career.h"
#include "data/career/ignition_advance.h"

namespace Torvella {

static constexpr float WithoutCurveDeg = 15; // advance when the points make no curve
static constexpr float BelowBestDeg = 2;     // a new curve keeps this far from the best advance, on the safe side

static float Limited(float degrees) {
	return std::clamp(degrees, IgnitionCurveData::MinAdvance, IgnitionCurveData::MaxAdvance);
}

/// Six points over the speed range, each advance from `advanceAt(rpm)`.
template <class AdvanceAt>
static IgnitionCurveData CurveOf(float redlineRpm, AdvanceAt advanceAt) {
	IgnitionCurveData curve{{}, {}};
	for (float fraction : IgnitionCurveData::RedlineFractions) {
		curve.rpm.push_back(fraction * redlineRpm);
		curve.advanceDeg.push_back(Limited(advanceAt(curve.rpm.back())));
	}
	return curve;
}

float IgnitionCurveData::Evaluate(float atRpm) const {
	if (rpm.empty() || rpm.size() != advanceDeg.size()) return WithoutCurveDeg;
	if (atRpm <= rpm.front()) return Limited(advanceDeg.front());
	// Between 1000 rpm at 10 degrees and 3000 rpm at 20, 2500 rpm gives t = 0.75 and 17.5 degrees
	// before the limits. The divisor of at least 1 covers two points at the same speed.
	for (size_t i = 0; i + 1 < rpm.size(); ++i) {
		if (atRpm > rpm[i + 1]) continue;
		const float t = std::clamp((atRpm - rpm[i]) / std::max(1.0f, rpm[i + 1] - rpm[i]), 0.0f, 1.0f);
		return Limited(advanceDeg[i] + t * (advanceDeg[i + 1] - advanceDeg[i]));
	}
	return Limited(advanceDeg.back());
}

void IgnitionCurveData::SetPoint(int index, float degrees) {
	if (index >= 0 && index < PointCount() && size_t(index) < advanceDeg.size())
		advanceDeg[size_t(index)] = Limited(degrees);
}

// `Evaluate` still reads the old points here: the new curve takes their place once it is complete.
void IgnitionCurveData::Regrid(float redlineRpm) {
	*this = CurveOf(redlineRpm, [this](float atRpm) { return Evaluate(atRpm); });
}

IgnitionCurveData IgnitionCurveData::CreateFlat(float degrees, float redlineRpm) {
	return CurveOf(redlineRpm, [=](float) { return degrees; });
}

// A four-stroke without turbo at its red line: 32 is cut to 30, less 2 makes 28.
IgnitionCurveData IgnitionCurveData::CreateDefault(EngineCycle cycle, bool turbo, float redlineRpm) {
	return CurveOf(redlineRpm,
				   [=](float atRpm) { return OptimalAdvanceDeg(cycle, turbo, atRpm, redlineRpm) - BelowBestDeg; });
}

} // namespace Torvella
