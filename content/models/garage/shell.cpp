#include "room.h"
#include "surfaces.h"
#include "yard.h"

/// Everything here has a name that begins with one of "G_pavimento", "G_muro_" and "G_soffitto": when the room is done
/// up later, these go together.
namespace Torvella::Models {

namespace {

constexpr const char* Structure = "G_muro_struttura";    // all that stands out of walls and ceiling
constexpr double Beams[] = {-5100, -1700, 1700, 5100};   // x
constexpr Area Plan{-RoomX, RoomBack, RoomX, RoomFront}; // of the room
constexpr Area Door{2450, 0, 3400, 2100};                // in the front wall
constexpr double Skirting = 130;
constexpr double Reveal = 170; // how deep the panes lie in the walls

Skin Plate(const Area& area, double from, double to, double edge) {
	return SoftBox({area.left, area.bottom, from}, {area.right, area.top, to}, edge);
}

/// A level surface that is seen from below.
Skin Overhead(const Area& area, double height, const std::vector<Area>& holes = {}, double cell = 1500) {
	return Net(
		area,
		[&](double x, double z) {
			return Point3{x, height, z};
		},
		holes, cell);
}

// The floor

Skin OnFloor(const Area& area, double height, const std::vector<Area>& holes = {}, double cell = 20000) {
	return Overhead(area, height, holes, cell).Reverse();
}

void AddDrain(Item& floor) {
	const auto lay = [&](const Outline& shape, double height, Colour colour) {
		floor.Add(Surface::Concrete, Laid(Cutout(shape), {Drain.x, height, Drain.y}), colour);
	};
	std::vector<Vec2> slots;
	for (int i = -3; i <= 3; ++i)
		for (const float side : {-80.f, 80.f}) slots.emplace_back(float(i) * 44, side);
	const Outline gaps = Rectangle(20, 130).Copies(slots) + (Rectangle(390, 390) - Rectangle(374, 374));
	lay(Rectangle(430, 430) - gaps, 0.5, {0.72f, 0.72f, 0.74f});
	lay(gaps, 0.5, {0.12f, 0.12f, 0.12f});
}

void AddFloor() {
	Item& floor = NewItem("G_pavimento");
	std::vector<Area> painted;
	for (const Bay& bay : Bays) painted.push_back(bay.area);
	floor.Add(Surface::Concrete, OnFloor(Plan, 0, painted, 1500));
	for (const Bay& bay : Bays) {
		const Area &in = bay.area, out = in.Grown(70);
		floor.Add(Surface::Concrete, OnFloor({in.left - 2, in.bottom, in.right + 2, in.top + 2}, 0.1, {}, 1500),
				  bay.paint);
		const double back = std::max(out.bottom, RoomBack);
		for (const Area& line : {Area{out.left, back, in.left, out.top}, Area{in.right, back, out.right, out.top},
								 Area{in.left, in.top, in.right, out.top}, Area{in.left, back, in.right, in.bottom}})
			if (line.top > line.bottom) floor.Add(Surface::FloorPaint, OnFloor(line, 0.3));
	}
	AddDrain(floor);
}

// Walls

void AddWall(const char* name, const Wall& wall, Surface surface) {
	std::vector<Area> holes;
	for (const Window& window : Windows)
		if (window.wall == &wall) holes.push_back(window.hole);
	Item& item = NewItem(name);
	const auto at = [&](double x, double y) { return wall.At({x, y, 0}); };
	for (const Band& band : Bands)
		item.Add(surface, Net({0, band.bottom, wall.length, band.top}, at, holes), band.paint);
	wall.Of(Structure).Add(Surface::Plaster, Beam({0, 0, -20}, {wall.length, Skirting, 16}, 0, 8, 560), Dado * 0.72f);
}

/// Brick up to a stone that carries the beam, enamelled below like the wall.
void AddPier(const Wall& wall, double x) {
	constexpr double Half = 230, Out = 125, Top = RoomHeight - 460;
	const Group pier = wall.Of(Structure);
	for (const Band& band : Bands) {
		const bool bare = band.top > Top;
		pier.Add(bare ? Surface::Brick : Surface::LimedBrick,
				 Beam({x - Half, band.bottom, -40}, {x + Half, std::min(band.top, Top), Out}, 1, 14, 390),
				 bare ? Colour{1, 1, 1} : band.paint);
	}
	pier.Add(Surface::Plaster, SoftBox({x - Half - 16, 0, -20}, {x + Half + 16, Skirting, Out + 16}, 8), Dado * 0.72f);
	pier.Add(Surface::Plaster, SoftBox({x - Half - 40, Top, -20}, {x + Half + 40, Top + 140, Out + 50}, 16),
			 Lime * 0.9f);
}

/// Steel bars in a plastered opening, with the yard behind them.
void AddWindow(const Window& window) {
	const Group wall = window.wall->Of(Structure);
	const Area &hole = window.hole, out = hole.Grown(90);
	const auto jamb = [&](const Area& area, int axis, double proud) {
		wall.Add(Surface::Plaster, Beam({area.left, area.bottom, -Reveal}, {area.right, area.top, proud}, axis, 10),
				 Lime);
	};
	jamb({out.left, hole.bottom, hole.left + 2, out.top}, 1, 12);
	jamb({hole.right - 2, hole.bottom, out.right, out.top}, 1, 12);
	jamb({hole.left - 20, hole.top - 2, hole.right + 20, out.top}, 0, 11);
	if (&window != &Gate)
		wall.Add(Surface::Plaster,
				 Plate({out.left - 30, hole.bottom - 60, out.right + 30, hole.bottom + 2}, -Reveal, 70, 12),
				 Lime * 0.85f);

	const auto bar = [&](const Area& area, double front) {
		wall.Add(Surface::Plaster, Plate(area, -Reveal + 10, front, 0), Petrol);
	};
	for (int i = 0; i <= window.columns; ++i) {
		const double x = glm::mix(hole.left, hole.right, double(i) / window.columns),
					 half = i % window.columns ? 17 : 50;
		bar({x - half, hole.bottom, x + half, hole.top}, -Reveal + 55);
	}
	for (int i = 0; i <= window.rows; ++i) {
		const double y = glm::mix(hole.bottom, hole.top, double(i) / window.rows), half = i % window.rows ? 15 : 50;
		bar({hole.left, y - half, hole.right, y + half}, -Reveal + 50);
	}
	wall.Add(Surface::WindowGlass, Net(
									   hole,
									   [](double x, double y) {
										   return Point3{x, y, -Reveal + 15};
									   },
									   {}, 5000));
}

/// A steel leaf with a pressed panel.
void AddLeaf(const Group& wall, const Area& leaf) {
	wall.Add(Surface::Sheet, Plate(leaf.Grown(-4), -10, 40, 6), Petrol);
	wall.Add(Surface::Sheet, Plate(leaf.Grown(-110), 30, 54, 14), Petrol);
}

void AddDoors() {
	const Group wall = FrontWall.Of(Structure);
	const Area& glazed = Gate.hole;
	const double leaf = (glazed.right - glazed.left) / Gate.columns;
	for (int i = 0; i < Gate.columns; ++i) {
		const double left = glazed.left + i * leaf;
		AddLeaf(wall, {left, 0, left + leaf, glazed.bottom + 40});
		for (const double x : {left + 4, left + leaf - 64})
			wall.Add(Surface::Sheet, Plate({x, glazed.bottom, x + 60, glazed.top}, -10, 38, 6), Petrol);
	}
	wall.Add(Surface::Sheet, Plate({Door.left - 70, 0, Door.right + 70, Door.top + 70}, -10, 24, 8), Ivory);
	AddLeaf(wall, {Door.left, 0, Door.right, 1000});
	AddLeaf(wall, {Door.left, 990, Door.right, Door.top});
	wall.Add(Surface::Sheet, Plate({Door.left + 50, 1030, Door.left + 190, 1052}, 40, 95, 6), Black);
}

/// The right wall has the clock, and what the sign painter left.
void AddClockAndMotto() {
	const Group wall = RightWall.Of(Structure);
	constexpr Point3 Clock{3450, 2600, 0};
	wall.Add(Surface::Plaster, Turned({{215, 0}, {215, 60}, {200, 72}, {186, 56}}, Clock, {0, 0, 1}, 24), Slate);
	wall.Add(Surface::Plaster, Turned({{187, 56}, {0, 56}}, Clock, {0, 0, 1}, 24), Lime);
	const Outline marks = Rectangle(12, 34, {0, 152}).Around(12),
				  hands = Rectangle(18, 120, {0, 44}).Turned(-125) + Rectangle(12, 170, {0, 62}).Turned(-60);
	wall.Add(Surface::Plaster, Hung(Cutout(marks + hands), Clock + Point3{0, 0, 60}), Ink);
	wall.Add(Surface::Plaster, Hung(Lettering("RIPARAZIONI", 200, 0.18), {7350, 2620, 1.5}), DadoLine * 1.15f);
	wall.Add(Surface::Plaster, Hung(Lettering("MOTO E SCOOTER", 120), {7350, 2380, 1.5}), Petrol);
}

void AddWalls() {
	AddWall("G_muro_fondo", BackWall, Surface::LimedBrick);
	AddWall("G_muro_sinistro", LeftWall, Surface::Plaster);
	AddWall("G_muro_destro", RightWall, Surface::Plaster);
	AddWall("G_muro_fronte", FrontWall, Surface::Plaster);
	for (const double x : Beams) {
		AddPier(BackWall, RoomX + x);
		// The camera looks into the paint booth through the front wall, and would see a pier's side.
		const bool behindBooth = x > -4100 && x < -1100;
		if (!behindBooth) AddPier(FrontWall, RoomX - x);
	}
	for (const Window& window : Windows) AddWindow(window);
	AddDoors();
	AddClockAndMotto();
}

// The ceiling

void AddSkylight(const Area& hole) {
	Item& structure = Shared(Structure);
	const Area glass = hole.Grown(5);
	Item::Coat& sky = structure.Add(Surface::WindowGlass, Overhead(glass, RoomHeight - 6, {}, 5000)).coats.back();
	for (const Point3 p : sky.skin.points)
		sky.uv.emplace_back(p.x / TileSizeMm(Surface::WindowGlass), p.z < hole.bottom ? SkyFrom : SkyTo);
	constexpr int Panes = 4;
	for (int i = 0; i <= Panes; ++i) {
		const double x = glm::mix(hole.left, hole.right, double(i) / Panes);
		structure.Add(Surface::Plaster,
					  SoftBox({x - 22, RoomHeight - 50, hole.bottom - 10}, {x + 22, RoomHeight, hole.top + 10}, 0),
					  Petrol);
	}
}

/// Limewashed, on concrete beams with timber joists between them.
void AddCeiling() {
	NewItem("G_soffitto")
		.Add(Surface::Plaster, Overhead(Plan, RoomHeight, {std::begin(Skylights), std::end(Skylights)}), Lime);
	Item& structure = Shared(Structure);
	const auto hidden = [](Point3 middle, Vec3) { return middle.y > RoomHeight; };
	for (const double x : Beams)
		structure.Add(
			Surface::Plaster,
			Beam({x - 130, RoomHeight - 320, RoomBack}, {x + 130, RoomHeight + 30, RoomFront}, 2, 18, 490).Drop(hidden),
			Lime);
	for (double z = RoomBack + 1250; z < RoomFront; z += 1250)
		structure.Add(
			Surface::Plaster,
			Beam({-RoomX, RoomHeight - 150, z - 55}, {RoomX, RoomHeight + 30, z + 55}, 0, 10, 570).Drop(hidden),
			{0.80f, 0.69f, 0.57f});
	for (const Area& hole : Skylights) AddSkylight(hole);
}

} // namespace

void AddShell() {
	AddFloor();
	AddWalls();
	AddCeiling();
}

} // namespace Torvella::Models
