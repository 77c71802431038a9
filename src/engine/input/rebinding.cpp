/*
 * Lets the player choose a new control for a binding by pressing it. `Start` disables the action
 * and ignores what is already held; each input step then gathers presses as candidates, and after
 * a short wait `End` writes the one pushed furthest into the binding. Only one rebinding runs at a
 * time, and escape cancels it.
 */
#include <algorithm>

#include "engine/core/clock.h"
#include "engine/input/actions.h"

namespace Torvella::Engine::Input {

/// After the first press a better match may follow: a trigger that also reports a button, a stick pushed askew.
static constexpr double WaitForBetter = 0.1; // s

static std::shared_ptr<Rebinding>& Current() {
	static auto& current = *new std::shared_ptr<Rebinding>;
	return current;
}

static std::vector<Device*> DevicesOf(DeviceKind kind) {
	if (kind == DeviceKind::Keyboard) return {&Keyboard()};
	// Other kinds have no sources, so a rebinding for them finds no candidate.
	return kind == DeviceKind::Gamepad ? Gamepads() : std::vector<Device*>();
}

/// A stick's direction and its axis go together.
static void IgnoreWithAxis(Device& device, Control& control) {
	control.Ignore();
	const size_t end = control.name.find("Stick/");
	if (end == std::string::npos) return;
	const bool sideways = control.name.ends_with("/left") || control.name.ends_with("/right");
	// "leftStick/left" is cut after "Stick/" and becomes "leftStick/x".
	if (Control* axis = device.Find(control.name.substr(0, end + 6) + (sideways ? "x" : "y"))) axis->Ignore();
}

std::shared_ptr<Rebinding> Rebinding::Start(Action& action, int binding, DeviceKind device,
											std::function<void(bool)> done) {
	if (const auto old = Current()) old->Cancel();
	const auto rebinding = std::make_shared<Rebinding>();
	Current() = rebinding;
	rebinding->action = &action;
	rebinding->binding = binding;
	rebinding->device = device;
	rebinding->done = std::move(done);
	action.enabled = false;
	for (Device* source : DevicesOf(device))
		for (Control& control : source->controls)
			if (control.Held()) IgnoreWithAxis(*source, control);
	return rebinding;
}

void Rebinding::UpdateCurrent() {
	if (const auto current = Current()) current->Update();
}

void Rebinding::Update() {
	Control& escape = *Keyboard().Find("escape");
	if (escape.Pressed()) {
		escape.Ignore();
		return Cancel();
	}
	for (Device* source : DevicesOf(device))
		for (Control& control : source->controls) {
			if (!control.Pressed()) continue;
			if (candidates.empty()) firstPress = Clock::RealTime();
			candidates.push_back({&control, 0});
			// Wipes the press, so the same push is not added twice.
			IgnoreWithAxis(*source, control);
		}
	// `actual` still follows an ignored control: if "left" stops at 0.6 and "up" then reaches 0.9,
	// "up" wins.
	for (Candidate& candidate : candidates)
		candidate.furthest = std::max(candidate.furthest, candidate.control->actual);
	if (!candidates.empty() && Clock::RealTime() - firstPress >= WaitForBetter) End(true);
}

void Rebinding::End(bool accepted) {
	// A null `action` marks a finished rebinding, so a second call does nothing.
	if (!action) return;
	const auto alive = Current(); // until this call is over
	// Cleared before `done` is called, so that it can start the next rebinding.
	Current() = nullptr;
	if (accepted) {
		const auto less = [](const Candidate& a, const Candidate& b) { return a.furthest < b.furthest; };
		const Control& best = *std::max_element(candidates.begin(), candidates.end(), less)->control;
		const char* prefix = device == DeviceKind::Keyboard ? "<Keyboard>/" : "<Gamepad>/";
		action->bindings[size_t(binding)].override = prefix + best.name;
	}
	action->enabled = true;
	action = nullptr;
	if (const auto call = std::move(done)) call(accepted);
}

} // namespace Torvella::Engine::Input
