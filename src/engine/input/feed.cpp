/*
 * Collects what devices report and applies it once a frame. The `Feed` functions and `ReleaseAll`
 * only append to one queue; `Update` clears the last frame's movement and text, applies the
 * reports that may go through, lets a running rebinding take its presses and then announces the
 * remaining ones through `AnyButton`. A report that would hide a press or release of this frame
 * stays queued, together with the later ones of its device, while other devices go on. Typing
 * diverts key presses into `typedKeys` before they reach the controls.
 */
#include <algorithm>

#include "engine/core/clock.h"
#include "engine/core/log.h"
#include "engine/input/actions.h"
#include "engine/input/device_list.h"

namespace Torvella::Engine::Input {

namespace {

/// One thing that a device has said.
struct Report {
	// `Key` is kept apart from `Control` because typing can take it.
	enum class Kind { Control, Key, Text, Move, Scroll, Touch, ReleaseAll };
	Kind kind;
	Device* device;
	// Points into the device's `controls`, so that vector must not be resized while reports wait.
	Control* control = nullptr;
	float value = 0; // of the control; touches: 1 = down
	// For `Scroll` these are notches, not a place.
	Vec2 position{0};
	int touch = 0;
	std::string text = {};
};

struct State {
	std::vector<Report> waiting;
	Vec2 mousePosition{0}, mouseDelta{0}, mouseScroll{0};
	std::vector<Touch> touches;
	bool typingTaken = false;
	std::string typedText;
	std::vector<TypedKey> typedKeys;
	int64_t takenFrame = -1; // in which presses were ended by the system
};
State& Now() {
	static auto& state = *new State;
	return state;
}

/// After a long halt everything is taken at once, lest the game lag behind its player.
constexpr size_t TooManyWaiting = 200;

Touch* FindTouch(int id) {
	const auto found =
		std::find_if(Now().touches.begin(), Now().touches.end(), [id](const Touch& t) { return t.id == id; });
	return found == Now().touches.end() ? nullptr : &*found;
}

bool ChangedNow(const Control& control) {
	return control.pressedFrame == Clock::FrameCount() || control.releasedFrame == Clock::FrameCount();
}
bool AnyChangedNow(const Device& device) {
	return std::any_of(device.controls.begin(), device.controls.end(), ChangedNow);
}

/// A trigger is a button too, but one that may tremble half pulled.
bool IsAnalogue(const Control& control) { return !control.isButton || control.name.ends_with("Trigger"); }

/// Would it hide a press or release of this frame, or where that happened?
bool MustWait(const Report& report) {
	switch (report.kind) {
	case Report::Kind::Control:
	case Report::Kind::Key:
		// A button pressed in frame 10 has `pressedFrame` 10, so its release waits if it arrives
		// in the same frame and goes through in frame 11. A report that leaves the button as it is
		// passes at once.
		return !IsAnalogue(*report.control) && (report.value >= 0.5f) != report.control->Held() &&
			   ChangedNow(*report.control);
	case Report::Kind::Move:
		// The pointer stays where it was when a button changed, so that a click is read at its own
		// place.
		return AnyChangedNow(*report.device);
	case Report::Kind::Touch: {
		const Touch* touch = FindTouch(report.touch);
		// A new finger shows `Began` for a whole frame, and an id used again does not revive a
		// touch that has just ended.
		return touch && (touch->phase == Touch::Phase::Began || touch->phase == Touch::Phase::Ended);
	}
	case Report::Kind::ReleaseAll:
		return AnyChangedNow(*report.device) ||
			   (report.device == &Touchscreen() && std::any_of(Now().touches.begin(), Now().touches.end(),
															   [](auto& t) { return t.phase == Touch::Phase::Began; }));
	// Text and scrolling hide nothing themselves, but still queue behind a waiting report of their
	// device.
	default:
		return false;
	}
}

/// A stick also moves four buttons: "leftStick/x" those named "leftStick/left" and "leftStick/right".
void SetDirections(Device& device, const Control& axis) {
	const size_t slash = axis.name.find('/');
	// "dpad/up" has a slash too, but is a button and moves nothing else.
	if (axis.isButton || slash == std::string::npos) return;
	const bool sideways = axis.name.substr(slash) == "/x";
	const auto set = [&](const char* direction, float value) {
		if (Control* control = device.Find(axis.name.substr(0, slash + 1) + direction))
			control->Set(std::max(value, 0.f));
	};
	set(sideways ? "right" : "up", axis.actual);
	set(sideways ? "left" : "down", -axis.actual);
}

void Type(Control& key) {
	// Has to be read before `actual` is overwritten: a key that is already down is being repeated.
	const bool repeated = key.actual >= 0.5f;
	const bool repeats = key.name.ends_with("Arrow") || key.name == "delete";
	key.actual = 1;
	// `Set` is bypassed, so no press is stamped, and the later release only ends the ignoring.
	key.ignored = true; // until it is let go, whoever has the keys by then
	// `Apply` has already put backspace into the text, repeats included.
	if (key.name == "backspace" || (repeated && !repeats)) return;
	const auto held = [](const char* left, const char* right) {
		// Typed modifier keys are ignored and have `value` 0, so only `actual` tells whether they
		// are down.
		return Keyboard().Find(left)->actual >= 0.5f || Keyboard().Find(right)->actual >= 0.5f;
	};
	// The length of the text so far gives the key its place: enter after "ab" gets 2.
	Now().typedKeys.push_back(
		{key.name, held("leftShift", "rightShift"), held("leftCtrl", "rightCtrl"), Now().typedText.size()});
}

void ApplyTouch(const Report& report) {
	Touchscreen().connected = true;
	Touch* touch = FindTouch(report.touch);
	const bool down = report.value > 0;
	// An unknown id that goes up is dropped; one that goes down starts a touch with no movement.
	if (!touch) {
		if (down) Now().touches.push_back({report.touch, report.position});
		return;
	}
	// Adds up over several reports in a frame, and needs the old position, so it comes before the
	// next line.
	touch->delta += report.position - touch->position;
	touch->position = report.position;
	touch->phase = down ? Touch::Phase::Moved : Touch::Phase::Ended;
}

void Apply(Report& report) {
	State& now = Now();
	switch (report.kind) {
	case Report::Kind::Control:
		report.control->Set(report.value);
		SetDirections(*report.device, *report.control);
		if (std::abs(report.value) >= 0.5f) NoteUse(*report.device); // a resting stick may tremble
		return;
	case Report::Kind::Key:
		if (report.value > 0 && report.control->name == "backspace") now.typedText += '\b';
		// Only presses are typed. Releases go to `Set` even during typing, or the key would stay
		// ignored.
		if (report.value > 0 && now.typingTaken)
			Type(*report.control);
		else
			report.control->Set(report.value);
		break;
	case Report::Kind::Text:
		now.typedText += report.text;
		break;
	case Report::Kind::Move:
		now.mouseDelta += report.position - now.mousePosition;
		now.mousePosition = report.position;
		break;
	case Report::Kind::Scroll:
		now.mouseScroll += report.position;
		break;
	case Report::Kind::Touch:
		ApplyTouch(report);
		break;
	case Report::Kind::ReleaseAll:
		now.takenFrame = Clock::FrameCount();
		// Through `Set`, so what was held shows as released in this frame. Returning afterwards
		// keeps the release from counting as use.
		for (Control& control : report.device->controls) control.Set(0);
		if (report.device == &Touchscreen())
			for (Touch& touch : now.touches) touch.phase = Touch::Phase::Ended;
		return;
	}
	NoteUse(*report.device);
}

void BeginFrame() {
	State& now = Now();
	now.mouseDelta = now.mouseScroll = Vec2(0);
	now.typedText.clear();
	now.typedKeys.clear();
	// Ended touches have been visible for their frame. The others turn stationary before reports
	// are applied, or `MustWait` would take last frame's `Began` for a new one and hold their
	// reports back again.
	std::erase_if(now.touches, [](const Touch& touch) { return touch.phase == Touch::Phase::Ended; });
	for (Touch& touch : now.touches) {
		touch.delta = Vec2(0);
		touch.phase = Touch::Phase::Stationary;
	}
}

/// In order for each device: behind a report that has to wait, its later ones wait too.
void ApplyWaiting() {
	std::vector<Report> reports;
	reports.swap(Now().waiting);
	// With 201 reports nothing waits, so a press and its release may fall into the same frame.
	const bool hurry = reports.size() > TooManyWaiting;
	std::vector<const Device*> held;
	for (Report& report : reports) {
		const bool behind = std::find(held.begin(), held.end(), report.device) != held.end();
		if (!hurry && (behind || MustWait(report))) {
			// One entry per device is enough; everything later from it is then put back in its old
			// order.
			if (!behind) held.push_back(report.device);
			Now().waiting.push_back(std::move(report));
		} else {
			Apply(report);
		}
	}
}

void RaiseButtons() {
	if (AnyButton.Empty()) return;
	// `Devices` returns its own vector, so a listener may add or remove devices meanwhile. Stick
	// directions are left out, but "leftStickPress" has no "Stick/" and is announced.
	for (Device* device : Devices())
		for (Control& control : device->controls)
			if (control.Pressed() && control.name.find("Stick/") == std::string::npos) AnyButton(control, *device);
}

} // namespace

void Update() {
	BeginFrame();
	ApplyWaiting();
	// Before `RaiseButtons`, because ignoring a control wipes its press and so keeps it from
	// `AnyButton`.
	Rebinding::UpdateCurrent();
	RaiseButtons();
}

void Reset() {
	// Drops the queue too; a report left in it would press something after the reset.
	Now() = {};
	ResetDevices();
}

Vec2 MousePosition() { return Now().mousePosition; }
Vec2 MouseDelta() { return Now().mouseDelta; }
Vec2 MouseScroll() { return Now().mouseScroll; }
bool PressesTaken() { return Now().takenFrame == Clock::FrameCount(); }
std::span<const Touch> Touches() { return Now().touches; }

void TakeTyping(bool on) {
	// Only when typing begins: the key that opened the field neither acts nor leaves its
	// character. A repeated call keeps what was typed.
	if (on && !Now().typingTaken) {
		for (Control& key : Keyboard().controls) key.Ignore();
		Now().typedText.clear();
	}
	Now().typingTaken = on;
}
bool TypingTaken() { return Now().typingTaken; }
const std::string& TypedText() { return Now().typedText; }
std::span<const TypedKey> TypedKeys() { return Now().typedKeys; }
void ReadTyping(const std::function<void(std::string_view)>& onText,
				const std::function<void(const TypedKey&)>& onKey) {
	const std::string text = Now().typedText; // the calls may end the typing
	const std::vector<TypedKey> keys = Now().typedKeys;
	size_t read = 0;
	for (const TypedKey& key : keys) {
		// With "abc" and enter at 2, the calls are "ab", enter, and "c" after the loop.
		if (key.after > read) onText(std::string_view(text).substr(read, key.after - read));
		read = key.after;
		onKey(key);
	}
	if (read < text.size()) onText(std::string_view(text).substr(read));
}

void ReleaseAll(Device& device) { Now().waiting.push_back({.kind = Report::Kind::ReleaseAll, .device = &device}); }

namespace Feed {

static void Queue(Report::Kind kind, Device& device, std::string_view name, float value) {
	if (Control* control = device.Find(name))
		Now().waiting.push_back({.kind = kind, .device = &device, .control = control, .value = value});
	else
		Log::Warning("[Input] '" + device.name + "' has no '" + std::string(name) + "'");
}

void Set(Device& device, std::string_view control, float value) {
	// Keys take the typing path whichever function reports them.
	Queue(device.kind == DeviceKind::Keyboard ? Report::Kind::Key : Report::Kind::Control, device, control, value);
}
void Key(std::string_view key, bool down) { Set(Keyboard(), key, down ? 1.f : 0.f); }
void MouseButton(int button, bool down) {
	static constexpr std::string_view Names[] = {"leftButton", "rightButton", "middleButton"};
	if (button >= 0 && button < 3) Set(Mouse(), Names[button], down ? 1.f : 0.f);
}
void Text(std::string_view characters) {
	Now().waiting.push_back({.kind = Report::Kind::Text, .device = &Keyboard(), .text = std::string(characters)});
}
void MouseMove(Vec2 position) {
	std::vector<Report>& waiting = Now().waiting;
	// Only moves that directly follow each other are merged, so a click between two keeps its
	// place. No movement is lost, as the delta is taken from the last applied position.
	if (!waiting.empty() && waiting.back().kind == Report::Kind::Move)
		waiting.back().position = position;
	else
		waiting.push_back({.kind = Report::Kind::Move, .device = &Mouse(), .position = position});
}
void Scroll(Vec2 notches) {
	Now().waiting.push_back({.kind = Report::Kind::Scroll, .device = &Mouse(), .position = notches});
}
void Touch(int id, Vec2 position, bool down) {
	Now().waiting.push_back({.kind = Report::Kind::Touch,
							 .device = &Touchscreen(),
							 .value = down ? 1.f : 0.f,
							 .position = position,
							 .touch = id});
}
void FocusLost() {
	// Queued behind what was reported before, so earlier presses are applied first.
	for (const auto& device : KnownDevices()) ReleaseAll(*device);
}

} // namespace Feed

} // namespace Torvella::Engine::Input
