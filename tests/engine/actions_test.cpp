/*
 * Drives actions through made-up input: a test sets controls on a virtual gamepad or the keyboard,
 * runs a frame and reads the actions bound to them. A control keeps its value until it is set
 * again, so presses add up within a test. Overrides replace the path of a binding and can be saved
 * as JSON or recorded by a Rebinding, which takes input away from the actions while it listens.
 */
#include <gmock/gmock.h>

#include "engine/core/json.h"
#include "engine/input/actions.h"
#include "engine/input_frames.h"

using namespace Torvella::Engine;
using Input::Action;
using Part = Input::Binding::Part;

namespace {

class ActionsTest : public InputTest {
protected:
	ActionsTest() {
		steer.Bind("<Keyboard>/a", Part::Negative).Bind("<Keyboard>/d", Part::Positive);
		steer.Bind("<Keyboard>/leftArrow", Part::Negative).Bind("<Keyboard>/rightArrow", Part::Positive);
		steer.Bind("<Gamepad>/leftStick/x");
		throttle.Bind("<Gamepad>/rightTrigger").Bind("<Gamepad>/buttonSouth").Bind("<Keyboard>/w");
		clutch.Bind("<Gamepad>/leftShoulder").Bind("<Keyboard>/leftShift");
		cursor.Bind("<Gamepad>/leftStick").Bind("<Gamepad>/dpad");
	}
	static void Press(Input::Device& device, std::string_view control, float value = 1) {
		Input::Feed::Set(device, control, value);
		Frame();
	}
	/// Waits until a better match can't come any more.
	static void Settle() { Frame(0.11f); }

	// Must stay the first of these members: they are initialised in this order, and the maps and
	// actions below are references into the set. The constructor body binds them only afterwards.
	Input::ActionSet set;
	Input::ActionMap& ride = set.Add("Guida");
	Input::ActionMap& bench = set.Add("Officina");
	Action& steer = ride.Add("Sterzo", Action::Kind::Value);
	Action& throttle = ride.Add("Gas", Action::Kind::Value);
	Action& clutch = ride.Add("Frizione", Action::Kind::Button);
	Action& cursor = bench.Add("Cursore", Action::Kind::Vector);
	Input::Device& pad = Input::AddVirtualGamepad("Pad");
	Input::Device& keyboard = Input::Keyboard();
};

} // namespace

TEST_F(ActionsTest, TheBindingPushedFurthestCounts) {
	Press(pad, "leftStick/x", 0.4f);
	EXPECT_FLOAT_EQ(steer.Value(), 0.4f);
	Press(keyboard, "a");
	EXPECT_FLOAT_EQ(steer.Value(), -1);
	// `a` is still held, so the pair gives 0 and the stick at 0.4 is the furthest again. The
	// arrows are a pair of their own and reach 1 despite it.
	Press(keyboard, "d");
	EXPECT_FLOAT_EQ(steer.Value(), 0.4f) << "both keys of a pair are none";
	Press(keyboard, "rightArrow");
	EXPECT_FLOAT_EQ(steer.Value(), 1);

	Press(pad, "rightTrigger", 0.3f);
	EXPECT_FLOAT_EQ(throttle.Value(), 0.3f);
	Press(pad, "buttonSouth");
	EXPECT_FLOAT_EQ(throttle.Value(), 1);

	Press(pad, "dpad/up");
	// Up and left together would have a length of 1.41; the vector is brought back to 1.
	Press(pad, "dpad/left");
	EXPECT_NEAR(glm::length(cursor.Vector()), 1, 1e-5f);
	EXPECT_LT(cursor.Vector().x, 0);
}

TEST_F(ActionsTest, AButtonIsReleasedWithItsLastControlEvenWhenThePadGoes) {
	Press(pad, "leftShoulder");
	EXPECT_TRUE(clutch.Pressed() && clutch.Held());
	// The shoulder button is held all the while, so letting go of the key is no release. Removing
	// the pad takes away the last holder, and that counts as one.
	Press(keyboard, "leftShift");
	Press(keyboard, "leftShift", 0);
	EXPECT_FALSE(clutch.Released());
	Input::RemoveDevice(pad);
	Frame();
	EXPECT_TRUE(clutch.Released() && !clutch.Held());
}

