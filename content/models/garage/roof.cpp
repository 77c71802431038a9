/*
 * Builds the ceiling with its beams, joists and skylights, and paints the pictures that cover
 * them. AddCeiling runs one counter through rafters and panes, and Chance turns it into a shift
 * along the picture or a kind of glass, so one more rafter changes the look of those after it.
 * Shapes and pictures meet in the row constants: AddRafter reads from the rows that Rafters fills,
 * two strips of timber and then concrete.
 */
#include "marks.h"
#include "shell.h"

/// Limewashed hollow tiles on timber joists, which lie in concrete beams.
namespace Torvella::Models {

namespace {

constexpr double JoistGap = 1250;
/// The rafters' picture has them unrolled one above the other: two joists, then a beam. Their middles, mm.
constexpr float JoistGirth = 512, JoistRows[] = {256, 768}, BeamRow = 1536;

/// A joist (along x) or a beam (along z), from wall to wall.
void AddRafter(int axis, double middle, Point2 section, double row, int number) {
	// The other level axis: 0 gives 2, and 2 gives 0. An axis of 1 would give itself, so no post
	// can be made here.
	const int across = 2 - axis;
	const double bottom = RoomHeight - section.y;
	// The box goes 30 mm into the ceiling, so that its top face lies above RoomHeight, where
	// `hidden` marks it for dropping.
	Point3 min{-RoomX, bottom, RoomBack}, max{RoomX, RoomHeight + 30, RoomFront};
	min[across] = middle - section.x / 2, max[across] = middle + section.x / 2;
	const auto hidden = [](Point3 at, Vec3) { return at.y > RoomHeight; };
	const double start = Chance(number, axis) * TileSizeMm(Surface::Rafters);
	AddMapped({Shared(Structure), Point3(0)}, Surface::Rafters, Beam(min, max, axis, section.x / 13, 680).Drop(hidden),
			  [&](Point3 p) {
				  const double aside = p[across] - middle;
				  // Unrolls the section from the middle of its underside; up a side, the height
				  // leads further out. A beam of 260 by 320 reaches at most 130 + 350 = 480 mm
				  // from row 1536, down to 1056, and so stays clear of the timber, which ends at
				  // 1024. A joist reaches 55 + 180 = 235 of its 256.
				  return Point2{start + p[axis], row + aside + std::copysign(p.y - bottom, aside)};
			  });
}

void AddSkylight(const Area& hole, int& panes) {
	constexpr int Columns = 4;
	constexpr Glass Glazing[] = {Glass::Wired, Glass::Milky, Glass::Silted, Glass::Milky, Glass::Silted};
	const Group roof{Shared(Structure), Point3(0)};
	const auto x = [&](double column) { return glm::mix(hole.left, hole.right, column / Columns); };
	for (int i = 0; i <= Columns; ++i)
		roof.Add(Surface::Plaster,
				 SoftBox({x(i) - 17, RoomHeight - 50, hole.bottom - 10}, {x(i) + 17, RoomHeight, hole.top + 10}, 0),
				 Petrol * 1.3f);
	// Holes 2380 deep get round(1.9) = 2 rows of panes, one of 1130 gets 1. Below 625 there would
	// be no glass at all.
	const int rows = int(std::round((hole.top - hole.bottom) / JoistGap));
	for (int i = 0; i < Columns * rows; ++i, ++panes)
		AddPane(roof, Glazing[size_t(Chance(panes, 5) * std::size(Glazing))], panes, [&](double u, double v) {
			return Point3{x(i % Columns + u), RoomHeight - 12,
						  glm::mix(hole.bottom, hole.top, (i / Columns + v) / rows)};
		});
}

/// Sawn fir, gone brown: its grain flows round the knots, and it has split as it dried.
Look Timber(Grid grid) {
	const Field flow = Noise(grid, {1500, 260}, 2, 141), fibre = Noise(grid, {420, 16}, 2, 142, 0.8f),
				clouds = Noise(grid, {900, 170}, 4, 143, 0.7f);
	const Grains knots = Scatter(grid, 330, 144);
	const Field knot = Spots(knots, 0.4f, 13, 26, fibre * 4), round = Spots(knots, 0.4f, 30, 60, fibre).Blurred(40);
	const Field across = ByPlace(grid, [](Vec2 at) { return at.y; }) + flow * 60 + round * 45;
	// A ring every 38 mm. Squared, the fraction is still 0.25 half way, then climbs to an edge
	// where it drops back to 0.
	const Field rings = across.With([](float mm) { return std::pow(glm::fract(mm / 38), 2.f); });
	const Field checks = Step(Noise(grid, {1300, 24}, 2, 145).Warped(flow, 14), 0.62f, 0.8f);
	Picture colour(grid, {0.70f, 0.60f, 0.49f});
	colour.Cover({0.62f, 0.58f, 0.53f}, Step(clouds, -0.2f, 0.7f) * 0.7f);
	colour.Cover({0.45f, 0.35f, 0.27f}, rings * 0.55f + round * 0.3f).Shade(fibre * 0.1f + clouds * 0.1f);
	colour.Cover({0.32f, 0.23f, 0.17f}, knot * 0.85f).Cover({0.19f, 0.15f, 0.12f}, checks * 0.9f);
	return {std::move(colour), Field(grid)};
}

/// It shows every board of the mould, the fins between them, air holes, and rust where the iron lies shallow.
Look CastConcrete(Grid grid) {
	constexpr Vec2 Board{2048, 108};
	const auto board = [&](Vec2 at) { return Vec2(at.x / Board.x + Chance(int(at.y / Board.y), 1), at.y / Board.y); };
	const int perRow = int(std::round(grid.SizeMm().x / Board.x));
	// A row's shift can push its last board past the picture's edge. The remainder gives that
	// piece the tone of the first board, so the two match where the picture repeats. The grid must
	// be at least 1024 mm wide, or perRow is 0.
	const Field tone =
		ByPlace(grid, [&](Vec2 at) { return Chance(int(board(at).x) % perRow, int(board(at).y)) - 0.5f; });
	const Field toFin = ByPlace(grid, [&](Vec2 at) {
		const Vec2 mm = (0.5f - glm::abs(glm::fract(board(at)) - 0.5f)) * Board;
		return std::min(mm.x, mm.y);
	});
	const Field grain = Noise(grid, {300, 20}, 2, 151, 0.8f), clouds = Noise(grid, 420, 5, 152, 0.75f),
				fin = Step(toFin + clouds * 5, 10, 2);
	Picture colour(grid, {0.84f, 0.83f, 0.80f});
	colour.Shade(tone * 0.11f + grain * 0.04f + clouds * 0.045f - fin * 0.17f);
	colour.Cover({0.42f, 0.41f, 0.39f},
				 Spots(Scatter(grid, 60, 153), 0.5f, 2, 10, grain * 3) * Step(clouds, -0.1f, 0.5f) * 0.7f);
	colour.Cover({0.58f, 0.46f, 0.34f}, Step(Noise(grid, {330, 260}, 4, 154, 0.7f), 0.55f, 1.2f) * 0.3f);
	return {std::move(colour), Field(grid)};
}

} // namespace

void AddCeiling() {
	NewItem("G_soffitto")
		.Add(Surface::Ceiling, Overhead(Plan, RoomHeight, {std::begin(Skylights), std::end(Skylights)}));
	int number = 0;
	for (const double x : Beams) AddRafter(2, x, {260, 320}, BeamRow, ++number);
	for (double z = RoomBack + JoistGap; z < RoomFront; z += JoistGap, ++number)
		AddRafter(0, z, {110, 150}, JoistRows[number % 2], number);
	for (const Area& hole : Skylights) AddSkylight(hole, number);
}

Look Rafters(Grid grid) {
	Look look = CastConcrete(grid);
	// Whole rows of pixels for both joists, 1024 mm from the first row on: 512 rows if a pixel is
	// 2 mm. A grid less tall than that would be overrun by the copy.
	const size_t timber = size_t(std::size(JoistRows) * JoistGirth / grid.pixelMm) * size_t(grid.width);
	std::copy_n(Timber(grid).colour.pixels.begin(), timber, look.colour.pixels.begin());
	return look;
}

Look CeilingTiles(Grid grid) {
	constexpr Vec2 Tile{300, JoistGap};
	const Field tone = ByPlace(grid, [&](Vec2 at) { return Chance(int(at.x / Tile.x), int(at.y / Tile.y)); });
	// Distance to the nearest joint: 290 mm along gives 10, as does 310.
	const Field joint = Step(ByPlace(grid, [&](Vec2 at) { return std::abs(std::remainder(at.x, Tile.x)); }), 20, 4);
	const Field clouds = Noise(grid, 800, 5, 161, 0.7f), damp = Noise(grid, 1900, 5, 162, 0.55f);
	const Field flaked = Step(Noise(grid, 170, 4, 163, 0.75f) + damp * 0.8f + tone * 0.4f, 1.5f, 1.62f);
	Picture colour(grid, WallColour);
	colour.Shade(clouds * 0.03f + tone * 0.08f - Field(grid, 0.03f) - joint * Step(clouds, -1, 0.6f) * 0.26f);
	// The inner step has its bounds reversed and fades as the damp grows, so a stain's rim is
	// covered by up to 0.38 and its inside by 0.18.
	colour.Cover({0.66f, 0.57f, 0.43f},
				 Step(damp, 0.45f, 0.5f) * (Step(damp, 0.65f, 0.5f) * 0.2f + Field(grid, 0.18f)));
	colour.Cover({0.76f, 0.63f, 0.50f}, flaked * 0.6f);
	return {std::move(colour), Field(grid)};
}

} // namespace Torvella::Models
