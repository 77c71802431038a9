#include "light.h"

#include "surfaces.h"

namespace Torvella::Models {

using Engine::Colour;

Lamplight::Lamplight(const std::vector<Item>& items)
	: all(Together(items, [](const Item& item, const Item::Coat& coat) {
		  return !Glows(coat) && item.name.rfind("G_lampada", 0) != 0 && item.name.rfind("G_cavo", 0) != 0;
	  })) {
	for (const Item& item : items) {
		if (item.name.rfind("G_neon_tubo_", 0) != 0 || item.name.ends_with("_b")) continue; // one for both tubes
		Engine::Box box;
		for (const Item::Coat& coat : item.coats)
			for (const Point3 p : coat.skin.points) box.Add(Vec3(p));
		const bool isSky = box.Centre().x < -RoomX;
		lamps.push_back({box, isSky ? 1.f : 2.f, isSky});
	}
}

/// What reaches a surface, 1 at a distance of 1 m.
static float Arriving(Vec3 way, Vec3 normal) {
	const float distance = glm::length(way) / 1000;
	return std::max(0.f, glm::dot(way, normal) / (distance * 1000)) / (distance * distance);
}
/// Reflectors keep the light from what is higher than the lamp, 0..1.
static float BelowReflector(Vec3 way) { return 0.2f + 0.8f * glm::smoothstep(-0.45f, 0.1f, way.y / glm::length(way)); }
/// The warm lamp above the lift throws a round pool on the floor.
static float BelowBulb(Vec3 place) { return 1 - glm::smoothstep(1000.f, 2300.f, glm::length(place - Vec3(LiftTop))); }

Colour Lamplight::At(Vec3 place, Vec3 normal, float skipped) const {
	float wanted = 0.004f, inside = 0.004f, sky = 0, near = 0;
	for (const Lamp& lamp : lamps) {
		const Vec3 way = lamp.box.Centre() - place;
		const float strength = lamp.strength * Arriving(way, normal), distance = glm::length(way) / 1000;
		near += 0.5f * (strength + lamp.strength * BelowReflector(way) / (distance * distance));
		if (strength <= 0) continue;
		wanted += strength;
		const float seen = strength * Seen(lamp.box, place + normal * skipped);
		(lamp.isSky ? sky : inside) += seen * (lamp.isSky ? 1 : BelowReflector(way));
	}
	// What lies in shadow still gets light back from floor and walls, most of all the ceiling.
	const float back = 0.42f + 0.5f * std::max(0.f, -normal.y), lit = glm::mix(back, 1.f, (inside + sky) / wanted),
				cold = sky / (inside + sky);
	constexpr Vec3 Tubes{1, 0.97f, 0.92f}, Sky{0.78f, 0.9f, 1};
	// Between the lamps it is darker than their even spread would make it.
	const float gathered = std::max(glm::smoothstep(0.06f, 0.3f, near), BelowBulb(place));
	const float spread = normal.y < -0.5f ? 0.78f + 0.1f * gathered : 0.56f + 0.52f * gathered;
	const Vec3 light = glm::mix(Tubes, Sky, cold) * lit * spread;
	return {light.x, light.y, light.z};
}

/// How much of a lamp is not hidden, 0..1.
float Lamplight::Seen(const Engine::Box& lamp, Vec3 from) const {
	constexpr int Rays = 6;
	int free = 0;
	for (int i = 0; i < Rays; ++i) {
		const float along = (float(i) + 0.5f) / Rays;
		const Vec3 to = lamp.min + lamp.Size() * along - Vec3(0, 30, 0);
		float distance = 1;
		Vec3 struck;
		free += !all.Hit({from, to - from}, distance, struck);
	}
	return float(free) / Rays;
}

void Illuminate(std::vector<Item>& items) {
	const Lamplight lamplight(items);
	const Engine::TriangleTree all = Together(items, [](const Item&, const Item::Coat& coat) { return !Glows(coat); });
	for (Item& item : items)
		for (Item::Coat& coat : item.coats) {
			if (Glows(coat) || IsVeiled(item)) continue;
			Darken(coat, all, 500);
			// Points of a wall are far apart: a wire that crosses one would look as wide as a door.
			const float skipped = item.name.rfind("G_muro", 0) == 0 ? 70 : 3;
			coat.light.resize(coat.skin.points.size(), {1, 1, 1});
			InParallel(coat.light.size(), [&](size_t i) {
				const Colour light = lamplight.At(Vec3(coat.skin.points[i]), coat.skin.normals[i], skipped);
				coat.light[i] = coat.light[i] * light * Weathering(Surface(coat.material), coat.skin.points[i]);
			});
		}
}

} // namespace Torvella::Models
