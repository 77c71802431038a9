#pragma once

#include "simulation/engine/engine_build.h"

/// Gears and primary drive.
namespace Torvella::AllodolaBuildFactory {

struct GearPair {
	int drive, driven; // teeth
	bool operator==(const GearPair&) const = default;
};
std::vector<GearPair> GearPairs(const PartData* gearbox); // first gear first; empty = as the vehicle's
std::vector<float> GearRatios(const PartData* gearbox);   // the same
void ApplyGearSet(EngineBuild& build, const PartData* gearbox);
void ApplyGearStrength(EngineBuild& build, const PartData* gearbox);
bool TryTeeth(std::string_view text, int& drive, int& driven);
float PrimaryRatio(const SaveData& career, const OwnedVehicle* owned, std::string* label = nullptr);

} // namespace Torvella::AllodolaBuildFactory
