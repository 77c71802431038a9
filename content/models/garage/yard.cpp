#include "engine/render/light_colour.h"
#include "light.h"
#include "neighbourhood.h"
#include "shell.h"

/// The outside is a backdrop on the four sides of the yard: a photograph of the neighbourhood from the room's middle,
/// exposed for the room, and so very bright and pale.
namespace Torvella::Models {

using Engine::Clamp01;
using Engine::TriangleTree;

namespace {

// The backdrop

constexpr int Sides = 4;
constexpr Point3 Eye{0, 1600, 0};
/// Each side has a strip of the picture, mm: the ground, foreshortened, and above it what stands upright.
constexpr double StripWidth = 28800, StripHeight = 7200, GroundHeight = 800;
constexpr double GroundDepth = 7400;           // from the yard's wall to the workshop's
constexpr double ClearSky = StripHeight - 250; // here the strip has nothing but sky, which is drawn out upwards

/// Where a place on a side's strip is in the world.
Point3 OnBackdrop(int side, Point2 strip) {
	const double above = strip.y - GroundHeight, away = side % 2 ? YardX : YardZ;
	const Point3 own{strip.x - StripWidth / 2, std::max(above, 0.),
					 -away - std::min(above, 0.) / GroundHeight * GroundDepth};
	return Wall{Point3(0), 90.f * float(side), 0}.At(own);
}

// The photograph; amounts of light as in light.h

constexpr Vec3 Sunshine{2.7f, 2.3f, 1.65f}, SkyShine{0.52f, 0.62f, 0.80f}, GroundShine{0.86f, 0.68f, 0.42f};
constexpr Vec3 Horizon{1.35f, 1.55f, 1.75f}, Zenith{0.55f, 0.95f, 1.75f}, Haze{0.72f, 0.86f, 1.05f};
constexpr float HazeMm = 260'000; // so much air hides two thirds
constexpr float Glare = 0.04f;    // the share of haze that even the nearest has

// clang-format off
constexpr Vec3 Albedo[] = {
	{0.40f, 0.37f, 0.32f}, {0.50f, 0.44f, 0.35f},                                               // ground, yard wall
	{0.64f, 0.47f, 0.27f}, {0.62f, 0.40f, 0.31f}, {0.68f, 0.62f, 0.50f}, {0.60f, 0.57f, 0.51f}, // plasters, stone
	{0.36f, 0.18f, 0.11f}, {0.09f, 0.15f, 0.12f}, {0.02f, 0.02f, 0.025f}, {0.14f, 0.11f, 0.08f}, // tile … bark
	{0.17f, 0.23f, 0.06f}, {0.07f, 0.12f, 0.05f}, {0.65f, 0.25f, 0.32f},                        // plants
	{0.85f, 0.85f, 0.83f}, {0.22f, 0.32f, 0.50f},                                               // washing
};
// clang-format on
static_assert(std::size(Albedo) == size_t(Stuff::Count));

bool IsThin(Stuff stuff) { return stuff >= Stuff::Leaf; } // the sun shines through

/// −1..1
float Mottle(Vec2 at) {
	float sum = 0;
	for (const float fine : {1.f, 2.3f, 5.1f, 11.f})
		sum += (Engine::Noise(at.x * fine, at.y * fine) - 0.5f) / std::sqrt(fine);
	return 1.5f * sum;
}

/// Stains on plaster, the rows of a roof's tiles, light and dark leaves.
float Pattern(Stuff stuff, Vec3 place, Vec3 normal) {
	if (stuff == Stuff::Ground) return 1 + 0.3f * Mottle(Vec2(place.x, place.z) / 1500.f);
	if (IsThin(stuff)) return 1 + 0.4f * Mottle(Vec2(place.x + place.z, place.y) / 900.f);
	const Vec2 on{glm::dot(place, glm::normalize(Vec3(normal.z + 1e-4f, 0, -normal.x))), place.y};
	if (stuff == Stuff::RoofTile) return 1 + 0.35f * std::sin(on.x / 42) + 0.6f * Mottle(on / Vec2(700, 250));
	if (stuff == Stuff::YardWall) return 1 + 0.55f * Mottle(on / Vec2(420, 200));
	return 1 + 0.25f * Mottle(on / Vec2(1300, 2600));
}

Vec3 Sky(Vec3 way) {
	const float rise = way.y / glm::length(Vec2(way.x, way.z));
	const float hills = 0.055f + 0.04f * Mottle(Vec2(way.x, way.z) * 2.2f + 9.f);
	if (rise < hills) return glm::mix(Haze, Haze * Vec3(0.7f, 0.76f, 0.82f), Clamp01(rise / hills));
	return glm::mix(Horizon, Zenith, Clamp01(rise * 4.5f - 0.2f));
}

class Photographer {
public:
	Photographer() : all(Together(things, [](const Item&, const Item::Coat&) { return true; })) {
		for (int stuff = 0; stuff < int(Stuff::Count); ++stuff)
			byStuff.push_back(
				Together(things, [&](const Item&, const Item::Coat& coat) { return coat.material == stuff; }));
	}

