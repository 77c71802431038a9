#include "letters.h"
#include "scooter.h"

namespace Torvella::Models {

constexpr double Base = 685; // lower edge

static double Height(double z) {
	static const Spline top(
		{{-80, 764}, {-20, 781}, {80, 788}, {180, 786}, {260, 780}, {340, 777}, {420, 780}, {480, 782}, {540, 772}});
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

void AddSeat() {
	const Form seat = Cushion();
	Item& item = NewItem("ALD_sella");
	item.Add(Look::Vinyl, Press(seat, 5, 0.3, 2.5));
	for (double z = -10; z <= 470; z += 26) { // pleats, stitched down between them
		std::vector<Point3> pleat;
		for (int i = -6; i <= 6; ++i)
			if (const auto on = seat.Hit({i * 15.5 * (1 - 0.12 * Ease(300, 480, z)), 860, z}, {0, -1, 0}))
				pleat.push_back(*on);
		item.Add(Look::Vinyl, BeadOn(seat, pleat, 26, 4.6, 6));
	}
	item.Add(Look::Piping, BeadOn(seat, Round(seat, 751, 16), 4.5, 3.6, 4, true));
	item.Add(Look::Chrome, BeadOn(seat, Round(seat, 695, 18), 9, 2.6, 4, true));
	// Lock and the maker's plate at the back.
	item.Add(Look::Chrome,
			 Turned({{8, -4}, {8, 3}, {6.5, 4.5}, {0, 5}}, seat.OnSurface({0, 716, -56}), {0, 0.1, -1}, 18));

	// The strap lies across behind the rider.
	std::vector<Point3> strap;
	for (double turn = -78; turn <= 78.1; turn += 12) {
		const double a = turn * Engine::DegToRad;
		const Point3 way{std::sin(a), std::cos(a), 0};
		if (const auto on = seat.Hit(Point3{0, 712, 214} + way * 200.0, -way)) strap.push_back(*on);
	}
	std::vector<Point3> buckles;
	if (!strap.empty()) buckles = {strap.front(), strap.back()};
	Item& band = NewItem("ALD_cinghia_sella");
	band.Add(Look::Vinyl, BeadOn(seat, strap, 27, 5.5, 5));
	for (const Point3 p : buckles)
		band.Add(Look::Chrome, Turned({{7, -2}, {7, 5.5}, {5.5, 7}, {0, 7.5}}, p, seat.Normal(p), 14));
}

} // namespace Torvella::Models
