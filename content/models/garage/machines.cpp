/*
 * Builds three machine tools from turned profiles, soft boxes, hoses and cut-out plates, painted
 * straight into the group that is passed in. The functions at the end fix the main heights and use
 * `Within` to give head and axle origins of their own. Parts meet their neighbours or sink a
 * little into them, and several profiles are left open where a neighbour hides the end, so moving
 * one part can bare a gap in another.
 */
#include "machines.h"

#include "brushes.h"
#include "props.h"

namespace Torvella::Models {

using namespace Brushes;

namespace {

constexpr Point3 Across{1, 0, 0}, Upright{0, 1, 0}, Ahead{0, 0, 1};
constexpr Colour MachineGreen{0.63f, 0.73f, 0.61f};
// Foot, column, table, vice and head take their places from these two. The motor at −385 and the
// hood's rear at −390 are plain numbers and do not follow them.
constexpr double ColumnZ = -190, SpindleZ = 130; // of the drill

/// A closed cylinder with broken edges, from `base` along `axis`.
Skin Round(double radius, double length, Point3 base, Point3 axis, int sides = 14) {
	// The bevel is 15% of the smaller measure: 10.2 for a radius of 68 and a length of 150. Only
	// the end away from `base` has it. The profile starts and ends at radius 0, which closes both
	// ends.
	const double edge = std::min(radius, length) * 0.15;
	return Turned({{0, 0}, {radius, 0}, {radius, length - edge}, {radius - edge, length}, {0, length}}, base, axis,
				  sides);
}

/// Cast iron whose upper face is planed bright, with slots for clamps.
void AddSlottedPlate(const Group& drill, Point3 min, Point3 max) {
	drill.Paint(Enamel(0.9f), SoftBox(min, max, 14), MachineGreen);
	// Takes for granted that the plate lies evenly about x = 0. The bright square is measured back
	// from the front edge: on the drill's foot `half` is 193 and it runs from z = 308 to −78, just
	// short of the column's flange, whose front is at −85.
	const double half = max.x - 22;
	drill.Paint(Enamel(0.4f) | Print(Rectangle(18, float(1.5 * half)).Copies({{-75, 0}, {75, 0}}), Black, Lying::OnTop),
				SoftBox({-half, max.y, max.z - 22 - 2 * half}, {half, max.y + 8, max.z - 22}, 0), Chrome * 0.8f);
}

/// The table is clamped to the column, and a vice stands on it.
void AddDrillTable(const Group& drill) {
	constexpr double Top = 900;
	drill.Paint(Enamel(0.8f), Round(68, 150, {0, Top - 160, ColumnZ}, Upright), MachineGreen);
	drill.Paint(Enamel(0.8f), SoftBox({-42, Top - 125, ColumnZ}, {42, Top - 40, SpindleZ + 40}, 14), MachineGreen);
	AddSlottedPlate(drill, {-190, Top - 52, SpindleZ - 190}, {190, Top, SpindleZ + 190});
	drill.Paint(Polished(0.3f),
				Hose({{60, Top - 90, ColumnZ}, {130, Top - 90, ColumnZ}, {135, Top - 210, -130}}, 18, 5), Chrome);
	const Group vice = drill.Within({0, Top + 8, SpindleZ});
	vice.Paint(Enamel(0.8f), SoftBox({-65, 0, -100}, {65, 26, 120}, 0), Slate);
	// The jaws fill z from −70 to −25 and from 25 to 70, so the gap of 50 lies evenly about the
	// spindle's axis.
	for (const double z : {-70., 25.}) vice.Paint(Enamel(0.8f), SoftBox({-60, 26, z}, {60, 76, z + 45}, 5), Slate);
	vice.Paint(Polished(0.3f), Hose({{0, 46, 70}, {0, 46, 220}}, 18, 5), Chrome);
}

/// The motor behind the column drives the spindle before it, by a belt under the hood.
void AddDrillHead(const Group& head) {
	head.Paint(Enamel(0.7f), SoftBox({-90, 0, ColumnZ - 85}, {90, 215, SpindleZ + 80}, 26), MachineGreen);
	// The outline's second coordinate stands for z, hence the quarter turn about x that lays it
	// flat.
	const Skin hood = Cutout(Hull({0, -390}, 230, {0, SpindleZ}, 200).Coarse(1.5f), 105, 26, Back::Seen);
	head.Paint(Enamel(0.6f), Placed(hood, {0, 220, 0}, {90, 0, 0}), Ivory * 0.92f);
	head.Paint(Enamel(0.5f), Round(98, 250, {0, 220, -385}, -Upright, 16), Slate * 1.3f);
	head.Paint(Print(Circle(40, {0, 28}), Green) | Print(Circle(44, {0, -28}), Signal) | Enamel(0.3f),
			   SoftBox({-42, 40, SpindleZ + 76}, {42, 175, SpindleZ + 96}, 4), Pale);

	// Open at both ends: the housing hides the upper one, the chuck the lower one at −110.
	head.Paint(Enamel(0), Turned({{20, -110}, {20, -85}, {38, -85}, {38, 0}}, {0, 0, SpindleZ}, Upright, 10), Chrome);
	head.Paint(Enamel(0.2f),
			   Turned({{0, -200}, {14, -200}, {33, -170}, {33, -110}, {0, -110}}, {0, 0, SpindleZ}, Upright, 10), Soot);
	// The tip is 1400 − 310 = 1090 above the floor and the vice's jaws end at 984, which leaves
	// 106 between them. The heights of head and table both change that gap.
	head.Paint(Polished(0), Hose({{0, -195, SpindleZ}, {0, -310, SpindleZ}}, 15, 5), Chrome);

	constexpr Point3 Hub{-135, 80, 20}; // of the three levers that feed it
	head.Paint(Enamel(0.3f), Round(40, 60, Hub + Across * 50., -Across, 10), Soot);
	for (const double degrees : {35., 155., 275.}) {
		// The −0.25 leans the levers away from the housing, and makes `way` about 1.03 long
		// instead of 1.
		const Point3 way{-0.25, std::sin(glm::radians(degrees)), std::cos(glm::radians(degrees))};
		head.Paint(Polished(0), Hose({Hub, Hub + way * 200.}, 17, 5), Chrome * 1.1f);
		// The ball reaches 27 either way from its middle at 215, so it covers the lever's end at
		// 200.
		head.Paint(Enamel(0), Turned({{0, -27}, {20, -18}, {27, 0}, {20, 18}, {0, 27}}, Hub + way * 215., way, 8),
				   Signal);
	}
}

/// A stone in a guard that is open at the front, with a rest for the work before it. `side`: −1 or 1, along x.
void AddGrindstone(const Group& axle, double side) {
	const double x = side * 215;
	axle.Paint(Casting(), Round(108, 36, {x - 18, 0, 0}, Across, 18), side < 0 ? Pale : Forged * 1.3f);
	const Skin guard = Cutout(Arc(256, 222, 50, 320).Coarse(1.5f), 64, 4, Back::Seen);
	axle.Paint(Enamel(0.8f), Placed(guard, {x - 32, 0, 0}, {0, -90, 0}), Slate * 1.3f);
	axle.Paint(Polished(0.4f), Round(38, 14, {x + side * 18, 0, 0}, Across * side, 10), Forged);
	// Begins 4 beyond the stone's radius of 108, so that the two do not touch.
	axle.Paint(Enamel(0.5f), SoftBox({x - 42, -32, 112}, {x + 42, -20, 180}, 0), Forged);
	axle.Paint(Enamel(0.5f), Hose({{x, -100, 65}, {x, -85, 135}, {x, -30, 145}}, 20, 4), Slate);
}

} // namespace

void AddPillarDrill(const Group& drill) {
	constexpr double Foot = 75, Head = 1400;
	AddSlottedPlate(drill, {-215, 0, ColumnZ - 130}, {215, Foot, SpindleZ + 200});
	drill.Paint(Enamel(0.9f),
				Turned({{105, 0}, {100, 25}, {68, 50}, {60, 190}, {0, 190}}, {0, Foot, ColumnZ}, Upright, 14),
				MachineGreen);
	drill.Paint(Enamel(0.2f), Turned({{50, Foot}, {50, Head}}, {0, 0, ColumnZ}, Upright, 14), Chrome * 0.9f);
	AddDrillTable(drill);
	AddDrillHead(drill.Within({0, Head, 0}));
}

void AddGrinder(const Group& grinder) {
	constexpr double Top = 830;
	// The profile ends open at 810, inside the plate that spans 806 to 830.
	grinder.Paint(
		Enamel(1),
		Turned({{215, 0}, {212, 30}, {110, 70}, {68, 170}, {58, Top - 90}, {95, Top - 20}}, Point3(0), Upright, 18),
		MachineGreen);
	grinder.Paint(Enamel(1), SoftBox({-170, Top - 24, -135}, {170, Top, 135}, 6), MachineGreen);
	grinder.Paint(Print(Circle(34), Signal) | Enamel(0.7f), SoftBox({-85, Top, -80}, {85, Top + 90, 95}, 12),
				  MachineGreen);
	// The axle is at 990. The motor's radius of 92 reaches down to 898 and so sinks 22 into the
	// box, whose top is at 920. Its open ends at ±200 lie within the stones.
	const Group axle = grinder.Within({0, Top + 160, 0});
	axle.Paint(
		Print(Rectangle(90, 46), Pale) | Enamel(0.7f),
		Turned({{30, -200}, {36, -145}, {88, -110}, {92, 0}, {88, 110}, {36, 145}, {30, 200}}, Point3(0), Across, 14),
		MachineGreen);
	for (const double side : {-1., 1.}) AddGrindstone(axle, side);
}

void AddPress(const Group& press) {
	constexpr double Half = 330, Top = 1620, Bed = 850;
	const Colour paint = Signal * 0.85f;
	Outline holes; // for the pins that carry the bed
	for (float y = -420; y < 350; y += 125) holes = holes + Circle(24, {0, y});
	for (const double x : {-Half, Half}) {
		press.Paint(Enamel(1), SoftBox({x - 45, 0, -280}, {x + 45, 55, 280}, 5), paint);
		press.Paint(Enamel(0.8f) | Print(holes, Black), SoftBox({x - 40, 55, -45}, {x + 40, Top - 10, 45}, 5), paint);
		// The pin is 24 thick about 728, so its top is at 740, where the underside of the bed
		// rests on it.
		press.Paint(Polished(0.4f), Hose({{x, Bed - 122, -110}, {x, Bed - 122, 110}}, 24, 6), Chrome);
	}
	press.Paint(Enamel(1), SoftBox({-Half, 150, -25}, {Half, 200, 25}, 0), paint);
	press.Paint(Words("10 TON", Script::Poster, 80, {0, 0}, Pale) | Enamel(0.7f),
				SoftBox({-Half - 55, Top - 160, -70}, {Half + 55, Top, 70}, 6), paint);
	press.Paint(Enamel(1), SoftBox({-Half - 55, Bed - 110, -80}, {Half + 55, Bed, 80}, 6), Slate * 1.3f);
	press.Paint(Polished(0.6f), SoftBox({-110, Bed, -90}, {110, Bed + 28, 90}, 3), Forged);
	// Cylinder and ram hang from the beam one below the other, 1460 to 1230 and 1230 to 1040. That
	// leaves 162 above the block on the bed.
	press.Paint(Enamel(0.5f), Round(62, 230, {0, Top - 160, 0}, -Upright), Slate * 1.3f);
	press.Paint(Enamel(0), Round(28, 190, {0, Top - 390, 0}, -Upright, 10), Chrome);
	// The hand pump, on the side.
	constexpr double PumpX = Half + 80;
	press.Paint(Enamel(0.6f), Round(42, 260, {PumpX, 930, 0}, Upright, 10), Slate * 1.3f);
	press.Paint(Polished(0.3f), Hose({{PumpX, 1180, 0}, {PumpX, 1400, 330}}, 20, 6), Chrome);
	press.Paint(Enamel(0), Hose({{PumpX, 1400, 330}, {PumpX, 1460, 420}}, 32, 6), Soot);
	press.Paint(Print(Circle(90), Pale) | Print(Slot({0, 0}, {-22, 24}, 7), Ink) | Enamel(0),
				Round(56, 40, {0, Top + 54, -10}, Ahead), Soot);
}

} // namespace Torvella::Models
