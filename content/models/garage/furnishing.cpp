#include "brushes.h"
#include "engine_parts.h"
#include "papers.h"
#include "props.h"
#include "tools.h"

/// What stands along the walls and beside the lift. Between the lift and the bench the floor stays free:
/// there the engine is looked at.
namespace Torvella::Models {

using namespace Brushes;

namespace {

// Shelves

/// Boards on steel uprights; its middle at x 0, its back at z 0.
void AddRack(const Group& rack, double width, double depth, std::initializer_list<double> shelves, double height) {
	for (const double x : {-width / 2, width / 2})
		for (const double z : {22.0, depth - 22})
			rack.Paint(Enamel(0.8f), SoftBox({x - 26, 0, z - 26}, {x + 26, height, z + 26}, 0), Ivory * 0.85f);
	for (const double y : shelves)
		rack.Paint(Timber(0.45f), SoftBox({-width / 2, y - 48, 0}, {width / 2, y, depth}, 4), {0.76f, 0.67f, 0.54f});
}

/// Few things, large and pale: it is only ever seen from across the room.
void AddParts() {
	const Group rack{Shared("G_scaffale_ricambi"), {-3000, 0, RoomBack + 40}};
	AddRack(rack, 1900, 460, {150, 640, 1130, 1620}, 1680);
	const auto on = [&](double x, double y, double turned = 0, double z = 310) {
		return rack.Within({x, y, z}, turned);
	};
	AddCarton(on(660, 1620, 3, 270), {480, 330, 340}, "FARI");
	AddHandlebar(on(-40, 1620, 6, 380), Petrol);
	AddTin(on(-620, 1620, 20), 85, 190, Petrol);
	AddTin(on(-790, 1620, -30), 70, 130, Oxide);

	AddMudguard(on(620, 1130, 4, 330), Pale);
	AddSaddle(on(60, 1130, 8, 330));
	AddCowl(on(-540, 1130, -3, 320), Sky * 1.15f);

	AddOilTin(on(800, 640, 8, 380), Mustard, 1.1);
	AddOilTin(on(580, 640, -4, 370), Mustard, 1.1);
	AddOilTin(on(350, 640, 64, 330), Oxide, 0.9);
	AddCarton(on(-40, 640, -4, 150), {420, 250, 240}, "", Kraft);
	AddExhaust(on(-330, 640, 2, 380));
	AddCarton(on(-640, 640, 0, 140), {460, 330, 240}, "", Carton);

	AddCarton(on(620, 150, -3, 280), {560, 360, 340}, "MOTORE");
	AddCarton(on(130, 150, 7), {340, 240, 280}, "", Pale);
	AddTin(on(-190, 150, 20, 350), 100, 240, Sky);
	AddCanister(rack.item, on(-470, 150).at, 10, Pale, 1.1);
	AddCanister(rack.item, on(-760, 150).at, -14, Signal);
}

void AddTyres() {
	const Group stack{Shared("G_scaffale_ricambi"), {-4520, 40, -4590}};
	for (const Point3 at : {Point3{0, 0, 0}, {22, 77, -8}, {-14, 154, 10}}) AddTyre(stack.Within(at), {90, 0, 0}, Pale);
	AddTyre(stack.Within({150, 158, 290}, 20), {-16, 0, 0}, Pale);
}

void AddCans() {
	const Group rack{Shared("G_scaffale_destro"), {RoomX - 40, 0, 300}, -90};
	AddRack(rack, 1500, 420, {160, 700, 1240}, 1560);
	for (const double x : {-480.0, -130.0, 420.0})
		AddCanister(rack.item, rack.Within({x, 160, 220}).at, 90 + x * 0.02, x > 400 ? Signal : Cream, 1.15);
	for (const double x : {-560.0, -350.0, -90.0}) AddOilTin(rack.Within({x, 700, 280}, x * 0.03), Mustard);
	AddCarton(rack.Within({430, 700, 240}), {400, 260, 280}, "OLIO");
	AddCarton(rack.Within({-400, 1240, 230}), {520, 260, 300}, "VERNICI");
	AddTin(rack.Within({60, 1240, 260}), 90, 190, Sky);
}

// Machines and things on wheels

/// A pad for the rotary tool to lie on, on the table that the game puts in front of the bench.
void AddToolMat() {
	constexpr Point3 Table{BenchTop.x, 900, BenchTop.z + 1400};
	constexpr double Thick = 25; // the tool's body lies so high
	Group{NewItem("G_tappetino_dremel"), Table + Point3{20, 0, 0}, 4}.Paint(
		Print(Rectangle(340, 180) - Rectangle(332, 172), Black, Lying::OnTop) |
			Smudge({120, Thick, 0}, {130, 9, 90}, 0.4f, Forged) | Fabric(0.6f),
		SoftBox({-190, 0, -110}, {190, Thick, 110}, 6), {0.2f, 0.24f, 0.24f});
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
				   {0, 330, -510}, {0, 0, 1}, 16),
			paint);
	for (const double z : {-400.0, 400.0})
		air.Add(Surface::Sheet, Turned({{184, 0}, {184, 10}}, {0, 330, z}, {0, 0, 1}, 16), Slate);
	for (const double z : {-330.0, 330.0})
		for (const double x : {-1.0, 1.0})
			air.Add(Surface::Sheet,
					Placed(SoftBox({-8, -110, -28}, {8, 110, 28}, 3), {x * 140, 140, z}, {0, 0, float(18 * x)}), paint);
	for (const double x : {-1.0, 1.0})
		air.Add(Surface::Rubber, Turned({{0, -20}, {60, -20}, {72, -12}, {72, 12}, {60, 20}, {0, 20}},
										{x * 190, 72, 330}, {1, 0, 0}, 10));
	for (const double x : {-1.0, 1.0})
		air.Add(Surface::Rubber, Turned({{30, 0}, {26, 34}, {0, 34}}, {x * 172, 0, -330}, {0, 1, 0}, 12));
	air.Add(Surface::Sheet, SoftBox({-150, 506, -360}, {150, 524, 360}, 4), paint); // the plate
	// Motor, pump with its two finned heads, the guard before the belt.
	air.Add(Surface::Sheet,
			Turned({{0, 0}, {80, 0}, {92, 12}, {92, 210}, {80, 224}, {0, 224}}, {10, 618, 90}, {0, 0, 1}, 12), Slate);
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
	constexpr int Turns = 3, Steps = 14;
	for (int i = 0; i <= Turns * Steps; ++i) {
		const double turn = i * 2 * glm::pi<double>() / Steps, loop = double(i) / Steps,
					 radius = 215 + 9 * std::sin(loop * 2.2);
		loops.push_back({30 - 15 * loop, -radius + radius * 1.1 * std::cos(turn), radius * 0.86 * std::sin(turn)});
	}
	hose.Add(Surface::Rubber, Hose(loops, 17, 4), {1, 1, 1});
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
		cart.Add(Surface::Steel, SoftBox({-W + 40, y - 18, D + 10}, {W - 40, y - 7, D + 24}, 0));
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
					 Turned({{0, -15}, {46, -15}, {52, -9}, {52, 9}, {46, 15}, {0, 15}}, {x, 52, z}, {1, 0, 0.3}, 9));
			cart.Add(Surface::Steel, SoftBox({x - 26, 60, z - 26}, {x + 26, Low, z + 26}, 0));
		}
	cart.Add(
		Surface::Steel,
		Hose({{W, High - 30, -150}, {W + 62, High - 10, -150}, {W + 62, High - 10, 150}, {W, High - 30, 150}}, 20, 8));
	// In its tray.
	const auto lay = [&](const Tool& tool, Point3 at, double degrees) {
		tool.AddTo(cart.item, [&](Skin skin) {
			return cart.Put(Laid(std::move(skin), at + Point3{0, High + 5, 0}, degrees));
		});
	};
	lay(Spanner(19), {210, 0, -120}, 14);
	lay(Hammer(0.3f), {-20, 0, -110}, -22);
	AddSprayCan(cart.Within({-250, High + 4, 110}), Signal);
}

