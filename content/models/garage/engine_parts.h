#pragma once

#include "shapes.h"

/// Bits of old engines that lie about, standing on y 0 round the y axis.
namespace Torvella::Models {

inline constexpr Colour OldAluminium{0.62f, 0.64f, 0.67f}, OldIron{0.42f, 0.41f, 0.40f};

void AddBarrel(Item& item, Point3 at, double degrees = 0, Colour colour = OldIron); // a finned cylinder
void AddHead(Item& item, Point3 at, double degrees = 0);                            // its head, fins up
void AddPiston(Item& item, Point3 at);
void AddCanister(Item& item, Point3 at, double degrees, Colour colour, double size = 1); // with a handle and a cap

} // namespace Torvella::Models
