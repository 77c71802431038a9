#pragma once

#include "data/career/career.h"
#include "engine/core/event.h"

/// What opens over the hub's menu.
namespace Torvella::AllodolaSim {

/// All scooters of the player: which one is on the lift, names, buying another one.
namespace GarageCollectionUI {

void Open();
bool IsOpen();
void RefreshOpen();
inline Engine::Event<> OnChanged; // scooters have changed: the showroom looks again

/// If not, the player reads why.
bool MayGoOnLift(const SaveData& career, const OwnedVehicle& vehicle);

} // namespace GarageCollectionUI

/// Engines that are in no scooter.
namespace EngineRackUI {
void Open();
}

} // namespace Torvella::AllodolaSim
