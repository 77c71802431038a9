/*
 * Steps riders by hand on scooters of several levels and checks clutch, gears, steering, falls,
 * failures and what remains after a race. A test sets the orders, the road and the condition of
 * the scooter, then passes throttle and clutch to ApplyRiderInput before each Step, since the step
 * works with the controls it finds. Where a run-up would only cost time, Roll puts the scooter
 * straight into motion. Results are read from the ride, the dynamics, the fault reports and the
 * list of events.
 */
#include "racing/road_test.h"

#include "simulation/riding/tyres.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using testing::ElementsAre;

namespace {

class RoadControllerTest : public RoadTest {
protected:
	/// On a flat straight, by the controls of a script.
	void Ride(Rider& rider, float seconds, float throttle, bool clutchHeld = false) {
		// The time is checked before each step, so Ride(rider, Dt, 1) is exactly one step.
		for (float t = 0; t < seconds; t += Dt) {
			rider.ApplyRiderInput(Dt, throttle, clutchHeld);
			rider.Step(Dt);
		}
	}
	/// Rolling in a gear, engine and wheels at one speed.
	static void Roll(Rider& rider, float speedMs, int gear) {
		VehicleDynamicsController& d = *rider.dyn;
		d.gear = gear;
		d.speedMs = speedMs;
		// Wheel speed follows from road speed, and engine speed from the wheel and the gear's
		// ratio. All of them must agree, because the clutch is set as locked and has no slip to
		// even out a difference.
		d.omegaW = d.omegaF = speedMs / d.v->wheelRadiusM;
		d.omegaE = d.omegaW * rider.OverallRatio(gear);
		d.clutchLocked = true;
		rider.ride.lever = d.input.clutch = 0;
	}
	int Count(const std::string& event) const { return int(std::ranges::count(events, event)); }
};

} // namespace

// Clutch and gears

TEST_F(RoadControllerTest, TheLeverFollowsTheHandsOfEachClutchMode) {
	Rider& rider = Mount(2, false);
	// Moves only the hands and never steps the physics. The analogue value of 0.7 is passed every
	// time but counts only with analogHeld set and in its own mode.
	const auto after = [&](float seconds, bool button, bool analogHeld = false) {
		for (int i = 0; i < Engine::RoundToInt(seconds / Dt); ++i)
			rider.ApplyRiderInput(Dt, 0, button, analogHeld, 0.7f);
		return rider.ride.lever;
	};
	// The lever starts pulled and takes about 0.25 s to go out, so it is halfway after 0.125 s and
	// at 0 after 0.2 s more. Pulling it is faster: 0.125 s is enough for the whole way.
	EXPECT_NEAR(after(0.125f, false), 0.5f, 0.02f);
	EXPECT_EQ(after(0.2f, false), 0);
	EXPECT_EQ(after(0.125f, true), 1);
	EXPECT_EQ(after(0.3f, false, true), 0) << "only its own mode has the analogue lever";
	rider.orders.clutchMode = ClutchMode::AnalogLever;
	EXPECT_FLOAT_EQ(after(0.1f, false, true), 0.7f);
	EXPECT_EQ(rider.dyn->input.clutch, rider.ride.lever);
}

/// Let go with the throttle open: by himself he stalls or bogs down, with help he gets away.
TEST_F(RoadControllerTest, TheAssistedClutchGetsEveryLevelOffTheLine) {
	for (const int level : {1, 2, 5}) {
		SCOPED_TRACE(level);
		Rider& rider = Mount(level, false);
		rider.orders.clutchMode = ClutchMode::Assist;
		rider.RequestShift(+1);
		Ride(rider, 1, 1, true);
		// A lever simply let go would be out after 0.25 s. At 0.3 s the help must still be holding
		// the revs above the bottom of the power band.
		Ride(rider, 0.3f, 1);
		EXPECT_TRUE(rider.ride.assistActive);
		EXPECT_GT(rider.dyn->rpm, rider.band.bandLowRpm);
		Ride(rider, 3, 1);
		EXPECT_FALSE(rider.ride.assistActive);
		EXPECT_EQ(rider.ride.lever, 0);
		EXPECT_GT(rider.SpeedKmh(), 12);
		EXPECT_THAT(rider.state->reports, testing::IsEmpty()) << "it slips on purpose";
	}
	EXPECT_TRUE(events.empty());
}

