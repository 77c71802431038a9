/*
 * Paints flat marks and lettering into one picture laid out in mm. A mark is a bounding box plus a
 * signed distance from its edge; ForEachPixel turns that into a strength from 0 to 1, with which
 * the painting methods blend or multiply pixels in place. Later calls therefore lie over earlier
 * ones, and Prime has to come first because it overwrites the whole picture. Runs, Crease and
 * Paper draw from one random generator, so an added or moved call changes the ones after it.
 */
#include "canvas.h"

#include <bitset>

namespace Torvella::Models::Stations {

// Marks

Mark Mark::Moved(Vec2 by) const {
	return {min + by, max + by, [by, from = distance](Vec2 p) { return from(p - by); }};
}

Mark Patch(Vec2 middle, Vec2 size, float degrees) {
	const Vec2 along = Polar(1, degrees), across = RightOf(along);
	const Vec2 reach = (glm::abs(along) * size.x + glm::abs(across) * size.y) / 2.f;
	return {middle - reach, middle + reach, [=](Vec2 p) {
				// Both parts are negative inside. With a size of 40 by 20, a point 23 along and 14
				// across gives (3, 4) and so a distance of 5; the middle gives (-20, -10) and so
				// -10, the way to the nearest side.
				const Vec2 out = glm::abs(Vec2(glm::dot(p - middle, along), glm::dot(p - middle, across))) - size / 2.f;
				return glm::length(glm::max(out, 0.f)) + std::min(std::max(out.x, out.y), 0.f);
			}};
}

Mark Streak(Vec2 from, Vec2 to, float width) {
	const Vec2 way = to - from;
	// A patch without thickness measures the distance to the bare line; taking half the width off
	// that rounds the ends. Two equal points give a round spot.
	const Mark line = Patch(from + way / 2.f, {glm::length(way), 0}, glm::degrees(std::atan2(way.y, way.x)));
	return {line.min - width / 2, line.max + width / 2, [=](Vec2 p) { return line.distance(p) - width / 2; }};
}

Mark Hoop(Vec2 middle, float diameter, float width) {
	const float reach = (diameter + width) / 2;
	return {middle - reach, middle + reach,
			[=](Vec2 p) { return std::abs(glm::distance(p, middle) - diameter / 2) - width / 2; }};
}

// The canvas

Canvas::Canvas(Grid grid, Vec2 corner)
	: picture(grid, Coal), corner(corner), grain(Noise(grid, 2.2f * grid.pixelMm, 1, 21)),
	  flakes(Noise(grid, 14 * grid.pixelMm, 3, 22, 0.7f)), clouds(Noise(grid, 130 * grid.pixelMm, 4, 23, 0.6f)) {}

Vec2 Canvas::PlaceOf(size_t pixel) const {
	const size_t width = size_t(picture.grid.width);
	return corner + (Vec2(pixel % width, pixel / width) + 0.5f) * picture.grid.pixelMm;
}

void Canvas::ForEachPixel(const Mark& mark, float soft, const std::function<void(size_t, float)>& call) const {
	const Grid grid = picture.grid;
	const float edge = std::max(soft, 0.8f * grid.pixelMm);
	// Clamped to the grid so that each index stays valid; a mark well off the canvas leaves the
	// loops empty.
	const glm::ivec2 first = glm::max(glm::ivec2((mark.min - edge - corner) / grid.pixelMm), 0),
					 last = glm::min(glm::ivec2((mark.max + edge - corner) / grid.pixelMm),
									 glm::ivec2(grid.width, grid.height) - 1);
	for (int row = first.y; row <= last.y; ++row)
		for (int column = first.x; column <= last.x; ++column) {
			const size_t i = size_t(row * grid.width + column);
			// Strength is 0.5 right on the mark's edge, 1 at `edge` within it and 0 at `edge`
			// outside. Pixels in the corners of the box are passed on too, with 0.
			call(i, glm::smoothstep(-edge, edge, -mark.distance(PlaceOf(i))));
		}
}

void Canvas::Prime(Colour ground) {
	std::ranges::fill(picture.pixels, ground);
	picture.Shade(clouds * 0.05f + flakes * 0.016f + grain * 0.012f);
}

void Canvas::Fill(const Mark& mark, Colour colour, float cover, float soft) {
	ForEachPixel(mark, soft,
				 [&](size_t i, float inside) { picture.pixels[i] = Lerp(picture.pixels[i], colour, inside * cover); });
}

void Canvas::Shade(const Mark& mark, float factor, float soft) {
	ForEachPixel(mark, soft, [&](size_t i, float inside) {
		picture.pixels[i] = picture.pixels[i] * glm::mix(1.f, factor, inside);
	});
}

void Canvas::Shade(const std::function<float(Vec2)>& factor) {
	for (size_t i = 0; i < picture.pixels.size(); ++i) picture.pixels[i] = picture.pixels[i] * factor(PlaceOf(i));
}

void Canvas::Spray(const Mark& mark, Colour colour, float cover, float soft) {
	ForEachPixel(mark, soft, [&](size_t i, float inside) {
		const float uneven = 1 + (1 - inside) * (0.45f * grain.values[i] + 0.45f * clouds.values[i]);
		picture.pixels[i] = Lerp(picture.pixels[i], colour, inside * uneven * cover);
	});
}

void Canvas::SprayRound(const Mark& masked, Vec2 aimedOff, Colour colour, float cover, float reach) {
	const Picture clean = picture;
	// Raised because the faded rim is what stays visible round the mask: a cover of 0.5 becomes
	// 0.8, which leaves 0.4 on the edge of the moved mark, before the noise.
	Spray(masked.Moved(aimedOff), colour, std::min(1.f, 1.6f * cover), reach);
	ForEachPixel(masked, 0,
				 [&](size_t i, float inside) { picture.pixels[i] = Lerp(picture.pixels[i], clean.pixels[i], inside); });
}

void Canvas::Scuff(const Mark& mark, Colour colour, float share, float soft) {
	ForEachPixel(mark, soft, [&](size_t i, float inside) {
		// At full strength a share of 0.5 adds 1.2, which cancels the constant and leaves the bare
		// noise; 0.75 lifts it by 0.6.
		const float depth = flakes.values[i] + 0.5f * clouds.values[i] + 2.4f * inside * share - 1.2f;
		picture.pixels[i] = Lerp(picture.pixels[i], colour, std::min(depth * 3, std::min(inside * 4, 0.85f)));
	});
}

void Canvas::Runs(Vec2 middle, Vec2 size, int count, float width, Colour colour, float cover) {
	for (int i = 0; i < count; ++i) {
		const Vec2 from = middle + Vec2(size.x * random.Range(-0.5f, 0.5f), 0);
		const float length = size.y * random.Range(0.2f, 1.f);
		Fill(Streak(from, from - Vec2(0, length), width * random.Range(0.5f, 1.f)), colour, cover, width * (1 - cover));
	}
}

void Canvas::Bleed(Vec2 from, Vec2 size, Colour colour, float cover) {
	ForEachPixel(Streak(from, from - Vec2(0, size.y), size.x), 0, [&](size_t i, float inside) {
		const Vec2 off = glm::abs(PlaceOf(i) - from) / size;
		// `left` falls from 1 at the top to 0 at the tip, and `core` narrows with it. On the axis
		// halfway down they are 0.5 and 0.8, so 0.4 of the cover remains before the grain.
		const float left = Engine::Clamp01(1 - off.y), core = Engine::Clamp01(1.6f * (left - 1.6f * off.x));
		picture.pixels[i] =
			Lerp(picture.pixels[i], colour, inside * core * left * cover * (1 + 0.4f * grain.values[i]));
	});
}

void Canvas::Write(const Skin& letters, Vec2 middle, Colour colour, float degrees) {
	constexpr int Fine = 4; // samples along a pixel's side
	const Grid grid = picture.grid;
	const Skin placed = Placed(letters, Point3(middle - corner, 0), {0, 0, degrees});
	// Samples are gathered per pixel and blended once at the end, so triangles that overlap don't
	// ink a pixel twice.
	std::map<size_t, std::bitset<Fine * Fine>> inked;
	for (size_t i = 0; i < placed.corners.size(); i += 3) {
		const auto at = [&](size_t k) { return Vec2(placed.points[placed.corners[i + k]]) * (Fine / grid.pixelMm); };
		const Vec2 a = at(0), b = at(1), c = at(2);
		const glm::ivec2 first = glm::max(glm::ivec2(glm::min(a, glm::min(b, c))), 0),
						 end = glm::min(glm::ivec2(glm::max(a, glm::max(b, c))) + 1,
										glm::ivec2(grid.width, grid.height) * Fine);
		for (int y = first.y; y < end.y; ++y)
			for (int x = first.x; x < end.x; ++x) {
				const auto right = [&](Vec2 from, Vec2 to) {
					return glm::dot(Vec2(x, y) + 0.5f - from, RightOf(to - from)) > 0;
				};
				// A sample on the same side of all three edges is inside, whichever way round the
				// triangle runs. Sample (6, 9) falls in column 1, row 2, and sets bit 6.
				if (right(a, b) == right(b, c) && right(b, c) == right(c, a))
					inked[size_t(y / Fine * grid.width + x / Fine)].set(size_t(y % Fine * Fine + x % Fine));
			}
	}
	for (const auto& [i, samples] : inked)
		picture.pixels[i] = Lerp(picture.pixels[i], colour, float(samples.count()) / (Fine * Fine));
}

void Canvas::Crease(const Mark& mark) {
	constexpr float AreaEach = 14'000; // mm²
	const Vec2 size = mark.max - mark.min;
	// Gives one fold for each 14,000 mm² begun, so a small sheet still gets one and 200 by 280 mm
	// gets 4.
	for (float area = 0; area < size.x * size.y; area += AreaEach) {
		const Vec2 at = mark.min + size * Vec2{random.NextFloat(), random.NextFloat()};
		const Vec2 across = Polar(1, random.Range(0.f, 180.f));
		const float length = random.Range(70.f, 260.f), depth = random.Range(0.02f, 0.06f);
		const Mark near{at - length, at + length, mark.distance};
		ForEachPixel(near, 0, [&](size_t i, float inside) {
			const Vec2 off = PlaceOf(i) - at;
			const float side = glm::dot(off, across), fade = std::max(0.f, 1 - glm::length(off) / length);
			// Changes sign across the fold, so one side lightens and the other darkens. It peaks
			// at 0.77, 12 mm away, which keeps the deepest fold below 5%.
			const float slope = std::clamp(side / 12, -1.f, 1.f) * std::exp(-std::abs(side) / 45);
			picture.pixels[i] = picture.pixels[i] * (1 + inside * depth * fade * slope);
		});
	}
}

void Canvas::Paper(Vec2 middle, Vec2 size, float degrees, Colour colour) {
	const Mark sheet = Patch(middle, size, degrees);
	Shade(Patch(middle - Vec2(0, 4), size + 6.f, degrees), 0.55f, 9);
	Fill(sheet, colour);
	Crease(sheet);
	// Lies 4 mm beyond the upper edge, so a strip 60 mm long holds about 26 mm of the paper.
	const Vec2 along = Polar(1, degrees), top = middle - RightOf(along) * (size.y / 2 + 4);
	for (const float way : {-1.f, 1.f}) Tape(top + along * (way * size.x * 0.3f), degrees + random.Range(-9.f, 9.f));
}

void Canvas::Tape(Vec2 middle, float degrees) {
	constexpr Vec2 Size{28, 60};
	constexpr Colour Crepe{0.20f, 0.33f, 0.48f}; // shows against both wall and paper
	Fill(Patch(middle, Size, degrees), Crepe, 0.92f);
}

} // namespace Torvella::Models::Stations
