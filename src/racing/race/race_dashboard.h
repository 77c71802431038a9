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
	void SetCompact(int gear, float headC, bool hot); // head temperature, °C

	// The race writes these texts and wires these buttons. Its own panels are children of the dashboard's node.
	using TextHandle = Engine::Handle<Engine::Text>;
	using ButtonHandle = Engine::Handle<Engine::Button>;
	TextHandle trackText, timerText, positionText, countdownText, plugText, resultsText;
	Engine::Handle<Engine::Node> resultsPanel; // hidden until the race shows it
	ButtonHandle retryBtn, resultsWorkshopBtn; // on that panel
	ButtonHandle workshopBtn, plugBtn, clutchModeBtn, steerModeBtn, gearModeBtn;
	TextHandle compact; // gear and heat in one line; empty = not shown

	RaceDashboardUI();
	~RaceDashboardUI() override;
	void OnFrame() override;

private:
	void BuildRaceBox(Engine::Node& root);
	void BuildButtons(Engine::Node& root);
	void BuildResults(Engine::Node& root);

	struct Widgets;
	std::unique_ptr<Widgets> widgets;
};

} // namespace Torvella::AllodolaSim
