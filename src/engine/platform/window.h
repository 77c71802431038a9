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
void SetSize(Size size); // smaller where the screen has no room for it and its frame
/// What a full screen of `own` pixels shows when `size` was set.
Vec2 PictureIn(Vec2 own, Size size);

struct Frame { // that the system draws around a window
	int left = 0, right = 0, top = 0, bottom = 0;
	bool operator==(const Frame&) const = default;
};
struct Place {
	int x, y, width, height;
	bool operator==(const Place&) const = default;
};
/// In the middle of the free part of a screen, and smaller than `size` where that would not fit in its frame.
Place PlaceIn(Place room, Frame frame, Size size);

/// Reads the system's messages: `Loop::OsEvents.Add(Window::Pump)`.
void Pump();

} // namespace Torvella::Engine::Window