TEST_F(RoadControllerTest, ShiftsWithoutTheClutchWearTheCrossShaftOut) {
	Rider& rider = Mount(3, false);
	Ride(rider, 0.2f, 0, true);
	EXPECT_FALSE(rider.RequestShift(-1)) << "below neutral is nothing";
	EXPECT_TRUE(rider.RequestShift(+1));
	Ride(rider, 0.3f, 0, true);
	EXPECT_EQ(rider.dyn->gear, 1);
	EXPECT_TRUE(events.empty());
	EXPECT_EQ(rider.owned->crossShaftWear, 0);

	// Roll also lets the lever go, so the next shift is made without the clutch.
	Roll(rider, 8, 1);
	Ride(rider, 0.1f, 1);
	EXPECT_TRUE(rider.RequestShift(+1));
	EXPECT_THAT(events, ElementsAre("clunk"));
	EXPECT_GT(rider.owned->crossShaftWear, 3);
	ASSERT_EQ(rider.state->reports.size(), 1u);
	EXPECT_EQ(rider.state->reports[0]->fault, FaultType::ShiftWithoutClutch);

	// With so little left, one more shift without the clutch breaks the shaft. The shift is
	// refused and the gearbox drops to neutral.
	rider.owned->crossShaftWear = 99;
	Ride(rider, 0.3f, 1);
	EXPECT_FALSE(rider.RequestShift(+1));
	EXPECT_EQ(rider.dyn->gear, 0);
	EXPECT_EQ(rider.owned->Failure(), EngineFailure::CrossShaft);
	EXPECT_EQ(rider.state->reports.size(), 1u) << "once told is enough";
	EXPECT_FALSE(rider.owned->failureCause.empty());
	EXPECT_EQ(events.back(), "cross_broken");
	Ride(rider, 0.3f, 0, true);
	EXPECT_TRUE(rider.RequestShift(+1)) << "with the clutch pulled he still gets home";
	Ride(rider, 0.3f, 0, true);
	EXPECT_TRUE(rider.RequestShift(+1));
	Ride(rider, 0.3f, 1);
	EXPECT_EQ(rider.dyn->gear, 2);

	// The failure is set both in the running engine and on the owned scooter, so that the shift
	// meets an engine that is already dead. The broken shaft must not replace it.
	rider.dyn->thermo->failure = EngineFailure::Seizure;
	rider.owned->SetFailure(EngineFailure::Seizure);
	EXPECT_FALSE(rider.RequestShift(+1));
	EXPECT_EQ(rider.owned->Failure(), EngineFailure::Seizure) << "which costs more to mend";
}

TEST_F(RoadControllerTest, AStalledEngineIsKickedWithTheClutchPulled) {
	Rider& rider = Mount(2, false);
	EXPECT_FALSE(rider.Kickstart()) << "it runs";
	Ride(rider, 0.2f, 0, true);
	rider.RequestShift(+1);
	Ride(rider, 0.3f, 0, true);
	// In gear with the clutch out and no throttle the engine stalls. The kick after it is refused
	// with kick_gear, because the rear wheel is still connected.
	Ride(rider, 2, 0);
	EXPECT_FALSE(rider.Kickstart());
	Ride(rider, 0.2f, 0, true);
	EXPECT_TRUE(rider.Kickstart());
	Ride(rider, 0.5f, 0, true);
	EXPECT_TRUE(rider.dyn->engineOn);
	rider.dyn->engineOn = false;
	rider.owned->SetFailure(EngineFailure::ConRod);
	EXPECT_FALSE(rider.Kickstart());
	// Kicking the running engine leaves no event, so the list begins with the stall.
	EXPECT_THAT(events, ElementsAre("stall", "kick_gear", "kick", "kick_fail"));
}

