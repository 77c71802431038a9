/*
 * Collects the vertices and triangles of a graphic in the order of the calls, split into runs by
 * texture. Each shape appends to what is there, and UseTexture applies to what is added after it.
 * Line and Polygon get their smooth edges from extra vertices of alpha 0, which CornerShift helps
 * to place.
 */
#include "engine/ui/shape.h"

namespace Torvella::Engine {

void Shape::Clear() {
	vertices.clear();
	indices.clear();
	runs.assign(1, {nullptr, 0});
	snap = Snap::None;
}

void Shape::UseTexture(TexturePtr texture) {
	if (!runs.empty() && runs.back().texture == texture) return;
	// A run reaches to the firstIndex of the next one; a texture set right after Clear leaves the
	// white run empty.
	runs.push_back({std::move(texture), uint32_t(indices.size())});
}

uint32_t Shape::AddVertex(Vec2 position, Colour colour, Vec2 uv) {
	// Decided as the vertex is added, so UseTexture has to come before the vertices, not just
	// before their triangles.
	const bool textured = !runs.empty() && runs.back().texture;
	vertices.push_back({position, textured ? uv : NoTexture, colour});
	return uint32_t(vertices.size()) - 1;
}

void Shape::AddTriangle(uint32_t a, uint32_t b, uint32_t c) { indices.insert(indices.end(), {a, b, c}); }

void Shape::Quad(Rect at, Vec2 uvMin, Vec2 uvMax, Colour colour) {
	const Vec2 min = at.Min(), max = at.Max();
	const uint32_t a = AddVertex(min, colour, uvMin);
	AddVertex({min.x, max.y}, colour, {uvMin.x, uvMax.y});
	AddVertex(max, colour, uvMax);
	AddVertex({max.x, min.y}, colour, {uvMax.x, uvMin.y});
	AddTriangle(a, a + 1, a + 2);
	AddTriangle(a, a + 2, a + 3);
}

void Shape::Quad(Vec2 a, Vec2 b, Vec2 c, Vec2 d, Colour colour) {
	const uint32_t first = AddVertex(a, colour);
	for (const Vec2 corner : {b, c, d}) AddVertex(corner, colour);
	AddTriangle(first, first + 1, first + 2);
	AddTriangle(first, first + 2, first + 3);
}

// Smooth edges: the last half pixel inside and the first outside fade to nothing.

static Vec2 LeftOf(Vec2 direction) { return {-direction.y, direction.x}; }

/// From a corner along its bisector: moves both sides that meet there by one unit.
static Vec2 CornerShift(Vec2 before, Vec2 at, Vec2 after) {
	const Vec2 in = Normalise(at - before), out = Normalise(after - at);
	const Vec2 left = LeftOf(in == Vec2(0) ? out : in), nextLeft = LeftOf(out == Vec2(0) ? in : out);
	const Vec2 both = left + nextLeft;
	const float squared = glm::dot(both, both);
	constexpr float Sharpest = 0.4f; // beyond it the corner is cut off instead of running far out
	// Dividing by the squared length makes the shift reach one unit off each side. For a turn from
	// right to up, both is (-1, 1), squared is 2 and the shift (-1, 1). A turn past about 143
	// degrees falls below the limit and takes the first side's shift alone.
	return squared > Sharpest ? both * (2 / squared) : left;
}

void Shape::Line(std::span<const Vec2> all, float width, Colour colour, bool closed) {
	std::vector<Vec2> points;
	for (const Vec2 point : all)
		if (points.empty() || glm::distance(points.back(), point) > 0.01f * pixel) points.push_back(point);
	const size_t count = points.size();
	if (count < 2 || !(width > 0)) return;

	// A line thinner than a pixel is drawn a pixel wide and fainter.
	const Colour solid = colour.WithAlpha(colour.a * std::min(width / pixel, 1.f));
	// With a pixel of 1, a width of 4 gives inner 1.5 and outer 2.5; a width of 0.5 gives 0 and 1,
	// at half the alpha.
	const float half = std::max(width, pixel) / 2, inner = std::max(half - pixel / 2, 0.f), outer = half + pixel / 2;
	const uint32_t first = uint32_t(vertices.size());
	for (size_t i = 0; i < count; ++i) {
		const Vec2 at = points[i];
		// An open end mirrors its neighbour as the missing point, which cuts the line off square
		// there.
		const Vec2 before = i > 0 ? points[i - 1] : closed ? points[count - 1] : at * 2.f - points[1];
		const Vec2 after = i + 1 < count ? points[i + 1] : closed ? points[0] : at * 2.f - points[i - 1];
		const Vec2 shift = CornerShift(before, at, after);
		AddVertex(at - shift * outer, colour.WithAlpha(0));
		AddVertex(at - shift * inner, solid);
		AddVertex(at + shift * inner, solid);
		AddVertex(at + shift * outer, colour.WithAlpha(0));
	}
	for (size_t i = 0; i + 1 < count + (closed ? 1 : 0); ++i) {
		// Each point has four vertices in a row across the line; the remainder leads a closed line
		// back to point 0.
		const uint32_t from = first + uint32_t(i) * 4, to = first + uint32_t((i + 1) % count) * 4;
		for (uint32_t strip = 0; strip < 3; ++strip) {
			AddTriangle(from + strip, from + strip + 1, to + strip + 1);
			AddTriangle(from + strip, to + strip + 1, to + strip);
		}
	}
}

void Shape::Polygon(std::span<const Vec2> corners, Colour colour) {
	const size_t count = corners.size();
	if (count < 3) return;
	float area = 0; // positive when the corners run counter-clockwise
	for (size_t i = 0; i < count; ++i) {
		const Vec2 a = corners[i], b = corners[(i + 1) % count];
		area += a.x * b.y - b.x * a.y;
	}
	// CornerShift leads to the left, which is inside only when the corners run counter-clockwise.
	const float inwards = (area > 0 ? 0.5f : -0.5f) * pixel;
	const uint32_t first = uint32_t(vertices.size());
	for (size_t i = 0; i < count; ++i) {
		const Vec2 shift =
			CornerShift(corners[(i + count - 1) % count], corners[i], corners[(i + 1) % count]) * inwards;
		AddVertex(corners[i] + shift, colour);
		AddVertex(corners[i] - shift, colour.WithAlpha(0));
	}
	for (uint32_t i = 0; i < count; ++i) {
		const uint32_t at = first + i * 2, next = first + (i + 1) % uint32_t(count) * 2;
		// A fan from corner 0. The sides that touch this corner would give empty triangles and are
		// left out: four corners give two triangles, at i = 1 and 2.
		if (i > 0 && i + 1 < count) AddTriangle(first, at, next);
		AddTriangle(at, at + 1, next + 1);
		AddTriangle(at, next + 1, next);
	}
}

} // namespace Torvella::Engine
