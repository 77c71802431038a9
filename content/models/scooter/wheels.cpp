#include "scooter.h"

namespace Torvella::Models {

constexpr int Sides = 64; // of tyre and rim

/// Half of the tyre's section from the bead to the crown, as (radius, x). Tread and lettering are in its map.
constexpr Point2 Section[] = {
	{130, 24},   {141, 31.5}, {153, 38},     {160, 40.2},           {170, 41}, {180, 38.5}, {188, 34.5},
	{193.5, 29}, {198, 22},   {201.9, 11.5}, {WheelRadius - 0.1, 0}};
constexpr int WhiteEnd = 3, Crown = std::size(Section) - 1; // places in it

/// The ring between two places of the section, on both sides of the tyre.
static void AddTyreRing(Item& item, Look look, int from, int to) {
	const auto section = [](double place) {
		const int i = std::clamp(int(place), 0, Crown - 1);
		return glm::mix(Section[i], Section[i + 1], place - i);
	};
	for (const double side : {1.0, -1.0}) {
		item.Add(look, Patch(Sides, to - from, [&](double u, double v) {
					 const double turn = -side * u * glm::two_pi<double>(), place = from + (to - from) * v;
					 const Point2 p = place > Crown ? section(2 * Crown - place) * Point2{1, -1} : section(place);
					 return item.origin + Point3{side * p.y, p.x * std::cos(turn), p.x * std::sin(turn)};
				 }));
		double way = 0;
		for (int place = 0; place <= to; ++place) {
			if (place) way += glm::distance(Section[place - 1], Section[place]);
			for (int i = 0; place >= from && i <= Sides; ++i)
				item.coats.back().uv.emplace_back(-2.0 * i / Sides, way / TyreMapMm);
		}
	}
}

/// Two pressed halves, bolted together through their flanges and to the five arms of a cast star.
static void AddRim(Item& item) {
	constexpr double BoltCircle = 107, Arm = 72;
	const auto at = [&](double x, double radius, double degrees) {
		return item.origin +
			   Point3{x, radius * std::cos(glm::radians(degrees)), radius * std::sin(glm::radians(degrees))};
	};
	for (const double side : {1.0, -1.0}) {
		const Point3 out{side, 0, 0};
		item.Add(Look::Aluminium,
				 Turned({{136.5, 24.5}, {135, 27.5}, {131.5, 27}, {126, 20}, {122, 7}, {117, 3}, {98, 3}, {97, 0}},
						item.origin, out, 56));
		item.Add(Look::Aluminium,
				 Patch(50, 3,
					   [&](double u, double v) {
						   const double turn = -side * 360 * u, arm = 0.5 + 0.5 * std::cos(glm::radians(5 * turn));
						   return at(side * (2 + (5 + 6 * arm) * (1 - v * v * v)), 56 + (22 + 30 * arm) * v, turn);
					   }),
				 {0.72f, 0.72f, 0.72f});
		for (int i = 0; i < 5; ++i) {
			item.Add(Look::Steel, Hexagon(at(side * 3, BoltCircle, Arm * i), out, 14, 9));
			item.Add(Look::Steel, Hexagon(at(side * 3, BoltCircle + 1, Arm * (i + 0.5)), out, 11, 6),
					 {0.6f, 0.6f, 0.6f});
		}
	}
	const Point3 valve = at(12, 124, 160);
	item.Add(Look::Steel, Turned({{4.5, 0}, {3, 12}, {4, 12}, {4, 20}, {0, 20}}, valve, at(22, 106, 160) - valve, 8),
			 {0.3f, 0.3f, 0.3f});
}

static void AddNuts(Item& item, Point3 centre, double radius, double x, double way) {
	for (int i = 0; i < 5; ++i) {
		const double turn = 2 * glm::pi<double>() * i / 5;
		item.Add(Look::Steel,
				 Hexagon(centre + Point3{x, radius * std::cos(turn), radius * std::sin(turn)}, {way, 0, 0}, 13, 7));
	}
}

void AddWheels() {
	for (const bool front : {true, false}) {
		const std::string side = front ? "ALD_ruota_ant_" : "ALD_ruota_post_", hub = side + "mozzo";
		const Point3 centre{0, WheelRadius, front ? Wheelbase : 0}, right{1, 0, 0}, left{-1, 0, 0};
		const auto part = [&](const char* name) -> Item& {
			Item& item =
				NewItem(side + name, name == std::string("mozzo") ? front ? "" : "ALD_carter_sx" : hub, centre);
			return item;
		};
		Item& mozzo = part("mozzo");
		mozzo.Add(Look::CastAlu, Turned({{0, -20},
										 {24, -20},
										 {27, -18},
										 {30, -12},
										 {60, -11},
										 {62, -9},
										 {62, 4},
										 {60, 6},
										 {40, 8},
										 {34, 20},
										 {34, 33}},
										centre, right, 28));
		AddNuts(mozzo, centre, 51, -16, -1);
		if (front) mozzo.Add(Look::Steel, Turned({{7, 20}, {7, 68}, {0, 68}}, centre, right, 12));
		Item& tyre = part("pneumatico");
		AddTyreRing(tyre, Look::WhiteWall, 0, WhiteEnd);
		AddTyreRing(tyre, Look::Tyre, WhiteEnd, Crown);
		AddRim(part("cerchio"));
		// A drum with cooling fins, its plate towards the fork or the engine.
		std::vector<Point2> drum{{34, 6}, {62, 7}, {64.5, 10}};
		for (const double x : {12.0, 18.0, 24.0, 30.0})
			for (const Point2 p : {Point2{60.5, x + 0.5}, Point2{65.5, x + 3.5}}) drum.push_back(p);
		for (const Point2 p : {Point2{62, 36}, Point2{62, 42}, Point2{58, 43}}) drum.push_back(p);
		part("tamburo").Add(Look::CastAlu, Turned(drum, centre, right, 30));
		if (front)
			part("cappellotto")
				.Add(Look::Chrome, Turned({{16, 20}, {16, 30}, {14.5, 32}, {9, 34}, {0, 35}}, centre, left, 24));
		if (front)
			part("cappellotto_int")
				.Add(Look::CastAlu,
					 Turned({{57, 42}, {57, 44}, {54, 46}, {20, 47}, {16, 51}, {14, 52}, {0, 52}}, centre, right, 32));
	}
}

} // namespace Torvella::Models
