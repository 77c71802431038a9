/*
 * Turns records into JSON text, fills records from such text and copies them deeply, with no code
 * per record type: everything is steered by type descriptions that give a value's kind, size and
 * inner type, and for a record the name, type and offset of its fields. Writing walks the
 * description and the value together, recursing into fields and items. Reading goes the other way:
 * the nlohmann parser raises events, and a stack of open records and lists tells where each value
 * belongs. Values are reached as untyped pointers throughout, so a description must match the
 * memory it is used on.
 */
#include "engine/core/json.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <cstring>

#include <nlohmann/json.hpp>

#include "engine/core/text.h"

namespace Torvella::Engine::Detail {

static const char* At(const void* start, size_t offset) { return static_cast<const char*>(start) + offset; }
static char* At(void* start, size_t offset) { return static_cast<char*>(start) + offset; }

// Numbers are moved as bytes: a field may be an enumeration or any of the types that have the same size.
template <class T>
static T Load(const void* value) {
	// Copying bytes instead of casting the pointer keeps this within the aliasing rules when, say,
	// an enumeration is read as the integer of its size.
	T number;
	std::memcpy(&number, value, sizeof(T));
	return number;
}
template <class T>
static void Store(void* value, T number) {
	std::memcpy(value, &number, sizeof(T));
}

/// Calls `use` with a zero of the whole-number type that `type` describes.
template <class Use>
static auto WithWholeType(const TypeInfo& type, Use&& use) {
	// The zero only carries its type: callers take `decltype` of it. The default case stands for
	// eight bytes, so a size other than 1, 2 or 4 is handled as 64 bits.
	switch (type.size) {
	case 1:
		return type.isSigned ? use(int8_t{}) : use(uint8_t{});
	case 2:
		return type.isSigned ? use(int16_t{}) : use(uint16_t{});
	case 4:
		return type.isSigned ? use(int32_t{}) : use(uint32_t{});
	default:
		return type.isSigned ? use(int64_t{}) : use(uint64_t{});
	}
}

// ---------------------------------------------------------------------------------------------- descriptions

RecordInfo::RecordInfo(std::string_view names, const void* blankRecord, std::initializer_list<Place> places)
	: blank(blankRecord) {
	fields.reserve(places.size());
	for (const Place& place : places) {
		const size_t comma = names.find(',');
		// The offset is the distance between the field's address and the start of the blank
		// record, so each address must lie inside that very record. For "x,y" the first round cuts
		// "x" at comma 1 and drops two characters; the second finds no comma, takes "y" whole and
		// leaves the names empty.
		const size_t offset = size_t(static_cast<const char*>(place.address) - static_cast<const char*>(blank));
		fields.push_back({Trim(names.substr(0, comma)), place.type, offset});
		names.remove_prefix(comma == names.npos ? names.size() : comma + 1);
	}
}

template <>
const RecordInfo& RecordOf<Vec2>() {
	// Static, because the description keeps a pointer to this blank and measures the offsets from
	// it; it has to be built before `info`.
	static const Vec2 v{0};
	static const RecordInfo info("x,y", &v, {{&TypeOf<float>, &v.x}, {&TypeOf<float>, &v.y}});
	return info;
}
template <>
const RecordInfo& RecordOf<Vec3>() {
	static const Vec3 v{0};
	static const RecordInfo info("x,y,z", &v, {{&TypeOf<float>, &v.x}, {&TypeOf<float>, &v.y}, {&TypeOf<float>, &v.z}});
	return info;
}
template <>
const RecordInfo& RecordOf<Quat>() {
	static const Quat q{1, 0, 0, 0};
	// Names and addresses are paired by position alone, so both lists must keep the same order.
	// That order is also the one in which the fields are written.
	static const RecordInfo info(
		"x,y,z,w", &q,
		{{&TypeOf<float>, &q.x}, {&TypeOf<float>, &q.y}, {&TypeOf<float>, &q.z}, {&TypeOf<float>, &q.w}});
	return info;
}
template <>
const RecordInfo& RecordOf<Colour>() {
	static const Colour c;
	static const RecordInfo info(
		"r,g,b,a", &c,
		{{&TypeOf<float>, &c.r}, {&TypeOf<float>, &c.g}, {&TypeOf<float>, &c.b}, {&TypeOf<float>, &c.a}});
	return info;
}

// ---------------------------------------------------------------------------------------------------- writing

namespace {

class Writer {
public:
	Writer(std::string& output, JsonStyle style) : text(output), indented(style == JsonStyle::Indented) {}

