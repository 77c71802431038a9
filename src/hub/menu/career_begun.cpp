/*
 * Decides whether a slot holds a career that counts: no metadata means no, a creation date means
 * yes, and an undated active career counts once its vehicles, items or kilometres differ from the
 * starting set.
 */
#include "hub/menu/career_begun.h"

#include "data/career/career_file.h"
#include "data/career/save_slots.h"

namespace Torvella::AllodolaSim {

bool CareerBegun(int slot) {
	// Has to follow `CreateNew`: with other counts, an untouched career would pass for a begun
	// one.
	constexpr size_t FirstVehicles = 2, FirstItems = 2; // of `SaveData::CreateNew`
	const auto meta = slot > 0 ? SaveGameSystem::ReadMeta(slot) : std::nullopt;
	if (!meta) return false;
	const SavePtr& career = EncryptedLocalSaveManager::Current();
	if (!meta->createdUtc.empty() || slot != SaveGameSystem::ActiveSlot() || !career) return true;
	const auto hasMoved = [](const OwnedVehiclePtr& vehicle) { return vehicle && vehicle->totalKm > 0; };
	return career->vehicles.size() != FirstVehicles || career->inventory.size() != FirstItems ||
		   std::ranges::any_of(career->vehicles, hasMoved);
}

} // namespace Torvella::AllodolaSim
