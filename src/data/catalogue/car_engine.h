#pragma once

#include <optional>
#include <string>
#include <vector>

#include "data/engine_words.h"

/// A car's engine as data: the preset that the vehicle names, and the parts and stage packages that change it. Reals
/// are doubles.
namespace Torvella {

enum class Cycle { TwoStroke, FourStroke };
enum class IntakeType { PistonPort, RotaryDisc, Reed, Poppet };

struct EngineSpec {
	std::string id;
	Cycle cycle = Cycle::FourStroke;
	int cylinders = 1;
	double boreMm = 0, strokeMm = 0;
	double compressionRatio = 9.5, combustionQuality = 0.8;
	double redlineRpm = 7000, idleRpm = 900;
	double maxTorqueNm = 0;
	double vePeak = 0.9, vePeakRpm = 4500, veWidthLow = 3500, veWidthHigh = 3500,
		   veFloor = 0.55;                    // volumetric efficiency
	double fmepA = 97, fmepB = 15, fmepC = 5; // friction, kPa: constant, per 1000 rpm, per (1000 rpm)²
	double frictionScale = 1;
	double fuelOctaneRon = 98;
	double mbtAdvanceLowDeg = 14, mbtAdvanceHighDeg = 30; // best advance at 0 rpm and at the red line
	double mbtRetardPerBarDeg = 6;                        // less of it for each bar of boost
	RECORD_FIELDS(id, cycle, cylinders, boreMm, strokeMm, compressionRatio, combustionQuality, redlineRpm, idleRpm,
				  maxTorqueNm, vePeak, vePeakRpm, veWidthLow, veWidthHigh, veFloor, fmepA, fmepB, fmepC, frictionScale,
				  fuelOctaneRon, mbtAdvanceLowDeg, mbtAdvanceHighDeg, mbtRetardPerBarDeg)

