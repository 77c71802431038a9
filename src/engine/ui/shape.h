#pragma once

#include <span>

#include "engine/render/texture.h"
#include "engine/ui/ui_transform.h"

namespace Torvella::Engine {

/// The triangles of a graphic, in its rectangle's own units (origin at the pivot).
struct Shape {
	Rect rect;       // of the graphic
	float pixel = 1; // size of a pixel of the screen

	void Quad(Rect at, Colour colour) { Quad(at, Vec2(0), Vec2(1), colour); }
	void Quad(Rect at, Vec2 uvMin, Vec2 uvMax, Colour colour);
	/// Corners in turn. Its edges are as sharp as pixels; `Line` and `Polygon` have smooth ones.
	void Quad(Vec2 a, Vec2 b, Vec2 c, Vec2 d, Colour colour);
	/// Through all points, joined at the corners; `closed` also from the last to the first.
	void Line(std::span<const Vec2> points, float width, Colour colour, bool closed = false);
	/// Corners of a convex area in turn.
	void Polygon(std::span<const Vec2> corners, Colour colour);
	/// For what follows; null = white.
	void UseTexture(TexturePtr texture);

	uint32_t AddVertex(Vec2 position, Colour colour, Vec2 uv = Vec2(0));
	void AddTriangle(uint32_t a, uint32_t b, uint32_t c);

	static constexpr Vec2 NoTexture{-1000}; // uv of a vertex of a white triangle
	struct Vertex {
		Vec2 position, uv;
		Colour colour;
	};
	struct Run {
		TexturePtr texture;
		uint32_t firstIndex;
	};
	std::vector<Vertex> vertices;
	std::vector<uint32_t> indices;
	std::vector<Run> runs; // in the order of the indices

	/// How it is brought to whole pixels on a screen that is neither turned nor scaled by itself.
	enum class Snap {
		None,
		Sides, // its outer sides, none thinner than a pixel
		Corner // it is moved as a whole, by its rectangle's lower left corner
	} snap = Snap::None;

	void Clear();
};

} // namespace Torvella::Engine
