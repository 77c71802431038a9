#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "engine/core/maths.h"

namespace Torvella::Engine {

/// One character of a text and how the tags around it make it look.
struct StyledCharacter {
	uint32_t codePoint;
	uint32_t source; // byte offset in the text
	bool bold, italic;
	float size; // as in <size=N>; 0 = the style's own
	Colour colour;
};

/// Reads the tags <b> <i> <color=#RRGGBB> <size=N>. Only properly closed and nested ones count: whatever else stands in
/// angle brackets is part of the text, since texts of other players arrive here.
void ReadTags(std::string_view text, bool tags, bool bold, bool italic, Colour colour,
			  std::vector<StyledCharacter>& out);

} // namespace Torvella::Engine
