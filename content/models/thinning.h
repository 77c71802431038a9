#pragma once

#include "solid.h"

namespace Torvella::Models {

/// The same surface with fewer points: it strays by no more than `toleranceMm`, stays closed, and keeps its sharp edges
/// and the borders between materials and texture pieces. Faces marked `keep` stay as they are. Between the edges it may
/// stray further, if `smoothMm` says so. Those marked `whole` are thinned out from 0.05 mm on.
Solid Thinned(Solid solid, float toleranceMm, float smoothMm = 0);

/// Two surfaces meet in a sharp edge at more than this.
inline constexpr float SharpCosine = 0.95f; // 18°

} // namespace Torvella::Models
