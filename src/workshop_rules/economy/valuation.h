#pragma once

#include "data/career/workshop_state.h"

namespace Torvella {

/// What the player's work is worth on the marketplace, in coins.
namespace MaestroValuationEngine {

inline constexpr int StockAllodolaValue = 3800, PrototypeChassisValue = 2800; // in perfect condition
inline constexpr int DremelLabor = 450, BoringLabor = 650, DynoLabor = 250, PrototypeLabor = 1400;

/// The labour in a build; each is 0 or its constant.
struct Labor {
	int dremel = 0, boring = 0, dyno = 0, proto = 0;
	int Total() const { return dremel + boring + dyno + proto; }
	std::string Lines() const; // Italian, one for each
};
/// `machiningDone` may be null: unknown.
Labor For(bool anyWorkedPart, const std::vector<std::string>* machiningDone, float bestDynoCv, bool prototypeComplete);
int BaseValue(const OwnedVehicle* owned); // without parts and labour
bool PrototypeComplete(const SaveData& career, const OwnedVehicle* owned);

struct Appraisal {
	int coins = 1;
	std::string text; // how the master comes to it, Italian
};
/// Of a whole vehicle with all that is mounted. `state` may be null.
Appraisal Appraise(const SaveData& career, const OwnedVehicle& owned, const AllodolaVehicleState* state);

} // namespace MaestroValuationEngine

namespace EngineRack {

struct Appraisal {
	int parts = 0;     // at list price less wear
	int machining = 0; // as it was paid
	int dremel = 0;    // share of the labour
	int labor = 0;
	int wins = 0; // bonus for races won
	int total = 0;
	int races = 0, won = 0; // how many
	std::string text;       // Italian, with tags
};
Appraisal Appraise(const SaveData& career, const EngineBlock& block);

} // namespace EngineRack

} // namespace Torvella
