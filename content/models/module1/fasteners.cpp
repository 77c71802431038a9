/*
 * Each part is a lambda that builds its solid along the Y axis; bolts and stud join plain
 * cylinders to separately made threads, which overlap them so that no gap shows between the two.
 */
#include "data/engine_layout/engine_module1.h"
#include "fittings.h"
#include "part.h"

/// Bolts, nuts, washers and studs, all M7 with a pitch of 1 mm. Their seats lie at height 0.
namespace Torvella::Models {

using namespace EngineModule1Spec;

constexpr float Size = 7, Pitch = 1;

/// Head below, shank upwards.
static Solid CaseBolt(float length) {
	// Length counts from under the head to the tip, and must exceed this by more than the overlap.
	// For 45 mm the shank ends at 25 and the thread runs from 24.5 to 45.
	constexpr float ThreadLength = 20;
	constexpr int ThreadVertices = 470;
	const Solid shank = Cylinder(Size - 0.1f, -1, length - ThreadLength, Along::Y, Vec2(0), 20);
	return HexBody(NutAF, -CaseBoltHeadK, 0, true, false)
		.With(shank)
		.With(Thread(Size, Pitch, length - ThreadLength - 0.5f, length, Along::Y, ThreadVertices));
}

static const Part Bolt45("M1_Bullone_M7x45", {PbrKind::SteelZinc, 0.2f}, [] { return CaseBolt(45); });
static const Part Bolt55("M1_Bullone_M7x55", {PbrKind::SteelZinc, 0.2f}, [] { return CaseBolt(55); });
static const Part Bolt75("M1_Bullone_M7x75", {PbrKind::SteelZinc, 0.2f}, [] { return CaseBolt(75); });

static const Part FlatWasher("M1_Rondella_M7", {PbrKind::SteelZinc, 0.2f},
							 [] { return Extrude(Washer(WasherOd, WasherId), 0, WasherT); });

static const Part Grower("M1_Grower_M7", {PbrKind::SteelBlack, 0.15f},
						 [] { return SpringWasher(GrowerId, GrowerWidth, GrowerS, 0.25f); });

static const Part CaseNut("M1_Dado_M7", {PbrKind::SteelZinc, 0.2f}, [] { return Nut(NutAF, NutHeight, Size, Pitch); });

static const Part Stud("M1_Prigioniero_M7x138", {PbrKind::SteelBlack, 0.2f}, [] {
	// The two threads differ in length, so each takes its vertices by the millimetre and both come
	// out equally fine.
	constexpr float VerticesPerMm = 15.5f;
	// The shank reaches half a millimetre into the thread at either end.
	return Cylinder(StudShankDia, StudThreadCase - 0.5f, StudLength - StudThreadTop + 0.5f, Along::Y, Vec2(0), 16)
		.With(Thread(Size, Pitch, 0, StudThreadCase, Along::Y, int(VerticesPerMm * StudThreadCase)))
		.With(
			Thread(Size, Pitch, StudLength - StudThreadTop, StudLength, Along::Y, int(VerticesPerMm * StudThreadTop)));
});

} // namespace Torvella::Models
