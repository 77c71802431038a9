/*
 * Checks the engine formulas one by one, then the curve, top speed and roller run that are built
 * on them. A hand-made build with round figures lets expected values be worked out without a
 * catalogue. Power comes from engine speed, mixture and ignition advance, and torque follows from
 * power. The last test feeds in empty or contradictory data, where the calculations must end and
 * return zero.
 */
#include "simulation/engine/engine_curve.h"

#include "simulation/build_test.h"

using namespace Torvella;
using namespace Torvella::DynoMathSolver;

namespace {

/// A two-stroke of 90 CV per litre.
class EngineCurveTest : public testing::Test {
protected:
	EngineCurveTest() {
		auto vehicle = std::make_shared<VehicleData>();
		vehicle->type = "Allodola";
		vehicle->gearRatios = {5, 3, 2};
		vehicle->primaryRatio = 2.5f;
		vehicle->wheelRadiusM = 0.2f;
		vehicle->cdA = 0.5f;
		build.vehicle = vehicle;
		build.owned = std::make_shared<OwnedVehicle>();
		build.displacement = 100;
		build.nominalCV = 9;
		build.peakRpm = 6000;
		build.redlineRpm = 8000;
		build.idleRpm = 1500;
		build.totalMassKg = 80;
		build.flywheelInertia = 0.01f;
	}
	EngineBuild build;
};

} // namespace

TEST_F(EngineCurveTest, PowerIsAProductOfItsFactors) {
	// At the peak speed, with a good mixture and the best advance, the factors are all 1 and the
	// nominal 9 CV remain.
	EXPECT_FLOAT_EQ(PowerCV(build, 6000, 13, build.MbtAdvance(6000)), 9);
	// At half the peak speed the bell curve leaves 0.1 + 0.9 / e = 0.431 of the power, about 3.88
	// CV.
	EXPECT_NEAR(PowerCV(build, 3000, 13, build.MbtAdvance(3000)), 9 * (0.1 + 0.9 * std::exp(-1)), 1e-4);
	// Far too lean and without advance, both factors stand at 0.7 and multiply to 0.49, or 4.41
	// CV.
	EXPECT_NEAR(PowerCV(build, 6000, 20, 0), 9 * 0.7f * 0.7f, 1e-4f);
	// The red line itself still gives power; one rpm above it there is none.
	EXPECT_GT(PowerCV(build, 8000), 0);
	EXPECT_EQ(PowerCV(build, 8001), 0);
	// Torque divides by engine speed, so it is cut to zero near standstill. At 6000 rpm, 9 CV are
	// 6.62 kW and about 10.5 Nm.
	EXPECT_EQ(TorqueNm(build, 0.5f), 0);
	EXPECT_FLOAT_EQ(TorqueNm(9, 6000), 9 * 0.7355f * 9549 / 6000);
}

TEST(EngineFormulas, KeepTheirLimits) {
	struct Case {
		const char* what;
		float value, expected;
	};
	bool collision = false;
	// Several rows sit on a limit. An exhaust made for up to 100 cc on a 200 cc engine would fall
	// well below 0.7 by its slope, and the floor holds it there.
	const Case cases[] = {
		{"mixture at 13.2", MixtureFactor(13.2f), 1},
		{"much too lean", MixtureFactor(20), 0.7f},
		{"much too rich", MixtureFactor(5), 0.8f},
		{"two-stroke advance at the red line", OptimalAdvanceDeg(EngineCycle::TwoStroke, false, 9000, 9000), 17},
		{"exhaust inside its range", ExhaustMatch(120, 100, 130), 1},
		{"exhaust for half the engine", ExhaustMatch(200, 80, 100), 0.7f},
		{"throat of half the size", CarbFlowFactor(10, 20), 0.6f},
		{"throat of twice the size", CarbFlowFactor(40, 20), 0.85f},
		{"squish at its best", SquishFactor(0.7f, 0.45f, 1, collision), 1.02f},
		{"squish at its maximum", SquishFactor(1, 0.45f, 1, collision), 0.88f},
		{"squish far above", SquishFactor(3, 0.45f, 1, collision), 0.7f},
	};
	for (const Case& c : cases) EXPECT_NEAR(c.value, c.expected, 1e-5f) << c.what;
	EXPECT_FALSE(collision);
	// A squish of 0.4 is under the minimum of 0.45, which sets the collision flag as well as
	// lowering the factor.
	EXPECT_FLOAT_EQ(SquishFactor(0.4f, 0.45f, 1, collision), 0.8f);
	EXPECT_TRUE(collision);
}

TEST_F(EngineCurveTest, CurveFollowsTheFormulas) {
	const CurvePtr curve = UnifiedEngineCurve::Build(build, 100);
	EXPECT_LT(curve->MaxDeviationVsDyno(build), 0.05f);
	EXPECT_FLOAT_EQ(curve->TorqueAt(6000), TorqueNm(build, 6000));
	// Below idle the curve holds the torque it has at 1500 rpm.
	EXPECT_FLOAT_EQ(curve->TorqueAt(200), TorqueNm(build, 1500));
	EXPECT_EQ(curve->PowerAt(8001), 0);
	EXPECT_NEAR(curve->peakCvRpm, 6000, 200);
	EXPECT_FLOAT_EQ(curve->GraphNm(500).back().x, 8000);
}

TEST_F(EngineCurveTest, RoadAndRollerUseTheWholeBuild) {
	int gear = -1;
	const float top = BestTopSpeedKmh(build, gear);
	// Gears count from 0, so 2 is the third and longest ratio. Starting at -1 shows that the call
	// wrote it.
	EXPECT_EQ(gear, 2);
	// At that speed the power just covers air and tyres.
	const float v = top / 3.6f, needed = 0.6f * 0.5f * v * v * v + 155 * 9.81f * 0.015f * v;
	float rpm = 0;
	TopSpeedKmh(build, OverallRatio(*build.vehicle, 2), rpm);
	// One CV is 735.5 W and 90 % reaches the road. The 155 kg in the needed power are the build's
	// 80 plus 75 more.
	EXPECT_NEAR(PowerCV(build, rpm) * 735.5f * 0.9f, needed, 0.05f * needed);

	float peak = 0;
	// The flywheel's 0.01 is added to the roller: 0.11 against 0.22 in total, so the run takes
	// twice as long.
	const float light = InertiaRunTime(build, 0.1f, 3000, peak), heavy = InertiaRunTime(build, 0.21f, 3000, peak);
	EXPECT_NEAR(heavy / light, 2, 0.02f);
	EXPECT_NEAR(peak, UnifiedEngineCurve::Build(build, 100)->peakCv, 0.2f);
	// A run that starts at the red line has no speed left to gain and takes no time.
	EXPECT_EQ(InertiaRunTime(build, 1, 8000, peak), 0);
}

TEST_F(EngineCurveTest, EmptyDataGivesNoPowerAndNoEndlessRun) {
	EngineBuild empty;
	empty.vehicle = std::make_shared<VehicleData>();
	empty.owned = std::make_shared<OwnedVehicle>();
	EXPECT_EQ(PowerCV(empty, 0), 0);
	int gear = 0;
	EXPECT_EQ(BestTopSpeedKmh(empty, gear), 0);
	// A step of 0 rpm must not keep the curve from being finished.
	EXPECT_EQ(UnifiedEngineCurve::Build(empty, 0)->TorqueAt(1000), 0);
	build.redlineRpm = 1000; // below idle speed
	EXPECT_EQ(BestTopSpeedKmh(build, gear), 0);
}