	void Value(const TypeInfo& type, const void* value) {
		switch (type.kind) {
		case Kind::Bool:
			text += Load<bool>(value) ? "true" : "false";
			break;
		case Kind::Whole:
			WithWholeType(type, [&](auto zero) { Number(Load<decltype(zero)>(value)); });
			break;
		case Kind::Float:
			Real(Load<float>(value));
			break;
		case Kind::Double:
			Real(Load<double>(value));
			break;
		case Kind::Text:
			Text(*static_cast<const std::string*>(value));
			break;
		case Kind::Record:
			Fields(type.record(), value);
			break;
		case Kind::List:
			Items(type, value);
			break;
		case Kind::Shared:
			// A missing record is written from the blank of its type, so the inner type has to be
			// a record. A type whose blank holds a missing shared record of its own type would go
			// on until `Open` raises the depth error.
			Value(*type.inner, type.count(value) ? type.first(value) : type.inner->record().blank);
			break;
		case Kind::Optional:
			if (type.count(value))
				Value(*type.inner, type.first(value));
			else
				text += "null";
			break;
		}
	}

private:
	void Fields(const RecordInfo& record, const void* value) {
		Open('{');
		bool any = false;
		for (const FieldInfo& field : record.fields) {
			const void* content = At(value, field.offset);
			// An absent optional field is skipped before `Next`, so it leaves no stray comma. In a
			// list the item can't be skipped without shifting the others, so there `Value` writes
			// `null`.
			if (field.type->kind == Kind::Optional && !field.type->count(content)) continue;
			Next(any);
			text += '"';
			text += field.name;
			text += indented ? "\": " : "\":";
			Value(*field.type, content);
		}
		Close('}', any);
	}

	void Items(const TypeInfo& type, const void* list) {
		Open('[');
		bool any = false;
		const size_t count = type.count(list);
		const void* first = type.first(list);
		for (size_t i = 0; i < count; ++i) {
			Next(any);
			Value(*type.inner, At(first, i * type.inner->size));
		}
		Close(']', any);
	}

	void Open(char bracket) {
		// The 64th level is still written and the 65th raises, the same limit as in
		// `Reader::Enter`: nesting that can be written can also be read.
		if (++depth > MaxJsonDepth) throw JsonError("JSON: records nested too deeply to be written");
		text += bracket;
	}
	void Next(bool& any) {
		if (any) text += ',';
		any = true;
		if (indented) NewLine();
	}
	void Close(char bracket, bool any) {
		--depth;
		// Without content the bracket closes on the same line, giving "{}" or "[]" in the indented
		// style too.
		if (any && indented) NewLine();
		text += bracket;
	}
	void NewLine() {
		text += '\n';
		text.append(size_t(depth) * 2, ' ');
	}

	template <class T>
	void Number(T number) {
		// The longest results fit with room to spare: a 64-bit whole number needs at most 20
		// characters, the shortest form of a double at most 24.
		char digits[40];
		text.append(digits, std::to_chars(digits, std::end(digits), number).ptr);
	}
	template <class T>
	void Real(T number) {
		// JSON has no NaN or infinity. Negative zero also equals 0 and so loses its sign.
		if (number == 0 || !std::isfinite(number))
			text += '0';
		else
			Number(number);
	}

