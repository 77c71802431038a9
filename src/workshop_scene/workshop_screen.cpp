/*
 * Ties the workshop's widgets, its camera and its session together. Creation builds the canvas,
 * and the start opens the session before anything else, since the wiring, the greeting and the
 * benches work on it. Page changes run through ShowTab, which settles the frame mode first and
 * then brings drawers, menus, camera, tints and pad focus into line with the page that really
 * opened. Each frame steps the dyno, then feeds its speed and throttle to sound and effects. The
 * ways out to a race, the hub or the Dremel bench end the frame mode and save before they change
 * the scene.
 */
#include "workshop_scene/workshop_screen.h"

#include "advisor/homologation_gate.h"
#include "advisor/notice_log.h"
#include "data/career/workshop_file.h"
#include "engine/core/clock.h"
#include "engine/core/scenes.h"
#include "engine/core/text.h"
#include "engine/input/devices.h"
#include "simulation/engine/build_factory.h"
#include "simulation/engine/machining_requirements.h"
#include "simulation/riding/chassis.h"
#include "simulation/running/engine_diagnostics.h"
#include "ui_input/adaptation/gamepad_focus.h"
#include "ui_input/adaptation/quality_manager.h"
#include "ui_input/input/input_adapter.h"
#include "ui_input/kits/cloud_ui.h"
#include "ui_input/transitions/scene_transition.h"
#include "visuals/engine/engine_effects.h"
#include "visuals/engine/engine_sound.h"
#include "workshop_rules/economy/titles.h"
#include "workshop_rules/master/advisor_hooks.h"
#include "workshop_rules/master/master_mechanic.h"
#include "workshop_rules/session/dyno_run.h"
#include "workshop_scene/bench/engine_bench.h"
#include "workshop_scene/bench/pad_bench.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

// Station() looks up the first as a node of the scene. The second is only compared with the
// station the hub asked for, so it must match that text letter for letter.
static constexpr std::string_view DynoStation = "STATION_banco_prova", LiftStation = "STATION_ponte_alzamoto";
/// Degrees from where the scooter points: from aslant behind, all of it stands beside the drawer.
static constexpr float DynoViewYaw = 30;
static constexpr float RunningRpm = 300; // from here the engine counts as running

// Start

void WorkshopUIManager::OnCreate() {
	canvas = WorkshopUIBuilder::Build(node());
	AdaptiveQualityManager::I();
	CrossPlatformInputAndUIAdapter::I();
}

// Order counts here. The session comes first. The frame mode must be known before its tab is
// switched on or off. The drawers are shut at once before the first page is chosen, so none is
// seen sliding away.
void WorkshopUIManager::OnStart() {
	OpenSession();
	WireButtons();
	MaestroAdviceCenter::EnsureVisible();
	canvas.raceMenu->SetActive(false);
	rig = Scenes::First<WorkshopCameraRig>();
	engineAudio = Scenes::First<TwoStrokeProceduralAudio>();
	vfx = Scenes::First<EngineVFXController>();
	WorkshopHooks::MakeWalletTap(*canvas.moneyText);
	GreetPlayer();
	padLayer = WorkshopBenchController::Build(*this);
	EngineBenchDirect::Build(*this);
	frame = WorkshopHooks::AddFrameMode(*this);
	canvas.tabTelaio->SetInteractable(frame);
	for (const Handle<Component>& drawer : canvas.drawers) Drawer(drawer.Get(), false, true);

	// Both wishes are taken out of the save as they are read, so a later visit without a wish of
	// its own starts on the engine bench.
	const auto sim = WorkshopSaveSystem::Sim();
	Run(InitialTab(std::exchange(sim->pendingTab, WorkshopTab::None), std::exchange(sim->pendingStation, "")));
	if (!sim->lastRaceResult.empty()) {
		canvas.lastResultText->SetText("Ultima gara: " + sim->lastRaceResult);
		Toast("Rientro in officina – " + sim->lastRaceResult);
	}
}

// The session reports later changes through OnChanged, so the state it opens with has to be noted
// by hand at the end. Without that, a complete engine would count as in pieces until the first
// change.
void WorkshopUIManager::OpenSession() {
	session = WorkshopSession::Open();
	messages = Subscription(session->OnMessage, [this](const std::string& text) { Toast(text); });
	sounds = Subscription(session->OnSfx, [this](const std::string& cue) { Sfx(cue); });
	reports = Subscription(session->OnReport, [this](const DiagnosisPtr& report) {
		Toast((report->fatal ? "GUASTO: " : "Diagnosi: ") + report->title);
	});
	changes = Subscription(session->OnChanged, [this] { NoteAssembly(); });
	NoteAssembly();
}

