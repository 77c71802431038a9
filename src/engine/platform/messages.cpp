/*
 * Sorts each SDL event to the part of the engine that it concerns. Handle offers it to the pads
 * first; what they decline goes by its type to the frame loop, as a request to quit or a pause, or
 * to the input feed. Mouse and finger places are turned into pixels of the picture with y up on
 * the way, so the feed sees one coordinate system.
 */
#include "engine/platform/messages.h"

#include <SDL.h>

#include "engine/core/loop.h"
#include "engine/input/devices.h"
#include "engine/input/layouts.h"
#include "engine/platform/pads.h"
#include "engine/platform/window.h"

namespace Torvella::Engine::Window {

namespace {

/// From the window's units, y down, to pixels, y up: the middle of the pixel that was meant.
Vec2 ToPixels(int x, int y) {
	int width = 0, height = 0;
	if (Sdl()) SDL_GetWindowSize(Sdl(), &width, &height);
	const Vec2 pixels = PixelSize();
	// One scale, taken from the widths, serves both axes. With a window 800 units wide and a
	// picture of 1600 pixels it is 2, and x = 10 becomes 10.5 * 2 = 21.
	const float scale = width > 0 ? pixels.x / float(width) : 1;
	return {(float(x) + 0.5f) * scale, pixels.y - (float(y) + 0.5f) * scale};
}

/// Small numbers for the system's long ones; free again once the finger is lifted.
int FingerNumber(SDL_FingerID finger, bool lifted) {
	static auto& fingers = *new std::vector<std::optional<SDL_FingerID>>;
	// A finger already down keeps its place; a new one takes the first free place, and the list
	// grows only when none is free. With fingers 1 and 2 down, lifting 1 frees its place, and the
	// next finger is number 1 again while the other stays 2.
	auto place = std::find(fingers.begin(), fingers.end(), std::optional(finger));
	if (place == fingers.end()) place = std::find(fingers.begin(), fingers.end(), std::nullopt);
	if (place == fingers.end()) place = fingers.insert(place, std::nullopt);
	*place = lifted ? std::nullopt : std::optional(finger);
	return int(place - fingers.begin()) + 1;
}

void HandleWindow(const SDL_WindowEvent& message) {
	switch (message.event) {
	case SDL_WINDOWEVENT_FOCUS_LOST:
		Input::Feed::FocusLost();
		break;
	case SDL_WINDOWEVENT_MINIMIZED:
		Loop::Pause(true);
		break;
	case SDL_WINDOWEVENT_RESTORED:
	case SDL_WINDOWEVENT_FOCUS_GAINED:
		Loop::Pause(false);
		break;
	default:
		break;
	}
}

void HandleButton(const SDL_MouseButtonEvent& message) {
	// SDL counts left 1, middle 2, right 3; the feed gets left 0, right 1, middle 2.
	const int button = message.button == SDL_BUTTON_LEFT ? 0 : message.button == SDL_BUTTON_RIGHT ? 1 : 2;
	if (message.button > SDL_BUTTON_RIGHT) return; // thumb buttons
	// The place goes first, so that the press counts where it was made even if no motion was
	// reported before it.
	Input::Feed::MouseMove(ToPixels(message.x, message.y));
	Input::Feed::MouseButton(button, message.state == SDL_PRESSED);
}

void HandleKey(const SDL_KeyboardEvent& message) {
	const std::string_view key = Input::KeyName(message.keysym.scancode);
	if (!key.empty()) Input::Feed::Key(key, message.state == SDL_PRESSED);
}

void HandleFinger(const SDL_TouchFingerEvent& message) {
	const bool lifted = message.type == SDL_FINGERUP;
	// SDL gives fingers as fractions of the window from 0 to 1, y down, so the window's units play
	// no part here.
	const Vec2 position = PixelSize() * Vec2(message.x, 1 - message.y);
	Input::Feed::Touch(FingerNumber(message.fingerId, lifted), position, !lifted);
}

} // namespace

void Handle(const SDL_Event& message) {
	if (Pads::Handle(message)) return;
	switch (message.type) {
	case SDL_QUIT:
		Loop::RequestQuit();
		break;
	case SDL_APP_WILLENTERBACKGROUND:
		Loop::Pause(true);
		break;
	case SDL_APP_DIDENTERFOREGROUND:
		Loop::Pause(false);
		break;
	case SDL_WINDOWEVENT:
		HandleWindow(message.window);
		break;
	case SDL_KEYDOWN:
	case SDL_KEYUP:
		HandleKey(message.key);
		break;
	case SDL_TEXTINPUT:
		Input::Feed::Text(message.text.text);
		break;
	case SDL_MOUSEMOTION:
		Input::Feed::MouseMove(ToPixels(message.motion.x, message.motion.y));
		break;
	case SDL_MOUSEBUTTONDOWN:
	case SDL_MOUSEBUTTONUP:
		HandleButton(message.button);
		break;
	case SDL_MOUSEWHEEL:
		Input::Feed::Scroll({message.wheel.preciseX, message.wheel.preciseY});
		break;
	case SDL_FINGERDOWN:
	case SDL_FINGERMOTION:
	case SDL_FINGERUP:
		HandleFinger(message.tfinger);
		break;
	default:
		break;
	}
}

} // namespace Torvella::Engine::Window
