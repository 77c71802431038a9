/*
 * Shapes are functions that give the distance in mm from their edge, negative inside, and `Fill`
 * and `CutOut` turn that into how much of a pixel is covered. `Write`, `Paste` and `Lay` change
 * the pixels themselves, while `Broken` measures a net of random pieces into fields. `Broken` and
 * `Lay` go on at the opposite side of the picture, so what they make can be repeated without a
 * seam; `Write` cuts off at the border, and `Paste` needs room for the whole cell.
 */
#include "drawing.h"

#include <mutex>

#include "engine/text/typeface.h"

namespace Torvella::Models::Coast {

using Engine::Clamp01;

// Shapes

Shape Disc(Vec2 middle, float radius) {
	return [=](Vec2 p) { return glm::distance(p, middle) - radius; };
}
Shape Ring(Vec2 middle, float radius, float width) {
	return [=](Vec2 p) { return std::abs(glm::distance(p, middle) - radius) - width / 2; };
}
Shape Panel(Vec2 middle, Vec2 size, float cornerRadius) {
	return [=](Vec2 p) {
		// Measured from a panel smaller by the radius all round: for 10 by 10 with radius 2 the
		// outermost corner gives 2.83 - 2 = 0.83, outside. The radius must not exceed half the
		// shorter side.
		const Vec2 out = glm::abs(p - middle) - size / 2.f + cornerRadius;
		return glm::length(glm::max(out, 0.f)) + std::min(std::max(out.x, out.y), 0.f) - cornerRadius;
	};
}

static float ToLine(Vec2 p, Vec2 a, Vec2 b) {
	const Vec2 way = b - a;
	return glm::distance(p, a + way * Clamp01(glm::dot(p - a, way) / std::max(glm::dot(way, way), 1e-6f)));
}

Shape Polygon(std::vector<Vec2> corners, float rounded) {
	return [corners = std::move(corners), rounded](Vec2 p) {
		float nearest = INFINITY;
		bool inside = false;
		for (size_t i = 0, before = corners.size() - 1; i < corners.size(); before = i++) {
			const Vec2 a = corners[before], b = corners[i];
			nearest = std::min(nearest, ToLine(p, a, b));
			if ((a.y > p.y) != (b.y > p.y) && p.x < a.x + (b.x - a.x) * (p.y - a.y) / (b.y - a.y)) inside = !inside;
		}
		// Rounding grows the polygon, so draw it smaller by that much.
		return (inside ? -nearest : nearest) - rounded;
	};
}

Shape Stroke(std::vector<Vec2> path, float width) {
	return [path = std::move(path), width](Vec2 p) {
		float nearest = INFINITY;
		for (size_t i = 1; i < path.size(); ++i) nearest = std::min(nearest, ToLine(p, path[i - 1], path[i]));
		return nearest - width / 2;
	};
}

Field ByPlace(Grid grid, const std::function<float(Vec2)>& value) {
	Field field(grid);
	for (size_t i = 0; i < field.values.size(); ++i)
		field.values[i] = value((Vec2(i % size_t(grid.width), i / size_t(grid.width)) + 0.5f) * grid.pixelMm);
	return field;
}

static Field Covered(Grid grid, const Shape& shape) {
	// The edge fades over one pixel: half covered where it runs through the middle, none half a
	// pixel outside.
	return ByPlace(grid, [&](Vec2 p) { return Clamp01(0.5f - shape(p) / grid.pixelMm); });
}
void Fill(Picture& picture, const Shape& shape, Colour colour) { picture.Cover(colour, Covered(picture.grid, shape)); }
void CutOut(Picture& picture, const Shape& shape) { picture.CutOut(Covered(picture.grid, shape)); }

void Write(Picture& picture, std::string_view text, Vec2 middle, float height, Colour colour, float widest) {
	namespace Typeface = Engine::Typeface;
	static std::mutex drawing; // several textures are made at once, but the fonts serve one thread
	const std::lock_guard lock(drawing);
	constexpr float Capitals = 0.727f; // of an em
	struct Letter {
		Typeface::Glyph glyph;
		float at; // em
	};
	std::vector<Letter> letters;
	float pen = 0;
	for (const char letter : text) {
		// One byte is one letter. The cast keeps bytes above 127 from turning negative.
		const Typeface::Glyph glyph = Typeface::Find(uint8_t(letter), true, false);
		if (!letters.empty()) pen += Typeface::Kerning(letters.back().glyph, glyph);
		letters.push_back({glyph, pen});
		pen += glyph.advance;
	}
	// Drawn four times as fine; a pixel takes the mean of what falls on it.
	constexpr int Fine = 4;
	// Text 40 mm wide with `widest` 30 is narrowed to 0.75 but keeps its height.
	const float em = height / Capitals, squeeze = std::min(1.f, widest / (pen * em)), pixel = picture.grid.pixelMm;
	for (const Letter& letter : letters) {
		const Typeface::Picture glyph = Typeface::Draw(letter.glyph, em / pixel * Fine, 0, false);
		// Heights run upwards: the baseline lies half a capital below the middle.
		const Vec2 corner = (middle + Vec2((letter.at - pen / 2) * em * squeeze, -height / 2)) / pixel;
		const float left = corner.x + float(glyph.left) * squeeze / Fine, top = corner.y + float(glyph.top) / Fine;
		for (int y = int(top); float(y) > top - float(glyph.height) / Fine - 1; --y)
			for (int x = int(left); float(x) < left + float(glyph.width) * squeeze / Fine; ++x) {
				float ink = 0;
				for (int sample = 0; sample < Fine * Fine; ++sample) {
					const Vec2 at = Vec2(x, y) + (Vec2(sample % Fine, sample / Fine) + 0.5f) / float(Fine);
					const int column = int(std::floor((at.x - left) * Fine / squeeze)),
							  row = int(std::floor((top - at.y) * Fine));
					if (column >= 0 && row >= 0 && column < glyph.width && row < glyph.height)
						ink += float(glyph.coverage[size_t(row * glyph.width + column)]) / (255 * Fine * Fine);
				}
				if (x < 0 || y < 0 || x >= picture.grid.width || y >= picture.grid.height) continue;
				Colour& under = picture.pixels[size_t(y * picture.grid.width + x)];
				under = Lerp(under, colour, ink);
			}
	}
}

void Paste(Picture& onto, const Picture& cell, int x, int y) {
	for (int row = 0; row < cell.grid.height; ++row)
		std::copy_n(&cell.pixels[size_t(row * cell.grid.width)], cell.grid.width,
					&onto.pixels[size_t((y + row) * onto.grid.width + x)]);
}

// Stones

Pieces Broken(Grid grid, Vec2 sizeMm, uint32_t seed, float irregular) {
	// At least three each way: the search below looks at 3 by 3 cells and goes on round the
	// border, so with fewer it would meet the same piece twice.
	const glm::ivec2 count = glm::max(glm::ivec2(glm::round(grid.SizeMm() / sizeMm)), 3);
	const Vec2 cell = grid.SizeMm() / Vec2(count);
	const float narrow = std::min(cell.x, cell.y); // long pieces have long borders
	struct Piece {
		Vec2 middle, lean; // the middle in cells
		float chance;
	};
	Random random(seed);
	std::vector<Piece> pieces(size_t(count.x * count.y));
	for (Piece& piece : pieces) {
		// The order of the draws belongs to the pattern: another order gives other pieces for the
		// same seed.
		const float x = random.Range(-0.5f, 0.5f), y = random.Range(-0.5f, 0.5f), way = random.Range(0.f, 6.28f);
		piece = {Vec2(0.5f) + Vec2(x, y) * irregular, Vec2(std::cos(way), std::sin(way)) * random.NextFloat(),
				 random.NextFloat()};
	}

	Pieces result{Field(grid), Field(grid), Field(grid)};
	for (size_t i = 0; i < result.edge.values.size(); ++i) {
		const Vec2 at = (Vec2(i % size_t(grid.width), i / size_t(grid.width)) + 0.5f) * grid.pixelMm / cell;
		const glm::ivec2 home(at);
		struct {
			const Piece* piece = nullptr;
			Vec2 way{0};
			float squared = INFINITY;
		} near[2];
		for (int y = -1; y <= 1; ++y)
			for (int x = -1; x <= 1; ++x) {
				// `count` is added first because the remainder of a negative number is not
				// positive: -1 of 5 becomes 4.
				const glm::ivec2 other = home + glm::ivec2(x, y), wrapped = (other + count) % count;
				const Piece& piece = pieces[size_t(wrapped.y * count.x + wrapped.x)];
				const Vec2 way = (Vec2(other) + piece.middle - at) * narrow;
				const float squared = glm::dot(way, way);
				if (squared < near[0].squared)
					near[1] = near[0], near[0] = {&piece, way, squared};
				else if (squared < near[1].squared)
					near[1] = {&piece, way, squared};
			}
		// Distance to the line midway between the two nearest middles: with these 10 mm apart and
		// the point 3 mm from the first on the way to the second, (49 - 9) / 20 = 2.
		result.edge.values[i] =
			(near[1].squared - near[0].squared) / (2 * std::max(glm::distance(near[0].way, near[1].way), 1e-3f));
		result.chance.values[i] = near[0].piece->chance;
		// `cell / narrow` undoes the scaling, so a long piece leans over its real length.
		result.lean.values[i] = -glm::dot(near[0].way * (cell / narrow), near[0].piece->lean);
	}
	return result;
}

// Leaves

void Lay(Picture& picture, const Leaf& leaf) {
	const Grid grid = picture.grid;
	const Vec2 along = leaf.tip - leaf.from, way = glm::normalize(along), across(way.y, -way.x);
	const float length = glm::length(along), half = leaf.width / 2, soft = 0.7f * grid.pixelMm;
	const Vec2 reach(half + soft);
	const glm::ivec2 first = glm::floor((glm::min(leaf.from, leaf.tip) - reach) / grid.pixelMm),
					 last = glm::ceil((glm::max(leaf.from, leaf.tip) + reach) / grid.pixelMm);
	// Puts the sine's peak at `widest`, which must lie between 0 and 1: for 0.25 the power is 0.5,
	// and the root of 0.25 is the half at which the sine is 1.
	const float bulge = std::log(0.5f) / std::log(leaf.widest);
	for (int y = first.y; y <= last.y; ++y)
		for (int x = first.x; x <= last.x; ++x) {
			const Vec2 off = (Vec2(x, y) + 0.5f) * grid.pixelMm - leaf.from;
			const float u = glm::dot(off, way) / length, v = glm::dot(off, across);
			if (u <= 0 || u >= 1) continue;
			const float profile = std::sin(Engine::Pi * std::pow(u, bulge)), edge = half * std::pow(profile, 0.8f);
			// A leaf narrower than the soft edge fades instead of staying a full line: 0.35 of a
			// pixel wide covers at most half.
			const float cover = Clamp01((edge - std::abs(v)) / soft + 0.5f) * std::min(1.f, 2 * half / soft);
			if (cover <= 0) continue;
			const float rib = Clamp01(1 - std::abs(v) / (0.12f * half + soft)),
						light = 1 + (v > 0 ? leaf.fold : -leaf.fold) + 0.2f * rib - 0.15f * (1 - u);
			const size_t i = size_t((y + grid.height) % grid.height * grid.width + (x + grid.width) % grid.width);
			Colour& pixel = picture.pixels[i];
			const float opacity = pixel.a + (1 - pixel.a) * cover;
			// An empty pixel takes the leaf's colour whole, since a colour under no opacity would
			// otherwise tint the rim.
			pixel = Lerp(pixel, leaf.colour * light, pixel.a > 0 ? cover : 1).WithAlpha(opacity);
		}
}

} // namespace Torvella::Models::Coast
