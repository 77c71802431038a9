#include "canvas.h"

namespace Torvella::Models::Stations {

// Marks

Mark Mark::Moved(Vec2 by) const {
	return {min + by, max + by, [by, from = distance](Vec2 p) { return from(p - by); }};
}

Mark Patch(Vec2 middle, Vec2 size, float degrees) {
	const Vec2 along = Polar(1, degrees), across = RightOf(along);
	const Vec2 reach = (glm::abs(along) * size.x + glm::abs(across) * size.y) / 2.f;
	return {middle - reach, middle + reach, [=](Vec2 p) {
				const Vec2 out = glm::abs(Vec2(glm::dot(p - middle, along), glm::dot(p - middle, across))) - size / 2.f;
				return glm::length(glm::max(out, 0.f)) + std::min(std::max(out.x, out.y), 0.f);
			}};
}

Mark Streak(Vec2 from, Vec2 to, float width) {
	const Vec2 way = to - from;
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
	const glm::ivec2 first = glm::max(glm::ivec2((mark.min - edge - corner) / grid.pixelMm), 0),
					 last = glm::min(glm::ivec2((mark.max + edge - corner) / grid.pixelMm),
									 glm::ivec2(grid.width, grid.height) - 1);
	for (int row = first.y; row <= last.y; ++row)
		for (int column = first.x; column <= last.x; ++column) {
			const size_t i = size_t(row * grid.width + column);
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
	Spray(masked.Moved(aimedOff), colour, std::min(1.f, 1.6f * cover), reach);
	ForEachPixel(masked, 0,
				 [&](size_t i, float inside) { picture.pixels[i] = Lerp(picture.pixels[i], clean.pixels[i], inside); });
}

void Canvas::Scuff(const Mark& mark, Colour colour, float share, float soft) {
	ForEachPixel(mark, soft, [&](size_t i, float inside) {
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

void Canvas::Write(std::string_view text, Vec2 middle, float height, Colour colour) {
	const Skin letters = Lettering(text, 6); // a quad for each stroke
	const auto place = [&](size_t a, size_t b) {
		return middle + (Vec2(letters.points[a] + letters.points[b]) / 2.f - Vec2(0, 3)) * (height / 6);
	};
	for (size_t i = 0; i < letters.points.size(); i += 4) {
		const Vec2 from = place(i, i + 3), to = place(i + 1, i + 2), nib = glm::normalize(to - from) * height * 0.06f;
		Fill(Streak(from + nib, to - nib, height * 0.18f), colour);
	}
}

void Canvas::Crease(const Mark& mark) {
	constexpr float AreaEach = 14'000; // mm²
	const Vec2 size = mark.max - mark.min;
	for (float area = 0; area < size.x * size.y; area += AreaEach) {
		const Vec2 at = mark.min + size * Vec2{random.NextFloat(), random.NextFloat()};
		const Vec2 across = Polar(1, random.Range(0.f, 180.f));
		const float length = random.Range(70.f, 260.f), depth = random.Range(0.02f, 0.06f);
		const Mark near{at - length, at + length, mark.distance};
		ForEachPixel(near, 0, [&](size_t i, float inside) {
			const Vec2 off = PlaceOf(i) - at;
			const float side = glm::dot(off, across), fade = std::max(0.f, 1 - glm::length(off) / length);
			const float slope = std::clamp(side / 12, -1.f, 1.f) * std::exp(-std::abs(side) / 45);
			picture.pixels[i] = picture.pixels[i] * (1 + inside * depth * fade * slope);
		});
	}
}

void Canvas::Paper(Vec2 middle, Vec2 size, float degrees, Colour colour) {
	const Mark sheet = Patch(middle, size, degrees);
	Shade(sheet.Moved({0, -7}), 0.6f, 9);
	Fill(sheet, colour);
	Crease(sheet);
	const Vec2 along = Polar(1, degrees), top = middle - RightOf(along) * (size.y / 2 - 8);
	for (const float way : {-1.f, 1.f})
		Tape(top + along * (way * (size.x / 2 - 12)), std::min(110.f, size.x / 3), way * -random.Range(25.f, 50.f));
}

void Canvas::Tape(Vec2 middle, float length, float degrees) {
	constexpr float Width = 30;
	const Mark strip = Patch(middle, {length, Width}, degrees);
	Shade(strip.Moved({0, -3}), 0.8f, 5);
	Fill(strip, {0.70f, 0.64f, 0.46f}, 0.9f);
}

} // namespace Torvella::Models::Stations
