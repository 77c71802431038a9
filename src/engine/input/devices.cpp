/*
 * Keeps the list of devices and works out what each control is doing now. A control stores the
 * numbers of the frame and the fixed step in which its value last crossed 0.5, and "pressed" or
 * "released" is a comparison with the clock, so nothing has to be cleared between frames. Devices
 * are appended to the list and not erased, so pointers to them outlast a disconnection, and
 * `connected` decides which are handed out. Adding a device looks first for one that is gone and
 * matches; removing one queues the release of its controls.
 */
#include "engine/input/devices.h"

#include <algorithm>

#include "engine/core/clock.h"
#include "engine/input/device_list.h"
#include "engine/input/layouts.h"

namespace Torvella::Engine::Input {

// ---------------------------------------------------------------------------------------------------- controls

bool Control::Pressed() const {
	return Clock::InFixedStep() ? pressedStep == Clock::StepCount() : pressedFrame == Clock::FrameCount();
}
bool Control::Released() const {
	return Clock::InFixedStep() ? releasedStep == Clock::StepCount() : releasedFrame == Clock::FrameCount();
}

void Control::Set(float newValue) {
	actual = newValue;
	// While ignored, a value of 0.5 or more to either side is kept in `actual` only. After
	// `Ignore` at 1, 0.8 leaves `value` at 0, and 0.3 ends the ignoring without a release, since
	// the control did not count as held.
	if (ignored && std::abs(newValue) >= 0.5f) return;
	ignored = false;
	const bool wasHeld = Held();
	value = newValue;
	if (Held() == wasHeld) return;
	(wasHeld ? releasedFrame : pressedFrame) = Clock::FrameCount();
	// For the next fixed step, in this frame or a later one. What is pressed while time stands still is no ride input.
	if (Clock::TimeScale() > 0) (wasHeld ? releasedStep : pressedStep) = Clock::StepCount() + 1;
}

void Control::Ignore() {
	// Only what is down now has to be let go first; a control at rest takes its next press as
	// usual.
	ignored = std::abs(actual) >= 0.5f;
	value = 0;
	// Also wipes a press stamped for the coming fixed step, which would otherwise still be seen
	// there.
	pressedFrame = releasedFrame = pressedStep = releasedStep = -1;
}

void Control::Reset() {
	// Has to come before `Ignore`, which would keep a control that is still down ignored.
	actual = 0;
	Ignore();
}

// ----------------------------------------------------------------------------------------------------- devices

Control* Device::Find(std::string_view control) {
	const auto found =
		std::find_if(controls.begin(), controls.end(), [&](const Control& c) { return c.name == control; });
	return found == controls.end() ? nullptr : &*found;
}

Vec2 Device::Stick(std::string_view stick) const {
	const auto value = [&](const char* part) {
		const Control* control = Find(std::string(stick) + part);
		return control ? control->value : 0;
	};
	// What has an "/x" axis is read from its axes, anything else from four buttons. Right and up
	// together give (1, 1), shortened to about (0.71, 0.71).
	if (Find(std::string(stick) + "/x")) return {value("/x"), value("/y")};
	const Vec2 keys{value("/right") - value("/left"), value("/up") - value("/down")};
	return keys.x != 0 && keys.y != 0 ? Normalise(keys) : keys;
}

bool Device::AnyPressed() const {
	return std::any_of(controls.begin(), controls.end(), [](const Control& c) { return c.Pressed(); });
}

static std::unique_ptr<Device> MakeBuiltIn(DeviceKind kind, const char* name, std::vector<Control> controls) {
	auto device = std::make_unique<Device>();
	device->id = int(kind);
	device->kind = kind;
	device->name = device->layout = name;
	device->controls = std::move(controls);
	device->connected = kind != DeviceKind::Touchscreen; // known by its first touch, or by `AddDevice`
	return device;
}

static std::vector<std::unique_ptr<Device>>& List() {
	static auto& list = *[] {
		auto* devices = new std::vector<std::unique_ptr<Device>>;
		// The order matters: `Keyboard`, `Mouse` and `Touchscreen` fetch by index, and each id
		// equals its place in the list.
		devices->push_back(MakeBuiltIn(DeviceKind::Keyboard, "Keyboard", KeyboardControls()));
		devices->push_back(MakeBuiltIn(DeviceKind::Mouse, "Mouse", MouseControls()));
		devices->push_back(MakeBuiltIn(DeviceKind::Touchscreen, "Touchscreen", {}));
		return devices;
	}();
	return list;
}
const std::vector<std::unique_ptr<Device>>& KnownDevices() { return List(); }

Device& Keyboard() { return *List()[0]; }
Device& Mouse() { return *List()[1]; }
Device& Touchscreen() { return *List()[2]; }

bool KeyHeld(std::string_view key) {
	const Control* control = Keyboard().Find(key);
	return control && control->Held();
}
bool KeyPressed(std::string_view key) {
	const Control* control = Keyboard().Find(key);
	return control && control->Pressed();
}

static std::vector<Device*> Connected(auto test) {
	std::vector<Device*> found;
	for (const auto& device : List())
		if (device->connected && test(*device)) found.push_back(device.get());
	return found;
}
std::vector<Device*> Devices() {
	return Connected([](const Device&) { return true; });
}
std::vector<Device*> Gamepads() {
	return Connected([](const Device& device) { return device.kind == DeviceKind::Gamepad; });
}
std::vector<Device*> Joysticks() {
	return Connected([](const Device& device) { return device.kind == DeviceKind::Joystick; });
}

static Device* currentGamepad = nullptr;

Device* Gamepad() {
	if (currentGamepad && currentGamepad->connected) return currentGamepad;
	currentGamepad = nullptr;
	// Without a connected current pad the latest used one takes over; on a tie the earlier in the
	// list stays, as the comparison is strict.
	for (Device* pad : Gamepads())
		if (!currentGamepad || pad->lastUsed > currentGamepad->lastUsed) currentGamepad = pad;
	return currentGamepad;
}
void MakeCurrent(Device& gamepad) { currentGamepad = &gamepad; }

void NoteUse(Device& device) {
	device.lastUsed = Clock::RealTime();
	if (device.kind == DeviceKind::Gamepad) MakeCurrent(device);
}

void SetRumble(Device& gamepad, float low, float high) {
	gamepad.rumbleLow = gamepad.connected ? Clamp01(low) : 0;
	gamepad.rumbleHigh = gamepad.connected ? Clamp01(high) : 0;
}

// ------------------------------------------------------------------------------------------- coming and going

static bool ComesBackAs(const Device& gone, const Device& added) {
	if (gone.kind != added.kind) return false;
	// Relies on the order of `DeviceKind`, in which the three built-in kinds stand before
	// `Gamepad`.
	if (gone.kind < DeviceKind::Gamepad) return true; // there is one of each
	// Only a pad that is gone can come back, so two equal pads plugged in together remain two
	// objects.
	return !gone.connected && gone.name == added.name && gone.layout == added.layout && gone.product == added.product &&
		   gone.capabilities == added.capabilities && gone.controls.size() == added.controls.size();
}

static Device& KnownOrNew(Device description) {
	for (const auto& known : List())
		if (ComesBackAs(*known, description)) return *known;
	// The size before appending is the new index: with the three built-in devices alone, the first
	// pad gets 3.
	description.id = int(List().size());
	return *List().emplace_back(std::make_unique<Device>(std::move(description)));
}

Device& AddDevice(Device description) {
	Device& device = KnownOrNew(std::move(description));
	device.connected = true;
	DeviceChanged(device, true);
	return device;
}

Device& AddVirtualGamepad(std::string_view name) {
	Device pad;
	pad.name = pad.product = name;
	pad.layout = "Gamepad";
	pad.controls = GamepadControls(PadMarks::Letters);
	pad.isVirtual = true;
	return AddDevice(std::move(pad));
}

void RemoveDevice(Device& device) {
	if (!device.connected) return;
	device.connected = false;
	// Works only after `connected` is cleared or with zeros, because `SetRumble` forces 0 on a
	// device that is gone.
	SetRumble(device, 0, 0);
	// This is only queued, so listeners to `DeviceChanged` may still find controls held.
	ReleaseAll(device);
	DeviceChanged(device, false);
}

void ResetDevices() {
	for (const auto& device : List()) {
		for (Control& control : device->controls) control.Reset();
		// Pads stay in the list as gone, ready to be matched by a later `AddDevice`; no
		// `DeviceChanged` is raised here.
		device->connected = device->kind == DeviceKind::Keyboard || device->kind == DeviceKind::Mouse;
		device->lastUsed = 0;
		SetRumble(*device, 0, 0);
	}
	currentGamepad = nullptr;
}

} // namespace Torvella::Engine::Input
