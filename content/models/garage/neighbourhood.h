#pragma once

#include "room.h"

/// What stands round the workshop. It is never in the game: yard.cpp takes its picture.
namespace Torvella::Models {

/// The yard's wall stands so far from the room's middle, mm.
inline constexpr double YardX = 14000, YardZ = 12500;

// clang-format off
enum class Stuff {
	Ground, YardWall, Ochre, Rose, Ivory, Stone, RoofTile, Shutter, Dark, Bark, Leaf, DarkLeaf, Blossom, Linen, BlueCloth,
	Count
};
// clang-format on

/// Its coats' materials are `Stuff`.
Item Neighbourhood();

} // namespace Torvella::Models