TEST_F(ActionsTest, OwnBindingsAreKeptAsJson) {
	throttle.bindings[0].override = "<Gamepad>/buttonEast";
	const std::string json = set.SaveOverrides();
	EXPECT_EQ(json, R"({"bindings":[{"action":"Guida/Gas","id":"Guida/Gas/0","path":"<Gamepad>/buttonEast",)"
					R"("interactions":"null","processors":"null"}]})");

	set.ClearOverrides();
	clutch.bindings[1].override = "<Keyboard>/k";
	// The text breaks off in the middle, and parsing must fail before any override is cleared. The
	// valid text afterwards clears the one on clutch, which it doesn't mention.
	EXPECT_THROW(set.LoadOverrides(R"({"bindings":[{"id":)"), JsonError);
	EXPECT_EQ(clutch.bindings[1].Effective(), "<Keyboard>/k") << "broken text changes nothing";
	set.LoadOverrides(json);
	EXPECT_EQ(throttle.bindings[0].Effective(), "<Gamepad>/buttonEast");
	EXPECT_EQ(clutch.bindings[1].Effective(), "<Keyboard>/leftShift") << "in place of all others";
	Press(pad, "buttonEast");
	EXPECT_FLOAT_EQ(throttle.Value(), 1);
	EXPECT_EQ(throttle.bindings[0].DisplayText(), "B");
	EXPECT_EQ(clutch.bindings[1].DisplayText(), "Left Shift");
}

TEST_F(ActionsTest, ANewBindingTakesThePressForItself) {
	std::optional<bool> outcome;
	Press(pad, "buttonSouth"); // clicks the row
	const auto rebinding =
		Input::Rebinding::Start(throttle, 0, Input::DeviceKind::Gamepad, [&](bool done) { outcome = done; });
	// No frame has run since Start, so the press is hidden at once and not from the next frame on.
	EXPECT_FALSE(pad.Find("buttonSouth")->Held());
	Settle();
	Press(pad, "buttonSouth", 0);
	Press(keyboard, "k");
	Settle();
	EXPECT_TRUE(rebinding->Active()) << "neither what was held nor a key counts";

	// Stick and button arrive in the same frame, and the button wins with 1 against 0.6. The
	// choice is final only after Settle; until then the press reaches neither the pad's state nor
	// the throttle.
	Input::Feed::Set(pad, "leftStick/x", 0.6f); // grazed on the way to the button
	Press(pad, "buttonNorth");
	EXPECT_FALSE(pad.AnyPressed());
	EXPECT_FLOAT_EQ(throttle.Value(), 0);
	Settle();
	EXPECT_EQ(outcome, true);
	EXPECT_EQ(throttle.bindings[0].override, "<Gamepad>/buttonNorth");
	EXPECT_FALSE(pad.Find("buttonNorth")->Held()) << "hidden until let go";
	// The release is swallowed together with the press it belongs to. Only the next press acts on
	// the throttle.
	Press(pad, "buttonNorth", 0);
	EXPECT_FALSE(pad.Find("buttonNorth")->Released());
	Press(pad, "buttonNorth");
	EXPECT_FLOAT_EQ(throttle.Value(), 1);
}

TEST_F(ActionsTest, EscapeOrAnotherRebindingCancels) {
	std::vector<std::string> heard;
	const auto start = [&](Action& action, const char* name) {
		// The returned handle is dropped, and the rebinding goes on without it. Starting the
		// second one calls back the first with false before any input comes.
		Input::Rebinding::Start(action, 0, Input::DeviceKind::Gamepad, [&heard, name](bool done) {
			heard.push_back(name + std::string(done ? " done" : " cancelled"));
		});
	};
	start(throttle, "throttle");
	start(clutch, "clutch");
	EXPECT_THAT(heard, testing::ElementsAre("throttle cancelled"));
	Press(keyboard, "escape");
	EXPECT_THAT(heard, testing::ElementsAre("throttle cancelled", "clutch cancelled"));
	EXPECT_FALSE(Input::KeyPressed("escape")) << "the page stays open";
	EXPECT_TRUE(throttle.enabled && clutch.enabled);
	EXPECT_EQ(clutch.bindings[0].override, "");
}
