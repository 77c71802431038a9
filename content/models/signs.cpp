/*
 * Turns text into brush strokes and these into a flat outline or raised ridges. The stroke table
 * is parsed once, on the first lookup, and kept. Strokes lays a text out as centred polylines
 * scaled to the wanted height; from there Stamped widens their pieces into rectangles and adds
 * them up, while Embossed has Ridges build a small roof over each line. Characters without a row,
 * lower-case letters among them, leave a space.
 */
#include "signs.h"

#include <map>

namespace Torvella::Models {

/// A digit for x and one for y; a blank lifts the brush.
struct Row {
	char sign;
	const char* strokes;
};
// clang-format off
static const Row Rows[] = {
	{'A', "002640 1232"},               {'B', "0006364544330333424130 0030"}, {'C', "4536160501103041"},
	{'D', "00062644422000"},            {'E', "46060040 0333"},               {'F', "460600 0333"},
	{'G', "45361605011030414323"},   {'H', "0006 4046 0343"},              {'I', "0006"},
	{'J', "0110203136"},                {'K', "0006 460240"},                {'L', "060040"},
	{'M', "0006234640"},                {'N', "00064046"},                    {'O', "103041453616050110"},
	{'P', "00063645443303"},            {'Q', "103041453616050110 2240"},     {'R', "00063645443303 2340"},
	{'S', "453616050413334241301001"},  {'T', "0646 2026"},                   {'U', "060110304146"},
	{'V', "062046"},                    {'W', "0610243046"},                  {'X', "0046 0640"},
	{'Y', "062346 2320"},               {'Z', "06460040"},
	{'0', "102031352616050110"},        {'1', "051610"},                      {'2', "05162635340030"},
	{'3', "05162635342313 233231201001"},{'4', "20260232"},                    {'5', "360603233231201001"},
	{'6', "3526160501102031322303"}, {'7', "063610"},                      {'8', "13040516263534231302011020313223"},
	{'9', "0110203135261605041333"},   {'.', "0001"},                        {'-', "0323"},
	{'/', "0036"},                      {'\'', "0605"},
};
// clang-format on

static std::map<char, Sign> ReadSigns() {
	std::map<char, Sign> signs;
	for (const Row& row : Rows) {
		Sign& sign = signs[row.sign];
		sign.strokes.emplace_back();
		for (const char* p = row.strokes; *p; ++p) {
			if (*p == ' ') {
				sign.strokes.emplace_back();
				continue;
			}
			// Two characters make a point and the loop steps over both, so a stroke needs an even
			// number of digits: "051610" gives (0,5), (1,6), (1,0) and a width of 1.
			const Vec2 point(p[0] - '0', p[1] - '0');
			sign.strokes.back().push_back(point);
			sign.width = std::max(sign.width, point.x);
			++p;
		}
	}
	return signs;
}

const Sign* FindSign(char sign) {
	static const std::map<char, Sign> signs = ReadSigns();
	const auto found = signs.find(sign);
	return found == signs.end() ? nullptr : &found->second;
}

constexpr float GridHeight = 6, StrokeWidth = 0.84f / GridHeight; // of the height

/// The strokes of a line of text, its middle on the origin.
static std::vector<std::vector<Vec2>> Strokes(std::string_view text, float height) {
	constexpr float Gap = 1.6f, Blank = 2.5f; // between signs
	std::vector<std::vector<Vec2>> strokes;
	float x = 0;
	for (const char letter : text) {
		const Sign* sign = FindSign(letter);
		if (!sign) {
			x += Blank;
			continue;
		}
		for (const std::vector<Vec2>& stroke : sign->strokes)
			for (Vec2& point : strokes.emplace_back(stroke)) point.x += x;
		x += sign->width + Gap;
	}
	// x still counts the gap after the last sign. For "AB" it ends at 4 + 1.6 + 4 + 1.6 = 11.2, so
	// the text is 9.6 wide and moves 4.8 to the left.
	for (std::vector<Vec2>& stroke : strokes)
		for (Vec2& point : stroke) point = (point - Vec2{x - Gap, GridHeight} / 2.f) * (height / GridHeight);
	return strokes;
}

Outline Stamped(std::string_view text, float height) {
	Outline line;
	for (const std::vector<Vec2>& stroke : Strokes(text, height))
		for (size_t k = 1; k < stroke.size(); ++k) {
			// Half a brush width more at both ends makes neighbouring pieces overlap at their
			// corner. Two equal points in a row would have no direction and must not occur in a
			// stroke.
			const Vec2 along = glm::normalize(stroke[k] - stroke[k - 1]) * (StrokeWidth * height / 2);
			const Vec2 a = stroke[k - 1] - along, b = stroke[k] + along, side{-along.y, along.x};
			line = line + Outline({a - side, b - side, b + side, a + side});
		}
	return line.Coarse(0.02f * height);
}

/// A roof over the line, hipped at both ends: bright along its top, dirty at its feet.
static Solid Ridge(const std::vector<Vec2>& line, float width, float height) {
	constexpr float FootShade = 0.55f, Sunk = 0.05f; // mm
	Solid ridge;
	std::vector<Vec3> normals;
	// A line needs at least two points: the first side is taken from line[1], and `last` would
	// wrap round on an empty line.
	const uint32_t last = uint32_t(line.size() - 1);
	for (uint32_t i = 0; i <= last; ++i) {
		const Vec2 before = i > 0 ? RightOf(line[i] - line[i - 1]) : RightOf(line[1] - line[0]);
		const Vec2 after = i < last ? RightOf(line[i + 1] - line[i]) : before;
		// Mitres the corner so that the ridge keeps its width on both sides: at a right angle the
		// foot lies 1.41 half widths out. The floor of 0.6 stops sharp corners at 1.83.
		const Vec2 side = (before + after) / std::max(1 + glm::dot(before, after), 0.6f);
		const Vec2 beyond = Vec2{-side.y, side.x} * (float(i == last) - float(i == 0));
		for (const Vec2 out : {beyond - side, Vec2(0), beyond + side}) {
			const bool top = out == Vec2(0);
			// Points go in threes, foot, top, foot, which the index arithmetic below relies on.
			// The feet end just inside the body, not level with its face.
			ridge.points.emplace_back(line[i] + out * (width / 2), top ? -height : Sunk);
			normals.push_back(glm::normalize(Vec3{out, -0.6f}));
		}
	}
	const auto add = [&](uint32_t a, uint32_t b, uint32_t c) {
		Solid::Face face{{a, b, c}, {normals[a], normals[b], normals[c]}, {}};
		for (size_t k = 0; k < 3; ++k) {
			face.uv[k] = Vec2(ridge.points[face.points[k]]) / TileMm;
			face.shade[k] = face.points[k] % 3 == 1 ? 1 : FootShade;
		}
		face.mapped = face.keep = true;
		ridge.faces.push_back(face);
	};
	// Two slopes for each piece; from a second foot (i % 3 == 2) a face would reach into the next
	// three. The underside stays open.
	for (uint32_t i = 0; i < 3 * last; ++i)
		if (i % 3 != 2) add(i, i + 3, i + 4), add(i, i + 4, i + 1);
	add(0, 1, 2), add(3 * last + 2, 3 * last + 1, 3 * last);
	return ridge;
}

Solid Ridges(const std::vector<std::vector<Vec2>>& lines, float width, float height) {
	Solid all;
	for (const std::vector<Vec2>& line : lines) all = all.With(Ridge(line, width, height));
	return all;
}

Solid Embossed(std::string_view text, float height) {
	// The width is twice the height, so the sides rise at about 45°: a text 10 high gets ridges
	// 2.38 wide and 1.19 high.
	return Ridges(Strokes(text, height), 1.7f * StrokeWidth * height, 0.85f * StrokeWidth * height);
}

} // namespace Torvella::Models
