/*
 * Checks the JSON reader and writer on small records whose stored fields are listed by
 * `RECORD_FIELDS`. `Engine` holds one field of nearly every supported kind, and `Bolt` and `Turbo`
 * supply nested objects. Values are written, read and written again, and the texts are compared,
 * since the records have no comparison of their own. Other tests cover defaults, exact floats,
 * error messages, cloning and the walk over the fields.
 */
#include "engine/core/json.h"

#include <gmock/gmock.h>

using namespace Torvella::Engine;
using testing::HasSubstr;

namespace {

// The gap in the numbering shows that an enum is stored by its value, 3, and not by its position.
enum class Fit { Loose, Tight = 3 };

// The defaults are not zero, so a field that kept its default can be told from one that was
// cleared.
struct Bolt : SharedRecord {
	std::string name;
	float torqueNm = 12.5f;
	Fit fit = Fit::Tight;
	RECORD_FIELDS(name, torqueNm, fit)
};

struct Turbo {
	double bar = 0.8;
	RECORD_FIELDS(bar)
};

struct Engine {
	std::string name;
	long long ticks = 0;
	int pendingTab = -9;
	uint8_t level = 0;
	bool running = false;
	std::vector<std::string> tags;
	std::vector<std::shared_ptr<Bolt>> bolts;
	std::vector<Vec2> curve;
	std::shared_ptr<Bolt> drain;
	std::optional<Turbo> turbo;
	Colour paint{1, 0.5f, 0};
	Quat turn{1, 0, 0, 0};
	// A record that contains its own kind lets a test nest as deeply as it likes.
	std::vector<Engine> spares;
	// Left out of `RECORD_FIELDS`, so it must not appear in the text or in the walk over the
	// fields.
	int notStored = 7;
	RECORD_FIELDS(name, ticks, pendingTab, level, running, tags, bolts, curve, drain, turbo, paint, turn, spares)
};

std::shared_ptr<Bolt> MakeBolt(std::string name) {
	auto bolt = std::make_shared<Bolt>();
	bolt->name = std::move(name);
	return bolt;
}

// Gives the message of a failed read, or a plain "no error", so a text that is wrongly accepted
// shows up as a failed comparison.
std::string ErrorOf(std::string_view text) {
	try {
		Engine engine;
		ReadJson(text, engine);
	} catch (const JsonError& error) {
		return error.what();
	}
	return "no error";
}

} // namespace

TEST(Json, WritesEveryFieldInOrderAndReadsItBack) {
	Engine engine;
	engine.name = "Più \"forte\"\n\x01";
	// Too large for a double to hold exactly, so a detour through floating point would change the
	// last digit.
	engine.ticks = 638'000'000'000'000'001;
	engine.tags = {"a", ""};
	// An empty pointer is written as an object with default values, both in a list and as `drain`,
	// whereas the empty optional `turbo` is left out altogether.
	engine.bolts = {MakeBolt("M7"), nullptr};
	engine.curve = {{1000, 0.1f}};
	const std::string text = WriteJson(engine);
	EXPECT_EQ(text, R"({"name":"Più \"forte\"\n\u0001","ticks":638000000000000001,"pendingTab":-9,"level":0,)"
					R"("running":false,"tags":["a",""],)"
					R"("bolts":[{"name":"M7","torqueNm":12.5,"fit":3},{"name":"","torqueNm":12.5,"fit":3}],)"
					R"("curve":[{"x":1000,"y":0.1}],"drain":{"name":"","torqueNm":12.5,"fit":3},)"
					R"("paint":{"r":1,"g":0.5,"b":0,"a":1},"turn":{"x":0,"y":0,"z":0,"w":1},"spares":[]})");
	EXPECT_EQ(WriteJson(*ReadJson<Engine>(text)), text);
	EXPECT_EQ(WriteJson(*ReadJson<Engine>(WriteJson(engine, JsonStyle::Indented))), text);
}

TEST(Json, AbsentUnknownAndNullValuesKeepDefaults) {
	Engine engine;
	engine.tags = {"old"};
	// The unknown field contains a "name" that must not reach the engine. Whole values may be
	// written as 6.39E+17 or 5.0, and the new list replaces the old tags instead of adding to
	// them.
	EXPECT_TRUE(ReadJson(R"( {"later":{"x":[1,{"name":"no"}]}, "bolts":[{"name":"a"},null,{}], "pendingTab":null,
		"turbo":{}, "ticks":6.39E+17, "level":5.0, "tags":["new"]} )",
						 engine));
	EXPECT_EQ(engine.name, "");
	EXPECT_EQ(engine.pendingTab, -9);
	EXPECT_EQ(engine.ticks, 639'000'000'000'000'000);
	EXPECT_EQ(engine.level, 5);
	EXPECT_EQ(engine.tags, std::vector<std::string>{"new"});
	ASSERT_EQ(engine.bolts.size(), 3u);
	// Reads through every pointer, so the null in the list must have become a bolt with default
	// values too.
	for (const auto& bolt : engine.bolts) EXPECT_EQ(bolt->torqueNm, 12.5f);
	EXPECT_EQ(engine.drain, nullptr);
	ASSERT_TRUE(engine.turbo);
	EXPECT_EQ(engine.turbo->bar, 0.8);
}

