#pragma once

#include <array>
#include <cstddef>
#include <string_view>
#include <type_traits>

/// Records: plain structs whose fields are named once more, in declaration order. That one list serves reading and
/// writing JSON (json.h), deep copies and walking the text fields.
///
///     struct InventoryItem : SharedRecord {
///         std::string uid;
///         float wearPct = 0; // 0..100
///         RECORD_FIELDS(uid, wearPct)
///     };
///
/// Field names and their order are a file format: stored careers and other players' games read them.
/// A field may be a bool, whole number, float, double, text, enumeration (stored as its number), Vec2, Vec3, Quat,
/// Colour, another record, a std::shared_ptr or std::optional of a record, or a std::vector of any of these but bool.
#define RECORD_FIELDS(...)                                                                                             \
	static constexpr std::string_view RecordFieldNames = #__VA_ARGS__;                                                 \
	template <class Visitor>                                                                                           \
	decltype(auto) VisitFields(Visitor&& visitor) {                                                                    \
		return visitor(__VA_ARGS__);                                                                                   \
	}                                                                                                                  \
	template <class Visitor>                                                                                           \
	decltype(auto) VisitFields(Visitor&& visitor) const {                                                              \
		return visitor(__VA_ARGS__);                                                                                   \
	}

namespace Torvella::Engine {

template <class T>
concept Record = requires {
	T::RecordFieldNames;
};

/// Base of records that others hold by reference (through std::shared_ptr): they have no C++ copy, so that nobody edits
/// a copy by accident. `Clone` in json.h makes a deep copy on purpose.
struct SharedRecord {
	SharedRecord() = default;
	SharedRecord(const SharedRecord&) = delete;
	SharedRecord& operator=(const SharedRecord&) = delete;
	SharedRecord(SharedRecord&&) = default;
	SharedRecord& operator=(SharedRecord&&) = default;
};

/// Number of names in a record's list.
constexpr size_t CountFieldNames(std::string_view list) {
	size_t count = 1;
	for (char c : list) count += c == ',';
	return count;
}

/// The names of T's fields, in order.
template <Record T>
constexpr auto FieldNames() {
	std::array<std::string_view, CountFieldNames(T::RecordFieldNames)> names;
	std::string_view rest = T::RecordFieldNames;
	for (auto& name : names) {
		const size_t comma = rest.find(',');
		name = rest.substr(0, comma);
		while (!name.empty() && (name.front() == ' ' || name.front() == '\t' || name.front() == '\n'))
			name.remove_prefix(1);
		while (!name.empty() && (name.back() == ' ' || name.back() == '\t' || name.back() == '\n'))
			name.remove_suffix(1);
		rest.remove_prefix(comma == rest.npos ? rest.size() : comma + 1);
	}
	return names;
}

/// Calls `visit(name, field)` for every field of the record, in order.
template <class T, class Visit>
requires Record<std::remove_const_t<T>>
void ForEachField(T& record, Visit&& visit) {
	static constexpr auto names = FieldNames<std::remove_const_t<T>>();
	record.VisitFields([&](auto&... fields) {
		size_t index = 0;
		(visit(names[index++], fields), ...);
	});
}

} // namespace Torvella::Engine
