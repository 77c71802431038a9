#include "letters.h"
#include "scooter.h"

/// What the engine has on the scooter only: the fan's grille, the gears' cover, the kick-start. Cast faces are rough,
/// those that a cutter has touched are bright, screws are blacked.
namespace Torvella::Models {

namespace {

constexpr Point3 Right{1, 0, 0};
constexpr Engine::Colour Blacked{0.42f, 0.42f, 0.45f};

/// In a plane across x: `turn` degrees from the top towards the front.
Point3 Around(Point3 centre, double radius, double turn, double out = 0) {
	return centre + Point3{out, radius * std::cos(glm::radians(turn)), radius * std::sin(glm::radians(turn))};
}

/// Through which the fan draws its air: curved vanes in a turned ring.
void AddFanGrille() {
	constexpr int Vanes = 14;
	const Point3 face = Touch(Find("ALD_coperchio_volano"), {190, 212.4, 137.6}, Right, 51);
	Item& grille = NewItem("ALD_feritoie_volano", "ALD_coperchio_volano");
	grille.Add(Look::Aluminium, Turned({{46, 0.4}, {0, 0.4}}, face, Right, 20), Gap);
	grille.Add(Look::Aluminium, Turned({{52, -7}, {52, 2}, {50, 4}, {45.5, 4}, {43.5, 0.4}}, face, Right, 40));
	grille.Add(Look::Aluminium, Turned({{15, 0.4}, {14.5, 4.5}, {12, 6}, {0, 7}}, face, Right, 20));
	for (int i = 0; i < Vanes; ++i) {
		std::vector<Point3> vane;
		for (const double r : {11.0, 17.0, 27.0, 37.0, 44.0, 48.0})
			vane.push_back(Around(face, r, 360.0 * i / Vanes + 0.9 * r));
		grille.Add(Look::CastAlu, Bead(vane, std::vector<Point3>(vane.size(), Right), 4.4, 3.8, 3));
	}
}

/// Raised letters in a bow over the top of a cover.
void AddCastName(Item& item, Point3 centre) {
	constexpr double Foot = 30, High = 9, DegreesEach = 19;
	for (const Stroke& stroke : Capitals("ALLODOLA")) {
		std::vector<Point3> path;
		for (const Point2 p : stroke) path.push_back(Around(centre, Foot + High * p.y, (p.x - 3.3) * DegreesEach));
		item.Add(Look::Aluminium, Written(path, Right, 1.9));
	}
}

/// The gears' cover in front of the wheel, and the bearing's housing that reaches into its hub.
void AddGearCover() {
	const Point3 axle{0, WheelRadius, 0};
	Item& gears = NewItem("ALD_coperchio_cambio", "ALD_carter_sx", axle);
	const double face = Touch(Find("ALD_carter_dx"), axle + Right * 160.0, Right, 45).x;
	const Point3 cover{face + 1, axle.y, axle.z};
	const auto turn = [&](Look look, const std::vector<Point2>& profile, int sides, Engine::Colour tint = {1, 1, 1}) {
		gears.Add(look, Turned(profile, cover, Right, sides), tint);
	};
	gears.Add(Look::CastAlu, Turned({{45, 0}, {45, 12}, {36, 46}, {36, 60}}, {face - 20, axle.y, axle.z}, -Right, 20));
	turn(Look::Aluminium, {{67, -16}, {67, -4}, {62, -4}}, 40);
	turn(Look::Gasket, {{64.5, -4}, {64.5, -2.5}, {61, -2.5}}, 40);
	turn(Look::CastAlu, {{62, -2.5}, {62, 1}, {60, 3}, {53, 3.5}, {49, 11}, {46, 13}}, 40);
	turn(Look::Aluminium, {{46, 13}, {43, 13}}, 40);
	turn(Look::CastAlu, {{43, 13}, {42, 10}, {32, 10}, {22, 10}, {19, 17}}, 32, {0.74f, 0.73f, 0.7f});
	turn(Look::Aluminium, {{19, 17}, {18, 18}, {0, 18}}, 24);
	gears.Add(Look::Steel, Hexagon(cover + Right * 18.0, Right, 19, 7), Blacked);
	gears.Add(Look::Steel, Turned({{5.5, 25}, {5.5, 28}, {0, 29}}, cover, Right, 10));
	AddCastName(gears, cover + Right * 11.0);
	for (const double way : {120.0, 150.0, 180.0, 210.0, 240.0})
		gears.Add(Look::CastAlu, Moulding({Around(cover, 19, way, 10), Around(cover, 43, way, 8)}, {Right, Right},
										  {{3, 0}, {1.5, 4.5}, {-1.5, 4.5}, {-3, 0}}));
	for (int i = 0; i < 6; ++i) { // a spot-faced boss for each screw
		const Point3 boss = Around(cover, 57, 60 * i + 30);
		gears.Add(Look::CastAlu, Turned({{11.5, -3}, {10, 4}, {9, 9}}, boss, Right, 12));
		gears.Add(Look::Aluminium, Turned({{9, 9}, {0, 9}}, boss, Right, 12));
		gears.Add(Look::Steel, Hexagon(boss + Right * 9.0, Right, 10, 5.5), Blacked);
	}
	// The gear cables end in adjusters on a lug below it.
	gears.Add(Look::CastAlu, Block({128, 118, -16}, {158, 146, -4}), 2);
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
			 [](double t) { return 11 - 4 * t; });
	const Form eye = Common(Egg(shaft + Right * 12.0, {22, 17, 17}), Half(shaft + Right * 22.0, Right), 2);
	Item& kick = NewItem("ALD_pedale_avviamento", "ALD_carter_sx", shaft);
	kick.Add(Look::Aluminium, Steel(Join(bent, eye, 5), 2.6, 560));
	kick.Add(Look::Steel, Turned({{8.5, -26}, {8.5, 23}, {7, 24.5}, {0, 24.5}}, shaft, Right, 14), Blacked);
	kick.Add(Look::Steel, Hexagon(shaft + Point3{13, 10, -9}, {0, 1, 0}, 11, 9), Blacked);
	// Its section, as (ahead, up).
	std::vector<Point2> section{{-22, -7}, {22, -7}};
	for (double ahead = 24; ahead > -20; ahead -= 9.6)
		section.insert(section.end(), {{ahead, 2}, {ahead - 2.5, 7}, {ahead - 6.5, 7}, {ahead - 9, 2}});
	section.push_back(section.front());
	const Point3 up = glm::normalize(Point3{0, 1, -0.35});
	kick.Add(Look::Rubber, Moulding({tread + Right * 24.0, tread - Right * 14.0}, {up, up}, section));
}

} // namespace

void AddEngineCovers() {
	AddFanGrille();
	AddGearCover();
	AddKickStart();
}

} // namespace Torvella::Models
