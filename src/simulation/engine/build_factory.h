#pragma once

#include "data/career/workshop_state.h"
#include "data/catalogue/database_manager.h"
#include "data/rules/rule_database.h"
#include "simulation/engine/engine_build.h"
#include "simulation/engine/installed_parts.h"

/// Fits parts to a scooter and makes its engine. What single parts decide stands in headers of its own beside this one:
/// gears, jets, machining, squish.
namespace Torvella::AllodolaBuildFactory {

inline constexpr std::string_view VudazaruzoVehicleId = DatabaseManager::ScooterId;
inline constexpr float CorrectAfr = 13;
inline constexpr float ReinforcedCrossNm = 45, ReinforcedGearboxNm = 55;

// Changes to the career.
OwnedVehiclePtr PlayerAllodola(SaveData& career);
void InstallEngine(SaveData& career, OwnedVehicle& owned, const std::string& partId);
void InstallPart(SaveData& career, OwnedVehicle& owned, const std::string& partId);
void ApplyLevel(SaveData& career, OwnedVehicle& owned, const ElaborationLevel& level,
				const AIRiderProfile* rider = nullptr);
struct TempScooter {
	SavePtr career;
	OwnedVehiclePtr vehicle;
};
TempScooter CreateTemp(const ElaborationLevel& level, const AIRiderProfile* rider = nullptr);

/// The scooter's engine. Writes the vehicle's jet ratio and, when the player set one, its ignition.
BuildPtr Build(SaveData& career, const OwnedVehiclePtr& owned, const AllodolaVehicleState* state,
			   const AllodolaSimDatabase& database);

} // namespace Torvella::AllodolaBuildFactory
