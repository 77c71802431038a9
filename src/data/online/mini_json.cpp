/*
 * Turns the text of a reply into a tree of JsonValue and writes such trees, or single strings,
 * back as JSON. Parse runs a recursive Parser that moves one position through the text, and a
 * JsonError raised at any depth ends there as an empty result. The getters look a key up in an
 * object and fall back to a default when the value is missing or of another type. Serialize and Q
 * collect their output through Write and Quote, which append to one string.
 */
#include "data/online/mini_json.h"

#include <charconv>
#include <limits>
#include <unordered_map>

#include "engine/core/format.h"
#include "engine/core/json.h"
#include "engine/core/text.h"

namespace Torvella::Cloud {

using Engine::JsonError;

// The span points into this value, so it is good only while the value lives and its list is
// unchanged.
std::span<const JsonValue> JsonValue::Items() const {
	const List* list = std::get_if<List>(&content);
	return list ? std::span(*list) : std::span<const JsonValue>();
}

std::span<const JsonEntry> JsonValue::Entries() const {
	const Object* object = std::get_if<Object>(&content);
	return object ? std::span(*object) : std::span<const JsonEntry>();
}

const JsonValue& JsonValue::operator[](std::string_view key) const {
	// Static, so that the reference returned for a missing key stays valid. Lookups can therefore
	// be chained: in reply["user"]["id"] a missing "user" gives none, and so does the "id" of
	// that.
	static const JsonValue none;
	const auto entries = Entries();
	const auto found = std::ranges::find(entries, key, &JsonEntry::key);
	return found == entries.end() ? none : found->value;
}

namespace {

// Unicode white space, which is wider than the four blanks of the JSON standard.
bool IsBlank(uint32_t c) {
	return c == ' ' || (c >= '\t' && c <= '\r') || c == 0x85 || c == 0xA0 || c == 0x1680 ||
		   (c >= 0x2000 && c <= 0x200A) || c == 0x2028 || c == 0x2029 || c == 0x202F || c == 0x205F || c == 0x3000;
}

/// Reads values one after the other. Raises JsonError where the text can't be read at all.
class Parser {
public:
	explicit Parser(std::string_view text) : text(text) {}

	// The first character decides the kind, and whatever fits nothing else is tried as a number.
	// An unknown word is not skipped: in [abc,1] the list gets a 0, takes the "a" for its end and
	// never reaches the 1.
	JsonValue Value() {
		SkipBlanks();
		if (at == text.size()) return {};
		switch (text[at]) {
		case '"':
			return {String()};
		case '[':
			return Nested([this] { return JsonValue{List()}; });
		case '{':
			return Nested([this] { return JsonValue{Object()}; });
		}
		if (Skip("true")) return {true};
		if (Skip("false")) return {false};
		if (Skip("null")) return {};
		return {Number()};
	}

private:
	template <class Read>
	JsonValue Nested(const Read& read) {
		// Lists and objects call Value again for their contents, so the limit bounds the use of
		// the stack. The count isn't put back on an error, because the parser is given up then.
		if (++depth > Engine::MaxJsonDepth) throw JsonError("nested too deeply");
		++at; // the bracket
		SkipBlanks();
		JsonValue value = read();
		--depth;
		return value;
	}

	JsonValue::List List() {
		JsonValue::List items;
		// Without this test "[]" would go on to Value, which finds no digits before the bracket
		// and would add a 0.
		if (Peek() == ']') return ++at, items;
		do {
			items.push_back(Value());
			SkipBlanks();
		} while (Take() == ',');
		return items;
	}

	JsonValue::Object Object() {
		JsonValue::Object entries;
		if (Peek() == '}') return ++at, entries;
		// Maps each key to its index in `entries`, since the entries themselves may move as the
		// vector grows. {"a":1,"b":2,"a":3} gives a = 3, then b = 2.
		std::unordered_map<std::string, size_t> places; // a key that comes again keeps its place
		do {
			SkipBlanks();
			const std::string key = String();
			SkipBlanks();
			// Whatever stands here is taken as the colon.
			Take(); // the colon
			JsonValue value = Value();
			const auto [place, isNew] = places.try_emplace(key, entries.size());
			if (isNew)
				entries.push_back({key, std::move(value)});
			else
				entries[place->second].value = std::move(value);
			SkipBlanks();
		} while (Take() == ',');
		return entries;
	}

	// Takes the whole run of characters that can occur in a number and leaves it to ParseDouble
	// whether they form one. From "-12.5,3" it reads -12.5 and stops at the comma.
	double Number() {
		const size_t end = std::min(text.find_first_not_of("+-0123456789.eE", at), text.size());
		const std::string_view digits = text.substr(at, end - at);
		at = end;
		return Engine::ParseDouble(digits).value_or(0);
	}

	// A missing closing quote is no error here: the string ends with the text. Inside a list or
	// object the next Peek then raises one.
	std::string String() {
		std::string result;
		if (at < text.size()) ++at; // the quote
		while (at < text.size()) {
			const char c = text[at++];
			if (c == '"') break;
			if (c == '\\')
				Escape(result);
			else
				result += c;
		}
		return result;
	}

	void Escape(std::string& result) {
		// The two texts pair up by position: "n" is third in the first, the line feed third in the
		// second. Other characters stand for themselves, which covers the quote, the backslash and
		// the slash.
		constexpr std::string_view Letters = "bfnrt", Meanings = "\b\f\n\r\t";
		const char c = Take();
		const size_t known = Letters.find(c);
		if (c == 'u')
			result += CodeUnits();
		else
			result += known == Letters.npos ? c : Meanings[known];
	}

