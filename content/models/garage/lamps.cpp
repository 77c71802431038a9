/*
 * Builds the compressed air pipes, the electric conduits and boxes, the neon fittings and the
 * pendant lamps, measured in millimetres. AddLamps at the end runs the builders. The places of the
 * lamps come from the tables Neons and Pendants, which light.cpp reads as well, so a lamp moved
 * there moves both its model and its computed light. Fittings are gathered in shared items, while
 * the neon tubes and the first bulb get items of their own.
 */
#include "room.h"

/// What hangs from the ceiling and runs along the walls. It vanishes with them when the room is done up.
namespace Torvella::Models {

namespace {

constexpr Colour Grey{0.62f, 0.64f, 0.63f};

// Pipes and wires

void AddPipes() {
	// Compressed air: round the back wall, with a tap at the bench and one at the lift's side.
	constexpr double High = 2560;
	Item& air = Shared("G_muro_struttura");
	const auto pipe = [&](const std::vector<Point3>& way, double diameter = 27) {
		air.Add(Surface::Sheet, Hose(way, diameter, 8), Petrol);
	};
	const double out = RoomBack + 190;
	pipe({{-RoomX - 20, High, out}, {RoomX + 20, High, out}}); // through both walls
	for (const double side : {-1., 1.})
		air.Add(Surface::Sheet,
				Turned({{0, 0}, {46, 0}, {46, 5}, {20, 14}, {0, 14}}, {side * RoomX, High, out}, {-side, 0, 0}, 16));
	for (const double x : {-5100., -1700., 1700., 5100.})
		air.Add(Surface::Sheet, SoftBox({x - 14, High - 24, RoomBack + 120}, {x + 14, High + 24, out + 18}, 3), Grey);
	for (const double x : {2080., -2000.}) {
		// The drop ends at 1320, inside the bowl that is turned from 1290 up to 1400, so its open
		// end does not show.
		pipe({{x, High, out}, {x, 1320, out}}, 21);
		pipe({{x, 1420, out}, {x, 1420, out + 90}}, 21);
		air.Add(Surface::Sheet, Turned({{0, -30}, {18, -30}, {18, 30}, {0, 30}}, {x, High, out}, {0, 1, 0}, 10));
		air.Add(Surface::Sheet,
				Turned({{0, 0}, {26, 0}, {32, 12}, {32, 95}, {22, 110}, {0, 110}}, {x, 1290, out}, {0, 1, 0}, 16),
				{0.5f, 0.12f, 0.08f});
		// The nozzle starts 5 short of the stub's end at out + 90, so that the two overlap without
		// a gap.
		air.Add(Surface::Sheet,
				Turned({{0, 0}, {9, 0}, {13, 8}, {13, 40}, {0, 40}}, {x, 1420, out + 85}, {0, 0, 1}, 12));
	}
}

void AddWires() {
	// Points are in the wall's own plane. A depth of 14 with a diameter of 20 leaves 4 between the
	// conduit and the wall.
	const auto conduit = [](const Wall& wall, Point2 from, Point2 to) {
		wall.Of("G_muro_struttura").Add(Surface::Sheet, Hose({{from, 14}, {to, 14}}, 20, 6), Ivory);
	};
	const auto box = [](const Wall& wall, Point2 middle, Point2 size, double depth, Colour colour) {
		wall.Of("G_muro_struttura")
			.Add(Surface::Sheet, SoftBox({middle - size / 2., 0}, {middle + size / 2., depth}, 8), colour);
	};
	// The fuse box, a main switch beside it.
	constexpr Point2 Fuses{8900, 1660}, Switch{8480, 1560};
	box(RightWall, Fuses, {460, 620}, 130, Grey);
	// The door is 30 smaller on each side than the case but 12 deeper, so it stands out as a
	// raised panel.
	box(RightWall, Fuses, {400, 560}, 142, Grey);
	box(RightWall, Switch, {150, 220}, 95, Slate);
	box(RightWall, Switch, {36, 60}, 140, Red);
	// Starts at the middle of the box: the box hides the lower part, and the conduit seems to come
	// out of its top.
	conduit(RightWall, Fuses, {Fuses.x, RoomHeight});
	conduit(RightWall, Switch, {Switch.x, RoomHeight});
	// A switch at the door, a socket at the bench.
	for (const auto& [wall, x] : {std::pair{FrontWall, 3650.}, {BackWall, 9010.}}) {
		box(wall, {x, 1120}, {80, 130}, 50, Ivory);
		conduit(wall, {x, 1180}, {x, RoomHeight});
	}
}

// Lamps

/// A tube under a white reflector that hangs on wires.
void AddNeon(int number, Point3 at, bool along) {
	constexpr float Half = 610;
	// Parts are modelled along X round the origin; a quarter turn about Y lays them along Z before
	// they are moved into place.
	const auto placed = [&](const Solid& solid) { return solid.Turned(Along::Y, along ? 90.f : 0.f).Moved(Vec3(at)); };
	const Outline roof =
		Pen(-115, 12).To(-50, 70).To(50, 70).To(115, 12).To(109, 9).To(47, 64).To(-47, 64).To(-109, 9).Close();
	const Outline end = Pen(-115, 12).To(-50, 70).To(50, 70).To(115, 12).To(70, -12).To(-70, -12).Close();
	const Solid ends = Extrude(end, -Half - 6, -Half, Along::X).With(Extrude(end, Half, Half + 6, Along::X));
	NewItem("G_neon_tubo_" + std::to_string(number))
		.Add(Surface::Tube, placed(Cylinder(38, -Half, Half, Along::X, {0, 8}, 8)), 0);
	// The folded sheet is extruded once and its skin copied, then faces are dropped by opposite
	// tests. Each face ends up in just one copy: the painted outside or the reflecting underside.
	Skin shade = Item().Add(0, placed(Extrude(roof, -Half, Half, Along::X)), 0).coats[0].skin, inside = shade;
	const auto facesDown = [](Point3, Vec3 normal) { return normal.y < -0.2f; };
	shade.Drop(facesDown);
	inside.Drop([&](Point3 middle, Vec3 normal) { return !facesDown(middle, normal); });
	// RoomLight leaves items whose names begin with "G_lampada" out of what casts shadows. Under
	// another name the reflectors would block the rays towards their own tubes.
	Item& fittings = Shared("G_lampada_tutte");
	fittings.Add(Surface::Sheet, shade, {0.5f, 0.55f, 0.52f})
		.Add(Surface::Reflector, inside)
		.Add(Surface::Sheet, placed(ends), 0, {0.3f, 0.33f, 0.31f});
	for (const double end : {-430., 430.}) {
		const Point3 foot = at + (along ? Point3{0, 70, end} : Point3{end, 70, 0});
		fittings.Add(Surface::Sheet, Hose({foot, {foot.x, RoomHeight, foot.z}}, 8, 4), Slate);
	}
}

/// An enamelled shade with its bulb.
void AddShade(int number, Point3 bulb) {
	// Bulb 0 stays separate from the shared lamps; GameLight also takes its spot from Pendants[0],
	// so the first entry of that table has a special part.
	Shared(number == 0 ? "G_lampadina_0" : "G_lampada_tutte")
		.Add(Surface::Bulb,
			 Turned({{0, -34}, {18, -29}, {30, -12}, {31, 4}, {22, 24}, {14, 40}, {14, 55}}, bulb, {0, 1, 0}, 10));
	const Point3 top = bulb + Point3{0, 55, 0};
	Item& lamp = Shared("G_lampada_tutte");
	const std::vector<Point2> outside{{203, -66}, {70, 38}, {38, 72}, {36, 150}, {0, 158}};
	lamp.Add(Surface::Sheet, Turned(outside, top, {0, 1, 0}, 20), Green);
	lamp.Add(Surface::Sheet, Hose({top + Point3{0, 150, 0}, {bulb.x, RoomHeight, bulb.z}}, 12, 4), Black);
	// The enamel is brightest round the bulb.
	Item::Coat& inside =
		lamp.Add(Surface::Reflector, Turned({{0, 60}, {68, 34}, {203, -66}}, top, {0, 1, 0}, 20)).coats.back();
	// One entry for each point, in the order of the points. Of the profile's heights 60, 34 and
	// -66, the first two lie above `top` and become white, the rim dimmer.
	for (const Point3 point : inside.skin.points)
		inside.light.push_back(point.y > top.y ? Colour{1, 1, 1} : Colour{0.82f, 0.77f, 0.7f});
}

} // namespace

void AddLamps() {
	AddPipes();
	AddWires();
	for (int i = 0; i < int(std::size(Neons)); ++i) AddNeon(i, Neons[i].at, Neons[i].along);
	for (int i = 0; i < int(std::size(Pendants)); ++i) AddShade(i, Pendants[i].at);
}

} // namespace Torvella::Models
