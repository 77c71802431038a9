#pragma once

#include <string_view>
#include <vector>

#include "engine/core/maths.h"

struct SDL_Window;

/// The window on a desktop: size, mode, and the messages of the system, which it passes on to the input devices, the
/// clipboard and the frame loop.
namespace Torvella::Engine::Window {

/// False, with a line in the log, without a display. Made for drawing with OpenGL; the renderer makes the context.
bool Open(std::string_view title, int width, int height);
void Close();
bool IsOpen();
SDL_Window* Sdl();

Vec2 PixelSize(); // may be 0 × 0 while minimised
float Dpi();      // 0 = unknown

struct Size {
	int width, height;
	bool operator==(const Size&) const = default;
};
std::vector<Size> OfferedSizes(); // of the screen, largest first, each once
Size ScreenSize();
bool IsFullScreen(); // borderless
void SetFullScreen(bool on);
/// Of the window; no larger than the screen. In full screen it counts from the return to the window on.
void SetSize(Size size);

/// Reads the system's messages: `Loop::OsEvents.Add(Window::Pump)`.
void Pump();

} // namespace Torvella::Engine::Window
