#include "marks.h"
#include "shell.h"

/// A floor is always seen at a slant, which blurs its texture. So what must stay sharp is cut out or made of triangles.
namespace Torvella::Models {

namespace {

constexpr Colour LineYellow{1, 0.86f, 0.52f}, Gap{0.42f, 0.41f, 0.40f}, CrackColour{0.33f, 0.30f, 0.27f};
/// What lies on the concrete, mm above it. Only cracks are above the veil, whose sunlight would fill them.
constexpr double BayLevel = 0.1, PaintLevel = 0.25, GapLevel = 0.5, CrackLevel = 0.95;
/// The paint's picture has a row for the lines, whose edges break first, and above it room for a bay; mm.
constexpr float LineWidth = 70, LineRow = 160, BayRow = 400;

Skin OnFloor(const Area& area, double height, double cell = 20000) {
	return Overhead(area, height, {}, cell).Reverse();
}

void AddDrain(Item& floor) {
	const auto lay = [&](const Outline& shape, Colour colour) {
		floor.Add(Surface::Concrete, Laid(Cutout(shape), {Drain.x, GapLevel, Drain.y}), colour);
	};
	std::vector<Vec2> slots;
	for (int i = -3; i <= 3; ++i)
		for (const float side : {-80.f, 80.f}) slots.emplace_back(float(i) * 44, side);
	const Outline gaps = Rectangle(20, 130).Copies(slots) + (Rectangle(390, 390) - Rectangle(374, 374));
	lay(Rectangle(430, 430) - gaps, {0.72f, 0.72f, 0.74f});
	lay(gaps, {0.12f, 0.12f, 0.12f});
}

void AddJoint(Item& floor, const Area& line, double widthMm, Colour colour) {
	floor.Add(Surface::Concrete, OnFloor(line.Grown(widthMm / 2), GapLevel), colour);
}

void AddTiles(Item& floor, const Bay& bay) {
	constexpr double Joint = 7; // mm
	const Area in = bay.area.Grown(-Joint);
	for (double x = Plan.left; x < in.right; x += FloorTile)
		if (x > in.left) AddJoint(floor, {x, in.bottom, x, in.top}, Joint, bay.paint * 0.7f);
	for (double z = Plan.bottom + FloorTile; z < in.top; z += FloorTile)
		AddJoint(floor, {in.left, z, in.right, z}, Joint, bay.paint * 0.7f);
}

/// Its longer side runs along the picture, from this row up.
void Paint(Item& floor, const Area& area, double row, Colour colour) {
	const bool alongX = area.right - area.left > area.top - area.bottom;
	AddMapped({floor, Point3(0)}, Surface::FloorPaint, OnFloor(area, PaintLevel), [&](Point3 p) {
		return alongX ? Point2{p.x + area.bottom, row + p.z - area.bottom}
					  : Point2{p.z + area.left, row + p.x - area.left};
	});
	floor.coats.back().tint = colour;
}

void AddBay(Item& floor, const Bay& bay) {
	const Area &in = bay.area, out = in.Grown(LineWidth);
	// Where the paint is gone the concrete has kept some of its colour.
	floor.Add(Surface::Concrete, OnFloor(in.Grown(2), BayLevel, 1500),
			  Lerp(bay.paint, {0.9f, 0.9f, 0.9f}, bay.tiled ? 0 : 0.42f));
	if (bay.tiled)
		AddTiles(floor, bay);
	else
		Paint(floor, in, BayRow, bay.paint * ConcreteColour);
	const double back = std::max(out.bottom, RoomBack);
	for (const Area& line : {Area{out.left, back, in.left, out.top}, Area{in.right, back, out.right, out.top},
							 Area{in.left, in.top, in.right, out.top}, Area{in.left, back, in.right, in.bottom}})
		if (line.top > line.bottom) Paint(floor, line, LineRow - LineWidth / 2, LineYellow);
}

/// It gapes and closes along its way, and ends in a point.
Skin Strip(const Fissure& fissure, Random& random) {
	const std::vector<Vec2>& path = fissure.path;
	Skin skin;
	for (uint32_t i = 0; i < path.size(); ++i) {
		const Vec2 along = path[std::min<size_t>(i + 1, path.size() - 1)] - path[i ? i - 1 : 0];
		const float left = 1 - float(i) / float(path.size() - 1),
					half = fissure.widthMm / 2 * random.Range(0.7f, 1.3f) * std::sqrt(left);
		for (const Vec2 p : {path[i] + RightOf(along) * half, path[i] - RightOf(along) * half}) {
			skin.points.emplace_back(p.x, CrackLevel, p.y);
			skin.normals.emplace_back(0, 1, 0);
		}
		if (i) skin.corners.insert(skin.corners.end(), {2 * i - 2, 2 * i - 1, 2 * i, 2 * i - 1, 2 * i + 1, 2 * i});
	}
	return skin;
}

/// They start at joints and at the drain.
void AddCracks(Item& floor) {
	struct Start {
		Vec2 at;
		float degrees, lengthMm;
	};
	constexpr Start Starts[] = {{{1700, 1250}, -25, 2100},    {{2440, 1840}, -120, 1000}, {{2860, 2260}, 40, 1500},
								{{3300, -1750}, 75, 1300},    {{1700, 1750}, 170, 1100},  {{-5100, -600}, -15, 1500},
								{{-3800, -1750}, -110, 1900}, {{-1620, -900}, -10, 1000}};
	Random random(17);
	for (const Start& start : Starts)
		for (const Fissure& fissure : Crack(start.at, glm::radians(start.degrees), start.lengthMm, 6.5f, 62, random))
			floor.Add(Surface::Concrete, Strip(fissure, random), CrackColour);
}

void AddSlabJoints(Item& floor) {
	constexpr double Width = 8;
	const Area in = Plan.Grown(-Width), &tiles = std::ranges::find_if(Bays, &Bay::tiled)->area;
	for (const double x : SlabJointsX)
		AddJoint(floor, {x, x > tiles.left && x < tiles.right ? tiles.top : in.bottom, x, in.top}, Width, Gap);
	for (const double z : SlabJointsZ) AddJoint(floor, {in.left, z, in.right, z}, Width, Gap);
}

} // namespace

void AddFloor() {
	Item& floor = NewItem("G_pavimento");
	std::vector<Area> bays;
	for (const Bay& bay : Bays) bays.push_back(bay.area);
	floor.Add(Surface::Concrete, Overhead(Plan, 0, bays, 1500).Reverse());
	for (const Bay& bay : Bays) AddBay(floor, bay);
	AddSlabJoints(floor);
	AddCracks(floor);
	AddDrain(floor);
}

/// Nothing in it is large or rare enough to be known again in the next tile.
Look Concrete(Grid grid) {
	Random random(11);
	const Field clouds = Noise(grid, 420, 6, 1, 0.7f), grain = Noise(grid, 9, 2, 2, 0.8f),
				speckle = Noise(grid, 34, 3, 9, 0.9f), trowel = Sweeps(grid, 260, 520, 90, random);
	const Field ridges = trowel - trowel.Blurred(14); // that the trowel's edge left
	// Where feet and wheels have worn the skin away, the sand and its stones show.
	const Field worn = Step(Noise(grid, 300, 6, 3, 0.75f), -0.1f, 0.25f);
	const Grains stones = Scatter(grid, 19, 4), pits = Scatter(grid, 62, 5);
	const Field stone = Spots(stones, 0.7f, 2.4f, 7, grain * 1.6f) * (worn * 0.75f + Field(grid, 0.25f));
	const Field pit = Spots(pits, 0.5f, 1.4f, 6, grain * 2), rim = Spots(pits, 0.5f, 2.5f, 10, speckle * 4);
	const Field drop = Spots(Scatter(grid, 310, 6), 0.5f, 5, 26, Noise(grid, 30, 3, 7) * 6);
	const Field scratch = Scratches(grid, 260, 420, 8);

	Picture colour(grid, ConcreteColour);
	colour.Shade(clouds * 0.035f + grain * 0.085f + speckle * 0.06f + trowel * 0.04f + ridges * 0.2f - worn * 0.035f);
	colour.Cover({0.52f, 0.51f, 0.50f}, stone * Step(stones.chance, 0.4f, 0.36f) * 0.85f);
	colour.Cover({0.97f, 0.94f, 0.88f}, stone * Step(stones.chance, 0.36f, 0.4f) * 0.7f);
	colour.Cover({0.92f, 0.90f, 0.86f}, rim * 0.3f + scratch * 0.45f);
	colour.Cover({0.27f, 0.25f, 0.23f}, pit * 0.75f + drop * 0.22f);
	return {std::move(colour), clouds + trowel * 0.5f + grain * 0.25f + stone * 0.5f - worn * 0.4f - pit * 1.6f};
}

/// A hard coat that comes off in flakes. What is left fades evenly about one half, so that the cut stays where it is in
/// the picture's smaller sizes.
Look FloorPaint(Grid grid) {
	const Field traffic = Noise(grid, 620, 4, 131, 0.6f), flakes = Noise(grid, 46, 4, 132, 0.72f),
				grain = Noise(grid, 12, 2, 133, 0.8f), scratch = Scratches(grid, 420, 520, 134);
	const Field exposed = ByPlace(grid, [](Vec2 at) {
		const float toEdge = std::abs(std::abs(at.y - LineRow) - LineWidth / 2);
		return at.y > BayRow ? -0.08f : 0.17f + Engine::SmoothStep(0.75f, 0, toEdge / 16);
	});
	const Field loss = flakes * 0.8f + traffic * 0.85f + scratch * 0.25f + exposed,
				knocks = Spots(Scatter(grid, 85, 135), 0.4f, 2, 8, grain * 3);
	const Field pits = Spots(Scatter(grid, 48, 138), 0.45f, 1.5f, 5, grain * 2);
	Picture colour(grid, {0.95f, 0.95f, 0.95f});
	colour.Shade(grain * 0.11f + Noise(grid, 90, 4, 136, 0.9f) * 0.045f - pits * 0.4f - Step(loss, 0.5f, 0.9f) * 0.1f -
				 Scratches(grid, 500, 400, 137) * 0.3f);
	colour.CutOut(Step(loss + knocks, 1.5f, 0.4f));
	return {std::move(colour), grain * 0.15f - scratch * 0.3f};
}

} // namespace Torvella::Models
