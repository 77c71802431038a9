#include "simulation/engine/installed_parts.h"

#include "data/catalogue/database_manager.h"
#include "data/catalogue/part_function.h"
#include "engine/core/text.h"
#include "simulation/engine/build_factory.h"

namespace Torvella {

std::string AllodolaBuildFactory::Function(const PartData* part) { return PartFunction(part); }

PartPtr AllodolaBuildFactory::Installed(const SaveData& career, const OwnedVehicle* owned, std::string_view function) {
	if (!owned) return nullptr;
	for (const std::string& uid : owned->installedItemUids) {
		const ItemPtr item = career.FindItem(uid);
		const PartPtr part = item ? DatabaseManager::GetPart(item->partId) : nullptr;
		if (!part || PartFunction(part.get()) != function) continue;
		return item->strokeMm > 0 ? part->WithStroke(item->strokeMm) : part;
	}
	return nullptr;
}

PartPtr AllodolaBuildFactory::Cylinder(const SaveData& career, const OwnedVehicle* owned) {
	if (!owned) return nullptr;
	const ItemPtr item = career.FindItem(owned->engineItemUid);
	if (PartPtr part = item ? DatabaseManager::GetPart(item->partId) : nullptr) return part;
	const VehiclePtr vehicle = DatabaseManager::GetVehicle(owned->vehicleId);
	return vehicle ? DatabaseManager::GetStockEnginePart(*vehicle) : nullptr;
}

PartPtr AllodolaBuildFactory::Crank(const SaveData& career, const OwnedVehicle* owned) {
	return Installed(career, owned, PartFunctions::Crankshaft);
}

PartPtr AllodolaBuildFactory::Carter(const SaveData& career, const OwnedVehicle* owned) {
	return Installed(career, owned, PartFunctions::Crankcase);
}

float AllodolaBuildFactory::CrankStroke(const SaveData& career, const OwnedVehicle* owned) {
	if (const float stroke = CrankStrokeForSquish(career, owned); stroke > 0) return stroke;
	const VehiclePtr vehicle = owned ? DatabaseManager::GetVehicle(owned->vehicleId) : nullptr;
	return vehicle ? vehicle->stockStroke : 0;
}

float AllodolaBuildFactory::CrankStrokeForSquish(const SaveData& career, const OwnedVehicle* owned) {
	const PartPtr crank = Crank(career, owned);
	return crank ? std::max(0.0f, crank->stroke) : 0;
}

void AllodolaBuildFactory::Fit(const SaveData& career, OwnedVehicle& owned, const InventoryItem& item) {
	const PartPtr part = DatabaseManager::GetPart(item.partId);
	if (!part) return;
	if (part->Category() == PartCategory::Cylinder) {
		owned.engineItemUid = item.uid;
		return;
	}
	const std::string function = PartFunction(part.get());
	std::erase_if(owned.installedItemUids, [&](const std::string& uid) {
		const ItemPtr other = career.FindItem(uid);
		return other && PartFunction(DatabaseManager::GetPart(other->partId).get()) == function;
	});
	owned.installedItemUids.push_back(item.uid);
}

bool AllodolaBuildFactory::IsOriginalCylinder(const PartData* part) {
	return !part || part->isStockEngine || part->id.starts_with("stock_") || part->id == "cil_allodola50_originale";
}

bool AllodolaBuildFactory::IsReedCylinder(const PartData* part) {
	if (!part) return false;
	const std::string intake = Engine::Lower(part->intake), name = Engine::Lower(part->name);
	return (Engine::Contains(intake, "lamell") && Engine::Contains(intake, "cil")) ||
		   Engine::Contains(name, "lamellare cil") || Engine::Contains(name, "m1l");
}

} // namespace Torvella
