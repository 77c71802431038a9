#include "scooter.h"

namespace Torvella::Models {

using Engine::Vec3;

namespace {

/// The narrow middle of the rear body: from the wall before the seat (a reinforcement bar is bolted to it) over the
/// seat's platform and down the tail.
Form Spine() {
	// clang-format off
	static const Line back({{-340, 230}, {-328, 320}, {-300, 425}, {-252, 530}, {-182, 616}, {-90, 668},
							{20, 688},   {150, 692},  {300, 692.5}, {520, 693}});
	static const Spline wall({{270, 470}, {330, 440}, {385, 419.5}, {435, 408.6}, {480, 406.2},
							  {525, 411.8}, {555, 421}, {585, 433}, {615, 447.4}, {645, 464.5}, {690, 494}});
	// clang-format on
	const auto halfWidth = [](double z, double y) {
		// It bends one way only: where a bend turns over, a highlight swells and pinches.
		const double off = (z - 70) / 420;
		return 110 + 0.036 * (680 - y) - 22 * off * off;
	};
	const auto underBack = [](double z, double y) { return back.Nearest({z, y}).distance; };
	return Blow({{-130, 260, -340}, {130, 700, 520}}, halfWidth,
				{{underBack, [](double z, double) { return 52 + 40 * Ease(60, -220, z); }, 2.6},
				 {[](double z, double y) { return wall(y) - z; },
				  [](double, double y) { return 46 + (y - 400) * (y - 400) / 1900; }, 2.2}});
}

/// The drops on both sides of it, over engine and glove box: blunt in front, drawn out towards the tail. Their crown
/// is flat enough for a race number.
Form Bulges() {
	constexpr double Middle = 90, Swell = 123; // x of a drop's outline; how far it stands out from there
	static const Spline top({{-300, 420}, {-190, 503}, {-60, 563}, {60, 594}, {170, 604}, {280, 599}, {420, 560}});
	// It ends on the spine's flat side: further ahead the crease would swerve round the wall's corner.
	const auto nose = [](double z, double y) { return 375 - z - (y - 360) * (y - 360) / 1250; };
	const Form drop = Blow({}, [](double, double) { return Swell; },
						   {{[](double z, double y) { return top(z) - y; }, [](double, double) { return 160; }, 2.8},
							{[](double, double y) { return y - 215; }, [](double, double) { return 215; }, 2.6},
							{nose, [](double, double) { return 130; }, 2.6},
							{[](double z, double) { return z + 290; }, [](double, double) { return 450; }, 2.1}});
	return {[drop](Point3 p) {
				return drop.distance({std::max(std::abs(p.x) - Middle, 0.0), p.y, p.z});
			},
			{{-216, 260, -295}, {216, 610, 416}}};
}

/// A crease runs round each drop.
Form Rear() { return Join(Spine(), Bulges(), 5.5); }

Form AboveHem() {
	return {[](Point3 p) { return BodyHem(p.z) - p.y; }, {{-300, 100, -400}, {300, 900, 600}}};
}

/// The same edge, rolled, from the floor round the tail and back.
Skin RolledHem() {
	const Form rear = Rear();
	std::vector<Point3> path;
	constexpr int Count = 84;
	for (int i = 0; i <= Count; ++i) {
		const double turn = glm::radians(34 + 292.0 * i / Count);
		Point3 p{200 * std::sin(turn), 0, 30 + 380 * std::cos(turn)};
		for (int round = 0; round < 40; ++round) {
			p.y = BodyHem(p.z) + 2;
			p = rear.OnSurface(p);
		}
		path.push_back(p - rear.Normal(p) * 1.2);
	}
	return Hose(path, 9, 5);
}

/// The flange along which the two halves of the tail are welded.
Skin TailSeam() {
	std::vector<Point3> path;
	for (double turn = 4; turn <= 80; turn += 3.8) {
		const Point3 way{0, std::sin(glm::radians(turn)), -std::cos(glm::radians(turn))};
		path.push_back(BodySkin().Hit(Point3{0, 295, 0} + way * 500.0, -way).value());
	}
	return BeadOn(BodySkin(), path, 6, 3.2, 4);
}

/// The rubber bead in that crease, on the side of that sign.
Skin DropSeam(double side) {
	constexpr Point2 Middle{60, 330}; // (z, y)
	const Form spine = Spine(), drop = Bulges();
	std::vector<Point3> path;
	for (double turn = -7; turn <= 184; turn += turn < 165 ? 3.7 : 1.6) { // it bends sharply at the tail
		const Point2 way{std::cos(glm::radians(turn)), std::sin(glm::radians(turn))};
		// Outwards over the drop, until it dives into the spine.
		Point3 last{};
		for (double step = 128, reach = 100; step > 0.02; step /= 2) {
			const Point2 p = Middle + way * (reach + step);
			const auto on = drop.Hit({side * 230, p.y, p.x}, {-side, 0, 0}, 228);
			if (on && spine.distance(*on) > 0) reach += step, last = *on;
		}
		for (int round = 0; round < 20; ++round) last = drop.OnSurface(spine.OnSurface(last));
		path.push_back(last);
	}
	return BeadOn(Rear(), path, 7.5, 5, 4);
}

} // namespace

/// It takes up the floor's line.
double BodyHem(double z) {
	static const Spline hem({{-340, 304}, {-240, 310}, {-120, 302}, {0, 290}, {120, 284}, {260, 282}, {420, 282}});
	return hem(z);
}

const Form& BodySkin() {
	static const Form skin = [] {
		const Form front = FrontBody(), rear = Common(Rear(), AboveHem(), 4.2);
		// Away from where they meet, only one of them need be asked.
		const Form both = Join(front, rear, 4.5);
		return Form{[=](Point3 p) { return (p.z < 160 ? rear : p.z > 640 ? front : both).distance(p); }, both.bounds};
	}();
	return skin;
}

/// Room for engine, wheel and tank, open below.
static const Form& Inside() {
	static const Form room = Common(Rear().Grown(-10), Half({0, 0, 396}, {0, 0, 1}), 10);
	return room;
}

Skin ColumnRim(Point3 face, Point3 away) {
	constexpr double R = ColumnTop;
	return Turned({{R - 12, 0}, {R + 0.6, 0}, {R + 2, 3}, {R + 1.8, 7}, {R - 0.4, 12}}, face, away, 48);
}

void AddBody() {
	// Deep inside, a rough lining will do.
	const Form hollow = Cut(BodySkin(), Inside(), 4.2), above = AboveHem().Moved({0, 30, 0});
	const auto hidden = [&](Point3 p, Vec3) {
		if (above.distance(p) < -4 && Inside().distance(p) < 1) return true;
		double along = 0; // edges in the trims and profiles
		const Sheet& sheet = FloorAndShield();
		const double off = sheet.Off(p, along);
		return std::abs(off) < 8 && along > 105 && (along < 700 || std::abs(p.x) > 50) &&
			   sheet.outline.Nearest({along, p.x}).distance > 0.5;
	};
	Skin skin = Fine(hollow, 3.7);
	Pierce(skin.Drop(hidden), BodySkin(), DoorOpenings());
	const Form lid = AboveHem().Moved({0, 9, 0});
	Skin lining = Steel(Common(Inside(), lid, 0), 9, 560);
	lining.Drop([&](Point3 p, Vec3 normal) { return normal.y < -0.5f && lid.distance(p) > -5; }).Reverse();
	const Skin rim = ColumnRim(OnColumn(889), -ColumnAxis);
	NewItem("ALD_scocca")
		.Add(Look::Paint, Fewer(std::move(skin), 16800))
		.Add(Look::Paint, rim)
		.Add(Look::Paint, RolledHem())
		.Add(Look::Paint, TailSeam())
		.Add(Look::Paint, lining, {0.8f, 0.74f, 0.66f});
	NewItem("ALD_guarnizione_fianchi").Add(Look::Rubber, DropSeam(1).Add(DropSeam(-1)), {0.7f, 0.7f, 0.7f});
}

} // namespace Torvella::Models
