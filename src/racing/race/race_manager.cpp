/*
 * Runs one race from entry to the way back to the workshop. Setup enters the race, builds the
 * course, puts the player and then his rivals on it, and leaves the state at the countdown. Fixed
 * steps move the riders and note who crosses the line; frames advance the race clock, change the
 * state from countdown to running to finished, and refresh the display; late frames place the
 * picture between two physics steps. Both loops share the state and the elapsed time, so a finish
 * noted in a physics step is acted on in a later frame. Leaving or quitting goes through one
 * booking method, which may be called again without booking twice.
 */
#include "racing/race/race_manager.h"

#include "advisor/notice_log.h"
#include "advisor/repair_routes.h"
#include "data/career/workshop_file.h"
#include "engine/core/clock.h"
#include "engine/core/log.h"
#include "engine/core/loop.h"
#include "engine/core/preferences.h"
#include "engine/core/scenes.h"
#include "engine/input/devices.h"
#include "racing/race/race_results.h"
#include "racing/ride/rider_assists.h"
#include "simulation/engine/build_factory.h"
#include "simulation/riding/frame_jig.h"
#include "ui_input/adaptation/gamepad_focus.h"
#include "ui_input/adaptation/quality_manager.h"
#include "ui_input/transitions/scene_transition.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

StreetRaceManager::StreetRaceManager() = default;
StreetRaceManager::~StreetRaceManager() = default;

// The dashboard and the camera have to exist before OnStart, which builds the course around this
// camera and lets the race entry write messages to the dashboard.
void StreetRaceManager::OnCreate() {
	CrossPlatformInputAndUIAdapter::I();
	Node& canvas = Node::Create("Race_UI");
	AllodolaUI::EnsureCanvas(canvas, 10);
	hud = RaceDashboardUI::Build(canvas);
	camera.emplace(*Camera::Main());
	AdaptiveQualityManager::I().SetRaceSharp(true);
}

// Start

void StreetRaceManager::OnStart() {
	// Comes first because the course needs the race's mode, the riders need its rival list and the
	// player's saved state, and the advice needs all of these.
	EnterRace();
	course = RaceCourse::Build(race->mode, camera->cam.Get());
	AddRiders();
	PreparePlayer();
	WireWaysOut();
	if (TestDrive::Wanted()) testDrive = std::make_unique<TestDrive>(*Player(), course);

	// The coast gets a longer countdown, 5.5 s against 3 s. On a strip the tree created next takes
	// over: CountDown asks it first and then leaves this timer alone.
	countdown.emplace(course.coast ? 5.5f : 3.0f);
	if (course.strip) tree.emplace();
	if (PreparesScooter()) AskForAdvice();
	MaestroAdviceCenter::EnsureVisible();
	if (PreparesScooter() && !TestDrive::TestAutopilot)
		setupPanel = SetupPanel::OpenSetupPanel(hud->node(), *Player(), *race);
	// Read after the setup panel may have been added as a child, so that the index counts it too.
	const int last = int(hud->node().Children().size());
	for (const auto& mode : {hud->clutchModeBtn, hud->steerModeBtn, hud->gearModeBtn})
		mode->node().SetSiblingIndex(last); // above that panel, whose corner is free for them
	ReportBrokenEngine();
}

// Loads the career before building the scooter from it, because the entry is judged on that very
// machine. The entry also tells whether a fee was paid; BookRide needs this to know whether there
// is something to give back.
void StreetRaceManager::EnterRace() {
	db = AllodolaSimDatabase::Load();
	main = WorkshopSaveSystem::Main();
	const RaceNotice say = [this](const std::string& text, float seconds) { hud->Message(text, seconds); };
	const OwnedVehiclePtr scooter = AllodolaBuildFactory::PlayerAllodola(*main);
	const RaceEntry entry = RaceEntry::Enter(*db, WorkshopSaveSystem::Sim()->pendingRaceId, *main, scooter.get(), say);
	race = entry.race;
	feePaid = entry.feePaid;
	playerState = WorkshopSaveSystem::StateFor(*scooter, *db);
}

