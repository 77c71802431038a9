#include "engine/platform/session.h"

namespace Torvella::Engine {

void Window::HearSessionEnd(SDL_Window*) {} // it comes as a request to end, like the window's closing

} // namespace Torvella::Engine
