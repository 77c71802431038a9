#pragma once

#include <set>

#include "data/career/career.h"

/// The project from the inventory: new engine parts that the player owns go on together, so that the engine is opened
/// only once. Without a choice of the player's it takes one for each function.
namespace Torvella::AllodolaSim::InventoryProject {

/// Uids of the items that the player has marked, until a project starts or the game ends.
inline std::set<std::string> Picked;

bool IsProjectPart(const PartData* part);
/// At most one item for each function, in the order in which they go on. `skipped` (may be null) hears of duplicates.
std::vector<ItemPtr> ProjectCandidates(std::vector<std::string>* skipped);
/// Opens the engine for them, and tells the player how he goes on, or why not.
void StartProjectFromInventory();

} // namespace Torvella::AllodolaSim::InventoryProject
