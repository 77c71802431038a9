#pragma once

#include "data/career/career.h"
#include "engine/ui/graphic.h"

/// What the online services bring to the hub. Without them the game is whole: a row that would lead nowhere is hidden.
namespace Torvella::AllodolaSim::HubHooks {

using Engine::Hook;

// Rows of the main page.
inline Hook<void()> OpenSupport{"OpenSupport"};
inline Hook<void()> OpenEarnGuide{"OpenEarnGuide"};
inline Hook<void()> CheckUpdates{"CheckUpdates"};

// The wallet.
inline Hook<void()> ClaimDaily{"ClaimDaily"}; // the bonus of the day, when it is due
/// A tap on a balance brings it up to date. Asked for whenever the balance is written.
inline Hook<void(Engine::Text& balance)> MakeSyncTap{"MakeSyncTap"};

// The marketplace: asks for a price. The player is signed in and may sell it.
inline Hook<void(const OwnedVehiclePtr& vehicle)> SellVehicle{"SellVehicle"};
inline Hook<void(const EngineBlockPtr& block)> SellEngine{"SellEngine"};

} // namespace Torvella::AllodolaSim::HubHooks
