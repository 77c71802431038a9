/*
 * Rides a scooter from a simulated gamepad and checks what arrives at the throttle, brakes, clutch
 * lever and gearbox, then which help settings survive in the preferences. The driver runs the
 * frames, while the test itself steps the rider's physics in between. What the rider announces is
 * collected in one list that is not cleared, so an empty list at the end speaks for the whole
 * test.
 */
#include "racing/road_test.h"

#include "engine/core/preferences.h"
#include "support/driver.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using testing::ElementsAre;

namespace {

/// The player's own controls, from the keys to the scooter.
class PlayerHandsTest : public testing::Test {
protected:
	PlayerHandsTest() { Mount(3); }
	// Replaces the rider pointer but leaves the old node in the scene, so whoever mounts again
	// destroys that node first. Events of the earlier rider stay in the list.
	void Mount(int level) {
		const DatabasePtr database = AllodolaSimDatabase::Load();
		const auto scooter = AllodolaBuildFactory::CreateTemp(*database->Level(level));
		auto& node = Engine::Node::Create("pilota");
		node.Add<VehicleDynamicsController>();
		rider = &node.Add<AllodolaRoadController>();
		rider->Setup(scooter.career, scooter.vehicle, std::make_shared<AllodolaVehicleState>(), database, false);
		rider->ResetAt(0);
		rider->OnEvent.Add([this](const std::string& event) { events.push_back(event); });
	}
	void Frames(int count) {
		for (int i = 0; i < count; ++i) {
			game.Frames(1);
			// Two steps of 1/120 s go with each frame, so Frames(30) is 60 steps or half a second
			// of riding.
			for (int step = 0; step < 2; ++step) rider->Step(1 / 120.0f);
		}
	}

	// Members are set up before the constructor's body, so the driver is there when Mount creates
	// its nodes. Being declared first, it is also destroyed last.
	Tests::Driver game{"", {.pictures = false}};
	AllodolaRoadController* rider = nullptr;
	std::vector<std::string> events;
};

} // namespace

TEST_F(PlayerHandsTest, APadRidesTheScooter) {
	game.Trigger("rightTrigger", 0.8f);
	game.PadButton("leftShoulder", true);
	Frames(20);
	EXPECT_NEAR(rider->dyn->input.throttle, 0.8f, 0.05f);
	EXPECT_EQ(rider->ride.lever, 1);
	// The clutch is still held from above, so the shift adds no noise to the events checked below.
	game.Pad("rightShoulder");
	Frames(20);
	EXPECT_EQ(rider->dyn->gear, 1) << "one press, one gear";
	game.Stick("leftStick", {1, 0});
	Frames(30);
	EXPECT_GT(rider->ride.steerInput, 0.8f);
	game.Pad("dpad/down");
	game.Pad("select");
	EXPECT_THAT(events, ElementsAre("clutch_mode", "camera"));

	Engine::Input::RemoveDevice(*Engine::Input::Gamepad());
	Frames(30);
	EXPECT_EQ(rider->dyn->input.throttle, 0) << "the pad was pulled out at full throttle";
	EXPECT_NEAR(rider->ride.steerInput, 0, 0.05f);
}

/// While a panel stops the clock his presses belong to the panel.
TEST_F(PlayerHandsTest, WithHisInputOffHeIdlesOnTheBrakes) {
	rider->orders.onlyBrakes = 1;
	game.Trigger("rightTrigger", 1);
	for (const char* button : {"rightShoulder", "dpad/down", "dpad/up", "select", "start"}) game.Pad(button);
	Frames(20);
	EXPECT_TRUE(events.empty());
	EXPECT_EQ(rider->dyn->gear, 0);
	EXPECT_EQ(rider->dyn->input.throttle, 0);
	EXPECT_EQ(rider->dyn->input.brakeFront, 1);
	EXPECT_TRUE(rider->dyn->engineOn);
	// The trigger has been held since the start, so the throttle comes back without a new press,
	// whereas the button presses are gone.
	rider->orders.onlyBrakes = 0;
	Frames(10);
	EXPECT_EQ(rider->dyn->input.throttle, 1);
	EXPECT_EQ(rider->dyn->input.brakeFront, 0);
	EXPECT_TRUE(events.empty()) << "nothing was kept for later";
}

