#include "data/engine_layout/engine_module1.h"
#include "joints.h"
#include "part.h"
#include "raised.h"
#include "signs.h"

/// The cowl over cylinder and head: round on the clutch side, where the air leaves, flat towards the fan, with a hood
/// that catches the fan's air.
namespace Torvella::Models {

using namespace EngineModule1Spec;

namespace {

constexpr float Wall = ShroudWall, Side = 52 + ShroudGap, FlatZ = 60; // inside
constexpr float BottomY = 74, HoodY = 90, ShoulderY = 158, TopY = HeadTopY + ShroudGap, RoofY = TopY + Wall;
constexpr float RoofInset = 6; // above the shoulder the wall leans in by so much

/// The room inside, as (x, z).
Outline Section() { return (Circle(2 * Side) & Rectangle(300, 100 + FlatZ, {0, FlatZ / 2 - 50})).Rounded(22); }

/// The room inside, grown by so many mm: straight round the cylinder, then a step, and narrower round the head.
Solid Body(float grown, float from) {
	constexpr float Step = 2.5f, Radius = 11;
	const float shoulder = ShoulderY + grown, top = TopY + grown;
	std::vector<Level> levels{{from, 0, {1, 0}},
							  {shoulder - 1, 0, {1, 0}},
							  {shoulder, 0.4f, {0.7f, 0.7f}},
							  {shoulder + Step, Step, {0.7f, 0.7f}},
							  {shoulder + Step + 1, Step + 0.4f, {1, 0.07f}}};
	const int pieces = grown > 0 ? 5 : 2;
	for (int i = 0; i <= pieces; ++i) {
		const Vec2 way = Polar(1, Engine::Lerp(4.f, 90.f, float(i) / float(pieces)));
		levels.push_back({top - Radius * (1 - way.y), RoofInset + Radius * (1 - way.x), way});
	}
	for (Level& level : levels) level.height = -level.height;
	const Outline hood({{20, 40}, {78, 40}, {78, 104}, {50, 150}, {20, 150}});
	const float half = 46 + grown;
	const Solid scoop = Slab(hood.Rounded(9).Grown(grown), -half, half, 4 + grown).Turned(Along::Y, -90);
	return Layered(Section().Grown(grown), levels).Turned(Along::X, 90) + scoop;
}

/// A band round the wall, so much proud of it.
Solid Band(float from, float to, float proud) { return Extrude(Section().Grown(Wall + proud).Coarse(0.1f), from, to); }

/// Ribs against drumming run down the round side.
Solid Ribs() {
	constexpr float Out = Side + Wall;
	const Outline side(
		{{Out - 1, BottomY + 3}, {Out + 3, BottomY + 3}, {Out + 3, ShoulderY - 8}, {Out - 1, ShoulderY}});
	const Solid rib = Extrude(side, -1.6f, 1.6f, Along::X);
	Solid ribs;
	for (const float degrees : {66.f, 82.f, 98.f, 114.f, 130.f, 180.f, 226.f})
		ribs = ribs.With(rib.Turned(Along::Y, degrees));
	return ribs;
}

/// More of them climb the hood.
Solid HoodRibs() {
	const Outline side =
		Outline({{50, 106}, {80, 106}, {82.5f, 110}, {62, 144}, {50, 144}}).Rounded(1.5f, 0).Coarse(0.2f);
	Solid ribs;
	for (const float x : {-32.f, -16.f, 0.f, 16.f, 32.f}) ribs = ribs.With(Extrude(side, x - 1.6f, x + 1.6f, Along::X));
	return ribs;
}

/// Two rows of slots let the air out, and show the fins.
Solid Slots() {
	Outline slots;
	for (int row = 0; row < 6; ++row)
		for (const float side : {1.f, -1.f}) {
			const float y = 101 + 9.4f * float(row);
			slots = slots + Slot({side * 8, y}, {side * 39, y}, 5.6f).Coarse(0.15f);
		}
	return Extrude(slots, -90, -30, Along::Z);
}

/// Open below, and higher up where the fan housing stands. Beside that, the opening for the exhaust's flange.
Solid Opened(const Solid& cowl) {
	const Outline below({{-100, -40}, {100, -40}, {100, HoodY}, {50, HoodY}, {44, BottomY}, {-100, BottomY}});
	const Outline flange = Rectangle(2 * 39, 130, {0, 66}) + Rectangle(100, HoodY + 1, {80, HoodY / 2});
	return cowl - Extrude(below.Rounded(3), -90, 90, Along::X) - Extrude(flange.Rounded(9, 8), -90, -40, Along::X);
}

/// Lugs by which it is screwed to the crankcase.
Solid Lugs() {
	const Outline tab = Hull({0, BottomY - 5}, 14, {0, BottomY + 12}, 20) - Circle(6.5f, {0, BottomY - 5}, 16);
	const Solid lug = Extrude(tab.Coarse(0.1f), Side + 0.6f, Side + Wall + 2.5f, Along::Z);
	return lug.Turned(Along::Y, 148).With(lug.Turned(Along::Y, 203));
}

/// A collar for the plug's cap, the maker's name, and fine ribs.
Solid RoofDetails() {
	const Outline collar = Pen(19, TopY - 0.5f)
							   .To(22, TopY - 0.5f)
							   .To(25.5f, RoofY - 0.2f)
							   .To(24, RoofY + 2.5f)
							   .To(19, RoofY + 2.5f)
							   .Close();
	std::vector<std::vector<Vec2>> ribs;
	for (const float x : {-43.f, -37.f, -31.f, 31.f, 37.f, 43.f}) {
		const float half = 0.8f * std::sqrt(48 * 48 - x * x) - 6;
		ribs.push_back({{x, -half}, {x, half}});
	}
	const Solid marks = Ridges(ribs, 3, 1.3f).With(Embossed("ALLODOLA", 7.5f).Moved({0, -33, 0}));
	return Lathe(collar, Along::Y, 0, 360, 40).With(marks.Turned(Along::X, 90).Moved({0, RoofY, 0}));
}

} // namespace

static const Part Cowl("M1_Cuffia", {.kind = PbrKind::PlasticBlack, .bevelMm = 0.8f, .toleranceMm = 0.01f}, [] {
	Solid cowl = Body(Wall, 60) + Band(BottomY - 5, BottomY + 6, 1.6f) + Ribs().With(HoodRibs());
	cowl = Opened(cowl - Body(0, 50)) - Slots().With(Cylinder(41, TopY - 20, TopY + 20, Along::Y, Vec2(0), 16));
	return cowl.With(Lugs()).With(RoofDetails());
});

} // namespace Torvella::Models
