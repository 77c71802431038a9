#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/core/event.h"
#include "engine/core/maths.h"

/// Keyboard, mouse, touches, pads and joysticks as they are now. Positions are pixels from the bottom left; stick and
/// trigger values are raw, dead zones belong to the game. Tests and phones feed the same devices through `Feed`.
namespace Torvella::Engine::Input {

/// A button, key or axis. "Pressed" and "released" hold for one frame; inside a fixed step they mean "since the last
/// fixed step", so that each press is seen exactly once by both.
struct Control {
	std::string name;        // "buttonSouth", "leftStick/x", "space"
	std::string displayName; // "A", "Left Stick X", "Space"
	bool isButton = true;
	float value = 0; // 0..1, axes -1..1

	bool Held() const { return isButton && value >= 0.5f; }
	bool Pressed() const;
	bool Released() const;
	/// Hides the control from everybody until it is let go, the press of this frame too: for whoever has used it up.
	void Ignore();

	// For the input step.
	void Set(float newValue);
	void Reset();
	float actual = 0; // as the device says, also while ignored
	bool ignored = false;
	int64_t pressedFrame = -1, releasedFrame = -1;
	int64_t pressedStep = -1, releasedStep = -1;
};

enum class DeviceKind { Keyboard, Mouse, Touchscreen, Gamepad, Joystick };

/// Stays in memory after it is gone, with everything released: `connected` tells. One that comes back is the same
/// object.
struct Device {
	int id = 0;
	DeviceKind kind = DeviceKind::Gamepad;
	std::string name;   // as the device calls itself
	std::string layout; // "Keyboard", "Gamepad", "DualShockGamepad", …
	std::string interfaceName, manufacturer, product;
	std::string capabilities; // JSON: vendorId, productId, …
	std::vector<Control> controls;
	bool connected = false;
	bool isVirtual = false;
	double lastUsed = 0;                 // Clock::RealTime
	float rumbleLow = 0, rumbleHigh = 0; // 0..1, as set last

	Control* Find(std::string_view control); // "dpad/down"
	const Control* Find(std::string_view control) const { return const_cast<Device*>(this)->Find(control); }
	Vec2 Stick(std::string_view stick) const; // "leftStick", "dpad"; diagonals of the d-pad have length 1
	bool AnyPressed() const;
};

Device& Keyboard();
Device& Mouse(); // leftButton, rightButton, middleButton
Vec2 MousePosition();
Vec2 MouseDelta();
Vec2 MouseScroll(); // notches; y up = away from the player
/// By the key's name: "escape", "a", "1", "leftArrow", "leftShift", "space", "enter", "f5", "numpad4".
bool KeyHeld(std::string_view key);
bool KeyPressed(std::string_view key);

struct Touch {
	int id = 0; // positive, the same while the finger is down
	Vec2 position{0}, delta{0};
	enum class Phase { Began, Moved, Stationary, Ended } phase = Phase::Began;
};
std::span<const Touch> Touches(); // in the order in which they came; ended ones for one frame
/// In this frame the window lost its focus, and with it all presses: their end is no click.
bool PressesTaken();

Device* Gamepad(); // the one used last, or made current; null without one
std::vector<Device*> Gamepads();
std::vector<Device*> Joysticks(); // those that are no gamepad
std::vector<Device*> Devices();   // all that are connected, in the order in which they came
void MakeCurrent(Device& gamepad);
void SetRumble(Device& gamepad, float low, float high); // 0..1, until set again

inline Event<Device&, bool> DeviceChanged; // at once; true = added
inline Event<Control&, Device&> AnyButton; // each press of a button or key

/// Adds a device that the window layer, a phone or a test describes.
Device& AddDevice(Device description);
/// A pad that code presses: for the joystick bridge, the game's touch controls and tests.
Device& AddVirtualGamepad(std::string_view name);
void RemoveDevice(Device& device);

/// What the window layer, a phone or a test reports. It takes effect at the frame's input step, in order. What would
/// hide a press from that frame waits for the next one: a button pressed and let go at once is held for a frame.
namespace Feed {
void Set(Device& device, std::string_view control, float value);
void Key(std::string_view key, bool down); // down again while it is held = repeated
void Text(std::string_view characters);    // typed text, for fields
void MouseMove(Vec2 position);
void MouseButton(int button, bool down); // 0 left, 1 right, 2 middle
void Scroll(Vec2 notches);
void Touch(int id, Vec2 position, bool down);
void FocusLost(); // releases everything
} // namespace Feed

/// For text fields. While typing is taken, keys reach nothing but `TypedText` and `TypedKeys`; they repeat while held.
void TakeTyping(bool on);
bool TypingTaken();
const std::string& TypedText(); // in this frame, UTF-8; backspace is "\b"
struct TypedKey {
	std::string name; // "enter", "leftArrow", "v"; all but backspace
	bool shift = false, control = false;
	size_t after = 0; // bytes of `TypedText`
};
std::span<const TypedKey> TypedKeys(); // in this frame
/// Both, in the order in which they were typed.
void ReadTyping(const std::function<void(std::string_view text)>& onText,
				const std::function<void(const TypedKey&)>& onKey);

/// The input step of a frame: `Loop::Input.Add(Input::Update)`.
void Update();
/// For tests: everything released, no pads, nothing typed.
void Reset();

} // namespace Torvella::Engine::Input