TEST_F(RoadControllerTest, TheAutomaticGearboxShiftsThePlayerThroughTheRace) {
	const TrackPtr track = Track::Drag400(Vec3(0));
	Rider& rider = Mount(4, false);
	const Brain shiftPoints(rider, nullptr, track);
	rider.orders.clutchMode = ClutchMode::Assist;
	rider.orders.autoGearbox = rider.orders.holdStart = true;
	// The automatic gearbox is on but has no upshiftRpm yet, so it must leave gear and clutch
	// alone.
	Ride(rider, 1, 1);
	EXPECT_EQ(rider.dyn->gear, 0) << "without shift points the clutch stays his";

	rider.ResetAt(0);
	rider.orders.upshiftRpm = [&](int gear) { return shiftPoints.UpshiftRpm(gear); };
	// First gear goes in while the start is held, and full throttle must not move the scooter.
	Ride(rider, 1, 1);
	EXPECT_EQ(rider.dyn->gear, 1);
	EXPECT_EQ(rider.dyn->speedMs, 0) << "held until the start";
	rider.orders.holdStart = false;
	Ride(rider, 15, 1);
	EXPECT_EQ(rider.dyn->gear, 4);
	EXPECT_GT(rider.SpeedKmh(), 110);
	// Rolling out with the throttle closed has to bring him down to first without a stall, a clunk
	// or any wear.
	Ride(rider, 40, 0);
	EXPECT_EQ(rider.dyn->gear, 1);
	EXPECT_TRUE(rider.dyn->engineOn);
	EXPECT_TRUE(events.empty());
	EXPECT_EQ(rider.owned->crossShaftWear, 0);
}

// Steering

/// The bend is steered for an assisted rider: he gets round without touching the bars.
TEST_F(RoadControllerTest, AnAssistedRiderFollowsTheRoad) {
	const TrackPtr track = Track::CityHillclimb(Vec3(0));
	Rider& rider = Mount(3, false);
	rider.road.lateralEnabled = true;
	rider.road.halfRoad = track->width / 2;
	rider.road.lane = 1;
	const auto lap = [&] {
		rider.ResetAt(0);
		// The sideways distance is counted from his lane, not from the middle of the road, so less
		// than 0.5 means he keeps his lane.
		float widest = 0;
		for (int i = 0; i < 10000 && rider.dyn->positionM < track->finishM && !rider.ride.crashed; ++i) {
			// Setting the motion anew in each step holds 8 m/s in second gear, so that steering
			// alone decides the lap. The limit of 10000 steps ends a lap that gets nowhere.
			Roll(rider, 8, 2);
			Step(rider, *track);
			widest = std::max(widest, std::abs(rider.ride.lateralM));
		}
		return widest;
	};
	EXPECT_LT(lap(), 0.5f);
	EXPECT_FALSE(rider.ride.crashed);
	SteerSettings::SetAssist(false);
	EXPECT_GT(lap(), 5);
	EXPECT_EQ(rider.ride.crashReason, "Uscita di strada contro il muretto");
	EXPECT_NEAR(rider.dyn->positionM, 160, 20) << "straight on in the first bend";
}

