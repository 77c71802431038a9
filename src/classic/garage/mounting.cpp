// Parts go onto a vehicle and come off in one step.

#include "classic/garage/garage_3d_workspace.h"
#include "data/career/workshop_file.h"
#include "data/catalogue/database_manager.h"
#include "data/catalogue/part_function.h"

namespace Torvella {

// Null is let through, so callers can pass on what FindItem gave them.
static void Free(const ItemPtr& item) {
	if (item) item->installedOnVehicleUid.clear();
}

static bool IsOf(PartCategory category, const ItemPtr& item) {
	const PartPtr part = item ? DatabaseManager::GetPart(item->partId) : nullptr;
	return part && part->Category() == category;
}

static void MountEngine(SaveData& career, OwnedVehicle& owned, const InventoryItem& item, const PartData& part) {
	// The old cylinder is freed while engineItemUid still names it. Once that is overwritten, it
	// could no longer be found here and would stay marked as mounted.
	Free(career.FindItem(owned.engineItemUid));
	owned.engineItemUid = item.uid;
	// An ignition curve without points has nothing to refit. Otherwise its grid follows the new
	// engine's rev limit, which for a stock engine comes from the vehicle's record and not from
	// the part.
	if (owned.ignition.PointCount() == 0) return;
	const bool stock = item.partId.starts_with("stock_");
	owned.ignition.Regrid(stock ? DatabaseManager::GetVehicle(owned.vehicleId)->stockRedlineRpm : part.redlineRpm);
}

/// Another intake wants another jet: with the one that was there the engine would run lean and seize. A jet that the
/// player has chosen in the workshop stays.
static void FitJet(OwnedVehicle& owned, const PartData& changed) {
	const std::string function = PartFunction(&changed);
	if (function != PartFunctions::Carburettor && function != PartFunctions::AirFilter) return;
	const StatePtr state = WorkshopSaveSystem::FindState(owned.uid);
	// No workshop state, or a jet size of 0, counts as no choice by the player.
	if (!state || state->faults->jetSize == 0) owned.jetRatio = 1;
}

/// Whatever of the same category was there comes off, and entries without an item go.
static void ClearCategory(SaveData& career, OwnedVehicle& owned, PartCategory category) {
	std::erase_if(owned.installedItemUids, [&](const std::string& uid) {
		const ItemPtr mounted = career.FindItem(uid);
		if (!mounted) return true;
		if (!IsOf(category, mounted)) return false;
		Free(mounted);
		// IsOf has just found this part in the catalogue, so the pointer can be followed
		// unchecked.
		FitJet(owned, *DatabaseManager::GetPart(mounted->partId));
		return true;
	});
}

// Each refusal comes before the first change, so a false leaves the vehicle and the item as they
// were.
bool Garage3DWorkspace::Install(SaveData& career, OwnedVehicle& owned, InventoryItem& item, std::string& reason) {
	constexpr int MostBallasts = 2;
	const auto refuse = [&](const char* why) {
		reason = why;
		return false;
	};
	if (item.IsInstalled()) return refuse("Pezzo gia' montato");
	if (item.ruined) return refuse("Pezzo rovinato");
	const PartPtr part = DatabaseManager::GetPart(item.partId);
	// The part may be null up to here, and the code below follows it unchecked: it counts on
	// CanInstall to turn down an unknown one.
	if (!DatabaseManager::CanInstall(DatabaseManager::GetVehicle(owned.vehicleId).get(), &owned, part.get(), reason))
		return false;

	const PartCategory category = part->Category();
	if (category == PartCategory::Cylinder) {
		MountEngine(career, owned, item, *part);
	} else if (category == PartCategory::Ballast) {
		// Ballasts add up where other parts replace each other: with one mounted a second goes on,
		// with two a third is refused.
		const auto isBallast = [&](const std::string& uid) { return IsOf(category, career.FindItem(uid)); };
		if (std::ranges::count_if(owned.installedItemUids, isBallast) >= MostBallasts)
			return refuse("Massimo 2 zavorre");
	} else {
		ClearCategory(career, owned, category);
	}
	// The engine is held by engineItemUid alone and stays out of the list.
	if (category != PartCategory::Cylinder) owned.installedItemUids.push_back(item.uid);
	item.installedOnVehicleUid = owned.uid;
	FitJet(owned, *part);
	career.Touch();
	return true;
}

bool Garage3DWorkspace::Uninstall(SaveData& career, OwnedVehicle& owned, InventoryItem& item, std::string& reason) {
	reason.clear();
	if (item.uid == owned.engineItemUid) {
		reason = "Per cambiare motore monta un altro cilindro";
		return false;
	}
	std::erase(owned.installedItemUids, item.uid);
	item.installedOnVehicleUid.clear();
	// Taking a carburettor or air filter off changes the intake as much as fitting one does.
	if (const PartPtr part = DatabaseManager::GetPart(item.partId)) FitJet(owned, *part);
	career.Touch();
	return true;
}

} // namespace Torvella
