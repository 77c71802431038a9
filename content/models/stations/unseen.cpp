#include "hardware.h"

/// Pieces are simply pushed into one another. What that hides costs triangles for nothing.
namespace Torvella::Models::Stations {

/// Whether light can leave a point of a surface for anywhere that the camera goes.
static bool CanBeSeen(const Engine::TriangleTree& solid, Vec3 point, Vec3 normal, float lowest) {
	constexpr int Rays = 96;
	for (int i = 0; i < Rays; ++i) {
		const float up = glm::mix(1.f, lowest, (float(i) + 0.5f) / Rays);
		const Vec2 level = Polar(std::sqrt(1 - up * up), GoldenTurn * float(i));
		const Vec3 way{level.x, up, level.y};
		float distance = 5000;
		Vec3 struck;
		if (glm::dot(way, normal) > 0.08f && !solid.Hit({point + normal * 0.2f, way}, distance, struck)) return true;
	}
	return false;
}

static void DropUnseen(Item::Coat& coat, const Engine::TriangleTree& solid, bool turns) {
	constexpr float EyeLevel = 700; // mm; what is lower is only seen from above
	constexpr float Spacing = 25;   // mm between the points that are tried
	std::vector<uint32_t> kept;
	for (size_t i = 0; i < coat.skin.corners.size(); i += 3) {
		const uint32_t* abc = &coat.skin.corners[i];
		const Vec3 a(coat.skin.points[abc[0]]), b(coat.skin.points[abc[1]]), c(coat.skin.points[abc[2]]);
		const Vec3 normal = Engine::Normalise(glm::cross(b - a, c - a));
		const float lowest = turns ? -1 : std::max({a.y, b.y, c.y}) > EyeLevel ? -0.6f : 0;
		const int steps = 1 + int(std::max({glm::distance(a, b), glm::distance(b, c), glm::distance(c, a)}) / Spacing);
		bool seen = false;
		for (int u = 0; u <= steps && !seen; ++u)
			for (int v = 0; u + v <= steps && !seen; ++v) {
				const Vec3 point = a + ((b - a) * float(u) + (c - a) * float(v)) / float(steps);
				seen = CanBeSeen(solid, glm::mix(point, (a + b + c) / 3.f, 0.1f / float(steps)), normal, lowest);
			}
		if (seen) kept.insert(kept.end(), abc, abc + 3);
	}
	coat.skin.corners = std::move(kept);
}

bool IsSolid(const Item::Coat& coat) { return coat.material != int(Film) && coat.material != int(Glow); }

Engine::TriangleTree SolidOf(const Item& item) {
	return Together(Items(),
					[&](const Item& other, const Item::Coat& coat) { return &other == &item && IsSolid(coat); });
}

void DropUnseen(Item& item, const Engine::TriangleTree& solid, bool turns) {
	InParallel(item.coats.size(), [&](size_t i) {
		if (IsSolid(item.coats[i])) DropUnseen(item.coats[i], solid, turns);
	});
}

} // namespace Torvella::Models::Stations
