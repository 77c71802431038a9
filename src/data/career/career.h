#pragma once

#include <array>
#include <cstdint>

#include "data/career/workshop_records.h"
#include "data/catalogue/catalogue_records.h"

/// The career: everything that the player owns. One is live at a time; `EncryptedLocalSaveManager::Current` owns it,
/// all others hold it by reference and change it directly. Field names and order are the career file's format. Wear is
/// percent (0 = new), times are UTC ticks, money whole euros.
namespace Torvella {

enum class EngineFailure { None, Seizure, ConRod, ClutchMelt, CrossShaft, GearboxStrip };
enum class JobType { Boring, PortWork, StageInstall };
namespace EnumUtil {
template <>
struct Names<EngineFailure> {
	static constexpr std::string_view list[] = {"None",       "Seizure",    "ConRod",
												"ClutchMelt", "CrossShaft", "GearboxStrip"};
};
template <>
struct Names<JobType> {
	static constexpr std::string_view list[] = {"Boring", "PortWork", "StageInstall"};
};
} // namespace EnumUtil

/// Ignition advance over engine speed: parallel lists, straight lines between the points.
struct IgnitionCurveData {
	static constexpr float MinAdvance = 0, MaxAdvance = 30; // degrees before top dead centre
	static constexpr float RedlineFractions[] = {0.2f, 0.35f, 0.5f, 0.65f, 0.8f, 1.0f};

	std::vector<float> rpm{1500, 2625, 3750, 4875, 6000, 7500};
	std::vector<float> advanceDeg{14, 16, 17, 18, 19, 19};
	RECORD_FIELDS(rpm, advanceDeg)

	int PointCount() const { return int(rpm.size()); }
	float Evaluate(float atRpm) const;
	void SetPoint(int index, float degrees);
	IgnitionCurveData Clone() const { return *this; }
	void Regrid(float redlineRpm); // the same curve over another speed range
	static IgnitionCurveData CreateFlat(float degrees, float redlineRpm);
	static IgnitionCurveData CreateDefault(EngineCycle cycle, bool turbo, float redlineRpm);
};

/// One part that the player owns.
struct InventoryItem : SharedRecord {
	std::string uid;
	std::string partId; // of the catalogue; "stock_" and the vehicle's id for a stock engine
	float wear = 0;
	bool ruined = false;
	float workFraction = 0; // porting quality, 1 = fully worked
	std::string portMap;
	std::string workedBy; // "dremel" (the player) or "npc" (the mechanic)
	bool assistedJig = false;
	int tigRepairs = 0;
	float cutBaseMm = 0, cutDeckMm = 0, cutHeadMm = 0, raiseExhaustMm = 0, raiseTransferMm = 0;
	std::string installedOnVehicleUid; // or "rack:" and the engine's uid; empty = loose
	float strokeMm = 0;                // chosen stroke of a crank sold with several; 0 = the catalogue's
	bool used = false;                 // lies among the used parts

	RECORD_FIELDS(uid, partId, wear, ruined, workFraction, portMap, workedBy, assistedJig, tigRepairs, cutBaseMm,
				  cutDeckMm, cutHeadMm, raiseExhaustMm, raiseTransferMm, installedOnVehicleUid, strokeMm, used)

	bool IsInstalled() const { return !installedOnVehicleUid.empty(); }
	bool IsWorked() const { return workFraction > 0.0001f; }
};
using ItemPtr = std::shared_ptr<InventoryItem>;

/// What belongs to an engine: it lies with its scooter, and with its block on the rack. To have it go where the engine
/// goes a member only has to stand here. Both records list it.
struct EngineTrim {
	bool crankcaseBored = false;
	float crankcaseMouthMm = 0, crankChamberMm = 0; // 0 = stock
	float cylinderOversizeMm = 0;
	bool cylinderSeized = false;
	float jetRatio = 1;
	IgnitionCurveData ignition;
	float clutchWear = 0, gearboxWear = 0, crossShaftWear = 0;
};

/// That an engine is broken, and why. It doesn't run until that is mended, also not in another scooter.
struct Breakdown {
	std::string failure = "None"; // see Failure
	std::string failureCause;     // Italian

	EngineFailure Failure() const { return EnumUtil::Parse(failure, EngineFailure::None); }
	/// Breaks it, or mends it with `None`.
	void SetFailure(EngineFailure what, const std::string& cause = "") {
		failure = EnumUtil::Name(what);
		failureCause = cause;
	}
};

struct OwnedVehicle : SharedRecord, EngineTrim, Breakdown {
	std::string uid;
	std::string vehicleId; // of the catalogue
	std::string nickname;
	float condition = 100;
	std::string engineItemUid;                  // empty = no engine
	std::vector<std::string> installedItemUids; // without the engine
	bool prototypeChassis = false;
	std::string homologationSig, homologationNote; // empty signature = not homologated
	std::vector<std::string> strippedNodes, threadRepairNodes;
	int stage = 0; // of a car
	std::vector<std::string> installedCarPartIds;
	float ecuTimingTrimDeg = 0;
	DisassemblyState disassembly;
	float totalKm = 0;