void WorkshopUIManager::WireButtons() {
	const WorkshopCanvas& c = canvas;
	const auto opens = [this](const WorkshopCanvas::ButtonHandle& button, int tab) {
		// The tab number is captured by value: the loop variable and this local helper are gone
		// long before a button is pressed.
		button->clicked.Add([this, tab] { ShowTab(tab); });
	};
	opens(c.tabTelaio, WorkshopTab::Frame);
	opens(c.tabMotore, WorkshopTab::Bench);
	for (int tab = 0; tab < WorkshopTab::DrawerEnd; ++tab) opens(c.TabButton(tab), tab);
	c.tabDremel->clicked.Add([this] { OpenDremel(); });
	c.racesBtn->clicked.Add([this] { ToggleRaceMenu(); });
	c.backBtn->clicked.Add([this] { LeaveToMainGame(); });

	c.raceCloseBtn->clicked.Add([this] { canvas.raceMenu->SetActive(false); });
	// The race's id is a string_view in the canvas. The click handler keeps a string of its own,
	// so it doesn't depend on the text behind the view.
	for (const auto& [raceId, button] : c.races) button->clicked.Add([this, id = std::string(raceId)] { GoRace(id); });
	c.damperMinusBtn->clicked.Add([this] { Clicks(-1); });
	c.damperPlusBtn->clicked.Add([this] { Clicks(1); });

	Button* const topBar[] = {c.tabTelaio.Get(), c.tabMotore.Get(), c.tabDyno.Get(),  c.tabPlug.Get(),
							  c.tabShop.Get(),   c.tabDremel.Get(), c.tabDepts.Get(), c.tabInventory.Get(),
							  c.racesBtn.Get(),  c.backBtn.Get()};
	SmartGamepadFocusManager::SetTopBar(topBar);
}

// Gives at most one notice: an unwelded crack comes before the master's other worries. It leaves
// riskAck alone, so GoRace still refuses once for the same risk.
void WorkshopUIManager::GreetPlayer() {
	const ChassisState& chassis = *session->state->chassis;
	if (chassis.cracked && !chassis.welded)
		return Toast("Telaio con crepe sul tunnel centrale: va riparato sul Banco Dima");
	const std::string risk = MasterMechanicAdvisor::RaceRisk(session.get());
	if (!risk.empty()) Toast("Maestro Meccanico: " + risk);
}

/// The page that the hub has asked for, or the engine bench.
Routine WorkshopUIManager::InitialTab(int tab, std::string station) {
	// A frame passes before the first page opens. The station is a parameter by value because it
	// must live on across this wait.
	co_await NextFrame();
	const bool drawer = tab >= 0 && tab < WorkshopTab::DrawerEnd;
	// A number outside the drawers decides nothing by itself; the station does. So None (-9) with
	// the lift station opens the frame, and None with no station opens the engine bench.
	if (!drawer) tab = station == LiftStation ? WorkshopTab::Frame : WorkshopTab::Bench;
	ShowTab(tab);
	if (drawer && !station.empty() && rig) rig->FocusStation(Station(station));
}

// The session may not be open yet when the pause comes, hence the check.
void WorkshopUIManager::OnPause(bool paused) {
	if (paused && session) session->Save();
}

void WorkshopUIManager::OnDestroy() {
	if (session) session->Save();
	messages.End(), reports.End(), sounds.End();
}

// Pages

void WorkshopUIManager::Drawer(Component* drawer, bool on, bool instant) {
	// A node with a SlideDrawer slides, or jumps when `instant` is set. One without is simply
	// switched on or off, and `instant` makes no difference to it.
	if (!drawer) return;
	if (auto* slide = drawer->node().Get<SlideDrawer>())
		slide->Set(on, instant);
	else
		drawer->node().SetActive(on);
}

