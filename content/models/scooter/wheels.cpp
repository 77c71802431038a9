#include "letters.h"
#include "scooter.h"

namespace Torvella::Models {

using Engine::Vec3;

constexpr double HalfWidth = 41, CrownRadius = 62; // of the tyre; how round its tread is from side to side
constexpr double Deep = 4.5;                       // the tread
constexpr int Sides = 56;                          // of tyre and rim

/// On the tread's surface: `along` in mm round the tyre, `x` across it, `deep` below the surface.
static Point3 OnTread(double along, double x, double deep) {
	const double turn = along / WheelRadius, tilt = std::asin(std::clamp(x / CrownRadius, -0.9, 0.9));
	const double r = WheelRadius - CrownRadius + (CrownRadius - deep) * std::cos(tilt);
	return {(CrownRadius - deep) * std::sin(tilt), r * std::cos(turn), r * std::sin(turn)};
}

/// Where a block's corner stands on the carcass. Those of the shoulders reach down the side wall.
static Point3 Foot(Point2 corner) {
	constexpr double Shoulder = 35, Radius = 176;
	if (std::abs(corner.y) < Shoulder) return OnTread(corner.x, corner.y, Deep);
	const double turn = corner.x / WheelRadius;
	return {std::copysign(HalfWidth - 1, corner.y), Radius * std::cos(turn), Radius * std::sin(turn)};
}

/// A block of the tread: its corners as (along, x), anticlockwise from outside.
static void AddBlock(Skin& skin, const std::vector<Point2>& corners) {
	const uint32_t n = uint32_t(corners.size()), first = uint32_t(skin.points.size());
	Point2 middle(0);
	for (const Point2 c : corners) middle += c / double(n);
	const auto normal = [](Point2 c) { return Vec3(glm::normalize(OnTread(c.x, c.y, 0) - OnTread(c.x, c.y, 1))); };
	for (const Point2 c : corners) skin.points.push_back(OnTread(c.x, c.y, 0)), skin.normals.push_back(normal(c));
	for (uint32_t i = 1; i + 1 < n; ++i) skin.corners.insert(skin.corners.end(), {first, first + i, first + i + 1});
	for (uint32_t i = 0; i < n; ++i) {
		const Point2 a = corners[i], b = corners[(i + 1) % n];
		const Point3 wall[] = {OnTread(a.x, a.y, 0), OnTread(b.x, b.y, 0), Foot(b), Foot(a)};
		const Vec3 side(glm::normalize(glm::cross(wall[3] - wall[1], wall[2] - wall[0])));
		const uint32_t at = uint32_t(skin.points.size());
		for (const Point3 p : wall) skin.points.push_back(p), skin.normals.push_back(side);
		skin.corners.insert(skin.corners.end(), {at, at + 3, at + 1, at + 1, at + 3, at + 2});
	}
}

static Skin Carcass() {
	// Half of the carcass from the white wall to its crown, mirrored; the tread's blocks stand on it.
	const Point2 half[] = {{165, 40.6}, {168, 41}, {176, 40}, {183, 36}, {188.3, 32}};
	std::vector<Point2> profile;
	for (const Point2 p : half) profile.push_back({p.x, -p.y});
	for (const double x : {-20.0, 0.0, 20.0}) {
		const Point3 p = OnTread(0, x, Deep);
		profile.push_back({p.y, p.x});
	}
	for (size_t i = std::size(half); i-- > 0;) profile.push_back(half[i]);
	return Turned(profile, Point3(0), {1, 0, 0}, Sides);
}

static Skin Tread() {
	Skin skin;
	constexpr int Pitches = 38;
	const double pitch = 2 * glm::pi<double>() * WheelRadius / Pitches;
	for (int i = 0; i < Pitches; ++i) {
		const double u = pitch * i;
		const auto block = [&](std::vector<Point2> corners, bool mirrored) {
			for (Point2& c : corners) {
				if (mirrored) c = {pitch / 2 - c.x, -c.y};
				c.x += u;
			}
			AddBlock(skin, corners);
		};
		// A zigzag rib in the middle, slanted blocks beside it, shoulders.
		const double p = pitch;
		AddBlock(skin, {{u, -7.5}, {u + p / 2, -4}, {u + p, -7.5}, {u + p, 4}, {u + p / 2, 7.5}, {u, 4}});
		for (const bool mirrored : {false, true}) {
			block({{0.06 * p, 7.6}, {0.5 * p, 11}, {0.86 * p, 8.2}, {0.98 * p, 17}, {0.18 * p, 19.5}}, mirrored);
			block({{0.24 * p, 23.5}, {0.96 * p, 21.5}, {1.08 * p, 39}, {0.38 * p, 39}}, mirrored);
		}
	}
	return skin;
}

/// The white rings between rim and tread.
static Skin SideWalls() {
	const std::vector<Point2> wall{{165, 40.6}, {153, 38}, {141, 31.5}, {130, 24}};
	return Turned(wall, Point3(0), {1, 0, 0}, Sides).Add(Turned(wall, Point3(0), {-1, 0, 0}, Sides));
}

/// A pressed-steel rim.
static Skin Rim() {
	// From the right flange's edge along the inside to the left one; the outside lies in the tyre.
	const Point2 half[] = {{136.5, 25.5}, {135.5, 27.5}, {132.5, 26}, {125.5, 22}, {124, 12}, {116, 8}};
	std::vector<Point2> inside;
	for (const Point2 p : half) inside.push_back(p);
	for (size_t i = std::size(half); i-- > 0;) inside.push_back({half[i].x, -half[i].y});
	return Turned(inside, Point3(0), {1, 0, 0}, Sides);
}

/// Its dished disc; the openings leave eight spokes.
static Solid Disc() {
	const Outline half = Pen(44, -16)
							 .To(62, -16)
							 .To(70, -13)
							 .To(80, -3)
							 .To(88, 1)
							 .To(100, 1)
							 .To(108, -2)
							 .To(117, -9)
							 .To(118.5f, -9)
							 .To(118.5f, -5)
							 .To(110, 2)
							 .To(101, 5)
							 .To(87, 5)
							 .To(78, 1)
							 .To(68, -10)
							 .To(61, -12)
							 .To(44, -12)
							 .Close();
	const Outline window = Outline({{-17, 81}, {17, 81}, {21, 104}, {-21, 104}}).Rounded(8).Coarse(0.5f);
	return Lathe(half, Along::X, 0, 360, 32) - Extrude(window.Around(8), -30, 30, Along::X);
}

static void AddNuts(Item& item, Point3 centre, double radius, double x, double way) {
	for (int i = 0; i < 5; ++i) {
		const double turn = 2 * glm::pi<double>() * i / 5;
		item.Add(Look::Steel,
				 Hexagon(centre + Point3{x, radius * std::cos(turn), radius * std::sin(turn)}, {way, 0, 0}, 13, 7));
	}
}

static Skin At(Skin skin, Point3 by) {
	for (Point3& p : skin.points) p += by;
	return skin;
}

void AddWheels() {
	const Skin carcass = Carcass(), tread = Tread(), walls = SideWalls(), rim = Rim();
	Item plate;
	plate.Add(Look::Aluminium, Disc(), 1);
	const Skin disc = plate.coats[0].skin;
	for (const bool front : {true, false}) {
		const std::string side = front ? "ALD_ruota_ant_" : "ALD_ruota_post_", hub = side + "mozzo";
		const Point3 centre{0, WheelRadius, front ? Wheelbase : 0}, right{1, 0, 0}, left{-1, 0, 0};
		const auto part = [&](const char* name) -> Item& {
			Item& item =
				NewItem(side + name, name == std::string("mozzo") ? front ? "" : "ALD_carter_sx" : hub, centre);
			return item;
		};
		Item& mozzo = part("mozzo");
		mozzo.Add(Look::CastAlu, Turned({{0, -20},
										 {24, -20},
										 {27, -18},
										 {30, -12},
										 {60, -11},
										 {62, -9},
										 {62, 4},
										 {60, 6},
										 {40, 8},
										 {34, 20},
										 {34, 33}},
										centre, right, 28));
		AddNuts(mozzo, centre, 51, -16, -1);
		if (front) mozzo.Add(Look::Steel, Turned({{7, 20}, {7, 68}, {0, 68}}, centre, right, 12));
		part("pneumatico")
			.Add(Look::Tyre, At(carcass, centre))
			.Add(Look::Tyre, At(tread, centre))
			.Add(Look::White, At(walls, centre));
		part("cerchio").Add(Look::Aluminium, At(rim, centre)).Add(Look::Aluminium, At(disc, centre));
		// A drum with cooling fins, its plate towards the fork or the engine.
		std::vector<Point2> drum{{34, 6}, {62, 7}, {64.5, 10}};
		for (const double x : {12.0, 18.0, 24.0, 30.0})
			for (const Point2 p : {Point2{60.5, x + 0.5}, Point2{65.5, x + 3.5}}) drum.push_back(p);
		for (const Point2 p : {Point2{62, 36}, Point2{62, 42}, Point2{58, 43}}) drum.push_back(p);
		part("tamburo").Add(Look::CastAlu, Turned(drum, centre, right, 30));
		if (front)
			part("cappellotto")
				.Add(Look::Chrome, Turned({{16, 20}, {16, 30}, {14.5, 32}, {9, 34}, {0, 35}}, centre, left, 24));
		if (front)
			part("cappellotto_int")
				.Add(Look::CastAlu,
					 Turned({{57, 42}, {57, 44}, {54, 46}, {20, 47}, {16, 51}, {14, 52}, {0, 52}}, centre, right, 32));
	}
}

} // namespace Torvella::Models
