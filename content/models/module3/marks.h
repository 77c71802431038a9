#pragma once

#include <map>
#include <string_view>

#include "outline.h"

/// Figures and capitals as they are stamped, cast or printed on parts: straight strokes of one width.
namespace Torvella::Models {

/// One line, its middle on the origin. It reads along the first axis, the second pointing up; on a face that looks
/// towards +z it must be mirrored.
inline Outline Lettering(std::string_view text, float height) {
	using Stroke = std::vector<Vec2>;
	// On a grid of 4 × 6.
	static const std::map<char, std::vector<Stroke>> Signs{
		{'0', {{{1, 0}, {3, 0}, {4, 1}, {4, 5}, {3, 6}, {1, 6}, {0, 5}, {0, 1}, {1, 0}}}},
		{'1', {{{0.8f, 4.6f}, {2.2f, 6}, {2.2f, 0}}}},
		{'2', {{{0, 5}, {1, 6}, {3, 6}, {4, 5}, {4, 3.8f}, {0, 0}, {4, 0}}}},
		{'3', {{{0, 6}, {4, 6}, {2, 3.6f}, {4, 2.6f}, {4, 1}, {3, 0}, {1, 0}, {0, 1}}}},
		{'4', {{{4, 1.8f}, {0, 1.8f}, {3, 6}, {3, 0}}}},
		{'5', {{{4, 6}, {0, 6}, {0, 3.5f}, {3, 3.5f}, {4, 2.5f}, {4, 1}, {3, 0}, {0, 0}}}},
		{'6', {{{3.5f, 6}, {1.5f, 6}, {0, 4}, {0, 1}, {1, 0}, {3, 0}, {4, 1}, {4, 2.5f}, {3, 3.5f}, {0, 3.5f}}}},
		{'7', {{{0, 6}, {4, 6}, {1.4f, 0}}}},
		{'8',
		 {{{1, 3.2f}, {3, 3.2f}, {4, 2.2f}, {4, 1}, {3, 0}, {1, 0}, {0, 1}, {0, 2.2f}, {1, 3.2f}},
		  {{1, 3.2f}, {0.3f, 4}, {0.3f, 5.2f}, {1.1f, 6}, {2.9f, 6}, {3.7f, 5.2f}, {3.7f, 4}, {3, 3.2f}}}},
		{'9', {{{0.5f, 0}, {2.5f, 0}, {4, 2}, {4, 5}, {3, 6}, {1, 6}, {0, 5}, {0, 3.5f}, {1, 2.5f}, {4, 2.5f}}}},
		{'.', {{{1.6f, 0}, {2.4f, 0}}}},
		{'A', {{{0, 0}, {2, 6}, {4, 0}}, {{0.7f, 2}, {3.3f, 2}}}},
		{'E', {{{4, 0}, {0, 0}, {0, 6}, {4, 6}}, {{0, 3.1f}, {3, 3.1f}}}},
		{'L', {{{0, 6}, {0, 0}, {4, 0}}}},
		{'O', {{{1, 0}, {3, 0}, {4, 1}, {4, 5}, {3, 6}, {1, 6}, {0, 5}, {0, 1}, {1, 0}}}},
		{'R', {{{0, 0}, {0, 6}, {3, 6}, {4, 5}, {4, 3.9f}, {3, 3}, {0, 3}}, {{2, 3}, {4, 0}}}},
		{'T', {{{0, 6}, {4, 6}}, {{2, 6}, {2, 0}}}},
		{'V', {{{0, 6}, {2, 0}, {4, 6}}}},
	};
	constexpr float Step = 5.6f, Half = 0.42f; // from sign to sign; of a stroke's width
	const float scale = height / 6, left = -(Step * float(text.size()) - (Step - 4)) / 2;
	Outline line;
	for (size_t i = 0; i < text.size(); ++i) {
		const auto sign = Signs.find(text[i]);
		if (sign == Signs.end()) continue; // a space
		for (const Stroke& stroke : sign->second)
			for (size_t k = 1; k < stroke.size(); ++k) {
				const Vec2 along = glm::normalize(stroke[k] - stroke[k - 1]) * Half, side{-along.y, along.x};
				const Vec2 a = stroke[k - 1] - along, b = stroke[k] + along;
				Outline piece({a - side, b - side, b + side, a + side});
				for (Vec2& point : piece.rings.at(0)) point = (point + Vec2{left + Step * float(i), -3}) * scale;
				line = line + piece;
			}
	}
	return line.Coarse(0.02f * height);
}

} // namespace Torvella::Models
