#pragma once

#include "data/career/career.h"

/// What is mounted on a scooter, by function (part_function.h). `owned` may be null everywhere: nothing is.
namespace Torvella::AllodolaBuildFactory {

std::string Function(const PartData* part);
PartPtr Installed(const SaveData& career, const OwnedVehicle* owned, std::string_view function);
PartPtr Cylinder(const SaveData& career, const OwnedVehicle* owned); // or the vehicle's stock engine
PartPtr Crank(const SaveData& career, const OwnedVehicle* owned);
PartPtr Carter(const SaveData& career, const OwnedVehicle* owned);
float CrankStroke(const SaveData& career, const OwnedVehicle* owned);
float CrankStrokeForSquish(const SaveData& career, const OwnedVehicle* owned);
/// Puts an item in its place and takes out what was there. The items themselves learn nothing of it: `owned` may be a
/// copy, to see what would be.
void Fit(const SaveData& career, OwnedVehicle& owned, const InventoryItem& item);
bool IsOriginalCylinder(const PartData* part);
bool IsReedCylinder(const PartData* part);

} // namespace Torvella::AllodolaBuildFactory
