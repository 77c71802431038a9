#include "letters.h"
#include "scooter.h"

namespace Torvella::Models {

using Engine::Vec3;

// The lamp looks a little down, the dial up at the rider.
static const Point3 LampCentre{0, 950, 1048}, LampWay = glm::normalize(Point3{0, -0.06, 1});
static const Point3 DialCentre{0, 1050, 908}, DialUp = glm::normalize(Point3{0, 0.92718387, -0.37460658}),
											  DialAhead{0, 0.37460658, 0.92718387};

/// The game puts the ignition switch behind the dial.
constexpr double KeyDepth = 840, KeyHeight = 1020;

/// The cast cover of handlebar and headlamp.
static const Form& Cover() {
	static const Form whole = [] {
		const Form lamp = Pipe({{0, 949, 1066}, {0, 955, 1030}, {0, 967, 970}, {0, 980, 910}, {0, 986, 856}},
							   [](double t) { return 72 - 4 * t - 36 * Ease(0.2, 1.3, t); });
		Form cover = Common(lamp, Half(LampCentre, LampWay), 4);
		for (const double side : {1.0, -1.0}) {
			const Form arm =
				Pipe({{0, 984, 915}, {side * 90, 990, 900}, {side * 170, 991, 888}, {side * 240, 990, 880}},
					 [](double t) { return 40 - 20 * Ease(0, 0.9, t); });
			cover = Join(cover, Common(arm, Half({side * 226, 0, 0}, {side, 0, 0}), 3), 26);
		}
		// A skirt as wide as the column on which it turns.
		const Form neck = Pipe({OnColumn(860), OnColumn(930), OnColumn(975)}, [](double) { return ColumnTop; });
		cover = Join(cover, neck, 18);
		// A seat for the key.
		const Form key = Pipe({{0, 1000, KeyDepth}, {0, 1024, KeyDepth}}, [](double) { return 14; });
		cover = Join(cover, Common(key, Half({0, KeyHeight, 0}, {0, 1, 0}), 1.5), 5);
		// A drum under the dial.
		const Form drum{[](Point3 p) {
							const Point3 off = p - DialCentre;
							const double high = glm::dot(off, DialUp), wide = glm::length(off - DialUp * high);
							const Point2 out{wide - 46 + 9, std::max(high + 12, -60 - high) + 9};
							return glm::length(glm::max(out, Point2(0))) + std::min(std::max(out.x, out.y), 0.0) - 9;
						},
						{{-50, 980, 850}, {50, 1066, 980}}};
		cover = Join(cover, drum, 24);
		cover = Cut(Cut(cover, Egg(LampCentre, {61, 61, 52}), 2), Egg(DialCentre, Point3(37)), 2);
		// Room for the column's top.
		const Form column{[](Point3 p) {
							  const Point3 off = p - OnColumn(895);
							  const double up = glm::dot(off, ColumnAxis);
							  return std::max(glm::length(off - ColumnAxis * up) - ColumnTop - 7, up);
						  },
						  {}};
		return Cut(cover, column, 3);
	}();
	return whole;
}

static void AddHeadlamp() {
	Item& lamp = NewItem("ALD_faro", "ALD_cuffia_manubrio", LampCentre);
	lamp.Add(Look::Chrome, Turned({{70, -5}, {74.5, -4}, {76, 1}, {75, 6}, {71, 10.5}, {66, 12}, {63, 10}, {62.5, 5}},
								  LampCentre, LampWay, 48));
	// The reflector is pressed in rings, so that each mirrors something else.
	lamp.Add(Look::Chrome,
			 Turned({{62.5, 6}, {59, -7}, {53, -8}, {48, -19}, {41, -20}, {35, -29}, {27, -30}, {20, -36}, {0, -37}},
					LampCentre, LampWay, 28),
			 {0.72f, 0.72f, 0.74f});
	lamp.Add(Look::Chrome, Turned({{15, -37}, {15, -28}, {0, -28}}, LampCentre, LampWay, 12), Gap);
	lamp.Add(Look::Chrome,
			 Turned({{7, -28}, {11, -21}, {12.5, -14}, {11, -8}, {8, -4}, {4, -1.8}, {0, -1}}, LampCentre, LampWay, 14),
			 {1, 0.93f, 0.75f});
	std::vector<Point2> dome;
	for (int i = 0; i <= 5; ++i) {
		const double r = 63.5 * (5 - i) / 5;
		dome.push_back({r, 21 - 0.0036 * r * r});
	}
	Item& glass = NewItem("ALD_faro_vetro", "ALD_cuffia_manubrio", LampCentre);
	glass.Add(Look::Glass, Turned(dome, LampCentre, LampWay, 32));
	const Point3 up = glm::cross(LampWay, Point3{1, 0, 0});
	for (int i = -5; i <= 5; ++i) { // fluted
		const double x = i * 10.4, half = std::sqrt(63.0 * 63 - x * x);
		std::vector<Point3> flute;
		for (double t = -1; t <= 1.001; t += 0.4) {
			const double y = half * t;
			flute.push_back(LampCentre + Point3{x, 0, 0} + up * y + LampWay * (21 - 0.0036 * (x * x + y * y)));
		}
		glass.Add(Look::Glass, Bead(flute, std::vector<Point3>(flute.size(), LampWay), 9.4, 1.8, 3));
	}
}

/// On the dial, `turn` degrees clockwise from its top as the rider sees it.
static Point3 OnDial(double radius, double turn, double high) {
	const double a = turn * Engine::DegToRad;
	return DialCentre + Point3{std::sin(a) * radius, 0, 0} + DialAhead * (std::cos(a) * radius) + DialUp * high;
}

static void AddSpeedometer() {
	// A foot that widens into the cover.
	NewItem("ALD_tachimetro_sede", "ALD_cuffia_manubrio", DialCentre)
		.Add(Look::Paint,
			 Turned({{50, -40}, {47, -20}, {45.5, -9}, {44.5, -4}, {42.5, -1.8}, {34, -1.5}}, DialCentre, DialUp, 36));

	Item& dial = NewItem("ALD_tachimetro", "ALD_cuffia_manubrio", DialCentre);
	dial.Add(Look::Chrome,
			 Turned({{35, -5}, {41, -4}, {42, 0}, {41, 3.5}, {38.5, 5}, {36, 4}, {35.2, 0.5}}, DialCentre, DialUp, 36));
	dial.Add(Look::Dial, Turned({{36, 0}, {0, 0}}, DialCentre, DialUp, 48));
	const auto mark = [&](const std::vector<Point3>& path, double width) {
		dial.Add(Look::Plastic, Written(path, DialUp, width));
	};
	for (int speed = 0; speed <= 120; speed += 5) {
		const double turn = -120 + 2.0 * speed, inner = speed % 20 == 0 ? 28.5 : speed % 10 == 0 ? 30 : 31.5;
		mark({OnDial(inner, turn, 0.2), OnDial(34, turn, 0.2)}, speed % 20 == 0 ? 1.5 : 0.8);
		if (speed % 20) continue;
		const std::string text = std::to_string(speed);
		const Point3 middle = OnDial(22.5, turn, 0.2);
		for (const Stroke& stroke : Capitals(text)) {
			std::vector<Point3> path;
			for (const Point2 p : stroke)
				path.push_back(middle + Point3{(p.x - 0.4 * double(text.size())) * 5.4, 0, 0} +
							   DialAhead * ((p.y - 0.5) * 6.0));
			mark(path, 1.1);
		}
	}
	// "km/h": letters of its own, for which the block letters are too coarse.
	const Stroke unit[] = {{{0, 0}, {0, 1.5}},
						   {{0.55, 1}, {0, 0.5}, {0.6, 0}},
						   {{0.95, 0}, {0.95, 1}, {1.3, 0.95}, {1.4, 0}},
						   {{1.4, 0.8}, {1.75, 0.95}, {1.85, 0}},
						   {{2.1, -0.2}, {2.7, 1.5}},
						   {{3, 0}, {3, 1.5}},
						   {{3, 0.85}, {3.4, 0.95}, {3.55, 0}}};
	for (const Stroke& stroke : unit) {
		std::vector<Point3> path;
		for (const Point2 p : stroke)
			path.push_back(OnDial(0, 0, 0.2) + Point3{(p.x - 1.8) * 3, 0, 0} + DialAhead * (9 + p.y * 3));
		mark(path, 0.6);
	}
	const double rest = -120;
	const Point3 pivot = OnDial(0, 0, 1.6);
	NewItem("ALD_tachimetro_lancetta", "ALD_cuffia_manubrio", pivot)
		.Add(Look::Dial,
			 Bead({OnDial(-6, rest, 1.6), OnDial(4, rest, 1.6), OnDial(16, rest, 1.6), OnDial(29, rest, 1.6)},
				  std::vector<Point3>(4, DialUp), 2, 0.8, 3),
			 {0.9f, 0.08f, 0.06f})
		.Add(Look::Dial, Turned({{4, -1.4}, {4, 1}, {2.5, 2}, {0, 2}}, pivot, DialUp, 14), Gap);
	NewItem("ALD_tachimetro_vetro", "ALD_cuffia_manubrio", DialCentre)
		.Add(Look::DialGlass, Turned({{36, 3.5}, {24, 5}, {12, 5.6}, {0, 5.8}}, DialCentre, DialUp, 32));
	for (const double turn : {160.0, 200.0}) // warning lamps
		dial.Add(turn < 180 ? Look::RedGlass : Look::AmberGlass,
				 Turned({{2.6, -1}, {2.6, 0.6}, {1.8, 1.4}, {0, 1.7}}, OnDial(25, turn, 0), DialUp, 10));
}

static void AddGripsAndLevers() {
	for (const double side : {1.0, -1.0}) {
		const std::string end = side > 0 ? "_dx" : "_sx";
		const Point3 way{side, 0, 0};
		std::vector<Point2> profile{{14, 0}, {20.5, 0}, {20.5, 4}, {16.5, 6.5}};
		for (int i = 0; i < 10; ++i) // round ribs
			for (const Point2 p : {Point2{16.8, 1.5}, Point2{16.8, 8}, Point2{15.6, 10.2}})
				profile.push_back({p.x, 7.5 + 10.8 * i + p.y});
		for (const Point2 p :
			 {Point2{16.5, 116.5}, Point2{18.5, 119}, Point2{18.5, 126}, Point2{15.5, 128.5}, Point2{0, 129.5}})
			profile.push_back(p);
		NewItem("ALD_manopola" + end, "ALD_cuffia_manubrio", {side * 300, 990, 880})
			.Add(Look::Rubber, Turned(profile, {side * 232, 990, 880}, way, 18))
			.Add(Look::Chrome, Turned({{12.5, 0}, {12.5, 14}}, {side * 220, 990, 880}, way, 20));

		Item& lever = NewItem("ALD_leva" + end, "ALD_cuffia_manubrio", {side * 209, 991, 900});
		const Form blade = Pipe({{side * 206, 991, 899.5},
								 {side * 228, 991, 921},
								 {side * 268, 991, 934},
								 {side * 312, 991, 937},
								 {side * 346, 991, 939}},
								[](double t) { return 7.5 - 2.6 * Ease(0, 0.4, t) + 2.6 * Ease(0.9, 1, t); });
		lever.Add(Look::Steel, Turned({{0, -15}, {6.5, -15}, {7.5, -14}, {7.5, 13}, {6.5, 14}, {0, 14}},
									  {side * 209, 991, 900}, {0, 1, 0}, 12));
		lever.Add(Look::Aluminium, Steel(blade, 2, 420));
	}
}

/// From each lever a cable hangs in a bow under the bar and goes in beside the lamp.
static void AddLeverCables() {
	Item& cables = NewItem("ALD_cavi_manubrio", "ALD_cuffia_manubrio");
	for (const double side : {1.0, -1.0}) {
		const Point3 start{side * 200, 988, 908}, way = glm::normalize(Point3{-side, -0.3, 0.4});
		const std::vector<Point3> bow{
			start, start + way * 30.0, {side * 125, 948, 938}, {side * 80, 924, 946}, {side * 36, 926, 948}};
		cables.Add(Look::Cable, Hose(Course(bow, 14), 6, 6));
		cables.Add(Look::Steel, Turned({{5, -4}, {5, 12}, {4, 13}, {4, 22}, {0, 22}}, start, way, 8));
	}
}

/// The gears beside the left grip, which is turned to change them, and a mark on it.
static void AddGearNumbers() {
	Item& numbers = NewItem("ALD_numeri_marce", "ALD_cuffia_manubrio", {-218, 990, 881});
	const auto at = [](double x, double turn, double radius) {
		const double a = turn * Engine::DegToRad;
		return Point3{x, 990 + radius * std::cos(a), 880 - radius * std::sin(a)};
	};
	const auto write = [&](const std::vector<Point3>& path, double turn, double width) {
		const Point3 up = at(0, turn, 1) - at(0, turn, 0);
		numbers.Add(Look::White, Written(path, up, width));
	};
	const char* gears[] = {"1", "0", "2", "3", "4"};
	for (int i = 0; i < 5; ++i) {
		const double turn = 74 - 22 * i;
		for (const Stroke& stroke : Capitals(gears[i])) {
			std::vector<Point3> path;
			for (const Point2 p : Drawn(stroke, 0.3)) {
				const Point3 around = at(-219 + (p.x - 0.32) * 5.2, turn + (0.5 - p.y) * 17, 40);
				path.push_back(
					Cover().Hit(around, glm::normalize(Point3{around.x, 990, 880} - around)).value_or(around));
				path.back() += glm::normalize(around - Point3{around.x, 990, 880}) * 0.15;
			}
			write(path, turn, 0.9);
		}
	}
	write({at(-233.5, 30, 20.6), at(-234.5, 30, 20.6), at(-235.6, 30, 20.6)}, 30, 3);
}

/// In the switch that the game adds; its fob hangs down behind.
static void AddKey() {
	const Point3 seat{0, KeyHeight, KeyDepth}, right{1, 0, 0};
	const auto flat = [&](std::vector<Point2> outline, double half) {
		std::vector<Point3> path{{-half, 0, 0}, {half, 0, 0}};
		for (Point3& p : path) p += seat;
		outline.push_back(outline.front());
		return Moulding(path, std::vector<Point3>(2, Point3{0, 1, 0}), outline);
	};
	std::vector<Point2> blank{{-3.5, 0}, {3.5, 0}};
	for (double turn = 20; turn <= 340; turn += 20)
		blank.push_back({10.5 * std::sin(glm::radians(turn)), 24 - 10.5 * std::cos(glm::radians(turn))});
	const Point3 ring = seat + Point3{0, 28, -7};
	NewItem("ALD_chiave", "ALD_cuffia_manubrio", seat)
		.Add(Look::Chrome, Turned({{11, -1}, {11, 1.5}, {9, 2.5}, {0, 2.5}}, seat, {0, 1, 0}, 18))
		.Add(Look::Steel, flat(blank, 1))
		.Add(Look::Steel,
			 Hose(Course({ring, ring + Point3{5, -5, -5}, ring + Point3{1, -13, -9}, ring + Point3{-5, -6, -5}}, 3,
						 true),
				  1.6, 5, true))
		.Add(Look::Vinyl, Moulding({ring + Point3{1, -11, -9}, ring + Point3{2, -26, -14}, ring + Point3{3, -38, -16},
									ring + Point3{3, -50, -17}},
								   std::vector<Point3>(4, Point3{0, 0.1, -1}),
								   {{7, -0.9}, {7, 0.9}, {-7, 0.9}, {-7, -0.9}, {7, -0.9}}));
}

void AddHandlebar() {
	// It turns about its own upright axis, the steering column.
	Item& cover = NewItem("ALD_cuffia_manubrio", "", OnColumn(980)).Add(Look::Paint, Steel(Cover(), 3.4, 4200));
	cover.Add(Look::Paint, ColumnRim(OnColumn(892), ColumnAxis));
	cover.turn = Engine::FromTo(Engine::Up, Engine::Vec3(glm::normalize(OnColumn(980) - OnColumn(500))));
	for (const double side : {1.0, -1.0}) // eyes in which the levers turn
		cover.Add(Look::Paint, Turned({{0, -13}, {10, -13}, {11, -12}, {11, 11}, {10, 12}, {0, 12}},
									  {side * 209, 991, 901}, {0, 1, 0}, 14));
	AddHeadlamp();
	AddSpeedometer();
	AddGripsAndLevers();
	AddLeverCables();
	AddGearNumbers();
	AddKey();
	// The steel tube between column and cover.
	NewItem("ALD_tubo_sterzo").Add(Look::Iron, Turned({{39, 0}, {39, 14}}, OnColumn(884), ColumnAxis, 24));
}

} // namespace Torvella::Models
