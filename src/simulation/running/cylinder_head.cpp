/*
 * Works out where the head temperature would settle under the given running conditions, lets the
 * current temperature lag toward it, and sorts temperatures into three bands.
 */
#include "simulation/running/cylinder_head.h"

namespace Torvella {

float CylinderHeadThermal::Steady(float powerFrac, float rpmFrac, float afr, float advOverDeg, float squishUnderMm,
								  float speedMs, bool airLeak) const {
	// Turning gives its full 35 °C from a third of the red line on; full power adds 108 °C, 143 °C
	// together.
	const float rise =
		(RefDeltaC - IdleDeltaC) * std::max(0.0f, powerFrac) + IdleDeltaC * std::clamp(3 * rpmFrac, 0.0f, 1.0f);
	const float mixture = 1 + (afr - 13) * (afr < 13 ? 0.05f : 0.12f); // lean burns hotter
	const float advance = 1 + 0.025f * std::max(0.0f, advOverDeg);
	const float squish = 1 + 0.4f * std::max(0.0f, squishUnderMm);
	const float cooling = 1 + 0.05f * std::clamp(speedMs / 25, 0.0f, 1.0f);
	const float leak = airLeak ? 1.06f : 1;
	return ambientC + leak * mixture * rise * advance * squish / cooling;
}

// The exponential share never exceeds 1, so even a long step cannot overshoot the target.
void CylinderHeadThermal::Step(float dt, float steady) { chtC += (1 - std::exp(-dt / TauS)) * (steady - chtC); }

int CylinderHeadThermal::Band() const { return chtC < GreenMaxC ? 0 : chtC <= yellowMaxC ? 1 : 2; }

Colour CylinderHeadThermal::BandColor(float c) {
	if (c < GreenMaxC) return {0.2f, 0.85f, 0.3f};
	return c <= YellowMaxC ? Colour(1, 0.82f, 0.1f) : Colour(1, 0.2f, 0.15f);
}

} // namespace Torvella
