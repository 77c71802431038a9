/*
 * Works out how the workshop should be lit and stores it as a colour for each point of the models.
 * RoomLight first gathers the solid things that cast shadows, then the lamps and panes, then
 * coarse patches of wall, floor and ceiling that pass light between them. Illuminate then visits
 * the coats in parallel, and Filter divides the wanted light by what GameLight says the game adds
 * itself. The stored colour can only darken, so light beyond the game's own is cut off.
 */
#include "light.h"

#include "engine/render/light_colour.h"
#include "surfaces.h"

namespace Torvella::Models {

using Engine::Clamp01;
using Engine::Pi;

// clang-format off
constexpr Vec3
	TubeColour{0.88f, 0.95f, 1},      BulbColour{1, 0.79f, 0.54f},
	WindowGlow{1.15f, 1.60f, 2.40f},  SkylightGlow{0.34f, 0.50f, 0.82f},
	Sunlight{2.5f, 1.9f, 1.15f};
// clang-format on

Vec3 Linear(Colour colour) { return Vec3(Engine::ToLight(colour)); }

// The order matters: AddPatches traces light from the lamps against `solid`, so both must be
// complete before it runs.
RoomLight::RoomLight(const std::vector<Item>& items)
	: solid(Together(items, [](const Item& item, const Item::Coat& coat) {
		  // What lies on the bench is cleared away when it is worked at: it has shades of its own.
		  return !Glows(coat) && !item.name.starts_with("G_lampada") && item.name != "G_banco_lavoro";
	  })) {
	AddLamps();
	AddPatches();
}

void RoomLight::AddLamps() {
	constexpr Vec3 Down{0, -1, 0};
	// The length of the cross product is the pane's area in square millimetres, so 1 m by 2 m
	// gives glow * 2 / pi. Its direction is where the pane shines, so swapping `wide` and `high`
	// would turn the light outwards.
	const auto pane = [&](Vec3 middle, Vec3 wide, Vec3 high, Vec3 glow) {
		const Vec3 ahead = glm::cross(wide, high);
		lamps.push_back({middle, wide, high, glm::normalize(ahead), glow * glm::length(ahead) * 1e-6f / Pi, 0, true});
	};
	for (const Window& window : Windows) {
		const auto at = [&](double x, double y) { return Vec3(window.wall->At({x, y, 45})); };
		const Area& hole = window.hole;
		const Vec3 corner = at(hole.left, hole.bottom), wide = at(hole.right, hole.bottom) - corner,
				   high = at(hole.left, hole.top) - corner;
		pane(corner + (wide + high) / 2.f, wide, high, WindowGlow);
	}
	for (const Area& hole : Skylights)
		pane({(hole.left + hole.right) / 2, RoomHeight - 170, (hole.bottom + hole.top) / 2},
			 {hole.right - hole.left, 0, 0}, {0, 0, hole.top - hole.bottom}, SkylightGlow);
	// The rectangle keeps its area either way; `along` only swaps which axis gets the long side. A
	// `narrow` of -0.5 lets some light out sideways and a little upwards.
	for (const Neon& neon : Neons)
		lamps.push_back({Vec3(neon.at),
						 {neon.along ? 150 : 1200, 0, 0},
						 {0, 0, neon.along ? 1200 : 150},
						 Down,
						 TubeColour * neon.strength,
						 -0.5f});
	for (const Pendant& bulb : Pendants)
		bulbs.push_back({Vec3(bulb.at), {130, 0, 0}, {0, 0, 130}, Down, BulbColour * bulb.strength, 0.62f});
}

/// Light goes to and fro between the faces of the empty room.
void RoomLight::AddPatches() {
	constexpr float Size = 1300; // mm
	constexpr int Bounces = 3;
	const Vec3 min(-RoomX, 0, RoomBack), size(2 * RoomX, RoomHeight, RoomFront - RoomBack);
	// Rounding to whole cells and then dividing makes them fill the room exactly: 4000 mm gives 3
	// cells of 1333. A side under 650 would give none and a division by zero.
	const glm::ivec3 count(glm::round(size / Size));
	const Vec3 cell = size / Vec3(count);
	for (int axis = 0; axis < 3; ++axis) {
		const int u = (axis + 1) % 3, v = (axis + 2) % 3;
		// The lowest bit of i picks one of two opposite faces, the rest picks the cell. With 3
		// cells along u, i = 9 is the far face, second column, second row. Normals point into the
		// room.
		for (int i = 0; i < 2 * count[u] * count[v]; ++i) {
			Vec3 middle = min, normal(0);
			normal[axis] = i % 2 ? -1 : 1;
			middle[axis] += i % 2 ? size[axis] : 0;
			middle[u] += (float(i / 2 % count[u]) + 0.5f) * cell[u];
			middle[v] += (float(i / 2 / count[u]) + 0.5f) * cell[v];
			patches.push_back({middle, normal, cell[u] * cell[v], WornAt(middle, normal)});
		}
	}
	std::vector<Vec3> direct, next(patches.size());
	for (const Patch& patch : patches) {
		const Vec3 place = patch.middle + patch.normal * 200.f; // clear of piers and beams
		direct.push_back(Direct(place, patch.normal) + Sun(place, patch.normal) * 0.5f);
	}
	for (int bounce = 0; bounce < Bounces; ++bounce) {
		// The new light is worked out for all patches before any is changed, so a bounce reads
		// just the previous one and the order of patches has no effect.
		for (size_t i = 0; i < patches.size(); ++i) next[i] = direct[i] + Bounced(patches[i].middle, patches[i].normal);
		for (size_t i = 0; i < patches.size(); ++i) patches[i].light = next[i] * patches[i].colour;
	}
}

bool RoomLight::Hidden(Vec3 from, Vec3 to) const {
	// The ray's direction is the whole way to the target, so a distance of 1 ends the search there
	// and things behind the lamp do not count.
	float distance = 1;
	Vec3 struck;
	return solid.Hit({from, to - from}, distance, struck);
}

Vec3 RoomLight::From(const std::vector<Lamp>& sources, Vec3 place, Vec3 normal, uint32_t seed) const {
	constexpr float PerRay = 0.03f, Faint = 0.006f; // of light: what is worth another ray, and what is worth none
	constexpr float Spill = 0.07f;                  // the share that a shade scatters to all sides
	constexpr Vec2 Stride{0.7548777f, 0.5698403f};  // steps that spread points evenly over a square
	Vec3 sum(0);
	for (const Lamp& lamp : sources) {
		const Vec3 way = (lamp.middle - place) / 1000.f, towards = glm::normalize(way);
		// The cosine between the lamp's direction and the way to the place: 1 straight ahead,
		// negative behind it.
		const float out = -glm::dot(towards, lamp.ahead),
					area = glm::length(lamp.wide) * glm::length(lamp.high) * 1e-6f;
		const float beam =
			lamp.isWindow ? out : glm::smoothstep(lamp.narrow, 1.f, out) * (1 - Spill) + Spill * Clamp01(4 * out);
		// The area in the divisor keeps the light finite close to a lamp; far away it hardly
		// matters and the light falls with the square of the distance.
		const float arriving = Clamp01(glm::dot(towards, normal)) * beam / (glm::dot(way, way) + area / Pi);
		const float amount = arriving * lamp.light.y;
		// Also drops places behind a window, where `beam` is negative and would take light away.
		if (amount <= 0) continue;
		// Brighter light gets more rays: 0.05 gets 2, and from about 0.21 on it gets the full 8.
		// Below Faint none is traced, and 0.85 of the light is assumed to arrive.
		const int rays = amount < Faint ? 0 : std::min(8, 1 + int(amount / PerRay));
		int free = 0;
		for (int i = 0; i < rays; ++i) {
			// Gives a point between -0.5 and 0.5 along each side of the lamp. Places with
			// different seeds, up to 64 of them, sample different points; the same seed repeats
			// its result.
			const Vec2 on = glm::fract(Stride * float(seed % 64 * uint32_t(rays) + uint32_t(i)) + 0.5f) - 0.5f;
			free += !Hidden(place, lamp.middle + lamp.wide * on.x + lamp.high * on.y);
		}
		sum += lamp.light * arriving * (rays ? float(free) / float(rays) : 0.85f);
	}
	return sum;
}

Vec3 RoomLight::Sun(Vec3 place, Vec3 normal) const {
	constexpr float ThroughRoof = 0.52f; // nobody cleans the skylights
	const float facing = glm::dot(normal, ToSun);
	if (facing <= 0) return Vec3(0);
	for (const Lamp& lamp : lamps) {
		const float slant = glm::dot(ToSun, lamp.ahead);
		if (!lamp.isWindow || slant >= 0 || lamp.ahead.z > 0.5f) continue; // a house shades the back wall
		// Where the line towards the sun crosses the pane's plane. From inside the room both
		// products are negative, so the step is forwards.
		const Vec3 through = place + ToSun * glm::dot(lamp.middle - place, lamp.ahead) / slant;
		const auto within = [&](Vec3 side) {
			// The pane's edge would be at 0.5; 0.7 lets the line pass somewhat outside, and the
			// ray against the solid room then decides. That ray goes on beyond the pane so that
			// the reveal can block it too.
			return std::abs(glm::dot(through - lamp.middle, side)) < 0.7f * glm::dot(side, side);
		};
		if (within(lamp.wide) && within(lamp.high) && !Hidden(place, through + ToSun * 800.f))
			return Sunlight * facing * (lamp.ahead.y < -0.5f ? ThroughRoof : 1);
	}
	return Vec3(0);
}

Vec3 RoomLight::Bounced(Vec3 place, Vec3 normal) const {
	// The patches are too coarse for what is near them: look from a little way into the room, and take their mean.
	constexpr Vec3 Margin(450);
	// Staying off the walls also keeps the place in front of every patch, so no share below is
	// negative.
	place = glm::clamp(place, Vec3(-RoomX, 0, RoomBack) + Margin, Vec3(RoomX, RoomHeight, RoomFront) - Margin);
	Vec3 sum(0);
	float seen = 1e-6f;
	for (const Patch& patch : patches) {
		const Vec3 way = patch.middle - place;
		const float here = glm::dot(way, normal);
		if (here <= 0) continue;
		const float squared = glm::dot(way, way), share = here * -glm::dot(way, patch.normal) / squared * patch.area /
														  (Pi * squared + 2 * patch.area);
		sum += patch.light * share, seen += share;
	}
	// Dividing by the sum of shares gives a weighted mean, not a total, so patches left out behind
	// the surface do not darken it. The tiny start of `seen` prevents a division by zero.
	return sum / seen;
}

Vec3 GameLight(Surface surface, Vec3 place, Vec3 normal) {
	if (IsMasonry(surface)) return Vec3(MasonryLight);
	static const Vec3 sky = Linear({0.5f, 0.52f, 0.56f}), side = Linear({0.42f, 0.41f, 0.4f}),
					  ground = Linear({0.26f, 0.26f, 0.26f}), tube = Linear({0.92f, 0.95f, 1}) * 3.2f,
					  spot = Linear({1, 0.88f, 0.7f}) * 4.f;
	const auto arriving = [&](Point3 lamp, float rangeM) {
		const Vec3 way = (Vec3(lamp) - place) / 1000.f;
		// The fade is 1 at the lamp and reaches 0 at `rangeM`. At half the range `reach` is 0.25,
		// and the squared fade still about 0.88.
		const float squared = glm::dot(way, way), reach = squared / (rangeM * rangeM),
					fade = Clamp01(1 - reach * reach);
		return fade * fade * Clamp01(glm::dot(glm::normalize(way), normal)) / squared;
	};
	Vec3 sum = glm::mix(side, normal.y > 0 ? sky : ground, std::abs(normal.y));
	for (const Neon& neon : Neons) sum += tube * arriving(neon.at - Point3{0, 200, 0}, 10);

	const Point3 bulb = Pendants[0].at + Point3{900, 0, 0};
	const float outer = std::cos(glm::radians(37.5f)), inner = std::cos(glm::radians(25.f));
	// The y of the direction to the bulb is the cosine of the angle from the vertical: full light
	// within 25 degrees, none beyond 37.5.
	const float cone = Clamp01((glm::normalize(Vec3(bulb) - place).y - outer) / (inner - outer));
	return sum + spot * cone * cone * arriving(bulb, 6);
}

/// The colour of a point that turns the game's light into the wanted one, as far as darkening can.
static Colour Filter(const RoomLight& light, Surface surface, Vec3 place, Vec3 normal, float open) {
	const bool masonry = IsMasonry(surface);
	// Points are far apart: a wire that shades one would look as wide as a door.
	const Vec3 from = place + normal * (masonry ? 60.f : 12.f), bounced = light.Bounced(place, normal);
	const Vec3 direct = light.Direct(from, normal);
	// The game darkens the corners of what it lights itself; and furniture must not fall behind what the game adds.
	const Vec3 wanted = masonry ? (direct + bounced * (0.45f + 0.55f * open)) * Stained(place)
								: (direct + bounced + light.Sun(from, normal) * 0.15f) * 1.45f;
	Vec3 share = wanted / GameLight(surface, place, normal);
	// Divides by the largest channel if it exceeds 1, which keeps the hue: {1.5, 1.2, 0.6} becomes
	// {1, 0.8, 0.4}. Clamping the channels singly would shift it.
	share /= std::max({1.f, share.x, share.y, share.z});
	return {Engine::ToDisplay(share.x), Engine::ToDisplay(share.y), Engine::ToDisplay(share.z)};
}

void Illuminate(std::vector<Item>& items, const RoomLight& light) {
	std::vector<Item::Coat*> coats;
	for (Item& item : items)
		for (Item::Coat& coat : item.coats)
			if (!Glows(coat) && !IsVeiled(item)) coats.push_back(&coat);
	// Each job changes its own coat and just reads `light`. The pointers require that no item or
	// coat is added meanwhile.
	InParallel(coats.size(), [&](size_t index) {
		Item::Coat& coat = *coats[index];
		const Surface surface = Surface(coat.material);
		Darken(coat, light.solid, 350);
		for (size_t i = 0; i < coat.open.size(); ++i) {
			// Appends, so `light` must be empty beforehand for its entries to match the points.
			// Filter needs the openness as Darken left it, hence before the next line changes it.
			coat.light.push_back(Filter(light, surface, Vec3(coat.skin.points[i]), coat.skin.normals[i], coat.open[i]));
			// Masonry already has the openness in its colour, so 1 avoids darkening it twice.
			// Elsewhere it is softened: 0.5 becomes 0.65.
			coat.open[i] = IsMasonry(surface) ? 1 : 0.3f + 0.7f * coat.open[i];
		}
	});
}

} // namespace Torvella::Models
