#include "letters.h"
#include "scooter.h"

namespace Torvella::Models {

using Engine::Vec3;

// The lamp looks a little down, the dial up at the rider.
static const Point3 LampCentre{0, 950, 1048}, LampWay = glm::normalize(Point3{0, -0.06, 1});
static const Point3 DialCentre{0, 1050, 908}, DialUp = glm::normalize(Point3{0, 0.92718387, -0.37460658}),
											  DialAhead{0, 0.37460658, 0.92718387};

/// The cast cover of handlebar and headlamp.
static const Form& Cover() {
	static const Form whole = [] {
		const Form lamp = Pipe({{0, 949, 1066}, {0, 955, 1030}, {0, 968, 970}, {0, 982, 910}, {0, 990, 862}},
							   [](double t) { return 72 - 4 * t - 33 * Ease(0.25, 1.1, t); });
		Form cover = Common(lamp, Half(LampCentre, LampWay), 4);
		for (const double side : {1.0, -1.0}) {
			const Form arm =
				Pipe({{0, 984, 915}, {side * 90, 990, 900}, {side * 170, 991, 888}, {side * 240, 990, 880}},
					 [](double t) { return 40 - 20 * Ease(0, 0.9, t); });
			cover = Join(cover, Common(arm, Half({side * 226, 0, 0}, {side, 0, 0}), 3), 26);
			cover = Join(cover, Egg({side * 206, 990, 898}, {17, 12, 17}), 6); // where the lever turns
		}
		const Form neck = Pipe({OnColumn(890), OnColumn(930), OnColumn(975)}, [](double t) { return 48 + 6 * t; });
		cover = Join(cover, Common(neck, Half(OnColumn(901), {0, -0.946, 0.326}), 3), 24);
		// A drum under the dial.
		const Form drum{[](Point3 p) {
							const Point3 off = p - DialCentre;
							const double high = glm::dot(off, DialUp), wide = glm::length(off - DialUp * high);
							const Point2 out{wide - 46 + 9, std::max(high + 12, -60 - high) + 9};
							return glm::length(glm::max(out, Point2(0))) + std::min(std::max(out.x, out.y), 0.0) - 9;
						},
						{{-50, 980, 850}, {50, 1066, 980}}};
		cover = Join(cover, drum, 15);
		return Cut(cover, Egg(LampCentre, {61, 61, 52}), 2);
	}();
	return whole;
}

static void AddHeadlamp() {
	Item& lamp = NewItem("ALD_faro", "ALD_cuffia_manubrio", LampCentre);
	lamp.Add(Look::Chrome, Turned({{70, -5}, {74.5, -4}, {76, 1}, {75, 6}, {71, 10.5}, {66, 12}, {63, 10}, {62.5, 5}},
								  LampCentre, LampWay, 64));
	lamp.Add(Look::Chrome,
			 Turned({{62.5, 6}, {58, -8}, {46, -24}, {28, -34}, {9, -38}, {0, -38}}, LampCentre, LampWay, 40));
	lamp.Add(Look::White, Turned({{9, -38}, {9, -22}, {7, -14}, {3, -10}, {0, -9}}, LampCentre, LampWay, 12));
	std::vector<Point2> dome;
	for (int i = 0; i <= 8; ++i) {
		const double r = 63.5 * (8 - i) / 8;
		dome.push_back({r, 21 - 0.0036 * r * r});
	}
	NewItem("ALD_faro_vetro", "ALD_cuffia_manubrio", LampCentre)
		.Add(Look::Glass, Turned(dome, LampCentre, LampWay, 48));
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
			 Turned({{35, -5}, {41, -4}, {42, 0}, {41, 3.5}, {38.5, 5}, {36, 4}, {35.2, 0.5}}, DialCentre, DialUp, 48));
	dial.Add(Look::Dial, Turned({{36, 0}, {0, 0}}, DialCentre, DialUp, 48));
	const auto mark = [&](const std::vector<Point3>& path, double width) {
		dial.Add(Look::White, Bead(path, std::vector<Point3>(path.size(), DialUp), width, 0.15, 2));
	};
	for (int speed = 0; speed <= 120; speed += 5) {
		const double turn = -120 + 2.0 * speed, inner = speed % 20 == 0 ? 28.5 : speed % 10 == 0 ? 30 : 31.5;
		mark({OnDial(inner, turn, 0.2), OnDial(inner + (34 - inner) / 2, turn, 0.2), OnDial(34, turn, 0.2)},
			 speed % 20 == 0 ? 1.3 : 0.7);
		if (speed % 20) continue;
		const std::string text = std::to_string(speed);
		const Point3 middle = OnDial(22.5, turn, 0.2);
		for (const Stroke& stroke : Capitals(text)) {
			std::vector<Point3> path;
			for (const Point2 p : Drawn(stroke, 0.25))
				path.push_back(middle + Point3{(p.x - 0.4 * double(text.size())) * 5.4, 0, 0} +
							   DialAhead * ((p.y - 0.5) * 6.0));
			mark(path, 0.9);
		}
	}
	const double rest = -120;
	const Point3 pivot = OnDial(0, 0, 1.6);
	NewItem("ALD_tachimetro_lancetta", "ALD_cuffia_manubrio", pivot)
		.Add(Look::AmberGlass,
			 Bead({OnDial(-6, rest, 1.6), OnDial(4, rest, 1.6), OnDial(16, rest, 1.6), OnDial(29, rest, 1.6)},
				  std::vector<Point3>(4, DialUp), 1.7, 0.8, 3))
		.Add(Look::Plastic, Turned({{4, -1.4}, {4, 1}, {2.5, 2}, {0, 2}}, pivot, DialUp, 14));
	NewItem("ALD_tachimetro_vetro", "ALD_cuffia_manubrio", DialCentre)
		.Add(Look::Glass, Turned({{36, 3.5}, {24, 5}, {12, 5.6}, {0, 5.8}}, DialCentre, DialUp, 32));
	for (const double turn : {160.0, 200.0}) // warning lamps
		dial.Add(turn < 180 ? Look::RedGlass : Look::AmberGlass,
				 Turned({{2.6, -1}, {2.6, 0.6}, {1.8, 1.4}, {0, 1.7}}, OnDial(25, turn, 0), DialUp, 10));
}

