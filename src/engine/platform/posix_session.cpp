#include "engine/platform/session.h"

namespace Torvella::Engine {

void Window::SettleIn(SDL_Window*) {} // the session's end comes as a request to end, like the window's closing

} // namespace Torvella::Engine
