/*
 * Makes the hand tools, each as a list of pieces with their own skin, material, tint and brush,
 * and for some a flat shape that the panel can draw round. A tool is built in mm in its own space,
 * about the point where it hangs, with negative z standing off the wall; AddTo then moves it into
 * the room. Where the shape is written out apart from the pieces, both must be changed together.
 * Hacksaw, File, Loops and Gasket leave it empty.
 */
#include "tools.h"

#include "brushes.h"
#include "props.h"

namespace Torvella::Models {

using namespace Brushes;

void Tool::AddTo(Item& item, const std::function<Skin(Skin)>& place) const {
	// The skin goes in twice: unplaced, as the brushes' measures are in the tool's own space, and
	// placed, as it stands in the room. Dirt thus keeps to the grip whatever the lean.
	for (const Piece& piece : pieces)
		AddPainted(item, piece.brush, piece.skin, place(piece.skin), piece.tint, piece.surface);
}

static Tool::Piece OfSteel(Skin skin, Colour tint = Chrome, float wear = 0.3f) {
	return {Surface::Steel, std::move(skin), tint, Polished(wear)};
}

/// Dark where the hand holds it, at this height.
static Tool::Piece OfWood(Skin skin, double grip, Colour tint = Ash) {
	return {Surface::Wood, std::move(skin), tint, Timber(0.5f) | Smudge({0, grip, -15}, {90, 120, 90}, 0.55f)};
}

Tool Spanner(float size) {
	const float length = 62 + 10.5f * size, ring = size * 0.85f, low = -length + size * 2;
	const Outline shaft = Hull({0, -ring * 0.5f}, size * 0.8f, {0, low}, size * 0.95f).Coarse(0.8f);
	// Turned first and moved after, so that the jaw tilts by 15 degrees about the head and not
	// about the ring. It is 5% wider than the size.
	const Outline mouth = Rectangle(size * 1.05f, size * 2, {0, -size * 0.78f}).Turned(15).Moved({0, low});
	const Outline shape = shaft + Circle(ring * 2, {0, 0}, 18) + Circle(size * 2.3f, {0, low}, 16) - mouth;
	// The ring's hole is cut only here, so the painted outline of a missing spanner has none.
	Tool::Piece body = OfSteel(Cutout(shape - Circle(size * 1.05f, {0, 0}, 12), size * 0.36f, 1.8));
	// The shaft is forged hollow, and dirt stays there.
	body.brush =
		body.brush | Print(Slot({0, -length * 0.2f}, {0, length * 0.26f}, size * 0.26f), Black.WithAlpha(0.5f));
	return {{body}, shape};
}

Tool TeeSpanner(float size) {
	const float length = 170 + 9 * size, half = 50 + 2 * size;
	const double z = -12;
	return {{OfSteel(Hose({{-half, 0, z}, {half, 0, z}}, 12, 6)), OfSteel(Hose({{0, 0, z}, {0, -length, z}}, 12, 6)),
			 OfSteel(Turned({{0, 0}, {size, 0}, {size, 36}, {5, 44}}, {0, -length - 4, z}, {0, 1, 0}, 8))},
			Rectangle(2 * half, 11) + Rectangle(11, length, {0, -length / 2}) +
				Rectangle(size * 2, 38, {0, -length + 15})};
}

Tool Screwdriver(float length, Colour handle) {
	const double z = -15, grip = 70 + length * 0.2, thick = 10 + length * 0.03;
	const Skin body = Turned({{0, -grip * 0.4},
							  {thick * 0.7, -grip * 0.4},
							  {thick * 0.6, -grip * 0.25},
							  {thick, -grip * 0.05},
							  {thick, grip * 0.48},
							  {0, grip * 0.6}},
							 {0, 0, z}, {0, 1, 0}, 8);
	return {{{Surface::Plastic, body, handle, Smudge({0, 0, z}, {50, 50, 50}, 0.6f) | Enamel(0.5f)},
			 OfSteel(Hose({{0, -grip * 0.4, z}, {0, -grip * 0.4 - length, z}}, 8, 6))},
			Rectangle(float(2 * thick), float(grip), {0, float(grip * 0.1)}).Rounded(6) +
				Rectangle(7, length, {0, float(-grip * 0.4) - length / 2})};
}

/// The handle of a hammer whose head lies at y 0.
static Tool::Piece Haft(double length, double z) {
	// Widest at 0.72 of the length, where the hand goes, and dirty at 0.75. The end at y 0 is left
	// open, as the head hides it.
	return OfWood(Turned({{0, -length}, {15, -length}, {17, -length * 0.72}, {11, -length * 0.3}, {11, 0}}, {0, 0, z},
						 {0, 1, 0}, 8),
				  -length * 0.75);
}

Tool Hammer(float weight) {
	// Weight goes with volume, so the head's measure goes with its cube root: 0.3 gives 15 mm and
	// 1 gives 22.4.
	const float size = 15 * std::cbrt(weight / 0.3f), length = 270 + 70 * weight;
	// A square face and a wedge, both bright from use; between them the black of the forge.
	const Outline head({{-3.4f * size, -0.9f * size},
						{-3.4f * size, 0.9f * size},
						{-3.1f * size, size},
						{size, size},
						{4.2f * size, 0.2f * size},
						{4.2f * size, -0.2f * size},
						{size, -size},
						{-3.1f * size, -size}});
	Tool::Piece steel = OfSteel(Cutout(head, 2 * size, 3.5), Forged * 1.4f);
	steel.brush = steel.brush | Smudge({0, -4, -2 * size}, {3 * size, 1.8 * size, 60}, 0.75f, Black * 2);
	// The head is 2 * size deep, so the haft at -size runs through its middle.
	return {{steel, Haft(length, -size)}, head + Rectangle(28, length, {0, -length / 2}).Rounded(8)};
}

Tool Mallet() {
	// At z -32 with a radius of 31 the head just clears the board.
	const Skin head = Turned({{0, -55}, {27, -55}, {31, -50}, {31, 50}, {27, 55}, {0, 55}}, {0, 0, -32}, {1, 0, 0}, 16);
	return {{{Surface::Rubber, head, Soot, Enamel(0.5f)}, Haft(310, -32)},
			Rectangle(110, 62).Rounded(5) + Rectangle(29, 310, {0, -155})};
}

Tool Pliers(float length, Colour handles) {
	// Hung with its nose up: the hook is under the joint.
	const float nose = length * 0.3f;
	const Outline head({{-5, nose}, {5, nose}, {18, nose * 0.25f}, {14, -18}, {-14, -18}, {-18, nose * 0.25f}});
	Tool tool{{OfSteel(Cutout(head, 13, 3.5))}, head};
	tool.pieces[0].brush =
		Polished(0.5f) | Print(Rectangle(2.5f, nose, {0, nose * 0.35f}) + Washer(17, 11, {0, -18}), Black);
	for (const double side : {-1.0, 1.0}) {
		const std::vector<Point3> leg{{side * 9, -16, -7},
									  {side * 24, -length * 0.27, -7},
									  {side * 28, -length * 0.48, -7},
									  {side * 22, -length * 0.7, -7}};
		tool.pieces.push_back({Surface::Plastic, Hose(Course(leg, 26), 14, 6), handles,
							   Smudge({side * 26, -length * 0.4, -7}, {40, 60, 40}, 0.55f) | Enamel(0.6f)});
		for (size_t i = 0; i + 1 < leg.size(); ++i)
			tool.shape = tool.shape + Hull(Vec2(leg[i]), 14, Vec2(leg[i + 1]), 14);
	}
	return tool;
}

Tool Hacksaw() {
	const double z = -10;
	const std::vector<Point3> bow{{-150, -92, z}, {-150, -14, z}, {-136, 0, z},
								  {120, 0, z},    {146, -16, z},  {160, -92, z}};
	const Skin grip = Turned({{9, 0}, {16, 50}, {15, 100}, {0, 108}}, {160, -90, z - 6}, {1, 0, 0}, 8);
	// The blade runs from x -153 to 163, just past both ends of the bow.
	return {{{Surface::Sheet, Hose(bow, 16, 6), Signal, Enamel(1)},
			 OfSteel(Cutout(Rectangle(316, 15, {5, -90}), 8, 1.5)),
			 OfWood(grip, -90)},
			{}};
}

Tool File(float length) {
	const Skin grip = Turned({{10, -50}, {15, -20}, {17, 30}, {12, 50}, {0, 54}}, {0, 0, -17}, {0, 1, 0}, 8);
	return {{OfWood(grip, -70, Ash * 1.15f),
			 OfSteel(Cutout(Rectangle(22, length, {0, -50 - length / 2}), 18, 2), Chrome * 0.8f, 0.6f)},
			{}};
}

Tool Loops(float diameter, int count, double thick, Colour colour) {
	Tool tool;
	for (int loop = 0; loop < count; ++loop) {
		std::vector<Point3> ring;
		// Each loop is narrower and longer than the last, in half measures: for 280 mm, 100.8 by
		// 140, then 89.6 by 151.2.
		const double across = diameter * (0.36 - 0.04 * loop), down = diameter * (0.5 + 0.04 * loop);
		for (int i = 0; i < 24; ++i) {
			const double turn = i * glm::pi<double>() / 12;
			// Cosine less 1 puts every loop's top at y 0, on the hook; the other factor narrows
			// the upper part to 0.8 and widens the lower to 1.2, as a hanging loop sags.
			ring.push_back({across * std::sin(turn) * (1 - 0.2 * std::cos(turn)) + 3 * loop,
							down * (std::cos(turn) - 1), -thick * (0.6 + loop * 0.8)});
		}
		tool.pieces.push_back({Surface::Rubber, Hose(ring, thick, 4, true), colour, Enamel(0.2f)});
	}
	return tool;
}

Tool Gasket(float bore, Colour colour) {
	const Outline shape = Rectangle(bore * 1.55f, bore * 1.55f).Rounded(bore * 0.25f).Coarse(0.5f) -
						  Circle(bore, Vec2(0), 24) - Circle(bore * 0.16f, {bore * 0.56f, bore * 0.56f}, 5).Around(4);
	// A corner hole lies 0.56 times the root of 2, or 0.79 bores, from the middle and comes to the
	// top when turned by 45; moving down by as much puts that hole on the peg.
	return {{OfSteel(Placed(Cutout(shape.Turned(45)), {0, -bore * 0.79, -7}), colour)}, {}};
}

} // namespace Torvella::Models
