/*
 * Checks the adapter that turns keys, mouse, pads and touch controls into one reading for riding
 * and one for the bench. It goes from the device in hand through bindings, rebinding and stored
 * bindings to the shaping of sticks, touch and vibration. The adapter is a single object reached
 * through Hands(). Destroying its node makes the next call build a new one that reads the
 * preferences again, and the tests use that as a restart. Ride hands out a press such as a gear
 * change once and smooths the steering over the time it is given, so the number and order of its
 * calls matter.
 */
#include "engine/core/clock.h"
#include "engine/core/loop.h"
#include "engine/ui/controls.h"
#include "hands_test.h"
#include "ui_input/input/haptics.h"
#include "ui_input/input/pad.h"
#include "ui_input/input/touch_controls.h"
#include "ui_input/kits/allodola_ui.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using namespace Torvella::Engine;
using testing::ElementsAre;

using InputAdapterTest = HandsTest;

// What is in hand

TEST_F(InputAdapterTest, FollowsWhatThePlayerUses) {
	int changes = 0;
	Hands().OnSchemeChanged.Add([&] { ++changes; });
	EXPECT_EQ(Hands().Scheme, InputScheme::KeyboardMouse);

	// This first use of the stick also brings the pad in. A deflection of about 0.22 must not
	// count as playing with it.
	game.Stick("leftStick", {0.2f, 0.1f}); // a worn stick at rest
	EXPECT_EQ(Hands().Scheme, InputScheme::KeyboardMouse);
	game.Pad("buttonWest");
	EXPECT_EQ(Hands().Scheme, InputScheme::Gamepad);
	game.MouseTo({3, 3});
	EXPECT_EQ(Hands().Scheme, InputScheme::Gamepad) << "the table was nudged";
	game.Touch(1, {200, 200});
	EXPECT_EQ(Hands().Scheme, InputScheme::Touch);
	game.Key("k");
	EXPECT_EQ(Hands().Scheme, InputScheme::KeyboardMouse);
	game.Trigger("rightTrigger", 0.3f);
	EXPECT_EQ(Hands().Scheme, InputScheme::Gamepad);
	game.Trigger("rightTrigger", 0);
	// When the pad in hand goes away, the scheme falls back to the keyboard without a key being
	// pressed.
	Input::RemoveDevice(*Input::Gamepad());
	game.Frames(1);
	EXPECT_EQ(Hands().Scheme, InputScheme::KeyboardMouse);
	// Pad, touch, keyboard, pad and keyboard again make five. The small stick movement and the
	// nudged mouse add none.
	EXPECT_EQ(changes, 5);
}

TEST_F(InputAdapterTest, APhoneStartsWithTouch) {
	Device::SetPlatform(Device::Platform::Android);
	// Nothing has been touched yet: the platform alone decides the starting scheme.
	EXPECT_EQ(Hands().Scheme, InputScheme::Touch);
	game.Click({100, 100});
	EXPECT_EQ(Hands().Scheme, InputScheme::Touch) << "phones make mouse events of touches";
	game.Key("k");
	EXPECT_EQ(Hands().Scheme, InputScheme::KeyboardMouse);
}

TEST_F(InputAdapterTest, KnowsThePadsFamily) {
	struct Case {
		const char *layout, *manufacturer, *product;
		PadFamily family;
	};
	// Layout, maker or product name can each settle the family. The last two products both contain
	// "wireless controller" apart from case, which makes a pad without a maker a PlayStation one,
	// yet the Xbox pad must stay Xbox.
	for (const Case& pad : {Case{"Gamepad", "", "", PadFamily::Xbox},
							{"DualShockGamepad", "", "", PadFamily::PlayStation},
							{"Gamepad", "Sony", "", PadFamily::PlayStation},
							{"Gamepad", "", "WIRELESS Controller", PadFamily::PlayStation},
							{"Gamepad", "Microsoft", "Xbox Wireless Controller", PadFamily::Xbox}}) {
		Input::Device device;
		device.layout = pad.layout, device.manufacturer = pad.manufacturer, device.product = pad.product;
		EXPECT_EQ(CrossPlatformInputAndUIAdapter::FamilyOf(device), pad.family) << pad.manufacturer << pad.product;
	}
}

// Bindings

