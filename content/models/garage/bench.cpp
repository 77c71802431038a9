#include "engine_parts.h"
#include "room.h"
#include "tools.h"

/// The bench. Free on its top, as seen from the front: the place of the vice on the left, of the gauge and the fuel can
/// on the right.
namespace Torvella::Models {

namespace {

constexpr double Width = 2000, Depth = 750, Top = BenchTop.y, Thick = 46;
constexpr double Left = BenchTop.x + Width / 2, Right = BenchTop.x - Width / 2; // as seen from the front
constexpr double Back = BenchTop.z - Depth / 2, Front = BenchTop.z + Depth / 2;
constexpr double LegSize = 62, ShelfTop = 230;

void AddTop() {
	Item& top = NewItem("G_banco_piano");
	constexpr int Boards = 5;
	for (int i = 0; i < Boards; ++i) { // no two are quite as long; a gap between them would break into dots from afar
		const double z = Back + i * Depth / Boards, shorter = i % 2 ? 4 : 0;
		top.Add(Surface::WornWood, SoftBox({Right + shorter, Top - Thick, z}, {Left - shorter, Top, z + Depth / Boards},
										   i == Boards - 1 ? 6 : 0));
	}
}

void AddFrame() {
	Item& frame = Shared("G_banco_telaio");
	const double under = Top - Thick;
	for (const double x : {Right + 30, Left - 30 - LegSize})
		for (const double z : {Back + 30, Front - 40 - LegSize}) {
			frame.Add(Surface::Sheet, SoftBox({x, 6, z}, {x + LegSize, under, z + LegSize}, 4), Petrol);
			frame.Add(Surface::Steel, SoftBox({x - 16, 0, z - 10}, {x + LegSize + 16, 7, z + LegSize + 10}, 1.5));
		}
	for (const double z : {Back + 36, Front - 46 - LegSize + 12})
		frame.Add(Surface::Sheet, SoftBox({Right + 92, under - 70, z}, {Left - 92, under, z + 50}, 3), Petrol);
	for (const double x : {Right + 36, Left - 80})
		for (const double y : {ShelfTop - 60, under - 70})
			frame.Add(Surface::Sheet, SoftBox({x, y, Back + 92}, {x + 46, y + 44, Front - 102}, 3), Petrol);
	for (const double z : {Back + 160, Back + 330, Back + 500}) // the shelf's boards
		frame.Add(Surface::Wood, SoftBox({Right + 40, ShelfTop - 24, z - 82}, {Left - 40, ShelfTop, z + 82}, 3),
				  {0.6f, 0.52f, 0.45f});
	for (const double x : {Right + 160, Left - 160, BenchTop.x}) // coach bolts in the front rail
		frame.Add(Surface::Steel, Turned({{13, 0}, {11, 5}, {0, 8}}, {x, under - 35, Front - 46}, {0, 0, 1}, 10));
	NewItem("G_banco_alzata")
		.Add(Surface::WornWood, SoftBox({Right, Top - Thick, Back - 24}, {Left, Top + 82, Back - 1}, 4));
}

/// Four drawers on the right; the second has not been pushed home.
void AddDrawers() {
	Item& chest = Shared("G_banco_telaio");
	constexpr double X0 = Right + 100, X1 = X0 + 520, Z0 = Back + 150, Z1 = Front - 62, Y0 = ShelfTop,
					 Y1 = Top - Thick - 76;
	for (const double x : {X0, X1 - 12}) chest.Add(Surface::Sheet, SoftBox({x, Y0, Z0}, {x + 12, Y1, Z1}, 2), Petrol);
	chest.Add(Surface::Sheet, SoftBox({X0, Y0, Z0}, {X1, Y1, Z0 + 10}, 0), Petrol);
	static constexpr const char* Labels[] = {"CHIAVI", "FRENI", "MINUTERIA", "VARIE"};
	const double step = (Y1 - Y0) / 4;
	for (int i = 0; i < 4; ++i) {
		const double high = Y1 - i * step, low = high - step + 5, out = i == 1 ? 74 : 0, face = Z1 + 8 + out,
					 x = (X0 + X1) / 2;
		chest.Add(Surface::Sheet, SoftBox({X0 + 14, low, face - 14}, {X1 - 14, high, face}, 3), Petrol);
		if (out > 0) { // its sides and what one sees in it
			for (const double side : {X0 + 18, X1 - 22})
				chest.Add(Surface::Sheet, SoftBox({side, low + 8, Z0 + 60}, {side + 4, high - 12, face - 12}, 0),
						  Petrol);
			chest.Add(Surface::Sheet, SoftBox({X0 + 18, low + 8, Z0 + 60}, {X1 - 18, low + 12, face - 12}, 0), Petrol);
			for (const double at : {-170.0, -110.0, -40.0, 60.0, 150.0})
				chest.Add(Surface::Steel,
						  SoftBox({x + at, low + 12, face - 60}, {x + at + 34, high - 26, face - 20}, 4));
		}
		// A pull and a card in its frame.
		chest.Add(Surface::Steel, Hose({{x - 62, high - 66, face},
										{x - 56, high - 68, face + 24},
										{x + 56, high - 68, face + 24},
										{x + 62, high - 66, face}},
									   10, 7));
		chest.Add(Surface::Steel, SoftBox({x - 54, high - 46, face - 1}, {x + 54, high - 14, face + 2}, 1));
		chest.Add(Surface::Paper, Hung(Cutout(Rectangle(100, 25)), {x, high - 30, face + 2.6}), White);
		chest.Add(Surface::Paper, Hung(Lettering(Labels[i], 12), {x, high - 36, face + 3}), Ink);
	}
}

// On the shelf below

void AddStores() {
	Item& stores = Shared("G_banco_telaio");
	AddCanister(stores, {4190, ShelfTop, Back + 360}, 8, Cream);
	// A wooden crate with two barrels and rags.
	constexpr double X0 = 3480, X1 = 3960, Z0 = Back + 170, Z1 = Front - 190;
	const Colour old{0.75f, 0.62f, 0.48f};
	for (const double y : {4.0, 84.0}) {
		for (const double z : {Z0, Z1 - 14})
			stores.Add(Surface::Wood, SoftBox({X0, ShelfTop + y, z}, {X1, ShelfTop + y + 72, z + 14}, 2), old);
		for (const double x : {X0 - 14, X1})
			stores.Add(Surface::Wood, SoftBox({x, ShelfTop + y, Z0}, {x + 14, ShelfTop + y + 72, Z1}, 2), old);
	}
	stores.Add(Surface::Wood, SoftBox({X0, ShelfTop, Z0}, {X1, ShelfTop + 12, Z1}, 0), old);
	stores.Add(Surface::Paper, Hung(Lettering("RICAMBI", 34), {(X0 + X1) / 2, ShelfTop + 22, Z1 + 0.6}), Ink);
	AddBarrel(stores, {X0 + 90, ShelfTop + 90, Z0 + 160}, 20);
	AddBarrel(stores, {X0 + 230, ShelfTop + 96, Z0 + 130}, -35);
	AddHead(stores, {X0 + 380, ShelfTop + 100, Z0 + 190}, 50);
	// A jack lies in front of the drawers' side.
	stores.Add(Surface::Steel,
			   Turned({{46, 0}, {46, 150}, {22, 152}, {22, 190}, {30, 192}, {30, 204}, {0, 206}},
					  {3230, ShelfTop, Back + 420}, {0, 1, 0}, 16),
			   Red);
}

// On the top

void AddRag(Item& item) {
	// Thrown down near the edge; the rest hangs over it in folds.
	item.Add(
		Surface::Paper,
		Cloth(14, 22,
			  [](double u, double v) {
				  const double lies = 145, length = 400 - 60 * u, along = (v - 0.02) * length;
				  const double fold = std::sin(u * 15 + v * 2) * 0.6 + std::sin(u * 31 + 1) * 0.25;
				  const double x = 3500 + (u - 0.5) * (270 - 60 * v) + 26 * v;
				  if (along < lies)
					  return Point3{x + 12 * std::sin(v * 9), Top + 8 + 3.5 * fold * (1 + 2 * v), Front - lies + along};
				  const double bend = std::min((along - lies) / 14, 1.57), down = std::max(along - lies - 22, 0.0);
				  return Point3{x, Top - 8 + 18 * std::cos(bend) + 2 * fold * std::cos(bend) - down,
								Front - 5 + 18 * std::sin(bend) + (9 + 0.05 * down) * (fold + 0.8) * std::sin(bend)};
			  }),
		{0.55f, 0.2f, 0.15f});
}

void AddOilCan(Item& item, Point3 at) {
	item.Add(Surface::Sheet,
			 Turned({{44, 0}, {46, 4}, {46, 58}, {42, 64}, {14, 96}, {10, 104}, {0, 106}}, at, {0, 1, 0}, 18), Brass);
	item.Add(Surface::Steel, Hose({at + Point3{0, 100, 0}, at + Point3{-10, 150, 6}, at + Point3{-62, 226, 30}}, 6, 7));
	item.Add(Surface::Steel, Hose(Course({at + Point3{45, 54, 0}, at + Point3{76, 52, 0}, at + Point3{78, 22, 0},
										  at + Point3{46, 10, 0}},
										 12),
								  6, 6));
}

void AddMug(Item& item, Point3 at) {
	item.Add(Surface::Plastic, Turned({{34, 0}, {38, 3}, {39, 78}}, at, {0, 1, 0}, 18), White);
	item.Add(Surface::Plastic, Turned({{39, 78}, {40.5, 80}, {38, 82}, {36, 80}}, at, {0, 1, 0}, 18), Blue);
	item.Add(Surface::Plastic, Turned({{36, 80}, {35, 50}}, at, {0, 1, 0}, 18), White);
	item.Add(Surface::Plastic, Turned({{35.5, 56}, {0, 56}}, at, {0, 1, 0}, 18), {0.035f, 0.015f, 0.008f});
	item.Add(Surface::Plastic,
			 Hose(Course({at + Point3{-37, 66, 0}, at + Point3{-62, 62, 4}, at + Point3{-64, 34, 4},
						  at + Point3{-38, 20, 0}},
						 11),
				  8, 6),
			 White);
}

void AddTinOfScrews(Item& item, Point3 at) {
	item.Add(Surface::Steel,
			 Turned({{58, 0}, {58, 30}, {59.5, 32}, {57, 33}, {56, 31}, {56, 8}, {0, 8}}, at, {0, 1, 0}, 20));
	for (int i = 0; i < 15; ++i) {
		const double turn = i * 2.4, radius = 12.5 * std::sqrt(double(i));
		const Point3 place =
			at + Point3{radius * std::cos(turn), 12 + 7 * std::cos(radius / 32), radius * std::sin(turn)};
		const Point3 lean = glm::normalize(Point3{std::sin(i * 1.7), 1.4, std::cos(i * 2.9)});
		item.Add(Surface::Steel, Hexagon(place, lean, 11 + i % 3 * 2, 7),
				 i % 4 == 1 ? Brass : Colour{0.8f, 0.8f, 0.8f});
	}
}

void AddCaliper(Item& item, Point3 at, double degrees) {
	const Outline beam = Outline(
		{{0, 0}, {230, 0}, {230, 15}, {0, 15}, {-4, 34}, {-12, 34}, {-16, 15}, {-16, -40}, {-9, -40}, {0, -12}});
	const Outline slide = Outline(
		{{62, -3}, {110, -3}, {110, 18}, {72, 18}, {66, 34}, {62, 34}, {54, 18}, {54, -40}, {61, -40}, {66, -12}});
	item.Add(Surface::Steel, Laid(Cutout(beam, 4, 0.8), at, degrees));
	item.Add(Surface::Steel, Laid(Cutout(slide, 7, 1), at, degrees), {0.8f, 0.8f, 0.8f});
}

/// It plays all day; the aerial is bent.
void AddRadio() {
	Item& radio = NewItem("G_banco_radio");
	constexpr double W = 125, H = 165, D = 36;
	const auto add = [&](Surface surface, Skin skin, Colour tint) {
		radio.Add(surface, Placed(std::move(skin), {4272, Top, Back + 92}, {0, 14, 0}), tint);
	};
	add(Surface::Wood, SoftBox({-W, 5, -D}, {W, H, D}, 8), {0.5f, 0.3f, 0.2f});
	add(Surface::Plastic, SoftBox({-W + 9, 13, D - 4}, {W - 9, H - 9, D + 3}, 2), {0.3f, 0.28f, 0.24f});
	for (int i = 0; i < 11; ++i)
		add(Surface::Plastic, SoftBox({-8, 24 + i * 8.5, D + 3}, {W - 16, 28 + i * 8.5, D + 5}, 0), Black);
	add(Surface::Paper, SoftBox({-W + 16, H - 44, D + 2}, {W - 16, H - 18, D + 4}, 1), Cream);
	for (int i = 0; i < 9; ++i)
		add(Surface::Paper,
			SoftBox({-92 + i * 22.0, H - 36, D + 4}, {-90.6 + i * 22.0, H - (i % 2 ? 26.0 : 22.0), D + 4.4}, 0), Ink);
	add(Surface::Plastic, SoftBox({22, H - 42, D + 4}, {24, H - 20, D + 5}, 0), Red);
	for (const double y : {46.0, 90.0})
		add(Surface::Plastic, Turned({{19, 0}, {18, 12}, {15, 14}, {0, 14}}, {-64, y, D + 3}, {0, 0, 1}, 16), White);
	add(Surface::Steel, Hose({{-100, H, -20}, {-112, H + 210, -24}, {-96, H + 400, -20}}, 4, 5), {1, 1, 1});
	for (const double x : {-90.0, 90.0}) add(Surface::Rubber, SoftBox({x - 12, 0, -20}, {x + 12, 6, 20}, 0), {1, 1, 1});
	add(Surface::Plastic, Hose({{-92, H - 4, 0}, {-92, H + 22, 0}, {92, H + 22, 0}, {92, H - 4, 0}}, 9, 6), Black);
}

void AddNewspaper(Item& item, Point3 at, double degrees) {
	const Colour print{0.30f, 0.29f, 0.27f}, text{0.50f, 0.485f, 0.44f};
	const auto add = [&](Skin skin, Colour colour, double off = 0.4) {
		item.Add(Surface::Paper, Laid(std::move(skin), at + Point3{0, off, 0}, degrees), colour);
	};
	add(Cutout(Rectangle(410, 300)), {0.60f, 0.58f, 0.52f}, 0);
	add(Placed(Lettering("NOTIZIE", 30, 0.2), {-98, 108, 0}), print);
	add(Cutout(Rectangle(150, 92, {112, 76})), print); // a photograph
	for (int column = 0; column < 4; ++column)
		for (int line = 0; line < 15; ++line) {
			const float y = 92 - line * 15.f, width = line % 5 == 4 ? 46 : 84;
			if (column < 2 || y < 20) add(Cutout(Rectangle(width, 3, {-190 + column * 98 + width / 2, y})), text);
		}
}

void AddWorkInHand() {
	Item& work = Shared("G_banco_lavoro");
	// A cylinder and its head on yesterday's newspaper.
	AddNewspaper(work, {3560, Top + 0.6, Back + 330}, 7);
	AddBarrel(work, {3630, Top + 2, Back + 300}, 24);
	AddHead(work, {3480, Top + 2, Back + 360}, 60);
	const auto lay = [&](const Tool& tool, Point3 at, double degrees) {
		tool.AddTo(work, [&](Skin skin) { return Laid(std::move(skin), at, degrees); });
	};
	lay(Spanner(17), {3880, Top, Front - 200}, 64);
	lay(Spanner(13), {3890, Top, Front - 130}, 80);
	lay(Screwdriver(110, Ochre), {3150, Top, Front - 140}, -58);
	AddCaliper(work, {3330, Top, Front - 240}, 12);

	Item& things = Shared("G_banco_lavoro");
	AddOilCan(things, {3300, Top, Back + 110});
	AddTinOfScrews(things, {3165, Top, Back + 170});
	AddMug(things, {3850, Top, Back + 120});
	AddRag(NewItem("G_banco_straccio"));
}

} // namespace

void AddBench() {
	AddTop();
	AddFrame();
	AddDrawers();
	AddStores();
	AddWorkInHand();
	AddRadio();
	AddToolWall();
}

} // namespace Torvella::Models
