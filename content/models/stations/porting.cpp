/*
 * Builds the porting station as one fitting, in mm, with y up and the front at +z. AddPorting
 * makes the item and passes it through six functions, which add their own pieces around the shared
 * Top and ToolY. Marks and traces are laid beside the shapes they belong to and name the kinds of
 * wear that looks.cpp draws. Many ends are sunk into a neighbour, so moving one shape can open a
 * gap at another.
 */
#include "engine_parts.h"
#include "hardware.h"

/// The porting station: a steel cabinet. All on its top is low, since the bench is seen across it.
namespace Torvella::Models::Stations {

namespace {

constexpr double Top = 902, HalfWidth = 460, HalfDepth = 310;
constexpr Colour Body = MachineGreen * 0.92f, Fronts = MachineGreen * 1.08f, Beech{0.60f, 0.45f, 0.29f};
// 48 mm above Top: with a greatest radius of 28.5, the tool hangs 19.5 clear of the sheet.
constexpr double ToolY = 950; // the rotary tool's axis, along x

void AddDrawers(const Side& front) {
	struct Drawer {
		const char* holds;
		float height; // mm
	};
	// Four heights and three gaps of 12 make 716, from 835 down to 119: just the span of the door
	// beside them. A changed height needs the door changed too.
	constexpr Drawer Drawers[] = {{"FRESE", 140}, {"MOLE", 150}, {"DIME", 170}, {"LIME", 220}};
	constexpr float Middle = -170, Width = 490;
	float top = 835;
	for (const Drawer& drawer : Drawers) {
		const Vec2 at{Middle, top - drawer.height / 2};
		const Side face = front.Panel(at, {Width, drawer.height}, 12, Fronts);
		face.Handle({30, -6}, {190, -6});
		face.Sign(drawer.holds, {-112, -8}, {204, 66}, 37);
		top -= drawer.height + 12;
	}
	// `top` is one gap below the last drawer by now, at 107, so the kicks land at 137, low on its
	// front.
	front.Mark(Trace::Knocks, {Middle - 200, top + 30}, {Middle + 200, top + 30}, 130, 0.6f); // shut with a boot
}

void AddCabinet(Item& table) {
	// The plinth stands 10 mm inside the body's outline and runs 15 mm up into it, so no gap shows
	// between them.
	table.Add(Enamel, Sleeve({0, 50, 0}, {900, 100, 600}, 1), Coal);
	table.Add(Enamel, SoftBox({-HalfWidth, 85, -HalfDepth}, {HalfWidth, 870, HalfDepth}, 8), Body);
	for (const double x : {-1.0, 1.0})
		for (const double z : {-1.0, 1.0})
			table.Add(Enamel, Bar({x * (HalfWidth - 14), 433, z * (HalfDepth - 14)}, {44, 866, 44}, 7), Body * 0.8f);

	const Side front{table, Z * HalfDepth, Side::Front};
	AddDrawers(front);
	const Side door = front.Panel({252, 477}, {320, 716}, 12, Fronts);
	door.Handle({-122, 90}, {-122, 230});
	door.Louvres({0, -190}, 200, 5, Fronts);
	door.Mark(Trace::Knocks, {-150, -350}, {150, -350}, 140, 0.6f);
	door.Mark(Trace::Rust, {20, -390}, {200, -390}, 120, 0.8f);
	// A port map, taped to the door.
	const Side map = door.Moved({30, 80}, 0.5);
	table.Add(Plastic, map.Put(Cutout(Rectangle(190, 230).Turned(-2)), Vec2(0)), Parchment);
	for (const Vec2 port : {Vec2(0, 44), Vec2(-50, -22), Vec2(48, -26)}) {
		const Outline window = Rectangle(port.x == 0 ? 84 : 54, 48, port).Rounded(10);
		map.Paint(window - window.Grown(-6), Blue, 1);
	}
	map.Paint(Rectangle(150, 5, {-2, -76}).Turned(-2), Oxide, 1);
	// The height falls by 1 in 30, close to the 2 degrees by which the sheet is turned: 117.7 on
	// the left, 114.1 on the right.
	for (const float x : {-50.f, 56.f}) map.Paint(Rectangle(22, 44, {x, 116 - x / 30}), Blue * 1.4f, 1);

	const Side sides[] = {{table, {HalfWidth, 477, 0}, Side::PlusX},
						  {table, {-HalfWidth, 477, 0}, Side::MinusX},
						  {table, {0, 477, -HalfDepth}, Side::Back}};
	for (const Side& side : sides) {
		const Side lid = side.Panel({0, 0}, {490, 700}, 4, Body);
		lid.Screws({456, 666}, 11);
		lid.Louvres({0, -190}, 300, 5, Body);
	}
	AddContact(table, Point3(0), {910, 610});
}

void AddTop(Item& table) {
	// Wood stops 3 mm below Top and the sheet starts 8 below, so the sheet is let in by 5 and
	// leaves a border of 12 mm showing all round.
	table.Add(Wood, SoftBox({-490, 858, -335}, {490, Top - 3, 345}, 6), Beech * 0.8f); // under the sheet
	table.Add(Casting, SoftBox({-478, Top - 8, -323}, {478, Top, 333}),
			  {0.22f, 0.245f, 0.25f}); // bare, it would dazzle
	table.Add(Enamel, Bar({0, Top + 18, -328}, {970, 46, 10}, 3), Body);

	const Side top{table, Y * Top, Side::Top};
	top.Mark(Trace::Filings, {-320, -60}, {-250, -120}, 190, 0.7f);
	top.Mark(Trace::Filings, {-330, -140}, {330, -100}, 480, 0.42f);
	top.Mark(Trace::Oil, {270, 40}, {330, 130}, 130, 0.9f);
	top.Mark(Trace::Oil, {-150, -250}, {-190, -240}, 70, 0.8f);
	top.Mark(Trace::Rust, {-200, 310}, {450, 310}, 80, 0.5f);
	top.Mark(Trace::Hands, {-300, -345}, {100, -345}, 70);
	for (const Vec2 tin : {Vec2(120, -230), Vec2(-70, 220)}) // where tins have stood
		top.Paint(Washer(84, 76, tin) - Circle(50, tin + Vec2(30, 26)), {0.2f, 0.15f, 0.11f});
}

/// The handpiece, driven through a flexible shaft by a motor at the back.
void AddRotaryTool(Item& table) {
	constexpr Point3 Tool{0, ToolY, 0}, Motor{-190, Top + 62, -225};
	table.Add(Casting, Turned({{0, -104}, {18, -102}, {26.5, -91}, {27.5, -30}, {26.5, 30}}, Tool, X, 16),
			  Oxide * 0.85f);
	AddTrace(table, Trace::Hands, Tool + Point3{-20, 26, 10}, Tool + Point3{30, 26, 10}, 50);
	AddTrace(table, Trace::Knocks, Tool - X * 95.0, Tool - X * 60.0, 90);
	table.Add(Metal, Turned({{26.5, 30}, {28.5, 34}, {26.5, 60}, {28.5, 90}, {12, 106}, {0, 106}}, Tool, X, 16),
			  Bright);
	table.Add(Metal, Rod(Tool + X * 100.0, Tool + X * 137.0, 5, 6), Bright);
	table.Add(Metal, Rod(Tool - X * 100.0, Tool - X * 140.0, 20), Bright);
	// The cable starts 5 mm inside the rod and ends 10 mm inside the motor, which hides both its
	// ends.
	table.Add(Matt,
			  Cable({Tool - X * 135.0,
					 {-230, Top + 26, 6},
					 {-370, Top + 8, -30},
					 {-430, Top + 14, -140},
					 {-380, Motor.y - 10, -218},
					 Motor - X * 110.0},
					15),
			  Coal);

	table.Add(
		Casting,
		Turned({{0, -120}, {16, -120}, {22, -92}, {46, -70}, {52, -56}, {52, 60}, {44, 78}, {0, 84}}, Motor, X, 18),
		Oxide * 0.72f);
	AddTrace(table, Trace::Knocks, Motor + Point3{-70, 40, 30}, Motor + Point3{70, 40, 30}, 70);
	AddTrace(table, Trace::Hands, Motor + Point3{-70, 0, 50}, Motor + Point3{0, 30, 50}, 70);
	table.Add(Metal, Turned({{53, -12}, {53, 12}}, Motor, X, 18), Dull);
	for (const double x : {30.0, 40.0, 50.0}) table.Add(Print, Turned({{53, x}, {53, x + 5}}, Motor, X, 18), Coal);
	// The motor's underside is at Top + 10 and this foot reaches Top + 20, so the motor sits 10 mm
	// deep in it.
	table.Add(Casting, Bar({Motor.x, Top + 10, Motor.z}, {130, 20, 110}, 5), Graphite);
}

void AddBurrs(Item& table) {
	constexpr Point3 Block{60, Top, 215};
	table.Add(Wood, Bar(Block + Y * 14.0, {190, 28, 56}, 3), Beech);
	for (int i = 0; i < 7; ++i) {
		const Point3 foot = Block + Point3{25.0 * (i - 3), 28, i % 2 ? 10 : -10};
		// Remainders give an uneven but fixed set: radii from 4 to 7, shanks from 26 to 35 high,
		// the same in every build.
		const double r = 4 + (i * 5) % 4, height = 26 + (i * 7) % 13;
		table.Add(Metal, Turned({{2, 0}, {2, height}}, foot, Y, 5), Bright);
		table.Add(i % 3 ? Metal : Enamel, Turned({{0, 0}, {r, 3}, {r * 0.9, 12}, {0, 20}}, foot + Y * height, Y, 7),
				  i % 3 ? Bright : Copper);
	}
}

/// A cylinder, held down on a turntable by two straps.
void AddWork(Item& table) {
	constexpr Point3 Work{315, Top, 0};
	table.Add(Enamel, Turned({{96, 0}, {96, 12}, {84, 18}, {0, 18}}, Work, Y, 20), Graphite);
	table.Add(Metal, Rod(Work + Y * 18.0, Work + Y * 32.0, 160, 20), Blued);
	AddBarrel(table, Work + Y * 32.0, 200);
	// The pieces overlap so that no gap shows: a stud starts 2 mm inside the plate, its strap
	// spans 128.5 to 137.5 above Work, and the nut starts at 137.
	for (const double z : {-66.0, 66.0}) {
		table.Add(Metal, Rod(Work + Point3{0, 30, z}, Work + Point3{0, 156, z}, 9, 6), Bright);
		table.Add(Metal, Bar(Work + Point3{0, 133, z * 0.8}, {22, 9, 50}), Dull);
		table.Add(Metal, Hexagon(Work + Point3{0, 137, z}, Y, 16, 9), Brass);
	}
}

/// Bent over the cylinder. Its light, among the game's `Lamps`, stands just before the shade's mouth.
void AddLamp(Item& table) {
	constexpr Point3 Foot{300, Top, -265}, Head{190, Top + 225, -50};
	// Of unit length, since it is multiplied by distances in mm below.
	const Point3 way = glm::normalize(Point3{0.62, -0.72, 0.3});
	table.Add(Enamel, Turned({{52, 0}, {50, 14}, {14, 24}, {11, 50}}, Foot, Y, 14), Graphite);
	const std::vector<Point3> neck{Foot + Y * 40.0, Foot + Point3{-14, 150, 8}, Foot + Point3{-80, 262, 62},
								   Head + Point3{-50, 70, -66}, Head - way * 40.0};
	table.Add(Plastic, Hose(Course(neck, 26), 13, 7), Graphite);
	// Drawn along −way, so the mouth at −50 falls on 50 along `way`, where the glowing lining
	// begins; the bulb ends at 48, just inside.
	table.Add(Enamel, Turned({{52, -50}, {56, -50}, {46, -16}, {22, 10}, {18, 46}, {0, 50}}, Head, -way, 18),
			  Green * 0.9f);
	AddTrace(table, Trace::Knocks, Head, Head + way * 60.0, 130, 0.5f);
	table.Add(Glow, Turned({{52, 50}, {40, 16}, {0, 4}}, Head, way, 18), {0.74f, 0.63f, 0.44f});
	table.Add(Glow, Turned({{12, 6}, {22, 28}, {17, 42}, {0, 48}}, Head, way, 10), {1, 0.94f, 0.8f});
}

} // namespace

void AddPorting() {
	// The name must match its entry in `Aged` in make_stations.cpp; otherwise Make would hand the
	// fitting to Tile, with the shared repeating materials, instead of ageing it.
	Item& table = NewFitting("STATION_postazione_dremel");
	AddCabinet(table);
	AddTop(table);
	AddRotaryTool(table);
	AddBurrs(table);
	AddWork(table);
	AddLamp(table);
}

} // namespace Torvella::Models::Stations
