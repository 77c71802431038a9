#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <vector>

#include "data/career/workshop_state.h"
#include "data/rules/rule_database.h"
#include "engine/core/component.h"

/// The three careers that a player can keep, each in a slot with a folder of its own: the sealed career, the workshop
/// state, a readable summary and backups. One slot is active; the last one opens by itself at start-up.
namespace Torvella {

/// How much the game leaves to the player, chosen when a career begins.
enum class RealismLevel { Facile, Realistico, Simulazione };
enum class ClutchMode { Assist, AnalogLever, Manual };

/// What the player reads of a slot without opening it, and the settings that its career began with.
struct SlotMeta {
	int slot = 0; // 1..3
	std::string name;
	std::string createdUtc, lastPlayedUtc; // "2025-06-15 15:06:40Z"
	int money = 0, startBudget = 0;        // euros
	std::string vehicleSummary;
	int racesRun = 0, racesWon = 0; // by the player's scooter
	float bestDynoCv = 0;
	float playTimeS = 0;
	bool guideOn = true;
	RealismLevel realism = RealismLevel::Facile;
	std::string model = "ru3"; // "50" began with the 50 cc engine
	int version = 1;
	RECORD_FIELDS(slot, name, createdUtc, lastPlayedUtc, money, startBudget, vehicleSummary, racesRun, racesWon,
				  bestDynoCv, playTimeS, guideOn, realism, model, version)
};

namespace SaveGameSystem {

inline constexpr int SlotCount = 3;
inline constexpr int BackupsKept = 5;
// The files in a slot's folder.
inline constexpr std::string_view CareerFile = "torvella.tvs", WorkshopFile = "allodolasim_state.json",
								  SummaryFile = "slot.json";
/// So ends the name of a backup that came from the cloud. Those stay, whatever their number.
inline constexpr std::string_view FromCloud = "_dal_cloud";

// Opening.
void AutoActivate();     // once, before the first scene: the last slot and the automatic saves
void Activate(int slot); // save the slot before first; every reference to the old career is then out of date
void EnsureActive();     // the last slot, when none is active
void MigrateLegacy();    // takes the single career of older versions into slot 1
/// On a full disk that career waits: until the next start no other takes its place, and nothing is saved.
bool LegacyWaits();
/// Replaces what the slot holds, after a backup. Raises an error, with everything as it was, when that or the first
/// save fails. Every model but "50" starts with the scooter as it left the factory.
void NewCareer(int slot, int budget, const std::string& model, bool guideOn, RealismLevel realism,
			   const DatabasePtr& database);
void ApplyCareerSettings(const SlotMeta& meta); // guide, clutch and steering as the career began

// Saving.
/// Career, workshop state and summary; with `manual` a backup, too: `backedUp` tells whether it was made. False, with a
/// line in the log, when any of the three was not written. `durable`: waits for the disk, as at pause, quit and scene
/// change; without it a save never holds up a ride.
bool Save(bool manual, const std::string& reason, bool durable = true, bool* backedUp = nullptr);
void TickAutoSave(); // every frame

// Slots.
int ActiveSlot(); // 1..3; 0 or less = none
int LastSlot();   // of this run or the one before; -1 = none yet
bool SlotExists(int slot);
std::optional<SlotMeta> ReadMeta(int slot);
void SetLastPlayed(int64_t utcTicks);      // of the active slot, when an older copy of its career is opened
std::string InShort(const SlotMeta& meta); // money, scooter and races on one line
std::filesystem::path Root();
std::filesystem::path SlotFolder(int slot);
std::filesystem::path ActiveFolder();      // empty without an active slot
inline std::filesystem::path RootOverride; // for checks: slots in another folder than the player's

// Backups.
bool Backup(int slot, const std::string& label);      // false, with a line in the log, when it could not be made
std::vector<std::filesystem::path> Backups(int slot); // oldest first
/// What it replaces becomes a backup itself.
bool RestoreBackup(int slot, const std::filesystem::path& backup);
bool RestoreLatestBackup(int slot);

// Records of a scooter.
void RecordDyno(AllodolaVehicleState* state, float peakCv, float rpm);
void RecordRace(AllodolaVehicleState* state, const std::string& raceId, float timeS, bool won); // 0 s = not finished

void ResetForTests(); // no slot: the career lies in the data folder itself

/// Set by the folders above.
inline Hook<OwnedVehiclePtr(SaveData& career)> PlayerScooter{"PlayerScooter"}; // found or made
inline Hook<void(SaveData& career, OwnedVehicle& scooter, const ElaborationLevel& level)> ApplyLevel{"ApplyLevel"};
inline Hook<std::string(SaveData& career, OwnedVehicle& scooter)> ScooterTitle{
	"ScooterTitle"}; // empty while it has no cylinder
inline Hook<void(bool on)> SetGuide{"SetGuide"};
inline Hook<void(ClutchMode mode)> SetClutchMode{"SetClutchMode"};
inline Hook<void(bool on)> SetSteerAssist{"SetSteerAssist"};
inline Hook<void()> NotifySaved{"NotifySaved"}; // the copy in the cloud

} // namespace SaveGameSystem

/// Saves every five minutes, when the application is paused and when it ends.
class SaveGameAutoSaver final : public Engine::Component {
public:
	void OnFrame() override;
	void OnPause(bool paused) override;
	void OnQuit() override;
};

} // namespace Torvella