// The player goes in first and takes the front lane. A rival without a profile, or for whom no
// starter can be made, is left out entirely, so riders may hold fewer rivals than the race lists.
void StreetRaceManager::AddRiders() {
	const std::span<const float> lanes = StartingLanes(race->aiRiderIds.size(), IsDrag());
	const OwnedVehiclePtr scooter = AllodolaBuildFactory::PlayerAllodola(*main);
	AddRider({"Tu", main, scooter, playerState, false, lanes.front(), AllodolaUI::Accent});
	for (size_t i = 0; i < race->aiRiderIds.size(); ++i) {
		const RiderPtr profile = db->Rider(race->aiRiderIds[i]);
		// Rival 0 takes lane 1, as lane 0 is the player's. The index is capped: with two lanes,
		// rival 1 would ask for lane 2 and gets lane 1.
		const auto rival =
			profile ? Starter::Rival(*db, *profile, lanes[std::min(i + 1, lanes.size() - 1)]) : std::nullopt;
		if (!rival) continue;
		AddRider(*rival);
		// The brain steers the rider just added, so this has to follow AddRider directly.
		brains.push_back(std::make_unique<AIRiderBrain>(*riders.back(), profile, course.track));
	}
}

// Each rider gets a view, and in a drag race also an entry in the timing, which TimeDragRace later
// looks up for everyone in riders.
void StreetRaceManager::AddRider(const Starter& starter) {
	AllodolaRoadController& rider = CreateRider(starter, db);
	riders.push_back(rider);
	views.emplace_back(rider);
	if (IsDrag()) timing.Enter(rider);
}

void StreetRaceManager::PreparePlayer() {
	AllodolaRoadController& player = *Player();
	player.road.lateralEnabled = true;
	// Half the width to either side, as the lateral position is measured from the middle: a road 8
	// m wide gives 4.
	player.road.halfRoad = course.track->width / 2;
	if (course.coast)
		player.road.surfaceQuery = [this](float s, float lateral, std::string& wallName) {
			return course.CoastSurface(s, lateral, wallName);
		};
	ApplyPrototypeRaceSetup(player, IsDrag(),
							[this](const std::string& text, float seconds) { hud->Message(text, seconds); });
	if (!PreparesScooter()) // here he couldn't change what he has set for another road
		player.RefreshTires(AllodolaRoadController::TirePressure::Standard);

	// On other courses pov stays unset, which OnFrame checks before it switches the dashboard to
	// the compact display.
	if (course.coast || course.strip) {
		camera->pov = RiderPOV::Attach(*camera->cam, player, course.track, course.coastWorld.Get());
		camera->camMode = RaceCamera::Helmet;
		Log::Info("[POV] " + camera->pov->report);
	}
	// Handed over as a function because the answer changes during the race: true while he
	// prepares, false while he rides, true again at the end.
	const auto atRest = [this] { return SetupOpen() || state == State::Finished; };
	cockpit.emplace(*hud, player, *camera, atRest);
	cockpit->BindDashboard(*race);
	player.OnEvent.Add([this](const std::string& event) { cockpit->OnPlayerEvent(event); });
}

// Retry saves first, since loading the scene again runs the whole setup anew, including the entry.
// Both workshop buttons take the same path as Escape and the pad.
void StreetRaceManager::WireWaysOut() {
	hud->retryBtn->clicked.Add([] {
		WorkshopSaveSystem::SaveAll();
		Scenes::Load(Scenes::ActiveName());
	});
	for (const auto& button : {hud->workshopBtn, hud->resultsWorkshopBtn})
		button->clicked.Add([this] { LeaveToWorkshop(); });
}

