#include "engine_parts.h"
#include "papers.h"
#include "room.h"
#include "tools.h"

/// What stands along the walls and beside the lift. Between the lift and the bench the floor stays free:
/// there the engine is looked at.
namespace Torvella::Models {

namespace {

// Shelves

/// A steel rack of angles and folded shelves; its middle at x 0, its back at z 0.
void AddRack(const Group& rack, double width, double depth, std::initializer_list<double> shelves, double height) {
	for (const double x : {-width / 2, width / 2})
		for (const double z : {0.0, depth}) {
			const double inX = x < 0 ? 1 : -1, inZ = z > 0 ? -1 : 1;
			const Point3 a{x, 0, z}, wide{x + 38 * inX, height, z + 3 * inZ}, deep{x + 3 * inX, height, z + 38 * inZ};
			rack.Add(Surface::Sheet, SoftBox(glm::min(a, wide), glm::max(a, wide), 0.8), Petrol);
			rack.Add(Surface::Sheet, SoftBox(glm::min(a, deep), glm::max(a, deep), 0.8), Petrol);
		}
	for (const double y : shelves) {
		rack.Add(Surface::Sheet, SoftBox({-width / 2 + 4, y - 32, 4}, {width / 2 - 4, y, depth - 2}, 2), Petrol);
		for (const double x : {-width / 2 + 22, width / 2 - 22})
			rack.Add(Surface::Steel, Hexagon({x, y - 16, depth}, {0, 0, 1}, 12, 6));
	}
}

/// An open bin for small parts with a card on its front.
void AddBin(const Group& rack, Point3 at, Colour colour, const char* label, double width = 200) {
	const double half = width / 2, deep = 300, high = 130;
	const auto add = [&](Point3 min, Point3 max, double edge = 2) {
		rack.Add(Surface::Plastic, SoftBox(at + min, at + max, edge), colour);
	};
	add({-half, 0, -deep}, {half, 8, 0}, 0);
	for (const double x : {-half, half - 6}) add({x, 6, -deep}, {x + 6, high, -40});
	add({-half, 0, -6}, {half, 78, 0});
	add({-half, 6, -deep}, {half, high, -deep + 6}, 0);
	rack.Add(Surface::CastIron,
			 SoftBox(at + Point3{-half + 8, 8, -deep + 8}, at + Point3{half - 8, 62, -8}, 0)); // full of parts
	rack.Add(Surface::Paper, Hung(Cutout(Rectangle(float(width - 50), 36)), at + Point3{0, 40, 0.6}), White);
	rack.Add(Surface::Paper, Hung(Lettering(label, 15), at + Point3{0, 33, 1.1}), Ink);
}

/// A closed carton.
void AddCarton(const Group& rack, Point3 at, Point3 size, const char* label, double turned = 0) {
	const auto add = [&](Surface surface, Skin skin, Colour tint) {
		rack.Add(surface, Placed(std::move(skin), at, {0, float(turned), 0}), tint);
	};
	add(Surface::Paper, SoftBox({-size.x / 2, 0, -size.z}, {size.x / 2, size.y, 0}, 3), Carton);
	add(Surface::Paper,
		SoftBox({-size.x / 2 - 0.5, size.y * 0.72, -size.z * 0.5 - 26},
				{size.x / 2 + 0.5, size.y + 0.6, -size.z * 0.5 + 26}, 0),
		Colour{0.5f, 0.38f, 0.22f});
	add(Surface::Paper, Hung(Lettering(label, std::min(30.0, size.x / 9)), {0, size.y * 0.35, 0.8}), Ink);
}

void AddParts() {
	const Group rack{Shared("G_scaffale_ricambi"), {-3000, 0, RoomBack + 40}};
	AddRack(rack, 1900, 460, {150, 640, 1130, 1620}, 2020);
	const Group boxes{Shared("G_scaffale_ricambi"), rack.at};
	const double face = 430;
	double x = 780;
	for (const char* label : {"CANDELE", "GETTI", "CAVI", "FILTRI"})
		AddBin(boxes, {x, 1130, face}, Blue, label), x -= 224;
	AddBin(boxes, {x, 1130, face}, Ochre, "GANASCE");
	x = -340;
	for (const char* label : {"CUSCINETTI", "PARAOLI", "FASCE"}) AddBin(boxes, {x, 640, face}, Blue, label), x -= 224;
	AddCarton(boxes, {650, 1620, 400}, {420, 250, 320}, "FANALI");
	AddCarton(boxes, {200, 1620, 420}, {360, 190, 300}, "GUARNIZIONI", 4);
	AddCarton(boxes, {210, 1810, 400}, {300, 120, 260}, "1976", -7);
	AddCarton(boxes, {-640, 1620, 410}, {480, 290, 330}, "SELLE");

	Item& parts = Shared("G_scaffale_ricambi");
	const auto on = [&](double x, double y, double z) { return rack.at + Point3{x, y, z}; };
	AddBarrel(parts, on(760, 640, 260), 15);
	AddBarrel(parts, on(600, 640, 230), -20);
	AddBarrel(parts, on(440, 640, 270), 40);
	AddHead(parts, on(270, 640, 240), 25);
	AddHead(parts, on(120, 640, 280), 80);
	AddFlywheel(parts, on(-560, 1130, 250));
	AddFlywheel(parts, on(-760, 1130, 230));
	AddFlywheel(parts, on(-755, 1180, 236));
	AddCanister(parts, on(-720, 150, 240), 4, Cream);
	AddCanister(parts, on(-400, 150, 230), -6, Red, 0.85);
	// Two silencers and an old wheel below.
	for (const double at : {180.0, 420.0})
		parts.Add(Surface::CastIron,
				  Turned({{0, 0}, {40, 4}, {62, 20}, {62, 250}, {40, 266}, {14, 270}, {14, 340}, {11, 340}},
						 on(at, 212, 60), {0.05, 0, 1}, 16));
	parts.Add(Surface::Steel,
			  Turned({{30, 0}, {120, 0}, {134, -14}, {138, 14}, {120, 40}, {60, 46}, {30, 30}}, on(730, 160, 230),
					 {0.12, 1, 0}, 22),
			  {0.5f, 0.5f, 0.48f});
}

void AddTyres() {
	Item& stack = Shared("G_scaffale_ricambi");
	const Point3 at{-4520, 2, -4590};
	const Point3 off[] = {{0, 0, 0}, {12, 77, -8}, {-9, 154, 6}, {6, 231, 10}};
	for (const Point3 p : off) stack.Add(Surface::Rubber, Tyre(at + p, {0, 1, 0}));
	stack.Add(Surface::Rubber, Tyre({-4165, 198, -4660}, {0.95, 0.24, 0.25}));
}

void AddCans() {
	const Group rack{Shared("G_scaffale_destro"), {RoomX - 40, 0, 300}, -90};
	AddRack(rack, 1500, 420, {160, 700, 1240}, 1560);
	Item& cans = Shared("G_scaffale_destro");
	const double x = RoomX - 250;
	for (const double z : {-190.0, 130.0, 450.0})
		AddCanister(cans, {x, 160, z + 60}, 90 + z * 0.02, z > 400 ? Red : Cream, 1.15);
	AddCanister(cans, {x, 160, 860}, 84, Slate, 1.1);
	for (int i = 0; i < 7; ++i) { // tins of oil
		const Point3 at{x - 40 + i % 2 * 14, 700, -280 + i * 118.0};
		cans.Add(Surface::Sheet, Turned({{48, 0}, {48, 150}, {46, 153}, {43, 150}, {0, 150}}, at, {0, 1, 0}, 14),
				 i < 4 ? Ochre : Green);
		cans.Add(Surface::Paper, Turned({{48.5, 44}, {48.5, 104}}, at, {0, 1, 0}, 14), White);
	}
	AddCarton(rack, {-440, 1240, 390}, {420, 240, 300}, "STRACCI");
	AddCarton(rack, {120, 1240, 380}, {360, 180, 280}, "VERNICI", 5);
	AddCarton(rack, {470, 700, 390}, {340, 220, 280}, "OLIO");
}

// Machines and things on wheels

/// The rotary tool lies on it, on the table that the game puts in front of the bench.
void AddToolMat() {
	constexpr Point3 Table{BenchTop.x, 900, BenchTop.z + 1400};
	constexpr double Thick = 25; // the tool's body lies so high
	NewItem("G_tappetino_dremel")
		.Add(Surface::Rubber,
			 Placed(SoftBox({-190, 0, -110}, {190, Thick, 110}, 6), Table + Point3{20, 0, 0}, {0, 4, 0}),
			 {0.2f, 0.26f, 0.24f});
}

void AddCompressor() {
	// Its length along z, the wall behind it at +x.
	const Group air{Shared("G_scaffale_destro"), {RoomX - 420, 0, -2150}};
	const Colour paint = Green;
	air.Add(Surface::Sheet,
			Turned({{0, 0},
					{70, 8},
					{140, 36},
					{180, 92},
					{182, 100},
					{182, 920},
					{180, 928},
					{140, 984},
					{70, 1012},
					{0, 1020}},
				   {0, 330, -510}, {0, 0, 1}, 24),
			paint);
	for (const double z : {-400.0, 400.0})
		air.Add(Surface::Sheet, Turned({{184, 0}, {184, 10}}, {0, 330, z}, {0, 0, 1}, 24), Slate);
	for (const double z : {-330.0, 330.0})
		for (const double x : {-1.0, 1.0})
			air.Add(Surface::Sheet,
					Placed(SoftBox({-8, -110, -28}, {8, 110, 28}, 3), {x * 140, 140, z}, {0, 0, float(18 * x)}), paint);
	for (const double x : {-1.0, 1.0})
		air.Add(Surface::Rubber, Turned({{0, -20}, {60, -20}, {72, -12}, {72, 12}, {60, 20}, {0, 20}},
										{x * 190, 72, 330}, {1, 0, 0}, 18));
	for (const double x : {-1.0, 1.0})
		air.Add(Surface::Rubber, Turned({{30, 0}, {26, 34}, {0, 34}}, {x * 172, 0, -330}, {0, 1, 0}, 12));
	air.Add(Surface::Sheet, SoftBox({-150, 506, -360}, {150, 524, 360}, 4), paint); // the plate
	// Motor, pump with its two finned heads, the guard before the belt.
	air.Add(Surface::Sheet,
			Turned({{0, 0}, {80, 0}, {92, 12}, {92, 210}, {80, 224}, {0, 224}}, {10, 618, 90}, {0, 0, 1}, 18), Slate);
	air.Add(Surface::CastIron, SoftBox({-80, 524, -250}, {80, 660, -90}, 12));
	for (const double side : {-1.0, 1.0}) {
		for (int fin = 0; fin < 6; ++fin)
			air.Add(Surface::CastIron, Placed(SoftBox({-54, 70 + fin * 17.0, -54}, {54, 76 + fin * 17.0, 54}, 0),
											  {0, 590, -170}, {0, 0, float(34 * side)}));
		air.Add(Surface::CastIron,
				Placed(SoftBox({-38, 60, -38}, {38, 186, 38}, 5), {0, 590, -170}, {0, 0, float(34 * side)}));
	}
	air.Add(Surface::Sheet,
			Placed(Cutout(Hull({-10, 0}, 330, {260, 0}, 190).Coarse(1.5f), 60, 8, Back::Seen), {-150, 640, -170},
				   {0, 90, 0}),
			Ochre);
	air.Add(Surface::Steel, Turned({{34, 0}, {34, 18}, {30, 20}, {0, 20}}, {-120, 470, 380}, {-1, 0.4, 0}, 16));
	air.Add(Surface::Paper, Turned({{28, 0}, {0, 0.1}}, {-120 - 19, 470 + 8, 380}, {-1, 0.4, 0}, 16), White);
	air.Add(Surface::Steel,
			Hose(Course({{-40, 700, -170}, {-90, 690, -60}, {-120, 560, 40}, {-110, 500, 90}}, 40), 14, 8), Brass);
	// The hose hangs in loops from a hook on the wall.
	const Group hose{Shared("G_scaffale_destro"), {RoomX - 70, 1420, -2150}};
	std::vector<Point3> loops;
	constexpr int Turns = 4, Steps = 18;
	for (int i = 0; i <= Turns * Steps; ++i) {
		const double turn = i * 2 * glm::pi<double>() / Steps, loop = double(i) / Steps,
					 radius = 215 + 9 * std::sin(loop * 2.2);
		loops.push_back({30 - 15 * loop, -radius + radius * 1.1 * std::cos(turn), radius * 0.86 * std::sin(turn)});
	}
	hose.Add(Surface::Rubber, Hose(loops, 17, 5), {1, 1, 1});
	hose.Add(Surface::Steel, Hose({{66, 6, 0}, {-40, 4, 0}, {-52, 30, 0}}, 14, 7));
}

void AddTrolley() {
	const Group cart{NewItem("G_carrello_attrezzi"), {4750, 0, 900}, -74};
	constexpr double W = 330, D = 220, Low = 150, High = 800;
	cart.Add(Surface::Sheet, SoftBox({-W, Low, -D}, {W, High, D}, 6), Petrol);
	cart.Add(Surface::Sheet, SoftBox({-W + 40, Low + 50, -D - 5}, {W - 40, High - 60, -D + 10}, 5), Petrol);
	const double heights[] = {82, 82, 82, 118, 118, 120};
	double y = High - 26;
	for (const double height : heights) { // drawers
		cart.Add(Surface::Sheet, SoftBox({-W + 16, y - height + 7, D}, {W - 16, y, D + 12}, 3), Oxide);
		cart.Add(Surface::Steel, SoftBox({-W + 40, y - 18, D + 10}, {W - 40, y - 7, D + 24}, 3));
		y -= height;
	}
	for (const double x : {-W, W - 8})
		cart.Add(Surface::Sheet, SoftBox({x, High, -D}, {x + 8, High + 44, D}, 2), Petrol);
	for (const double z : {-D, D - 8})
		cart.Add(Surface::Sheet, SoftBox({-W, High, z}, {W, High + 44, z + 8}, 2), Petrol);
	cart.Add(Surface::Rubber, SoftBox({-W + 10, High, -D + 10}, {W - 10, High + 4, D - 10}, 0));
	for (const double x : {-W + 60, W - 60})
		for (const double z : {-D + 50, D - 50}) {
			cart.Add(Surface::Rubber,
					 Turned({{0, -15}, {46, -15}, {52, -9}, {52, 9}, {46, 15}, {0, 15}}, {x, 52, z}, {1, 0, 0.3}, 16));
			cart.Add(Surface::Steel, SoftBox({x - 26, 60, z - 26}, {x + 26, Low, z + 26}, 4));
		}
	cart.Add(
		Surface::Steel,
		Hose({{W, High - 30, -150}, {W + 62, High - 10, -150}, {W + 62, High - 10, 150}, {W, High - 30, 150}}, 20, 8));
	// In its tray.
	const auto lay = [&](const Tool& tool, Point3 at, double degrees) {
		for (const Tool::Piece& piece : tool.pieces)
			cart.Add(piece.surface, Laid(piece.skin, at + Point3{0, High + 5, 0}, degrees), piece.tint);
	};
	lay(Spanner(19), {210, 0, -120}, 14);
	lay(Spanner(14), {150, 0, -110}, 5);
	lay(Hammer(0.3f), {-20, 0, -110}, -22);
	lay(Screwdriver(130, Ochre), {-200, 0, -60}, 30);
	cart.Add(Surface::Sheet,
			 Turned({{0, 0}, {33, 0}, {33, 150}, {24, 164}, {10, 168}, {10, 184}, {0, 185}}, {-250, High + 4, 110},
					{0, 1, 0}, 14),
			 Red);
}

void AddStool() {
	const Group stool{NewItem("G_sgabello"), {-900, 0, 640}};
	stool.Add(Surface::Wood,
			  Turned({{0, 400}, {150, 400}, {160, 408}, {160, 424}, {150, 434}, {0, 430}}, {0, 0, 0}, {0, 1, 0}, 24),
			  {0.55f, 0.42f, 0.32f});
	std::vector<Point3> ring;
	for (int i = 0; i < 20; ++i) ring.push_back({146 * std::cos(i * 0.31416), 170, 146 * std::sin(i * 0.31416)});
	stool.Add(Surface::Sheet, Hose(ring, 13, 6, true), Green);
	for (int leg = 0; leg < 4; ++leg) {
		const double turn = (leg + 0.5) * glm::pi<double>() / 2, c = std::cos(turn), s = std::sin(turn);
		stool.Add(Surface::Sheet, Hose({{112 * c, 402, 112 * s}, {174 * c, 12, 174 * s}}, 24, 8), Green);
		stool.Add(Surface::Rubber, Turned({{16, 0}, {16, 24}, {12, 26}}, {175 * c, 0, 175 * s}, {0, 1, 0}, 8));
	}
}

// On and against the walls

void AddExtinguisher() {
	const Group bottle{Shared("G_scaffale_armadi"), {5100, 900, RoomBack + 230}};
	bottle.Add(Surface::Sheet,
			   Turned({{0, 0}, {66, 0}, {74, 10}, {74, 350}, {66, 392}, {30, 420}, {22, 440}, {0, 440}}, {0, 0, 0},
					  {0, 1, 0}, 20),
			   Red);
	bottle.Add(Surface::Paper, Turned({{74.6, 130}, {74.6, 270}}, {0, 0, 0}, {0, 1, 0}, 20), White);
	bottle.Add(Surface::Paper, Bent(Lettering("POLVERE", 20, 0.2), 76, {0, 228, 0}), Red);
	bottle.Add(Surface::Paper, Bent(Lettering("KG 6", 34, 0.2), 76, {0, 160, 0}), Ink);
	bottle.Add(Surface::Steel, Turned({{20, 440}, {20, 470}, {0, 472}}, {0, 0, 0}, {0, 1, 0}, 12), Brass);
	bottle.Add(Surface::Sheet, SoftBox({-12, 470, -20}, {12, 482, 96}, 2), Black);
	bottle.Add(Surface::Rubber,
			   Hose(Course({{20, 452, 0}, {70, 448, 10}, {96, 380, 20}, {90, 200, 24}, {84, 90, 26}}, 40), 17, 7));
	bottle.Add(Surface::Steel, SoftBox({-40, 200, -100}, {40, 226, -60}, 2));
	bottle.Add(Surface::Sheet, Hung(Cutout(Rectangle(230, 230).Rounded(8).Coarse(1), 2), {0, 700, -102}), Red);
	bottle.Add(Surface::Paper, Hung(Lettering("ESTINTORE", 24), {0, 688, -98}), White);
}

void AddBroom() {
	const Group broom{Shared("G_scaffale_ricambi"), {-1640, 0, RoomBack + 410}};
	const Vec3 lean(-8, 0, -5);
	broom.Add(Surface::Wood,
			  Placed(Turned({{13, 60}, {13, 1390}, {9, 1400}, {0, 1402}}, {0, 0, 0}, {0, 1, 0}, 8), {0, 0, 0}, lean),
			  {0.8f, 0.66f, 0.5f});
	broom.Add(Surface::Wood, SoftBox({-190, 78, -28}, {190, 112, 28}, 6), {0.6f, 0.42f, 0.3f});
	broom.Add(Surface::Wood, SoftBox({-194, 0, -36}, {194, 80, 36}, 8), {0.3f, 0.22f, 0.14f});
}

} // namespace

void AddFurnishing() {
	AddParts();
	AddTyres();
	AddCans();
	AddCompressor();
	AddToolMat();
	AddTrolley();
	AddStool();
	AddExtinguisher();
	AddBroom();
	AddPapers();
}

} // namespace Torvella::Models
