/*
 * Collects the gates that a scooter's parts open: first the frame's from ChassisCatalog, then the
 * engine's, which EngineModule3Spec works out by asking through a callback what is installed for a
 * function.
 */
#include "workshop_rules/session/gates.h"

#include "data/engine_layout/engine_module3.h"
#include "simulation/engine/build_factory.h"
#include "simulation/riding/chassis.h"

namespace Torvella::AllodolaSim {

std::vector<std::string> GatesOf(const SaveData& career, const OwnedVehicle* scooter) {
	const auto installed = [&](std::string_view function) {
		return AllodolaBuildFactory::Installed(career, scooter, function);
	};
	std::vector<std::string> gates = ChassisCatalog::Gates(career, scooter);
	const std::vector<std::string> engine = EngineModule3Spec::Gates(installed);
	gates.insert(gates.end(), engine.begin(), engine.end());
	return gates;
}

} // namespace Torvella::AllodolaSim
