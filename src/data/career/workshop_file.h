#pragma once

#include <filesystem>

#include "data/career/workshop_state.h"
#include "data/rules/rule_database.h"

/// The workshop's file of the active slot, and the ways between workshop and race.
namespace Torvella::WorkshopSaveSystem {

inline constexpr std::string_view WorkshopScene = "Garage_Allodola_Workshop", RaceScene = "StreetRace_TestTrack",
								  ClassicScene = "Main";
inline constexpr float CoolTauS = 600, AmbientC = 22;

std::shared_ptr<AllodolaSimSave> Sim(); // the cached state; read on first use
SavePtr Main();                         // the live career
std::filesystem::path FilePath();
StatePtr StateFor(const OwnedVehicle& vehicle, const AllodolaSimDatabase& database); // never null
StatePtr FindState(std::string_view vehicleUid); // as it is stored; null when there is none
void CoolDown(AllodolaVehicleState& state);
/// Writes career and workshop state. False when either was not written; no live career is no failure. Never raises.
/// `durable`: waits for the disk.
bool SaveAll(bool durable = false);
void ResetCache();
void ResetSimState();
void GoToRace(const std::string& raceId);
void ReturnToWorkshop(const std::string& result);
/// Counts the race, and pays the prize.
void RecordRace(AllodolaVehicleState& state, bool won, int prize, SaveData& career);

/// Set by the folders above.
inline Hook<void(const std::string& scene, const std::string& reason)> LoadScene{"LoadScene"}; // saves the slot first
inline Hook<void(const std::string& reason)> ReportToWallet{"ReportToWallet"};

} // namespace Torvella::WorkshopSaveSystem
