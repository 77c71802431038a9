/*
 * Checks how raw device events turn into what a frame sees. Events are fed in any number between
 * frames, and the fixture's Frame turns them into held, pressed and released states. The rule
 * behind many of the tests is that nothing short gets lost: when a press and its release arrive
 * together, the release waits for the next frame. Others check that states end properly when the
 * focus, a pad or the typing is taken away.
 */
#include <gmock/gmock.h>

#include "engine/input_frames.h"

using namespace Torvella::Engine;
using testing::ElementsAre;

TEST_F(InputTest, FramesAndFixedStepsSeeEachPressOnce) {
	for (const float frameTime : {1 / 30.f, 1 / 60.f, 1 / 144.f, 1 / 500.f, 0.1f}) { // 4, 2, 0 or 1, mostly 0, 12 steps
		int inFrames = 0, inSteps = 0;
		const auto frames = [&](int count) {
			for (int i = 0; i < count; ++i) {
				// The fixed steps ask inside the frame and the frame asks after them. At 1/500
				// most frames have no step, so a press must wait for the next step; at 0.1 only
				// the first of twelve may see it.
				Frame(frameTime, [&] { inSteps += Input::KeyPressed("e"); });
				inFrames += Input::KeyPressed("e");
			}
		};
		for (int press = 0; press < 3; ++press) {
			Input::Feed::Key("e", true);
			// Even at 1/500 ten frames last 20 ms, longer than two steps of 1/120, so each press
			// and each pause meets at least one step.
			frames(10);
			Input::Feed::Key("e", false);
			frames(10);
		}
		EXPECT_EQ(inFrames, 3) << frameTime;
		EXPECT_EQ(inSteps, 3) << frameTime;
	}
}

TEST_F(InputTest, AClickWithinOneFrameIsSeenWhereItHappened) {
	Input::Feed::MouseMove({100, 50});
	Input::Feed::MouseButton(0, true);
	Input::Feed::MouseMove({300, 50});
	Input::Feed::MouseButton(0, false);

	const Input::Control& button = *Input::Mouse().Find("leftButton");
	Frame();
	EXPECT_TRUE(button.Pressed() && button.Held());
	// The frame stops at the press: the second move, though already fed, waits together with the
	// release, so the click is seen at 100 and not at 300.
	EXPECT_EQ(Input::MousePosition(), Vec2(100, 50));
	Frame();
	EXPECT_TRUE(button.Released() && !button.Held());
	EXPECT_EQ(Input::MousePosition(), Vec2(300, 50));
	EXPECT_EQ(Input::MouseDelta(), Vec2(200, 0));
}

TEST_F(InputTest, ATremblingTriggerHoldsUpNothing) {
	Input::Device& pad = Input::AddVirtualGamepad("Pad");
	// The value changes sides twenty times and ends at 0.49. If each change waited for a frame of
	// its own, the stick set after them would arrive many frames late.
	for (int i = 0; i < 20; ++i) Input::Feed::Set(pad, "rightTrigger", i % 2 ? 0.49f : 0.51f);
	Input::Feed::Set(pad, "leftStick/x", 1);
	Frame();
	EXPECT_EQ(pad.Stick("leftStick").x, 1);
}

TEST_F(InputTest, LosingTheFocusReleasesEverything) {
	Input::Device& pad = Input::AddVirtualGamepad("Pad");
	Input::Feed::Key("w", true);
	Input::Feed::Set(pad, "leftStick/x", -1);
	Input::Feed::Touch(1, {10, 10}, true);
	Frame();
	EXPECT_TRUE(Input::KeyHeld("w"));
	EXPECT_TRUE(pad.Find("leftStick/left")->Held());

	Input::Feed::FocusLost();
	Frame();
	EXPECT_FALSE(Input::KeyHeld("w"));
	EXPECT_TRUE(Input::Keyboard().Find("w")->Released());
	EXPECT_EQ(pad.Stick("leftStick"), Vec2(0));
	EXPECT_FALSE(pad.Find("leftStick/left")->Held());
	// The finger is not dropped at once: it shows as Ended for one frame, so whoever follows it
	// can finish, and is gone in the next.
	ASSERT_EQ(Input::Touches().size(), 1u);
	EXPECT_EQ(Input::Touches()[0].phase, Input::Touch::Phase::Ended);
	Frame();
	EXPECT_TRUE(Input::Touches().empty());
}

