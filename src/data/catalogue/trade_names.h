#pragma once

#include <string>
#include <string_view>

#include "data/engine_words.h"

/// Real makers' names never reach the player: catalogue texts, and the names that players give their engines, are shown
/// with altered ones ("Polini" becomes "Polari").
namespace Torvella::StoreLegalBrandSanitizer {

std::string Clean(std::string text);
bool HasBrand(const std::string& text);
bool IsKept(std::string_view fieldName); // ids, categories and other fields that are no text for the player

/// Cleans the record's own text fields; lists and nested records stay as they are.
template <class T>
void CleanObject(T& record) {
	Engine::ForEachText(record, [](std::string_view name, std::string& text) {
		if (!IsKept(name)) text = Clean(std::move(text));
	});
}

} // namespace Torvella::StoreLegalBrandSanitizer
