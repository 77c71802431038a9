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

Outline Stamped(std::string_view text, float height) {
	constexpr float Gap = 1.6f, Blank = 2.5f, Half = 0.42f; // between signs; half a stroke's width
	Outline line;
	float x = 0;
	for (const char letter : text) {
		const Sign* sign = FindSign(letter);
		if (!sign) {
			x += Blank;
			continue;
		}
		for (const std::vector<Vec2>& stroke : sign->strokes)
			for (size_t k = 1; k < stroke.size(); ++k) {
				const Vec2 along = glm::normalize(stroke[k] - stroke[k - 1]) * Half, side{-along.y, along.x};
				const Vec2 a = stroke[k - 1] - along + Vec2{x, -3}, b = stroke[k] + along + Vec2{x, -3};
				line = line + Outline({a - side, b - side, b + side, a + side});
			}
		x += sign->width + Gap;
	}
	const float scale = height / 6, middle = (x - Gap) / 2;
	for (Outline::Ring& ring : line.rings)
		for (Vec2& point : ring) point = (point - Vec2{middle, 0}) * scale;
	return line.Coarse(0.02f * height);
}

} // namespace Torvella::Models
