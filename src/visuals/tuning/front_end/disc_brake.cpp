/*
 * Models the disc brake and its hydraulics in millimetres, from the carrier on the hub to the pump
 * at the handlebar. Carrier and disc share their screw positions and DiscX0, so they fit together
 * when built with the same Ctx. The caliper and the lower hose start from a CaliperPlace, and the
 * pump hangs from the box of the lever, so each follows what it is mounted on.
 */
#include "engine/core/resources.h"
#include "visuals/tuning/front_end/layout.h"

namespace Torvella::AllodolaSim::AllodolaFrontEnd {

using namespace Engine;
using namespace AllodolaMaterials;

// clang-format off
static constexpr Finish
	BoltSteel   {"bulloneria_fe",         {0.35f, 0.36f, 0.38f}, 0.9f,  0.5f},
	DiscSteel   {"disco_inox",            {0.70f, 0.71f, 0.73f}, 0.95f, 0.62f},
	Titanium    {"pinza_titanio",         {0.36f, 0.37f, 0.39f}, 0.85f, 0.55f},
	SteelBraid  {"treccia_inox",          {0.62f, 0.63f, 0.66f}, 0.95f, 0.5f},
	BrakeFluid  {"olio_freni",            {0.70f, 0.52f, 0.12f}, 0,     0.8f},
	Glass       {"vetro_fe",              {0.82f, 0.86f, 0.88f}, 0.1f,  0.95f};
// clang-format on

/// Screws that hold the disc on its carrier, one on each spoke.
static constexpr int Screws = 6;
// HubCarrier and Disc both use this circle with ScrewAngle, at 30, 90, 150 degrees and so on,
// which keeps the screws in line with the holes.
static constexpr float ScrewCircle = 42; // mm, radius
static float ScrewAngle(int i) { return 30 + 60 * float(i); }

void HubCarrier(const Ctx& ctx) {
	ctx.Lathe(HubName, Axle(RimHalfW), Outwards, Ctx::Cylinder(30, 10), 40, Mat(FrontSatinAlu));
	for (int i = 0; i < Screws; ++i) {
		const Vec2 out = Polar(ScrewAngle(i), 1);
		// {out.y, -out.x} is `out` turned by a right angle, so the box lies along its spoke at
		// every angle.
		ctx.Box(HubName + "_razza", Beside(41, 36.f * out), {{Beside(0, out), Beside(0, {out.y, -out.x}), Outwards}},
				{8, 5, 3}, Mat(FrontSatinAlu));
		// The heads begin on the outer face of the disc, where Disc ends it.
		ctx.Lathe(HubName + "_vite", Beside(DiscX0 + DiscT, ScrewCircle * out), Outwards, Ctx::Cylinder(4.6f, 3.2f), 6,
				  Mat(BoltSteel));
	}
}

void Disc(const Ctx& ctx, float radius) {
	std::vector<Ctx::Hole> holes;
	for (int i = 0; i < Screws; ++i) holes.push_back({Polar(ScrewAngle(i), ScrewCircle), 3.3f});
	// Counted from the rim, so the rows move with the disc's size: 74, 82 and 90 mm for a radius
	// of 100. Each is turned 6.7 degrees further, a third of the 20 between holes, which makes
	// slanted lines.
	for (int ring = 0; ring < 3; ++ring) // three rows that cool it
		for (int j = 0; j < 18; ++j)
			holes.push_back({Polar(6.7f * float(ring) + 20 * float(j), radius - 26 + 8 * float(ring)), 2.6f});
	// Halfway between the screws, and at 58 mm from the axle whatever the disc's size.
	for (int i = 0; i < 6; ++i) holes.push_back({Polar(60 * float(i), 58), 6});
	ctx.HoledDisc(DiscName, DiscX0, DiscX0 + DiscT, 30, radius, 12, 4.5f, holes, Mat(DiscSteel));
}

void Caliper(const Ctx& ctx, const CaliperPlace& at) {
	const Vec3 radial = Beside(0, at.radial), tangential = Beside(0, at.tangential);
	const auto block = [&](const char* part, float out, Vec2 half, float x0, float x1, const Finish& finish) {
		ctx.SuperPrism(CaliperName + part, Beside(0, at.At(0, out)), tangential, radial, half, -x0, -x1, 4,
					   Mat(finish));
	};
	// The two halves leave 42.8 to 48.7 open for the disc, and the bridge spans them further out.
	// A thicker or shifted disc needs new numbers here.
	block("_interna", 0, {36, 16}, 37, 42.8f, Titanium);
	block("_esterna", 0, {38, 18}, 48.7f, 57.5f, Titanium);
	block("_ponte", 19, {30, 4.5f}, 37, 57.5f, FrontBlackAnodic);
	for (const float along : {-17.f, 17.f})
		ctx.Lathe(CaliperName + "_pistone", Beside(57.5f, at.At(along, 0)), Outwards, Ctx::Cylinder(9, 1.2f), 24,
				  Mat(FrontBlackAnodic));
	// Profile points are the distance along the axis, then the radius. Starting and ending at
	// radius 0 closes both ends.
	ctx.Lathe(CaliperName + "_spurgo", Beside(53, at.At(28, 16)), radial,
			  {{0, 0}, {0, 3}, {9, 3}, {9, 2}, {11, 2}, {11, 0}}, 12, Mat(BoltSteel));
	for (const float along : {-22.f, 22.f})
		ctx.Lathe(CaliperName + "_perno_radiale", Beside(60.5f, at.At(along, 14)), radial,
				  {{0, 0}, {0, 4}, {20, 4}, {20, 6.5f}, {25, 6.5f}, {25, 0}}, 6, Mat(BoltSteel));
}

void HoseLower(const Ctx& ctx, const CaliperPlace& caliper) {
	const Vec3 banjo = caliper.BanjoPoint();
	ctx.Lathe(HoseName + "_banjo", banjo, Outwards, Ctx::Cylinder(6, 6), 6, Mat(FrontChrome));
	// The first two points go with the caliper and the last two with the pivot, so the hose stays
	// joined when either is moved.
	ctx.Sweep(HoseName,
			  {banjo + Vec3(-6, 0, 0),
			   banjo + Vec3(-10, 14, 6),
			   {-60, 60, 92},
			   PivotOff + Vec3(-61, 20, -6),
			   PivotOff + Vec3(-61, 95, -34)},
			  3, 12, Mat(SteelBraid));
}

void Pump(const Ctx& ctx, const Box& lever, bool inShop) {
	const Vec3 half = lever.Size() / 2.f;
	const Vec3 edge = (lever.Centre() + Vec3(-half.x, half.y, 0) - ctx.c) * 1000.f; // the lever's inner top edge
	// A lever 0.12 m long and 0.03 m high, centred at 0.28, 0.79, -0.27 with ctx.c at zero, has
	// its edge at 220, 805, -270 and the pump at 226, 762, -288.
	const Vec3 at = edge + Vec3(6, -43, -18), cup = at + Vec3(30, -33, 6);
	const MaterialPtr clear = Resources::Load<Material>("Materials/Garage/vetro");
	const MaterialPtr black = Mat(FrontBlackAnodic);

	ctx.Lathe(PumpName, at, Forward, {{0, 0}, {0, 9}, {2, 11}, {52, 11}, {55, 9}, {55, 0}}, 28, black);
	ctx.Box(PumpName + "_attacco", at + Vec3(0, 16, 20), {Up, Forward, Right}, {16, 12, 10}, black);
	ctx.Box(PumpName + "_staffa_vaschetta", at + Vec3(15, -8, 6), {Right, Up, Forward}, {15, 2, 6}, black);
	ctx.Lathe(PumpName + "_vaschetta", cup, Up, Ctx::Cylinder(12, 22), 28, clear ? clear : Mat(Glass));
	// Raised by 0.5 mm and 1 mm slimmer than the cup, so that their surfaces do not coincide.
	ctx.Lathe(PumpName + "_olio", cup + Up * 0.5f, Up, Ctx::Cylinder(11, 13), 28, Mat(BrakeFluid));
	ctx.Lathe(PumpName + "_tappo", cup + Up * 22.f, Up, Ctx::Cylinder(12.5f, 4), 28, black);
	ctx.Sweep(PumpName + "_tubetto", {at + Vec3(30, -33, 2), at + Vec3(20, -43, -2), at + Vec3(4, -9, 8)}, 2.5f, 10,
			  black);
	// The upper hose belongs to a pump on the scooter only.
	if (inShop) return;
	const Vec3 from = at + Vec3(0, -10, 50), to = edge + Vec3(-40, 4, -35);
	ctx.Sweep(HoseName + "_alto", {from, at + Vec3(-8, -20, 62), (from + to) / 2.f + Vec3(-4, -14, 12), to}, 3, 12,
			  Mat(SteelBraid));
}

} // namespace Torvella::AllodolaSim::AllodolaFrontEnd
