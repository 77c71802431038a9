/*
 * Models the drum brake that goes with the factory fork link, in millimetres. BrakePlate stands
 * still with its cam lever and cable, while Drum is built into the group that turns with the
 * wheel.
 */
#include "visuals/tuning/front_end/layout.h"

namespace Torvella::AllodolaSim::AllodolaFrontEnd {

using namespace Engine;
using namespace AllodolaMaterials;

static constexpr Finish Sheath{"guaina_nera", {0.05f, 0.05f, 0.05f}, 0, 0.4f},
	DrumAlu{"alluminio_tamburo", {0.74f, 0.75f, 0.77f}, 0.9f, 0.5f};

void BrakePlate(const Ctx& ctx) {
	constexpr float Hole = 30, Thick = PlateX1 - PlateX0, LeverX = 59.5f;
	// Lies 10 mm up and 8 mm forward of the lever's centre below, 12.4 mm along its slant, so the
	// cable meets the lever away from its middle. Move both together.
	constexpr Vec3 LeverEnd = Vec3(-LeverX, 71.69357f, 43);
	ctx.Lathe(DrumName + "_piatto", Axle(PlateX0), Outwards, {{0, Hole}, {0, PlateR}, {Thick, PlateR}, {Thick, Hole}},
			  48, Mat(CastIron));
	ctx.Box(DrumName + "_leva_camma", {-LeverX, 61.693577f, 35}, {{{0, 0.6f, 0.8f}, {0, 0.8f, -0.6f}, Outwards}},
			{14, 4, 2}, Mat(CastIron));
	ctx.Sweep(DrumName + "_guaina", {LeverEnd, {-61.5f, 120, 35}, {-74, 150, 70}}, 3, 10, Mat(Sheath));
}

void Drum(const Ctx& ctx) {
	ctx.Lathe(DrumName, Axle(DrumX0), Outwards,
			  {{0, 0}, {0, DrumR}, {12, DrumR}, {DrumX1 - DrumX0, 69}, {DrumX1 - DrumX0, 0}}, 48, Mat(DrumAlu));
	constexpr int Fins = 24;
	for (int i = 0; i < Fins; ++i) {
		// One fin every 15 degrees, centred in the depth from DrumX1 to FinX1 that the boss below
		// fills.
		const Vec2 out = Polar(360.f * float(i) / Fins, 1);
		ctx.Box(DrumName + "_aletta", Beside((DrumX1 + FinX1) / 2, 47.f * out),
				{{Beside(0, out), Beside(0, {out.y, -out.x}), Outwards}}, {21, 1.2f, 2.05f}, Mat(DrumAlu));
	}
	ctx.Lathe(DrumName + "_bossolo", Axle(DrumX1), Outwards, Ctx::Cylinder(24, FinX1 - DrumX1), 32, Mat(DrumAlu));
}

} // namespace Torvella::AllodolaSim::AllodolaFrontEnd
