/*
 * Answers questions about the current gamepad, the pointers and the keyboard under short names.
 * Each query fetches the gamepad anew, so it may come or go between calls. PointerSource builds on
 * Pad: KeyHeld asks PadHeld before its own key table, and Analog adds the graded triggers. Only
 * StickEdge keeps state from one call to the next.
 */
#include "ui_input/input/pad.h"

#include "engine/core/clock.h"
#include "engine/input/devices.h"
#include "ui_input/adaptation/gamepad_focus.h"

namespace Torvella {

using namespace Engine;

namespace {

struct Name {
	std::string_view shortName, control;
};
// clang-format off
constexpr Name Names[] = {
	{"A",  "buttonSouth"},    {"B",  "buttonEast"},      {"X",     "buttonWest"}, {"Y",      "buttonNorth"},
	{"LB", "leftShoulder"},   {"RB", "rightShoulder"},   {"Start", "start"},      {"Select", "select"},
	{"L3", "leftStickPress"}, {"R3", "rightStickPress"},
	{"Up", "dpad/up"},        {"Down", "dpad/down"},     {"Left",  "dpad/left"},  {"Right",  "dpad/right"},
};
// clang-format on

const Input::Control* Find(std::string_view button) {
	const Input::Device* pad = Input::Gamepad();
	for (const Name& name : Names)
		if (pad && name.shortName == button) return pad->Find(name.control);
	return nullptr;
}

Vec2 RawStick(const char* name) {
	const Input::Device* pad = Input::Gamepad();
	return pad ? pad->Stick(name) : Vec2(0);
}
float Trigger(const char* name) {
	const Input::Device* pad = Input::Gamepad();
	const Input::Control* trigger = pad ? pad->Find(name) : nullptr;
	return trigger ? trigger->value : 0;
}

/// 1 or -1 in the frame in which the left stick is pushed up or down, however often it is asked.
int StickEdge() {
	constexpr float Pushed = 0.6f;
	static int64_t frame = -1;
	static int edge = 0, before = 0;
	// The first call in a frame does the work and later ones get its answer. Without this a second
	// call would find the zone unchanged and return 0.
	if (std::exchange(frame, Clock::FrameCount()) == Clock::FrameCount()) return edge;
	const float y = RawStick("leftStick").y;
	const int zone = y > Pushed ? 1 : y < -Pushed ? -1 : 0;
	// Heights of 0.3, 0.7 and 0.8 in successive frames give 0, 1 and 0; returning to the middle
	// gives 0 too.
	edge = zone == before ? 0 : zone;
	before = zone;
	return edge;
}

} // namespace

namespace Pad {

bool Connected() { return Input::Gamepad(); }
Vec2 LeftStick() { return Dead(RawStick("leftStick")); }
Vec2 RightStick() { return Dead(RawStick("rightStick")); }
float RT() { return Trigger("rightTrigger"); }
float LT() { return Trigger("leftTrigger"); }

bool Held(std::string_view button) {
	const Input::Control* control = Find(button);
	return control && control->Held();
}

bool Pressed(std::string_view button) {
	const Input::Control* control = Find(button);
	if (!control) return false;
	// A real press is settled here, including a "B" that a dialog has taken; the stick is asked
	// only when the button itself was not pressed.
	if (control->Pressed()) return button != "B" || !AllodolaSim::SmartGamepadFocusManager::BackTaken();
	if (button == "Up") return StickEdge() == 1;
	return button == "Down" && StickEdge() == -1;
}

float Gas() { return Held("A") ? 1 : RT(); }
float Brake() { return Held("X") ? 1 : LT(); }
bool ClutchHeld() { return Held("LB"); }
bool GearUpPressed() { return Pressed("RB") || Pressed("Y"); }
bool GearDownPressed() { return Pressed("B"); }
bool WheelieHeld() { return Held("L3") || IsWheelieStick(RawStick("leftStick")); }
// Down must clearly outweigh sideways: (0.5, -0.7) counts, as 0.6 < 0.7, but (0.6, -0.7) does not,
// as 0.72 > 0.7.
bool IsWheelieStick(Vec2 stick) { return stick.y < -0.6f && 1.2f * std::abs(stick.x) < -stick.y; }

Vec2 Dead(Vec2 stick) {
	const float length = glm::length(stick); // up to 1.4 in the corners
	// A length of 0.59 becomes (0.59 - 0.18) / 0.82 = 0.5, and anything from 1 up becomes 1. The
	// first case also keeps a length of 0 from being divided by.
	return length < DeadZone ? Vec2(0) : stick * (std::min((length - DeadZone) / (1 - DeadZone), 1.f) / length);
}

} // namespace Pad

namespace PointerSource {

void Read(std::vector<PointerState>& pointers) {
	pointers.clear();
	for (const Input::Touch& touch : Input::Touches())
		if (touch.phase != Input::Touch::Phase::Ended) pointers.push_back({touch.id, touch.position, true});
	if (pointers.empty() && Input::Mouse().Find("leftButton")->Held())
		pointers.push_back({-1, Input::MousePosition(), true});
}

bool PadHeld(std::string_view key) {
	// Turns the graded brake into yes or no: X, or the left trigger more than half pulled.
	if (key == "brakeF") return Pad::Brake() > 0.5f;
	if (key == "clutch") return Pad::ClutchHeld();
	if (key == "up") return Pad::Held("RB") || Pad::Held("Y");
	if (key == "down") return Pad::Held("B");
	// "throttle" and "brakeR" end up false here; Analog takes them from the pad by value instead.
	return key == "pull" && Pad::WheelieHeld();
}

bool KeyHeld(std::string_view key) {
	struct Keys {
		std::string_view name;
		const char *first, *second;
	};
	// clang-format off
	static constexpr Keys All[] = {
		{"throttle", "w",         "upArrow"},
		{"brakeR",   "s",         "downArrow"},
		{"brakeF",   "f",         nullptr},
		{"clutch",   "leftShift", nullptr},
		{"up",       "e",         nullptr},
		{"down",     "q",         nullptr},
		{"pull",     "space",     nullptr},
	};
	// clang-format on
	if (PadHeld(key)) return true;
	for (const Keys& keys : All)
		if (keys.name == key) return Input::KeyHeld(keys.first) || (keys.second && Input::KeyHeld(keys.second));
	return false;
}

float Analog(std::string_view key) {
	// A held key counts as 1, and the larger value wins, so a half pulled trigger does not weaken
	// it.
	const float value = KeyHeld(key) ? 1 : 0;
	if (key == "throttle") return std::max(value, Pad::Gas());
	if (key == "brakeR") return std::max(value, Pad::Brake());
	return value;
}

} // namespace PointerSource

} // namespace Torvella
