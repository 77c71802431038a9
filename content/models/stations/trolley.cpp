#include "hardware.h"
#include "surfaces.h"
#include "workshop_scene/engine_stand/trolley_packing.h"

/// The parts trolley, in pieces that the game sets and stretches to its width. Nothing of them rises above the rims or
/// stands between the shelves but the legs: the camera looks in from every side.
namespace Torvella::Models::Stations {

namespace {

constexpr double HalfDepth = AllodolaSim::TrolleyD * 500, LegZ = 290, TopShelf = AllodolaSim::TrolleyShelves[0] * 1000;
constexpr double Unit = 1000;                    // the length of what is stretched
constexpr double MatTop = 5.75;                  // above a shelf's height: between the sheet and what lies on it
constexpr double Grip = TopShelf + 20, Out = 70; // the handle: its height, how far it stands out
constexpr double Thin = 0.12;                    // what lies on a mat, yet below the parts
// Dark and dull: the engine beside it and the parts on it are what is looked at.
constexpr Colour Frame{0.34f, 0.385f, 0.36f}, Rubber{0.32f, 0.325f, 0.33f}, Board{0.44f, 0.37f, 0.28f};
constexpr double LowRack = 165; // below the shelves, where the game lays nothing

/// A mat that lies in the open, whatever the rim beside it hides.
void AddLiner(Item& item, double y, Vec2 size, Colour colour) {
	Side{item, Y * y, Side::Top}.Paint(Rectangle(size.x, size.y), colour, 0, Matt);
	item.coats.back().open.assign(item.coats.back().skin.points.size(), 1);
}

/// Where an oily part has lain.
void AddOilStain(Item& item, Point3 middle, float radius) {
	Side{item, middle, Side::Top}.Shade({0, 0}, {radius, radius / 4}, radius, 0.3f, 0);
}

/// Folded around the game's rim and the sheet's edge.
Skin Rim(double shelfY, double length) { return Bar({0, shelfY + 5, 0}, {length, 47, 13}, 2.5); }

void AddShelves() {
	Item& shelves = NewFitting("Carrello_piani");
	for (const double metres : AllodolaSim::TrolleyShelves) {
		const double y = metres * 1000;
		AddLiner(shelves, y + MatTop, Vec2(Unit, 2 * HalfDepth), Rubber);
		for (const double z : {-HalfDepth, HalfDepth}) {
			shelves.Add(Enamel, Placed(Rim(y, Unit + 4), Z * z), Frame);
			Side{shelves, {0, y, z * (1 + 6.5 / HalfDepth)}, z > 0 ? Side::Front : Side::Back}.Chips({-480, 22},
																									 {480, 22}, 9);
		}
	}
	for (const double z : {-200.0, 0.0, 200.0})
		shelves.Add(Enamel, Bar({0, LowRack + 8, z}, {Unit - 10, 16, 170}, 0), Board * float(0.95 + z / 3000));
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

/// What has gathered on it. The other end is this one turned round, so from one side the two look unlike.
void AddClutter(Item& end) {
	constexpr double Rack = LowRack + 16;
	end.Add(Enamel, Bar({-260, Rack + 70, 160}, {320, 140, 220}, 3), Board * 1.15f);
	Side{end, {-260, Rack + 70, 270}, Side::Front}.Paint(Rectangle(130, 60), Ivory);
	end.Add(Enamel, Turned({{78, 0}, {90, 120}, {95, 120}, {95, 136}, {0, 136}}, {-170, Rack, -190}, Y, 12),
			Ivory * 0.6f);
	end.Add(Enamel, Turned({{82, 30}, {89, 98}}, {-170, Rack, -190}, Y, 12), Mustard * 0.7f);
	end.Add(Enamel, Bar({-480, Rack + 40, -190}, {290, 80, 170}, 3), MachineBlue * 0.8f); // a tool box
	end.Add(Enamel, Bar({-480, Rack + 96, -190}, {298, 28, 178}, 8), MachineBlue * 0.9f);
	for (const double x : {-560.0, -400.0}) end.Add(Enamel, Bar({x, Rack + 76, -279}, {24, 44, 6}, 0), Bright);
	const Point3 mat = Y * (TopShelf + MatTop + Thin);
	AddOilStain(end, mat + Point3{-300, 0, 70}, 46);
	AddOilStain(end, mat + Point3{-410, 0, 10}, 17);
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
	end.Add(Enamel,
			Hose({{0, TopShelf, -240},
				  {Out - 30, Grip - 4, -240},
				  {Out - 8, Grip, -230},
				  {Out, Grip, -205},
				  {Out, Grip, 205},
				  {Out - 8, Grip, 230},
				  {Out - 30, Grip - 4, 240},
				  {0, TopShelf, 240}},
				 22, 8),
			Frame);
	end.Add(Enamel, Rod({Out, Grip, -130}, {Out, Grip, 130}, 30, 14), Coal);
	AddClutter(end);
}

/// Pale, so that black screws show, and finer than the mats, whose studs would pass for washers.
void AddTrayLiner() {
	constexpr float Finer = 6;
	Item& tray = NewFitting("Carrello_vassoio");
	AddLiner(tray, 0, Vec2(Unit), {0.42f, 0.42f, 0.42f});
	Item::Coat& liner = tray.coats.back();
	for (const Point3 p : liner.skin.points) liner.uv.push_back(Vec2(p.x, p.z) * Finer / TileSizeMm(Matt));
}

} // namespace

void AddTrolley() {
	AddShelves();
	AddLegs();
	AddEnd();
	AddTrayLiner();
}

} // namespace Torvella::Models::Stations
