/*
 * Builds the cupboards, racks, pallets and loose goods of the garage from boxes, turned profiles
 * and hoses, in mm. AddCabinets is the one way in: its functions take items by name from Shared
 * and wrap them in a Group with a place and a turn. Helpers such as AddSideboard, AddDoor and
 * AddPallet draw in the coordinates of the group they get, so nested Within calls carry a door or
 * a tin along when its parent moves. Heights are agreed by number: what stands on a sideboard
 * starts at WorktopMm, the load of a pallet at 122.
 */
#include "brushes.h"
#include "cloth.h"
#include "machines.h"
#include "props.h"

/// The large, calm things along the walls. Each is drawn with its back at z 0 and its front towards +z.
namespace Torvella::Models {

using namespace Brushes;

namespace {

constexpr Colour Beech{0.64f, 0.53f, 0.41f}, Deal{0.76f, 0.67f, 0.53f}, Terracotta{0.7f, 0.45f, 0.33f};

// Small things

/// Of slats, its middle at the origin.
void AddCrate(const Group& crate, Point3 size, const char* word) {
	const double x = size.x / 2, z = size.z / 2, slat = size.y / 3;
	// A dark core behind the slats, so that the 14 mm gaps between them look into shadow and not
	// through the crate. It ends 20 mm below the given height, under the edge of the top slat.
	crate.Add(Surface::Sheet, SoftBox({-x + 12, 0, -z + 12}, {x - 12, size.y - 20, z - 12}, 0), Deal * 0.3f);
	for (int i = 0; i < 3; ++i)
		crate.Paint(i == 1 ? Words(word, Script::Stencil, slat * 0.52, {0, 0}, Ink) | Timber(0.3f) : Timber(0.4f),
					SoftBox({-x, i * slat + 8, -z}, {x, (i + 1) * slat - 6, z}, 4), Deal);
	// Both end boards are 60 wide and stand out 8 mm at the sides, 8 at the top and 14 at front
	// and back, which keeps their faces clear of the slats.
	for (const double side : {-x - 8, x - 52})
		crate.Paint(Timber(0.5f), SoftBox({side, 0, -z - 14}, {side + 60, size.y + 8, z + 14}, 4), Deal * 0.9f);
}

/// A geranium that somebody remembers to water.
void AddPlant(const Group& on, Point3 at) {
	on.Paint(Fabric(0.3f), Turned({{76, 0}, {90, 22}, {82, 22}, {50, 8}}, at, {0, 1, 0}, 16), Terracotta * 0.85f);
	on.Paint(Fabric(0.3f),
			 Turned({{52, 0}, {74, 112}, {82, 114}, {82, 136}, {70, 136}, {68, 120}, {0, 120}}, at, {0, 1, 0}, 16),
			 Terracotta);
	// Spreads `count` directions over a dome. `up` climbs evenly from `lowest` towards 1 and `out`
	// completes it to length 1, so `lowest` must not be below -1. A step of 2.4 radians is close
	// to the golden angle, which keeps successive directions from lining up. The first of 6
	// flowers from 0.6 gets up = 0.6 + 0.4 / 12, about 0.63.
	const auto way = [](int i, int count, double lowest) {
		const double up = glm::mix(lowest, 1., (i + 0.5) / count), out = std::sqrt(1 - up * up);
		return Point3{out * std::cos(i * 2.4), up, out * std::sin(i * 2.4)};
	};
	const Point3 soil = at + Point3{0, 140, 0};
	constexpr int Leaves = 70, Flowers = 6, Petals = 7;
	// Leaves sit on four shells, 85 to 130 mm from the soil. They face outwards, but are tipped up
	// and to the front by the added vector.
	for (int i = 0; i < Leaves; ++i)
		on.Add(Surface::Plastic,
			   Turned({{0, -5}, {28, 0}, {0, 3}}, soil + way(i, Leaves, 0.05) * (85. + i % 4 * 15),
					  way(i, Leaves, 0) + Point3{0, 0.5, 0.5}, 7),
			   Colour{0.42f, 0.54f, 0.36f} * (0.8f + 0.1f * float(i % 5)));
	for (int i = 0; i < Flowers; ++i) {
		// Heads stand 175 to 215 mm out, beyond the farthest leaves at 130, so none is buried in
		// the green.
		const Point3 head = soil + way(i, Flowers, 0.6) * (175. + i % 3 * 20);
		on.Add(Surface::Plastic, Hose({soil, head}, 5, 3), Green);
		for (int k = 0; k < Petals; ++k)
			on.Add(Surface::Plastic,
				   Turned({{0, -9}, {14, 0}, {0, 9}}, head + way(k, Petals, -0.5) * 17., way(k, Petals, 0), 5),
				   Colour{0.8f, 0.36f, 0.32f} * (0.8f + 0.1f * float(k % 3)));
	}
}

// Furniture

constexpr double WorktopMm = 892;

/// A door on its hinge, at the group's origin: it reaches towards +x, or with a negative width towards −x.
void AddDoor(const Group& hinge, double width, double height, double pullAt, Colour paint, const Brush& finish) {
	// The pull sits 48 mm inside the free edge, whichever way the door reaches: a width of 450
	// gives 402, one of -388 gives -340.
	const double pull = width - std::copysign(48, width);
	// A negative width would swap the corners of the box, hence min and max.
	hinge.Paint(Smudge({pull, pullAt + 50, 18}, {130, 190, 40}, 0.3f) | finish,
				SoftBox({std::min(width, 0.), 0, 0}, {std::max(width, 0.), height, 18}, 5), paint);
	AddPull(hinge, {pull, pullAt, 18}, {pull, pullAt + 120, 18});
}

/// One door of a sideboard and the drawer above it.
struct Section {
	float shade = 1;  // of its paint: doors fade, and are swapped
	double drawn = 0; // how far the drawer is out, mm
	bool hasDoor = true;
};

/// Steel cupboards under a beech top.
void AddSideboard(const Group& board, const std::vector<Section>& sections, Colour paint, float wear) {
	// High leaves room for the drawer: 850 - 150 - 90 - 28 = 582. A door then runs from 102 to
	// 684, and the drawer front above it starts at 694.
	constexpr double Door = 460, Deep = 430, Plinth = 90, Top = 850, Drawer = 150, High = Top - Drawer - Plinth - 28;
	const double half = double(sections.size()) * Door / 2;
	board.Add(Surface::Sheet, SoftBox({-half + 20, 0, 0}, {half - 20, Plinth, Deep - 50}, 0), Slate);
	for (const double x : {-half - 12, half - 4})
		board.Paint(Enamel(wear), SoftBox({x, Plinth, 0}, {x + 16, Top, Deep + 10}, 3), paint * 0.9f);
	board.Paint(Timber(0.75f), SoftBox({-half - 30, Top, 0}, {half + 30, WorktopMm, Deep + 36}, 7), Beech);
	double left = -half;
	bool hingedLeft = true;
	for (const Section& section : sections) {
		// A closed drawer has its face at 430 + 18 = 448, flush with the doors, which are 18 thick
		// and start at Deep. `way` is the sign of the door's width and also picks the side of its
		// hinge.
		const double right = left + Door, middle = left + Door / 2, face = Deep + 18 + section.drawn,
					 way = hingedLeft ? 1 : -1;
		if (section.hasDoor) {
			board.Add(Surface::Sheet, SoftBox({left, Plinth, 0}, {right, Top, Deep}, 0), paint * 0.4f);
			// Hinged left, the door starts 5 mm right of `left` and reaches 450 to the right;
			// hinged right, it mirrors that from `right`. Neighbours are thus 10 mm apart.
			AddDoor(board.Within({middle - way * (Door / 2 - 5), Plinth + 12, Deep}), way * (Door - 10), High, 400,
					paint * section.shade, Enamel(wear));
		} else {
			// Without a door there is no dark block either, as it would fill the compartment and
			// hide the two shelves and what stands on them. Their tops are at 112 and 422, where
			// the things are placed.
			for (const double y : {Plinth, 400.})
				board.Paint(Enamel(0.8f), SoftBox({left, y, 0}, {right, y + 22, Deep}, 0), paint);
			AddOilTin(board.Within({middle + 80, Plinth + 22, 340}, 10), Signal, 0.9);
			AddTin(board.Within({middle - 120, Plinth + 22, 340}), 70, 150, Mustard);
			AddCarton(board.Within({middle, 422, 290}, -5), {330, 170, 250});
		}
		// The front is one box from behind the cabinet's face to `face`, so pulling the drawer out
		// makes it deeper: 28 mm when shut, 98 when 70 out.
		board.Paint(Smudge({middle, Top - 85, face}, {150, 70, 40}, 0.3f) | Enamel(wear),
					SoftBox({left + 5, Top - Drawer - 6, Deep - 10}, {right - 5, Top - 12, face}, 5), paint);
		// Black on top of that box passes for the open inside. It lies 1 mm higher than the box,
		// and ends 16 mm behind the face to leave the front board its edge.
		if (section.drawn > 0)
			board.Add(Surface::Sheet, SoftBox({left + 16, Top - 20, Deep}, {right - 16, Top - 11, face - 16}, 0),
					  Black);
		AddPull(board, {left + 170, Top - 85, face}, {right - 170, Top - 85, face});
		// The hinge side changes even after a section without a door, so the pulls of a pair stay
		// next to each other.
		left = right, hingedLeft = !hingedLeft;
	}
}

/// The backdrop of the engine on its stand: dark and plain, so that bare metal stands out before it.
void AddEngineCorner() {
	const Group board{Shared("G_scaffale_credenza"), {0, 0, RoomBack + 20}}, top = board.Within({0, WorktopMm, 0});
	AddSideboard(board, std::vector<Section>(6), {0.2f, 0.325f, 0.355f}, 0.2f);
	AddBooks(top.Within({1310, 0, 150}));
	AddTin(top.Within({980, 0, 150}, 30), 56, 140, Petrol);
	AddPlant(top, {-330, 0, 220});
	// AddRag wants its origin on the edge the cloth bends over: the beech top ends at 430 + 36 =
	// 466.
	AddRag(top.Within({-920, 0, 466}), 240, Pale * 1.15f, Petrol);
	AddOilTin(top.Within({-720, 0, 130}, 25), Petrol);
	AddCarton(top.Within({-1120, 0, 160}, 4), {420, 200, 260}, "CAVI", Kraft * 0.9f);
}

void AddLockers() {
	const Group lockers{Shared("G_scaffale_armadi"), {6020, 0, RoomBack + 20}};
	// Three doors of 400 make 1200, so Half is 600 and the group's origin lies under the middle
	// door.
	constexpr double Door = 400, Deep = 480, High = 1880, Half = 1.5 * Door;
	lockers.Add(Surface::Sheet, SoftBox({-Half + 20, 0, 0}, {Half - 20, 100, Deep - 40}, 0), Slate);
	lockers.Add(Surface::Sheet, SoftBox({-Half, 100, 0}, {Half, High - 10, Deep}, 0), Slate * 0.5f);
	for (const double x : {-Half - 16, Half})
		lockers.Paint(Enamel(0.9f), SoftBox({x, 100, 0}, {x + 16, High, Deep + 8}, 4), Petrol);
	for (const double y : {100., High - 22})
		lockers.Paint(Enamel(0.9f), SoftBox({-Half, y, 0}, {Half, y + 22, Deep + 8}, 0), Petrol);
	const Outline louvres = Rectangle(190, 13).Copies({{0, -720}, {0, -680}, {0, -640}, {0, 640}, {0, 680}, {0, 720}});
	// Hinges are on the right, at -206, 194 and 594, and the doors reach 388 to the left, which
	// leaves 12 mm between them. They are drawn from the left but numbered 3, 2, 1. Prints count
	// from the middle of the door, whereas the dent counts from its hinge and floor edge, and
	// climbs 200 mm from door to door.
	for (int i = 0; i < 3; ++i)
		AddDoor(lockers.Within({-Half + (i + 1) * Door - 6, 125, Deep}), 12 - Door, High - 150, 840,
				Petrol * (1.12f - 0.1f * float(i)),
				Print(louvres.Moved({0, -8}), Petrol * 1.5f) | Print(louvres, Black) |
					Words(std::to_string(3 - i), Script::Stencil, 110, {0, 480}, Pale) |
					Dent({-180, 330. + 200 * i, 18}, 110) | Enamel(0.85f));
	// Turned by -90, the apron shows its front to the left, and its origin is 1 mm clear of the
	// side panel. The chrome hook below has to move with it.
	AddApron(lockers.Within({-Half - 17, 1760, 280}, -90), {0.66f, 0.55f, 0.41f});
	lockers.Paint(Polished(0), Hose({{-Half, 1750, 280}, {-Half - 60, 1750, 280}, {-Half - 70, 1785, 280}}, 12, 5),
				  Chrome);
	AddCarton(lockers.Within({-330, High, 270}, 8), {440, 240, 340});
	AddOilDrum(lockers.Within({-1385, 0, 330}, 4), 190, 620, Oxide);
	AddWasteDrum(lockers.Within({-860, 0, 500}, -17), 178, 540, {0.42f, 0.5f, 0.4f});
}

void AddPallet(const Group& pallet) {
	for (const double x : {-560., 0., 560.})
		pallet.Add(Surface::Wood, SoftBox({x - 45, 0, -400}, {x + 45, 100, 400}, 0), White);
	// Five boards of 112 with gaps of 60: the last starts at 288 and ends at 400, flush with the
	// runners. Their tops at 122 are the height at which loads are set down.
	for (double z = -400; z < 400; z += 172)
		pallet.Add(Surface::Wood, SoftBox({-620, 100, z}, {620, 122, z + 112}, 0), Pale);
}

/// Spare wheels hang on two boards, pale against the lime.
void AddWheelRack(const Group& rack) {
	for (const double y : {1680., 2170.})
		rack.Paint(Timber(0.5f), SoftBox({-640, y - 50, -18}, {640, y + 50, 6}, 0), Beech);
	AddWheel(rack.Within({420, 2100, 60}), Pale, Soot);
	AddTyre(rack.Within({-38, 2040, 60}), {3, 0, 0});
	AddWheel(rack.Within({200, 1610, 60}), Sky, Soot);
	// The first peg shares its x with the bare tyre and sits above the tyre's centre, as the tyre
	// hangs from its inner rim. The other two stay empty.
	for (const Point2 peg : {Point2{-38, 2158}, {-470, 2185}, {-300, 1690}})
		rack.Add(Surface::Sheet, Hose({{peg, 0}, {peg.x, peg.y + 8, 150}}, 20, 4), Slate);
}

void AddLeftSide() {
	Item& item = Shared("G_scaffale_sinistro");
	AddWheelRack({item, {-6060, 0, RoomBack + 20}});
	const Group board{item, {-RoomX + 20, 0, 0}, 90}, top = board.Within({0, WorktopMm, 0});
	// The second drawer stands 70 mm open, and the fourth section is the one that shows its
	// shelves.
	AddSideboard(board, {{}, {0.94f, 70}, {}, {.hasDoor = false}, {0.95f}}, Ivory * 0.85f, 0.6f);
	AddToolbox(top.Within({780, 0, 230}, 10), Signal * 0.9f);
	AddTin(top.Within({250, 0, 300}), 80, 170, Sky);
	AddSprayCan(top.Within({140, 0, 340}), Pale);
	AddRag(top.Within({-230, 0, 466}), 260, Sky, Pale);
	AddOilTin(top.Within({-720, 0, 180}, -15), Mustard);
	AddOilTin(top.Within({-930, 0, 230}, 12), Signal, 0.85);
	const Group pallet{item, {-6150, 0, 3300}, 86};
	AddPallet(pallet);
	AddCarton(pallet.Within({-250, 122, 0}), {640, 520, 700});
	// Stands on the carton before it, whose top is at 122 + 520 = 642.
	AddCarton(pallet.Within({-220, 642, 0}, 8), {520, 380, 520});
	Item& machines = Shared("G_gomma_macchine");
	AddPillarDrill({machines, {-6020, 0, -3650}, 128});
	AddGrinder({machines, {-6250, 0, -2600}, 66});
}

void AddRightSide() {
	const Group pallet{Shared("G_scaffale_destro"), {6230, 0, 2250}, -88};
	AddPallet(pallet);
	AddOilDrum(pallet.Within({-305, 122, 0}), 285, 880, Petrol * 0.9f);
	AddCarton(pallet.Within({305, 122, 20}, 5), {520, 460, 600}, "FILTRI");
	AddPress({Shared("G_gomma_pressa"), {RoomX - 380, 0, -1080}, -90});
}

/// Boards keep the cold of the floor from whoever stands at the bench.
void AddDuckboard() {
	const Group boards{Shared("G_pedana"), {BenchTop.x + 20, 0, -3860}, 1};
	constexpr Colour Trodden{0.47f, 0.44f, 0.39f};
	for (const double x : {-780., 0., 780.})
		boards.Paint(Timber(1), SoftBox({x - 30, 0, -280}, {x + 30, 24, 280}, 0), Trodden * 0.6f);
	// Nails are placed from the plank's middle, so the x values keep them over the three bearers
	// at -780, 0 and 780.
	const Outline nails = Circle(8).Copies({{-780, -18}, {-776, 18}, {0, 18}, {4, -18}, {780, 18}, {776, -18}});
	// Planks lie 98 mm apart and differ slightly in shift, turn and width, from 80 to 85 mm. The
	// smudge moves back 70 per plank while the planks advance 98, so it drifts only 28 mm on the
	// boards and reads as one trodden place.
	for (int i = 0; i < 6; ++i)
		boards.Within({11 * std::sin(i * 2.1), 0, -245. + i * 98}, 0.35 * std::sin(i * 4.))
			.Paint(Timber(1) | Smudge({520, 44, 200. - 70 * i}, {380, 60, 330}, 0.55f) |
					   Print(nails, Black, Lying::OnTop),
				   SoftBox({-900, 24, -40. - i}, {900, 44, 40}, 5), Trodden * (1.08f - 0.09f * float(i * 2 % 3)));
}

/// What the carrier left inside the gate this morning.
void AddDelivery() {
	const Group pallet{Shared("G_scaffale_consegna"), {2050, 0, 3750}, 14};
	AddPallet(pallet);
	AddCrate(pallet.Within({-250, 122, 20}, -4), {620, 420, 560}, "RICAMBI");
	AddCarton(pallet.Within({-280, 550, 40}, 170), {340, 170, 280});
	// Lying flat, the tyres are stacked in steps of 103 mm, the lowest with its centre 52 above
	// the boards. The sideways shifts keep the pile from looking turned out of one piece.
	const Point3 tyres[] = {{350, 174, -130}, {372, 277, -150}, {338, 380, -116}};
	for (const Point3 at : tyres) AddTyre(pallet.Within(at), {90, 0, 0});
}

/// The air hose that nobody rolls up, with the gauge for tyres at its end.
void AddAirHose(Item& pipes) {
	constexpr double Y = 9, Thick = 19;
	// The two points at 28 lift the hose by one thickness of 19, so that the loop passes over
	// itself instead of through.
	const std::vector<Point3> way = Course({{6180, Y, -1900},
											{5300, Y, -2050},
											{4500, Y, -1500},
											{3700, Y, -1250},
											{3050, Y, -700},
											{2850, Y, -50},
											{2450, Y, 150},
											{2150, Y, -150},
											{2400, Y, -480},
											{2700, 28, -250},
											{2380, 28, 230},
											{1750, Y, 190},
											{1400, Y, 400}},
										   70);
	std::vector<Point3> straight; // painted as if it lay so, and were shorter
	// Needs one point for each point of `way`, as the two hoses must match ring by ring. A step of
	// 24 mm per point sets the scale of the paint: the dark bands, 700 apart, come about every 29
	// points.
	for (size_t i = 0; i < way.size(); ++i) straight.push_back({double(i) * 24, 0, 0});
	const Brush dragged{[](const Texel& texel) {
		const bool mended = std::fmod(texel.own.x, 700.f) < 34;
		return mended ? Soot : Engine::Lerp(texel.colour, Soot, 0.6f * Ramp(Clouds(texel.place, 420), 0.35f, 0.75f));
	}};
	AddPainted(pipes, dragged | Fabric(0), Hose(straight, Thick, 5), Hose(way, Thick, 5), {0.58f, 0.33f, 0.24f});

	// From here the gauge is laid out along +z, from the fitting at -10 to the nozzle at 402, so
	// the turn of -52 aims it as a whole.
	const Group gauge{pipes, way.back(), -52};
	gauge.Paint(Polished(0.4f), Turned({{13, -10}, {13, 45}, {9, 48}}, {0, 4, 0}, {0, 0, 1}, 6), Mustard);
	gauge.Paint(Polished(0.5f), SoftBox({-17, -9, 45}, {17, 20, 175}, 7), Chrome);
	gauge.Paint(Polished(0.2f), Hose({{20, 8, 160}, {42, 6, 130}, {50, 2, 55}}, 10, 4), Chrome);
	gauge.Paint(Print(Circle(76), Pale, Lying::OnTop) | Print(Circle(5, {30, 0}).Around(10), Ink, Lying::OnTop) |
					Print(Slot({0, 0}, {20, 18}, 5), Signal, Lying::OnTop) | Enamel(0.1f),
				Turned({{46, 0}, {48, 30}, {42, 36}, {0, 34}}, {0, -6, 205}, {0, 1, 0}, 24), Soot);
	gauge.Paint(Enamel(0), Hose(Course({{0, 0, 245}, {-14, -3, 320}, {-80, -3, 380}}, 40), 12, 4), Soot);
	gauge.Paint(Polished(0.2f), Hose({{-80, 0, 380}, {-120, 0, 402}}, 18, 5), Mustard);
}

/// A ribbed mat to kneel on beside the lift.
void AddMat(Item& floor) {
	// The ribs exist in paint alone: brightness swings between 0.7 and 1.3 with a period of 10π,
	// about 31 mm. The limits leave a plain border of 30 mm.
	const Brush ribs{[](const Texel& texel) {
		const bool ribbed = std::abs(texel.own.x) < 270 && std::abs(texel.own.z) < 490;
		return texel.colour * (ribbed ? 1 + 0.3f * std::sin(texel.own.x / 5) : 1);
	}};
	Group{floor, {-790, 0, -250}, 2}.Paint(ribs | Smudge({0, 9, 120}, {260, 20, 330}, 0.3f, White) | Fabric(0.3f),
										   SoftBox({-300, 0, -520}, {300, 10, 520}, 4), Soot * 1.2f);
}

} // namespace

void AddCabinets() {
	AddEngineCorner();
	AddLockers();
	AddLeftSide();
	AddRightSide();
	AddDuckboard();
	AddDelivery();
	AddMat(Shared("G_tappeti"));
	AddAirHose(Shared("G_muro_struttura")); // it goes with the pipe that feeds it
}

} // namespace Torvella::Models
