#include "maps.h"

namespace Torvella::Models {

constexpr int Sides = 72;                  // of the tyre
constexpr Grid TyreGrid{1408, 240, 0.44f}; // half way round, from the bead to the crown

/// Half of the tyre's section from the bead to the crown, as (radius, x). Tread and lettering are in its map.
constexpr Point2 Section[] = {
	{133, 21},   {140, 29.5}, {153, 38},     {160, 40.2},           {170, 41}, {180, 38.5}, {188, 34.5},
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
				item.coats.back().uv.emplace_back(-2.0 * i / Sides, way / TyreGrid.SizeMm().y);
		}
	}
}

/// A road pattern: two zigzag grooves round the tyre, blocks that reach down over its shoulder.
static Field TreadGrooves() {
	constexpr int Pitches = 36;
	const float pitch = TyreGrid.SizeMm().x / Pitches;
	Field grooves(TyreGrid);
	for (int i = 0; i < Pitches; ++i) {
		const float u = pitch * float(i);
		for (const float v : {82.f, 95.5f})
			Mark(grooves, {{u, v - 2}, {u + pitch / 2, v + 2}, {u + pitch, v - 2}}, 2, 1);
		Mark(grooves, {{u + 4, 61}, {u + 4, 70}, {u, 80}}, 2.4f, 1);
	}
	return grooves;
}

/// What stands out of the side wall: name, size and rings, two of them in the white.
static Field WallRelief() {
	Field raised(TyreGrid);
	for (const auto& [text, from] : {std::pair{"ALLODOLA", 90.f}, {"3.00-10", 400.f}})
		Print(raised, text, {from, 41}, {18, 10}, 1.7f);
	for (const float v : {14.f, 17.5f, 36.f, 56.5f}) Mark(raised, {{0, v}, {TyreGrid.SizeMm().x, v}}, 0.5f, 1);
	return raised;
}

void MapTyre(Engine::Material& tyre, Engine::Material& whiteWall) {
	const Field grooves = TreadGrooves(), raised = WallRelief(), way = Plotted(TyreGrid, [](Point2 p) { return p.y; }),
				clouds = Noise(TyreGrid, {70, 24}, 4, 24, 0.7f);
	// The material has the colour of dust, which clings to the tread in patches; pale grooves would look like holes.
	// It is a cool grey: under a warm lamp any other would turn the tyre brown.
	const Field grit = Noise(TyreGrid, 2.2f, 2, 25), rolled = Step(way + clouds * 3 + grit * 1.5f, 68, 82),
				dusty = Step(Noise(TyreGrid, {34, 13}, 4, 26, 0.75f) + grit * 0.3f, -0.5f, 1.7f);
	Picture black(TyreGrid, {0.27f, 0.277f, 0.29f});
	black.Cover({0.46f, 0.47f, 0.49f}, raised).Cover({0.35f, 0.365f, 0.39f}, rolled);
	black.Cover({0.72f, 0.74f, 0.76f}, rolled * dusty * 0.7f);
	black.Cover({0.1f, 0.1f, 0.11f}, Step(grooves, 0, 0.5f));
	SetMaps(tyre, black, raised * 0.8f - grooves * 1.5f);

	// The white browns from its edges. Kerbs leave their marks along it, age fine cracks across it.
	const Field scuffs = Step(Noise(TyreGrid, {44, 1.8f}, 3, 21, 0.7f) + Noise(TyreGrid, {90, 20}, 1, 22), 0.9f, 2.2f),
				cracks = Step(Noise(TyreGrid, {1.3f, 8}, 1, 23) + clouds * 0.4f, 1.1f, 2.2f),
				edge = way + clouds * 1.8f;
	Picture white(TyreGrid, {1, 1, 1});
	white.Cover({0.8f, 0.72f, 0.57f}, Step(clouds, -0.5f, 1.8f) * 0.35f);
	white.Cover({0.6f, 0.54f, 0.44f}, Step(edge, 26, 40) * 0.7f + Step(edge, 12, 5) * 0.9f);
	white.Cover({0.4f, 0.37f, 0.33f}, scuffs * 0.55f + cracks * 0.25f);
	whiteWall.Set("_BaseMap", white.ToTexture(whiteWall.name));
	whiteWall.Set("_BumpMap", tyre.GetTexture("_BumpMap"));
}

/// Round the axle: `x` along it, so many degrees from the top towards the front.
static Point3 RoundAxle(double x, double radius, double degrees) {
	return {x, radius * std::cos(glm::radians(degrees)), radius * std::sin(glm::radians(degrees))};
}

constexpr double BoltCircle = 107, Arm = 72, ArmHigh = 12; // mm, degrees from one arm to the next, mm

constexpr Engine::Colour BrakeDust{0.62f, 0.61f, 0.6f}, Tarnished{0.84f, 0.83f, 0.81f}, Nut{0.58f, 0.58f, 0.6f},
	Well{0.9f, 0.92f, 0.95f};

