/*
 * Computes sprites pixel by pixel. The shape functions turn a point's distance from an edge into
 * cover, and Make samples them, packs the colours into bytes and creates a texture with mipmaps.
 */
#include "ui_input/kits/sprite_shapes.h"

namespace Torvella::AllodolaSim::SpriteShapes {

using namespace Engine;

float RoundBoxDistance(Vec2 p, Vec2 half, float radius) {
	// q is measured from the inner box on which the corner circles are centred. With half 30 and
	// radius 12, the point (30, 0) gives q = (12, -18) and a distance of 0.
	const Vec2 q = glm::abs(p) - (half - radius);
	return std::min(std::max(q.x, q.y), 0.f) + glm::length(glm::max(q, Vec2(0))) - radius;
}
float RoundBox(Vec2 p, Vec2 half, float radius) { return Clamp01(0.5f - RoundBoxDistance(p, half, radius)); }
// The added 0.5 puts half cover exactly on the edge: radius 30 gives 1 at 29.5 and 0 at 30.5.
float Disc(Vec2 p, float radius) { return Clamp01(radius - glm::length(p) + 0.5f); }
float Box(Vec2 p, Vec2 half) {
	const Vec2 inside = half - glm::abs(p);
	return Clamp01(std::min(inside.x, inside.y) + 0.5f);
}
float Line(Vec2 p, Vec2 from, Vec2 to, float halfWidth) {
	const Vec2 along = to - from;
	// Clamping t to the segment makes the round ends. `from` and `to` must differ, or this divides
	// by zero.
	const float t = Clamp01(glm::dot(p - from, along) / glm::dot(along, along));
	return Clamp01(halfWidth - glm::distance(p, from + along * t) + 0.5f);
}
float Arc(Vec2 p, float radius, float halfWidth, float from, float to) {
	float angle = std::atan2(p.y, p.x) * RadToDeg;
	if (angle < 0) angle += 360;
	// From 300 to 60, the second case takes angles of at least 300 or at most 60.
	const bool within = from <= to ? angle >= from && angle <= to : angle >= from || angle <= to;
	return within ? Clamp01(halfWidth - std::abs(glm::length(p) - radius) + 0.5f) : 0;
}

SpritePtr Make(const char* name, int width, int height, float border, const std::function<Colour(int, int)>& at) {
	Bytes pixels;
	pixels.reserve(size_t(width * height) * 4);
	for (int y = 0; y < height; ++y)
		for (int x = 0; x < width; ++x) {
			const Colour colour = at(x, y);
			for (const float channel : {colour.r, colour.g, colour.b, colour.a})
				pixels.push_back(uint8_t(RoundToInt(Clamp01(channel) * 255)));
		}
	// Sprites are mostly drawn at a third to two thirds of their size: without mipmaps their edges would be ragged.
	Texture::Options options = Texture::ForScreen;
	options.mipmaps = true;
	options.filter = Texture::Filter::Trilinear;
	return Sprite::Create(Texture::Create(name, width, height, pixels, options), Vec4(border));
}

SpritePtr Make(const char* name, int size, Shape shape, float border) {
	// Samples pixel centres: at size 64, x runs from -31.5 to 31.5.
	return Make(name, size, size, border,
				[&](int x, int y) { return Colour(1, 1, 1, shape(Vec2(x, y) + 0.5f - float(size) / 2)); });
}

} // namespace Torvella::AllodolaSim::SpriteShapes
