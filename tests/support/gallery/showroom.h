#pragma once

#include "hub/showroom/parked_vehicles.h"

namespace Torvella::Tests {

/// As the hub does when scooters have changed. Makes camera and showroom the first time.
AllodolaSim::HubShowroom& ShowCareer(const SavePtr& career);
/// One more scooter, painted unlike the others.
OwnedVehiclePtr AddScooter(SaveData& career, const std::string& nickname);

/// Registers "Gallery_Showroom", with the player's scooter alone, and "Gallery_ShowroomFull", with six others parked
/// around it.
void RegisterShowroomGallery();

} // namespace Torvella::Tests
