#include "engine/core/json.h"
#include "engine/core/log.h"
#include "engine/core/preferences.h"
#include "engine/input/layouts.h"
#include "ui_input/input/input_adapter.h"

/// The player's own bindings and input settings.
namespace Torvella::AllodolaSim {

using namespace Engine;
using Input::Action;
using Adapter = CrossPlatformInputAndUIAdapter;

static constexpr const char *KBind = "AllodolaSim.Bindings", *KBindVer = "AllodolaSim.BindingsVer";
static constexpr int BindVersion = 3; // of the actions' list of controls: stored bindings belong to one
static constexpr const char *KSens = "AllodolaSim.StickSens", *KHap = "AllodolaSim.Haptics",
							*KRight = "AllodolaSim.RightStick";

// Settings

static float StoredFloat(const char* key, float otherwise) {
	const float value = Preferences::Float(key, otherwise);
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
	return Preferences::Int(KRight) == 0 ? RightStickMode::RearBrake : RightStickMode::SequentialShift;
}
void Adapter::SetRightStick(RightStickMode mode) {
	Preferences::SetInt(KRight, int(mode));
	Preferences::Flush();
}

// Bindings

/// Can the player press what the binding names? A file from elsewhere may name another device or a control that does
/// not exist, which would leave the action dead.
static bool IsPlayable(const Input::Binding& binding) {
	static const std::vector<Input::Control> keys = Input::KeyboardControls();
	static const std::vector<Input::Control> padControls = Input::GamepadControls(Input::PadMarks::Letters);
	const std::string& own = binding.override;
	const size_t slash = own.find('/');
	if (own.substr(0, slash) != binding.path.substr(0, binding.path.find('/')) || slash == own.npos) return false;
	const auto& controls = own.starts_with("<Keyboard>") ? keys : padControls;
	return std::any_of(controls.begin(), controls.end(), [&](const Input::Control& control) {
		return control.isButton && control.name == std::string_view(own).substr(slash + 1);
	});
}

void Adapter::LoadBindings() {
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
		return Log::Warning(std::string("[Comandi] i comandi salvati non si leggono: ") + error.what());
	}
	for (const auto& map : asset.maps)
		for (const auto& action : map->actions)
			for (Input::Binding& binding : action->bindings) {
				if (binding.override.empty() || IsPlayable(binding)) continue;
				Log::Warning("[Comandi] '" + action->name + "' non può stare su '" + binding.override + "'");
				binding.override.clear();
			}
}

std::vector<std::string> Adapter::RebindableActions() const {
	std::vector<std::string> names;
	for (const auto& map : asset.maps)
		for (const auto& action : map->actions)
			if (action.get() != aSteer && action.get() != bCursor && action.get() != bRotate)
				names.push_back(action->name);
	return names;
}

std::string Adapter::BindingText(std::string_view name) const {
	const Action* action = Find(name);
	const int index = action ? BindingIndex(*action, Scheme == InputScheme::Gamepad) : -1;
	return index < 0 ? "" : action->bindings[size_t(index)].DisplayText();
}

void Adapter::Rebind(std::string_view name, Rebound done) {
	const bool pad = Scheme == InputScheme::Gamepad;
	Action* action = Find(name);
	const int index = action ? BindingIndex(*action, pad) : -1;
	if (index < 0) {
		if (done) done({});
		return;
	}
	CancelRebind();
	const auto ended = [this, action, index, done = std::move(done)](bool accepted) {
		rebinding = nullptr;
		std::optional<std::string> text;
		if (accepted) {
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
	if (!inst) return;
	if (const auto running = inst->rebinding) running->Cancel();
}

void Adapter::ResetBindings() {
	asset.ClearOverrides();
	Preferences::Delete(KBind);
	Preferences::Flush();
}

} // namespace Torvella::AllodolaSim