	/// Escapes by number in a row: two of them may be the halves of one character.
	std::string CodeUnits() {
		std::u16string units;
		do {
			uint16_t unit = 0;
			const std::string_view digits = text.substr(at, 4);
			const char* end = digits.data() + digits.size();
			// from_chars is content with fewer digits, so its end is checked too: "00g9" stops at
			// the "g" and is refused.
			if (digits.size() < 4 || std::from_chars(digits.data(), end, unit, 16).ptr != end)
				throw JsonError("a broken escape");
			units += char16_t(unit);
			at += 4;
		} while (Skip("\\u"));
		return Engine::FromUtf16(units);
	}

	void SkipBlanks() {
		// A blank may take several bytes. `next` runs ahead by one character and `at` follows only
		// once that was a blank, so it stops on the first other character.
		for (size_t next = at; next < text.size() && IsBlank(Engine::NextCodePoint(text, next));) at = next;
	}
	// Moves on only when the word matches, so the caller can try one after the other.
	bool Skip(std::string_view word) {
		if (!text.substr(at).starts_with(word)) return false;
		at += word.size();
		return true;
	}
	char Peek() const {
		if (at == text.size()) throw JsonError("cut off");
		return text[at];
	}
	char Take() {
		const char c = Peek();
		++at;
		return c;
	}

	std::string_view text;
	// Never beyond text.size(): substr would then raise std::out_of_range, which Parse doesn't
	// catch.
	size_t at = 0;
	int depth = 0;
};

/// Truncated toward zero; beyond the type's range, the nearest number in it.
template <class Whole>
Whole Truncate(double number) {
	// The largest int64_t has no exact double, but its successor 2^63 has, so the test is made
	// against that. For int, 3e9 gives 2147483647 and -2.9 gives -2. Converting a number outside
	// the range would be undefined.
	constexpr double Min = double(std::numeric_limits<Whole>::min()); // a power of two, and so is the end of the range
	if (number >= -Min) return std::numeric_limits<Whole>::max();
	return number <= Min ? std::numeric_limits<Whole>::min() : Whole(number);
}

/// Calls `write` for every item, with commas between them.
template <class Items, class WriteItem>
void WriteSeries(std::string& output, char open, const Items& items, char close, const WriteItem& write) {
	output += open;
	for (const auto& item : items) {
		// Compares addresses, not values, so equal items still get their commas.
		if (&item != &items.front()) output += ',';
		write(item);
	}
	output += close;
}

} // namespace

// Text after the first value is ignored. The tree owns its strings and doesn't depend on `text`
// afterwards.
std::optional<JsonValue> MiniJson::Parse(std::string_view text) {
	try {
		return Parser(text).Value();
	} catch (const JsonError&) {
		return std::nullopt;
	}
}

// Flags come out capitalised here, unlike in Write; lists and objects come as their JSON.
std::optional<std::string> MiniJson::Str(const JsonValue& object, std::string_view key) {
	const JsonValue& value = object[key];
	if (value.IsNone()) return std::nullopt;
	if (const auto* text = std::get_if<std::string>(&value.content)) return *text;
	if (const auto* flag = std::get_if<bool>(&value.content)) return *flag ? "True" : "False";
	return Serialize(value);
}

// Nothing is converted: the text "5" gives 0.
double MiniJson::Num(const JsonValue& object, std::string_view key) {
	const auto* number = std::get_if<double>(&object[key].content);
	return number ? *number : 0;
}
int MiniJson::Int(const JsonValue& object, std::string_view key) { return Truncate<int>(Num(object, key)); }
// The number has passed through a double, so whole numbers are exact only up to 2^53.
int64_t MiniJson::Long(const JsonValue& object, std::string_view key) { return Truncate<int64_t>(Num(object, key)); }

bool MiniJson::Bool(const JsonValue& object, std::string_view key) {
	const auto* flag = std::get_if<bool>(&object[key].content);
	return flag && *flag;
}

bool MiniJson::Has(const JsonValue& object, std::string_view key) { return !object[key].IsNone(); }

std::string MiniJson::Q(std::string_view text) {
	std::string output;
	Quote(output, text);
	return output;
}

std::string MiniJson::Serialize(const JsonValue& value) {
	std::string output;
	Write(output, value);
	return output;
}

void MiniJson::Quote(std::string& output, std::string_view text) {
	constexpr std::string_view Special = "\t\n\r\"\\", Written = "tnr\"\\";
	output += '"';
	for (const char c : text) {
		if (const size_t place = Special.find(c); place != Special.npos)
			output.append({'\\', Written[place]});
		else if (static_cast<unsigned char>(c) < 32)
			output.append("\\u00").append({c < 16 ? '0' : '1', "0123456789abcdef"[c % 16]});
		else
			output += c;
	}
	output += '"';
}

void MiniJson::Write(std::string& output, const JsonValue& value) {
	if (const auto* text = std::get_if<std::string>(&value.content))
		Quote(output, *text);
	else if (const auto* number = std::get_if<double>(&value.content))
		output += Engine::ShortestText(*number);
	else if (const auto* flag = std::get_if<bool>(&value.content))
		output += *flag ? "true" : "false";
	else if (value.IsList())
		WriteSeries(output, '[', value.Items(), ']', [&](const JsonValue& item) { Write(output, item); });
	else if (value.IsObject())
		WriteSeries(output, '{', value.Entries(), '}', [&](const JsonEntry& entry) {
			Quote(output, entry.key);
			output += ':';
			Write(output, entry.value);
		});
	else
		output += "null";
}

} // namespace Torvella::Cloud
