#pragma once

#include "engine/input/devices.h"

/// What the files of this folder share.
namespace Torvella::Engine::Input {

const std::vector<std::unique_ptr<Device>>& KnownDevices(); // those that are gone too
Device& Touchscreen();
/// Remembers the device as the one used last.
void NoteUse(Device& device);
/// Lets go of everything on the device, at the next input step.
void ReleaseAll(Device& device);
void ResetDevices();

} // namespace Torvella::Engine::Input
