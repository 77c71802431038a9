#pragma once

struct SDL_Window;

namespace Torvella::Engine::Window {

/// What a system wants of a window beyond what SDL does. When the player logs out or shuts the machine down, the game
/// saves first; while it is in front, none of the system's own shortcuts breaks into a race.
void SettleIn(SDL_Window* window);

} // namespace Torvella::Engine::Window
