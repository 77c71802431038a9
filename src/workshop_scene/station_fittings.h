#pragma once

#include "engine/render/model.h"

namespace Torvella::AllodolaSim {

/// What makes machines of the stations' plain boxes and cylinders: the nodes of "Models/Postazioni", each named "F_"
/// and what it is for. They are only to be looked at, and without that model nothing is hung.
class StationFittings {
public:
	StationFittings();

	/// Gives the node and all below it the fittings that bear their names.
	void Dress(Engine::Node& root) const;
	/// The parts trolley, so many metres wide, with legs at these x and with its magnetic trays.
	void DressTrolley(Engine::Node& trolley, float width, std::span<const float> legs,
					  std::span<const Engine::Box> trays) const;

	/// Whoever looks for room among the furniture passes them over: things stand where they would without.
	static bool IsFitting(const Engine::Renderer& renderer);

private:
	Engine::MeshRenderer* Hang(std::string_view name, Engine::Node& parent, Engine::Vec3 position,
							   Engine::Vec3 scale = Engine::Vec3(1)) const;

	Engine::ModelPtr model;
};

} // namespace Torvella::AllodolaSim