void WorkshopUIManager::ShowTab(int tab) {
	// The tab of the open drawer works as a switch: Shop (2) asked for while Shop is open becomes
	// Bench (-1). With the race menu over it the drawer stays, because the player then wants to
	// get back to it and the menu is closed below.
	if (tab >= 0 && tab == activeTab && !RaceMenuOpen()) tab = WorkshopTab::Bench;
	// What follows must go by activeTab and not by `tab`, since a refused frame mode has turned
	// the wish into the engine bench.
	activeTab = EnterOrLeaveFrame(tab);
	const bool instant = std::exchange(firstTab, false), inFrame = activeTab == WorkshopTab::Frame;
	// Bench and Frame are negative and match no index, so they close every drawer. At most one
	// drawer is open at a time.
	for (int i = 0; i < WorkshopTab::DrawerEnd; ++i) Drawer(canvas.drawers[i].Get(), i == activeTab, instant);
	if (DrawerOpen()) {
		canvas.hud->SetDetail(false);
		ShowMenus(true);
	}
	if (inFrame) ShowMenus(false);
	canvas.raceMenu->SetActive(false); // it would lie over the page and keep the bench from work
	// In the frame mode neither the workshop's orbit area nor the bench's pad layer may take input
	// meant for the scooter.
	canvas.orbitArea->SetActive(!inFrame);
	padLayer->SetEnabled(!inFrame);
	if (rig && activeTab == WorkshopTab::Bench) rig->station = WorkshopCameraRig::EngineStand;
	// Dyno and spark plug share one view of the scooter on the dyno.
	if (rig && (activeTab == WorkshopTab::Dyno || activeTab == WorkshopTab::SparkPlug)) {
		const Node* dyno = Station(DynoStation);
		rig->FocusStation(dyno);
		// atan2 of x and z gives the dyno's heading. If it points along +x that is 90 degrees, so
		// the yaw becomes 120. When the station isn't found, the yaw stays as it was.
		if (dyno) rig->yaw = DynoViewYaw + std::atan2(dyno->ForwardAxis().x, dyno->ForwardAxis().z) * RadToDeg;
		rig->pitch = 12;
		rig->distance = 2.4f;
	}
	TintTabs();
	FocusPad();
}

/// Returns the page that really opens: a frame mode that refuses leaves the engine bench.
int WorkshopUIManager::EnterOrLeaveFrame(int tab) {
	if (tab == WorkshopTab::Frame) {
		// An active mode isn't entered a second time. Where there is no frame mode, or it says not
		// now, the wish falls back to the engine bench.
		if (TelaioActive() || (frame && frame->Enter())) return tab;
		tab = WorkshopTab::Bench;
	}
	// ShowTab hides the menus for the frame, so leaving it has to bring them back.
	if (TelaioActive()) {
		frame->Leave();
		ShowMenus(true);
	}
	return tab;
}

// Ends the mode and no more: activeTab and the menus stay as they are. To change to another page,
// use ShowTab.
void WorkshopUIManager::LeaveFrame() {
	if (TelaioActive()) frame->Leave();
}

static void Tint(const WorkshopCanvas::ButtonHandle& button, bool on) {
	button->node().Get<Image>()->SetColour(on ? AllodolaUI::Accent : AllodolaUI::BtnCol);
}

void WorkshopUIManager::TintTabs() {
	Tint(canvas.tabTelaio, activeTab == WorkshopTab::Frame);
	Tint(canvas.tabMotore, activeTab == WorkshopTab::Bench);
	for (int tab = 0; tab < WorkshopTab::DrawerEnd; ++tab) Tint(canvas.TabButton(tab), activeTab == tab);
}

// The pad's focus is held to the open drawer. Its first widget is chosen with a delay of 3, which
// OnFrame counts down 3, 2, 1 and acts on at 0, so on the third frame. With no drawer open, the
// delay is cleared and a menu button is chosen at once.
void WorkshopUIManager::FocusPad() {
	const Component* drawer = DrawerOpen() ? canvas.drawers[activeTab].Get() : nullptr;
	PadUI::FocusRoot = drawer ? &drawer->node() : nullptr;
	focusDelay = DrawerOpen() ? 3 : 0;
	if (!DrawerOpen()) PadUI::Select(FirstMenuButton());
}

Button* WorkshopUIManager::FirstMenuButton() const {
	if (RaceMenuOpen()) return canvas.firstRaceBtn.Get();
	return canvas.tabMotore ? canvas.tabMotore.Get() : canvas.tabDyno.Get();
}

void WorkshopUIManager::ShowMenus(bool on) {
	if (canvas.topSlide) canvas.topSlide->Set(on);
}

// Leaving the frame has to come first. ShowTab closes the race menu itself, so the other way round
// the menu would vanish as soon as it opened.
void WorkshopUIManager::ToggleRaceMenu() {
	if (TelaioActive()) ShowTab(WorkshopTab::Bench); // the scooter's markers would lie over it
	canvas.raceMenu->SetActive(!RaceMenuOpen());
}

