/*
 * Hands the saved data two functions of the build factory.
 */
#include "simulation/connect.h"

#include "data/career/save_slots.h"
#include "simulation/engine/build_factory.h"

namespace Torvella {

void ConnectSimulation() {
	SaveGameSystem::PlayerScooter.Set(AllodolaBuildFactory::PlayerAllodola);
	// ApplyLevel has a fourth parameter, and its default is lost in a function pointer.
	SaveGameSystem::ApplyLevel.Set([](SaveData& career, OwnedVehicle& scooter, const ElaborationLevel& level) {
		AllodolaBuildFactory::ApplyLevel(career, scooter, level);
	});
}

} // namespace Torvella
