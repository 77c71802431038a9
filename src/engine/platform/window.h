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
/// A box with a text that waits to be closed; also without a window.
void Tell(std::string_view title, std::string_view text);
bool IsOpen();
SDL_Window* Sdl();

/// Of the picture that it shows, to which all places on it refer; while minimised as before. In full screen this is the
/// size that was set, in the screen's shape, and the picture is enlarged.
Vec2 PixelSize();
Vec2 OwnPixels(); // that it covers
bool IsMinimised();
float Dpi(); // 0 = unknown

struct Size { // pixels
	int width, height;
	bool operator==(const Size&) const = default;
};
std::vector<Size> OfferedSizes(); // of the screen, largest first, each once
Size ScreenSize();
bool IsFullScreen(); // borderless
void SetFullScreen(bool on);
void SetSize(Size size); // no larger than the screen
/// What a full screen of `own` pixels shows when `size` was set.
Vec2 PictureIn(Vec2 own, Size size);

/// Reads the system's messages: `Loop::OsEvents.Add(Window::Pump)`.
void Pump();

} // namespace Torvella::Engine::Window
