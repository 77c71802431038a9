/*
 * Checks the models of the first engine module against the numbers of its layout: first the size
 * of single meshes in their own frame, then holes, ports and bearing seats where the parts stand
 * in the engine, and last how the parts meet. Distances come from rays that start in a hole or in
 * free space and run to the nearest surface. The last two tests work on pairs of parts and use
 * boxes to pass over those that cannot meet, because the exact measurement is slow.
 */
#include "data/engine_layout/engine_module1.h"

#include <gtest/gtest.h>

#include "data/engine_layout/engine_module2.h"
#include "data/engine_layout/engine_module3.h"
#include "models/fits.h"

using namespace Torvella;
using namespace Torvella::Tests;
using namespace Torvella::EngineModule1Spec;

namespace {

/// Across a hole or over a body, through a point, along a direction and back.
float Width(std::string_view id, Vec3 middle, Vec3 way) { return Reach(id, middle, way) + Reach(id, middle, -way); }
constexpr Vec3 X{1, 0, 0}, Y{0, 1, 0}, Z{0, 0, 1};

// Leaves out versions that are not fitted by default; two versions of one part would stand in the
// same place and seem to cut each other.
std::vector<std::string> Ids(const std::vector<M1Part>& parts) {
	std::vector<std::string> ids;
	for (const M1Part& part : parts)
		if (EngineModule3Spec::IsDefault(&part)) ids.push_back(part.id);
	return ids;
}

} // namespace

TEST(Module1Models, HaveTheSpecifiedSize) {
	struct Case {
		const char* mesh;
		Vec3 size; // mm, 0 = free
	};
	const Case cases[] = {
		{"M1_Spinotto", {PinDia, PinDia, PinLength}},         {"M1_Pistone", {PistonDia, PistonHeight, PistonDia}},
		{"M1_Fascia_Superiore", {Bore, RingHeight, Bore}},    {"M1_Fascia_Inferiore", {Bore, RingHeight, Bore}},
		{"M1_Gabbia_Rulli", {CageOd, 0, CageWidth}},          {"M1_Seeger_Volano", {CirclipGroove, 0, CirclipT}},
		{"M1_Guarnizione_Base", {0, BaseGasket, 0}},          {"M1_Guarnizione_Carter", {0, 0, CaseGasket}},
		{"M1_Rondella_M7", {WasherOd, WasherT, WasherOd}},    {"M1_Dado_M7", {0, NutHeight, NutAF}},
		{"M1_Bullone_M7x55", {0, 55 + CaseBoltHeadK, NutAF}}, {"M1_Prigioniero_M7x138", {0, StudLength, 0}},
	};
	for (const Case& part : cases) {
		const Vec3 size = OwnBounds(part.mesh).Size();
		for (int axis = 0; axis < 3; ++axis) {
			// A free axis is left unmeasured, as with a nut's x, where the width over its corners
			// is not given.
			if (part.size[axis] == 0) continue;
			EXPECT_NEAR(size[axis], part.size[axis], 0.15f) << part.mesh << " axis " << axis;
		}
	}
}

TEST(Module1Models, CylinderStandsBetweenGasketAndHead) {
	const Engine::Box cylinder = Bounds("m1_cilindro");
	EXPECT_NEAR(cylinder.max.y, CylTopY(), 0.05f);
	EXPECT_NEAR(cylinder.min.x, EngineModule3Spec::ExFaceX, 0.05f); // exhaust flange
	// The point lies on the cylinder's axis, so the two rays add up to the full bore. A point off
	// the axis would give a shorter chord.
	EXPECT_NEAR(Width("m1_cilindro", {0, 140, 0}, X), Bore, 0.15f);
	// The ray starts at height 70 beside the barrel and falls to the foot's underside, so its
	// length is 70 less the height of that face.
	EXPECT_NEAR(Reach("m1_cilindro", {28, 70, 36}, -Y), 70 - CylBaseY(), 0.05f) << "the foot lies on the gasket";
	// Each port begins where its timing wants it.
	EXPECT_NEAR(Reach("m1_cilindro", {-28, 115, 0}, Y), ExhaustTopY() - 115, 0.4f);
	// The ray starts inside the port at height 108 and goes up to its roof; adding 108 to its
	// length gives the height at which the port opens.
	EXPECT_NEAR(Reach("m1_cilindro", {0, 108, 27.8f}, Y), TransferTopY() - 108, 0.4f);
	EXPECT_NEAR(Bounds("m1_testata").min.y, CylTopY(), 0.05f);
	EXPECT_NEAR(Reach("m1_testata", {0, ChamberBaseY(), 0}, Z), BandInnerR(), 0.3f) << "the squish band's inner edge";
}

