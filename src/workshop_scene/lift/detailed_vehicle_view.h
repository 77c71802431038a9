#pragma once

#include <set>

#include "simulation/dismantling.h"
#include "visuals/scooter/node_map.h"
#include "visuals/scooter/vehicle_visual.h"

namespace Torvella {

/// A vehicle on a lift that comes apart screw by screw. Its rules are in `logic`; whoever changes something there calls
/// `Refresh`, and the model shows it: screws back out along their axes, parts that are off lie in rows on the floor to
/// the lift's left.
///
///     DetailedVehicleView* view = DetailedVehicleView::Create(vehicle, anchor, top, axis, &owned.disassembly);
///     if (view && view->logic.RemovePart("ALD_sella", reason)) view->Refresh();
///
/// To take all of it away, destroy its node.
class DetailedVehicleView final : public Engine::Component {
public:
	static std::string_view ModelFor(const VehicleData* vehicle) { return DetailedModelFor(vehicle); }
	/// On the point `liftTop`, its front along `liftAxis`, both in the world. Null when the vehicle has no such model.
	/// `vehicle` and `state` may be null; without a state all of it is mounted and tight.
	static DetailedVehicleView* Create(const VehicleData* vehicle, Engine::Node& anchor, Engine::Vec3 liftTop,
									   Engine::Vec3 liftAxis, const DisassemblyState* state);

	DisassemblyLogic logic{DManifest()};
	void Refresh();

	// Where things are, in the world. Parts and screws by name.
	NodeMap nodes;                                       // all of the model's
	Engine::Node* Find(std::string_view name) const;     // null = the model lacks it
	Engine::Vec3 HomeWorld(std::string_view name) const; // its place when mounted
	Engine::Vec3 AxisWorld(std::string_view name) const; // in which a screw backs out, length 1
	struct Pose {
		Engine::Vec3 position{0};
		Engine::Quat rotation{1, 0, 0, 0};
	};
	std::optional<Pose> AssembledPose(std::string_view name) const;
	Engine::Box WorldBounds() const;
	static Engine::Box PartBounds(const Engine::Node& part); // of what shows; 5 cm when nothing does

	/// The parts on the floor, in the order in which they came there. Those that another station has in its hands are
	/// named in `heldElsewhere`, and stay where that station puts them.
	const std::vector<std::string>& BenchOrder() const { return benchOrder; }
	std::set<std::string, std::less<>> heldElsewhere;

	/// Dims all but one part; an empty name dims nothing.
	void SetFocus(std::string_view part);
	/// The part or screw to which a node of the model belongs; empty = to none.
	struct Owner {
		std::string name;
		bool isFastener = false;
	};
	Owner Resolve(const Engine::Node& hit) const;

	void OnDestroy() override;

private:
	struct Home { // as the model was made
		Engine::Vec3 position;
		Engine::Quat rotation;
		Engine::Handle<Engine::Node> parent;
		Engine::Vec3 axis{0}; // of a screw, in the parent's space, length 1
	};
	void TurnAndGround(Engine::Vec3 liftTop, Engine::Vec3 liftAxis);
	void NoteHomes();
	void PlaceBench(Engine::Vec3 liftTop, Engine::Vec3 liftAxis);
	const Home* HomeOf(std::string_view name) const;
	void ShowFasteners();
	void PutHome(Engine::Node& part, const Home& home);
	void LayOut(const std::string& name, Engine::Node& part);

	std::map<std::string, Home, std::less<>> homes;
	std::vector<std::string> benchOrder;
	Engine::Handle<Engine::Node> bench;                       // the floor beside the lift
	Engine::Vec3 benchOrigin{0}, benchRight{0}, benchBack{0}; // first place; columns; rows go against `benchBack`
	std::vector<std::pair<Engine::Handle<Engine::MeshRenderer>, Engine::Overrides>> beforeFocus; // of the dimmed ones
};

} // namespace Torvella
