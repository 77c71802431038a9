#include "ui_input/kits/touch_scroll.h"

#include <exception>

#include "engine/core/clock.h"

namespace Torvella {

using namespace Engine;

/// What lasts from one pass to the next. Coordinates are those around the view.
struct TouchScroll::St {
	Rect rect;          // of the view, and
	float contentH = 0; // height of its content, at the last repaint
	float vel = 0;      // units a second, positive = further down the content
	float y = 0;        // offset
	bool down = false;  // a press that began in the view
	bool dragging = false;
	Vec2 start{0}; // of the press

	float MaxY() const { return std::max(0.f, contentH - rect.height); }
	void React(Gui::Event& event);
	void Drag(Gui::Event& event);
	void Coast(float seconds);
	void DrawBar() const;
};

void TouchScroll::St::React(Gui::Event& event) {
	constexpr float WheelStep = 40; // units a notch
	switch (event.type) {
	case Gui::EventType::Press:
		if (!rect.Contains(event.position)) break;
		down = true;
		dragging = false;
		start = event.position;
		vel = 0;
		break;
	case Gui::EventType::Release:
		if (!std::exchange(down, false)) break;
		if (std::exchange(dragging, false))
			event.Use();
		else
			vel = 0;
		break;
	case Gui::EventType::Drag:
		if (down) Drag(event);
		break;
	case Gui::EventType::Scroll:
		if (!rect.Contains(event.position) || MaxY() <= 0) break;
		y = std::clamp(y + event.delta.y * WheelStep, 0.f, MaxY());
		vel = 0;
		event.Use();
		break;
	case Gui::EventType::Repaint:
		if (!down && rect.height > 0) Coast(Clock::UnscaledFrameTime());
		break;
	default:
		break;
	}
}

void TouchScroll::St::Drag(Gui::Event& event) {
	constexpr float ShortestFrame = 0.008f, Smoothing = 0.4f;
	if (!dragging && std::abs(event.position.y - start.y) > DragThreshold) {
		dragging = true;
		Gui::ClearHotControl(); // the button under the finger is not clicked
	}
	if (!dragging) return;
	float by = event.delta.y;
	if (y < 0 || y > MaxY()) by /= 2; // beyond the end it pulls like rubber
	vel += (-by / std::max(Clock::UnscaledFrameTime(), ShortestFrame) - vel) * Smoothing;
	y -= by;
	event.Use();
}

void TouchScroll::St::Coast(float seconds) {
	constexpr float Slowing = 5, Stops = 5, Return = 14, Arrived = 0.5f;
	y += seconds * vel;
	vel *= std::exp(-Slowing * seconds);
	if (std::abs(vel) < Stops) vel = 0;

	const float end = std::clamp(y, 0.f, MaxY());
	if (y == end) return;
	vel = 0;
	y = Lerp(y, end, 1 - std::exp(-Return * seconds));
	if (std::abs(y - end) < Arrived) y = end;
}

void TouchScroll::St::DrawBar() const {
	if (contentH <= rect.height + 1) return;
	const float share = Clamp01(y / (contentH - rect.height));
	const float thumb = std::max(30.f, rect.height * rect.height / contentH);
	Gui::Fill({rect.x + rect.width - 4, rect.y + share * (rect.height - thumb), 3, thumb}, {1, 1, 1, 0.35f});
	if (share >= 0.99f) return;
	for (int strip = 0; strip < 12; ++strip) { // there is more below
		const float top = rect.y + rect.height - 24 + 2 * float(strip);
		Gui::Fill({rect.x, top, rect.width - 6, 2}, {0, 0, 0, 0.05f * float(strip)});
	}
}

TouchScroll TouchScroll::Begin(int id, Vec2& position, Gui::Size size) {
	static auto& states = *new std::map<int, St>;
	St& state = states[id];
	state.y = position.y;
	state.React(Gui::Current());
	position.y = state.y;
	return TouchScroll(state, Gui::Scroll(position, size));
}

TouchScroll::TouchScroll(St& state, Gui::Scope view)
	: state(&state), view(std::move(view)), exceptions(std::uncaught_exceptions()) {}

TouchScroll::~TouchScroll() {
	if (std::uncaught_exceptions() == exceptions) End(); // else the pass has ended early
}

void TouchScroll::End() {
	if (!state) return;
	St& ended = *std::exchange(state, nullptr);
	constexpr float Below = 4;
	const float contentEnd = Gui::Reserve(0, 0).y;
	view.reset();
	if (!Gui::Repainting()) return;
	ended.contentH = contentEnd + Below;
	ended.rect = Gui::LastRect();
	ended.DrawBar();
}

} // namespace Torvella
