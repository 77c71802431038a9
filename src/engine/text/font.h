#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/maths.h"
#include "engine/render/texture.h"

/// Text for canvases, the immediate GUI and 3D text: one typeface (Inter, with DejaVu Sans for what it lacks), any
/// size.
namespace Torvella::Engine {

enum class TextAnchor {
	UpperLeft,
	UpperCentre,
	UpperRight,
	MiddleLeft,
	MiddleCentre,
	MiddleRight,
	LowerLeft,
	LowerCentre,
	LowerRight
};

struct TextStyle {
	float size = 14;       // units of the canvas; a line is size × 1.2 high
	float letterScale = 1; // a smaller or larger cut of the typeface: times every size, also those of tags and best fit
	bool bold = false, italic = false;
	Colour colour{1, 1, 1};
	TextAnchor anchor = TextAnchor::UpperLeft;
	bool wrap = true;                   // else one line runs on
	bool cutBelow = true;               // lines that do not fit are left out, never the first
	bool tags = true;                   // <b> <i> <color=#RRGGBB> <size=N>, nested; anything else is shown as written
	float lineSpacing = 1;              // times the distance from one line to the next
	int bestFitMin = 0, bestFitMax = 0; // both > 0: the largest whole size at which the text fits
	bool operator==(const TextStyle&) const = default;
};

/// A text set into a rectangle: where each glyph stands. Keep it as long as text, rectangle, style and scale stay.
struct TextLayout {
	struct Glyph {
		uint32_t source;   // byte offset in the text
		float left, right; // the room it takes in its line, canvas units from the rectangle's left side
		Vec2 min, max; // what is drawn, canvas units, y up, from the rectangle's lower left corner; equal for a space
		Vec2 uvMin, uvMax;
		Colour colour;
		int page; // of the glyph atlas
	};
	std::vector<Glyph> glyphs;
	struct Line {
		float baseline, left, right; // canvas units
		uint32_t from, to;           // byte offsets
	};
	std::vector<Line> lines;
	float fittedSize = 0;        // the size used
	float width = 0, height = 0; // of all lines
	uint32_t atlasVersion = 0;   // the atlas was emptied when `GlyphAtlas::Version` differs: lay out again

	/// For fields of one line: where a caret before that byte stands, and the byte before which a caret at `x` belongs.
	float CaretAt(uint32_t byte) const;
	uint32_t ByteAt(float x, uint32_t textLength) const;
};

enum class TextUse {
	Screen, // glyphs keep to whole pixels as long as the rectangle's lower left corner is drawn at one
	World   // drawn at any size and angle: smooth from near and far
};
/// `scale`: pixels for a canvas unit; glyphs are drawn at that size, so they stay crisp.
TextLayout LayOutText(std::string_view text, Vec2 size, const TextStyle& style, float scale,
					  TextUse use = TextUse::Screen);
/// Width of the widest line when nothing wraps, and height when wrapped into `width`; at the style's own size.
float PreferredWidth(std::string_view text, const TextStyle& style);
float PreferredHeight(std::string_view text, float width, const TextStyle& style);

/// The pages on which glyphs are drawn, white with their shape in alpha.
namespace GlyphAtlas {
TexturePtr Page(int page);
/// A spot on page 0 that is white all over, so that flat shapes can be drawn together with text.
Vec2 WhiteUv();
uint32_t Version();
/// Sends new glyphs to the card; before drawing.
void Upload();
} // namespace GlyphAtlas

} // namespace Torvella::Engine
