#include <glm/gtc/noise.hpp>
#include <set>

#include "booth.h"

/// What falls on everything in the booth: the light of its four lamps, and paint.
namespace Torvella::Models::Stations::Booth {

namespace {

struct Stain {
	Line3 line;
	float radius, soft, cover;
	Colour colour;
};
std::vector<Stain> stains;
std::set<std::string> pieces;

bool Reaches(Vec3 from, Vec3 way, float& distance) {
	static const Engine::TriangleTree solid = Together(
		Items(), [](const Item& item, const Item::Coat& coat) { return pieces.contains(item.name) && IsSolid(coat); });
	Vec3 struck;
	return !solid.Hit({from, way}, distance, struck);
}

constexpr float Clear = 3; // mm off a surface, where its rays begin

struct Direct {
	float arriving = 0, unhindered = 0;
};

/// Each lamp is a short row of points, with a reflector that sends most of its light to the work.
Direct FromLamps(Vec3 point, Vec3 normal) {
	constexpr int Points = 8;
	constexpr float Length = 170, OffWall = 190, CaseMm = 110; // within the last, a lamp's own case hides nothing
	constexpr float Spill = 0.62f;                             // light at 1 m
	constexpr float InnerBeam = 5.2f, OuterBeam = 0.9f;        // four alike would fill one another's shadows
	constexpr float Broad = 0.2f;                              // m²: a long lamp burns no spot into the wall beside it
	constexpr Vec3 Work{TrestleAt.x, 300, TrestleAt.y};
	Direct light;
	for (const float side : {-1.f, 1.f})
		for (const Vec2 lamp : LampsAt)
			for (int i = 0; i < Points; ++i) {
				const float along = (float(i) + 0.5f) / Points - 0.5f;
				const Vec3 source{side * (HalfWidth - OffWall), lamp.y + float(i * 3 % Points) * 7 - 25,
								  -side * (lamp.x + along * Length)};
				const float distance = glm::distance(source, point);
				const Vec3 way = (source - point) / distance;
				const float facing = glm::dot(way, normal);
				if (facing <= 0) continue;
				const float aimed = std::max(0.f, glm::dot(way, glm::normalize(source - Work)));
				const float beam = source.z > 0 ? InnerBeam : OuterBeam;
				const float share =
					(Spill + beam * std::pow(aimed, 9.f)) * facing / (distance * distance / 1e6f + Broad);
				light.unhindered += share / Points;
				if (float free = distance - CaseMm; Reaches(point + normal * Clear, way, free))
					light.arriving += share / Points;
			}
	return light;
}

/// How much of the pale walls a place sees, 0..1.
float Openness(Vec3 point, Vec3 normal) {
	constexpr int Rays = 32;
	constexpr float Reach = 240; // mm
	const Engine::Quat turn = Engine::FromTo(Engine::Forward, normal);
	float open = 0;
	for (int ray = 0; ray < Rays; ++ray) {
		const float aside = (float(ray) + 0.5f) / Rays;
		const Vec3 way = turn * Vec3(Polar(std::sqrt(aside), GoldenTurn * float(ray)), std::sqrt(1 - aside));
		float free = Reach;
		Reaches(point + normal * Clear, way, free);
		open += std::pow(free / Reach, 0.8f) / Rays;
	}
	return open;
}

} // namespace

Item& NewPiece(std::string_view host, Point3 origin) {
	Item& item = NewFitting(host, origin);
	pieces.insert(item.name);
	return item;
}

float LightAt(Vec3 point, Vec3 normal) {
	const float fromWalls = normal.y > 0 ? 0.12f : 0.38f; // a wall faces the lit one opposite
	constexpr float Contrast =
		0.62f; // from light to the picture's values; 0.45 would be true, and flat with four lamps
	const float open = Openness(point, normal);
	return std::pow((FromLamps(point, normal).arriving + fromWalls * open) * open * open, Contrast);
}

void AddStain(Point3 from, Point3 to, float radius, Colour colour, float soft, float cover) {
	stains.push_back({{Vec3(from), Vec3(to)}, radius, soft, cover, colour});
}

void Finish(Look& look, const Spot& spot) {
	constexpr float Darkest = 0.68f, MostMetal = 0.8f; // all has a bloom of dry mist
	look.metal = std::min(look.metal, MostMetal);
	const float ragged = 0.8f * glm::perlin(spot.point / 22.f) + 0.5f * glm::perlin(spot.point / 4.3f);
	for (const Stain& stain : stains) {
		const float inside = stain.radius - stain.line.Distance(spot.point) + ragged * (stain.soft * 0.6f + 1);
		look.Cover({stain.colour, 0, stain.soft > 10 ? 0.3f : 0.65f, 0.2f},
				   stain.cover * glm::smoothstep(-stain.soft, stain.soft, inside));
	}
	const Direct light = FromLamps(spot.point, spot.normal);
	look.colour = look.colour * glm::mix(Darkest, 1.f, (light.arriving + 0.1f) / (light.unhindered + 0.1f));
}

} // namespace Torvella::Models::Stations::Booth
