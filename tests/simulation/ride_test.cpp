/*
 * Drives the riding simulation in steps of 0.02 s and checks the state it leaves behind: engine
 * speed, gears, stalling, braking, wheelies, heat and wear. The fixture hands a build to one
 * controller; a test then sets input fields and calls Ride or Sprint. Each statement works on the
 * state left by the ones before it, so their order within a test matters. Other tests step the
 * wheelie, heat and torque classes directly, or let the engine loop step a component on a node.
 */
#include "engine/core/json.h"
#include "engine/core/loop.h"
#include "engine/core/node.h"
#include "engine/core/scene_tree.h"
#include "simulation/build_test.h"
#include "simulation/riding/road_torque.h"
#include "simulation/riding/vehicle_dynamics.h"

using namespace Torvella;
using testing::HasSubstr;

namespace {

class RideTest : public BuildTest {
protected:
	RideTest() { Mount(3); }
	void Mount(int level) {
		UseLevel(level);
		build = Build();
		ride.Initialize(build);
		ride.runtimeFactorOverride = 1;
	}
	// Rounds up to whole steps: 0.11 s becomes six steps, 0.12 s in all.
	void Ride(float seconds) {
		for (float t = 0; t < seconds; t += 0.02f) ride.Step(0.02f);
	}
	/// From a standing start at full throttle through all gears.
	void Sprint(float metres) {
		ride.ResetRun(0);
		// Thirty seconds is the limit, so a ride that never covers the distance still ends.
		for (float t = 0; t < 30 && ride.positionM < metres; t += 0.02f) {
			ride.input.throttle = ride.shiftTimer > 0 ? 0 : 1;
			// Only first gear slips the clutch: fully pulled up to 3000 rpm, let go from 6000, and
			// half way, 0.5, at 4500.
			ride.input.clutch = ride.gear == 1 ? std::clamp(1 - (ride.rpm - 3000) / 3000, 0.0f, 1.0f) : 0;
			if (ride.gear == 0 || ride.rpm > 0.97f * build->redlineRpm) ride.RequestShift(+1);
			ride.Step(0.02f);
		}
	}

	BuildPtr build;
	VehicleDynamicsController ride;
};

} // namespace

TEST_F(RideTest, IdlesRevsAndHoldsTheRedLineInNeutral) {
	Ride(3);
	EXPECT_TRUE(ride.engineOn);
	EXPECT_NEAR(ride.rpm, build->vehicle->idleRpm, 200);
	ride.input.throttle = 1;
	Ride(2);
	EXPECT_NEAR(ride.rpm, build->redlineRpm, 0.1f * build->redlineRpm);
	EXPECT_EQ(ride.speedMs, 0);

	scooter = career->CreateVehicle("supra_mk4", 100, 0); // three litres to keep turning
	ride.Initialize(build = Build());
	ride.input.throttle = 0;
	Ride(3);
	EXPECT_NEAR(ride.rpm, build->vehicle->idleRpm, 0.1f * build->vehicle->idleRpm);
}

TEST_F(RideTest, AShiftTakesTimeAndReleasesTheClutch) {
	ride.input.clutch = 1;
	ride.RequestShift(-1);
	EXPECT_EQ(ride.shiftTimer, 0) << "nothing below neutral";
	ride.RequestShift(+1);
	// Asked while the first shift still runs, this one must be dropped: first gear follows, not
	// second.
	ride.RequestShift(+1);
	// Six steps, 0.12 s, are too short for the shift; three more complete it.
	Ride(0.11f);
	EXPECT_EQ(ride.gear, 0);
	Ride(0.06f);
	EXPECT_EQ(ride.gear, 1);
	ride.input.throttle = 0.5f;
	Ride(0.5f);
	EXPECT_EQ(ride.speedMs, 0) << "the lever is pulled";

	ride.input.clutch = 0;
	float shock = 0;
	// Stops at the first step with a shock, because lastShockNm holds it for that step alone;
	// without one it gives up after 200 steps, 4 s.
	for (int i = 0; i < 200 && shock == 0; ++i) {
		ride.Step(0.02f);
		shock = ride.lastShockNm;
	}
	EXPECT_GT(shock, 0);
	EXPECT_TRUE(ride.clutchLocked);
	EXPECT_GT(ride.speedMs, 0);
	ride.Step(0.02f);
	EXPECT_EQ(ride.lastShockNm, 0);
	// Ten requests with 0.2 s each to complete; those beyond the top gear must change nothing.
	for (int i = 0; i < 10; ++i) ride.RequestShift(+1), Ride(0.2f);
	EXPECT_EQ(ride.gear, int(build->vehicle->gearRatios.size()));
}

