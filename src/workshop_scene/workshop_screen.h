#pragma once

#include "workshop_rules/session/workshop_session.h"
#include "workshop_scene/camera_rig.h"
#include "workshop_scene/workshop_canvas.h"

namespace Torvella {
class EngineVFXController;
class TwoStrokeProceduralAudio;
} // namespace Torvella

namespace Torvella::AllodolaSim {

class WorkshopBenchController;

/// The frame tab: the scooter on the lift, taken apart screw by screw. It lives on the screen's node.
class FrameMode {
public:
	virtual ~FrameMode() = default;
	virtual bool Active() const = 0;
	virtual bool Enter() = 0; // false = not now
	virtual void Leave() = 0;
};

/// The workshop's screen: opens the session on the player's scooter, switches between engine bench, frame and drawers,
/// passes on what the session has to say, steps the dyno and starts races.
class WorkshopUIManager final : public Engine::Component {
public:
	// Pages, see `WorkshopTab`. Asking for the open drawer closes it.
	void ShowTab(int tab);
	int ActiveTab() const { return activeTab; }
	bool DrawerOpen() const { return activeTab >= 0; }
	bool TelaioActive() const { return frame && frame->Active(); }
	/// Is the engine bench in front, with nothing over it? It works exactly while it is.
	bool BenchVisible() const { return activeTab == WorkshopTab::Bench && !RaceMenuOpen(); }

	// Top bar and race menu.
	void ShowMenus(bool on);
	bool MenusShown() const { return !canvas.topSlide || canvas.topSlide->IsOpen(); }
	void ToggleRaceMenu();
	bool RaceMenuOpen() const { return canvas.raceMenu && canvas.raceMenu->ActiveSelf(); }
	Engine::Button* FirstMenuButton() const; // where a pad begins

	// Ways out. What stands against them is posted to the master's log.
	void GoRace(const std::string& raceId);
	void LeaveToMainGame();
	void OpenDremel();

	void Toast(const std::string& text); // a notice in the master's log
	void Sfx(const std::string& cue);

	WorkshopCanvas canvas;
	Engine::Handle<WorkshopCameraRig> rig;

	static void Drawer(Engine::Component* drawer, bool on, bool instant); // null is ignored
	static Engine::Node* Station(std::string_view name) { return Engine::Node::FindActive(name); }

	void OnCreate() override;
	void OnStart() override;
	void OnFrame() override;
	void OnPause(bool paused) override;
	void OnDestroy() override;

private:
	void OpenSession();
	void WireButtons();
	void GreetPlayer();
	Engine::Routine InitialTab(int tab, std::string station);

	int EnterOrLeaveFrame(int tab);
	void LeaveFrame();
	void TintTabs();
	void FocusPad();

	void Clicks(int delta); // of the steering damper
	bool StepBack();        // out of what lies over the workshop; false = nothing does
	void RefreshDamper();
	void NoteAssembly();
	void NoteEngine(); // what only changes with the engine: title, balance
	void RefreshTopBar();
	void RunEngine();

	SessionPtr session;
	Engine::Subscription messages, reports, sounds, changes; // of the session, which may outlive the scene
	Engine::Handle<WorkshopBenchController> padLayer;
	FrameMode* frame = nullptr; // null = there is none
	Engine::Handle<TwoStrokeProceduralAudio> engineAudio;
	Engine::Handle<EngineVFXController> vfx;

	int activeTab = WorkshopTab::None;
	bool firstTab = true; // the next change moves the drawers at once
	int focusDelay = 0;   // frames until the pad gets the open drawer
	bool riskAck = false; // the player has heard why a race would be risky

	// The engine as last noted.
	BuildPtr engineSeen;
	bool engineFailed = false;
	bool engineWhole = false; // in pieces it neither runs nor smokes
	float crankBalance = 1;
};

/// The session, when the engine may be changed or a part fitted now: both would end a pull on the dyno. Then the player
/// is told, and there is none. For the start of what he does; the session itself always acts.
SessionPtr SessionAtRest();

/// What the folders above and later files give to the screen.
namespace WorkshopHooks {

inline Engine::Hook<FrameMode*(WorkshopUIManager& screen)> AddFrameMode{"AddFrameMode"};
inline Engine::Hook<void(Engine::Text& money)> MakeWalletTap{
	"MakeWalletTap"}; // a tap brings the money up to date with the back end
inline Engine::Hook<void()> AskForPortingBench{"AskForPortingBench"}; // the classic garage opens it when it starts next

} // namespace WorkshopHooks

} // namespace Torvella::AllodolaSim