TEST_F(RoadControllerTest, TooMuchSteeringSlidesHimOffTheRoad) {
	struct Case {
		TrackSurface surface;
		float speedMs;
		bool assisted;
		const char* fall;
	};
	const Case cases[] = {
		{TrackSurface::Asphalt, 20, false, "Scivolata in piega: troppo sterzo per l'aderenza"},
		{TrackSurface::Curb, 20, false, "Scivolata sul cordolo in piega"},
		{TrackSurface::Gravel, 20, false, "Scivolata sulla ghiaia a bordo strada"},
		{TrackSurface::Asphalt, 5.5f, false, ""},
		{TrackSurface::Asphalt, 20, true, ""},
	};
	for (const Case& c : cases) {
		SCOPED_TRACE(testing::Message() << int(c.surface) << " at " << c.speedMs);
		Rider& rider = Mount(3, false);
		// The setting belongs to no rider, so every case sets it again and does not inherit it
		// from the one before.
		SteerSettings::SetAssist(c.assisted);
		rider.road.lateralEnabled = true;
		rider.road.surfaceQuery = [&](float, float, std::string&) { return c.surface; };
		rider.ride.surface = c.surface;
		rider.ride.steerInput = 1;
		int steps = 0;
		for (; steps < 120 && !rider.ride.crashed; ++steps) {
			// Only the sideways motion is stepped, and Roll restores the speed each time, so the
			// braking given below acts on the bend without slowing him.
			Roll(rider, c.speedMs, 3);
			rider.dyn->axMs2 = -3; // braking into the bend
			rider.StepLateral(Dt);
		}
		// An empty reason stands for a rider who stays up, as at 5.5 m/s or with the help switched
		// on.
		EXPECT_EQ(rider.ride.crashReason, c.fall);
		EXPECT_GE(float(steps) * Dt, 0.35f);
		EXPECT_GT(rider.ride.leanRad, 0.1f) << "to the right";
	}
}

TEST_F(RoadControllerTest, BesideTheRoadLieKerbGravelAndWall) {
	Rider& rider = Mount(3, false);
	rider.road.lateralEnabled = true;
	rider.road.halfRoad = 3.5f;
	const auto at = [&](float place) {
		// Clears an earlier crash and any sideways drift, so the lane alone decides where he is.
		rider.ride = {};
		rider.road.lane = place;
		rider.StepLateral(Dt);
		return rider.ride.surface;
	};
	EXPECT_EQ(at(-2.89f), TrackSurface::Asphalt);
	// The kerb lies inside the half width: 3.4 is on it although the road ends at 3.5. Gravel
	// follows, and between 6.4 and 6.6 the wall begins.
	EXPECT_EQ(at(3.4f), TrackSurface::Curb);
	EXPECT_EQ(at(-6.4f), TrackSurface::Gravel);
	EXPECT_LT(rider.ride.surfaceGripLong, 1);
	EXPECT_FALSE(rider.ride.crashed);
	EXPECT_EQ(at(6.6f), TrackSurface::Wall);
	EXPECT_TRUE(rider.ride.crashed);
	// A query of the road's own replaces these strips, so even the middle can be a wall. The text
	// it fills in becomes the reason for the crash.
	rider.road.surfaceQuery = [](float, float, std::string& wall) {
		wall = "Contro il guardrail sul mare";
		return TrackSurface::Wall;
	};
	at(0);
	EXPECT_EQ(rider.ride.crashReason, "Contro il guardrail sul mare");
}

// Falls

TEST_F(RoadControllerTest, AFallenRiderGetsUpWhereHeFell) {
	Rider& rider = Mount(3, false);
	rider.ResetAt(350);
	Roll(rider, 15, 3);
	rider.SnapshotPhysics();
	rider.Crash("prova");
	// After 1.4 s he is still down and his throttle is ignored; the 0.12 s below take him past the
	// moment he gets up.
	Ride(rider, 1.4f, 1);
	EXPECT_TRUE(rider.ride.crashed);
	EXPECT_EQ(rider.dyn->input.throttle, 0);
	EXPECT_LT(rider.dyn->speedMs, 8);
	// This snapshot still holds the fallen rider. Getting up has to renew the stored states too,
	// or drawing between them would show him sliding.
	rider.SnapshotPhysics();
	Ride(rider, 0.12f, 0, true);
	EXPECT_FALSE(rider.ride.crashed);
	EXPECT_EQ(rider.ride.recoveries, 1);
	EXPECT_EQ(rider.dyn->gear, 1);
	EXPECT_EQ(rider.dyn->speedMs, 0);
	EXPECT_TRUE(rider.dyn->engineOn);
	EXPECT_EQ(rider.RenderState(0).s, rider.RenderState(1).s) << "he doesn't slide back on the screen";
	EXPECT_GT(rider.dyn->positionM, 350);
	EXPECT_THAT(events, ElementsAre("crash", "stall", "recover"));

	rider.finished = true;
	rider.Crash("prova");
	EXPECT_FALSE(rider.WillRecover());
	// Put back so that the next refusal can come only from the frame and not from the finish.
	rider.finished = false;
	rider.Crash("La scocca si è piegata al centro");
	EXPECT_FALSE(rider.WillRecover()) << "nobody rides a bent frame";
}

