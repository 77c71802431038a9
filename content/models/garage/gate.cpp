/*
 * Models the front wall's folding gate and small door, and computes the picture for the gate's
 * steel. AddDoors draws both in the front wall's own coordinates, with depth growing away from the
 * wall. GateSteel uses the same Leaf, LeafTop and Panel as the model, so its painted folds fall on
 * the edges of the modelled panels; a change to these constants moves both.
 */
#include "marks.h"
#include "shell.h"

/// The folding gate and the small door beside it.
namespace Torvella::Models {

namespace {

constexpr Area Door{2450, 0, 3400, 2100}; // in the front wall
constexpr double Leaf = (Gate.hole.right - Gate.hole.left) / Gate.columns, Stile = 60;
constexpr double LeafTop = Gate.hole.bottom + 40; // of the closed part
constexpr double Panel = 110;                     // from a leaf's edge
constexpr Colour Iron{0.24f, 0.23f, 0.22f}, Zinc{0.80f, 0.80f, 0.78f};

/// A steel leaf with a pressed panel.
void AddLeaf(const Group& wall, const Area& leaf, Surface surface, Colour paint) {
	// Four off every side leaves a joint of 8 between neighbours. The panel starts at 30, behind
	// the leaf's face at 40, and so stands out by 14 without a gap.
	wall.Add(surface, Plate(leaf.Grown(-4), -10, 40, 6), paint);
	wall.Add(surface, Plate(leaf.Grown(-Panel), 30, 54, 14), paint);
}

void AddIron(const Group& wall, const Area& area, double front, Colour colour) {
	// Starts 10 behind a leaf's face, so `front` must be more than 40 for the iron to show.
	wall.Add(Surface::Plaster, Plate(area, 30, front, 0), colour);
}

/// A bow that stands off the leaf.
void AddHandle(const Group& wall, double x, double y) {
	AddIron(wall, {x - 24, y - 170, x + 24, y + 170}, 44, Iron);
	wall.Add(Surface::Plaster, Hose({{x, y - 130, 40}, {x, y - 110, 105}, {x, y + 110, 105}, {x, y + 130, 40}}, 24, 5),
			 Zinc);
}

/// A rod in two guides that holds a leaf to floor or lintel; its grip is at `from`.
void AddBolt(const Group& wall, double x, double from, double to) {
	// `from` may lie above or below `to`, so the ends are sorted for the area. The guides need no
	// sorting: from 620 to 0 they sit at 465 and 93.
	AddIron(wall, {x - 9, std::min(from, to), x + 9, std::max(from, to)}, 62, Zinc);
	AddIron(wall, {x - 9, from - 10, x + 70, from + 10}, 80, Zinc);
	for (const double share : {0.25, 0.85}) {
		const double y = glm::mix(from, to, share);
		AddIron(wall, {x - 26, y - 18, x + 26, y + 18}, 68, Iron);
	}
}

void AddGate(const Group& wall) {
	const Area& glazed = Gate.hole;
	for (int i = 0; i < Gate.columns; ++i) {
		const double left = glazed.left + i * Leaf;
		AddLeaf(wall, {left, 0, left + Leaf, LeafTop}, Surface::Gate, {1, 1, 1});
		// The stiles overlap the closed part below the glass, and their front at 38 stays 2 behind
		// it, so the two faces do not flicker.
		for (const double x : {left + 4, left + Leaf - 4 - Stile})
			wall.Add(Surface::Gate, Plate({x, glazed.bottom, x + Stile, glazed.top}, -10, 38, 6));
	}
	// Hinges sit at the outer edges and the first fold from either side, not in the middle, where
	// the two halves part.
	for (const double x : {glazed.left, glazed.left + Leaf, glazed.right - Leaf, glazed.right})
		for (const double y : {230., 1070., 1910., 2750.}) {
			AddIron(wall, {x - 56, y - 32, x + 56, y + 32}, 46, Petrol * 0.8f);
			AddIron(wall, {x - 12, y - 60, x + 12, y + 60}, 70, Iron * 1.3f);
		}
	const double middle = (glazed.left + glazed.right) / 2;
	AddHandle(wall, middle - 34, 1200);
	AddHandle(wall, middle + 34, 1200);
	AddBolt(wall, middle + 50, 620, 0);
	AddBolt(wall, middle + 34, 1900, glazed.top);
	AddIron(wall, {middle - 260, 915, middle + 200, 950}, 62, Zinc); // the bar across both
	for (const double x : {middle - 170, middle + 120}) AddIron(wall, {x - 22, 890, x + 22, 975}, 70, Iron);
}

} // namespace

void AddDoors() {
	const Group wall = FrontWall.Of(Structure);
	AddGate(wall);
	wall.Add(Surface::Sheet, Plate({Door.left - 70, 0, Door.right + 70, Door.top + 70}, -10, 24, 8), Ivory);
	// The two parts overlap: after AddLeaf takes 4 off, one ends at 996 and the other starts at
	// 994, so they look like one leaf with two panels.
	AddLeaf(wall, {Door.left, 0, Door.right, 1000}, Surface::Sheet, Petrol);
	AddLeaf(wall, {Door.left, 990, Door.right, Door.top}, Surface::Sheet, Petrol);
	wall.Add(Surface::Sheet, Plate({Door.left + 50, 1030, Door.left + 190, 1052}, 40, 95, 6), Black);
}

/// As wide as the gate, whose middle lies at its border. Boots open it, and the rain comes in below.
Look GateSteel(Grid grid) {
	// The remainder gives the distance to the nearest multiple, so toEdge is 0 at every leaf's
	// border and toMiddle at both sides of the picture.
	const Field y = ByPlace(grid, [](Vec2 at) { return at.y; }),
				toEdge = ByPlace(grid, [](Vec2 at) { return std::abs(std::remainder(at.x, float(Leaf))); }),
				toMiddle = ByPlace(grid, [&](Vec2 at) { return std::abs(std::remainder(at.x, grid.SizeMm().x)); });
	const Field clouds = Noise(grid, 420, 5, 181, 0.7f), runs = Noise(grid, {36, 520}, 3, 182, 0.7f);
	// Distance to the nearer of the leaf's border and the panel's edge, where paint chips first:
	// 100 from the border is 10 from the panel.
	const Field edges = toEdge.With([](float mm) { return std::min(mm, std::abs(mm - float(Panel))); });
	// Steps whose first bound is the larger fall instead of rise. Rust is full near the floor and
	// gone above about 260, and the runs make its upper limit ragged.
	const Field chips = Noise(grid, 60, 4, 183, 0.75f) + Step(edges, 30, 0) * 0.25f +
						Step(y + runs * 120, 260, -60) * 1.2f + clouds * 0.3f - Field(grid, 0.3f);
	const Field kicked = Step(y, 620, 330) * Step(toMiddle, 1300, 300),
				boots = Step(Noise(grid, {150, 44}, 3, 184, 0.7f), 0.15f, 0.6f) * kicked;
	// Height counts for 0.6 of its distance from 1050, so the grubby patch is taller than it is
	// wide.
	const Field hands = Step(toMiddle + y.With([](float mm) { return std::abs(mm - 1050) * 0.6f; }), 420, 60);
	// Dirt lies in the fold round each panel.
	const Field toPanel = toEdge.With(
		[](float edge, float up) {
			// Negative outside the panel, 0 on its edge, positive within. The casts are there
			// because std::min needs a single type.
			return float(std::min({double(edge), double(up), LeafTop - up}) - Panel);
		},
		y);
	// A rising step times a falling one makes a band: the fold is full from -4 to 4, the ridge
	// from 16 to 20.
	const Field fold = Step(toPanel, -30, -4) * Step(toPanel, 14, 4),
				ridge = Step(toPanel, 8, 16) * Step(toPanel, 36, 20);
	Picture colour(grid, {0.50f, 0.61f, 0.67f});
	colour.Shade(ridge * 0.14f - fold * 0.36f);
	colour.Shade(clouds * 0.07f + runs * 0.06f - boots * 0.32f - hands * 0.3f);
	colour.Cover({0.72f, 0.74f, 0.73f}, Scratches(grid, 260, 420, 185) * Step(y, 1300, 800) * 0.8f);
	// The paler coat starts at 0.4 and the rust at 0.85, so a rim of it is left round each chip.
	// The relief below uses the rust's own step, to sink exactly where it shows.
	colour.Cover({0.50f, 0.39f, 0.30f}, Step(chips, 0.4f, 0.95f) * 0.5f);
	colour.Cover({0.38f, 0.27f, 0.21f}, Step(chips, 0.85f, 0.95f));
	return {std::move(colour), clouds * 5 - Step(chips, 0.85f, 0.95f)};
}

} // namespace Torvella::Models
