#pragma once

#include <optional>
#include <string_view>

#include "data/rules/blueprint.h"
#include "engine/core/maths.h"
#include "engine/core/object.h"

namespace Torvella::AllodolaSim {

class EngineBlockView;

/// Where the bench's nodes are in the world: on the engine stand, on the parts trolley, or on the scooter on the lift.
/// A machining step has no part of its own; it stands at the part that is machined. `area` is the node's
/// (bench_areas.h).
class BenchPlaces {
public:
	EngineBlockView* View() const; // the engine on its stand, looked for while there is none; may be null

	/// The node whose part stands for this one on the engine; empty = it has no place there.
	std::string_view GeoNode(std::string_view nodeId) const;
	static std::string_view HostNode(std::string_view nodeId); // where that machining is done; empty = it is none
	bool OnStand(std::string_view nodeId) const;               // has a part of its own there
	bool HasLoose(const PartNode& node, int area) const;       // does it lie on the trolley?
	/// Where a marker for the node goes: its place on the engine or scooter, or its loose copy.
	bool WorldOf(const PartNode& node, int area, bool looseSide, Engine::Vec3& point) const;
	Engine::Vec3 EngineCenterLocal(const VehicleBlueprint& blueprint) const; // in the view's frame

	static constexpr std::string_view Body = "ALD_scocca"; // of the scooter's model
	/// The middle of a part of the scooter on the lift, or of its body when there is no such part.
	static bool OnScooter(std::string_view part, Engine::Vec3& point);

private:
	mutable Engine::Handle<EngineBlockView> view;
	mutable std::optional<Engine::Vec3> engCenterLocal;
};

} // namespace Torvella::AllodolaSim
