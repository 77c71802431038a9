#include "engine/core/random.h"
#include "scooter.h"
#include "shade.h"

/// Where the paint is hurt: chips down to the primer, and scratches. They are flakes that lie on the
/// paint's own triangles, in nodes of their own, so that they keep their colours.
namespace Torvella::Models {

using Engine::Colour;
using Engine::Vec3;

namespace {

enum class Hurt { Chip, Scratch };

/// Marks strewn along a line, and thrown from there on to a panel.
struct Zone {
	Hurt hurt;
	int count;
	Point3 from, to, way;
	double spread; // mm
};

constexpr double AboveMm = 0.35; // of the paint
constexpr Colour Primer{0.74f, 0.72f, 0.65f}, Scratched{0.62f, 0.67f, 0.64f};

/// A ragged flake round the origin, mm.
std::vector<Point2> Flake(Engine::Random& random, double size) {
	std::vector<Point2> outline;
	for (int i = 0; i < 6; ++i) {
		const double turn = i * glm::third<double>() * glm::pi<double>();
		outline.push_back(Point2{1.4 * std::cos(turn), std::sin(turn)} * (size * (0.45 + 0.75 * random.NextFloat())));
	}
	return outline;
}

void Strew(Item& item, const Engine::TriangleTree& panel, const Zone& zone, Engine::Random& random) {
	const Point3 line = glm::normalize(zone.to - zone.from);
	const Point3 middle =
					 glm::mix(zone.from, zone.to, double(random.NextFloat())) + Point3(random.InSphere()) * zone.spread,
				 along = glm::normalize(line + Point3(random.InSphere()) * 0.4), across = glm::cross(zone.way, along);
	const auto lay = [&](const std::vector<Point2>& outline, Colour colour) {
		Skin skin;
		for (const Point2 p : outline) {
			const Point3 start = middle + along * p.x - across * p.y;
			float distance = 160;
			Vec3 normal;
			if (!panel.Hit({Vec3(start), Vec3(zone.way)}, distance, normal)) return;
			normal = glm::normalize(glm::faceforward(normal, Vec3(zone.way), normal));
			if (glm::dot(Point3(normal), zone.way) > -0.45) return; // it would be drawn out
			skin.points.push_back(start + zone.way * double(distance) + Point3(normal) * AboveMm);
			skin.normals.push_back(normal);
		}
		for (uint32_t i = 2; i < outline.size(); ++i) skin.corners.insert(skin.corners.end(), {0, i - 1, i});
		item.Add(Look::White, skin, colour);
	};
	const double size = std::pow(random.NextFloat(), 2.5); // most are small
	if (zone.hurt == Hurt::Chip) {
		lay(Flake(random, 0.7 + 1.3 * size), Primer);
		return;
	}
	const double length = 5 + 15 * size, width = 0.22;
	lay({{0, -width}, {length, 0}, {0, width}, {-length, 0}}, Scratched);
}

void AddMarks(const std::string& panel, std::initializer_list<Zone> zones) {
	const Engine::TriangleTree tree =
		Together(Items(), [&](const Item& item, const Item::Coat&) { return item.name == "ALD_" + panel; });
	Item& item = NewItem("ALD_graffi_" + panel, "ALD_" + panel);
	Engine::Random random(7);
	for (const Zone& zone : zones)
		for (int i = 0; i < zone.count; ++i) Strew(item, tree, zone, random);
}

} // namespace

void AddChips() {
	constexpr Point3 Left{-1, 0, 0}, Right{1, 0, 0}, Down{0, -1, 0}, Ahead{0, 0, 1};
	using enum Hurt;
	// clang-format off
	AddMarks("scocca", {
		{Chip,    22, { 260, 298, -60},  { 260, 292, 330},  Left,  8},   // the hem, which the kick-start's boot meets
		{Scratch, 16, { 260, 312, 120},  { 260, 306, 300},  Left,  11},
		{Chip,    12, {-260, 298, -60},  {-260, 292, 330},  Right, 8},
		{Scratch, 14, { 170, 326, 520},  { 170, 326, 820},  Left,  14},  // the tunnel
		{Scratch, 10, {-170, 326, 520},  {-170, 326, 820},  Right, 14},
		{Scratch, 10, {-150, 380, 900},  {-110, 470, 900},  Ahead, 30},  // toes on the shield
		{Scratch, 14, {  -8, 660, 880},  {   8, 715, 880},  Ahead, 30}}); // bags on the hook
	AddMarks("parafango_ant", {
		{Chip,    6,  { -30, 440, 1415}, {  30, 440, 1415}, Down,  12},
		{Chip,    12, { 170, 306, 1130}, { 170, 324, 1380}, Left,  8},
		{Scratch, 8,  { 170, 335, 1200}, { 170, 340, 1320}, Left,  12}});
	AddMarks("cuffia_manubrio", {
		{Scratch, 9,  { -22, 1000, 780}, {  22, 1000, 780}, Ahead, 10},  // the key's ring
		{Chip,    4,  {-170, 1060, 876}, {-150, 1060, 876}, Down,  9},
		{Chip,    5,  { 196, 1060, 880}, { 224, 1060, 880}, Down,  9}});
	// clang-format on
}

} // namespace Torvella::Models
