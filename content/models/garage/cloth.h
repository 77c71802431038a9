#pragma once

#include "room.h"

/// What is made of cloth.
namespace Torvella::Models {

/// Thrown over an edge that runs along x at the origin: it lies on −z and hangs down at +z.
void AddRag(const Group& edge, double size, double degrees, Colour colour, Colour stripes);
/// A mechanic's coat on a hook at the origin, its back towards +z.
void AddWorkCoat(const Group& hook, Colour colour);
/// A customer's scooter under a tarpaulin, its front towards +z. `coarse`: 1 or 2, for half as many folds.
void AddCoveredScooter(const Group& scooter, Colour colour, int coarse);

} // namespace Torvella::Models
