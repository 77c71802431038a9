#pragma once

#include <cstddef>
#include <cstdint>
#include <initializer_list>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "engine/core/maths.h"
#include "engine/core/record.h"

/// Behind json.h. Every type is described by a small table; one plain writer, reader and copier in json.cpp work on
/// those tables, so that a record costs next to no compile time.
namespace Torvella::Engine::Detail {

enum class Kind : uint8_t {
	Bool,
	Whole, // also enumerations
	Float,
	Double,
	Text,
	Record,
	List,
	Shared,  // std::shared_ptr: none or one record
	Optional // std::optional: none or one value
};

struct RecordInfo;

struct TypeInfo {
	Kind kind;
	bool isSigned = false; // whole numbers only
	size_t size = 0;       // bytes, also the step from item to item in a list

	const RecordInfo& (*record)() = nullptr; // records only

	// What holds other values: lists, shared and optional ones.
	const TypeInfo* inner = nullptr;
	size_t (*count)(const void* holder) = nullptr;
	const void* (*first)(const void* holder) = nullptr;
	void* (*resize)(void* holder, size_t count) = nullptr; // keeps what is there; returns the first item
};

struct FieldInfo {
	std::string_view name;
	const TypeInfo* type;
	size_t offset; // bytes from the start of the record
};

struct RecordInfo {
	struct Place {
		const TypeInfo* type;
		const void* address; // of the field in the blank record
	};
	RecordInfo(std::string_view names, const void* blank, std::initializer_list<Place> places);

	std::vector<FieldInfo> fields;
	const void* blank; // a record as it is made: written where a shared one is missing
};

template <class T>
constexpr TypeInfo Describe();
template <class T>
inline constexpr TypeInfo TypeOf = Describe<T>();

template <class T>
const RecordInfo& RecordOf() {
	static const RecordInfo info = [] {
		const T& blank = *new T(); // never freed: the game may still save while it ends
		return blank.VisitFields([&](const auto&... fields) {
			return RecordInfo(T::RecordFieldNames, &blank,
							  {{&TypeOf<std::remove_cvref_t<decltype(fields)>>, &fields}...});
		});
	}();
	return info;
}
template <>
const RecordInfo& RecordOf<Vec2>();
template <>
const RecordInfo& RecordOf<Vec3>();
template <>
const RecordInfo& RecordOf<Quat>();
template <>
const RecordInfo& RecordOf<Colour>();

/// How to reach the values in a std::vector, std::shared_ptr or std::optional.
template <class Holder>
struct Access;

template <class T>
struct Access<std::vector<T>> {
	static_assert(!std::is_same_v<T, bool>, "std::vector<bool> has no addressable items: store whole numbers");
	using Inner = T;
	static constexpr Kind HolderKind = Kind::List;
	static size_t Count(const void* holder) { return static_cast<const std::vector<T>*>(holder)->size(); }
	static const void* First(const void* holder) { return static_cast<const std::vector<T>*>(holder)->data(); }
	static void* Resize(void* holder, size_t count) {
		auto& list = *static_cast<std::vector<T>*>(holder);
		list.resize(count);
		return list.data();
	}
};

template <class T>
struct Access<std::shared_ptr<T>> {
	using Inner = T;
	static constexpr Kind HolderKind = Kind::Shared;
	static size_t Count(const void* holder) { return *static_cast<const std::shared_ptr<T>*>(holder) ? 1 : 0; }
	static const void* First(const void* holder) { return static_cast<const std::shared_ptr<T>*>(holder)->get(); }
	static void* Resize(void* holder, size_t count) {
		auto& pointer = *static_cast<std::shared_ptr<T>*>(holder);
		if (count == 0)
			pointer = nullptr;
		else if (!pointer)
			pointer = std::make_shared<T>();
		return pointer.get();
	}
};

template <class T>
struct Access<std::optional<T>> {
	using Inner = T;
	static constexpr Kind HolderKind = Kind::Optional;
	static size_t Count(const void* holder) { return *static_cast<const std::optional<T>*>(holder) ? 1 : 0; }
	static const void* First(const void* holder) { return &**static_cast<const std::optional<T>*>(holder); }
	static void* Resize(void* holder, size_t count) {
		auto& value = *static_cast<std::optional<T>*>(holder);
		if (count == 0)
			value.reset();
		else if (!value)
			value.emplace();
		return count ? &*value : nullptr;
	}
};

template <class T>
concept Holder = requires {
	Access<T>::HolderKind;
};

template <class T>
constexpr TypeInfo Describe() {
	if constexpr (std::is_enum_v<T>)
		return Describe<std::underlying_type_t<T>>();
	else if constexpr (std::is_same_v<T, bool>)
		return {.kind = Kind::Bool, .size = sizeof(T)};
	else if constexpr (std::is_integral_v<T>)
		return {.kind = Kind::Whole, .isSigned = std::is_signed_v<T>, .size = sizeof(T)};
	else if constexpr (std::is_same_v<T, float>)
		return {.kind = Kind::Float, .size = sizeof(T)};
	else if constexpr (std::is_same_v<T, double>)
		return {.kind = Kind::Double, .size = sizeof(T)};
	else if constexpr (std::is_same_v<T, std::string>)
		return {.kind = Kind::Text, .size = sizeof(T)};
	else if constexpr (Holder<T>)
		return {.kind = Access<T>::HolderKind,
				.size = sizeof(T),
				.inner = &TypeOf<typename Access<T>::Inner>,
				.count = Access<T>::Count,
				.first = Access<T>::First,
				.resize = Access<T>::Resize};
	else {
		static_assert(Record<T> || std::is_same_v<T, Vec2> || std::is_same_v<T, Vec3> || std::is_same_v<T, Quat> ||
						  std::is_same_v<T, Colour>,
					  "not a type that a record can hold: see record.h");
		return {.kind = Kind::Record, .size = sizeof(T), .record = RecordOf<T>};
	}
}

std::string Write(const TypeInfo& type, const void* value, JsonStyle style);
bool Read(std::string_view text, const TypeInfo& type, void* value);
void Copy(const TypeInfo& type, const void* from, void* to);

} // namespace Torvella::Engine::Detail

namespace Torvella::Engine {

template <class T>
std::string WriteJson(const T& record, JsonStyle style) {
	return Detail::Write(Detail::TypeOf<T>, &record, style);
}

template <class T>
bool ReadJson(std::string_view text, T& record) {
	return Detail::Read(text, Detail::TypeOf<T>, &record);
}

template <class T>
std::shared_ptr<T> ReadJson(std::string_view text) {
	auto record = std::make_shared<T>();
	return ReadJson(text, *record) ? record : nullptr;
}

template <class T>
std::shared_ptr<T> Clone(const T& record) {
	auto copy = std::make_shared<T>();
	Detail::Copy(Detail::TypeOf<T>, &record, copy.get());
	return copy;
}

template <class T, class Visit>
void ForEachText(T& record, Visit&& visit) {
	for (const Detail::FieldInfo& field : Detail::RecordOf<T>().fields) {
		if (field.type->kind != Detail::Kind::Text) continue;
		visit(field.name, *reinterpret_cast<std::string*>(reinterpret_cast<char*>(&record) + field.offset));
	}
}

} // namespace Torvella::Engine
