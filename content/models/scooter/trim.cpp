#include "scooter.h"

/// What lies on the frame's skin: edge trims, strips to stand on, the horn's grille.
namespace Torvella::Models {

/// So many mm along the edge of the floor and shield's sheet; at the top the line swerves round the column's neck.
static Point3 OnEdge(double s) {
	constexpr double Neck = ColumnTop + 1.5;
	const Point2 flat = FloorAndShield().outline.At(s);
	Point3 p = FloorAndShield().At(flat.x, flat.y);
	// A parabola round the neck's back: a circle would meet the sheet at a corner.
	if (p.y > 800) p.z = Blend(p.z, OnColumn(p.y).z - (Neck - p.x * p.x / (2 * Neck)) / ColumnAxis.y, 17);
	return p;
}

/// A round bead over that edge; `along` gives the mm for 0..1. It runs out to a point at `tip` mm.
static void AddBead(const char* name, int rows, double tip, const std::function<double(double)>& along) {
	constexpr double Radius = 5, Taper = 46; // mm
	// So thin a mirror blurs all round it to one grey: the dark streaks by which the eye knows chrome are drawn on it.
	constexpr float Streaks[] = {1, 0.36f, 1, 1, 0.4f, 1, 1, 0.6f};
	constexpr int Sides = std::size(Streaks);
	const Sheet& sheet = FloorAndShield();
	const auto bead = [&](double u, double v) {
		const double s = along(v), turn = u * glm::two_pi<double>();
		const Point2 flat = sheet.outline.At(s);
		const Point3 way = glm::normalize(OnEdge(s + 1) - OnEdge(s - 1)),
					 face = sheet.At(flat.x, flat.y, 1) - sheet.At(flat.x, flat.y),
					 up = glm::normalize(face - way * glm::dot(face, way));
		const double left = 1 - std::min(std::abs(s - tip) / Taper, 1.0), radius = Radius * (1.02 - left * left);
		return OnEdge(s) + (up * std::cos(turn) + glm::cross(way, up) * std::sin(turn)) * radius;
	};
	Item::Coat& coat = NewItem(name).Add(Look::Trim, Patch(Sides, rows, bead)).coats.back();
	for (size_t i = 0; i < coat.skin.points.size(); ++i) {
		const float light = Streaks[i % (Sides + 1) % Sides];
		coat.light.push_back({light, light, light});
	}
}

/// One bright line from the floor's rear end up and over the shield, and down again.
static void AddEdges() {
	constexpr double Rear = 56, Corner = 668; // mm along the sheet
	const Line& outline = FloorAndShield().outline;
	const auto edge = [&](double along, double side) { return outline.Nearest({along, side * 180}).s; };
	// The outline runs up on the left and down on the right.
	const double left = edge(Corner, -1), right = edge(Corner, 1), rearLeft = edge(Rear, -1), rearRight = edge(Rear, 1);
	const auto closeAtNeck = [](double t) { return t - 0.23 * std::tanh(t / 0.3); };
	AddBead("ALD_bordo_scudo", 100, rearLeft,
			[&](double v) { return glm::mix(left, right, 0.5 + 0.5 * closeAtNeck(2 * v - 1) / closeAtNeck(1)); });
	AddBead("ALD_profilo_pedana_dx", 30, rearRight, [&](double v) { return glm::mix(right, rearRight, v); });
	AddBead("ALD_profilo_pedana_sx", 30, rearLeft, [&](double v) { return glm::mix(rearLeft, left, v); });
}

/// Rubber strips to stand on, in rails whose ends rise into caps over them. They stop before the floor bends up.
static void AddStrips() {
	constexpr double From = 476, To = 796, Cap = 19; // z; mm
	constexpr double RailWide = 14, RailHigh = 4, CapHigh = 7.5;
	const Form& skin = BodySkin();
	Item& rails = NewItem("ALD_canaline_pedana");
	int number = 0;
	for (const double side : {-1.0, 1.0})
		for (const double x : {118.0, 137.0, 156.0}) {
			const auto strip = [&](std::initializer_list<double> places, double width, double height) {
				std::vector<Point3> path;
				for (const double z : places) path.push_back(skin.Hit({side * x, 420, z}, {0, -1, 0}).value());
				return BeadOn(skin, RoundEnded(path, width), width, height, 4);
			};
			NewItem("ALD_listello_pedana_" + std::to_string(++number))
				.Add(Look::Rubber, strip({From + Cap / 2, 640, 730, To - Cap / 2}, 8.5, 6.5));
			Skin rail =
				strip({From, From + Cap, From + Cap + 2, 640, 730, To - Cap - 2, To - Cap, To}, RailWide, RailHigh);
			for (Point3& p : rail.points)
				if (std::min(p.z - From, To - p.z) < Cap + 1) p.y += skin.distance(p) * (CapHigh / RailHigh - 1);
			rails.Add(Look::Aluminium, rail);
		}
}

/// A ribbed mat over the tunnel, between two bright edges.
static void AddMat() {
	constexpr double From = 505, To = 830;
	constexpr int Ribs = 11, Steps = 5;
	const Form& skin = BodySkin();
	const auto on = [&](double across, double along) { // -1..1, 0..1
		return skin.Hit({across * (52 + 18 * along), 420, From + (To - From) * along}, {0, -1, 0}).value();
	};
	Item& mat = NewItem("ALD_tappetino");
	const auto ground = [&](double u, double v) { // its corners stay under the frame's bows
		const double along = 0.5 - 0.5 * std::cos(v * glm::pi<double>());
		return on((1 - 2 * u) * (0.82 + 0.18 * Ease(0, 0.1, std::min(v, 1 - v))), along) + Point3{0, 1.5, 0};
	};
	Skin sheet = Patch(4, 8, ground);
	std::ranges::fill(sheet.normals, Engine::Up);
	mat.Add(Look::Rubber, sheet);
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
	constexpr double Middle = 645, High = 46, Half = 27, Round = 14;
	const auto on = [&](double x, double y) {
		return skin.Hit({x, Middle + y, 1250}, {0, 0, -1}).value_or(Point3{x, Middle + y, 1060});
	};
	// Nested in the edge trim: a steering damper is bolted on level with the middle of both, just before the shield.
	Item& horn = NewItem("ALD_clacson", "ALD_bordo_scudo");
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
