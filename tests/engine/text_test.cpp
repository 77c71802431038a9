/*
 * Checks how marked-up UTF-8 text becomes styled characters, lines, glyphs and caret places. Most
 * tests send a string through LayOutText, some with a room taken from PreferredWidth and
 * PreferredHeight, and compare lines, sizes or positions with what the style and room demand.
 * Small helpers turn lines and styled runs back into strings, so that a failure can be read.
 * Offsets into a text count bytes, so an accented letter takes two. The last test asks the
 * typeface for its glyphs directly.
 */
#include <gmock/gmock.h>

#include "engine/core/text.h"
#include "engine/text/font.h"
#include "engine/text/tags.h"
#include "engine/text/typeface.h"

using namespace Torvella::Engine;
using testing::ElementsAre;

namespace {

TextStyle Style(float size, TextAnchor anchor = TextAnchor::UpperLeft) {
	TextStyle style;
	style.size = size;
	style.anchor = anchor;
	return style;
}

// A line's range is half open, from inclusive and to exclusive, in bytes of the text that was laid
// out. The caller must pass that same text.
std::vector<std::string> LinesOf(std::string_view text, const TextLayout& layout) {
	std::vector<std::string> lines;
	for (const TextLayout::Line& line : layout.lines) lines.emplace_back(text.substr(line.from, line.to - line.from));
	return lines;
}

/// What is shown, with B, I, a size or a colour's red before each run that differs from the one before.
std::string Shown(std::string_view text) {
	std::vector<StyledCharacter> characters;
	// The base colour is black, so any red found below comes from a tag.
	ReadTags(text, true, false, false, Colour(0, 0, 0), characters);
	std::string shown, look;
	for (const StyledCharacter& character : characters) {
		std::string now;
		if (character.bold) now += 'B';
		if (character.italic) now += 'I';
		if (character.size > 0) now += std::to_string(int(character.size));
		if (character.colour.r > 0) now += 'R';
		// The look starts out empty, so plain text at the beginning gets no mark. An empty pair of
		// brackets means a return to plain: bold "Dado" and then " M7" give "[B]Dado[] M7".
		if (now != look) shown += "[" + now + "]";
		look = now;
		AppendCodePoint(shown, character.codePoint);
	}
	return shown;
}

} // namespace

// A tag that is unknown, malformed, unclosed or closed out of turn stays in the text as typed. In
// "<b><i>x</b></i>" the bold pair is whole, but the italic one ends outside it, so both italic
// tags are shown as letters.
TEST(Text, TagsCountOnlyWhenTheyAreWhole) {
	const struct {
		const char *text, *shown;
	} cases[] = {
		{"<b>Dado</b> M7", "[B]Dado[] M7"},
		{"<size=18><b>A</b> b</size>", "[B18]A[18] b"},
		{"<color=#ff0000>rosso</color>", "[R]rosso"},
		{"<color=#FF00>rosso</color>", "<color=#FF00>rosso</color>"},
		{"a <b>aperto", "a <b>aperto"},
		{"chiuso</b> <3", "chiuso</b> <3"},
		{"<b><i>x</b></i>", "[B]<i>x[]</i>"},
		{"<size=0>x</size><u>y</u>", "<size=0>x</size><u>y</u>"},
		{"<b", "<b"},
		{"", ""},
	};
	for (const auto& each : cases) EXPECT_EQ(Shown(each.text), each.shown);
}

