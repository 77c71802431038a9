#pragma once

#include "engine/ui/controls.h"
#include "racing/ride/road_controller.h"

namespace Torvella::AllodolaSim {

/// What the player reads and touches while he rides: speed, revs, gear, heat, messages, the touch controls.
class RaceDashboardUI final : public Engine::Component {
public:
	static RaceDashboardUI& Build(Engine::Node& canvas);
	void Bind(AllodolaRoadController& controller); // the player's rider

	void Message(const std::string& text, float seconds);
	void TuckHint(const std::string& text, float seconds);
	void ApplyClutchMode(ClutchMode mode);
	void ApplySteerMode(bool assist);
	void ApplyGearMode(bool automatic, bool freeDrive);
	void RefreshControls();
	void SetPovMode(bool helmet, bool hidePrompts);

	// Written by the race.
	using TextHandle = Engine::Handle<Engine::Text>;
	using ButtonHandle = Engine::Handle<Engine::Button>;
	TextHandle countdownText, timerText, positionText, trackText, resultsText, plugText;
	Engine::Handle<Engine::Node> resultsPanel, plugPanel;
	ButtonHandle retryBtn, workshopBtn, clutchModeBtn, steerModeBtn, gearModeBtn, cameraBtn, plugBtn, exitBtn;

	RaceDashboardUI();
	~RaceDashboardUI() override;
	void OnFrame() override;

private:
	struct Widgets;
	std::unique_ptr<Widgets> widgets;
};

} // namespace Torvella::AllodolaSim
