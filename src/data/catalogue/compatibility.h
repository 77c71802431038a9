#pragma once

#include <limits>
#include <string>
#include <vector>

#include "data/career/career.h"

/// Does a cylinder fit a crankcase and its crank? Worked out from measured dimensions; what is not known never blocks.
/// Lengths are mm, angles degrees of crank rotation.
namespace Torvella {

enum class CompatSeverity {
	Ok,
	Unknown, // dimensions are missing
	Warning,
	Block // can't be mounted
};

struct CompatReport {
	static constexpr float None = std::numeric_limits<float>::quiet_NaN();

	CompatSeverity severity = CompatSeverity::Ok;
	std::string blockReason;          // of the first that blocks
	std::vector<std::string> issues;  // Italian, in order
	std::vector<std::string> missing; // names of the missing dimensions
	float displacementCc = -1;        // -1 = not computed
	float squishMm = None;
	float exhaustOpenDegBtdc = None, exhaustDurationDeg = None; // before top dead centre; how long it is open
	float transferOpenDegBtdc = None, transferDurationDeg = None;

	bool HasSquish() const { return squishMm == squishMm; }
	void Raise(CompatSeverity raised, const std::string& message);
};

/// What has been machined off a cylinder.
struct MachiningMods {
	float baseCutMm = 0, deckCutMm = 0, headCutMm = 0;
	float exhaustRaiseMm = 0, transferRaiseMm = 0;
};

namespace CompatibilityValidator {

/// `owned`, `item` (the cylinder's own) and `gasket` (under its base) may be null.
CompatReport Evaluate(const VehicleData* vehicle, const OwnedVehicle* owned, const PartData* cylinder,
					  const InventoryItem* item, const PartData* gasket);
/// False, with the reason, when something blocks.
bool CanMountCylinder(const VehicleData* vehicle, const OwnedVehicle* owned, const PartData* cylinder,
					  const InventoryItem* item, const PartData* gasket, std::string& reason);
/// False, with a squish of 0, when a dimension is missing.
bool TrySquish(const VehicleData* vehicle, const OwnedVehicle* owned, const PartData* cylinder,
			   const InventoryItem* item, const PartData* gasket, float& squishMm);

float DisplacementCc(float boreMm, float strokeMm);
/// Height of the piston's crown above the crank's axis.
float CrownDistanceMm(float crankDeg, float strokeMm, float rodMm, float pinToCrownMm);
/// Angle from top dead centre at which the crown uncovers a port of that height above the crank's axis.
float PortOpenAngleDeg(float portHeightMm, float strokeMm, float rodMm, float pinToCrownMm);
inline float PortDurationDeg(float openAngleDeg) { return 360 - 2 * openAngleDeg; }
float SquishMm(float crankToBaseMm, float gasketMm, float cylinderHeightMm, float strokeMm, float rodMm,
			   float pinToCrownMm, const MachiningMods& mods);
inline float RatioFromTeeth(float driven, float drive) { return drive > 0 ? driven / drive : 0; }

// The cylinder's own dimension, else the vehicle's; 0 when neither is known.
float Rod(const VehicleData* vehicle, const PartData* cylinder);
float Stroke(const VehicleData* vehicle, const PartData* cylinder);
float Mouth(const VehicleData* vehicle, const OwnedVehicle* owned); // of the crankcase, as bored

/// How many of the catalogue's dimensions are filled in; for whoever keeps the data.
std::string AuditReport();

} // namespace CompatibilityValidator

} // namespace Torvella
