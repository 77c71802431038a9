/*
 * Feeds raw Android joystick controls into the engine and checks what the game reads from them
 * through Pad. Connect adds a device whose capabilities declare its motion axes, Set writes one
 * control and runs two frames, and Press does so twice, down and up. The bridge's calibration and
 * button map are static, so the fixture undoes both and removes the joysticks when a test ends;
 * otherwise the next test would start with them.
 */
#include "engine/core/text.h"
#include "hands_test.h"
#include "ui_input/input/joystick_bridge.h"
#include "ui_input/input/pad.h"

using namespace Torvella;
using namespace Torvella::Engine;

/// A phone's controller that Android takes for a joystick.
class JoystickBridgeTest : public HandsTest {
protected:
	JoystickBridgeTest() { JoystickBridge::Install(); }
	~JoystickBridgeTest() override {
		JoystickBridge::CancelCalibration();
		JoystickBridge::ResetMap();
		for (Input::Device* device : Input::Joysticks()) Input::RemoveDevice(*device);
	}
	Input::Device& Connect(const std::string& axes = "", const char* system = "Android") {
		Input::Device device;
		device.kind = Input::DeviceKind::Joystick;
		// Comparing with a std::string makes this a comparison of characters; two char pointers
		// would compare addresses.
		device.name = device.product = std::string("Pad cinese") + (system == std::string("Android") ? "" : " su PC");
		device.layout = "AndroidJoystick";
		device.interfaceName = system;
		device.capabilities = R"({"vendorId":1406,"productId":8201,"motionAxes":[)" + axes + "]}";
		device.controls = JoystickBridge::AndroidControls();
		// The comma stores the pointer before it is dereferenced. Set and Press work on this
		// member, so they follow the device connected last.
		return joystick = &Input::AddDevice(std::move(device)), *joystick;
	}
	void Set(const std::string& control, float value) {
		Input::Feed::Set(*joystick, control, value);
		game.Frames(2); // it passes through the virtual pad
	}
	void Press(int code) {
		Set("tvk" + std::to_string(code), 1);
		Set("tvk" + std::to_string(code), 0);
	}
	Input::Device* joystick = nullptr;
};

TEST_F(JoystickBridgeTest, PlaysAnAndroidJoystickUnlessThereIsARealPad) {
	Connect("", "Linux");
	EXPECT_FALSE(Pad::Connected());
	Input::RemoveDevice(*joystick);

	Connect();
	ASSERT_TRUE(JoystickBridge::Active);
	Set("tvk96", 1);
	EXPECT_TRUE(Pad::Held("A"));
	EXPECT_EQ(Hands().Scheme, AllodolaSim::InputScheme::Gamepad);
	Set("tvk4", 1); // Android's own key for "back"
	EXPECT_TRUE(Pad::Held("B"));
	Set("tva1", -1);
	// The raw axis grows downward and Pad's y grows upward, so -1 arrives as +1.
	EXPECT_EQ(Pad::LeftStick(), Vec2(0, 1));
	Set("tva15", 0.7f);
	Set("tva16", -0.7f);
	EXPECT_TRUE(Pad::Held("Right") && Pad::Held("Up"));

	Input::Device& real = Input::AddVirtualGamepad("Real pad");
	// No frame runs between adding the real pad and this check: the bridge has to step aside at
	// once and take its virtual pad with it, which leaves a count of one.
	EXPECT_FALSE(JoystickBridge::Active);
	EXPECT_EQ(Input::Gamepads().size(), 1u);
	Input::RemoveDevice(real);
	EXPECT_TRUE(JoystickBridge::Active);
	Input::RemoveDevice(*joystick);
	EXPECT_FALSE(Pad::Connected());
}

TEST_F(JoystickBridgeTest, FindsTriggersAndTheRightStickByTheDeclaredAxes) {
	Connect("0,1,11,12,13,14"); // triggers on Rx and Ry, released at -1
	game.Frames(2);
	// Mapping -1..1 to 0..1 would turn the initial 0 into 0.5, a half-pulled trigger, so the axis
	// must count as released until it first reports.
	EXPECT_EQ(Pad::RT(), 0) << "nothing has been reported yet";
	Set("tva13", -1);
	EXPECT_EQ(Pad::RT(), 0);
	Set("tva13", 1);
	EXPECT_EQ(Pad::RT(), 1);
	EXPECT_EQ(Pad::LT(), 0);
	Set("tva11", 1);
	EXPECT_EQ(Pad::RightStick(), Vec2(1, 0));
	Input::RemoveDevice(*joystick);

	// With 17 and 18 declared, the triggers move there and free 12 and 13 for the stick. These
	// triggers rest at 0, so 0.5 stays 0.5.
	Connect("0,1,12,13,17,18"); // the right stick on Rx and Ry
	Set("tva12", -1);
	Set("tva17", 0.5f);
	EXPECT_EQ(Pad::RightStick(), Vec2(-1, 0));
	EXPECT_EQ(Pad::LT(), 0.5f);
}

TEST_F(JoystickBridgeTest, CalibrationTakesTenNewButtons) {
	Connect();
	Set("tvk200", 1); // held already
	JoystickBridge::StartCalibration();
	Press(19); // the d-pad is not asked for
	EXPECT_EQ(JoystickBridge::CalibrationStep(), 0);
	Press(97);
	EXPECT_EQ(JoystickBridge::CalibrationStep(), 1);
	EXPECT_FALSE(Pad::Held("B")) << "the game hears nothing meanwhile";
	EXPECT_TRUE(Contains(JoystickBridge::Report(), "CALIBRAZIONE: premi ○ (Cerchio)  (2/10)"));
	// Nine codes after the accepted 97 make ten, and the step falls back to -1, which stands for
	// no calibration.
	for (int code : {96, 188, 189, 190, 191, 192, 193, 194, 195}) Press(code);
	EXPECT_EQ(JoystickBridge::CalibrationStep(), -1);
	// The position in the list decides the button: 97 comes first and so plays A, although it is B
	// by default.
	EXPECT_EQ(Preferences::Text("TV.PadMap.v1"), "97,96,188,189,190,191,192,193,194,195");
	Set("tvk97", 1);
	EXPECT_TRUE(Pad::Held("A"));
	EXPECT_FALSE(Pad::Held("B"));
	JoystickBridge::ResetMap();
	// Key 97 is still down, so the default map must take effect on a held key without a new press.
	game.Frames(2);
	EXPECT_TRUE(Pad::Held("B"));
}

TEST_F(JoystickBridgeTest, ReportsWhatItSees) {
	Connect("0,1,11,14");
	Set("tvk96", 1);
	const std::string report = JoystickBridge::Report();
	// The ids are printed in hexadecimal: 1406 is 057E and 8201 is 2009.
	for (const char* line : {"Gamepad in uso: TVPonteJoystick (Gamepad)", "ATTIVO su Pad cinese",
							 "• Pad cinese  [AndroidJoystick, joystick]  VID 057E PID 2009",
							 "Assi dichiarati: 0 1 11 14 · levetta dx Z/Rz", "Tasti premuti (codici Android): 96 ",
							 "Premuti: buttonSouth ", "Ultimo tasto: TVPonteJoystick → buttonSouth"})
		EXPECT_TRUE(Contains(report, line)) << line << "\nin\n" << report;
}
