#pragma once

#include <span>

#include "engine/core/random.h"
#include "engine/render/texture.h"

/// Drawing textures in code, in mm. Everything repeats at the tile's borders without a seam.
namespace Torvella::Models {

using Engine::Vec2;

/// How fine a tile is: pixels and what one of them measures.
struct Grid {
	int width, height;
	float pixelMm;
	Vec2 SizeMm() const { return Vec2(width, height) * pixelMm; }
};

/// A number for each pixel: a height in mm, a mask 0..1, a stain.
class Field {
public:
	explicit Field(Grid grid, float value = 0) : grid(grid), values(size_t(grid.width) * grid.height, value) {}
	Grid grid;
	std::vector<float> values; // rows from the bottom up

	float At(int x, int y) const;
	/// Makes a new one, pixel by pixel, of this and others of the same size.
	template <class Call, class... Others>
	Field With(const Call& call, const Others&... others) const {
		Field result(grid);
		for (size_t i = 0; i < values.size(); ++i) result.values[i] = call(values[i], others.values[i]...);
		return result;
	}
	Field Blurred(float mm) const;
	Field Halved() const; // half as many pixels each way
	/// Pushed aside by up to so many mm where the other field says so: straight edges begin to wander.
	Field Warped(const Field& by, float mm) const;

	/// Calls `mark(value, cover)` for every pixel near a line; cover falls from 1 to 0 over `softMm` at its edge.
	template <class Mark>
	void Draw(std::span<const Vec2> pathMm, float widthMm, float softMm, const Mark& mark) {
		ForEachNear(pathMm, widthMm / 2 + softMm, [&](float& value, float distance) {
			mark(value, std::clamp((widthMm / 2 + softMm - distance) / softMm, 0.f, 1.f));
		});
	}

private:
	void ForEachNear(std::span<const Vec2> pathMm, float reachMm,
					 const std::function<void(float& value, float distanceMm)>& call);
};
Field operator+(Field a, const Field& b);
Field operator-(Field a, const Field& b);
Field operator*(Field a, const Field& b);
Field operator*(Field a, float factor);
/// 0 below `from`, 1 above `to`, soft between; the other way round when `from` is the greater.
Field Step(const Field& field, float from, float to);

/// Clouds of about this size, −1..1; each octave adds some half as large, and weaker by the last factor.
Field Noise(Grid grid, Vec2 sizeMm, int octaves, uint32_t seed, float rough = 0.5f);
inline Field Noise(Grid grid, float sizeMm, int octaves, uint32_t seed, float rough = 0.5f) {
	return Noise(grid, Vec2(sizeMm), octaves, seed, rough);
}

/// Grains of about this size, spread at random.
struct Grains {
	Field middle; // mm to the nearest grain's middle
	Field chance; // 0..1, each grain's own
};
Grains Scatter(Grid grid, float sizeMm, uint32_t seed);
/// Round spots on some of the grains, most of them near the smaller radius; `wobble` bends their edges, in mm.
Field Spots(const Grains& grains, float share, float smallMm, float largeMm, const Field& wobble);

/// Slightly bent strokes in all directions, most of them short and faint; 0..1.
Field Scratches(Grid grid, int count, float longestMm, uint32_t seed);

/// Colours of a tile, in display space.
class Picture {
public:
	Picture(Grid grid, Engine::Colour colour) : grid(grid), pixels(size_t(grid.width) * grid.height, colour) {}
	Grid grid;
	std::vector<Engine::Colour> pixels;

	Picture& Shade(const Field& factor);                      // times 1 + factor
	Picture& Cover(Engine::Colour colour, const Field& mask); // 0 leaves it, 1 covers it
	Picture& CutOut(const Field& mask);                       // only where it is 1 is anything left
	Engine::TexturePtr ToTexture(std::string name) const;
};
/// The normals of a surface that is so many mm high.
Engine::TexturePtr ToNormals(std::string name, const Field& heightMm);
/// The same, leaning further by so much along and up the tile.
Engine::TexturePtr ToNormals(std::string name, const Field& heightMm, const Field& along, const Field& up);
/// A map in the game's own order: metal in red, smoothness in alpha.
Engine::Bytes MetalAndGloss(const Field& metal, const Field& gloss);

} // namespace Torvella::Models
