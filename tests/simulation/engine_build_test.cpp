/*
 * Resolves an owned vehicle and its installed parts into the EngineBuild that the curve and road
 * calculations work from. Small catalogues written into the tests make each figure traceable by
 * hand. Edits to the career or vehicle show up in the next Resolve, while builds made earlier keep
 * their figures. The tests also cover fallbacks for absent engines, cars with a physics curve, and
 * catalogue values far outside any sensible range.
 */
#include "simulation/engine/engine_build.h"

#include "simulation/build_test.h"
#include "simulation/engine/engine_curve.h"

using namespace Torvella;

namespace {

class EngineBuildTest : public BuildTest {
protected:
	// Passes the fixture's scooter and career directly, so a test can edit either and resolve
	// again.
	BuildPtr Resolve() { return EngineBuild::Resolve(scooter, *career); }
};

} // namespace

TEST_F(EngineBuildTest, InstalledPartsMakeTheEngine) {
	UseCatalogue(R"(
		{"id":"cil","category":"Cylinder","baseCV":10,"maxCV":14,"displacement":130,"peakRpm":7000,"redlineRpm":9000},
		{"id":"carb_a","category":"Carburetor","venturiMm":19},
		{"id":"carb_b","category":"Carburetor","venturiMm":24},
		{"id":"marmitta","category":"Exhaust","resonanceRpm":9000,"idealDispMin":120,"idealDispMax":128,"powerGainPct":10},
		{"id":"frizione","category":"Clutch","capacityNm":20},
		{"id":"zavorra","category":"Ballast","weightKg":3})");
	const ItemPtr cylinder = MountEngine("cil");
	cylinder->wear = 250;
	cylinder->workFraction = 0.5f;
	Mount("carb_a");
	// A copy of the id, since later mounting changes the list it is taken from.
	const std::string first = scooter->installedItemUids.back();
	Mount("carb_b");
	scooter->installedItemUids.insert(scooter->installedItemUids.begin(),
									  first); // both on the list: the later one counts
	// An id that belongs to no item is skipped and doesn't spoil the build.
	scooter->installedItemUids.push_back("not there");
	for (const char* id : {"marmitta", "frizione", "zavorra"}) Mount(id);

	const BuildPtr build = Resolve();
	EXPECT_EQ(build->carb->id, "carb_b");
	EXPECT_FLOAT_EQ(build->peakRpm, 0.96f * 9000);
	// Half the work on the cylinder gives half the way from baseCV to maxCV: 10 + 0.5 × (14 - 10)
	// = 12.
	EXPECT_FLOAT_EQ(build->nominalCV, 12);
	EXPECT_FLOAT_EQ(build->wearFactor, 0.78f);
	EXPECT_FLOAT_EQ(build->exhaustGain, 1.1f); // 2 cc outside the range still counts
	// The 130 cc cylinder exceeds the exhaust's upper limit of 128 by 2 cc, so the match drops to
	// about 0.986 while the gain of 10 % stays whole.
	EXPECT_NEAR(build->exhaustMatch, 1 - 0.9f * 2 / 128, 1e-5f);
	EXPECT_FLOAT_EQ(build->clutchCapacityNm, 20);
	// The 3 kg ballast is part of the 78 kg.
	EXPECT_FLOAT_EQ(build->totalMassKg, 78);
	// Squish is read from the build because this test doesn't fix its value. The other factors are
	// multiplied in just once each.
	EXPECT_FLOAT_EQ(build->staticFactor, build->exhaustGain * build->squishFactor * build->exhaustMatch *
											 build->carbFlow * build->wearFactor);
}

TEST_F(EngineBuildTest, WithoutAnEngineOrItsPartTheStockOneCounts) {
	UseCatalogue("");
	// A stock engine and one whose part is no longer listed give the same 7 CV, as does having no
	// engine at all. An unknown vehicle has nothing to fall back on and resolves to null.
	for (const char* partId : {"stock_allodola_ru3", "gone from the catalogue"}) {
		career->FindItem(scooter->engineItemUid)->partId = partId;
		EXPECT_FLOAT_EQ(Resolve()->nominalCV, 7) << partId;
	}
	scooter->engineItemUid.clear();
	EXPECT_FLOAT_EQ(Resolve()->nominalCV, 7);
	scooter->vehicleId = "unknown";
	EXPECT_EQ(Resolve(), nullptr);
}

