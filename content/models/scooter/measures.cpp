/*
 * Builds triangle skins and point paths from a few measures, and finds or probes items that exist
 * already. Coil, RoundEnded and WithBows return bare points for a caller to build on; Moulding,
 * Written and Patch write points, normals and corners themselves, while SeamOn and AddScrewHead
 * start from a bead. Nothing is kept between calls. Find alone reads the shared list of items, so
 * a node must be made before it is asked for.
 */
#include "engine/rays/triangle_tree.h"
#include "scooter.h"

namespace Torvella::Models {

using Engine::Vec3;

double Ease(double from, double to, double x) {
	const double t = std::clamp((x - from) / (to - from), 0.0, 1.0);
	return t * t * t * (t * (6 * t - 15) + 10);
}

Item& Find(std::string_view name) {
	for (Item& item : Items())
		if (item.name == name) return item;
	throw std::runtime_error("there is no node " + std::string(name));
}

// The line must not run along x, or the cross product for `side` is zero and can't be normalised.
std::vector<Point3> Coil(Point3 from, Point3 to, double radius, double turns) {
	const Point3 way = glm::normalize(to - from), side = glm::normalize(glm::cross(way, Point3{1, 0, 0})),
				 other = glm::cross(way, side);
	std::vector<Point3> path;
	const int count = int(turns * 12);
	for (int i = 0; i <= count; ++i) {
		// Stretching t and clamping it holds the first and last points in the planes of the ends,
		// so the spring closes flat: 5 turns make count 60, and points 0 to 2 all get t = 0.
		const double turn = 2 * glm::pi<double>() * i / 12, t = std::clamp(double(i) / count * 1.08 - 0.04, 0.0, 1.0);
		path.push_back(from + (to - from) * t + (side * std::cos(turn) + other * std::sin(turn)) * radius);
	}
	return path;
}

// `right` and `up` must be perpendicular unit vectors. With a half size of 10 and `round` 3, a
// point 12 out along `right` is 12 − 10 + 3 = 5 beyond the inner box, less 3: 2 mm outside. Deep
// inside, the distance stays at −`round`.
Form Pad(Point3 centre, Point3 right, Point3 up, Point3 half, double round) {
	// Half the box's diagonal, so the bounds hold it at any angle.
	const double reach = glm::length(half) + 2;
	return {[=](Point3 p) {
				const Point3 off = p - centre,
							 own{glm::dot(off, right), glm::dot(off, up), glm::dot(off, glm::cross(right, up))},
							 beyond = glm::abs(own) - half + round;
				return glm::length(glm::max(beyond, Point3(0))) - round;
			},
			{Vec3(centre - reach), Vec3(centre + reach)}};
}

void AddScrewHead(Item& item, Look look, Point3 at, Point3 up, double size) {
	const double r = size / 2;
	item.Add(look, Turned({{r, 0}, {r, 0.35 * r}, {0.7 * r, 0.6 * r}, {0, 0.66 * r}}, at, up, 10));
	// The sine of the place turns each slot differently, yet the same screw gets the same slot in
	// every run.
	const Point3 across = glm::normalize(glm::cross(up, Point3{0.5, 0.7, 0.6} + glm::sin(at))) * (0.7 * r),
				 top = at + up * (0.64 * r);
	item.Add(look, Bead({top - across, top, top + across}, std::vector<Point3>(3, up), 0.26 * r, 0.25, 2), Gap);
}

Skin Moulding(const std::vector<Point3>& path, const std::vector<Point3>& ups, const std::vector<Point2>& section) {
	// Points at sharp corners stand twice, each with the light of its own side.
	struct Corner {
		Point2 place, normal;
	};
	std::vector<std::array<Corner, 2>> faces;
	const size_t count = section.size() - 1;
	// The last point must repeat the first exactly; otherwise the section counts as open and its
	// end faces keep their own normals.
	const bool closed = section.front() == section.back();
	const auto outwards = [&](size_t i) {
		const Point2 way = glm::normalize(section[i + 1] - section[i]);
		return Point2{way.y, -way.x};
	};
	for (size_t i = 0; i < count; ++i) {
		const Point2 own = outwards(i);
		const auto corner = [&](size_t at, size_t other, bool there) {
			const Point2 next = there ? outwards(other) : own;
			// Faces that meet at less than about 41 degrees share a blended normal and look round;
			// at a sharper corner each keeps its own, and the edge shows.
			return Corner{section[at], glm::dot(own, next) > 0.75 ? glm::normalize(own + next) : own};
		};
		faces.push_back({corner(i, (i + count - 1) % count, i > 0 || closed),
						 corner(i + 1, (i + 1) % count, i + 1 < count || closed)});
	}
	Skin skin;
	const auto put = [&](size_t i, Point3 way, const Corner& corner, Point3 normal) {
		const Point3 across = glm::normalize(glm::cross(ups[i], way));
		skin.points.push_back(path[i] + across * corner.place.x + ups[i] * corner.place.y);
		// A zero normal asks for the corner's own, turned into the frame at this path point; the
		// end caps pass theirs instead.
		skin.normals.emplace_back(normal == Point3(0) ? across * corner.normal.x + ups[i] * corner.normal.y : normal);
	};
	const auto wayAt = [&](size_t i) {
		return glm::normalize(path[std::min(i + 1, path.size() - 1)] - path[i ? i - 1 : 0]);
	};
	for (const auto& face : faces)
		for (size_t i = 0; i < path.size(); ++i) {
			for (const Corner& corner : face) put(i, wayAt(i), corner, Point3(0));
			// Each path point adds two points to the face's strip, so the next pair is a + 2 and b
			// + 2.
			const uint32_t a = uint32_t(skin.points.size()) - 2, b = a + 1;
			if (i + 1 < path.size()) skin.corners.insert(skin.corners.end(), {a, b, a + 2, b, b + 2, a + 2});
		}
	// The caps are fans from their first point, wound oppositely at the two ends so that both look
	// outwards. The section must suit such a fan, as a convex one does.
	for (const size_t i : {size_t(0), path.size() - 1}) {
		const uint32_t first = uint32_t(skin.points.size());
		for (const auto& face : faces) put(i, wayAt(i), face[0], i ? wayAt(i) : -wayAt(i));
		if (!closed) put(i, wayAt(i), faces.back()[1], i ? wayAt(i) : -wayAt(i));
		for (uint32_t k = first + 1; k + 1 < skin.points.size(); ++k)
			if (i)
				skin.corners.insert(skin.corners.end(), {first, k, k + 1});
			else
				skin.corners.insert(skin.corners.end(), {first, k + 1, k});
	}
	return skin;
}

Skin SeamOn(const Form& form, const std::vector<Point3>& path, double width) {
	Skin line = BeadOn(form, path, width, 0.7, 2);
	for (size_t i = 0; i < line.points.size(); ++i) line.normals[i] = Vec3(form.Normal(line.points[i]));
	return line;
}

Skin Written(const std::vector<Point3>& path, Point3 up, double width) {
	Skin skin;
	const auto fill = [&](const std::vector<Point3>& corners) {
		const uint32_t first = uint32_t(skin.points.size());
		for (const Point3 p : corners) skin.points.push_back(p), skin.normals.emplace_back(glm::normalize(up));
		for (uint32_t i = 2; i < corners.size(); ++i)
			skin.corners.insert(skin.corners.end(), {first, first + i - 1, first + i});
	};
	const Point3 one = glm::normalize(
					 glm::cross(up, glm::abs(glm::normalize(up).x) < 0.9 ? Point3{1, 0, 0} : Point3{0, 1, 0})),
				 other = glm::cross(glm::normalize(up), one);
	for (size_t i = 0; i < path.size(); ++i) {
		// Bends under about 11 degrees need no dot, as the strokes' ends nearly meet. Tips and
		// sharper bends get one to fill the gap.
		const bool straight =
			i > 0 && i + 1 < path.size() &&
			glm::dot(glm::normalize(path[i] - path[i - 1]), glm::normalize(path[i + 1] - path[i])) > 0.98;
		std::vector<Point3> dot;
		const int corners = width < 2 ? 5 : 10;
		for (int k = 0; k < corners; ++k) {
			const double turn = 2 * glm::pi<double>() * k / corners;
			dot.push_back(path[i] + (one * std::cos(turn) + other * std::sin(turn)) * (width / 2));
		}
		if (!straight) fill(dot);
		if (i + 1 == path.size()) break;
		const Point3 side = glm::normalize(glm::cross(up, path[i + 1] - path[i])) * (width / 2);
		fill({path[i] - side, path[i + 1] - side, path[i + 1] + side, path[i] + side});
	}
	return skin;
}

// Each pass treats the front end and reverses the path, so two passes restore its order. Four
// points are added: 3 become 7, and a list of `ups` must match that.
std::vector<Point3> RoundEnded(std::vector<Point3> path, double width) {
	for (int end = 0; end < 2; ++end) {
		const Point3 tip = path[0], way = glm::normalize(path[1] - tip);
		path.insert(path.begin() + 1, {tip + way * (0.17 * width), tip + way * (0.5 * width)});
		std::reverse(path.begin(), path.end());
	}
	return path;
}

std::vector<Point2> WithBows(const std::vector<Point3>& corners) {
	constexpr int Steps = 4;
	std::vector<Point2> stroke;
	for (size_t i = 0; i < corners.size(); ++i) {
		const Point2 here(corners[i]);
		const double radius = corners[i].z;
		if (radius == 0) {
			stroke.push_back(here);
			continue;
		}
		// Both neighbours are read, so the first and last corner must have radius 0.
		const Point2 back = glm::normalize(Point2(corners[i - 1]) - here) * radius,
					 on = glm::normalize(Point2(corners[i + 1]) - here) * radius;
		for (int k = 0; k <= Steps; ++k) {
			const double turn = glm::half_pi<double>() * k / Steps;
			stroke.push_back(here + back * (1 - std::sin(turn)) + on * (1 - std::cos(turn)));
		}
	}
	return stroke;
}

// Points stand row by row, `columns` + 1 to a row; AddPleats counts on this to find u and v again.
// `at` is also called up to H outside 0..1 for the normals, so it must work there too.
Skin Patch(int columns, int rows, const std::function<Point3(double, double)>& at) {
	Skin skin;
	constexpr double H = 1e-3;
	for (int row = 0; row <= rows; ++row)
		for (int column = 0; column <= columns; ++column) {
			const double u = double(column) / columns, v = double(row) / rows;
			skin.points.push_back(at(u, v));
			skin.normals.emplace_back(
				glm::normalize(glm::cross(at(u + H, v) - at(u - H, v), at(u, v + H) - at(u, v - H))));
			if (!row || !column) continue;
			const uint32_t d = uint32_t(skin.points.size()) - 1, c = d - 1, b = d - uint32_t(columns) - 1, a = b - 1;
			skin.corners.insert(skin.corners.end(), {a, b, c, b, d, c});
		}
	return skin;
}

// `towards` must be a unit vector, for it scales both the start and the result. Nine rays are
// cast, one in the centre and eight on a ring of radius `size`; a distance of 55 puts the result 5
// mm out from `at`.
Point3 Touch(const Item& item, Point3 at, Point3 towards, double size) {
	Engine::Mesh mesh;
	mesh.submeshes.resize(1);
	for (const Item::Coat& coat : item.coats) {
		const uint32_t first = uint32_t(mesh.vertices.size());
		for (const Point3 p : coat.skin.points) mesh.vertices.emplace_back(p);
		for (const uint32_t corner : coat.skin.corners) mesh.submeshes[0].push_back(first + corner);
	}
	mesh.RecalculateBounds();
	const Engine::TriangleTree tree(mesh);
	const Point3 side = std::abs(towards.x) > 0.5 ? Point3{0, 1, 0} : Point3{1, 0, 0},
				 other = glm::cross(towards, side);
	constexpr float Start = 60;
	float distance = 2 * Start;
	Vec3 normal;
	bool found = tree.Hit({Vec3(at + towards * double(Start)), Vec3(-towards)}, distance, normal);
	for (int i = 0; i < 8; ++i) {
		const double turn = i * glm::pi<double>() / 4;
		const Point3 rim = (side * std::cos(turn) + other * std::sin(turn)) * size;
		// `|=` casts every ray even after a hit, which `||` would not.
		found |= tree.Hit({Vec3(at + rim + towards * double(Start)), Vec3(-towards)}, distance, normal);
	}
	if (!found) throw std::runtime_error("a screw misses " + item.name);
	return at + towards * double(Start - distance);
}

} // namespace Torvella::Models
