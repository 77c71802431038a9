/*
 * Builds the controls that keyboards, mice and gamepads start with, and turns USB key numbers into
 * key names. Keys come from one list that joins a table of single keys with runs of letters,
 * digits and function keys whose numbers are worked out. `KeyboardControls` and `KeyName` both
 * read that list, so a number it knows leads to a control the keyboard has. The names are looked
 * up as text by the device, feed and rebinding code, so a change here has to be made there as
 * well.
 */
#include "engine/input/layouts.h"

namespace Torvella::Engine::Input {

namespace {

// Both `usbNumber` and `name` have to be unique, since lookups stop at the first match.
struct Key {
	int usbNumber;
	std::string name, displayName;
};

// clang-format off
const Key SingleKeys[] = {
	{ 40, "enter",        "Enter"},
	{ 41, "escape",       "Escape"},
	{ 42, "backspace",    "Backspace"},
	{ 43, "tab",          "Tab"},
	{ 44, "space",        "Space"},
	{ 79, "rightArrow",   "Right Arrow"},
	{ 80, "leftArrow",    "Left Arrow"},
	{ 81, "downArrow",    "Down Arrow"},
	{ 82, "upArrow",      "Up Arrow"},
	{224, "leftCtrl",     "Left Control"},
	{225, "leftShift",    "Left Shift"},
	{226, "leftAlt",      "Left Alt"},
	{227, "leftMeta",     "Left System"},
	{228, "rightCtrl",    "Right Control"},
	{229, "rightShift",   "Right Shift"},
	{230, "rightAlt",     "Right Alt"},
	{231, "rightMeta",    "Right System"},
	{ 45, "minus",        "-"},
	{ 46, "equals",       "="},
	{ 47, "leftBracket",  "["},
	{ 48, "rightBracket", "]"},
	{ 49, "backslash",    "\\"},
	{ 51, "semicolon",    ";"},
	{ 52, "quote",        "'"},
	{ 53, "backquote",    "`"},
	{ 54, "comma",        ","},
	{ 55, "period",       "."},
	{ 56, "slash",        "/"},
	{100, "lessThan",     "<"}, // between left Shift and Z on European keyboards
	{ 57, "capsLock",     "Caps Lock"},
	{ 70, "printScreen",  "Print Screen"},
	{ 71, "scrollLock",   "Scroll Lock"},
	{ 72, "pause",        "Pause"},
	{ 73, "insert",       "Insert"},
	{ 74, "home",         "Home"},
	{ 75, "pageUp",       "Page Up"},
	{ 76, "delete",       "Delete"},
	{ 77, "end",          "End"},
	{ 78, "pageDown",     "Page Down"},
	{ 83, "numLock",      "Num Lock"},
	{ 84, "numpadDivide",   "Numpad /"},
	{ 85, "numpadMultiply", "Numpad *"},
	{ 86, "numpadMinus",    "Numpad -"},
	{ 87, "numpadPlus",     "Numpad +"},
	{ 88, "numpadEnter",    "Numpad Enter"},
	{ 99, "numpadPeriod",   "Numpad ."},
	{101, "contextMenu",    "Context Menu"},
};

// One row serves both kinds of pad: `name` is the same on each, and `letters` or `shapes` becomes
// the name on display.
struct PadControl {
	const char *name, *letters, *shapes;
	bool isButton;
};
// Parts of these names carry meaning. An ending in "Trigger" marks a button that never waits in
// the queue, "Stick/" marks a stick's axis or direction, and "/x" tells `Device::Stick` to read
// axes instead of four buttons.
constexpr PadControl PadControls[] = {
	{"buttonSouth",      "A",                 "Cross",            true},
	{"buttonEast",       "B",                 "Circle",           true},
	{"buttonWest",       "X",                 "Square",           true},
	{"buttonNorth",      "Y",                 "Triangle",         true},
	{"leftShoulder",     "LB",                "L1",               true},
	{"rightShoulder",    "RB",                "R1",               true},
	{"leftTrigger",      "LT",                "L2",               true},
	{"rightTrigger",     "RT",                "R2",               true},
	{"leftStickPress",   "Left Stick Press",  "L3",               true},
	{"rightStickPress",  "Right Stick Press", "R3",               true},
	{"start",            "Start",             "Options",          true},
	{"select",           "Select",            "Share",            true},
	{"dpad/up",          "D-Pad Up",          "D-Pad Up",         true},
	{"dpad/down",        "D-Pad Down",        "D-Pad Down",       true},
	{"dpad/left",        "D-Pad Left",        "D-Pad Left",       true},
	{"dpad/right",       "D-Pad Right",       "D-Pad Right",      true},
	{"leftStick/x",      "Left Stick X",      "Left Stick X",     false},
	{"leftStick/y",      "Left Stick Y",      "Left Stick Y",     false},
	{"rightStick/x",     "Right Stick X",     "Right Stick X",    false},
	{"rightStick/y",     "Right Stick Y",     "Right Stick Y",    false},
	// Follow from the axes, so that a stick can serve as a button.
	{"leftStick/up",     "Left Stick Up",     "Left Stick Up",    true},
	{"leftStick/down",   "Left Stick Down",   "Left Stick Down",  true},
	{"leftStick/left",   "Left Stick Left",   "Left Stick Left",  true},
	{"leftStick/right",  "Left Stick Right",  "Left Stick Right", true},
	{"rightStick/up",    "Right Stick Up",    "Right Stick Up",   true},
	{"rightStick/down",  "Right Stick Down",  "Right Stick Down", true},
	{"rightStick/left",  "Right Stick Left",  "Right Stick Left", true},
	{"rightStick/right", "Right Stick Right", "Right Stick Right", true},
};
// clang-format on

std::vector<Key> AllKeys() {
	std::vector<Key> keys;
	// Runs from 4 for "a" to 29 for "z".
	for (int i = 0; i < 26; ++i) keys.push_back({4 + i, std::string(1, char('a' + i)), std::string(1, char('A' + i))});
	// The table leaves out the numbers that the loops fill: 4 to 39, 58 to 69 and 89 to 98. A row
	// with one of those would clash with a key made here.
	keys.insert(keys.end(), std::begin(SingleKeys), std::end(SingleKeys));
	for (int i = 1; i <= 10; ++i) { // 0 comes last in each row
		// The remainder turns the tenth into "0": 30 is "1" and 39 is "0", while on the numpad 89
		// is "numpad1" and 98 is "numpad0".
		const std::string digit = std::to_string(i % 10);
		keys.push_back({29 + i, digit, digit});
		keys.push_back({88 + i, "numpad" + digit, "Numpad " + digit});
	}
	// Gives 58 for "f1" up to 69 for "f12".
	for (int i = 1; i <= 12; ++i) keys.push_back({57 + i, "f" + std::to_string(i), "F" + std::to_string(i)});
	return keys;
}
const std::vector<Key>& Keys() {
	// Built at the first call and never freed, so the views that `KeyName` returns into its
	// strings stay valid.
	static const auto& keys = *new std::vector<Key>(AllKeys());
	return keys;
}

Control Make(std::string name, std::string displayName, bool isButton = true) {
	// Everything not set here keeps its default: value 0, not ignored, and stamps of -1, which
	// match no frame or step counted from 0.
	Control control;
	control.name = std::move(name);
	control.displayName = std::move(displayName);
	control.isButton = isButton;
	return control;
}

} // namespace

std::vector<Control> KeyboardControls() {
	std::vector<Control> controls;
	// The number is not kept in the control, so a key reported by number has to go through
	// `KeyName` first.
	for (const Key& key : Keys()) controls.push_back(Make(key.name, key.displayName));
	return controls;
}

std::vector<Control> MouseControls() {
	// `Feed::MouseButton` sends these same names; renaming one here alone would turn its clicks
	// into warnings.
	return {Make("leftButton", "Left Button"), Make("rightButton", "Right Button"),
			Make("middleButton", "Middle Button")};
}

std::vector<Control> GamepadControls(PadMarks marks) {
	std::vector<Control> controls;
	// The marks choose only the display name: "buttonSouth" shows "A" with letters and "Cross"
	// with shapes, so a binding made on one pad fits the other.
	for (const PadControl& pad : PadControls)
		controls.push_back(Make(pad.name, marks == PadMarks::Letters ? pad.letters : pad.shapes, pad.isButton));
	return controls;
}

std::string_view KeyName(int usbNumber) {
	// 4 gives "a", while 50, which is in neither the table nor a run, gives an empty view.
	for (const Key& key : Keys())
		if (key.usbNumber == usbNumber) return key.name;
	return {};
}

} // namespace Torvella::Engine::Input
