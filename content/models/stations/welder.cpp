/*
 * Builds the welding set from simple shapes added straight to the jig's item, with the floor at
 * height 0. AddWelder adds the case, its front, the torch and the bottle in turn. Case and bottle
 * take their places from Middle and the half sizes, while the cables and the torch also use fixed
 * points that must be kept in step by hand.
 */
#include "hardware.h"

/// The welder beside the jig, in the jig's frame.
namespace Torvella::Models::Stations {

namespace {

constexpr Colour Case{0.27f, 0.35f, 0.42f};
// Moving this takes the case, wheels and bottle along, but not the fixed cable points in
// AddControls, nor From and Tip in AddTorch.
constexpr Point3 Middle{800, 300, -600};
constexpr double HalfWidth = 186, HalfDepth = 261, Lid = 611; // of its skin

void AddCase(Item& jig) {
	jig.Add(Enamel, Sleeve({Middle.x, 40, Middle.z}, {350, 80, 500}, 1), Coal);
	// Reaches from 60 up to Lid: centre 335.5, height 551. Its lowest 20 lie inside the base,
	// which ends at 80, so no gap shows.
	jig.Add(Enamel, Bar({Middle.x, (Lid + 60) / 2, Middle.z}, {2 * HalfWidth, Lid - 60, 2 * HalfDepth}, 15), Case);
	for (const Side& side :
		 {Side{jig, Middle + X * HalfWidth, Side::PlusX}, Side{jig, Middle - X * HalfWidth, Side::MinusX}}) {
		side.Label("TIG", {0, 215}, {490, 84}, Parchment * 0.9f, Coal);
		for (const float x : {-110.f, 110.f}) side.Louvres({x, 110}, 170, 6, Case);
		side.Moved({0, -35}, 0).Screws({460, 360});
		side.Mark(Trace::Knocks, {-240, -220}, {240, -220}, 140, 0.6f);
	}
	for (const double x : {-1.0, 1.0}) {
		// A wheel's height is half its diameter, so that it rests on the floor: 100 for 200 here,
		// 45 for 90 below.
		AddWheel(jig, {Middle.x + x * (HalfWidth + 26), 100, Middle.z - 190}, 200, 44);
		AddWheel(jig, {Middle.x + x * (HalfWidth + 16), 45, Middle.z + 200}, 90, 28);
	}
	const Side lid{jig, {Middle.x, Lid, Middle.z}, Side::Top};
	lid.Mark(Trace::Knocks, {-120, -200}, {130, -120}, 190, 0.9f);
	lid.Mark(Trace::Spatter, {150, -200}, {150, 60}, 200, 0.6f);
	for (const float x : {-130.f, -104.f}) // filler rods
		jig.Add(Metal, Hose({lid.At({x, -240}, 3), lid.At({-230 - x * 1.3f, 200}, 3)}, 5, 4), Copper);
	AddContact(jig, {Middle.x, 0, Middle.z}, {350, 500});
}

void AddControls(Item& jig) {
	const Side front{jig, Middle + Z * HalfDepth, Side::Front};
	const Side panel = front.Panel({0, 175}, {320, 200}, 4, Parchment);
	panel.Screws({296, 176});
	panel.Dial({-76, 16}, 96, "A", 120);
	// Nine marks, both ends included, as steps of 30 are exact in a float. Each is turned about
	// the origin first and moved to the knob's centre after; the other order would swing it away.
	for (float degrees = -30; degrees <= 210; degrees += 30)
		panel.Paint(Rectangle(12, 4, {54, 0}).Turned(degrees).Moved({72, 22}), Coal);
	panel.Knob({72, 22}, 56, Coal);
	panel.Switch({30, -62});
	panel.Switch({72, -62});
	panel.Pilot({116, -62}, {0.95f, 0.55f, 0.1f});
	front.Louvres({0, 30}, 280, 5, Case);
	front.Handle({-150, 288}, {150, 288});
	for (const float x : {-90.f, 90.f}) front.Knob({x, -150}, 38, x < 0 ? Coal : Oxide);

	// The earth lead to the jig's leg; the torch's hose up over the lid.
	jig.Add(Matt,
			Cable({front.At({90, -150}, 20),
				   front.At({96, -200}, 100),
				   {690, 8, -90},
				   {590, 8, 130},
				   {490, 60, 60},
				   {440, 280, 0}},
				  14),
			Coal);
	jig.Add(Metal, Bar({432, 305, 0}, {30, 90, 26}, 5), Copper);
	jig.Add(Matt,
			Cable({front.At({-90, -150}, 20),
				   front.At({-110, -190}, 110),
				   {1050, 30, -230},
				   {1070, 260, -430},
				   {1000, 600, -640},
				   {890, 632, -690},
				   {800, 622, -600}},
				  20),
			Coal);
}

/// At the end of the game's stiff lead, its nozzle in a holster on the jig's beam.
void AddTorch(Item& jig) {
	constexpr Point3 From{800, 620, -600}, Tip{500, 700, -200};
	// The prop at `rest` must stand on the lid. At 0.52 it is at x 644 and about 51 high; beyond
	// 0.62 it would pass the lid's edge at x 614.
	const Point3 way = glm::normalize(Tip - From), rest = glm::mix(From, Tip, 0.52);
	jig.Add(Enamel, Rod(Tip - way * 150.0, Tip + way * 6.0, 34), Oxide * 0.7f);
	jig.Add(Enamel, Hose({Tip + Point3{6, 50, -8}, Tip - Y * 20.0}, 17), Coal);
	// The profile climbs the outside, turns over the lip and comes down to the axis, which leaves
	// a cup. The nozzle ends 4 below its rim.
	jig.Add(Enamel, Turned({{14, -150}, {26, -128}, {30, -16}, {25, -16}, {0, -60}}, Tip, Y, 12), Graphite);
	jig.Add(Enamel, Hose({Tip - Y * 140.0, {Tip.x, 400, Tip.z}, {Tip.x - 24, 362, Tip.z}, {410, 356, Tip.z}}, 28, 6),
			Graphite);
	jig.Add(Metal, Rod({rest.x, Lid, rest.z}, rest, 12, 6), Bright);
}

void AddBottle(Item& jig) {
	constexpr Point3 Foot{Middle.x, 60, Middle.z - HalfDepth - 100};
	jig.Add(Enamel, Bar(Foot - Y * 8.0 + Z * 10.0, {260, 16, 220}, 4), Graphite);
	jig.Add(Enamel, Turned({{76, 0}, {86, 14}, {86, 740}}, Foot, Y, 18), Dull * 0.55f);
	jig.Add(Enamel, Turned({{86, 740}, {81, 785}, {62, 828}, {32, 856}, {24, 884}, {0, 884}}, Foot, Y, 18),
			{0.21f, 0.32f, 0.25f});
	jig.Add(Metal, Turned({{88, 480}, {88, 506}}, Foot, Y, 18), Dull);
	jig.Add(Metal, Rod(Foot + Y * 880.0, Foot + Y * 950.0, 30), Brass);
	jig.Add(Enamel, Rod(Foot + Y * 950.0, Foot + Y * 968.0, 58, 8), Coal);
	jig.Add(Metal, Rod(Foot + Y * 915.0, Foot + Point3{110, 915, 0}, 26), Brass);
	jig.Add(Metal, Rod(Foot + Point3{84, 958, -12}, Foot + Point3{84, 958, 12}, 62), Brass);
	Side{jig, Foot + Point3{84, 958, 12}, Side::Front}.Dial({0, 0}, 48, "", 70);
	jig.Add(Plastic, Turned({{87, 630}, {87, 710}}, Foot, Y, 18), Parchment);
	// Radius 87.5 keeps the letters just before the label at 87, which in turn stands 1 proud of
	// the bottle.
	jig.Add(Print, Bent(Typeset("ARGON", Script::Poster, 40, 125), 87.5, Foot + Y * 670.0), Coal);
	AddTrace(jig, Trace::Knocks, Foot + Y * 720.0, Foot + Y * 800.0, 260, 0.8f);
	AddTrace(jig, Trace::Rust, Foot + Point3{50, 520, 70}, Foot + Point3{40, 600, 70}, 90, 0.7f);
	jig.Add(Matt,
			Cable({Foot + Point3{108, 910, 0}, Foot + Point3{160, 830, 10}, Foot + Point3{150, 600, 30},
				   Foot + Point3{130, 470, 104}},
				  11),
			Coal);
}

} // namespace

void AddWelder(Item& jig) {
	AddCase(jig);
	AddControls(jig);
	AddTorch(jig);
	AddBottle(jig);
}

} // namespace Torvella::Models::Stations
