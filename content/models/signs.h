#pragma once

#include "solid.h"

/// Our own block letters, digits and a few signs, for labels, stamps and castings.
namespace Torvella::Models {

/// Strokes of a brush on a grid; a sign stands 6 high and is mostly 3 or 4 wide.
struct Sign {
	std::vector<std::vector<Vec2>> strokes;
	float width = 0;
};
const Sign* FindSign(char sign); // null for a blank and for what there is not

/// One line as it is stamped or cast, its middle on the origin. It reads along the first axis, the second pointing up;
/// on a face that looks towards +z it must be mirrored.
Outline Stamped(std::string_view text, float height);

/// Lines that stand out of a casting's face at z 0, towards −z: mould seams, marks, letters. They cost three vertices a
/// point. Set them on the body (`With`).
Solid Ridges(const std::vector<std::vector<Vec2>>& lines, float width, float height);
/// One line of text made of such ridges, its middle on the origin; it reads from −z.
Solid Embossed(std::string_view text, float height);

} // namespace Torvella::Models
