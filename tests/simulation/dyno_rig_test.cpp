/*
 * Runs an engine on the simulated roller in short time steps and compares what the rig measures
 * with the calculated curve. The tests set throttle and clutch, shift, call Step, and then read
 * the flags and the message it leaves. Stalls, failures and shifts without the clutch are provoked
 * on purpose. The last test uses the bench controller instead, which calculates a sweep at once
 * and plays it back by the engine clock.
 */
#include "simulation/running/dyno_rig.h"

#include "engine/core/clock.h"
#include "engine/core/node.h"
#include "simulation/build_test.h"

using namespace Torvella;
using testing::HasSubstr;

namespace {

class DynoRigTest : public BuildTest {
protected:
	DynoRigTest() { UseLevel(2); }
	void Turn(DynoRig& rig, float seconds) {
		for (float t = 0; t < seconds; t += 0.02f) rig.Step(0.02f);
	}
	/// In third gear with the clutch let go, as a rider would.
	void RideAway(DynoRig& rig) {
		// A failed ASSERT leaves only this helper and not the test, so the caller checks engineOn
		// again.
		ASSERT_TRUE(rig.Start());
		rig.clutchPulled = 1;
		for (int i = 0; i < 3; ++i) rig.ShiftUp();
		rig.throttle = 0.5f;
		// The clutch comes in over 101 stages of about 0.1 s, and the last stage lets it go
		// completely. Dropping it at once could stall the engine.
		for (int i = 0; i <= 100; ++i) {
			rig.clutchPulled = 1 - float(i) / 100;
			Turn(rig, 0.1f);
		}
	}
};

} // namespace

TEST_F(DynoRigTest, FullThrottleMeasuresTheEngine) {
	DynoRig rig(Build());
	RideAway(rig);
	ASSERT_TRUE(rig.engineOn) << rig.message;
	rig.throttle = 1;
	// The 6000 steps cap the run at 120 simulated seconds, so an engine that doesn't reach the
	// limiter fails the test instead of hanging it.
	for (int i = 0; i < 6000 && !rig.limiter; ++i) rig.Step(0.02f);
	EXPECT_TRUE(rig.limiter);
	const CurvePtr curve = UnifiedEngineCurve::Build(*rig.b, 100);
	// The wheel gets 90 % of the engine's power, so dividing by 0.9 brings the reading back to the
	// crank.
	EXPECT_NEAR(rig.peakWheelCv / 0.9f, curve->peakCv, 0.05f * curve->peakCv);
	EXPECT_NEAR(rig.peakWheelCvRpm, curve->peakCvRpm, 300);
	EXPECT_EQ(rig.runGear, 3);
	EXPECT_GT(rig.wheelCvByRpm.size(), 20u);

	// The warning needs the limiter to be held: it is absent after 2.4 s and present by 2.7 s.
	Turn(rig, 2.4f);
	EXPECT_THAT(rig.message, Not(HasSubstr("Fuori giri")));
	Turn(rig, 0.3f);
	EXPECT_THAT(rig.message, HasSubstr("Fuori giri"));
	rig.ResetCurve();
	EXPECT_EQ(rig.topKmh, 0);
	EXPECT_TRUE(rig.wheelNmByRpm.empty());
}

TEST_F(DynoRigTest, RefusesStallsAndBreaks) {
	DynoRig rig(Build());
	rig.ShiftUp();
	// In gear, a lever pulled to 0.79 is not enough to start; pulled to 1 it is.
	rig.clutchPulled = 0.79f;
	EXPECT_FALSE(rig.Start());
	EXPECT_EQ(rig.message, "Metti in folle o tira la frizione per avviare");
	rig.clutchPulled = 1;
	EXPECT_TRUE(rig.Start());
	rig.clutchPulled = 0.3f; // neither throttle nor patience
	Turn(rig, 5);
	EXPECT_FALSE(rig.engineOn);
	EXPECT_EQ(rig.message, "Motore spento: frizione rilasciata a giri troppo bassi");

	// Back in neutral the engine starts although the clutch is still at 0.3.
	rig.ShiftDown();
	ASSERT_TRUE(rig.Start());
	rig.thermo.engineTempC = 1000;
	rig.Step(0.02f);
	// Full damage written into the thermal state becomes a failure in the next Step, and Start
	// then refuses.
	rig.thermo.seizureDamage = 1;
	rig.Step(0.02f);
	EXPECT_TRUE(rig.justFailed);
	EXPECT_THAT(rig.message, HasSubstr("GUASTO: "));
	EXPECT_FALSE(rig.Start());
	EXPECT_EQ(rig.message, "Il motore non parte: guasto Seizure da riparare");
}

TEST_F(DynoRigTest, GearsForcedInLeaveAShock) {
	DynoRig rig(Build());
	rig.Start();
	rig.ShiftUp();
	EXPECT_TRUE(rig.shiftShock);
	EXPECT_EQ(rig.message, "Marcia 1");
	rig.throttle = 1;
	rig.ShiftUp();
	EXPECT_EQ(rig.message, "Cambiata senza frizione: attenzione alla crociera");
	EXPECT_GT(rig.shockNm, 0);
}

TEST_F(DynoRigTest, SweepIsPlayedBack) {
	Engine::Clock::Reset();
	const BuildPtr build = Build();
	build->carbFlow = 0.9f;
	const auto bench = std::make_shared<DynoBenchController>();
	EXPECT_EQ(bench->CurrentPoint().rpm, 0);
	bench->Run(build);
	// The whole result exists as soon as Run returns; the frames below only move the playback
	// along it.
	EXPECT_NEAR(bench->result->peakCv, UnifiedEngineCurve::Build(*build, 100)->peakCv, 0.05f);
	EXPECT_THAT(bench->result->warnings, testing::StartsWith("Carburatore non adatto (venturi 19 mm, ideale "));
	while (bench->running) {
		// Playback follows the shared clock, so it has to advance before each OnFrame. Resetting
		// it first keeps other tests' time out.
		Engine::Clock::BeginFrame(0.05);
		bench->OnFrame();
	}
	EXPECT_FLOAT_EQ(bench->CurrentPoint().rpm, bench->result->points.back().rpm);
}
