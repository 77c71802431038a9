#include "engine/text/font.h"
#include "engine/text/glyph_atlas.h"
#include "engine/text/tags.h"

namespace Torvella::Engine {

namespace {

// All in em, times the font size.
constexpr float LineHeight = 1.2f;
constexpr float Ascent = 0.964f;   // from a line's top to its baseline: capitals stand in its middle
constexpr float EmptyFoot = 0.15f; // of a line; it may stick out of the rectangle

/// A character with its measures. All lengths are in em of the text's size, so that one reading serves every size.
struct Character {
	Typeface::Glyph glyph;
	uint32_t source;
	float advance; // with kerning to the next one
	float size;    // the letter scale, times <size=N> over the text's size
	Colour colour;
	bool IsSpace() const { return glyph.codePoint == ' '; }
	bool IsBreak() const { return glyph.codePoint == '\n'; }
};

struct LineRange {
	size_t from, to; // characters
	float width = 0; // em, without the spaces at its end
	float size = 1;  // of its largest character
	bool brokenWord = false;
};

struct Reading {
	std::vector<Character> characters;
	std::vector<LineRange> lines;
	uint32_t textLength = 0;
	float emptyLine = 1; // its size
};

void Read(std::string_view text, const TextStyle& style, Reading& reading) {
	static std::vector<StyledCharacter> styled;
	ReadTags(text, style.tags, style.bold, style.italic, style.colour, styled);
	reading.textLength = uint32_t(text.size());
	reading.emptyLine = style.letterScale;
	reading.characters.clear();
	reading.characters.reserve(styled.size());
	for (const StyledCharacter& from : styled) {
		if (from.codePoint < 32 && from.codePoint != '\n' && from.codePoint != '\t') continue;
		const float size = style.letterScale * (from.size > 0 && style.size > 0 ? from.size / style.size : 1);
		Character character{{}, from.source, 0, size, from.colour};
		if (from.codePoint == '\n') {
			character.glyph.codePoint = '\n';
		} else {
			character.glyph = Typeface::Find(from.codePoint == '\t' ? ' ' : from.codePoint, from.bold, from.italic);
			character.advance = character.glyph.advance * size * (from.codePoint == '\t' ? 4 : 1);
		}
		if (!reading.characters.empty()) {
			Character& last = reading.characters.back();
			if (!last.IsBreak() && !character.IsBreak() && last.size == size)
				last.advance += Typeface::Kerning(last.glyph, character.glyph) * size;
		}
		reading.characters.push_back(character);
	}
}

/// Splits the text into lines no wider than `width` (em): at spaces, within a word only when it is wider than a line.
void BreakLines(Reading& reading, float width) {
	const std::vector<Character>& all = reading.characters;
	reading.lines.clear();
	LineRange line{0, 0};
	float pen = 0;        // behind the last character
	size_t lastSpace = 0; // where the line can be broken: behind this space
	float widthAtSpace = 0, sizeAtSpace = 0;
	bool hasSpace = false;
	const auto end = [&](size_t to, size_t nextFrom) {
		line.to = to;
		reading.lines.push_back(line);
		line = {nextFrom, nextFrom};
		line.size = 0;
		pen = 0;
		hasSpace = false;
	};
	line.size = 0;
	for (size_t i = 0; i < all.size(); ++i) {
		const Character& character = all[i];
		if (character.IsBreak()) {
			end(i, i + 1);
			continue;
		}
		if (character.IsSpace()) {
			const bool inPrice = i + 1 < all.size() && all[i + 1].glyph.codePoint == U'€'; // "36 €" stays together
			if (!inPrice) {
				if (i > line.from && !all[i - 1].IsSpace())
					widthAtSpace = line.width, sizeAtSpace = line.size;
				else if (i == line.from)
					widthAtSpace = 0, sizeAtSpace = 0;
				lastSpace = i;
				hasSpace = true;
			}
			pen += character.advance;
			line.size = std::max(line.size, character.size);
			continue;
		}
		if (pen + character.advance > width && i > line.from) {
			if (hasSpace && widthAtSpace > 0) {
				i = lastSpace; // begin anew behind it
				line.width = widthAtSpace;
				line.size = sizeAtSpace;
				end(lastSpace, lastSpace + 1);
				continue;
			}
			line.brokenWord = true;
			end(i, i);
		}
		pen += character.advance;
		line.width = pen;
		line.size = std::max(line.size, character.size);
	}
	end(all.size(), all.size());
	for (LineRange& each : reading.lines)
		if (each.size <= 0) each.size = reading.emptyLine;
}

/// Height of the first `count` lines, em.
float HeightOf(const Reading& reading, size_t count, float lineSpacing) {
	float height = 0;
	for (size_t i = 0; i < count; ++i) height += reading.lines[i].size * LineHeight * (i ? lineSpacing : 1);
	return height;
}

float WidthOf(const Reading& reading) {
	float width = 0;
	for (const LineRange& line : reading.lines) width = std::max(width, line.width);
	return width;
}

/// Breaks the lines for that font size. Does all of it stand in the rectangle, with no word torn apart?
bool Fits(Reading& reading, Vec2 room, const TextStyle& style, float size) {
	constexpr float Rounding = 0.05f; // canvas units: a text must fit into its own preferred width
	BreakLines(reading, style.wrap ? (room.x + Rounding) / size : INFINITY);
	for (const LineRange& line : reading.lines)
		if (line.brokenWord || line.width * size > room.x + Rounding) return false;
	return (HeightOf(reading, reading.lines.size(), style.lineSpacing) - EmptyFoot) * size <= room.y;
}

float FitSize(Reading& reading, Vec2 room, const TextStyle& style) {
	if (style.bestFitMin <= 0 || style.bestFitMax <= 0) return std::max(style.size, 0.01f);
	int fits = style.bestFitMin, tooLarge = std::max(style.bestFitMax, style.bestFitMin) + 1;
	while (tooLarge - fits > 1) {
		const int middle = (fits + tooLarge) / 2;
		(Fits(reading, room, style, float(middle)) ? fits : tooLarge) = middle;
	}
	return float(fits);
}

int Column(TextAnchor anchor) { return int(anchor) % 3; } // 0 left, 1 centre, 2 right
int Row(TextAnchor anchor) { return int(anchor) / 3; }    // 0 upper, 1 middle, 2 lower

/// Sets one line, its pen beginning at `x` on the baseline (both canvas units).
void SetLine(const Reading& reading, const LineRange& line, float x, float baseline, float size, float scale,
			 TextUse use, TextLayout& layout) {
	float pen = x;
	for (size_t i = line.from; i < line.to; ++i) {
		const Character& character = reading.characters[i];
		TextLayout::Glyph& glyph = layout.glyphs.emplace_back();
		glyph.source = character.source;
		glyph.left = pen;
		glyph.right = pen + character.advance * size;
		glyph.colour = character.colour;
		glyph.page = 0;
		glyph.min = glyph.max = {pen, baseline};
		pen = glyph.right;
		if (character.IsSpace()) continue;

		const float pixels = size * character.size * scale;
		float pixelPen = glyph.left * scale;
		int phase = 0;
		if (use == TextUse::Screen) {
			const int phases = GlyphAtlas::Phases(pixels);
			const int steps = int(std::lround(pixelPen * float(phases)));
			phase = ((steps % phases) + phases) % phases;
			pixelPen = float((steps - phase) / phases);
		}
		const GlyphAtlas::Entry& drawn = GlyphAtlas::Get(character.glyph, pixels, phase, use);
		if (drawn.width == 0) continue;
		// Very large text is drawn from a smaller picture.
		const float enlarged = pixels > drawn.pixelsPerEm * 1.02f ? pixels / drawn.pixelsPerEm : 1;
		glyph.min = Vec2(pixelPen + float(drawn.left) * enlarged,
						 baseline * scale + float(drawn.top - drawn.height) * enlarged) /
					scale;
		glyph.max = glyph.min + Vec2(drawn.width, drawn.height) * enlarged / scale;
		glyph.uvMin = drawn.uvMin;
		glyph.uvMax = drawn.uvMax;
		glyph.page = drawn.page;
	}
}

Reading& Scratch() {
	static Reading reading;
	return reading;
}

} // namespace

TextLayout LayOutText(std::string_view text, Vec2 room, const TextStyle& style, float scale, TextUse use) {
	TextLayout layout;
	layout.atlasVersion = GlyphAtlas::Version();
	Reading& reading = Scratch();
	Read(text, style, reading);
	const float size = layout.fittedSize = FitSize(reading, room, style);
	Fits(reading, room, style, size);

	size_t shown = reading.lines.size();
	while (style.cutBelow && shown > 1 && (HeightOf(reading, shown, style.lineSpacing) - EmptyFoot) * size > room.y)
		--shown;
	layout.height = HeightOf(reading, shown, style.lineSpacing) * size;
	layout.width = WidthOf(reading) * size;
	layout.glyphs.reserve(reading.characters.size());

	const float topOf[] = {room.y, (room.y + layout.height) / 2, layout.height};
	float top = topOf[Row(style.anchor)];
	for (size_t i = 0; i < shown; ++i) {
		const LineRange& line = reading.lines[i];
		if (i > 0) top -= (style.lineSpacing - 1) * line.size * LineHeight * size;
		float baseline = top - Ascent * line.size * size;
		if (use == TextUse::Screen) baseline = std::round(baseline * scale) / scale;
		const float width = line.width * size;
		const float leftOf[] = {0, (room.x - width) / 2, room.x - width};
		const float left = leftOf[Column(style.anchor)];
		const auto source = [&](size_t i) {
			return i < reading.characters.size() ? reading.characters[i].source : reading.textLength;
		};
		layout.lines.push_back({baseline, left, left + width, source(line.from), source(line.to)});
		SetLine(reading, line, left, baseline, size, scale, use, layout);
		top -= line.size * LineHeight * size;
	}
	return layout;
}

float PreferredWidth(std::string_view text, const TextStyle& style) {
	Reading& reading = Scratch();
	Read(text, style, reading);
	BreakLines(reading, INFINITY);
	return WidthOf(reading) * style.size;
}

float PreferredHeight(std::string_view text, float width, const TextStyle& style) {
	Reading& reading = Scratch();
	Read(text, style, reading);
	Fits(reading, {width, INFINITY}, style, std::max(style.size, 0.01f));
	return HeightOf(reading, reading.lines.size(), style.lineSpacing) * style.size;
}

float TextLayout::CaretAt(uint32_t byte) const {
	for (const Glyph& glyph : glyphs)
		if (glyph.source >= byte) return glyph.left;
	if (!glyphs.empty()) return glyphs.back().right;
	return lines.empty() ? 0 : lines.front().left;
}

uint32_t TextLayout::ByteAt(float x, uint32_t textLength) const {
	for (const Glyph& glyph : glyphs)
		if (x < (glyph.left + glyph.right) / 2) return glyph.source;
	return textLength;
}

} // namespace Torvella::Engine