TEST(Json, EmptyTextAndNullAreNothing) {
	for (const char* text : {"", " \n", "null"}) EXPECT_EQ(ReadJson<Engine>(text), nullptr) << text;
}

TEST(Json, FloatsReadBackIdentically) {
	// The last one lies so near the middle of two floats that reading it through a double would give the wrong one.
	for (const char* digits :
		 {"0.1", "16777217", "3.4028235e38", "1e-45", "1.00000017881393421514957253748434595763683319091796875001"}) {
		// `strtof` rounds the digits once, straight to float. Through a double, the last text
		// would first land exactly on the middle between two floats and then go to the upper one,
		// although it lies below the middle.
		const float value = std::strtof(digits, nullptr);
		const auto bolt = ReadJson<Bolt>("{\"torqueNm\":" + std::string(digits) + "}");
		EXPECT_EQ(bolt->torqueNm, value) << digits;
		EXPECT_EQ(ReadJson<Bolt>(WriteJson(*bolt))->torqueNm, value) << digits;
	}
}

TEST(Json, NeverWritesWhatItCannotRead) {
	Bolt bolt;
	bolt.torqueNm = NAN;
	// Each stray byte becomes a replacement character of its own: one for FF and two for the
	// sequence cut short after E2 82.
	bolt.name = "a\xFF\xE2\x82z è€😀\x7F";
	EXPECT_EQ(WriteJson(bolt), "{\"name\":\"a\uFFFD\uFFFD\uFFFDz è€😀\x7F\",\"torqueNm\":0,\"fit\":3}");

	Engine deep;
	// Each pass wraps the engine in one more, so the nesting ends up beyond what the reader
	// accepts, and the writer has to refuse it.
	for (int i = 0; i < MaxJsonDepth; ++i) {
		Engine outer;
		outer.spares.push_back(std::move(deep));
		deep = std::move(outer);
	}
	EXPECT_THROW(WriteJson(deep), JsonError);
}

TEST(Json, BadTextIsAnErrorThatSaysWhere) {
	// Paths count list items from zero. 1e39 is a valid number that does not fit a float, while
	// 1e999 already fails as a number. A million open brackets must end in an error and not in an
	// exhausted stack, even inside an unknown field that is merely skipped.
	const struct {
		std::string text, message;
	} cases[] = {
		{"{\"name\":\"secr", "line 1, column 14"},
		{"{\"name\":\"a\"} x", "line 1"},
		{"{\"name\":\"\xFF\"}", "UTF-8"},
		{"[]", "a list where an object belongs"},
		{R"({"bolts":[{},{"torqueNm":"12"}]})", "bolts[1].torqueNm: text where a number belongs"},
		{R"({"name":3})", "name: a number where text belongs"},
		{R"({"running":1})", "running: a number where true or false belongs"},
		{R"({"level":256})", "level: a number out of range"},
		{R"({"level":-1})", "level: a number out of range"},
		{R"({"level":1.5})", "level: a number with decimals"},
		{R"({"ticks":1e30})", "ticks: a number too large"},
		{R"({"ticks":9223372036854775808})", "ticks: a number out of range"},
		{R"({"bolts":[{"torqueNm":1e39}]})", "torqueNm: a number too large"},
		{R"({"bolts":[{"torqueNm":1e999}]})", "number overflow"},
		{std::string(1'000'000, '['), "a list where an object belongs"},
		{"{\"unknown\":" + std::string(1'000'000, '['), "nested too deeply"},
	};
	for (const auto& [text, message] : cases) EXPECT_THAT(ErrorOf(text), HasSubstr(message)) << text.substr(0, 60);
	EXPECT_THAT(ErrorOf("{\"name\":\"secr"), Not(HasSubstr("secr"))) << "texts may be secrets";
}

TEST(Json, CloneSharesNothing) {
	Engine engine;
	engine.bolts = {MakeBolt("M7"), nullptr};
	engine.turbo = Turbo{1.2};
	engine.curve = {{1, 2}, {3, 4}};
	const auto copy = Clone(engine);
	EXPECT_EQ(WriteJson(*copy), WriteJson(engine));
	copy->bolts[0]->name = "M8";
	EXPECT_EQ(engine.bolts[0]->name, "M7");
	// Needs a check of its own, because in the compared texts an empty pointer looks like a
	// default bolt.
	EXPECT_EQ(copy->bolts[1], nullptr);
}

TEST(Record, WalksItsOwnFieldsByName) {
	Engine engine;
	engine.name = "x";
	engine.drain = MakeBolt("inner");
	std::string texts, fields;
	// Visits the record's own texts only, so the name inside `drain` stays out. The text comes by
	// reference, and the appended mark changes the field itself.
	ForEachText(engine,
				[&](std::string_view name, std::string& text) { texts.append(name).append("=").append(text += "!"); });
	EXPECT_EQ(texts, "name=x!");
	ForEachField(engine, [&](std::string_view name, auto&) { fields.append(name).append(" "); });
	EXPECT_EQ(fields, "name ticks pendingTab level running tags bolts curve drain turbo paint turn spares ");
}
