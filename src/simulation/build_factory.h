#pragma once

#include "data/rule_database.h"
#include "data/workshop_state.h"
#include "simulation/engine_build.h"

/// What is mounted on a scooter, and the engine that it makes. Parts are found by function key: the category's name
/// ("Carburetor") or "other:" and the shelf ("other:albero").
namespace Torvella::AllodolaBuildFactory {

inline constexpr std::string_view VudazaruzoVehicleId = "allodola_ru3";
inline constexpr float StockGasketMm = 0.4f;
inline constexpr float CaliperResolutionMm = 0.05f;
inline constexpr float CorrectAfr = 13;
inline constexpr float ReinforcedCrossNm = 45, ReinforcedGearboxNm = 55;

// What is installed. `owned` may be null everywhere: nothing is.
std::string Function(const PartData* part);
PartPtr Installed(const SaveData& career, const OwnedVehicle* owned, std::string_view function);
PartPtr Cylinder(const SaveData& career, const OwnedVehicle* owned); // or the vehicle's stock engine
PartPtr Crank(const SaveData& career, const OwnedVehicle* owned);
PartPtr Carter(const SaveData& career, const OwnedVehicle* owned);
float CrankStroke(const SaveData& career, const OwnedVehicle* owned);
float CrankStrokeForSquish(const SaveData& career, const OwnedVehicle* owned);
bool IsOriginalCylinder(const PartData* part);
bool IsReedCylinder(const PartData* part);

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

// Squish and gasket.
struct TuningTargets {
	float squishMin, squishMax;   // mm
	float advanceMin, advanceMax; // degrees
};
TuningTargets Targets(const PartData* cylinder);
float MeasureSquish(const VehicleData* vehicle, const OwnedVehicle* owned, const PartData* cylinder,
					const InventoryItem* item, const PartData* gasket, float crankStroke); // mm
float RoundCaliper(float mm);
float SquishPowerFactor(float squishMm, float min, float max, float collisionMm, bool& collision);
PartPtr GasketForSquish(const VehicleData* vehicle, const OwnedVehicle* owned, const PartData* cylinder,
						const InventoryItem* item, float crankStroke, float& squishMm);

// Gears.
struct GearPair {
	int drive, driven; // teeth
	bool operator==(const GearPair&) const = default;
};
std::vector<GearPair> GearPairs(const PartData* gearbox); // first gear first; empty = as the vehicle's
std::vector<float> GearRatios(const PartData* gearbox);   // the same
void ApplyGearSet(EngineBuild& build, const PartData* gearbox);
void ApplyGearStrength(EngineBuild& build, const PartData* gearbox);
bool TryTeeth(std::string_view text, int& drive, int& driven);
float PrimaryRatio(const SaveData& career, const OwnedVehicle* owned, std::string* label = nullptr);

// Carburettor and jets.
float ChokeMm(const PartData* carburettor);
struct CarbJets {
	std::string_view family;
	int max, lo, hi; // main jet and its range
	int min, starter;
	std::string_view minText, needle, scale;
	std::vector<std::string> partIds;
	std::vector<float> sizeMm; // choke sizes…
	std::vector<int> sizeMax;  // …and the main jet for each
	int MaxFor(float chokeMm) const;
	std::string Range() const;
	std::string Min() const;
};
const std::vector<CarbJets>& CarbJetData();
const CarbJets* CarbJetTable(const PartData* carburettor);
LevelPtr JetReferenceLevel(const AllodolaSimDatabase* database, const PartData* carburettor);
float LevelPeakRpm(const ElaborationLevel& level);
float JetNeededBase(const AllodolaSimDatabase* database, const EngineBuild& build);
float JetNeeded(const AllodolaSimDatabase* database, const EngineBuild& build);
void ApplyJet(const AllodolaSimDatabase* database, const EngineBuild& build, int jet);

// Machining that a combination of parts needs.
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
