#pragma once

#include "shapes.h"

/// Words in the game's own typeface, bent to the ways in which they get on to things in a workshop.
namespace Torvella::Models {

enum class Script {
	Printed, // labels and plates
	Poster,  // heavy and narrow
	Stencil, // sprayed through a sheet, whose bridges show
	Hand,    // with a brush or a marker: slanted, no two letters on one line
};

/// One line, seen like a `Cutout`, its middle at the origin. `height`: of capitals. It is squeezed to fit `widest`. It
/// has far too many triangles for a model: print it.
Skin Typeset(std::string_view text, Script script, double height, double widest = INFINITY);

} // namespace Torvella::Models
