#include "scooter.h"

namespace Torvella::Models {

using Engine::Box;
using Engine::Vec3;

namespace {

/// The narrow middle of the rear body: from the wall before the seat (a reinforcement bar is bolted to it) over the
/// seat's platform and down the tail.
Form Spine() {
	// clang-format off
	static const Line back({{-340, 230}, {-328, 320}, {-300, 425}, {-252, 530}, {-182, 616}, {-90, 668},
							{20, 688},   {150, 692},  {300, 692.5}, {520, 693}});
	static const Spline wall({{270, 505}, {330, 452}, {385, 423}, {435, 410}, {480, 405.5},
							  {525, 411.8}, {555, 421}, {585, 433}, {615, 447.4}, {645, 464.5}, {690, 494}});
	// clang-format on
	const auto halfWidth = [](double z, double y) {
		return 110 + 16 * Ease(660, 280, y) - 20 * Ease(40, -360, z) - 16 * Ease(280, 520, z) * Ease(330, 600, y);
	};
	const auto underBack = [](double z, double y) { return back.Nearest({z, y}).distance; };
	return Blow({{-130, 260, -340}, {130, 700, 520}}, halfWidth,
				{{underBack, [](double z, double) { return 52 + 40 * Ease(60, -220, z); }, 2.6},
				 {[](double z, double y) { return wall(y) - z; },
				  [](double, double y) { return 66 + 34 * Ease(500, 720, y) + 70 * Ease(450, 250, y); }, 2.3}});
}

/// The drops on both sides of it, over engine and glove box: blunt in front, drawn out towards the tail. Their crown
/// is flat enough for a race number.
Form Bulges() {
	constexpr double Middle = 90, Swell = 124; // x of a drop's outline; how far it stands out from there
	static const Spline top({{-300, 420}, {-190, 503}, {-60, 563}, {60, 594}, {170, 604}, {280, 599}, {420, 560}});
	const Form drop = Blow({}, [](double, double) { return Swell; },
						   {{[](double z, double y) { return top(z) - y; }, [](double, double) { return 160; }, 2.8},
							{[](double, double y) { return y - 215; }, [](double, double) { return 215; }, 2.6},
							{[](double z, double) { return 382 - z; }, [](double, double) { return 152; }, 2.6},
							{[](double z, double) { return z + 290; }, [](double, double) { return 450; }, 2.1}});
	return {[drop](Point3 p) {
				return drop.distance({std::max(std::abs(p.x) - Middle, 0.0), p.y, p.z});
			},
			{{-216, 260, -295}, {216, 610, 416}}};
}

/// A crease runs round each drop.
Form Rear() { return Join(Spine(), Bulges(), 10); }

/// Height of the rear body's lower edge: it takes up the floor's line.
double Hem(double z) {
	static const Spline hem({{-340, 304}, {-240, 310}, {-120, 302}, {0, 290}, {120, 284}, {260, 282}, {420, 282}});
	return hem(z);
}

Form AboveHem() {
	return {[](Point3 p) { return Hem(p.z) - p.y; }, {{-300, 100, -400}, {300, 900, 600}}};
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
			p.y = Hem(p.z) + 2;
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

/// The sheet of floor and shield, a little larger than it is: so its light stays even up to the edge, which is hidden.
Sheet WithoutRounding(Sheet sheet) {
	std::vector<Point2> wider;
	const double length = sheet.outline.Length();
	const int count = int(length / 40);
	for (int i = 0; i < count; ++i) {
		const double s = length * i / count;
		const Point2 way = sheet.outline.Direction(s), at = sheet.outline.At(s);
		wider.push_back(at + Point2{way.y, -way.x} * (7 * Ease(70, 140, at.x) * Ease(60, 110, std::abs(at.y))));
	}
	sheet.outline = Line(wider, true);
	return sheet;
}

} // namespace

const Sheet& FloorAndShield() {
	static const Sheet sheet = [] {
		const Line middle({{300, 287.5},
						   {420, 287.5},
						   {540, 287.5},
						   {660, 287.5},
						   {780, 288},
						   {850, 291},
						   {905, 305},
						   {950, 335},
						   {988, 378},
						   {1015, 430},
						   {1027, 490},
						   {1020, 570},
						   {997, 660},
						   {967, 750},
						   {935, 840},
						   {918, 885}});
		const double top = middle.Nearest({928, 860}).s, waist = middle.Nearest({1018, 440}).s,
					 wide = middle.Nearest({1008, 620}).s;
		// Half of its outline, from the rear end round the right edge to the top, and back on the left.
		std::vector<Point2> right{{-60, 0},         {-60, 90},        {-20, 160},        {60, 176},
								  {220, 181},       {400, 184},       {waist - 90, 192}, {waist + 40, 207},
								  {wide - 40, 217}, {wide + 60, 217}, {top - 110, 206},  {top - 54, 184},
								  {top - 18, 138},  {top - 3, 70},    {top, 0}};
		std::vector<Point2> outline;
		for (const Point2 p : right) outline.push_back(p);
		for (size_t i = right.size() - 1; i-- > 1;) outline.push_back({right[i].x, -right[i].y});
		const auto bulge = [waist](double along, double x) {
			const double share = x / 215;
			return -(84 * Ease(waist - 210, waist + 130, along)) * share * share * (0.9 + 0.1 * share * share);
		};
		return Sheet{middle, Line(outline, true), bulge, 9};
	}();
	return sheet;
}

/// A bar along the scooter with rounded edges; `halfWidth` by z.
static Form Bar(std::function<double(double)> halfWidth, double low, double high, double from, double to,
				double round) {
	return {[=](Point3 p) {
				const Point3 out{std::abs(p.x) - halfWidth(p.z) + round,
								 std::abs(p.y - (low + high) / 2) - (high - low) / 2 + round,
								 std::max(from - p.z, p.z - to) + round};
				return glm::length(glm::max(out, Point3(0))) + std::min(std::max({out.x, out.y, out.z}), 0.0) - round;
			},
			{{-110, float(low), float(from)}, {110, float(high), float(to)}}};
}

/// The cover of the steering column on the shield's front. Towards its top it becomes a tube, cut square.
static Form Nose() {
	const Point3 foot = OnColumn(446);
	// It swells round the horn.
	const auto swell = [](double y) { return Ease(440, 590, y) * Ease(780, 590, y); };
	const auto halfWidth = [=](double, double y) { return ColumnTop - 4 * Ease(860, 740, y) + 7 * swell(y); };
	const auto reach = [](double, double) { return ColumnTop; };
	const auto ahead = [](double z, double y) { return (z - OnColumn(y).z) * ColumnAxis.y; }; // of the steering axis
	const Form nose =
		Blow({{-70, 400, 880}, {70, 910, 1190}}, halfWidth,
			 {{[=](double z, double y) { return ColumnTop + 7 * swell(y) - ahead(z, y); }, reach, 2.2},
			  // Its back shows only above the shield.
			  {[=](double z, double y) { return ColumnTop + 150 * Ease(885, 620, y) + ahead(z, y); }, reach, 2},
			  {[=](double z, double y) {
				   return glm::dot(Point3{0, y, z} - foot, ColumnAxis);
			   },
			   [](double, double) { return 20; }, 2.6}});
	const Form inFront{[](Point3 p) {
						   double along = 0;
						   return std::max(-2 - FloorAndShield().Off(p, along) - 30 * Ease(835, 865, p.y), 400 - p.y);
					   },
					   {{-70, 400, 880}, {70, 910, 1190}}};
	// The steering tube comes out of it in a short neck.
	const Form neck = Common(Pipe({OnColumn(430), OnColumn(480), OnColumn(530)}, [](double) { return 38; }),
							 Half(OnColumn(443), -ColumnAxis), 1);
	return Common(Join(Common(nose, inFront, 5), neck, 7), Half(OnColumn(887), ColumnAxis), 3);
}

/// The tunnel goes on up the back of the shield as a rib, ever flatter.
static Form ShieldRib() {
	const Engine::Box bounds{{-80, 300, 880}, {80, 880, 1030}};
	const Form back{[](Point3 p) {
						double along = 0;
						return -FloorAndShield().Off(p, along) - 26 + 26 * Ease(380, 940, p.y);
					},
					bounds};
	const Form sides{[](Point3 p) {
						 return std::max({std::abs(p.x) - 56 + 22 * Ease(300, 900, p.y), 320 - p.y, p.y - 850});
					 },
					 bounds};
	return Common(back, sides, 12);
}

const Form& BodySkin() {
	static const Form skin = [] {
		const Form floor = WithoutRounding(FloorAndShield()).Solid({{-222, 270, 230}, {222, 900, 1040}});
		const Form rear = Common(Rear(), AboveHem(), 4.2);
		// A low tunnel runs into the shield; below, the frame's backbone.
		const Form behind{[](Point3 p) {
							  double along = 0;
							  return FloorAndShield().Off(p, along);
						  },
						  {{-200, 200, 300}, {200, 600, 1020}}};
		const Form crown{[](Point3 p) { return p.y - 349 + p.x * p.x / 1900; }, {{-200, 200, 300}, {200, 352, 1020}}};
		const Form bar =
			Bar([](double z) { return 90 + (z - 699) * 0.0909 - 24 * Ease(835, 1000, z); }, 270, 380, 380, 1005, 13);
		const Form tunnel = Common(Join(Common(bar, crown, 11), ShieldRib(), 16), behind, 0);
		const Form box = Bar([](double z) { return 66 - 10 * Ease(600, 860, z); }, 236, 290, 380, 900, 16);
		const Form backbone = Common(box, Half({0, 250, 745}, {0, -0.6, 0.8}), 20);
		const auto softInFront = [](Point3 p) {
			double along = 0;
			return 5 + 31 * Ease(-4.5, 4, FloorAndShield().Off(p, along)) * Ease(900, 640, p.y);
		};
		const auto softBehind = [](Point3 p) {
			double along = 0;
			return (19 - 12 * Ease(350, 600, p.y)) * Ease(4, -4, FloorAndShield().Off(p, along));
		};
		const Form front = Join(Join(Join(floor, tunnel, softBehind), backbone, 6), Nose(), softInFront);
		// Away from where they meet, only one of them need be asked.
		const Form both = Join(front, rear, [](Point3 p) { return 9 + 7 * Ease(190, 60, std::abs(p.x)); });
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
	return Turned({{R - 12, 0}, {R, 0}, {R + 1.6, 1.5}, {R + 1.6, 8}, {R - 1, 12}}, face, away, 36);
}

void AddBody() {
	// Deep inside, a rough lining will do.
	const Form hollow = Cut(BodySkin(), Inside(), 4.2), above = AboveHem().Moved({0, 30, 0});
	const auto hidden = [&](Point3 p, Vec3) {
		if (above.distance(p) < -4 && Inside().distance(p) < 1) return true;
		double along = 0; // edges in the trims and profiles
		const Sheet& sheet = FloorAndShield();
		const double off = sheet.Off(p, along);
		return std::abs(off) < 8 && along > 105 && (along < 700 || std::abs(p.x) > 66) &&
			   sheet.outline.Nearest({along, p.x}).distance > -0.5;
	};
	const Skin skin = Steel(Cut(Cut(hollow, DoorOpening(true), 2), DoorOpening(false), 2), 4.5, 17000, hidden);
	const Form lid = AboveHem().Moved({0, 9, 0});
	Skin lining = Steel(Common(Inside(), lid, 0), 9, 700);
	lining.Drop([&](Point3 p, Vec3 normal) { return normal.y < -0.5f && lid.distance(p) > -5; }).Reverse();
	const Skin rim = ColumnRim(OnColumn(889), -ColumnAxis);
	NewItem("ALD_scocca")
		.Add(Look::Paint, skin)
		.Add(Look::Paint, rim)
		.Add(Look::Paint, RolledHem())
		.Add(Look::Paint, TailSeam())
		.Add(Look::Paint, lining, {0.8f, 0.74f, 0.66f});
}

} // namespace Torvella::Models