// Shows a waiting text and starts the computation as a routine. It doesn't wait for the result:
// ShowAdvice looks in each frame whether it is done and then replaces the text.
void StreetRaceManager::AskForAdvice() {
	Node& panel =
		AllodolaUI::Panel(hud->node(), "Maestro_assetto", {0.01f, 0.36f, 0.43f, 0.74f}, {0.03f, 0.03f, 0.04f, 0.82f})
			.node();
	advisorText = AllodolaUI::Label(panel, "Testo", "Il Maestro prova le primarie al simulatore…", 17,
									{0.03f, 0.03f, 0.97f, 0.97f}, TextAnchor::UpperLeft);
	advisor = std::make_unique<RaceSetupAdvisor>();
	const TrackPtr coastTrack = course.coast ? course.track : nullptr;
	Run(advisor->Compute({race, main, Player()->owned, playerState, db, coastTrack}));
}

void StreetRaceManager::ReportBrokenEngine() const {
	if (const auto route = RepairGuide::ForFailure(Player()->owned->Failure()))
		MaestroAdviceCenter::Post("Motore guasto: torna in officina a ripararlo", "Gara", &*route);
}

// Physics step

void StreetRaceManager::OnFixedStep() {
	// The code below takes the player from the riders, so nothing can run until they have been
	// added.
	if (riders.empty()) return;
	const float dt = Clock::FixedStep();
	const bool started = state != State::Countdown;
	if (!SetupOpen()) // until then the rivals idle in neutral
		for (const auto& brain : brains) brain->Step(dt, started, elapsed);
	if (testDrive) testDrive->Drive(dt, started, elapsed);

	AllodolaRoadController& player = *Player();
	player.orders.holdStart = !started;
	// Full brakes while he prepares, a gentle stop once he or the race is done, otherwise none.
	// This has to be set before BrakeAssist is called, which returns 0 when these brakes are on.
	player.orders.onlyBrakes = SetupOpen() ? 1 : player.finished || state == State::Finished ? BrakesToAStand() : 0;
	player.orders.brakeAssist = BrakeAssist();
	for (const auto& rider : riders) StepRider(*rider, dt);
	// A second loop, so that the snapshots are taken when every rider has finished this step. The
	// drag timing comes later still, because it corrects finishes noted in StepRider.
	for (const auto& rider : riders) rider->SnapshotPhysics();
	if (testDrive) testDrive->Record(dt, started);
	if (IsDrag()) TimeDragRace(dt);
	if (state == State::Running) rumble.Step(dt, player);
}

/// For who is done. Harder braking would jolt his frame and bend a tired one; the faster he is, the more the air does.
float StreetRaceManager::BrakesToAStand() const {
	// With a disc factor of 1 he brakes with 0.5 up to 100 km/h and with 0.25 at 200. A front
	// brake factor of 2 halves both. The lower limit of 1 km/h avoids a division by zero at a
	// standstill.
	constexpr float Most = 0.5f, FromKmh = 100;
	const AllodolaRoadController& player = *Player();
	const float disc = std::max(1.0f, player.dyn->externalFrontBrakeFactor);
	return Most / disc * std::min(1.0f, FromKmh / std::max(player.SpeedKmh(), 1.0f));
}

/// Slows a player down who has asked for help and comes too fast towards a bend.
float StreetRaceManager::BrakeAssist() const {
	constexpr float LookAheadM = 120, Margin = 1.1f, Deceleration = 4, FullAtMs = 2.5f; // too fast by so much
	const AllodolaRoadController& player = *Player();
	if (state == State::Countdown || IsDrag() || player.orders.autopilot || player.orders.onlyBrakes > 0 ||
		player.ride.crashed || !SteerSettings::Assist())
		return 0;
	const VehicleDynamicsController& dynamics = *player.dyn;
	// The highest speed from which the bends within the next 120 m can still be taken, given the
	// grip, the margin and the assumed braking.
	const float allowed =
		course.track->AllowedSpeed(dynamics.positionM, LookAheadM, dynamics.v->tractionMu, Margin, Deceleration);
	// If 20 m/s are allowed, 21.25 gives half braking and 22.5 or more gives full. Below the
	// allowed speed the value is negative and becomes 0.
	return Clamp01((dynamics.speedMs - allowed) / FullAtMs);
}

