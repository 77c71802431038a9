#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

/// The online layer's own JSON: requests are put together as text with `Q`, replies are read into a tree. Lenient where
/// the record reader (engine/core/json.h) is strict; `Serialize` turns a part of a reply into text for that one.
namespace Torvella::Cloud {

struct JsonEntry;

/// A value of a reply: none (`null`), a text, a number, true or false, a list, or an object.
struct JsonValue {
	using List = std::vector<JsonValue>;
	using Object = std::vector<JsonEntry>; // in the order in which each key first came

	std::variant<std::monostate, std::string, double, bool, List, Object> content;

	bool IsNone() const { return std::holds_alternative<std::monostate>(content); }
	bool IsList() const { return std::holds_alternative<List>(content); }
	bool IsObject() const { return std::holds_alternative<Object>(content); }
	std::span<const JsonValue> Items() const;                // of a list; nothing for any other value
	std::span<const JsonEntry> Entries() const;              // of an object; nothing for any other value
	const JsonValue& operator[](std::string_view key) const; // none when this is no object or lacks the key
};
struct JsonEntry {
	std::string key;
	JsonValue value;
};

namespace MiniJson {

/// Nothing when the text is cut off inside a list or object, has a broken escape or is nested too deeply. Anything else
/// gives a value, however malformed: an unknown word reads as 0, an empty text as none.
std::optional<JsonValue> Parse(std::string_view text);

std::optional<std::string> Str(const JsonValue& object, std::string_view key); // numbers as text, too
double Num(const JsonValue& object, std::string_view key);                     // 0 for what is no number
int Int(const JsonValue& object, std::string_view key);      // `Num` without decimals, held within the type's range
int64_t Long(const JsonValue& object, std::string_view key); // the same
bool Bool(const JsonValue& object, std::string_view key);
bool Has(const JsonValue& object, std::string_view key); // there, and not null

std::string Q(std::string_view text); // as a JSON string, with its quotes
std::string Serialize(const JsonValue& value);
void Quote(std::string& output, std::string_view text); // `Q` at the end of `output`
void Write(std::string& output, const JsonValue& value);

} // namespace MiniJson

} // namespace Torvella::Cloud
