#include "scooter.h"

/// What lies on the frame's skin: side doors, edge trims, strips to stand on, the horn's grille.
namespace Torvella::Models {

using Engine::Vec3;

/// The side doors follow the drops in which they lie. Read as (z, y).
static const Line& Door() {
	// clang-format off
	static const Line door({{27, 366}, {37, 338}, {67, 326.5}, {105, 325}, {183, 325}, {258, 325}, {295, 326.5}, {326, 338}, {339, 372},
							{335, 446}, {306, 510}, {242, 538}, {153, 539}, {83, 514}, {41, 448}}, true);
	// clang-format on
	return door;
}

static Form AcrossDoor(bool right) { return right ? Through(Door(), 0, 130, 300) : Through(Door(), 0, -300, -130); }

Form DoorOpening(bool right) { return AcrossDoor(right).Grown(-9); }

static Point3 OnFlank(double side, double z, double y) {
	return BodySkin().Hit({side * 260, y, z}, {-side, 0, 0}).value();
}

/// On the body, `inset` mm within a door's edge, a point about every `step`.
static std::vector<Point3> RoundDoor(double side, double inset, double step) {
	std::vector<Point3> path;
	const int count = int(Door().Length() / step);
	for (int i = 0; i < count; ++i) {
		const double s = Door().Length() * i / count;
		const Point2 way = Door().Direction(s), p = Door().At(s) + Point2{-way.y, way.x} * inset;
		path.push_back(OnFlank(side, p.x, p.y));
	}
	return path;
}

static void AddDoors() {
	for (const bool right : {true, false}) {
		const Form panel = Cut(Common(BodySkin().Grown(2.2), AcrossDoor(right), 3), BodySkin().Grown(-6), 3);
		const auto back = [](Point3 p, Vec3) { return BodySkin().distance(p) < -2; };
		const auto front = [](Point3 p, Vec3) { return BodySkin().distance(p) >= -2; };
		NewItem(right ? "ALD_cofano_dx" : "ALD_sportello_bauletto")
			.Add(Look::Paint, Steel(panel, 2.2, 1200, back))
			.Add(Look::Paint, Steel(panel, 2.2, 160, front));
		// The seal stays on the frame; its lip holds the opening's edge.
		const double side = right ? 1 : -1;
		std::vector<Point3> lip = RoundDoor(side, 10, 19);
		for (Point3& p : lip) p -= BodySkin().Normal(p) * 5.5;
		NewItem(right ? "ALD_guarnizione_cofano" : "ALD_guarnizione_bauletto")
			.Add(Look::Rubber, BeadOn(BodySkin(), RoundDoor(side, 0, 9), 2.6, 0.7, 2, true))
			.Add(Look::Rubber, Hose(lip, 13, 4, true));
	}
}

/// Behind the doors, where the warm air leaves: pressed hoods, each over its slot.
static void AddLouvres() {
	Item& grille = NewItem("ALD_griglia_cofano");
	for (const double side : {1.0, -1.0})
		for (int i = 0; i < 4; ++i) {
			const double y = 366 + 22 * i, from = -156 + 9 * i + 2.5 * i * i, to = -6 + 1.4 * i * i;
			// The hood grows out of the flank without an edge; `down` runs from there to its lip.
			const auto hood = [&](double u, double down, double out) {
				const double along = 0.5 - 0.5 * side * std::cos(u * glm::pi<double>());
				const Point3 on = OnFlank(side, from + (to - from) * along, y + 10 - 15 * down);
				const double full = Ease(0, 0.13, std::min(along, 1 - along));
				return on + BodySkin().Normal(on) * (0.25 + out * full);
			};
			grille.Add(Look::Paint,
					   Patch(14, 3, [&](double u, double v) { return hood(u, v, 5.5 * v * v * (2 - v)); }));
			grille.Add(Look::Paint,
					   Patch(14, 1,
							 [&](double u, double v) {
								 return hood(u,
											 1 + 0.3 * v * std::sqrt(std::abs(std::sin(u * glm::pi<double>())) + 0.01),
											 5.5 - 5 * v);
							 }),
					   {0.16f, 0.16f, 0.16f});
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
	const std::vector<Point2> section{{4.2, -6.4}, {6.2, -6},   {6.3, 0.4}, {4.6, 4.4},  {0, 6.2},
									  {-4.6, 4.4}, {-6.3, 0.4}, {-6.2, -6}, {-4.2, -6.4}};
	const std::vector<Point2> sleeve = Scaled(section, 1.2);
	constexpr double Rear = 92, Corner = 640, Sleeve = 20; // mm along the sheet
	const Line& outline = FloorAndShield().outline;
	const auto edge = [&](double along, double side) { return outline.Nearest({along, side * 180}).s; };
	// The outline runs up on the left and down on the right.
	const double left = edge(Corner, -1), right = edge(Corner, 1);
	Item& trim = NewItem("ALD_bordo_scudo");
	// It ends in a cap on each side of the column.
	const double top = (left + right) / 2, gap = ColumnTop + 6;
	for (const auto& [from, to] : {std::pair{left, top - gap}, {top + gap, right}})
		trim.Add(Look::Chrome, AlongEdge(from, to).Drawn(section), {0.86f, 0.86f, 0.86f});
	for (const double at : {left, top - gap, top + gap, right})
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
	const std::vector<Point2> rubber{{4.8, -1}, {4.6, 7}, {2.6, 9}, {-2.6, 9}, {-4.6, 7}, {-4.8, -1}},
		rail{{8.2, -2}, {8, 3.6}, {7, 4.6}, {-7, 4.6}, {-8, 3.6}, {-8.2, -2}},
		cap{{8.6, -2}, {8, 7}, {5, 10}, {-5, 10}, {-8, 7}, {-8.6, -2}};
	const Form& skin = BodySkin();
	Item& rails = NewItem("ALD_canaline_pedana");
	int number = 0;
	for (const double side : {-1.0, 1.0})
		for (const double x : {121.0, 143.0, 165.0}) {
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
			constexpr double From = 486, To = 874, Cap = 13;
			NewItem("ALD_listello_pedana_" + std::to_string(++number)).Add(Look::Rubber, strip(From, To, rubber));
			rails.Add(Look::Aluminium, strip(From, To, rail));
			for (const double end : {From - 5, To + 5 - Cap}) rails.Add(Look::Aluminium, strip(end, end + Cap, cap));
		}
}

/// A ribbed mat over the tunnel, between two bright edges.
static void AddMat() {
	constexpr double From = 505, To = 925;
	constexpr int Ribs = 11, Steps = 6;
	const Form& skin = BodySkin();
	const auto on = [&](double across, double along) { // -1..1, 0..1
		return skin.Hit({across * (52 + 18 * along), 420, From + (To - From) * along}, {0, -1, 0}).value();
	};
	Item& mat = NewItem("ALD_tappetino");
	mat.Add(Look::Rubber, Patch(6, Steps, [&](double u, double v) { return on(1 - 2 * u, v) + Point3{0, 1.5, 0}; }));
	for (int i = 0; i < Ribs; ++i) {
		std::vector<Point3> rib;
		for (int k = 0; k <= Steps; ++k) rib.push_back(on(1.76 * i / (Ribs - 1) - 0.88, 0.02 + 0.96 * k / Steps));
		mat.Add(Look::Rubber, BeadOn(skin, RoundEnded(rib, 7), 7, 5, 3));
	}
	std::vector<Point3> edge;
	const Line outline = Rounded({{-60, 0}, {60, 0}, {60, To - From}, {-60, To - From}}, 14);
	for (double s = 0; s < outline.Length() - 4;) {
		const Point2 p = outline.At(s);
		edge.push_back(on(p.x / 60, p.y / (To - From)));
		s += p.y < 45 || p.y > To - From - 45 ? 8 : 30;
	}
	mat.Add(Look::Aluminium, BeadOn(skin, edge, 7, 4, 3, true));
}

/// Bars in a frame, black behind them.
static void AddHorn() {
	const Form& skin = BodySkin();
	constexpr double Middle = 592, High = 46, Half = 27, Round = 14;
	const auto on = [&](double x, double y) {
		return skin.Hit({x, Middle + y, 1250}, {0, 0, -1}).value_or(Point3{x, Middle + y, 1060});
	};
	Item& horn = NewItem("ALD_clacson");
	const auto behind = [&](double u, double v) {
		const double y = (v - 0.5) * 2 * High;
		return on((u - 0.5) * 2 * (Half - 7 * Ease(High - Round, High + 4, std::abs(y))), y) + Point3{0, 0, 0.8};
	};
	horn.Add(Look::Plastic, Patch(8, 8, behind));
	constexpr int Bars = 7;
	for (int i = 0; i < Bars; ++i) {
		std::vector<Point3> bar, ups;
		for (double t = -1; t <= 1.001; t += 1.0 / 3) {
			bar.push_back(on(Half * t, (i - (Bars - 1) / 2) * 11.4));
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
	horn.Add(Look::Chrome, BeadOn(skin, frame, 7, 4.4, 4, true));
}

void AddTrim() {
	AddDoors();
	AddLouvres();
	AddEdges();
	AddStrips();
	AddMat();
	AddHorn();
}

} // namespace Torvella::Models
