#include "data/engine_layout/engine_module1_dimensions.h"
#include "hardware.h"

/// The engine stand. The engine turns in front of it (+z) and is looked at from all sides: above the base nothing
/// comes further forward than the column, and the head keeps within the outline of the flange.
namespace Torvella::Models::Stations {

namespace {

constexpr double BaseTop = 65, Axis = 950;
constexpr Colour Frame = Oxide * 0.88f;
constexpr Colour Column{0.24f, 0.25f, 0.26f}; // dark and plain: it is seen through the engine's bores

void AddBase(Item& stand) {
	stand.Add(Enamel, Sleeve({0, 30, 0}, {700, 60, 500}, 6), Frame * 0.9f);
	for (const double x : {-325.0, 325.0}) {
		// A runner on each side, cranked up over its castors.
		const Outline runner({{-355, 125},
							  {-290, 125},
							  {-245, 40},
							  {245, 40},
							  {290, 125},
							  {355, 125},
							  {355, 160},
							  {265, 160},
							  {225, 100},
							  {-225, 100},
							  {-265, 160},
							  {-355, 160}});
		stand.Add(Enamel, SidePlate(runner, x, 66, 5), Frame);
		for (const double z : {-320.0, 320.0}) {
			AddCastor(stand, {x, 0, z});
			stand.Add(Metal, Hexagon({x, 160, z}, Y, 22, 10), Bright);
		}
	}
	AddTrace(stand, Trace::Knocks, {-330, 100, 260}, {330, 100, 260}, 200, 0.85f);
	for (const double x : {-325.0, 325.0}) AddTrace(stand, Trace::Hands, {x, 100, -120}, {x, 100, 180}, 110); // boots
	AddTrace(stand, Trace::Oil, {-90, BaseTop, 60}, {160, BaseTop, 20}, 130, 0.8f);
	AddContact(stand, Point3(0), {700, 500});
}

void AddDripTray(Item& stand) {
	constexpr Point3 Tray{0, BaseTop, 165};
	const Side top{stand, Tray, Side::Top};
	const Outline rim = Rectangle(500, 150).Rounded(22).Coarse(0.8f);
	stand.Add(Metal, top.Put(Cutout(rim - rim.Grown(-6, true), 24, 2), Vec2(0)), Dull);
	top.Paint(rim, Dull, 3, Metal);
	top.Mark(Trace::Oil, {-50, 8}, {90, -10}, 130);
}

void AddColumn(Item& stand) {
	constexpr double Joint = 470; // where the upper tube slides in the lower one
	stand.Add(Enamel, SoftBox({-48, BaseTop, -48}, {48, Joint, 48}, 8), Frame);
	stand.Add(Enamel, SoftBox({-42, Joint - 10, -42}, {42, 904, 42}, 6), Column);
	stand.Add(Enamel, Bar({0, Joint, 0}, {104, 26, 100}, 5), Frame * 0.9f);
	stand.Add(Enamel, Bar({0, BaseTop + 5, -60}, {380, 12, 270}, 3), Frame);
	for (const double x : {-160.0, 160.0})
		for (const double z : {-165.0, 48.0}) stand.Add(Metal, Hexagon({x, BaseTop + 11, z}, Y, 22, 11), Bright);
	const Skin gusset =
		Plate(Outline({{40, BaseTop}, {180, BaseTop}, {180, BaseTop + 32}, {62, 290}, {40, 290}}), 12, 2);
	for (const float turn : {0.f, 90.f, 180.f}) stand.Add(Enamel, Placed(gusset, Point3(0), {0, turn, 0}), Frame);

	for (const Side& side : {Side{stand, X * 42.0, Side::PlusX}, Side{stand, X * -42.0, Side::MinusX}}) {
		for (const float y : {560.f, 620.f, 680.f, 740.f}) {
			side.Paint(Circle(19, {0, y}, 14), Dull * 0.8f, 0.3); // where the pin has scraped
			side.Paint(Circle(15, {0, y}, 14), Coal * 0.4f, 0.6);
		}
		side.Mark(Trace::Oil, {6, 890}, {6, 810}, 30, 0.7f); // grease from the bearing
	}
	stand.Add(Metal, Hose({{-60, 500, 0}, {78, 500, 0}, {92, 492, 0}, {98, 440, 0}}, 13), Bright); // the pin
	AddTrace(stand, Trace::Knocks, {0, 150, 48}, {0, 480, 48}, 110, 0.7f);
}

/// The bearing on the column, with the worm gear that turns the engine. It is seen from as near as the engine.
void AddHead(Item& stand) {
	constexpr Point3 Middle{0, Axis, 0};
	stand.Add(Casting,
			  Turned({{0, 25},
					  {54, 25},
					  {56, 27},
					  {56, 36},
					  {47, 41},
					  {45, 46},
					  {45, 88},
					  {48, 94},
					  {62, 100},
					  {65, 104},
					  {65, 124}},
					 Middle, -Z, 32),
			  Column);
	stand.Add(
		Metal,
		Turned({{0, 125}, {66, 125}, {67, 127}, {67, 133}, {64, 136}, {26, 138}, {22, 148}, {0, 149}}, Middle, -Z, 32),
		Dull);
	for (const Vec2 bolt : OnCircle(6, 52, 90))
		stand.Add(Metal, Hexagon(Middle + Point3(bolt, -136), -Z, 11, 7), Graphite * 1.5f);
	stand.Add(Metal, Turned({{5, 0}, {5, 6}, {2.5, 8}, {3.5, 13}, {0, 16}}, Middle + Point3{0, 44, -66}, Y, 8),
			  Brass); // for grease

	// Bolted to a plate on the column.
	stand.Add(Enamel, Bar({0, 906, -24}, {108, 14, 128}, 3), Column);
	stand.Add(Enamel, Bar({0, 892, -24}, {108, 12, 128}, 2), Column);
	stand.Add(Enamel, SidePlate(Outline({{-40, 820}, {-40, 887}, {-86, 887}, {-86, 876}}), 0, 10, 2), Column);
	for (const double x : {-45.0, 45.0}) {
		stand.Add(Metal, Hexagon({x, 913, -72}, Y, 13, 7), Bright);
		stand.Add(Metal, Hexagon({x, 886, -72}, -Y, 13, 9), Bright);
	}
}

void AddCrank(Item& stand) {
	constexpr Point3 Worm{0, Axis - 68, -114}, Grip = Worm + Point3{0, -52, -50};
	stand.Add(Enamel, Rod(Worm - X * 44.0, Worm + X * 44.0, 46, 20), Column);
	stand.Add(Metal, Rod(Worm - X * 50.0, Worm + X * 72.0, 16, 12), Bright);
	stand.Add(Metal, SidePlate(Hull({Worm.z, Worm.y}, 28, {Grip.z, Grip.y}, 18), 64, 8, 1.5), Dull);
	stand.Add(Plastic, Turned({{5, 0}, {7, 10}, {11.5, 42}, {11.5, 56}, {8, 66}, {0, 69}}, Grip + X * 68.0, X, 14),
			  Coal);
}

/// Around the flange: a disc with holes to lock it in.
void AddIndexPlate() {
	Item& rotor = NewFitting("Rotore_cavalletto");
	rotor.Add(Metal, Turned({{0, -22}, {89, -22}, {92, -19}, {92, 18}, {89.5, 21}, {0, 21}}, Point3(0), Z, 48),
			  Dull * 0.8f);
	for (const Side& side : {Side{rotor, Z * 21.0, Side::Front}, Side{rotor, Z * -22.0, Side::Back}})
		for (const Vec2 hole : OnCircle(12, 76)) side.Paint(Circle(11, hole, 10), Coal * 0.5f);
}

/// Along x from the flange, then forward to the swing arm's pivot.
void AddArm() {
	const float reach = glm::length(EngineModule1Spec::SilentBlock), end = reach + 30;
	Item& arm = NewFitting("Distanziale_motore");
	arm.Add(Enamel,
			Placed(Plate(Hull({0, 0}, 84, {end - 12, 0}, 46) + Rectangle(40, 44, {end - 14, 0}), 17, 1.5), Z * 30.0),
			Column);
	arm.Add(Enamel, Sleeve({end, 0, 85}, {14, 40, 124}, 2), Column);
	const auto addBolt = [&](Point3 at, Point3 axis, double across) {
		arm.Add(Metal, Turned({{0.8 * across, 0}, {0.8 * across, 1}, {0.75 * across, 1.5}, {0, 1.5}}, at, axis, 20),
				Dull * 0.8f);
		arm.Add(Metal, Hexagon(at + axis * 1.5, axis, across, 0.35 * across), Dull);
	};
	for (const Vec2 bolt : OnCircle(3, 28)) addBolt(Point3(bolt, 38.5), Z, 13);
	for (const double z : {50.0, 130.0}) addBolt({end + 8.5, 0, z}, X, 15);
}

} // namespace

void AddEngineStand() {
	Item& stand = NewFitting("STATION_cavalletto_motore");
	AddBase(stand);
	AddDripTray(stand);
	AddColumn(stand);
	AddHead(stand);
	AddCrank(stand);
	AddIndexPlate();
	AddArm();
}

} // namespace Torvella::Models::Stations
