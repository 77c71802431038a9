#include <SDL.h>
#include <SDL_syswm.h>

#include "engine/core/component_runner.h"
#include "engine/core/loop.h"
#include "engine/platform/session.h"

namespace Torvella::Engine {

static WNDPROC next = nullptr; // SDL's own, which passes over the session's end

/// Windows asks whether the session may end. Once all have answered it says that it goes on, or that it ends, and with
/// it the program as soon as this returns.
static LRESULT CALLBACK Hear(HWND window, UINT message, WPARAM word, LPARAM more) {
	if (message == WM_QUERYENDSESSION) Loop::Pause(true);
	if (message == WM_ENDSESSION && !word) Loop::Pause(false);
	if (message == WM_ENDSESSION && word) {
		ComponentRunner::CallQuit();
		Loop::RequestQuit(); // should there be time left
	}
	return CallWindowProcW(next, window, message, word, more);
}

void Window::HearSessionEnd(SDL_Window* window) {
	SDL_SysWMinfo system;
	SDL_VERSION(&system.version);
	if (!SDL_GetWindowWMInfo(window, &system)) return;
	next = WNDPROC(SetWindowLongPtrW(system.info.win.window, GWLP_WNDPROC, LONG_PTR(&Hear)));
}

} // namespace Torvella::Engine
