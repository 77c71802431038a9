#include "scooter.h"

/// What lies on the frame's skin: side doors, edge trims, strips to stand on, the horn's grille.
namespace Torvella::Models {

using Engine::Vec3;

/// The side doors' shape, read as (z, y).
static Line Door(double grown) { return Rounded({{36, 352}, {356, 334}, {372, 536}, {58, 566}}, 34, grown); }

Form DoorOpening(bool right) { return right ? Through(Door(-9), 0, 90, 300) : Through(Door(-9), 0, -300, -90); }

static void AddDoors() {
	for (const bool right : {true, false}) {
		const Form across = right ? Through(Door(0), 0, 90, 300) : Through(Door(0), 0, -300, -90);
		const Form panel = Cut(Common(BodySkin().Grown(3.4), across, 3.2), BodySkin().Grown(-4), 3);
		const auto back = [](Point3 p, Vec3) { return BodySkin().distance(p) < -1; };
		const auto front = [](Point3 p, Vec3) { return BodySkin().distance(p) >= -1; };
		NewItem(right ? "ALD_cofano_dx" : "ALD_sportello_bauletto")
			.Add(Look::Paint, Steel(panel, 2.8, 1100, back))
			.Add(Look::Paint, Steel(panel, 2.8, 160, front));
		// The seal stays on the frame.
		std::vector<Point3> seal;
		const Line edge = Door(0.6);
		const int count = int(edge.Length() / 11);
		for (int i = 0; i < count; ++i) {
			const Point2 p = edge.At(edge.Length() * i / count);
			seal.push_back(
				BodySkin().Hit({right ? 260 : -260, p.y, p.x}, {right ? -1 : 1, 0, 0}).value_or(Point3{0, p.y, p.x}));
		}
		NewItem(right ? "ALD_guarnizione_cofano" : "ALD_guarnizione_bauletto")
			.Add(Look::Rubber, BeadOn(BodySkin(), seal, 5, 1.6, 3, true));
	}
	Item& grille = NewItem("ALD_griglia_cofano");
	const Form under = BodySkin().Grown(3.4);
	for (int i = 0; i < 5; ++i) {
		const double z = 302 + 9.5 * i;
		const auto at = [&](double share) { return Point3{215, 392 + 112 * share, z + 10 * share}; };
		std::vector<Point3> path;
		for (double t = 0; t <= 1.001; t += 0.125) path.push_back(at(t));
		for (Point3& p : path) p = under.Hit(p, {-1, 0, 0}).value_or(p);
		grille.Add(Look::Paint, BeadOn(under, RoundEnded(path, 7.5), 7.5, 3.4, 6));
		for (Point3& p : path) p.z += 4.6;
		grille.Add(Look::Plastic, BeadOn(under, RoundEnded(path, 2.6), 2.6, 0.5, 2));
	}
}

namespace {

/// Something that runs along the edge of the floor and shield's sheet.
struct Edging {
	std::vector<Point3> path, ups;
	Skin Drawn(const std::vector<Point2>& section) const { return Moulding(path, ups, section); }
};

/// Between two lengths of the outline.
Edging AlongEdge(double from, double to) {
	const Sheet& sheet = FloorAndShield();
	const int count = std::max(2, int((to - from) / 14));
	Edging edging;
	for (int i = 0; i <= count; ++i) {
		const double s = from + (to - from) * i / count;
		const Point2 way = sheet.outline.Direction(s), p = sheet.outline.At(s), out{way.y, -way.x};
		edging.path.push_back(sheet.At(p.x, p.y));
		edging.ups.push_back(glm::normalize(sheet.At(p.x + out.x, p.y + out.y) - edging.path.back()));
	}
	return edging;
}

std::vector<Point2> Scaled(std::vector<Point2> section, double by) {
	for (Point2& p : section) p *= by;
	return section;
}

} // namespace

/// A trim that holds the metal's edge between its lips: from the floor's rear end up, over the shield and down again.
static void AddEdges() {
	const std::vector<Point2> section{{4.2, -5.4}, {5.6, -5.4}, {6.2, -4.6},  {6.3, 0.4},   {4.6, 4.4},  {0, 6.2},
									  {-4.6, 4.4}, {-6.3, 0.4}, {-6.2, -4.6}, {-5.6, -5.4}, {-4.2, -5.4}};
	const std::vector<Point2> sleeve = Scaled(section, 1.2);
	constexpr double Rear = 122, Corner = 640, Sleeve = 20; // mm along the sheet
	const Line& outline = FloorAndShield().outline;
	const auto edge = [&](double along, double side) { return outline.Nearest({along, side * 180}).s; };
	// The outline runs up on the left and down on the right.
	const double left = edge(Corner, -1), right = edge(Corner, 1);
	Item& trim = NewItem("ALD_bordo_scudo");
	trim.Add(Look::Chrome, AlongEdge(left, right).Drawn(section));
	for (const double at : {left, right})
		trim.Add(Look::Chrome, AlongEdge(at - Sleeve / 2, at + Sleeve / 2).Drawn(sleeve));
	const double rearLeft = edge(Rear, -1), rearRight = edge(Rear, 1);
	NewItem("ALD_profilo_pedana_dx")
		.Add(Look::Aluminium, AlongEdge(right, rearRight).Drawn(section))
		.Add(Look::Aluminium, AlongEdge(rearRight - Sleeve, rearRight + 1).Drawn(sleeve));
	NewItem("ALD_profilo_pedana_sx")
		.Add(Look::Aluminium, AlongEdge(rearLeft, left).Drawn(section))
		.Add(Look::Aluminium, AlongEdge(rearLeft - 1, rearLeft + Sleeve).Drawn(sleeve));
}

/// Rubber strips to stand on, in rails that end in caps.
static void AddStrips() {
	const std::vector<Point2> rubber{{4.2, -1},   {3.8, 5},  {1.7, 5},  {1.2, 4.1},
									 {-1.2, 4.1}, {-1.7, 5}, {-3.8, 5}, {-4.2, -1}},
		rail{{7.2, -2}, {7, 2.2}, {6.4, 2.8}, {-6.4, 2.8}, {-7, 2.2}, {-7.2, -2}},
		cap{{7.8, -2}, {7.6, 5}, {6.4, 6.2}, {-6.4, 6.2}, {-7.6, 5}, {-7.8, -2}};
	const Form& skin = BodySkin();
	Item& rails = NewItem("ALD_canaline_pedana");
	int number = 0;
	for (const double side : {-1.0, 1.0})
		for (const double x : {119.0, 137.5, 156.0}) {
			const auto strip = [&](double from, double to, const std::vector<Point2>& section) {
				std::vector<Point3> path, ups;
				const int count = int((to - from) / 34) + 1;
				for (int i = 0; i <= count; ++i)
					if (const auto on = skin.Hit({side * x, 420, from + (to - from) * i / count}, {0, -1, 0})) {
						path.push_back(*on);
						ups.push_back(skin.Normal(*on));
					}
				return Moulding(path, ups, section);
			};
			constexpr double From = 506, To = 874, Cap = 13;
			NewItem("ALD_listello_pedana_" + std::to_string(++number)).Add(Look::Rubber, strip(From, To, rubber));
			rails.Add(Look::Aluminium, strip(From, To, rail));
			for (const double end : {From - 5, To + 5 - Cap}) {
				rails.Add(Look::Aluminium, strip(end, end + Cap, cap));
				const Point3 middle =
					skin.Hit({side * x, 420, end + Cap / 2}, {0, -1, 0}).value_or(Point3{side * x, 292, end});
				rails.Add(Look::Steel,
						  Turned({{2.6, 0}, {2.2, 0.9}, {0, 1.4}}, middle + Point3{0, 6, 0}, {0, 1, 0}, 8));
			}
		}
}

/// Bars in a frame, black behind them.
static void AddHorn() {
	const Form& skin = BodySkin();
	constexpr double Middle = 720, High = 52, Half = 33, Round = 11;
	const auto on = [&](double x, double y) {
		return skin.Hit({x, Middle + y, 1250}, {0, 0, -1}).value_or(Point3{x, Middle + y, 1060});
	};
	Item& horn = NewItem("ALD_clacson");
	horn.Add(Look::Plastic, Patch(8, 6, [&](double u, double v) {
				 return on((0.5 - u) * 2 * Half, (v - 0.5) * 2 * High) + Point3{0, 0, 0.5};
			 }));
	constexpr int Bars = 7;
	for (int i = 0; i < Bars; ++i) {
		std::vector<Point3> bar, ups;
		for (double t = -1; t <= 1.001; t += 1.0 / 3) {
			bar.push_back(on(Half * t, (i - (Bars - 1) / 2) * 12.6));
			ups.push_back(skin.Normal(bar.back()));
		}
		horn.Add(Look::Chrome,
				 Moulding(bar, ups, {{3.6, 0.3}, {3.4, 1.8}, {2, 2.9}, {-2, 2.9}, {-3.4, 1.8}, {-3.6, 0.3}}));
	}
	std::vector<Point3> frame;
	const Line edge = Rounded({{-Half, -High}, {Half, -High}, {Half, High}, {-Half, High}}, Round);
	const int count = int(edge.Length() / 6);
	for (int i = 0; i < count; ++i) {
		const Point2 p = edge.At(edge.Length() * i / count);
		frame.push_back(on(p.x, p.y));
	}
	horn.Add(Look::Chrome, BeadOn(skin, frame, 7, 4.4, 6, true));
}

void AddTrim() {
	AddDoors();
	AddEdges();
	AddStrips();
	AddHorn();
}

} // namespace Torvella::Models
