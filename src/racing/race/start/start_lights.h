#pragma once

#include "racing/drag/drag_timing.h"

namespace Torvella::Engine {
class Text;
}

namespace Torvella::AllodolaSim {

/// Counts a race down on the dashboard: 3, 2, 1, and with "VIA!" they are off.
class StartCountdown {
public:
	explicit StartCountdown(float seconds) : countdown(seconds) {}
	bool Update(float dt, Engine::Text& text); // true = go

private:
	float countdown; // s left
};

/// The light tree of a drag race: stage lights, three ambers half a second apart, green.
class DragTree {
public:
	DragTree(); // the first amber comes after a random wait
	/// In every frame until the race ends. True = it has turned green.
	bool TreeUpdate(float dt, bool running, DragStrip& strip, const DragTiming& timing,
					std::span<const Engine::Handle<AllodolaRoadController>> riders);

private:
	float treeT = 0;     // s since the riders are ready
	float treeStart = 0; // s until the first amber
	float hudHide = 0;   // s for which the green stays on screen
};

} // namespace Torvella::AllodolaSim
