/*
 * Runs the two kinds of start: a countdown in figures, and the light tree of a drag race. Both add
 * up frame times and return true when the riders may go; TreeUpdate also sets the lights of each
 * timed rider's lane.
 */
#include "racing/race/start/start_lights.h"

#include "engine/core/random.h"
#include "ui_input/kits/allodola_ui.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

bool StartCountdown::Update(float dt, Text& text) {
	countdown -= dt;
	const bool go = countdown <= 0;
	// From 3 s, "3" shows until 2 s are left, then "2" until 1 s, then "1".
	text.SetText(go ? "VIA!" : countdown > 2 ? "3" : countdown > 1 ? "2" : "1");
	text.SetColour(go ? AllodolaUI::Green : AllodolaUI::Red);
	return go;
}

// The first amber comes about 1.55 to 2.35 s after the start.
DragTree::DragTree() : treeStart(1.25f + Random::Shared().Range(0.3f, 1.1f)) {}

bool DragTree::TreeUpdate(float dt, bool running, DragStrip& strip, const DragTiming& timing,
						  std::span<const Handle<AllodolaRoadController>> riders) {
	constexpr int Ambers = 3;
	constexpr float AmberS = 0.5f, GreenOnScreenS = 4;
	constexpr float PreStageS = 0.25f, StageS = 0.7f;  // after which the stage lights come on…
	constexpr float PreStageM = 0.33f, StageM = 0.15f; // …for a rider no further from the line

	treeT += dt;
	// The caller must pass running = true from the next frame on, or this would report green again
	// and restart hudHide.
	const bool turnsGreen = !running && treeT >= treeStart + AmberS * Ambers;
	const bool green = running || turnsGreen;
	if (turnsGreen) hudHide = GreenOnScreenS;
	// With treeStart at 2 s, a treeT of 2.6 s gives int(1.2) + 1 = 2 ambers.
	const int ambers = green || treeT < treeStart ? 0 : std::min(int((treeT - treeStart) / AmberS) + 1, Ambers);

	for (const auto& rider : riders) {
		const DragRun* run = timing.Run(*rider);
		if (!run) continue;
		const float fromLine = std::abs(rider->dyn->positionM);
		strip.SetLights(run->lane, treeT > PreStageS && fromLine <= PreStageM, treeT > StageS && fromLine <= StageM,
						run->redLight ? 0 : ambers, green && !run->redLight, run->redLight);
	}
	if (green && (hudHide -= dt) <= 0) strip.ShowHud(false);
	return turnsGreen;
}

} // namespace Torvella::AllodolaSim
