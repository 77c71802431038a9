/*
 * Checks the models of the third module, which come in several versions: sizes, counts of fins,
 * magnets and poles, the fit of the flywheel, and the holes and ducts that must lie in line.
 * Single measures name the part they want, whichever version it belongs to. The tests on whole
 * assemblies first pick the parts that a set of versions puts together, because parts of rival
 * versions share the same space.
 */
#include "data/engine_layout/engine_module1.h"
#include "data/engine_layout/engine_module3.h"

#include <gtest/gtest.h>

#include "models/fits.h"

using namespace Torvella;
using namespace Torvella::Tests;
using namespace Torvella::EngineModule3Spec;
using Engine::Vec2;

namespace {

constexpr float Hair = 0.25f; // mm

/// The parts that stand in the engine together, with this exhaust, flywheel and clutch.
std::vector<std::string> Mounted(const VariantSet& versions) {
	std::vector<std::string> ids;
	for (const M1Part& part : EngineModule3Spec::Parts())
		if (VariantVisible(&part, &versions)) ids.push_back(part.id);
	return ids;
}
// The other assembly that is tested against cuts, beside the default one.
const VariantSet Racing{std::string(VarQuattrini), std::string(VarFlyRacing), std::string(VarClutchRacing)};

/// How wide a hole or gap is at a point in it.
float Across(std::string_view id, Vec3 at, Vec3 way) { return Reach(id, at, way) + Reach(id, at, -way); }

} // namespace

TEST(Module3Models, HaveTheirMeasures) {
	struct Case {
		const char* mesh;
		Vec3 size; // in the engine's frame; 0 = whatever it is
	};
	constexpr Case Cases[] = {
		{"M3_Statore", {StatorOd, StatorOd, 0}},
		{"M3_Volano", {FlyOd, FlyOd, FlyHeight}},
		{"M3_Volano_Racing", {140.5f, 140.5f, 46.5f}},
		{"M3_Coprivolano", {CoverOd, 0, 0}},
		{"M3_Guarnizione_Scarico", {ExGasketT, 0, 0}},
		{"M3_Prigioniero_Scarico_1", {ExStudLen, 0, 0}},
		{"M3_Vaschetta", {0, 0, BowlH}},
		{"M3_Scatola_BT", {0, 0, BtBoxH}},
		{"M3_Bobina_AT", {0, 0, HtCoilW}},
		{"M3_Pipetta", {0, CapH, CapDia}},
		{"M3_Disco_Sughero_Racing", {107, RacingCorkT, 107}},
		{"M3_Disco_Acciaio_Racing", {99, RacingSteelT, 99}},
		{"M3_Molla_Frizione_Racing", {48, 22, 48}},
		{"M3_Silenziatore_Proma", {0, 0, PromaSilDia}},
		{"M3_Silenziatore_Quattrini", {0, 0, QuaSilDia}},
	};
	for (const Case& part : Cases) {
		const Vec3 size = OwnBounds(part.mesh).Size();
		for (int axis = 0; axis < 3; ++axis) {
			const float wanted = part.size[axis];
			// Zero marks an axis that is not laid down, so nothing is compared there.
			if (wanted > 0) {
				// Large parts get more room: a wanted 99 may be off by 0.6, a wanted 22 by 0.25.
				EXPECT_NEAR(size[axis], wanted, wanted > 40 ? 0.6f : 0.25f) << part.mesh << " axis " << axis;
			}
		}
	}
	// The carburettor from the drain plug to the cable's elbow.
	EXPECT_NEAR(Bounds("m3_coperchio_carburatore").max.z - Bounds("m3_vaschetta").min.z, CarbH, 4);
	EXPECT_NEAR(OwnBounds("M3_Volano").min.z, FlyRimZ, 0.1f);
	// The stock exhaust's seam and clamp hang no lower than its belly.
	EXPECT_NEAR(OwnBounds("M3_Marmitta_Siluro").min.x, ExBodyX - SilBodyDia / 2, 1);
}

TEST(Module3Models, CountsAreRight) {
	// Heights are given from the flywheel's own face, so the circle stays among the fins when the
	// wheel is moved along the shaft.
	EXPECT_EQ(CountAround("m3_volano", Vec2(0), 65, FlyFaceZ() + 5), FinCount);
	EXPECT_EQ(CountAround("m3_volano_racing", Vec2(0), 65, FlyFaceZ() + 3), 11);
	// The circle runs 2 mm outside the bore, through the magnets and halfway up them, where each
	// one counts as a piece of its own.
	EXPECT_EQ(CountAround("m3_volano", Vec2(0), MagnetBore / 2 + 2, MagnetZ0 + MagnetH / 2), MagnetCount);
	EXPECT_EQ(CountAround("m3_statore", Vec2(0), CoilRingDia / 2 - 1, StatorTopZ() + 10), 7); // poles and pick-up
}

