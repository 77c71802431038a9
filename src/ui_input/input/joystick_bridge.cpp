/*
 * Turns the raw key codes and axes of an Android joystick into the controls of a virtual gamepad.
 * Install loads the button map and hooks Refresh to device changes and Feed to the step before
 * input. Refresh chooses the joystick, adds or removes the virtual pad and sets Active; Feed then
 * copies the joystick's state across while both are connected. During calibration Feed hands over
 * to Calibrate and keeps the virtual pad released. The two device pointers, the axis layout and
 * the map are shared by all of these, and the reading helpers use joy unchecked, so they may run
 * only while it is set.
 */
#include "ui_input/input/joystick_bridge.h"

#include "engine/core/format.h"
#include "engine/core/json.h"
#include "engine/core/lists.h"
#include "engine/core/log.h"
#include "engine/core/loop.h"
#include "engine/core/preferences.h"
#include "engine/core/text.h"

namespace Torvella::JoystickBridge {

using namespace Engine;

// Android's own numbers.
// clang-format off
enum Key { KBack = 4, KDpadUp = 19, KDpadDown, KDpadLeft, KDpadRight,
           // Unnumbered entries count on from the last number: KR1 is 103, KThumbL 106 and KMode
           // 110. AndroidControls loops from KA up to KMode and so depends on this.
           KA = 96, KB = 97, KX = 99, KY = 100, KL1 = 102, KR1, KL2, KR2, KThumbL, KThumbR, KStart, KSelect, KMode };
// Likewise ARx is 12, ARz 14, AHatX 15 and ARtrig 18.
enum Axis { AX = 0, AY = 1, AZ = 11, ARx, ARy, ARz, AHatX, AHatY, ALtrig, ARtrig, AGas = 22, ABrake = 23 };

struct LogicalButton {
	const char *control, *name; // of the virtual pad; for the player
	int defaultCode;
};
// The order is that of the calibration steps and of the numbers in the saved map. Moving a row
// would give saved codes to the wrong buttons.
static constexpr LogicalButton Logical[] = {
	{"buttonSouth",     "✕ (Croce)",                KA},
	{"buttonEast",      "○ (Cerchio)",              KB},
	{"buttonWest",      "□ (Quadrato)",             KX},
	{"buttonNorth",     "△ (Triangolo)",            KY},
	{"leftShoulder",    "L1",                       KL1},
	{"rightShoulder",   "R1",                       KR1},
	{"leftStickPress",  "L3 (levetta sx premuta)",  KThumbL},
	{"rightStickPress", "R3 (levetta dx premuta)",  KThumbR},
	{"select",          "Share / Select",           KSelect},
	{"start",           "Options / Start",          KStart},
};
// clang-format on
static constexpr int Count = std::size(Logical);
static constexpr const char* KMap = "TV.PadMap.v1";

/// What a device says of itself, as JSON.
struct Caps {
	int vendorId = 0, productId = 0;
	std::vector<int> motionAxes; // Android's numbers
	int inputSources = 0;
	RECORD_FIELDS(vendorId, productId, motionAxes, inputSources)
};

// Same index as Logical.
static std::array<int, Count> codes; // key code of each logical button
// Null while there is no joystick to play; the input layer is told to remove the device before the
// pointer is given up for good.
static Input::Device* virt = nullptr;
// Null also when a joystick is there but a real gamepad is too.
static Input::Device* joy = nullptr;
static bool rightOnZ = true;        // the right stick is on Z and Rz, else on Rx and Ry
static bool triggersOnRxRy = false; // -1 = released
// The axes that the joystick declares, and the keys that were down at the last look of the
// calibration.
static std::vector<int> axesPresent, calibPrev;

std::vector<Input::Control> AndroidControls() {
	std::vector<Input::Control> controls;
	const auto add = [&](const char* prefix, int number, bool isButton) {
		Input::Control& control = controls.emplace_back();
		control.name = control.displayName = prefix + std::to_string(number);
		control.isButton = isButton;
	};
	for (int code : {int(KBack), int(KDpadUp), int(KDpadDown), int(KDpadLeft), int(KDpadRight), int(KMode)})
		add("tvk", code, true);
	// Runs from 96 to 109, including codes such as 98 and 101 that the enum does not name; KMode
	// itself is in the list above.
	for (int code = KA; code < KMode; ++code) add("tvk", code, true);
	for (int code = 188; code <= 203; ++code) add("tvk", code, true); // buttons without a name
	for (int axis = 0; axis < 48; ++axis) add("tva", axis, false);
	return controls;
}

// The map

static void LoadMap() {
	// Defaults come first, so whatever the saved text lacks or garbles keeps a usable code. With
	// "97,0" the first button gets 97, the second keeps KB because 0 is refused, and the other
	// eight keep theirs. Surplus pieces are ignored.
	for (int i = 0; i < Count; ++i) codes[size_t(i)] = Logical[i].defaultCode;
	const std::vector<std::string> pieces = Split(Preferences::Text(KMap), ",");
	for (size_t i = 0; i < std::min(pieces.size(), codes.size()); ++i)
		if (const int code = ParseInt(pieces[i]).value_or(0); code > 0) codes[i] = code;
}

static void SaveMap() {
	std::vector<std::string> pieces;
	for (int code : codes) pieces.push_back(std::to_string(code));
	Preferences::SetText(KMap, Join(pieces, ","));
	Preferences::Flush();
}

void ResetMap() {
	// With the saved text gone, LoadMap finds nothing to put over the defaults.
	Preferences::Delete(KMap);
	Preferences::Flush();
	LoadMap();
}

// Reading the joystick

static bool Btn(int code) {
	// A control that the device does not have counts as released, so callers may ask for any code.
	const Input::Control* control = joy->Find("tvk" + std::to_string(code));
	return control && control->Held();
}
static float Ax(int axis) {
	const Input::Control* control = joy->Find("tva" + std::to_string(axis));
	return control ? control->value : 0;
}
/// A trigger whose axis goes from -1 to 1. Before its first report the axis reads 0, which is no half pulled trigger.
static float TriggerOn(int axis) {
	// Remembers for each axis which device has moved it, so a newly chosen joystick has to report
	// for itself. After that a reading of -1 gives 0, 0 gives 0.5 and 1 gives 1.
	static std::map<int, const Input::Device*> reported;
	if (Ax(axis) != 0) reported[axis] = joy;
	return reported[axis] == joy ? (Ax(axis) + 1) / 2 : 0;
}
static Vec2 Stick(float x, float y) {
	const Vec2 stick(x, y);
	// Two separate axes can reach the corner (1, 1), which is cut to about (0.71, 0.71); shorter
	// deflections stay as they are.
	return glm::dot(stick, stick) > 1 ? glm::normalize(stick) : stick;
}

static std::vector<int> PressedCodes() {
	std::vector<int> pressed;
	for (const Input::Control& control : joy->controls)
		if (control.Held() && control.name.starts_with("tvk"))
			if (const auto code = ParseInt(control.name.substr(3))) pressed.push_back(*code);
	return pressed;
}

static Caps CapsOf(const Input::Device& device) {
	Caps caps;
	// A description that cannot be read yields an empty Caps, not a half filled one. ReadCaps then
	// falls back to the usual layout.
	try {
		ReadJson(device.capabilities, caps);
	} catch (const JsonError&) {
		return {};
	}
	return caps;
}

static void ReadCaps(const Input::Device& device) {
	axesPresent = CapsOf(device).motionAxes;
	const auto has = [](int axis) { return Holds(axesPresent, axis); };
	// A device that declares no axes is taken to have its right stick on Z and Rz.
	rightOnZ = axesPresent.empty() || (has(AZ) && has(ARz));
	// Rx and Ry can be triggers only if the right stick does not need them and no proper trigger
	// axis is declared. Axes 0, 1, 11, 12, 13, 14 give a stick on Z and Rz and triggers on Rx and
	// Ry; with 0, 1, 12, 13 the latter two are the right stick.
	triggersOnRxRy = rightOnZ && !has(ABrake) && !has(AGas) && !has(ALtrig) && !has(ARtrig) && has(ARx) && has(ARy);
}

// Playing it on the virtual pad

static void Calibrate() {
	const std::vector<int> pressed = PressedCodes();
	// The D-pad cannot be assigned. A key that was already down at the last look does not count
	// either, so one long press answers one step and not several.
	const auto isNew = [](int code) { return !(code >= KDpadUp && code <= KDpadRight) && !Holds(calibPrev, code); };
	const auto found = std::find_if(pressed.begin(), pressed.end(), isNew);
	if (found != pressed.end()) {
		codes[size_t(calibStep)] = *found;
		// Steps run from 0 to Count - 1. Each answer is in use at once, but the map is stored only
		// after the last one.
		if (++calibStep == Count) {
			calibStep = -1;
			SaveMap();
		}
	}
	// Kept even when nothing new was found; otherwise a key that was let go could not count again.
	calibPrev = pressed;
}

static void Release() {
	for (const Input::Control& control : virt->controls) Input::Feed::Set(*virt, control.name, 0);
}

static void Feed() {
	// Active comes first because it is what vouches for both pointers.
	if (!Active || !joy->connected || !virt->connected) return;
	if (calibStep >= 0) {
		Calibrate();
		// The presses that answer the calibration must not act in the game as well, nor may a
		// button held before it stay stuck.
		return Release();
	}
	const auto set = [](const char* control, float value) { Input::Feed::Set(*virt, control, value); };
	const auto setStick = [&](const std::string& name, Vec2 stick) {
		set((name + "/x").c_str(), stick.x);
		set((name + "/y").c_str(), stick.y);
	};
	// Android's Y axes grow downwards and those of the pad upwards, hence the minus signs.
	setStick("leftStick", Stick(Ax(AX), -Ax(AY)));
	setStick("rightStick", rightOnZ ? Stick(Ax(AZ), -Ax(ARz)) : Stick(Ax(ARx), -Ax(ARy)));

	// Controllers report their triggers on one pair of axes or the other; an absent axis reads 0
	// and loses to the other. The key codes KL2 and KR2 count as fully pulled below.
	float left = std::max(Ax(ABrake), Ax(ALtrig)), right = std::max(Ax(AGas), Ax(ARtrig));
	if (triggersOnRxRy) {
		left = std::max(left, TriggerOn(ARx));
		right = std::max(right, TriggerOn(ARy));
	}
	set("leftTrigger", Btn(KL2) ? 1 : Clamp01(left));
	set("rightTrigger", Btn(KR2) ? 1 : Clamp01(right));

	// On the hat, negative Y is up and negative X is left.
	constexpr float Pushed = 0.5f; // of the hat
	set("dpad/up", Ax(AHatY) < -Pushed || Btn(KDpadUp));
	set("dpad/down", Ax(AHatY) > Pushed || Btn(KDpadDown));
	set("dpad/left", Ax(AHatX) < -Pushed || Btn(KDpadLeft));
	set("dpad/right", Ax(AHatX) > Pushed || Btn(KDpadRight));

	for (int i = 0; i < Count; ++i) {
		const std::string_view control = Logical[i].control;
		// Android's Back and Mode keys keep these two roles whatever the calibrated map says.
		const bool always = (control == "buttonEast" && Btn(KBack)) || (control == "start" && Btn(KMode));
		set(Logical[i].control, always || Btn(codes[size_t(i)]));
	}
}

/// Looks at the devices anew.
static void Refresh() {
	static bool refreshing = false; // adding and removing the virtual pad is a change of devices, too
	if (std::exchange(refreshing, true)) return;
	// Clears the guard on every way out. A nested call has returned before this object exists, so
	// it cannot clear the guard of the outer one.
	struct Done {
		~Done() { refreshing = false; }
	} done;

	Input::Device* candidate = nullptr;
	bool realPad = false;
	for (Input::Device* device : Input::Devices()) {
		// The bridge's own pad must not pass for a real one, or it would switch itself off.
		if (device->name == VirtualDeviceName) continue;
		realPad |= device->kind == Input::DeviceKind::Gamepad;
		if (!candidate && device->kind == Input::DeviceKind::Joystick && device->interfaceName == "Android")
			candidate = device;
	}
	joy = realPad ? nullptr : candidate;
	// Forgets a virtual pad that has been disconnected, so that the next step can add a new one.
	if (virt && !virt->connected) virt = nullptr;
	if (joy && !virt) {
		virt = &Input::AddVirtualGamepad(VirtualDeviceName);
		Input::MakeCurrent(*virt);
		Log::Info("[Joystick] controller registrato come joystick generico (" + joy->layout + ", " + joy->name +
				  "): attivo il ponte gamepad");
	} else if (!joy && virt) {
		// The pointer is cleared before the removal starts, so nothing that runs during it finds
		// the old device here.
		Input::RemoveDevice(*std::exchange(virt, nullptr));
	}
	if (joy) ReadCaps(*joy);
	Active = joy && virt;
}

void Install() {
	static bool installed = false;
	if (std::exchange(installed, true)) return;
	// Must come before the hooks, since Feed reads the codes.
	LoadMap();
	Input::DeviceChanged.Add([](Input::Device&, bool) { Refresh(); });
	Loop::BeforeInput.Add(Feed);
	Input::AnyButton.Add(
		[](Input::Control& control, Input::Device& device) { LastControl = device.name + " → " + control.name; });
	// Devices that were connected before the hook existed raise no change, so they are looked for
	// once here.
	Refresh();
}

void StartCalibration() {
	if (!Active) return;
	calibStep = 0;
	// Keys already down, such as the one that started the calibration, are not taken as the first
	// answer.
	calibPrev = PressedCodes();
}
void CancelCalibration() { calibStep = -1; }

// The report

static std::string Hex(int number) {
	// Room enough for the eight digits of a 32-bit number; 255 becomes "00FF".
	char text[16];
	std::snprintf(text, sizeof text, "%04X", unsigned(number));
	return text;
}
static std::string Decimals(float value) { return Number(value, "0.00", Culture::Invariant); }

static std::string Line(const Input::Device& device) {
	const char* kind = device.kind == Input::DeviceKind::Gamepad    ? ", gamepad"
					   : device.kind == Input::DeviceKind::Joystick ? ", joystick"
																	: "";
	std::string line = "• " + device.name + "  [" + device.layout + kind + "]";
	const Caps caps = CapsOf(device);
	if (caps.vendorId != 0) line += "  VID " + Hex(caps.vendorId) + " PID " + Hex(caps.productId);
	return line + "\n";
}

static std::string Readings(const Input::Device& pad) {
	const auto stick = [&](const char* name) {
		const Vec2 value = pad.Stick(name);
		return "(" + Decimals(value.x) + ", " + Decimals(value.y) + ")";
	};
	const auto trigger = [&](const char* name) { return Decimals(pad.Find(name) ? pad.Find(name)->value : 0); };
	std::string text = "Lettura: levetta sx " + stick("leftStick") + "  dx " + stick("rightStick") + "  L2 " +
					   trigger("leftTrigger") + "  R2 " + trigger("rightTrigger") + "\nPremuti: ";
	// The parts of the sticks are left out, as their values are already printed above.
	for (const Input::Control& control : pad.controls)
		if (control.Held() && !Contains(control.name, "Stick/")) text += control.name + " ";
	return text + "\n";
}

std::string Report() {
	const Input::Device* pad = Input::Gamepad();
	std::string text = "Gamepad in uso: " + (pad ? pad->name + " (" + pad->layout + ")" : "NESSUNO") + "\n";
	text += "Ponte joystick generico: " + (Active ? "ATTIVO su " + joy->name : "non serve") + "\nDispositivi:\n";
	for (const Input::Device* device : Input::Devices())
		if (device->kind >= Input::DeviceKind::Gamepad) text += Line(*device);
	if (Active) {
		text += "Assi dichiarati: ";
		for (int axis : axesPresent) text += std::to_string(axis) + " ";
		text += rightOnZ ? "· levetta dx Z/Rz" : "· levetta dx Rx/Ry";
		if (triggersOnRxRy) text += " · grilletti Rx/Ry";
		text += "\nTasti premuti (codici Android): ";
		for (int code : PressedCodes()) text += std::to_string(code) + " ";
		text += "\n";
	}
	if (pad) text += Readings(*pad);
	text += "Ultimo tasto: " + (LastControl.empty() ? "—" : LastControl) + "\n";
	if (calibStep >= 0)
		text += std::string("\nCALIBRAZIONE: premi ") + Logical[calibStep].name + "  (" +
				std::to_string(calibStep + 1) + "/" + std::to_string(Count) + ")\n";
	return text;
}

} // namespace Torvella::JoystickBridge
