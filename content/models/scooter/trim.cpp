#include "scooter.h"

/// What lies on the frame's skin: edge trims, strips to stand on, the horn's grille.
namespace Torvella::Models {

/// A round bead over the edge of the floor and shield's sheet, between two lengths of its outline. It runs out to a
/// point at `tip`, a third length.
static Skin EdgeBead(double from, double to, double tip, size_t triangles) {
	constexpr double Radius = 5, Taper = 46; // mm
	constexpr int Sides = 8;
	const Sheet& sheet = FloorAndShield();
	const auto on = [&](Point2 p) { return sheet.At(p.x, p.y); };
	const auto bead = [&](double u, double v) {
		const double s = glm::mix(from, to, v), turn = u * glm::two_pi<double>();
		const Point2 flat = sheet.outline.At(s), ahead = sheet.outline.Direction(s);
		const Point3 middle = on(flat), way = glm::normalize(on(flat + ahead) - middle),
					 up = glm::normalize(glm::cross(way, on(flat + Point2{ahead.y, -ahead.x}) - middle));
		const double left = 1 - std::min(std::abs(s - tip) / Taper, 1.0), radius = Radius * (1.02 - left * left);
		return middle + (up * std::cos(turn) + glm::cross(way, up) * std::sin(turn)) * radius;
	};
	return Patch(Sides, int(triangles) / (2 * Sides), bead);
}

/// One bright line from the floor's rear end up and over the shield into the column's neck, on either side.
static void AddEdges() {
	constexpr double Rear = 56, Corner = 668; // mm along the sheet
	const Line& outline = FloorAndShield().outline;
	const auto edge = [&](double along, double side) { return outline.Nearest({along, side * 180}).s; };
	// The outline runs up on the left and down on the right.
	const double left = edge(Corner, -1), right = edge(Corner, 1), rearLeft = edge(Rear, -1), rearRight = edge(Rear, 1);
	const double top = (left + right) / 2, neck = ColumnTop - 16;
	NewItem("ALD_bordo_scudo")
		.Add(Look::Trim, EdgeBead(left, top - neck, rearLeft, 720))
		.Add(Look::Trim, EdgeBead(top + neck, right, rearRight, 720));
	NewItem("ALD_profilo_pedana_dx").Add(Look::Trim, EdgeBead(right, rearRight, rearRight, 560));
	NewItem("ALD_profilo_pedana_sx").Add(Look::Trim, EdgeBead(rearLeft, left, rearLeft, 560));
}

/// Rubber strips to stand on, in rails with round ends.
static void AddStrips() {
	const Form& skin = BodySkin();
	Item& rails = NewItem("ALD_canaline_pedana");
	int number = 0;
	for (const double side : {-1.0, 1.0})
		for (const double x : {121.0, 142.0, 163.0}) {
			const auto strip = [&](double longer, double width, double height) {
				std::vector<Point3> path;
				for (const double z : {486 - longer, 640.0, 780.0, 825.0, 850.0, 872 + longer})
					path.push_back(skin.Hit({side * x, 420, z}, {0, -1, 0}).value());
				return BeadOn(skin, RoundEnded(path, width), width, height, 5);
			};
			NewItem("ALD_listello_pedana_" + std::to_string(++number)).Add(Look::Rubber, strip(0, 9, 8));
			rails.Add(Look::Aluminium, strip(10, 15, 5));
		}
}

/// A ribbed mat over the tunnel, between two bright edges.
static void AddMat() {
	constexpr double From = 505, To = 830;
	constexpr int Ribs = 11, Steps = 4;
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
	constexpr double Half = 60, Long = To - From, Round = 16;
	const std::vector<Point2> outline = WithBows({{0, 0, 0},
												  {Half, 0, Round},
												  {Half, Long, Round},
												  {0, Long, 0},
												  {-Half, Long, Round},
												  {-Half, 0, Round},
												  {0, 0, 0}});
	for (const Point2 p : outline) edge.push_back(on(p.x / Half, p.y / Long));
	edge.pop_back();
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
	AddEdges();
	AddStrips();
	AddMat();
	AddHorn();
}

} // namespace Torvella::Models
