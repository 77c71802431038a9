#include "booth.h"
#include "woven.h"

/// The spray gun on its stand, with the air that feeds it.
namespace Torvella::Models::Stations::Booth {

namespace {

constexpr Colour AirHose{0.42f, 0.19f, 0.11f}, Dried = Fresh * 0.75f;
constexpr Point3 Filter{PostAt.x, 1100, PostAt.y}; // the middle of the game's box, which has a cylinder on it
constexpr Point3 GunAt{885, 1085, 890};            // the middle of its barrel
constexpr double GunScale = 0.95;
constexpr Point3 Neck{36, 12, 0}, Leaning{-0.12, 1, 0}; // in the gun's frame: the foot of its cup, and the cup's axis

/// From the gun's own frame: seen from the side, its nozzle to the right.
Skin OnGun(Skin skin) {
	for (Point3& p : skin.points) p *= GunScale;
	return Placed(std::move(skin), GunAt, {10, 190, 0});
}
Point3 OnGun(Point3 point) { return OnGun(Skin{{point}, {}, {}}).points[0]; }

/// Oval all the way down, with a swell for the palm and a waist under the thumb.
Skin Grip() {
	const Spline middle({{0, -70}, {0.3, -63}, {0.65, -50}, {1, -36}});
	const Spline half({{0, 16}, {0.1, 18}, {0.25, 15.5}, {0.5, 18}, {0.72, 14.5}, {1, 33}});
	return Spanned(10, 9, [&](double u, double v) {
		const Vec2 round = Polar(1, float(360 * u));
		return Point3{middle(v) + half(v) * round.x, -122 + 122 * v, 13 * round.y};
	});
}

void AddGun(Item& stand) {
	const auto turn = [&](Surface surface, const std::vector<Point2>& profile, Point3 base, Point3 axis, int sides,
						  Colour colour) { stand.Add(surface, OnGun(Turned(profile, base, axis, sides)), colour); };
	stand.Add(Metal, OnGun(Grip()), Bright);
	turn(Metal, {{0, -76}, {14, -73}, {20, -58}, {19, -20}, {14, 6}, {16, 26}, {20, 42}, {18, 60}}, Point3(0), X, 12,
		 Bright);
	turn(Metal, {{18, 58}, {24, 61}, {24, 77}, {18, 80}}, Point3(0), X, 12, Brass);
	turn(Metal, {{18, 80}, {12, 90}, {3, 93}, {0, 101}}, Point3(0), X, 8, Bright);
	for (const double y : {-1.0, 1.0})
		turn(Metal, {{7, 0}, {4, 22}, {0, 24}}, {82, y * 13, 0}, {1, y * 0.15, 0}, 5, Bright); // air horns
	for (const double y : {-10.0, 9.0})
		turn(Metal, {{4, 0}, {4, 12}, {9, 13}, {9, 27}, {0, 29}}, {-70, y, 0}, -X, 7, Brass);
	turn(Metal, {{12, 0}, {12, 14}, {8, 15}, {9, 42}}, {-70, -120, 0}, {-0.12, -1, 0}, 6, Brass);
	const Outline trigger(
		{{12, 8}, {26, 8}, {22, -26}, {9, -50}, {1, -70}, {2, -88}, {-6, -88}, {-9, -68}, {-3, -46}, {9, -22}});
	stand.Add(Metal, OnGun(Plate(trigger, 26, 3)), Dull * 1.15f);

	// The paint shows through the cup, as far as it is filled.
	turn(Plastic, {{19, -6}, {17, 22}, {21, 40}, {34, 66}, {41, 90}}, Neck, Leaning, 16, Lerp(Mint, Ivory, 0.3f));
	turn(Plastic, {{41, 90}, {42, 132}}, Neck, Leaning, 16, Ivory * 0.8f);
	turn(Metal, {{22, 4}, {22, 20}, {17, 22}}, Neck, Leaning, 6, Bright); // the union nut
	turn(Plastic, {{42, 128}, {46, 130}, {45, 143}, {8, 150}, {0, 160}}, Neck, Leaning, 16, Graphite);

	AddStain(OnGun({100, 0, 0}), OnGun({100, 0, 0}), 26, Dried, 14, 0.9f);
	AddStain(OnGun({-52, -62, -13}), OnGun({-58, -76, -13}), 8, Dried, 3, 0.8f); // a thumb
}

/// A water trap round the game's box, the regulator's bonnet round its cylinder.
void AddRegulator(Item& stand, Item& booth) {
	const auto turn = [&](Surface surface, const std::vector<Point2>& profile, Point3 base, Colour colour) {
		stand.Add(surface, Turned(profile, base, Y, 16), colour);
	};
	turn(Metal, {{14, -140}, {48, -124}, {67, -94}, {68, 24}}, Filter, Bright);
	turn(Metal, {{68, 22}, {76, 25}, {76, 44}, {70, 46}}, Filter, Dull);
	turn(Casting, {{70, 46}, {72, 90}, {58, 102}, {0, 106}}, Filter, Posts * 0.8f);
	const Point3 bonnet = Filter + Z * 50.0;
	turn(Casting, {{30, 70}, {50, 92}, {50, 118}, {42, 126}, {42, 218}, {34, 228}, {8, 234}}, bonnet, Posts * 0.8f);
	stand.Add(Metal, Rod(bonnet + Y * 230.0, bonnet + Y * 246.0, 13, 6), Brass);
	stand.Add(Plastic, Rod(bonnet + Y * 244.0, bonnet + Y * 260.0, 40, 10), Graphite);
	AddTrace(stand, Trace::Knocks, bonnet + Y * 220.0, Filter + Y * 90.0, 110, 0.6f);
	AddStain(Filter + Point3{-80, -20, 20}, Filter + Point3{-80, 60, 20}, 30, Mint, 40, 0.7f);

	constexpr double DialScale = 0.6;
	const Side dial{booth, bonnet + Point3{-6, 150, 60}, {24, 172, 0}};
	stand.Add(Metal, dial.Put(Turned({{12, -28}, {30, -16}, {32, 1}, {30, 5}, {26, 0}}, Point3(0), -Z, 18), Vec2(0)),
			  Bright);
	Print(dial, Tile::Gauge, Circle(90, Vec2(0), 18), Vec2(0), 0.5);
	for (Point3& p : booth.coats.back().skin.points) p = glm::mix(dial.origin, p, DialScale);
}

void AddPost(Item& booth) {
	const Point3 foot{Filter.x, FloorLevel, Filter.z};
	booth.Add(Enamel, Rod(foot, Filter, 36, 8), Posts * 0.8f);
	booth.Add(Enamel, Turned({{150, 0}, {146, 16}, {18, 46}}, foot, Y, 12), Posts);
}

/// A ring in which the gun's cup sits, on an arm from the regulator.
void AddCradle(Item& stand) {
	constexpr double Seat = 92; // up the cup: lower, it would hide the neck
	const Skin ring = Turned({{45, Seat - 7}, {45, Seat + 5}, {41, Seat + 7}}, Neck, Leaning, 16);
	stand.Add(Metal, OnGun(ring), Dull);
	const Point3 joint = OnGun(Neck + Leaning * Seat - X * 42.0);
	stand.Add(Metal, Rod({Filter.x, joint.y, Filter.z + 30}, joint, 17, 8), Dull);
}

void AddHose(Item& booth, const std::vector<Point3>& through, double step) {
	constexpr double Diameter = 14;
	std::vector<Point3> path = Course(through, step);
	for (Point3& p : path) p.y = std::max(p.y, FloorLevel + Diameter / 2);
	booth.Add(Enamel, Hose(path, Diameter, 5), AirHose);
	booth.coats.back().open.assign(booth.coats.back().skin.points.size(), 1);
}

} // namespace

void AddSprayGun(Item& booth) {
	Item& stand = NewPiece("Pistola_spruzzo", Filter);
	AddGun(stand);
	AddRegulator(stand, booth);
	AddPost(booth);
	AddCradle(stand);
	const Point3 inlet = OnGun({-75, -158, 0}), outlet = Filter + Point3{-50, -90, -30};
	// clang-format off
	AddHose(booth, {inlet, inlet + Point3{8, -90, 14}, {975, 730, 935}, {1015, 680, 925}, {1050, 730, 905}, {1052, 850, 885}, outlet}, 32);
	AddHose(booth, {Filter + Point3{30, 60, -40}, {1175, 1020, 825}, {1235, 700, 790}, {1290, 240, 700}, {1320, 62, 420},
					{1370, 62, 0}, {1290, 62, -400}, {1270, 62, -760}, {1370, 62, -1060}, {1440, 62, -1330}}, 110);
	// clang-format on
}

} // namespace Torvella::Models::Stations::Booth
