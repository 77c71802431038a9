#pragma once

#include "data/career/career.h"
#include "data/catalogue/part_function.h"
#include "engine/render/model.h"

namespace Torvella {

/// The model that shows a vehicle down to its screws ("Models/" + name); empty = it has none. `vehicle` may be null.
std::string_view DetailedModelFor(const VehicleData* vehicle);

/// A scooter or car as it stands on the lift, in a showroom or on the road: wheels that turn, a body that pitches. The
/// rear wheel touches the ground at its origin, the front points along z. To replace it, destroy its node.
///
/// A scooter wears its factory look; `AllodolaSim::VehicleAppearanceSync` gives it the player's.
class VehicleVisual final : public Engine::Component {
public:
	// `parent` and `state` may be null. Parts that `state` lists as removed stay hidden. The scooter wears the exhaust
	// of `owned` in its `career`; without them, that of the scooter in the player's hands.
	static VehicleVisual& Create(const VehicleData& vehicle, Engine::Node* parent); // of boxes and cylinders
	static VehicleVisual& CreateForRoad(const VehicleData& vehicle, Engine::Node* parent, const DisassemblyState* state,
										const SaveData* career = nullptr, const OwnedVehicle* owned = nullptr);
	static VehicleVisual& CreateForRace(const VehicleData& vehicle, Engine::Node* parent, const DisassemblyState* state,
										const SaveData* career = nullptr,
										const OwnedVehicle* owned = nullptr); // with its side stand folded

	Engine::Handle<Engine::Node> pitchPivot; // carries everything else
	std::vector<Engine::Handle<Engine::Node>> rearWheels, frontWheels;
	float wheelRadius = 0.2f;               // m
	Engine::Handle<Engine::Node> handlebar; // what to turn for steering; a car has none

	void Spin(float rearDeg, float frontDeg); // forwards, by so much more
	void SetPitchRad(float rad);              // positive = front up
	/// Changes a scooter's exhaust when this one looks different; null = the simplest one.
	void WearExhaust(const PartData* exhaust);

	/// A unit cube, sphere, cylinder or capsule in a material of the `MaterialLibrary`. `euler` in degrees.
	static Engine::Node& Prim(const Engine::MeshPtr& shape, Engine::Node& parent, std::string_view material,
							  Engine::Vec3 position, Engine::Vec3 scale, Engine::Vec3 euler = Engine::Vec3(0));
	/// World box of the first renderer on or below a node, hidden or not; a point when there is none.
	static Engine::Box RendBounds(const Engine::Node& node);

private:
	static VehicleVisual& Begin(const VehicleData& vehicle, Engine::Node* parent);
	static VehicleVisual& CreateWithModel(const VehicleData& vehicle, Engine::Node* parent,
										  const DisassemblyState* state, bool forRace, const PartData* exhaust);
	bool FitModel(const VehicleData& vehicle, const DisassemblyState* state, bool forRace);
	void BuildFromPrimitives(const VehicleData& vehicle);
	void BuildScooter(const VehicleData& vehicle);
	void BuildCar(const VehicleData& vehicle);

	Engine::ModelPtr shared;                  // kept, so that the next scooter has the same meshes
	std::optional<ExhaustModel> exhaustModel; // worn now
};

} // namespace Torvella
