/*
 * Pins down the JSON reader and writer by comparing text in with text out. Two tests split the
 * inputs into those that still give a value, even when malformed, and those that give none. The
 * others read members through the typed getters and quote strings for a request.
 */
#include "data/online/mini_json.h"

#include <gmock/gmock.h>

using namespace Torvella::Cloud;

TEST(MiniJsonTest, ReadsWhatAServerMightSend) {
	const struct {
		std::string_view text, written;
	} cases[] = {
		{" \n\xC2\xA0 ", "null"},
		{"{\"a\": 1, \"b\": [true, false, null], \"a\": 2}", "{\"a\":2,\"b\":[true,false,null]}"},
		{"[1e3, -2.5, 0.1, 639000000000000000]", "[1000,-2.5,0.1,6.39E+17]"},
		{"\"\\u00e8 \\ud83d\\ude00 \\/ \\b\"", "\"è 😀 / \\u0008\""},
		{"[\"\\ud83d!\"]", "[\"\xEF\xBF\xBD!\"]"}, // half a character
		{"{\"a\":[]} and more", "{\"a\":[]}"},
		{"\"cut", "\"cut\""},
		{"[forse, 1]", "[0]"},
		{"[1,]", "[1,0]"},
		{"{}", "{}"},
	};
	for (const auto& [text, written] : cases) {
		// The written form shows the repairs: a repeated key keeps its last value, an unknown word
		// becomes 0 and ends the list, and text after the first value is ignored.
		const auto value = MiniJson::Parse(text);
		ASSERT_TRUE(value) << text;
		EXPECT_EQ(MiniJson::Serialize(*value), written);
	}
}

TEST(MiniJsonTest, RefusesWhatIsCutOffOrTooDeep) {
	const std::vector<std::string> texts = {"[",         "{",    "[1",        "{\"a\"",      "{\"a\":1",
											"{\"a\":1,", "\"\\", "\"\\u12\"", "\"\\u12x4\"", std::string(100'000, '[')};
	for (const std::string& text : texts) EXPECT_FALSE(MiniJson::Parse(text)) << text.substr(0, 20);
}

TEST(MiniJsonTest, GettersTakeAnyValue) {
	const JsonValue value = *MiniJson::Parse(
		R"({"text":"7","number":-7.9,"huge":1e300,"flag":true,"null":null,"inner":{"id":"x"},"rows":[1,2]})");
	EXPECT_EQ(MiniJson::Str(value, "text"), "7");
	EXPECT_EQ(MiniJson::Str(value, "number"), "-7.9");
	EXPECT_EQ(MiniJson::Str(value, "flag"), "True");
	EXPECT_EQ(MiniJson::Str(value, "null"), std::nullopt);
	EXPECT_EQ(MiniJson::Str(value["inner"], "id"), "x");
	EXPECT_EQ(MiniJson::Str(value["rows"], "id"), std::nullopt);
	EXPECT_EQ(value["rows"].Items().size(), 2u);
	EXPECT_EQ(MiniJson::Num(value, "text"), 0);
	EXPECT_EQ(MiniJson::Int(value, "number"), -7);
	// 1e300 fits neither integer type, so the result stops at the type's largest value, while -7.9
	// above merely loses its fraction.
	EXPECT_EQ(MiniJson::Int(value, "huge"), 2147483647);
	EXPECT_EQ(MiniJson::Long(value, "huge"), 9223372036854775807);
	EXPECT_TRUE(MiniJson::Bool(value, "flag"));
	EXPECT_FALSE(MiniJson::Bool(value, "number"));
	EXPECT_TRUE(MiniJson::Has(value, "flag"));
	EXPECT_FALSE(MiniJson::Has(value, "null"));
}

TEST(MiniJsonTest, AnyTextCanBePutIntoARequest) {
	EXPECT_EQ(MiniJson::Q("a\"b\\\n\t\r\b\x1F/è"), R"("a\"b\\\n\t\r\u0008\u001f/è")");
	EXPECT_EQ(MiniJson::Q(""), "\"\"");
}
