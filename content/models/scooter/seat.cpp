#include "scooter.h"

namespace Torvella::Models {

constexpr double Base = 679; // lower edge

static double Height(double z) {
	// The rider sits lower than who sits behind.
	static const Spline top(
		{{-80, 762}, {-20, 777}, {80, 784}, {170, 781}, {250, 769}, {330, 765}, {410, 767}, {480, 773}, {540, 768}});
	return top(z);
}

/// The seat without its pleats. Its front end is narrower.
static Form Cushion() {
	const auto halfWidth = [](double z, double y) {
		return 119 - 28 * Ease(260, 560, z) - 8 * Ease(100, -80, z) - 7 * Ease(730, 690, y);
	};
	return Blow({{-122, float(Base), -60}, {122, 800, 530}}, halfWidth,
				{{[](double z, double y) { return Height(z) - y; }, [](double, double) { return 50; }, 2.8},
				 {[](double z, double y) { return 528 - 0.3 * (792 - y) - z; }, [](double, double) { return 80; }, 2.6},
				 {[](double z, double) { return z + 56; }, [](double, double) { return 72; }, 2.6},
				 {[](double, double y) { return y - Base; }, [](double, double) { return 9; }, 2.6}});
}

/// Round the seat at a height, on its surface.
static std::vector<Point3> Round(const Form& seat, double y, double step) {
	std::vector<Point3> path;
	const Point3 middle{0, y, 230};
	const int count = int(1500 / step);
	for (int i = 0; i < count; ++i) {
		const double turn = 2 * glm::pi<double>() * i / count;
		const Point3 way = glm::normalize(Point3{std::cos(turn) * 0.42, 0, std::sin(turn)});
		if (const auto on = seat.Hit(middle + way * 420.0, -way)) path.push_back(*on);
	}
	return path;
}

/// The top's padding: straight pleats between two seams, sewn on in one piece.
static Skin Padding(const Form& seat) {
	constexpr double From = -22, To = 492, High = 3, Rise = 1;
	constexpr int Pleats = 21, Steps = 5;
	static const Spline half({{-30, 66}, {0, 77}, {60, 82}, {240, 81}, {400, 68}, {470, 58}, {500, 48}});
	return Patch(12, Pleats * Steps, [&](double u, double v) {
		// More columns where the pleats come down to the seam.
		const double across = std::sin((0.5 - u) * glm::pi<double>()), z = From + (To - From) * v;
		const double puffed = std::sqrt(std::abs(std::sin(v * Pleats * glm::pi<double>())) + 0.01),
					 inner = Ease(1, 0.84, std::abs(across)), ends = Ease(0, 0.008, v) * Ease(1, 0.992, v);
		const Point3 under = seat.Hit({across * half(z), 860, z}, {0, -1, 0}).value_or(Point3{0, 770, z});
		return under + seat.Normal(under) * (-0.6 + inner * ends * (Rise + High * puffed));
	});
}

/// From one side of the seat over its top to the other.
static void AddStrap(const Form& seat) {
	const Form padded = seat.Grown(4);
	std::vector<Point3> path, ups;
	for (double turn = -84; turn <= 84.1; turn += 8) {
		const double a = turn * Engine::DegToRad;
		const Point3 way{std::sin(a), std::cos(a), 0}, from{0, 708, 226};
		const Form& under = std::abs(turn) > 60 ? seat : padded;
		if (const auto on = under.Hit(from + way * 200.0, -way)) {
			path.push_back(*on);
			ups.push_back(under.Normal(*on));
		}
	}
	Item& strap = NewItem("ALD_cinghia_sella");
	strap.Add(Look::Vinyl,
			  Moulding(path, ups, {{14, -1}, {14, 2.2}, {12.5, 3.4}, {-12.5, 3.4}, {-14, 2.2}, {-14, -1}}));
	for (const size_t end : {size_t(1), path.size() - 2})
		strap.Add(Look::Chrome, Turned({{8, 2}, {8, 4.5}, {6, 6}, {0, 6.6}}, path[end], ups[end], 16));
}

void AddSeat() {
	const Form seat = Cushion();
	Item& item = NewItem("ALD_sella");
	item.Add(Look::Vinyl, Steel(seat, 5, 1300));
	item.Add(Look::Vinyl, Padding(seat));
	item.Add(Look::Piping, BeadOn(seat, Round(seat, 748, 16), 4.5, 3.6, 4, true));
	item.Add(Look::Chrome, BeadOn(seat, Round(seat, 688, 18), 9, 2.6, 4, true));
	// Lock and the maker's plate at the back.
	item.Add(Look::Chrome,
			 Turned({{8, -4}, {8, 3}, {6.5, 4.5}, {0, 5}}, seat.OnSurface({0, 716, -56}), {0, 0.1, -1}, 18));
	AddStrap(seat);

	// It rests on the body with rubber buffers.
	Item& buffers = NewItem("ALD_gommini_sella");
	for (const double x : {-72.0, 72.0})
		for (const double z : {4.0, 446.0}) {
			const Point3 on = BodySkin().Hit({x, 760, z}, {0, -1, 0}).value_or(Point3{x, 670, z});
			buffers.Add(Look::Rubber, Turned({{13, -3}, {13, 2}, {11, Base + 3 - on.y}}, on, {0, 1, 0}, 14));
		}
}

} // namespace Torvella::Models
