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

/// One drop from the lamp's rim to behind the key.
static Form Nacelle() {
	static const Spline top({{820, 1019}, {860, 1027}, {910, 1035}, {970, 1035}, {1050, 1021}}),
		bottom({{820, 950}, {860, 942}, {910, 925}, {970, 897}, {1050, 879}}),
		wide({{820, 47}, {860, 52}, {910, 58}, {970, 66}, {1050, 71}});
	return {[](Point3 p) {
				const double high = (top(p.z) - bottom(p.z)) / 2, tail = std::max(0.0, (900 - p.z) / 82);
				return (glm::length(Point3{p.x / wide(p.z), (p.y - top(p.z) + high) / high, tail * tail}) - 1) * 50;
			},
			{{-75, 872, 812}, {75, 1042, 1060}}};
}

/// Both arms as one wing: broad and flat at the root, round at the ends.
static Form Arms() {
	const Form wing{[](Point3 p) {
						const double root = std::pow(std::max(0.0, 1 - std::hypot(p.x, 20.0) / 215), 1.6);
						const Point2 half{20.5 + 36 * root, 20.5 + 12 * root},
							off = glm::abs(Point2{p.z - 880 - 24 * root, p.y - 990 + 4 * root}) / half;
						const double boxy = 2 + 1.4 * root;
						const double out = std::pow(std::pow(off.x, boxy) + std::pow(off.y, boxy), 1 / boxy);
						return (out - 1) * half.y;
					},
					{{-186, 950, 840}, {186, 1024, 965}}};
	return Common(wing, {[](Point3 p) { return std::abs(p.x) - ArmEnd; }, wing.bounds}, 2);
}

