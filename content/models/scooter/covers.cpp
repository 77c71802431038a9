#include "letters.h"
#include "maps.h"

/// What the engine has on the scooter only: the fan's grille, the gears' cover, the kick-start. Cast faces
/// are rough, those that a cutter has touched are bright, screws are blacked.
namespace Torvella::Models {

namespace {

constexpr Point3 Right{1, 0, 0};
constexpr Engine::Colour Blacked{0.62f, 0.62f, 0.65f};

/// In a plane across x: `turn` degrees from the top towards the front.
Point3 Around(Point3 centre, double radius, double turn, double out = 0) {
	return centre + Point3{out, radius * std::cos(glm::radians(turn)), radius * std::sin(glm::radians(turn))};
}

/// Through which the fan draws its air: curved blades in a turned ring.
void AddFanGrille() {
	constexpr int Vanes = 12;
	const Point3 face = Touch(Find("ALD_coperchio_volano"), {190, 212.4, 137.6}, Right, 51);
	Item& grille = NewItem("ALD_feritoie_volano", "ALD_coperchio_volano");
	grille.Add(Look::Casting, Turned({{46, -2.6}, {30, -2.6}, {0, -2.6}}, face, Right, 20));
	grille.Add(Look::Polished, Turned({{52, -7}, {52, 2}, {50, 4}, {45.5, 4}, {43.5, -2.6}}, face, Right, 40));
	grille.Add(Look::Polished, Turned({{15, -2.6}, {14.5, 4.5}, {12, 6}, {0, 7}}, face, Right, 20));
	for (int i = 0; i < Vanes; ++i) {
		// Its leading edge stands out and is bright; the blade falls away from it into the shade.
		const auto blade = [&](double across, double out) {
			const double r = 13 + 33 * out;
			return Around(face, r, 360.0 * i / Vanes + 0.9 * r + across * (14 - 5 * out), 3.4 - 4.6 * across * across);
		};
		Stain(grille.Add(Look::Polished, Patch(3, 5, [&](double u, double v) { return blade(1 - 1.3 * u, v); })),
			  [&](Point3 p, Engine::Vec3) {
				  return Lerp(Blacked * 0.7f, {1, 1, 1}, float(Ease(0, 3.6, p.x - face.x)));
			  });
	}
}

/// Raised letters in a bow over the top of a cover.
void AddCastName(Item& item, Point3 centre) {
	constexpr double Foot = 30, High = 9, DegreesEach = 19;
	for (const Stroke& stroke : Capitals("ALLODOLA")) {
		std::vector<Point3> path;
		for (const Point2 p : stroke) path.push_back(Around(centre, Foot + High * p.y, (p.x - 3.3) * DegreesEach));
		item.Add(Look::Polished, Written(path, Right, 1.9));
	}
}

/// The gears' housing beside the wheel, and its cover.
void AddGearCover() {
	const Point3 axle{0, WheelRadius, 0};
	Item& gears = NewItem("ALD_coperchio_cambio", "ALD_carter_sx", axle);
	const double face = Touch(Find("ALD_carter_dx"), axle + Right * 160.0, Right, 45).x;
	const Point3 cover{face + 1, axle.y, axle.z};
	const auto turn = [&](Look look, const std::vector<Point2>& profile, int sides, Engine::Colour tint = {1, 1, 1}) {
		gears.Add(look, Turned(profile, cover, Right, sides), tint);
	};
	const double back = GearHousingBack - cover.x, radius = GearHousingRadius;
	turn(Look::Casting, {{36, back - 14}, {radius - 8, back - 5}, {radius, back}, {radius, -16}}, 40,
		 {0.86f, 0.85f, 0.83f});
	turn(Look::Polished, {{radius, -16}, {radius, -4}, {62, -4}}, 40);
	turn(Look::Gasket, {{64.5, -4}, {64.5, -2.5}, {61, -2.5}}, 40);
	turn(Look::Casting, {{62, -2.5}, {62, 1}, {60, 3}, {53, 3.5}, {49, 11}, {46, 13}}, 40);
	turn(Look::Polished, {{46, 13}, {43, 13}}, 40);
	turn(Look::Casting, {{43, 13}, {42, 10}, {32, 10}, {22, 10}, {19, 17}}, 32, {0.7f, 0.69f, 0.68f});
	turn(Look::Polished, {{19, 17}, {18, 18}, {0, 18}}, 24);
	gears.Add(Look::Steel, Hexagon(cover + Right * 18.0, Right, 19, 7), Blacked);
	gears.Add(Look::Steel, Turned({{5.5, 25}, {5.5, 28}, {0, 29}}, cover, Right, 10));
	AddCastName(gears, cover + Right * 11.0);
	for (const double way : {120.0, 150.0, 180.0, 210.0, 240.0})
		gears.Add(Look::Casting, Moulding({Around(cover, 19, way, 10), Around(cover, 43, way, 8)}, {Right, Right},
										  {{3, 0}, {1.5, 4.5}, {-1.5, 4.5}, {-3, 0}}));
	for (int i = 0; i < 6; ++i) { // a spot-faced boss for each screw
		const Point3 boss = Around(cover, 59, 60 * i + 30);
		gears.Add(Look::Casting,
				  Turned({{0, back - 2}, {13, back + 2}, {13.5, -4}, {10.5, 4}, {9, 9}}, boss, Right, 12));
		gears.Add(Look::Polished, Turned({{9, 9}, {0, 9}}, boss, Right, 12));
		gears.Add(Look::Steel, Hexagon(boss + Right * 9.0, Right, 10, 5.5), Blacked);
	}
	// The gear cables end in adjusters on a lug below it.
	gears.Add(Look::Casting, Block({128, 118, -16}, {158, 146, -4}), 2);
	for (const double x : {140.0, 149.0}) {
		const Point3 end{x, 126, -6}, way = glm::normalize(Point3{0, -0.4, 1});
		gears.Add(Look::Steel, Turned({{4.2, 0}, {4.2, 24}, {0, 24}}, end, way, 8));
		gears.Add(Look::Steel, Hexagon(end + way * 5.0, way, 11, 5));
	}
}

/// A forged lever that stands clear of the fan's cover, with a ribbed tread for the boot.
void AddKickStart() {
	const Point3 shaft{157.4, 131.4, 66.6}, tread{214, 196, 232};
	const Form bent =
		Pipe({shaft + Right * 14.0, {186, 126, 110}, {204, 138, 170}, {210, 170, 212}, tread - Point3{2, 6, 4}},
			 [](double t) { return 9.5 - 3 * t; });
	const Form eye = Common(Egg(shaft + Right * 12.0, {22, 17, 17}), Half(shaft + Right * 22.0, Right), 2);
	Item& kick = NewItem("ALD_pedale_avviamento", "ALD_carter_sx", shaft);
	constexpr Engine::Colour Forged{0.9f, 0.89f, 0.87f};
	LayOnLever(kick.Add(Look::Lever, Steel(Join(bent, eye, 5), 2, 720), Forged).coats.back(), Engine::Right);
	kick.Add(Look::Steel, Turned({{8.5, -26}, {8.5, 25}, {7, 27}, {0, 27}}, shaft, Right, 14), Blacked);
	kick.Add(Look::Steel, Hexagon(shaft + Point3{13, 10, -9}, {0, 1, 0}, 11, 9), Blacked);
	const Point3 up = glm::normalize(Point3{0.45, 1, -0.3}), out = glm::normalize(Right - up * up.x),
				 along = glm::cross(out, up);
	kick.Add(Look::Lever, Steel(Pad(tread + out * 6.0, out, up, {20, 5.5, 22}, 4.5), 2, 130), Forged);
	LayOnLever(kick.coats.back(), Engine::Right);
	for (double ahead = -15; ahead < 16; ahead += 7.5) {
		const Point3 middle = tread + out * 6.0 + up * 5.0 + along * ahead;
		kick.Add(Look::Rubber, Hose({middle - out * 14.0, middle + out * 15.0}, 5, 5));
	}
}

} // namespace

void AddEngineCovers() {
	AddFanGrille();
	AddGearCover();
	AddKickStart();
	for (Item& item : Items())
		for (Item::Coat& coat : item.coats)
			if (coat.material == int(Look::Casting) && coat.uv.empty()) LayOnCastings(coat);
}

} // namespace Torvella::Models