TEST_F(RoadControllerTest, ABentFrameIsNoSeizure) {
	Rider& rider = Mount(3, false);
	rider.chassisDyn->OnEvent("break");
	EXPECT_THAT(events, ElementsAre("crash"));
}

TEST_F(RoadControllerTest, ASeizedEngineThrowsHimOffUnlessHePullsTheClutch) {
	for (const bool pulls : {true, false}) {
		Rider& rider = Mount(3, false);
		Roll(rider, 30, 4);
		rider.state->faults->pistonArrowToExhaust = false; // the piston is in the wrong way round
		while (!rider.diag->seized) Ride(rider, Dt, 1);
		EXPECT_EQ(rider.dyn->thermo->failure, EngineFailure::Seizure);
		events.clear();
		for (int i = 0; i < 150; ++i) {
			rider.ApplyRiderInput(Dt, 1, pulls);
			// Keeps him at 10 m/s or more, so that he can't stay up merely because he has come to
			// a stop.
			rider.dyn->speedMs = std::max(rider.dyn->speedMs, 10.0f);
			rider.Step(Dt);
		}
		EXPECT_EQ(rider.ride.crashed, !pulls);
		EXPECT_FALSE(rider.dyn->engineOn);
		// Pulling the clutch saves him from the fall but not the engine, so in neither case does
		// he ride on.
		EXPECT_FALSE(rider.WillRecover());
	}
}

TEST_F(RoadControllerTest, HeHearsOfWhateverBreaksUnderWay) {
	Rider& rider = Mount(3, false);
	Roll(rider, 20, 3);
	rider.dyn->thermo->clutchDamage = 1.1f;
	// Damage of 1.1 is enough to break the clutch. It is announced as kick_fail, not as a seizure.
	Ride(rider, 0.5f, 1);
	EXPECT_FALSE(rider.dyn->engineOn);
	EXPECT_THAT(events, ElementsAre("kick_fail"));
}

/// He has 0.8 s to pull the clutch, so he must hear of it at once.
TEST_F(RoadControllerTest, ALeanSeizureIsAnnouncedOnce) {
	Rider& rider = Mount(3, false);
	Roll(rider, 20, 3);
	rider.dyn->thermo->seizureDamage = 1.1f;
	Ride(rider, 0.5f, 1);
	EXPECT_EQ(rider.dyn->thermo->failure, EngineFailure::Seizure);
	EXPECT_THAT(events, ElementsAre("seize"));
	ASSERT_EQ(rider.state->reports.size(), 1u) << "what it died of can be read in the workshop";
	EXPECT_TRUE(rider.state->reports[0]->fatal);
}

/// A strong engine on soft drag tyres, uphill in first gear, leaning back.
TEST_F(RoadControllerTest, HelpKeepsHimFromFallingOnHisBack) {
	for (const ClutchMode mode : {ClutchMode::Assist, ClutchMode::Manual}) {
		Rider& rider = Mount(6, false, {StrongGearbox, std::string(TireSystem::SemiSlick)});
		rider.state->tirePressRear = 1.35f;
		// A changed pressure takes effect only once the tyres are read again.
		rider.RefreshTires();
		rider.orders.clutchMode = mode;
		rider.dyn->gradeRad = 0.1f;
		rider.RequestShift(+1);
		Ride(rider, 1, 1, true);
		float steepest = 0;
		for (int i = 0; i < 480 && !rider.ride.crashed; ++i) {
			rider.ApplyRiderInput(Dt, 1, false);
			// Set between the hands and the step, so that this step sees it whatever
			// ApplyRiderInput has written.
			rider.dyn->input.pull = 1;
			rider.Step(Dt);
			steepest = std::max(steepest, rider.dyn->wheelie->ThetaDeg());
		}
		EXPECT_EQ(rider.ride.crashed, mode == ClutchMode::Manual) << steepest;
		EXPECT_GT(steepest, 2) << "it does rise";

		rider.orders.clutchMode = ClutchMode::Manual;
		// The controls may still hold a lean from the assisted run, and the first step without
		// help has to take it back to 0.
		rider.Step(Dt);
		EXPECT_EQ(rider.dyn->input.lean, 0) << "without help nobody leans forward for him";
	}
}

