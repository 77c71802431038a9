#include "lettering.h"

#include "engine/text/typeface.h"

namespace Torvella::Models {

namespace Typeface = Engine::Typeface;

namespace {

constexpr float PixelsPerEm = 88;
constexpr double Capital = 64; // pixels
constexpr double Climb = 0.03; // of a line written without a ruler

struct Style {
	bool italic;
	double width;    // 1 = as designed
	Point2 fatter;   // pixels on each side
	double spacing;  // pixels
	double bridge;   // pixels
	double unsteady; // 0..1
};
// clang-format off
constexpr Style Styles[] = { // by `Script`
	{false, 1,    {0.5, 0.5}, 3,  0, 0},
	{false, 0.78, {3.5, 1.5}, 6,  0, 0},
	{false, 0.92, {3,   1},   10, 8, 0},
	{true,  0.88, {1.5, 0},   2,  0, 1},
};
// clang-format on

/// A strip for every run of ink in a row of its picture, in pixels from the pen.
Skin Letter(const Typeface::Glyph& glyph, const Style& style) {
	const Typeface::Picture picture = Typeface::Draw(glyph, PixelsPerEm, 0, false);
	// Bridges run beside a stem, or through the middle; letters without a bowl need none.
	const auto isOneOf = [&](std::string_view letters) { return letters.find(char(glyph.codePoint)) != letters.npos; };
	const double bridgeAt = isOneOf("BDEFLMNPR") ? 19 : picture.width / 2.,
				 halfBridge = isOneOf("IT1") || style.bridge == 0 ? -INFINITY : style.bridge / 2 + style.fatter.x;
	Skin skin;
	for (int row = 0; row < picture.height; ++row) {
		const auto inked = [&](int x) {
			return x < picture.width && picture.coverage[size_t(row * picture.width + x)] > 127 &&
				   std::abs(x + 0.5 - bridgeAt) > halfBridge;
		};
		for (int x = 0; x < picture.width; ++x) {
			const int from = x;
			while (inked(x)) ++x;
			if (x == from) continue;
			const Vec2 size = Point2(x - from, 1) + 2. * style.fatter;
			skin.Add(Cutout(Rectangle(size.x, size.y, {picture.left + (x + from) / 2., picture.top - row - 0.5})));
		}
	}
	return skin;
}

} // namespace

Skin Typeset(std::string_view text, Script script, double height, double widest) {
	const Style& style = Styles[size_t(script)];
	Skin line;
	double pen = 0;
	Typeface::Glyph before;
	for (const char letter : text) {
		const Typeface::Glyph glyph = Typeface::Find(uint32_t(letter), true, style.italic);
		if (pen > 0) pen += Typeface::Kerning(before, glyph) * PixelsPerEm + style.spacing;
		const double slip = style.unsteady * std::sin(pen + letter);
		line.Add(Placed(Letter(glyph, style), {pen, 3 * slip + Climb * style.unsteady * pen, 0},
						{0, 0, float(-3 * style.unsteady - 4 * slip)}));
		pen += glyph.advance * PixelsPerEm, before = glyph;
	}
	const double scale = height / Capital, across = std::min(scale * style.width, widest / pen),
				 middle = (Capital + Climb * style.unsteady * pen) / 2;
	for (Point3& p : line.points) p = {(p.x - pen / 2) * across, (p.y - middle) * scale, 0};
	return line;
}

} // namespace Torvella::Models