// Called in each countdown step before the rider is stepped. Rivals get both brakes fully on; so
// does the player until he has jumped the start, after which his brakes are left to him.
void StreetRaceManager::HoldAtStart(AllodolaRoadController& rider) {
	if (!rider.isAI) {
		NoteFalseStart(rider);
		if (jumpStart) return; // he rolls
	}
	rider.dyn->input.brakeFront = rider.dyn->input.brakeRear = 1;
}

void StreetRaceManager::NoteFalseStart(const AllodolaRoadController& player) {
	constexpr float LeverReleased = 0.4f;
	const VehicleDynamicsController& dynamics = *player.dyn;
	// The clutch input is high with the lever pulled. In gear with the engine running, 0.3 counts
	// as let go and 0.5 doesn't; in neutral he may release it freely.
	const bool letsGo = dynamics.gear != 0 && dynamics.input.clutch < LeverReleased && dynamics.engineOn;
	// With the clutch help the lever stays above that. On the strip the timing sees him roll.
	const bool rolls = !IsDrag() && dynamics.positionM > DragTiming::RolloutM;
	// Once noted, a false start isn't looked at again. Otherwise the penalty would grow by a
	// second in each physics step of the countdown.
	if (jumpStart || (!letsGo && !rolls)) return;
	jumpStart = true;
	if (IsDrag())
		return hud->Message("LUCE ROSSA: frizione lasciata prima del verde, partenza anticipata = squalifica", 4);
	penaltyS += 1;
	hud->Message("FALSA PARTENZA: frizione lasciata prima del VIA (+1 s)", 3);
}

void StreetRaceManager::StepRider(AllodolaRoadController& rider, float dt) {
	VehicleDynamicsController& dynamics = *rider.dyn;
	if (state == State::Countdown) HoldAtStart(rider);
	// Slope and curvature are taken where the rider stands before the step, and must be set before
	// it because the step rides on them.
	dynamics.gradeRad = course.track->GradeRad(dynamics.positionM);
	rider.road.trackCurvature = course.track->CurvatureAt(dynamics.positionM);
	rider.Step(dt);

	// Checked with the position after the step. The finished flag keeps the first crossing, so
	// riding on past the line doesn't move the time.
	if (state != State::Running || rider.finished || dynamics.positionM < course.track->finishM) return;
	rider.finished = true;
	// Elapsed advances once a frame, not in the physics step, so this time is as fine as the
	// frames. In a drag race TimeDragRace replaces it with the measured one.
	rider.finishTime = elapsed;
	if (rider.isAI) return;
	// Crossing after 42.3 s with one second of penalty gives 43.3 s.
	rider.finishTime += penaltyS;
	trapKmh = rider.SpeedKmh();
}

void StreetRaceManager::TimeDragRace(float dt) {
	using Phase = DragTiming::Phase;
	const Phase phase = state == State::Countdown ? Phase::BeforeGreen
						: state == State::Running ? Phase::Running
												  : Phase::Over;
	timing.Step(dt, phase, *course.track, course.strip.Get(),
				[this](const std::string& text, float seconds) { hud->Message(text, seconds); });
	for (const auto& rider : riders) {
		const DragRun* run = timing.Run(*rider);
		// A negative time means that the timing has no finish for him yet. Until it has one, the
		// time from StepRider stands.
		if (!rider->finished || run->tFinish < 0) continue;
		rider->finishTime = run->tFinish;
		if (!rider->isAI) trapKmh = run->trapKmh;
	}
}

// Frame

