#pragma once

#include "data/engine_words.h"

namespace Torvella {

/// Temperature of the air-cooled cylinder head, °C: it follows what the running conditions would lead to in the long
/// run. Every gauge shows it in the same three bands: green, yellow, red.
struct CylinderHeadThermal {
	static constexpr float GreenMaxC = 155, YellowMaxC = 185, InstantSeizeC = 230;
	static constexpr float IdleDeltaC = 35; // above the air's temperature, by turning alone…
	static constexpr float RefDeltaC = 143; // …and at full power
	static constexpr float TauS = 30;       // s to cover 63 % of the way

	float ambientC = 22;
	float chtC = 22; // now
	float yellowMaxC = YellowMaxC, seizeC = InstantSeizeC;

	/// Where the head settles. `powerFrac` and `rpmFrac` are shares of nominal power and red line, `advOverDeg` and
	/// `squishUnderMm` what lies beyond the cylinder's limits.
	float Steady(float powerFrac, float rpmFrac, float afr, float advOverDeg, float squishUnderMm, float speedMs,
				 bool airLeak) const;
	void Step(float dt, float steady);
	int Band() const; // 0 green, 1 yellow, 2 red
	static Colour BandColor(float c);
};

} // namespace Torvella