TEST_F(EngineBuildTest, ACarDrawsItsCurveFromItsConfiguration) {
	const SavePtr career = SaveData::CreateNew();
	// The search yields a place in the career's own list, so edits through it change the career's
	// car, not a copy.
	const auto car = std::ranges::find(career->vehicles, "supra_mk4", &OwnedVehicle::vehicleId);
	ASSERT_NE(car, career->vehicles.end());
	const BuildPtr stock = EngineBuild::Resolve(*car, *career);
	ASSERT_TRUE(stock->HasPhysicsCurve());
	EXPECT_NEAR(stock->nominalCV, stock->vehicle->declaredPowerCV, 5);
	EXPECT_FLOAT_EQ(stock->PhysicsCV(stock->peakRpm), stock->nominalCV);
	// Below its first point the curve falls towards zero, so 250 rpm gives half of that point's
	// power.
	EXPECT_FLOAT_EQ(stock->PhysicsCV(250), stock->curveCv.front() / 2);
	EXPECT_EQ(stock->PhysicsCV(stock->redlineRpm), 0);

	const auto stages = DatabaseManager::GetStage(stock->vehicle.get(), 2);
	ASSERT_TRUE(stages);
	(*car)->installedCarPartIds = stages->partIds;
	// The earlier stock build still holds its old power and serves as the yardstick after the car
	// has changed.
	EXPECT_GT(EngineBuild::Resolve(*car, *career)->nominalCV, 1.1f * stock->nominalCV);
	(*car)->ecuTimingTrimDeg = -15;
	const float retarded = EngineBuild::Resolve(*car, *career)->nominalCV;
	// Exact equality is intended: a trim written back into shared curve data would add up and
	// lower the second result.
	EXPECT_EQ(EngineBuild::Resolve(*car, *career)->nominalCV, retarded); // trimmed once for each build
}

TEST_F(EngineBuildTest, AbsurdFiguresNeverBecomeNaN) {
	for (float value : {0.0f, -1.0f, 1e-9f, 1e9f}) {
		// Sets each float field of a record, including ones added later, and leaves other types at
		// their defaults. The id and kind follow so that the record can still be found; PartData
		// names its kind category and VehicleData type.
		const auto absurd = [value](auto record, const char* id, const char* kind) {
			Engine::ForEachField(record, [&](std::string_view, auto& field) {
				if constexpr (std::is_same_v<std::decay_t<decltype(field)>, float>) field = value;
			});
			record.id = id;
			if constexpr (requires { record.category; })
				record.category = kind;
			else
				record.type = kind;
			return Engine::WriteJson(record);
		};
		ProvideCatalogue(absurd(PartData(), "cil", "Cylinder") + "," + absurd(PartData(), "carb", "Carburetor") + "," +
							 absurd(PartData(), "marmitta", "Exhaust") + "," + absurd(PartData(), "volano", "Ignition"),
						 absurd(VehicleData(), "allodola_ru3", "Allodola"));
		// Career, scooter and state are made anew for each value, so nothing derived from the
		// previous catalogue is carried over.
		career = std::make_shared<SaveData>();
		scooter = career->CreateVehicle("allodola_ru3", 100, 0);
		MountEngine("cil");
		for (const char* id : {"carb", "marmitta", "volano"}) Mount(id);
		state = std::make_shared<AllodolaVehicleState>();

		const BuildPtr build = Build();
		const CurvePtr curve = UnifiedEngineCurve::Build(*build, 100);
		int gear = 0;
		// These span the chain from resolved parts to curve and top speed. Testing for finite
		// values catches infinities as well as NaN.
		for (float figure : {build->staticFactor, build->nominalCV, build->peakRpm, build->Afr(),
							 build->flywheelInertia, build->totalMassKg, curve->peakCv, curve->TorqueAt(3000),
							 scooter->jetRatio, DynoMathSolver::BestTopSpeedKmh(*build, gear)})
			EXPECT_TRUE(std::isfinite(figure)) << value;
	}
}