void StreetRaceManager::OnFrame() {
	if (riders.empty()) return;
	// Comes before everything else and ends the frame. It may run in several frames and again in
	// OnQuit, which BookRide allows for.
	if (Loop::QuitRequested()) return BookRide();        // before the career is saved and copied for the last time
	const bool covered = SceneTransitionManager::Busy(); // nobody sees the lights, and no scene can be changed to
	if (!covered && (LeavesByEscape() || LeavesByPad())) return;
	const float dt = Clock::FrameTime();
	if (course.strip && state == State::Countdown) course.strip->ShowHud(!SetupOpen()); // the lights lie over the panel
	// While the setup panel is open neither branch below runs, so the countdown stands still and
	// starts only when he is ready.
	if (SetupOpen())
		hud->countdownText->SetText("");
	else if (state == State::Running)
		RunRace(dt);
	else if (state == State::Countdown && !covered)
		CountDown(dt);

	const AllodolaRoadController& player = *Player();
	if (camera->pov) {
		constexpr float PromptsS = 6; // for which the controls stay on screen, and until he has found the gears
		hud->SetPovMode(false, elapsed > PromptsS && player.dyn->gear > 0);
		hud->SetCompact(player.dyn->gear, player.diag->thermal.chtC, player.ride.stressThermal > 0.6f);
	}
	ShowAdvice();
	// The pad's button that confirms a selection is also the throttle.
	if (state != State::Finished && !SetupOpen() && CrossPlatformInputAndUIAdapter::I().Scheme == InputScheme::Gamepad)
		PadUI::ClearSelection();
	ShowStandings();
	cockpit->RunEngine();
	for (const auto& rider : riders)
		if (rider->isAI) SoundEngine(*rider);
}

// The first press only arms the exit. Presses at 10 s and 12.5 s leave; at 10 s and 13.5 s the
// second counts as a new first one. Unscaled time keeps the interval right even when the game's
// time is slowed.
bool StreetRaceManager::LeavesByEscape() {
	constexpr double AgainWithinS = 3;
	if (!Input::KeyPressed("escape")) return false;
	if (Clock::UnscaledTime() - escT < AgainWithinS) {
		LeaveToWorkshop();
		return true;
	}
	escT = Clock::UnscaledTime();
	hud->Message("Premi ancora ESC per tornare in officina", float(AgainWithinS));
	return false;
}

/// Holding Start, which pressed shortly kicks the engine. The player may have put other controls there.
bool StreetRaceManager::LeavesByPad() {
	constexpr float HintAfterS = 0.5f, LeaveAfterS = 2;
	const Input::Device* pad = Input::Gamepad();
	const auto atRest = [](const char* action) {
		return CrossPlatformInputAndUIAdapter::I().Find(action)->Value() < 0.1f;
	};
	// Only a hold with the other riding controls at rest counts, so that Start used together with
	// them while riding doesn't end the race.
	const bool asks =
		pad && pad->Find("start")->Held() &&
		std::ranges::all_of(std::array{"Gas", "Freno", "Freno posteriore", "Frizione", "Impennata"}, atRest);
	// Adds up the time held and falls back to 0 as soon as the condition fails. The old value is
	// kept to see which mark was passed in this frame: going from 0.49 to 0.51 shows the hint
	// once, from 1.99 to 2.01 leaves once.
	const float before = std::exchange(padStartS, asks ? padStartS + Clock::UnscaledFrameTime() : 0);
	const auto passes = [&](float mark) { return before < mark && padStartS >= mark; };
	if (passes(HintAfterS)) hud->Message("Tieni premuto Start per tornare in officina", LeaveAfterS - HintAfterS);
	if (!passes(LeaveAfterS)) return false;
	LeaveToWorkshop();
	return true;
}

void StreetRaceManager::CountDown(float dt) {
	if (tree) {
		hud->countdownText->SetText("");
		if (tree->TreeUpdate(dt, false, *course.strip, timing, riders)) Go();
	} else if (countdown->Update(dt, *hud->countdownText)) {
		Go();
	}
}

// The clock restarts here, so times count from the green light, and the drag timing is told at the
// same moment.
void StreetRaceManager::Go() {
	state = State::Running;
	elapsed = 0;
	timing.Green();
}

// The clock moves first, so that the hint, the tree and the check for the end all see this frame's
// time. The last word of the countdown stays up for one second.
void StreetRaceManager::RunRace(float dt) {
	elapsed += dt;
	if (elapsed > 1) hud->countdownText->SetText("");
	HintToTuck();
	if (tree) tree->TreeUpdate(dt, true, *course.strip, timing, riders);
	if (IsOver(dt)) Finish();
}

