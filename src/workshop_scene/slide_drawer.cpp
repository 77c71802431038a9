/*
 * Moves a panel between its shown place and a hidden one by a single value, `t`, which OnFrame
 * brings towards 0 or 1 in unscaled time. Add must come first, as it notes the shown place; Set
 * then only picks the goal, unless it is instant.
 */
#include "workshop_scene/slide_drawer.h"

#include "engine/core/clock.h"
#include "ui_input/input/layer.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

static constexpr float Tolerance = 1e-4f;

SlideDrawer& SlideDrawer::Add(Node& panel, Vec2 hiddenOffset, bool disableWhenHidden, Button* handle) {
	SlideDrawer& drawer = panel.GetOrAdd<SlideDrawer>();
	drawer.hiddenOffset = hiddenOffset;
	drawer.disableWhenHidden = disableWhenHidden;
	drawer.handle = handle;
	// Hooked once, however often Add is called; the click holds a handle, so it does nothing after
	// the drawer is gone.
	if (handle && !drawer.hooked) {
		drawer.hooked = true;
		handle->clicked.Add([self = Handle(drawer)] {
			if (self) self->Set(true);
		});
	}
	if (!drawer.ready) {
		drawer.ready = true;
		drawer.basePos = panel.Get<UiTransform>()->Position();
	}
	drawer.Place();
	return drawer;
}

void SlideDrawer::Set(bool on, bool instant) {
	open = on;
	if (auto* layer = node().Get<Layer>()) layer->SetEnabled(on); // what slides away lets go of the pad
	if (on && !node().ActiveSelf()) {
		// A node that was off starts from the hidden end.
		t = instant ? 1 : 0;
		node().SetActive(true);
	}
	if (instant) t = Target();
	Place();
	if (instant && !on && disableWhenHidden) node().SetActive(false);
	ShowHandle();
}

bool SlideDrawer::Settled() const { return std::abs(t - Target()) < Tolerance; }

void SlideDrawer::Place() {
	node().Get<UiTransform>()->SetPosition(basePos + hiddenOffset * (1 - SmoothStep(0, 1, t)));
}

void SlideDrawer::ShowHandle() {
	if (!handle) return;
	// A node that will be switched off gets no more frames, so its handle shows as soon as closing
	// begins; otherwise it waits until the panel is nearly away.
	const bool show = !open && (t <= 0.02f || disableWhenHidden);
	if (handle->node().ActiveSelf() != show) handle->node().SetActive(show);
}

void SlideDrawer::OnFrame() {
	if (!Settled()) {
		// With 0.22 s, a frame of 0.011 s moves `t` by 0.05. The lower bound keeps a zero duration
		// from dividing by zero.
		t = MoveTowards(t, Target(), Clock::UnscaledFrameTime() / std::max(duration, 0.01f));
		Place();
		if (!open && t <= 0 && disableWhenHidden) node().SetActive(false);
	}
	ShowHandle();
}

void SlideDrawer::OnDisable() {
	if (open && handle) handle->node().SetActive(false);
}

} // namespace Torvella::AllodolaSim