	RECORD_FIELDS(uid, vehicleId, nickname, condition, engineItemUid, installedItemUids, crankcaseBored,
				  prototypeChassis, homologationSig, homologationNote, crankcaseMouthMm, strippedNodes,
				  threadRepairNodes, cylinderSeized, cylinderOversizeMm, crankChamberMm, stage, installedCarPartIds,
				  ecuTimingTrimDeg, disassembly, jetRatio, ignition, clutchWear, gearboxWear, crossShaftWear, totalKm,
				  failure, failureCause)
};
using OwnedVehiclePtr = std::shared_ptr<OwnedVehicle>;

struct SaveData;
namespace EngineRack {
bool HasEngine(const SaveData& career, const OwnedVehicle* owned); // is there one? The scooter may be null
} // namespace EngineRack

/// An engine on the rack. Its items carry `RackTag` as the vehicle they are mounted on.
struct EngineBlock : SharedRecord, EngineTrim {
	static constexpr std::string_view RackPrefix = "rack:";

	std::string uid, name, engineItemUid;
	std::vector<std::string> itemUids;
	std::string vehicleId;
	int64_t createdUtcTicks = 0;
	std::string simJson; // the engine's workshop state

	RECORD_FIELDS(uid, name, engineItemUid, itemUids, vehicleId, createdUtcTicks, crankcaseBored, crankcaseMouthMm,
				  crankChamberMm, cylinderOversizeMm, cylinderSeized, jetRatio, ignition, clutchWear, gearboxWear,
				  crossShaftWear, simJson)

	std::string RackTag() const { return std::string(RackPrefix) + uid; }
};
using EngineBlockPtr = std::shared_ptr<EngineBlock>;

/// Work left with the mechanic of the classic garage.
struct MechanicJob : SharedRecord {
	std::string uid, vehicleUid, targetItemUid;
	std::string jobType; // see Type
	int stageLevel = 0, cost = 0;
	int64_t startUtcTicks = 0, normalEndUtcTicks = 0, actualEndUtcTicks = 0;
	float yieldCap = 0; // best quality that the job can reach
	bool hasError = false;
	int extraRepairCost = 0;
	int seed = 0;
	bool collected = false;

	RECORD_FIELDS(uid, vehicleUid, targetItemUid, jobType, stageLevel, cost, startUtcTicks, normalEndUtcTicks,
				  actualEndUtcTicks, yieldCap, hasError, extraRepairCost, seed, collected)

	JobType Type() const { return EnumUtil::Parse(jobType, JobType::PortWork); }
};

struct GhostSample {
	float t = 0; // s since the start
	float x = 0; // m covered
	RECORD_FIELDS(t, x)
};

/// A best time on the classic garage's test track.
struct BestTimeRecord : SharedRecord {
	std::string key; // vehicle uid, "|" and the mode
	std::string vehicleUid, mode;
	float timeS = 9999, trapKmh = 0, reactionS = 0;
	std::vector<GhostSample> ghost;
	RECORD_FIELDS(key, vehicleUid, mode, timeS, trapKmh, reactionS, ghost)
};

/// What the player gets back for a part that the game no longer has.
struct PartRefund {
	std::string_view partId;
	int euros;
};

struct SaveData : SharedRecord {
	static constexpr int SchemaVersion = 1;
	static const std::array<PartRefund, 24> RemovedPartPrices;

	int schemaVersion = SchemaVersion;
	int balanceRev = 0;
	int64_t lastModifiedUtcTicks = 0;
	std::string playerId;
	int money = 0;
	bool onlineUnlocked = false;
	std::string activeVehicleUid;
	float bestWheelieScore = 0;
	std::vector<ItemPtr> inventory;
	std::vector<OwnedVehiclePtr> vehicles;
	std::vector<std::shared_ptr<MechanicJob>> jobs;
	std::vector<std::shared_ptr<BestTimeRecord>> records;
	std::vector<EngineBlockPtr> engineRack;
	std::vector<std::string> vehiclesOnSale;

	RECORD_FIELDS(schemaVersion, balanceRev, lastModifiedUtcTicks, playerId, money, onlineUnlocked, activeVehicleUid,
				  bestWheelieScore, inventory, vehicles, jobs, records, engineRack, vehiclesOnSale)

	/// Every change of the money by `TrySpend` and `Earn`, after it: signed amount and Italian reason.
	static inline Event<int, const std::string&> OnMoneyChanged;

	void Touch();
	bool TrySpend(int amount, const std::string& reason); // false, with nothing changed, when it can't be paid
	void Earn(int amount, const std::string& reason);
	ItemPtr FindItem(std::string_view uid) const;
	OwnedVehiclePtr FindVehicle(std::string_view uid) const;
	EngineBlockPtr FindBlock(std::string_view uid) const;
	bool HasPart(std::string_view partId) const; // one that is not ruined
	std::shared_ptr<BestTimeRecord> GetRecord(std::string_view key) const;
	ItemPtr AddItem(const std::string& partId, float wear = 0);
	/// Pays and adds a catalogue part; null when it can't be bought or paid. The prototype frame becomes a vehicle.
	ItemPtr BuyPart(const std::string& partId);
	OwnedVehiclePtr CreateVehicle(const std::string& vehicleId, float condition, float engineWear);
	static std::shared_ptr<SaveData> CreateNew();
	/// How many items were taken back for their price because the game no longer has their part. Other unknown parts
	/// came with an update that is missing now: they stay, and wait for it.
	int PurgeRemovedParts();
};
using SavePtr = std::shared_ptr<SaveData>;

} // namespace Torvella
