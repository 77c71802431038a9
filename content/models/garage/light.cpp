#include <set>

#include "shade.h"
#include "surfaces.h"

/// Light baked into the points: what the game's own lamps, which cast no shadows, can't do.
namespace Torvella::Models {

using Engine::Colour;
using Engine::TriangleTree;

static bool Glows(const Item::Coat& coat) {
	const Surface surface = Surface(coat.material);
	return surface == Surface::WindowGlass || surface == Surface::Tube || surface == Surface::Bulb;
}

/// Gives large faces enough points to carry soft light: halves every edge longer than `longest` mm, until there is
/// none, unless only narrow triangles lie on it.
class Divider {
public:
	Divider(Skin& skin, double longest) : skin(skin), longest(longest) {
		for (const Point3 p : skin.points) AddPlace(p);
		while (Halve()) {
		}
	}

private:
	static constexpr double Narrow = 90; // mm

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
			const double area = glm::length(glm::cross(b - a, c - a));
			for (size_t k = 0; k < 3; ++k) {
				const uint32_t from = skin.corners[i + k], to = skin.corners[i + (k + 1) % 3];
				const double length = glm::distance(skin.points[from], skin.points[to]);
				if (length > longest && area / length > Narrow) halved.insert(Edge(from, to));
			}
		}
		if (halved.empty()) return false;

		std::map<std::pair<uint32_t, uint32_t>, uint32_t> middles; // by points
		const auto middle = [&](uint32_t a, uint32_t b) {
			if (!halved.count(Edge(a, b))) return ~0u;
			const auto [at, fresh] = middles.try_emplace(std::minmax(a, b), uint32_t(skin.points.size()));
			if (fresh) {
				skin.points.push_back((skin.points[a] + skin.points[b]) * 0.5);
				skin.normals.push_back(Engine::Normalise(skin.normals[a] + skin.normals[b]));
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
			const auto turn = [&] { std::tie(a, b, c, ab, bc, ca) = std::tuple(b, c, a, bc, ca, ab); };
			if (count == 0) add({a, b, c});
			if (count == 3) add({a, ab, ca, ab, b, bc, ca, bc, c, ab, bc, ca});
			if (count == 1) {
				while (ab == ~0u) turn();
				add({a, ab, c, ab, b, c});
			}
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
	double longest;
	std::map<std::array<long, 3>, uint32_t> known;
	std::vector<uint32_t> places; // by point
};

void Divide(Item& item) {
	for (Item::Coat& coat : item.coats)
		if (!Glows(coat) && coat.light.empty()) Divider(coat.skin, 610);
}

namespace {

class Baker {
public:
	explicit Baker(const std::vector<Item>& items)
		: all(Together(items, [](const Item& item, const Item::Coat& coat) {
			  return !Glows(coat) && item.name.rfind("G_lampada", 0) != 0;
		  })) {
		for (const Item& item : items) {
			if (item.name.rfind("G_neon_tubo_", 0) != 0) continue;
			Engine::Box box;
			for (const Item::Coat& coat : item.coats)
				for (const Point3 p : coat.skin.points) box.Add(Vec3(p));
			lamps.push_back({box, box.Centre().x < -RoomX});
		}
	}

	/// The light that falls on a surface, compared with what the game's lamps would shed there without any shadow.
	/// What is thinner than `skipped` mm casts no shadow on what it lies on.
	Colour At(Vec3 place, Vec3 normal, float skipped) const {
		float wanted = 0.004f, inside = 0.004f, sky = 0;
		for (const Lamp& lamp : lamps) {
			const float strength = Arriving(lamp.box.Centre() - place, normal);
			if (strength <= 0) continue;
			wanted += strength;
			const float seen = strength * Seen(lamp.box, place + normal * skipped);
			if (lamp.isSky)
				sky += seen;
			else
				inside += seen * BelowReflector(lamp.box.Centre() - place);
		}
		// What lies in shadow still gets light back from floor and walls, most of all the ceiling.
		const float back = 0.25f + 0.3f * std::max(0.f, -normal.y), lit = glm::mix(back, 1.f, (inside + sky) / wanted),
					cold = sky / (inside + sky);
		constexpr Vec3 Tubes{1, 0.97f, 0.92f}, Sky{0.78f, 0.9f, 1};
		const Vec3 light = glm::mix(Tubes, Sky, cold) * lit;
		return {light.x, light.y, light.z};
	}

private:
	struct Lamp {
		Engine::Box box; // mm, long and thin
		bool isSky;      // outside, beyond the windows
	};

	static float Arriving(Vec3 way, Vec3 normal) {
		const float distance = glm::length(way) / 1000;
		return std::max(0.f, glm::dot(way, normal) / (distance * 1000)) / (distance * distance);
	}
	/// Reflectors keep the light from what is higher than the lamp, 0..1.
	static float BelowReflector(Vec3 way) {
		return 0.25f + 0.75f * glm::smoothstep(-0.45f, 0.1f, way.y / glm::length(way));
	}
	/// How much of a lamp is not hidden, 0..1.
	float Seen(const Engine::Box& lamp, Vec3 from) const {
		constexpr int Rays = 8;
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

	TriangleTree all;
	std::vector<Lamp> lamps;
};

} // namespace

void Illuminate(std::vector<Item>& items) {
	const Baker baker(items);
	const TriangleTree all = Together(items, [](const Item&, const Item::Coat& coat) { return !Glows(coat); });
	for (Item& item : items)
		for (Item::Coat& coat : item.coats) {
			if (Glows(coat)) continue;
			Darken(coat, all, 500);
			// Points of walls and floor are far apart: a wire that crosses one would look as wide as a door.
			const float skipped = item.name.rfind("G_muro", 0) == 0 || item.name == "G_pavimento" ? 70 : 3;
			coat.light.resize(coat.skin.points.size(), {1, 1, 1});
			InParallel(coat.light.size(), [&](size_t i) {
				const Colour light = baker.At(Vec3(coat.skin.points[i]), coat.skin.normals[i], skipped),
							 age = Weathering(Surface(coat.material), coat.skin.points[i]);
				Colour& own = coat.light[i];
				own = {own.r * light.r * age.r, own.g * light.g * age.g, own.b * light.b * age.b};
			});
		}
}

} // namespace Torvella::Models
