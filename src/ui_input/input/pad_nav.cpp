#include "ui_input/input/pad_nav.h"

#include "engine/ui/events.h"
#include "ui_input/input/layer.h"
#include "ui_input/input/pad.h"
#include "ui_input/kits/sprite_shapes.h"

namespace Torvella::PadNav {

using namespace Engine;

static int count = 0; // buttons so far in this pass
static int total = 0; // in the last whole pass
static int focus = 0;
static bool fresh = true; // nothing has said yet where focus begins
static bool fire = false; // A was pressed in this frame and has clicked nothing yet
static bool firedThisPass = false;
static bool focusInScroll = false;
static bool canvasHeard = false;       // the pad, in the last frame
static constexpr float FrameWidth = 3; // units, round the focused button

void Frame(bool withStick) {
	fire = false; // a press that found a disabled button is over
	if (!Pad::Connected() || total == 0 || AllodolaSim::Layer::Top()) return;
	const Node* other = UiEvents::Selected(); // a button of a canvas, say of the master's log: it hears the pad
	const bool heard = other && other->Active();
	if (std::exchange(canvasHeard, heard) || heard) return;
	const auto step = [](int by) {
		focus = (focus + by + total) % total;
		FocusRectValid = false;
	};
	const auto pressed = [&](const char* way) { return Pad::Pressed(way) && (withStick || Pad::Held(way)); };
	if (pressed("Down") || pressed("Right")) step(1);
	if (pressed("Up") || pressed("Left")) step(-1);
	fire = Pad::Pressed("A");
}

void BeginGUI() {
	count = 0;
	firedThisPass = InScroll = false; // the last pass may have ended early
}

/// An orange frame round a button with corners of this radius, and a dark line on the button's own rim.
static const Style& Frame(int radius) {
	constexpr float Density = 4; // pixels in a unit
	constexpr Colour Orange{1, 0.6f, 0.1f}, Dark{0.04f, 0.04f, 0.05f};
	static auto& frames = *new std::map<int, Style>;
	const auto [place, isNew] = frames.try_emplace(radius);
	Style& frame = place->second;
	if (!isNew) return frame;
	const float corner = (float(radius) + FrameWidth) * Density; // pixels
	const int side = int(2 * corner) + 2;
	frame.normal = AllodolaSim::SpriteShapes::Make("Fuoco", side, side, 0, [&](int x, int y) {
					   const Vec2 point = Vec2(x, y) + 0.5f - float(side) / 2;
					   const auto within = [&](float units) { // of the frame's outer edge
						   const float in = units * Density;
						   return AllodolaSim::SpriteShapes::RoundBox(point, Vec2(corner + 1 - in), corner - in);
					   };
					   return Lerp(Orange, Dark, within(FrameWidth)).WithAlpha(within(0) - within(FrameWidth + 1));
				   })->texture;
	frame.border = Vec4(corner);
	frame.density = Density;
	return frame;
}

static void DrawFrame(Rect at, const Style& button) {
	const int radius = int(button.border.x / button.density) - 1; // as the skin and the kit make them
	Gui::Box({at.x - FrameWidth, at.y - FrameWidth, at.width + 2 * FrameWidth, at.height + 2 * FrameWidth}, "",
			 Frame(std::max(radius, 1)));
}

/// The pad's share in the button that has just been drawn. Its click is told in the layout pass.
static bool Reached(bool clicked, Rect at, std::string_view text, const Style& style) {
	if (count++ != focus || !Pad::Connected()) return clicked;
	if (Gui::Repainting()) {
		FocusRect = at;
		FocusText = text;
		FocusRectValid = true;
		focusInScroll = InScroll;
		DrawFrame(at, style);
	}
	if (!fire || !Gui::Enabled() || Gui::Current().type != Gui::EventType::Layout) return clicked;
	fire = false;
	return firedThisPass = true;
}

bool Btn(std::string_view text, Size size) { return Btn(text, Gui::GetSkin().button, size); }
bool Btn(std::string_view text, const Style& style, Size size) {
	const bool clicked = Gui::Button(text, style, size);
	return Reached(clicked, Gui::LastRect(), text, style);
}
bool Btn(Rect at, std::string_view text) { return Btn(at, text, Gui::GetSkin().button); }
bool Btn(Rect at, std::string_view text, const Style& style) {
	return Reached(Gui::Button(at, text, style), at, text, style);
}

void KeepVisible(Vec2& scroll, float viewHeight) {
	constexpr float Margin = 8;
	if (!Pad::Connected() || !FocusRectValid || !focusInScroll) return;
	const float top = FocusRect.y, bottom = top + FocusRect.height;
	if (top < scroll.y)
		scroll.y = top - Margin;
	else if (bottom > scroll.y + viewHeight)
		scroll.y = bottom - viewHeight + Margin;
}

void BeginHere() {
	if (std::exchange(fresh, false)) focus = count;
}

void EndGUI() {
	total = count;
	if (focus >= count) focus = std::max(0, count - 1);
	if (std::exchange(firedThisPass, false)) Gui::EndPass(); // the click may have changed the screen
}

void Reset() {
	focus = 0;
	fresh = true;
	fire = FocusRectValid = false;
}

} // namespace Torvella::PadNav
