#include "engine/platform/window.h"

#define SDL_MAIN_HANDLED
#include <SDL.h>

#include "engine/core/device.h"
#include "engine/core/log.h"
#include "engine/core/loop.h"
#include "engine/core/text.h"
#include "engine/input/devices.h"
#include "engine/input/layouts.h"
#include "engine/platform/messages.h"
#include "engine/platform/pads.h"
#include "engine/platform/session.h"

namespace Torvella::Engine::Window {

static SDL_Window* window = nullptr;
static Size wanted; // of the window, and of the picture in full screen
static Frame frame; // as last told, in the system's units

static std::string ReadClipboard() {
	char* text = SDL_GetClipboardText();
	std::string copy = text ? text : "";
	SDL_free(text);
	return copy;
}

/// What is printed on the keys of this keyboard: "Ò" to the right of L on an Italian one.
static void NameKeys() {
	for (int number = SDL_SCANCODE_A; number <= SDL_SCANCODE_NONUSBACKSLASH; ++number) {
		const SDL_Keycode printed = SDL_GetKeyFromScancode(SDL_Scancode(number));
		const bool isCharacter = printed > ' ' && printed != 127 && !(printed & SDLK_SCANCODE_MASK);
		if (!isCharacter) continue;
		if (Input::Control* key = Input::Keyboard().Find(Input::KeyName(number))) {
			key->displayName.clear();
			AppendCodePoint(key->displayName, uint32_t(printed));
			key->displayName = Upper(key->displayName);
		}
	}
}

bool Open(std::string_view title, int width, int height) {
	if (window) return true;
	SDL_SetMainReady();
	SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0"); // a finger is no mouse, and a mouse no finger
	SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
	SDL_SetHint(SDL_HINT_GAMECONTROLLER_USE_BUTTON_LABELS, "0"); // "south" is where it lies, not what it says
	SDL_SetHint(SDL_HINT_WINDOWS_DPI_AWARENESS, "permonitorv2"); // else Windows enlarges the finished picture, blurred
	if (SDL_InitSubSystem(SDL_INIT_VIDEO) != 0) {
		Log::Warning("[Engine] No display: " + std::string(SDL_GetError()));
		return false;
	}
	SDL_Rect free; // of task bars
	if (SDL_GetDisplayUsableBounds(0, &free) == 0) {
		width = std::min(width, free.w);
		height = std::min(height, free.h);
	}
	SDL_GL_SetAttribute(SDL_GL_DEPTH_SIZE, 0); // the renderer has its own
	SDL_GL_SetAttribute(SDL_GL_DOUBLEBUFFER, 1);
	window = SDL_CreateWindow(std::string(title).c_str(), SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, width, height,
							  SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
	if (!window) {
		Log::Warning("[Engine] No window: " + std::string(SDL_GetError()));
		SDL_QuitSubSystem(SDL_INIT_VIDEO);
		return false;
	}
	SDL_SetWindowMinimumSize(window, 640, 360);
	SettleIn(window);
	Pads::Open();
	NameKeys();
	Device::SetClipboardSource(ReadClipboard,
							   [](std::string_view text) { SDL_SetClipboardText(std::string(text).c_str()); });
	return true;
}

void Close() {
	if (!window) return;
	Device::SetClipboardSource(nullptr, nullptr);
	Pads::Close();
	SDL_DestroyWindow(window);
	window = nullptr;
	SDL_QuitSubSystem(SDL_INIT_VIDEO);
}

void Tell(std::string_view title, std::string_view text) {
	SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, std::string(title).c_str(), std::string(text).c_str(), window);
}

bool IsOpen() { return window; }
SDL_Window* Sdl() { return window; }

// -------------------------------------------------------------------------------------------------------- size

Vec2 OwnPixels() {
	static Vec2 known{0};
	int width = 0, height = 0;
	if (!window) return Vec2(0);
	SDL_GetWindowSizeInPixels(window, &width, &height);
	if (width > 0 && height > 0) known = {width, height}; // some systems give a minimised window none
	return known;
}

Vec2 PictureIn(Vec2 own, Size size) {
	if (size.height <= 0 || float(size.height) >= own.y) return own;
	return {std::round(own.x * float(size.height) / own.y), size.height};
}
Vec2 PixelSize() { return IsFullScreen() ? PictureIn(OwnPixels(), wanted) : OwnPixels(); }

bool IsMinimised() { return window && SDL_GetWindowFlags(window) & SDL_WINDOW_MINIMIZED; }

/// The system places windows and lists screens in units of its own.
static float PixelsPerUnit() {
	int width = 0, height = 0;
	if (window) SDL_GetWindowSize(window, &width, &height);
	const float pixels = OwnPixels().x;
	return width > 0 && pixels > 0 ? pixels / float(width) : 1;
}
static Size ToPixels(const SDL_DisplayMode& mode) {
	return {RoundToInt(float(mode.w) * PixelsPerUnit()), RoundToInt(float(mode.h) * PixelsPerUnit())};
}

static int Display() { return window ? std::max(SDL_GetWindowDisplayIndex(window), 0) : 0; }

float Dpi() {
	float diagonal = 0;
	return window && SDL_GetDisplayDPI(Display(), &diagonal, nullptr, nullptr) == 0 ? diagonal : 0;
}

std::vector<Size> OfferedSizes() {
	std::vector<Size> sizes;
	SDL_DisplayMode mode;
	for (int i = 0; window && i < SDL_GetNumDisplayModes(Display()); ++i)
		if (SDL_GetDisplayMode(Display(), i, &mode) == 0) sizes.push_back(ToPixels(mode));
	std::sort(sizes.begin(), sizes.end(),
			  [](Size a, Size b) { return std::pair(a.width, a.height) > std::pair(b.width, b.height); });
	sizes.erase(std::unique(sizes.begin(), sizes.end()), sizes.end());
	return sizes;
}

Size ScreenSize() {
	SDL_DisplayMode mode;
	return window && SDL_GetDesktopDisplayMode(Display(), &mode) == 0 ? ToPixels(mode) : Size{0, 0};
}

bool IsFullScreen() { return window && SDL_GetWindowFlags(window) & SDL_WINDOW_FULLSCREEN; }

void SetFullScreen(bool on) {
	if (!window || on == IsFullScreen()) return;
	if (SDL_SetWindowFullscreen(window, on ? SDL_WINDOW_FULLSCREEN_DESKTOP : 0) != 0)
		Log::Warning("[Engine] The screen mode can't be changed: " + std::string(SDL_GetError()));
}

Place PlaceIn(Place room, Frame frame, Size size) {
	const int width = room.width - frame.left - frame.right, height = room.height - frame.top - frame.bottom;
	size = {std::min(size.width, width), std::min(size.height, height)};
	return {room.x + frame.left + (width - size.width) / 2, room.y + frame.top + (height - size.height) / 2, size.width,
			size.height};
}

/// `size` in the system's units.
static void Fit(Size size) {
	SDL_Rect room; // free of task bars
	if (SDL_GetDisplayUsableBounds(Display(), &room) != 0) return;
	const Place place = PlaceIn({room.x, room.y, room.w, room.h}, frame, size);
	SDL_SetWindowSize(window, place.width, place.height);
	SDL_SetWindowPosition(window, place.x, place.y);
}

/// The system tells only some time after the window has come how large its frame is.
static void NoteFrame() {
	if (IsMinimised()) return; // what stands for it then has a frame of its own
	Frame now;
	SDL_GetWindowBordersSize(window, &now.top, &now.left, &now.bottom, &now.right);
	if (now == Frame() || std::exchange(frame, now) == now) return; // in full screen it has none
	if (SDL_GetWindowFlags(window) & (SDL_WINDOW_FULLSCREEN | SDL_WINDOW_MAXIMIZED)) return;
	Size size;
	SDL_GetWindowSize(window, &size.width, &size.height);
	Fit(size);
}

void SetSize(Size size) {
	const Size screen = ScreenSize();
	if (!window || size.width <= 0 || size.height <= 0) return;
	if (screen.width > 0) size = {std::min(size.width, screen.width), std::min(size.height, screen.height)};
	wanted = size;
	if (IsFullScreen()) return;
	const float units = 1 / PixelsPerUnit();
	Fit({RoundToInt(float(size.width) * units), RoundToInt(float(size.height) * units)});
}

// ---------------------------------------------------------------------------------------------------- messages

void Pump() {
	if (!window) return;
	if (Input::TypingTaken() != bool(SDL_IsTextInputActive())) { // on a phone this shows the keyboard
		if (Input::TypingTaken())
			SDL_StartTextInput();
		else
			SDL_StopTextInput();
	}
	SDL_Event message;
	while (SDL_PollEvent(&message)) {
		if (message.type == SDL_KEYMAPCHANGED) NameKeys();
		Handle(message);
	}
	NoteFrame();
	Pads::UpdateRumble();
}

} // namespace Torvella::Engine::Window
