/*
 * Runs a test on a straight strip through four states: Staging, Countdown, Running and Finished.
 * The vehicle controller does the physics; in each frame OnFrame hands it the player's controls,
 * moves the state on from the position and speed it reports, and then places vehicle, ghost and
 * camera. Begin has to come first, since it makes the scene and the controller that the rest read.
 * Restart leads back to Staging, and the finishing methods word the result, store a beaten best
 * and save the career.
 */
#include "classic/track/offline_test_track.h"

#include "data/career/career_file.h"
#include "engine/core/clock.h"
#include "engine/core/format.h"
#include "engine/core/random.h"
#include "engine/render/environment.h"
#include "ui_input/input/haptics.h"

namespace Torvella {

using namespace Engine;

OfflineTestTrackManager& OfflineTestTrackManager::Begin(Node& parent, const Rider& rider) {
	auto& track = Node::Create("TestTrack", &parent).Add<OfflineTestTrackManager>();
	// The rider goes in first: BuildTrack sets up his camera, and SpawnVehicle needs his vehicle,
	// career and mode. Restart comes last because it uses dyn, which SpawnVehicle makes.
	track.rider = rider;
	track.BuildTrack();
	track.SpawnVehicle();
	track.Restart();
	return track;
}

void OfflineTestTrackManager::Dispose() {
	// The fog belongs to the current environment and not to this node, so destroying the node
	// alone would leave it on.
	Environment::Current().fog = Environment::Fog::Off;
	node().Destroy();
}

std::string OfflineTestTrackManager::Key(const OwnedVehicle& owned, TrackMode mode) {
	// A uid of abc gives abc|Drag, so each vehicle has its own record in a mode. Saved records are
	// found by this text; a changed mode name or separator would lose them.
	return owned.uid + "|" + std::string(EnumUtil::Name(mode));
}

// A run

void OfflineTestTrackManager::Restart() {
	dyn->ResetRun(0);
	dyn->simulate = true;
	state = RunState::Staging;
	// For reaction, t60 and t100 zero means not reached yet. For ghostSample it makes the first
	// sample due at once.
	elapsed = reaction = trapKmh = t60 = t100 = ghostSample = 0;
	lights = 0;
	newRecord = falseStart = false;
	breakage = {};
	samples.clear();
	message = rider.ov->Failure() == EngineFailure::None ? "In folle. Frizione, inserisci la 1a e preparati."
														 : "Motore fuori uso: riparalo/sostituiscilo in officina.";
}

void OfflineTestTrackManager::StartCountdown() {
	constexpr float AmberS = 3;
	// Returning here, before the message is cleared, leaves the hint on the display.
	if (state != RunState::Staging || rider.ov->Failure() != EngineFailure::None) return;
	state = RunState::Countdown;
	countdownT = 0;
	lights = 0;
	message.clear();
	// The ambers light at 0, 1 and 2 s, and green follows 3.4 to 4.1 s after the start, so it
	// cannot be met by counting.
	greenDelay = AmberS + Random::Shared().Range(0.4f, 1.1f);
}

void OfflineTestTrackManager::RequestShift(int direction) {
	if (dyn) dyn->RequestShift(direction);
}

/// The vehicle takes several steps in a frame, and only one of them tells that the engine has broken.
void OfflineTestTrackManager::OnFixedStep() {
	// Kept until Restart, so that UpdateRun still finds it in the next frame when a later step has
	// replaced lastEvent.
	if (dyn && dyn->lastEvent.failure) breakage = dyn->lastEvent.message;
}

void OfflineTestTrackManager::OnFrame() {
	if (!dyn) return;
	RideIt();
	// Tested before the countdown, so the frame that turns the light green does not add its own
	// time to the run.
	if (state == RunState::Running) UpdateRun();
	if (state == RunState::Countdown) UpdateCountdown();
	MoveVehicle();
	UpdateGhost();
	UpdateCamera();
	Shake();
}

void OfflineTestTrackManager::RideIt() {
	const VehicleInput& hands = rider.input->output;
	dyn->input.throttle = hands.throttle;
	dyn->input.brakeFront = hands.brakeFront;
	dyn->input.brakeRear = hands.brakeRear;
	dyn->input.pull = hands.pull;
	dyn->input.clutch = AssistedClutch(hands.clutch);
}

/// Holds the lever in at low revs and lets it out as they climb.
float OfflineTestTrackManager::AssistedClutch(float lever) const {
	constexpr float RollingMs = 5;
	// With an idle of 1500 rpm the lever is held in up to 1725 rpm and is free from 3600; halfway,
	// at about 2660, it is held at 0.5. The larger value wins, so the player can pull the clutch
	// in further but not let it out sooner. From 5 m/s, or in neutral, his lever counts alone.
	if (!launchAssist || dyn->gear < 1 || dyn->speedMs >= RollingMs) return lever;
	const float idle = dyn->build->idleRpm;
	const float out = InverseLerp(1.15f * idle, 2.4f * idle, dyn->rpm);
	return std::max(lever, 1 - SmoothStep(0, 1, out));
}

void OfflineTestTrackManager::UpdateCountdown() {
	constexpr float JumpedM = 0.4f;
	countdownT += Clock::FrameTime();
	lights = countdownT >= greenDelay ? 4 : std::min(3, int(countdownT) + 1);
	// Creeping up to 0.4 m is forgiven. A false start does not stop the countdown; it is
	// remembered for the result.
	if (dyn->positionM > JumpedM && lights <= 3) falseStart = true;
	if (lights < 4) return;
	elapsed = 0;
	state = RunState::Running;
	greenTime = Clock::GameTime();
	message = falseStart ? "Falsa partenza (tempo non valido)" : "";
}

void OfflineTestTrackManager::UpdateTimes() {
	constexpr float SampleS = 0.1f;
	elapsed += Clock::FrameTime();
	// Time from green to the first frame above 0.3 m/s. It is taken from the game clock, while
	// elapsed adds up frame times.
	if (reaction <= 0 && dyn->speedMs > 0.3f) reaction = float(Clock::GameTime() - greenTime);
	if (t60 <= 0 && dyn->SpeedKmh() >= 60) t60 = elapsed;
	if (t100 <= 0 && dyn->SpeedKmh() >= 100) t100 = elapsed;
	// After the first sample the next ones lie at least 0.1 s apart, on whole frames: at 50 frames
	// a second about every fifth. UpdateGhost fills in between them.
	ghostSample -= Clock::FrameTime();
	if (ghostSample > 0) return;
	samples.push_back({elapsed, dyn->positionM});
	ghostSample = SampleS;
}

void OfflineTestTrackManager::UpdateRun() {
	constexpr float LongestS = 180, WheelieS = 0.5f;
	UpdateTimes();
	// Looked at before the mode's own finish, so a run in which the engine breaks cannot set a
	// best.
	if (!breakage.empty()) {
		Finish(std::string(breakage) + "!");
		return HapticFeedbackEngine::Crash();
	}
	const WheeliePhysicsSolver& wheelie = *dyn->wheelie;
	const bool atEnd = dyn->positionM >= LastMetre;
	switch (rider.mode) {
	case TrackMode::TopSpeed:
		if (atEnd) Finish("Velocita' massima: " + Number(dyn->topSpeedKmh, "0") + " km/h");
		break;
	case TrackMode::Wheelie:
		// A crash is tested first and ends the run without storing a score. Otherwise the run ends
		// when the wheel comes down after more than 0.5 s; a shorter hop lets the player try
		// again.
		if (wheelie.crashed) {
			Finish("Ribaltato! Punteggio 0");
			HapticFeedbackEngine::Crash();
		} else if (atEnd || (wheelie.wheelieTimeS > WheelieS && !wheelie.active)) {
			FinishWheelie();
		}
		break;
	case TrackMode::Drag:
		if (dyn->positionM >= DragLength) FinishDrag();
		break;
	}
	if (elapsed > LongestS) Finish("Tempo scaduto");
}

// Its end

void OfflineTestTrackManager::Finish(const std::string& text) {
	message = text;
	state = RunState::Finished;
	// A best has to be in the career before this call, which is why the finishing methods store it
	// first and call Finish last.
	EncryptedLocalSaveManager::Save(rider.save);
}

void OfflineTestTrackManager::FinishDrag() {
	trapKmh = dyn->SpeedKmh();
	std::string text = "1/4 di miglio: " + Number(elapsed, "0.00") + " s @ " + Number(trapKmh, "0") + " km/h";
	if (t100 > 0) text += "  |  0-100: " + Number(t100, "0.00") + " s";
	// The time is still shown, but a false start neither creates nor changes a record.
	if (falseStart) return Finish(text);

	std::shared_ptr<BestTimeRecord> best = rider.save->GetRecord(Key());
	if (!best) {
		best = std::make_shared<BestTimeRecord>();
		best->key = Key();
		best->vehicleUid = rider.ov->uid;
		best->mode = EnumUtil::Name(rider.mode);
		rider.save->records.push_back(best);
	}
	// An equal time does not replace the record. Time, speed, reaction and ghost are replaced
	// together, so they stem from the same run.
	if (elapsed < best->timeS) {
		best->timeS = elapsed;
		best->trapKmh = trapKmh;
		best->reactionS = reaction;
		best->ghost = samples;
		newRecord = true;
		text += "  NUOVO RECORD!";
	}
	Finish(text);
}

void OfflineTestTrackManager::FinishWheelie() {
	const WheeliePhysicsSolver& wheelie = *dyn->wheelie;
	const float score = wheelie.Score();
	std::string text = "Impennata: " + Number(wheelie.wheelieDistanceM, "0") + " m, in equilibrio " +
					   Number(wheelie.balanceTimeS, "0.0") + " s, max " + Number(wheelie.maxAngleDeg, "0") +
					   " gradi. Punteggio " + Number(score, "0");
	// One best for the whole career, whatever the vehicle, unlike the drag times, which are kept
	// by vehicle.
	if (score > rider.save->bestWheelieScore) {
		rider.save->bestWheelieScore = score;
		newRecord = true;
		text += "  NUOVO RECORD!";
	}
	Finish(text);
}

// Called in each frame whatever the state, so the engine is felt while the vehicle still waits at
// the lights.
void OfflineTestTrackManager::Shake() const {
	using namespace HapticFeedbackEngine;
	const float throttle = rider.input->output.throttle;
	if (dyn->engineOn) EngineTick(Clamp01(dyn->rpm / dyn->build->redlineRpm), throttle);
	if (dyn->limiter && throttle > 0.5f) LimiterBuzz();
	if (dyn->popBangFlag) PopBang();
	if (dyn->wheelie->active) WheelieBalance(dyn->wheelie->InBalanceWindow());
}

} // namespace Torvella
