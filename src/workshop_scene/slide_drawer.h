#pragma once

#include "engine/ui/controls.h"

namespace Torvella::AllodolaSim {

/// Slides a panel in and out of the screen, also while the game stands still.
///
///     SlideDrawer& slide = SlideDrawer::Add(panel.node(), {900, 0}, true);
///     slide.Set(false, true); // away at once
class SlideDrawer final : public Engine::Component {
public:
	/// `hiddenOffset`: from where it stands now to where it hides, canvas units. `handle` shows while the panel is away
	/// and brings it back. Calling it again keeps the place that was noted first.
	static SlideDrawer& Add(Engine::Node& panel, Engine::Vec2 hiddenOffset, bool disableWhenHidden,
							Engine::Button* handle = nullptr);

	void Set(bool on, bool instant = false);
	void Toggle() { Set(!open); }
	bool IsOpen() const { return open; }
	bool Settled() const;

	float duration = 0.22f; // s, real time

	void OnFrame() override;
	void OnDisable() override;

private:
	float Target() const { return open ? 1 : 0; }
	void Place();
	void ShowHandle();

	Engine::Vec2 hiddenOffset{0}, basePos{0}; // canvas units; basePos = where it stands when shown
	bool disableWhenHidden = false;           // switches the panel's node off
	Engine::Handle<Engine::Button> handle;
	bool open = true, ready = false, hooked = false;
	float t = 1; // 0 = hidden, 1 = shown
};

} // namespace Torvella::AllodolaSim