// Ways out

void WorkshopUIManager::GoRace(const std::string& raceId) {
	const auto refuse = [this](std::string_view why, float seconds = 3.5f) {
		CloudUI::Toast(why, seconds); // the log may be closed
		Toast(std::string(why));
	};
	if (const std::string why = HomologationGate::ToRepair(*session->save, *session->vehicle, *session->state);
		!why.empty())
		return refuse(why);
	const std::string risk = MasterMechanicAdvisor::RaceRisk(session.get());
	// The exchange runs only when there is a risk. The first time it yields false and the race is
	// refused; from then on it yields true and the player may go. The flag isn't set back while
	// this screen lives.
	if (!risk.empty() && !std::exchange(riskAck, true))
		return refuse("Maestro Meccanico: " + risk + " (scegli di nuovo la gara per partire comunque)", 12);

	// The gate may call this later with the id of another race, and the screen may be gone by
	// then, which is why it holds a Handle. The new id goes through the same checks again.
	const auto again = [self = Handle(this)](const std::string& id) {
		if (self) self->GoRace(id);
	};
	if (!HomologationGate::Check(raceId, again)) return;
	LeaveFrame();
	session->Save();
	WorkshopSaveSystem::GoToRace(raceId);
}

void WorkshopUIManager::LeaveToMainGame() {
	LeaveFrame();
	session->Save();
	// The hub is preferred. Without it the save files are written and the classic scene is loaded
	// directly; if that is missing too, the player stays and is told.
	if (SceneTransitionManager::SceneAvailable(SceneTransitionManager::HubScene))
		return SceneTransitionManager::Load(SceneTransitionManager::HubScene, "verso il Garage Hub");
	WorkshopSaveSystem::SaveAll();
	if (Scenes::IsInBuild(WorkshopSaveSystem::ClassicScene))
		Scenes::Load(WorkshopSaveSystem::ClassicScene);
	else
		Toast("Il gioco principale non è incluso in questa build");
}

void WorkshopUIManager::OpenDremel() {
	// Asked before anything is touched, so a refusal leaves the page, the log and the session as
	// they were.
	if (!SceneTransitionManager::SceneAvailable(WorkshopSaveSystem::ClassicScene))
		return Toast("Il banco Dremel non è incluso in questa build");
	LeaveFrame();
	MaestroAdviceCenter::Close(); // it would lie over the porting bench
	session->Save();
	WorkshopSaveSystem::SaveAll();
	// The request has to stand before the classic scene loads, because the garage there acts on it
	// when it starts.
	WorkshopHooks::AskForPortingBench();
	SceneTransitionManager::Load(std::string(WorkshopSaveSystem::ClassicScene), "verso il banco Dremel");
}

// Callers must check for null, which means either that no session is open or that a pull is under
// way. Only in the second case is the player told.
SessionPtr SessionAtRest() {
	const SessionPtr session = WorkshopSession::Current();
	if (!session || session->dyno->phase != RunPhase::Running) return session;
	CloudUI::Toast("Lancio in corso al banco prova: si lavora sulla Allodolina quando è finito");
	return nullptr;
}

// Messages and sounds

void WorkshopUIManager::Toast(const std::string& text) { MaestroAdviceCenter::Post(text, "", nullptr); }

void WorkshopUIManager::Sfx(const std::string& cue) {
	// The recoil belongs to the effects and comes before the check for sound, so it also works
	// without engine audio.
	if (cue == SoundCues::Kickback && vfx) vfx->KickstartRecoil();
	if (!engineAudio) return;
	using Sound = TwoStrokeProceduralAudio;
	// One-shot cues and their players; the kickback sounds like a clunk. The Dremel's cues switch
	// a lasting sound and are handled below. A cue found in neither place is ignored.
	static constexpr std::pair<std::string_view, void (Sound::*)()> Cues[] = {
		{SoundCues::Clink, &Sound::PlayClink},    {SoundCues::Click, &Sound::PlayTorqueClick},
		{SoundCues::Mount, &Sound::PlayMount},    {SoundCues::Clunk, &Sound::PlayClunk},
		{SoundCues::Kickback, &Sound::PlayClunk}, {SoundCues::Ratchet, &Sound::PlayRatchet}};
	for (const auto& [name, play] : Cues)
		if (cue == name) return (*engineAudio.*play)();
	if (cue == SoundCues::DremelOn)
		engineAudio->SetDremel(true, 30000, 0.4f);
	else if (cue == SoundCues::DremelOff)
		engineAudio->SetDremel(false);
}

