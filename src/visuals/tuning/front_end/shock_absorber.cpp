/*
 * Builds the two shock absorbers, gas and stock, along the line from the link's eye to the upper
 * mount. Shock holds that line, and places on it are millimetres from the lower mount, so the
 * parts follow if a mount moves. Those at the upper end are counted back from the full length,
 * which the rod and spring take up; the rest keep their distance from the bottom.
 */
#include "visuals/tuning/front_end/layout.h"

namespace Torvella::AllodolaSim::AllodolaFrontEnd {

using namespace Engine;
using namespace AllodolaMaterials;

namespace {

// clang-format off
constexpr Finish
	RedAnodic   {"anodizzato_rosso",      {0.82f, 0.10f, 0.07f}, 0.75f, 0.62f},
	RedSpring   {"molla_rossa",           {0.78f, 0.08f, 0.06f}, 0.45f, 0.65f},
	GreyPaint   {"ammortizzatore_grigio", {0.50f, 0.51f, 0.52f}, 0.5f,  0.45f},
	BlackSpring {"molla_nera",            {0.07f, 0.07f, 0.08f}, 0.5f,  0.5f},
	Rubber      {"gomma_silent",          {0.05f, 0.05f, 0.05f}, 0,     0.3f};
// clang-format on

/// Builds along the line between the two mounts.
struct Shock {
	// Only a reference, so the Ctx must outlive this.
	const Ctx& ctx;
	Vec3 way = Normalise(ShockTop - ShockBottom);
	float length = glm::distance(ShockTop, ShockBottom);

	Vec3 At(float t) const { return ShockBottom + way * t; }
	void Turned(const char* part, const Ctx::Profile& profile, int sides, const Finish& finish) const {
		ctx.Lathe(ShockName + part, ShockBottom, way, profile, sides, Mat(finish));
	}
	// The stations of radius 0 close both ends.
	void Plug(const char* part, float from, float to, float radius, int sides, const Finish& finish) const {
		Turned(part, {{from, 0}, {from, radius}, {to, radius}, {to, 0}}, sides, finish);
	}
	void Spring(float from, float to, float turns, const Finish& finish) const {
		ctx.Helix(ShockName + "_molla", At(from), At(to), SpringR, SpringWire, turns, Mat(finish));
	}
	void Eyes(const Finish& body) const {
		for (const Vec3 mount : {ShockBottom, ShockTop}) {
			// Starting 8 inwards with a length of 16 centres the eye on its mount. The rubber,
			// 17.2 long, stands out 0.6 on either side.
			ctx.Lathe(ShockName + "_occhio", mount - Outwards * 8.f, Outwards, Ctx::Cylinder(10, 16), 28, Mat(body));
			ctx.Lathe(ShockName + "_silent", mount - Outwards * 8.6f, Outwards, Ctx::Cylinder(7, 17.2f), 20,
					  Mat(Rubber));
		}
	}
};

} // namespace

void GasShock(const Ctx& ctx) {
	const Shock shock{ctx};
	const float top = shock.length;
	shock.Eyes(FrontBlackAnodic);

	Ctx::Profile body{{14, 0}, {14, ShockBodyR}, {40, ShockBodyR}};
	// Each turn rises to 10.55 and falls back within 1.5. The last begins at 91 and ends at 92.5,
	// short of the body's end at 100; places must not run backwards. The spring's inside, 13 - 2 =
	// 11, clears the crests.
	for (float t = 40; t < 92; t += 1.5f) // a thread for the spring's collar
		body.insert(body.end(), {{t + 0.4f, 10.55f}, {t + 1.1f, 10.55f}, {t + 1.5f, ShockBodyR}});
	body.insert(body.end(), {{100, ShockBodyR}, {100, 0}});
	shock.Turned("_corpo", body, 28, FrontBlackAnodic);
	shock.Plug("_ghiera_1", 60, 65, 17, 18, RedAnodic);
	shock.Plug("_ghiera_2", 65.2f, 69, 17, 18, FrontBlackAnodic);
	shock.Plug("_stelo", 100, top - 14, 6, 20, FrontChrome);
	shock.Plug("_testa", top - 22, top - 14, 15, 28, FrontBlackAnodic);
	shock.Spring(69.2f, top - 22, 6, RedSpring);

	// The gas reservoir rides behind the shock.
	Vec3 side = Normalise(glm::cross(shock.way, Outwards));
	// The cross product can point either way along z; the sign is turned so that the reservoir
	// sits at the back.
	if (side.z > 0) side = -side;
	ctx.Lathe(ShockName + "_serbatoio", shock.At(36) + side * 25.f, shock.way,
			  {{0, 0}, {0, 10}, {3, 12}, {57, 12}, {60, 10}, {60, 0}}, 28, Mat(FrontBlackAnodic));
	// Reaches from 1 in front of the shock's axis to 25 behind it, the reservoir's own axis, so it
	// sinks into both.
	ctx.Box(ShockName + "_ponte", shock.At(92) + side * 12.f, {shock.way, side, Outwards}, {7, 13, 9},
			Mat(FrontBlackAnodic));
	// From 29, 7 long: it ends at 36, where the reservoir begins.
	ctx.Knurl(ShockName + "_pomello", shock.At(29) + side * 25.f, shock.way, 9, 8.2f, 7, 24, Mat(RedAnodic));
}

void StockShock(const Ctx& ctx) {
	const Shock shock{ctx};
	const float top = shock.length;
	shock.Eyes(GreyPaint);
	shock.Plug("_corpo", 14, 98, ShockBodyR, 28, GreyPaint);
	shock.Plug("_stelo", 98, top - 14, 5, 20, FrontChrome);
	shock.Plug("_piattello", 30, 33, 15, 28, GreyPaint);
	shock.Plug("_piattello_alto", top - 18, top - 14, 15, 28, GreyPaint);
	// The spring sits between the plates, from the lower one's top at 33 to the upper one's
	// underside.
	shock.Spring(33, top - 18, 8, BlackSpring);
}

} // namespace Torvella::AllodolaSim::AllodolaFrontEnd
