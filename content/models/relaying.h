#pragma once

#include "solid.h"

/// Triangles laid anew on a surface that stays what it is. Shade is carried by points: across a sliver it shows as a
/// wedge, and a wall without points of its own is as dark as its corners.
namespace Torvella::Models {

/// Flat faces with as few slivers as their points allow.
Solid WithoutSlivers(Solid solid);
/// The same with points about every `spacingMm` on wide faces; the widest get theirs first, until `mostVertices` more
/// have been spent.
Solid WithPointsForShade(Solid solid, float spacingMm, int mostVertices);

} // namespace Torvella::Models
