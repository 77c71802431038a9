/*
 * Moves a content rectangle within a window by drag, wheel or given position, and lets it glide on
 * or spring back afterwards. Moves go through Shift, which reports them with moved(). No scroll
 * position is stored: Hidden and Overrun measure it anew from the two rectangles. OnLateFrame
 * gathers velocity during a drag and spends it once the drag has ended.
 */
#include "engine/core/clock.h"
#include "engine/ui/controls.h"

namespace Torvella::Engine {

const UiTransform* ScrollView::Window() const { return viewport ? viewport.Get() : node().Get<UiTransform>(); }

/// The content's rectangle in the window's units.
static Rect Placed(const UiTransform& content) {
	const Rect own = content.Local();
	const Vec2 at(content.node().LocalPosition());
	return {own.x + at.x, own.y + at.y, own.width, own.height};
}

float ScrollView::Hidden(int axis) const {
	// A result above 0 also proves that window and content exist, on which PositionAlong relies.
	const UiTransform* window = Window();
	return window && content ? std::max(content->Size()[axis] - window->Size()[axis], 0.f) : 0;
}

float ScrollView::Overrun(int axis) const {
	const UiTransform* window = Window();
	if (!window || !content) return 0;
	const Rect inner = Placed(*content), outer = window->Local();
	const float low = inner.Min()[axis] - outer.Min()[axis], high = inner.Max()[axis] - outer.Max()[axis];
	if (Hidden(axis) <= 0) return axis == 1 ? high : low; // short content rests at the top or left
	// Positive is a gap at the low end, negative one at the high end; moving by the negated value
	// closes it.
	return low > 0 ? low : high < 0 ? high : 0;
}

float ScrollView::PositionAlong(int axis) const {
	const float hidden = Hidden(axis);
	if (hidden <= 0) return 1;
	// 0 with the low edges together, 1 with the high ones: 300 units in a window of 100 hide 200,
	// and content that begins at -50 stands at 50 / 200 = 0.25.
	return (Window()->Local().Min()[axis] - Placed(*content).Min()[axis]) / hidden;
}

void ScrollView::SetPositionAlong(int axis, float position) {
	const float hidden = Hidden(axis);
	if (hidden <= 0) return;
	Vec2 by(0);
	by[axis] = (PositionAlong(axis) - position) * hidden;
	Shift(by);
}

void ScrollView::Shift(Vec2 by) {
	if (by == Vec2(0) || !content) return;
	content->SetPosition(content->Position() + by);
	moved();
}

void ScrollView::OnBeginDrag(const PointerEvent& event) {
	if (event.button != PointerEvent::Button::Left || !content || !Window()) return;
	dragging = byHand = true;
	velocity = Vec2(0);
	dragFrom = Window()->PixelToLocal(event.position - event.delta);
	contentFrom = content->Position();
}

void ScrollView::OnDrag(const PointerEvent& event) {
	if (!dragging || !content || !Window()) return;
	// Reckoned from the start of the drag each time, so the damping below does not add up from
	// event to event.
	Vec2 to = contentFrom + Window()->PixelToLocal(event.position) - dragFrom;
	for (const int axis : {0, 1})
		if (!Scrolls(axis)) to[axis] = content->Position()[axis];
	Shift(to - content->Position());
	for (const int axis : {0, 1}) {
		if (!Scrolls(axis)) continue;
		const float over = Overrun(axis), room = Window()->Size()[axis];
		if (over == 0 || room <= 0) continue;
		// Beyond an end it follows less and less.
		const float followed = elastic ? std::copysign((1 - 1 / (std::abs(over) * 0.55f / room + 1)) * room, over) : 0;
		// An overrun of 100 in a window of 200 becomes (1 - 1 / 1.275) * 200, about 43; it stays
		// below the window's size however far the pointer goes.
		Vec2 back(0);
		back[axis] = followed - over;
		Shift(back);
	}
}

void ScrollView::OnEndDrag(const PointerEvent&) { dragging = false; }
void ScrollView::OnDisable() {
	dragging = false;
	velocity = Vec2(0);
}

void ScrollView::OnScroll(const PointerEvent& event) {
	// Without vertical scrolling the wheel's y acts on x with its sign reversed, so a notch of -1
	// leads towards the right end.
	const Vec2 notches = vertical ? event.scroll : Vec2(event.scroll.x - event.scroll.y, 0);
	for (const int axis : {0, 1}) {
		if (!Scrolls(axis) || Hidden(axis) <= 0 || notches[axis] == 0) continue;
		const float position = PositionAlong(axis) + notches[axis] * wheelStep / Hidden(axis);
		SetPositionAlong(axis, Clamp01(position));
		byHand = true;
		velocity[axis] = 0;
	}
}

void ScrollView::OnLateFrame() {
	const float step = Clock::UnscaledFrameTime();
	if (!content || !Window() || step <= 0) return;
	if (dragging) {
		// The speed that a fling goes on with, smoothed over a few frames.
		const Vec2 now = (content->Position() - placeBefore) / step;
		// At 60 frames a second a new frame weighs 1/6; from 0.1 s on it replaces the old speed.
		velocity = glm::mix(velocity, now, Clamp01(step * 10));
		placeBefore = content->Position();
		return;
	}
	placeBefore = content->Position();
	for (const int axis : {0, 1}) {
		if (!Scrolls(axis)) continue;
		const float over = Overrun(axis);
		Vec2 by(0);
		if (std::abs(over) > 0.01f) {
			by[axis] = elastic ? SmoothDamp(over, 0, velocity[axis], elasticity, step) - over : -over;
			if (!elastic || std::abs(over + by[axis]) < 0.1f) {
				by[axis] = -over;
				velocity[axis] = 0;
			}
		} else if (inertia && velocity[axis] != 0) {
			// The power makes deceleration the share of speed left after one second, whatever the
			// frame rate.
			velocity[axis] *= std::pow(deceleration, step);
			if (std::abs(velocity[axis]) < 1) velocity[axis] = 0;
			by[axis] = velocity[axis] * step;
		} else {
			velocity[axis] = 0;
		}
		Shift(by);
	}
}

} // namespace Torvella::Engine
