/*
 * Finds shared items, turns a wall's own measures into the room's, and makes the larger skins:
 * flat nets with holes, long beams, cloths and tyres. The makers lay their points in regular rows
 * and work out each triangle's corners from the row's length, so the order in which points are
 * added must match that arithmetic.
 */
#include "room.h"

#include <set>

namespace Torvella::Models {

Item& Shared(std::string_view name) {
	const auto known = std::ranges::find(Items(), name, &Item::name);
	return known != Items().end() ? *known : NewItem(std::string(name));
}

Point3 Wall::At(Point3 own) const {
	// Rounding makes quarter turns exact, and so anything but a multiple of 90 degrees comes out
	// wrong. On the left wall (c 0, s 1) a place {800, 1400, 0} becomes the corner plus {0, 1400,
	// -800}.
	const double turn = glm::radians(double(degrees)), c = std::round(std::cos(turn)), s = std::round(std::sin(turn));
	return corner + Point3{own.x * c + own.z * s, own.y, own.z * c - own.x * s};
}

Skin Net(const Area& area, const std::function<Point3(double, double)>& at, const std::vector<Area>& holes,
		 double cell) {
	const auto lines = [&](double from, double to, double Area::*low, double Area::*high) {
		// Hole edges become grid lines, and the stretches between them are divided by `cell`. With
		// edges at 0, 800 and 3000 and cells of 1500, both stretches stay whole, since 2200 / 1500
		// rounds to 1.
		std::set<double> edges{from, to}, all;
		for (const Area& hole : holes)
			for (const double edge : {hole.*low, hole.*high})
				if (edge > from && edge < to) edges.insert(edge);
		for (auto edge = edges.begin(); std::next(edge) != edges.end(); ++edge) {
			const double length = *std::next(edge) - *edge;
			const int pieces = std::max(1, int(std::round(length / cell)));
			// The last point takes the edge itself: a rounding error would leave two nearly equal
			// lines in the set.
			for (int i = 0; i <= pieces; ++i) all.insert(i == pieces ? *std::next(edge) : *edge + length * i / pieces);
		}
		return std::vector<double>(all.begin(), all.end());
	};
	const std::vector<double> xs = lines(area.left, area.right, &Area::left, &Area::right),
							  ys = lines(area.bottom, area.top, &Area::bottom, &Area::top);
	Skin skin;
	for (const double y : ys)
		for (const double x : xs) skin.points.push_back(at(x, y));
	const uint32_t row = uint32_t(xs.size());
	// One normal, taken at the first corner, serves all points, so `at` must describe a plane. The
	// area needs a width and a height, or these points don't exist.
	const Vec3 normal(glm::normalize(glm::cross(skin.points[1] - skin.points[0], skin.points[row] - skin.points[0])));
	skin.normals.assign(skin.points.size(), normal);
	for (uint32_t j = 0; j + 1 < ys.size(); ++j)
		for (uint32_t i = 0; i + 1 < row; ++i) {
			// No cell straddles a hole's edge, so its middle decides for all of it. Points inside
			// holes stay, unused, to keep the numbering regular.
			const double x = (xs[i] + xs[i + 1]) / 2, y = (ys[j] + ys[j + 1]) / 2;
			if (std::any_of(holes.begin(), holes.end(), [&](const Area& hole) { return hole.Holds(x, y); })) continue;
			const uint32_t a = j * row + i, b = a + 1, c = a + row, d = c + 1;
			// Diagonals that alternate don't add up to stripes.
			if ((i + j) % 2)
				skin.corners.insert(skin.corners.end(), {a, b, c, b, d, c});
			else
				skin.corners.insert(skin.corners.end(), {a, b, d, a, d, c});
		}
	return skin;
}

Skin Beam(Point3 min, Point3 max, int axis, double edge, double cell) {
	const int u = (axis + 1) % 3, v = (axis + 2) % 3;
	// The length along `axis` must be above 0: without pieces, the division below has no result.
	const uint32_t pieces = uint32_t(std::ceil((max[axis] - min[axis]) / cell));
	// Round the section: each face has two points with its own normal, so that only the edges look round.
	constexpr Point2 Faces[] = {{1, 0}, {0, 1}, {-1, 0}, {0, -1}};
	constexpr uint32_t Round = 8;
	const Point3 middle = (min + max) * 0.5, half = (max - min) * 0.5;
	Skin skin;
	for (uint32_t i = 0; i <= pieces; ++i)
		for (const Point2 out : Faces)
			for (const double end : {-1., 1.}) {
				Point3 p = middle, normal(0);
				p[axis] = glm::mix(min[axis], max[axis], double(i) / pieces);
				p[u] += out.x * half[u] - end * out.y * (half[u] - edge);
				p[v] += out.y * half[v] + end * out.x * (half[v] - edge);
				normal[u] = out.x, normal[v] = out.y;
				skin.points.push_back(p);
				skin.normals.emplace_back(normal);
			}
	for (uint32_t a = 0; a < pieces * Round; ++a) {
		// The next point round the same ring: 6 leads to 7, and 7 back to 0.
		const uint32_t b = a - a % Round + (a + 1) % Round;
		skin.corners.insert(skin.corners.end(), {a, b, b + Round, a, b + Round, a + Round});
	}
	return skin;
}

Skin Cloth(int across, int along, const std::function<Point3(double, double)>& at) {
	Skin skin;
	for (int j = 0; j <= along; ++j)
		for (int i = 0; i <= across; ++i) {
			const double u = double(i) / across, v = double(j) / along, e = 0.01;
			skin.points.push_back(at(u, v));
			// The slopes are measured 0.01 to either side, so `at` is also asked for places from
			// -0.01 to 1.01 and has to answer sensibly there. Where it stands still in one
			// direction, there is no normal.
			skin.normals.emplace_back(
				glm::normalize(glm::cross(at(u, v + e) - at(u, v - e), at(u + e, v) - at(u - e, v))));
		}
	const uint32_t row = uint32_t(across + 1);
	for (uint32_t j = 0; j < uint32_t(along); ++j)
		for (uint32_t i = 0; i < uint32_t(across); ++i) {
			const uint32_t a = j * row + i;
			skin.corners.insert(skin.corners.end(), {a, a + row, a + 1, a + 1, a + row, a + row + 1});
		}
	return skin;
}

Skin Tyre(Point3 at, Point3 axis) {
	return Turned(
		{{128, 38}, {128, -38}, {160, -52}, {186, -42}, {201, -15}, {201, 15}, {186, 42}, {160, 52}, {128, 38}}, at,
		axis, 28);
}

} // namespace Torvella::Models
