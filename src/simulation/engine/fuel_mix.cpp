#include "simulation/engine/fuel_mix.h"

namespace Torvella {

static constexpr float SmokyAbove = 4.5f; // %

bool FuelMixSystem::Tuned(const EngineBuild* build) {
	return build && (build->displacement > 75 || build->nominalCV > 6);
}

float FuelMixSystem::LowThreshold(const EngineBuild* build) { return Tuned(build) ? 1.5f : 1; }

std::string FuelMixSystem::Advice(const EngineBuild* build) {
	if (!Tuned(build))
		return "Motore stradale: miscela al 2%. Sopra il 4,5% fuma, imbratta la candela e perde potenza.";
	return "Motore elaborato (" + std::to_string(Engine::RoundToInt(build->displacement)) +
		   " cc): miscela al 3-3,5% (anche in rodaggio). Sotto 1,5% grippa sul rettilineo.";
}

float FuelMixSystem::HeatFactor(const EngineBuild* build, float oil) {
	return 1 + std::max(0.0f, LowThreshold(build) - oil) * 0.1f * 2;
}

float FuelMixSystem::SeizeRate(const EngineBuild* build, float oil, float revs, float throttle) {
	const float low = LowThreshold(build);
	if (oil >= low || std::min(revs, throttle) < 0.7f) return 0;
	const float lack = (low - oil) * 2;
	return 0.15f * lack * lack;
}

float FuelMixSystem::PowerFactor(float oil) {
	return std::max(0.0f, 1 - 0.02f * std::max(0.0f, oil - 3) - 0.12f * std::max(0.0f, oil - SmokyAbove));
}

bool FuelMixSystem::Smoky(float oil) { return oil > SmokyAbove; }

} // namespace Torvella