TEST_F(InputAdapterTest, NamesTheControlOfAnAction) {
	struct Case {
		const char *action, *pad, *keyboard;
	};
	// An empty name means that there is no control for the action on that device, as for "Carena"
	// on the pad or "Zoom +" on the keyboard.
	for (const Case& c : {Case{"Gas", "rightTrigger", "w"},
						  {"Modalità frizione", "dpad/down", "m"},
						  {"Carena", "", "leftCtrl"},
						  {"Sterzo", "leftStick/x", ""},
						  {"Zoom +", "rightTrigger", ""},
						  {"Menu / Banco", "buttonNorth", "tab"},
						  {"Nessuna", "", ""}}) {
		EXPECT_EQ(Hands().ControlOf(c.action, true), c.pad) << c.action;
		EXPECT_EQ(Hands().ControlOf(c.action, false), c.keyboard) << c.action;
	}
	const std::vector<std::string> all = Hands().RebindableActions();
	ASSERT_EQ(all.size(), 23u);
	EXPECT_EQ(all.front(), "Gas");
	EXPECT_EQ(all[12], "Zoom +");
	EXPECT_EQ(Hands().BindingText("Frizione"), "Left Shift");
}

/// Keeps what a rebinding reports: "-" when it was cancelled.
struct Reported {
	std::vector<std::string> texts;
	// The callback holds `this`, so the Reported has to outlive each rebinding that it listens to.
	CrossPlatformInputAndUIAdapter::Rebound Listen() {
		return [this](std::optional<std::string> text) { texts.push_back(text.value_or("-")); };
	}
};

TEST_F(InputAdapterTest, ARebindingLastsAndCanBeTakenBack) {
	game.Pad("buttonNorth"); // a pad is in hand
	Reported reported;
	// What is in hand decides what a rebinding waits for. With the pad in hand neither the click
	// nor the g below may end it.
	Hands().Rebind("Gas", reported.Listen());
	game.Click({50, 50}); // the mouse never counts
	game.Key("g");
	EXPECT_TRUE(reported.texts.empty());
	game.HoldPad("leftShoulder", 0.2);
	EXPECT_THAT(reported.texts, ElementsAre("LB"));

	// Holds the button for one frame, reads the throttle and lets go again. The second frame makes
	// the release known, so that the next call starts from rest.
	const auto throttleOf = [&](const char* button) {
		Input::Feed::Set(PlugIn(), button, 1);
		game.Frames(1);
		const float throttle = Hands().Ride(0, 0.02f).throttle;
		Input::Feed::Set(PlugIn(), button, 0);
		game.Frames(1);
		return throttle;
	};
	EXPECT_EQ(throttleOf("leftShoulder"), 1);
	// "Gas" has two bindings on the pad. The new one replaces the trigger, and buttonSouth goes on
	// working.
	EXPECT_EQ(throttleOf("buttonSouth"), 1) << "the second binding stays";
	EXPECT_EQ(throttleOf("rightTrigger"), 0);

	Hands().node().DestroyNow(); // the next start of the game
	EXPECT_EQ(Hands().ControlOf("Gas", true), "leftShoulder");
	Hands().ResetBindings();
	EXPECT_EQ(Hands().ControlOf("Gas", true), "rightTrigger");
	// A reset removes the stored text altogether but keeps the version of the layout.
	EXPECT_FALSE(Preferences::Has("AllodolaSim.Bindings"));
	EXPECT_EQ(Preferences::Int("AllodolaSim.BindingsVer"), 3);
}

TEST_F(InputAdapterTest, AWaitingRebindingEndsInEveryWay) {
	Reported reported;
	// No pad is in hand, so this waits for a key. Escape is not taken as the new key but cancels,
	// which is reported as "-".
	Hands().Rebind("Gas", reported.Listen());
	game.Key("escape");
	// Without a keyboard binding to replace, it ends at once instead of waiting for ever.
	Hands().Rebind("Zoom +", reported.Listen()); // there is no key for it
	EXPECT_THAT(reported.texts, ElementsAre("-", "-"));

	Hands().Rebind("Gas", reported.Listen());
	// Only one rebinding can wait. Starting the second cancels the first, which brings the reports
	// from two to three.
	Hands().Rebind("Freno", reported.Listen()); // the first one hears that it is over
	EXPECT_EQ(reported.texts.size(), 3u);
	CrossPlatformInputAndUIAdapter::CancelRebind(); // the page is left
	EXPECT_EQ(reported.texts.size(), 4u);
	Hands().Rebind("Gas", reported.Listen());
	Hands().ResetBindings();
	EXPECT_EQ(reported.texts.size(), 5u);
	// Nobody is waiting any more, so the key must neither be reported nor stored.
	game.HoldKey("j", 0.3);
	EXPECT_EQ(reported.texts.size(), 5u);
	EXPECT_FALSE(Preferences::Has("AllodolaSim.Bindings"));
	game.Key("k"); // and all is as before
	EXPECT_EQ(Hands().ControlOf("Freno", false), "s");
}

