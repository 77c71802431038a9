#pragma once

#include "engine/render/camera.h"
#include "workshop_rules/session/workshop_session.h"
#include "workshop_scene/bench/stripped_scooter.h"

namespace Torvella {
class EngineVFXController;
class VehicleVisual;
} // namespace Torvella

namespace Torvella::AllodolaSim {

/// Builds the workshop as one sees it: the garage, its stations, the engine on its stand and the player's scooter on
/// the lift. While the dyno runs it turns wheel and roller.
class WorkshopSceneBootstrap final : public Engine::Component {
public:
	static inline Engine::Handle<WorkshopSceneBootstrap> Instance; // the running one
	/// The engine stand turns slowly by itself; the engine bench stops it while it works there.
	static inline bool RotorAutoSpin = true;

	Engine::Node* LiftAnchor() const { return liftAnchor.Get(); } // on the lift's top, along it; null = no lift
	// The player's scooter on the lift; null while there is none.
	VehicleVisual* Allodola() const { return allodola.Get(); }
	Engine::Node* AllodolaRoot() const; // what carries its body and wheels
	void SetAllodolaVisible(bool on);
	void SetDynoVisible(bool on); // it stands between the camera and a scooter that is worked on
	void RespawnAllodola();       // as it is now, after it has been taken apart or put together
	/// Gives any scooter its stored look. `visual` and `state` may be null: nothing happens.
	static void ApplyLook(VehicleVisual* visual, const SaveData& career, const OwnedVehicle* vehicle,
						  const AllodolaVehicleState* state);

	void OnCreate() override;
	void OnStart() override;
	void OnFrame() override;

private:
	void BuildEnvironment(Engine::Camera* camera); // the stations; the camera (may be null) is led to them
	void AddEngineSound() const;
	void AddEngineEffects();
	void RelocateStand() const;
	void SpawnAllodola();
	void FollowLook(const SessionPtr& session);
	void ShowLook();
	void TurnRoller(const WorkshopSession& session, float wheelOmega);

	Engine::Handle<Engine::Node> liftAnchor, dyno, dynoFooting, roller, engineStandRotor;
	float rollerAngle = 0; // degrees
	Engine::Handle<VehicleVisual> allodola;
	Engine::Handle<EngineVFXController> vfx;
	SessionPtr lookOf; // the session whose changes show on the scooter
	Engine::Subscription lookChanged;
	StrippedScooter stripped;
};

} // namespace Torvella::AllodolaSim
