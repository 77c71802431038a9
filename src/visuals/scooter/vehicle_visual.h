#pragma once

#include <functional>
#include <map>

#include "data/career/workshop_records.h"
#include "data/catalogue/catalogue_records.h"
#include "engine/core/event.h"
#include "engine/render/renderer.h"

namespace Torvella {

/// A model's nodes by name. Where a name stands twice, the first one in tree order.
using NodeMap = std::map<std::string, Engine::Node*, std::less<>>;
NodeMap NodesByName(Engine::Node& root);

/// The model that shows a vehicle down to its screws ("Models/" + name); empty = it has none. `vehicle` may be null.
std::string_view DetailedModelFor(const VehicleData* vehicle);

/// A scooter or car as it stands on the lift, in a showroom or on the road: wheels that turn, a body that pitches. The
/// rear wheel touches the ground at its origin, the front points along z. To replace it, destroy its node.
///
/// A scooter wears its factory look; `AllodolaSim::VehicleAppearanceSync` gives it the player's.
class VehicleVisual final : public Engine::Component {
public:
	// `parent` and `state` may be null. Parts that `state` lists as removed stay hidden.
	static VehicleVisual& Create(const VehicleData& vehicle, Engine::Node* parent); // of boxes and cylinders
	static VehicleVisual& CreateForRoad(const VehicleData& vehicle, Engine::Node* parent,
										const DisassemblyState* state);
	static VehicleVisual& CreateForRace(const VehicleData& vehicle, Engine::Node* parent,
										const DisassemblyState* state); // with its side stand folded

	Engine::Handle<Engine::Node> pitchPivot; // carries everything else
	std::vector<Engine::Handle<Engine::Node>> rearWheels, frontWheels;
	float wheelRadius = 0.2f;               // m
	Engine::Handle<Engine::Node> handlebar; // what to turn for steering; a car has none

	void Spin(float rearDeg, float frontDeg); // forwards, by so much more
	void SetPitchRad(float rad);              // positive = front up

	/// A unit cube, sphere, cylinder or capsule in a material of the `MaterialLibrary`. `euler` in degrees.
	static Engine::Node& Prim(const Engine::MeshPtr& shape, Engine::Node& parent, std::string_view material,
							  Engine::Vec3 position, Engine::Vec3 scale, Engine::Vec3 euler = Engine::Vec3(0));
	/// World box of the first renderer on or below a node, hidden or not; a point when there is none.
	static Engine::Box RendBounds(const Engine::Node& node);

	/// Last touches on a fitted scooter model, before removed parts are hidden: corrected details, the exhaust that is
	/// installed.
	static inline Engine::Hook<void(Engine::Node& pitchPivot, const NodeMap& nodes, bool forRace)> FinishModel{
		"FinishModel"};

private:
	static VehicleVisual& Begin(const VehicleData& vehicle, Engine::Node* parent);
	static VehicleVisual& CreateWithModel(const VehicleData& vehicle, Engine::Node* parent,
										  const DisassemblyState* state, bool forRace);
	bool FitModel(const VehicleData& vehicle, const DisassemblyState* state, bool forRace);
	void BuildFromPrimitives(const VehicleData& vehicle);
	void BuildScooter(const VehicleData& vehicle);
	void BuildCar(const VehicleData& vehicle);
};

} // namespace Torvella