void AddStool() {
	const Group stool{NewItem("G_sgabello"), {-900, 0, 640}};
	stool.Paint(Smudge({0, 430, 0}, {150, 20, 130}, 0.4f, Ash * 0.8f) | Timber(0.7f),
				Turned({{0, 400}, {152, 400}, {160, 410}, {160, 424}, {150, 434}, {0, 430}}, {0, 0, 0}, {0, 1, 0}, 24),
				{0.4f, 0.3f, 0.22f});
	std::vector<Point3> ring;
	for (int i = 0; i < 20; ++i) ring.push_back({146 * std::cos(i * 0.31416), 170, 146 * std::sin(i * 0.31416)});
	stool.Paint(Polished(0.9f), Hose(ring, 14, 5, true), Forged);
	for (int leg = 0; leg < 4; ++leg) {
		const double turn = (leg + 0.5) * glm::pi<double>() / 2, c = std::cos(turn), s = std::sin(turn);
		stool.Paint(Enamel(0.9f), Hose({{112 * c, 402, 112 * s}, {174 * c, 12, 174 * s}}, 24, 8), Green * 1.15f);
		stool.Paint(Fabric(0), Turned({{16, 0}, {16, 24}, {12, 26}}, {175 * c, 0, 175 * s}, {0, 1, 0}, 8), Soot);
	}
}

