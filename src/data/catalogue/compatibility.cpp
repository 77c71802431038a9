/*
 * Measures a cylinder against a vehicle and collects the findings in a CompatReport. Evaluate
 * checks displacement, then the spigot in the crankcase mouth, then squish and port timing, which
 * both need the full stack of heights from crank to head. Findings go through Raise, which keeps
 * the worst severity, while unknown dimensions are listed apart and count only at the end.
 * CanMountCylinder reduces the report to yes or no; TrySquish takes the same route to the squish
 * without a report.
 */
#include "data/catalogue/compatibility.h"

#include "engine/core/format.h"

namespace Torvella {

using namespace Engine;

namespace {

constexpr float QuarterPi = 0.7853982f;
constexpr float DegPerRad = 57.29578f;
constexpr float DisplacementTolerance = 0.03f; // share of the declared displacement
// Absorbs rounding: a 60.005 mm spigot still passes a 60 mm mouth.
constexpr float SpigotPlayMm = 0.01f;

// Without an item the cylinder counts as unmachined, with every cut 0. The values are positional
// and must follow the member order of MachiningMods.
MachiningMods ModsOf(const InventoryItem* item) {
	if (!item) return {};
	return {item->cutBaseMm, item->cutDeckMm, item->cutHeadMm, item->raiseExhaustMm, item->raiseTransferMm};
}

/// The heights from crank to head. Known only when all of them are.
struct Stack {
	float crankToBaseMm, rodMm, strokeMm, pinToCrownMm, cylinderHeightMm;

	Stack(const VehicleData& vehicle, const PartData& cylinder)
		: crankToBaseMm(vehicle.crankToBaseMm), rodMm(CompatibilityValidator::Rod(&vehicle, &cylinder)),
		  strokeMm(CompatibilityValidator::Stroke(&vehicle, &cylinder)), pinToCrownMm(cylinder.pinToCrownMm),
		  cylinderHeightMm(cylinder.cylinderHeightMm) {}

