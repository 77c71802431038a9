#pragma once

#include "data/catalogue/catalogue_records.h"
#include "engine/core/node.h"
#include "simulation/riding/seat_and_rims.h"

/// The seat that is installed, in place of the model's own. What it weighs stands beside the rules of `SeatSystem`.
namespace Torvella::SeatSystem {

/// A racing seat is a carbon shell with a cushion, shaped to the body; any other a padded saddle. The stock seat or
/// none
/// (`seat` null) is the model's. `root`, the scooter, may be null.
void Apply(Engine::Node* root, const PartData* seat);

} // namespace Torvella::SeatSystem
