#pragma once

#include "room.h"

/// What is made of cloth.
namespace Torvella::Models {

/// A towel laid over an edge that runs along x at the origin: it lies on −z and hangs down at +z.
void AddRag(const Group& edge, double width, Colour colour, Colour stripes);
/// On a hook at the origin, its front towards +z.
void AddApron(const Group& hook, Colour colour);

} // namespace Torvella::Models