	double DisplacementM3() const;
	double RevsPerCycle() const { return cycle == Cycle::FourStroke ? 2 : 1; }
};

struct TwoStrokeSpec {
	IntakeType intake = IntakeType::RotaryDisc;
	int transferPorts = 3;
	double trappingEfficiency = 0.72, carbVenturiMm = 19, carbDischargeCoeff = 0.8, carbMaxDepressionPa = 4000;
	double pipeTunedRpm = 6000, pipeGain = 0.1, pipeWidthRpm = 1500;
	RECORD_FIELDS(intake, transferPorts, trappingEfficiency, carbVenturiMm, carbDischargeCoeff, carbMaxDepressionPa,
				  pipeTunedRpm, pipeGain, pipeWidthRpm)
};

struct TurboSpec {
	std::string id; // empty = no turbocharger
	double compressorMaxFlowKgS = 0.2, compressorPeakEff = 0.72, compressorPeakFlowFrac = 0.65, maxPressureRatio = 2.6;
	double spoolStartExhKgS = 0.02, spoolFullExhKgS = 0.07;
	double turbineBackpressureRatio = 1.6, turbineRefFlowKgS = 0.15;
	RECORD_FIELDS(id, compressorMaxFlowKgS, compressorPeakEff, compressorPeakFlowFrac, maxPressureRatio,
				  spoolStartExhKgS, spoolFullExhKgS, turbineBackpressureRatio, turbineRefFlowKgS)
};

struct ForcedInductionSpec {
	std::optional<TurboSpec> turbo;
	bool sequentialTwin = false;
	double secondaryEngageRpm = 4000, intercoolerEffectiveness = 0.6, intercoolerDropKPaAtRef = 8,
		   intercoolerRefFlowKgS = 0.3;
	RECORD_FIELDS(turbo, sequentialTwin, secondaryEngageRpm, intercoolerEffectiveness, intercoolerDropKPaAtRef,
				  intercoolerRefFlowKgS)
};

struct FuelSystemSpec {
	int injectors = 6;
	double injectorCcMinAt3Bar = 440, basePressureBar = 2.9;
	bool risingRateRegulator = true;
	double pumpLitersPerHour = 190, maxDuty = 0.85;
	RECORD_FIELDS(injectors, injectorCcMinAt3Bar, basePressureBar, risingRateRegulator, pumpLitersPerHour, maxDuty)
};

struct IntakeExhaustSpec {
	double filterDropKPaAtRef = 3, refFlowKgS = 0.3, exhaustBackpressureKPaAtRef = 25;
	RECORD_FIELDS(filterDropKPaAtRef, refFlowKgS, exhaustBackpressureKPaAtRef)
};

struct EcuSpec {
	double boostTargetBar = 0.8, boostCutBar = 1; // cut 0 = none
	double afrTargetWot = 11.8, advanceOffsetDeg = 0;
	bool knockControl = true;
	double maxKnockRetardDeg = 8, knockTarget = 0.85;
	RECORD_FIELDS(boostTargetBar, boostCutBar, afrTargetWot, advanceOffsetDeg, knockControl, maxKnockRetardDeg,
				  knockTarget)
};

struct EngineConfig {
	EngineSpec engine;
	std::optional<TwoStrokeSpec> twoStroke;
	ForcedInductionSpec forced;
	std::optional<FuelSystemSpec> fuel; // absent = as much as it takes
	IntakeExhaustSpec breathing;
	EcuSpec ecu;
	double carbAfr = 12.8, ambientTempK = 298.15, ambientPressurePa = 101325;
	RECORD_FIELDS(engine, twoStroke, forced, fuel, breathing, ecu, carbAfr, ambientTempK, ambientPressurePa)
};

enum class CarPartCategory {
	Turbo,
	Intercooler,
	Injectors,
	FuelPump,
	Intake,
	Exhaust,
	BoostController,
	FuelCutDefender,
	Ecu,
	Camshafts,
	Pistons,
	ConRods,
	Crankshaft,
	Clutch,
	Gearbox,
	Cooling,
	Fuel,
	ValveSprings
};

/// A tuning part of a car; what is 0 leaves the setting as it is.
struct CarPartData : SharedRecord {
	std::string id, category;
	int price = 0, laborMinutes = 0;
	std::optional<TurboSpec> turbo;
	int turboLayout = 0; // 1 single, 2 sequential twin
	double icEffectiveness = 0, icDropKPaAtRef = 0, icRefFlowKgS = 0;
	int injectorCount = 0;
	double injectorCc = 0, pumpLph = 0;
	double filterDropKPa = 0, exhaustBackpressureKPa = 0;
	double boostTargetBar = 0, boostCutBar = 0; // a negative cut removes it
	double afrTarget = 0, timingOffsetDeg = 0;
	bool setsTiming = false;
	double vePeakDelta = 0, vePeakRpmDelta = 0, veWidthHighDelta = 0;
	double compressionRatio = 0, redlineRpm = 0, maxTorqueNm = 0, fuelOctaneRon = 0;
	RECORD_FIELDS(id, category, price, laborMinutes, turbo, turboLayout, icEffectiveness, icDropKPaAtRef, icRefFlowKgS,
				  injectorCount, injectorCc, pumpLph, filterDropKPa, exhaustBackpressureKPa, boostTargetBar,
				  boostCutBar, afrTarget, timingOffsetDeg, setsTiming, vePeakDelta, vePeakRpmDelta, veWidthHighDelta,
				  compressionRatio, redlineRpm, maxTorqueNm, fuelOctaneRon)
	CarPartCategory Category() const;
};
using CarPartPtr = std::shared_ptr<CarPartData>;

struct StagePackage : SharedRecord {
	std::string vehicleId;
	int level = 0;
	std::string name, description;
	std::vector<std::string> partIds;
	RECORD_FIELDS(vehicleId, level, name, description, partIds)
};

struct CarPartsFile : SharedRecord {
	std::vector<CarPartPtr> parts;
	std::vector<std::shared_ptr<StagePackage>> stages;
	RECORD_FIELDS(parts, stages)
};

/// Torque that the mechanical parts stand, Nm; 0 = no rating.
struct MechanicalLimits {
	double engineMaxTorqueNm = 0, clutchMaxTorqueNm = 0, gearboxMaxTorqueNm = 0;
};

namespace EngineAssembler {
/// The preset with the parts fitted in that order; `limits` becomes what the mechanical parts stand.
EngineConfig Apply(const EngineConfig& preset, const std::vector<CarPartPtr>& parts, MechanicalLimits& limits);
std::vector<CarPartPtr> Resolve(const CarPartsFile& file, const std::vector<std::string>& ids); // skips unknown ids
/// What a car has on after stages 1 to `level`: the latest part of each category.
std::vector<CarPartPtr> StageParts(const CarPartsFile& file, std::string_view vehicleId, int level);
std::shared_ptr<StagePackage> FindStage(const CarPartsFile& file, std::string_view vehicleId, int level);
inline EngineConfig Clone(const EngineConfig& config) { return config; }
inline double Min0(double current, double part, bool replace) { return replace || part < current ? part : current; }
} // namespace EngineAssembler

} // namespace Torvella