TEST(Module3Models, FlywheelFitsItsShaft) {
	// The cone, and the thread for the puller.
	for (const auto& [z, bore] : {std::pair{73.f, 18.8f}, {91.f, 15.2f}, {100.f, 27.5f}})
		EXPECT_NEAR(Across("m3_volano", {0, 0, z}, Engine::Right), bore, 0.35f) << z;
	// Air between magnets and poles.
	const float gap = Reach("m3_statore", {OnR(MagnetBore / 2 - 0.5f, PoleDeg0, StatorTopZ() + 10)}, -Dir(PoleDeg0));
	// The ray starts 0.5 mm inside the magnets' bore, so the air itself is that much wider than
	// the number here: the two limits let through 0.9 to 2.5 mm.
	EXPECT_GT(gap, 0.4f);
	EXPECT_LT(gap, 2);
}

TEST(Module3Models, StudsPassTheirFlanges) {
	const Vec3 along = IntakeTangent(), out = IntakeNormal();
	// The two studs stand half their spacing to either side of the middle.
	for (const float side : {-0.5f, 0.5f}) {
		// From here the parts are stacked outwards: the gasket is measured at half its thickness,
		// the manifold's flange at the whole gasket plus half of its own.
		const Vec3 stud = IntakeFace() + along * side * IntakeStudSpacing;
		for (const auto& [id, height] :
			 {std::pair{"m3_guarnizione_collettore", GasketT / 2}, {"m3_collettore", GasketT + ManFlangeT / 2}})
			EXPECT_NEAR(Across(id, stud + out * height, along), 6.6f, 0.15f) << id;
		// Half the gasket's thickness out from the cylinder's flange, which lies towards smaller
		// x.
		const Vec3 exhaust{ExFaceX - ExGasketT / 2, ExPortY(), side * EngineModule1Spec::ExhaustStudSpacing};
		EXPECT_NEAR(Across("m3_guarnizione_scarico", exhaust, Engine::Up), 8.6f, 0.15f);
		// The three exhausts share the same studs, so each must have its holes in the same place.
		// Half the gasket and half the plate further out is the middle of the plate.
		for (const char* body : {"m3_marmitta_siluro", "m3_marmitta_proma", "m3_marmitta_quattrini"})
			EXPECT_NEAR(Across(body, exhaust - Vec3{ExGasketT / 2 + ExPlateT / 2, 0, 0}, Engine::Up), 8.8f, 0.15f)
				<< body;
	}
	// One duct from the crankcase to the slide.
	Vec3 way;
	// The call also fills in the direction in which the duct goes on; the next two lines rely on
	// it.
	const Vec3 end = ManifoldEnd(way);
	// One point lies 1 mm back in the manifold, the other 8 mm on in the carburettor. The same
	// width at both means that the duct has no step where they join.
	EXPECT_NEAR(Across("m3_collettore", end - way, Engine::Forward), ManId, 0.15f);
	EXPECT_NEAR(Across("m3_carburatore", end + way * 8.f, Engine::Forward), ManId, 0.15f);
}

TEST(Module3Models, NothingCutsThroughAnything) {
	for (const VariantSet& versions : {DefaultVariants(), Racing}) {
		const std::vector<std::string> ids = Mounted(versions);
		for (size_t i = 0; i < ids.size(); ++i)
			for (size_t k = i + 1; k < ids.size(); ++k) {
				// Measuring a cut takes many rays for each corner, so pairs whose boxes are apart
				// are passed over.
				if (!Bounds(ids[i]).Overlaps(Bounds(ids[k]))) continue;
				const Cut cut = DeepestCut(ids[i], ids[k]);
				EXPECT_LT(cut.depth, Hair) << ids[i] << " and " << ids[k] << " at " << cut.where.x << ", "
										   << cut.where.y << ", " << cut.where.z;
			}
	}
}

/// Every part rests on a neighbour, its own module's or the crankcase, cylinder, shaft or plug.
TEST(Module3Models, NothingFloats) {
	std::vector<std::string> ids = Mounted(DefaultVariants());
	// Taken before the neighbours are added: those may hold a part up but are not themselves asked
	// what holds them.
	const size_t own = ids.size();
	for (const char* neighbour :
		 {"m1_semicarter_volano", "m1_semicarter_frizione", "m1_cilindro", "m1_candela", "m2_semialbero_volano"})
		ids.push_back(neighbour);
	for (size_t i = 0; i < own; ++i) {
		const bool held = std::any_of(ids.begin(), ids.end(), [&](const std::string& other) {
			// Half a millimetre of air still counts as resting on the neighbour. The part itself
			// must be left out, or it would hold itself.
			return other != ids[i] && Touch(ids[i], other, 0.5f);
		});
		EXPECT_TRUE(held) << ids[i];
	}
}
