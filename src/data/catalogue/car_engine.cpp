/*
 * Turns an engine preset and a list of tuning parts into the configuration to simulate, along with
 * the torque that the mechanical parts bear. Ids are first looked up in the parts file, alone or
 * gathered over the stages of a vehicle, and the parts found are then applied in list order to a
 * clone of the preset. Most values replace what was there, so of two parts that set the same value
 * the later one counts; camshafts add to it instead.
 */
#include "data/catalogue/car_engine.h"

#include <numbers>

#include "data/catalogue/catalogue_records.h"
#include "engine/core/format.h"

namespace Torvella {

using Category = CarPartCategory;

template <>
struct EnumUtil::Names<CarPartCategory> {
	static constexpr std::string_view list[] = {
		"Turbo",           "Intercooler",     "Injectors", "FuelPump",  "Intake",  "Exhaust",
		"BoostController", "FuelCutDefender", "Ecu",       "Camshafts", "Pistons", "ConRods",
		"Crankshaft",      "Clutch",          "Gearbox",   "Cooling",   "Fuel",    "ValveSprings"};
};

double EngineSpec::DisplacementM3() const {
	// Half the bore, and mm to m in one step. Four cylinders of 86 × 86 mm give a radius of 0.043
	// m and about 0.001998 m³, or 1998 cc.
	const double radiusM = boreMm / 2000;
	return cylinders * std::numbers::pi * radiusM * radiusM * strokeMm / 1000;
}

namespace {

/// 0 in a part leaves the setting as it is.
void SetIfGiven(double& setting, double value) {
	if (value > 0) setting = value;
}

void ApplyTurbo(const CarPartData& part, ForcedInductionSpec& forced) {
	// A turbo record with an empty id counts as no turbo, so a part can change the layout alone.
	if (part.turbo && !part.turbo->id.empty()) forced.turbo = part.turbo;
	if (part.turboLayout == 1) forced.sequentialTwin = false;
	if (part.turboLayout == 2) forced.sequentialTwin = true;
}

void ApplyFuelCut(const CarPartData& part, EcuSpec& ecu) {
	// Three cases: 1.2 moves the cut to 1.2 bar, 0 leaves it alone, and a negative number removes
	// it. `SetIfGiven` passes over negatives, hence the second step.
	SetIfGiven(ecu.boostCutBar, part.boostCutBar);
	if (part.boostCutBar < 0) ecu.boostCutBar = 0; // no cut at all
}

void ApplyEcu(const CarPartData& part, EcuSpec& ecu) {
	SetIfGiven(ecu.boostTargetBar, part.boostTargetBar);
	ApplyFuelCut(part, ecu);
	SetIfGiven(ecu.afrTargetWot, part.afrTarget);
	// Needs a flag of its own, since an offset of 0° is a real setting and can't mean "not given".
	if (part.setsTiming) ecu.advanceOffsetDeg = part.timingOffsetDeg;
}

void ApplyPart(const CarPartData& part, EngineConfig& config, MechanicalLimits& limits) {
	EngineSpec& engine = config.engine;
	switch (part.Category()) {
	case Category::Turbo:
		ApplyTurbo(part, config.forced);
		break;
	case Category::Intercooler:
		SetIfGiven(config.forced.intercoolerEffectiveness, part.icEffectiveness);
		SetIfGiven(config.forced.intercoolerDropKPaAtRef, part.icDropKPaAtRef);
		SetIfGiven(config.forced.intercoolerRefFlowKgS, part.icRefFlowKgS);
		break;
	case Category::Injectors:
		if (!config.fuel) break; // an engine whose fuel isn't limited stays so
		SetIfGiven(config.fuel->injectorCcMinAt3Bar, part.injectorCc);
		if (part.injectorCount >= 1) config.fuel->injectors = part.injectorCount;
		break;
	case Category::FuelPump:
		if (config.fuel) SetIfGiven(config.fuel->pumpLitersPerHour, part.pumpLph);
		break;
	case Category::Intake:
		SetIfGiven(config.breathing.filterDropKPaAtRef, part.filterDropKPa);
		break;
	case Category::Exhaust:
		SetIfGiven(config.breathing.exhaustBackpressureKPaAtRef, part.exhaustBackpressureKPa);
		break;
	case Category::BoostController:
		SetIfGiven(config.ecu.boostTargetBar, part.boostTargetBar);
		break;
	case Category::FuelCutDefender:
		ApplyFuelCut(part, config.ecu);
		break;
	case Category::Ecu:
		ApplyEcu(part, config.ecu);
		SetIfGiven(engine.redlineRpm, part.redlineRpm);
		break;
	case Category::Camshafts:
		// Deltas, which may be negative, so they bypass `SetIfGiven`. Two camshaft parts in one
		// list add up.
		engine.vePeak += part.vePeakDelta;
		engine.vePeakRpm += part.vePeakRpmDelta;
		engine.veWidthHigh += part.veWidthHighDelta;
		break;
	case Category::Pistons:
		SetIfGiven(engine.compressionRatio, part.compressionRatio);
		// Pistons, rods and crankshaft share this one limit, and the last in the list decides, not
		// the weakest: 500 Nm followed by 400 gives 400, the other way round 500.
		SetIfGiven(limits.engineMaxTorqueNm, part.maxTorqueNm);
		break;
	case Category::ConRods:
	case Category::Crankshaft:
		SetIfGiven(limits.engineMaxTorqueNm, part.maxTorqueNm);
		SetIfGiven(engine.redlineRpm, part.redlineRpm);
		break;
	case Category::Clutch:
		SetIfGiven(limits.clutchMaxTorqueNm, part.maxTorqueNm);
		break;
	case Category::Gearbox:
		SetIfGiven(limits.gearboxMaxTorqueNm, part.maxTorqueNm);
		break;
	case Category::Cooling:
		// Accepted in a list, but changes neither the configuration nor the limits.
		break;
	case Category::Fuel:
		SetIfGiven(engine.fuelOctaneRon, part.fuelOctaneRon);
		break;
	case Category::ValveSprings:
		SetIfGiven(engine.redlineRpm, part.redlineRpm);
		break;
	}
}

} // namespace

CarPartCategory CarPartData::Category() const {
	// The category may be stored as a number or as a name. A number is cast without a check of its
	// range, while a name is looked up with `Ecu` as the fallback.
	if (const auto number = Engine::ParseInt(category)) return CarPartCategory(*number);
	return EnumUtil::Parse(category, CarPartCategory::Ecu);
}

EngineConfig EngineAssembler::Apply(const EngineConfig& preset, const std::vector<CarPartPtr>& parts,
									MechanicalLimits& limits) {
	EngineConfig config = Clone(preset);
	// Whatever the caller had in `limits` is discarded. Only the engine's torque comes from the
	// preset; clutch and gearbox start from the defaults of `MechanicalLimits` until a part sets
	// them.
	limits = {.engineMaxTorqueNm = preset.engine.maxTorqueNm};
	for (const CarPartPtr& part : parts)
		if (part) ApplyPart(*part, config, limits);
	return config;
}

// Keeps the order of `ids`, and repeats a part whose id is repeated. Unknown ids are dropped
// silently, so the result can be shorter than the list. The parts are shared with the file, not
// copied.
std::vector<CarPartPtr> EngineAssembler::Resolve(const CarPartsFile& file, const std::vector<std::string>& ids) {
	std::vector<CarPartPtr> parts;
	for (const std::string& id : ids) {
		const auto found = std::ranges::find(file.parts, id, [](const CarPartPtr& part) { return part->id; });
		if (found != file.parts.end()) parts.push_back(*found);
	}
	return parts;
}

std::shared_ptr<StagePackage> EngineAssembler::FindStage(const CarPartsFile& file, std::string_view vehicleId,
														 int level) {
	for (const auto& stage : file.stages)
		if (stage->vehicleId == vehicleId && stage->level == level) return stage;
	return nullptr;
}

std::vector<CarPartPtr> EngineAssembler::StageParts(const CarPartsFile& file, std::string_view vehicleId, int level) {
	std::vector<CarPartPtr> parts; // one of each category, in the order in which the categories first appear
	// Stages build on each other, so those below `level` count too. A missing stage is skipped,
	// and a level under 1 gives an empty list.
	for (int each = 1; each <= level; ++each) {
		const auto stage = FindStage(file, vehicleId, each);
		if (!stage) continue;
		for (const CarPartPtr& part : Resolve(file, stage->partIds)) {
			const auto earlier =
				std::ranges::find(parts, part->Category(), [](const CarPartPtr& p) { return p->Category(); });
			if (earlier == parts.end())
				parts.push_back(part);
			else
				*earlier = part;
		}
	}
	return parts;
}

} // namespace Torvella
