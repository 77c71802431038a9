#include "letters.h"
#include "scooter.h"

/// What lies on the frame's skin: doors, edge trims, strips, lamps, letters.
namespace Torvella::Models {

using Engine::Vec3;

/// The side doors' shape, read as (z, y).
static Line Door(double grown) { return Rounded({{36, 352}, {356, 334}, {372, 536}, {58, 566}}, 34, grown); }

Form DoorOpening(bool right) { return right ? Through(Door(-9), 0, 90, 300) : Through(Door(-9), 0, -300, -90); }

static void AddDoors() {
	for (const bool right : {true, false}) {
		const Form across = right ? Through(Door(0), 0, 90, 300) : Through(Door(0), 0, -300, -90);
		const Form panel = Cut(Common(BodySkin().Grown(3.4), across, 3.2), BodySkin().Grown(-4), 3);
		Skin skin = Press(panel, 3.4, 0.4, 1.8);
		std::vector<Point3> seal;
		const Line edge = Door(1.2);
		for (double s = 0; s < edge.Length(); s += 17) {
			const Point2 p = edge.At(s);
			seal.push_back(
				BodySkin().Hit({right ? 260 : -260, p.y, p.x}, {right ? -1 : 1, 0, 0}).value_or(Point3{0, p.y, p.x}));
		}
		NewItem(right ? "ALD_cofano_dx" : "ALD_sportello_bauletto")
			.Add(Look::Paint, skin)
			.Add(Look::Rubber, Hose(seal, 5, 5, true));
	}
	Item& grille = NewItem("ALD_griglia_cofano");
	const Form under = BodySkin().Grown(3.4);
	for (int i = 0; i < 5; ++i) {
		const double z = 302 + 9.5 * i;
		const auto at = [&](double share) { return Point3{215, 392 + 112 * share, z + 10 * share}; };
		std::vector<Point3> path;
		for (double t = 0; t <= 1.001; t += 0.125) path.push_back(at(t));
		for (Point3& p : path) p = under.Hit(p, {-1, 0, 0}).value_or(p);
		grille.Add(Look::Paint, BeadOn(under, path, 7.5, 3.4, 6));
		for (Point3& p : path) p.z += 4.6;
		grille.Add(Look::Plastic, BeadOn(under, path, 2.6, 0.5, 2));
	}
}

/// One edge of the floor and shield's sheet, up to the column's cover.
static std::vector<Point3> EdgeFrom(double along, double to, double side) {
	const Sheet& sheet = FloorAndShield();
	std::vector<Point3> path;
	const double length = sheet.outline.Length();
	for (double s = 0; s < length; s += 13) {
		const Point2 way = sheet.outline.Direction(s), p = sheet.outline.At(s) + Point2{-way.y, way.x} * 2.5;
		if (p.x < along || p.x > to || p.y * side < 0 || (std::abs(p.y) < 62 && p.x > 700)) continue;
		path.push_back(sheet.At(p.x, p.y));
	}
	return path;
}

static void AddEdges() {
	Item& trim = NewItem("ALD_bordo_scudo");
	for (const double side : {1.0, -1.0}) {
		trim.Add(Look::Chrome, Hose(EdgeFrom(640, 5000, side), 12.5, 9));
		NewItem(side > 0 ? "ALD_profilo_pedana_dx" : "ALD_profilo_pedana_sx")
			.Add(Look::Aluminium, Hose(EdgeFrom(122, 628, side), 11.5, 10));
	}

	// Strips to stand on.
	const Form& skin = BodySkin();
	int number = 0;
	for (const double side : {-1.0, 1.0})
		for (const double x : {116.0, 135.0, 154.0}) {
			std::vector<Point3> path;
			for (double z = 500; z <= 905; z += z > 780 ? 12 : 29)
				if (const auto on = skin.Hit({side * x, 420, z}, {0, -1, 0})) path.push_back(*on);
			Item& strip = NewItem("ALD_listello_pedana_" + std::to_string(++number));
			for (const double rib : {-3.0, 0.0, 3.0}) {
				std::vector<Point3> line = path;
				for (Point3& p : line) p.x += rib;
				strip.Add(Look::Rubber, BeadOn(skin, line, rib == 0 ? 4 : 4.4, rib == 0 ? 5.4 : 4.6, 4));
			}
		}
}

static void AddHorn() {
	const Form& skin = BodySkin();
	Item& horn = NewItem("ALD_clacson");
	const auto half = [](double y) { return 37 + 5 * (y - 660) / 120; };
	const auto front = [&](double x, double y) {
		return skin.Hit({x, y, 1250}, {0, 0, -1}).value_or(Point3{x, y, 1100});
	};
	for (int i = 0; i < 9; ++i) {
		const double y = 668 + 13 * i;
		std::vector<Point3> bar, gap;
		for (double t = -1; t <= 1.001; t += 0.2) {
			bar.push_back(front(half(y) * t, y));
			gap.push_back(front(half(y) * t, y - 6.5));
		}
		horn.Add(Look::Chrome, BeadOn(skin, bar, 5.5, 3.6, 5));
		if (i) horn.Add(Look::Plastic, BeadOn(skin, gap, 9, 0.9, 2));
	}
}

static void AddLetters() {
	const Form& skin = BodySkin();
	Item& script = NewItem("ALD_scritta_scudo");
	for (const Stroke& stroke : Script("Allodola")) {
		std::vector<Point3> path;
		for (const Point2 p : Smooth(stroke, 0.28)) {
			const double x = -71 - p.x * 9.8, y = 716 + p.y * 9.8 + p.x * 1.8;
			if (const auto on = skin.Hit({x, y, 1200}, {0, 0, -1})) path.push_back(*on);
		}
		script.Add(Look::Chrome, BeadOn(skin, path, 3.4, 2.2, 4));
	}
}

void AddTrim() {
	AddDoors();
	AddEdges();
	AddHorn();
	AddLetters();
}

} // namespace Torvella::Models
