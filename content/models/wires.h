#pragma once

#include "solid.h"

/// Paths for wires that are bent by hand or over a mandrel, to be drawn with `Wire` or `Sweep` (solid.h).
namespace Torvella::Models {

/// Straight from point to point, every corner in between bent to this radius, or less where the legs are short.
std::vector<Vec3> Bent(const std::vector<Vec3>& corners, float radius);

/// A close-wound coil about the y axis, from a height upwards, starting `fromDeg` round it.
std::vector<Vec3> Wound(float radius, float from, float pitch, float turns, float fromDeg = 0);

} // namespace Torvella::Models