TEST_F(RideTest, StallsInGearWithTheClutchLetGo) {
	ride.RequestShift(+1);
	ride.input.brakeRear = 1;
	Ride(3);
	EXPECT_FALSE(ride.engineOn);
	ride.StartEngine();
	EXPECT_TRUE(ride.engineOn);
	// The failure sits on the scooter, so resetting the run doesn't mend it.
	scooter->SetFailure(EngineFailure::ConRod);
	ride.ResetRun(0);
	ride.StartEngine();
	EXPECT_FALSE(ride.engineOn) << "a broken engine doesn't start";
}

TEST_F(RideTest, GradeBrakesAndASeizedEngineSlowItDown) {
	// Repeats the same 200 m sprint, lets go of the controls, applies one change and rides on for
	// a second, so the speeds differ by that change alone.
	const auto speedAfter = [&](const std::function<void()>& change) {
		Sprint(200);
		ride.input = {};
		change();
		Ride(1);
		const float speed = ride.speedMs;
		// The grade isn't part of input and would otherwise slow the next sprint.
		ride.gradeRad = 0;
		return speed;
	};
	const float coasting = speedAfter([] {});
	EXPECT_LT(speedAfter([&] { ride.gradeRad = 0.2f; }), coasting - 1);
	const float braked = speedAfter([&] { ride.input.brakeFront = ride.input.brakeRear = 0.5f; });
	EXPECT_LT(braked, coasting - 3);
	const float seized = speedAfter([&] {
		ride.thermo->failure = EngineFailure::Seizure;
		ride.engineOn = false;
	});
	EXPECT_LT(seized, coasting - 3);
	EXPECT_LT(ride.omegaW, 1) << "the rear wheel is locked";

	ride.ResetRun(0);
	ride.gradeRad = 0.3f;
	Ride(2);
	EXPECT_EQ(ride.positionM, 0) << "nothing rolls backwards";
}

TEST_F(RideTest, ABeltDriveEngagesByItself) {
	// Edits a clone, so the vehicle held by the build keeps its own drivetrain.
	const auto vehicle = Engine::Clone(*build->vehicle);
	vehicle->drivetrain = "cvt";
	ride.SetVehicle(vehicle);
	ride.ResetRun(0);
	ride.RequestShift(+1);
	EXPECT_EQ(ride.shiftTimer, 0);
	Ride(1);
	EXPECT_EQ(ride.speedMs, 0) << "it idles on the spot";
	ride.input.throttle = 1;
	// After a tenth of a second the belt is still at its highest ratio; only the 20 s ride brings
	// it below 70 % of that.
	Ride(0.1f);
	EXPECT_NEAR(ride.cvtRatio, vehicle->cvtMaxRatio, 0.001f);
	Ride(20);
	EXPECT_GT(ride.SpeedKmh(), 50);
	EXPECT_LT(ride.cvtRatio, 0.7f * vehicle->cvtMaxRatio);
}

TEST_F(RideTest, HardAccelerationCanStarveTheEngine) {
	ride.fuelStarveRisk = true;
	ride.extraResistanceN = 2000; // a steady brake of more than 0.8 g
	ride.speedMs = 60;
	Ride(0.7f);
	EXPECT_TRUE(ride.fuelStarving);
	ride.extraResistanceN = 0;
	Ride(0.5f);
	EXPECT_FALSE(ride.fuelStarving);
}

TEST_F(RideTest, AbsurdDataNeverGivesAbsurdNumbers) {
	// The extremes also strain the arithmetic: 1e-30 squared underflows to 0, and 3e38, near the
	// float maximum of about 3.4e38, overflows when doubled.
	for (const float absurd : {0.0f, -1.0f, 1e-30f, 1e30f, 3e38f}) {
		const auto vehicle = Engine::Clone(*build->vehicle);
		Engine::ForEachField(*vehicle, [&](std::string_view, auto& field) {
			if constexpr (std::is_same_v<std::decay_t<decltype(field)>, float>) field = absurd;
		});
		vehicle->gearRatios = {absurd, 3, absurd};
		EngineBuild wrong = *build;
		wrong.vehicle = vehicle;
		wrong.flywheelInertia = wrong.clutchCapacityNm = wrong.totalMassKg = wrong.ballastKg = wrong.nominalCV =
			wrong.displacement = wrong.peakRpm = absurd;
		VehicleDynamicsController odd;
		odd.Initialize(std::make_shared<EngineBuild>(wrong));
		odd.input = {.throttle = 1, .pull = 1, .lean = -1};
		// One request a second for ten seconds, enough for all three gears, absurd and ordinary.
		for (int i = 0; i < 500; ++i) {
			if (i % 50 == 0) odd.RequestShift(+1);
			odd.Step(0.02f);
		}
		for (const float value : {odd.speedMs, odd.positionM, odd.rpm, odd.torqueNm, odd.powerCv, odd.tireTempR,
								  odd.tireTempF, odd.pitchVisualRad, odd.PitchRad(), odd.thermo->engineTempC,
								  odd.thermo->clutchHeatJ, odd.wheelie->thetaRad, scooter->clutchWear})
			EXPECT_TRUE(std::isfinite(value)) << absurd;
	}
}

