#pragma once

#include "racing/race/race_cockpit.h"
#include "racing/race/road_rumble.h"
#include "racing/race/start/race_entry.h"
#include "racing/race/start/setup_advisor.h"
#include "racing/race/start/setup_panel.h"
#include "racing/race/start/start_lights.h"
#include "racing/race/start/starters.h"
#include "racing/race/test_drive.h"

namespace Torvella::AllodolaSim {

/// One race, from the player's choice in the workshop to his way back there. The scene "StreetRace_TestTrack" holds
/// one; it picks the race, brings road and riders, lets them go, steps and times them, and books the result.
class StreetRaceManager final : public Engine::Component {
public:
	static constexpr int LateOrder = 100; // before the helmet's view, the scenery and the riders' details
	static constexpr std::string_view TuckHintKey = "TV.TuckHint.v1";
	enum class State { Countdown, Running, Finished };

	State state = State::Countdown;
	RacePtr race; // the one that is run
	RaceCourse course;
	std::vector<Engine::Handle<AllodolaRoadController>> riders; // the player first
	float elapsed = 0;                                          // s since the start
	float penaltyS = 0;                                         // of the player, for a false start

	AllodolaRoadController* Player() const { return riders.empty() ? nullptr : riders.front().Get(); }
	bool PreparesScooter() const { return course.strip || course.coast; } // before the start, on the set-up panel
	bool IsDrag() const { return IsDragRace(race->mode); }
	bool SetupOpen() const { return bool(setupPanel); }
	const RaceSetupAdvisor* Advisor() const { return advisor.get(); } // null = nobody asked for advice
	const DragTiming& Timing() const { return timing; }
	std::string TestSummary() const { return testDrive ? testDrive->TestSummary() : ""; }
	int CameraMode() const { return camera->camMode; }
	void SetCameraMode(int mode) { camera->camMode = mode; }
	RiderPOV* POV() const { return camera->pov.Get(); }

	void LeaveToWorkshop();

	StreetRaceManager();
	~StreetRaceManager() override;
	void OnCreate() override;
	void OnStart() override;
	void OnFixedStep() override;
	void OnFrame() override;
	void OnLateFrame() override;
	void OnQuit() override;

private:
	// Start.
	void EnterRace();
	void AddRiders();
	void AddRider(const Starter& starter);
	void PreparePlayer();
	void WireWaysOut();
	void AskForAdvice();
	void ReportBrokenEngine() const;

	// Physics step.
	void HoldAtStart(AllodolaRoadController& rider);
	void NoteFalseStart(const AllodolaRoadController& player);
	float BrakesToAStand() const;
	float BrakeAssist() const;
	void StepRider(AllodolaRoadController& rider, float dt);
	void TimeDragRace(float dt);

	// Frame.
	bool LeavesByEscape();
	bool LeavesByPad();
	void RunRace(float dt);
	void CountDown(float dt);
	void Go();
	void HintToTuck();
	bool IsOver(float dt);
	void Finish();
	void BookRide();
	Engine::Routine OfferWaysOn();
	void ShowAdvice();
	void ShowStandings();

	DatabasePtr db;
	SavePtr main; // the career
	StatePtr playerState;

	Engine::Handle<RaceDashboardUI> hud;
	std::optional<RaceCamera> camera;
	std::optional<RaceCockpit> cockpit;
	std::vector<RiderView> views; // one for each of `riders`
	std::vector<std::unique_ptr<AIRiderBrain>> brains;
	DragTiming timing;
	RoadRumble rumble;

	std::optional<StartCountdown> countdown;
	std::optional<DragTree> tree; // drag races only
	Engine::Handle<SetupPanel> setupPanel;
	std::unique_ptr<RaceSetupAdvisor> advisor;
	Engine::Handle<Engine::Text> advisorText;
	std::unique_ptr<TestDrive> testDrive; // null in the game

	float endTimer = 0;  // s since the player's race ended
	float trapKmh = 0;   // with which he crossed the line
	double escT = -10;   // of the last press of Escape, unscaled s
	float padStartS = 0; // for which Start has been held on the pad
	bool feePaid = false;
	bool jumpStart = false, tuckHintDone = false;
	bool resultsShown = false; // the ride is booked
};

} // namespace Torvella::AllodolaSim
