#include <SDL.h>
#include <SDL_syswm.h>

#include "engine/core/component_runner.h"
#include "engine/core/loop.h"
#include "engine/platform/session.h"

namespace Torvella::Engine {

static WNDPROC next = nullptr; // SDL's own, which passes over what is heard here

/// Five presses of Shift make Windows ask about sticky keys. Off while the game is in front, for this session only; who
/// uses sticky keys keeps them as they are.
static void HoldStickyKeys(bool inFront) {
	static STICKYKEYS his{}; // no size: nothing to give back
	if (!inFront) {
		if (his.cbSize) SystemParametersInfoW(SPI_SETSTICKYKEYS, his.cbSize, &his, 0);
		his = {};
		return;
	}
	STICKYKEYS keys{sizeof keys, 0};
	if (his.cbSize || !SystemParametersInfoW(SPI_GETSTICKYKEYS, keys.cbSize, &keys, 0)) return;
	if (keys.dwFlags & SKF_STICKYKEYSON || !(keys.dwFlags & SKF_HOTKEYACTIVE)) return;
	his = keys;
	keys.dwFlags &= ~DWORD(SKF_HOTKEYACTIVE);
	SystemParametersInfoW(SPI_SETSTICKYKEYS, keys.cbSize, &keys, 0);
}

/// Windows asks whether the session may end. Once all have answered it says that it goes on, or that it ends, and with
/// it the program as soon as this returns.
static LRESULT CALLBACK Hear(HWND window, UINT message, WPARAM word, LPARAM more) {
	if (message == WM_ACTIVATEAPP) HoldStickyKeys(word);
	if (message == WM_DESTROY) HoldStickyKeys(false);
	if (message == WM_QUERYENDSESSION) Loop::Pause(true);
	if (message == WM_ENDSESSION && !word) Loop::Pause(false);
	if (message == WM_ENDSESSION && word) {
		ComponentRunner::CallQuit();
		Loop::RequestQuit(); // should there be time left
	}
	return CallWindowProcW(next, window, message, word, more);
}

void Window::SettleIn(SDL_Window* window) {
	DisableProcessWindowsGhosting(); // a scene that loads for seconds is no program that hangs
	SDL_SysWMinfo system;
	SDL_VERSION(&system.version);
	if (!SDL_GetWindowWMInfo(window, &system)) return;
	next = WNDPROC(SetWindowLongPtrW(system.info.win.window, GWLP_WNDPROC, LONG_PTR(&Hear)));
	HoldStickyKeys(GetForegroundWindow() == system.info.win.window); // it may have come to the front before
}

} // namespace Torvella::Engine
