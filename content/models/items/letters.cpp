/*
 * Turns words into pen strokes, laid out from left to right by the width of each letter. Script
 * runs the small letters together into one stroke and slants the whole word, while Capitals gives
 * each block letter strokes of its own. Smooth and Drawn then fill a stroke with closely spaced
 * points, the first along a curve, the second along straight pieces.
 */
#include "letters.h"

namespace Torvella::Models {

// Course works in space, so the points go in at z = 0 and lose their z again afterwards.
Stroke Smooth(const Stroke& stroke, double step) {
	std::vector<Point3> points;
	for (const Point2 p : stroke) points.emplace_back(p, 0);
	Stroke smooth;
	for (const Point3 p : Course(points, step)) smooth.push_back(p);
	return smooth;
}

Stroke Drawn(const Stroke& stroke, double step) {
	Stroke drawn;
	for (size_t i = 0; i + 1 < stroke.size(); ++i) {
		const int count = std::max(1, int(glm::distance(stroke[i], stroke[i + 1]) / step + 0.5));
		for (int k = 0; k < count; ++k) drawn.push_back(stroke[i] + (stroke[i + 1] - stroke[i]) * (double(k) / count));
	}
	drawn.push_back(stroke.back());
	return drawn;
}

/// Small letters enter and leave near the base line, so that one stroke runs through the word.
struct Letter {
	char sign;
	// How far the next letter is moved on, gap included: 'l' ends at 0.82, but its neighbour is
	// set 0.95 further along.
	double width;
	Stroke stroke;
};
// clang-format off
static const Letter Small[] = {
	{'l', 0.95, {{0.10, 0.30}, {0.42, 0.95}, {0.66, 1.80}, {0.60, 2.35}, {0.38, 2.30}, {0.28, 1.60}, {0.28, 0.70}, {0.40, 0.12}, {0.62, 0.00}, {0.82, 0.10}}},
	{'o', 1.20, {{0.12, 0.30}, {0.45, 0.80}, {0.62, 0.98}, {0.34, 0.90}, {0.16, 0.52}, {0.26, 0.10}, {0.56, 0.02}, {0.86, 0.30}, {0.88, 0.72}, {0.66, 0.98}, {0.80, 0.78}, {1.08, 0.80}}},
	{'d', 1.42, {{0.12, 0.35}, {0.50, 0.85}, {0.80, 0.90}, {0.42, 0.96}, {0.14, 0.56}, {0.22, 0.08}, {0.52, 0.04}, {0.82, 0.45}, {0.98, 1.20}, {1.06, 2.25}, {0.98, 1.20}, {0.92, 0.40}, {1.02, 0.04}, {1.28, 0.12}}},
	{'a', 1.35, {{0.12, 0.35}, {0.50, 0.85}, {0.82, 0.92}, {0.42, 0.96}, {0.14, 0.56}, {0.22, 0.08}, {0.52, 0.04}, {0.80, 0.45}, {0.90, 0.95}, {0.88, 0.40}, {0.98, 0.04}, {1.25, 0.14}}},
};
// A point with x = -9 is not drawn but parts two strokes: 'A' is a roof of three points, then a
// bar of two.
static const Letter Blocks[] = {
	{'A', 0.86, {{0, 0}, {0.36, 1}, {0.72, 0}, {-9, 0}, {0.13, 0.34}, {0.59, 0.34}}},
	{'D', 0.86, {{0, 0}, {0, 1}, {0.34, 1}, {0.58, 0.86}, {0.68, 0.5}, {0.58, 0.14}, {0.34, 0}, {0, 0}}},
	{'L', 0.70, {{0, 1}, {0, 0}, {0.54, 0}}},
	{'O', 0.98, {{0.4, 1}, {0.12, 0.86}, {0, 0.5}, {0.12, 0.14}, {0.4, 0}, {0.68, 0.14}, {0.8, 0.5}, {0.68, 0.86}, {0.4, 1}}},
	{'R', 0.84, {{0, 0}, {0, 1}, {0.4, 1}, {0.62, 0.88}, {0.62, 0.6}, {0.4, 0.48}, {0, 0.48}, {-9, 0}, {0.34, 0.48}, {0.66, 0}}},
	{'U', 0.88, {{0, 1}, {0, 0.3}, {0.12, 0.06}, {0.35, 0}, {0.58, 0.06}, {0.7, 0.3}, {0.7, 1}}},
	{'3', 0.80, {{0, 0.86}, {0.16, 0.99}, {0.42, 0.99}, {0.58, 0.84}, {0.56, 0.62}, {0.26, 0.53}, {0.58, 0.44}, {0.64, 0.2}, {0.46, 0.02}, {0.16, 0}, {0, 0.14}}},
	{'0', 0.80, {{0.32, 1}, {0.08, 0.82}, {0.04, 0.5}, {0.08, 0.18}, {0.32, 0}, {0.56, 0.18}, {0.6, 0.5}, {0.56, 0.82}, {0.32, 1}}},
	{'1', 0.56, {{0.06, 0.78}, {0.3, 1}, {0.3, 0}}},
	{'2', 0.80, {{0.04, 0.8}, {0.18, 0.98}, {0.44, 0.98}, {0.58, 0.8}, {0.5, 0.52}, {0.04, 0}, {0.62, 0}}},
	{'4', 0.80, {{0.46, 0}, {0.46, 1}, {0.02, 0.3}, {0.64, 0.3}}},
	{'6', 0.80, {{0.5, 1}, {0.2, 0.74}, {0.04, 0.36}, {0.12, 0.06}, {0.34, 0}, {0.56, 0.1}, {0.6, 0.34}, {0.46, 0.54}, {0.24, 0.54}, {0.06, 0.38}}},
	{'8', 0.80, {{0.32, 0.54}, {0.1, 0.68}, {0.12, 0.92}, {0.32, 1}, {0.52, 0.92}, {0.54, 0.68}, {0.32, 0.54}, {0.06, 0.38}, {0.08, 0.08}, {0.32, 0}, {0.56, 0.08}, {0.58, 0.38}, {0.32, 0.54}}},
	{'7', 0.76, {{0.02, 1}, {0.6, 1}, {0.2, 0}}},
	{'9', 0.80, {{0.14, 0}, {0.44, 0.26}, {0.6, 0.64}, {0.52, 0.94}, {0.3, 1}, {0.08, 0.9}, {0.04, 0.66}, {0.18, 0.46}, {0.4, 0.46}, {0.58, 0.62}}},
	{'B', 0.84, {{0, 0.54}, {0.38, 0.54}, {0.56, 0.66}, {0.56, 0.88}, {0.38, 1}, {0, 1}, {0, 0}, {0.42, 0}, {0.62, 0.14}, {0.62, 0.4}, {0.38, 0.54}}},
	{'C', 0.88, {{0.68, 0.84}, {0.4, 1}, {0.12, 0.86}, {0, 0.5}, {0.12, 0.14}, {0.4, 0}, {0.68, 0.16}}},
	{'N', 0.90, {{0, 0}, {0, 1}, {0.68, 0}, {0.68, 1}}},
	{'.', 0.34, {{0.04, 0}, {0.1, 0}}},
	{'-', 0.62, {{0.04, 0.46}, {0.42, 0.46}}},
	{' ', 0.50, {}},
};
// clang-format on

std::vector<Stroke> Script(std::string_view word) {
	// The capital stands for itself: up to its tip and down, with a bar that swings on into the word.
	std::vector<Stroke> strokes{{{-0.35, 0.45},
								 {-0.30, 0.05},
								 {0.10, 0.05},
								 {0.70, 0.90},
								 {1.25, 1.95},
								 {1.62, 2.50},
								 {1.62, 1.60},
								 {1.58, 0.60},
								 {1.72, 0.06},
								 {2.02, 0.14}},
								{{0.35, 1.02}, {0.80, 0.88}, {1.35, 0.96}, {1.95, 1.16}}};
	Stroke line;
	double x = 1.75;
	// The first sign is skipped unread, as the capital above is fixed; an empty word makes
	// `substr` throw. Signs that `Small` lacks add neither points nor width. "Allodola" brings x
	// from 1.75 to 9.77.
	for (const char sign : word.substr(1))
		for (const Letter& letter : Small)
			if (letter.sign == sign) {
				for (const Point2 p : letter.stroke) line.push_back(p + Point2{x, 0});
				x += letter.width;
			}
	strokes.push_back(line);
	// The flourish starts where a final 'a' ends, 0.1 before x at a height of 0.14, and swings
	// back under the word. Its last two points are fixed, so it runs steadily to the left only
	// while x - 3 is beyond 3.0.
	strokes.push_back({{x - 0.1, 0.14},
					   {x + 0.35, 0.30},
					   {x + 0.45, 0.05},
					   {x - 0.4, -0.42},
					   {x - 3, -0.62},
					   {3.0, -0.50},
					   {1.2, -0.30}});
	// The slant comes last, so that joined ends stay joined. The base line keeps its place, while
	// a tip at 2.5 moves 0.75 to the right.
	for (Stroke& stroke : strokes)
		for (Point2& p : stroke) p.x += 0.30 * p.y;
	return strokes;
}

std::vector<Stroke> Capitals(std::string_view word) {
	std::vector<Stroke> strokes;
	double x = 0;
	for (const char sign : word)
		for (const Letter& letter : Blocks)
			if (letter.sign == sign) {
				strokes.emplace_back();
				for (const Point2 p : letter.stroke)
					if (p.x < -1)
						strokes.emplace_back(); // the pen is lifted
					else
						strokes.back().push_back(p + Point2{x, 0});
				x += letter.width;
			}
	// A space leaves an empty stroke but has moved x on by 0.50. Such strokes must go, since Drawn
	// reads the last point of what it is given.
	std::erase_if(strokes, [](const Stroke& stroke) { return stroke.empty(); });
	return strokes;
}

} // namespace Torvella::Models
