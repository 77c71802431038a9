/*
 * Gives the save slots two callbacks, so that they can switch the master's guidance and title a
 * scooter without including the workshop's rules.
 */
#include "workshop_rules/connect.h"

#include "data/career/save_slots.h"
#include "workshop_rules/economy/titles.h"
#include "workshop_rules/master/master_mechanic.h"

namespace Torvella::AllodolaSim {

void ConnectWorkshopRules() {
	SaveGameSystem::SetGuide.Set(MasterMechanicAdvisor::SetEnabled);
	SaveGameSystem::ScooterTitle.Set([](SaveData& career, OwnedVehicle& scooter) {
		return DynamicVehicleAndPartTitleSystem::VehicleTitle(career, &scooter);
	});
}

} // namespace Torvella::AllodolaSim
