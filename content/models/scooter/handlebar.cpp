#include "scooter.h"

namespace Torvella::Models {

using Engine::Vec3;

/// The game puts the ignition switch behind the dial.
constexpr double KeyDepth = 844, KeyHeight = 1020;
constexpr Engine::Colour Brass{0.98f, 0.86f, 0.55f};

/// One drop from the lamp's rim to behind the key.
static Form Nacelle() {
	static const Spline top({{820, 1021}, {860, 1033}, {910, 1049}, {955, 1056}, {1005, 1046}, {1050, 1021}}),
		bottom({{820, 950}, {860, 942}, {910, 925}, {970, 897}, {1050, 879}}),
		wide({{820, 47}, {860, 52}, {910, 58}, {970, 66}, {1050, 71}});
	return {[](Point3 p) {
				const double high = (top(p.z) - bottom(p.z)) / 2, tail = std::max(0.0, (900 - p.z) / 82);
				return (glm::length(Point3{p.x / wide(p.z), (p.y - top(p.z) + high) / high, tail * tail}) - 1) * 50;
			},
			{{-75, 872, 812}, {75, 1070, 1060}}};
}

/// Both arms as one wing: broad and flat at the root, round at the ends.
static Form Arms() {
	const Form wing{[](Point3 p) {
						const double root = std::pow(std::max(0.0, 1 - std::hypot(p.x, 20.0) / 215), 1.6);
						const Point2 half{20.5 + 36 * root, 20.5 + 16 * root},
							off = glm::abs(Point2{p.z - 880 - 24 * root, p.y - 990}) / half;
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
		// The arms grow out of it in a wide sweep: highlights break in a tight one.
		Form cover = Join(Common(Nacelle(), Half(LampCentre, LampWay), 4), Arms(), 24);
		// The speedometer lies flush in a sloping deck, on a low cone.
		const Form cone{[](Point3 p) {
							const double down = glm::dot(DialCentre - p, DialUp);
							const double out = glm::distance(p, DialCentre - DialUp * down);
							return std::max(out - 45 - 0.1 * down, down - 45);
						},
						cover.bounds};
		cover = Common(Join(cover, cone, 1.5), Half(DialCentre - DialUp * 3.5, DialUp), 2.4);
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

/// The line along which the cover's two halves meet, their screws, and a bright crest from the lamp to the dial.
static void AddCoverTrim(Item& cover) {
	constexpr double Split = 992;
	const Form& form = Cover();
	Item& trim = NewItem("ALD_fregi_manubrio", cover.name);
	const auto addSplit = [&](const std::vector<Point3>& path) {
		cover.Add(Look::Paint, SeamOn(form, path, 1.3), {0.5f, 0.5f, 0.5f});
	};
	std::vector<Point3> behind;
	for (double x = 2 - ArmEnd; x < ArmEnd; x += std::abs(x) < 100 ? 5 : 12)
		behind.push_back(form.Hit({x, Split, 780}, {0, 0, 1}).value());
	addSplit(behind);
	const auto onTop = [&](double x, double z) { return form.Hit({x, 1100, z}, {0, -1, 0}).value(); };
	for (const double side : {1.0, -1.0}) {
		std::vector<Point3> ahead;
		for (double x = ArmEnd - 2; x > 110; x -= 12)
			ahead.push_back(form.Hit({side * x, Split, 1100}, {0, 0, -1}).value());
		// From one place before the arm, round the sweep and along the lamp.
		for (double turn = 0; turn <= 130; turn += 10) {
			const Point3 way{-side * std::sin(glm::radians(turn)), 0, -std::cos(glm::radians(turn))};
			ahead.push_back(form.Hit({side * 110, Split, 1000}, way).value());
		}
		addSplit(ahead);
		const Point3 screw = onTop(side * 88, 886), up = form.Normal(screw);
		trim.Add(Look::Chrome, Turned({{6, 0.5}, {0, 0.5}}, screw, up, 12), Gap);
		AddScrewHead(trim, Look::Chrome, screw, up, 9.5);
	}
	std::vector<Point3> crest;
	for (double z = 966; z < 1050; z += 10) crest.push_back(onTop(0, z));
	trim.Add(Look::Chrome, BeadOn(form, crest, 8, 3.4, 4));
}

/// A flat leather tag on a ring through the key's `hole`. It lies over the cover's back and hangs down from there.
static void AddFob(Item& key, Point3 hole) {
	constexpr double X = 13, Top = 1013, Widest = 988, Bottom = 954, Thick = 2.6; // it leaves the paint at `Widest`
	const auto on = [=](double x, double y) {
		const Point3 paint = Cover().Hit({x, std::max(y, Widest), 780}, {0, 0, 1}).value();
		return Point3{x, y, paint.z} + (y > Widest ? Cover().Normal(paint) : Point3{0, 0, -1}) * 0.8;
	};
	const auto outAt = [&](double y) {
		return glm::normalize(glm::cross(on(X, y + 1) - on(X, y - 1), on(X + 1, y) - on(X - 1, y)));
	};
	std::vector<Point3> path, outs;
	for (const double y : {Top, Top - 3, Top - 7, Top - 12, Top - 18, Widest - 3, Bottom + 5, Bottom})
		path.push_back(on(X, y)), outs.push_back(outAt(y));
	Skin strap =
		Moulding(path, outs, {{9, 0}, {9, Thick - 0.6}, {8, Thick}, {-8, Thick}, {-9, Thick - 0.6}, {-9, 0}, {9, 0}});
	for (Point3& p : strap.points) // narrow at the ring, with its lower corners cut
		p.x = X + (p.x - X) * (1 - 0.4 * Ease(Widest, Top, p.y) - 0.4 * Ease(Bottom + 5, Bottom, p.y));
	key.Add(Look::Vinyl, strap, {0.95f, 0.95f, 0.95f});
	for (const auto& [y, radius] : {std::pair{Top - 5, 2.6}, {Bottom + 19, 5.8}}) // a rivet and a medal
		key.Add(Look::Chrome,
				Turned({{radius, Thick}, {radius - 0.6, Thick + 0.9}, {0, Thick + 1.1}}, on(X, y), outAt(y), 12),
				Brass);

	const Point3 eye = path[0] + outs[0] * (Thick / 2), half = (hole - eye) / 2.0,
				 side = glm::normalize(glm::cross(half, Point3{0.3, 0.3, -1})) * glm::length(half);
	std::vector<Point3> wire;
	for (double turn = 0; turn < 360; turn += 18)
		wire.push_back(eye + half * (1 + std::cos(glm::radians(turn))) + side * std::sin(glm::radians(turn)));
	key.Add(Look::Chrome, Hose(wire, 1.7, 4, true));
}

/// In the switch that the game adds: a brass blade with a black bow.
static void AddKey() {
	const Point3 seat{0, KeyHeight, KeyDepth}, up{0, 1, 0}, bow = seat + up * 13.0,
															wide = glm::normalize(Point3{1, 0, -0.7});
	Item& key = NewItem("ALD_chiave", "ALD_cuffia_manubrio", seat);
	key.Add(Look::Chrome, Turned({{13.5, -12}, {12.5, -2}, {11, 0}, {8, 0.4}}, seat, up, 20))
		.Add(Look::Chrome, Turned({{8, 0.4}, {7, -0.4}, {0, -0.4}}, seat, up, 20), {0.7f, 0.7f, 0.7f})
		.Add(Look::Chrome, Steel(Pad(seat + up * 3.0, wide, up, {3.6, 5, 1.1}, 1), 0.7, 40), Brass)
		.Add(Look::Chrome,
			 Steel(Join(Pad(bow, wide, up, {9, 5, 2.2}, 2.1), Egg(bow - up * 2.0, {6, 6, 2.2}), 2), 1, 140),
			 {0.2f, 0.2f, 0.21f});
	AddFob(key, bow + wide * 6.5);
}

void AddHandlebar() {
	// It turns about its own upright axis, the steering column.
	Item& cover = NewItem("ALD_cuffia_manubrio", "", OnColumn(980)).Add(Look::Paint, Steel(Cover(), 2, 5100));
	cover.Add(Look::Paint, ColumnRim(OnColumn(892), ColumnAxis));
	cover.turn = Engine::FromTo(Engine::Up, Engine::Vec3(glm::normalize(OnColumn(980) - OnColumn(500))));
	AddCoverTrim(cover);
	AddKey();
	// The steel tube between column and cover.
	NewItem("ALD_tubo_sterzo").Add(Look::Iron, Turned({{39, 0}, {39, 14}}, OnColumn(884), ColumnAxis, 24));
}

} // namespace Torvella::Models