static void AddGripsAndLevers() {
	for (const double side : {1.0, -1.0}) {
		const std::string end = side > 0 ? "_dx" : "_sx";
		const Point3 way{side, 0, 0};
		std::vector<Point2> profile{{15, 0}, {20.5, 0.5}, {20.5, 4}, {16.6, 7}};
		for (int i = 0; i < 12; ++i) {
			const double at = 12 + 8.6 * i;
			for (const Point2 p : {Point2{15.2, at}, Point2{16.4, at + 2}, Point2{16.4, at + 5.6}})
				profile.push_back(p);
		}
		for (const Point2 p :
			 {Point2{16, 117}, Point2{18.5, 120}, Point2{18.5, 125}, Point2{15, 128.5}, Point2{0, 129.5}})
			profile.push_back(p);
		NewItem("ALD_manopola" + end, "ALD_cuffia_manubrio", {side * 300, 990, 880})
			.Add(Look::Rubber, Turned(profile, {side * 232, 990, 880}, way, 14));

		Item& lever = NewItem("ALD_leva" + end, "ALD_cuffia_manubrio", {side * 212, 991, 903});
		const Form blade = Pipe({{side * 206, 991, 903},
								 {side * 232, 991, 917},
								 {side * 275, 991, 925},
								 {side * 320, 991, 921},
								 {side * 346, 991, 916}},
								[](double t) { return 7.5 - 2.2 * Ease(0, 0.4, t) + 2.6 * Ease(0.9, 1, t); });
		lever.Add(Look::Steel, Turned({{0, -13}, {6, -13}, {6.5, -12}, {6.5, 12}, {6, 13}, {0, 13}},
									  {side * 209, 991, 904}, {0, 1, 0}, 12));
		lever.Add(Look::Aluminium, Press(blade, 2.6, 0.3, 8));
	}
}

void AddHandlebar() {
	// It turns about its own upright axis, the steering column.
	Item& cover = NewItem("ALD_cuffia_manubrio", "", OnColumn(980)).Add(Look::Paint, Press(Cover(), 4, 0.35, 1.8));
	cover.turn = Engine::FromTo(Engine::Up, Engine::Vec3(glm::normalize(OnColumn(980) - OnColumn(500))));
	AddHeadlamp();
	AddSpeedometer();
	AddGripsAndLevers();
}

} // namespace Torvella::Models
