/*
 * Finds the engine speeds between which the clutch should work, and eases the lever to hold them;
 * full wear costs the clutch 30 % of its capacity.
 */
#include "simulation/riding/clutch_band.h"

#include "simulation/engine/engine_curve.h"

namespace Torvella {

float ClutchHoldsNm(const EngineBuild& build) {
	const float worn = build.owned ? std::clamp(build.owned->clutchWear / 100, 0.0f, 1.0f) : 0;
	return build.clutchCapacityNm * (1 - 0.3f * worn);
}

ClutchBand ClutchBand::For(const EngineBuild& build) {
	const CurvePtr curve = UnifiedEngineCurve::Build(build, 100);
	ClutchBand band;
	band.bandLowRpm = std::min(build.idleRpm, curve->peakNmRpm);
	// Climbs in 50 rpm steps to 70 % of peak torque and stops at the peak at the latest.
	while (band.bandLowRpm < curve->peakNmRpm && curve->TorqueAt(band.bandLowRpm) < 0.7f * curve->peakNm)
		band.bandLowRpm = std::min(band.bandLowRpm + 50, curve->peakNmRpm);

	band.launchRpm = std::max(build.idleRpm + 1500, 0.85f * curve->peakNmRpm);
	band.holdRpm = curve->peakCvRpm + 0.1f * (build.redlineRpm - curve->peakCvRpm);
	band.holdRpm = std::max(band.launchRpm, std::min(band.holdRpm, 0.92f * build.redlineRpm));
	return band;
}

float ClutchBand::Modulate(float lever, float rpm, float dt) const {
	// A band that was never computed leaves the lever as it is and avoids a division by zero.
	if (holdRpm <= 0) return lever;
	return std::clamp(lever - 8 * dt * (rpm - holdRpm) / holdRpm, 0.0f, 1.0f);
}

} // namespace Torvella
