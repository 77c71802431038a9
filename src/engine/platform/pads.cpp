/*
 * Keeps a list of the plugged in pads and joysticks, each tied to an input device, and turns SDL's
 * events into values of that device's named controls. Add opens and describes a device, Remove
 * takes it from the list and shuts it, and Handle finds it by SDL's instance id for each event
 * between. Rumble runs the other way: UpdateRumble compares what the input device wants with what
 * was sent last, and has to be called regularly to keep long rumble going.
 */
#include "engine/platform/pads.h"

#include <SDL.h>

#include "engine/core/log.h"
#include "engine/input/devices.h"
#include "engine/input/layouts.h"

namespace Torvella::Engine::Pads {

namespace {

/// A pad or joystick that is plugged in.
struct Plugged {
	SDL_JoystickID id;
	SDL_GameController* pad = nullptr; // null for a joystick
	SDL_Joystick* joystick = nullptr;
	// Comes from Input::AddDevice and goes back to Input::RemoveDevice in Shut; between the two it
	// has to stay valid, as events and rumble go through it.
	Input::Device* device = nullptr;
	float rumbleLow = 0, rumbleHigh = 0; // as sent last
	Uint32 rumbleSent = 0;               // ms
};
std::vector<Plugged>& All() {
	static auto& all = *new std::vector<Plugged>;
	return all;
}
// The pointer leads into the vector, so it holds only until an entry is added or removed.
Plugged* Find(SDL_JoystickID id) {
	for (Plugged& plugged : All())
		if (plugged.id == id) return &plugged;
	return nullptr;
}

// In the order of SDL_GameControllerButton and SDL_GameControllerAxis.
constexpr std::string_view ButtonNames[] = {
	"buttonSouth", "buttonEast",     "buttonWest",      "buttonNorth",  "select",        "",
	"start",       "leftStickPress", "rightStickPress", "leftShoulder", "rightShoulder", "dpad/up",
	"dpad/down",   "dpad/left",      "dpad/right"};
constexpr std::string_view AxisNames[] = {"leftStick/x",  "leftStick/y", "rightStick/x",
										  "rightStick/y", "leftTrigger", "rightTrigger"};

constexpr std::string_view HatNames[] = {"hat/up", "hat/right", "hat/down", "hat/left"}; // bits of SDL's hat

// Sint16 reaches one further down than up: -32768 / 32767 is slightly below -1 and is clamped,
// while 32767 gives exactly 1.
float AxisValue(Sint16 raw) { return std::max(float(raw) / SDL_JOYSTICK_AXIS_MAX, -1.f); }

std::string Text(const char* text) { return text ? text : ""; }

std::string Manufacturer(Uint16 vendor) {
	switch (vendor) {
	case 0x054C:
		return "Sony";
	case 0x045E:
		return "Microsoft";
	case 0x057E:
		return "Nintendo";
	default:
		return "";
	}
}

bool HasShapes(SDL_GameController* pad) {
	switch (SDL_GameControllerGetType(pad)) {
	case SDL_CONTROLLER_TYPE_PS3:
	case SDL_CONTROLLER_TYPE_PS4:
	case SDL_CONTROLLER_TYPE_PS5:
		return true;
	default:
		return false;
	}
}

// Names count from 0 and have to match those that Handle builds from the event's number; the names
// shown to the player count from 1. Button 0 is "button0", shown as "Button 1".
std::vector<Input::Control> JoystickControls(SDL_Joystick* joystick) {
	std::vector<Input::Control> controls;
	const auto add = [&](std::string name, std::string displayName, bool isButton) {
		controls.emplace_back();
		controls.back().name = std::move(name);
		controls.back().displayName = std::move(displayName);
		controls.back().isButton = isButton;
	};
	for (int i = 0; i < SDL_JoystickNumButtons(joystick); ++i)
		add("button" + std::to_string(i), "Button " + std::to_string(i + 1), true);
	for (int i = 0; i < SDL_JoystickNumAxes(joystick); ++i)
		add("axis" + std::to_string(i), "Axis " + std::to_string(i + 1), false);
	// However many hats there are, one set of four directions is made, for the first hat, the one
	// that Handle listens to.
	if (SDL_JoystickNumHats(joystick) > 0)
		for (std::string_view name : HatNames) add(std::string(name), "Hat " + std::string(name.substr(4)), true);
	return controls;
}

Input::Device Describe(const Plugged& plugged) {
	Input::Device device;
	const Uint16 vendor = SDL_JoystickGetVendor(plugged.joystick);
	device.interfaceName = SDL_GetPlatform();
	device.manufacturer = Manufacturer(vendor);
	device.capabilities = "{\"vendorId\":" + std::to_string(vendor) +
						  ",\"productId\":" + std::to_string(SDL_JoystickGetProduct(plugged.joystick)) + "}";
	if (plugged.pad) {
		const bool shapes = HasShapes(plugged.pad);
		device.kind = Input::DeviceKind::Gamepad;
		device.name = Text(SDL_GameControllerName(plugged.pad));
		device.layout = shapes ? "DualShockGamepad" : "Gamepad";
		device.controls = Input::GamepadControls(shapes ? Input::PadMarks::Shapes : Input::PadMarks::Letters);
	} else {
		device.kind = Input::DeviceKind::Joystick;
		device.name = Text(SDL_JoystickName(plugged.joystick));
		device.layout = "Joystick";
		device.controls = JoystickControls(plugged.joystick);
	}
	device.product = device.name;
	return device;
}

void Add(int index) {
	// SDL has two numbers for a device: the index, which shifts as devices come and go, and the
	// instance id, which stays while it is plugged in. Adding starts from the index; all else here
	// uses the id.
	Plugged plugged{.id = SDL_JoystickGetDeviceInstanceID(index)};
	// Open adds what is plugged in, and SDL also reports those devices as added, so the second
	// call for one has to do nothing.
	if (Find(plugged.id)) return;
	if (SDL_IsGameController(index)) {
		plugged.pad = SDL_GameControllerOpen(index);
		// The joystick belongs to the opened pad, so closing the pad is enough and Shut closes the
		// joystick itself only where there is no pad.
		plugged.joystick = SDL_GameControllerGetJoystick(plugged.pad);
	} else {
		plugged.joystick = SDL_JoystickOpen(index);
	}
	if (!plugged.joystick) {
		Log::Warning("[Input] A pad can't be opened: " + std::string(SDL_GetError()));
		return;
	}
	plugged.device = &Input::AddDevice(Describe(plugged));
	All().push_back(plugged);
}

void Shut(const Plugged& plugged) {
	if (plugged.pad) {
		SDL_GameControllerRumble(plugged.pad, 0, 0, 0);
		SDL_GameControllerClose(plugged.pad);
	} else {
		SDL_JoystickClose(plugged.joystick);
	}
	Input::RemoveDevice(*plugged.device);
}

void Remove(SDL_JoystickID id) {
	const Plugged* found = Find(id);
	if (!found) return;
	// A copy, because erasing makes the found pointer invalid. The entry leaves the list before it
	// is shut, so Find no longer returns it once its handles are closed.
	const Plugged gone = *found;
	std::erase_if(All(), [id](const Plugged& plugged) { return plugged.id == id; });
	Shut(gone);
}

/// SDL reports a pad twice, also as the joystick that it is.
Input::Device* DeviceOf(SDL_JoystickID id, bool asPad) {
	const Plugged* plugged = Find(id);
	// Both sides have to agree: joystick events of a pad find null here and are dropped, so a
	// press does not reach the feed twice under different names.
	return plugged && bool(plugged->pad) == asPad ? plugged->device : nullptr;
}

template <size_t Count>
void Set(Input::Device* device, const std::string_view (&names)[Count], int index, float value) {
	if (device && index < int(Count) && !names[index].empty()) Input::Feed::Set(*device, names[index], value);
}

} // namespace

void Open() {
	if (SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER) != 0)
		return Log::Warning("[Input] No pads: " + std::string(SDL_GetError()));
	for (int i = 0; i < SDL_NumJoysticks(); ++i) Add(i); // known to the first screen
}