TEST(Module1Models, StudsPassThroughEverything) {
	for (const Engine::Vec2 stud : Studs)
		for (const auto& [id, y] :
			 {std::pair{"m1_cilindro", 68.f}, {"m1_testata", 160.f}, {"m1_guarnizione_base", 64.f}}) {
			// If the hole were missing altogether, one of the rays could miss too, and the
			// infinite width would fail the upper limit.
			const float hole = Width(id, {stud.x, y, stud.y}, X);
			EXPECT_GT(hole, 7) << id;
			EXPECT_LT(hole, 8.2f) << id;
		}
	for (const M1CaseBolt& bolt : CaseBolts)
		for (const char* id : {"m1_semicarter_frizione", "m1_semicarter_volano", "m1_guarnizione_carter"}) {
			// The halves lie on either side of z 0 with the gasket between them, so each is
			// measured 5 mm within its own side and the gasket at 0.
			const float z = std::string_view(id).ends_with("volano")     ? 5
							: std::string_view(id).ends_with("frizione") ? -5
																		 : 0;
			EXPECT_NEAR(Width(id, {bolt.x, bolt.y, z}, Y), 7.5f, 0.5f) << id;
		}
}

TEST(Module1Models, BearingsHaveTheirSeats) {
	using namespace EngineModule2Spec;
	struct Case {
		const char* half;
		Engine::Vec2 axis;
		float z, diameter;
	};
	const Case cases[] = {
		{"m1_semicarter_frizione", Crank, (B6303Z0() + B6303Z1()) / 2, 47},
		{"m1_semicarter_frizione", Lay, -32, 47},
		{"m1_semicarter_frizione", Wheel, -29, 47},
		{"m1_semicarter_volano", Crank, 28, 47},
		{"m1_semicarter_volano", Lay, 51, 30},
		{"m1_semicarter_volano", Wheel, 35, 22},
	};
	for (const Case& seat : cases) // the longest of three ways across: the circle has corners
		EXPECT_NEAR(Width(seat.half, {seat.axis, seat.z}, X), seat.diameter, 0.5f) << seat.half << ' ' << seat.z;
	// The arm ends at the pivot.
	EXPECT_NEAR(Width("m1_semicarter_frizione", {SilentBlock, 60}, X), 10.4f, 0.4f);
	// The tube lies evenly about z 0, so this half ends at half its length.
	EXPECT_NEAR(Bounds("m1_semicarter_frizione").max.z, PivotTubeLength / 2, 0.1f);
}

TEST(Module1Models, NothingFloats) {
	const std::vector<std::string> ids = Ids(EngineModule1Spec::Parts());
	for (const std::string& id : ids) {
		const bool held = std::any_of(ids.begin(), ids.end(), [&](const std::string& other) {
			const Engine::Box box = Bounds(id);
			// The widened box is a quick first sieve. Its margin of 0.5 must not be less than the
			// gap of 0.4 given to Touch, or real neighbours would be dropped before they are
			// measured.
			return other != id && Engine::Box{box.min - 0.5f, box.max + 0.5f}.Overlaps(Bounds(other)) &&
				   Touch(id, other, 0.4f);
		});
		EXPECT_TRUE(held) << id;
	}
}

TEST(Module1Models, NothingCutsThroughItsNeighbours) {
	constexpr float Hair = 0.3f; // mm
	const std::vector<std::string> own = Ids(EngineModule1Spec::Parts());
	// The module's own parts must come first and in the same order, since the loops below use one
	// index for both lists.
	std::vector<std::string> all = own;
	for (const auto& more : {Ids(EngineModule2Spec::Parts()), Ids(EngineModule3Spec::Parts())})
		all.insert(all.end(), more.begin(), more.end());
	for (size_t i = 0; i < own.size(); ++i)
		for (size_t k = i + 1; k < all.size(); ++k) {
			// Parts whose boxes are apart cannot cut one another. This spares the samples of both
			// parts and the many rays each of them takes.
			if (!Bounds(own[i]).Overlaps(Bounds(all[k]))) continue;
			const Cut cut = DeepestCut(own[i], all[k]);
			EXPECT_LT(cut.depth, Hair) << own[i] << " and " << all[k] << " at " << cut.where.x << ", " << cut.where.y
									   << ", " << cut.where.z;
		}
}