TEST_F(RideTest, StepsItselfOnANodeOnlyWhenItMay) {
	VehicleDynamicsController& onNode = Engine::Node::Create("scooter").Add<VehicleDynamicsController>();
	Engine::Loop::Frame(0.05, false);
	onNode.Initialize(build);
	onNode.simulate = false;
	onNode.input.throttle = 1;
	Engine::Loop::Frame(0.05, false);
	EXPECT_EQ(onNode.rpm, 0);
	onNode.simulate = true;
	Engine::Loop::Frame(0.05, false);
	EXPECT_GT(onNode.rpm, 0);
	Engine::SceneTree::DestroyAll();
}

// Wheelies

TEST_F(RideTest, FullPowerLiftsTheFrontWheelAndABarHoldsIt) {
	Mount(6);
	// The reference cast throws if the controller carries another kind of wheelie model, which
	// fails the test at once.
	auto& balance = dynamic_cast<ScientificWheelieDynamics&>(*ride.wheelie);
	// Sprint sets only throttle and clutch, so lean, pull, grip and grade hold for both sprints.
	ride.input.lean = -1;
	ride.input.pull = 1;
	ride.externalGripFactor = 1.24f; // soft drag tyres
	ride.gradeRad = 0.15f;
	Sprint(100);
	EXPECT_TRUE(balance.crashed);
	EXPECT_EQ(balance.Score(), 0);

	// Same ride with the bar; ResetRun inside Sprint has to clear the crash of the first.
	balance.barLimitDeg = ScientificWheelieDynamics::WheelieBarDeg;
	Sprint(100);
	EXPECT_FALSE(balance.crashed);
	EXPECT_NEAR(balance.maxAngleDeg, 34, 4);
	EXPECT_GT(balance.wheelieDistanceM, 5);
}

TEST(Wheelie, BalancesLandsAndFlips) {
	VehicleData scooter;
	scooter.weightKg = 75;
	scooter.wheelbaseM = 1.2f;
	scooter.cgHeightM = 0.6f;
	scooter.cgRearDistM = 0.5f;
	WheeliePhysicsSolver simple;
	simple.Configure(scooter, 0, 75);
	EXPECT_FALSE(simple.ShouldLift(50, 1)) << "nobody pulls";
	simple.pullMaxNm = 250;
	EXPECT_FALSE(simple.ShouldLift(simple.LiftoffAccel() - 0.1f, 0));
	EXPECT_TRUE(simple.ShouldLift(simple.LiftoffAccel() + 0.1f, 0));
	simple.Begin();
	// Half a radian, about 29°, is high enough for the fall to end as a hard landing.
	simple.thetaRad = 0.5f;
	while (simple.active) simple.Step(0.02f, -5, 0, 10);
	EXPECT_TRUE(simple.landedHard);
	EXPECT_FALSE(simple.crashed);
	simple.Begin();
	while (simple.active) simple.Step(0.02f, 12, 1, 10);
	EXPECT_TRUE(simple.crashed);
	// A crash blocks the next Begin, while the hard landing above did not.
	simple.Begin();
	EXPECT_FALSE(simple.active);

	ScientificWheelieDynamics balance;
	balance.Configure(scooter, 0, 75);
	balance.Begin();
	const Vec3 range = balance.BalanceRangeDeg();
	EXPECT_LT(range.x, range.y);
	EXPECT_LT(range.y, range.z);
	// y lies inside the window, and the slope below moves the window away from this unchanged
	// angle.
	balance.thetaRad = range.y * Engine::DegToRad;
	EXPECT_TRUE(balance.InBalanceWindow());
	balance.slopeRad = 5 * Engine::DegToRad; // uphill it lies 5° lower
	EXPECT_FALSE(balance.InBalanceWindow());
}

// Heat and breakage

