/*
 * Checks how numbers become text and text becomes numbers, with literal expected strings
 * throughout. Each table row is formatted twice, by default with Italian separators and then with
 * `Culture::Invariant`, so one row pins down both the digits and the punctuation. The later tests
 * cover floats, shortest texts that must parse back to the same double, and texts that the parsers
 * must refuse.
 */
#include "engine/core/format.h"

#include <cmath>

#include <gtest/gtest.h>

using namespace Torvella::Engine;

TEST(Number, FollowsItsPattern) {
	const struct {
		double value;
		const char *pattern, *italian, *invariant;
	} cases[] = {
		// clang-format off
		{1234567.891, "#,0",        "1.234.568",    "1,234,568"},
		{1234567.891, "N0",         "1.234.568",    "1,234,568"},
		{999.5,       "N0",         "1.000",        "1,000"},
		{-1234.5,     "N2",         "-1.234,50",    "-1,234.50"},
		{0,           "0.0",        "0,0",          "0.0"},
		{-0.04,       "0.0",        "0,0",          "0.0"}, // never "-0,0"
		{-0.4,        "0",          "0",            "0"},
		{0.5,         "0",          "1",            "1"},
		{-2.5,        "0",          "-3",           "-3"},
		{9.995,       "0.00",       "10,00",        "10.00"},
		{0.004,       "0.00",       "0,00",         "0.00"},
		{0.005,       "0.00",       "0,01",         "0.01"},
		{0.0004,      "0.00",       "0,00",         "0.00"},
		{12.0,        "0.#",        "12",           "12"},
		{12.34,       "0.#",        "12,3",         "12.3"},
		{12.0,        "0.0#",       "12,0",         "12.0"},
		{12.345,      "0.0#",       "12,35",        "12.35"},
		{12.3,        "0.##",       "12,3",         "12.3"},
		{7,           "000",        "007",          "007"},
		{1.25,        "+0.0;-0.0",  "+1,3",         "+1.3"},
		{-1.25,       "+0.0;-0.0",  "-1,3",         "-1.3"},
		{-0.01,       "+0.0;-0.0",  "+0,0",         "+0.0"},
		{1e20,        "0",          "100000000000000000000", "100000000000000000000"},
		// clang-format on
	};
	for (const auto& c : cases) {
		EXPECT_EQ(Number(c.value, c.pattern), c.italian) << c.value << " " << c.pattern;
		EXPECT_EQ(Number(c.value, c.pattern, Culture::Invariant), c.invariant) << c.value << " " << c.pattern;
	}
	EXPECT_EQ(Number(-1234567, "#,0"), "-1.234.567");
	EXPECT_EQ(Number(5, "00"), "05");
	// The magnitude of this value does not fit in a long long, so formatting that first negates it
	// would overflow.
	EXPECT_EQ(Number(std::numeric_limits<long long>::min()), "-9223372036854775808");
	EXPECT_EQ(Number(NAN, "0.0"), "NaN");
}

TEST(Number, HalvesOfFloatsRoundAsTheyAreWritten) {
	// As floats most of these lie a little below the half that they stand for.
	EXPECT_EQ(Number(1.05f, "0.0"), "1,1");
	// Stored as about 1.14999998; rounding that exact value would give 1,1.
	EXPECT_EQ(Number(1.15f, "0.0"), "1,2");
	EXPECT_EQ(Number(-1.15f, "0.0"), "-1,2");
	EXPECT_EQ(Number(2.675f, "0.00"), "2,68");
	// The counterpart: rounding twice, first to 1.15 and then to one decimal, would wrongly give
	// 1,2.
	EXPECT_EQ(Number(1.1499f, "0.0"), "1,1");
}

TEST(Number, ShortestTextReadsBack) {
	// Widened to a double first, this would read 0.10000000149011612.
	EXPECT_EQ(ShortestText(0.1f), "0.1");
	EXPECT_EQ(ShortestText(-0.0), "0");
	EXPECT_EQ(ShortestText(1e-7), "0.0000001");
	EXPECT_EQ(ShortestText(123456789012345.0), "123456789012345");
	EXPECT_EQ(ShortestText(6.39e17), "6.39E+17");
	for (double value : {5e-324, 1.7976931348623157e308, 0.30000000000000004})
		EXPECT_EQ(ParseDouble(ShortestText(value)), value);
}

TEST(Number, ParsesWholeTextsOnly) {
	EXPECT_EQ(ParseFloat(" +1.5 "), 1.5f);
	EXPECT_EQ(ParseInt("-12"), -12);
	// The decimal comma is refused here although `Number` writes one by default, and so is a value
	// beyond the range of a double.
	for (const char* text : {"", " ", "1,5", "1.5x", "+-1", "nan", "inf", "1e999"})
		EXPECT_FALSE(ParseDouble(text)) << text;
	// 2147483648 is one more than the largest 32-bit int.
	for (const char* text : {"1.5", "2147483648", "0x10"}) EXPECT_FALSE(ParseInt(text)) << text;
}
