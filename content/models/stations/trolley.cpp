#include "hardware.h"
#include "workshop_scene/engine_stand/trolley_packing.h"

/// The parts trolley, in pieces that the game sets and stretches to its width. Nothing of them rises above the rims or
/// stands between the shelves but the legs: the camera looks in from every side.
namespace Torvella::Models::Stations {

namespace {

constexpr double HalfDepth = AllodolaSim::TrolleyD * 500, LegZ = 290, TopShelf = AllodolaSim::TrolleyShelves[0] * 1000;
constexpr double Unit = 1000;   // the length of what is stretched
constexpr double MatTop = 5.75; // above a shelf's height: between the sheet and what lies on it
constexpr Colour Frame = MachineBlue * 0.85f;

/// A mat that lies in the open, whatever the rim beside it hides.
void AddLiner(Item& item, double y, Vec2 size, Colour colour) {
	Side{item, Y * y, Side::Top}.Paint(Rectangle(size.x, size.y), colour, 0, Matt);
	item.coats.back().open.assign(item.coats.back().skin.points.size(), 1);
}

/// Folded around the game's rim and the sheet's edge.
Skin Rim(double shelfY, double length) { return Bar({0, shelfY + 5, 0}, {length, 47, 13}, 2.5); }

void AddShelves() {
	Item& shelves = NewFitting("Carrello_piani");
	for (const double metres : AllodolaSim::TrolleyShelves) {
		const double y = metres * 1000;
		AddLiner(shelves, y + MatTop, {Unit, 2 * HalfDepth}, {0.42f, 0.46f, 0.47f});
		for (const double z : {-HalfDepth, HalfDepth}) shelves.Add(Enamel, Placed(Rim(y, Unit + 4), Z * z), Frame);
	}
	Side{shelves, Point3(0), Side::Top}.Shade({0, 0}, {Unit * 0.72, 380}, 260, 0.42f, 2);
}

/// A pair of legs; their lowest ends are inside the castors.
void AddLegs() {
	Item& legs = NewFitting("Carrello_gambe");
	for (const double z : {-LegZ, LegZ}) {
		legs.Add(Enamel, SoftBox({-15.5, 120, z - 15.5}, {15.5, TopShelf + 40, z + 15.5}, 4), Frame);
		legs.Add(Enamel, Bar({0, TopShelf + 40, z}, {33, 8, 33}, 3), Coal);
		AddCastor(legs, Z * z);
	}
	legs.Add(Enamel, Bar({0, 150, 0}, {24, 30, 2 * LegZ}, 4), Frame);
}

/// The end at +x, whose rims are on x 0.
void AddEnd() {
	Item& end = NewFitting("Carrello_testata");
	for (const double metres : AllodolaSim::TrolleyShelves) {
		const double y = metres * 1000;
		end.Add(Enamel, Placed(Rim(y, 2 * HalfDepth + 13), Point3(0), {0, 90, 0}), Frame);
		Side{end, {6.5, y, 0}, Side::PlusX}.Chips({-270, 23}, {270, 23}, 8);
		for (const double z : {-1.0, 1.0})
			end.Add(Enamel, Bar({-14, y + 4, z * (HalfDepth - 12)}, {52, 40, 48}, 8), Coal);
	}
	constexpr double Grip = TopShelf + 20, Out = 105;
	end.Add(Metal,
			Hose({{0, TopShelf, -240},
				  {Out - 30, Grip - 4, -240},
				  {Out - 8, Grip, -230},
				  {Out, Grip, -205},
				  {Out, Grip, 205},
				  {Out - 8, Grip, 230},
				  {Out - 30, Grip - 4, 240},
				  {0, TopShelf, 240}},
				 22, 8),
			Bright);
	end.Add(Enamel, Rod({Out, Grip, -130}, {Out, Grip, 130}, 30, 14), ToolRed * 0.7f);
	Side{end, {6.5, TopShelf + 3, 0}, Side::PlusX}.Label("RICAMBI", {0, 0}, {150, 28});
}

} // namespace

void AddTrolley() {
	AddShelves();
	AddLegs();
	AddEnd();
	AddLiner(NewFitting("Carrello_vassoio"), 0, Vec2(Unit), {0.6f, 0.58f, 0.53f}); // pale, for black screws
}

} // namespace Torvella::Models::Stations
