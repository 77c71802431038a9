#pragma once

#include "shapes.h"

/// Things with a coat of their own: wear, print and shine that no repeating texture could give them. A brush tells the
/// colour of every place on a shape; `BakePainted` keeps them all in one picture.
namespace Torvella::Models {

/// A place on a shape, mm.
struct Texel {
	Engine::Vec3 own, ownNormal; // as the shape was drawn
	Engine::Box box;             // round it, the same
	Engine::Vec3 place, normal;  // in the room
	Engine::Vec3 toEye;          // the way to where it is mostly seen from
	float sizeMm;
	float open;    // 0..1, 0 = deep in a corner
	Colour colour; // so far: the shape's tint at first
};

struct Brush {
	std::function<Colour(const Texel&)> stroke;
};
/// One over the other.
Brush operator|(Brush below, Brush above);

/// `placed` has the same points as `own`, moved or bent. Where nothing is baked, it shows its tint on sheet steel.
void AddPainted(Item& item, const Brush& brush, Skin own, Skin placed, Colour tint, Surface plain = Surface::Sheet);

/// Turns all that was added so into `Surface::Painted`; returns that surface's picture.
Engine::TexturePtr BakePainted();

} // namespace Torvella::Models
