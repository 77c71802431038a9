#pragma once

#include <optional>

#include "workshop_scene/bench/bench_areas.h"
#include "workshop_scene/bench/bench_places.h"
#include "workshop_scene/camera_rig.h"

namespace Torvella::AllodolaSim {

/// Leads the workshop's camera for the engine bench: to an area, or close to the part that is worked on.
class BenchCamera {
public:
	enum class Shot {
		Seat,    // the part's place on the engine
		Trolley, // its loose copy
		Wrench   // the place from close by
	};

	explicit BenchCamera(const BenchPlaces& places) : places(places) {}
	void Start();                          // makes the point that the camera looks at
	Engine::Handle<WorkshopCameraRig> rig; // looked for while there is none

	void Take();                                                                         // the bench steers from now on
	void Release();                                                                      // the stations again
	void ShowArea(int area, const BenchAreas& areas, const VehicleBlueprint& blueprint); // at once, gliding
	void ShowPart(const PartNode& node, Shot shot, const VehicleBlueprint& blueprint, bool instant = false);
	void Stop() { t = -1; }
	void Tick(float dt); // s
	bool Settled() const { return t < 0; }

private:
	struct Pose {
		float yaw = 0, pitch = 0, distance = 1; // degrees, degrees, m
	};
	WorkshopCameraRig* Rig();
	void ShowScooter();
	Engine::Vec3 TrolleyDirection(Engine::Vec3 part) const;
	Engine::Vec3 SeatDirection(std::string_view geoNode, Engine::Vec3 part, const VehicleBlueprint& blueprint) const;
	Engine::Vec3 AwayFromStand(Engine::Vec3 direction, Engine::Vec3 part) const;
	Engine::Vec3 RoomCentre() const;

	const BenchPlaces& places;
	Engine::Handle<Engine::Node> focus;
	float t = -1; // of the way from one pose to the other, 0..1; negative = settled
	Pose from, to;
	mutable std::optional<Engine::Vec3> roomCentre;
};

} // namespace Torvella::AllodolaSim