void Close() {
	while (!All().empty()) Remove(All().back().id);
	SDL_QuitSubSystem(SDL_INIT_GAMECONTROLLER);
}

bool Handle(const SDL_Event& message) {
	switch (message.type) {
	case SDL_JOYDEVICEADDED:
		// For an added device `which` is the index, for a removed one the instance id.
		Add(message.jdevice.which);
		return true;
	case SDL_JOYDEVICEREMOVED:
		Remove(message.jdevice.which);
		return true;

	case SDL_CONTROLLERBUTTONDOWN:
	case SDL_CONTROLLERBUTTONUP:
		Set(DeviceOf(message.cbutton.which, true), ButtonNames, message.cbutton.button, message.cbutton.state);
		return true;
	case SDL_CONTROLLERAXISMOTION: {
		// SDL's stick axes grow downwards; the sign is turned so that up is positive. Triggers run
		// from 0 to 1 and stay as they are.
		const bool down =
			message.caxis.axis == SDL_CONTROLLER_AXIS_LEFTY || message.caxis.axis == SDL_CONTROLLER_AXIS_RIGHTY;
		const float value = AxisValue(message.caxis.value);
		Set(DeviceOf(message.caxis.which, true), AxisNames, message.caxis.axis, down ? -value : value);
		return true;
	}

	case SDL_JOYBUTTONDOWN:
	case SDL_JOYBUTTONUP:
		if (Input::Device* device = DeviceOf(message.jbutton.which, false))
			Input::Feed::Set(*device, "button" + std::to_string(message.jbutton.button), message.jbutton.state);
		// True also when no device took the event, as for the joystick half of a pad: it still was
		// about pads, and Window::Handle need not look at it.
		return true;
	case SDL_JOYAXISMOTION:
		if (Input::Device* device = DeviceOf(message.jaxis.which, false))
			Input::Feed::Set(*device, "axis" + std::to_string(message.jaxis.axis), AxisValue(message.jaxis.value));
		return true;
	case SDL_JOYHATMOTION:
		// The hat's value holds all directions at once, so all four are set each time and those
		// let go return to 0. Value 3 is up and right: 1, 1, 0, 0.
		for (int i = 0; i < 4 && message.jhat.hat == 0; ++i)
			Set(DeviceOf(message.jhat.which, false), HatNames, i, message.jhat.value & (1 << i) ? 1.f : 0.f);
		return true;
	default:
		return false;
	}
}