// What a ride leaves behind

TEST_F(RoadControllerTest, OnlyThePlayersScooterKeepsTheRace) {
	for (const bool ai : {false, true}) {
		SCOPED_TRACE(ai);
		Rider& rider = Mount(5, ai, {"filtro_vari_tromboncino_d_aspirazione_aperto"});
		Roll(rider, 20, 3);
		for (int i = 0; i < 600; ++i) {
			// Writing the whole input each time also lets go of clutch and brakes, so player and
			// AI ride exactly alike.
			rider.dyn->input = {.throttle = 1};
			rider.Step(Dt);
		}
		EXPECT_EQ(rider.state->ringWear > 0, !ai) << "dirt through the open intake";
		rider.PersistAfterRace();
		const float km = rider.owned->totalKm;
		// The kilometres are booked for the AI's scooter as well; the worn rings are what only the
		// player keeps.
		EXPECT_NEAR(km, rider.dyn->odometerM / 1000, 1e-5f);
		EXPECT_GT(rider.state->chtResidualC, 35);
		rider.PersistAfterRace();
		EXPECT_EQ(rider.owned->totalKm, km) << "booked once";
	}
}

TEST_F(RoadControllerTest, TyresCountOnceHoweverOftenTheyAreRead) {
	Rider& rider = Mount(3, false, {std::string(TireSystem::SportSoft)});
	const float grip = rider.dyn->v->tractionMu, wheel = rider.dyn->v->wheelInertia;
	// A second scooter on its usual tyres stands beside the first, which is still needed below.
	EXPECT_GT(grip, Mount(3, false).dyn->v->tractionMu);
	rider.RefreshTires();
	// Exactly equal, so each reading must start from the bare values; multiplying the current ones
	// would make the grip grow with every call.
	EXPECT_EQ(rider.dyn->v->tractionMu, grip);
	EXPECT_EQ(rider.dyn->v->wheelInertia, wheel);
	rider.state->tirePressFront = rider.state->tirePressRear = 1.2f;
	rider.RefreshTires();
	EXPECT_NE(rider.dyn->v->tractionMu, grip);
	// Reckons with the standard pressure for this reading only and leaves the stored 1.2 as it is.
	rider.RefreshTires(Rider::TirePressure::Standard);
	EXPECT_EQ(rider.dyn->v->tractionMu, grip);
	EXPECT_FLOAT_EQ(rider.state->tirePressRear, 1.2f) << "for the next race that asks for it";
}

TEST_F(RoadControllerTest, AScooterThatNobodyKnowsStandsStill) {
	auto& node = Engine::Node::Create("pilota");
	node.Add<VehicleDynamicsController>();
	Rider& rider = node.Add<Rider>();
	const auto career = std::make_shared<SaveData>();
	// The model is in no database and there is no vehicle state either. Every call below must cope
	// with that, and the gear count falls back to 4.
	rider.Setup(career, career->CreateVehicle("nessuna", 100, 0), nullptr, database, false);
	rider.ResetAt(0);
	rider.Step(Dt);
	rider.SnapshotPhysics();
	rider.PersistAfterRace();
	EXPECT_FALSE(rider.Kickstart());
	EXPECT_FALSE(rider.RequestShift(+1));
	EXPECT_EQ(rider.GearCount(), 4);
	EXPECT_EQ(rider.SpeedKmh(), 0);
}
