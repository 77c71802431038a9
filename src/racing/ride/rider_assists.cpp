/*
 * Keeps three riding choices in the stored preferences: each getter reads its key anew, and each
 * setter goes through Store, which writes and flushes.
 */
#include "racing/ride/rider_assists.h"

#include "engine/core/preferences.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

static void Store(std::string_view key, int value) {
	Preferences::SetInt(key, value);
	Preferences::Flush();
}

// The clamp comes before the cast, so a stored 7 reads as mode 2 and a negative number as mode 0.
ClutchMode ClutchSettings::Mode() { return ClutchMode(std::clamp(Preferences::Int(Key), 0, 2)); }
void ClutchSettings::SetMode(ClutchMode mode) { Store(Key, int(mode)); }
// After mode 2 comes 0 again; a fourth mode needs this 3 and Mode's upper bound changed.
ClutchMode ClutchSettings::Next(ClutchMode mode) { return ClutchMode((int(mode) + 1) % 3); }

std::string ClutchSettings::Label(ClutchMode mode) {
	if (mode == ClutchMode::Assist) return "AIUTO PARTENZA";
	return mode == ClutchMode::AnalogLever ? "LEVA ANALOGICA" : "MANUALE";
}

std::string ClutchSettings::Help(ClutchMode mode) {
	if (mode == ClutchMode::Assist)
		return "lasci la frizione col gas aperto e la leva viene dosata da sola finché il motore entra in banda";
	if (mode == ClutchMode::AnalogLever)
		return "la dosi tu: cursore FRIZIONE (su = tirata) oppure stick destro giù sul joystick";
	return "tutta tirata o tutta lasciata: se la lasci fuori banda il motore si siede";
}

// On when nothing is stored; a stored number other than 1 reads as off.
bool SteerSettings::Assist() { return Preferences::Int(Key, 1) == 1; }
void SteerSettings::SetAssist(bool on) { Store(Key, on); }

bool GearboxSettings::Auto() { return Preferences::Int(Key, 1) == 1; }
void GearboxSettings::SetAuto(bool on) { Store(Key, on); }

} // namespace Torvella::AllodolaSim
