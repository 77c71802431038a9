#pragma once

#include "coast/world/scenery.h"

/// A tunnel's cross section: x towards the sea from the road's middle, y up, m.
namespace Torvella::AllodolaSim::Tunnel {

inline constexpr float VaultHalf = 5.55f, VaultSpring = 2.6f, VaultRise = 3.15f;
inline constexpr Vec2 Axis{0, VaultSpring};

inline constexpr int Points = 17, WallTop = 3; // the vault stands on the points WallTop and Points - 1 - WallTop
using Outline = std::array<Vec2, Points>;
/// What is seen from the road: kerb, walkway, wall, vault, and down again, from the sea's side to the mountain's.
const Outline& Inside();

/// The stone front of a mouth. `direction`: -1 looks back along the road, +1 ahead.
void Portal(const CoastShape& shape, float s, int direction, CoastPiece& piece);

} // namespace Torvella::AllodolaSim::Tunnel
