#pragma once

#include "data/career/career.h"
#include "engine/render/camera.h"
#include "simulation/riding/vehicle_dynamics.h"
#include "ui_input/input/mobile_input.h"
#include "visuals/scooter/vehicle_visual.h"

namespace Torvella {

enum class TrackMode { Drag, Wheelie, TopSpeed };
enum class RunState { Staging, Countdown, Running, Finished };
namespace EnumUtil {
template <>
struct Names<TrackMode> {
	static constexpr std::string_view list[] = {"Drag", "Wheelie", "TopSpeed"};
};
} // namespace EnumUtil

/// A straight strip on which the player runs against the clock: a quarter mile from the lights, with a ghost of his
/// best run beside him; a wheelie, scored by its balance; or as fast as the vehicle goes. The best is kept in the
/// career.
///
///     track = OfflineTestTrackManager::Begin(parent, {career, vehicle, TrackMode::Drag, controls, camera});
///     track->StartCountdown();
///     …
///     track->Dispose();
class OfflineTestTrackManager final : public Engine::Component {
public:
	static constexpr float DragLength = 402.34f; // m, a quarter mile
	static constexpr float TrackLength = 1400;   // m, of the painted strip
	static constexpr float LastMetre = 1380;     // here the other runs end

	struct Rider {
		SavePtr save;
		OwnedVehiclePtr ov;
		TrackMode mode = TrackMode::Drag;
		Engine::Handle<MobileInputController> input;
		Engine::Handle<Engine::Camera> cam;
	};
	static OfflineTestTrackManager& Begin(Engine::Node& parent, const Rider& rider);
	void StartCountdown();
	void Restart();
	void RequestShift(int direction); // +1 up, -1 down
	void Dispose();                   // the strip and this component are gone then

	std::string Key() const { return Key(*rider.ov, rider.mode); }
	static std::string Key(const OwnedVehicle& owned, TrackMode mode); // of its record in the career

	// What the display shows.
	RunState state = RunState::Staging;
	Engine::Handle<VehicleDynamicsController> dyn;
	bool launchAssist = true; // slips the clutch at the start
	float elapsed = 0;        // s since the green light
	int lights = 0;           // 1 to 3 amber ones, 4 = green
	std::string message;      // Italian; empty = none
	float reaction = 0;       // s; 0 = not moved yet
	float trapKmh = 0;        // at the finish of a quarter mile
	float t60 = 0, t100 = 0;  // s to 60 and 100 km/h; 0 = not reached
	bool newRecord = false, falseStart = false;

	void OnFixedStep() override;
	void OnFrame() override;

private:
	void BuildTrack();
	void SpawnVehicle();
	void RideIt();
	float AssistedClutch(float lever) const;
	void UpdateCountdown();
	void UpdateRun();
	void UpdateTimes();
	void Finish(const std::string& text);
	void FinishDrag();
	void FinishWheelie();
	void MoveVehicle();
	void UpdateGhost();
	void UpdateCamera();
	void Shake() const;

	Rider rider;
	Engine::Handle<VehicleVisual> visual;
	std::shared_ptr<BestTimeRecord> record; // as it was when the track began; null = none
	Engine::Handle<Engine::Node> ghost;
	std::string_view breakage;        // what broke in this run; empty = nothing
	std::vector<GhostSample> samples; // of this run
	float ghostSample = 0;            // s to the next one
	float countdownT = 0, greenDelay = 0;
	double greenTime = 0; // game time
};

} // namespace Torvella
