#pragma once

#include "shapes.h"

/// Bits of old engines that lie about, standing on y 0 round the y axis.
namespace Torvella::Models {

void AddBarrel(Item& item, Point3 at, double degrees = 0);                               // a finned cylinder
void AddHead(Item& item, Point3 at, double degrees = 0);                                 // its head, fins up
void AddFlywheel(Item& item, Point3 at);                                                 // with its fan, lying
void AddCanister(Item& item, Point3 at, double degrees, Colour colour, double size = 1); // with a handle and a cap

} // namespace Torvella::Models
