#include "hardware.h"
#include "tools.h"

/// The frame jig: two beams along z on legs, with four measuring towers on a rail between them.
namespace Torvella::Models::Stations {

namespace {

constexpr Colour Bed = MachineGreen * 1.08f, Iron{0.33f, 0.35f, 0.35f};
constexpr Colour Ground{0.52f, 0.58f, 0.635f}; // bluish, or the warm lamp would make it beige
constexpr double BeamX = 350, BeamY = 350, BeamHalf = 66, Deck = BeamY + BeamHalf; // with their skin
constexpr double Planed = Deck + 14;                                               // the top of the rails on them
constexpr double Jaw = 98, Gripped = 34; // a clamp's jaw above its foot; the tube on it
constexpr double FrontClamps = 150;      // z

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

/// A screw jack on a carriage, with a laser on top.
void AddTower(Item& jig, double z, double nutY) {
	const Point3 foot{0, Deck, z};
	jig.Add(Casting, Bar(foot + Y * 2.0, {170, 40, 130}, 6), Iron);
	for (const double x : {-64.0, 64.0}) jig.Add(Metal, Hexagon(foot + Point3{x, 22, 42}, Y, 22, 12), Dull);
	jig.Add(Casting, Turned({{54, 22}, {52, 34}, {39, 46}, {35, nutY - 14}, {42, nutY - 10}, {42, nutY}}, foot, Y, 12),
			Iron);
	jig.Add(Metal, Hexagon(foot + Y * nutY, Y, 80, 28), Dull);
	jig.Add(Metal, Hose({foot + Point3{-100, nutY + 13, z / 16}, foot + Point3{100, nutY + 13, -z / 16}}, 13, 6),
			Bright);
	jig.Add(Metal, Spindle(foot + Y * (nutY + 26), foot + Y * 326.0, 53, 15, 10), Dull * 1.05f);
	jig.Add(Metal, Turned({{26, 308}, {35, 316}, {35, 358}, {30, 363}, {13, 363}, {4, 396}, {0, 396}}, foot, Y, 12),
			Dull);
	jig.Add(Metal, Rod({0, 760, z + 26}, {0, 760, z + 50}, 20, 8), Brass);
	AddTrace(jig, Trace::Oil, foot + Y * nutY, foot + Y * (nutY - 50), 75, 0.7f);
}

/// Grips a tube that lies on its jaw.
void AddClamp(Item& jig, double x, double z) {
	const Point3 foot{x, Planed, z};
	const Vec3 turn{0, x > 0 ? 180 : 0, 0};
	// clang-format off
	const Outline body({{-56, 0},  {56, 0},   {56, 18},  {14, 30},  {14, 66},   {92, 76},  {92, 98}, {10, 98},
						{10, 146}, {96, 146}, {96, 178}, {10, 184}, {-30, 156}, {-34, 30}, {-56, 18}});
	// clang-format on
	jig.Add(Casting, Placed(Plate(body, 50, 5), foot, turn), Oxide);
	jig.Add(Metal, Placed(Rod({68, 136, 0}, {68, 236, 0}, 19, 8), foot, turn), Dull);
	jig.Add(Metal, Placed(Rod({68, Jaw + Gripped, 0}, {68, Jaw + Gripped + 10, 0}, 40, 8), foot, turn), Dull);
	jig.Add(Metal, Placed(Hose({{68 - z / 14, 226, -60}, {68 + z / 14, 226, 60}}, 11, 6), foot, turn), Dull);
	AddTrace(jig, Trace::Spatter, foot - Z * 60.0, foot + Z * 130.0, 190, 0.8f);
}

/// A front fork to be straightened: its steering tube in one clamp, a spacer on its axle in the other.
void AddFork(Item& jig) {
	constexpr Point3 Crown{150, Planed + Jaw + Gripped / 2, FrontClamps}, Axle{-282, Crown.y, Crown.z};
	constexpr double HalfTrack = 66;
	constexpr Colour Paint{0.24f, 0.42f, 0.58f};
	jig.Add(Metal, Rod(Crown, Crown + X * 170.0, Gripped, 8), Bright);
	jig.Add(Enamel, Bar(Crown, {46, 46, 2 * HalfTrack + 44}, 12), Paint);
	for (const double z : {-HalfTrack, HalfTrack}) {
		jig.Add(Metal, Rod(Crown + Z * z, Crown + Point3{-200, 0, z}, 26, 8), Bright);
		jig.Add(Enamel, Hose({Crown + Point3{-190, 0, z}, Axle + Z * z}, 40, 8), Paint);
	}
	jig.Add(Metal, Rod(Axle - Z * HalfTrack, Axle + Z * HalfTrack, Gripped, 8), Dull);
}

void AddJack(Item& jig) {
	constexpr Point3 Foot{200, Deck, 500};
	jig.Add(Metal, Bar({170, Deck - 2, 500}, {240, 14, 190}), Blued);
	jig.Add(Casting, Bar(Foot + Point3{0, 14, 16}, {110, 20, 140}, 6), Oxide);
	jig.Add(Enamel, Turned({{43, 20}, {43, 180}}, Foot, Y, 14), Oxide);
	jig.Add(Metal, Hexagon(Foot + Y * 180.0, Y, 84, 30), Blued);
	jig.Add(Metal, Rod(Foot + Y * 316.0, Foot + Y * 334.0, 54), Blued);
	jig.Add(Metal, Rod(Foot + Point3{0, 20, 64}, Foot + Point3{0, 84, 64}, 22), Dull);
	jig.Add(Metal, Hose({Foot + Point3{0, 80, 54}, Foot + Point3{-30, 170, 320}}, 17), Blued);
	AddTrace(jig, Trace::Oil, Foot, Foot + Z * 70.0, 110);
	AddTrace(jig, Trace::Knocks, Foot + Y * 60.0, Foot + Y * 160.0, 120, 0.6f);
}

/// A tray under the beams, with an offcut of tube.
void AddTray(Item& jig) {
	constexpr double Level = 296;
	jig.Add(Metal, Bar({0, Level - 3, 450}, {570, 6, 810}, 1), Dull * 0.85f);
	AddTrace(jig, Trace::Rust, {-200, Level, 760}, {-120, Level, 300}, 170, 0.55f);
	AddTrace(jig, Trace::Filings, {190, Level, 780}, {120, Level, 700}, 160, 0.7f);
	jig.Add(Metal, Rod({-240, Level + 16, 720}, {-110, Level + 16, 420}, 32), Dull);
}

void AddLeftLying(Item& jig) {
	Hammer(0.8f).AddTo(jig, [](Skin skin) { return Laid(std::move(skin), {-350, Planed, 560}, 9); });
	Pliers(220, Oxide).AddTo(jig, [](Skin skin) { return Laid(std::move(skin), {350, Planed, 760}, -18); });
	AddTrace(jig, Trace::Rust, {BeamX, Planed, 380}, {BeamX + 40, Planed, 470}, 120, 0.7f);
	AddTrace(jig, Trace::Rust, {-BeamX, Planed, 1020}, {-BeamX - 50, BeamY, 1080}, 110, 0.7f);
	AddTrace(jig, Trace::Spatter, {BeamX, Planed, 860}, {200, Deck, 900}, 170, 0.7f);
}

} // namespace

void AddJig() {
	Item& jig = NewFitting("STATION_banco_dima");
	for (const double x : {-BeamX, BeamX}) {
		AddBeam(jig, x);
		for (const double z : {-600.0, FrontClamps}) AddClamp(jig, x, z);
	}
	for (const double z : {-900.0, 0.0, 900.0}) jig.Add(Casting, Sleeve({0, BeamY, z}, {600, 100, 100}, 6), Bed);
	for (const double z : {-900.0, 900.0}) AddTrestle(jig, z);
	Side{jig, {0, BeamY - 4, 954.8}, Side::Front}.Sign("BANCO DIMA", {0, 0}, {380, 66}, 36);
	jig.Add(Metal, Bar({0, Deck - 20, 0}, {80, 36, 1880}, 4), Ground);
	for (const Vec2 tower : {Vec2(-900, 150), Vec2(-300, 120), Vec2(300, 150), Vec2(900, 120)})
		AddTower(jig, tower.x, tower.y);
	AddFork(jig);
	AddJack(jig);
	AddTray(jig);
	AddLeftLying(jig);
	AddWelder(jig);
}

} // namespace Torvella::Models::Stations
