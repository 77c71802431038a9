#pragma once

#include "coast/builders/masonry.h"
#include "coast/builders/site.h"
#include "coast/world/scenery.h"

/// Amalfi's landmarks, each at its place on the road.
namespace Torvella::AllodolaSim {

inline constexpr float ArcadeFrom = 15990, ArcadeTo = 16450; // arc lengths between which the seafront has arcades, m

/// One bay of the seafront's arcade, `span` m of road long, its middle at that arc length. Each shows the side of the
/// next bay's pier; the first one of a row also that of its own.
void Arcade(const CoastShape& shape, MeshBuilder& mb, float s, float span, bool first = false);
/// The cathedral above its stairs.
void Duomo(const CoastShape& shape, CoastPiece& piece);

} // namespace Torvella::AllodolaSim