TEST_F(InputAdapterTest, StoredBindingsFromElsewhereLeaveTheGamePlayable) {
	// Builds one entry of the stored text, naming the binding by its id and the new control by its
	// path.
	const auto stored = [](const std::string& id, const std::string& path) {
		return R"({"action":"","id":")" + id + R"(","path":")" + path +
			   R"(","interactions":"null","processors":"null"})";
	};
	struct Case {
		std::string text;
		int version;
		const char* control; // of "Frizione" on the keyboard
	};
	// Only the first entry fits in every respect. The others have an old version, an unknown key,
	// device or binding, or text that breaks off, and each must leave the default key in place.
	const Case cases[] = {
		{R"({"bindings":[)" + stored("Guida/Frizione/1", "<Keyboard>/c") + "]}", 3, "c"},
		{R"({"bindings":[)" + stored("Guida/Frizione/1", "<Keyboard>/c") + "]}", 2, "leftShift"}, // of an older layout
		{R"({"bindings":[)" + stored("Guida/Frizione/1", "<Keyboard>/turbo") + "]}", 3, "leftShift"},
		{R"({"bindings":[)" + stored("Guida/Frizione/1", "<Steering>/c") + "]}", 3, "leftShift"},
		{R"({"bindings":[)" + stored("Altro/Frizione/9", "<Keyboard>/c") + "]}", 3, "leftShift"},
		{R"({"bindings":[{"id")", 3, "leftShift"},
		{"[[[[", 3, "leftShift"},
	};
	for (const Case& c : cases) {
		Preferences::SetText("AllodolaSim.Bindings", c.text);
		Preferences::SetInt("AllodolaSim.BindingsVer", c.version);
		// The adapter has to be built anew to read what was just stored.
		Hands().node().DestroyNow();
		EXPECT_EQ(Hands().ControlOf("Frizione", false), c.control) << c.text;
		// Whatever was found, the version afterwards is the current one.
		EXPECT_EQ(Preferences::Int("AllodolaSim.BindingsVer"), 3);
	}
}

TEST_F(InputAdapterTest, APadPressRebindsThePad) {
	Engine::Handle<Node> screen = Canvas::Create("Comandi", 10).node();
	Button& button = AllodolaUI::Button(*screen, "Cambia", "Cambia", {0.4f, 0.4f, 0.6f, 0.5f});
	Reported reported;
	button.clicked.Add([&] { Hands().Rebind("Gas", reported.Listen()); });
	PlugIn();
	game.Key("k");
	UiEvents::Select(&button.node());
	// This one press has to do two things in order: put the pad in hand and then click. If the
	// click came first, Rebind would wait for a key and never take the shoulder button.
	game.Pad("buttonSouth"); // the first press after the keyboard
	game.HoldPad("leftShoulder", 0.2);
	EXPECT_THAT(reported.texts, ElementsAre("LB"));
}

TEST_F(InputAdapterTest, AtTheBenchARestingStickIsStill) {
	PlugIn();
	const auto cursor = [&](Vec2 stick) {
		game.Stick("leftStick", stick);
		return Hands().Bench().cursor;
	};
	EXPECT_EQ(cursor({0.13f, 0}), Vec2(0));
	// Beyond the dead zone the cursor gets the stick's value as it is, not stretched: 0.2 stays
	// 0.2.
	EXPECT_EQ(cursor({0.2f, 0}), Vec2(0.2f, 0));
	game.Stick("leftStick", {1, 1});
	// The corner (1, 1) has a length of about 1.41 and is brought back to 1, so diagonals are no
	// faster.
	EXPECT_NEAR(glm::length(Pad::LeftStick()), 1, 1e-4f);
	bool back = false;
	// Collected while frames run, since `back` is true only in the frame of the press.
	const Subscription bench(Loop::BeforeCanvasEvents, [&] { back |= Hands().Bench().back; });
	game.Key("delete");
	EXPECT_TRUE(back);
}

