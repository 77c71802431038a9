/*
 * Looks up the mounted seat, rims and tyres and turns them into mass and inertia differences or a
 * model number, with zero for whatever is missing or unknown.
 */
#include "simulation/riding/seat_and_rims.h"

#include "data/catalogue/database_manager.h"
#include "simulation/engine/build_factory.h"

namespace Torvella {

PartPtr SeatSystem::Installed(const SaveData& career, const OwnedVehicle* owned) {
	return AllodolaBuildFactory::Installed(career, owned, Fn);
}

float SeatSystem::MassDelta(const SaveData& career, const OwnedVehicle* owned) {
	const PartPtr seat = Installed(career, owned), stock = DatabaseManager::GetPart(Stock);
	// Without both weights there is no difference to take; a missing one would count as a whole
	// seat. A 2.2 kg seat against 3 kg stock gives -0.8.
	const bool known = seat && stock && seat->weightKg > 0 && stock->weightKg > 0;
	return known ? seat->weightKg - stock->weightKg : 0;
}

PartPtr WheelSystem::InstalledRim(const SaveData& career, const OwnedVehicle* owned) {
	return AllodolaBuildFactory::Installed(career, owned, FnRim);
}

bool WheelSystem::IsAlloy(const PartData* rim) { return rim && rim->id.starts_with("cerchi_lega_"); }

float WheelSystem::MassDelta(const SaveData& career, const OwnedVehicle* owned) {
	return IsAlloy(InstalledRim(career, owned).get()) ? -2 * AlloySavingKg : 0;
}

float WheelSystem::InertiaSavingPerWheel(const PartData* rim) {
	// A thin ring's m · r²: 0.85 · 0.127² ≈ 0.0137 kg·m².
	return IsAlloy(rim) ? AlloySavingKg * RimRadiusM * RimRadiusM : 0;
}

int WheelSystem::TireKind(const PartData* tyre) {
	// The order sets the numbers returned: position plus one.
	static constexpr std::string_view kinds[] = {"gomme_touring_stradale", "gomme_sport_soft", "gomme_semislick_drag"};
	const auto kind = tyre ? std::ranges::find(kinds, tyre->id) : std::end(kinds);
	return kind == std::end(kinds) ? 0 : int(kind - std::begin(kinds)) + 1;
}

} // namespace Torvella
