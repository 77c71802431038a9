#pragma once

#include <cstdint>
#include <vector>

/// The font files behind the game's one typeface, and their glyphs. Measures are in em: times the font size.
namespace Torvella::Engine::Typeface {

struct Glyph {
	uint32_t codePoint = 0;
	int face = 0;       // which font file
	uint32_t index = 0; // in that file
	float advance = 0;  // em
};
/// Inter's glyph, or that of DejaVu Sans where Inter has none; an empty box when both lack it.
Glyph Find(uint32_t codePoint, bool bold, bool italic);
/// How much nearer (negative) or farther the second glyph stands than its advance says, em.
float Kerning(const Glyph& first, const Glyph& second);

struct Picture {
	int width = 0, height = 0;
	int left = 0, top = 0;         // pixels from the pen to the left side, and from the baseline to the upper side
	std::vector<uint8_t> coverage; // rows from the top
};
/// `shift`: how far right of a whole pixel the pen stands, 0..1. `hinted`: horizontal edges keep to whole pixels.
Picture Draw(const Glyph& glyph, float pixelsPerEm, float shift, bool hinted);

} // namespace Torvella::Engine::Typeface
