#pragma once

#include <memory>
#include <stdexcept>
#include <string>
#include <string_view>

#include "engine/core/record.h"

/// Records (record.h) as JSON text.
///
/// Writing: every field in order, UTF-8 as it is, no NaN or infinity (written as 0); a missing shared record is written
/// as a new one, an absent optional record is left out. Reading: keys in any order, unknown keys ignored, absent ones
/// keep what the record was made with; a whole number may stand as "5.0" or "6.39E+17"; `null` leaves a field as it is.
namespace Torvella::Engine {

/// Malformed text, broken UTF-8, too deep nesting, or a value of another kind than its field. The message says where.
struct JsonError : std::runtime_error {
	using std::runtime_error::runtime_error;
};

enum class JsonStyle { Compact, Indented };

/// Deeper nesting than this is an error, not a crash.
inline constexpr int MaxJsonDepth = 64;

template <class T>
std::string WriteJson(const T& record, JsonStyle style = JsonStyle::Compact);

/// Fills `record` from the text. False, with the record untouched, when the text is empty or `null`. Raises JsonError
/// with the record perhaps half filled: read into a new one.
template <class T>
bool ReadJson(std::string_view text, T& record);

/// A new record from the text; none when the text is empty or `null`. Raises JsonError.
template <class T>
std::shared_ptr<T> ReadJson(std::string_view text);

/// A deep copy: shared records inside are copied too.
template <class T>
std::shared_ptr<T> Clone(const T& record);

/// Calls `visit(name, text)` for every text field of the record itself, not for those of nested records and lists.
template <class T, class Visit>
void ForEachText(T& record, Visit&& visit);

} // namespace Torvella::Engine

#include "engine/core/json_implementation.h"