/// Once an installation the player is told that he is faster lying low.
void StreetRaceManager::HintToTuck() {
	const AllodolaRoadController& player = *Player();
	const VehicleDynamicsController& dynamics = *player.dyn;
	const bool straightAndFast = player.SpeedKmh() > 90 && std::abs(player.ride.latAccel) < 2;
	if (tuckHintDone || !straightAndFast || dynamics.tuck01 >= 0.5f || dynamics.input.brakeFront >= 0.1f) return;
	// Set before the stored preference is read, so that this is looked up at most once in a race,
	// even if he has already had the hint on an earlier ride.
	tuckHintDone = true;
	if (Preferences::Int(TuckHintKey) != 0) return;
	Preferences::SetInt(TuckHintKey, 1);
	hud->TuckHint("Superati i 90 km/h abbassati in carena (Tuck / Levetta SX avanti) per ridurre l'attrito dell'aria e "
				  "raggiungere la velocità massima!",
				  7);
	MaestroAdviceCenter::Post(std::string(MaestroKnowledgeBase::Text("carena")), "Posizione in carena", nullptr);
}

bool StreetRaceManager::IsOver(float dt) {
	constexpr float WaitForOthersS = 20, LongestS = 300, LongestOnCoastS = 1800;
	const auto outOfIt = [](const AllodolaRoadController& rider) { return rider.ride.crashed && !rider.WillRecover(); };
	const AllodolaRoadController& player = *Player();
	// A failed engine alone doesn't end his race: he may still roll over the line, and is out only
	// when slower than 0.5 m/s.
	const bool brokenDown = player.dyn->thermo->failure != EngineFailure::None && player.dyn->speedMs < 0.5f;
	if (elapsed > (course.coast ? LongestOnCoastS : LongestS)) return true;
	// The waiting time below runs only while the player himself is done. If the last rival arrives
	// 8 s later the race ends then; if one is still riding, it ends after 20 s. A test run doesn't
	// wait at all.
	if (!player.finished && !brokenDown && !outOfIt(player)) return false;

	endTimer += dt;
	const bool othersDone = std::ranges::all_of(
		riders, [&](const auto& rider) { return !rider->isAI || rider->finished || outOfIt(*rider); });
	return othersDone || endTimer > WaitForOthersS || race->mode == RaceMode::TestAndTune;
}

// The text exists only if AskForAdvice has run, which also creates the advisor used here. The
// whole panel is hidden 2.5 s after the start, to clear the view.
void StreetRaceManager::ShowAdvice() {
	if (!advisorText) return;
	if (advisor->done) advisorText->SetText(advisor->text);
	const bool hidden = state == State::Finished || (state == State::Running && elapsed > 2.5f);
	advisorText->node().Parent()->SetActive(!hidden);
}

void StreetRaceManager::ShowStandings() {
	const AllodolaRoadController& player = *Player();
	// The penalty is already in the running time, so the display doesn't jump by it when he
	// crosses the line.
	const float time = state == State::Countdown ? 0 : player.finished ? player.finishTime : elapsed + penaltyS;
	hud->timerText->SetText(AllodolaUI::Num(time, "0.00") + " s");
	if (riders.size() >= 2)
		hud->positionText->SetText("Posizione " + std::to_string(RaceResults::Position(player, riders)) + "/" +
								   std::to_string(riders.size()));
	else
		hud->positionText->SetText(race->mode == RaceMode::TestAndTune ? "Test & Tune" : "");
}

// End

