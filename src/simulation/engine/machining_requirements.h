/*
 * Holds the millimetre limits for chamber and shoulder, and declares the queries that name the
 * machining a cylinder, crank and carter call for.
 */
#pragma once

#include "data/career/career.h"

/// Machining that a combination of parts needs.
namespace Torvella::AllodolaBuildFactory {

// The values rise from stock through step 1 to step 2. Each chamber figure stays 1 to 1.5 mm above
// the shoulder figure of the same step, as 88.5 against 87.5.
inline constexpr float ChamberStockMm = 84.5f, ChamberStep1Mm = 88.5f, ChamberStep2Mm = 96.5f;
inline constexpr float ShoulderStockMm = 83, ShoulderStep1Mm = 87.5f, ShoulderStep2Mm = 95;
bool IsFullCircleCrank(const PartData* crank);
float CrankBalanceFactor(const PartData* crank);
bool IsRacingCarter(const PartData* carter);
float ChamberMm(const OwnedVehicle* owned, const PartData* carter);
float ChamberNeededMm(const PartData* cylinder, const PartData* crank);
bool NeedsChamberStep2(const PartData* cylinder, const PartData* crank);
float ShoulderMaxMm(float chamberMm);
std::vector<std::string> RequiredMachining(const PartData* cylinder, const PartData* crank,
										   const PartData* carter = nullptr, float mouthMm = 0, float chamberMm = 0);
std::vector<std::string> RequiredMachining(const SaveData& career, const OwnedVehicle* owned, const PartData* cylinder);
std::vector<std::string> RecommendedMachining(const PartData* cylinder);

} // namespace Torvella::AllodolaBuildFactory
