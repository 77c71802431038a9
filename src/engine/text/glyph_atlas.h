#pragma once

#include "engine/text/font.h"
#include "engine/text/typeface.h"

namespace Torvella::Engine::GlyphAtlas {

/// A glyph as it lies on a page. Sizes are pixels, from the pen.
struct Entry {
	Vec2 uvMin{0}, uvMax{0}; // empty for a space
	int page = 0;
	int left = 0, top = 0, width = 0, height = 0;
	float pixelsPerEm = 0; // at which it was drawn; less than asked for when that was very large
};
/// Draws it when it is not there yet. `phase`: quarters of a pixel that the pen stands right of a whole one.
const Entry& Get(const Typeface::Glyph& glyph, float pixelsPerEm, int phase, TextUse use);
/// How many phases glyphs of that size have: small ones need more for even gaps.
int Phases(float pixelsPerEm);

} // namespace Torvella::Engine::GlyphAtlas