	// Plain characters are not copied singly but as runs, flushed when something must be replaced.
	// For a"b the quote at 1 flushes "a", its escape follows, `written` becomes 2, and the last
	// append brings "b".
	void Text(const std::string& content) {
		text += '"';
		size_t written = 0; // everything before it is in the text
		for (size_t i = 0; i < content.size();) {
			const unsigned char c = static_cast<unsigned char>(content[i]);
			if (c >= 0x20 && c < 0x80 && c != '"' && c != '\\') {
				++i;
				continue;
			}
			const size_t start = i;
			// A well-formed character stays in the run, `i` having been moved past it. Broken
			// bytes give U+FFFD and are replaced; a genuine U+FFFD takes the same way and comes
			// out unchanged.
			if (c >= 0x80 && NextCodePoint(content, i) != 0xFFFD) continue;
			text.append(content, written, start - written);
			if (c >= 0x80)
				text += "\uFFFD";
			else
				Escape(content[i++]);
			written = i;
		}
		text.append(content, written);
		text += '"';
	}
	void Escape(char c) {
		static constexpr char Hex[] = "0123456789abcdef";
		switch (c) {
		case '"':
			text += "\\\"";
			break;
		case '\\':
			text += "\\\\";
			break;
		case '\n':
			text += "\\n";
			break;
		case '\r':
			text += "\\r";
			break;
		case '\t':
			text += "\\t";
			break;
		default:
			text.append("\\u00").append({Hex[c >> 4], Hex[c & 15]});
			break;
		}
	}

	std::string& text;
	bool indented;
	int depth = 0;
};

} // namespace

std::string Write(const TypeInfo& type, const void* value, JsonStyle style) {
	// Careers are written again and again: the buffer keeps its room, which spares most of the time.
	static thread_local std::string buffer;
	// Clearing at the start also drops what a call ended by an exception left behind. The caller
	// gets a copy, and each thread has a buffer of its own.
	buffer.clear();
	Writer(buffer, style).Value(type, value);
	return buffer;
}

// ---------------------------------------------------------------------------------------------------- reading

namespace {

/// Where a value goes. Without a type it is skipped: it belongs to an unknown key.
struct Slot {
	const TypeInfo* type = nullptr;
	void* value = nullptr;
};

/// Takes the parser's events and puts the values straight into the records.
class Reader {
public:
	Reader(const TypeInfo& type, void* value) : root{&type, value} {}

	bool foundNothing = false; // the whole text is `null`

	// What the parser calls; the names are its own.
	bool null() {
		// In a record nothing needs doing, as the next key moves on by itself. In a list `null`
		// still counts as an item: an optional one is added but stays absent, a shared one is made
		// with its initial values.
		if (depth == 0)
			foundNothing = true;
		else if (levels[depth - 1].slot.type && levels[depth - 1].slot.type->kind == Kind::List)
			Unwrap(NextSlot(), false);
		return true;
	}
	bool boolean(bool value) {
		// Every value event asks for its slot first, even if the value then turns out not to fit,
		// because that is what counts list items. Returning true without a type lets the parser go
		// on past an unknown key.
		const Slot slot = Unwrap(NextSlot());
		if (!slot.type) return true;
		if (slot.type->kind != Kind::Bool) Mismatch(slot, "true or false");
		Store(slot.value, value);
		return true;
	}
	bool number_integer(int64_t value) { return Whole(value); }
	bool number_unsigned(uint64_t value) { return Whole(value); }
	bool number_float(double value, const std::string& digits) {
		const Slot slot = Unwrap(NextSlot());
		if (!slot.type) return true;
		switch (slot.type->kind) {
		case Kind::Double:
			Store(slot.value, value);
			break;
		case Kind::Float: {
			float exact = float(value); // the double is already rounded once, so read the digits again
			// Outside the range of a float, `from_chars` leaves `exact` as the cast made it: 1e39
			// is infinite and fails below, 1e-50 is zero and is stored.
			std::from_chars(digits.data(), digits.data() + digits.size(), exact);
			if (!std::isfinite(exact)) Fail("a number too large for its field");
			Store(slot.value, exact);
			break;
		}
		case Kind::Whole:
			if (value != std::trunc(value)) Fail("a number with decimals where a whole one belongs");
			// The bounds come before the casts because converting a double that the integer can't
			// hold is undefined. "5.0" passes as an unsigned 5, and `StoreWhole` then checks it
			// against the field's own size.
			if (value >= -0x1p63 && value < 0)
				StoreWhole(slot, int64_t(value));
			else if (value >= 0 && value < 0x1p64)
				StoreWhole(slot, uint64_t(value));
			else
				Fail("a number too large for its field");
			break;
		default:
			Mismatch(slot, "a number");
		}
		return true;
	}
	bool string(std::string& value) {
		const Slot slot = Unwrap(NextSlot());
		if (!slot.type) return true;
		if (slot.type->kind != Kind::Text) Mismatch(slot, "text");
		*static_cast<std::string*>(slot.value) = value;
		return true;
	}
	bool binary(nlohmann::json::binary_t&) { return false; } // never in a text

