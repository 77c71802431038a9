#include "hardware.h"
#include "workshop_scene/engine_stand/trolley_packing.h"
#include "woven.h"

/// The parts trolley, in pieces that the game sets and stretches to its width. Nothing of them rises above the rims or
/// stands between the shelves but the legs: the camera looks in from every side.
namespace Torvella::Models::Stations {

namespace {

constexpr double HalfDepth = AllodolaSim::TrolleyD * 500, LegZ = 290, TopShelf = AllodolaSim::TrolleyShelves[0] * 1000;
constexpr double Unit = 1000;                     // the length of what is stretched
constexpr double MatTop = 5.75;                   // above a shelf's height: between the sheet and what lies on it
constexpr double Grip = TopShelf + 20, Out = 105; // the handle: its height, how far it stands out
constexpr double Thin = 0.12;                     // what lies on a mat, yet below the parts
constexpr Colour Frame{0.46f, 0.22f, 0.18f}, Rubber{0.36f, 0.37f, 0.36f}, Board{0.56f, 0.47f, 0.35f},
	Oil{0.2f, 0.16f, 0.1f};
constexpr double LowRack = 165; // below the shelves, where the game lays nothing

/// A mat that lies in the open, whatever the rim beside it hides.
void AddLiner(Item& item, double y, Vec2 size, Colour colour) {
	Side{item, Y * y, Side::Top}.Paint(Rectangle(size.x, size.y), colour, 0, Matt);
	item.coats.back().open.assign(item.coats.back().skin.points.size(), 1);
}

/// Rubber with flat ribs along it, rubbed pale where parts are pushed about and black along the rims.
void AddMat(Item& shelves, double y) {
	constexpr int Ribs = 15;
	AddWoven(shelves, Matt, 3, 2 * Ribs, [=](double u, double v) {
		const double middle = std::sin(v * glm::pi<double>()), rib = std::cos(v * 2 * Ribs * glm::pi<double>());
		const double rubbed = middle * (0.22 + 0.12 * std::sin(u * 7 + v * 4 + y));
		return Knot{{(u - 0.5) * Unit, y, (2 * v - 1) * HalfDepth}, Rubber * float(0.85 + rubbed + 0.06 * rib)};
	});
}

/// Where an oily part has stood: darkest at its rim.
void AddOilRing(Item& item, Point3 middle, double radius, Colour ground) {
	AddWoven(item, Matt, 12, 2, [=](double u, double v) {
		const double wet = 0.55 + 0.45 * std::sin(u * 2 * glm::pi<double>() + radius);
		const Vec2 out = Polar(float(radius + (0.5 - v) * (14 + 34 * wet)), float(360 * u));
		return Knot{middle + Point3{out.x, 0, out.y},
					Lerp(ground, Oil, float(0.75 * wet * std::sin(v * glm::pi<double>())))};
	});
}

/// An opened carton over part of the top mat, to drink the oil.
void AddDripBoard(Item& shelves) {
	AddWoven(shelves, Matt, 12, 6, [](double u, double v) {
		const auto blot = [=](double x, double z, double size) {
			return std::exp(-(std::pow(u - x, 2) * 3 + std::pow(v - z, 2)) / size);
		};
		const double oil = 0.55 * blot(0.17, 0.5, 0.02) + 0.4 * blot(0.83, 0.33, 0.012),
					 flap = u > 0.34 && u < 0.66 ? 1 : 0.92;
		return Knot{{-170 + 340 * u + 8 * v, TopShelf + MatTop + Thin, -245 + 470 * v + 30 * u},
					Lerp(Board * float(flap), Oil, float(oil))};
	});
}

/// Folded around the game's rim and the sheet's edge.
Skin Rim(double shelfY, double length) { return Bar({0, shelfY + 5, 0}, {length, 47, 13}, 2.5); }

void AddShelves() {
	Item& shelves = NewFitting("Carrello_piani");
	for (const double metres : AllodolaSim::TrolleyShelves) {
		const double y = metres * 1000;
		AddMat(shelves, y + MatTop);
		for (const double z : {-HalfDepth, HalfDepth}) {
			shelves.Add(Enamel, Placed(Rim(y, Unit + 4), Z * z), Frame);
			Side{shelves, {0, y, z * (1 + 6.5 / HalfDepth)}, z > 0 ? Side::Front : Side::Back}.Chips({-480, 22},
																									 {480, 22}, 9);
		}
	}
	AddDripBoard(shelves);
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
			Ivory * 0.8f);
	end.Add(Enamel, Turned({{82, 30}, {89, 98}}, {-170, Rack, -190}, Y, 12), Yellow * 0.7f);
	end.Add(Enamel, Bar({-480, Rack + 40, -190}, {290, 80, 170}, 3), MachineBlue * 0.8f); // a tool box
	end.Add(Enamel, Bar({-480, Rack + 96, -190}, {298, 28, 178}, 8), MachineBlue * 0.9f);
	for (const double x : {-560.0, -400.0}) end.Add(Enamel, Bar({x, Rack + 76, -279}, {24, 44, 6}, 0), Bright);
	AddWoven(end, Matt, 6, 6, [](double u, double v) { // a rag over the handle
		const double fold = 5 * std::sin(u * 12 + v * 3), turn = glm::smoothstep(0.3, 0.7, v) * glm::pi<double>();
		const double hanging = std::max(0.0, std::abs(v - 0.5) - 0.16) * (520 + 160 * u);
		return Knot{{Out + (24 + fold) * std::cos(turn), Grip + 22 * std::sin(turn) - hanging, 60 + 140 * u + 20 * v},
					Ivory * float(0.72 + fold / 60 - hanging / 1400)};
	});
	const Point3 mat = Y * (TopShelf + MatTop + Thin);
	AddOilRing(end, mat + Point3{-250, 0, 90}, 72, Rubber * 1.05f);
	AddOilRing(end, mat + Point3{-440, 0, -110}, 46, Rubber * 1.05f);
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
	end.Add(Enamel, Rod({Out, Grip, -130}, {Out, Grip, 130}, 30, 14), Coal);
	AddClutter(end);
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
