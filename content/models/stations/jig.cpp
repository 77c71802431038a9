#include "hardware.h"
#include "tools.h"

/// The frame jig: two beams along z on legs, with four measuring pins on a rail between them.
namespace Torvella::Models::Stations {

namespace {

constexpr Colour JigBlue{0.27f, 0.42f, 0.62f};
constexpr double BeamX = 350, BeamY = 350, BeamHalf = 66, Deck = BeamY + BeamHalf; // with their skin

void AddHoles(const Side& side, float y) {
	for (float x = -1000; x <= 1000; x += 100) side.Paint(Circle(24, {x, y}, 8), Coal);
}

void AddScale(const Side& side) {
	side.Paint(Rectangle(2100, 34, {0, 32}), Ivory);
	for (int mark = 0; mark <= 80; ++mark) {
		const float x = -1000 + 25 * float(mark), length = mark % 4 ? 8 : 16;
		side.Paint(Rectangle(3, length, {x, 49 - length / 2}), Coal, 1);
		if (mark % 20 == 0) side.Write(std::to_string(mark * 5 / 2), {x, 24}, 12, Coal);
	}
}

void AddBeam(Item& jig, double x) {
	jig.Add(Enamel, Sleeve({x, BeamY, 0}, {120, 120, 2200}, 8), JigBlue);
	jig.Add(Metal, Bar({x, Deck + 2, 0}, {96, 10, 2180}), Dull); // planed
	AddHoles({jig, {x, Deck + 7, 0}, {90, 90, 0}}, 0);
	const Side outside{jig, {x + std::copysign(BeamHalf + 0.1, x), BeamY, 0}, x > 0 ? Side::PlusX : Side::MinusX};
	AddHoles(outside, -22);
	AddScale(outside);
	outside.Chips({-1080, -54}, {1080, -54}, 18);
	for (const Side& end : {Side{jig, {x, BeamY, 1106.1}, Side::Front}, Side{jig, {x, BeamY, -1106.1}, Side::Back}})
		end.Panel({0, 0}, {104, 104}, 5, Yellow).Screws({72, 72}, 15);
	AddShadow(jig, X * x, {100, 2000}, 380, 0.36f);
}

void AddTrestle(Item& jig, double z) {
	const Outline half({{0, 300}, {0, 215}, {235, 215}, {330, 130}, {350, 56}, {450, 56}, {405, 300}});
	jig.Add(Enamel, Placed(Plate((half + half.MirroredX()).Rounded(0.5f, 40), 90, 7), Z * z), JigBlue * 0.85f);
	for (const double x : {-400.0, 400.0}) {
		jig.Add(Metal, Turned({{62, 0}, {62, 10}, {14, 24}, {12, 58}}, {x, 0, z}, Y, 12), Dull * 0.7f);
		jig.Add(Metal, Hexagon({x, 38, z}, Y, 40, 16), Bright);
		AddShadow(jig, {x, 0, z}, {90, 90}, 110, 0.6f);
	}
}

/// On a carriage, with a laser on top.
void AddPin(Item& jig, double z) {
	const Point3 foot{0, Deck, z};
	jig.Add(Enamel, Bar(foot + Y * 4.0, {150, 44, 130}, 6), Graphite);
	jig.Add(Enamel, Turned({{52, 26}, {36, 46}, {35, 196}, {26, 198}}, foot, Y, 12), Yellow);
	jig.Add(Metal, Turned({{27, 196}, {27, 326}}, foot, Y, 12), Bright);
	for (const double y : {240.0, 280.0}) jig.Add(Metal, Turned({{27.6, y}, {27.6, y + 4}}, foot, Y, 12), Graphite);
	jig.Add(Enamel, Bar({0, 757, z}, {60, 42, 76}, 6), Yellow);
	Side{jig, {0, 760, z + 38}, Side::Front}.Pilot({0, 0}, {1, 0.15f, 0.1f});
	jig.Add(Metal, Rod(foot + Point3{30, 184, 0}, foot + Point3{62, 184, 0}, 11, 6), Bright);
	jig.Add(Enamel, Rod(foot + Point3{58, 184, 0}, foot + Point3{76, 184, 0}, 40, 7), Coal);
}

/// Grips the frame's sill.
void AddClamp(Item& jig, double x, double z) {
	const Point3 foot{x, Deck + 7, z};
	const Vec3 turn{0, x > 0 ? 180 : 0, 0};
	const Outline body({{-44, 0},
						{44, 0},
						{44, 16},
						{8, 30},
						{8, 84},
						{92, 84},
						{92, 104},
						{6, 104},
						{6, 150},
						{96, 150},
						{96, 180},
						{-34, 180}});
	jig.Add(Enamel, Placed(Plate(body, 54, 4), foot, turn), Dull * 0.7f);
	jig.Add(Metal, Placed(Rod({70, 116, 0}, {70, 236, 0}, 15, 8), foot, turn), Bright);
	jig.Add(Metal, Placed(Hose({{40, 226, -56}, {100, 226, 56}}, 10, 6), foot, turn), Bright);
}

void AddJack(Item& jig) {
	constexpr Point3 Foot{200, Deck, 500};
	jig.Add(Metal, Bar({170, Deck - 2, 500}, {300, 14, 170}), Dull);
	jig.Add(Enamel, Bar(Foot + Point3{0, 14, 16}, {110, 20, 140}, 6), ToolRed);
	jig.Add(Enamel, Turned({{43, 20}, {43, 204}, {30, 216}, {17, 218}}, Foot, Y, 14), ToolRed);
	jig.Add(Metal, Rod(Foot + Y * 316.0, Foot + Y * 334.0, 54), Dull);
	jig.Add(Metal, Rod(Foot + Point3{0, 20, 64}, Foot + Point3{0, 84, 64}, 22), Bright);
	jig.Add(Enamel, Hose({Foot + Point3{0, 80, 54}, Foot + Point3{40, 200, 300}}, 17), ToolRed);
}

} // namespace

void AddJig() {
	Item& jig = NewFitting("STATION_banco_dima");
	for (const double x : {-BeamX, BeamX}) {
		AddBeam(jig, x);
		for (const double z : {-600.0, 150.0}) AddClamp(jig, x, z);
	}
	for (const double z : {-900.0, 0.0, 900.0}) jig.Add(Enamel, Sleeve({0, BeamY, z}, {600, 100, 100}, 6), JigBlue);
	for (const double z : {-900.0, 900.0}) AddTrestle(jig, z);
	Side{jig, {0, BeamY - 6, 954.8}, Side::Front}.Label("BANCO DIMA", {0, 0}, {330, 56});
	jig.Add(Metal, Bar({0, Deck - 20, 0}, {80, 36, 1880}, 4), Dull);
	for (const double z : {-900.0, -300.0, 300.0, 900.0}) AddPin(jig, z);
	AddJack(jig);
	Hammer(0.8f).AddTo(jig, [](Skin skin) { return Laid(std::move(skin), {-350, Deck + 7, 560}, 6); });
	AddWelder(jig);
}

} // namespace Torvella::Models::Stations
