#include "workshop_rules/connect.h"

#include "data/save_slots.h"
#include "workshop_rules/master_mechanic.h"
#include "workshop_rules/titles.h"

namespace Torvella::AllodolaSim {

void ConnectWorkshopRules() {
	SaveGameSystem::SetGuide.Set(MasterMechanicAdvisor::SetEnabled);
	SaveGameSystem::ScooterTitle.Set([](SaveData& career, OwnedVehicle& scooter) {
		return DynamicVehicleAndPartTitleSystem::VehicleTitle(career, &scooter);
	});
}

} // namespace Torvella::AllodolaSim