// Riding

TEST_F(InputAdapterTest, SteeringIsFineAtTheCentreAndCalmAtSpeed) {
	struct Case {
		float raw, sensitivity, shaped;
	};
	// The values fit a dead zone of 0.06, the rest stretched and raised to the power 1.6, then
	// multiplied by the sensitivity and held within 1. For 0.5: (0.44 / 0.94) ^ 1.6 = 0.2968, and
	// times 0.3 that is 0.0891.
	for (const Case& c :
		 {Case{0.05f, 1, 0}, {1, 1, 1}, {0.5f, 1, 0.2968f}, {0.5f, 0.3f, 0.0891f}, {-0.3f, 1, -0.1125f}, {0.7f, 2, 1}})
		EXPECT_NEAR(CrossPlatformInputAndUIAdapter::ShapeSteer(c.raw, c.sensitivity), c.shaped, 5e-4f) << c.raw;

	game.Stick("leftStick", {1, 0});
	EXPECT_NEAR(Hands().Ride(0, 0.02f).steer, 0.283f, 1e-3f);
	// A step of no time gives the present steering without moving it on.
	const float before = Hands().Ride(0, 0).steer;
	// Measured against what was still missing to full lock. In the same 0.02 s the steering covers
	// 0.283 of the way at a standstill but only 0.105 at a speed of 20.
	EXPECT_NEAR((Hands().Ride(20, 0.02f).steer - before) / (1 - before), 0.105f, 1e-3f);
}

TEST_F(InputAdapterTest, TheRightStickIsAClutchLeverOrAGearLever) {
	PlugIn();
	const auto ride = [&](Vec2 stick) {
		game.Stick("rightStick", stick);
		return Hands().Ride(0, 0.01f);
	};
	EXPECT_NEAR(ride({0, -0.5f}).clutchAnalog, 0.4706f, 1e-3f);
	EXPECT_TRUE(ride({0, -0.5f}).clutchAnalogActive);
	// So small a pull is taken as rest, and the clutch is then left to the other controls.
	EXPECT_FALSE(ride({0, -0.05f}).clutchAnalogActive);
	EXPECT_FALSE(ride({0.5f, -0.6f}).clutchAnalogActive) << "too far aside";

	CrossPlatformInputAndUIAdapter::SetRightStick(RightStickMode::SequentialShift);
	int ups = 0, downs = 0;
	// A shift needs the stick to come back to the centre first. The first 0.9 shifts up, falling
	// to 0.4 is not enough for another, and only after the 0 does -0.9 shift down. Holding on to
	// -1 adds nothing.
	for (const float y : {0.f, 0.9f, 0.9f, 0.4f, 0.9f, 0.f, -0.9f, -1.f}) {
		const RideInput input = ride({0, y});
		ups += input.gearUp;
		downs += input.gearDown;
		EXPECT_FALSE(input.clutchAnalogActive);
	}
	EXPECT_EQ(ups, 1);
	EXPECT_EQ(downs, 1);
}

TEST_F(InputAdapterTest, TheLeftStickPullsAndTucks) {
	PlugIn();
	struct Case {
		Vec2 stick;
		bool wheelie, tuck;
	};
	// Pulled straight back the stick lifts the wheel, pushed straight forward it tucks the rider
	// in. On a diagonal it does neither.
	for (const Case& c : {Case{{0, -0.9f}, true, false},
						  {{0.7f, -0.7f}, false, false},
						  {{0, 0.9f}, false, true},
						  {{0.7f, 0.7f}, false, false}}) {
		game.Stick("leftStick", c.stick);
		const RideInput ride = Hands().Ride(10, 0.01f);
		EXPECT_EQ(ride.wheelie, c.wheelie) << c.stick.x << " " << c.stick.y;
		EXPECT_EQ(ride.tuck, c.tuck) << c.stick.x << " " << c.stick.y;
	}
}

