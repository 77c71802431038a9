#pragma once

#include "data/career/workshop_state.h"
#include "data/online/mini_json.h"
#include "data/rules/rule_database.h"
#include "simulation/engine/engine_build.h"

/// What a vehicle's listing on the marketplace carries, as JSON: the master's sheet of it, and its look, from which any
/// device can build it again for a photo (visuals/scooter/studio_photo.h).
namespace Torvella::AllodolaSim::FullVehicleListingBuilder {

/// The sheet. `appraisal` is the master's own text, `estimate` his price in coins.
std::string Scheda(SaveData& career, const OwnedVehiclePtr& owned, const AllodolaVehicleState& state,
				   const AllodolaSimDatabase* database, const std::string& appraisal, int estimate);
/// The sheet of a listing as the buyer reads it, in Italian with tags. What the seller wrote can bring none of its own.
std::string SheetText(const Cloud::JsonValue& certificate);

std::string Look(const SaveData& career, const OwnedVehicle& owned, const AllodolaVehicleState& state);
/// A vehicle for show, in a career of its own that is never saved.
struct ShowVehicle {
	SavePtr career;
	OwnedVehiclePtr vehicle;
	StatePtr state;
};
std::optional<ShowVehicle> FromLook(const Cloud::JsonValue& look); // nothing when it is no look

std::vector<ItemPtr> Mounted(const SaveData& career, const OwnedVehicle& owned); // in the inventory's order
std::string GroupOf(const PartData& part);                                       // Italian
std::string Key(const InventoryItem& item);                                      // by which components are sorted
void Peaks(const EngineBuild* build, float& cv, float& nm);
// What the scooter's engine does. Without one it is 0, whatever the one before did.
float MeasuredCv(const SaveData& career, const OwnedVehicle& owned, const AllodolaVehicleState& state); // on the dyno
void ComputedPeaks(SaveData& career, const OwnedVehiclePtr& owned, const AllodolaVehicleState& state,
				   const AllodolaSimDatabase* database, float& cv, float& nm);

} // namespace Torvella::AllodolaSim::FullVehicleListingBuilder