/// The cast cover of handlebar and headlamp.
static const Form& Cover() {
	static const Form whole = [] {
		Form cover = Join(Common(Nacelle(), Half(LampCentre, LampWay), 4), Arms(), 10);
		// A skirt as wide as the column on which it turns.
		const Form neck = Pipe({OnColumn(860), OnColumn(930), OnColumn(975)}, [](double) { return ColumnTop; });
		cover = Cut(Join(cover, neck, 10), Egg(LampCentre, {64, 64, 52}), 2);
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

/// A dome or a bowl across the lamp whose light breaks into upright flutes: the glass, and the reflector as it is seen
/// through it. Its rim lies `rim` mm ahead of the lamp's centre, its middle `rise` further.
static Skin Fluted(double rim, double rise, double tilt) {
	constexpr double Radius = 63.5;
	constexpr int Columns = 42; // three to a flute
	const Point3 up = glm::cross(LampWay, Point3{1, 0, 0});
	Skin skin = Patch(Columns, 8, [&](double u, double v) {
		const double x = 0.995 * (2 * u - 1), y = std::sqrt(1 - x * x) * (2 * v - 1);
		return LampCentre + (Point3{x, 0, 0} + up * y) * Radius + LampWay * (rim + rise * (1 - x * x - y * y));
	});
	for (size_t i = 0; i < skin.normals.size(); ++i)
		skin.normals[i] = glm::normalize(skin.normals[i] + Vec3(tilt * (double(i % (Columns + 1) % 3) - 1), 0, 0));
	return skin;
}

static void AddHeadlamp() {
	Item& lamp = NewItem("ALD_faro", "ALD_cuffia_manubrio", LampCentre);
	lamp.Add(Look::Chrome, Turned({{70, -5}, {74.5, -4}, {76, 1}, {75, 6}, {71, 10.5}, {66, 12}, {63, 10}, {62.5, 5}},
								  LampCentre, LampWay, 48));
	lamp.Add(Look::Chrome, Fluted(6, -42, 0.3), {0.9f, 0.9f, 0.9f});
	lamp.Add(Look::Chrome, Turned({{15, -37}, {15, -28}, {0, -28}}, LampCentre, LampWay, 12), Gap);
	lamp.Add(Look::Chrome,
			 Turned({{7, -28}, {11, -21}, {12.5, -14}, {11, -8}, {8, -4}, {4, -1.8}, {0, -1}}, LampCentre, LampWay, 14),
			 {1, 0.93f, 0.75f});
	NewItem("ALD_faro_vetro", "ALD_cuffia_manubrio", LampCentre).Add(Look::Glass, Fluted(7, 14, 0.3));
}

/// On the dial, `turn` degrees clockwise from its top as the rider sees it.
static Point3 OnDial(double radius, double turn, double high) {
	const double a = turn * Engine::DegToRad;
	return DialCentre + Point3{std::sin(a) * radius, 0, 0} + DialAhead * (std::cos(a) * radius) + DialUp * high;
}

/// Black drums with white figures, the tenths on a red one.
static void AddOdometer(Item& dial) {
	constexpr std::string_view Reading = "28461";
	constexpr double Drum = 4.6;
	for (size_t i = 0; i < Reading.size(); ++i) {
		const Point3 middle = OnDial(12, 180, 0.2) + Point3{(double(i) - 2) * Drum, 0, 0};
		const auto at = [&](double x, double y) { return middle + Point3{x, 0, 0} + DialAhead * y; };
		dial.Add(Look::Dial, Patch(1, 1, [&](double u, double v) { return at((0.5 - u) * (Drum - 0.4), 7 * v - 3.5); }),
				 i + 1 < Reading.size() ? Gap : Engine::Colour{0.7f, 0.12f, 0.1f});
		for (const Stroke& stroke : Capitals(Reading.substr(i, 1))) {
			std::vector<Point3> path;
			for (const Point2 p : stroke) path.push_back(at((p.x - 0.32) * 4.2, (p.y - 0.5) * 4.4) + DialUp * 0.2);
			dial.Add(Look::Dial, Written(path, DialUp, 0.7));
		}
	}
}

static void AddSpeedometer() {
	// A foot that widens into the cover.
	NewItem("ALD_tachimetro_sede", "ALD_cuffia_manubrio", DialCentre)
		.Add(Look::Paint,
			 Turned({{47, -48}, {46, -20}, {45.2, -7}, {44.4, -4}, {42.5, -2.6}, {34, -2.5}}, DialCentre, DialUp, 44));

	Item& dial = NewItem("ALD_tachimetro", "ALD_cuffia_manubrio", DialCentre);
	dial.Add(Look::Chrome,
			 Turned({{41, -4}, {42.2, 0}, {42, 4}, {40.6, 7}, {38.4, 7.8}, {36.8, 6.4}}, DialCentre, DialUp, 40));
	dial.Add(Look::Dial, Turned({{36.8, 6.4}, {35, 0}}, DialCentre, DialUp, 40), {0.25f, 0.24f, 0.22f});
	dial.Add(Look::Dial, Turned({{36, 0}, {31, 0}, {16.5, 0}}, DialCentre, DialUp, 32));
	dial.Add(Look::Dial, Turned({{16.5, 0}, {0, 0}}, DialCentre, DialUp, 32), {0.86f, 0.82f, 0.72f});
	AddOdometer(dial);
	const auto mark = [&](const std::vector<Point3>& path, double width) {
		dial.Add(Look::Dial, Written(path, DialUp, width), Gap);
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
			path.push_back(OnDial(0, 0, 0.2) + Point3{(p.x - 1.8) * 3, 0, 0} + DialAhead * (7 + p.y * 3));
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
		.Add(Look::DialGlass, Turned({{37, 6}, {32, 8.6}, {24, 10.8}, {12, 12.4}, {0, 12.9}}, DialCentre, DialUp, 32));
	for (const double turn : {160.0, 200.0}) // warning lamps
		dial.Add(Look::Dial, Turned({{2.6, -1}, {2.6, 0.6}, {1.8, 1.4}, {0, 1.7}}, OnDial(26, turn, 0), DialUp, 10),
				 turn < 180 ? Engine::Colour{0.75f, 0.1f, 0.08f} : Engine::Colour{0.15f, 0.5f, 0.25f});
}

/// The line along which the cover's two halves meet, their screws, and a bright crest from the lamp to the dial.
static void AddCoverTrim(Item& cover) {
	constexpr double Split = 992;
	const Form& form = Cover();
	Item& trim = NewItem("ALD_fregi_manubrio", cover.name);
	const auto addSplit = [&](const std::vector<Point3>& path) {
		trim.Add(Look::Plastic, BeadOn(form, path, 2, 0.8, 2), Gap);
	};
	std::vector<Point3> behind;
	for (double x = 2 - ArmEnd; x < ArmEnd; x += std::abs(x) < 70 ? 4 : 12)
		behind.push_back(form.Hit({x, Split, 780}, {0, 0, 1}).value());
	addSplit(behind);
	const auto onTop = [&](double x, double z) { return form.Hit({x, 1100, z}, {0, -1, 0}).value(); };
	for (const double side : {1.0, -1.0}) {
		std::vector<Point3> ahead;
		for (double x = ArmEnd - 2; x > 80; x -= 12)
			ahead.push_back(form.Hit({side * x, Split, 1100}, {0, 0, -1}).value());
		for (double z = 945; z < 1045; z += 9) ahead.push_back(form.Hit({side * 150, Split, z}, {-side, 0, 0}).value());
		addSplit(ahead);
		const Point3 screw = onTop(side * 88, 886), up = form.Normal(screw);
		trim.Add(Look::Chrome, Turned({{6, 0.5}, {0, 0.5}}, screw, up, 12), Gap);
		AddScrewHead(trim, Look::Chrome, screw, up, 9.5);
	}
	std::vector<Point3> crest;
	for (double z = 960; z < 1050; z += 12) crest.push_back(onTop(0, z));
	trim.Add(Look::Chrome, BeadOn(form, crest, 8, 3.4, 4));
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
	Item& key = NewItem("ALD_chiave", "ALD_cuffia_manubrio", seat);
	key.Add(Look::Chrome, Turned({{12.5, -18}, {12.5, 0}, {11.5, 2}, {8, 2.5}, {7.5, 1}, {0, 1}}, seat, {0, 1, 0}, 18))
		.Add(Look::Chrome, flat(blank, 1), {0.95f, 0.85f, 0.6f})
		.Add(Look::Chrome,
			 Hose(Course({ring, ring + Point3{5, -5, -5}, ring + Point3{1, -13, -9}, ring + Point3{-5, -6, -5}}, 3,
						 true),
				  1.6, 5, true));
	// A drop of leather with an enamelled badge.
	const Point3 fob = ring + Point3{2, -38, -17}, out = glm::normalize(Point3{0, 0.3, -1}),
				 up = glm::cross(right, out);
	key.Add(Look::Vinyl, Steel(Join(Egg(Point3(0), {14, 15, 2.6}), Egg({0, 15, 0}, {5.5, 14, 2.4}), 1.5), 1.2, 220),
			{0.6f, 0.55f, 0.5f});
	Skin& leather = key.coats.back().skin;
	const auto hung = [&](Point3 p) { return right * p.x + up * p.y - out * p.z; };
	for (Point3& p : leather.points) p = fob + hung(p);
	for (Vec3& normal : leather.normals) normal = Vec3(hung(Point3(normal)));
	key.Add(Look::Chrome, Turned({{9, 1}, {8.6, 3.4}, {7, 3.4}}, fob, out, 16))
		.Add(Look::Chrome, Turned({{7, 3.4}, {4, 4.2}, {0, 4.4}}, fob, out, 16), {0.8f, 0.15f, 0.1f});
}

void AddHandlebar() {
	// It turns about its own upright axis, the steering column.
	Item& cover = NewItem("ALD_cuffia_manubrio", "", OnColumn(980)).Add(Look::Paint, Steel(Cover(), 3, 4400));
	cover.Add(Look::Paint, ColumnRim(OnColumn(892), ColumnAxis));
	cover.turn = Engine::FromTo(Engine::Up, Engine::Vec3(glm::normalize(OnColumn(980) - OnColumn(500))));
	AddCoverTrim(cover);
	AddHeadlamp();
	AddSpeedometer();
	AddKey();
	// The steel tube between column and cover.
	NewItem("ALD_tubo_sterzo").Add(Look::Iron, Turned({{39, 0}, {39, 14}}, OnColumn(884), ColumnAxis, 24));
}

} // namespace Torvella::Models
