#pragma once

#include "data/rules/blueprint.h"
#include "engine/core/node.h"

namespace Torvella::AllodolaSim {

/// The scooter on the lift lacks what the engine bench has taken off it.
class StrippedScooter {
public:
	void Strip(Engine::Node& scooter, const VehicleBlueprint& blueprint, const AssemblyProgress& assembly);
	void Restore(); // shows all of it again: its look is measured on whole parts

private:
	std::vector<Engine::Handle<Engine::Node>> takenOff;
};

} // namespace Torvella::AllodolaSim