	// Must hold before the two methods below are used, since a dimension of 0 means "not given"
	// and would otherwise enter the sums as a real length.
	bool IsKnown() const {
		return crankToBaseMm > 0 && rodMm > 0 && strokeMm > 0 && pinToCrownMm > 0 && cylinderHeightMm > 0;
	}
	float SquishMm(float gasketMm, const MachiningMods& mods) const {
		return CompatibilityValidator::SquishMm(crankToBaseMm, gasketMm, cylinderHeightMm, strokeMm, rodMm,
												pinToCrownMm, mods);
	}
	float OpenAngleDeg(float portHeightMm) const {
		return CompatibilityValidator::PortOpenAngleDeg(portHeightMm, strokeMm, rodMm, pinToCrownMm);
	}
};

void CheckDisplacement(const PartData& cylinder, float strokeMm, CompatReport& report) {
	if (cylinder.bore <= 0 || strokeMm <= 0) {
		report.missing.push_back("alesaggio/corsa");
		return;
	}
	const float declared = cylinder.displacement;
	report.displacementCc = CompatibilityValidator::DisplacementCc(cylinder.bore, strokeMm);
	// With 110 cc declared, a difference of up to 3.3 cc passes. Without a declared figure the
	// computed one is still reported, but compared with nothing.
	if (declared > 0 && std::abs(report.displacementCc - declared) > DisplacementTolerance * declared)
		report.Raise(CompatSeverity::Warning, "Cilindrata calcolata " + Number(report.displacementCc, "0.0") +
												  " cc diversa dalla dichiarata " + Number(declared, "0.0") + " cc");
}

void CheckSpigot(const PartData& cylinder, float mouthMm, CompatReport& report) {
	if (cylinder.spigotMm <= 0 || mouthMm <= 0)
		report.missing.push_back("diametro colletto cilindro / imbocco carter");
	else if (mouthMm + SpigotPlayMm < cylinder.spigotMm)
		report.Raise(CompatSeverity::Block, "Il cilindro (colletto " + Number(cylinder.spigotMm, "0.0") +
												" mm) non entra nell'imbocco carter da " + Number(mouthMm, "0.0") +
												" mm: serve la barenatura");
}

void CheckSquish(const PartData& cylinder, CompatReport& report) {
	const float squish = report.squishMm;
	const std::string text = Number(squish, "0.00");
	// Contact is tested first because a squish of 0 or less would also be under the minimum and
	// end as a mere warning. With limits of 0.45 and 1, 0.30 and 1.20 warn; a maximum of 0 means
	// no upper limit.
	if (squish <= 0)
		report.Raise(CompatSeverity::Block, "Interferenza: il pistone urta la testa (squish " + text + " mm)");
	else if (squish < cylinder.squishMin)
		report.Raise(CompatSeverity::Warning,
					 "Squish " + text + " mm sotto il minimo " + Number(cylinder.squishMin, "0.00") + " mm");
	else if (cylinder.squishMax > 0 && squish > cylinder.squishMax)
		report.Raise(CompatSeverity::Warning,
					 "Squish " + text + " mm sopra il massimo " + Number(cylinder.squishMax, "0.00") + " mm");
}

void CheckPorts(const PartData& cylinder, const Stack& stack, float gasketMm, const MachiningMods& mods,
				CompatReport& report) {
	// Of the cylinder's top face above the crank's axis; the ports are measured down from it.
	const float deckMm = stack.cylinderHeightMm + (stack.crankToBaseMm + gasketMm) - mods.baseCutMm - mods.deckCutMm;
	// Raising a port shortens its depth below the top face, so it stands higher and opens earlier.
	// If the depth isn't given, the angles stay NaN and the port's name is listed as missing.
	const auto time = [&](float portTopMm, float raiseMm, const char* name, float& openDeg, float& durationDeg) {
		if (portTopMm <= 0) return report.missing.push_back(name);
		openDeg = stack.OpenAngleDeg(deckMm - (portTopMm - raiseMm));
		durationDeg = CompatibilityValidator::PortDurationDeg(openDeg);
	};
	time(cylinder.exhaustPortTopMm, mods.exhaustRaiseMm, "quota luce scarico", report.exhaustOpenDegBtdc,
		 report.exhaustDurationDeg);
	time(cylinder.transferPortTopMm, mods.transferRaiseMm, "quota luci travaso", report.transferOpenDegBtdc,
		 report.transferDurationDeg);
}

void CheckGeometry(const VehicleData& vehicle, const PartData& cylinder, const InventoryItem* item,
				   const PartData* gasket, CompatReport& report) {
	const Stack stack(vehicle, cylinder);
	// Returning here leaves the squish NaN, which HasSquish reports as absent.
	if (!stack.IsKnown()) {
		report.missing.push_back("quote biella/cielo/altezza cilindro/asse-albero-base");
		return;
	}
	// Squish and port heights both include the gasket's thickness, so without it the port timings
	// are listed as missing too.
	if (!gasket || gasket->thicknessMm <= 0) {
		for (const char* name : {"spessore guarnizione base", "quota luce scarico", "quota luci travaso"})
			report.missing.push_back(name);
		return;
	}
	const MachiningMods mods = ModsOf(item);
	report.squishMm = stack.SquishMm(gasket->thicknessMm, mods);
	CheckSquish(cylinder, report);
	CheckPorts(cylinder, stack, gasket->thicknessMm, mods, report);
}

} // namespace

// Severity only ever rises, which relies on the enumerators standing from mildest to worst. Each
// message is kept in the issues, but only the first blocking one becomes the reason.
void CompatReport::Raise(CompatSeverity raised, const std::string& message) {
	severity = std::max(severity, raised);
	if (raised == CompatSeverity::Block && blockReason.empty()) blockReason = message;
	issues.push_back(message);
}

CompatReport CompatibilityValidator::Evaluate(const VehicleData* vehicle, const OwnedVehicle* owned,
											  const PartData* cylinder, const InventoryItem* item,
											  const PartData* gasket) {
	CompatReport report;
	if (!vehicle || !cylinder) {
		report.Raise(CompatSeverity::Unknown, "Dati mancanti");
		return report;
	}
	CheckDisplacement(*cylinder, Stroke(vehicle, cylinder), report);
	CheckSpigot(*cylinder, Mouth(vehicle, owned), report);
	CheckGeometry(*vehicle, *cylinder, item, gasket, report);
	// Missing dimensions lift Ok to Unknown and leave a Warning or Block as it is.
	if (!report.missing.empty()) report.severity = std::max(report.severity, CompatSeverity::Unknown);
	return report;
}

// Unknown and Warning still allow mounting. The reason is overwritten on each call and is empty
// when nothing blocks.
bool CompatibilityValidator::CanMountCylinder(const VehicleData* vehicle, const OwnedVehicle* owned,
											  const PartData* cylinder, const InventoryItem* item,
											  const PartData* gasket, std::string& reason) {
	const CompatReport report = Evaluate(vehicle, owned, cylinder, item, gasket);
	reason = report.blockReason;
	return report.severity != CompatSeverity::Block;
}

bool CompatibilityValidator::TrySquish(const VehicleData* vehicle, const OwnedVehicle*, const PartData* cylinder,
									   const InventoryItem* item, const PartData* gasket, float& squishMm) {
	// Set first so that each early return leaves 0. On success the value may be 0 or negative,
	// meaning that piston and head touch, so callers must look at it as well as at the result.
	squishMm = 0;
	if (!vehicle || !cylinder || !gasket || gasket->thicknessMm <= 0) return false;
	const Stack stack(*vehicle, *cylinder);
	if (!stack.IsKnown()) return false;
	squishMm = stack.SquishMm(gasket->thicknessMm, ModsOf(item));
	return true;
}

float CompatibilityValidator::DisplacementCc(float boreMm, float strokeMm) {
	// Bore² × π/4 × stroke gives mm³, and 1000 of them make a cc: 57 × 43 mm is about 109.7 cc.
	return strokeMm * (boreMm * (boreMm * QuarterPi)) / 1000;
}

float CompatibilityValidator::CrownDistanceMm(float crankDeg, float strokeMm, float rodMm, float pinToCrownMm) {
	const float radius = strokeMm / 2, angle = crankDeg / DegPerRad, side = radius * std::sin(angle);
	// The crank's vertical share, plus the rod's by Pythagoras, plus the crown above the pin. The
	// clamp keeps the square root from NaN when the rod is shorter than the crank's sideways
	// offset.
	return radius * std::cos(angle) + std::sqrt(std::max(0.0f, rodMm * rodMm - side * side)) + pinToCrownMm;
}

// With stroke 50, rod 100 and pin to crown 30, a port at 125.5 puts the pin at 95.5: the cosine is
// -254.75 / 4775, so it opens at about 93° and stays open for about 174°. Raised by 1 mm it opens
// at about 90.7°, for about 178.5°.
float CompatibilityValidator::PortOpenAngleDeg(float portHeightMm, float strokeMm, float rodMm, float pinToCrownMm) {
	const float radius = strokeMm / 2;
	const float pinMm = portHeightMm - pinToCrownMm; // where the pin stands when the crown reaches the port
	// Also keeps the division below from a zero divisor; 180 gives a duration of 0.
	if (radius <= 0 || pinMm <= 0) return 180;
	// The triangle of crank, rod and the pin's height: law of cosines.
	const float cosine = (radius * radius + pinMm * pinMm - rodMm * rodMm) / (radius * 2 * pinMm);
	// At 1 or more the port reaches the crown's highest point and is never covered, a duration of
	// 360. At -1 or less the crown never drops below it. Both tests also keep acos within its
	// domain.
	if (cosine >= 1) return 0;
	if (cosine <= -1) return 180;
	return std::acos(cosine) * DegPerRad;
}

float CompatibilityValidator::SquishMm(float crankToBaseMm, float gasketMm, float cylinderHeightMm, float strokeMm,
									   float rodMm, float pinToCrownMm, const MachiningMods& mods) {
	// Base 70, gasket 0.5 and cylinder 85 put the deck at 155.5; stroke 50, rod 100 and pin to
	// crown 30 put the crown at 155. That leaves 0.5 mm, and cutting 0.2 off the base brings it to
	// 0.3.
	const float deckMm = crankToBaseMm + gasketMm + cylinderHeightMm - mods.baseCutMm - mods.deckCutMm;
	const float crownMm = strokeMm / 2 + rodMm + pinToCrownMm; // at top dead centre
	return deckMm - crownMm - mods.headCutMm;
}

// A negative vehicle value is clamped to 0, so callers have one way to see "unknown". Stroke and
// Mouth do the same.
float CompatibilityValidator::Rod(const VehicleData* vehicle, const PartData* cylinder) {
	if (cylinder && cylinder->conRodMm > 0) return cylinder->conRodMm;
	return vehicle ? std::max(0.0f, vehicle->conRodMm) : 0;
}

float CompatibilityValidator::Stroke(const VehicleData* vehicle, const PartData* cylinder) {
	if (cylinder && cylinder->stroke > 0) return cylinder->stroke;
	return vehicle ? std::max(0.0f, vehicle->stockStroke) : 0;
}

float CompatibilityValidator::Mouth(const VehicleData* vehicle, const OwnedVehicle* owned) {
	if (owned && owned->crankcaseMouthMm > 0) return owned->crankcaseMouthMm;
	return vehicle ? std::max(0.0f, vehicle->crankcaseMouthMm) : 0;
}

} // namespace Torvella
