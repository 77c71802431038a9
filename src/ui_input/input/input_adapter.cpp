/*
 * Creates the one adapter and works out, at each input step, which device the player is using.
 * `OnCreate` builds the actions, then loads the overrides, then makes a first guess at the scheme.
 * From there `Update` detects it anew, tells listeners only when it changes, and ends a rumble
 * whose time is up. The lookups at the end find an action by name and choose the binding that
 * prompts and rebinding share.
 */
#include "ui_input/input/input_adapter.h"

#include "engine/core/clock.h"
#include "engine/core/device.h"
#include "engine/core/loop.h"
#include "engine/core/node.h"
#include "engine/core/text.h"
#include "ui_input/input/pad.h"
#include "ui_input/input/touch_controls.h"

namespace Torvella::AllodolaSim {

using namespace Engine;
using Input::Action;
using Adapter = CrossPlatformInputAndUIAdapter;

// The one instance

Adapter& Adapter::I() {
	if (!inst) {
		Node& node = Node::Create("CrossPlatformInput");
		node.KeepAcrossScenes();
		// Adding it runs `OnCreate`, which sets `inst`; the return below relies on that.
		node.Add<Adapter>();
	}
	return *inst;
}

void Adapter::OnCreate() {
	if (inst) return node().Destroy(); // there is one already
	inst = this;
	update = Subscription(Loop::Input, [this] { Update(); });
	BuildActions();
	LoadBindings();
	Scheme = Device::IsMobile() ? InputScheme::Touch : InputScheme::KeyboardMouse;
	// A connected pad wins the first guess, even before it is touched.
	if (const Input::Device* pad = Input::Gamepad()) {
		Scheme = InputScheme::Gamepad;
		Family = FamilyOf(*pad);
	}
}

void Adapter::Update() {
	const InputScheme scheme = DetectScheme();
	if (scheme != Scheme) {
		Scheme = scheme;
		OnSchemeChanged();
	}
	if (rumblePad && Clock::RealTime() > rumbleUntil) EndRumble();
}

void Adapter::OnDisable() { EndRumble(); }

void Adapter::OnDestroy() {
	// Its ending writes to this object, so it must not outlive it. The copy is held for the same
	// reason as in `CancelRebind`.
	if (const auto running = rebinding) running->Cancel();
}

// What the player has in hand

bool Adapter::PadConnected() { return Input::Gamepad(); }

// A plain "Wireless Controller" counts as PlayStation, "Xbox Wireless Controller" as Xbox, and so
// does any pad that is not recognised.
PadFamily Adapter::FamilyOf(const Input::Device& pad) {
	if (Contains(pad.layout, "DualShock")) return PadFamily::PlayStation;
	const std::string maker = Lower(pad.manufacturer + " " + pad.product);
	for (const char* name : {"sony", "dualsense", "dualshock"})
		if (Contains(maker, name)) return PadFamily::PlayStation;
	// Some of the other family call themselves "Xbox Wireless Controller".
	const bool playStation = Contains(maker, "wireless controller") && !Contains(maker, "xbox");
	return playStation ? PadFamily::PlayStation : PadFamily::Xbox;
}

bool Adapter::PadActive(const Input::Device& pad) {
	// Compared with the squared length, so a stick counts from a deflection of about 0.245.
	constexpr float StickSquared = 0.06f; // a resting stick may lie a little off its centre
	constexpr float Trigger = 0.2f;
	static constexpr const char* Buttons[] = {"buttonSouth",  "buttonEast",    "buttonWest", "buttonNorth",
											  "leftShoulder", "rightShoulder", "start",      "select",
											  "dpad/up",      "dpad/down",     "dpad/left",  "dpad/right"};
	for (const char* name : {"leftStick", "rightStick"}) {
		const Vec2 stick = pad.Stick(name);
		if (glm::dot(stick, stick) > StickSquared) return true;
	}
	for (const char* name : {"leftTrigger", "rightTrigger"})
		if (const Input::Control* trigger = pad.Find(name); trigger && trigger->value > Trigger) return true;
	return std::any_of(std::begin(Buttons), std::end(Buttons), [&](const char* name) {
		const Input::Control* button = pad.Find(name);
		return button && button->Pressed();
	});
}

// The first match wins: pad, new touch, keyboard, then mouse. Without any sign of use the scheme
// stays as it is.
InputScheme Adapter::DetectScheme() {
	// More than 5 pixels within one frame.
	constexpr float MouseMovedSquared = 25; // pixels²: a nudge of the table is no use of the mouse
	const InputScheme withoutPad = Device::IsMobile() ? InputScheme::Touch : InputScheme::KeyboardMouse;
	const Input::Device* pad = Input::Gamepad();
	if (pad && PadActive(*pad)) {
		Family = FamilyOf(*pad);
		return InputScheme::Gamepad;
	}
	const auto touches = Input::Touches();
	// Only the start of a touch counts, and one with the id `Pad::Finger` does not switch the
	// scheme to touch.
	if (!touches.empty() && touches.front().phase == Input::Touch::Phase::Began && touches.front().id != Pad::Finger)
		return InputScheme::Touch;
	if (Input::Keyboard().AnyPressed()) return InputScheme::KeyboardMouse;
	if (!Device::IsMobile()) {
		const Vec2 moved = Input::MouseDelta();
		if (Input::Mouse().Find("leftButton")->Pressed() || glm::dot(moved, moved) > MouseMovedSquared)
			return InputScheme::KeyboardMouse;
	}
	// When the pad in use is gone, the scheme falls back to touch on a phone and to keyboard and
	// mouse elsewhere.
	return Scheme == InputScheme::Gamepad && !pad ? withoutPad : Scheme;
}

// Actions

Action* Adapter::Find(std::string_view action) const { return asset.Find(action); }

int Adapter::BindingIndex(const Action& action, bool pad) {
	const std::string_view prefix = pad ? "<Gamepad>" : "<Keyboard>";
	for (size_t i = 0; i < action.bindings.size(); ++i) {
		const Input::Binding& binding = action.bindings[i];
		// Halves of an axis are passed over, so "Sterzo" gives -1 for the keyboard. `Effective`
		// makes the player's own choice count.
		if (binding.part == Input::Binding::Part::Whole && binding.Effective().starts_with(prefix)) return int(i);
	}
	return -1;
}

std::string Adapter::ControlOf(std::string_view name, bool pad) const {
	const Action* action = Find(name);
	const int index = action ? BindingIndex(*action, pad) : -1;
	if (index < 0) return "";
	const std::string& path = action->bindings[size_t(index)].Effective();
	// Without a slash `find` gives `npos`, and adding 1 wraps to 0.
	return path.substr(path.find('/') + 1); // the whole path when it has none
}

} // namespace Torvella::AllodolaSim
