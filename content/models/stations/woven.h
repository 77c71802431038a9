#pragma once

#include "stations.h"

/// Bent sheets whose colour changes from point to point: a half-painted panel, a slat, a lamp's reflector.
namespace Torvella::Models::Stations {

struct Knot {
	Point3 at;
	Colour colour;
};
/// A sheet through rows of points. Seen from its front, `u` runs from 0 at the left to 1, and `v` upwards.
Skin Spanned(int columns, int rows, const std::function<Point3(double u, double v)>& at);
/// The same in colours. It brings its own shade: none is baked in.
Item::Coat& AddWoven(Item& item, Surface surface, int columns, int rows,
					 const std::function<Knot(double u, double v)>& knot);

} // namespace Torvella::Models::Stations
