#pragma once

#include "data/career/career.h"
#include "engine/render/environment.h"
#include "engine/render/light.h"
#include "ui_input/input/pad.h"
#include "workshop_scene/lift/direct_interaction.h"

namespace Torvella {

/// The room of the classic garage: the vehicle on its lift, and a camera that the player turns around it by dragging in
/// the middle of the screen. While its node is active the sun is dimmed. A scooter with a detailed model can be taken
/// apart there, see `BeginDirect`.
class Garage3DWorkspace final : public Engine::Component {
public:
	static Garage3DWorkspace& Build(Engine::Node& parent);
	void Attach(Engine::Camera& camera) { cam = camera; }
	void ShowVehicle(const VehiclePtr& vehicle, const OwnedVehiclePtr& owned);

	/// The player's hands on the scooter, until `direct` says that he has finished. False when it can't come apart.
	bool BeginDirect();
	Engine::Handle<DirectInteraction> direct;
	Engine::Handle<DetailedVehicleView> detailed; // null = the vehicle on the lift has no detailed model
	/// Are all parts on and tight? Else `reason` says what is missing, in Italian.
	bool Roadworthy(std::string& reason) const;

	// Parts go on and come off in one step (mounting.cpp). A refusal changes nothing and has an Italian reason, which
	// is empty otherwise. Whoever calls saves the career.
	static bool Install(SaveData& career, OwnedVehicle& owned, InventoryItem& item, std::string& reason);
	static bool Uninstall(SaveData& career, OwnedVehicle& owned, InventoryItem& item, std::string& reason);

	void OnEnable() override;
	void OnLateFrame() override;
	void OnDisable() override;

private:
	struct Ambient {
		Engine::Colour sky, equator, ground;
	};
	static Ambient AmbientNow();
	void BuildPlainRoom();
	void SetIndoor(bool on);
	void Turn();
	Engine::Vec3 Target() const;

	Engine::Handle<Engine::Node> vehicleAnchor;
	Engine::Handle<VehicleVisual> visual; // when there is no detailed model
	Engine::Vec3 liftTop{0}, liftAxis = Engine::Right;
	bool modelGarage = false; // the room's model, not one of boxes

	float yaw = 35, pitch = 14, dist = 4.2f; // of the camera: degrees, m
	Engine::Handle<Engine::Camera> cam;
	std::vector<PointerState> pointers;
	Engine::Vec2 lastPtr{0}; // pixels
	bool dragging = false;

	Engine::Handle<Engine::Light> sun;
	float sunIntensity = -1; // outdoors; -1 = not known yet
	Ambient outdoor, indoor;
};

} // namespace Torvella
