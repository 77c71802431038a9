#include "letters.h"
#include "scooter.h"

/// What is bolted on: lamps, stand, pedal, tank, shock absorber, exhaust, cables.
namespace Torvella::Models {

using Engine::Vec3;

/// The inner mudguard hugs the rear tyre; a short rubber flap with our name on it swings from its end.
static void AddMudFlap() {
	constexpr double Low = 70, High = 158; // the first is the lowest point of the whole body
	constexpr double Radius = 222;
	Item& item = NewItem("ALD_paraspruzzi", "ALD_scocca");
	const auto guardAt = [](double u, double degrees, double out) {
		const double turn = glm::radians(degrees), round = (1 - 2 * u) * 1.35, deep = 8 + 34 * Ease(-24, 22, degrees),
					 r = Radius + out - deep * (1 - std::cos(round));
		return Point3{(50 + out) * std::sin(round), WheelRadius + r * std::sin(turn), -r * std::cos(turn)};
	};
	Skin guard = Patch(8, 6, [&](double u, double v) { return guardAt(u, -14 + 50 * v, 0); });
	item.Add(Look::Rubber, guard).Add(Look::Rubber, guard.Reverse());
	// It hangs from a clamp, curls away from the wheel and cups a little.
	const auto bend = [](double x, double y) { return -219.5 - (High - y) * (High - y) / 300 + x * x / 420; };
	const auto face = [&](double u, double v) {
		const double down = std::sin((1 - v) * 1.5) / std::sin(1.5), y = glm::mix(High, Low, down);
		const double corner = std::max(0.0, Low + 20 - y),
					 rounded = 20 - std::sqrt(std::max(0.0, 400 - corner * corner));
		const double x = (1 - 2 * u) * (49 + 14 * down - rounded);
		return Point3{x, y, bend(x, y)};
	};
	Skin flap = Patch(6, 8, face);
	std::vector<Point3> rim, clamp;
	for (int i = 8; i > 0; --i) rim.push_back(face(0, i / 8.0));
	for (int i = 0; i < 4; ++i) rim.push_back(face(i / 4.0, 0));
	for (int i = 0; i <= 8; ++i) rim.push_back(face(1, i / 8.0));
	for (Point3& p : rim) p.y = std::max(p.y, Low + 2);
	item.Add(Look::Rubber, flap).Add(Look::Rubber, flap.Reverse()).Add(Look::Rubber, Hose(rim, 4.5, 4));
	for (const double x : {-50.0, -25.0, 0.0, 25.0, 50.0}) clamp.push_back({x, High - 4, bend(x, High)});
	item.Add(Look::Trim, Bead(RoundEnded(clamp, 12), std::vector<Point3>(9, Point3{0, 0, -1}), 12, 4, 4));
	for (const Stroke& stroke : Capitals("ALLODOLA")) {
		std::vector<Point3> path;
		for (const Point2 p : stroke) path.push_back({(p.x - 3.3) * 11.8, 104 + p.y * 13.5, 0});
		for (Point3& p : path) p.z = bend(p.x, p.y) - 2.2;
		item.Add(Look::White, Written(path, {0, 0.35, -1}, 2.2));
	}
}

/// Where one of the spring's hooks hangs, and the way in which its peg stands out.
struct Peg {
	Point3 hook, way;
};
/// On the front of the stand's leg, and on the cheek beside its pivot. The game folds the stand about the top of its
/// box, so the spring reaches no higher than the tube.
constexpr Peg SpringFoot{{110, 98, 513}, {0, 0.24, 0.97}}, SpringHead{{73, 229, 487}, {1, 0, 0}};

static Skin PegSkin(const Peg& peg) {
	return Turned({{3.8, -17}, {3.8, 3}, {6, 3}, {6, 5.5}, {0, 6}}, peg.hook, peg.way, 8);
}

/// Its coils lie close, so only their outer half is drawn. Each end is bent into a hook.
static Skin StandSpring() {
	constexpr double Wire = 5.4, Radius = 6.4, Neck = 17, Hook = 5.8; // mm
	constexpr int Turns = 18, Steps = 7;
	const Point3 way = glm::normalize(SpringHead.hook - SpringFoot.hook),
				 ahead = glm::normalize(glm::cross({1, 0, 0}, way)), right = glm::cross(way, ahead),
				 from = SpringFoot.hook + way * Neck, to = SpringHead.hook - way * Neck;
	Skin skin = Patch(Turns * Steps, 3, [&](double u, double v) {
		const double turn = u * Turns * glm::two_pi<double>(), round = (v - 0.5) * 3.4;
		return glm::mix(from, to, u) + way * (Wire / 2 * std::sin(round)) +
			   (ahead * std::cos(turn) + right * std::sin(turn)) * (Radius + Wire / 2 * std::cos(round));
	});
	for (const auto& [peg, out] : {std::pair{SpringFoot, -way}, {SpringHead, way}}) {
		const Point3 across = glm::normalize(glm::cross(peg.way, way));
		std::vector<Point3> hook{peg.hook - out * (Neck + 2) + across * (Radius - 1)};
		for (double turn = 0; turn < 4; turn += 0.75)
			hook.push_back(peg.hook + (across * std::cos(turn) + out * std::sin(turn)) * Hook);
		skin.Add(Hose(hook, Wire - 0.6, 5));
	}
	return skin;
}

/// A bent tube with a brace, a tab for the foot and the spring that folds it.
static void AddStand() {
	Item& stand = NewItem("ALD_cavalletto");
	std::vector<Point3> bow{{126, 22, 512}, {112, 90, 496}, {92, 180, 474}, {70, 217, 464}, {34, 226, 462}};
	for (size_t i = bow.size(); i-- > 0;) bow.push_back({-bow[i].x, bow[i].y, bow[i].z});
	constexpr Engine::Colour Painted{0.86f, 0.86f, 0.86f}, Weld{0.66f, 0.62f, 0.58f}, Blacked{0.66f, 0.64f, 0.62f};
	stand.Add(Look::Silver, Hose(Course(bow, 18), 25, 12), Painted);
	stand.Add(Look::Silver, Hose({{-102, 132, 486}, {0, 132, 486}, {102, 132, 486}}, 16, 8), Painted);
	stand.Add(Look::Silver, Hose(Course({{-116, 70, 500}, {-142, 74, 478}, {-156, 92, 448}}, 14), 12, 6), Painted);
	stand.Add(Look::Silver, Steel(Pad({-157, 94, 446}, {1, 0, 0}, {0, 0.8, 0.6}, {13, 7.5, 13}, 6), 2, 70));
	stand.Add(Look::Steel, StandSpring(), Blacked).Add(Look::Silver, PegSkin(SpringFoot));
	for (const double side : {1.0, -1.0}) {
		// The brace's weld, a gusset above it, and the washer that the foot bears on.
		stand.Add(Look::Silver, Turned({{13.5, -4}, {12, 3}, {8, 7}}, {side * 93, 132, 486}, {-side, 0, 0}, 8), Weld);
		const Point3 leg = glm::normalize(Point3{side * -0.22, 1, -0.24}), ahead = glm::normalize(Point3{0, 0.24, 1});
		std::vector<Point2> gusset{{0, 0}, {42, 0}, {12, 44}, {0, 0}};
		for (Point2& p : gusset) p.x = side * (p.x - 102);
		if (side < 0) std::ranges::reverse(gusset);
		stand.Add(Look::Silver,
				  Moulding({Point3{0, 132, 486} - ahead * 2.0, Point3{0, 132, 486} + ahead * 2.0},
						   std::vector<Point3>(2, glm::cross(ahead, Point3{1, 0, 0})), gusset),
				  Painted);
		stand.Add(Look::Silver, Turned({{12, -1}, {17.5, -1}, {17.5, 3}, {12, 6}}, {side * 123.5, 46, 508}, leg, 12),
				  Weld);
	}
	for (const double side : {1.0, -1.0})
		NewItem(side > 0 ? "ALD_gommino_cavalletto_dx" : "ALD_gommino_cavalletto_sx")
			.Add(Look::Rubber, Turned({{0, 0}, {20, 0}, {22, 4}, {21, 11}, {17, 17}, {16, 42}, {12, 44}},
									  {side * 129, 4, 515}, {side * -0.12, 1, -0.14}, 14));
}

/// Two cheeks under the floor, between which the stand swings.
static void AddStandBrackets() {
	Item& brackets = NewItem("ALD_staffe_cavalletto");
	const Line outline = Rounded({{428, 300}, {444, 208}, {494, 208}, {512, 300}}, 13);
	for (const double x : {-55.0, 55.0}) {
		const Form plate = Common(Through(outline, 0, x - 3, x + 3), Half({0, 287, 0}, {0, 1, 0}), 0);
		brackets.Add(Look::Silver, Press(plate, 2.8, 0.8, 40), {0.62f, 0.62f, 0.62f});
	}
	brackets.Add(Look::Silver, PegSkin(SpringHead));
}

static void AddPedal() {
	constexpr double X = 126, Arm = 143; // between the tunnel and the floor's edge
	const Form pad = Common(Through(Rounded({{X - 21, -22}, {X + 21, -22}, {X + 24, 22}, {X - 24, 22}}, 8), 2, -4, 4),
							Half({0, 0, 4}, {0, 0, 1}), 2);
	// Built lying in its own plane, then leant against the foot.
	const double lean = 38 * Engine::DegToRad;
	const auto place = [=](Point3 p) {
		return Point3{p.x, 346 + p.y * std::cos(lean) + p.z * std::sin(lean),
					  884 + p.y * std::sin(lean) - p.z * std::cos(lean)};
	};
	const auto turned = [&](Skin skin) {
		for (size_t i = 0; i < skin.points.size(); ++i) {
			skin.points[i] = place(skin.points[i]);
			const Vec3 n = skin.normals[i];
			skin.normals[i] = Vec3(place(Point3(n)) - place(Point3(0)));
		}
		for (size_t i = 0; i < skin.corners.size(); i += 3)
			std::swap(skin.corners[i], skin.corners[i + 1]); // mirrored by the turn
		return skin;
	};
	Item& pedal = NewItem("ALD_pedale_freno");
	pedal.Add(Look::Rubber, turned(Press(pad, 3.4, 0.4, 12)), {0.62f, 0.62f, 0.62f});
	for (const double y : {-15.0, -5.0, 5.0, 15.0}) {
		Skin rib = Bead(RoundEnded({{X - 17, y, 4}, {X, y, 4}, {X + 17, y, 4}}, 5),
						std::vector<Point3>(7, Point3{0, 0, 1}), 5, 2.4, 3);
		for (Point3& p : rib.points) // trodden down in the middle
			p.z = glm::mix(p.z, 4.0, 0.6 * Ease(26, 0, std::hypot(p.x - X, y - 4)));
		pedal.Add(Look::Rubber, turned(rib));
	}
	// Its arm comes up through a slot with a rubber lip.
	const Form& floor = BodySkin();
	const Point3 foot = floor.Hit({Arm, 500, 915}, {0, -1, 0}).value_or(Point3{Arm, 312, 915}), up = floor.Normal(foot);
	pedal.Add(Look::Steel, Hose(Course({{X + 4, 342, 888}, {X + 12, 331, 904}, foot - up * 3.0}, 10), 10, 8));
	const auto on = [&](double x, double z) { return floor.Hit({x, 500, z}, {0, -1, 0}).value_or(foot); };
	std::vector<Point3> slot, lip;
	for (const double t : {-12.0, 0.0, 12.0}) slot.push_back(on(Arm, foot.z + t));
	for (int i = 0; i < 16; ++i) {
		const double turn = 2 * glm::pi<double>() * i / 16, along = std::cos(turn);
		lip.push_back(on(Arm + 7 * std::sin(turn), foot.z + along * 7 + (along > 0 ? 8 : -8)));
	}
	NewItem("ALD_feritoia_pedale")
		.Add(Look::Rubber, BeadOn(floor, RoundEnded(slot, 13), 13, 0.5, 2), Gap)
		.Add(Look::Rubber, BeadOn(floor, lip, 5, 2.4, 3, true));
}

/// The seat's frame lies over the tank and runs ahead over the wall. It is level and as wide as the narrowest seat, so
/// that whatever is screwed on instead of the stock one stands on it.
static void AddTank() {
	constexpr double Top = 707, Thick = 13, Back = -70, Front = 518;
	const auto level = [](double from, double to) {
		return std::vector<Edge>{{[=](double, double y) { return to - y; }, [](double, double) { return 4; }, 2},
								 {[=](double, double y) { return y - from; }, [](double, double) { return 4; }, 2}};
	};
	std::vector<Edge> round = level(Top - Thick, Top);
	round.push_back({[](double z, double) { return Front - z; }, [](double, double) { return 90; }, 2.6});
	round.push_back({[](double z, double) { return z - Back; }, [](double, double) { return 30; }, 3});
	const auto halfWidth = [](double z, double) { return 100.5 - 8 * Ease(300, 520, z) - 5 * Ease(60, -60, z); };
	const Form plate = Blow({{-102, Top - Thick, Back}, {102, Top, Front}}, halfWidth, round);
	const Form foot = Through(Rounded({{-70, -40}, {70, -40}, {70, 425}, {-70, 425}}, 40), 1, 630, Top - 4);
	const Form tank = Through(Rounded({{-68, 70}, {68, 70}, {66, 400}, {-66, 400}}, 30), 1, 560, 690);
	NewItem("ALD_serbatoio").Add(Look::Plastic, Steel(tank, 6, 60, [](Point3 p, Vec3) { return p.y > 688; }));
	NewItem("ALD_serbatoio_telaio", "ALD_serbatoio") // the game shortens it for a short seat
		.Add(Look::Plastic, Steel(plate, 5, 300))
		.Add(Look::Plastic, Steel(foot, 6, 60, [](Point3 p, Vec3) { return p.y < 632 || p.y > Top - 6; }));
	NewItem("ALD_tappo_serbatoio", "ALD_serbatoio")
		.Add(Look::Chrome, Turned({{33, -2}, {34, 2}, {32, 5.5}, {12, 6.5}, {0, 6.5}}, {0, Top, 336}, {0, 1, 0}, 28))
		.Add(Look::Chrome, Bead({{-30, Top + 6.5, 336}, {0, Top + 6.5, 336}, {30, Top + 6.5, 336}},
								std::vector<Point3>(3, Point3{0, 1, 0}), 9, 5, 4));
}

static void AddRearShock() {
	const Point3 foot{70, 250, -30}, head{70, 520, -20}, way = glm::normalize(head - foot), right{1, 0, 0};
	Item& shock = NewItem("ALD_ammortizzatore_post", "ALD_carter_sx", foot);
	shock.Add(Look::Steel, Hose({foot, (foot + head) * 0.5, head}, 20, 14));
	shock.Add(Look::Iron, Hose({foot + way * 20.0, foot + way * 80.0, foot + way * 140.0}, 32, 16));
	shock.Add(Look::Iron, Hose(Coil(foot + way * 60.0, head - way * 26.0, 22, 7), 6.5, 4));
	for (const Point3 eye : {foot, head})
		shock.Add(Look::Iron, Turned({{0, -11}, {14, -11}, {14, 11}, {0, 11}}, eye, right, 18));
	// The swing arm's tube with its rubber bushes.
	NewItem("ALD_braccio_motore", "ALD_carter_sx", {110, 311, 317})
		.Add(Look::Iron, Turned({{9, -66}, {20, -66}, {20, -40}, {17, -38}, {17, 34}, {19, 36}, {13, 48}, {9, 48}},
								{110, 311, 317}, right, 22))
		.Add(Look::Rubber, Turned({{7, -69}, {17, -69}, {17, -66}}, {110, 311, 317}, right, 22));
}

static void AddExhaust() {
	constexpr Engine::Colour Burnt{0.6f, 0.6f, 0.62f}; // what heat leaves of silver paint
	const auto strap = [](const std::vector<Point3>& path) {
		return Moulding(path, std::vector<Point3>(path.size(), Point3{0, 1, 0}),
						{{12, -2}, {12, 2}, {-12, 2}, {-12, -2}, {12, -2}});
	};
	// The cylinder's two studs, on which any exhaust hangs.
	for (const double x : {93.3, 146.7})
		Find("ALD_cilindro").coats.at(0).skin.Add(Turned({{0, 0}, {4, 0}, {4, 9}}, {x, 142.9, 245}, {0, 1, 0}, 10));
	NewItem("ALD_collettore_scarico", "ALD_carter_sx")
		.Add(Look::Steel, Hose(Course({{118, 150, 246},
									   {118, 130, 247},
									   {116, 114, 260},
									   {92, 105, 283},
									   {20, 106, 298},
									   {-40, 122, 312},
									   {-78, 156, 326}},
									  12),
							   27, 14))
		.Add(Look::Steel, Steel(Pad({120, 146, 245}, {1, 0, 0}, {0, 1, 0}, {33, 2.9, 15}, 2.8), 2, 120))
		// A bracket from the crankcase to the silencer's bolts.
		.Add(Look::Steel, strap({{-118, 226, 390}, {-118, 226, 332}, {-118, 226, 274}}))
		.Add(Look::Steel, strap({{-112, 226, 332}, {-70, 233, 331}, {0, 238, 327}, {66, 238, 318}}));
	const Form can =
		Common(Common(Pipe({{-118, 178, 226}, {-118, 180, 330}, {-118, 184, 436}}, [](double) { return 60; }),
					  Half({0, 0, 224}, {0, 0, -1}), 12),
			   Half({0, 0, 438}, {0, 0, 1}), 12);
	const Form flat{[can](Point3 p) {
						return can.distance({-118 + (p.x + 118) * 0.84, 181 + (p.y - 181) * 1.3, p.z}) * 0.8;
					},
					{{-192, 130, 220}, {-44, 232, 442}}};
	Item& silencer = NewItem("ALD_marmitta", "ALD_carter_sx");
	silencer.Add(Look::Silver, Steel(flat, 6, 620), Burnt);
	for (const double y : {163.0, 181.0, 199.0}) { // pressed into its outer side, against drumming
		std::vector<Point3> rib;
		for (const double z : {272.0, 332.0, 392.0}) rib.push_back(flat.Hit({-220, y, z}, {1, 0, 0}).value());
		silencer.Add(Look::Silver, BeadOn(flat, RoundEnded(rib, 9), 9, 3.6, 3), Burnt * 1.2f);
	}
	for (const double z : {250.0, 414.0}) {
		std::vector<Point3> seam;
		for (int i = 0; i < 26; ++i) {
			const double turn = 2 * glm::pi<double>() * i / 26;
			seam.push_back({-118 + 90 * std::cos(turn), 181 + 60 * std::sin(turn), z});
		}
		silencer.Add(Look::Silver, BeadOn(flat, seam, 9, 3, 3, true), Burnt * 1.35f);
	}
	// A tube, open at its end.
	const Point3 end{-143, 137.6, -36}, out = glm::normalize(Point3{0, -0.03, -1});
	NewItem("ALD_terminale_scarico", "ALD_carter_sx")
		.Add(Look::Steel,
			 Hose(Course({{-140, 172, 232}, {-142, 166, 205}, {-143, 150, 150}, {-143, 140, 60}, end - out * 30.0}, 22),
				  30, 14))
		.Add(Look::Steel, Turned({{15, -9}, {19, -8}, {19, 8}, {15, 9}}, {-142, 166, 205}, {0, -0.26, -1}, 12))
		.Add(Look::Steel, Turned({{15, -52}, {18, -44}, {18, 0}, {15.5, 0}, {15, -12}}, end, out, 16))
		.Add(Look::Steel, Turned({{15, -12}, {0, -12}}, end, out, 16), Gap);
}

static void AddCables() {
	// Down the column, and under the floor to the engine.
	Item& cables = NewItem("ALD_cavi");
	for (const double x : {-22.0, -12.0, 14.0})
		cables.Add(
			Look::Cable,
			Hose(Course({{x, 289, 640}, {x, 277, 540}, {x + 8, 266, 420}, {x + 30, 250, 330}, {70, 232, 250}}, 60), 6,
				 5));
}

/// Those of the gears and the clutch come out under the floor and sag along the engine's right side: its left is the
/// exhaust's way.
static void AddEngineCables() {
	Item& cables = NewItem("ALD_cavi_motore", "ALD_carter_sx");
	for (const double off : {0.0, 9.0}) {
		const Point3 end{140 + off, 126, -6};
		const std::vector<Point3> way{{70, 286, 425},
									  {112 + off, 225, 415},
									  {160 + off, 150 - off, 365},
									  {168 + off, 128 - off, 270},
									  {162 + off, 116 - off, 170},
									  {142 + off, 108 - off, 70},
									  end};
		cables.Add(Look::Cable, Hose(Course(way, 26), 6.5, 5));
	}
}

/// Where the three cables end when the engine is mounted by hand.
static void AddCableEnds() {
	NewItem("ANC_frizione_telaio", "", {30, 300, 404});
	NewItem("ANC_cambio_telaio", "", {0, 300, 404});
	NewItem("ANC_gas_telaio", "", {60, 470, 400});
	NewItem("ANC_frizione_motore", "ALD_carter_sx", {55, 216, 110});
	NewItem("ANC_cambio_motore", "ALD_carter_sx", {136, 134, -4});
	NewItem("ANC_gas_motore", "ALD_carter_sx", {150, 428, 8});
}

static void AddHook() {
	const Point3 wall = BodySkin().Hit({BagHook, 700}, {0, 0, 1}).value(), out = BodySkin().Normal(wall);
	const auto from = [&](double y, double z) { return wall + Point3{0, y, z}; };
	NewItem("ALD_gancio_borse")
		.Add(Look::Chrome,
			 Hose(Course({from(0, 2), from(-8, -8), from(-13, -18), from(-10, -29), from(2, -33), from(12, -32)}, 5),
				  6.5, 8))
		.Add(Look::Chrome, Turned({{15, -4}, {14.6, 0.6}, {12, 1}}, wall, out, 24), Gap)
		.Add(Look::Chrome, Turned({{12.6, 0.8}, {11.4, 2.6}, {8.6, 3.8}, {0, 4.4}}, wall, out, 24));
}

/// The fuel tap's lever and the choke's knob, on the wall under the seat.
static void AddTapAndChoke() {
	const auto wall = [](double x, double y) { return BodySkin().Hit({x, y, 700}, {0, 0, -1}).value(); };
	const Point3 tap = wall(0, 398), out = BodySkin().Normal(tap), choke = wall(42, 470);
	NewItem("ALD_rubinetto")
		.Add(Look::Chrome, Turned({{17, -2}, {16, 2}, {7, 3}, {5, 16}, {0, 17}}, tap, out, 22))
		.Add(Look::Chrome,
			 Hose({tap + out * 13.0, tap + out * 15.0 + Point3{16, 4, 0}, tap + out * 19.0 + Point3{34, 8, 0}}, 7, 6))
		.Add(Look::Chrome, Turned({{8, -2}, {7, 3}, {3, 4}, {3, 13}, {9, 16}, {9, 20}, {0, 22}}, choke,
								  BodySkin().Normal(choke), 12));
}

void AddDetails() {
	AddTapAndChoke();
	AddMudFlap();
	AddHook();
	AddStand();
	AddStandBrackets();
	AddPedal();
	AddTank();
	AddRearShock();
	AddExhaust();
	AddCables();
	AddEngineCables();
	AddCableEnds();
}

} // namespace Torvella::Models
