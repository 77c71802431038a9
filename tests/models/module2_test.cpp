/*
 * Checks the models of the second module: outer measures, the number of teeth on each gear, the
 * cover's closed wall, and the seats that neighbouring parts rely on. Sizes are taken from a mesh
 * in its own frame, the rest from parts placed in the engine. Teeth are counted by walking round a
 * circle through them, and the walls are felt with rays from inside. Two tests go over the pairs
 * of parts, so that none cuts into another and none hangs free.
 */
#include "data/engine_layout/engine_module2.h"

#include <gtest/gtest.h>

#include "models/fits.h"

using namespace Torvella;
using namespace Torvella::Tests;
using namespace Torvella::EngineModule2Spec;
using Engine::Vec2;

namespace {

// How deep two parts may cut into one another before it counts as a fault of the models; curved
// faces made of flat triangles never meet exactly.
constexpr float Hair = 0.25f; // mm

/// The parts that stand in the engine together.
std::vector<std::string> Mounted() {
	std::vector<std::string> ids;
	for (const M1Part& part : EngineModule2Spec::Parts()) ids.push_back(part.id);
	return ids;
}

// Widens only the first box, which is enough to bridge the gap on any side. A gap of 0 leaves a
// plain overlap.
bool Near(const Engine::Box& a, const Engine::Box& b, float gap) {
	const Vec3 room(gap);
	return Engine::Box{a.min - room, a.max + room}.Overlaps(b);
}

} // namespace

TEST(Module2Models, HaveTheirNamesMeasures) {
	struct Case {
		const char* mesh;
		float diameter, length; // across and along the own y
	};
	constexpr Case Cases[] = {
		{"M2_Perno_Manovella", 20, 37.8f},
		{"M2_Semialbero_Volano", 83, 99.1f},
		{"M2_Semialbero_Frizione", 83, 56},
		{"M2_Cuscinetto_NU204", 47, 14},
		{"M2_Cuscinetto_6303", 47, 14},
		{"M2_Cuscinetto_6200", 30, 9},
		{"M2_Cuscinetto_16005", 47, 8},
		{"M2_Cuscinetto_6204", 47, 14},
		{"M2_Paraolio_20x32x7", 32, 7},
		{"M2_Paraolio_22_7x47x7", 47, 7},
		{"M2_Astuccio_16x22x12", 22, 12},
		{"M2_Rasamento_Biella", 34, 0.8f},
		{"M2_Rasamento_Calibrato", 57, 1.15f},
		{"M2_Crociera", 51, 5.2f},
		{"M2_Disco_Sughero", 107, 3},
		{"M2_Disco_Acciaio", 99, 1.5f},
		{"M2_Campana", 110, 53.4f},
		{"M2_Molla_Frizione", 48, 23},
		{"M2_Molla_Conica", 23.5f, 12},
		{"M2_Fungo", 14.5f, 16},
		{"M2_ORing_15x2_5", 20, 2.5f},
		{"M2_Grower_M6", 11, 1.6f},
	};
	for (const Case& part : Cases) {
		const Vec3 size = OwnBounds(part.mesh).Size();
		// The larger of the two widths is taken, so a part that is not round still shows its full
		// measure in one of them.
		EXPECT_NEAR(std::max(size.x, size.z), part.diameter, 0.45f) << part.mesh;
		EXPECT_NEAR(size.y, part.length, 0.15f) << part.mesh;
	}
	// Measured from the origin up rather than as a size, which would take in the head as well.
	EXPECT_NEAR(OwnBounds("M2_Vite_M6x20").max.y, 20, 0.05f); // below the head
}

TEST(Module2Models, GearsHaveTheirTeeth) {
	struct Case {
		const char* id;
		Vec2 centre;
		// The circle must run between the roots and the tips of the teeth: below the roots it
		// stays in solid metal, and past the tips in air, and both count 0.
		float radius, z;
		int teeth;
	};
	// The middle of the teeth's width, well away from their end faces.
	const float primaryZ = (PinionTeethZ0() + PinionTeethZ1()) / 2, kickZ = (KickTeethZ0 + KickTeethZ1) / 2;
	std::vector<Case> cases{{"m2_pignone", Crank, 21, primaryZ, 24},
							{"m2_corona", Lay, 53.4f, primaryZ, 61},
							{"m2_ingranaggio_avviamento", Lay, 12, kickZ, 12},
							{"m2_settore", KickAxis, 46, kickZ, 13}};
	constexpr const char* Gears[] = {"m2_ingranaggio_1", "m2_ingranaggio_2", "m2_ingranaggio_3", "m2_ingranaggio_4"};
	for (int gear = 0; gear < 4; ++gear) {
		// The number of teeth also serves as the radius in mm. A circle of radius N is 2πN long,
		// so N teeth always stand 2π mm apart on it, whichever gear is measured.
		cases.push_back({"m2_multiplo", Lay, float(ClusterZ[gear]), GearCentreZ(gear), ClusterZ[gear]});
		cases.push_back({Gears[gear], Wheel, float(WheelGearZ[gear]), GearCentreZ(gear), WheelGearZ[gear]});
	}
	for (const Case& gear : cases)
		EXPECT_EQ(CountAround(gear.id, gear.centre, gear.radius, gear.z), gear.teeth) << gear.id << " at z " << gear.z;
}

