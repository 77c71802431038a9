#pragma once

#include "racing/race/race_dashboard.h"
#include "racing/race/race_view.h"

namespace Torvella {
class EngineVFXController;
class TwoStrokeProceduralAudio;
} // namespace Torvella

namespace Torvella::AllodolaSim {

/// The player's side of a race: the switches of his dashboard, and what he reads, hears and sees when something happens
/// to him.
class RaceCockpit {
public:
	/// `atRest`: a panel that a pad walks stands open, before the start or after the race.
	RaceCockpit(RaceDashboardUI& hud, AllodolaRoadController& player, RaceCamera& camera, std::function<bool()> atRest);
	void BindDashboard(const RaceEventDef& race);

	void OnPlayerEvent(const std::string& event); // of his `AllodolaRoadController`
	void CycleClutchMode();
	void ReadPlug();
	void RunEngine(); // sound and smoke, every frame

private:
	void GiveShiftPoints();
	void WireGearSwitch();
	void WireSteerSwitch();
	void ReleasePad();
	void TellStall();
	void SwitchCamera();

	Engine::Handle<RaceDashboardUI> hud;
	Engine::Handle<AllodolaRoadController> player;
	RaceCamera& camera;
	std::function<bool()> atRest;
	Engine::Handle<TwoStrokeProceduralAudio> playerAudio;
	Engine::Handle<EngineVFXController> playerVfx;
	float crankBalance = 1;
};

/// What an engine on the road sounds like now.
void SoundEngine(const AllodolaRoadController& rider);

} // namespace Torvella::AllodolaSim
