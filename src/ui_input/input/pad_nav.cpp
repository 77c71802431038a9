#include "ui_input/input/pad_nav.h"

#include "ui_input/adaptation/gamepad_focus.h"
#include "ui_input/input/pad.h"
#include "ui_input/transitions/scene_transition.h"

namespace Torvella::PadNav {

using namespace Engine;

static int count = 0; // buttons so far in this pass
static int total = 0; // in the last whole pass
static int focus = 0;
static bool fire = false; // A was pressed in this frame and has clicked nothing yet
static bool firedThisPass = false;
static bool focusInScroll = false;

void Frame() {
	fire = false; // a press that found a disabled button is over
	if (!Pad::Connected() || total == 0 || AllodolaSim::SceneTransitionManager::Busy()) return;
	if (AllodolaSim::SmartGamepadFocusManager::DialogHeard()) return;
	const auto step = [](int by) {
		focus = (focus + by + total) % total;
		FocusRectValid = false;
	};
	if (Pad::Pressed("Down") || Pad::Pressed("Right")) step(1);
	if (Pad::Pressed("Up") || Pad::Pressed("Left")) step(-1);
	fire = Pad::Pressed("A");
}

void BeginGUI() {
	count = 0;
	firedThisPass = InScroll = false; // the last pass may have ended early
}

static void DrawFrame(Rect at) {
	constexpr float Width = 3;
	constexpr Colour Orange{1, 0.6f, 0.1f};
	Gui::Fill({at.x - Width, at.y - Width, at.width + 2 * Width, Width}, Orange);
	Gui::Fill({at.x - Width, at.y + at.height, at.width + 2 * Width, Width}, Orange);
	Gui::Fill({at.x - Width, at.y, Width, at.height}, Orange);
	Gui::Fill({at.x + at.width, at.y, Width, at.height}, Orange);
}

/// The pad's share in the button that has just been drawn. Its click is told in the layout pass.
static bool Reached(bool clicked, Rect at) {
	if (count++ != focus || !Pad::Connected()) return clicked;
	if (Gui::Repainting()) {
		FocusRect = at;
		FocusRectValid = true;
		focusInScroll = InScroll;
		DrawFrame(at);
	}
	if (!fire || !Gui::Enabled() || Gui::Current().type != Gui::EventType::Layout) return clicked;
	fire = false;
	return firedThisPass = true;
}

bool Btn(std::string_view text, Size size) { return Btn(text, Gui::GetSkin().button, size); }
bool Btn(std::string_view text, const Style& style, Size size) {
	const bool clicked = Gui::Button(text, style, size);
	return Reached(clicked, Gui::LastRect());
}
bool Btn(Rect at, std::string_view text) { return Btn(at, text, Gui::GetSkin().button); }
bool Btn(Rect at, std::string_view text, const Style& style) { return Reached(Gui::Button(at, text, style), at); }

void KeepVisible(Vec2& scroll, float viewHeight) {
	constexpr float Margin = 8;
	if (!Pad::Connected() || !FocusRectValid || !focusInScroll) return;
	const float top = FocusRect.y, bottom = top + FocusRect.height;
	if (top < scroll.y)
		scroll.y = top - Margin;
	else if (bottom > scroll.y + viewHeight)
		scroll.y = bottom - viewHeight + Margin;
}

void EndGUI() {
	total = count;
	if (focus >= count) focus = std::max(0, count - 1);
	if (std::exchange(firedThisPass, false)) Gui::EndPass(); // the click may have changed the screen
}

void Reset() {
	focus = 0;
	fire = FocusRectValid = false;
}

} // namespace Torvella::PadNav
