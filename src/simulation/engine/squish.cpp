/*
 * Works out the gap between piston and head, rates it, and picks the base gasket that brings it
 * closest to the cylinder's window. Targets supplies the window, MeasureSquish the gap for one
 * gasket, and GasketForSquish tries the gaskets on sale one after the other with both.
 * SquishPowerFactor stands apart and works on the numbers it is given.
 */
#include "simulation/engine/squish.h"

#include "data/catalogue/compatibility.h"
#include "data/catalogue/database_manager.h"
#include "data/rules/rule_database.h"
#include "simulation/engine/installed_parts.h"

namespace Torvella::AllodolaBuildFactory {

TuningTargets Targets(const PartData* cylinder) {
	using namespace AllodolaVudazaruzoData;
	if (IsOriginalCylinder(cylinder))
		return {SquishOriginalMin, SquishOriginalMax, AdvanceOriginalDeg, AdvanceOriginalDeg};
	TuningTargets targets{SquishTunedMin, SquishTunedMax, AdvanceTunedMinDeg, AdvanceTunedMaxDeg};
	if (!IsReedCylinder(cylinder)) return targets;
	// From a 54 mm stroke up the window is 1.05 to 1.15 mm, below that 0.9 to 1 mm. The ignition
	// advance stays that of a tuned cylinder.
	const bool longStroke = cylinder->stroke >= 54;
	targets.squishMin = longStroke ? 1.05f : 0.9f;
	targets.squishMax = longStroke ? 1.15f : 1;
	return targets;
}

float RoundCaliper(float mm) { return float(Engine::RoundToInt(mm / CaliperResolutionMm)) * CaliperResolutionMm; }

float MeasureSquish(const VehicleData* vehicle, const OwnedVehicle* owned, const PartData* cylinder,
					const InventoryItem* item, const PartData* gasket, float crankStroke) {
	// A longer crank lifts the piston by half the difference.
	const bool strokesKnown = cylinder && cylinder->stroke > 0 && crankStroke > 0;
	// A 53 mm crank under a 51 mm cylinder gives 1 mm. A shorter crank gives a negative lift,
	// which widens the gap.
	const float lift = strokesKnown ? (crankStroke - cylinder->stroke) / 2 : 0;
	float measured = 0;
	if (CompatibilityValidator::TrySquish(vehicle, owned, cylinder, item, gasket, measured))
		return RoundCaliper(measured - lift);

	// Without dimensions the parts count as made for each other.
	const TuningTargets targets = Targets(cylinder);
	// Gap = middle of the window + thicker gasket − what was cut off − lift, mm.
	const float thicker = gasket && gasket->thicknessMm > 0 ? gasket->thicknessMm - StockGasketMm : 0;
	const float cuts = item ? item->cutBaseMm + item->cutDeckMm + item->cutHeadMm : 0;
	// With a window of 1.05 to 1.15, a 0.6 mm gasket, 0.1 mm cut off and no lift: 1.1 + 0.2 - 0.1
	// = 1.2 mm.
	return RoundCaliper((targets.squishMin + targets.squishMax) / 2 + thicker - cuts - lift);
}

float SquishPowerFactor(float squishMm, float min, float max, float collisionMm, bool& collision) {
	collision = squishMm < collisionMm;
	if (collision) return 0.8f;
	// A gap 0.2 mm under the window gives 1.02, and the gain stops at 1.03. Above the window 0.4
	// mm too much gives 0.9, and from 1 mm on the factor stays at 0.75.
	if (squishMm < min) return std::min(1.03f, 1 + 0.1f * (min - squishMm));
	return squishMm <= max ? 1 : std::max(0.75f, 1 - 0.25f * (squishMm - max));
}

std::vector<PartPtr> BaseGaskets() {
	std::vector<PartPtr> gaskets;
	for (const PartPtr& part : DatabaseManager::AllParts())
		if (part->Category() == PartCategory::Gasket && part->thicknessMm > 0 && part->Sellable())
			gaskets.push_back(part);
	std::ranges::stable_sort(gaskets, {}, &PartData::thicknessMm);
	return gaskets;
}

PartPtr GasketForSquish(const VehicleData* vehicle, const OwnedVehicle* owned, const PartData* cylinder,
						const InventoryItem* item, float crankStroke, float& squishMm) {
	constexpr float Alike = 0.0001f; // mm
	const TuningTargets targets = Targets(cylinder);
	float best = std::numeric_limits<float>::max();
	PartPtr chosen;
	// Stays 0, with a null result, when no gasket is on sale.
	squishMm = 0;
	for (const PartPtr& gasket : BaseGaskets()) {
		const float squish = MeasureSquish(vehicle, owned, cylinder, item, gasket.get(), crankStroke);
		const float off = std::max({0.0f, targets.squishMin - squish, squish - targets.squishMax});
		// The margin keeps float noise from passing for a better fit. It prefers the thinnest only
		// because BaseGaskets sorts by thickness.
		if (off >= best - Alike) continue; // of those that serve alike the thinnest
		best = off;
		chosen = gasket;
		squishMm = squish;
	}
	return chosen;
}

} // namespace Torvella::AllodolaBuildFactory
