#pragma once

#include "data/career/career.h"
#include "data/career/workshop_records.h"
#include "data/rules/rule_database.h"
#include "engine/render/camera.h"

namespace Torvella {
class VehicleVisual;
}

namespace Torvella::AllodolaSim {

/// The garage in the evening sun: the player's scooter on a turntable, mirrored in the floor. One at a time.
///
///     HubShowroom& showroom = HubShowroom::Create();
///     showroom.SetVehicle(*data, &owned->disassembly, career, owned, *database); // again after each change
class HubShowroom final : public Engine::Component {
public:
	static HubShowroom& Create(); // uses the scene's main camera
	static HubShowroom* Instance();

	void SetVehicle(const VehicleData& data, const DisassemblyState* state, const SavePtr& save,
					const OwnedVehiclePtr& owned, const AllodolaSimDatabase& database);

	// The player's hands. Degrees; a zoom factor below 1 comes closer.
	void Rotate(float deg);
	void Tilt(float deg);
	void Zoom(float factor);
	void SetDragging(bool on);

	bool LowEnd() const; // the lowest preset of quality: fewer things, plainer light

	Engine::Handle<Engine::Node> Pivot;     // the turntable; its child "Ombre_contatto" are the scooter's shadows
	Engine::Handle<VehicleVisual> Allodola; // on it; empty without a scooter
	Engine::Handle<Engine::Camera> Cam;

	HubShowroom();
	~HubShowroom() override;
	void OnLateFrame() override;
	void OnDestroy() override;

private:
	struct State;
	std::unique_ptr<State> state;
};

} // namespace Torvella::AllodolaSim
