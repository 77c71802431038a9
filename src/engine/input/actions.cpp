/*
 * Answers what an action reads at the moment by looking up its bindings' paths among the known
 * devices. Nothing is cached: each query walks bindings and devices again, so a new override or
 * device counts at once. Single controls and sticks are read directly, while neighbouring key
 * parts are first joined into an axis or stick; the furthest value wins. The last part saves the
 * player's overrides as JSON and restores them by binding id.
 */
#include "engine/input/actions.h"

#include <algorithm>
#include <array>

#include "engine/core/json.h"
#include "engine/input/device_list.h"

namespace Torvella::Engine::Input {

using Part = Binding::Part;

namespace {

/// "<Gamepad>/dpad/down" taken apart.
struct Path {
	// Views into the string given to the constructor, which must outlive the path.
	// "<Gamepad>/dpad/down" gives "Gamepad" and "dpad/down"; a malformed path leaves both empty
	// and fits no device.
	std::string_view device, control;
	explicit Path(std::string_view path) {
		const size_t end = path.find(">/");
		if (!path.starts_with('<') || end == path.npos) return;
		device = path.substr(1, end - 1);
		control = path.substr(end + 2);
	}
	bool Fits(const Device& other) const { return device == KindName(other.kind); }

	static std::string_view KindName(DeviceKind kind) {
		// Indexed by `DeviceKind`, so the order must match that enum.
		static constexpr std::array Names{"Keyboard", "Mouse", "Touchscreen", "Gamepad", "Joystick"};
		return Names[size_t(kind)];
	}
};

// Strictly greater, so the first of equal ones stays: -1 followed by 1 remains -1.
float Furthest(float a, float b) { return std::abs(b) > std::abs(a) ? b : a; }
Vec2 Furthest(Vec2 a, Vec2 b) { return glm::dot(b, b) > glm::dot(a, a) ? b : a; }

/// Of all devices of the kind, those just pulled out too: so their release is heard.
float ReadControl(const Binding& binding) {
	const Path path(binding.Effective());
	float value = 0;
	for (const auto& device : KnownDevices())
		if (path.Fits(*device))
			if (const Control* control = device->Find(path.control)) value = Furthest(value, control->value);
	return value;
}
Vec2 ReadStick(const Binding& binding) {
	const Path path(binding.Effective());
	Vec2 value{0};
	for (const auto& device : KnownDevices())
		if (path.Fits(*device)) value = Furthest(value, device->Stick(path.control));
	return value;
}

// Makes analogue controls behave as keys: 0.5 counts as fully pressed, 0.49 as not at all.
float Key(const Binding& binding) { return ReadControl(binding) >= 0.5f ? 1.f : 0.f; }

/// Adds up the parts from `next` on that make one axis or stick, and moves `next` behind them.
Vec2 ReadComposite(const std::vector<Binding>& bindings, size_t& next) {
	Vec2 sum{0};
	uint32_t seen = 0;
	for (; next < bindings.size(); ++next) {
		const Part part = bindings[next].part;
		const uint32_t bit = 1u << int(part);
		// A repeated part starts the next group: negative, positive, negative, positive are two
		// axes, not one sum. Callers come here only with a part other than `Whole`, so at least
		// one binding is consumed and their loops advance.
		if (part == Part::Whole || seen & bit) break;
		seen |= bit;
		const float key = Key(bindings[next]);
		if (part == Part::Negative || part == Part::Left)
			sum.x -= key;
		else if (part == Part::Positive || part == Part::Right)
			sum.x += key;
		else
			sum.y += part == Part::Up ? key : -key;
	}
	// Up and right together give (0.71, 0.71) instead of (1, 1), so diagonals are not faster.
	// Opposite keys have already cancelled out.
	return sum.x != 0 && sum.y != 0 ? Normalise(sum) : sum;
}

} // namespace

std::string Binding::DisplayText() const {
	const Path wanted(Effective());
	const Device* pad = Gamepad();
	const Control* found = nullptr;
	// The first device that has the control is taken, but the pad in use replaces it. Without
	// either, the bare control name from the path is shown.
	for (const auto& device : KnownDevices())
		if (wanted.Fits(*device) && (!found || device.get() == pad))
			if (const Control* control = device->Find(wanted.control)) found = control;
	return found ? found->displayName : std::string(wanted.control);
}

// ----------------------------------------------------------------------------------------------------- actions

Action& Action::Bind(std::string_view path, Part part) {
	// The id is made of the action's full name and the position, such as "map/action/0". Saved
	// overrides refer to it, so a binding inserted before others shifts theirs.
	bindings.push_back({fullName + "/" + std::to_string(bindings.size()), std::string(path), "", part});
	return *this;
}

float Action::Value() const {
	float value = 0;
	// `i` moves on inside the loop, by one for a whole binding or past the entire group for key
	// parts. A disabled action skips the loop and reads 0.
	for (size_t i = 0; enabled && i < bindings.size();)
		value = Furthest(value,
						 bindings[i].part == Part::Whole ? ReadControl(bindings[i++]) : ReadComposite(bindings, i).x);
	return value;
}

Vec2 Action::Vector() const {
	Vec2 value{0};
	for (size_t i = 0; enabled && i < bindings.size();)
		value =
			Furthest(value, bindings[i].part == Part::Whole ? ReadStick(bindings[i++]) : ReadComposite(bindings, i));
	return value;
}

template <class Test>
bool Action::AnyControl(Test test) const {
	if (!enabled) return false;
	for (const Binding& binding : bindings) {
		const Path path(binding.Effective());
		for (const auto& device : KnownDevices())
			if (path.Fits(*device))
				if (const Control* control = device->Find(path.control); control && test(*control)) return true;
	}
	return false;
}
bool Action::Pressed() const {
	return AnyControl([](const Control& control) { return control.Pressed(); });
}
bool Action::Released() const {
	// With two keys bound, letting go of one is no release while the other still holds the action.
	return AnyControl([](const Control& control) { return control.Released(); }) && !Held();
}

Action& ActionMap::Add(std::string_view action, Action::Kind kind) {
	// Held by pointer, so the returned reference stays valid when more actions are added.
	Action& added = *actions.emplace_back(std::make_unique<Action>());
	added.name = action;
	// Has to be set before `Bind`, which builds the ids from it.
	added.fullName = name + "/" + added.name;
	added.kind = kind;
	return added;
}
Action* ActionMap::Find(std::string_view action) const {
	for (const auto& candidate : actions)
		if (candidate->name == action) return candidate.get();
	return nullptr;
}

ActionMap& ActionSet::Add(std::string_view map) {
	maps.push_back(std::make_unique<ActionMap>());
	maps.back()->name = map;
	return *maps.back();
}
Action* ActionSet::Find(std::string_view action) const {
	for (const auto& map : maps)
		if (Action* found = map->Find(action)) return found;
	return nullptr;
}

// ------------------------------------------------------------------------------------- the player's own bindings

namespace {

struct StoredBinding {
	std::string action, id, path;
	std::string interactions = "null", processors = "null"; // never overridden
	RECORD_FIELDS(action, id, path, interactions, processors)
};
struct StoredBindings {
	std::vector<StoredBinding> bindings;
	RECORD_FIELDS(bindings)
};

// The set is const but its bindings are not, because a `unique_ptr` does not pass constness on. So
// saving and changing can share this walk.
void ForEachBinding(const ActionSet& set, auto visit) {
	for (const auto& map : set.maps)
		for (const auto& action : map->actions)
			for (Binding& binding : action->bindings) visit(*action, binding);
}

} // namespace

std::string ActionSet::SaveOverrides() const {
	StoredBindings stored;
	ForEachBinding(*this, [&](const Action& action, const Binding& binding) {
		if (!binding.override.empty()) stored.bindings.push_back({action.fullName, binding.id, binding.override});
	});
	return WriteJson(stored);
}

void ActionSet::LoadOverrides(std::string_view json) {
	StoredBindings stored;
	// Reads everything before touching a binding: if it throws, the present overrides remain.
	ReadJson(json, stored);
	ForEachBinding(*this, [&](const Action&, Binding& binding) {
		// Bindings that the text does not mention fall back to their built path.
		binding.override.clear();
		for (const StoredBinding& own : stored.bindings)
			if (own.id == binding.id) binding.override = own.path;
	});
}

void ActionSet::ClearOverrides() {
	ForEachBinding(*this, [](const Action&, Binding& binding) { binding.override.clear(); });
}

} // namespace Torvella::Engine::Input
