#pragma once

#include "data/catalogue/catalogue_records.h"

namespace Torvella {

/// Ignition advance of best torque, degrees before top dead centre (0..30). A two-stroke wants less of it as it revs, a
/// four-stroke more.
inline float OptimalAdvanceDeg(EngineCycle cycle, bool turbo, float rpm, float redlineRpm) {
	const float revs = std::clamp(rpm / std::max(1000.0f, redlineRpm), 0.0f, 1.0f); // share of the red line
	float advance = 10 + 22 * std::pow(revs, 0.8f);
	if (cycle == EngineCycle::TwoStroke)
		advance = 26 - 9 * revs;
	else if (turbo)
		advance = 8 + 14 * revs;
	return std::clamp(advance, 0.0f, 30.0f);
}

} // namespace Torvella
