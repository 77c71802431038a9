#include <set>

#include "garage.h"

/// Everything here has a name that begins with one of "G_pavimento", "G_muro_", "G_soffitto", "G_trave", "G_neon" and
/// "G_lampad…": when the room is done up later, these go together.
namespace Torvella::Models {

using Engine::Colour;

namespace {

// Paints.
constexpr Colour White{0.93f, 0.93f, 0.91f}, Enamel{0.5f, 0.6f, 0.54f}, Line{0.2f, 0.24f, 0.23f},
	Green{0.23f, 0.32f, 0.28f}, Grey{0.5f, 0.52f, 0.52f}, Yellow{0.85f, 0.62f, 0.12f}, Dark{0.14f, 0.14f, 0.14f};

/// A wall seen from inside the room, in its own measures: x along it from its left end, y up, z towards the room.
struct Wall {
	Point3 corner;
	float degrees; // about y
	double length;

	Solid On(const Solid& solid) const { return solid.Turned(Along::Y, degrees).Moved(Vec3(corner)); }
	Point3 At(Point3 own) const {
		const double turn = glm::radians(double(degrees)), c = std::round(std::cos(turn)),
					 s = std::round(std::sin(turn));
		return corner + Point3{own.x * c + own.z * s, own.y, own.z * c - own.x * s};
	}
};
const Wall Back{{-RoomX, 0, RoomBack}, 0, 2 * RoomX}, Left{{-RoomX, 0, RoomFront}, 90, RoomFront - RoomBack},
	Right{{RoomX, 0, RoomBack}, -90, RoomFront - RoomBack}, Front{{RoomX, 0, RoomFront}, 180, 2 * RoomX};

struct Area {
	double left, bottom, right, top;
	bool Holds(double x, double y) const { return x > left && x < right && y > bottom && y < top; }
};

/// A flat surface with enough points to carry soft light and dirt. `at` places a point of it in the room.
template <class At>
Skin Net(const Area& area, const At& at, const std::vector<Area>& holes = {}, double cell = 260) {
	const auto lines = [&](double from, double to, double Area::*low, double Area::*high) {
		std::set<double> edges{from, to}, all;
		for (const Area& hole : holes)
			for (const double edge : {hole.*low, hole.*high})
				if (edge > from && edge < to) edges.insert(edge);
		for (auto edge = edges.begin(); std::next(edge) != edges.end(); ++edge) {
			const double length = *std::next(edge) - *edge;
			const int pieces = std::max(1, int(std::round(length / cell)));
			for (int i = 0; i <= pieces; ++i) all.insert(i == pieces ? *std::next(edge) : *edge + length * i / pieces);
		}
		return std::vector<double>(all.begin(), all.end());
	};
	const std::vector<double> xs = lines(area.left, area.right, &Area::left, &Area::right),
							  ys = lines(area.bottom, area.top, &Area::bottom, &Area::top);
	Skin skin;
	for (const double y : ys)
		for (const double x : xs) skin.points.push_back(at(x, y));
	const uint32_t row = uint32_t(xs.size());
	const Vec3 normal(glm::normalize(glm::cross(skin.points[1] - skin.points[0], skin.points[row] - skin.points[0])));
	skin.normals.assign(skin.points.size(), normal);
	for (uint32_t j = 0; j + 1 < ys.size(); ++j)
		for (uint32_t i = 0; i + 1 < row; ++i) {
			const double x = (xs[i] + xs[i + 1]) / 2, y = (ys[j] + ys[j + 1]) / 2;
			if (std::any_of(holes.begin(), holes.end(), [&](const Area& hole) { return hole.Holds(x, y); })) continue;
			const uint32_t a = j * row + i, b = a + 1, c = a + row, d = c + 1;
			// Diagonals that alternate don't add up to stripes.
			if ((i + j) % 2)
				skin.corners.insert(skin.corners.end(), {a, b, c, b, d, c});
			else
				skin.corners.insert(skin.corners.end(), {a, b, d, a, d, c});
		}
	return skin;
}
Skin OnWall(const Wall& wall, const Area& area, const std::vector<Area>& holes = {}, double cell = 260) {
	const auto at = [&](double x, double y) { return wall.At({x, y, 0}); };
	return Net(area, at, holes, cell);
}
Skin OnFloor(const Area& area, double height, const std::vector<Area>& holes = {}, double cell = 260) {
	const auto at = [&](double z, double x) { return Point3{x, height, z}; };
	return Net(area, at, holes, cell);
}

Solid Plate(const Area& area, double from, double to) {
	return Block(Vec3(area.left, area.bottom, from), Vec3(area.right, area.top, to));
}
Outline Frame(const Area& area, float width) {
	const Vec2 size(area.right - area.left, area.top - area.bottom),
		centre((area.left + area.right) / 2, (area.bottom + area.top) / 2);
	return Rectangle(size.x + 2 * width, size.y + 2 * width, centre) - Rectangle(size.x, size.y, centre);
}

// The floor

void AddFloor() {
	Item& floor = NewItem("G_pavimento");
	const auto lay = [&](Surface surface, const Area& area, double height, Colour colour) {
		floor.Add(surface, OnFloor(area, height, {}, 10000), colour);
	};
	lay(Surface::Concrete, {RoomBack, -RoomX, RoomFront, RoomX}, 0, {0.9f, 0.9f, 0.89f});
	// Joints between the slabs, with the dirt on both sides of them.
	const auto joint = [&](const Area& area) {
		lay(Surface::Joint, area, 0.4, {1, 1, 1});
		std::vector<Vec2>& uv = floor.coats.back().uv;
		for (const Point3 p : floor.coats.back().skin.points)
			uv.push_back(area.right - area.left > area.top - area.bottom
							 ? Vec2(p.z / 1000, (p.x - area.bottom) / (area.top - area.bottom))
							 : Vec2(p.x / 1000, (p.z - area.left) / (area.right - area.left)));
	};
	constexpr double Half = 64;
	for (const double x : {-4500., -1500., 1500., 4500.}) joint({RoomBack, x - Half, RoomFront, x + Half});
	for (const double z : {-2500., 0., 2500.}) joint({z - Half, -RoomX, z + Half, RoomX});
	// Worn lines keep the way round the lift free.
	for (const double x : {-1150., 1150.}) lay(Surface::FloorPaint, {-2300, x - 40, 2250, x + 40}, 0.5, {1, 1, 1});
}

// Walls

constexpr double EnamelTop = 1450;

/// Enamel to the height of a shoulder, whitewash above, a dark line between; a skirting that brooms have hit.
void AddPlaster(std::string name, const Wall& wall, const std::vector<Area>& holes) {
	NewItem(std::move(name))
		.Add(Surface::Plaster, OnWall(wall, {0, 0, wall.length, EnamelTop}, holes), Enamel)
		.Add(Surface::Plaster, OnWall(wall, {0, EnamelTop, wall.length, EnamelTop + 30}, holes), Line)
		.Add(Surface::Plaster, OnWall(wall, {0, EnamelTop + 30, wall.length, RoomHeight}, holes), White);
}

void AddWindow(int number, const Area& hole) {
	const Area pane{hole.left + 40, hole.bottom + 40, hole.right - 40, hole.top - 40};
	const double width = (pane.right - pane.left) / WindowColumns, height = (pane.top - pane.bottom) / WindowRows;
	Outline bars = Frame(pane, 40);
	bars = bars + Rectangle(float(pane.right - pane.left), float(pane.top - pane.bottom),
							{(pane.left + pane.right) / 2, (pane.bottom + pane.top) / 2});
	std::vector<Vec2> middles;
	for (int i = 0; i < WindowColumns; ++i)
		for (int j = 0; j < WindowRows; ++j)
			middles.emplace_back(pane.left + width * (i + 0.5), pane.bottom + height * (j + 0.5));
	bars = bars - Rectangle(float(width) - 24, float(height) - 24).Copies(middles);
	const auto blind = [&](int i, float depth) { // a pane that was never replaced
		const Vec2 m = middles[size_t(i)];
		return Plate({m.x - width / 2 + 10, m.y - height / 2 + 10, m.x + width / 2 - 10, m.y + height / 2 - 10}, depth,
					 depth + 4);
	};
	Item& window = NewItem("G_muro_finestra_" + std::to_string(number));
	window.Add(Surface::Plaster, Left.On(Extrude(Frame(hole, 70), -200, 14, Along::Z)), 6, White)
		.Add(Surface::Concrete,
			 Left.On(Plate({hole.left - 110, hole.bottom - 70, hole.right + 110, hole.bottom}, -200, 70)), 8)
		.Add(Surface::Sheet, Left.On(Extrude(bars, -150, -110, Along::Z)), 3, Green)
		.Add(Surface::WindowGlass, Left.On(Plate(hole, -140, -132)), 0);
	if (number == 0) window.Add(Surface::Paper, Left.On(blind(4, -128)), 0, {0.6f, 0.47f, 0.32f});
	if (number == 2) window.Add(Surface::Wood, Left.On(blind(9, -128)), 0);
}

/// Slats of bent sheet that roll up into a box.
void AddRollerDoor(const Area& hole) {
	constexpr double Slat = 95;
	constexpr Point2 Section[] = {{-72, 0}, {-58, 12}, {-46, 46}, {-58, 83}, {-72, 95}}; // of a slat: out, up
	Skin slats;
	for (double low = hole.bottom; low < hole.top; low += Slat)
		for (size_t i = 1; i < std::size(Section); ++i) {
			const auto at = [&](double x, double share) {
				const Point2 p = glm::mix(Section[i - 1], Section[i], share);
				return Front.At({x, low + p.y, p.x});
			};
			slats.Add(Net({hole.left, 0, hole.right, 1}, at, {}, 640));
		}
	NewItem("G_muro_serranda")
		.Add(Surface::Sheet, slats, {0.6f, 0.66f, 0.66f})
		.Add(Surface::Steel,
			 Front.On(Plate({hole.left - 60, 0, hole.left + 30, hole.top}, -40, 40)
						  .With(Plate({hole.right - 30, 0, hole.right + 60, hole.top}, -40, 40))),
			 4)
		.Add(Surface::Steel, Front.On(Plate({hole.left, 0, hole.right, 90}, -100, -30)), 6)
		.Add(Surface::Sheet,
			 Front.On(Plate({hole.left - 120, hole.top - 60, hole.right + 120, hole.top + 330}, -40, 330)), 12, Grey);
}

void AddDoor(const Area& hole) {
	const double middle = (hole.left + hole.right) / 2;
	const Area light{hole.left + 160, 1250, hole.right - 160, 1850};
	NewItem("G_muro_porta")
		.Add(Surface::Sheet, Front.On(Extrude(Frame(hole, 60), -80, 25, Along::Z)), 4, Green)
		.Add(Surface::Sheet, Front.On(Plate({hole.left, 8, hole.right, hole.top}, -60, -20) - Plate(light, -100, 0)), 3,
			 Green)
		.Add(Surface::WindowGlass, Front.On(Plate(light, -48, -42)), 0)
		.Add(Surface::Steel,
			 Front.On(Cylinder(14, -20, 45, Along::Z, {float(hole.left) + 70, 1040})
						  .With(Plate({hole.left + 60, 1032, hole.left + 190, 1048}, 40, 54))
						  .With(Plate({hole.left + 45, 960, hole.left + 95, 1110}, -21, -14))),
			 3)
		.Add(Surface::Steel, Front.On(Plate({hole.left + 20, 20, hole.right - 20, 240}, -21, -16)), 1)
		.Add(Surface::Sheet, Front.On(Plate({middle - 170, hole.top + 90, middle + 170, hole.top + 230}, 0, 14)), 3,
			 {0.1f, 0.42f, 0.26f});
}

constexpr double Piers[] = {-5100, -1700, 1700, 5100}; // below the beams

void AddWalls() {
	std::vector<Area> windows;
	for (const double z : WindowMiddles)
		windows.push_back({RoomFront - z - WindowWidth / 2, WindowLow, RoomFront - z + WindowWidth / 2, WindowHigh});
	const Area gate{3300, 0, 6500, 2850}, door{900, 0, 1850, 2100};

	NewItem("G_muro_fondo").Add(Surface::Brick, OnWall(Back, {0, 0, Back.length, RoomHeight}));
	for (int i = 0; i < int(std::size(Piers)); ++i) {
		const float x = float(Piers[i]);
		NewItem("G_muro_pilastro_" + std::to_string(i))
			.Add(Surface::Brick, Block({x - 230, 0, RoomBack - 20}, {x + 230, RoomHeight, RoomBack + 125}), 10)
			.Add(Surface::Concrete,
				 Block({x - 270, RoomHeight - 330, RoomBack - 20}, {x + 270, RoomHeight - 210, RoomBack + 165}), 10);
	}
	AddPlaster("G_muro_sinistro", Left, windows);
	AddPlaster("G_muro_destro", Right, {});
	AddPlaster("G_muro_fronte", Front, {gate, door});
	for (int i = 0; i < int(windows.size()); ++i) AddWindow(i, windows[size_t(i)]);
	AddRollerDoor(gate);
	AddDoor(door);

	Item& skirting = NewItem("G_muro_zoccolo");
	const auto board = [&](const Wall& wall, double from, double to) {
		skirting.Add(Surface::Concrete, wall.On(Plate({from, 0, to, 160}, -5, 18)), 5, {0.62f, 0.6f, 0.58f});
	};
	board(Left, 0, Left.length);
	board(Right, 0, Right.length);
	board(Front, 0, door.left - 60);
	board(Front, door.right + 60, gate.left - 60);
	board(Front, gate.right + 60, Front.length);
}

// The ceiling

void AddCeiling() {
	NewItem("G_soffitto")
		.Add(Surface::Plaster,
			 Net(
				 {-RoomX, RoomBack, RoomX, RoomFront},
				 [](double x, double z) {
					 return Point3{x, RoomHeight, z};
				 },
				 {}, 600),
			 {0.72f, 0.7f, 0.66f});
	constexpr float Deep = 210, Broad = 100, Web = 12, Flange = 18;
	const Outline section = Rectangle(Broad, Flange, {0, Flange / 2}) +
							Rectangle(Broad, Flange, {0, Deep - Flange / 2}) + Rectangle(Web, Deep, {0, Deep / 2});
	for (int i = 0; i < int(std::size(Piers)); ++i)
		NewItem("G_trave_" + std::to_string(i))
			.Add(Surface::Sheet,
				 Extrude(section.Moved({float(Piers[i]), RoomHeight - Deep}), float(RoomBack), float(RoomFront),
						 Along::Z),
				 2, {0.33f, 0.3f, 0.27f});
}

// Pipes and wires

void AddPipes() {
	// Compressed air: round the back wall, with a tap at the bench and one at the lift's side.
	constexpr double High = 2480;
	Item& air = NewItem("G_muro_tubi_aria");
	const auto pipe = [&](const std::vector<Point3>& way, double diameter = 27) {
		air.Add(Surface::Steel, Hose(way, diameter, 10), {0.62f, 0.72f, 0.82f});
	};
	const double out = RoomBack + 190;
	pipe({{-RoomX - 20, High, out}, {RoomX + 20, High, out}}); // through both walls
	for (const double side : {-1., 1.})
		air.Add(Surface::Steel,
				Turned({{0, 0}, {46, 0}, {46, 5}, {20, 14}, {0, 14}}, {side * RoomX, High, out}, {-side, 0, 0}, 16));
	for (const double x : {-5100., -1700., 1700., 5100.})
		air.Add(Surface::Steel, Block(Vec3(x - 14, High - 24, RoomBack + 120), Vec3(x + 14, High + 24, out + 18)), 3);
	for (const double x : {1950., -2000.}) {
		pipe({{x, High, out}, {x, 1320, out}}, 21);
		pipe({{x, 1420, out}, {x, 1420, out + 90}}, 21);
		air.Add(Surface::Steel, Turned({{0, -30}, {18, -30}, {18, 30}, {0, 30}}, {x, High, out}, {0, 1, 0}, 10));
		air.Add(Surface::Sheet,
				Turned({{0, 0}, {26, 0}, {32, 12}, {32, 95}, {22, 110}, {0, 110}}, {x, 1290, out}, {0, 1, 0}, 16),
				{0.5f, 0.12f, 0.08f});
		air.Add(Surface::Steel,
				Turned({{0, 0}, {9, 0}, {13, 8}, {13, 40}, {0, 40}}, {x, 1420, out + 85}, {0, 0, 1}, 12));
	}
}

void AddWires() {
	Item& wires = NewItem("G_muro_quadro");
	const auto conduit = [&](const Wall& wall, std::initializer_list<Vec2> way) {
		std::vector<Point3> points;
		for (const Vec2 p : way) points.push_back(wall.At({p.x, p.y, 14}));
		for (size_t i = 1; i < points.size(); ++i)
			wires.Add(Surface::Plastic, Hose({points[i - 1], points[i]}, 20, 8),
					  wall.degrees == Back.degrees ? Colour{0.42f, 0.4f, 0.37f} : Colour{0.72f, 0.71f, 0.67f});
	};
	const auto box = [&](const Wall& wall, Vec2 middle, Vec2 size, float depth, Colour colour) {
		wires.Add(Surface::Sheet,
				  wall.On(Block({middle.x - size.x / 2, middle.y - size.y / 2, 0},
								{middle.x + size.x / 2, middle.y + size.y / 2, depth})),
				  5, colour);
	};
	// The fuse box by the small door, a main switch beside it.
	constexpr Vec2 Fuses{8900, 1560};
	box(Right, Fuses, {460, 620}, 130, Grey);
	box(Right, Fuses, {400, 560}, 138, {0.56f, 0.58f, 0.57f});
	box(Right, Fuses + Vec2{-420, -100}, {150, 220}, 95, {0.3f, 0.32f, 0.33f});
	wires.Add(Surface::Sheet, Right.On(Block({8462, 1440, 90}, {8498, 1500, 140})), 5, {0.7f, 0.08f, 0.05f});
	wires.Add(Surface::Steel, Right.On(Cylinder(26, 130, 146, Along::Z, {9070, 1560})), 2);
	conduit(Right, {{8900, 1870}, {8900, 3580}});
	conduit(Right, {{8480, 1570}, {8480, 2700}, {8900, 2700}});
	// A switch and a socket at each door; a socket at the bench.
	box(Front, {2120, 1180}, {80, 120}, 45, {0.75f, 0.73f, 0.66f});
	conduit(Front, {{2120, 1240}, {2120, 3560}});
	box(Back, {8900, 1200}, {90, 150}, 55, {0.75f, 0.73f, 0.66f});
	conduit(Back, {{8900, 1270}, {8900, 3560}});
	box(Left, {6500, 1200}, {90, 150}, 55, {0.75f, 0.73f, 0.66f});
	conduit(Left, {{6500, 1270}, {6500, 3560}});
}

// Lamps

/// Two tubes under a white reflector that hangs on wires.
void AddNeon(int number, Point3 at, bool along) {
	const std::string n = std::to_string(number);
	constexpr float Half = 610;
	const auto placed = [&](const Solid& solid) { return solid.Turned(Along::Y, along ? 90.f : 0.f).Moved(Vec3(at)); };
	const Outline roof =
		Pen(-115, 12).To(-50, 70).To(50, 70).To(115, 12).To(109, 9).To(47, 64).To(-47, 64).To(-109, 9).Close();
	const Outline end = Pen(-115, 12).To(-50, 70).To(50, 70).To(115, 12).To(70, -12).To(-70, -12).Close();
	const Solid ends = Extrude(end, -Half - 6, -Half, Along::X).With(Extrude(end, Half, Half + 6, Along::X));
	for (const float side : {-42.f, 42.f}) // the game hangs a light below each
		NewItem("G_neon_tubo_" + n + (side < 0 ? "_a" : "_b"))
			.Add(Surface::Tube, placed(Cylinder(26, -Half, Half, Along::X, {side, 12}, 10)), 0);
	Skin shade = Item().Add(0, placed(Extrude(roof, -Half, Half, Along::X)), 2).coats[0].skin, inside = shade;
	const auto facesDown = [](Point3, Vec3 normal) { return normal.y < -0.2f; };
	shade.Drop(facesDown);
	inside.Drop([&](Point3 middle, Vec3 normal) { return !facesDown(middle, normal); });
	NewItem("G_lampada_" + n)
		.Add(Surface::Sheet, shade, {0.5f, 0.55f, 0.52f})
		.Add(Surface::Reflector, inside)
		.Add(Surface::Sheet, placed(ends), 1, {0.3f, 0.33f, 0.31f});
	Item& wires = NewItem("G_cavo_lampada_" + n);
	for (const double end : {-430., 430.}) {
		const Point3 foot = at + (along ? Point3{0, 70, end} : Point3{end, 70, 0});
		wires.Add(Surface::Steel, Hose({foot, {foot.x, RoomHeight, foot.z}}, 8, 6));
	}
	const Point3 middle = at + Point3{0, 70, 0};
	wires.Add(Surface::Rubber, Hose({middle,
									 middle + Point3{30, 250, 20},
									 {middle.x - 20, RoomHeight - 200, middle.z},
									 {middle.x, RoomHeight, middle.z}},
									12, 6));
}

/// An enamelled shade with its bulb.
void AddShade(int number, Point3 bulb) {
	const std::string n = std::to_string(number);
	NewItem("G_lampadina_" + n)
		.Add(Surface::Bulb,
			 Turned({{0, -34}, {18, -29}, {30, -12}, {31, 4}, {22, 24}, {14, 40}, {14, 55}}, bulb, {0, 1, 0}, 14));
	const Point3 top = bulb + Point3{0, 55, 0};
	NewItem("G_lampada_calda_" + n)
		.Add(Surface::Sheet,
			 Turned({{205, -62}, {150, -18}, {70, 38}, {38, 72}, {36, 150}, {0, 158}}, top, {0, 1, 0}, 28), Green)
		.Add(Surface::Sheet, Turned({{0, 60}, {36, 60}, {68, 34}, {147, -22}, {202, -64}}, top, {0, 1, 0}, 28), White)
		.Add(Surface::Sheet, Turned({{202, -64}, {208, -66}, {208, -60}, {205, -60}}, top, {0, 1, 0}, 28), White);
	NewItem("G_cavo_lampada_calda_" + n)
		.Add(Surface::Rubber, Hose({top + Point3{0, 150, 0}, {bulb.x, RoomHeight, bulb.z}}, 12, 6));
}

} // namespace

void AddShell() {
	AddFloor();
	AddWalls();
	AddCeiling();
	AddPipes();
	AddWires();
	// One for bench and tools, one for the doors, one for the windows' side. The engine on its stand has lamps of its
	// own.
	const struct {
		Point3 at;
		bool along; // the room
	} neons[] = {{{3650, 2650, -3850}, false}, {{3900, 2900, 2700}, false}, {{-3900, 2900, -900}, true}};
	for (int i = 0; i < int(std::size(neons)); ++i) AddNeon(i, neons[i].at, neons[i].along);
	// Daylight is a lamp outside that shines in through the windows.
	NewItem("G_neon_tubo_cielo").Add(Surface::Tube, Block({-RoomX - 360, 2950, -3600}, {-RoomX - 340, 2970, 500}), 0);
	// The light falls 0.9 m to the right of the first.
	AddShade(0, {-900, 2700, 0});
	AddShade(1, {0, 2790, 0});
}

} // namespace Torvella::Models