void UpdateRumble() {
	static constexpr Uint32 SendAgain = 30'000, Longest = 60'000; // ms; SDL stops the motors after a minute
	const Uint32 now = SDL_GetTicks();
	for (Plugged& plugged : All()) {
		const Input::Device& wanted = *plugged.device;
		const bool on = wanted.rumbleLow > 0 || wanted.rumbleHigh > 0;
		const bool same = wanted.rumbleLow == plugged.rumbleLow && wanted.rumbleHigh == plugged.rumbleHigh;
		// Joysticks are passed over. Unchanged rumble is sent again only while it is on and 30
		// seconds have gone by, well before the 60 it was given run out. The unsigned difference
		// stays right when the tick counter wraps round to 0.
		if (!plugged.pad || (same && (!on || now - plugged.rumbleSent < SendAgain))) continue;
		plugged.rumbleLow = wanted.rumbleLow;
		plugged.rumbleHigh = wanted.rumbleHigh;
		plugged.rumbleSent = now;
		// Strengths are expected from 0 to 1: 0.5 becomes 32767, and more than 1 would not fit in
		// 16 bits.
		SDL_GameControllerRumble(plugged.pad, Uint16(wanted.rumbleLow * 65535), Uint16(wanted.rumbleHigh * 65535),
								 on ? Longest : 0);
	}
}

} // namespace Torvella::Engine::Pads
