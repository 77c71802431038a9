#pragma once

#include "workshop_scene/lift/engine_mounting/control_cables.h"
#include "workshop_scene/lift/engine_mounting/frame_engine_block.h"
#include "workshop_scene/lift/lift_station.h"

namespace Torvella {

/// Hangs the engine back into the scooter's frame. The player brings the block to the swing arm's pivot, turns it until
/// the shock absorber's hole lines up, tightens three bolts, connects three cables and mounts the exhaust.
class FrameEngineMounter final : public LiftStation {
public:
	static bool CanOffer(const DetailedVehicleView* view); // the block is off
	/// Returns why it can't begin, in Italian; empty = it has begun. `di` may be null.
	static std::string Open(DetailedVehicleView& view, Engine::Camera& camera, DirectInteraction* di);
	void Close(); // what has been done stays done

	enum class Phase { Pivot, Rotate, Bolts, Done };
	Phase phase = Phase::Pivot;
	FrameEngineBlock block;
	std::vector<std::string> exhaustParts{"ALD_collettore_scarico", "ALD_marmitta", "ALD_terminale_scarico"};
	std::vector<CableLink> cables;

	// The last steps.
	std::vector<std::string> Bolts() const;
	std::vector<std::string> ExhaustBolts() const;
	bool BoltOk(const std::string& fastener) const;
	void Tighten(const std::string& fastener); // to its torque
	void ConnectCable(CableLink& cable);
	void MountExhaust();
	bool ExhaustMounted() const;
	bool BoltsAllOk() const;
	bool CablesAllOk() const;
	bool AllExhaustBoltsOk() const;
	bool AllDone() const;

	void OnFrame() override;
	void OnGui() override;
	void OnDestroy() override;

private:
	static constexpr float ToleranceMm = 1; // of the shock absorber's hole
	std::string Begin(DetailedVehicleView& view, Engine::Camera& camera, DirectInteraction* di);
	void Say(const std::string& text) { LiftStation::Say(text, 5); }

	// The way of the block.
	void MoveEngine(Engine::Vec2 pixel, Engine::Vec2 by);
	void TurnEngine(float degrees);
	Engine::Routine GlideToPivot();
	Engine::Routine GlideToLock();
	void EnterBolts();
	Engine::Routine CloseLater();
	Engine::Routine RevealCable(size_t cable);
	void ClearCables();

	void AddMarker(Engine::Vec3 place, float diameter, std::string_view material, std::string_view name);
	void ClearMarkers();

	// Hands and screen (mounting_controls.cpp).
	enum class Drag { None, Move, Rotate, Orbit, Blocked };
	void UpdateCamera();
	void ReadInput();
	void ReadFinger(Engine::Vec2 at);
	void Orbit(Engine::Vec2 pixels);
	void SetDistance(float metres);
	void DrawTargets() const;
	void DrawChecklist();
	void DrawGauge();
	void DrawSteps();

	float theta = 0; // degrees about the pivot, away from the block's place
	bool gliding = false;
	bool installed = false; // by this mounting
	std::vector<Engine::Handle<Engine::Node>> markers;
	Engine::Handle<Engine::Node> shockMarker; // follows the block

	Drag drag = Drag::None;
	Engine::Vec2 lastPos{0};  // pixels
	float lastPinch = 0;      // pixels between two fingers; 0 = there is none or one
	float yaw = 0, pitch = 0; // degrees; of the eye, seen from what it looks at
	float dist = 1.3f;        // m
};

} // namespace Torvella
