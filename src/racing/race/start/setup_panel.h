#pragma once

#include "data/rules/rule_database.h"
#include "racing/ride/road_controller.h"
#include "ui_input/kits/allodola_ui.h"

namespace Torvella::AllodolaSim {

/// Tyre pressures and the steering damper's clicks, set by the player before the start. The race waits until he taps
/// "PARTI SUBITO"; then they are stored.
class SetupPanel final : public Engine::Component {
public:
	static SetupPanel& OpenSetupPanel(Node& dashboard, AllodolaRoadController& player, const RaceEventDef& race);

	static float StepBar(float bar, int direction); // the next pressure up or down
	static std::string Pct(float factor);           // "+8%"

	void OnFrame() override;

private:
	void Build(const RaceEventDef& race);
	Engine::Text& SetupRow(std::string_view id, std::string_view label, float y, std::function<void(int)> change,
						   bool enabled);
	void RefreshSetup();
	void CloseSetupPanel();

	Engine::Handle<AllodolaRoadController> player;
	bool dragRace = false;
	float setF = 0, setR = 0; // front and rear pressure, bar
	int setClicks = 0;        // 0..16
	Engine::Handle<Engine::Button> go;
	Engine::Text *setFText = nullptr, *setRText = nullptr, *setCText = nullptr, *setFxText = nullptr;
};

} // namespace Torvella::AllodolaSim