TEST(Text, HostileTextsAreLaidOutInTime) {
	std::string nested, crossed;
	// The crossed text opens italics and closes bold by turns, so no closing tag finds its
	// partner. Searching back through all open tags each time would take quadratic time.
	for (int i = 0; i < 20'000; ++i) nested += "<b>", crossed += i % 2 ? "</b>" : "<i>";
	for (int i = 0; i < 20'000; ++i) nested += "</b>";
	const std::string texts[] = {nested,
								 crossed,
								 std::string(10'000, '<'),
								 "<color=" + std::string(10'000, 'F') + ">",
								 "\xff\xfe<b>\xc3</b>",
								 std::string(50'000, 'W')};
	for (const std::string& text : texts) {
		TextStyle style = Style(18);
		// Best fit adds a search for the size to the work on each text.
		style.bestFitMin = 10;
		style.bestFitMax = 40;
		// The nested text consists of tags alone and shows nothing, yet it too must yield a line.
		EXPECT_FALSE(LayOutText(text, {300, 40}, style, 1).lines.empty());
	}
}

TEST(Text, LinesBreakAtSpacesAndEndWhole) {
	const std::string text = "Il cilindro è montato\nbene";
	// The space at which a line breaks and the newline belong to neither neighbour, so the
	// expected lines have no blanks at their ends.
	EXPECT_THAT(LinesOf(text, LayOutText(text, {110, 200}, Style(16), 1)),
				ElementsAre("Il cilindro è", "montato", "bene"));
	TextStyle oneLine = Style(16);
	oneLine.wrap = false;
	EXPECT_THAT(LinesOf(text, LayOutText(text, {110, 200}, oneLine, 1)), ElementsAre("Il cilindro è montato", "bene"));

	// What does not fit is left out, never the first line.
	EXPECT_THAT(LinesOf(text, LayOutText(text, {110, 40}, Style(16), 1)), ElementsAre("Il cilindro è", "montato"));
	EXPECT_THAT(LinesOf(text, LayOutText(text, {110, 5}, Style(16), 1)), ElementsAre("Il cilindro è"));

	// Only a word wider than the line is broken.
	const TextLayout broken = LayOutText("Precipitevolissimevolmente", {60, 200}, Style(16), 1);
	EXPECT_GT(broken.lines.size(), 2u);
	// The extra 0.1 allows for rounding.
	for (const TextLayout::Line& line : broken.lines) EXPECT_LE(line.right, 60.1f);
}

TEST(Text, BestFitIsTheLargestWholeSizeThatFits) {
	TextStyle fit = Style(30);
	fit.bestFitMin = 10;
	fit.bestFitMax = 40;
	const std::string text = "Serraggio della testata";
	const Vec2 room{150, 60};
	const float size = LayOutText(text, room, fit, 1).fittedSize;
	// The result must lie strictly between the bounds, or the checks of size and size + 1 would
	// prove nothing about the search.
	ASSERT_GT(size, 10);
	ASSERT_LT(size, 40);
	// Lays the text out at a fixed size in a very high room, so that no line is left out, and then
	// measures it. The height may exceed the room by 0.15 of the size: at size 20, 63 still fits
	// into 60.
	const auto whole = [&](float tried) {
		const TextLayout layout = LayOutText(text, {room.x, 1000}, Style(tried), 1);
		return layout.height - 0.15f * tried <= room.y && layout.width <= room.x;
	};
	EXPECT_TRUE(whole(size));
	EXPECT_FALSE(whole(size + 1));
	// Where nothing fits, the lower bound is used all the same; a short text stops at the upper
	// one.
	EXPECT_EQ(LayOutText(text, {20, 10}, fit, 1).fittedSize, 10);
	EXPECT_EQ(LayOutText("Sì", room, fit, 1).fittedSize, 40);
}

TEST(Text, ATextFitsIntoItsOwnMeasures) {
	for (const char* text :
		 {"Albero motore", "<b>Ø 19</b> · 24/61", "AVANTI Tavola To.", "<size=30>Grande</size> e piccolo"})
		for (const float size : {13.f, 17.5f, 26.f}) {
			const float width = PreferredWidth(text, Style(size));
			// The measures are taken without a scale, the layout with 0.688. Were widths to depend
			// on the scale, the last word could slip onto a second line.
			const TextLayout layout =
				LayOutText(text, {width, PreferredHeight(text, width, Style(size))}, Style(size), 0.688f);
			EXPECT_EQ(layout.lines.size(), 1u) << text;
			EXPECT_NEAR(layout.width, width, 0.01f);
		}
}

TEST(Text, GlyphsKeepToWholePixels) {
	// One pixel is about 1.453 units wide here, so whole units don't fall on whole pixels by
	// chance.
	const float scale = 0.6881f;
	const TextLayout layout = LayOutText("Coppia 12,5 Nm", {300, 40}, Style(17, TextAnchor::MiddleCentre), scale);
	// Sides are in units and become pixels when multiplied by the scale. Glyphs without extent,
	// such as a space, have no edges to keep sharp and are let through.
	for (const TextLayout::Glyph& glyph : layout.glyphs)
		for (const float side : {glyph.min.x, glyph.min.y, glyph.max.x, glyph.max.y})
			EXPECT_TRUE(glyph.min == glyph.max || std::abs(side * scale - std::round(side * scale)) < 0.001f);
}

TEST(Text, AnchorsPlaceTheBlock) {
	const Vec2 room{300, 100};
	const float width = PreferredWidth("Gas", Style(20)), height = 24;
	// The anchors count row by row from the upper left: i % 3 is the column, i / 3 the row.
	for (int i = 0; i < 9; ++i) {
		const TextLayout layout = LayOutText("Gas", room, Style(20, TextAnchor(i)), 1);
		EXPECT_NEAR(layout.lines[0].left, (room.x - width) * float(i % 3) / 2, 0.01f);
		// Heights grow upwards. The baseline is expected at 76 + 4.7 for the top row, 38 + 4.7 for
		// the middle and 4.7 for the bottom. The tolerance is wide enough for a baseline rounded
		// to a whole pixel.
		EXPECT_NEAR(layout.lines[0].baseline, (room.y - height) * (1 - float(i / 3) / 2) + 4.7f, 0.6f);
	}
}

TEST(Text, CaretsStandBetweenTheLetters) {
	const TextLayout layout = LayOutText("più là", {300, 40}, Style(20), 1);
	EXPECT_EQ(layout.CaretAt(0), layout.lines[0].left);
	// Bytes 3 and 7 are left out, being the second halves of letters where no caret can stand. The
	// small step to the right keeps rounding from choosing the letter before.
	for (const uint32_t byte : {0u, 1u, 2u, 4u, 5u, 6u, 8u}) // ù and à have two bytes
		EXPECT_EQ(layout.ByteAt(layout.CaretAt(byte) + 0.1f, 8), byte);
}

TEST(Typeface, HasEveryCharacterOfTheGame) {
	const std::string_view all = "€→←↑↓↔…•■✕○□△▶◀▼▲▸◄●›‹×·—–−±«»°ªØ☐☑✓✔àèéìòùÀÈÉÌÒÙ";
	for (const bool bold : {false, true})
		for (size_t i = 0; i < all.size();) {
			const size_t from = i;
			// NextCodePoint moves i on to the next character, which is why the loop has no step of
			// its own.
			const Typeface::Glyph glyph = Typeface::Find(NextCodePoint(all, i), bold, false);
			// Index 0 is the font's sign for a missing character.
			EXPECT_NE(glyph.index, 0u) << all.substr(from, i - from);
			EXPECT_GT(Typeface::Draw(glyph, 20, 0, true).width, 0) << all.substr(from, i - from);
		}
	// Kerning draws A and V together, so the word must be more than 10 narrower than its letters
	// measured one by one.
	EXPECT_LT(PreferredWidth("AVAVAV", Style(100)),
			  3 * (PreferredWidth("A", Style(100)) + PreferredWidth("V", Style(100))) - 10)
		<< "letters are not kerned";
}
