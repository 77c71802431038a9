/*
 * Draws each flat face of the booth in millimetres on its own canvas, darkens it by traced or
 * uniform light and packs all of them into one texture, while the print functions give shapes
 * their coordinates in that texture. The table of pieces ties both halves together: size,
 * resolution and origin come from it for painting, packing and lookup alike. Printing needs only
 * this layout, so it may run before anything is painted. The texture itself must be made after the
 * booth's shadow-casting fittings exist, since the first ray traced fixes the set of shapes that
 * can block light.
 */
#include "booth.h"
#include "canvas.h"
#include "woven.h"

/// What years of spraying have left on the booth. `Lining` glows with its picture, so light and shadow are traced into
/// it.
namespace Torvella::Models::Stations::Booth {

namespace {

constexpr Colour WallGrey{0.53f, 0.52f, 0.47f}, Rust{0.30f, 0.19f, 0.12f}, Lamplight{0.86f, 0.84f, 0.74f};
constexpr Colour Card{0.70f, 0.68f, 0.62f}, Hazard{0.60f, 0.47f, 0.13f};
constexpr float PanelWidth = 700;

// Within

void PaintPanels(Canvas& wall, Colour colour) {
	wall.Prime(colour);
	// Joints lie at −1400, −700, 0, 700 and 1400. The last is just the edge of a side wall, but
	// the end walls are 3000 wide and still need a strip beyond it. The sine of x only gives each
	// panel a slightly different shade, within 3.5 %.
	for (float x = -2 * PanelWidth; x <= 2 * PanelWidth; x += PanelWidth) {
		wall.Shade(Patch({x + PanelWidth / 2, Height / 2}, {PanelWidth, Height}), 1 + 0.035f * std::sin(x));
		wall.Shade(Patch({x, Height / 2}, {6, Height}), 0.55f);
		wall.Shade(Patch({x + 7, Height / 2}, {5, Height}), 1.12f);
		for (float y = 200; y < Height; y += 250)
			for (const float aside : {-28.f, 28.f}) wall.Shade(Hoop({x + aside, y}, 5, 7), 0.7f);
	}
}

/// Mist sinks, and the corners are never wiped.
void Begrime(Canvas& wall, float halfWidth) {
	wall.Shade([=](Vec2 p) {
		// Each factor is strongest at its edge and fades with distance. At the foot of a corner
		// 0.65 × 0.75 leaves about 0.49 of the brightness. `halfWidth` must be that of the wall at
		// hand: `HalfDepth` for the side walls, `HalfWidth` for the end walls.
		return (1 - 0.35f * std::exp(-p.y / 520)) * (1 - 0.25f * std::exp((std::abs(p.x) - halfWidth) / 300)) *
			   (1 - 0.25f * std::exp((p.y - Height) / 200));
	});
}

// Both side walls call this last, so that rust and grime also lie over the sheets and ghosts
// already painted.
void WeatherSideWall(Canvas& wall) {
	wall.Runs({0, Height}, {2 * HalfDepth, 900}, 22, 26, Rust, 0.1f);
	wall.Spray(Patch({0, 140}, {2 * HalfDepth, 50}), Rust, 0.6f, 30); // along the skirting, and up the joints
	for (float x = -PanelWidth; x <= PanelWidth; x += PanelWidth)
		wall.Spray(Streak({x, 150}, {x, 330}, 16), Rust, 0.7f, 14);
	Begrime(wall, HalfDepth);
}

/// A panel was hung here and sprayed: its shape stayed clean, and the paint ran from its lower edge.
void PaintGhost(Canvas& wall, Vec2 middle, Vec2 size, float degrees, Colour paint) {
	// Just below the lower edge: a panel 300 high at 560 gives 560 − 150 − 18 = 392, so the runs
	// start in the paint round the shape and leave the shape itself bare.
	const Vec2 foot = middle - Vec2(0, size.y / 2 + 18);
	wall.SprayRound(Patch(middle, size, degrees), {15, -45}, paint, 0.8f, 130);
	wall.Runs(foot, {size.x * 0.8f, 210}, 6, 9, paint * 0.85f, 0.9f);
}

/// Where the gun's fan is tried: upright ovals and one level pass, old ones under new.
void PaintTrials(Canvas& wall, Vec2 middle) {
	wall.Paper(middle, {560, 720}, 1.5f, Card);
	wall.Spray(Streak(middle + Vec2(-190, -210), middle + Vec2(200, -225), 130), Mint * 0.8f, 0.85f, 70);
	for (const float x : {-160.f, 0.f, 160.f}) { // the fan is opened step by step
		// Half the stroke's height grows from 19 through 75 to 131 as x goes from −160 to 160.
		const Vec2 fan = middle + Vec2(x, 110), half{3, 75 + x * 0.35f};
		// A wide, faint stroke first, then a narrow dark one as its core; the other way round the
		// mist would veil the core.
		wall.Spray(Streak(fan - half, fan + half, 110), Mint, 0.5f, 85);
		wall.Spray(Streak(fan - half, fan + half, 56), Fresh * 0.7f, 1, 42);
	}
}

void PaintColourChart(Canvas& wall, Vec2 middle) {
	constexpr Colour Shades[] = {Mint, Sky, Oxide, Hazard};
	wall.Paper(middle, {260, 380}, 0, Card);
	wall.Write(Typeset("TINTE", Script::Printed, 38), middle + Vec2(0, 118), Graphite * 0.7f);
	// Four rows of three, one shade to a row, fading towards the card by 0, 25 and 50 %. The
	// whole-number division matters: i = 7 is row 2, column 1, so it lies at (0, −68) and is
	// Oxide, a quarter faded.
	for (int i = 0; i < 12; ++i)
		wall.Fill(Patch(middle + Vec2(i % 3 * 66 - 66, 52 - i / 3 * 60), {52, 44}),
				  Lerp(Shades[i / 3], Card, 0.25f * float(i % 3)));
}

void PaintRecipe(Canvas& wall, Vec2 middle) {
	constexpr float Askew = -2; // degrees
	wall.Paper(middle, {320, 380}, Askew, Card);
	// Only the lettering is turned by `Askew`, not its offset from the middle, so the offsets lean
	// by hand: 105 mm up, 2 degrees shift a point by some 3.7 mm, hence 3 here and −3 for the
	// lines below.
	wall.Write(Typeset("DILUIRE", Script::Printed, 40, 220), middle + Vec2(3, 105), Graphite * 0.7f, Askew);
	wall.Write(Typeset("4 : 1", Script::Poster, 72), middle + Vec2(0, 15), ToolRed * 0.8f, Askew);
	for (const float y : {-66.f, -100.f, -134.f})
		wall.Fill(Patch(middle + Vec2(-3, y), {220, 7}, Askew), Graphite, 0.5f);
}

void PaintMixingWall(Canvas& wall) {
	PaintPanels(wall, WallGrey);
	wall.Spray(Streak({-900, 900}, {700, 550}, 420), Mint, 0.3f, 420);
	PaintGhost(wall, {-900, 560}, {420, 300}, 0, Sky);
	PaintGhost(wall, {1160, 640}, {240, 300}, 3, Oxide);
	PaintGhost(wall, {830, 930}, {330, 260}, -2, Lerp(Mint, Fresh, 0.5f));
	PaintTrials(wall, {-830, 1250});
	PaintColourChart(wall, {930, 1480});
	// Along this wall the picture's x is the booth's z, so `TableAt.y` puts the sheet right behind
	// the table. On the opposite wall x runs against z.
	wall.Paper({TableAt.y, 930}, {TableSize.y + 40, 380}, -0.6f, Kraft * 0.95f);
	wall.Scuff(Patch({TableAt.y + 100, 880}, {500, 140}), Mint, 0.36f, 90);
	wall.Runs({TableAt.y + 250, 1020}, {260, 170}, 4, 9, Fresh);
	WeatherSideWall(wall);
}

void PaintPaperWall(Canvas& wall) {
	PaintPanels(wall, WallGrey);
	wall.Spray(Streak({-800, 850}, {600, 600}, 420), Mint, 0.3f, 420);
	PaintGhost(wall, {750, 800}, {420, 460}, 2, Oxide);
	PaintGhost(wall, {-600, 820}, {380, 260}, -3, Lerp(Mint, Fresh, 0.5f));
	PaintRecipe(wall, {-640, 1330});
	WeatherSideWall(wall);
}

/// The air leaves through pleated paper, which catches most where the work stands.
void PaintFilterWall(Canvas& wall) {
	constexpr Vec2 Bank{0, 960}, Cell{660, 740};
	PaintPanels(wall, WallGrey);
	wall.Fill(Patch(Bank, {2060, 1560}), Kraft * 1.2f);
	wall.Spray(Streak({-300, 800}, {300, 850}, 900), Mint * 0.9f, 0.85f, 560);
	// The pleats come after the mist, so that they shade the paint too, and before the frame,
	// which has to stay unstriped. The step of 62.5 is exact in a float, so the last pleat falls
	// on 1000.
	for (float x = -1000; x <= 1000; x += 62.5f) wall.Shade(Patch({x, Bank.y}, {26, 1540}), 0.66f, 14);
	// Bars at ±330 and ±990 and, below, at heights 220, 960 and 1700 make a frame of three by two
	// cells.
	for (const float x : {-1.5f, -0.5f, 0.5f, 1.5f}) wall.Fill(Patch(Bank + Vec2(x * Cell.x, 0), {60, 1560}), Graphite);
	for (const float y : {-1.f, 0.f, 1.f}) wall.Fill(Patch(Bank + Vec2(0, y * Cell.y), {2040, 60}), Graphite);
	wall.Write(Typeset("ASPIRAZIONE", Script::Stencil, 90), {0, 1900}, Graphite);
	Begrime(wall, HalfWidth);
}

// Here a place is the booth's own (x, z), so the layout constants of the header serve directly.
void PaintFloor(Canvas& floor) {
	floor.Prime({0.29f, 0.285f, 0.27f});
	for (const float z : {-560.f, 1000.f}) floor.Shade(Patch({0, z}, {2 * HalfWidth, 7}), 0.6f);
	floor.Scuff(Streak({300, -1400}, {650, -200}, 450), {0.33f, 0.32f, 0.30f}, 0.42f, 300); // the way in
	floor.Spray(Streak({-800, -700}, {-400, -800}, 300), Sky * 0.8f, 0.35f, 330);
	floor.Spray(Streak(TrestleAt - Vec2(330, 50), TrestleAt + Vec2(300, -50), 1000), Mint * 0.68f, 0.5f, 440);
	floor.Scuff(Patch(TableAt + Vec2(290, 60), {120, 500}), Mint * 0.8f, 0.16f, 120);
	floor.Scuff(Patch(TrestleAt + Vec2(0, 330), {1100, 260}), Mint * 0.7f, 0.17f, 200);
	floor.Scuff(Patch({0, 800}, {1300, 500}), Lerp(Mint * 0.68f, Graphite * 1.2f, 0.6f), 0.26f,
				250); // where the painter stands
	// Centred on x = 0, but at the trestle's z. It is filled after the mist and scuffs, which
	// would otherwise show across the dark pit.
	floor.Fill(Patch(TrestleAt * Vec2(0, 1), PitSize - 8.f), Coal * 0.4f);
	const Mark carton = Patch(RimAt, {520, 500}, 12);
	// The soft shade reaches a little past the carton and stays visible as its shadow once the
	// carton is filled in. The ring is sprayed last, so its mist falls on the carton and the floor
	// alike.
	floor.Shade(carton, 0.6f, 14);
	floor.Fill(carton, Kraft * 0.7f);
	floor.Crease(carton);
	floor.Spray(Hoop(RimAt, 330, 130), Oxide * 0.9f, 0.5f, 80);

	// The middle of a strip 110 deep along the open side: it runs from −1400 to −1290.
	constexpr float Threshold = 55 - HalfDepth;
	floor.Fill(Patch({0, Threshold}, {2 * HalfWidth, 110}), Hazard * 0.85f);
	floor.Scuff(Patch({200, Threshold}, {1900, 130}), Graphite, 0.42f, 60);
}

void PaintCeiling(Canvas& ceiling) {
	ceiling.Prime(WallGrey * 0.55f);
	for (const float x : {-940.f, 0.f, 940.f})
		for (const float z : {-660.f, 660.f}) {
			ceiling.Fill(Patch({x, z}, {868, 1260}), Lamplight * 0.92f);
			ceiling.Spray(Patch({x, z}, {560, 900}), WallGrey * 1.15f, 0.45f, 240); // where the air comes through
		}
}

void PaintLintel(Canvas& beam) {
	beam.Prime(WallGrey * 1.1f);
	for (float x = -HalfWidth; x < HalfWidth; x += 160) {
		beam.Fill(Patch({x, -112}, {80, 36}), Hazard * 0.9f);
		beam.Fill(Patch({x + 80, -112}, {80, 36}), Coal * 1.4f);
	}
	beam.Write(Typeset("USARE LA MASCHERA", Script::Printed, 68), {0, -10}, Coal);
	beam.Scuff(Patch({0, -110}, {2 * HalfWidth, 60}), WallGrey * 0.7f, 0.25f, 30);
	beam.Spray(Streak({-900, -120}, {500, -120}, 100), Mint * 0.8f, 0.25f, 160);
	// No lamps are traced for this tile, so its light is drawn here: about 1.09 at the lower edge,
	// 0.81 at the upper, and less towards both ends.
	beam.Shade([](Vec2 p) { return (1 - 0.3f * std::pow(p.x / HalfWidth, 2.f)) * (0.95f - p.y / 900); });
}

/// A face of a corner post, with its rubbed edges and its bolts.
void PaintPost(Canvas& post) {
	constexpr Colour Paint{0.23f, 0.35f, 0.45f};
	post.Prime(Paint);
	for (const float x : {-44.f, 44.f}) post.Shade(Patch({x, Height / 2}, {10, Height}), 1.35f, 5);
	for (float y = 150; y < Height; y += 200) {
		// The dark ring sits 3 mm lower than the bolt, so that a crescent of it remains as shadow
		// when the bolt is filled over it.
		post.Shade(Hoop({0, y - 3}, 12, 13), 0.55f);
		post.Fill(Hoop({0, y}, 8, 9), Paint * 1.35f);
	}
	post.Shade([](Vec2 p) { return 1 - 0.35f * std::exp(-p.y / 700); });
}

// Outside

/// One in three has rusted.
void PaintRivet(Canvas& wall, Vec2 at, Engine::Random& random) {
	// Rust goes first, so that the rivet's shadow and glint stay on top. How many numbers are
	// drawn depends on the outcome, and the generator is shared: one rivet more or less changes
	// all the random rust painted after it.
	if (random.NextFloat() < 0.33f) {
		wall.Spray(Hoop(at, 10, 12), Rust * 1.35f, 0.55f, 8);
		wall.Bleed(at, {random.Range(14.f, 24.f), random.Range(70.f, 300.f)}, Rust * 1.3f, 0.65f);
	}
	wall.Shade(Hoop(at - Vec2(0, 3), 9, 10), 0.5f);
	wall.Shade(Hoop(at + Vec2(0, 1), 5, 6), 2.1f);
}

/// Water stands in a level seam: rust along stretches of it, which runs down here and there.
void RustSeam(Canvas& wall, float y, Engine::Random& random) {
	for (int i = 0; i < 22; ++i) {
		const Vec2 at{random.Range(-HalfWidth, HalfWidth), y}, half{random.Range(15.f, 90.f), 0};
		wall.Spray(Streak(at - half, at + half, random.Range(6.f, 16.f)), Rust, 0.85f, 7);
		wall.Bleed(at, {random.Range(10.f, 30.f), random.Range(60.f, 320.f)}, Rust * 1.15f, 0.55f);
	}
}

void PaintOutside(Canvas& wall) {
	constexpr float Dado = 950, Sill = 116, Eaves = Height - 70, BesideJoint = 50;
	// A fixed seed, so the wall rusts alike whenever it is painted.
	Engine::Random random(11);
	wall.Prime({0.53f, 0.51f, 0.44f});
	wall.Fill(Patch({0, Dado / 2}, {2 * HalfWidth, Dado}), MachineBlue * 0.66f, 0.85f);
	wall.Shade(Patch({0, Dado - 3}, {2 * HalfWidth, 8}), 0.5f); // the upper sheets lap over the lower
	wall.Shade(Patch({0, Dado + 5}, {2 * HalfWidth, 5}), 1.2f);
	// The seams rust before the battens and rivets are drawn, which therefore shade the rust as
	// well.
	for (const float y : {Sill, Dado - 4, Eaves}) RustSeam(wall, y, random);
	for (float x = -2 * PanelWidth; x <= 2 * PanelWidth; x += PanelWidth) {
		wall.Shade(Patch({x + PanelWidth / 2, Height / 2}, {PanelWidth, Height}), 1 + 0.04f * std::sin(x));
		wall.Shade(Patch({x, Height / 2}, {66, Height}), 0.6f, 12); // under the batten
		wall.Spray(Streak({x, Sill}, {x, Sill + random.Range(60.f, 320.f)}, 76), Rust, 0.8f, 16);
		// The batten reaches 33 mm to either side of its joint, so rivets at 50 stand clear of it.
		// Those along the dado, at 200, 350 and 500, fill the sheet between two joints.
		for (float y = 190; y < Eaves; y += 200)
			for (const float aside : {-BesideJoint, BesideJoint}) PaintRivet(wall, {x + aside, y}, random);
		for (float aside = 200; aside < PanelWidth - 100; aside += 150)
			PaintRivet(wall, {x + aside, Dado + 40}, random);
	}
	Begrime(wall, HalfWidth);
}

void PaintFascia(Canvas& beam) {
	beam.Prime(MachineBlue * 0.3f);
	beam.Write(Typeset("VERNICIATURA", Script::Printed, 175, 2400), {0, 0}, Card * 1.3f);
	beam.Runs({0, 125}, {2 * HalfWidth, 120}, 14, 14, Rust, 0.2f);
}

void PaintNoSmoking(Canvas& sign) {
	sign.Prime(Card);
	sign.Fill(Patch({0, 0}, {430, 230}), ToolRed * 0.8f);
	sign.Write(Typeset("VIETATO", Script::Poster, 62), {0, 45}, Card);
	sign.Write(Typeset("FUMARE", Script::Poster, 62), {0, -45}, Card);
	sign.Scuff(Patch({0, -130}, {460, 40}), Rust, 0.4f, 30);
}

// Things

void PaintGauge(Canvas& dial) {
	dial.Prime(Card * 1.1f);
	for (int mark = 0; mark <= 10; ++mark) {
		// The scale runs clockwise from 225 degrees at 0 to −45 at 10. The needle below, at 125
		// degrees, therefore reads (225 − 125) / 27, about 3.7, well short of the red that begins
		// at 8.
		const float degrees = 225 - 27 * float(mark);
		dial.Fill(Streak(Polar(31, degrees), Polar(40, degrees), 3), mark > 7 ? ToolRed : Coal);
	}
	dial.Write(Typeset("BAR", Script::Printed, 10), {0, -24}, Coal);
	dial.Fill(Streak(Polar(-9, 125), Polar(33, 125), 4), Coal);
}

void PaintMaskingPaper(Canvas& paper) {
	const Mark all = Patch({0, 0}, {RollLength, 900});
	paper.Prime(Kraft * 1.15f);
	paper.Crease(all);
	paper.Spray(Patch({0, -450}, {RollLength, 300}), Mint * 0.85f, 0.45f, 260);
	// The bright band lies where the paper bends over the roll: y = 290 is (290 + 450) / 900 =
	// 0.82 of the height, which `AddPaperRoll` turns by (0.82 − 0.7) × 11, some 77 degrees up from
	// the front.
	paper.Shade(
		[](Vec2 p) { return 0.85f + 0.3f * std::exp(-std::pow((p.y - 290) / 90, 2.f)) + 0.05f * std::sin(p.x / 58); });
}

// The picture

/// Where a tile lies within the booth.
struct Plane {
	// `right` and `up` must be chosen so that up × right points into the booth, since `Illuminate`
	// takes that as the normal; swapped or mirrored, the face would be lit from behind.
	Vec3 origin, right, up;
};
constexpr float WallX = HalfWidth - ToFace, WallZ = HalfDepth - ToFace;
constexpr Vec3 AlongX{1, 0, 0}, AlongY{0, 1, 0}, AlongZ{0, 0, 1};

// The table of these is indexed by `Tile`, so its rows must keep the order of the enum; the
// assertion below it checks only their number.
struct Piece {
	Vec2 size;     // mm
	float pixelMm; // finer where the station's camera comes near
	bool standing; // counts from its foot
	void (*paint)(Canvas&);
	std::optional<Plane> lit = {}; // by the lamps; the others take half their light from the room
	// Cut to whole pixels: the ceiling's 3000 / 14 gives 214, and the sliver left over falls into
	// the gutter, which repeats the edge.
	Grid Pixels() const { return {int(size.x / pixelMm), int(size.y / pixelMm), pixelMm}; }
	Vec2 Corner() const { return {-size.x / 2, standing ? 0 : -size.y / 2}; }
};
// clang-format off
constexpr Piece Pieces[] = {
	{{3000, 2800}, 4, false, PaintFloor,      Plane{AlongY * FloorLevel, AlongX, AlongZ}},
	{{2800, 2400}, 4, true,  PaintMixingWall, Plane{AlongX * -WallX, AlongZ, AlongY}},
	{{2800, 2400}, 5, true,  PaintPaperWall,  Plane{AlongX * WallX, -AlongZ, AlongY}},
	{{3000, 2400}, 8, true,  PaintFilterWall, Plane{AlongZ * WallZ, AlongX, AlongY}},
	{{3000, 2400}, 4, true,  PaintOutside},
	{{3000, 2800}, 14, false, PaintCeiling},
	{{92, 2400},   4, true,  PaintPost},
	{{460, 260},   4, false, PaintNoSmoking},
	{{90, 90},     1, false, PaintGauge},
	{{RollLength, 900}, 4, false, PaintMaskingPaper},
	{{2900, 252},  4, false, PaintLintel},
	{{2900, 250},  5, false, PaintFascia},
};
// clang-format on
static_assert(std::size(Pieces) == size_t(Tile::Count));

constexpr int Gutter = 6; // pixels round a tile that repeat its edge: from afar no neighbour shows through

/// The pixel at which a tile begins when they are laid in rows; for `Count`, the size of the whole picture.
glm::ivec2 StartOf(Tile tile) {
	constexpr int Width = 2048;
	glm::ivec2 at(0);
	int top = 0;
	for (size_t i = 0; i < std::size(Pieces); ++i) {
		const glm::ivec2 room = glm::ivec2(Pieces[i].size / Pieces[i].pixelMm) + 2 * Gutter;
		// A new row begins below everything placed so far. The first three tiles take 762 + 712 +
		// 572 = 2046 of the 2048 pixels, so the filter wall opens a row at y = 712. A finer
		// `pixelMm` or another order moves the tiles after it, and `UvOf` follows, as it asks here
		// too. No tile with its gutters may be wider than a row.
		if (at.x + room.x > Width) at = {0, top};
		if (i == size_t(tile)) return at + Gutter;
		at.x += room.x;
		top = std::max(top, at.y + room.y);
	}
	return {Width, top};
}

/// Traced on a coarser grid than the picture's.
void Illuminate(Canvas& canvas, const Piece& piece) {
	constexpr float StepMm = 10;
	const Plane plane = *piece.lit;
	// One point more closes the last step, and another lets the blend below read its right and
	// upper neighbours even at the very edge: 3000 mm give 302 points, and x = 3000 reads numbers
	// 300 and 301.
	const glm::ivec2 size = glm::ivec2(piece.size / StepMm) + 2;
	std::vector<float> light(size_t(size.x * size.y));
	InParallel(light.size(), [&](size_t i) {
		const Vec2 at = piece.Corner() + Vec2(int(i) % size.x, int(i) / size.x) * StepMm;
		// Each index writes its own element only, so the parallel calls need no lock.
		light[i] = LightAt(plane.origin + plane.right * at.x + plane.up * at.y, glm::cross(plane.up, plane.right));
	});
	canvas.Shade([&](Vec2 place) {
		// Blends the four traced points round a place by its distance from them, so the coarse
		// steps do not show.
		const Vec2 at = (place - piece.Corner()) / StepMm, between = glm::fract(at);
		const float* low = &light[size_t(int(at.y) * size.x + int(at.x))];
		return glm::mix(glm::mix(low[0], low[1], between.x), glm::mix(low[size.x], low[size.x + 1], between.x),
						between.y);
	});
}

void Paste(Picture& whole, Tile tile) {
	const Piece& piece = Pieces[size_t(tile)];
	const Grid grid = piece.Pixels();
	Canvas canvas(grid, piece.Corner());
	piece.paint(canvas);
	if (piece.lit)
		Illuminate(canvas, piece);
	else
		canvas.Shade([](Vec2) { return 0.73f; }); // half the light, as the eye sees it
	const glm::ivec2 start = StartOf(tile);
	for (int y = -Gutter; y < grid.height + Gutter; ++y)
		for (int x = -Gutter; x < grid.width + Gutter; ++x) {
			// Outside the tile the clamp picks the nearest edge pixel, which fills the gutter.
			const int from = std::clamp(y, 0, grid.height - 1) * grid.width + std::clamp(x, 0, grid.width - 1);
			whole.pixels[size_t((start.y + y) * whole.grid.width + start.x + x)] = canvas.picture.pixels[size_t(from)];
		}
}

Vec2 UvOf(Tile tile, Vec2 place) {
	const Piece& piece = Pieces[size_t(tile)];
	// Clamped, so a shape that overhangs its tile takes the edge's colour, not a neighbour's. The
	// middle of the floor is (1500, 1400) within, pixel (375, 350), with the start (381, 356), and
	// so about (0.186, 0.254) of the 2048 × 1399 picture.
	const Vec2 within = glm::clamp(place - piece.Corner(), Vec2(0), piece.size);
	return (Vec2(StartOf(tile)) + within / piece.pixelMm) / Vec2(StartOf(Tile::Count));
}

} // namespace

void Print(const Side& side, Tile tile, Vec2 at, double off) {
	const Piece& piece = Pieces[size_t(tile)];
	Print(side, tile, Rectangle(piece.size.x, piece.size.y, piece.Corner() + piece.size / 2.f), at, off);
}

void Print(const Side& side, Tile tile, const Outline& part, Vec2 at, double off) {
	const Skin flat = Cutout(part);
	Item::Coat& coat = side.item.Add(Lining, side.Put(flat, at, off)).coats.back();
	// The outline's points, before they are put on the side, are already places in the tile. There
	// must be one coordinate to a point, in the same order.
	for (const Point3 p : flat.points) coat.uv.push_back(UvOf(tile, Vec2(p)));
	if (!Pieces[size_t(tile)].lit) return;
	// The game's lamps and reflections would wash out the shadows that are traced.
	coat.tint = {0.2f, 0.2f, 0.2f};
	coat.open.assign(flat.points.size(), 0.1f);
}

void PrintOver(Item& item, Tile tile, int columns, int rows, const std::function<Point3(double, double)>& at) {
	Item::Coat& coat = AddWoven(item, Lining, columns, rows, [&](double u, double v) {
		return Knot{at(u, v), {1, 1, 1}};
	});
	const Piece& piece = Pieces[size_t(tile)];
	// Row by row from the tile's lower edge, where v is 0, one coordinate to each knot: 5 columns
	// and 20 rows make 6 × 21. The order has to match that of the points `AddWoven` makes, and
	// neither count may be zero.
	for (int row = 0; row <= rows; ++row)
		for (int column = 0; column <= columns; ++column)
			coat.uv.push_back(UvOf(tile, piece.Corner() + piece.size * Vec2(column, row) / Vec2(columns, rows)));
}

} // namespace Torvella::Models::Stations::Booth

namespace Torvella::Models::Stations {

// Call it once every `NewPiece` has its shapes: the tree that `LightAt` traces against is built on
// first use and kept, so whatever is added later casts no shadow. Coal remains wherever no tile
// lies.
Engine::TexturePtr BoothLining() {
	const glm::ivec2 size = Booth::StartOf(Booth::Tile::Count);
	Picture whole({size.x, size.y, 1}, Coal);
	for (int i = 0; i < int(Booth::Tile::Count); ++i) Booth::Paste(whole, Booth::Tile(i));
	return whole.ToTexture("cabina");
}

} // namespace Torvella::Models::Stations