	bool start_object(size_t) {
		const Slot slot = Unwrap(NextSlot());
		if (slot.type && slot.type->kind != Kind::Record) Mismatch(slot, "an object");
		// An object under an unknown key is entered too, without a type, so that `end_object`
		// finds its level and everything inside is skipped.
		Enter(slot);
		return true;
	}
	bool key(const std::string& name) {
		Level& level = levels[depth - 1];
		if (!level.slot.type) return true;
		// Nearly always the keys come in the order of the fields.
		const std::vector<FieldInfo>& fields = level.slot.type->record().fields;
		// The search starts after the last known field and wraps around. With x, y, z and x just
		// read, it starts at 1 and finds "y" at once; after z it starts at 3, which is 0 again. An
		// unknown key leaves `field` alone, so the guess survives it. A key that comes twice is
		// found twice, and its later value is stored over the earlier.
		const size_t expected = level.field ? size_t(level.field - fields.data()) + 1 : 0;
		level.unknownKey = false;
		for (size_t i = 0; i < fields.size(); ++i) {
			const size_t candidate = (expected + i) % fields.size();
			if (fields[candidate].name != name) continue;
			level.field = &fields[candidate];
			return true;
		}
		level.unknownKey = true;
		return true;
	}
	bool end_object() { return --depth, true; }

	bool start_array(size_t) {
		const Slot slot = Unwrap(NextSlot());
		if (slot.type && slot.type->kind != Kind::List) Mismatch(slot, "a list");
		// The list in the text replaces the items the record was made with instead of adding to
		// them.
		if (slot.type) slot.type->resize(slot.value, 0);
		Enter(slot);
		return true;
	}
	bool end_array() { return --depth, true; }

	bool parse_error(size_t, const std::string&, const nlohmann::json::exception& error) {
		// The parser's own words, without its tag and without a piece of the text, which may be a secret.
		std::string_view words = error.what();
		if (const size_t tag = words.find("] "); tag != words.npos) words.remove_prefix(tag + 2);
		// The words end at whichever marker comes first; when neither is found, both positions are
		// `npos` and the whole message stays.
		throw JsonError("JSON: " +
						ValidUtf8(words.substr(0, std::min(words.find("; last read"), words.find(" parsing '")))));
	}

private:
	struct Level {
		Slot slot;                        // the record or list being filled
		const FieldInfo* field = nullptr; // that of the last known key
		bool unknownKey = false;          // the last key was not one of the record's
		size_t count = 0;                 // items so far
	};

	/// The place of the value that comes now; in a list, a new item.
	Slot NextSlot() {
		if (depth == 0) return root;
		Level& level = levels[depth - 1];
		if (!level.slot.type || level.unknownKey) return {};
		if (level.slot.type->kind == Kind::Record)
			return {level.field->type, At(level.slot.value, level.field->offset)};
		// Growing may move the items, so the start is taken anew each time. Levels further in
		// point into the newest item, which holds because this list grows again only after they
		// have been left.
		void* first = level.slot.type->resize(level.slot.value, ++level.count);
		return {level.slot.type->inner, At(first, (level.count - 1) * level.slot.type->inner->size)};
	}

	/// Goes into shared and optional values, which are made when they are missing.
	static Slot Unwrap(Slot slot, bool makeOptional = true) {
		// A loop, since wrappers may be nested. The slot returned is never shared, and is optional
		// only when `makeOptional` is false.
		while (slot.type && (slot.type->kind == Kind::Shared || (slot.type->kind == Kind::Optional && makeOptional)))
			slot = {slot.type->inner, slot.type->resize(slot.value, 1)};
		return slot;
	}

