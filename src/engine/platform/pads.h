#pragma once

#include <SDL_events.h>

/// Pads and joysticks of the desktop as input devices.
namespace Torvella::Engine::Pads {

void Open(); // those plugged in already are reported by the first messages
void Close();
/// True when the message was about a pad.
bool Handle(const SDL_Event& message);
/// Passes the wanted rumble on to the motors.
void UpdateRumble();

} // namespace Torvella::Engine::Pads
