#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "data/career/career.h"
#include "engine/core/component.h"
#include "engine/core/event.h"
#include "engine/core/routine.h"

/// The career and the back end: a copy of the saved slots, and the parts that were bought and sold on the market.
namespace Torvella::Cloud::GarageCloudSync {

/// Brings back the careers that this device lacks, then copies every save of the active slot, at most one every 90 s.
/// `host` runs the work and must outlive scenes.
void StartAutoSync(Engine::Component& host);
void NotifySaved(); // after every save of the active slot
/// After the last frame of the game: saves, and copies that at once. Frames go on as long as `LastUploadGoesOn`, which
/// is 5 s at most.
void BeginLastUpload();
bool LastUploadGoesOn();
/// Whether this device already holds what the signed-in account had in the cloud, and so may replace it. Not while the
/// career here is unread.
bool MayUpload();
/// Where the account is met for the first time, or after another one, and the open career was played, the player
/// chooses between that and the cloud's. A career that doesn't open here stays in the cloud until he has played,
/// knowing that this replaces it, or says that it may be replaced.
Engine::Routine RestoreMissingSlots();

/// Why nothing can be bought and sold with the open career yet: it may still give way to the cloud's, or to the one
/// that could not be read. Italian; empty = it can.
std::string WhyNoTrade();
/// Tells the back end what may be sold and takes over what was bought and sold meanwhile.
/// `done` may be empty; it gets an error text, empty on success.
Engine::Routine SyncParts(std::function<void(const std::string& error)> done = {});
inline Engine::Event<> OnInventoryChanged; // an exchange has changed the career

inline constexpr std::string_view VehPrefix = "veh:"; // of a part's tag: it belongs to a vehicle for sale
/// A replacement or project that is under way on one of the scooters, or on an engine on the rack, will mount it:
/// without it the others may not go on.
bool IsAwaited(const InventoryItem& item);
std::string Condition(const InventoryItem& item); // "nuovo", "usato" or "lavorato_dremel"
std::string Dremel(const InventoryItem& item);    // "nessuna", "assistita_solo_pista" or "manuale_omologata"

void Forget(); // as at the start of the program

} // namespace Torvella::Cloud::GarageCloudSync
