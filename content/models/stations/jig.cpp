#include "hardware.h"

/// The frame jig: two beams along z on legs, with four measuring towers on a rail between them.
namespace Torvella::Models::Stations {

namespace {

constexpr Colour Bed = MachineGreen * 1.08f, Iron{0.25f, 0.27f, 0.27f}, Burnished{0.6f, 0.62f, 0.66f};
constexpr Colour Ground{0.44f, 0.49f, 0.54f}; // bluish, or the warm lamp would make it beige
constexpr double BeamX = 350, BeamY = 350, BeamHalf = 66, Deck = BeamY + BeamHalf; // with their skin
constexpr double Planed = Deck + 14;                                               // the top of the rails on them
constexpr double Gripped = Planed + 92;                                            // the axis of a tube in a clamp
constexpr double Sight = 760; // the height of the game's laser lines

void AddScale(const Side& side) {
	side.Paint(Rectangle(2100, 26, {0, 30}), Parchment * 0.8f);
	for (int mark = 0; mark <= 80; ++mark) {
		const float length = mark % 4 ? 9 : 20;
		side.Paint(Rectangle(4, length, {-1000 + 25 * float(mark), 43 - length / 2}), Coal, 1);
	}
}

void AddBeam(Item& jig, double x) {
	jig.Add(Casting, Sleeve({x, BeamY, 0}, {120, 120, 2200}, 8), Bed);
	jig.Add(Casting, Bar({x, BeamY - 62, 0}, {168, 22, 2200}, 6), Bed); // its lower flange
	for (const double way : {-1.0, 1.0})                                // two ways with a T-slot between them
		jig.Add(Metal, Bar({x + way * 39, Planed - 10, 0}, {58, 20, 2226}, 2.5), Ground);
	Side{jig, {x, Deck, 0}, Side::Top}.Paint(Rectangle(30, 2200), Coal * 0.6f);

	const Side outside{jig, {x + std::copysign(BeamHalf + 0.1, x), BeamY, 0}, x > 0 ? Side::PlusX : Side::MinusX};
	AddScale(outside);
	for (float along = -900; along <= 900; along += 300)
		jig.Add(Casting, outside.Put(Cutout(Rectangle(22, 66), 15, 5), {along, -22}), Bed);
	for (const Side& end : {Side{jig, {x, BeamY, 1106.1}, Side::Front}, Side{jig, {x, BeamY, -1106.1}, Side::Back}}) {
		for (const float across : {-30.f, 30.f})
			jig.Add(Metal, Hexagon(end.At({across, 0}), end.At({0, 0}, 1) - end.origin, 27, 14), Blued);
		end.Mark(Trace::Knocks, {-60, -50}, {60, -50}, 130, 0.7f);
	}
}

void AddTrestle(Item& jig, double z) {
	const Outline half({{0, 300}, {0, 215}, {235, 215}, {330, 130}, {350, 56}, {450, 56}, {405, 300}});
	jig.Add(Casting, Placed(Plate((half + half.MirroredX()).Rounded(0.5f, 40), 90, 7), Z * z), Bed * 0.9f);
	for (const double x : {-400.0, 400.0}) {
		jig.Add(Casting, Turned({{62, 0}, {62, 14}, {22, 24}, {12, 58}}, {x, 0, z}, Y, 12), Iron);
		jig.Add(Metal, Hexagon({x, 38, z}, Y, 40, 16), Blued);
		AddTrace(jig, Trace::Rust, {x, 0, z}, {x, 40, z}, 110, 0.55f);
		AddContact(jig, {x, 0, z}, {84, 84});
	}
}

/// A plain spindle in a column on a carriage; its head carries a laser.
void AddTower(Item& jig, double z) {
	constexpr double Collar = 150;
	const Point3 foot{0, Deck, z};
	jig.Add(Casting, Bar(foot + Y * 2.0, {170, 40, 130}, 6), Bed * 0.7f);
	for (const double x : {-64.0, 64.0}) jig.Add(Metal, Hexagon(foot + Point3{x, 22, 42}, Y, 22, 12), Burnished);
	jig.Add(Casting, Turned({{54, 22}, {52, 34}, {40, 48}, {35, Collar}}, foot, Y, 14), Bed * 0.7f);
	jig.Add(Metal,
			Turned({{35, 0}, {41, 2}, {41, 22}, {27, 26}, {27, 164}, {32, 167}, {32, 208}, {26, 216}, {0, 216}},
				   foot + Y * Collar, Y, 14),
			Burnished);
	AddTrace(jig, Trace::Oil, foot + Y * Collar, foot + Y * (Collar - 50), 75, 0.7f);
}

/// Each of the game's laser lines leaves a lens in a tower's head and ends on a target, which an arm holds out.
void AddSight(Item& jig, double z) {
	constexpr double Length = 450, Below = 26;
	const Point3 head{0, Sight, z}, target = head + Z * Length;
	jig.Add(Metal, Rod(head + Z * 26.0, head + Z * 50.0, 20, 6), Brass);
	jig.Add(Enamel, Rod(head - Y * Below, target - Y * Below, 18, 4), Burnished);
	jig.Add(Enamel, Bar(target - Y * 8.0, {34, 48, 4}, 0), Ivory * 0.7f);
}

/// A block whose cap is bolted down on a tube; `degrees` turns its bore away from z.
void AddClamp(Item& jig, double x, double z, float degrees = 0) {
	constexpr float Bore = Gripped - Planed;
	const auto add = [&](Surface surface, Skin skin, Colour colour) {
		jig.Add(surface, Placed(std::move(skin), {x, Planed, z}, {0, degrees, 0}), colour);
	};
	const Outline half({{0, 0},
						{64, 0},
						{64, 18},
						{40, 28},
						{40, Bore - 26},
						{54, Bore - 18},
						{54, Bore + 16},
						{28, Bore + 18},
						{16, Bore + 32},
						{0, Bore + 32}});
	add(Casting, Plate(half + half.MirroredX(), 54, 4), Iron);
	for (const double way : {-1.0, 1.0}) add(Metal, Hexagon({way * 40, Bore + 16, 0}, Y, 20, 14), Blued);
	AddTrace(jig, Trace::Spatter, {x, Planed, z - 60}, {x, Planed, z + 130}, 150, 0.6f);
}

/// A front fork to be straightened, along the near beam where nothing hides it: its steering tube in one clamp, its
/// axle in another.
void AddFork(Item& jig) {
	constexpr Point3 Crown{BeamX + 10, Gripped, 430};
	constexpr double HalfTrack = 78, Leg = 540, Stem = 330;
	constexpr Colour Paint{0.15f, 0.35f, 0.56f};
	jig.Add(Metal, Turned({{0, 0}, {17, 0}, {17, Stem - 44}, {27, Stem - 40}, {27, Stem}}, Crown - Z * Stem, Z, 12),
			Bright);
	const Outline yoke = Circle(62, {-HalfTrack, 0}, 12) + Circle(62, {HalfTrack, 0}, 12) + Circle(70, Vec2(0), 12) +
						 Rectangle(2 * HalfTrack, 38);
	jig.Add(Enamel, Placed(Plate(yoke, 46, 5), Crown), Paint);
	for (const double x : {-HalfTrack, HalfTrack}) {
		const Point3 top = Crown + X * x;
		jig.Add(Metal, Turned({{0, -32}, {16, -30}, {16, 220}}, top, Z, 12), Bright);
		jig.Add(Plastic, Turned({{16, 190}, {25, 196}, {25, 218}}, top, Z, 12), Coal);
		jig.Add(Enamel, Turned({{26, 216}, {26, 250}, {22, 260}, {21, Leg - 60}, {13, Leg - 10}}, top, Z, 12), Paint);
		jig.Add(Enamel, Rod(top + Point3{-12, 0, Leg}, top + Point3{12, 0, Leg}, 44, 12), Paint);
	}
	const Point3 axle = Crown + Z * Leg, reach = X * (HalfTrack + 30);
	jig.Add(Metal, Rod(axle - reach, axle + reach, 20, 8), Bright);
	AddClamp(jig, Crown.x, Crown.z - 200);
	AddClamp(jig, axle.x, axle.z, 90);
}

void AddJack(Item& jig) {
	constexpr Point3 Foot{200, Deck, 500};
	constexpr Colour Paint{0.29f, 0.17f, 0.14f};
	jig.Add(Metal, Bar({170, Deck - 2, 500}, {240, 14, 190}), Blued);
	jig.Add(Casting, Bar(Foot + Point3{0, 14, 16}, {110, 20, 140}, 6), Paint);
	jig.Add(Enamel, Turned({{43, 20}, {43, 180}}, Foot, Y, 14), Paint);
	jig.Add(
		Metal,
		Turned({{43, 180}, {45, 182}, {45, 206}, {19, 212}, {19, 312}, {28, 316}, {28, 332}, {0, 334}}, Foot, Y, 14),
		Burnished);
	jig.Add(Metal, Rod(Foot + Point3{0, 20, 64}, Foot + Point3{0, 84, 64}, 22, 6), Burnished);
	AddTrace(jig, Trace::Oil, Foot, Foot + Z * 70.0, 110);
	AddTrace(jig, Trace::Knocks, Foot + Y * 60.0, Foot + Y * 160.0, 120, 0.6f);
}

/// A tray under the beams.
void AddTray(Item& jig) {
	constexpr double Level = 296;
	jig.Add(Metal, Bar({0, Level - 3, 450}, {570, 6, 810}, 1), Blued);
	AddTrace(jig, Trace::Rust, {-200, Level, 760}, {-120, Level, 300}, 170, 0.55f);
	AddTrace(jig, Trace::Filings, {190, Level, 780}, {120, Level, 700}, 160, 0.7f);
}

void StainWays(Item& jig) {
	AddTrace(jig, Trace::Rust, {BeamX, Planed, 380}, {BeamX + 40, Planed, 470}, 120, 0.7f);
	AddTrace(jig, Trace::Rust, {-BeamX, Planed, 1020}, {-BeamX - 50, BeamY, 1080}, 110, 0.7f);
	AddTrace(jig, Trace::Spatter, {BeamX, Planed, 860}, {200, Deck, 900}, 170, 0.7f);
}

} // namespace

void AddJig() {
	Item& jig = NewFitting("STATION_banco_dima");
	for (const double x : {-BeamX, BeamX}) AddBeam(jig, x);
	for (const double z : {-900.0, 0.0, 900.0})
		jig.Add(Casting, Sleeve({0, BeamY, z}, {600, 100, 100}, 6), Bed * 0.85f);
	for (const double z : {-900.0, 900.0}) AddTrestle(jig, z);
	Side{jig, {0, BeamY - 4, 954.8}, Side::Front}.Sign("BANCO DIMA", {0, 0}, {380, 66}, 36);
	jig.Add(Metal, Bar({0, Deck - 20, 0}, {80, 36, 1880}, 4), Ground);
	for (const double z : {-900.0, -300.0, 300.0, 900.0}) AddTower(jig, z), AddSight(jig, z);
	AddFork(jig);
	AddJack(jig);
	AddTray(jig);
	StainWays(jig);
	AddWelder(jig);
}

} // namespace Torvella::Models::Stations