	/// `sample`: each of a pixel's rays asks another part of the sky for its light.
	Vec3 See(Vec3 way, int sample) const {
		float distance = 1e6f;
		Vec3 normal;
		if (!all.Hit({Vec3(Eye), way}, distance, normal)) return Sky(way);
		normal = glm::normalize(glm::dot(normal, way) > 0 ? -normal : normal);
		const Vec3 place = Vec3(Eye) + way * distance;
		const Stuff stuff = StuffAt(place, way);
		const Vec3 light =
			Albedo[size_t(stuff)] * Pattern(stuff, place, normal) * LightAt(place, normal, stuff, sample);
		return glm::mix(Haze, light, (1 - Glare) * std::exp(-distance / HazeMm));
	}

private:
	Stuff StuffAt(Vec3 place, Vec3 way) const {
		constexpr float Near = 2; // mm
		const auto found = std::ranges::find_if(byStuff, [&](const TriangleTree& tree) {
			float distance = 2 * Near;
			Vec3 normal;
			return tree.Hit({place - way * Near, way}, distance, normal);
		});
		return found == byStuff.end() ? Stuff::Leaf : Stuff(found - byStuff.begin());
	}
	bool IsOpen(Vec3 from, Vec3 way, float reach) const {
		Vec3 normal;
		return !all.Hit({from + way * 8.f, way}, reach, normal);
	}
	Vec3 LightAt(Vec3 place, Vec3 normal, Stuff stuff, int sample) const {
		const float slant = glm::dot(normal, ToSun), facing = slant < 0 && IsThin(stuff) ? -0.6f * slant : slant;
		const Vec3 sun = facing > 0 && IsOpen(place, ToSun, 30'000) ? Sunshine * facing : Vec3(0);
		const Vec2 aside = Polar(0.6f, 90 * float(sample));
		const bool open = IsOpen(place, glm::normalize(normal * 0.9f + Vec3(aside.x, 0.8f, aside.y)), 2500);
		return sun + glm::mix(GroundShine, SkyShine, 0.55f + 0.45f * normal.y) * (open ? 1 : 0.4f);
	}

	const std::vector<Item> things{Neighbourhood()};
	const TriangleTree all;
	std::vector<TriangleTree> byStuff;
};

} // namespace

void AddYard() {
	constexpr double SkyTop = 40'000, Margin = 60; // mm; the next strip must not shine through
	Item& yard = NewItem("G_muro_cortile");
	const auto add = [&](Skin skin, const std::vector<Point2>& places) {
		Item::Coat& coat = yard.Add(Surface::Yard, std::move(skin)).coats.back();
		for (const Point2 place : places) coat.uv.emplace_back(place / StripWidth);
	};
	constexpr double Rows[] = {Margin, GroundHeight, ClearSky, SkyTop};
	for (int side = 0; side < Sides; ++side)
		for (size_t row = 1; row < std::size(Rows); ++row) {
			std::vector<Point2> places;
			Skin skin = Net({0, 0, 1, 1}, [&](double u, double v) {
				// The ground's pieces are mitred.
				const double y = glm::mix(Rows[row - 1], Rows[row], v),
							 half = (side % 2 ? YardZ : YardX) - std::max(0., 1 - y / GroundHeight) * GroundDepth,
							 x = StripWidth / 2 + (2 * u - 1) * half;
				places.emplace_back(x, side * StripHeight + std::min(y, ClearSky));
				return OnBackdrop(side, {x, y});
			});
			add(std::move(skin), places);
		}
	for (const Area& hole : Skylights)
		add(Overhead(hole.Grown(5), RoomHeight - 6), std::vector(4, Point2{StripWidth / 2, ClearSky}));
}

Look Yard(Grid grid) {
	constexpr Point2 Samples[] = {{0.375, 0.125}, {0.875, 0.375}, {0.625, 0.875}, {0.125, 0.625}};
	const Photographer photographer;
	Picture picture(grid, {});
	InParallel(size_t(grid.height), [&](size_t y) {
		const int side = int(double(y) * grid.pixelMm / StripHeight);
		for (size_t x = 0; x < size_t(grid.width); ++x) {
			Vec3 sum(0);
			for (int i = 0; i < int(std::size(Samples)); ++i) {
				const Point2 strip = (Point2(x, y) + Samples[i]) * double(grid.pixelMm) - Point2{0, side * StripHeight};
				const Vec3 way(glm::normalize(OnBackdrop(side, strip) - Eye));
				const float fading = Engine::SmoothStep(0, 1, float(strip.y - ClearSky) / 400 + 1.3f);
				sum += glm::min(glm::mix(photographer.See(way, i), Zenith, fading) / YardLight, Vec3(1));
			}
			sum /= float(std::size(Samples));
			picture.pixels[y * size_t(grid.width) + x] = {Engine::ToDisplay(sum.x), Engine::ToDisplay(sum.y),
														  Engine::ToDisplay(sum.z)};
		}
	});
	return {std::move(picture), Field(grid)};
}

} // namespace Torvella::Models
