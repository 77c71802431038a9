#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "engine/core/format.h"
#include "engine/core/text.h"

namespace Torvella::Cloud {

/// "1.4.2" as its two to four numbers; nothing for any other text. Compared with `<`, 1.4 comes before 1.4.0.
inline std::optional<std::vector<int>> ParseVersion(std::string_view text) {
	std::vector<int> parts;
	for (const std::string& piece : Engine::Split(text, ".")) {
		const auto number = Engine::ParseInt(piece);
		if (!number || *number < 0) return {};
		parts.push_back(*number);
	}
	if (parts.size() < 2 || parts.size() > 4) return {};
	return parts;
}

/// Is `a` lower? False when either is no version.
inline bool IsLowerVersion(std::string_view a, std::string_view b) {
	const auto first = ParseVersion(a), second = ParseVersion(b);
	return first && second && *first < *second;
}

} // namespace Torvella::Cloud
