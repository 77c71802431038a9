#include "brushes.h"
#include "cloth.h"
#include "engine_parts.h"
#include "props.h"
#include "tools.h"

/// The bench. Free on its top, as seen from the front: the place of the vice on the left, of the gauge and the fuel can
/// on the right.
namespace Torvella::Models {

using namespace Brushes;

namespace {

constexpr double Width = 2000, Depth = 750, Top = BenchTop.y, Thick = 46;
constexpr double Left = BenchTop.x + Width / 2, Right = BenchTop.x - Width / 2; // as seen from the front
constexpr double Back = BenchTop.z - Depth / 2, Front = BenchTop.z + Depth / 2;
constexpr double LegSize = 62, ShelfTop = 230;
constexpr float UnderLamp = 0.76f; // steel that lies there at its full brightness turns white

void AddTop() {
	Item& top = NewItem("G_banco_piano");
	constexpr int Boards = 5;
	for (int i = 0; i < Boards; ++i) { // no two are quite as long; a gap between them would break into dots from afar
		const double z = Back + i * Depth / Boards, shorter = i % 2 ? 4 : 0;
		const double edge = i == Boards - 1 ? 6 : 0;
		Skin board = SoftBox({Right + shorter, Top - Thick - edge, z}, {Left - shorter, Top, z + Depth / Boards}, edge);
		for (Point3& p : board.points) p.y = std::max(p.y, Top - Thick); // so would a rounded edge in the shade below
		top.Add(Surface::WornWood, std::move(board));
	}
}

void AddFrame() {
	const Group frame{Shared("G_banco_telaio"), Point3(0)};
	const double under = Top - Thick;
	for (const double x : {Right + 30, Left - 30 - LegSize})
		for (const double z : {Back + 30, Front - 12 - LegSize}) {
			frame.Paint(Enamel(1), SoftBox({x, 6, z}, {x + LegSize, under, z + LegSize}, 4), Petrol);
			frame.Paint(Enamel(1), SoftBox({x - 16, 0, z - 10}, {x + LegSize + 16, 7, z + LegSize + 10}, 0), Petrol);
		}
	const double rail = Front - 6 - LegSize;
	frame.Paint(Enamel(0.25f), SoftBox({Right + 92, under - 70, rail}, {Left - 92, under + 10, rail + 50}, 0), Petrol);
	for (const double x : {Right + 36, Left - 80})
		for (const double y : {ShelfTop - 60, under - 70})
			frame.Add(Surface::Sheet, SoftBox({x, y, Back + 92}, {x + 46, y + 44, Front - 74}, 0), Petrol);
	for (const double z : {Back + 160, Back + 330, Back + 500}) // the shelf's boards
		frame.Paint(Timber(1), SoftBox({Right + 40, ShelfTop - 24, z - 82}, {Left - 40, ShelfTop, z + 82}, 0),
					{0.62f, 0.53f, 0.42f});
	NewItem("G_banco_alzata")
		.Add(Surface::WornWood, SoftBox({Right, Top - Thick, Back - 24}, {Left, Top + 82, Back - 1}, 4));
}

/// Four drawers on the right; the lowest, which hides no label, has not been pushed home.
void AddDrawers() {
	const Group chest{Shared("G_banco_telaio"), Point3(0)};
	constexpr double X0 = Right + 100, X1 = X0 + 520, Z0 = Back + 150, Z1 = Front - 22, Y0 = ShelfTop,
					 Y1 = Top - Thick - 76;
	for (const double x : {X0, X1 - 12}) chest.Paint(Enamel(0.8f), SoftBox({x, Y0, Z0}, {x + 12, Y1, Z1}, 2), Petrol);
	chest.Add(Surface::Sheet, SoftBox({X0, Y0, Z0}, {X1, Y1, Z0 + 10}, 0), Petrol);
	static constexpr const char* Labels[] = {"CHIAVI", "FRENI", "VITI", "VARIE"};
	const double step = (Y1 - Y0) / 4;
	for (int i = 0; i < 4; ++i) {
		const double high = Y1 - i * step, low = high - step + 5, out = i == 3 ? 110 : 0, face = Z1 + 8 + out,
					 x = (X0 + X1) / 2;
		chest.Paint(Smudge({x, low + 30, face}, {170, 55, 30}, 0.4f) | Enamel(0.8f) |
						Print(Rectangle(250, 68, {0, 22}), {0.94f, 0.91f, 0.82f}) |
						Words(Labels[i], Script::Hand, 40, {0, 22}, Ink),
					SoftBox({X0 + 14, low, face - 14}, {X1 - 14, high, face}, 3), Petrol);
		AddPull(chest, {x - 66, low + 30, face}, {x + 66, low + 30, face});
		if (out == 0) continue;
		for (const double side : {X0 + 18, X1 - 22})
			chest.Add(Surface::Sheet, SoftBox({side, low + 8, Z0 + 60}, {side + 4, high - 12, face - 12}, 0), Petrol);
		chest.Add(Surface::Sheet, SoftBox({X0 + 18, low + 8, Z0 + 60}, {X1 - 18, low + 60, face - 12}, 0), Slate);
		AddCarton(chest.Within({x + 140, low + 60, face - 70}, 6), {130, 60, 80}, "", Mustard);
		AddCarton(chest.Within({x - 10, low + 60, face - 66}, -9), {110, 50, 70}, "", Pale);
	}
}

// On the shelf below

void AddStores() {
	const Group shelf{Shared("G_banco_telaio"), {0, ShelfTop, Back}};
	AddCanister(shelf.item, {4170, ShelfTop, Back + 440}, 14, {0.62f, 0.66f, 0.5f});
	AddCarton(shelf.Within({3800, 0, 410}, -6), {380, 230, 290}, "STRACCI");
	AddOilTin(shelf.Within({3460, 0, 480}, 20), Mustard * 0.9f);
	AddTin(shelf.Within({3230, 0, 470}, 24), 80, 170, Sky);
}

// On the top

void AddOilCan(const Group& can) {
	can.Paint(Polished(0.5f), Turned({{46, 0}, {46, 58}, {40, 68}, {14, 96}, {10, 106}}, Point3(0), {0, 1, 0}, 18),
			  {0.72f, 0.58f, 0.36f});
	can.Paint(Polished(0.2f), Hose({{0, 100, 0}, {-10, 150, 6}, {-62, 226, 30}}, 9, 5), Chrome);
	can.Paint(Polished(0.2f), Hose({{45, 54, 0}, {76, 52, 0}, {78, 22, 0}, {46, 10, 0}}, 8, 5), Chrome);
}

void AddMug(const Group& mug) {
	const Skin cup = Turned({{34, 0}, {39, 8}, {40, 80}, {36, 80}, {35, 56}, {0, 56}}, Point3(0), {0, 1, 0}, 18);
	const Brush coffee{[](const Texel& texel) {
		return texel.own.y > 76 ? Blue : texel.ownNormal.y > 0.9f ? Colour{0.16f, 0.08f, 0.04f} : texel.colour;
	}};
	mug.Paint(coffee | Enamel(0.3f), cup, Pale);
	mug.Paint(Enamel(0), Hose(Course({{-37, 66, 0}, {-60, 62, 0}, {-62, 36, 0}, {-38, 20, 0}}, 12), 9, 5), Pale);
}

/// Nuts in a lid, and those that missed it.
void AddNuts(const Group& lid) {
	lid.Paint(Polished(0.7f), Turned({{58, 0}, {59, 18}, {56, 18}, {55, 4}, {0, 4}}, Point3(0), {0, 1, 0}, 14), Forged);
	for (int i = 0; i < 11; ++i) {
		const double turn = i * 2.4, radius = i < 8 ? 16 * std::sqrt(double(i)) : 10. * i;
		lid.Paint(Polished(0) | Print(Circle(8), Black, Lying::OnTop),
				  Turned({{10, 0}, {10, 9}, {0, 9}}, {radius * std::cos(turn), i < 8 ? 4 : 0, radius * std::sin(turn)},
						 {0, 1, 0}, 6),
				  i % 4 == 1 ? Mustard : Chrome);
	}
}

constexpr Point3 OnShade{0, 2, 0};

/// Small things are too thin for the baked light to darken the wood round them: each gets a patch of its own shape.
void AddShade(Item& item, const Outline& shape, Point3 at, double degrees = 0) {
	constexpr float RimMm = 5;
	constexpr Point3 Aside{-3, 0, 2};
	constexpr Colour ShadedWood{0.17f, 0.12f, 0.08f};
	item.Add(Surface::Sheet, Laid(Cutout(shape.Grown(RimMm).Coarse(1)), at + OnShade + Aside, degrees), ShadedWood);
}

void Lay(Item& item, Tool tool, Point3 at, double degrees) {
	AddShade(item, tool.shape, at, degrees);
	for (Tool::Piece& piece : tool.pieces)
		if (piece.surface == Surface::Steel) piece.tint = piece.tint * UnderLamp;
	tool.AddTo(item, [&](Skin skin) { return Laid(std::move(skin), at + OnShade, degrees); });
}

Tool Caliper() {
	const Outline beam = Outline(
		{{0, 0}, {230, 0}, {230, 15}, {0, 15}, {-4, 34}, {-12, 34}, {-16, 15}, {-16, -40}, {-9, -40}, {0, -12}});
	const Outline slide = Outline(
		{{62, -3}, {110, -3}, {110, 18}, {72, 18}, {66, 34}, {62, 34}, {54, 18}, {54, -40}, {61, -40}, {66, -12}});
	return {{{Surface::Steel, Cutout(beam, 4, 0.8), Chrome, Polished(0.1f)},
			 {Surface::Steel, Cutout(slide, 7, 1), Chrome, Polished(0.1f)}},
			beam + slide};
}

/// It plays all day.
void AddRadio(const Group& radio) {
	constexpr double W = 125, H = 165, D = 36;
	radio.Paint(Timber(0.3f), SoftBox({-W, 0, -D}, {W, H, D}, 10), {0.56f, 0.34f, 0.2f});
	Outline slots, scale;
	for (float i = 0; i < 7; ++i) {
		slots = slots + Rectangle(130, 6, {-38, -58 + i * 12});
		scale = scale + Rectangle(3, 12, {-84 + i * 28, 46});
	}
	radio.Paint(Print(slots + Rectangle(204, 28, {0, 46}), Soot) | Print(scale, Mustard) | Enamel(0.2f),
				SoftBox({-W + 11, 12, D - 4}, {W - 11, H - 11, D + 3}, 2), Pale);
	for (const double y : {42.0, 86.0})
		radio.Paint(Enamel(0), Turned({{17, 0}, {16, 13}, {0, 14}}, {-72, y, D + 3}, {0, 0, 1}, 14), Soot * 1.3f);
	radio.Paint(Polished(0), Hose({{-92, H - 4, 0}, {-86, H + 26, 0}, {86, H + 26, 0}, {92, H - 4, 0}}, 10, 5), Chrome);
}

/// A baking tin, black with oil: what is washed in it shows up pale.
void AddTray(const Group& tray) {
	constexpr double X = 200, Z = 140;
	tray.Paint(Enamel(0.2f), SoftBox({-X, 0, -Z}, {X, 4, Z}, 0), {0.13f, 0.13f, 0.13f});
	for (const double side : {-1., 1.}) {
		tray.Paint(Enamel(0.6f), SoftBox({-X, 0, side * Z - 4}, {X, 22, side * Z + 4}, 3), Forged * 0.8f);
		tray.Paint(Enamel(0.6f), SoftBox({side * X - 4, 0, -Z}, {side * X + 4, 22, Z}, 3), Forged * 0.8f);
	}
}

/// A top end is being looked over: its parts in a tray, and the tools in a heap beside it. The game clears all of it
/// away when the player needs the bench.
void AddWorkInHand() {
	Item& work = Shared("G_banco_lavoro");
	const Point3 tray{3630, Top, Back + 385};
	AddShade(work, Rectangle(410, 290), tray, -7);
	AddTray({work, tray, -7});
	AddBarrel(work, {3730, Top + 4, Back + 360}, 24, Forged * 0.85f);
	AddHead(work, {3520, Top + 4, Back + 370}, 80);
	AddPiston(work, {3625, Top + 4, Back + 440});
	Lay(work, Spanner(17), {3900, Top, Front - 125}, 84);
	Lay(work, Spanner(13), {3860, Top, Front - 60}, 91);
	Lay(work, Screwdriver(110, Mustard), {3250, Top, Front - 300}, -58);
	Lay(work, Caliper(), {3590, Top, Front - 110}, 8);

	const auto stand = [&](double x, double fromBack, float diameter, double degrees = 0) {
		const Point3 at{x, Top, Back + fromBack};
		AddShade(work, Circle(diameter), at);
		return Group{work, at, degrees};
	};
	AddNuts(stand(3335, 330, 116));
	AddOilCan(stand(3330, 110, 92));
	AddTin(stand(3425, 70, 100, 20), 50, 120, Petrol);
	AddSprayCan(stand(3235, 60, 60), Mustard);
	AddMug(stand(3790, 130, 74));
	Item& beyondVice = NewItem("G_banco_radio");
	Lay(beyondVice, Mallet(), {4300, Top, Front - 300}, 14);
	AddRadio({beyondVice, {4262, Top, Back + 92}, 4});
	AddRag({NewItem("G_banco_straccio", work.name), {3170, Top, Front}}, 230, Pale * 0.92f, Signal);
}

constexpr Point3 BackMin{Right, 60, Back - 30}, BackMax{Left, Top + 82, Back - 25};

} // namespace

/// Closes the bench, for a room in which one can walk round it. The wall's shadow would leave it black.
void AddBenchBack() {
	Item& sheet = NewItem("G_banco_schiena");
	sheet.Add(Surface::Sheet, SoftBox(BackMin, BackMax, 0), Petrol);
	Wrap(sheet);
}

void AddBench() {
	AddTop();
	AddFrame();
	AddDrawers();
	AddStores();
	AddWorkInHand();
	AddToolWall();
}

} // namespace Torvella::Models
