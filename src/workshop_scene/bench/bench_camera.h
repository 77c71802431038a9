#pragma once

#include <optional>

#include "engine/render/light.h"
#include "engine/render/post_volume.h"
#include "workshop_scene/bench/bench_areas.h"
#include "workshop_scene/bench/bench_places.h"
#include "workshop_scene/bench/line_of_sight.h"
#include "workshop_scene/camera_rig.h"

namespace Torvella::AllodolaSim {

/// Leads the workshop's camera for the engine bench: to an area, or close to the part that is worked on, with a lens
/// to suit it and from a side where nothing stands in the way.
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

	void Take();                                                                      // the bench steers from now on
	void Release();                                                                   // the stations again
	void Frame(int area, const BenchAreas& areas, const VehicleBlueprint& blueprint); // at once, gliding
	void FocusPart(const PartNode& node, Shot shot, const VehicleBlueprint& blueprint, bool instant = false);
	void Stop() { camT = -1; }
	void TickCamera(float dt); // s
	bool Settled() const { return camT < 0 && (!rig || rig->AtRest()); }

private:
	struct Pose {
		float yaw = 0, pitch = 0, distance = 1; // degrees, degrees, m
		float lens = 60;                        // field of view, degrees
	};
	WorkshopCameraRig* Rig();
	void ShowScooter();
	void SetLens(float degrees) const;
	void FocusLens() const;
	void Shine(Engine::Vec3 from) const;
	void Rest(float lens); // where the rig is now
	void GlideTo(const Pose& pose, bool instant);
	void GlideOn(float share);
	Engine::Vec3 PastObstacles(LineOfSight::Wish wish, const Engine::Node* furniture, const Engine::Node* except);
	Engine::Vec3 TrolleyDirection(Engine::Vec3 part) const;
	Engine::Vec3 SeatDirection(std::string_view geoNode, Engine::Vec3 part, const VehicleBlueprint& blueprint) const;
	Engine::Vec3 AwayFromStand(Engine::Vec3 direction, Engine::Vec3 part) const;
	Engine::Vec3 RoomCenter() const;

	const BenchPlaces& places;
	Engine::Handle<Engine::Node> focus;
	Engine::Handle<Engine::Light> torch;      // shines on the engine, or on a part that is to be taken
	Engine::Handle<Engine::PostVolume> depth; // lets the room behind the work go soft
	bool showsEngine = false;                 // from the side
	LineOfSight sight;
	std::optional<float> yawLeft; // degrees, in the last frame at the bench
	float camT = -1;              // of the way from one pose to the other, 0..1; negative = settled
	Pose to;
	float lensFrom = 60;               // degrees
	Engine::Handle<Engine::Node> gaze; // what it looks at on the way
	Engine::Vec3 middle{0};            // of the engine, in the view's frame
	Engine::Vec3 eyeFrom{0};           // where it started around that, see `Around`
	Engine::Vec3 gazeFrom{0};
	mutable std::optional<Engine::Vec3> roomCenter;
};

} // namespace Torvella::AllodolaSim
