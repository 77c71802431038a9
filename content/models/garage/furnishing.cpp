/*
 * Furnishes the room with racks and their goods, a compressor, a tool trolley and smaller things.
 * AddFurnishing runs one function for each, which opens a group at a fixed place and paints shapes
 * in that group's own millimetres. Helpers such as AddRack, AddCastor and AddAirPump take a group
 * and draw round its origin, so they work at any place and turn. Several functions pass the same
 * name to Shared, so what they add belongs together: the tyres and the broom with the rack of
 * parts, the compressor and its hose with the rack of cans.
 */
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
	// The posts are centred on the ends of the boards, so the rack is 52 wider than `width` and
	// stands out 4 beyond the depth at front and back.
	for (const double x : {-width / 2, width / 2})
		for (const double z : {22.0, depth - 22})
			rack.Paint(Enamel(0.8f), SoftBox({x - 26, 0, z - 26}, {x + 26, height, z + 26}, 0), Ivory * 0.85f);
	// A shelf's number is the height of its upper face; the 48 of wood hang below it. Goods placed
	// at that same height stand on the board.
	for (const double y : shelves)
		rack.Paint(Timber(0.45f), SoftBox({-width / 2, y - 48, 0}, {width / 2, y, depth}, 4), {0.76f, 0.67f, 0.54f});
}

/// Few things, large and pale: it is only ever seen from across the room.
void AddParts() {
	const Group rack{Shared("G_scaffale_ricambi"), {-3000, 0, RoomBack + 40}};
	AddRack(rack, 1900, 460, {150, 640, 1130, 1620}, 1680);
	// Places are counted from the rack's middle and back. The heights passed here repeat those
	// given to AddRack, so a shelf that moves must take its goods along.
	const auto on = [&](double x, double y, double turned = 0, double z = 310) {
		return rack.Within({x, y, z}, turned);
	};
	AddCarton(on(660, 1620, 3, 270), {480, 330, 340}, "FARI");
	AddHandlebar(on(-40, 1620, 6, 380), Petrol);
	AddTin(on(-620, 1620, 20), 85, 190, Petrol);
	AddTin(on(-790, 1620, -30), 70, 130, Oxide);

	// The sine turns the bins by less than two degrees either way, unevenly but the same in every
	// run.
	for (int i = 0; i < 5; ++i) AddBin(on(780 - i * 212, 1130, 2 * std::sin(i * 2.), 300), i == 3 ? Mustard : Petrol);
	AddCowl(on(-560, 1130, -3, 320), Sky);

	AddOilTin(on(800, 640, 8, 380), Mustard, 1.1);
	AddOilTin(on(580, 640, -4, 370), Mustard, 1.1);
	AddOilTin(on(350, 640, 64, 330), Oxide, 0.9);
	AddCarton(on(-40, 640, -4, 300), {420, 250, 280}, "FRENI");
	AddCarton(on(-590, 640, 3, 290), {500, 300, 300});

	AddCarton(on(620, 150, -3, 280), {560, 360, 340}, "MOTORE");
	AddCarton(on(130, 150, 7), {340, 240, 280}, "", Pale);
	AddTin(on(-190, 150, 20, 350), 100, 240, Sky);
	// AddCanister takes an item and a point instead of a group, so the turn has to be given
	// separately.
	AddCanister(rack.item, on(-470, 150).at, 10, Pale, 1.1);
	AddCanister(rack.item, on(-760, 150).at, -14, Signal);
}

void AddTyres() {
	const Group stack{Shared("G_scaffale_ricambi"), {-4520, 52, -4590}};
	// The tyres lie flat, 103 apart. The group's own height of 52 is about half of that, which
	// brings the lowest one down to the floor.
	for (const Point3 at : {Point3{0, 0, 0}, {22, 103, -8}, {-14, 206, 10}, {8, 309, 0}})
		AddTyre(stack.Within(at), {90, 0, 0});
}

