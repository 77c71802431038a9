#include "booth.h"
#include "woven.h"

/// What the painter works with.
namespace Torvella::Models::Stations::Booth {

namespace {

constexpr Colour AirHose{0.55f, 0.29f, 0.13f};
constexpr Point3 Filter{PostAt.x, 1100, PostAt.y}; // the middle of the game's box, which has a cylinder on it
constexpr Point3 GunAt{830, 1090, 960};            // the middle of its barrel
constexpr double GunScale = 1.15;

/// From the gun's own frame: seen from the side, its nozzle to the right.
Skin OnGun(Skin skin) {
	for (Point3& p : skin.points) p *= GunScale;
	return Placed(std::move(skin), GunAt, {14, 186, 0});
}

void AddGun(Item& booth) {
	// clang-format off
	const Outline
		grip({{-64, 10}, {-16, 10}, {-22, -22}, {-38, -42}, {-42, -72}, {-52, -126}, {-84, -120}, {-74, -62}, {-62, -32}, {-76, -14}}),
		trigger({{14, 10}, {26, 10}, {18, -42}, {4, -78}, {8, -100}, {-2, -98}, {-8, -76}, {4, -38}}),
		hook({{-58, 8}, {-42, 8}, {-48, 34}, {-38, 44}, {-22, 42}, {-22, 51}, {-44, 54}, {-59, 38}});
	// clang-format on
	booth.Add(Enamel, OnGun(Plate(grip.Rounded(9), 26, 8)), Dull);
	booth.Add(Enamel, OnGun(Plate(trigger, 32, 2)), Dull);
	booth.Add(Enamel, OnGun(Cutout(hook, 6, 1, Back::Seen)), Dull);
	booth.Add(Metal, OnGun(Turned({{0, -70}, {15, -68}, {15, 40}, {18, 62}}, Point3(0), X, 8)), Bright);
	booth.Add(Enamel, OnGun(Turned({{0, 60}, {23, 60}, {23, 80}, {0, 80}}, Point3(0), X, 10)), ToolRed);
	booth.Add(Metal, OnGun(Turned({{17, 80}, {12, 92}, {3, 94}, {0, 102}}, Point3(0), X, 8)), Bright);
	for (const double y : {-15.0, 15.0}) booth.Add(Metal, OnGun(Bar({94, y, 0}, {24, 7, 9}, 0)), Bright); // air horns
	for (const double y : {-12.0, 8.0}) booth.Add(Enamel, OnGun(Rod({-98, y, 0}, {-68, y, 0}, 16, 6)), Brass);
	booth.Add(Enamel, OnGun(Rod({-67, -120, 0}, {-72, -160, 0}, 17, 6)), Brass);

	const auto cup = [&](const std::vector<Point2>& profile, int sides, Colour colour) {
		booth.Add(Enamel, OnGun(Turned(profile, {38, 8, 0}, {-0.3, 1, 0}, sides)), colour);
	};
	cup({{9, 0}, {9, 32}}, 6, Brass);
	cup({{9, 30}, {34, 52}, {42, 72}, {44, 108}}, 14, Lerp(Fresh, Ivory, 0.25f) * 0.9f);
	cup({{44, 108}, {46, 146}}, 14, Ivory * 0.8f);
	cup({{49, 144}, {49, 156}, {10, 162}, {0, 172}}, 14, Graphite);
}

/// A water trap round the game's box, the regulator's bonnet round its cylinder.
void AddRegulator(Item& booth) {
	booth.Add(Enamel, Turned({{14, -135}, {56, -112}, {68, -92}, {68, 60}}, Filter, Y, 14), MachineBlue * 1.2f);
	booth.Add(Metal, Turned({{68, 60}, {73, 62}, {73, 92}, {0, 100}}, Filter, Y, 14), Dull);
	const Point3 bonnet = Filter + Z * 50.0;
	booth.Add(Metal, Turned({{0, 84}, {43, 90}, {43, 222}, {14, 226}}, bonnet, Y, 12), Bright);
	booth.Add(Enamel, Turned({{14, 228}, {28, 236}, {28, 256}, {0, 258}}, bonnet, Y, 8), Graphite);
	const Side dial{booth, bonnet + Point3{-8, 140, 78}, {24, 172, 0}};
	booth.Add(Metal, dial.Put(Turned({{20, -44}, {52, -24}, {52, 4}, {44, 0}}, Point3(0), -Z, 18), Vec2(0)), Bright);
	Print(dial, Tile::Gauge, Circle(90, Vec2(0), 18), Vec2(0), 0.5);
	booth.Add(Metal, Rod({Filter.x, FloorLevel, Filter.z}, Filter, 30, 8), Dull * 0.8f);
	booth.Add(Enamel, Turned({{150, 0}, {146, 16}, {18, 46}}, {Filter.x, FloorLevel, Filter.z}, Y, 12), Posts);
	booth.Add(Metal, Hose({Filter + Y * 76.0, GunAt + Point3{60, 56, -70}, GunAt + Point3{50, 48, 0}}, 10, 5), Dull);
}

void AddHose(Item& booth, const std::vector<Point3>& through, double step) {
	constexpr double Diameter = 15;
	std::vector<Point3> path = Course(through, step);
	for (Point3& p : path) p.y = std::max(p.y, FloorLevel + Diameter / 2);
	booth.Add(Enamel, Hose(path, Diameter, 5), AirHose);
	booth.coats.back().open.assign(booth.coats.back().skin.points.size(), 1);
}

void AddTin(Item& item, Point3 ground, const Tin& tin) {
	const Point3 base = ground + Point3{tin.at.x, 0, tin.at.y};
	const double r = tin.radius, high = 2.2 * r;
	const double foot = tin.label == Tile::MixingCup ? 0.75 * r : r;
	PrintOver(item, tin.label, 12, 1, [&](double u, double v) {
		constexpr float Facing = 45; // degrees from +x towards +z: the label is turned to the station's camera
		const Vec2 out = Polar(float(glm::mix(foot, r, v)), Facing + 360 * float(u - 0.5));
		return base + Point3{out.x, v * high, out.y};
	});
	const auto turn = [&](const std::vector<Point2>& profile, Colour colour) {
		item.Add(Enamel, Turned(profile, base + Y * high, Y, 12), colour);
	};
	if (!tin.open) return turn({{r + 1, 0}, {r - 8, -7}, {0, -3}}, Dull * 0.8f);
	turn({{r + 1, 0}, {r - 6, -16}}, Dull);
	turn({{r - 6, -16}, {0, -16}}, Fresh * 0.8f);
	item.Add(Enamel, Placed(Bar(Y * 100.0, {5, 260, 22}, 0), base + Y * (high - 70), {-20, 0, 8}), Kraft * 1.25f);
}

} // namespace

void AddSprayGun(Item& booth) {
	AddGun(booth);
	AddRegulator(booth);
	const Point3 inlet = OnGun({{{-72, -158, 0}}, {}, {}}).points[0], outlet = Filter + Point3{-50, -90, -30};
	// clang-format off
	AddHose(booth, {inlet, inlet + Point3{8, -110, 25}, {940, 660, 1030}, {1000, 590, 1000}, {1045, 650, 930}, {1050, 820, 885}, outlet}, 28);
	AddHose(booth, {Filter + Point3{30, 60, -40}, {1175, 1020, 825}, {1235, 700, 790}, {1290, 240, 700}, {1320, 62, 420},
					{1370, 62, 0}, {1290, 62, -400}, {1270, 62, -760}, {1370, 62, -1060}, {1440, 62, -1330}}, 70);
	// clang-format on
}

void AddMixingTable(Item& booth) {
	constexpr Point3 Top{TableAt.x, 800, TableAt.y}, Shelf{TableAt.x, 290, TableAt.y};
	booth.Add(Enamel, Bar(Top - Y * 18.0, {TableSize.x + 6, 34, TableSize.y + 6}, 3), Posts);
	Print({booth, Top, {90, 0, 0}}, Tile::TableTop);
	booth.Add(Enamel, Bar(Shelf - Y * 12.0, {TableSize.x - 30, 24, TableSize.y - 30}, 0), Posts);
	for (const double x : {-185.0, 185.0})
		for (const double z : {-420.0, 420.0})
			booth.Add(Enamel, Bar(Top + Point3{x, -395, z}, {32, 750, 32}, 0), Posts);
	for (const Tin& tin : TinsOnTable) AddTin(booth, Top, tin);
	for (const Tin& tin : {Tin{{50, 230}, 105, Tile::PrimerTin}, Tin{{60, -90}, 90, Tile::BlueTin}})
		AddTin(booth, Shelf, tin);
	AddWoven(booth, Enamel, 6, 5, [&](double u, double v) { // a rag over the edge
		const double fold = 7 * std::sin(u * 11 + v * 3), hanging = std::max(0.0, 0.6 - v) * (330 + 90 * u);
		const double lying = std::max(0.0, v - 0.6) * 330;
		return Knot{Top + Point3{TableSize.x / 2 + 14 + fold - lying, 14 + fold - hanging, -330 + 190 * u + 30 * v},
					Lerp(Ivory * 0.62f, Mint * 0.6f, float(0.6 - v) * float(u) * 2) * float(0.9 + fold / 70)};
	});
}

void AddPaintShelf(const Side& wall) {
	const Point3 middle = wall.At(ShelfAt, ShelfSize.y / 2);
	wall.item.Add(Enamel, Bar(middle - Y * 11.0, {ShelfSize.y, 22, ShelfSize.x}, 0), Kraft * 1.2f);
	constexpr Tin Tins[] = {{{0, -270}, 56, Tile::BlueTin},
							{{0, -135}, 56, Tile::OchreTin},
							{{8, 50}, 44, Tile::PrimerTin},
							{{0, 240}, 60, Tile::GreenTin}};
	for (const Tin& tin : Tins) AddTin(wall.item, middle, tin);
}

/// A half mask with two cartridges, hung by its straps.
void AddMask(const Side& wall) {
	const auto add = [&](Skin skin, Colour colour) {
		wall.item.Add(Enamel, wall.Put(std::move(skin), MaskAt), colour);
	};
	const Outline face({{0, 85}, {-30, 62}, {-66, -20}, {-44, -72}, {44, -72}, {66, -20}, {30, 62}});
	add(Cutout(face, 75, 24), Graphite * 1.2f);
	add(Turned({{22, 0}, {20, 16}, {0, 16}}, {0, -30, -72}, -Z, 8), Dull);
	for (const double way : {-1.0, 1.0}) {
		const Point3 seat{way * 50, -36, -48}, axis{way * 0.8, -0.25, -0.7};
		add(Turned({{0, 0}, {46, 2}, {46, 40}}, seat, axis, 10), Yellow);
		add(Turned({{46, 40}, {0, 46}}, seat, axis, 10), Ivory);
		add(Hose({{way * 52, 10, -16}, {way * 50, 110, -8}, {0, 230, -16}}, 14, 4), Coal);
	}
	add(Rod({0, 222, 0}, {0, 232, -50}, 14, 5), Dull);
}

/// Masking paper on its holder, a length of it pulled down.
void AddPaperRoll(const Side& wall) {
	constexpr double Radius = 55, Out = 72, OnRoll = 0.7; // the last of the tile's height: the rest lies round the roll
	for (const float way : {-1.f, 1.f}) {
		const Vec2 end = RollAt + Vec2(way * RollLength / 2, 0), beyond{way * 12, 0};
		wall.item.Add(Enamel, Rod(wall.At(end - beyond, Out), wall.At(end, Out), 2 * Radius - 3, 14), Kraft * 1.3f);
		wall.item.Add(Enamel,
					  Hose({wall.At(end, Out), wall.At(end + beyond * 2.f, Out), wall.At(end + beyond * 3.f)}, 18, 5),
					  Bright);
	}
	PrintOver(wall.item, Tile::MaskingPaper, 5, 20, [&](double u, double v) {
		const double loose = std::max(0.0, 1 - v / OnRoll), turn = std::max(0.0, v - OnRoll) * 11;
		const Vec2 at = RollAt + Vec2((u - 0.5) * RollLength, Radius * std::sin(turn) - loose * (480 + 90 * u));
		return wall.At(at, Out + Radius * std::cos(turn) - loose * loose * (60 - 16 * std::sin(u * 9)));
	});
}

} // namespace Torvella::Models::Stations::Booth
