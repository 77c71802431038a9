#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/input/devices.h"

/// What the player can do, apart from which control does it.
namespace Torvella::Engine::Input {

/// A control's path names a kind of device and a control: "<Gamepad>/dpad/down", "<Keyboard>/leftShift".
struct Binding {
	/// Keys can stand for an axis (negative, positive) or a stick (up, down, left, right): bind the parts one after
	/// another.
	enum class Part { Whole, Negative, Positive, Up, Down, Left, Right };

	std::string id;       // stays the same between starts
	std::string path;     // as built
	std::string override; // the player's own, or empty
	Part part = Part::Whole;

	const std::string& Effective() const { return override.empty() ? path : override; }
	std::string DisplayText() const; // "Left Shift"; of the pad in use, if there is one
};

/// The binding that is pushed furthest gives the value, the first of equal ones.
class Action {
public:
	enum class Kind { Button, Value, Vector };
	std::string name;
	std::string fullName; // "map/action"
	Kind kind = Kind::Button;
	std::vector<Binding> bindings;
	bool enabled = true; // reads as released while false

	Action& Bind(std::string_view path, Binding::Part part = Binding::Part::Whole);
	float Value() const; // -1..1; both keys of an axis = 0
	Vec2 Vector() const; // diagonals of keys have length 1
	bool Held() const { return Value() >= 0.5f; }
	bool Pressed() const; // any of its controls; see Control
	bool Released() const;

private:
	template <class Test>
	bool AnyControl(Test test) const;
};

struct ActionMap {
	std::string name;
	std::vector<std::unique_ptr<Action>> actions;

	Action& Add(std::string_view action, Action::Kind kind);
	Action* Find(std::string_view action) const;
};

/// All maps of the game, with the player's own bindings.
struct ActionSet {
	std::string name;
	std::vector<std::unique_ptr<ActionMap>> maps;

	ActionMap& Add(std::string_view map);
	Action* Find(std::string_view action) const; // in the order of the maps

	std::string SaveOverrides() const; // JSON
	/// In place of all present ones; unknown bindings are skipped. Broken text changes nothing and raises JsonError.
	void LoadOverrides(std::string_view json);
	void ClearOverrides();
};

/// Listens for the control that the player wants for a binding. Controls held at the start do not count until they are
/// let go; the accepted press and the cancelling Escape reach nobody else. One at a time: a new one cancels the old.
/// The action reads as released meanwhile and must outlive it.
class Rebinding {
public:
	/// `done(true)` once the binding has its override, `done(false)` when cancelled.
	static std::shared_ptr<Rebinding> Start(Action& action, int binding, DeviceKind device,
											std::function<void(bool)> done);
	void Cancel() { End(false); }
	bool Active() const { return action != nullptr; }

	/// For the input step.
	static void UpdateCurrent();

private:
	struct Candidate {
		Control* control;
		float furthest;
	};
	void Update();
	void End(bool accepted);

	Action* action = nullptr;
	int binding = 0;
	DeviceKind device = DeviceKind::Gamepad;
	std::function<void(bool)> done;
	std::vector<Candidate> candidates; // pressed since the start
	double firstPress = 0;
};

} // namespace Torvella::Engine::Input
