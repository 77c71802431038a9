#pragma once

#include "data/career/career.h"
#include "data/career/workshop_records.h"
#include "data/rules/rule_database.h"
#include "engine/render/camera.h"
#include "engine/ui/ui_transform.h"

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
	void RemoveVehicle(); // the turntable stays empty

	// The player's hands. Degrees; a zoom factor below 1 comes closer.
	void Rotate(float deg);
	void Tilt(float deg);
	void Zoom(float factor);
	void SetDragging(bool on);
	void EndDrag();

	bool LowEnd() const; // the lowest preset of quality: fewer things, plainer light

	Engine::Handle<Engine::Node> Pivot;     // the turntable; its child "Ombre_contatto" are the scooter's shadows
	Engine::Handle<VehicleVisual> Allodola; // on it; empty without a scooter
	Engine::Handle<Engine::Camera> Cam;

	// What the player sees. Rectangles in shares of the screen, from the lower left corner; all 0 when out of sight.
	Engine::Rect AllodolaScreenRect() const;
	Engine::Rect SignScreenRect() const;
	float FacingAngle() const; // degrees, 0 = the scooter looks at the camera, 180 = away from it
	bool RightSideVisible() const;
	float UserYaw() const; // degrees that the player has turned it
	bool PlanarReflection() const;
	float GroundGap = 0; // m between turntable and tyres

	// For tests and pictures: turned so and left there; or left alone for long.
	void TestSet(float yaw, float zoomFactor);
	void TestRelease();

	HubShowroom();
	~HubShowroom() override;
	void OnLateFrame() override;
	void OnDestroy() override;

private:
	void Build();
	Engine::Routine RenderProbeLater();
	struct State;
	std::unique_ptr<State> state;
};

} // namespace Torvella::AllodolaSim
