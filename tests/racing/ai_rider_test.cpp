/*
 * Rides computer-driven scooters through the road simulation and checks how they race, launch,
 * restart and gain from better parts. A Brain sets a Rider's input, and the simulation then moves
 * the scooter, so in the hand-written loops the brain steps first. The rival race relies on the
 * order of the database's riders, from the slowest to the fastest.
 */
#include "racing/road_test.h"

#include "simulation/riding/tyres.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;

class AiRiderTest : public RoadTest {
protected:
	/// One of the game's rivals, on his own scooter.
	Rider& MountRival(const AIRiderProfile& profile) {
		// The profile's levelId must be among the database's levels, because the result is
		// dereferenced directly.
		const auto level = std::ranges::find(database->levels, profile.levelId, &ElaborationLevel::id);
		return Enter(AllodolaBuildFactory::CreateTemp(**level, &profile), std::make_shared<AllodolaVehicleState>(),
					 true);
	}
};

TEST_F(AiRiderTest, EveryRivalRidesTheCircuitWithoutAFault) {
	const TrackPtr track = Track::CityHillclimb(Vec3(0));
	float before = 90; // s
	for (const RiderPtr& profile : database->aiRiders) {
		SCOPED_TRACE(profile->name);
		Rider& rider = MountRival(*profile);
		Brain brain(rider, profile, track);
		float fastest = 0; // in bends, as a share of what they allow
		int topGear = 0;
		const float time = Race(rider, brain, *track, 120, [&] {
			const float radius = track->RadiusAt(rider.dyn->positionM);
			// This keeps the highest share over the run, so one bend above 0.8 is enough to prove
			// he races, while a single moment at 1.05 or more fails.
			fastest = std::max(fastest, rider.dyn->speedMs / Track::CornerLimit(radius, rider.dyn->v->tractionMu));
			topGear = std::max(topGear, rider.dyn->gear);
		});
		EXPECT_LT(time, before) << "the stronger, the faster";
		EXPECT_TRUE(events.empty()) << events[0];
		EXPECT_LT(fastest, 1.05f);
		EXPECT_GT(fastest, 0.8f) << "he does race";
		EXPECT_EQ(topGear, 4);
		EXPECT_EQ(rider.owned->crossShaftWear, 0);
		before = time;

		// The rider is marked as finished first, then gets ten seconds of brain steps to come to
		// rest.
		rider.finished = true;
		for (int i = 0; i < 10 / Dt; ++i) brain.Step(Dt, true, time), Step(rider, *track);
		EXPECT_LT(rider.SpeedKmh(), 1) << "he stops behind the finish";
	}
}

TEST_F(AiRiderTest, HeWaitsAtHisLaunchSpeedAndLeavesAfterHisReaction) {
	const TrackPtr track = Track::Drag400(Vec3(0));
	Rider& rider = Mount(3, true);
	const auto profile = std::make_shared<AIRiderProfile>();
	profile->reactionS = 0.35f;
	Brain brain(rider, profile, track);
	for (int i = 0; i < 300; ++i) brain.Step(Dt, false, 0), Step(rider, *track);
	EXPECT_GT(rider.dyn->rpm, 0.95f * rider.band.holdRpm);
	EXPECT_EQ(rider.dyn->positionM, 0);
	EXPECT_EQ(rider.dyn->gear, 1);
	float left = 0;
	// The loop ends when the clutch leaves 1, so left holds his reaction time. A rider who never
	// starts runs into the five-second cap and fails the check below.
	for (; rider.dyn->input.clutch == 1 && left < 5; left += Dt) brain.Step(Dt, true, left), Step(rider, *track);
	EXPECT_NEAR(left, 0.35f, 0.1f);

	for (int gear = 1; gear < 4; ++gear) EXPECT_GT(brain.UpshiftRpm(gear), rider.band.launchRpm);
	EXPECT_EQ(brain.UpshiftRpm(4), 0) << "there is no next one";
	EXPECT_EQ(brain.UpshiftRpm(0), brain.UpshiftRpm(5));
}

TEST_F(AiRiderTest, AStalledEngineIsKickedAtOnce) {
	const TrackPtr track = Track::Drag400(Vec3(0));
	Rider& rider = Mount(2, true);
	Brain brain(rider, nullptr, track);
	Race(rider, brain, *track, 5);
	rider.dyn->engineOn = false;
	EXPECT_LT(Race(rider, brain, *track), 30);
	EXPECT_EQ(events, std::vector<std::string>{"kick"});
}

/// What a player pays for must not slow him down.
TEST_F(AiRiderTest, NeitherPowerNorGripCostsTimeOverFourHundredMetres) {
	constexpr float Chance = 0.1f; // s
	const TrackPtr track = Track::Drag400(Vec3(0));
	// Best time so far for each tyre over the weaker levels; 99 lets the first run pass. Keeping
	// the minimum stops small losses from adding up: after a best of 16.20 s, 16.29 passes and
	// 16.31 fails, whatever came between.
	std::vector<float> weaker(3, 99);
	for (const int level : {3, 4, 5, 6, 7}) {
		float worseTyres = 99;
		size_t i = 0;
		// The tyres must stay in this order, from least to most grip, because each is compared
		// with those before it and i picks its slot in weaker.
		for (const auto& [tyre, bar] :
			 {std::pair(TireSystem::Touring, 1.9f), {TireSystem::SportSoft, 1.9f}, {TireSystem::SemiSlick, 1.35f}}) {
			SCOPED_TRACE(testing::Message() << "level " << level << ", " << tyre);
			Rider& rider = Mount(level, false, {StrongGearbox, std::string(tyre)});
			rider.state->tirePressRear = bar;
			rider.RefreshTires();
			rider.orders.autopilot = true;
			Brain brain(rider, nullptr, track);
			const float time = Race(rider, brain, *track, 60);
			EXPECT_LT(time, worseTyres + Chance);
			EXPECT_LT(time, weaker[i] + Chance);
			worseTyres = std::min(worseTyres, time);
			weaker[i] = std::min(weaker[i], time);
			++i;
		}
	}
}

TEST_F(AiRiderTest, TheLightestFlywheelHoldsAtTheRedLine) {
	Rider& rider = Mount(7, false, {"accensione_rotore_interno_0_45"});
	for (float t = 0; t < 30; t += Dt) {
		rider.ApplyRiderInput(Dt, 1, true);
		rider.Step(Dt);
	}
	EXPECT_TRUE(rider.dyn->engineOn) << rider.owned->failureCause;
}
