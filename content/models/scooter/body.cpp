#include "scooter.h"

namespace Torvella::Models {

using Engine::Box;
using Engine::Vec3;

namespace {

/// Rear body: from the wall before the seat (a reinforcement bar is bolted to it) over the seat's platform to the tail.
/// Its inside lies `inset` mm further in.
Form Rear(double inset = 0) {
	static const Spline top({{-400, 640}, {-200, 668}, {0, 688}, {200, 692}, {500, 693}});
	static const Spline wall({{250, 414},
							  {435, 411},
							  {480, 405.5},
							  {525, 411.8},
							  {555, 421},
							  {585, 433},
							  {615, 447.4},
							  {645, 464.5},
							  {690, 494}});
	static const Spline tail({{200, -225}, {350, -258}, {450, -266}, {550, -268}, {700, -262}});
	const auto halfWidth = [inset](double z, double y) {
		const double flank = 197 - inset - 20 * Ease(230, 470, z);
		return flank - 60 * Ease(470, 740, y) - 10 * Ease(400, 230, y) - (y - 440) * (y - 440) / 7000 -
			   (z - 170) * (z - 170) / 9000;
	};
	return Blow(
		{{-202, 140, -275}, {202, 700, 510}}, halfWidth,
		{{[inset](double z, double y) { return top(z) - y - inset; },
		  [](double z, double) { return 58 + 212 * Ease(180, -230, z); }, 2.7},
		 {[inset](double z, double y) { return wall(y) - z - inset; }, [](double, double) { return 78; }, 2.8},
		 {[inset](double z, double y) { return z - tail(y) - inset; }, [](double, double) { return 330; }, 2.6}});
}

/// Height of the rear body's lower edge.
double Hem(double z) {
	static const Spline hem(
		{{-270, 372}, {-200, 345}, {-100, 305}, {0, 274}, {100, 254}, {200, 248}, {300, 256}, {411, 279}});
	return hem(z);
}

Form AboveHem() {
	return {[](Point3 p) { return (Hem(p.z) - p.y) * 0.96; }, {{-300, 100, -400}, {300, 900, 600}}};
}

/// The same edge, rolled, from the floor round the tail and back.
Skin RolledHem() {
	std::vector<Point3> start, path;
	for (double z = 400; z > -140; z -= 30) start.push_back({190, 0, z});
	for (int i = 0; i <= 16; ++i) {
		const double turn = glm::pi<double>() * i / 16;
		start.push_back({190 * std::cos(turn), 0, -140 - 115 * std::sin(turn)});
	}
	for (double z = -170; z < 401; z += 30) start.push_back({-190, 0, z});
	const Form rear = Rear();
	for (Point3 p : start) {
		for (int round = 0; round < 40; ++round) {
			p.y = Hem(p.z);
			p = rear.OnSurface(p);
		}
		path.push_back(p - rear.Normal(p) * 2.2);
	}
	return Hose(Course(path, 20), 8, 5);
}

/// The sheet of floor and shield, a little larger than it is: so its light stays even up to the edge, which is hidden.
Sheet WithoutRounding(Sheet sheet) {
	std::vector<Point2> wider;
	const double length = sheet.outline.Length();
	const int count = int(length / 40);
	for (int i = 0; i < count; ++i) {
		const double s = length * i / count;
		const Point2 way = sheet.outline.Direction(s), at = sheet.outline.At(s);
		wider.push_back(at + Point2{way.y, -way.x} * (5 * Ease(100, 170, at.x)));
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
						   {981, 378},
						   {998, 430},
						   {1002, 490},
						   {994, 570},
						   {975, 660},
						   {950, 750},
						   {922, 840},
						   {908, 885}});
		const double top = middle.Nearest({918, 852}).s, waist = middle.Nearest({1000, 440}).s,
					 wide = middle.Nearest({985, 620}).s;
		// Half of its outline, from the rear end round the right edge to the top, and back on the left.
		std::vector<Point2> right{{-60, 0},         {-60, 90},        {-20, 160},        {60, 168},
								  {220, 172},       {400, 176},       {waist - 60, 180}, {waist + 50, 187},
								  {wide - 40, 194}, {wide + 60, 195}, {top - 110, 186},  {top - 56, 170},
								  {top - 18, 130},  {top - 3, 70},    {top, 0}};
		std::vector<Point2> outline;
		for (const Point2 p : right) outline.push_back(p);
		for (size_t i = right.size() - 1; i-- > 1;) outline.push_back({right[i].x, -right[i].y});
		const auto bulge = [waist](double along, double x) {
			const double share = x / 190;
			return -(62 * Ease(waist - 190, waist + 120, along)) * share * share * (1.2 - 0.2 * share * share);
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
	const Point3 foot = OnColumn(450);
	const auto halfWidth = [](double, double y) {
		return 46 + 15 * Ease(440, 680, y) - (61 - ColumnTop) * Ease(740, 860, y);
	};
	const auto reach = [](double, double y) { return ColumnTop + 8 * Ease(860, 740, y); };
	const auto ahead = [](double z, double y) { return (z - OnColumn(y).z) * ColumnAxis.y; }; // of the steering axis
	const Form nose =
		Blow({{-70, 400, 880}, {70, 910, 1190}}, halfWidth,
			 {{[=](double z, double y) { return ColumnTop - ahead(z, y); }, reach, 2},
			  // Its back shows only above the shield.
			  {[=](double z, double y) { return ColumnTop + 150 * Ease(846, 760, y) + ahead(z, y); }, reach, 2},
			  {[=](double z, double y) {
				   return glm::dot(Point3{0, y, z} - foot, ColumnAxis);
			   },
			   [](double, double) { return 46; }, 2.6}});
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

const Form& BodySkin() {
	static const Form skin = [] {
		const Form floor = WithoutRounding(FloorAndShield()).Solid({{-202, 270, 230}, {202, 900, 1020}});
		const Form rear = Common(Rear(), AboveHem(), 4.2);
		// A low tunnel runs into the shield; below, the frame's backbone.
		const Form behind{[](Point3 p) {
							  double along = 0;
							  return FloorAndShield().Off(p, along);
						  },
						  {{-200, 200, 300}, {200, 600, 1020}}};
		const Form crown{[](Point3 p) { return p.y - 350 + p.x * p.x / 1600; }, {{-200, 200, 300}, {200, 352, 1020}}};
		const Form bar =
			Bar([](double z) { return 90 + (z - 699) * 0.0909 - 24 * Ease(835, 1000, z); }, 270, 380, 380, 985, 13);
		const Form tunnel = Common(Common(bar, crown, 11), behind, 0);
		const Form box = Bar([](double z) { return 66 - 10 * Ease(600, 860, z); }, 236, 290, 380, 900, 16);
		const Form backbone = Common(box, Half({0, 250, 745}, {0, -0.6, 0.8}), 20);
		const auto softInFront = [](Point3 p) {
			double along = 0;
			return 5 + 19 * Ease(-4.5, 4, FloorAndShield().Off(p, along)) * Ease(860, 680, p.y);
		};
		const auto softBehind = [](Point3 p) {
			double along = 0;
			return 19 * Ease(4, -4, FloorAndShield().Off(p, along));
		};
		const Form front = Join(Join(Join(floor, tunnel, softBehind), backbone, 6), Nose(), softInFront);
		return Join(front, rear, 26);
	}();
	return skin;
}

/// Room for engine, wheel and tank, open below.
static const Form& Inside() {
	static const Form room = Common(Rear(9), Half({0, 0, 396}, {0, 0, 1}), 10);
	return room;
}

void AddBody() {
	// Deep inside, a rough lining will do.
	const Form hollow = Cut(BodySkin(), Inside(), 4.2), above = AboveHem().Moved({0, 18, 0});
	const auto hidden = [&](Point3 p, Vec3) {
		if (above.distance(p) < -4 && Inside().distance(p) < 1) return true;
		double along = 0; // edges in the trims and profiles
		const Sheet& sheet = FloorAndShield();
		const double off = sheet.Off(p, along);
		return std::abs(off) < 5 && along > 130 && (along < 700 || std::abs(p.x) > 62) &&
			   sheet.outline.Nearest({along, p.x}).distance > 0;
	};
	const Skin skin = Steel(Cut(Cut(hollow, DoorOpening(true), 2), DoorOpening(false), 2), 4.5, 14500, hidden);
	const Form lid = AboveHem().Moved({0, 9, 0});
	Skin lining = Press(Common(Inside(), lid, 0), 9, 3, 20);
	lining.Drop([&](Point3 p, Vec3 normal) { return normal.y < -0.5f && lid.distance(p) > -5; }).Reverse();
	// The column's rim is turned.
	const Skin rim = Turned({{54, -12}, {56.2, -9}, {56.2, -1.5}, {54.7, 0}, {40, 0}}, OnColumn(889), ColumnAxis, 56);
	NewItem("ALD_scocca")
		.Add(Look::Paint, skin)
		.Add(Look::Paint, rim)
		.Add(Look::Paint, RolledHem())
		.Add(Look::Paint, lining);
}

} // namespace Torvella::Models