TEST(Module2Models, NothingCutsThroughAnything) {
	const std::vector<std::string> ids = Mounted();
	for (size_t i = 0; i < ids.size(); ++i)
		for (size_t k = i + 1; k < ids.size(); ++k) {
			// With no gap allowed, this passes over pairs whose boxes do not even overlap.
			if (!Near(Bounds(ids[i]), Bounds(ids[k]), 0)) continue;
			const Cut cut = DeepestCut(ids[i], ids[k]);
			EXPECT_LT(cut.depth, Hair) << ids[i] << " and " << ids[k] << " at " << cut.where.x << ", " << cut.where.y
									   << ", " << cut.where.z;
		}
}

TEST(Module2Models, NothingFloats) {
	const std::vector<std::string> ids = Mounted();
	for (const std::string& id : ids) {
		const bool held = std::any_of(ids.begin(), ids.end(), [&](const std::string& other) {
			// The boxes are compared with 0.5 mm to spare, more than the 0.4 that Touch allows, so
			// no real neighbour is lost here.
			return other != id && Near(Bounds(id), Bounds(other), 0.5f) && Touch(id, other, 0.4f);
		});
		EXPECT_TRUE(held) << id;
	}
}

/// Its room is cut out of a dome that is drawn in beside the axle: the one must nowhere break through the other.
TEST(Module2Models, ClutchCoverHoldsItsOil) {
	// On the axis and 1 mm off the cover's face, so the rays start in the room and not on its
	// edge.
	const Vec3 inside{Lay, CoverFaceZ() - 1};
	for (float round = 0.37f; round < 360; round += 3) // not along the edges of its triangles
		for (int outwards = 0; outwards <= 70; outwards += 2) {
			const Vec3 way = Engine::AngleAxis(round, Engine::Forward) *
							 Engine::AngleAxis(float(outwards), Engine::Up) * Engine::Right;
			const float wall = Reach("m2_carterino", inside, way);
			// A ray that escapes has found a hole. Otherwise the point 1 mm behind the wall must
			// still be material, which fails where the room comes too close to the dome. The test
			// stops at the first such place instead of reporting thousands.
			ASSERT_TRUE(std::isfinite(wall) && Inside("m2_carterino", inside + way * (wall + 1)))
				<< round << "°, " << outwards << "°";
		}
}

/// What other modules build on.
TEST(Module2Models, SeatsAreWhereTheNeighboursExpectThem) {
	// The cone for the flywheel, 19 to 15 mm, and its key that stands out upwards.
	for (const auto& [z, radius] : {std::pair{ConeStartZ + 0.5f, ConeBig / 2}, {ConeEndZ() - 0.5f, ConeSmall / 2}})
		EXPECT_NEAR(20 - Reach("m2_semialbero_volano", {20, 0, z}, {-1, 0, 0}), radius, 0.1f);
	EXPECT_GT(Bounds("m2_chiavetta_cono").max.y, 9);
	// The rod's eyes, 97 mm apart.
	for (const auto& [y, bore] : {std::pair{25.5f, BigEndBore}, {122.5f, SmallEndId}})
		EXPECT_NEAR(Reach("m2_biella", {0, y, 0}, {1, 0, 0}) + Reach("m2_biella", {0, y, 0}, {-1, 0, 0}), bore, 0.1f);
	// The drum's bore, and the clutch cover's holes above the crankcase's.
	const float drumZ = BrakeEngineZ(ShoeZ0 + ShoeW / 2);
	// The ray starts 30 mm from the axis, so these are added again to make a radius.
	EXPECT_NEAR(Reach("m2_tamburo", {Wheel + Vec2{30, 0}, drumZ}, {1, 0, 0}) + 30, DrumInnerDia / 2, 0.15f);
	for (int screw = 0; screw < CoverScrews; ++screw) {
		const Vec2 place = CoverScrewXY(screw);
		// One height lies 2 mm within the cover, the other in the middle of its gasket.
		for (const auto& [id, z] : {std::pair{"m2_carterino", CoverFaceZ() - 2},
									{"m2_guarnizione_carterino", CoverFaceZ() + CoverGasketT / 2}}) {
			EXPECT_FALSE(Inside(id, {place, z})) << id << " " << screw;
			// The centre must be free and a point 4.3 mm towards the axis solid. Together they
			// catch a missing hole, one that is out of place and one that is too wide.
			EXPECT_TRUE(Inside(id, {place + 4.3f * Engine::Normalise(Lay - place), z})) << id << " " << screw;
		}
	}
}
