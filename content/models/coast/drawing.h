#pragma once

#include "textures.h"

/// Flat shapes with smooth edges, stones and leaves for the textures. Places in mm from the lower left corner.
namespace Torvella::Models::Coast {

/// How far a place lies outside a shape; negative inside.
using Shape = std::function<float(Vec2)>;
Shape Disc(Vec2 middle, float radius);
Shape Ring(Vec2 middle, float radius, float width);
Shape Panel(Vec2 middle, Vec2 size, float cornerRadius = 0);
Shape Polygon(std::vector<Vec2> corners, float rounded = 0); // grows by what its corners are rounded with
Shape Stroke(std::vector<Vec2> path, float width);           // with round ends

void Fill(Picture& picture, const Shape& shape, Colour colour);
void CutOut(Picture& picture, const Shape& shape); // all that lies outside becomes transparent
/// One line with its middle at `middle`; `height` of capitals. It is squeezed to fit `widest`.
void Write(Picture& picture, std::string_view text, Vec2 middle, float height, Colour colour, float widest = INFINITY);
/// `cell` becomes part of a larger picture, its lower left corner at this pixel.
void Paste(Picture& onto, const Picture& cell, int x, int y);

/// A number for each pixel, worked out from its place.
Field ByPlace(Grid grid, const std::function<float(Vec2 mm)>& value);

/// Stones or cracked pieces that lie side by side. They repeat with the tile.
struct Pieces {
	Field edge;   // mm to the nearest border
	Field chance; // 0..1, each piece's own
	Field lean;   // mm, the height of a face that leans its own way by 1 in 1 at most
};
Pieces Broken(Grid grid, Vec2 sizeMm, uint32_t seed, float irregular = 0.8f);

/// A leaf or a needle, folded along its middle so that its halves catch the light differently.
struct Leaf {
	Vec2 from, tip;
	float width;
	Colour colour;
	float widest = 0.4f; // of its length, where it is broadest
	float fold = 0.12f;  // how much lighter the one half is, and darker the other
};
void Lay(Picture& picture, const Leaf& leaf);

} // namespace Torvella::Models::Coast
