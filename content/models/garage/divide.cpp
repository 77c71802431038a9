/*
 * Prepares finished items for light that is stored per point. Divide first drops the faces nobody
 * can see, then hands suitable coats to Divider, whose constructor does the whole job in place.
 * Divider works in rounds: Halve marks the edges that are too long, splits the triangles on them
 * and reports whether there was anything to do. An edge of 2000 mm becomes 1000 and then 500,
 * below the limit of 610.
 */
#include <set>

#include "light.h"

namespace Torvella::Models {

/// Gives large faces enough points to carry soft light: halves every edge longer than `longest` mm, until there is
/// none, unless only narrow triangles lie on it.
class Divider {
public:
	Divider(Item::Coat& coat, double longest) : skin(coat.skin), uv(coat.uv), longest(longest) {
		for (const Point3 p : skin.points) AddPlace(p);
		while (Halve()) {
		}
	}

private:
	static constexpr double Narrow = 90; // mm

	// Gives points that agree to a hundredth of a mm the same number, that of the first one there.
	// It has to run once for each point, in order, or `places` no longer matches `skin.points`.
	void AddPlace(Point3 p) {
		const std::array place{std::lround(p.x * 100), std::lround(p.y * 100), std::lround(p.z * 100)};
		places.push_back(known.try_emplace(place, uint32_t(places.size())).first->second);
	}
	/// By places, since points on a sharp edge stand twice.
	std::pair<uint32_t, uint32_t> Edge(uint32_t a, uint32_t b) const { return std::minmax(places[a], places[b]); }

	bool Halve() {
		std::set<std::pair<uint32_t, uint32_t>> halved;
		for (size_t i = 0; i < skin.corners.size(); i += 3) {
			const Point3 a = skin.points[skin.corners[i]], b = skin.points[skin.corners[i + 1]],
						 c = skin.points[skin.corners[i + 2]];
			// The cross product is twice the triangle's area, so dividing by an edge gives the
			// height over it. One wide triangle is enough to mark an edge; its narrow neighbour is
			// then split as well, and no crack opens between them.
			const double area = glm::length(glm::cross(b - a, c - a));
			for (size_t k = 0; k < 3; ++k) {
				const uint32_t from = skin.corners[i + k], to = skin.corners[i + (k + 1) % 3];
				const double length = glm::distance(skin.points[from], skin.points[to]);
				if (length > longest && area / length > Narrow) halved.insert(Edge(from, to));
			}
		}
		if (halved.empty()) return false;

		// Keyed by points and not by places: on a sharp edge each side gets a middle with its own
		// normal and uv, at the same spot.
		std::map<std::pair<uint32_t, uint32_t>, uint32_t> middles; // by points
		const auto middle = [&](uint32_t a, uint32_t b) {
			// ~0u stands for an edge that stays whole.
			if (!halved.count(Edge(a, b))) return ~0u;
			const auto [at, fresh] = middles.try_emplace(std::minmax(a, b), uint32_t(skin.points.size()));
			if (fresh) {
				skin.points.push_back((skin.points[a] + skin.points[b]) * 0.5);
				skin.normals.push_back(Engine::Normalise(skin.normals[a] + skin.normals[b]));
				if (!uv.empty()) uv.push_back((uv[a] + uv[b]) / 2.f);
				AddPlace(skin.points.back());
			}
			return at->second;
		};
		std::vector<uint32_t> corners;
		const auto add = [&](std::initializer_list<uint32_t> fresh) {
			corners.insert(corners.end(), fresh.begin(), fresh.end());
		};
		for (size_t i = 0; i < skin.corners.size(); i += 3) {
			uint32_t a = skin.corners[i], b = skin.corners[i + 1], c = skin.corners[i + 2];
			uint32_t ab = middle(a, b), bc = middle(b, c), ca = middle(c, a);
			const int count = (ab != ~0u) + (bc != ~0u) + (ca != ~0u);
			// Renames the corners in a circle, which keeps the winding. The tuple copies the
			// values before any is overwritten.
			const auto turn = [&] { std::tie(a, b, c, ab, bc, ca) = std::tuple(b, c, a, bc, ca, ab); };
			if (count == 0) add({a, b, c});
			if (count == 3) add({a, ab, ca, ab, b, bc, ca, bc, c, ab, bc, ca});
			if (count == 1) {
				while (ab == ~0u) turn();
				add({a, ab, c, ab, b, c});
			}
			// After turning, ca is the whole edge. Corner b is cut off, and the remaining
			// four-sided piece is parted along its shorter diagonal to avoid slivers.
			if (count == 2) {
				while (ca != ~0u) turn();
				add({ab, b, bc});
				if (glm::distance(skin.points[a], skin.points[bc]) < glm::distance(skin.points[ab], skin.points[c]))
					add({a, ab, bc, a, bc, c});
				else
					add({a, ab, c, ab, bc, c});
			}
		}
		skin.corners = std::move(corners);
		return true;
	}

	Skin& skin;
	std::vector<Vec2>& uv;
	double longest;
	std::map<std::array<long, 3>, uint32_t> known;
	std::vector<uint32_t> places; // by point
};

bool IsUnseen(Point3 middle, Vec3 normal) {
	// The back wall gives way when the room is done up, and the bench before it stays: only what touches it is unseen.
	const double gap = normal.y < -0.5f ? 170 : normal.z < -0.5f ? 60 : 110;
	// A face is tested a little way in front of itself: an underside 100 mm up lands at -70 and
	// goes. For walls, the product is positive only if the face looks outwards on its own side of
	// the room.
	const Point3 ahead = middle + Point3(normal) * gap;
	return (ahead.y < 0 && normal.y < -0.5f) || (std::abs(ahead.x) > RoomX && normal.x * middle.x > RoomX / 2) ||
		   (std::abs(ahead.z) > RoomFront && normal.z * middle.z > RoomFront / 2);
}

void Divide(Item& item) {
	if (IsVeiled(item)) return;
	for (Item::Coat& coat : item.coats) {
		// The limits in IsUnseen expect a normal of length 1. Dropping first saves dividing faces
		// that would go anyway.
		coat.skin.Drop([](Point3 middle, Vec3 normal) { return IsUnseen(middle, Engine::Normalise(normal)); });
		const bool mapped = !coat.uv.empty() && Surface(coat.material) != Surface::Painted;
		if (!Glows(coat) && !mapped) Divider(coat, 610);
	}
}

} // namespace Torvella::Models
