#pragma once

#include "engine/input/devices.h"

namespace Torvella {

/// Many phone controllers are known to Android only as joysticks with raw key codes and axes. While one of them is
/// there and no real pad, the bridge plays it on a virtual pad, so the rest of the game sees a pad. Which key is which
/// button can be calibrated, since it differs from model to model.
namespace JoystickBridge {

void Install(); // once, before the first scene; calling it again does nothing
inline void EnsureInstalled() { Install(); }

inline bool Active = false;     // a joystick is being played on the virtual pad
inline std::string LastControl; // pressed last on any device
std::string Report();           // for the player, several lines

void StartCalibration(); // asks for ten buttons, one after another
void CancelCalibration();
inline int calibStep = -1; // the button that is asked for; -1 = none
inline int CalibrationStep() { return calibStep; }
void ResetMap();

/// What an Android joystick has, as its port describes it to the input layer: a button "tvk" with each key code, an
/// axis "tva" with each number of a motion axis.
std::vector<Engine::Input::Control> AndroidControls();

inline constexpr std::string_view VirtualDeviceName = "TVPonteJoystick";

} // namespace JoystickBridge

} // namespace Torvella
