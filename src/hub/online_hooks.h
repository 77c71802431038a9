#pragma once

#include "data/career/career.h"
#include "engine/core/event.h"

/// What the online services bring to the hub. Without them the game is whole: a row that would lead nowhere is hidden.
namespace Torvella::AllodolaSim::HubHooks {

using Engine::Hook;

inline Hook<void()> OpenEarnGuide{"OpenEarnGuide"}; // a row of the main page

// The marketplace: asks for a price. The player is signed in and may sell it.
inline Hook<void(const OwnedVehiclePtr& vehicle)> SellVehicle{"SellVehicle"};
inline Hook<void(const EngineBlockPtr& block)> SellEngine{"SellEngine"};

} // namespace Torvella::AllodolaSim::HubHooks
