/*
 * Puts a church on the slope above the sea and scatters umbrellas and boats over the beach.
 * BuildPositano runs both steps on one shape: each takes road sections, reads their seaward
 * profile and sets things at the profile's height, so that they follow the ground. Meshes and
 * props go into the piece, while the boats are only appended as matrices to the caller's list.
 */
#include "coast/builders/masonry.h"
#include "coast/builders/site.h"
#include "coast/kit/coast_kit.h"
#include "coast/world/scenery.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

namespace {

/// How far out the church can stand: on the slope, well above the water.
float ChurchX(const RoadSection& c, const SideProfile& slope) {
	constexpr float Driest = 4; // m above the sea
	float shore = 0;
	// The last point above the limit wins, so a dip nearer the road doesn't count.
	for (size_t i = 6; i < SideProfile::Points; ++i)
		if (c.e + slope.p[i].y > Driest) shore = slope.p[i].x;
	return std::min(c.maxSea - 14, shore - 12);
}

void Church(const CoastShape& shape, CoastPiece& piece) {
	constexpr float Radius = 4.6f;
	const RoadSection c = shape.MakeSec(210);
	const Site site(c);
	SideProfile slope;
	shape.SeaProfile(c, slope);
	const float x = ChurchX(c, slope);
	const Vec3 foot = site.At(0, x, CoastShape::ProfileY(slope, x));
	// The block is 14 m high about a middle 3 m up: it starts 4 m below the foot, since the ground
	// falls towards the sea, and its roof lies at 10 m, where the drum begins.
	Masonry::BoxOriented(piece.mb, CoastSub::White, foot + Up * 3.f, site.ahead, site.sea, {13, 14, 26});

	const Vec3 drum = foot + Up * 10.f - site.sea * 4.f, dome = drum + Up * 3.2f;
	piece.mb.Cylinder(CoastSub::White, drum, dome, Radius, Radius, 16);
	piece.props.Add(CoastKit::MajolicaDome(), 0, CoastKit::Majolica(), Compose(dome, Quat(1, 0, 0, 0), Vec3(Radius)),
					true, 3000);

	const Vec3 tower = foot + site.sea * 6.f + site.ahead * 12.f + Up * 9.f;
	Masonry::BoxOriented(piece.mb, CoastSub::Stone, tower, site.ahead, site.sea, {4, 22, 4});
}

/// Umbrellas, and a boat for every four of them, wherever a random place happens to lie on the beach.
void Beach(const CoastShape& shape, CoastProps& props, std::vector<Mat4>& beachBoats) {
	constexpr int Tries = 40;
	constexpr float Lowest = 0.3f, Highest = 3; // m above the sea
	const std::array umbrella{CoastKit::Steel(), CoastKit::Mat("ombrellone_arancio", {0.95f, 0.42f, 0.08f}, 0.3f)};
	Random rnd(5);
	for (int i = 0; i < Tries; ++i) {
		// Both random numbers are drawn before a place can be dropped, so other height limits
		// don't move the places that remain.
		const RoadSection c = shape.MakeSec(80 + 250 * rnd.NextFloat());
		const float up = 6 * rnd.NextFloat();
		const Site site(c);
		SideProfile slope;
		shape.SeaProfile(c, slope);
		const float x = slope.p[SideProfile::Points - 2].x - 2 - up, y = CoastShape::ProfileY(slope, x);
		if (c.e + y < Lowest || c.e + y > Highest) continue;
		const Vec3 place = site.At(0, x, y);
		if (i % 5 == 0)
			beachBoats.push_back(Compose(place + Up * 0.05f, LookRotation(site.sea) * AngleAxis(3, Forward), Vec3(1)));
		else
			props.AddAll(CoastKit::Umbrella(), umbrella, Compose(place, AngleAxis(23 * float(i), Up), Vec3(1)), true,
						 900);
	}
}

} // namespace

void CoastBuilders::BuildPositano(const CoastShape& shape, CoastPiece& piece, std::vector<Mat4>& beachBoats) {
	Church(shape, piece);
	Beach(shape, piece.props, beachBoats);
}

} // namespace Torvella::AllodolaSim
