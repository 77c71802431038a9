#include "letters.h"
#include "maps.h"

/// What the engine has on the scooter only: the fan's grille, the gears' cover, the kick-start. Cast faces
/// are rough, those that a cutter has touched are bright, screws are blacked.
namespace Torvella::Models {

namespace {

constexpr Point3 Right{1, 0, 0};
constexpr Engine::Colour Blacked{0.62f, 0.62f, 0.65f};
/// The castings' map is the engine seen from the right; its corner lies at this (z, y).
constexpr Grid SideGrid{768, 512, 0.42f};
constexpr Point2 SideCorner{-80, 100};

/// In a plane across x: `turn` degrees from the top towards the front.
Point3 Around(Point3 centre, double radius, double turn, double out = 0) {
	return centre + Point3{out, radius * std::cos(glm::radians(turn)), radius * std::sin(glm::radians(turn))};
}

/// Through which the fan draws its air: curved vanes in a turned ring.
void AddFanGrille() {
	constexpr int Vanes = 14;
	const Point3 face = Touch(Find("ALD_coperchio_volano"), {190, 212.4, 137.6}, Right, 51);
	Item& grille = NewItem("ALD_feritoie_volano", "ALD_coperchio_volano");
	grille.Add(Look::Silver, Turned({{46, 0.4}, {0, 0.4}}, face, Right, 20), {0.26f, 0.25f, 0.24f});
	grille.Add(Look::Polished, Turned({{52, -7}, {52, 2}, {50, 4}, {45.5, 4}, {43.5, 0.4}}, face, Right, 40));
	grille.Add(Look::Polished, Turned({{15, 0.4}, {14.5, 4.5}, {12, 6}, {0, 7}}, face, Right, 20));
	for (int i = 0; i < Vanes; ++i) {
		std::vector<Point3> vane;
		for (const double r : {11.0, 17.0, 27.0, 37.0, 44.0, 48.0})
			vane.push_back(Around(face, r, 360.0 * i / Vanes + 0.9 * r));
		grille.Add(Look::Silver, Bead(vane, std::vector<Point3>(vane.size(), Right), 4.4, 3.8, 3));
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
	turn(Look::Casting, {{43, 13}, {42, 10}, {32, 10}, {22, 10}, {19, 17}}, 32, {0.74f, 0.73f, 0.7f});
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
			 [](double t) { return 11 - 4 * t; });
	const Form eye = Common(Egg(shaft + Right * 12.0, {22, 17, 17}), Half(shaft + Right * 22.0, Right), 2);
	Item& kick = NewItem("ALD_pedale_avviamento", "ALD_carter_sx", shaft);
	kick.Add(Look::Silver, Steel(Join(bent, eye, 5), 2.6, 560));
	kick.Add(Look::Steel, Turned({{8.5, -26}, {8.5, 23}, {7, 24.5}, {0, 24.5}}, shaft, Right, 14), Blacked);
	kick.Add(Look::Steel, Hexagon(shaft + Point3{13, 10, -9}, {0, 1, 0}, 11, 9), Blacked);
	const Point3 up = glm::normalize(Point3{0.45, 1, -0.3}), out = glm::normalize(Right - up * up.x),
				 along = glm::cross(out, up);
	kick.Add(Look::Silver, Steel(Pad(tread + out * 6.0, out, up, {20, 5.5, 22}, 4.5), 2, 130));
	for (double ahead = -15; ahead < 16; ahead += 7.5) {
		const Point3 middle = tread + out * 6.0 + up * 5.0 + along * ahead;
		kick.Add(Look::Rubber, Hose({middle - out * 14.0, middle + out * 15.0}, 5, 5));
	}
}

} // namespace

/// Cast skin, and oil: it weeps from the hub's nut, the gasket and the kick-start's shaft, and runs down.
void MapCastings(Engine::Material& material) {
	struct Weep {
		std::vector<Vec2> way; // (z, y)
		float wide, soft;      // mm
	};
	const Weep weeps[] = {{{{0, 192}, {1, 184}}, 22, 14},
						  {{{-7, 186}, {-8, 165}, {-6, 140}}, 2.5, 3},
						  {{{8, 186}, {9, 158}}, 2, 3},
						  {{{-42, 160}, {-20, 144}, {8, 140}, {38, 152}}, 10, 16},
						  {{{66, 134}, {84, 150}}, 26, 22},
						  {{{100, 134}, {140, 126}, {180, 138}}, 10, 20},
						  {{{90, 274}, {86, 260}}, 6, 12},
						  {{{86, 262}, {80, 244}, {78, 222}}, 0.2f, 4},
						  {{{150, 160}, {152, 148}, {151, 132}}, 1, 7},
						  {{{120, 158}, {140, 154}}, 2, 14}};
	Field oil(SideGrid);
	for (Weep weep : weeps) {
		for (Vec2& p : weep.way) p -= Vec2(SideCorner);
		Mark(oil, weep.way, weep.wide, weep.soft);
	}
	oil = Step(oil + oil * Noise(SideGrid, {7, 16}, 3, 31) * 0.4f, 0.05f, 1.1f);
	const Field grain = Noise(SideGrid, 1.5f, 2, 32), tarnish = Noise(SideGrid, 26, 4, 33, 0.7f);
	Picture picture(SideGrid, {0.88f, 0.88f, 0.88f});
	picture.Shade(grain * 0.04f + tarnish * 0.07f).Cover({0.4f, 0.32f, 0.2f}, oil * 0.9f);
	SetMaps(material, picture, (grain - grain * oil) * 0.05f);
	const Field gloss = Field(SideGrid, 0.56f) + oil * 0.44f, metal = Field(SideGrid, 1) - oil * 0.7f;
	material.Set("_MetallicGlossMap", Engine::Texture::Create("fusione_lucido", SideGrid.width, SideGrid.height,
															  MetalAndGloss(metal, gloss)));
}

void AddEngineCovers() {
	AddFanGrille();
	AddGearCover();
	AddKickStart();
	for (Item& item : Items())
		for (Item::Coat& coat : item.coats)
			if (coat.material == int(Look::Casting))
				Lay(coat, SideGrid, [](Point3 p) { return Point2{p.z, p.y} - SideCorner; });
}

} // namespace Torvella::Models
