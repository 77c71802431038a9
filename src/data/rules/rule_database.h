/*
 * Defines the records on which the game's rules rest and the database that holds them. Records
 * refer to each other by id text instead of by pointer, and the database's lookups take such ids:
 * a race lists riders, a rider names a level, a level names its machining and its parts. The
 * functions of AllodolaVudazaruzoData build the blueprint and the levels from constant tables.
 * Each record repeats its fields in RECORD_FIELDS, so a new field has to be added there as well.
 */
#pragma once

#include "data/rules/blueprint.h"

/// What the game's rules are built on: garages with their tools, blueprints, tuning levels, machining operations,
/// riders and races. Made once, on first use; read-only.
namespace Torvella {

enum class GarageKind { MotoAllodola, Auto };
enum class RaceMode { Drag400, CircuitHillclimb, TestAndTune, Drag200, Drag800, CoastAmalfi };

struct GarageStation {
	std::string id, name, description;
	RECORD_FIELDS(id, name, description)
};

struct WorkshopTool {
	std::string id, name, category;
	float minNm = 0, maxNm = 0; // range of a torque wrench; 0 for other tools
	RECORD_FIELDS(id, name, category, minNm, maxNm)
	bool IsTorqueWrench() const { return maxNm > 0; }
	// Both ends count: a wrench of 5 to 50 Nm covers 5 and 50, but not 51. The test of maxNm is
	// needed because other tools have the range 0 to 0 and would otherwise cover a torque of 0.
	bool Covers(float nm) const { return maxNm > 0 && nm >= minNm && nm <= maxNm; }
};

struct GarageEnvironment : SharedRecord {
	std::string id, displayName;
	GarageKind kind = GarageKind::MotoAllodola;
	std::vector<GarageStation> stations;
	std::vector<WorkshopTool> tools;
	RECORD_FIELDS(id, displayName, kind, stations, tools)

	const WorkshopTool* Tool(std::string_view toolId) const;
	bool HasTool(std::string_view toolId) const { return Tool(toolId) != nullptr; }
	std::string ToolName(std::string_view toolId) const;
	const WorkshopTool* TorqueWrenchFor(float nm) const; // the narrowest that covers it
	static std::shared_ptr<GarageEnvironment> CreateMotoAllodola();
	static std::shared_ptr<GarageEnvironment> CreateAuto();
	static void AddCommon(GarageEnvironment& garage);
};
using GaragePtr = std::shared_ptr<GarageEnvironment>;

/// Ids of the machining operations.
namespace MachiningIds {
// The level and option tables write these ids as plain text, so a change here has to be made there
// too; a mismatch still compiles.
inline constexpr std::string_view PortMatching = "raccordatura_travasi";
inline constexpr std::string_view ChamberBoring = "barenatura_camera_manovella";
inline constexpr std::string_view MouthBoring = "barenatura_imbocco_cilindro";
inline constexpr std::string_view RotaryValveRemoval = "asportazione_valvola_rotante";
inline constexpr std::string_view LongStuds = "prigionieri_lunghi_m7";
} // namespace MachiningIds

struct MachiningDef : SharedRecord {
	std::string id, name, description, toolId;
	int price = 0; // euros
	std::string priceSrc;
	RECORD_FIELDS(id, name, description, toolId, price, priceSrc)
};
using MachiningPtr = std::shared_ptr<MachiningDef>;

/// A complete, proven set-up of the engine.
struct ElaborationLevel : SharedRecord {
	int level = 0; // 1..7
	std::string id, name, cylinderName;
	float boreMm = 0, strokeMm = 0, displacementCc = 0;
	std::string crankName;
	float crankStrokeMm = 0, conRodMm = 0;
	std::string carbName;
	float carbChokeMm = 0;
	int jetMin = 0, jetMax = 0, jetRef = 0;
	std::string primaryName;
	int primaryDriveTeeth = 0, primaryDrivenTeeth = 0;
	std::string clutchName, exhaustName;
	float cvMin = 0, cvMax = 0;
	float kmhMin = 0, kmhMax = 0;
	float squishTargetMinMm = 0, squishTargetMaxMm = 0;
	float advanceMinDeg = 0, advanceMaxDeg = 0;
	std::string sparkPlug;
	float compressionRatio = 0, expectedDynoCv = 0;
	std::vector<std::string> requiredMachining, recommendedMachining;
	std::string cylinderPartId, carbPartId, exhaustPartId, clutchPartId, primaryPartId, crankPartId, gasketPartId;
	std::string notes;
	RECORD_FIELDS(level, id, name, cylinderName, boreMm, strokeMm, displacementCc, crankName, crankStrokeMm, conRodMm,
				  carbName, carbChokeMm, jetMin, jetMax, jetRef, primaryName, primaryDriveTeeth, primaryDrivenTeeth,
				  clutchName, exhaustName, cvMin, cvMax, kmhMin, kmhMax, squishTargetMinMm, squishTargetMaxMm,
				  advanceMinDeg, advanceMaxDeg, sparkPlug, compressionRatio, expectedDynoCv, requiredMachining,
				  recommendedMachining, cylinderPartId, carbPartId, exhaustPartId, clutchPartId, primaryPartId,
				  crankPartId, gasketPartId, notes)

