#include "woven.h"

namespace Torvella::Models::Stations {

Item::Coat& AddWoven(Item& item, Surface surface, int columns, int rows,
					 const std::function<Knot(double u, double v)>& knot) {
	constexpr double Near = 0.002; // of u and v: so far apart are the points that give the normal
	Item::Coat& coat = item.Add(surface, Skin()).coats.back();
	const int perRow = columns + 1;
	for (int i = 0; i < perRow * (rows + 1); ++i) {
		const double u = double(i % perRow) / columns, v = double(i / perRow) / rows;
		const Knot here = knot(u, v);
		const double s = std::clamp(u, 2 * Near, 1 - 2 * Near), t = std::clamp(v, Near, 1 - Near);
		const Point3 right = knot(s + Near, t).at - knot(s - Near, t).at,
					 up = knot(s, t + Near).at - knot(s, t - Near).at;
		coat.skin.points.push_back(here.at);
		coat.skin.normals.emplace_back(glm::normalize(glm::cross(up, right)));
		coat.light.push_back(here.colour);
		coat.open.push_back(1);
		if (u == 0 || v == 0) continue;
		for (const int back : {perRow + 1, 1, perRow, perRow, 1, 0}) coat.skin.corners.push_back(uint32_t(i - back));
	}
	return coat;
}

} // namespace Torvella::Models::Stations
