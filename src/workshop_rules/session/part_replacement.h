#pragma once

#include "data/career/workshop_state.h"
#include "data/rules/rule_database.h"

#include "data/catalogue/part_function.h"

namespace Torvella::AllodolaSim {

class WorkshopSession;

/// Swapping a component: which steps are done anew, where the old part goes, what the new one resets. `function` is a
/// part's function key ("Exhaust", "other:albero"). Parts and vehicles may be null.
namespace PartReplacement {

inline constexpr std::string_view WholePhase4 = "F4"; // an entry of `StepsToRedo`: all that hangs in the frame

/// Node ids, step labels ("3.4") and `WholePhase4`.
const std::vector<std::string>& StepsToRedo(std::string_view function);
const std::vector<std::string>& ClutchPackNodes();
bool SingleSpring(const PartData* clutch);

/// Nodes that come off and go on again when the part is fitted, in the blueprint's order.
std::vector<std::string> Targets(const VehicleBlueprint& blueprint, const SaveData& career, const OwnedVehicle* owned,
								 const PartData* part, bool wholePhase4);

/// The part that the scooter was built with, while it is in its place. It is no item until it comes off. Null = another
/// one is there, or nobody knows which it was.
PartPtr BuiltIn(const WorkshopSession& session, std::string_view function);

bool WearMeasured(const PartData* part); // only cylinders and clutches
/// How worn its scooter, or its engine on the rack, knows a part to be; percent. Its item learns it when it comes off.
template <class Owner>
float WearOf(std::string_view function, const Owner& owner, float ringWear) {
	if (function == PartFunctions::Cylinder) return ringWear;
	if (function == PartFunctions::Clutch) return owner.clutchWear;
	if (function == PartFunctions::Gearbox) return std::max(owner.gearboxWear, owner.crossShaftWear);
	return 0;
}

/// Exchanges what broke for a sound part of its kind: what `StepsToRedo` names for it comes off. Says so in Italian;
/// empty when nothing broke but the cylinder, which the player must pay for. The caller rebuilds and saves.
std::string ExchangeBroken(WorkshopSession& session);
/// What holds the engine's torque where the mounted gearbox doesn't; null when it does, or none holds more.
const char* StrongerGearbox(const WorkshopSession& session);
/// That a clutch or gearbox of the same kind is too weak as well, as a further sentence; empty when it isn't.
std::string WouldFailAgain(const WorkshopSession& session, std::string_view function);

/// Fits the part: the chosen loose item, or a new one. The old part goes to the inventory. Returns what became of it,
/// in Italian; empty when there is nothing to say. The caller rebuilds and saves.
std::string Apply(WorkshopSession& session, const std::string& partId, const std::string& itemUid = "");
/// What belonged to the old part goes with it: jet, measured squish, wear.
void ResetFor(OwnedVehicle& vehicle, AllodolaVehicleState& state, const PartData& incoming, float itemWear);
/// Was the chosen item sold, mounted elsewhere or ruined since? Then `Apply` fits nothing and says so.
bool IsGone(const SaveData& career, const std::string& itemUid);
/// While no engine is on the stand, nothing is left of the one before: its settings, wear and mistakes, work on it that
/// was open. Nodes that are on count as rightly mounted; a prototype's go on after its cylinder.
void ForgetGoneEngine(WorkshopSession& session);
/// Ends an open replacement without the swap. What has come off stays off.
void Close(AssemblyProgress& assembly);
/// `Apply`'s first half: marks the part that makes room as used.
std::string Retire(WorkshopSession& session, const PartData& incoming, const ItemPtr& chosen);

} // namespace PartReplacement

/// Frees inventory items that claim to be mounted where they are not, or where a later one took their place.
namespace InventoryGuard {

std::vector<std::string> Repair(SaveData& career); // names of what was freed
/// Names of a project's items that were not used after all, and of what `Repair` freed.
std::vector<std::string> Leftovers(SaveData& career, const std::vector<std::string>& itemUids);

} // namespace InventoryGuard

} // namespace Torvella::AllodolaSim
