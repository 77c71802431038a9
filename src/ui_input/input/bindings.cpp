/*
 * Builds the riding and workshop actions from two tables, lays the player's stored overrides over
 * them and records new ones. The actions must exist before `LoadBindings` runs, since overrides
 * attach to their bindings. `BindingText` and `Rebind` both choose through `BindingIndex`, so the
 * control shown to the player is the one that gets changed. Only overrides are stored, and
 * clearing them brings the tables' controls back. The stick, haptics and right-stick settings go
 * through the same preferences.
 */
#include "engine/core/json.h"
#include "engine/core/log.h"
#include "engine/core/preferences.h"
#include "engine/input/layouts.h"
#include "ui_input/input/input_adapter.h"

/// Which key and pad button does what: as the game comes, and as the player has changed it.
namespace Torvella::AllodolaSim {

using namespace Engine;
using Input::Action;
using Adapter = CrossPlatformInputAndUIAdapter;

static constexpr const char *KBind = "AllodolaSim.Bindings", *KBindVer = "AllodolaSim.BindingsVer";
// Raise it when rows or paths in the tables change, so that old overrides are dropped instead of
// landing on the wrong binding.
static constexpr int BindVersion = 3; // of the actions' list of controls: stored bindings belong to one
static constexpr const char *KSens = "AllodolaSim.StickSens", *KHap = "AllodolaSim.Haptics",
							*KRight = "AllodolaSim.RightStick";

// Settings

static float StoredFloat(const char* key, float otherwise) {
	const float value = Preferences::Float(key, otherwise);
	// A stored NaN or infinity would spread through everything calculated with it, so the default
	// takes its place.
	return std::isfinite(value) ? value : otherwise;
}
static void StoreFloat(const char* key, float value) {
	Preferences::SetFloat(key, value);
	Preferences::Flush();
}

float Adapter::StickSensitivity() { return StoredFloat(KSens, 1); }
void Adapter::SetStickSensitivity(float value) { StoreFloat(KSens, std::clamp(value, 0.3f, 2.f)); }
float Adapter::HapticsIntensity() { return StoredFloat(KHap, 1); }
void Adapter::SetHapticsIntensity(float value) { StoreFloat(KHap, Clamp01(value)); }
RightStickMode Adapter::RightStick() {
	// Any number but 0 reads as `SequentialShift`, so a stray stored value cannot yield a mode
	// outside the enum.
	return Preferences::Int(KRight) == 0 ? RightStickMode::RearBrake : RightStickMode::SequentialShift;
}
void Adapter::SetRightStick(RightStickMode mode) {
	Preferences::SetInt(KRight, int(mode));
	Preferences::Flush();
}

// What the game comes with

void Adapter::BuildActions() {
	struct Row {
		// A pointer to member, so that one static table can fill the fields of whichever instance
		// is being built.
		Action* Adapter::*slot;
		const char* name;
		Action::Kind kind;
		// Order counts: the first whole path for each device is the one shown and rebound. For
		// "Gas" these are the right trigger and W, while the south button and the up arrow remain
		// as fixed alternatives.
		std::vector<std::string_view> paths; // "a,b": two keys that make an axis
	};
	constexpr auto Button = Action::Kind::Button, Value = Action::Kind::Value, Stick = Action::Kind::Vector;
	// clang-format off
	static const Row Riding[] = {
		{&Adapter::aSteer,    "Sterzo",             Value,  {"<Keyboard>/a,<Keyboard>/d", "<Keyboard>/leftArrow,<Keyboard>/rightArrow",
		                                                     "<Gamepad>/leftStick/x", "<Gamepad>/dpad/left,<Gamepad>/dpad/right"}},
		{&Adapter::aThrottle, "Gas",                Value,  {"<Gamepad>/rightTrigger", "<Gamepad>/buttonSouth", "<Keyboard>/w", "<Keyboard>/upArrow"}},
		{&Adapter::aFront,    "Freno",              Value,  {"<Gamepad>/leftTrigger", "<Gamepad>/buttonWest", "<Keyboard>/s", "<Keyboard>/downArrow"}},
		{&Adapter::aRear,     "Freno posteriore",   Value,  {"<Gamepad>/leftTrigger", "<Gamepad>/buttonWest", "<Keyboard>/space", "<Keyboard>/x"}},
		{&Adapter::aClutch,   "Frizione",           Button, {"<Gamepad>/leftShoulder", "<Keyboard>/leftShift"}},
		{&Adapter::aUp,       "Marcia su",          Button, {"<Gamepad>/rightShoulder", "<Gamepad>/buttonNorth", "<Keyboard>/e"}},
		{&Adapter::aDown,     "Marcia giù",         Button, {"<Gamepad>/buttonEast", "<Keyboard>/q"}},
		{&Adapter::aWheelie,  "Impennata",          Button, {"<Gamepad>/leftStickPress", "<Keyboard>/f"}},
		{&Adapter::aTuck,     "Carena",             Button, {"<Keyboard>/leftCtrl"}},
		{&Adapter::aKick,     "Avviamento",         Button, {"<Gamepad>/start", "<Keyboard>/k"}},
		{&Adapter::aMode,     "Modalità frizione",  Button, {"<Gamepad>/dpad/down", "<Keyboard>/m"}},
		{&Adapter::aCam,      "Telecamera",         Button, {"<Gamepad>/select", "<Gamepad>/rightStickPress", "<Keyboard>/c", "<Keyboard>/v"}},
		{&Adapter::aPlug,     "Candela",            Button, {"<Gamepad>/dpad/up", "<Keyboard>/p"}},
	};
	// The same key may serve in both tables: F is "Impennata" on the road and "Fase successiva" at
	// the bench.
	static const Row Workshop[] = {
		{&Adapter::bCursor,   "Cursore",                 Stick,  {"<Gamepad>/leftStick", "<Gamepad>/dpad"}},
		{&Adapter::bRotate,   "Ruota",                   Stick,  {"<Gamepad>/rightStick"}},
		{&Adapter::bZoomIn,   "Zoom +",                  Value,  {"<Gamepad>/rightTrigger"}},
		{&Adapter::bZoomOut,  "Zoom -",                  Value,  {"<Gamepad>/leftTrigger"}},
		{&Adapter::bAct,      "Prendi / Monta / Avvita", Button, {"<Gamepad>/buttonSouth", "<Keyboard>/space"}},
		{&Adapter::bBack,     "Smonta / Posa",           Button, {"<Gamepad>/buttonEast", "<Keyboard>/backspace", "<Keyboard>/delete"}},
		{&Adapter::bToolPrev, "Attrezzo precedente",     Button, {"<Gamepad>/buttonWest", "<Keyboard>/z"}},
		{&Adapter::bToolNext, "Attrezzo successivo",     Button, {"<Gamepad>/rightStickPress", "<Keyboard>/x"}},
		{&Adapter::bStepPrev, "Fase precedente",         Button, {"<Gamepad>/leftShoulder", "<Keyboard>/r"}},
		{&Adapter::bStepNext, "Fase successiva",         Button, {"<Gamepad>/rightShoulder", "<Keyboard>/f"}},
		{&Adapter::bGuide,    "Guida Senior",            Button, {"<Gamepad>/start", "<Keyboard>/m"}},
		{&Adapter::bRaces,    "Gare",                    Button, {"<Gamepad>/select", "<Keyboard>/g"}},
		{&Adapter::bToggle,   "Menu / Banco",            Button, {"<Gamepad>/buttonNorth", "<Keyboard>/tab"}},
	};
	// clang-format on
	const auto fill = [this](Input::ActionMap& map, std::span<const Row> rows) {
		for (const Row& row : rows) {
			Action& action = map.Add(row.name, row.kind);
			for (const std::string_view path : row.paths) {
				// "<Keyboard>/a,<Keyboard>/d" becomes two bindings, A as the negative part and D
				// as the positive one, so A steers left.
				const size_t comma = path.find(',');
				if (comma == path.npos)
					action.Bind(path);
				else
					action.Bind(path.substr(0, comma), Input::Binding::Part::Negative)
						.Bind(path.substr(comma + 1), Input::Binding::Part::Positive);
			}
			// The map holds its actions by pointer, so this address stays good while further rows
			// are added.
			this->*row.slot = &action;
		}
	};
	asset.name = "AllodolaSimControls";
	ride = &asset.Add("Guida");
	fill(*ride, Riding);
	bench = &asset.Add("Officina");
	fill(*bench, Workshop);
}

// The player's own

/// Can the player press what the binding names? A file from elsewhere may name another device or a control that does
/// not exist, which would leave the action dead.
static bool IsPlayable(const Input::Binding& binding) {
	// Both lists are built at the first call and kept, as this runs for every overridden binding.
	static const std::vector<Input::Control> keys = Input::KeyboardControls();
	static const std::vector<Input::Control> padControls = Input::GamepadControls(Input::PadMarks::Letters);
	const std::string& own = binding.override;
	const size_t slash = own.find('/');
	// The override has to stay on the device of the default path, because `BindingIndex` looks for
	// bindings by device. Cutting at the first slash keeps names such as "dpad/up" whole.
	if (own.substr(0, slash) != binding.path.substr(0, binding.path.find('/')) || slash == own.npos) return false;
	const auto& controls = own.starts_with("<Keyboard>") ? keys : padControls;
	return std::any_of(controls.begin(), controls.end(), [&](const Input::Control& control) {
		return control.isButton && control.name == std::string_view(own).substr(slash + 1);
	});
}

void Adapter::LoadBindings() {
	// Runs before the stored text is read, so overrides made for another version are never
	// applied.
	if (Preferences::Int(KBindVer) != BindVersion) {
		Preferences::Delete(KBind);
		Preferences::SetInt(KBindVer, BindVersion);
		Preferences::Flush();
	}
	const std::string stored = Preferences::Text(KBind);
	if (stored.empty()) return;
	try {
		asset.LoadOverrides(stored);
	} catch (const JsonError& error) {
		// The game goes on after a warning, and the unreadable text stays stored until an accepted
		// `Rebind` or a reset replaces or removes it.
		return Log::Warning(std::string("[Comandi] i comandi salvati non si leggono: ") + error.what());
	}
	for (const auto& map : asset.maps)
		for (const auto& action : map->actions)
			for (Input::Binding& binding : action->bindings) {
				// An empty override means the default path, so clearing a bad one makes the action
				// usable again. The stored text is not rewritten here.
				if (binding.override.empty() || IsPlayable(binding)) continue;
				Log::Warning("[Comandi] '" + action->name + "' non può stare su '" + binding.override + "'");
				binding.override.clear();
			}
}

std::vector<std::string> Adapter::RebindableActions() const {
	// Steering, cursor and rotation are left out: they need a stick or a pair of keys, while
	// `Rebind` sets a single control.
	std::vector<std::string> names;
	for (const auto& map : asset.maps)
		for (const auto& action : map->actions)
			if (action.get() != aSteer && action.get() != bCursor && action.get() != bRotate)
				names.push_back(action->name);
	return names;
}

std::string Adapter::BindingText(std::string_view name) const {
	const Action* action = Find(name);
	// Touch counts as keyboard here. "Carena" has no pad binding, so its text is empty while a pad
	// is in hand.
	const int index = action ? BindingIndex(*action, Scheme == InputScheme::Gamepad) : -1;
	return index < 0 ? "" : action->bindings[size_t(index)].DisplayText();
}

void Adapter::Rebind(std::string_view name, Rebound done) {
	// Taken once, so a change of scheme during the wait cannot switch the device being listened
	// to.
	const bool pad = Scheme == InputScheme::Gamepad;
	Action* action = Find(name);
	const int index = action ? BindingIndex(*action, pad) : -1;
	// Nothing to change: the caller hears at once, and a wait already running goes on undisturbed.
	if (index < 0) {
		if (done) done({});
		return;
	}
	// Has to come before the new start: the old wait's ending clears `rebinding`, which would
	// otherwise wipe out the new one.
	CancelRebind();
	const auto ended = [this, action, index, done = std::move(done)](bool accepted) {
		// Cleared before `done` is called, so that `done` may itself start the next `Rebind`.
		rebinding = nullptr;
		std::optional<std::string> text;
		if (accepted) {
			// Saves the overrides of the whole set, not just this action's.
			Preferences::SetText(KBind, asset.SaveOverrides());
			Preferences::Flush();
			text = action->bindings[size_t(index)].DisplayText();
		}
		if (done) done(text);
	};
	rebinding =
		Input::Rebinding::Start(*action, index, pad ? Input::DeviceKind::Gamepad : Input::DeviceKind::Keyboard, ended);
}

void Adapter::CancelRebind() {
	// Uses `inst` rather than `I()`, so a page that closes does not create the adapter just to
	// cancel nothing.
	if (!inst) return;
	// The local copy keeps the object alive while `Cancel` runs, because its ending clears the
	// member.
	if (const auto running = inst->rebinding) running->Cancel();
}

void Adapter::ResetBindings() {
	CancelRebind(); // else the next press would be taken for it
	asset.ClearOverrides();
	Preferences::Delete(KBind);
	Preferences::Flush();
}

} // namespace Torvella::AllodolaSim