void WorkshopUIManager::Clicks(int delta) {
	int& clicks = session->state->chassis->damperClicks;
	// Held to 0..16: at 16 another click up stays 16. The value is saved and the click is heard
	// even then.
	clicks = std::clamp(clicks + delta, 0, 16);
	session->Save();
	session->Sfx(SoundCues::Click);
}

// Every frame

void WorkshopUIManager::OnFrame() {
	if (!session) return;
	if (activeTab == WorkshopTab::Shop) canvas.hud->SetDetail(false);
	// Escape first closes what StepBack knows of. When there is nothing, the screen is left and
	// the rest of this frame is skipped.
	if (Input::KeyPressed("escape") && !StepBack()) return LeaveToMainGame();
	session->dyno->Step(Clock::FrameTime());
	if (focusDelay > 0 && --focusDelay == 0) PadUI::SelectFirstIn(PadUI::FocusRoot.Get());
	RefreshDamper();
	NoteEngine();
	RefreshTopBar();
	RunEngine();
}

bool WorkshopUIManager::StepBack() {
	if (RaceMenuOpen())
		canvas.raceMenu->SetActive(false);
	else if (TelaioActive())
		ShowTab(WorkshopTab::Bench);
	else
		return false;
	return true;
}

void WorkshopUIManager::RefreshDamper() {
	if (!RaceMenuOpen()) return;
	const ChassisSetup setup = ChassisCatalog::Current(*session->save, session->vehicle.get(), session->state.get());
	const std::string clicks = std::to_string(session->state->chassis->damperClicks);
	canvas.damperText->SetText("Ammortizzatore di sterzo: " + (setup.damper ? clicks + "/16 click" : "non montato"));
	canvas.damperMinusBtn->node().SetActive(setup.damper);
	canvas.damperPlusBtn->node().SetActive(setup.damper);
}

// Kept as a flag because RunEngine needs it each frame, while the answer changes only with the
// assembly.
void WorkshopUIManager::NoteAssembly() {
	constexpr int EnginePhase = 3;
	engineWhole = AssemblyRules::PhaseComplete(*session->blueprint, *session->state->assembly, EnginePhase);
}

void WorkshopUIManager::NoteEngine() {
	const bool failed = session->vehicle->Failure() != EngineFailure::None;
	// Title, crank and balance are worked out again only when the build or the failed state
	// differs from the last look.
	if (engineSeen == session->build && engineFailed == failed) return;
	engineSeen = session->build;
	engineFailed = failed;
	const PartPtr crank = AllodolaBuildFactory::Crank(*session->save, session->vehicle.get());
	crankBalance = AllodolaBuildFactory::CrankBalanceFactor(crank.get());
	const std::string title = DynamicVehicleAndPartTitleSystem::Title(session.get());
	// A title such as "A (B)" is broken into two lines, with the bracket on the second.
	canvas.subtitleText->SetText(Replace(title, " (", "\n(") + (failed ? "\nMOTORE GUASTO" : ""));
	canvas.subtitleText->SetColour(failed ? AllodolaUI::Red : AllodolaUI::DimText);
}

void WorkshopUIManager::RefreshTopBar() {
	canvas.moneyText->SetText(std::to_string(session->save->money) +
							  " €  <size=18><color=#A6ABB3>[SYNC]</color></size>");
	const float headC = session->diag->thermal.chtC;
	canvas.chtBadge->SetText(Number(headC, "0") + " °C");
	canvas.chtBadge->SetColour(CylinderHeadThermal::BandColor(headC));
}

void WorkshopUIManager::RunEngine() {
	const DynoRunSimulator& dyno = *session->dyno;
	const EngineBuild& build = *session->build;
	const LiveEngineState& live = session->diag->live;
	// Exactly 300 rpm doesn't count yet. Sound and effects are also called when this is false, so
	// that they learn the engine has stopped.
	const bool running = engineWhole && !engineFailed && dyno.rpm > RunningRpm;
	if (engineAudio) {
		engineAudio->exhaustKind = TwoStrokeProceduralAudio::KindFromPart(build.exhaust.get());
		engineAudio->resonanceRpm = build.peakRpm;
		engineAudio->SetEngine(running, dyno.rpm, dyno.throttle, live);
	}
	if (vfx) vfx->Apply(running, dyno.rpm, build.redlineRpm, dyno.throttle, live, crankBalance);
}

} // namespace Torvella::AllodolaSim
