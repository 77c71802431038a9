/*
 * Evaluates an engine at full throttle at given revs and checks torque, boost, mixture and
 * filling. The fixture holds one configuration, which the tests change step by step; At computes
 * the state anew from it, so a change counts from the next call.
 */
#include "simulation/engine/car_engine_physics.h"

#include <gmock/gmock.h>

using namespace Torvella;

namespace {

/// Four cylinders of 86 × 86 mm, all else as the records have it.
class EnginePhysicsTest : public testing::Test {
protected:
	EnginePhysicsTest() {
		c.engine.cylinders = 4;
		c.engine.boreMm = c.engine.strokeMm = 86;
	}
	EngineState At(double rpm) const { return EnginePhysics::EvaluateWot(c, rpm); }
	EngineConfig c;
};

} // namespace

TEST_F(EnginePhysicsTest, BreathesByItself) {
	const EngineState s = At(4500);
	EXPECT_NEAR(s.torqueNm, 156, 2);
	// Torque times angular speed: 156 Nm at 4500 rpm, or 471 rad/s, is 73.5 kW, thus 100 CV.
	EXPECT_NEAR(s.PowerCV(), 100, 2);
	EXPECT_EQ(s.knockRetardDeg, 0);
	EXPECT_GT(At(7000).bmepPa, 0); // the red line itself
	EXPECT_LE(At(7001).bmepPa, 0);
	EXPECT_EQ(At(0).powerW, 0);
	// An engine without displacement must give zero, not a NaN from a division.
	c.engine.boreMm = 0;
	EXPECT_EQ(At(4500).powerW, 0);
}

TEST_F(EnginePhysicsTest, TurbochargerSpoolsUpAndCanBeCut) {
	c.forced.turbo.emplace();
	EXPECT_EQ(At(4500).boostBar, 0); // without an id there is none
	c.forced.turbo->id = "ct";
	EXPECT_LT(At(1000).boostBar, 0.05);
	for (double rpm : {2000, 3500, 5000}) EXPECT_NEAR(At(rpm).boostBar, 0.8, 0.03) << rpm;
	EXPECT_EQ(At(2000).knockRetardDeg, 8); // much boost at few revs
	// The limit lies below the 0.8 bar reached; zero switches the cut off.
	c.ecu.boostCutBar = 0.5;
	EXPECT_TRUE(At(3500).boostCut);
	EXPECT_LE(At(3500).torqueNm, 0);
	c.ecu.boostCutBar = 0;
	EXPECT_GT(At(3500).torqueNm, 200);
}

TEST_F(EnginePhysicsTest, SmallInjectorsRunItLean) {
	c.fuel.emplace();
	EXPECT_FALSE(At(4500).fuelLimited);
	c.fuel->injectors = 1;
	EXPECT_TRUE(At(4500).fuelLimited);
	EXPECT_GT(At(4500).afr, c.ecu.afrTargetWot + 1);
	EXPECT_NEAR(At(4500).injectorDuty, c.fuel->maxDuty, 1e-6);
}

TEST_F(EnginePhysicsTest, TwoStrokePullsAtItsPipesSpeed) {
	c.engine.cylinders = 1;
	c.engine.boreMm = 55;
	c.engine.strokeMm = 51;
	c.engine.cycle = Cycle::TwoStroke;
	c.twoStroke.emplace();
	const auto filling = [this](double rpm) {
		// Dividing by the base filling leaves the effect of the pipe.
		return At(rpm).volumetricEff / EnginePhysics::BaseVolumetric(c.engine, rpm);
	};
	EXPECT_GT(filling(6000), 1.05 * filling(2500));
	EXPECT_DOUBLE_EQ(At(6000).afr, c.carbAfr);
	c.twoStroke->carbVenturiMm = 0; // no carburettor: injected
	EXPECT_DOUBLE_EQ(At(6000).afr, c.ecu.afrTargetWot);
}