void StreetRaceManager::Finish() {
	// Reached from RunRace and from BookRide. The guard keeps the results from being recorded and
	// rewarded twice.
	if (state == State::Finished) return;
	state = State::Finished;
	const RaceResults results = RaceResults::Of(*race, riders, timing, RaceHooks::WalletActive());
	std::string primary;
	if (advisor && advisor->done)
		primary = "\nMaestro: primaria consigliata " + advisor->bestPrimary + ", velocità prevista " +
				  AllodolaUI::Num(advisor->topKmh, "0") + " km/h";
	hud->resultsText->SetText(results.Text(*race, timing, course.track->finishM, trapKmh, primary));
	MaestroAdviceCenter::Close(); // it would cover them
	hud->TuckHint("", 0);
	hud->resultsPanel->SetActive(true);
	// Goes on by itself over the next frames; the booking below doesn't wait for it.
	Run(OfferWaysOn());

	// Tells BookRide that the ride's wear has been dealt with here. Saving comes last, so that it
	// includes both the persisted scooter and the recorded results.
	resultsShown = true;
	Player()->PersistAfterRace();
	results.Record(*race, *Player(), *this);
	WorkshopSaveSystem::SaveAll();
}

/// Who has just won still holds the throttle, which is the pad's button that confirms: at first nothing can be pressed.
/// With a broken engine another race would cost its fee and end where it starts, with a bent frame the jig's money.
Routine StreetRaceManager::OfferWaysOn() {
	hud->retryBtn->SetInteractable(false);
	hud->resultsWorkshopBtn->SetInteractable(false);
	co_await Seconds(1);
	// Judged after the pause, when Finish has already persisted the ride, so damage from this very
	// race counts. The way to the workshop opens in any case, or he would be stuck with a broken
	// scooter.
	const bool canRace = Player()->owned->Failure() == EngineFailure::None &&
						 !FrameAlignmentJigSystem::MustStraighten(*playerState->chassis, *main);
	hud->retryBtn->SetInteractable(canRace);
	hud->resultsWorkshopBtn->SetInteractable(true);
	while (Player()->dyn->speedMs > 1) co_await NextFrame(); // until then he may be shifting down by B
	hud->resultsPanel->Get<Layer>()->ways = {"OfficinaRisultati"};
}

/// Whatever way he leaves by. Who has crossed the line keeps what he has won, whether he waits for the results or not;
/// until his time with its penalty has come a rival can still pass him. Who is still preparing gets his fee back.
void StreetRaceManager::BookRide() {
	// Crossing at 40 s with a penalty of 1 s gives 41: leaving at 40.5 books no result, leaving at
	// 41 does.
	if (state == State::Running && Player()->finished && elapsed >= Player()->finishTime) Finish();
	// Taking the flag and clearing it in one go pays the fee back once, however often this is
	// called.
	if (SetupOpen() && std::exchange(feePaid, false)) main->Earn(race->entryFee, "iscrizione restituita");
	// The scene stays for a moment under its curtain: nothing may be booked in it any more.
	state = State::Finished;
	// Skipped if Finish has just run or an earlier call has done it; otherwise the scooter keeps
	// the wear of a ride broken off.
	if (!std::exchange(resultsShown, true)) Player()->PersistAfterRace();
}

void StreetRaceManager::OnQuit() {
	if (riders.empty()) return;
	BookRide();
	SaveGameSystem::Save(false, "fine gara");
}

// Booking comes first because it may still finish the race, and the last result is read
// afterwards. If there is none, the race's name is passed on instead.
void StreetRaceManager::LeaveToWorkshop() {
	BookRide();
	const std::string last = WorkshopSaveSystem::Sim()->lastRaceResult;
	WorkshopSaveSystem::ReturnToWorkshop(last.empty() ? race->name : last);
}

// Picture

void StreetRaceManager::OnLateFrame() {
	if (riders.empty()) return;
	// The share of a physics step that has gone by since the last one: 0.013 s into a step of 0.02
	// s gives 0.65. Views and camera get the same value, otherwise the scooter would tremble in
	// the picture.
	const float alpha = Clamp01(float(Clock::GameTime() - Clock::FixedTime()) / Clock::FixedStep());
	for (RiderView& view : views) view.Place(course, alpha, Clock::FrameTime());
	camera->Update(*Player(), course, alpha, Clock::FrameTime());
}

} // namespace Torvella::AllodolaSim