// On and against the walls

void AddExtinguisher() {
	const Group wall{Shared("G_scaffale_armadi"), {5100, 900, RoomBack + 230}}, bottle = wall.Within(Point3(0), -32);
	const Outline flame(
		{{0, -30}, {20, -22}, {26, 0}, {14, 22}, {10, 8}, {-2, 40}, {-12, 12}, {-18, 20}, {-26, -2}, {-20, -22}});
	bottle.Paint(
		Print(Rectangle(150, 170, {0, -20}).Rounded(8), Pale, Lying::Around) |
			Print(flame.Moved({0, 12}), Signal, Lying::Around) | Words("6 KG", 34, {0, -62}, Ink, Lying::Around) |
			Enamel(0.35f),
		Turned({{0, 0}, {66, 0}, {74, 10}, {74, 350}, {66, 392}, {30, 420}, {22, 440}}, {0, 0, 0}, {0, 1, 0}, 22),
		Signal * 0.92f);
	bottle.Paint(Polished(0.3f), Turned({{22, 438}, {20, 476}, {0, 478}}, {0, 0, 0}, {0, 1, 0}, 8), Mustard);
	for (const double rise : {-14., 34.})
		bottle.Paint(Polished(0.2f), Hose({{14, 474, 0}, {-40, 478 + rise / 2, 0}, {-105, 474 + rise, 0}}, 15, 4),
					 Chrome);
	bottle.Paint(Enamel(0),
				 Hose(Course({{20, 452, 0}, {70, 448, 0}, {96, 380, 0}, {90, 200, 0}, {88, 90, 0}}, 50), 19, 6),
				 Soot * 0.7f);
	wall.Add(Surface::Sheet, SoftBox({-40, 200, -100}, {40, 226, -60}, 0), Slate);
	const Outline sign = Rectangle(56, 120, {0, 12}).Rounded(18) + Rectangle(16, 30, {0, 82}) +
						 Slot({0, 98}, {40, 108}, 10) + Slot({0, 86}, {-44, 74}, 9) + Slot({-44, 74}, {-48, 0}, 9);
	wall.Paint(Print(sign, Pale) | Words("ESTINTORE", 29, {0, -84}, Pale) | Enamel(0.7f),
			   SoftBox({-170, 570, -104}, {90, 830, -99}, 0), Signal * 0.9f);
}

void AddBroom() {
	const Group broom{Shared("G_scaffale_ricambi"), {-1640, 0, RoomBack + 410}};
	const Vec3 lean(-8, 0, -5);
	broom.Paint(Timber(0.5f),
				Placed(Turned({{14, 60}, {14, 1390}, {0, 1402}}, {0, 0, 0}, {0, 1, 0}, 8), {0, 0, 0}, lean), Ash);
	broom.Paint(Timber(0.7f), SoftBox({-190, 78, -28}, {190, 112, 28}, 6), Ash);
	broom.Paint(Runs(Soot, 110, 0.9f), SoftBox({-198, 0, -36}, {198, 80, 36}, 8), Mustard * 0.8f);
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
