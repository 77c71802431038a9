#include "engine/core/random.h"
#include "engine_parts.h"
#include "hardware.h"

/// The porting station: a steel cabinet. All on its top is low, since the bench is seen across it.
namespace Torvella::Models::Stations {

namespace {

constexpr double Top = 902, HalfWidth = 460, HalfDepth = 310;
constexpr Colour Worn = ToolRed * 0.85f;
constexpr double ToolY = 950; // the rotary tool's axis, along x

void AddDrawers(const Side& front) {
	struct Drawer {
		const char* holds;
		float height, pulled; // mm
	};
	constexpr Drawer Drawers[] = {{"FRESE", 110, 70}, {"MOLE", 130, 0}, {"DIME", 190, 0}, {"CILINDRI", 250, 0}};
	constexpr float Middle = -170, Width = 490;
	float top = 835;
	for (const Drawer& drawer : Drawers) {
		const Vec2 at{Middle, top - drawer.height / 2};
		const Side face = front.Panel(at, {Width, drawer.height}, 12 + drawer.pulled, MachineBlue * 1.12f);
		const float edge = drawer.height / 2 - 6;
		face.Handle({-90, edge - 42}, {90, edge - 42});
		face.Label(drawer.holds, {-168, edge - 42}, {96, 34});
		face.Chips({-230, edge}, {230, edge}, 6);
		if (drawer.pulled > 0) {
			Side{front.item, front.At({Middle, top}, drawer.pulled / 2), Side::Top}.Paint(
				Rectangle(Width - 16, drawer.pulled), Coal);
			front.Shade({Middle, top - drawer.height}, {Width - 40, 30}, 60, 0.35f, 14);
		}
		top -= drawer.height + 12;
	}
}

void AddCabinet(Item& table) {
	table.Add(Enamel, Sleeve({0, 50, 0}, {900, 100, 600}, 1), Coal);
	table.Add(Enamel, SoftBox({-HalfWidth, 85, -HalfDepth}, {HalfWidth, 870, HalfDepth}, 8), MachineBlue);
	for (const double x : {-1.0, 1.0})
		for (const double z : {-1.0, 1.0})
			table.Add(Enamel, Bar({x * (HalfWidth - 14), 433, z * (HalfDepth - 14)}, {44, 866, 44}, 7),
					  MachineBlue * 0.8f);

	const Side front{table, Z * HalfDepth, Side::Front};
	AddDrawers(front);
	const Side door = front.Panel({252, 477}, {320, 716}, 12, MachineBlue * 1.12f);
	door.Handle({-122, 90}, {-122, 230});
	door.Louvres({0, -190}, 200, 5, MachineBlue * 1.12f);
	door.Chips({-150, -350}, {150, -350}, 8);
	door.Chips({-153, 0}, {-153, 330}, 5);
	// A port map, taped to the door.
	const Side map = door.Moved({30, 110}, 0.5);
	map.Paint(Rectangle(170, 210).Turned(-2), Ivory);
	map.Write("TRAVASI", {2, 76}, 17, Coal);
	for (const Vec2 port : {Vec2(0, 20), Vec2(-50, -22), Vec2(48, -26)}) {
		const Outline window = Rectangle(port.x == 0 ? 58 : 36, 30, port).Rounded(7).Coarse(1);
		map.Paint(window - window.Grown(-3, true), Blue, 1);
	}
	map.Write("122 / 176", {-2, -74}, 14, Worn);

	const Side sides[] = {{table, {HalfWidth, 477, 0}, Side::PlusX},
						  {table, {-HalfWidth, 477, 0}, Side::MinusX},
						  {table, {0, 477, -HalfDepth}, Side::Back}};
	for (const Side& side : sides) {
		const Side lid = side.Panel({0, 0}, {490, 700}, 4, MachineBlue);
		lid.Screws({456, 666}, 11);
		lid.Louvres({0, -190}, 300, 5, MachineBlue);
		lid.Chips({-230, -342}, {230, -342}, 7);
	}
	AddShadow(table, Point3(0), {920, 620}, 300, 0.72f);
}

void AddTop(Item& table) {
	table.Add(Enamel, SoftBox({-490, 858, -335}, {490, Top - 3, 345}, 6),
			  {0.56f, 0.40f, 0.25f}); // beech under the sheet
	table.Add(Metal, SoftBox({-478, Top - 8, -323}, {478, Top, 333}), {0.68f, 0.66f, 0.62f});
	table.Add(Enamel, Bar({0, Top + 18, -328}, {970, 46, 10}, 3), MachineBlue);
	Side{table, Z * HalfDepth, Side::Front}.Shade({0, 850}, {860, 10}, 45, 0.3f, 14);
	const Side top{table, Y * Top, Side::Top};
	top.Shade({-20, 0}, {360, 200}, 60, 0.45f);
	top.Shade({-270, -40}, {90, 120}, 150, 0.25f); // grinding dust
	AddCloth(table, {-330, Top, 345}, 170, 130, {0.62f, 0.56f, 0.45f});

	Engine::Random random(3);
	for (int i = 0; i < 80; ++i) { // swarf
		const Vec2 at =
			Vec2(-290, -70) + Polar(70 + 120 * random.NextFloat() * random.NextFloat(), random.Range(-190.f, 20.f));
		top.Paint(Outline({{0, 0}, {random.Range(4.f, 11.f), 1}, {2, 3}}).Turned(random.Range(0.f, 360.f)).Moved(at),
				  Bright, 2);
	}
}

/// The handpiece, driven through a flexible shaft by a motor at the back.
void AddRotaryTool(Item& table) {
	constexpr Point3 Tool{0, ToolY, 0}, Motor{-190, Top + 62, -225};
	table.Add(Enamel, Turned({{0, -104}, {18, -102}, {26.5, -91}, {27.5, -30}, {26.5, 30}}, Tool, X, 16), Worn);
	table.Add(Enamel, Turned({{26.5, 30}, {28.5, 34}, {26.5, 60}, {28.5, 90}, {12, 106}, {0, 106}}, Tool, X, 16), Coal);
	table.Add(Metal, Rod(Tool + X * 100.0, Tool + X * 137.0, 5, 6), Bright);
	table.Add(Metal, Rod(Tool - X * 100.0, Tool - X * 140.0, 20), Bright);
	table.Add(Enamel,
			  Cable({Tool - X * 135.0,
					 {-230, Top + 26, 6},
					 {-370, Top + 8, -30},
					 {-430, Top + 14, -140},
					 {-380, Motor.y - 10, -218},
					 Motor - X * 110.0},
					15),
			  Coal);

	table.Add(
		Enamel,
		Turned({{0, -120}, {16, -120}, {22, -92}, {46, -70}, {52, -56}, {52, 60}, {44, 78}, {0, 84}}, Motor, X, 18),
		Worn);
	table.Add(Metal, Turned({{53, -12}, {53, 12}}, Motor, X, 18), Dull);
	for (const double x : {30.0, 40.0, 50.0}) table.Add(Enamel, Turned({{52.5, x}, {52.5, x + 5}}, Motor, X, 18), Coal);
	table.Add(Enamel, Bar({Motor.x, Top + 10, Motor.z}, {130, 20, 110}, 5), Graphite);
	AddShadow(table, {Motor.x, Top, Motor.z}, {170, 100}, 50, 0.55f);
}

void AddBurrs(Item& table) {
	constexpr Point3 Block{60, Top, 215};
	table.Add(Enamel, Bar(Block + Y * 14.0, {190, 28, 56}, 3), {0.70f, 0.53f, 0.33f});
	for (int i = 0; i < 7; ++i) {
		const Point3 foot = Block + Point3{25.0 * (i - 3), 28, i % 2 ? 10 : -10};
		const double r = 4 + (i * 5) % 4, height = 26 + (i * 7) % 13;
		table.Add(Metal, Turned({{2, 0}, {2, height}}, foot, Y, 5), Bright);
		table.Add(i % 3 ? Metal : Enamel, Turned({{0, 0}, {r, 3}, {r * 0.9, 12}, {0, 20}}, foot + Y * height, Y, 7),
				  i % 3 ? Bright : Copper);
	}
	AddShadow(table, Block, {186, 52}, 26, 0.55f);
}

/// A cylinder, held down on a turntable by two straps.
void AddWork(Item& table) {
	constexpr Point3 Work{315, Top, 0};
	table.Add(Enamel, Turned({{96, 0}, {96, 12}, {84, 18}, {0, 18}}, Work, Y, 20), Worn);
	table.Add(Metal, Rod(Work + Y * 18.0, Work + Y * 32.0, 160, 20), Bright);
	AddBarrel(table, Work + Y * 32.0, 200);
	for (const double z : {-66.0, 66.0}) {
		table.Add(Metal, Rod(Work + Point3{0, 30, z}, Work + Point3{0, 156, z}, 9, 6), Bright);
		table.Add(Metal, Bar(Work + Point3{0, 133, z * 0.8}, {22, 9, 50}), Dull);
		table.Add(Metal, Hexagon(Work + Point3{0, 137, z}, Y, 16, 9), Brass);
	}
	AddShadow(table, Work, {100, 100}, 85, 0.6f);
}

void AddLamp(Item& table) {
	constexpr Point3 Foot{400, Top, -255}, Head{270, Top + 250, -110};
	const Point3 way = glm::normalize(Point3{0.05, -1, 0.75});
	table.Add(Enamel, Turned({{52, 0}, {50, 14}, {14, 24}, {11, 50}}, Foot, Y, 14), Graphite);
	table.Add(Metal, Cable({Foot + Y * 40.0, Foot + Y * 190.0, Foot + Point3{-60, 300, 50}, Head - way * 50.0}, 14),
			  Bright);
	table.Add(Enamel, Turned({{62, -56}, {52, -18}, {24, 12}, {20, 52}, {0, 56}}, Head, -way, 16), Green * 1.2f);
	table.Add(Glow, Turned({{61, 55}, {0, 50}}, Head, way, 18), {1, 0.88f, 0.66f});
	AddShadow(table, Foot, {50, 50}, 55, 0.55f);
}

} // namespace

void AddPorting() {
	Item& table = NewFitting("STATION_postazione_dremel");
	AddCabinet(table);
	AddTop(table);
	AddRotaryTool(table);
	AddBurrs(table);
	AddWork(table);
	AddLamp(table);
}

} // namespace Torvella::Models::Stations
