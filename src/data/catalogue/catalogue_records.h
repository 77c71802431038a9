#pragma once

#include <string>
#include <vector>

#include "data/engine_words.h"

/// The catalogue as it stands in the data files: what the shop sells and which vehicles there are. Read-only once
/// loaded. Lengths are mm, money whole euros, power CV (1 CV = 0.7355 kW); 0 means "not given" unless a field says
/// otherwise.
namespace Torvella {

enum class PartCategory { Cylinder, Carburetor, Exhaust, Ignition, Gasket, Clutch, Ballast, Tool, Other };
enum class VehicleType { Scooter, Allodola, Moto, Auto };
enum class EngineCycle { TwoStroke, FourStroke };
enum class DrivetrainType { Manual, CVT };
enum class StageLevel { None, Stage1, Stage2, Stage3 };

/// Enumerations that the data stores by the name of their member.
namespace EnumUtil {
template <class E>
struct Names; // specialised below with `static constexpr std::string_view list[]`
/// The member with that name, whatever its letter case; else the fallback.
template <class E>
E Parse(std::string_view text, E fallback);
template <class E>
std::string_view Name(E member) {
	return Names<E>::list[size_t(member)];
}
} // namespace EnumUtil

struct PartData : SharedRecord {
	std::string id; // lower-case snake case; "stock_…" is reserved for the vehicles' stock engines
	std::string name, brand;
	std::string category;        // see Category
	int price = 0;               // euros; 0 = can't be bought
	std::string system;          // shelf of the shop: "albero", "carter", …
	std::string note;            // shown with the part; may state the strokes on offer and a venturi size
	std::string gearSet;         // teeth of a gearbox, "12/57 16/53 …"
	std::string missing;         // data still to be confirmed
	std::string priceSrc;        // "pezzo di serie" marks a stock part
	float baseCV = 0, maxCV = 0; // as delivered, and fully worked
	float displacement = 0;      // cc
	float bore = 0, stroke = 0;
	float squishMin = 0.45f, squishMax = 1;
	float wearRate = 1;
	float deckOffsetMm = 0.35f;
	float peakRpm = 0, redlineRpm = 0;
	float exhaustPortDeg = 0, transferPortDeg = 0;
	std::string intake; // in words; a reed valve on the cylinder holds "lamell" and "cil"
	std::string kind;   // sub-type in words; of an exhaust it chooses model and sound
	float conRodMm = 0; // 0 = the vehicle's own
	float pinToCrownMm = 0, cylinderHeightMm = 0, spigotMm = 0;
	float exhaustPortTopMm = 0, transferPortTopMm = 0; // below the cylinder's top face
	float venturiMm = 0;
	float resonanceRpm = 0, resonanceRpmMin = 0, resonanceRpmMax = 0;
	float deltaCvPctMin = 0, deltaCvPctMax = 0; // stated power gain
	float powerGainPct = 0;                     // gain of an exhaust inside its ideal displacement
	float maxCvSupported = 0, maxRpmSupported = 0;
	float idealDispMin = 0, idealDispMax = 0; // cc
	float chtSafeMaxC = 0;                    // °C at the cylinder head
	bool popAndBang = false;
	float thicknessMm = 0;
	float weightKg = 0;
	int cylinders = 0;
	float capacityNm = 0; // torque that a clutch holds
	float peakRpmUser = 0;
	float capacityNmMin = 0, capacityNmMax = 0;
	int corkPlates = 0, steelPlates = 0;
	float corkPlateMm = 0, steelPlateMm = 0;
	float flywheelMassKg = 0, flywheelMassMinKg = 0, flywheelMassMaxKg = 0;
	float flywheelRadiusM = 0;
	bool programmable = false; // ignition with a curve of its own
	bool requiresBoring = false;
	bool liquidCooled = false;
	std::vector<std::string> vehicleTypes; // empty = fits all
	std::string frame;                     // "" or "any" = fits all; "proto" needs the prototype chassis
	bool isStockEngine = false;

	RECORD_FIELDS(id, name, brand, category, price, system, note, gearSet, missing, priceSrc, baseCV, maxCV,
				  displacement, bore, stroke, squishMin, squishMax, wearRate, deckOffsetMm, peakRpm, redlineRpm,
				  exhaustPortDeg, transferPortDeg, intake, kind, conRodMm, pinToCrownMm, cylinderHeightMm, spigotMm,
				  exhaustPortTopMm, transferPortTopMm, venturiMm, resonanceRpm, resonanceRpmMin, resonanceRpmMax,
				  deltaCvPctMin, deltaCvPctMax, powerGainPct, maxCvSupported, maxRpmSupported, idealDispMin,
				  idealDispMax, chtSafeMaxC, popAndBang, thicknessMm, weightKg, cylinders, capacityNm, peakRpmUser,
				  capacityNmMin, capacityNmMax, corkPlates, steelPlates, corkPlateMm, steelPlateMm, flywheelMassKg,
				  flywheelMassMinKg, flywheelMassMaxKg, flywheelRadiusM, programmable, requiresBoring, liquidCooled,
				  vehicleTypes, frame, isStockEngine)