/// Reads the ride as a race does.
class Rider final : public Component {
public:
	int shifts = 0, kicks = 0;
	void OnFixedStep() override {
		const RideInput ride = CrossPlatformInputAndUIAdapter::I().Ride(0, Clock::FixedStep());
		shifts += ride.gearUp;
		kicks += ride.kick;
	}
};

TEST_F(InputAdapterTest, EachPressReachesTheRaceOnce) {
	// With the short step a frame can hold more than one step, with the long one it can hold none.
	// A press must neither be counted twice nor be lost.
	for (const float step : {1 / 120.f, 1 / 50.f}) {
		Clock::SetFixedStep(step);
		Rider& rider = Node::Create("Pilota").Add<Rider>();
		for (int i = 0; i < 20; ++i) game.Key("e");
		game.HoldKey("k", 0.5);
		game.Frames(3);
		EXPECT_EQ(rider.shifts, 20) << step;
		// Held for half a second, the key still kicks only once.
		EXPECT_EQ(rider.kicks, 1) << step;
		// Left alive, this rider would take presses away from the one in the next round.
		rider.node().Destroy();
	}
}

TEST_F(InputAdapterTest, TouchControlsJoinTheOthers) {
	constexpr float Fast = 25, Dt = 0.01f; // m/s, s
	Node& screen = Canvas::Create("Gara", 10).node();
	const auto button = [&](const char* name, Area area) -> Node& {
		return AllodolaUI::Panel(screen, name, area, {1, 1, 1}).node();
	};
	Hands().touchStick = VirtualJoystick::Build(screen, "Sterzo", {0, 0, 0.3f, 0.5f}, "STERZO");
	Hands().touchTuck = button("Carena", {0.4f, 0, 0.5f, 0.2f}).Add<HoldButton>();
	Hands().touchGearUp = button("Su", {0.5f, 0, 0.6f, 0.2f}).Add<HoldButton>();
	Hands().touchThrottle = button("Gas", {0.8f, 0, 1, 0.5f}).Add<PressureHoldTouchButton>();
	Hands().touchBrake = button("Freno", {0.6f, 0, 0.8f, 0.5f}).Add<PressureHoldTouchButton>();
	game.Frames(1);

	// The tap is over before Ride is called. The press waits for the first reading, which uses it
	// up, so the second finds nothing.
	game.Tap("Su");
	EXPECT_TRUE(Hands().Ride(Fast, Dt).gearUp) << "also after the finger has gone";
	EXPECT_FALSE(Hands().Ride(Fast, Dt).gearUp);

	game.Tap("Carena");
	EXPECT_TRUE(Hands().Ride(Fast, Dt).tuck);
	// A tap on this button switches the tuck on, and it lasts without a finger.
	EXPECT_TRUE(Hands().Ride(Fast, Dt).tuck);
	game.Touch(7, game.Where("Freno"));
	EXPECT_FALSE(Hands().Ride(Fast, Dt).tuck) << "braking sits the rider up";
	game.Lift(7);
	// The brake has switched the tuck off for good: letting go of it doesn't bring the tuck back.
	EXPECT_FALSE(Hands().Ride(Fast, Dt).tuck);

	const Vec2 stick = game.Where("Sterzo"); // steering and throttle with two thumbs
	game.Touch(1, stick);
	game.Touch(2, game.Where("Gas"));
	game.Touch(1, stick + Vec2(500, 0));
	game.Seconds(0.5);
	// A step of 10 s lets the smoothing run out, so that a single call reaches full lock.
	const RideInput ride = Hands().Ride(Fast, 10);
	EXPECT_NEAR(ride.steer, 1, 1e-3f);
	EXPECT_EQ(ride.throttle, 1);

	screen.Destroy(); // the race has ended, and its controls with it
	// The adapter still knows the controls of the destroyed screen and must read them as released.
	EXPECT_EQ(Hands().Ride(Fast, 10).throttle, 0);
}

