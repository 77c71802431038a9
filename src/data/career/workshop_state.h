#pragma once

#include <cstdint>

#include "data/career/career.h"
#include "data/career/workshop_records.h"
#include "data/rules/blueprint.h"

namespace Torvella {

/// A stored dyno run: x = rpm, y = CV or Nm.
struct GhostRun {
	std::string label; // the cylinder's name
	std::vector<Vec2> cv, nm;
	float peakCv = 0, peakCvRpm = 0, peakNm = 0, peakNmRpm = 0;
	RECORD_FIELDS(label, cv, nm, peakCv, peakCvRpm, peakNm, peakNmRpm)
	bool HasData() const { return cv.size() > 1; }
};

struct RaceRecord : SharedRecord {
	std::string raceId;
	float bestTime = 0; // s; 0 = not finished yet
	int wins = 0;
	RECORD_FIELDS(raceId, bestTime, wins)
};

/// What the workshop knows of an engine, as `EngineTrim` is what the career does: it goes where the engine goes.
struct EngineMemory {
	std::string levelId; // tuning level that it is set up to
	ProgressPtr assembly = std::make_shared<AssemblyProgress>();
	std::shared_ptr<AssemblyFaults> faults = std::make_shared<AssemblyFaults>();
	std::vector<std::string> machiningDone;
	float chtResidualC = 22; // °C at the cylinder head when it was last used
	float clutchDiscWear = 0, ringWear = 0;
	bool needsRepair = false; // after a seizure; whether the engine is still broken says `Breakdown` alone
	std::string repairReason; // Italian
	std::shared_ptr<SparkPlugHistory> plug = std::make_shared<SparkPlugHistory>();
	float bestDynoCv = 0, bestDynoRpm = 0; // 0 = never measured
	GhostRun lastRun;
};

/// The workshop's memory of one owned vehicle.
struct AllodolaVehicleState : SharedRecord, EngineMemory {
	std::string vehicleUid;
	int64_t chtSavedUtcTicks = 0;      // when the head was as hot as `chtResidualC` says
	std::vector<DiagnosisPtr> reports; // oldest first
	GhostRun ghost;                    // kept to compare others with, whatever engine ran it
	int racesRun = 0, racesWon = 0;
	std::shared_ptr<ChassisState> chassis = std::make_shared<ChassisState>();
	float tirePressFront = 0, tirePressRear = 0; // bar; 0 = not set
	float fuelOilPct = 2;
	std::shared_ptr<PaintState> paint = std::make_shared<PaintState>();
	std::vector<std::shared_ptr<RaceRecord>> raceRecords;

	RECORD_FIELDS(vehicleUid, levelId, assembly, faults, machiningDone, chtResidualC, chtSavedUtcTicks, clutchDiscWear,
				  ringWear, needsRepair, repairReason, reports, plug, ghost, lastRun, racesRun, racesWon, chassis,
				  tirePressFront, tirePressRear, fuelOilPct, paint, bestDynoCv, bestDynoRpm, raceRecords)
};
using StatePtr = std::shared_ptr<AllodolaVehicleState>;

/// Root of a slot's workshop file.
struct AllodolaSimSave : SharedRecord {
	int version = 1;
	std::vector<StatePtr> vehicles;
	std::string pendingRaceId, lastRaceResult, pendingStation;
	int pendingTab = -9; // -9 = none
	RECORD_FIELDS(version, vehicles, pendingRaceId, lastRaceResult, pendingStation, pendingTab)
};

} // namespace Torvella