TEST_F(RideTest, PartsBreakByTheirOwnLimits) {
	struct Case {
		EngineFailure failure;
		float revs, afr, torqueNm, slipW, shockNm;
		const char* cause;
	};
	// Each case passes one limit and keeps within the rest: 39 Nm breaks the cross shaft, set to
	// 24 below, but stays under the gearbox's 40.
	const Case cases[] = {
		{EngineFailure::Seizure, 0.9f, 15, 5, 0, 0, "miscela magra (AFR 15,0, limite 14,5)"},
		{EngineFailure::ConRod, 1.1f, 13, 5, 0, 0, "fuori giri"},
		{EngineFailure::ClutchMelt, 0.5f, 13, 5, 20000, 0, "20,0 kW"},
		{EngineFailure::CrossShaft, 0.5f, 13, 39, 0, 0, "crociera (24 Nm)"},
		{EngineFailure::GearboxStrip, 0.5f, 13, 5, 0, 200, "cambiata senza frizione"},
	};
	const auto vehicle = Engine::Clone(*build->vehicle);
	vehicle->crossShaftMaxNm = 24;
	vehicle->gearboxMaxNm = 40;
	build->vehicle = vehicle;
	for (const Case& c : cases) {
		// The failure is stored on the scooter and would otherwise carry over into the next case.
		scooter->SetFailure(EngineFailure::None);
		ThermodynamicsAndFailures heat(build);
		EngineEvent event;
		for (int i = 0; i < 5000 && !event.failure; ++i)
			event = heat.Step(0.02f, c.revs * build->redlineRpm, 1, c.afr, 15, c.torqueNm, c.slipW, c.shockNm > 0,
							  c.shockNm);
		EXPECT_EQ(event.failureType, c.failure);
		EXPECT_EQ(scooter->Failure(), c.failure);
		EXPECT_THAT(scooter->failureCause, HasSubstr(c.cause));
		EXPECT_FALSE(heat.Step(0.02f, 1e5f, 1, 15, 15, 100, 0, false, 0).failure) << "it can't break twice";
	}
}

TEST_F(RideTest, TemperatureFollowsPowerAndSetsTheBand) {
	ThermodynamicsAndFailures heat(build);
	for (int i = 0; i < 10000; ++i) heat.StepThermal(0.02f, 10, 0, 13);
	EXPECT_NEAR(heat.engineTempC, 150.7f, 0.1f);
	EXPECT_EQ(heat.Band(), TempBand::Optimal);
	heat.engineTempC = 210;
	EXPECT_EQ(heat.Band(), TempBand::Optimal);
	heat.engineTempC = 270;
	EXPECT_EQ(heat.Band(), TempBand::Critical);
	EXPECT_EQ(ThermodynamicsAndFailures::ClassifyAfr(11.5f), AfrBand::Optimal);
	EXPECT_EQ(ThermodynamicsAndFailures::ClassifyAfr(14.5f), AfrBand::Lean);

	const float before = build->engineItem->wear;
	heat.engineTempC = 150;
	for (int i = 0; i < 3000; ++i) heat.ApplyWear(0.02f, 1, 0.5f * build->redlineRpm);
	EXPECT_NEAR(build->engineItem->wear - before, build->engine->wearRate, 0.01f); // a minute
}

TEST_F(RideTest, TheScenesOwnTorqueComponentDrivesABody) {
	TwoStrokeDynoAndRoadPhysics drive;
	EXPECT_EQ(drive.Step(0.02f, 0), 0);
	drive.SetBuild(build);
	drive.throttle = 1;
	drive.gear = 0;
	for (int i = 0; i < 200; ++i) drive.Step(0.02f, 0);
	EXPECT_TRUE(drive.limiter);
	EXPECT_EQ(drive.wheelTorqueNm, 0);
	drive.gear = 1;
	drive.SetBuild(build);
	EXPECT_GT(drive.Step(0.02f, 10), 0);
	// The expected 54 is the product of all five arguments: 200 · 3 · 0.05 · 6 · 0.3.
	EXPECT_NEAR(TwoStrokeDynoAndRoadPhysics::ClutchCapacityNm(200, 3, 0.05f, 6, 0.3f), 54, 0.01f);

	auto& onNode = Engine::Node::Create("motore").Add<TwoStrokeDynoAndRoadPhysics>();
	onNode.SetBuild(build);
	onNode.throttle = 1;
	onNode.body = std::make_shared<PushedBody>();
	Engine::Loop::Frame(0.05, false);
	EXPECT_GT(onNode.body->forceN.z, 0);
	Engine::SceneTree::DestroyAll();
}

TEST_F(RideTest, NoVehicleOfTheCatalogueCountsAsAMistake) {
	for (const VehiclePtr& vehicle : DatabaseManager::AllVehicles()) {
		ride.SetVehicle(vehicle);
		// Compares pointers: a sound vehicle has to be kept as it is, not replaced by a corrected
		// copy.
		EXPECT_EQ(ride.v, vehicle) << vehicle->id;
	}
	const auto odd = std::make_shared<VehicleData>();
	odd->id = "ape";
	odd->weightKg = -1;
	ride.SetVehicle(odd);
	EXPECT_GT(ride.v->weightKg, 0);
	EXPECT_THAT(log, testing::Contains(testing::HasSubstr("scheda di ape")));
}