	PartCategory Category() const;
	bool Sellable() const;
	bool FitsVehicleType(VehicleType type) const;
	/// The same part with another stroke.
	std::shared_ptr<const PartData> WithStroke(float strokeMm) const;
	/// Strokes on offer as its note states them, mm; empty when there is no choice.
	static std::vector<float> StrokeOptions(const PartData* part);
};
using PartPtr = std::shared_ptr<const PartData>;

struct VehicleData : SharedRecord {
	std::string id, name, brand;
	std::string type; // see Type
	int basePrice = 0;
	float weightKg = 0;                            // without rider and ballast
	std::vector<std::string> compatibleCategories; // empty accepts nothing
	std::string frame;
	std::string enginePreset, partsCatalog; // data files of a car
	float declaredPowerCV = 0;
	float stockCV = 0, stockWorkedCV = 0, maxCV = 0;
	float displacement = 0, stockBore = 0, stockStroke = 0;
	float crankcaseMouthMm = 0;
	float conRodMm = 0, crankToBaseMm = 0;
	std::string cycle;      // "4T", else two-stroke
	std::string aspiration; // "Turbo"
	bool liquidCooled = false;
	float stockPeakRpm = 0, stockRedlineRpm = 0, idleRpm = 1500;
	float stockAdvanceDeg = 18;
	float stockVenturiMm = 0;
	float stockExhaustResonanceRpm = 0, stockExhaustDispMin = 0, stockExhaustDispMax = 0;
	float flywheelMassKg = 0, flywheelRadiusM = 0;
	float crankInertia = 0; // kg·m², without flywheel
	float stockClutchNm = 0, gearboxMaxNm = 0, crossShaftMaxNm = 0;
	std::string drivetrain; // "CVT", else a gearbox
	std::vector<float> gearRatios;
	float primaryRatio = 1, finalDrive = 1;
	float drivetrainEfficiency = 0.9f;
	float cvtMinRatio = 0.8f, cvtMaxRatio = 2.6f, cvtEngageRpm = 3800, cvtLockRpm = 5500;
	float wheelbaseM = 0, cgHeightM = 0;
	float cgRearDistM = 0; // ahead of the rear axle
	float wheelRadiusM = 0;
	float wheelInertia = 0, frontWheelInertia = 0; // kg·m²
	float cdA = 0, cdATuck = 0;                    // m², upright and tucked in
	float rollingResistance = 0.015f;
	float tractionMu = 1;
	float tireB = 10, tireC = 1.9f, tireE = 0.97f; // magic formula
	float tireOptTempC = 80;
	float tireThermalMassJ = 3000; // J/°C
	float frontBrakeMaxNm = 0, rearBrakeMaxNm = 0;
	float suspTravelM = 0.1f, suspDampingRatio = 0.6f;
	float riderPullNm = 0;

	RECORD_FIELDS(id, name, brand, type, basePrice, weightKg, compatibleCategories, frame, enginePreset, partsCatalog,
				  declaredPowerCV, stockCV, stockWorkedCV, maxCV, displacement, stockBore, stockStroke,
				  crankcaseMouthMm, conRodMm, crankToBaseMm, cycle, aspiration, liquidCooled, stockPeakRpm,
				  stockRedlineRpm, idleRpm, stockAdvanceDeg, stockVenturiMm, stockExhaustResonanceRpm,
				  stockExhaustDispMin, stockExhaustDispMax, flywheelMassKg, flywheelRadiusM, crankInertia,
				  stockClutchNm, gearboxMaxNm, crossShaftMaxNm, drivetrain, gearRatios, primaryRatio, finalDrive,
				  drivetrainEfficiency, cvtMinRatio, cvtMaxRatio, cvtEngageRpm, cvtLockRpm, wheelbaseM, cgHeightM,
				  cgRearDistM, wheelRadiusM, wheelInertia, frontWheelInertia, cdA, cdATuck, rollingResistance,
				  tractionMu, tireB, tireC, tireE, tireOptTempC, tireThermalMassJ, frontBrakeMaxNm, rearBrakeMaxNm,
				  suspTravelM, suspDampingRatio, riderPullNm)

	VehicleType Type() const;
	EngineCycle Cycle() const;
	DrivetrainType Drivetrain() const;
	bool Turbo() const;
	bool IsTwoWheeler() const { return Type() != VehicleType::Auto; }
	bool HasStages() const { return Type() == VehicleType::Auto; }
	bool EngineIsWorkable() const { return Type() != VehicleType::Auto; }
	bool SupportsCategory(PartCategory category) const;
};
using VehiclePtr = std::shared_ptr<const VehicleData>;

struct PartDatabaseFile : SharedRecord {
	std::vector<std::shared_ptr<PartData>> parts;
	RECORD_FIELDS(parts)
};
struct VehicleDatabaseFile : SharedRecord {
	std::vector<std::shared_ptr<VehicleData>> vehicles;
	RECORD_FIELDS(vehicles)
};

// How the enumerations are written.
bool SameWord(std::string_view a, std::string_view b); // whatever the letter case
namespace EnumUtil {
template <>
struct Names<PartCategory> {
	static constexpr std::string_view list[] = {"Cylinder", "Carburetor", "Exhaust", "Ignition", "Gasket",
												"Clutch",   "Ballast",    "Tool",    "Other"};
};
template <>
struct Names<VehicleType> {
	static constexpr std::string_view list[] = {"Scooter", "Allodola", "Moto", "Auto"};
};
template <class E>
E Parse(std::string_view text, E fallback) {
	for (size_t i = 0; i < std::size(Names<E>::list); ++i)
		if (SameWord(text, Names<E>::list[i])) return E(i);
	return fallback;
}
} // namespace EnumUtil

} // namespace Torvella
