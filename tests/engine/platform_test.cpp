/*
 * Checks how the window and pad code turns SDL's events and device state into engine input and
 * window sizes. Events are either built by hand and given to Window::Handle, or come from virtual
 * joysticks and are fetched by Pump, which ends with a frame so that Input shows their effect. The
 * variable that picks SDL's video driver has to be set before Window::Open, and it outlives the
 * test that set it.
 */
#include <SDL.h>

#include "engine/core/loop.h"
#include "engine/input_frames.h"
#include "engine/platform/messages.h"
#include "engine/platform/pads.h"
#include "engine/platform/window.h"

using namespace Torvella::Engine;

namespace {

class PlatformTest : public InputTest {
protected:
	/// What SDL reports, then a frame.
	static void Pump() {
		SDL_Event message;
		while (SDL_PollEvent(&message)) Window::Handle(message);
		Frame();
	}
};

int PlugIn(SDL_JoystickType type, int buttons) {
	return SDL_JoystickAttachVirtual(type, SDL_CONTROLLER_AXIS_MAX, buttons, 0);
}

} // namespace

TEST_F(PlatformTest, WithoutADisplayThereIsNoWindowAndNoCrash) {
	setenv("SDL_VIDEODRIVER", "nonexistent", 1);
	EXPECT_FALSE(Window::Open("Test", 1280, 720));
	EXPECT_EQ(Window::PixelSize(), Vec2(0));
	EXPECT_TRUE(Window::OfferedSizes().empty());
	Window::SetFullScreen(true);
	Window::Pump();
	Window::Close();
}

TEST_F(PlatformTest, KeysFingersAndQuitAreUnderstood) {
	SDL_Event message{};
	message.type = SDL_KEYDOWN;
	message.key.state = SDL_PRESSED;
	message.key.keysym.scancode = SDL_SCANCODE_LSHIFT;
	Window::Handle(message);
	Frame();
	EXPECT_TRUE(Input::KeyPressed("leftShift"));

	const auto finger = [](Uint32 type, SDL_FingerID id) {
		SDL_Event event{};
		event.type = type;
		event.tfinger.fingerId = id;
		Window::Handle(event);
	};
	// SDL's finger ids are 64 bits wide, and this one does not fit into 32. The finger that stays
	// down is 77 to SDL but is expected as 2, so ids are numbered anew. The frames let the lifted
	// finger leave the list.
	finger(SDL_FINGERDOWN, 1'000'000'000'001);
	finger(SDL_FINGERDOWN, 77);
	finger(SDL_FINGERUP, 1'000'000'000'001);
	Frame();
	Frame();
	Frame();
	ASSERT_EQ(Input::Touches().size(), 1u);
	EXPECT_EQ(Input::Touches()[0].id, 2);

	message = {};
	message.type = SDL_QUIT;
	Window::Handle(message);
	EXPECT_TRUE(Loop::QuitRequested());
}

TEST_F(PlatformTest, AFullScreenShowsTheSizeThatWasSet) {
	EXPECT_EQ(Window::PictureIn({2560, 1440}, {1280, 720}), Vec2(1280, 720));
	// The set height is kept and the width follows the screen: 2560 × 720 / 1080 = 1706.7, rounded
	// to 1707. A size beyond the screen's own pixels, as in the next case, is cut to them.
	EXPECT_EQ(Window::PictureIn({2560, 1080}, {1280, 720}), Vec2(1707, 720)) << "in the screen's own shape";
	EXPECT_EQ(Window::PictureIn({1920, 1080}, {3840, 2160}), Vec2(1920, 1080));
}

TEST_F(PlatformTest, AWindowAndItsFrameFitTheFreePartOfTheScreen) {
	const Window::Place free{0, 30, 1280, 770}; // below a bar
	const Window::Frame frame{.left = 1, .right = 1, .top = 20, .bottom = 5};
	// The frame takes 1 + 1 from 1280 and 20 + 5 from 770, which leaves 1278 × 745 starting at 1,
	// 50.
	EXPECT_EQ(Window::PlaceIn(free, frame, {1280, 800}), (Window::Place{1, 50, 1278, 745}));
	// A size that fits is centred in that rest: 1 + (1278 - 800) / 2 = 240 and 50 + (745 - 600) /
	// 2 = 122, rounded down.
	EXPECT_EQ(Window::PlaceIn(free, frame, {800, 600}), (Window::Place{240, 122, 800, 600}));
}

