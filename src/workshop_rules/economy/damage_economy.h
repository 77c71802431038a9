#pragma once

#include "data/career/career.h"
#include "data/rules/rule_database.h"

#include "data/catalogue/part_function.h"

namespace Torvella::AllodolaSim {

class WorkshopSession;

/// What broken threads and seized cylinders cost. A stripped fastener stays off until its spare is bought; a thread in
/// the aluminium crankcase also wants an insert kit, which serves for ever. A seized cylinder is replaced, or bored out
/// up to twice. All texts are Italian.
namespace DamageEconomy {

inline constexpr std::string_view Fn = PartFunctions::SmallParts; // the spares' function
inline constexpr int RegrindPrice = 95;                           // euros
inline constexpr float OversizeStepMm = 0.4f, OversizeMaxMm = 0.8f;

// What kind of fastener a node is.
int ThreadSize(const PartNode& node);         // 7 for M7; 0 = unknown
std::string_view Kind(const PartNode& node);  // "vite", "prigioniero", "bullone" or "dado"
std::string_view Art(std::string_view kind);  // its article, with a space
bool ThreadInAluminium(const PartNode& node); // of the crankcase
std::string SpareId(const PartNode& node);    // catalogue ids
std::string HelicoilId(const PartNode& node); // of the insert kit
std::vector<std::string> Spares(const PartNode& node);

// Stripped threads.
bool IsStripped(const OwnedVehicle* owned, std::string_view nodeId);
std::string OnStripped(WorkshopSession& session, const PartNode& node, float torqueNm); // returns its message
void OnRemounted(WorkshopSession& session, const PartNode& node);                       // uses the spares up
/// Whole engines come and go, and their threads with them: only a node that is off and belongs on counts as stripped.
void ForgetSoundThreads(WorkshopSession& session);
std::vector<std::string> Missing(const WorkshopSession& session, const PartNode& node); // still to buy
bool CanRemount(const WorkshopSession& session, const PartNode& node, std::string& reason);
int FreeCount(const SaveData& career, std::string_view partId);
ItemPtr FreeItem(const SaveData& career, std::string_view partId);

struct Wanted {
	std::string partId;
	int count;
};
/// All that the scooter's stripped threads want. `total` is in euros; -1 = something can't be bought.
std::vector<Wanted> ShoppingList(const WorkshopSession& session, int& total);
bool BuySpares(WorkshopSession& session);

// Seized cylinders.
void OnSeizureRepair(WorkshopSession& session); // once the thermal group is off
bool BlockedBySeizure(const WorkshopSession& session, const PartNode& node, std::string& reason);
bool CanRegrind(const WorkshopSession& session, std::string& reason);
bool Regrind(WorkshopSession& session);

} // namespace DamageEconomy

} // namespace Torvella::AllodolaSim
