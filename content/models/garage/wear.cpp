#include "engine/core/random.h"
#include "surfaces.h"

/// What time and work did to floor and walls.
namespace Torvella::Models {

using Engine::Colour;
using Engine::SmoothStep;
using Engine::Vec2;

/// Clouds in a plane, 0..1.
static float Cloud(double u, double v, double sizeMm) {
	return (Engine::Noise(float(u / sizeMm), float(v / sizeMm)) * 2 +
			Engine::Noise(float(v / sizeMm * 2), float(u / sizeMm * 2))) /
		   3;
}

/// How near a place on the floor is to the middle of a stain: 1 there, 0 at its ragged edge.
static float Near(Vec2 at, Vec2 middle, Vec2 reach, float ragMm) {
	const float distance = glm::length((at - middle) / reach);
	return SmoothStep(1, 0, distance + 0.9f * (Cloud(at.x, at.y, ragMm) - 0.5f));
}

/// To the nearest place of a way over the floor, mm.
static float ToWay(Vec2 at, std::span<const Vec2> way) {
	float nearest = INFINITY;
	for (size_t i = 1; i < way.size(); ++i) {
		const Vec2 from = way[i - 1], along = way[i] - from;
		const float share = Engine::Clamp01(glm::dot(at - from, along) / glm::dot(along, along));
		nearest = std::min(nearest, glm::distance(at, from + along * share));
	}
	return nearest;
}

static float FloorLeft(Vec2 at) {
	// From the small door past the lift to the engine and the bench, where feet keep it clean.
	static constexpr Vec2 Feet[] = {{5300, 4900},  {3900, 2600},  {2300, 600},
									{2000, -1500}, {2500, -2900}, {3100, -3700}},
						  ToLift[] = {{2200, 300}, {1100, 100}};
	const float way = std::min(ToWay(at, Feet), ToWay(at, ToLift) + 150) + 500 * (Cloud(at.x, at.y, 800) - 0.5f),
				trodden = SmoothStep(1, 0, (way - 150) / 650);

	// Scooters come in through the large door; one braked, one was pushed.
	static constexpr Vec2 Braked[] = {{2150, 4100}, {1900, 3500}, {1550, 3000}, {1100, 2650}, {700, 2500}},
						  Pushed[] = {{1500, 4950}, {900, 3700}, {420, 2700}, {150, 2000}, {40, 1500}};
	const auto tyre = [&](std::span<const Vec2> path, float strength) {
		return strength * SmoothStep(1, 0, (ToWay(at, path) - 18) / 34) * (0.45f + 0.55f * Cloud(at.x, at.y, 240));
	};

	const float oil =
		std::max({0.6f * Near(at, {1880, -3480}, {430, 330}, 260), 0.3f * Near(at, {1000, -2350}, {110, 90}, 90),
				  0.35f * Near(at, {0, -500}, {900, 1500}, 700), 0.3f * Near(at, {3300, -3700}, {1500, 600}, 600),
				  0.25f * Near(at, {-900, 1300}, {230, 180}, 150)});
	const float grime = 0.1f + 0.2f * Cloud(at.x, at.y, 2300);
	return (1 - grime * (1 - 0.9f * trodden)) * (1 - oil) * (1 - std::max(tyre(Braked, 0.33f), tyre(Pushed, 0.16f)));
}

/// Damp from below, soot from above, and one large cloud that no two bricks share.
static float WallLeft(Vec2 at) {
	const float cloud = Cloud(at.x, at.y, 1900), large = Cloud(at.x + 900, at.y * 1.4, 5000),
				damp = 0.24f * SmoothStep(1, 0, at.y / 1000 - 0.7f * (cloud - 0.3f)),
				soot = at.y > 3790 ? 0.1f : 0.22f * SmoothStep(0, 1, (at.y - 2300) / 1500 + 0.6f * (cloud - 0.5f));
	return (1 - damp) * (1 - soot) * (1 - 0.24f * SmoothStep(0.3f, 0.7f, large)) * (1 - 0.1f * cloud);
}

Colour Weathering(Surface surface, Point3 at) {
	float left = 1;
	if (surface == Surface::Concrete && at.y < 10) left = FloorLeft({at.x, at.z});
	if (surface == Surface::Brick || surface == Surface::Plaster) left = WallLeft({at.x + at.z, at.y});
	return {left, left * 0.985f, left * 0.96f};
}

} // namespace Torvella::Models
