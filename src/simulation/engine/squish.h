#pragma once

#include "data/career/career.h"

/// The gap between piston and head at top dead centre, and the base gasket that sets it.
namespace Torvella::AllodolaBuildFactory {

inline constexpr float CaliperResolutionMm = 0.05f;
inline constexpr float StockGasketMm = 0.4f;
struct TuningTargets {
	float squishMin, squishMax;   // mm
	float advanceMin, advanceMax; // degrees
};
TuningTargets Targets(const PartData* cylinder);
float MeasureSquish(const VehicleData* vehicle, const OwnedVehicle* owned, const PartData* cylinder,
					const InventoryItem* item, const PartData* gasket, float crankStroke); // mm
float RoundCaliper(float mm);
float SquishPowerFactor(float squishMm, float min, float max, float collisionMm, bool& collision);
std::vector<PartPtr> BaseGaskets(); // on sale, from the thinnest to the thickest
PartPtr GasketForSquish(const VehicleData* vehicle, const OwnedVehicle* owned, const PartData* cylinder,
						const InventoryItem* item, float crankStroke, float& squishMm);

} // namespace Torvella::AllodolaBuildFactory
