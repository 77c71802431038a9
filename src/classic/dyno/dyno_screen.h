#pragma once

#include <set>

#include "classic/shell/game_screen.h"
#include "simulation/running/dyno_rig.h"
#include "ui_input/input/pad.h"

namespace Torvella {

/// The roller dyno, driven by hand: levers for throttle and clutch, gears, a brake on the roller, and a graph that
/// fills while the engine pulls. Beside it jet and ignition can be set, which act at once.
class DynoScreen final : public GameScreen {
public:
	using GameScreen::GameScreen;
	void EnterDyno(); // with the engine as it is now
	void Update() override;
	void Draw() override;
	void Left() override { rig = nullptr; }

	std::unique_ptr<DynoRig> rig; // null = the screen makes one

	// What fingers and mouse touch, on the canvas.
	static constexpr Rect ClutchZone{20, 380, 150, 320};
	static constexpr Rect RShiftDn{200, 470, 160, 90}, RShiftUp{370, 470, 160, 90};
	static constexpr Rect RStartStop{200, 570, 330, 60}, RollerBrake{750, 586, 190, 44};
	Rect GasZone() const { return {app.vw - 190, 380, 170, 320}; }

private:
	// Every frame.
	void ReadPointers();
	void PressAt(Engine::Vec2 at);
	void ReadButtons();
	bool KeyDown(std::string_view key); // "up" or "down", on the keyboard
	void ToggleEngine();
	bool Failed() const; // on this dyno or before
	void NoteFailure();
	void RebuildRig(); // after another setting; it goes on as it runs

	// The screen (dyno_drawing.cpp).
	Rect Graph() const;
	void DrawGraph() const;
	void DrawPeak() const;
	void DrawGauges() const;
	void DrawReadings(Rect inside) const;
	void DrawLevers() const;
	void DrawControls();
	void DrawMessage() const;
	void DynoAdjustPanel();
	void AdjustJet();
	void AdjustIgnition();

	bool dynoAdjust = false;       // the panel is open
	bool dynoFailureShown = false; // this rig's
	float touchGas = 0, touchClutch = 0;
	std::vector<PointerState> pointers;
	std::set<int> dynoPrevDown; // pointers of the frame before
	bool kUp = false, kDown = false;
};

} // namespace Torvella
