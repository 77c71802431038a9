#pragma once

struct SDL_Window;

namespace Torvella::Engine::Window {

/// When the player logs out or shuts the machine down, the game saves first.
void HearSessionEnd(SDL_Window* window);

} // namespace Torvella::Engine::Window