void AddCans() {
	// Turned by -90, the rack has its back to the right wall, and its depth runs into the room.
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

/// A small wheel that stands on the origin, its axle along z.
void AddCastor(const Group& wheel, double radius) {
	// The middle is one radius up, so the tread touches y 0 whatever the size.
	wheel.Paint(
		Print(Washer(float(radius * 1.2), float(radius * 0.3)), Forged * 1.3f) | Enamel(0.3f),
		Turned({{0, -17}, {radius - 7, -17}, {radius, 0}, {radius - 7, 17}, {0, 17}}, {0, radius, 0}, {0, 0, 1}, 16),
		Soot * 0.8f);
}

/// A pad for the rotary tool to lie on, on the table that the game puts in front of the bench.
void AddToolMat() {
	// Tied to the bench's place, so the mat follows if the bench is moved.
	constexpr Point3 Table{BenchTop.x, 900, BenchTop.z + 1400};
	constexpr double Thick = 25; // the tool's body lies so high
	Group{NewItem("G_tappetino_dremel"), Table + Point3{20, 0, 0}, 4}.Paint(
		Print(Rectangle(340, 180) - Rectangle(332, 172), Black, Lying::OnTop) |
			Smudge({120, Thick, 0}, {130, 9, 90}, 0.4f, Forged) | Fabric(0.6f),
		SoftBox({-190, 0, -110}, {190, Thick, 110}, 6), {0.2f, 0.24f, 0.24f});
}

/// Motor and pump, with its two finned heads, on their plate; a guard before the belt.
void AddAirPump(const Group& air) {
	// Paints cooling fins instead of modelling them: 18 stripes round the motor, from 0.55 to 1.05
	// of its colour. The factor must be a whole number, or the stripes would not meet where the
	// angle jumps from pi to -pi. The 10 and 618 are the motor's axis below and have to change
	// with it.
	const Brush finned{[](const Texel& texel) {
		return texel.colour * (0.8f + 0.25f * std::sin(std::atan2(texel.own.y - 618, texel.own.x - 10) * 18));
	}};
	// Its underside at 506 dips into the tank, whose top is at 330 + 182 = 512.
	air.Paint(Enamel(0.8f), SoftBox({-150, 506, -360}, {150, 524, 360}, 4), Soot);
	air.Paint(finned | Enamel(0.5f),
			  Turned({{0, 0}, {80, 0}, {92, 12}, {92, 210}, {80, 224}, {0, 224}}, {10, 618, 90}, {0, 0, 1}, 20),
			  Petrol);
	air.Paint(Casting(), SoftBox({-80, 524, -250}, {80, 660, -90}, 12), Forged);
	// Both heads are built upright and then leaned about one point in the crankcase, which makes
	// the V.
	for (const float lean : {-34.f, 34.f}) {
		const auto add = [&](Skin skin) {
			air.Paint(Casting(), Placed(std::move(skin), {0, 590, -170}, {0, 0, lean}), Forged * 1.2f);
		};
		for (double y = 90; y < 200; y += 19) add(SoftBox({-54, y, -54}, {54, y + 7, 54}, 0));
		add(SoftBox({-38, 60, -38}, {38, 215, 38}, 5));
	}
	const Skin guard = Cutout(Hull({-10, 0}, 300, {330, 0}, 190).Coarse(0.8f), 50, 8, Back::Seen);
	// AddPainted gets the guard twice, as drawn and as it stands. Put is needed here because the
	// call takes the item and knows nothing of the group.
	AddPainted(air.item, Enamel(0.7f), guard, air.Put(Placed(guard, {110, 670, -170}, {0, -90, 0})), Soot * 1.3f);
	air.Paint(Polished(0.4f),
			  Hose(Course({{-100, 730, -120}, {-130, 690, -40}, {-125, 560, 30}, {-110, 470, 60}}, 40), 14, 6),
			  Mustard);
}

void AddCompressor() {
	// Its length along z, the wall behind it at +x.
	const Group air{Shared("G_scaffale_destro"), {RoomX - 420, 0, -2150}}, front = air.Within({0, 330, 0}, -90);
	const Colour paint = Signal * 0.85f;
	// `front` has its origin on the tank's axis and its x along the tank. The profile starts at
	// -510 and is 1020 long, so the tank is centred over its legs.
	front.Paint(Print(Rectangle(7, Endless).Copies({{-400, 0}, {400, 0}}), paint * 0.5f) |
					Words("ARIA 100", Script::Poster, 84, {0, 20}, Pale) | Enamel(0.8f),
				Turned({{0, 0},
						{70, 8},
						{130, 32},
						{168, 68},
						{182, 110},
						{182, 910},
						{168, 952},
						{130, 988},
						{70, 1012},
						{0, 1020}},
					   {-510, 0, 0}, {1, 0, 0}, 24),
				paint);
	for (const double side : {-1.0, 1.0}) {
		for (const double z : {-330.0, 330.0})
			air.Paint(Enamel(1),
					  Placed(SoftBox({-8, -110, -28}, {8, 110, 28}, 0), {side * 140, 130, z}, {0, 0, float(18 * side)}),
					  paint);
		// Turned by 90, so that the axle lies across the tank and the compressor rolls lengthwise.
		AddCastor(air.Within({side * 195, 0, 330}, 90), 80);
		air.Add(Surface::Rubber, Turned({{30, 0}, {26, 34}, {0, 34}}, {side * 172, 0, -330}, {0, 1, 0}, 12));
	}
	AddAirPump(air);
	front.Paint(Print(Circle(74), Pale) | Print(Slot({0, 0}, {18, 22}, 6), Ink) | Enamel(0),
				Turned({{0, -20}, {46, -20}, {46, 14}, {0, 14}}, {390, 205, 110}, {0, 0, 1}, 18), Soot);
	// At this depth the tank's skin is about 149 high, so the stub starts inside the tank and ends
	// inside the gauge, whose rim comes down to 159.
	front.Paint(Polished(0.4f), Hose({{390, 130, 105}, {390, 170, 105}}, 18, 6), Mustard);
	// The hose hangs in loops from a drum on the wall.
	const Group hose{Shared("G_scaffale_destro"), {RoomX - 70, 1420, -2150}};
	std::vector<Point3> loops;
	constexpr int Turns = 3, Steps = 22;
	// The end is included: 67 points make three full turns of 22 steps.
	for (int i = 0; i <= Turns * Steps; ++i) {
		const double turn = i * 2 * glm::pi<double>() / Steps, loop = double(i) / Steps,
					 radius = 215 + 9 * std::sin(loop * 2.2);
		// The loops are ovals that hang from their top: y runs from 0.1 of the radius above the
		// origin to 2.1 below. With each turn x moves on by 15, so they lie side by side on the
		// drum, and the slowly changing radius keeps them from looking alike.
		loops.push_back({30 - 15 * loop, -radius + radius * 1.1 * std::cos(turn), radius * 0.86 * std::sin(turn)});
	}
	hose.Add(Surface::Rubber, Hose(loops, 17, 5), {1, 1, 1});
	hose.Paint(Timber(0.5f), SoftBox({48, -90, -130}, {69, 60, 130}, 3), Ash);
	hose.Paint(Enamel(0.8f), Turned({{42, 0}, {42, 72}, {66, 76}, {66, 82}, {0, 82}}, {48, -32, 0}, {-1, 0, 0}, 14),
			   Forged);
}

void AddTrolley() {
	const Group cart{NewItem("G_carrello_attrezzi"), {4750, 0, 900}, -74};
	// W and D are half the width and half the depth, Low and High the heights of the body's
	// underside and top.
	constexpr double W = 330, D = 220, Low = 150, High = 800;
	const Colour paint = Signal * 0.85f;
	cart.Paint(Enamel(0.8f), SoftBox({-W, Low, -D}, {W, High, D}, 8), paint * 0.8f);
	// `y` is the top of the next drawer. The heights add up to 602, so it ends at 774 - 602 = 172,
	// still above Low; taller drawers would run out below the body. The 9 left off each front is
	// the gap between them.
	double y = High - 26;
	for (const double height : {82, 82, 82, 118, 118, 120}) { // drawers
		cart.Paint(Smudge({0, y - 30, D + 12}, {170, 50, 30}, 0.4f) | Enamel(0.8f),
				   SoftBox({-W + 22, y - height + 9, D}, {W - 22, y, D + 12}, 3), paint);
		cart.Paint(Polished(0.2f), SoftBox({-W + 50, y - 24, D + 10}, {W - 50, y - 9, D + 28}, 0), Chrome);
		y -= height;
	}
	for (const double x : {-W, W - 10}) cart.Paint(Enamel(1), SoftBox({x, High, -D}, {x + 10, High + 34, D}, 3), paint);
	for (const double z : {-D, D - 10}) cart.Paint(Enamel(1), SoftBox({-W, High, z}, {W, High + 34, z + 10}, 3), paint);
	cart.Add(Surface::Rubber, SoftBox({-W + 10, High, -D + 10}, {W - 10, High + 4, D - 10}, 0));
	for (const double x : {-W + 60, W - 60})
		for (const double z : {-D + 40, D - 40}) {
			AddCastor(cart.Within({x, 0, z}, 15), 58);
			// Fills the space from beside the wheel up to the body, which would otherwise float
			// above its castors.
			cart.Add(Surface::Steel, SoftBox({x - 22, 62, z - 27}, {x + 22, Low, z + 27}, 0));
		}
	cart.Paint(
		Enamel(0.3f),
		Hose({{W, High - 30, -150}, {W + 62, High - 10, -140}, {W + 62, High - 10, 140}, {W, High - 30, 150}}, 22, 8),
		Forged);
	// In its tray.
	const auto lay = [&](const Tool& tool, Point3 at, double degrees) {
		// Laid in the cart's millimetres first, then carried into the item by Put. The 5 is one
		// more than the mat's thickness, so tool and mat do not share a plane.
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
				Turned({{0, 400}, {152, 400}, {160, 410}, {160, 424}, {150, 434}, {0, 430}}, {0, 0, 0}, {0, 1, 0}, 40),
				{0.4f, 0.3f, 0.22f});
	std::vector<Point3> ring;
	// Thirty points 12 degrees apart, without repeating the first, since the last argument of Hose
	// closes the ring. Its radius of 146 fits just inside the legs, which are about 149 from the
	// axis at this height.
	for (int i = 0; i < 30; ++i)
		ring.push_back({146 * std::cos(glm::radians(i * 12.)), 170, 146 * std::sin(glm::radians(i * 12.))});
	stool.Paint(Enamel(0.9f), Hose(ring, 16, 6, true), Green * 1.15f);
	for (int leg = 0; leg < 4; ++leg) {
		// The half step puts the legs at 45, 135, 225 and 315 degrees.
		const double turn = (leg + 0.5) * glm::pi<double>() / 2, c = std::cos(turn), s = std::sin(turn);
		stool.Paint(Enamel(0.9f), Hose({{112 * c, 402, 112 * s}, {174 * c, 12, 174 * s}}, 24, 8), Green * 1.15f);
		stool.Paint(Fabric(0), Turned({{16, 0}, {16, 24}, {12, 26}}, {175 * c, 0, 175 * s}, {0, 1, 0}, 8), Soot);
	}
}

// On and against the walls

/// A board screwed to the pier, with a shelf for the bottle to stand on and a strap round it.
void AddBracket(const Group& bottle) {
	const Outline screws = Circle(13).Copies({{-112, 255}, {112, 255}, {-112, -255}, {112, -255}});
	bottle.Paint(Timber(0.3f) | Print(screws, Soot) | Smudge({10, 150, -82}, {135, 330, 60}, 0.85f),
				 SoftBox({-140, -70, -104}, {140, 500, -82}, 4), Ash);
	// The cup's lip and the strap both have an inner radius of 74, the bottle's own. A thicker
	// bottle needs both changed.
	bottle.Paint(Enamel(0.5f), Turned({{0, -8}, {80, -8}, {80, 34}, {74, 34}}, Point3(0), {0, 1, 0}, 22), Soot);
	bottle.Paint(Polished(0.3f), Turned({{74, 296}, {78, 298}, {78, 326}, {74, 328}}, Point3(0), {0, 1, 0}, 22),
				 Chrome);
	for (const double y : {-8., 298.}) {
		// Reaches from the board to the bottle's axis, so no gap shows behind the round cup and
		// strap.
		bottle.Paint(Enamel(0.5f), SoftBox({-79, y, -82}, {79, y + 28, 0}, 0), Soot);
		bottle.Paint(Enamel(0.5f), SoftBox({-115, y - 4, -82}, {115, y + 32, -76}, 0), Soot);
	}
}

void AddExtinguisher() {
	// Both groups share one origin. Only the bottle is turned, to show its label at a slant;
	// bracket and sign use `wall` and stay square to the pier.
	const Group wall{Shared("G_scaffale_armadi"), {5060, 900, RoomBack + 230}}, bottle = wall.Within(Point3(0), -32);
	const Outline flame(
		{{0, -30}, {20, -22}, {26, 0}, {14, 22}, {10, 8}, {-2, 40}, {-12, 12}, {-18, 20}, {-26, -2}, {-20, -22}});
	bottle.Paint(
		Print(Rectangle(150, 170, {0, -20}).Rounded(8), Pale, Lying::Around) |
			Print(flame.Moved({0, 12}), Signal, Lying::Around) |
			Words("6 kg", Script::Printed, 27, {0, -62}, Ink, Lying::Around) | Enamel(0.35f),
		Turned({{0, 0}, {66, 0}, {74, 10}, {74, 350}, {66, 392}, {30, 420}, {22, 440}}, {0, 0, 0}, {0, 1, 0}, 22),
		Signal * 0.92f);
	bottle.Paint(Polished(0.3f), Turned({{22, 438}, {20, 476}, {0, 478}}, {0, 0, 0}, {0, 1, 0}, 8), Mustard);
	// The two levers start at one point and spread to 460 and 508 at their ends.
	for (const double rise : {-14., 34.})
		bottle.Paint(Polished(0.2f), Hose({{14, 474, 0}, {-40, 478 + rise / 2, 0}, {-105, 474 + rise, 0}}, 15, 4),
					 Chrome);
	bottle.Paint(Enamel(0),
				 Hose(Course({{20, 452, 0}, {70, 448, 0}, {96, 380, 0}, {90, 200, 0}, {88, 90, 0}}, 30), 19, 6),
				 Soot * 0.7f);
	AddBracket(wall);
	const Outline sign = Rectangle(56, 120, {0, 12}).Rounded(18) + Rectangle(16, 30, {0, 82}) +
						 Slot({0, 98}, {40, 108}, 10) + Slot({0, 86}, {-44, 74}, 9) + Slot({-44, 74}, {-48, 0}, 9);
	wall.Paint(Print(sign.Moved({0, -6}), Pale) | Words("ESTINTORE", Script::Poster, 27, {0, -86}, Pale) | Enamel(0.7f),
			   SoftBox({-125, 570, -104}, {125, 840, -99}, 0), Signal * 0.9f);
}

void AddBroom() {
	const Group broom{Shared("G_scaffale_ricambi"), {-1640, 0, RoomBack + 410}};
	const Vec3 lean(-8, 0, -5);
	// Only the stick leans, about the point on the floor, so the head stays flat. Its top ends
	// about 195 further back, and its lower end is hidden in the head.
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
