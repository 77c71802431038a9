#pragma once

#include <SDL_events.h>

namespace Torvella::Engine::Window {

/// Passes one message of the system on to the input devices or the frame loop.
void Handle(const SDL_Event& message);

} // namespace Torvella::Engine::Window
