#include "cast.h"
#include "data/engine_module1.h"
#include "fittings.h"
#include "part.h"
#include "raised.h"
#include "wires.h"

/// Head, spark plug and the cowl that leads the fan's air round them.
namespace Torvella::Models {

using namespace EngineModule1Spec;

namespace {

const std::vector<Vec2> StudPlaces(Studs.begin(), Studs.end());
constexpr float FinTopY = 193, FinEndZ = 47;
constexpr float PlugThread = 14, PlugPitch = 1.25f;

/// Squish band, dome and the plug's hole, seen as what is missing: (radius, y).
Outline Chamber() {
	const float outer = ChamberDia / 2, centre = ChamberApexY() - ChamberDomeR();
	const float start = std::atan2(ChamberBaseY() - centre, BandInnerR()) * Engine::RadToDeg;
	const float hole = PlugThread / 2 + 0.15f * PlugPitch, end = std::acos(hole / ChamberDomeR()) * Engine::RadToDeg;
	return Pen(0, CylTopY() - 3)
		.To(outer, CylTopY() - 3)
		.To(outer, CylTopY())
		.To(BandInnerR(), ChamberBaseY())
		.ArcAbout({0, centre}, end - start)
		.To(hole, PlugSeatY() - 1)
		.To(hole + 2, PlugSeatY() + 1)
		.To(0, PlugSeatY() + 1)
		.Close();
}

/// The cast body between the fins: it rises from the cylinder's joint to the plug's well, as (radius, y).
Outline Core() {
	constexpr float Well = 15;
	return Pen(Well, PlugSeatY())
		.To(0, PlugSeatY())
		.To(0, CylTopY() + 3)
		.To(40, CylTopY() + 3)
		.To(39, CylTopY() + 9)
		.ArcTo({26, FinTopY - 7}, 4)
		.To(24, FinTopY)
		.To(Well, FinTopY)
		.Close();
}

/// Plates one above the other, along the way of the air, thinner towards their rims; each a little smaller than the one
/// below. Above the head's nuts they are open, so that a spanner reaches down.
Solid HeadPlates() {
	constexpr float Smaller[HeadFins] = {0, 0, 1.5f, 3.5f, 6.5f, 11};
	const Outline largest = Rectangle(2 * FinEndZ, 2 * FinEndZ).Rounded(24);
	Outline wells;
	for (const Vec2 stud : StudPlaces) wells = wells + Hull(stud, WasherOd + 3.5f, stud * 2.2f, 76);
	Solid fins;
	for (int i = 0; i < HeadFins; ++i) {
		const float top = FinTopY - HeadFinPitch * float(HeadFins - 1 - i), low = top - HeadFinT;
		const bool below = low < HeadSeatY();
		const Outline whole = largest.Grown(-Smaller[i]), plate = below ? whole : (whole - wells).Rounded(5, 2);
		// What would stand in the core or in the nuts' columns is left out.
		Outline room = Core() & Rectangle(200, 0.2f, {0, top});
		float radius = 0;
		for (const Vec2 corner : room.rings.at(0)) radius = std::max(radius, corner.x);
		room = Circle(2 * radius - 2);
		if (below) room = room + Circle(16).Copies(StudPlaces);
		fins = fins.With(Slab(plate, -top, -low, 0.9f).Turned(Along::X, 90) -
						 Extrude(room.Coarse(0.1f), low - 1, top + 1));
	}
	return fins;
}

} // namespace

static const Part Head("M1_Testata", {PbrKind::AluCast, 0.45f, 0.03f}, [] {
	const Outline plate = (Circle(82) + Circle(19).Copies(StudPlaces)).Rounded(0, 10);
	Solid head = Extrude(plate, CylTopY(), CylTopY() + 6);
	head += Extrude(Circle(19).Copies(StudPlaces), CylTopY() + 2, HeadSeatY());
	head += Lathe(Core()) - Extrude(Circle(WasherOd + 3).Copies(StudPlaces), HeadSeatY(), FinTopY);
	head -= Extrude(Circle(7.8f).Copies(StudPlaces), 100, 220).Of(PbrKind::AluMachined);
	head -= Lathe(Chamber(), Along::Y, 0, 360, 64).Of(PbrKind::AluMachined);
	head = head.Of(PbrKind::AluMachined, [](Vec3 at, Vec3 normal) {
		return (at.y < CylTopY() + 0.01f && normal.y < -0.9f) ||
			   (normal.y > 0.9f && std::abs(at.y - HeadSeatY()) < 0.01f) ||
			   (normal.y > 0.9f && std::abs(at.y - PlugSeatY()) < 0.01f);
	});
	return head.With(HeadPlates())
		.With(InnerThread(PlugThread, PlugPitch, ChamberApexY(), PlugSeatY() - 1).Of(PbrKind::AluMachined));
});

static const Part Plug("M1_Candela", {PbrKind::Nickel, 0.2f}, [] {
	const float seat = PlugSeatY(), tip = seat - PlugReach, hex = seat + 2 + PlugHexHeight,
				top = hex + 3 + PlugInsulator;
	// Shell: hollow at its end; thread, sealing ring, hexagon between two round collars, the upper one crimped.
	constexpr float Plain = 2.8f; // the thread begins behind the rim
	Solid plug = Thread(PlugThread, PlugPitch, tip + Plain, seat + 0.5f);
	const Outline rimLine = Pen(4.6f, tip + 0.4f)
								.To(5, tip)
								.To(5.9f, tip)
								.To(6.2f, tip + 0.3f)
								.To(6.2f, tip + Plain + 0.6f)
								.To(4.6f, tip + Plain + 0.6f)
								.Close();
	plug =
		plug.With(Lathe(rimLine)).With(Cylinder(9.4f, tip + Plain - 0.15f, tip + Plain + 0.5f).Of(PbrKind::SteelBlack));
	const Outline ring = Rectangle(2.6f, 1.7f, {8.3f, seat + 0.85f}).Rounded(0.7f);
	plug = plug.With(Lathe(ring).Of(PbrKind::SteelZinc));
	plug = plug.With(Lathe(
		Pen(0, seat + 1.5f).To(9, seat + 1.5f).To(10.2f, seat + 2.4f).To(10.2f, seat + 4).To(0, seat + 4).Close()));
	plug = plug.With(HexBody(PlugHex - 0.2f, seat + 3.2f, hex));
	plug = plug.With(Lathe(
		Pen(0, hex - 1).To(8.7f, hex - 1).To(8.7f, hex + 1.5f).ArcTo({6.2f, hex + 3}, 0.6f).To(0, hex + 3).Close()));
	// Insulator with its printed bands: the pattern's height runs along it once.
	const float foot = hex + 2.5f, tall = top - 5 - foot;
	Solid insulator = Lathe(Pen(0, foot)
								.To(5.9f, foot)
								.To(5.9f, foot + 0.35f * tall)
								.ArcTo({4.9f, foot + 0.45f * tall}, 0.4f)
								.To(4.5f, foot + tall - 1)
								.ArcTo({3.6f, foot + tall}, 0.3f)
								.To(0, foot + tall)
								.Close(),
							Along::Y, 0, 360, 32);
	for (Solid::Face& face : insulator.faces)
		for (int i = 0; i < 3; ++i)
			face.uv[i].y = 0.25f + 0.7f * (float(insulator.points[face.points[i]].y) - foot) / tall;
	plug = plug.With(insulator.Of(PbrKind::Ceramic));
	// Terminal nut.
	plug = plug.With(Lathe(Pen(0, top - 6)
							   .To(2.2f, top - 6)
							   .To(2.2f, top - 5)
							   .To(3.1f, top - 4.5f)
							   .To(3.1f, top - 2.6f)
							   .To(2.4f, top - 2)
							   .To(3, top - 1.2f)
							   .To(2.6f, top)
							   .To(0, top)
							   .Close(),
						   Along::Y, 0, 360, 24));
	// The insulator's nose stands free in the hollow, round its electrode. The other one is welded to the shell's rim
	// and bends over it across the gap.
	const Outline nose = Pen(0, tip + Plain)
							 .To(0, tip - 0.4f)
							 .To(1.9f, tip - 0.4f)
							 .ArcAbout({1.9f, tip + 0.2f}, 80)
							 .To(2.9f, tip + Plain)
							 .Close();
	plug = plug.With(Lathe(nose, Along::Y, 0, 360, 24).Of(PbrKind::Ceramic)).With(Cylinder(2.5f, tip - 1.6f, tip + 2));
	SweepOptions flat;
	flat.side = Engine::Forward;
	const float gap = tip - 1.6f - PlugGap - 0.7f, rim = 5.7f;
	return plug.With(
		Sweep(Rectangle(2.7f, 1.4f), Bent({{rim, tip + 0.4f, 0}, {rim, gap, 0}, {-1.3f, gap, 0}}, 1.6f), flat));
});

/// Over cylinder and head: round on the clutch side, flat towards the fan, with a hood that catches the fan's air.
static const Part Cowl("M1_Cuffia", {PbrKind::PlasticBlack, 0.3f}, [] {
	constexpr float Wall = ShroudWall, Side = 52 + ShroudGap, FlatZ = 60, BottomY = 74, HoodY = 90;
	const float top = FinTopY + ShroudGap;
	// The room inside; the wall is laid around it.
	const Outline section = (Circle(2 * Side) & Rectangle(300, 100 + FlatZ, {0, FlatZ / 2 - 50})).Rounded(16);
	const Lump body = Prism(section.Grown(-14), 0, top - 14).Rounded(14);
	const Outline hood({{0, 40}, {78, 40}, {78, 104}, {48, 150}, {0, 150}});
	const Lump room = Melt({body, Prism(hood.Rounded(8).Grown(-6), -41, 41, Along::X).Rounded(6)}, 9);
	const Solid inside = Moulded(room, 3, 0.12f);
	Solid cowl = Moulded(room.Grown(Wall), 1.8f);
	for (Solid::Face& face : cowl.faces) // its round side is exactly round, and shines like it
		for (int k = 0; k < 3; ++k) {
			const Vec3 at(cowl.points[face.points[k]]);
			if (at.z < 25 && at.y < top - 14) face.normals[k] = Engine::Normalise(Vec3{at.x, 0, at.z});
		}
	cowl -= inside;

	// Pressed beads run round it against drumming, and the lower edge is a little thicker. Each is drawn as (up, out
	// from the wall) and begins a little inside it.
	const auto ring = [&](const Outline& profile, float height) {
		const Outline wall = section.Grown(Wall).Coarse(0.1f);
		std::vector<Vec3> path;
		for (const Vec2 point : wall.rings.at(0)) path.push_back({point.x, height, point.y});
		std::reverse(path.begin(), path.end()); // so that the profile's second axis looks outwards
		SweepOptions upright;
		upright.closed = true;
		upright.side = Engine::Up;
		return Sweep(profile, path, upright);
	};
	constexpr float BeadHalf = 5, BeadHeight = 1.8f, Sunk = 0.25f;
	constexpr int BeadSteps = 8;
	Pen bead(-BeadHalf, -3 * Sunk);
	for (int i = 0; i <= BeadSteps; ++i) {
		const float along = 2 * float(i) / BeadSteps - 1;
		bead.To(BeadHalf * along, (BeadHeight + Sunk) * (0.5f + 0.5f * std::cos(Engine::Pi * along)) - Sunk);
	}
	const Outline beadLine = bead.To(BeadHalf, -3 * Sunk).Close();
	const Outline rimLine =
		Pen(-2, -3 * Sunk).To(-2, 0.7f).To(2.5f, 0.7f).ArcTo({4, -Sunk}, 0.2f).To(4, -3 * Sunk).Close();
	Solid rings = ring(beadLine, 112).With(ring(beadLine, 146)).With(ring(rimLine, BottomY));
	for (const Solid& end : {Block({-48, 0, 30}, {48, 200, 100}), // at the hood
							 Block({-100, 0, 30}, {0, 130, 100}), // beside the exhaust
							 Block({0, 0, 40}, {100, 90, 100})})  // where the lower edge steps up
		rings -= end;
	for (Solid::Face& face : rings.faces) face.keep = true;

	// Open below, and higher up where the fan housing stands. Beside that, the opening for the exhaust's flange.
	const Solid below = Extrude(
		Outline({{-100, -40}, {100, -40}, {100, HoodY}, {50, HoodY}, {44, BottomY}, {-100, BottomY}}).Rounded(3), -90,
		90, Along::X);
	const Outline flange = Rectangle(2 * 39, 130, {0, 66}) + Rectangle(100, HoodY, {80, HoodY / 2});
	const Solid exhaust = Extrude(flange.Rounded(9, 8), -90, -40, Along::X);
	for (Solid* body : {&cowl, &rings}) *body = *body - below - exhaust;
	std::erase_if(rings.faces, [&](const Solid::Face& face) { // what lies in the wall
		const Vec3 at(rings.points[face.points[0]]);
		return at.x * face.normals[0].x + at.z * face.normals[0].z < -0.9f * glm::length(Vec2(at.x, at.z));
	});

	// Ribs on the roof, between them a collar for the plug's cap.
	const float roof = top + Wall;
	cowl -= Cylinder(41, top - 20, top + 20);
	const Outline collar = Pen(19, top - 0.5f)
							   .To(22, top - 0.5f)
							   .To(22, top + 1)
							   .To(26.2f, roof - 0.2f)
							   .ArcTo({25, roof + 1}, -0.35f)
							   .To(25, roof + 1.5f)
							   .ArcTo({24, roof + 2.5f}, 0.3f)
							   .To(19, roof + 2.5f)
							   .Close();
	cowl = cowl.With(Lathe(collar));
	for (const float x : {-38.f, 38.f})
		cowl =
			cowl.With(Raised(Rectangle(9, 62, {x, 0}).Rounded(4.4f), -roof, -roof - 2, 1, 0.9f).Turned(Along::X, 90));

	// Lugs by which it is screwed to the crankcase grow out of the wall, each between two webs.
	const Solid tab =
		Extrude(Hull({0, BottomY - 2}, 14, {0, BottomY + 16}, 22), Side + 0.3f, Side + Wall + 1, Along::Z);
	const Outline web(
		{{Side + Wall - 1, BottomY + 1}, {Side + Wall + 3.5f, BottomY + 3}, {Side + Wall - 1, BottomY + 22}});
	const Solid lug = tab + Extrude(web, -8.6f, -6.4f, Along::X).With(Extrude(web, 6.4f, 8.6f, Along::X));
	const Solid hole = Extrude(Circle(6.5f, {0, BottomY - 2}), Side - 5, Side + Wall + 5, Along::Z);
	for (const float degrees : {141.f, 198.f})
		cowl = cowl + lug.Turned(Along::Y, degrees) - hole.Turned(Along::Y, degrees);
	return cowl.With(rings);
});

} // namespace Torvella::Models
