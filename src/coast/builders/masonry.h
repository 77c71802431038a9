#pragma once

#include "coast/kit/mesh_builder.h"

/// Walls and blocks that stand at any angle. Metres.
namespace Torvella::AllodolaSim::Masonry {

/// A flat piece with one edge from `a` to `b` and the opposite one `across` from it.
inline void Panel(MeshBuilder& mb, int sub, Vec3 a, Vec3 b, Vec3 across, Vec3 facing, float tile = 1) {
	mb.Quad(sub, a, b, b + across, a + across, facing, tile);
}

/// A block without a bottom; x and z are its horizontal axes.
void BoxOriented(MeshBuilder& mb, int sub, Vec3 center, Vec3 x, Vec3 z, Vec3 size);
/// A concrete pier from `foot` to `top`, sunk a little at the foot. `halfW` lies along `right`, `halfD` along `ahead`.
void PierBox(MeshBuilder& mb, Vec3 foot, Vec3 top, Vec3 right, Vec3 ahead, float halfW, float halfD);

} // namespace Torvella::AllodolaSim::Masonry
