/*
 * Builds the spray booth from plates, bars and printed tiles, open towards the front beam.
 * `AddBooth` makes the pieces one after another; the helpers take a `Side`, a face of some item,
 * and place their parts by position on it and distance from it. Parts thus follow their face when
 * it moves, and land in the item the face belongs to. `AddSideWall` hands back its inner face, so
 * that shelf, mask and paper roll become part of the wall they hang on.
 */
#include "booth.h"

#include "woven.h"

/// The booth's shell. Each wall and the roof is a fitting of its own, to give way to the camera with it.
namespace Torvella::Models::Stations::Booth {

namespace {

/// Two tubes before a reflector, between two caps and behind a wire guard.
void AddLamp(const Side& wall, Vec2 at) {
	// The layers from the wall outwards: tray, glowing reflector 1 mm before it, tubes, and the
	// guard's wires outermost.
	constexpr double Tray = 16, Axis = 36, Out = 62; // from the wall
	constexpr Colour Lit{0.95f, 0.93f, 0.85f};
	const Vec2 half = LampSize / 2.f;
	wall.item.Add(Enamel, wall.Put(Cutout(Rectangle(LampSize.x + 60, LampSize.y + 36), Tray, 4), at), Ivory);
	AddWoven(wall.item, Glow, 1, 4, [&](double u, double v) {
		// Brightest in the middle, at 0.36 + 0.14 = 0.5, and down to 0.36 at the upper and lower
		// edges.
		return Knot{wall.At(at + LampSize * Vec2(u - 0.5, v - 0.5), Tray + 1),
					Lit * float(0.36 + 0.14 * std::sin(v * 3.14))};
	});
	// One sign serves twice: it puts a tube below or above the middle, and a cap at the left or
	// right end.
	for (const float way : {-1.f, 1.f}) {
		const Vec2 tube = at + Vec2(-half.x, way * half.y * 0.52f);
		wall.item.Add(Glow, Hose({wall.At(tube, Axis), wall.At(tube + Vec2(LampSize.x, 0), Axis)}, 26, 8), Lit);
		wall.item.Add(Enamel, wall.Put(Cutout(Rectangle(30, LampSize.y + 16), Out - 6, 8), at + Vec2(way * half.x, 0)),
					  Ivory * 0.85f);
	}
	for (const float x : {-0.5f, 0.f, 0.5f}) {
		const auto wire = [&](float y, double off) { return wall.At(at + half * Vec2(x, y), off); };
		wall.item.Add(Enamel, Hose({wire(-1.15f, Tray), wire(-0.9f, Out), wire(0.9f, Out), wire(1.15f, Tray)}, 5, 4),
					  Dull * 0.7f);
	}
	// Runs up to the wall's top, which holds only for a face whose y 0 is the floor.
	wall.item.Add(Enamel, Rod(wall.At(at + Vec2(0, half.y), 10), wall.At({at.x, Height}, 10), 18, 5), Dull);
}

void AddLining(const Side& inside, Tile tile, float width) {
	Print(inside, tile);
	inside.item.Add(Enamel, inside.Put(Bar({0, 75, 0}, {width, 150, 24}, 5), Vec2(0)), Posts * 0.8f);
}

void AddCladding(const Side& outside, float width) {
	Print(outside, Tile::Outside, Rectangle(width, Height, {0, Height / 2}));
	for (const float x : {-700.f, 0.f, 700.f}) // battens over the joints, which from afar would break into dashes
		outside.item.Add(Enamel, outside.Put(Bar(Point3(0), {50, Height - 100, 20}, 0), {x, Height / 2}), Posts);
	// Each rail is 110 high: the lower one stands on y 0, the upper one reaches 45 above `Height`.
	for (const float y : {55.f, Height - 10})
		outside.item.Add(Enamel, outside.Put(Bar({0, y, 0}, {width, 110, 40}, 6), Vec2(0)), Posts);
	// The shadow's size follows the world's axes, not the wall's, so a wall that runs along z has
	// width and depth swapped.
	AddShadow(outside.item, outside.At({0, 0}), outside.degrees == Side::Front ? Vec2(width, 60) : Vec2(60, width), 320,
			  0.6f);
}

/// Where the air comes in: sloping slats in a frame, dark where each goes under the next.
void AddVent(const Side& face) {
	constexpr Vec2 Size{440, 480};
	constexpr int Slats = 8;
	constexpr double Depth = 40;
	const Outline opening = Rectangle(Size.x, Size.y);
	face.Shade({0, -24}, Size + 60.f, 55, 0.55f);
	// The dark ground that shows between the slats.
	face.Paint(opening, Coal * 0.4f, 3);
	face.item.Add(Enamel, face.Put(Cutout(opening.Grown(36) - opening, Depth + 6, 7), Vec2(0)), Posts * 1.1f);
	face.Moved(Vec2(0), Depth + 6).Screws(Size + 36.f, 16, Enamel);
	for (int i = 0; i < Slats; ++i)
		AddWoven(face.item, Enamel, 1, 3, [&](double u, double v) {
			// Slats start 60 mm apart and are 48 high, which leaves gaps of 12. The lower edge
			// stands 40 mm out, the upper one only 6.
			const Vec2 at = Size * Vec2(u - 0.5, (i + 0.8 * v) / Slats - 0.5);
			// Squaring `v` holds the darkness back to the top: halfway up, the colour has gone
			// only a quarter of the way.
			return Knot{face.At(at, glm::mix(Depth, 6.0, v)), Lerp(Parchment * 0.78f, Graphite, float(v * v))};
		});
}

/// The fan's switches, under a gauge for the filters.
void AddControlBox(const Side& face) {
	constexpr Vec2 Size{320, 440};
	constexpr double Depth = 150;
	face.Shade({0, -25}, Size - Vec2(10, 0), 130, 0.55f);
	const Side box = face.Panel({0, 0}, Size, Depth, Graphite * 1.2f);
	const Side door = box.Panel({0, 0}, Size - 36.f, 12, MachineGreen * 1.35f);
	// Turns a profile of radius and height about the door's own axis, so heights count from the
	// door's surface.
	const auto turn = [&](Vec2 at, const std::vector<Point2>& profile, Colour colour) {
		face.item.Add(Enamel, door.Put(Turned(profile, Point3(0), -Z, 12), at), colour);
	};
	constexpr Vec2 Gauge{-62, 110}, Main{68, 110};
	turn(Gauge, {{58, 0}, {54, 18}, {43, 8}}, Coal);
	// At 9 mm the dial lies just above the inner end of the rim's profile, at 8, and below its
	// crest at 18.
	Print(door, Tile::Gauge, Circle(90, Vec2(0), 12), Gauge, 9);
	door.Panel(Main, {92, 92}, 8, Yellow);
	// Starts at 8, on the face of the yellow plate beneath it.
	turn(Main, {{32, 8}, {29, 22}, {0, 22}}, ToolRed);
	face.item.Add(Enamel, door.Put(Cutout(Rectangle(18, 78).Turned(-35), 46, 4), Main), ToolRed * 0.75f);
	for (const auto& [x, colour] : {std::pair{-88.f, Fresh * 1.4f}, {0.f, Graphite}, {88.f, ToolRed}}) {
		turn({x, -50}, {{33, 0}, {30, 14}, {20, 14}}, Coal);
		// Begins at 14, where the collar ends.
		turn({x, -50}, {{21, 14}, {19, 30}, {0, 32}}, colour);
		door.Paint(Rectangle(62, 20, {x, 4}), Ivory, 1);
	}
	for (const float y : {-130.f, -152.f, -174.f}) door.Paint(Rectangle(200, 10, {0, y}), Coal, 1);
	// Hinges, 4 mm beyond the edge of the door, which is 284 wide.
	for (const float y : {-140.f, 140.f})
		face.item.Add(Enamel, Rod(door.At({-146, y - 28}), door.At({-146, y + 28}), 18, 6), Dull);

	// With the box's middle at 1400, the pipe ends at 1400 + 220 + 760 = 2380 above the floor.
	// Whoever moves the box has to change this too.
	constexpr float Conduit = 760; // up to the roof
	face.Shade({0, (Size.y + Conduit) / 2}, {24, Conduit}, 30, 0.45f);
	face.item.Add(Enamel, Rod(face.At({0, Size.y / 2}, 18), face.At({0, Size.y / 2 + Conduit}, 18), 28, 6),
				  Dull * 0.8f);
	for (const float y : {16.f, 300.f, 600.f})
		face.item.Add(Enamel, face.Put(Cutout(Rectangle(60, 28), 36, 8), {0, Size.y / 2 + y}), Graphite * 1.3f);
}

/// Returns its inner face.
Side AddSideWall(std::string_view host, float way, Tile lining) {
	// `way` is -1 or 1 and mirrors the wall: its place, and which of its faces looks inwards.
	constexpr double PostWidth = 110;
	Item& wall = NewPiece(host, {way * HalfWidth, Height / 2, 0});
	const Side inside{wall, {way * (HalfWidth - ToFace), 0, 0}, way > 0 ? Side::MinusX : Side::PlusX};
	const Side outside{wall, {way * (HalfWidth + ToFace), 0, 0}, way > 0 ? Side::PlusX : Side::MinusX};
	AddLining(inside, lining, 2 * HalfDepth);
	for (const Vec2 at : LampsAt) AddLamp(inside, at);
	AddCladding(outside, 2 * HalfDepth);
	// Faces that look opposite ways count x in opposite directions, so `way` keeps the vent at the
	// same end of both walls and the sign at the other.
	AddVent(outside.Moved({way * 350, 1560}, 0));
	if (way > 0) AddControlBox(outside.Moved({-1020, 1400}, 0)); // on the side that faces the lift
	Print(outside, Tile::NoSmoking, {way * -350, 1690}, 2);
	for (const double z : {-HalfDepth, HalfDepth})
		wall.Add(Enamel, Bar({way * HalfWidth, Height / 2 + 25, z}, {PostWidth, Height + 50, PostWidth}, 9), Posts);
	// The station's camera looks past the rear post, which the lamps hardly reach.
	const Point3 post{way * HalfWidth, 0, HalfDepth};
	// Half a millimetre before the post's faces, which lie 55 from its middle, so that the print
	// isn't lost in them.
	for (const Vec3 facing : {inside.degrees, Side::Front})
		Print({wall, post, facing}, Tile::Post, Vec2(0), PostWidth / 2 + 0.5);
	return inside;
}

void AddFilterWall() {
	Item& wall = NewPiece("Parete_fondo", {0, Height / 2, HalfDepth});
	// The inner face looks back into the booth, the outer one away from it; they are `ToFace` to
	// either side of the wall's middle.
	AddLining({wall, Z * double(HalfDepth - ToFace), Side::Back}, Tile::FilterWall, 2 * HalfWidth);
	AddCladding({wall, Z * double(HalfDepth + ToFace), Side::Front}, 2 * HalfWidth);
}

void AddRoof() {
	constexpr Point3 Beam{0, Height - 75, -HalfDepth};
	Item& roof = NewPiece("Filtri_soffitto", Y * (Height + 20.0));
	// Turned to look down, 1 mm below the roof's height.
	Print({roof, Y * (Height - 1.0), {-90, 0, 0}}, Tile::Ceiling);
	roof.Add(Enamel, Bar(Beam, {2 * HalfWidth - 100, 256, 90}, 2), Posts);
	// The beam is 90 deep, so 46 from its middle puts either print 1 mm before its face.
	Print({roof, Beam - Z * 46.0, Side::Back}, Tile::Fascia);
	Print({roof, Beam + Z * 46.0, Side::Front}, Tile::Lintel);
	roof.Add(Metal, Bar({0, Height + 170, 500}, {1500, 260, 1100}, 14), Dull * 0.85f);
	std::vector<Point2> duct; // up to the ceiling, 5 m high, past the beam above the booth
	constexpr double Pipe = 768;
	// Each length of pipe starts with a collar of radius 222, 30 high, and goes on at 205.
	// Stopping 2 mm short slopes it out to the next collar. The whole stands on the metal box,
	// whose top is at `Height` + 300.
	for (int i = 0; i < 3; ++i) {
		const double y = i * Pipe;
		duct.insert(duct.end(), {{222, y}, {222, y + 30}, {205, y + 32}, {205, y + Pipe - 2}});
	}
	roof.Add(Metal, Turned(duct, {-450, Height + 300, 600}, Y, 14), Dull);
}

/// Painted plates, and under the work a pit that draws the mist down through its grate.
void AddFloor(Item& booth) {
	constexpr float PitFloor = 22;
	const Outline plates = Rectangle(2 * HalfWidth, 2 * HalfDepth),
				  pit = Rectangle(PitSize.x, PitSize.y, {0, TrestleAt.y});
	const Side floor{booth, Y * double(FloorLevel), {90, 0, 0}};
	Print(floor, Tile::Floor, plates - pit);
	// The slab fills the space from the ground up to 1 mm under the printed plates, with the pit
	// left out.
	booth.Add(Enamel, floor.Put(Cutout(plates - pit, FloorLevel - 1, 0.5), Vec2(0), -FloorLevel), Graphite);
	// `PitFloor` counts from the ground, but the offset from the floor's face, hence the
	// difference.
	Print(floor, Tile::Floor, pit, Vec2(0), PitFloor - FloorLevel);
}

/// Three cast gratings in a frame that stands a little proud of the floor.
void AddGrate(Item& props) {
	constexpr int Gratings = 3, Gaps = 11;
	constexpr double Rim = 44, Top = FloorLevel + 14, Length = PitSize.x / Gratings;
	constexpr Colour Iron{0.41f, 0.41f, 0.40f};
	// The frame's bars are 40 high, so their middle lies 20 under `Top`.
	constexpr Point3 Middle{0, Top - 20, TrestleAt.y};
	// Centred half a rim outside the pit, so the inner edges of the rails meet its border exactly.
	for (const double way : {-0.5, 0.5})
		props.Add(Casting, Bar(Middle + Z * (way * (PitSize.y + Rim)), {PitSize.x + Rim, 40, Rim}, 6), Iron);
	for (int i = 0; i <= Gratings * Gaps; ++i) {
		const Point3 at = Middle + X * (Length * i / Gaps - PitSize.x / 2);
		// Of the 34 positions, 0, 11, 22 and 33 are the frame's cross bars. The 30 between are
		// thin slats whose tops lie 6 mm lower, and whose ends reach 5 mm into the rails.
		if (i % Gaps == 0)
			props.Add(Casting, Bar(at, {Rim, 40, PitSize.y}, 6), Iron);
		else
			props.Add(Casting, Bar(at - Y * 5.0, {22, 38, PitSize.y + 10}, 0), Iron * 0.9f);
	}
	AddStain(Middle - X * 300.0, Middle + X * 400.0, 260, Mint * 0.7f, 220, 0.45f);
}

} // namespace

} // namespace Torvella::Models::Stations::Booth

namespace Torvella::Models::Stations {

void AddBooth() {
	using namespace Booth;
	// `booth`, and `props` below, stay in use while more pieces are made, so these references have
	// to remain valid through later calls of `NewPiece` and `NewFitting`.
	Item& booth = NewPiece("STATION_cabina_verniciatura");
	AddFloor(booth);
	AddCowl(booth);
	AddTrialCoat(NewFitting("Prova_colore"), NewFitting("Prova_secondo_colore"));
	AddSprayGun(booth);
	Item& props = NewPiece("Griglia_pavimento", Y * 10.0);
	AddGrate(props);
	AddTrestle(props);
	AddRim(props);
	AddMixingTable(props);
	// Kept, because two fittings hang on this wall; the other wall's face goes straight to the
	// paper roll.
	const Side mixing = AddSideWall("Parete_sx", -1, Tile::MixingWall);
	AddPaintShelf(mixing);
	AddMask(mixing);
	AddPaperRoll(AddSideWall("Parete_dx", 1, Tile::PaperWall));
	AddFilterWall();
	AddRoof();
}

} // namespace Torvella::Models::Stations
