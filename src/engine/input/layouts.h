#pragma once

#include "engine/input/devices.h"

/// Which controls each kind of device has, and what they are called.
namespace Torvella::Engine::Input {

std::vector<Control> KeyboardControls();
std::vector<Control> MouseControls();
enum class PadMarks { Letters, Shapes }; // A B X Y, or cross, circle, square, triangle
std::vector<Control> GamepadControls(PadMarks marks);

/// The key with this number on the USB keyboard page, whatever the language printed on it; empty for an unknown one.
std::string_view KeyName(int usbNumber);

} // namespace Torvella::Engine::Input
