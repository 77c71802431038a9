/*
 * Adds measurement noise to a build's squish gap, grades the reading in words and looks for a base
 * gasket. Verdict and SuggestGasket both take their band from Optimal, so the grade and the advice
 * follow one scale. No reading is kept here: the caller stores it and supplies the seed.
 */
#include "classic/mechanic/squish_gauge.h"

#include "data/catalogue/database_manager.h"
#include "engine/core/random.h"

namespace Torvella {

using namespace Engine;

bool SquishMeasurementTool::HasTool(const SaveData& career) { return career.HasPart(ToolPartId); }

float SquishMeasurementTool::Measure(const EngineBuild& build, int seed) {
	constexpr float SpreadMm = 0.04f;
	const float reading = build.squishMm + (Random(uint64_t(seed)).NextFloat() - 0.5f) * SpreadMm;
	return float(RoundToInt(reading * 100)) / 100;
}

void SquishMeasurementTool::Optimal(const PartData& engine, float& lo, float& hi) {
	const float width = engine.squishMax - engine.squishMin;
	// Limits of 1.0 and 2.0 mm give a band from 1.25 to 1.65, nearer the tight end.
	lo = engine.squishMin + 0.25f * width;
	hi = engine.squishMin + 0.65f * width;
}

std::string SquishMeasurementTool::Verdict(const EngineBuild& build, float readingMm) {
	float lo, hi;
	Optimal(*build.engine, lo, hi);
	if (readingMm < build.engine->squishMin) return "ATTENZIONE: sotto il minimo, il pistone tocca la testa.";
	if (readingMm < lo) return "Squish stretto: ottima compressione, margine ridotto.";
	if (readingMm <= hi) return "Squish nella banda ottimale.";
	if (readingMm <= build.engine->squishMax) return "Squish largo: perdi potenza, poca turbolenza.";
	return "Squish oltre il massimo: forte perdita di potenza.";
}

PartPtr SquishMeasurementTool::SuggestGasket(const VehicleData& vehicle, const PartData& engine) {
	float lo, hi;
	Optimal(engine, lo, hi);
	// The gap is taken as gasket plus deck offset: a middle of 1.45 and an offset of 0.2 ask for
	// 1.25 mm.
	const float wantedMm = (lo + hi) / 2 - engine.deckOffsetMm;
	const std::vector<PartPtr> gaskets = DatabaseManager::GetCompatibleParts(vehicle, PartCategory::Gasket);
	const auto best = std::ranges::min_element(
		gaskets, {}, [&](const PartPtr& gasket) { return std::abs(gasket->thicknessMm - wantedMm); });
	return best == gaskets.end() ? nullptr : *best;
}

} // namespace Torvella
