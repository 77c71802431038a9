/*
 * Builds the fixed parts of the room from the plan: floor with stripes and stains, ceiling with
 * beams, a front of thin panels and the solid closed walls. Each wall gets a frame at its foot
 * with z pointing outwards, so the same code serves any side, and a negative z lies inside the
 * room. The heights at the top are shared by brick, plaster and windows, which must meet without
 * gaps. What comes back is a count for the department's record.
 */
#include "visuals/room/department/shell.h"

#include "engine/core/random.h"
#include "visuals/room/department/looks.h"
#include "visuals/room/department/shapes.h"

/// All in metres. Walls are built in a frame of their own: x along the wall, y up, z out of the room, 0 in the middle
/// of its foot.
namespace Torvella::AllodolaSim::RacingDepartmentDressing {

using namespace Engine;

// Half the overlap, 0.25 m, goes to each end. That is just the thickness, so two walls fill the
// corner between them.
static constexpr float Thickness = 0.25f, Overlap = 0.5f; // of walls; they run so much further than the room
static constexpr float Base = 1.25f;                      // so high they are of brick, then plastered
// The top is where the arch ends: 3.8 in AddWindow plus half the window's width. Change one and
// the others must follow.
static constexpr float WindowWidth = 1.5f, Sill = 1.7f, WindowTop = 4.55f;

// The plan's positions are used as local ones, which holds while the root stands unmoved at the
// origin.
static Node& FrameOf(Node& root, std::string_view name, const Plan& plan, Vec3 wall) {
	Node& frame = Node::Create(name, &root);
	frame.SetLocalPose(plan.WallFace(wall), LookRotation(wall));
	return frame;
}

// Floor and ceiling

static void AddFloor(Node& root, const Plan& plan) {
	const Vec3 centre = plan.floor.Centre(), size = plan.floor.Size();
	// One metre further than the room on each side, so the floor runs on below the walls. The
	// slab's top is level with the plan's floor.
	const Vec2 resin = Vec2(size.x, size.z) + 2.f;
	Box(root, "Pavimento_resina", centre - Up * 0.05f, {resin.x, 0.1f, resin.y}, Mats::Epoxy, resin / 4.f).layer =
		FloorLayer;

	// A closed frame inside the walls: two of its sides are longer by the width of the others.
	constexpr float Inset = 0.7f, Width = 0.12f, Pattern = 0.6f;
	for (const auto& [name, wall] :
		 {std::pair{"Striscia_n", Forward}, {"Striscia_s", -Forward}, {"Striscia_o", -Right}, {"Striscia_e", Right}}) {
		// From the middle of one neighbouring strip to the middle of the other. A wall of 8 m
		// gives 6.6 m, and the pair along x gets 0.12 m more to fill the corners.
		const float length = 2 * (plan.HalfLength(wall) - Inset);
		Node& strip = Box(root, name, plan.WallFace(wall) - wall * Inset + Up * 0.002f,
						  {length + (wall.x == 0 ? Width : 0), 0.004f, Width}, Mats::Hazard, {length / Pattern, 1});
		strip.layer = FloorLayer;
		strip.SetLocalRotation(LookRotation(wall));
	}
}

/// Oil, the same at every start.
static void AddStains(Node& root, const Plan& plan) {
	constexpr float Margin = 0.8f;
	// The fixed seed makes the stains repeat, and so does the order of the five draws for each:
	// place, size, share and, last, the turn. One draw more would move all the stains after it.
	Random random(11);
	for (int i = 0; i < 14; ++i) {
		const float x = random.NextFloat(), z = random.NextFloat(), size = 0.25f + 0.6f * random.NextFloat(),
					share = 0.6f + 0.4f * random.NextFloat();
		// Centres keep 0.8 m from the edges. The largest stain, 0.85 m square, reaches 0.6 m from
		// its centre however it is turned, so none gets into a wall.
		const Vec3 at = plan.floor.min + Vec3(Margin, 0, Margin) + (plan.floor.Size() - 2 * Margin) * Vec3(x, 0, z);
		// Without these steps, overlapping stains would lie in one plane and flicker.
		const float height = 0.003f + 0.0002f * float(i); // one above the other
		Node& stain = Quad(root, "Macchia_" + std::to_string(i), at + Up * height, {size, size * share}, Mats::Stain);
		// A quad stands upright; 90 degrees about x lay it flat, and the second angle turns it on
		// the floor.
		stain.SetLocalEuler({90, 360 * random.NextFloat(), 0});
		stain.layer = FloorLayer;
	}
}

static void AddCeiling(Node& root, const Plan& plan) {
	const Vec3 size = plan.floor.Size();
	Box(root, "Soffitto", plan.floor.Centre() + Up * (RoomHeight + 0.05f), {size.x + Overlap, 0.1f, size.z + Overlap},
		Mats::Plaster, {4, 4});

	constexpr float Spacing = 2.5f; // about so far apart, from the front to the back
	Node& beams = FrameOf(root, "Travi", plan, plan.back);
	const float half = plan.HalfLength(plan.back), depth = 2 * plan.HalfLength(SideOf(plan.back));
	// The width is cut into equal bays with a beam in the middle of each. With a half of 5 m there
	// are four, at -3.75, -1.25, 1.25 and 3.75.
	const int count = std::max(3, RoundToInt(2 * half / Spacing));
	for (int i = 0; i < count; ++i)
		Box(beams, "Trave_" + std::to_string(i),
			{half * ((2 * float(i) + 1) / float(count) - 1), RoomHeight - 0.2f, -depth / 2},
			{0.18f, 0.35f, depth + 0.4f}, Mats::SteelGrey);
}

// Walls

static void BuildFrontWall(Node& wall, float length) {
	// Panels seen from inside, as z points outwards. That keeps the view open for a camera beyond
	// the front, which RoomFrom and PanoramaPose allow; solid boxes would block it.
	constexpr float Plastered = RoomHeight - Base;
	Quad(wall, "Fronte_zoccolo", {0, Base / 2, 0}, {length, Base}, Mats::Brick, {length, 2.5f});
	Quad(wall, "Fronte_intonaco", {0, Base + Plastered / 2, 0}, {length, Plastered}, Mats::Plaster,
		 Vec2(length, Plastered) / 2.f);
	// Nothing is cut out of the wall: glass lies 2 cm before the plaster and the door's slats 1 cm
	// before the glass, so that they don't flicker.
	for (const float side : {-0.33f, 0.33f})
		Quad(wall, "Vetrata_fronte", {side * length, 2.8f, -0.02f}, {WindowWidth, 2.4f}, Mats::Glass);

	// A front of 10 m gets a door of 3.5 m; from 12 m on it stays at 4.2 m.
	const float door = std::min(0.35f * length, 4.2f);
	Quad(wall, "Portone_vetrato", {0, 2, -0.02f}, {door, 3.6f}, Mats::Glass);
	for (int i = 1; i <= 8; ++i) Quad(wall, "Portone_doga", {0, 0.45f * float(i), -0.03f}, {door, 0.04f}, Mats::Iron);
}

/// `x`: of its middle.
static void AddWindow(Node& wall, const std::string& number, float x) {
	constexpr float Arch = 3.8f, Middle = (Sill + Arch) / 2, Height = Arch - Sill;
	Box(wall, "Vetro_" + number, {x, Middle, 0.18f}, {WindowWidth, Height, 0.02f}, Mats::Glass);
	Disc(wall, "Arco_" + number, {x, Arch, 0.18f}, WindowWidth / 2, Mats::Glass);
	// The opening in the wall is square. This board closes its top behind the half disc, so
	// plaster shows in the corners and the window looks round.
	Box(wall, "Riempimento_arco_" + number, {x, (Arch + WindowTop) / 2, 0.22f}, {WindowWidth, WindowTop - Arch, 0.05f},
		Mats::Plaster);
	for (int i = 0; i < 3; ++i) {
		const std::string bar = number + std::to_string(i);
		// -1, 0 and 1: bars at both edges and in the middle, upright and level alike.
		const float step = float(i - 1);
		Box(wall, "Telaio_v" + bar, {x + step * WindowWidth / 2, Middle, 0.16f}, {0.05f, Height, 0.05f}, Mats::Iron);
		Box(wall, "Telaio_o" + bar, {x, Middle + step * Height / 2, 0.16f}, {WindowWidth, 0.05f, 0.05f}, Mats::Iron);
	}
	// Its top is at 1.7 m, level with Sill, and it stands out 3 cm on both sides of the wall.
	Box(wall, "Spalletta_" + number, {x, 1.66f, Thickness / 2}, {1.6f, 0.08f, Thickness + 0.06f}, Mats::Concrete);
}

/// Plaster with a row of arched windows in it. Returns their number.
static int AddWindows(Node& wall, float half) {
	constexpr float Middle = (Sill + WindowTop) / 2, Bay = 2.6f; // at least so wide
	const float length = 2 * half + Overlap;
	// Rounded down, so bays only get wider than the least. With a half of 5 m, 8.5 / 2.6 gives
	// three windows in bays of 3.33 m, at -3.33, 0 and 3.33.
	const int count = std::max(1, int((2 * half - WindowWidth) / Bay));
	const float bay = 2 * half / float(count);
	const auto plaster = [&](const std::string& name, Vec2 centre, Vec2 size, Vec2 tiles) {
		Box(wall, name, {centre, Thickness / 2}, {size, Thickness}, Mats::Plaster, tiles);
	};
	plaster("Intonaco_basso", {0, (Base + Sill) / 2}, {length, Sill - Base}, {length / 2, 0.3f});
	plaster("Intonaco_alto", {0, (RoomHeight + WindowTop) / 2}, {length, RoomHeight - WindowTop}, {length / 2, 0.5f});
	for (int i = 0; i <= count; ++i) { // the piers between them; those at the ends reach round the corner
		// A pier runs from the right edge of one window to the left edge of the next. In that
		// example the first goes from -5.25 to -4.08 and the second from -2.58 to -0.75.
		const float left = i == 0 ? -length / 2 : bay * (float(i) - 0.5f) - half + WindowWidth / 2,
					right = i == count ? length / 2 : bay * (float(i) + 0.5f) - half - WindowWidth / 2;
		plaster("Montante_" + std::to_string(i), {(left + right) / 2, Middle}, {right - left, WindowTop - Sill},
				{(right - left) / 2, 1});
	}
	for (int i = 0; i < count; ++i) AddWindow(wall, std::to_string(i), bay * (float(i) + 0.5f) - half);
	return count;
}

/// Compressed air and power, each with two places to plug in.
static void AddServices(Node& wall, float half) {
	// Chosen to clear the windows: the pipe runs below their sills, the trunking just above
	// WindowTop.
	constexpr float Air = 1.5f, Trunking = 4.6f; // heights
	const float length = 2 * half - 0.6f;
	Cyl(wall, "Aria_compressa", {0, Air, -0.08f}, Right, length, 0.022f, Mats::AirBlue);
	Box(wall, "Canalina", {0, Trunking, -0.07f}, {length, 0.06f, 0.1f}, Mats::Galvanized, {2 * half, 1});
	for (const float side : {-1.f, 1.f}) {
		// With a half of 4 m the drops are at -2.2 and 2.2, and the sockets 0.25 m further along
		// x, at -1.95 and 2.45.
		const float drop = 0.55f * half * side, socket = drop + 0.25f;
		Cyl(wall, "Calata", {drop, Air - 0.2f, -0.08f}, Up, 0.4f, 0.018f, Mats::AirBlue);
		Box(wall, "Attacco_rapido", {drop, Air - 0.42f, -0.11f}, {0.06f, 0.08f, 0.06f}, Mats::Brass);
		Box(wall, "Presa_elettrica", {socket, 1.1f, -0.04f}, {0.12f, 0.12f, 0.06f}, Mats::PlasticGrey);
		// Reaches from the socket at 1.1 m up to the trunking at 4.6 m; move either and its middle
		// and length must change.
		Cyl(wall, "Conduit", {socket, 2.85f, -0.05f}, Up, 3.5f, 0.012f, Mats::Galvanized);
	}
}

/// Returns the number of its windows.
static int BuildWall(Node& wall, float half, bool isBack) {
	const float length = 2 * half + Overlap;
	int windows = 0;
	Box(wall, "Zoccolo", {0, Base / 2, Thickness / 2}, {length, Base, Thickness}, Mats::Brick, {length, 2.5f});
	if (isBack)
		Box(wall, "Intonaco", {0, (Base + RoomHeight) / 2, Thickness / 2}, {length, RoomHeight - Base, Thickness},
			Mats::Plaster, Vec2(length, RoomHeight - Base) / 2.f);
	else
		windows = AddWindows(wall, half);
	// Covers the joint of brick and plaster. It stands 6 cm into the room and is flush with the
	// wall outside.
	Box(wall, "Cornice", {0, Base, Thickness / 2 - 0.03f}, {length, 0.08f, Thickness + 0.06f}, Mats::Concrete);
	AddServices(wall, half);
	return windows;
}

int BuildShell(Node& root, const Plan& plan) {
	AddFloor(root, plan);
	AddStains(root, plan);
	AddCeiling(root, plan);
	// The front takes its full length with the overlap added here; BuildWall takes half a length
	// and adds the overlap itself.
	BuildFrontWall(FrameOf(root, "Fronte", plan, -plan.back), 2 * plan.HalfLength(plan.back) + Overlap);
	// Starts at one, so the result is the number of windows in the closed walls plus one.
	int furnishing = 1;
	for (const Vec3 wall : plan.ClosedWalls())
		furnishing += BuildWall(FrameOf(root, "Muro", plan, wall), plan.HalfLength(wall), wall == plan.back);
	return furnishing;
}

} // namespace Torvella::AllodolaSim::RacingDepartmentDressing