	void Enter(Slot slot) {
		if (depth == MaxJsonDepth) Fail("nested too deeply");
		levels[depth++] = {.slot = slot};
	}

	template <class T>
	bool Whole(T value) {
		const Slot slot = Unwrap(NextSlot());
		if (!slot.type) return true;
		switch (slot.type->kind) {
		case Kind::Whole:
			StoreWhole(slot, value);
			break;
		case Kind::Float:
			Store(slot.value, float(value));
			break;
		case Kind::Double:
			Store(slot.value, double(value));
			break;
		default:
			Mismatch(slot, "a number");
		}
		return true;
	}
	template <class T>
	void StoreWhole(Slot slot, T value) {
		WithWholeType(*slot.type, [&](auto zero) {
			using Field = decltype(zero);
			// Compares by value across signedness: 300 or -1 fails for an unsigned byte, where a
			// plain cast would store 44 or 255.
			if (!std::in_range<Field>(value)) Fail("a number out of range for its field");
			Store(slot.value, Field(value));
		});
	}

	[[noreturn]] void Mismatch(Slot slot, const std::string& found) {
		// Indexed by the number of the `Kind`, so the order must follow that enumeration. Shared
		// and optional need no entry, as `Unwrap` has gone through them before.
		static constexpr const char* Wanted[] = {"true or false", "a whole number", "a number", "a number",
												 "text",          "an object",      "a list"};
		Fail(found + " where " + Wanted[int(slot.type->kind)] + " belongs");
	}
	[[noreturn]] void Fail(const std::string& what) {
		std::string path;
		// Builds the path from the outermost level inwards. A field `items` whose third item has a
		// bad `x` gives "items", then "[2]" from a count of 3, then ".x". It stops at an unknown
		// key, below which no fields are known.
		for (int i = 0; i < depth; ++i) {
			const Level& level = levels[i];
			if (!level.slot.type || level.unknownKey) break;
			if (level.slot.type->kind == Kind::List)
				path += '[' + std::to_string(level.count ? level.count - 1 : 0) + ']';
			else if (level.field)
				path.append(path.empty() ? "" : ".").append(level.field->name);
		}
		throw JsonError("JSON: " + (path.empty() ? "" : path + ": ") + what);
	}

	Slot root;
	int depth = 0;
	Level levels[MaxJsonDepth];
};

} // namespace

bool Read(std::string_view text, const TypeInfo& type, void* value) {
	if (Trim(text).empty()) return false;
	Reader reader(type, value);
	// The result can be ignored: malformed text and unfitting values leave as a JsonError, thrown
	// through the parser.
	nlohmann::json::sax_parse(text.data(), text.data() + text.size(), &reader);
	return !reader.foundNothing;
}

// ---------------------------------------------------------------------------------------------------- copying

void Copy(const TypeInfo& type, const void* from, void* to) {
	switch (type.kind) {
	case Kind::Text:
		*static_cast<std::string*>(to) = *static_cast<const std::string*>(from);
		break;
	case Kind::Record:
		for (const FieldInfo& field : type.record().fields)
			Copy(*field.type, At(from, field.offset), At(to, field.offset));
		break;
	case Kind::Shared:
		// Lets go of the target's record first, so that the `resize` below makes a new one. `from`
		// and `to` must therefore be different places.
		type.resize(to, 0);
		[[fallthrough]]; // never into a record that others may hold
	case Kind::Optional:
	case Kind::List: {
		// One path serves all three kinds: shared and optional count 0 or 1, a list any number.
		// With 0 the target is emptied and the loop doesn't run.
		const size_t count = type.count(from), step = type.inner->size;
		void* first = type.resize(to, count);
		for (size_t i = 0; i < count; ++i) Copy(*type.inner, At(type.first(from), i * step), At(first, i * step));
		break;
	}
	default:
		// Left are truth values and numbers, which own nothing and can be copied as bytes.
		std::memcpy(to, from, type.size);
	}
}

} // namespace Torvella::Engine::Detail