TEST_F(InputTest, APadPulledOutInMidPressLetsGo) {
	std::vector<bool> changes;
	const Subscription heard(Input::DeviceChanged, [&](Input::Device&, bool added) { changes.push_back(added); });
	Input::Device& pad = Input::AddVirtualGamepad("Pad");
	Input::Feed::Set(pad, "buttonSouth", 1);
	Input::SetRumble(pad, 0.5f, 1);
	Frame();
	EXPECT_EQ(Input::Gamepad(), &pad);

	Input::RemoveDevice(pad);
	Frame();
	EXPECT_EQ(Input::Gamepad(), nullptr);
	// The reference stays usable after the removal, and the release can still be read from it.
	EXPECT_TRUE(pad.Find("buttonSouth")->Released());
	EXPECT_EQ(pad.rumbleHigh, 0);

	// The same name brings back the same object, which must not remember the button that was down
	// when it left.
	EXPECT_EQ(&Input::AddVirtualGamepad("Pad"), &pad) << "the same pad again";
	Frame();
	EXPECT_FALSE(pad.Find("buttonSouth")->Held());
	EXPECT_THAT(changes, ElementsAre(true, false, true));
}

TEST_F(InputTest, ThePadInUseIsTheOneTouchedLast) {
	Input::Device& first = Input::AddVirtualGamepad("One");
	Input::Device& second = Input::AddVirtualGamepad("Two");
	Input::Feed::Set(second, "buttonEast", 1);
	Frame();
	EXPECT_EQ(Input::Gamepad(), &second);
	// A stick that is slightly off centre can be read as it is, but does not make its pad the
	// current one.
	Input::Feed::Set(first, "leftStick/y", 0.1f); // worn out, not touched
	Frame();
	EXPECT_EQ(Input::Gamepad(), &second);
	EXPECT_FLOAT_EQ(first.Stick("leftStick").y, 0.1f) << "raw";
	Input::Feed::Set(first, "leftTrigger", 1);
	Frame();
	EXPECT_EQ(Input::Gamepad(), &first);
	Input::MakeCurrent(second);
	EXPECT_EQ(Input::Gamepad(), &second);
}

TEST_F(InputTest, TouchesKeepTheirOrderAndNumber) {
	using Phase = Input::Touch::Phase;
	const auto state = [] {
		std::vector<std::pair<int, Phase>> all;
		for (const Input::Touch& touch : Input::Touches()) all.emplace_back(touch.id, touch.phase);
		return all;
	};
	Input::Feed::Touch(1, {10, 10}, true);
	Input::Feed::Touch(2, {20, 20}, true);
	Input::Feed::Touch(2, {20, 20}, false); // a tap shorter than a frame
	Frame();
	EXPECT_THAT(state(), ElementsAre(std::pair(1, Phase::Began), std::pair(2, Phase::Began)));
	Input::Feed::Touch(1, {15, 10}, true);
	Frame();
	// The release that finger 2 had waiting arrives now, next to the move of finger 1; one
	// finger's delay does not hold up the other.
	EXPECT_THAT(state(), ElementsAre(std::pair(1, Phase::Moved), std::pair(2, Phase::Ended)));
	EXPECT_EQ(Input::Touches()[0].delta, Vec2(5, 0));
	Frame();
	EXPECT_THAT(state(), ElementsAre(std::pair(1, Phase::Stationary)));
}

TEST_F(InputTest, WhileTypingIsTakenKeysReachNothingElse) {
	Input::Feed::Key("m", true); // opens the field
	Frame();
	EXPECT_TRUE(Input::KeyPressed("m"));
	Input::TakeTyping(true);
	// Takes effect without a new frame, so the key that opened the field is hidden from whoever
	// asks later in the same frame.
	EXPECT_FALSE(Input::KeyPressed("m"));

	Input::Feed::Key("m", false);
	Input::Feed::Key("a", true);
	Input::Feed::Text("à");
	Input::Feed::Key("backspace", true);
	Input::Feed::Key("leftShift", true);
	Input::Feed::Key("leftArrow", true);
	Input::Feed::Key("leftArrow", true); // repeated by the system
	Input::Feed::Key("enter", true);
	Frame();
	EXPECT_FALSE(Input::Keyboard().AnyPressed());
	// Backspace arrives in the text as a character, in order with the letters, and is therefore
	// missing from the keys below.
	EXPECT_EQ(Input::TypedText(), "à\b");
	std::vector<std::string> keys;
	for (const Input::TypedKey& key : Input::TypedKeys()) keys.push_back(key.name);
	EXPECT_THAT(keys, ElementsAre("a", "leftShift", "leftArrow", "leftArrow", "enter"));
	// Index 2 is the first leftArrow, fed while leftShift was down.
	EXPECT_TRUE(Input::TypedKeys()[2].shift);

	Input::TakeTyping(false); // by Enter, which the finger still holds down
	// Fed again as a system repeat. The key counts as up until it has really been released, or the
	// Enter that closed the field would also act in the game.
	Input::Feed::Key("enter", true);
	Frame();
	EXPECT_FALSE(Input::KeyHeld("enter"));
	Input::Feed::Key("enter", false);
	Frame();
	Input::Feed::Key("enter", true);
	Frame();
	EXPECT_TRUE(Input::KeyPressed("enter"));
}
