/*
 * Samples a function on a grid to make a sheet, with normals from differences between nearby
 * samples, and colours its points in the same order.
 */
#include "woven.h"

namespace Torvella::Models::Stations {

Skin Spanned(int columns, int rows, const std::function<Point3(double u, double v)>& at) {
	constexpr double Near = 0.002; // of u and v: so far apart are the points that give the normal
	Skin skin;
	const int perRow = columns + 1;
	for (int i = 0; i < perRow * (rows + 1); ++i) {
		const double u = double(i % perRow) / columns, v = double(i / perRow) / rows;
		// Keeps every sample for the normal within 0..1: at u = 0 they lie at 0.002 and 0.006.
		const double s = std::clamp(u, 2 * Near, 1 - 2 * Near), t = std::clamp(v, Near, 1 - Near);
		const Point3 right = at(s + Near, t) - at(s - Near, t), up = at(s, t + Near) - at(s, t - Near);
		skin.points.push_back(at(u, v));
		skin.normals.emplace_back(glm::normalize(glm::cross(up, right)));
		if (u == 0 || v == 0) continue;
		// Point i is the cell's upper right corner; the first row and column have no cell behind
		// them.
		for (const int back : {perRow + 1, 1, perRow, perRow, 1, 0}) skin.corners.push_back(uint32_t(i - back));
	}
	return skin;
}

Item::Coat& AddWoven(Item& item, Surface surface, int columns, int rows,
					 const std::function<Knot(double u, double v)>& knot) {
	Item::Coat& coat =
		item.Add(surface, Spanned(columns, rows, [&](double u, double v) { return knot(u, v).at; })).coats.back();
	// Must run as Spanned does, columns innermost, so colours meet their points.
	for (int row = 0; row <= rows; ++row)
		for (int column = 0; column <= columns; ++column)
			coat.light.push_back(knot(double(column) / columns, double(row) / rows).colour);
	coat.open.assign(coat.light.size(), 1);
	return coat;
}

} // namespace Torvella::Models::Stations