/// A cast dish out of which five arms swell; its right side only.
static const Skin& Star() {
	static const Skin skin = [] {
		const Form dish{[](Point3 p) { return std::max(std::hypot(p.y, p.z) - 96, p.x - 5.5); },
						{{-2, -124, -124}, {16, 124, 124}}};
		const Form arms{[](Point3 p) {
							const double turn = std::remainder(std::atan2(p.z, p.y), glm::radians(Arm)),
										 along = std::hypot(p.y, p.z) * std::cos(turn),
										 across = std::hypot(p.y, p.z) * std::sin(turn),
										 to = std::min(along, BoltCircle);
							return std::hypot(along - to, across) - 12 - 0.1 * (BoltCircle - to) +
								   0.25 * (p.x - ArmHigh);
						},
						dish.bounds};
		const Form hub{[](Point3 p) { return std::hypot(p.y, p.z) - 66; }, dish.bounds};
		const Form raised = Common(Join(arms, hub, 5), Half({ArmHigh, 0, 0}, {1, 0, 0}), 3.5);
		return Steel(Common(Join(dish, raised, 2), Half(Point3(0), {-1, 0, 0}), 0), 1.8, 760,
					 [](Point3 p, Engine::Vec3) { return p.x < 2 || std::hypot(p.y, p.z) < 36; });
	}();
	return skin;
}

/// Two pressed halves whose lips are polished, bolted together through their flanges and to the star.
static void AddRim(Item& item, Engine::Colour lip) {
	const auto at = [&](double x, double radius, double degrees) {
		return item.origin + RoundAxle(x, radius, degrees);
	};
	for (const double side : {1.0, -1.0}) {
		const Point3 out{side, 0, 0};
		// Only the lip is bright: the well would mirror the sky even under the engine.
		item.Add(Look::Polished, Turned({{136.5, 24.5}, {135, 27.5}, {131.5, 27.5}, {128.5, 24}}, item.origin, out, 56),
				 lip);
		item.Add(Look::Silver, Turned({{128.5, 24}, {121, 3}, {94, 3}}, item.origin, out, 56), Well);
		Skin star = Star();
		for (Point3& p : star.points) p = item.origin + p * Point3{side, 1, side};
		for (Engine::Vec3& normal : star.normals) normal *= Engine::Vec3(side, 1, side);
		// A rag reaches the arms; between them brake dust stays.
		Stain(item.Add(Look::Silver, star), [](Point3 p, Engine::Vec3) {
			return Lerp(BrakeDust, {1, 1, 1}, float(Ease(5.5, 10, std::abs(p.x))));
		});
		for (int i = 0; i < 5; ++i) {
			for (const double turn : {0.32, 0.44, 0.56, 0.68}) // fins that cool the brake
				item.Add(Look::Silver,
						 Moulding({at(side * 5, 66, Arm * (i + turn)), at(side * 3, 92, Arm * (i + turn))}, {out, out},
								  {{2.6, 0}, {1, 6}, {-1, 6}, {-2.6, 0}}),
						 BrakeDust * 1.45f);
			item.Add(Look::Silver, Hexagon(at(side * (ArmHigh - 1), BoltCircle - 1, Arm * i), out, 13, 8), Nut);
			item.Add(Look::Silver, Hexagon(at(side * 3, BoltCircle + 1, Arm * (i + 0.5)), out, 10, 5), Nut);
		}
	}
	const Point3 valve = at(12, 124, 160);
	item.Add(Look::Silver, Turned({{4.5, 0}, {3, 12}, {4, 12}, {4, 20}, {0, 20}}, valve, at(22, 106, 160) - valve, 8),
			 {0.8f, 0.66f, 0.4f});
}

static void AddNuts(Item& item, Point3 centre, double radius, double x, double way) {
	for (int i = 0; i < 5; ++i)
		item.Add(Look::Steel, Hexagon(centre + RoundAxle(x, radius, Arm * i), {way, 0, 0}, 13, 7));
}

/// Dark, so that the fork stands out against it, with a turned rim.
static void AddBrakePlate(Item& plate) {
	const auto turned = [&](const std::vector<Point2>& profile) {
		return Turned(profile, plate.origin, {1, 0, 0}, 32);
	};
	plate.Add(Look::Silver, turned({{57, 42}, {57, 45}, {55, 47}, {51, 47}}))
		.Add(Look::Silver, turned({{51, 47}, {49, 44}, {30, 46}, {20, 51}, {0, 52}}), BrakeDust);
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
		mozzo.Add(Look::Silver, Turned({{0, -20},
										{24, -20},
										{28, -19},
										{31, -16},
										{58, -16},
										{62, -13},
										{62, 4},
										{60, 6},
										{40, 8},
										{34, 20},
										{34, 33}},
									   centre, right, 28));
		AddNuts(mozzo, centre, 46, -16, -1);
		if (front) mozzo.Add(Look::Steel, Turned({{7, 20}, {7, 68}, {0, 68}}, centre, right, 12));
		Item& tyre = part("pneumatico");
		AddTyreRing(tyre, Look::WhiteWall, 0, WhiteEnd);
		AddTyreRing(tyre, Look::Tyre, WhiteEnd, Crown);
		AddRim(part("cerchio"), front ? Engine::Colour{1, 1, 1} : Tarnished);
		// A drum with cooling fins, its plate towards the fork or the engine.
		std::vector<Point2> drum{{34, 6}, {62, 7}, {64.5, 10}};
		for (const double x : {14.0, 22.0, 30.0})
			for (const Point2 p : {Point2{60.5, x + 0.5}, Point2{65.5, x + 3.5}}) drum.push_back(p);
		for (const Point2 p : {Point2{62, 36}, Point2{62, 42}, Point2{58, 43}}) drum.push_back(p);
		part("tamburo").Add(Look::Silver, Turned(drum, centre, right, 28));
		if (front)
			part("cappellotto")
				.Add(Look::Chrome, Turned({{16, 20}, {16, 30}, {14.5, 32}, {9, 34}, {0, 35}}, centre, left, 24));
		if (front) AddBrakePlate(part("cappellotto_int"));
	}
}

} // namespace Torvella::Models
