#pragma once

#include "data/career/career.h"
#include "data/career/workshop_state.h"
#include "engine/core/node.h"

/// The player's scooter as he made it: its look is never stored, but put together from the parts that are installed and
/// the paint. It can be applied to the same scooter again and again.
namespace Torvella::AllodolaSim::VehicleAppearanceSync {

/// `root`: the pitch pivot of a `VehicleVisual`. It, `vehicle` and `state` may be null; without root or state nothing
/// changes. Apply it before the scooter is turned away from the world's axes.
void Apply(Engine::Node* root, const SaveData& career, const OwnedVehicle* vehicle, const AllodolaVehicleState* state);
/// Trim, paint and wheels alone, on the model that is taken apart screw by screw.
void ApplyOnDisassemblyModel(Engine::Node* root, const SaveData& career, const OwnedVehicle* vehicle,
							 const AllodolaVehicleState* state);

} // namespace Torvella::AllodolaSim::VehicleAppearanceSync