TEST_F(InputAdapterTest, TheBenchReadsThePadOncePressed) {
	PlugIn();
	CrossPlatformInputAndUIAdapter::SetStickSensitivity(0.5f);
	game.Stick("leftStick", {1, 0});
	game.Trigger("leftTrigger", 0.6f);
	Input::Feed::Set(*Input::Gamepad(), "buttonEast", 1);
	game.Frames(1);
	const BenchInput bench = Hands().Bench();
	// Full deflection times the sensitivity of 0.5.
	EXPECT_EQ(bench.cursor, Vec2(0.5f, 0));
	EXPECT_NEAR(bench.zoom, -0.6f, 1e-6f);
	EXPECT_TRUE(bench.back);
	// The button is still held in this frame. Back belongs to the moment of the press and must not
	// repeat.
	game.Frames(1);
	EXPECT_FALSE(Hands().Bench().back);
}

TEST_F(InputAdapterTest, SettingsStayInTheirRange) {
	CrossPlatformInputAndUIAdapter::SetStickSensitivity(5);
	EXPECT_EQ(CrossPlatformInputAndUIAdapter::StickSensitivity(), 2);
	CrossPlatformInputAndUIAdapter::SetHapticsIntensity(-1);
	EXPECT_EQ(CrossPlatformInputAndUIAdapter::HapticsIntensity(), 0);
}

// Vibration

TEST_F(InputAdapterTest, APulseEndsOnThePadWhereItBegan) {
	game.Pad("buttonNorth");
	Input::Device& first = *Input::Gamepad();
	CrossPlatformInputAndUIAdapter::SetHapticsIntensity(0.5f);
	Hands().Rumble(0.4f, 0.4f, 0.15f);
	// Strength times intensity: 0.4 * 0.5 = 0.2. The pulse of 0.15 s is still felt after 0.1 s and
	// over after 0.2 s.
	EXPECT_FLOAT_EQ(first.rumbleLow, 0.2f);
	game.Seconds(0.1);
	EXPECT_FLOAT_EQ(first.rumbleHigh, 0.2f);
	game.Seconds(0.1);
	EXPECT_EQ(first.rumbleHigh, 0);

	Hands().Rumble(1, 1, 10);
	Input::Device& second = Input::AddVirtualGamepad("Another pad");
	Input::MakeCurrent(second);
	// The first pulse would last for 10 s, so the new one on the second pad has to end it there.
	Hands().Rumble(1, 1, 10);
	EXPECT_EQ(first.rumbleLow, 0);
	EXPECT_GT(second.rumbleLow, 0);
	Input::MakeCurrent(first);
	// The current pad is the first again, but the second one is shaking. Switching off must stop
	// the pad where the pulse began, not the one in hand.
	Hands().SetEnabled(false);
	EXPECT_EQ(second.rumbleLow, 0);
}

TEST_F(InputAdapterTest, APhoneVibratesWithinWhatCanBeFelt) {
	struct Phone : Device::PhoneServices {
		// The phone itself is handed over to Device, so it writes its pulses to a list that the
		// test can still read.
		std::vector<std::pair<int, int>>& pulses;
		explicit Phone(std::vector<std::pair<int, int>>& pulses) : pulses(pulses) {}
		void Vibrate(int milliseconds, int amplitude) override { pulses.push_back({milliseconds, amplitude}); }
	};
	std::vector<std::pair<int, int>> pulses; // ms, amplitude
	Device::SetPhone(std::make_unique<Phone>(pulses));
	Device::SetPlatform(Device::Platform::Android);
	CrossPlatformInputAndUIAdapter::SetHapticsIntensity(0.5f);
	Hands().Rumble(0.4f, 0.1f, 0.15f);
	CrossPlatformInputAndUIAdapter::PhoneVibrate(4, 0.001f);
	HapticFeedbackEngine::Pulse(0, 20);
	HapticFeedbackEngine::Pulse(2, 20);
	// The stronger of the two motors counts: 0.4 * 0.5 * 255 = 51. The others show the limits: 4
	// ms become 10, the faintest amplitude becomes 1, a pulse of strength 0 still gets 40, and
	// strength 2 ends at 255.
	EXPECT_THAT(pulses, ElementsAre(std::pair(150, 51), std::pair(10, 1), std::pair(20, 40), std::pair(20, 255)));

	pulses.clear(); // at full revs a tick every 45 ms
	for (int i = 0; i < 60; ++i) {
		HapticFeedbackEngine::EngineTick(1, 1);
		game.Frames(1);
	}
	// One call in three gets through. Those between come too soon after the last tick and are
	// dropped.
	EXPECT_EQ(pulses.size(), 20u);
}
