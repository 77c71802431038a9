#pragma once

#include "engine/ui/graphic.h"

/// Shapes for the sprites that are computed instead of loaded. Points and lengths are pixels from the sprite's centre,
/// y up; each function says how much of a pixel at `p` the shape covers, 0..1, with edges a pixel wide.
namespace Torvella::AllodolaSim::SpriteShapes {

using Engine::Vec2;

/// To the edge of a box with round corners; negative inside.
float RoundBoxDistance(Vec2 p, Vec2 half, float radius);
float RoundBox(Vec2 p, Vec2 half, float radius);
float Disc(Vec2 p, float radius);
float Box(Vec2 p, Vec2 half);
float Line(Vec2 p, Vec2 from, Vec2 to, float halfWidth); // with round ends
/// Part of a ring from one angle to another, degrees counter-clockwise from the right; it may pass through 0.
float Arc(Vec2 p, float radius, float halfWidth, float from, float to);

inline float Join(std::initializer_list<float> shapes) { return std::max(shapes); }
inline float Cut(float shape, float by) { return std::min(shape, 1 - by); }

/// A texture from the colour of each pixel; `at` counts from the lower left corner.
Engine::SpritePtr Make(const char* name, int width, int height, float border,
					   const std::function<Engine::Colour(int x, int y)>& at);
/// White, `size` pixels wide and high, with the shape in its opacity.
using Shape = float (*)(Vec2 p);
Engine::SpritePtr Make(const char* name, int size, Shape shape, float border = 0);

} // namespace Torvella::AllodolaSim::SpriteShapes
