#pragma once

#include "solid.h"

namespace Torvella::Models {

/// One of the lines that a raised shape is drawn through: its height, how far inside the outline it lies, and where the
/// surface looks there, as (outwards, up).
struct Level {
	float height, inwards;
	Vec2 normal;
};

/// The outline drawn through all levels, along z. Its corners must be rounder than the levels go inwards.
Solid Layered(const Outline& rough, const std::vector<Level>& levels);

/// A raised part of a casting: its walls stand along z from one height to another, the outline its shape in between.
/// `edge` rounds its rim, `foot` is the fillet in which it grows out of what it stands on. The outline's corners must
/// be rounder than both.
Solid Raised(const Outline& outline, float from, float to, float edge, float foot = 0);

/// A plate along z, its rims rounded on both sides.
Solid Slab(const Outline& outline, float from, float to, float edge);
/// The same along y, drawn as (x, z) about a height.
Solid SlabAcross(const Outline& outline, float middle, float thickness, float edge);

} // namespace Torvella::Models
