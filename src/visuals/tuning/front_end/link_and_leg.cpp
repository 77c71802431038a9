/*
 * Builds the fork leg and the link between leg, axle and shock absorber, the link either cast or
 * milled. Both links take the same outline and the same pins from the helpers here, so a change to
 * the three ends moves body, bosses and pins together. The milled one is layered outwards from a
 * thin plate, with a raised edge, bosses and a rib on it, and carries the caliper's bracket.
 */
#include "visuals/tuning/front_end/layout.h"

namespace Torvella::AllodolaSim::AllodolaFrontEnd {

using namespace Engine;
using namespace AllodolaMaterials;

// clang-format off
static constexpr Finish
	MilledAlu  {"alluminio_fresato",     {0.55f, 0.56f, 0.59f}, 1,     0.6f},
	BlackPaint {"forcella_nera",         {0.06f, 0.06f, 0.07f}, 0.35f, 0.45f},
	PinSteel   {"acciaio_perni",         {0.66f, 0.67f, 0.70f}, 0.95f, 0.65f},
	DarkSteel  {"seeger_brunito",        {0.12f, 0.12f, 0.13f}, 0.8f,  0.5f};
// clang-format on

static constexpr Vec2 LinkEnds[] = {LinkPivot, LinkAxle, LinkEye};

void Leg(const Ctx& ctx) {
	constexpr float TopMm = 350, WheelMm = 207, Slope = 0.943f; // where it goes into the steering tube
	// Height left over, 350 - (40 + 207) = 103, divided by the axis' share of height: about 109
	// along the leg.
	const float length = (TopMm - (PivotOff.y + WheelMm)) / Slope;
	ctx.Lathe(LegName, PivotOff - Vec3(LegX, 0, 0), {0, Slope, -0.334f},
			  {{0, 0}, {0, 8}, {4, LegR}, {length - 4, LegR}, {length, 8}, {length, 0}}, 28, Mat(BlackPaint));
	ctx.Lathe(LegName + "_boss", PivotOff - Vec3(LinkX1, 0, 0), Outwards, Ctx::Cylinder(15, 20), 28, Mat(BlackPaint));
}

static Outline LinkOutline() {
	Outline rings;
	Circle(rings, LinkPivot, 16, 40);
	Circle(rings, LinkAxle, 17, 40);
	Circle(rings, LinkEye, 12, 32);
	return Hull(rings);
}

static void Pins(const Ctx& ctx, bool circlips) {
	for (const Vec2 end : LinkEnds) {
		const bool longOne = end == LinkEye; // it carries the shock absorber as well
		const float radius = end == LinkAxle ? 7 : 6;
		ctx.Lathe(LinkName + "_perno", Beside(LinkX0, end), Outwards, Ctx::Cylinder(radius, longOne ? 28 : 9.5f), 24,
				  Mat(PinSteel));
		if (!circlips) continue;
		// The ring begins 0.2 inside the pin's surface, so that no gap shows between them.
		const float in = radius - 0.2f, out = radius + 2.2f;
		ctx.Lathe(LinkName + "_seeger", Beside(longOne ? 85.5f : 66.8f, end), Outwards,
				  {{0, in}, {0, out}, {0.8f, out}, {0.8f, in}}, 24, Mat(DarkSteel));
	}
}

void LinkStock(const Ctx& ctx) {
	ctx.Extrude(LinkName, LinkOutline(), LinkX0, LinkX1, Mat(CastIron));
	Pins(ctx, false);
}

void LinkCnc(const Ctx& ctx, const CaliperPlace& caliper) {
	// The plate ends at 63; edge, bosses and rib all stand on it and finish level at 66.
	constexpr float Floor = 63; // of the pockets milled into it
	ctx.Extrude(LinkName, LinkOutline(), LinkX0, Floor, Mat(MilledAlu));
	ctx.Frame(LinkName + "_cornice", LinkOutline(), 4, Floor, LinkX1, Mat(FrontSatinAlu));
	for (const Vec2 end : LinkEnds)
		ctx.Lathe(LinkName + "_bossolo", Beside(Floor, end), Outwards, Ctx::Cylinder(end == LinkEye ? 12 : 15, 3), 32,
				  Mat(FrontSatinAlu));

	const Vec2 along = Normalise(LinkAxle - LinkPivot), across{-along.y, along.x},
			   middle = (LinkPivot + LinkAxle) / 2.f;
	// Half diagonals of a rib 6 wide along the link and 26 across it. Extrude needs its corners in
	// order round the edge, hence a, b, -a, -b.
	const Vec2 a = along * 3.f + across * 13.f, b = along * 3.f - across * 13.f;
	ctx.Extrude(LinkName + "_nervatura", {middle + a, middle + b, middle - a, middle - b}, Floor, LinkX1,
				Mat(FrontSatinAlu));
	Pins(ctx, true);

	// The outer points follow CaliperR, so the bracket stretches when the caliper moves out for a
	// larger disc, while its foot stays on the link.
	const Vec2 foot = glm::mix(LinkAxle, LinkPivot, 0.45f), half{10, 0};
	ctx.Extrude(LinkName + "_staffa_pinza",
				Hull({caliper.At(30, 26), caliper.At(-30, 26), caliper.At(22, 33), caliper.At(-22, 33), foot + half,
					  foot - half}),
				LinkX0, Floor, Mat(FrontSatinAlu));
}

} // namespace Torvella::AllodolaSim::AllodolaFrontEnd
