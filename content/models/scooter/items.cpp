/*
 * Keeps the one list of items that the scooter is built from, with a few geometry helpers beside
 * it. NewItem appends to the list and hands back a reference, and Add then hangs coats on it, a
 * coat being a skin with a look. Ease, Coil and Touch leave the list alone and only compute from
 * what they are given.
 */
#include "engine/rays/triangle_tree.h"
#include "finish.h"
#include "scooter.h"

namespace Torvella::Models {

using Engine::Vec3;

std::vector<Item>& Items() {
	static std::vector<Item> items;
	return items;
}

Item& NewItem(std::string name, std::string parent, Point3 origin) {
	// This holds for up to 400 items: one more makes the vector move, and references held across
	// that call dangle.
	Items().reserve(400); // references to earlier items stay good
	Item& item = Items().emplace_back();
	item.name = std::move(name);
	item.parent = std::move(parent);
	item.origin = origin;
	return item;
}

Item& Item::Add(Look look, Skin skin) {
	coats.push_back({look, std::move(skin), {}});
	return *this;
}

Item& Item::Add(Look look, const Solid& solid, float bevelMm) {
	const FinishedPart part = Finish(name, solid, {PbrKind::AluCast, bevelMm, 0.4f});
	Skin skin;
	// Finish gives vertices at a thousandth of the skin's scale. Its submeshes share one vertex
	// array, so their corners can be joined without an offset.
	for (const Vec3 v : part.mesh->vertices) skin.points.emplace_back(v * 1000.f);
	skin.normals = part.mesh->normals;
	for (const auto& corners : part.mesh->submeshes)
		skin.corners.insert(skin.corners.end(), corners.begin(), corners.end());
	return Add(look, std::move(skin));
}

// Also falls, if `from` is the larger: Ease(27, 13, r) is 1 up to r = 13, 0.5 at 20 and 0 from 27
// on. Equal bounds would divide by zero.
double Ease(double from, double to, double x) {
	const double t = std::clamp((x - from) / (to - from), 0.0, 1.0);
	return t * t * t * (t * (6 * t - 15) + 10);
}

std::vector<Point3> Coil(Point3 from, Point3 to, double radius, double turns) {
	const Point3 way = glm::normalize(to - from), side = glm::normalize(glm::cross(way, Point3{1, 0, 0})),
				 other = glm::cross(way, side);
	std::vector<Point3> path;
	const int count = int(turns * 14);
	for (int i = 0; i <= count; ++i) {
		// 14 points a turn. The stretched and clamped t keeps both end turns flat: with 10 turns,
		// points 0 to 5 all stay at `from`'s height. The coil must not run along x, or `side` has
		// no direction.
		const double turn = 2 * glm::pi<double>() * i / 14, t = std::clamp(double(i) / count * 1.08 - 0.04, 0.0, 1.0);
		path.push_back(from + (to - from) * t + (side * std::cos(turn) + other * std::sin(turn)) * radius);
	}
	return path;
}

Point3 Touch(const Item& item, Point3 at, Point3 towards, double size) {
	Engine::Mesh mesh;
	mesh.submeshes.resize(1);
	for (const Item::Coat& coat : item.coats) {
		// Corners count from their own coat's first point, so each coat's are shifted by the
		// points before it.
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
	// Nine rays, one in the middle and eight round the rim, start 60 ahead and run back, sharing
	// one `distance`. With `towards` of unit length, a distance of 55 puts the result 5 in front
	// of `at`.
	bool found = tree.Hit({Vec3(at + towards * double(Start)), Vec3(-towards)}, distance, normal);
	for (int i = 0; i < 8; ++i) {
		const double turn = i * glm::pi<double>() / 4;
		const Point3 rim = (side * std::cos(turn) + other * std::sin(turn)) * size;
		found |= tree.Hit({Vec3(at + rim + towards * double(Start)), Vec3(-towards)}, distance, normal);
	}
	if (!found) throw std::runtime_error("a screw misses " + item.name);
	return at + towards * double(Start - distance);
}

} // namespace Torvella::Models
