/*
 * Linear membership tests by `==`: `Holds` takes what std::begin and std::end accept, and
 * `IsOneOf` compares a text, case included, with a braced list.
 */
#pragma once

#include <algorithm>
#include <initializer_list>
#include <iterator>
#include <string_view>

namespace Torvella::Engine {

/// Is the value in the list?
template <class List, class Value>
bool Holds(const List& list, const Value& value) {
	return std::find(std::begin(list), std::end(list), value) != std::end(list);
}
inline bool IsOneOf(std::string_view text, std::initializer_list<std::string_view> list) { return Holds(list, text); }

} // namespace Torvella::Engine
