#pragma once

#include "skin.h"

/// Our own lettering, drawn with a round pen. One unit is the height of a small letter; the base line is at 0.
namespace Torvella::Models {

using Stroke = std::vector<Point2>;
std::vector<Stroke> Script(std::string_view word);   // joined handwriting: "Allodola"
std::vector<Stroke> Capitals(std::string_view word); // block letters, 1 high
/// The stroke as a soft curve, a point about every `step`.
Stroke Smooth(const Stroke& stroke, double step);
/// The same with its corners, for block letters.
Stroke Drawn(const Stroke& stroke, double step);

} // namespace Torvella::Models