	float AdvanceTarget() const { return (advanceMinDeg + advanceMaxDeg) * 0.5f; }
	// Reduction of the primary drive: 69 driven teeth on 15 give 4.6, 72 on 24 give 3. With fewer
	// than 2 driving teeth it divides by 1, so a record that was never filled, 0 on 0, yields 0
	// instead of a division by zero.
	float PrimaryRatio() const {
		return float(primaryDrivenTeeth) / float(primaryDriveTeeth >= 2 ? primaryDriveTeeth : 1);
	}
	// Middle of the stated power: 1.5 to 2.2 at level 1 gives 1.85. It is independent of
	// expectedDynoCv, which holds 1.8 there.
	float CvMid() const { return (cvMin + cvMax) * 0.5f; }
	// Halfway through the window: 0.9 to 1.1 mm gives 1.0.
	float SquishTarget() const { return (squishTargetMinMm + squishTargetMaxMm) * 0.5f; }
	// Gives, for instance, "1) Originale Restauro".
	std::string Label() const { return std::to_string(level) + ") " + name; }
};
using LevelPtr = std::shared_ptr<ElaborationLevel>;

struct RaceEventDef : SharedRecord {
	std::string id, name, description;
	RaceMode mode = RaceMode::Drag400;
	int entryFee = 0;
	std::vector<int> prizes; // by place, from the first
	bool riskFree = false;   // neither fee nor prize
	std::vector<std::string> aiRiderIds;
	RECORD_FIELDS(id, name, description, mode, entryFee, prizes, riskFree, aiRiderIds)

	int FeeNow() const; // with an account 0: its few coins for a victory would not cover one
};
using RacePtr = std::shared_ptr<RaceEventDef>;

struct AIRiderProfile : SharedRecord {
	std::string id, name, levelId;
	std::string cylinderPartIdOverride, clutchPartIdOverride, exhaustPartIdOverride; // empty = the level's
	float reactionS = 0.35f, shiftDelayS = 0.18f;
	float brakingMargin = 1.1f; // above 1 brakes earlier
	Colour color{1, 1, 1};
	RECORD_FIELDS(id, name, levelId, cylinderPartIdOverride, clutchPartIdOverride, exhaustPartIdOverride, reactionS,
				  shiftDelayS, brakingMargin, color)
};
using RiderPtr = std::shared_ptr<AIRiderProfile>;

struct AllodolaSimDatabase : SharedRecord {
	static constexpr std::string_view ResourcePath = "AllodolaSim/AllodolaSimDatabase";

	int version = 0;
	std::vector<GaragePtr> garages;
	std::vector<BlueprintPtr> blueprints;
	std::vector<LevelPtr> levels;
	std::vector<MachiningPtr> machining;
	std::vector<RiderPtr> aiRiders;
	std::vector<RacePtr> races;
	RECORD_FIELDS(version, garages, blueprints, levels, machining, aiRiders, races)

	GaragePtr Garage(std::string_view id) const;
	BlueprintPtr Blueprint(std::string_view id) const;
	// Takes the level's number, the overload below its id: 2 and "lv2_turismo" belong to the same
	// level.
	LevelPtr Level(int number) const;
	LevelPtr Level(std::string_view id) const;
	MachiningPtr Machining(std::string_view id) const;
	RiderPtr Rider(std::string_view id) const;
	RacePtr Race(std::string_view id) const;
	RacePtr Race(RaceMode mode) const;
	// The id is written out here and must stay equal to AllodolaVudazaruzoData::BlueprintId, which
	// the builder stores in the blueprint.
	BlueprintPtr Vudazaruzo() const { return Blueprint("allodola_vudazaruzo"); }
	// The blueprint carries the same id as its garageEnvironmentId, so the two have to change
	// together.
	GaragePtr MotoGarage() const { return Garage("garage_moto_allodola"); }

	/// The one database of the process.
	static std::shared_ptr<AllodolaSimDatabase> Load();
	static void ClearCache(); // the next Load starts anew
	static std::shared_ptr<AllodolaSimDatabase> CreateDefault();
};
using DatabasePtr = std::shared_ptr<AllodolaSimDatabase>;

/// The built-in data, and the conversion of assemblies that older versions stored.
namespace AllodolaVudazaruzoData {
inline constexpr int Version = 10;
inline constexpr std::string_view BlueprintId = "allodola_vudazaruzo";

// Figures that the assembly steps name.
inline constexpr float AxialPlayMinMm = 0.15f, AxialPlayMaxMm = 0.3f; // gearbox
// The Italian texts of the steps spell such figures out, here as "gioco leva 2 mm"; a new value
// does not reach them by itself.
inline constexpr float ClutchLeverPlayMm = 2;
// The level table has its own window for each level, such as 1.1 to 1.2 mm at level 5, and does
// not read these constants.
inline constexpr float SquishOriginalMin = 1.4f, SquishOriginalMax = 1.6f, SquishTunedMin = 0.9f,
					   SquishTunedMax = 1.1f; // mm
inline constexpr float AdvanceOriginalDeg = 19, AdvanceTunedMinDeg = 17, AdvanceTunedMaxDeg = 18;
inline constexpr float BearingSeatTempC = 100;
// Follows from the tyre size 3.00-10, 3 inches wide on a 10 inch rim: 3 * 25.4 = 76.2 mm and (10 +
// 2 * 3) * 25.4 = 406.4 mm.
inline constexpr float TyreDiameterMm = 406.4f, TyreWidthMm = 76.2f;

void Fill(AllodolaSimDatabase& database);
// Builds a new blueprint at each call, as Levels does with its levels; neither keeps a copy.
BlueprintPtr Vudazaruzo();
std::vector<MachiningPtr> Machining();
std::vector<LevelPtr> Levels();
std::vector<RiderPtr> Riders();
std::vector<RacePtr> Races();
bool MigrateAssembly(AssemblyProgress* progress); // true when anything was converted
} // namespace AllodolaVudazaruzoData

} // namespace Torvella