TEST_F(PlatformTest, TheSizeCanBeChangedInFullScreenAndLastsBeyondIt) {
	setenv("SDL_VIDEODRIVER", "offscreen", 1); // whose screen has 1024 × 768 pixels
	ASSERT_TRUE(Window::Open("Test", 800, 600));
	const auto middle = [] { // of the window, where the mouse clicks
		SDL_Event message{};
		message.type = SDL_MOUSEMOTION;
		SDL_GetWindowSize(Window::Sdl(), &message.motion.x, &message.motion.y);
		message.motion.x /= 2;
		message.motion.y /= 2;
		Window::Handle(message);
		Frame();
		return Input::MousePosition();
	};
	Window::SetFullScreen(true);
	for (const Window::Size size : {Window::Size{640, 480}, {1024, 768}, {800, 600}}) {
		Window::SetSize(size);
		EXPECT_EQ(Window::PixelSize(), Vec2(size.width, size.height));
		EXPECT_EQ(Window::OwnPixels(), Vec2(1024, 768));
		// The mouse moves in window units and has to be scaled to the picture: at 640 × 480 the
		// screen's middle 512, 384 must come out near 320, 240.
		EXPECT_LT(glm::distance(middle(), Window::PixelSize() / 2.f), 1);
	}
	Window::SetFullScreen(false);
	Window::SetSize({800, 600});
	EXPECT_EQ(Window::OwnPixels(), Vec2(800, 600));
	Window::Close();
}

TEST_F(PlatformTest, APadIsThereFromTheStartAndEndsStill) {
	// Static because SDL takes a plain function pointer for Rumble, and a lambda with captures
	// does not convert to one.
	static Uint16 motor = 0;
	SDL_VirtualJoystickDesc virtualPad{};
	virtualPad.version = SDL_VIRTUAL_JOYSTICK_DESC_VERSION;
	virtualPad.type = SDL_JOYSTICK_TYPE_GAMECONTROLLER;
	virtualPad.naxes = SDL_CONTROLLER_AXIS_MAX;
	virtualPad.nbuttons = SDL_CONTROLLER_BUTTON_MAX;
	virtualPad.Rumble = [](void*, Uint16 low, Uint16) {
		motor = low;
		return 0;
	};
	// SDL counts the starts of a subsystem, so the quit at the end balances this one. It comes
	// first because the pad has to be attached before Pads::Open.
	ASSERT_EQ(SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER), 0);
	const int index = SDL_JoystickAttachVirtualEx(&virtualPad);
	Pads::Open();
	ASSERT_TRUE(Input::Gamepad());
	Input::SetRumble(*Input::Gamepad(), 1, 1);
	Pads::UpdateRumble();
	EXPECT_GT(motor, 0);
	Pads::Close();
	EXPECT_EQ(motor, 0);
	SDL_JoystickDetachVirtual(index);
	SDL_QuitSubSystem(SDL_INIT_GAMECONTROLLER);
}

TEST_F(PlatformTest, PadsComeAndGo) {
	Pads::Open();
	const int index = PlugIn(SDL_JOYSTICK_TYPE_GAMECONTROLLER, SDL_CONTROLLER_BUTTON_MAX);
	ASSERT_GE(index, 0) << SDL_GetError();
	Pump();
	Input::Device* pad = Input::Gamepad();
	ASSERT_TRUE(pad);
	EXPECT_TRUE(Input::Joysticks().empty());

	// SDL finds a joystick by its instance id only while it is open, so this relies on the pad
	// having been opened when its arrival was pumped.
	SDL_Joystick* joystick = SDL_JoystickFromInstanceID(SDL_JoystickGetDeviceInstanceID(index));
	SDL_JoystickSetVirtualButton(joystick, SDL_CONTROLLER_BUTTON_LEFTSHOULDER, 1);
	// SDL's y axis grows downwards and the stick's upwards, so -16384 of 32768 is read as +0.5.
	SDL_JoystickSetVirtualAxis(joystick, SDL_CONTROLLER_AXIS_LEFTY, -16384); // half up
	SDL_JoystickSetVirtualAxis(joystick, SDL_CONTROLLER_AXIS_TRIGGERRIGHT, SDL_JOYSTICK_AXIS_MAX);
	SDL_GameControllerUpdate();
	Pump();
	EXPECT_TRUE(pad->Find("leftShoulder")->Pressed());
	EXPECT_NEAR(pad->Stick("leftStick").y, 0.5f, 0.001f);
	EXPECT_FLOAT_EQ(pad->Find("rightTrigger")->value, 1);

	SDL_JoystickDetachVirtual(index);
	Pump();
	EXPECT_FALSE(Input::Gamepad());
	// The button was still held when the pad went, which has to count as a release. The device is
	// read through the old pointer although Input no longer offers it.
	EXPECT_TRUE(pad->Find("leftShoulder")->Released());

	ASSERT_GE(PlugIn(SDL_JOYSTICK_TYPE_WHEEL, 3), 0);
	Pump();
	EXPECT_FALSE(Input::Gamepad());
	ASSERT_EQ(Input::Joysticks().size(), 1u);
	EXPECT_EQ(Input::Joysticks()[0]->interfaceName, SDL_GetPlatform());
	Pads::Close();
	EXPECT_TRUE(Input::Joysticks().empty());
}
