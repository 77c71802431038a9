/*
 * Draws the settings page: the graphics switch, a line about the pad and the button for a new
 * career. Draw handles a press in the same pass; the choice of graphics goes into the preferences,
 * while a new career replaces the one GameApp holds and leads back to the garage.
 */
#include "classic/shell/settings_screen.h"

#include "classic/shell/widgets.h"
#include "data/career/career_file.h"
#include "engine/core/preferences.h"
#include "ui_input/input/joystick_bridge.h"
#include "ui_input/input/pad_nav.h"

namespace Torvella {

using namespace Engine;

static std::string PadText() {
	if (!Pad::Connected()) return "Nessun joystick collegato (Bluetooth o USB: si attiva da solo).";
	return std::string(JoystickBridge::Active ? "Controller collegato (joystick generico Android, ponte attivo). "
											  : "Controller collegato. ") +
		   "Croce/levetta = muoviti, ✕ = conferma, ○ = indietro.";
}

void SettingsScreen::Draw() {
	if (app.Back()) return;
	const auto area = Gui::Area({app.vw / 2 - 260, 120, 520, 520});
	Gui::Label("Impostazioni", app.sTitle());

	const bool sharp = Preferences::Int(GraphicsQuality::Key) == 1;
	if (PadNav::Btn(sharp ? "Grafica: QUALITA' (30 FPS)" : "Grafica: FLUIDA (60 FPS)", Centred(UiKit::Tone::Normal),
					{.height = 48})) {
		// `sharp` still holds the old choice, so with 0 stored a press writes 1 and applies true.
		Preferences::SetInt(GraphicsQuality::Key, sharp ? 0 : 1);
		GraphicsQuality::Apply(!sharp);
	}
	Gui::Space(8);
	Gui::Label(PadText(), app.sSmall());
	Gui::Space(16);
	const bool pressed = PadNav::Btn(confirmReset ? "Conferma: CANCELLA TUTTO" : "Nuova partita",
									 Centred(confirmReset ? UiKit::Tone::Danger : UiKit::Tone::Normal), {.height = 44});
	if (!pressed) return;
	if (confirmReset) StartAnew();
	// The first press arms the button; the second starts anew and disarms it.
	confirmReset = !confirmReset;
}

void SettingsScreen::StartAnew() {
	// The old file goes first, or LoadOrCreate could read it back. The new career must be in place
	// before SelectVehicle writes the active id into it.
	EncryptedLocalSaveManager::DeleteSave();
	app.save = EncryptedLocalSaveManager::LoadOrCreate();
	app.SelectVehicle(app.save->vehicles.front());
	app.Say("Nuova partita creata");
	app.SetScr(GameApp::Scr::Garage);
}

} // namespace Torvella
