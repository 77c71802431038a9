#include "scooter.h"

/// The front half of the frame: floor and leg shield, and the tunnel that runs over both and ends as the steering
/// column's neck.
namespace Torvella::Models {

namespace {

constexpr Engine::Box Room{{-222, 270, 230}, {222, 910, 1190}};
constexpr double Thickness = 6.5; // mm: of the sheet, which must be coarser than the cells it is pressed in

/// How far a point is before the shield or under the floor.
double Before(Point3 p) {
	double along = 0;
	return FloorAndShield().Off(p, along);
}

/// The sheet a little larger than it is: so its light stays even up to the edge, which the trim hides.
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

/// A panel is pressed out towards the rider on either side of the tunnel; it stiffens the shield.
Form Stiffened(const Form& sheet) {
	constexpr double High = 3.6, Ramp = 9; // mm; half the width of its slope
	// Read as (along the sheet, x).
	// clang-format off
	static const Line panel({{748, 130},  {756, 103},  {790, 89},   {860, 85},   {980, 80},  {1100, 76}, {1148, 78},
							 {1170, 98},  {1160, 134}, {1122, 164}, {1050, 179}, {950, 184}, {860, 180}, {790, 173},
							 {756, 157}}, true);
	// clang-format on
	return {
		[sheet](Point3 p) {
			if (p.y < 360) return sheet.distance(p);
			double along = 0;
			const double behind = Ease(2, -2, FloorAndShield().Off(p, along));
			const double within = behind > 0 ? Ease(Ramp, -Ramp, panel.Nearest({along, std::abs(p.x)}).distance) : 0;
			return sheet.distance(p) - High * behind * within;
		},
		sheet.bounds};
}

/// The cover of the steering column, which swells round the horn; at its top a tube. Further down it reaches `deeper`
/// mm further back, so that its sides run straight to the shield.
Form ColumnCover(double deeper) {
	const Point3 foot = OnColumn(446);
	const auto swell = [](double y) { return Ease(440, 590, y) * Ease(780, 590, y); };
	const auto halfWidth = [=](double, double y) { return ColumnTop + 5 * swell(y); };
	const auto reach = [](double, double) { return ColumnTop; };
	const auto ahead = [](double z, double y) { return (z - OnColumn(y).z) * ColumnAxis.y; }; // of the steering axis
	const auto aboveFoot = [=](double z, double y) { return glm::dot(Point3{0, y, z} - foot, ColumnAxis); };
	return Blow(Room, halfWidth,
				{{[=](double z, double y) { return ColumnTop + 7 * swell(y) - ahead(z, y); }, reach, 2.2},
				 {[=](double z, double y) { return ColumnTop + deeper * Ease(860, 600, y) + ahead(z, y); }, reach, 2},
				 {aboveFoot, [](double, double) { return 20; }, 2.6}});
}

/// Broad and flat between the feet, ever narrower and rounder up the shield.
Form Tunnel() {
	// clang-format off
	static const Line ridge({{380, 349}, {520, 349}, {660, 349}, {780, 349}, {850, 352}, {908, 367}, {953, 404},
							 {979, 464}, {986, 545}, {978, 635}, {960, 730}, {937, 820}, {916, 887}});
	// clang-format on
	const auto halfWidth = [](double along) {
		const double onFloor = 90 + (along - 319) * 0.0909;
		return glm::mix(onFloor, 56 - 12 * Ease(640, 1100, along), Ease(420, 760, along));
	};
	const Form shape{[=](Point3 p) {
						 const auto [along, under] = ridge.Nearest({p.z, p.y});
						 const double risen = Ease(430, 800, along), round = glm::mix(13.0, 30.0, risen);
						 const Point2 out{std::abs(p.x) - halfWidth(along),
										  p.x * p.x * glm::mix(1 / 1900.0, 1 / 330.0, risen) - under};
						 return -Blend(-out.x, -out.y, round);
					 },
					 Room};
	return Common(shape, Half({0, 0, 380}, {0, 0, -1}), 10);
}

/// Tunnel behind the sheet, cover before it: one turns into the other within the metal, and above it both are the neck.
Form Backbone() {
	const Form tunnel = Tunnel(), neck = ColumnCover(0);
	// The steering tube comes out of the cover's foot in a short collar.
	const Form collar = Common(Pipe({OnColumn(430), OnColumn(480), OnColumn(530)}, [](double) { return 38; }),
							   Half(OnColumn(443), -ColumnAxis), 1);
	const Form cover = Join(ColumnCover(150), collar, 7);
	const Form whole{[=](Point3 p) {
						 const double before = Ease(-2.5, 2.5, Before(p)), risen = Ease(690, 860, p.y);
						 if (before == 1) return cover.distance(p);
						 const double behind = glm::mix(tunnel.distance(p), risen > 0 ? neck.distance(p) : 0, risen);
						 return before > 0 ? glm::mix(behind, cover.distance(p), before) : behind;
					 },
					 Room};
	return Common(whole, Half(OnColumn(887), ColumnAxis), 3);
}

} // namespace

const Sheet& FloorAndShield() {
	static const Sheet sheet = [] {
		// clang-format off
		const Line middle({{300, 287.5}, {420, 287.5}, {540, 287.5}, {660, 287.5}, {780, 288},  {850, 291},
						   {905, 305},   {950, 335},   {988, 378},   {1015, 430},  {1027, 490}, {1024, 570},
						   {1008, 660},  {984, 750},   {955, 840},   {940, 885}});
		// clang-format on
		const double top = middle.Nearest({948, 860}).s, waist = middle.Nearest({1018, 440}).s,
					 wide = middle.Nearest({1016, 620}).s;
		// Half of its outline, from the rear end round the right edge to the top, and back on the left.
		std::vector<Point2> right{{-60, 0},         {-60, 90},        {-20, 160},        {60, 176},
								  {220, 181},       {400, 185},       {waist - 90, 200}, {waist + 40, 213},
								  {wide - 40, 218}, {wide + 60, 217}, {top - 110, 206},  {top - 54, 184},
								  {top - 18, 138},  {top - 3, 70},    {top, 0}};
		std::vector<Point2> outline = right;
		for (size_t i = right.size() - 1; i-- > 1;) outline.push_back({right[i].x, -right[i].y});
		const auto bulge = [waist](double along, double x) {
			const double share = x / 215;
			return -(84 * Ease(waist - 290, waist + 400, along)) * share * share * (0.9 + 0.1 * share * share);
		};
		return Sheet{middle, Line(outline, true), bulge, Thickness};
	}();
	return sheet;
}

Form FrontBody() {
	const auto fillet = [](Point3 p) {
		return 5 + glm::mix(9 * Ease(880, 520, p.y), 29 * Ease(880, 620, p.y), Ease(-2.5, 2.5, Before(p)));
	};
	return Join(Stiffened(WithoutRounding(FloorAndShield()).Solid(Room)), Backbone(), fillet);
}

} // namespace Torvella::Models
