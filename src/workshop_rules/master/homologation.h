#pragma once

#include "data/career/career.h"
#include "data/career/workshop_state.h"
#include "data/rules/rule_database.h"

/// The certificate that a worked-on engine needs for official races. The master issues it after a run on the dyno, for
/// work done by the player's own hands; it holds for exactly the parts that were mounted then. `owned` may be null:
/// then nothing is needed.
namespace Torvella::AllodolaSim::Homologation {

bool NeedsCertificate(const SaveData& career, const OwnedVehicle* owned);
bool IsValid(const SaveData& career, const OwnedVehicle* owned); // or not needed
bool IsOfficial(RaceMode mode);

/// Issues or refuses it; the answer is for the player, empty when there is nothing to say. The caller saves.
std::string TryIssue(const SaveData& career, OwnedVehicle* owned, const AllodolaVehicleState* state);
/// Once the engine is whole again, a refusal names only what is still wrong; it is forgotten when that is nothing.
void ReviewRefusal(const SaveData& career, OwnedVehicle& owned, const AllodolaVehicleState& state);
/// Why the scooter may not enter an official race; empty when it may.
std::string BlockReason(const SaveData& career, const OwnedVehicle* owned);

std::vector<ItemPtr> Mounted(const SaveData& career, const OwnedVehicle& owned);
/// What the certificate is bound to: the mounted items and the work on them.
std::string Signature(const SaveData& career, const OwnedVehicle& owned);

} // namespace Torvella::AllodolaSim::Homologation
