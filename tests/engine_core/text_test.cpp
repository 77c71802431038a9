/*
 * Tests the helpers for UTF-8 text: case, whole words, splitting and joining, and the repair of
 * broken bytes. Each check compares one call with a literal and keeps no state. Throughout, a
 * letter of several bytes must count as one letter, and a damaged byte must not spoil its
 * neighbours.
 */
#include "engine/core/text.h"

#include <gtest/gtest.h>

using namespace Torvella::Engine;

TEST(Text, CaseOfAccentedLetters) {
	// ÿ is U+00FF but Ÿ is U+0178, so no fixed distance between small and capital letters will do;
	// × has no case.
	EXPECT_EQ(Upper("perché è più œuvre ÿ 1×2"), "PERCHÉ È PIÙ ŒUVRE Ÿ 1×2");
	EXPECT_EQ(Lower("CITTÀ ŽIVA"), "città živa");
	EXPECT_EQ(Upper("a\xFFz"), "A\xFFZ") << "broken bytes stay as they are";
	EXPECT_TRUE(EqualsIgnoreCase("Città", "CITTÀ"));
	EXPECT_FALSE(EqualsIgnoreCase("Citt", "Città"));
	EXPECT_FALSE(EqualsIgnoreCase("Città", "Citt"));
	EXPECT_TRUE(ContainsIgnoreCase("La Città alta", "CITTÀ"));
	EXPECT_FALSE(ContainsIgnoreCase("Citt", "città"));
	EXPECT_TRUE(LessIgnoreCase("a", "B"));
	EXPECT_TRUE(LessIgnoreCase("Z", "è"));
	EXPECT_TRUE(LessIgnoreCase("ab", "ABC"));
	// Words that differ only in case are equal, so neither is less; sorting relies on that.
	EXPECT_FALSE(LessIgnoreCase("ABC", "abc"));
}

TEST(Text, WholeWords) {
	const struct {
		const char *text, *word, *with, *result;
	} cases[] = {
		{"Polini, POLINI (Polini)", "Polini", "Polari", "Polari, POLINI (Polari)"},
		{"Polinix xPolini _Polini Polini2", "Polini", "Polari", "Polinix xPolini _Polini Polini2"},
		{"èPolini", "Polini", "Polari", "èPolari"}, // only ASCII letters belong to a word
		{"Dell'Orto Dell'Orto", "Dell'Orto", "Dell'Orta", "Dell'Orta Dell'Orta"},
		{"a a", "", "x", "a a"},
	};
	for (const auto& c : cases) {
		EXPECT_EQ(ReplaceWord(c.text, c.word, c.with), c.result);
		// The word counts as contained exactly where replacing it changed the text, so an empty
		// word is never found. std::string makes this compare contents, not pointers.
		EXPECT_EQ(ContainsWord(c.text, c.word), std::string(c.text) != c.result) << c.text;
	}
	// The last argument makes the search ignore case.
	EXPECT_EQ(ReplaceWord("Volano ORIGINALE", "originale", "nuovo", true), "Volano nuovo");
}

TEST(Text, PiecesAndBlanks) {
	EXPECT_EQ(Trim(" \t a b\n"), "a b");
	EXPECT_EQ(Trim("  "), "");
	// Three separators give four pieces; empty ones are kept, even at the end.
	EXPECT_EQ(Split("a||b|", "|"), (std::vector<std::string>{"a", "", "b", ""}));
	EXPECT_EQ(Join({"", "b", "c"}, ", "), ", b, c");
	// What was put in is not searched again, or this would never end.
	EXPECT_EQ(Replace("aaa", "a", "aa"), "aaaaaa");
	EXPECT_EQ(WithoutTags("<b>x</b>"), "‹b>x‹/b>");
}

TEST(Text, BrokenUtf8ReadsAsReplacementCharacters) {
	const struct {
		std::string_view text;
		std::string_view valid;
	} cases[] = {
		{"è€😀", "è€😀"},
		{"\xC3", "\uFFFD"},                                 // cut off
		{"\xF0\x9F\x98", "\uFFFD\uFFFD\uFFFD"},             // cut off
		{"\xC0\xAF", "\uFFFD\uFFFD"},                       // '/' in a longer form than needed
		{"\xED\xA0\x80", "\uFFFD\uFFFD\uFFFD"},             // half of a UTF-16 pair
		{"\xF4\x90\x80\x80z", "\uFFFD\uFFFD\uFFFD\uFFFDz"}, // beyond the last code point
	};
	// Each byte that fits no valid sequence becomes its own U+FFFD: three left over from a cut
	// emoji give three.
	for (const auto& c : cases) EXPECT_EQ(ValidUtf8(c.text), c.valid);
	EXPECT_EQ(CodePointCount("è€😀"), 3u);
	EXPECT_EQ(ToUtf16("a€😀"), u"a€😀");
	EXPECT_EQ(FromUtf16(u"a€😀"), "a€😀");
	// 0xD83D is the first half of a pair; followed by a plain letter it is replaced and the letter
	// stays.
	EXPECT_EQ(FromUtf16(std::u16string{u'a', char16_t(0xD83D), u'b'}), "a\uFFFDb");
}
