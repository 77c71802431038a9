/*
 * Puts up the walls with their openings, skirting, piers, clock and lettering, and calls the
 * makers of floor, windows, doors, ceiling and yard. Wall parts are given in the wall's own
 * measures, and the wall's Group turns them into the room's. AddMapped, which the rafters use too,
 * adds a skin together with its places on a picture.
 */
#include "shell.h"

namespace Torvella::Models {

namespace {

constexpr double Skirting = 130;
constexpr Colour SkirtingPaint = Dado * 0.72f;

void AddWall(const char* name, const Wall& wall, Surface surface) {
	std::vector<Area> holes;
	// Windows are matched by address, so `wall` has to be one of the constants from the plan; a
	// copy of it would get no holes.
	for (const Window& window : Windows)
		if (window.wall == &wall) holes.push_back(window.hole);
	const auto own = [](double x, double y) { return Point3{x, y, 0}; };
	AddMapped(wall.Of(name), surface, Net({0, 0, wall.length, RoomHeight}, own, holes, wall.length),
			  [](Point3 p) { return Point2(p); });
	wall.Of(Structure).Add(Surface::Plaster, Beam({0, 0, -20}, {wall.length, Skirting, 16}, 0, 8, 560), SkirtingPaint);
}

/// Brick up to a stone that carries the beam, enamelled below like the wall.
void AddPier(const Wall& wall, double x, int number) {
	// The stone on top is 140 high and ends at RoomHeight - 320, just where a beam of that depth
	// has its underside. Change one and the other must follow.
	constexpr double Half = PierWidth / 2, Out = 125, Top = RoomHeight - 460;
	const Group pier = wall.Of(Structure);
	// Every kind of pier has its own upright strip of the brick picture, and this is the strip's
	// middle. Pier 0 takes the first, and after PierKinds piers they repeat.
	const double middle = (number % PierKinds + 0.5) * TileSizeMm(Surface::Brick) / PierKinds;
	AddMapped(pier, Surface::Brick, Beam({x - Half, 0, -40}, {x + Half, Top, Out}, 1, 14, 480), [&](Point3 p) {
		return Point2{middle + p.x - x + std::copysign(Out - p.z, p.x - x), p.y}; // the courses run round its corners
	});
	pier.Add(Surface::Plaster, SoftBox({x - Half - 16, 0, -20}, {x + Half + 16, Skirting, Out + 16}, 8), SkirtingPaint);
	pier.Add(Surface::Plaster, SoftBox({x - Half - 40, Top, -20}, {x + Half + 40, Top + 140, Out + 50}, 16),
			 Lime * 0.85f);
}

/// The right wall has the clock, and what the sign painter left.
void AddClockAndMotto() {
	const Group wall = RightWall.Of(Structure);
	constexpr Point3 Clock{3450, 2600, 0};
	wall.Add(Surface::Plaster, Turned({{215, 0}, {215, 60}, {200, 72}, {186, 56}}, Clock, {0, 0, 1}, 24), Slate);
	wall.Add(Surface::Plaster, Turned({{187, 56}, {0, 56}}, Clock, {0, 0, 1}, 24), Lime);
	const Outline marks = Rectangle(12, 34, {0, 152}).Around(12),
				  hands = Rectangle(18, 120, {0, 44}).Turned(-125) + Rectangle(12, 170, {0, 62}).Turned(-60);
	// The hands lie 4 mm before the face at 56 and stay behind the rim, which comes out to 72.
	wall.Add(Surface::Plaster, Hung(Cutout(marks + hands), Clock + Point3{0, 0, 60}), Ink);
	wall.Add(Surface::Plaster, Hung(Lettering("RIPARAZIONI", 200, 0.18), {7350, 2620, 1.5}), DadoLine * 1.15f);
	wall.Add(Surface::Plaster, Hung(Lettering("MOTO E SCOOTER", 120), {7350, 2380, 1.5}), Petrol);
}

void AddWalls() {
	AddWall("G_muro_fondo", BackWall, Surface::BackWall);
	AddWall("G_muro_sinistro", LeftWall, Surface::LeftWall);
	AddWall("G_muro_destro", RightWall, Surface::RightWall);
	AddWall("G_muro_fronte", FrontWall, Surface::FrontWall);
	int piers = 0;
	for (const double x : Beams) {
		// The two walls measure x from opposite ends of the room. RoomX + x on one and RoomX - x
		// on the other are the same place, so both piers stand under one beam.
		AddPier(BackWall, RoomX + x, piers++);
		// The camera looks into the paint booth through the front wall, and would see a pier's side.
		const bool behindBooth = x > -4100 && x < -1100;
		if (!behindBooth) AddPier(FrontWall, RoomX - x, piers++);
	}
	AddClockAndMotto();
}

} // namespace

void AddMapped(const Group& group, Surface surface, Skin skin, const std::function<Point2(Point3)>& place) {
	std::vector<Vec2> uv;
	// The places are worked out before the skin is moved away, from points in the group's own
	// measures. One picture's width is 1 in `uv`.
	for (const Point3 p : skin.points) uv.emplace_back(place(p) / double(TileSizeMm(surface)));
	group.Add(surface, std::move(skin));
	// Relies on the coat just added being the item's last, so nothing may be added to the item in
	// between.
	group.item.coats.back().uv = std::move(uv);
}

Skin Overhead(const Area& area, double height, const std::vector<Area>& holes, double cell) {
	// The area's second measure becomes z. Net takes its normal from x across z, which points down
	// into the room.
	const auto at = [&](double x, double z) { return Point3{x, height, z}; };
	return Net(area, at, holes, cell);
}

Skin Plate(const Area& area, double from, double to, double edge) {
	return SoftBox({area.left, area.bottom, from}, {area.right, area.top, to}, edge);
}

void AddShell() {
	AddFloor();
	AddWalls();
	AddWindows();
	AddDoors();
	AddCeiling();
	AddYard();
}

} // namespace Torvella::Models
