#pragma once

#include "data/career/career.h"
#include "data/rules/rule_database.h"
#include "engine/core/node.h"

/// One of the player's other scooters as it stands in the showroom: in its own paint, under a lamp, with a plate.
namespace Torvella::AllodolaSim::ParkedScooter {

/// The parking place with all that belongs to it, out of sight until somebody moves it.
Engine::Node& Park(Engine::Node& showroom, int index, SaveData& career, const OwnedVehiclePtr& vehicle,
				   const AllodolaSimDatabase& database);

std::string DisplayName(const OwnedVehicle* vehicle); // its nickname, harmless for labels; `vehicle` may be null
bool OnSale(const SaveData& career, const OwnedVehicle& vehicle);

} // namespace Torvella::AllodolaSim::ParkedScooter
