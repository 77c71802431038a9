#include "engine/core/random.h"
#include "light.h"
#include "surfaces.h"

/// What time and work did to floor and walls.
namespace Torvella::Models {

using Engine::SmoothStep;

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

/// How much feet have worn the floor, 0..1: from the door past the lift to the engine and the bench.
static float Trodden(Vec2 at) {
	static constexpr Vec2 Feet[] = {{3800, 4900},  {3300, 2800},  {2600, 600},
									{2200, -1500}, {2400, -2900}, {2700, -3700}},
						  RoundLift[] = {{2400, 100}, {800, 250}, {750, 1900}, {-750, 1900}, {-800, -600}},
						  RoundStand[] = {{2200, -2300}, {1200, -2350}, {900, -3000}, {1000, -3900}, {-600, -4200}};
	const float way = std::min({ToWay(at, Feet), ToWay(at, RoundLift) + 200, ToWay(at, RoundStand) + 200});
	return SmoothStep(1, 0, (way + 500 * (Cloud(at.x, at.y, 800) - 0.5f) - 100) / 600);
}

/// Scooters come in through the gate: some were pushed on to the lift, one to the wall, and one braked.
static float TyreMarks(Vec2 at) {
	struct Curve {
		Vec2 middle;
		float radius, strength;
		Area within;
	};
	// clang-format off
	static constexpr Curve Curves[] = {
		{{4300, 4600},  4000, 0.30f, {0, 600, 4300, 5000}},
		{{4500, 4900},  4050, 0.18f, {0, 600, 4500, 5000}},
		{{-6000, 2000}, 6050, 0.24f, {-900, 1600, 900, 5000}},
		{{7000, 2200},  7080, 0.16f, {-900, 1600, 900, 5000}},
		{{900, -200},   2100, 0.22f, {1700, -1700, 3200, 1500}},
		{{-3000, -1500}, 3050, 0.45f, {-900, -3000, 900, -1000}},
		{{4600, 700},   3850, 0.40f, {300, -1300, 1700, 2900}},
		{{3300, 900},   2300, 0.32f, {600, -600, 2400, 3100}},
	};
	// clang-format on
	float mark = 0;
	for (const Curve& curve : Curves) {
		const Area& in = curve.within;
		const double toEnd = std::min({at.x - in.left, in.right - at.x, at.y - in.bottom, in.top - at.y});
		const float off = std::abs(glm::distance(at, curve.middle) - curve.radius);
		mark += curve.strength * SmoothStep(1, 0, (off - 20) / 22) * SmoothStep(0, 1, float(toEnd) / 500);
	}
	return mark * (0.3f + 1.1f * Cloud(at.x, at.y, 330));
}

static float Oil(Vec2 at) {
	struct Stain {
		Vec2 middle, reach;
		float strength;
	};
	// clang-format off
	static constexpr Stain Stains[] = {
		{{1560, -2560}, {120, 85}, 0.85f},  {{1130, -3520}, {90, 70}, 0.45f},   {{2230, -3330}, {70, 60}, 0.6f},
		{{640, 1000},   {75, 120}, 0.85f},  {{-650, -350},  {200, 260}, 0.45f}, {{-1500, 1900}, {230, 180}, 0.35f},
		{{4680, -4150}, {150, 110}, 0.85f}, {{5700, 2300},  {420, 330}, 0.5f},  {{4100, 2500},  {200, 150}, 0.4f},
		{{2750, -3350}, {150, 120}, 0.5f},  {{2450, -2250}, {110, 80}, 0.6f},   {{1130, 1250},  {50, 40}, 0.85f},
		{{3300, 300},   {260, 190}, 0.55f}, {{-4200, -2300}, {300, 230}, 0.4f}, {{5200, -3650}, {130, 100}, 0.7f},
	};
	// clang-format on
	float oil = 0;
	for (const Stain& stain : Stains) {
		if (glm::length((at - stain.middle) / stain.reach) > 3) continue;
		const float halo = Near(at, stain.middle, stain.reach * 2.2f, 300),
					core = Near(at, stain.middle, stain.reach, 0.6f * stain.reach.x);
		const float drops = SmoothStep(0, 1, (Cloud(at.x, at.y, 45) + 0.25f * std::min(2 * halo, 1.f) - 0.9f) / 0.02f);
		oil += stain.strength * (0.25f * halo + 0.75f * std::max(SmoothStep(0, 1, core * 10), drops));
	}
	return oil;
}

/// Round the frame jig: soot, and the pits that drops of steel have burnt.
static float Scorch(Vec2 at) {
	const float near = std::max(Near(at, {-2050, 550}, {650, 800}, 260), Near(at, {-3150, 300}, {500, 900}, 260));
	return near * (0.55f + 0.4f * SmoothStep(0, 1, (Cloud(at.x, at.y, 17) - 0.66f) / 0.1f));
}

/// What the joints between the slabs leave of the floor's colour; no two slabs were poured on the same day.
static float Slabs(Vec2 at, bool painted) {
	float nearest = INFINITY, day = 0;
	for (const float x : SlabJointsX) nearest = std::min(nearest, std::abs(at.x - x)), day += at.x > x ? 2.3f : 0;
	for (const float z : SlabJointsZ) nearest = std::min(nearest, std::abs(at.y - z)), day += at.y > z ? 4.1f : 0;
	const float gap = SmoothStep(1, 0, nearest / 17) * 0.6f + SmoothStep(1, 0, nearest / 110) * 0.25f;
	return (1 + 0.11f * std::sin(day)) * (1 - gap * (painted ? 0.3f : 1) * (0.3f + Cloud(at.x, at.y, 500)));
}

/// The same for cement tiles, no two quite alike.
static float Tiles(Vec2 at) {
	const Vec2 tile = (at - Vec2(-RoomX, RoomBack)) / FloorTile, number = glm::floor(tile);
	const Vec2 toJoint = (0.5f - glm::abs(tile - number - 0.5f)) * FloorTile;
	const float chequer = int(number.x + number.y) % 2 ? 0.9f : 1.04f;
	const float own = 1 + 0.13f * std::sin(number.x * 12.9f + number.y * number.y * 7.3f);
	return chequer * own * (1 - 0.2f * SmoothStep(1, 0, std::min(toJoint.x, toJoint.y) / 25));
}

static const Bay* BayAt(Vec2 at) {
	const Bay* bay = std::ranges::find_if(Bays, [&](const Bay& one) { return one.area.Holds(at.x, at.y); });
	return bay == std::end(Bays) ? nullptr : bay;
}

static Vec3 WornFloor(Vec2 at, Vec3 drawn) {
	constexpr float Dirt = 0.48f; // the texture is paler than any concrete, so that there is light to take away
	const Vec3 bare = Linear(ConcreteColour);
	const float trodden = Trodden(at);
	const Vec3 colour = glm::mix(drawn, bare * 0.9f, 0.15f * trodden);

	const float grime = (0.08f + 0.3f * Cloud(at.x, at.y, 1700)) * (1 - 0.7f * trodden),
				wet = 0.4f * Near(at, Vec2(Drain), {900, 750}, 420);
	// In the sun the veil outshines the texture, and must have a grain of its own.
	const float mottled = 0.72f + 0.34f * Cloud(at.x, at.y, 17) + 0.22f * Cloud(at.x, at.y, 190);
	const Bay* bay = BayAt(at);
	const float joints = bay && bay->tiled ? Tiles(at) : Slabs(at, bay != nullptr);
	const float soles = bay ? 0.5f * trodden * Cloud(at.x, at.y, 150) : 0; // they polish concrete, but soil paint
	const Vec3 oiled = glm::mix(Vec3(1), Vec3(0.13f, 0.1f, 0.06f), std::min(1.f, Oil(at)));
	return colour * oiled * Dirt * joints * mottled * (1 - grime) * (1 - wet) * (1 - TyreMarks(at)) * (1 - soles) *
		   (1 - Scorch(at));
}

Vec3 WornDeck(Vec3 place) {
	const Vec2 at(place.x, place.z);
	const float track = SmoothStep(1, 0, (std::abs(at.x) - 70) / 230) * SmoothStep(1, 0, (at.y - 1300) / 300),
				oil = Near(at, {150, 260}, {170, 200}, 90), front = Near(at, {0, 1180}, {170, 260}, 300);
	const float dirt = 0.8f * track + 0.5f * oil + 0.5f * front + 0.7f * (Cloud(at.x, at.y, 210) - 0.3f);
	// Stand and front tyre always come down on the same places.
	const float feet =
		std::max(Near({std::abs(at.x), at.y}, {129, 515}, {75, 85}, 400), Near(at, {0, 1200}, {130, 260}, 400));
	// The tubes cast no shadow of the scooter that always stands here.
	const float body = SmoothStep(1, 0, (std::abs(at.x) - 130) / 230) * SmoothStep(1, 0, (at.y - 800) / 350);
	return glm::mix(Vec3(1), Vec3(0.17f, 0.14f, 0.11f), Engine::Clamp01(dirt)) * (1 - 0.9f * feet) * (1 - 0.55f * body);
}

/// Damp from below, soot from above, and one large cloud that no two bricks share.
Vec3 Stained(Vec3 place) {
	const Vec2 at(place.x + place.z, place.y);
	const float cloud = Cloud(at.x, at.y, 1500), large = Cloud(at.x + 900, at.y * 1.4, 3700),
				damp = 0.3f * SmoothStep(1, 0, at.y / 700 - 1.2f * (cloud - 0.3f)),
				soot = 0.22f * SmoothStep(0, 1, (at.y - 2700) / 1100) * Cloud(at.x * 4, at.y, 1400);
	return glm::mix(Vec3(1), Vec3(0.2f, 0.14f, 0.05f), damp + soot + 0.2f * SmoothStep(0, 1, 2.5f * large - 0.9f));
}

Vec3 DrawnAt(Vec3 place, Vec3 normal) {
	if (normal.y > 0.5f) {
		const Bay* bay = BayAt({place.x, place.z});
		return Linear(ConcreteColour) * (bay ? Linear(bay->paint) : Vec3(1));
	}
	const auto band = std::ranges::find_if(Bands, [&](const Band& one) { return place.y <= one.top; });
	return Linear(WallColour) * Linear(band->paint);
}

Vec3 WornAt(Vec3 place, Vec3 normal) {
	const Vec3 drawn = DrawnAt(place, normal);
	if (normal.y > 0.5f) return WornFloor({place.x, place.z}, drawn);
	if (normal.y < -0.5f) return drawn * (1 - 0.15f * Cloud(place.x, place.z, 2100));
	return drawn * Stained(place);
}

} // namespace Torvella::Models
