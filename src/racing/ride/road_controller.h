#pragma once

#include <functional>

#include "coast/track/track_path.h"
#include "data/career/save_slots.h"
#include "data/career/workshop_state.h"
#include "engine/core/event.h"
#include "simulation/riding/chassis.h"
#include "simulation/riding/clutch_band.h"
#include "simulation/riding/vehicle_dynamics.h"
#include "simulation/running/engine_diagnostics.h"
#include "ui_input/input/input_adapter.h"

namespace Torvella {
class VehicleVisual;
}

namespace Torvella::AllodolaSim {

/// One rider on the road, the player or an AI rider: what his hands do, the scooter's physics, lateral motion,
/// surfaces, crashes. It draws nothing and needs no picture.
///
///     auto& rider = node.Add<AllodolaRoadController>();
///     rider.Setup(career, scooter, state, database, false); // once
///     rider.ResetAt(0);
///     rider.Step(dt);            // every physics step, after the orders and the road were set
///     rider.SnapshotPhysics();   // after all riders have stepped
///     rider.RenderState(alpha);  // every frame, for drawing
class AllodolaRoadController final : public Engine::Component {
public:
	static constexpr float RecoverDelay = 1.5f; // s from a crash to the recovery
	static constexpr float TuckManualKmh = 80, TuckAutoKmh = 100;

	void Setup(SavePtr career, OwnedVehiclePtr scooter, StatePtr workshop, DatabasePtr database, bool ai);
	void ResetAt(float s); // on the road at that arc length, with the engine running
	enum class TirePressure { Stored, Standard };
	void RefreshTires(TirePressure pressure = TirePressure::Stored); // after a change of pressure
	void Step(float dt);
	void SnapshotPhysics();
	struct Pose {
		float s = 0, lateral = 0;    // m, from the centre line
		float heading = 0, lean = 0; // rad, relative to the road, positive to the right
	};
	Pose RenderState(float alpha) const; // between the last two snapshots, 0..1

	/// "crash", "recover", "stall", "backfire", "seize", "kick", "kick_fail", "kick_gear", "clunk", "cross_broken",
	/// "clutch_mode", "camera", "plug", "chassis_flex", "chassis_crack".
	Engine::Event<const std::string&> OnEvent;
	void Emit(const std::string& event) { OnEvent(event); }

	// Hands and feet.
	/// Moves throttle and clutch as the player's controls ask. `Step` does it; checks and scripts call it themselves.
	void ApplyRiderInput(float dt, float throttle, bool clutchHeld, bool analogHeld = false, float analogLever = 0);
	/// +1 or -1. Without the clutch it wears the cross shaft, and a broken one drops into neutral. False = no new gear.
	bool RequestShift(int direction);
	bool Kickstart(); // true = it has started the engine
	int GearCount() const;
	float OverallRatio(int gear) const; // engine to rear wheel; 0 in neutral
	float WheelRpm(int gear) const;     // at which the rear wheel would turn the engine

	void StepLateral(float dt); // steers, leans and slides; part of `Step`

	// Falls.
	void Crash(const std::string& reason); // Italian
	void Recover();
	bool WillRecover() const;
	/// Writes distance, wear and heat back to scooter and workshop. Once, when the race ends or is left.
	void PersistAfterRace();

	float SpeedKmh() const;
	static float SurfaceGrip(TrackSurface surface); // for cornering, 0..1

	// Who rides what. Set by `Setup`.
	std::string riderName = "Tu";
	bool isAI = false;
	SavePtr save; // a throw-away one for AI riders
	OwnedVehiclePtr owned;
	StatePtr state; // may be null
	BuildPtr build; // null = the catalogue doesn't know the scooter: nothing moves
	ClutchBand band;
	Engine::Handle<VehicleDynamicsController> dyn; // on the same node
	std::shared_ptr<EngineDiagnosticsAndFailureSystem> diag;
	ChassisSetup chassisSetup;
	float primaryRatio = 0;
	std::string primaryLabel;             // its teeth, or "di serie"
	Engine::Handle<VehicleVisual> visual; // set by the race; may be empty

	/// What the race asks of the rider.
	struct Orders {
		bool holdStart = false; // before the start: the automatic gearbox holds the clutch
		float onlyBrakes = 0;   // above 0 the player's controls are dropped, and he holds both brakes so hard, 0..1
		float brakeAssist = 0;  // 0..1
		ClutchMode clutchMode = ClutchMode::Manual;
		bool autoGearbox = false;
		std::function<float(int gear)> upshiftRpm; // of the automatic gearbox
		bool autopilot = false;                    // an AI brain rides the player's scooter
		bool scriptedHuman = false;                // a development script writes the player's controls
	} orders;

	/// The road under the rider. Set by the race before each step.
	struct Road {
		using SurfaceQuery = std::function<TrackSurface(float s, float lateral, std::string& wallName)>;
		float trackCurvature = 0;                              // 1/m, positive to the right
		float lane = 0;                                        // m from the centre line, positive to the right
		bool lateralEnabled = false;                           // he steers; otherwise he keeps his lane
		float halfRoad = 4, curbWidth = 0.6f, gravelWidth = 3; // m; the second lies within the first
		SurfaceQuery surfaceQuery;                             // in place of those widths
	} road;

	/// What a step works out.
	struct Ride {
		float steerInput = 0;              // shaped, about -1..1
		float lateralM = 0;                // from the lane
		float headingRad = 0, leanRad = 0; // relative to the road
		float latAccel = 0;                // m/s²
		float kAct = 0;                    // curvature that he leans for, 1/m; his path is ahead of it
		TrackSurface surface = TrackSurface::Asphalt;
		float surfaceGripLong = 1;                                    // for driving and braking
		float lever = 0;                                              // clutch, 1 = pulled
		bool assistActive = false;                                    // the clutch was dosed for him
		float clutchSlipPct = 0;                                      // %
		float stressClutch = 0, stressGearbox = 0, stressThermal = 0; // 0..1
		bool tuck = false;                                            // he lies low, or is about to
		bool crashed = false;
		std::string crashReason; // Italian
		int recoveries = 0;
	} ride;

	// Set by the race when he crosses the line.
	bool finished = false;
	float finishTime = 0; // s

	std::unique_ptr<ChassisDynamics> chassisDyn;

	AllodolaRoadController();
	~AllodolaRoadController() override;
	void OnFrame() override; // reads the player's controls

private:
	void ReadPlayerInput(float dt);

	// A step.
	void RiseAfterFall(float dt);
	void SetControls(float dt);
	void LimitWheelie();
	void TuckIn();
	void FollowRoad(float dt);
	void WatchEngine(float dt, bool ranBefore);
	void FallWhenItMust(float dt);
	void WearScooter(float dt);
	void ShowStress();

	void LeanWithRoad(float dt);
	void Slide(float dt, float& curvature, float mostMs2);
	void TouchSurface();
	void OnChassis(std::string_view event);
	bool LeavesTraces() const { return state && !isAI; } // on the player's scooter

	struct Hidden;
	std::unique_ptr<Hidden> hidden;
};

} // namespace Torvella::AllodolaSim