TEST_F(PlayerHandsTest, TheAutomaticGearboxDoesNotStallAtAStop) {
	const AIRiderBrain shiftPoints(*rider, nullptr, nullptr);
	rider->orders.autoGearbox = true;
	// The callback holds shiftPoints by reference, so that object has to live for as long as the
	// rider is stepped.
	rider->orders.upshiftRpm = [&](int gear) { return shiftPoints.UpshiftRpm(gear); };
	// The second round pulls away from whatever gear and clutch state the first stop left behind.
	for (int stop = 0; stop < 2; ++stop) {
		game.Trigger("rightTrigger", 1);
		Frames(300);
		EXPECT_GT(rider->SpeedKmh(), 40);
		game.Trigger("rightTrigger", 0);
		game.Trigger("leftTrigger", 1);
		Frames(400);
		EXPECT_EQ(rider->dyn->speedMs, 0);
		game.Trigger("leftTrigger", 0);
	}
	// The message is only evaluated when the check fails, so front() is not called on an empty
	// list.
	EXPECT_TRUE(events.empty()) << events.front();
}

/// Up again he stands in first gear. The engine must not die before he has taken the bars, whatever he did when he
/// fell.
TEST_F(PlayerHandsTest, AfterAFallTheEngineWaitsForHim) {
	for (const int level : {2, 5, 7})
		for (const ClutchMode mode : {ClutchMode::Assist, ClutchMode::AnalogLever, ClutchMode::Manual}) {
			SCOPED_TRACE(testing::Message() << "level " << level << ", clutch " << int(mode));
			rider->node().Destroy();
			Mount(level);
			rider->orders.clutchMode = mode;
			rider->dyn->gear = 1;
			game.Trigger("rightTrigger", 1);
			Frames(60);
			rider->Crash("prova");
			// The throttle stays partly open through the fall and the 4 s after it, which would
			// load the engine in first gear if the lever were let go.
			game.Trigger("rightTrigger", 0.4f);
			Frames(240);
			EXPECT_EQ(rider->ride.recoveries, 1);
			EXPECT_TRUE(rider->dyn->engineOn);
			EXPECT_EQ(rider->ride.lever, 1);
			// Until he touches the clutch the lever is held for him at 1. One press and release
			// hands it back, and half a second is enough for it to reach 0.
			game.PadButton("leftShoulder", true);
			Frames(5);
			game.PadButton("leftShoulder", false);
			Frames(30);
			EXPECT_EQ(rider->ride.lever, 0) << "it is his again";
		}
}

TEST_F(PlayerHandsTest, HisHelpIsRemembered) {
	EXPECT_EQ(ClutchSettings::Mode(), ClutchMode::Assist);
	EXPECT_TRUE(SteerSettings::Assist());
	EXPECT_TRUE(GearboxSettings::Auto());
	ClutchSettings::SetMode(ClutchSettings::Next(ClutchMode::Assist));
	GearboxSettings::SetAuto(false);
	Engine::Preferences::Reload();
	EXPECT_EQ(ClutchSettings::Mode(), ClutchMode::AnalogLever);
	EXPECT_FALSE(GearboxSettings::Auto());
	EXPECT_EQ(ClutchSettings::Next(ClutchMode::Manual), ClutchMode::Assist);
	// Stored numbers outside the modes go to the nearest end: 5 is read as Manual and -1 as
	// Assist.
	for (const auto& [stored, mode] : {std::pair(5, ClutchMode::Manual), {-1, ClutchMode::Assist}}) {
		Engine::Preferences::SetInt(ClutchSettings::Key, stored);
		EXPECT_EQ(ClutchSettings::Mode(), mode);
	}
	Engine::Preferences::SetInt(SteerSettings::Key, 2);
	EXPECT_FALSE(SteerSettings::Assist());
}
