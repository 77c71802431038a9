/*
 * Gathers what is mounted on an owned vehicle and works out the figures that the simulation runs
 * on. Resolve first finds the parts, then sets mass, displacement and red line, on which the later
 * steps build. Two-wheelers get their factors from DynoMathSolver; other vehicles have
 * EnginePhysics sampled into a power curve if a configuration exists. The factors are multiplied
 * into staticFactor at the end. PhysicsCV and PhysicsAfr read the sampled curve and must not be
 * called while it is empty.
 */
#include "simulation/engine/engine_build.h"

#include "data/catalogue/compatibility.h"
#include "data/catalogue/database_manager.h"
#include "simulation/engine/car_engine_physics.h"
#include "simulation/engine/engine_curve.h"

namespace Torvella {

namespace {

constexpr float PeakBelowRedline = 0.96f;   // highest peak that the red line leaves room for
// At 100 percent wear, 0.78 of the power is left.
constexpr float PowerLostPerWear = 0.0022f; // share for each percent of the engine's wear
constexpr float HighestWorkFraction = 1.22f;
constexpr float StockGasketMm = 0.4f;
constexpr float FittingSlackCc = 2; // by which an exhaust's ideal range may be missed
constexpr float CurveStartRpm = 500;

// Zero or less counts as not given throughout this code.
float Given(float value, float otherwise) { return value > 0 ? value : otherwise; }
float FlywheelInertia(float massKg, float radiusM) { return 0.5f * massKg * radiusM * radiusM; } // a disc

/// Finds what is mounted, the latest of each category.
void CollectParts(EngineBuild& b, const SaveData& career) {
	b.engineItem = career.FindItem(b.owned->engineItemUid);
	if (b.engineItem) b.engine = DatabaseManager::GetPart(b.engineItem->partId);
	// The steps after this one dereference the engine without a test, so a stock part has to exist
	// for the vehicle. It also steps in when the item is found but its part is not.
	if (!b.engine) b.engine = DatabaseManager::GetStockEnginePart(*b.vehicle);

	// Items or parts that cannot be found are passed over. For each category the last one in the
	// list stays, except for ballast, which adds up.
	for (const std::string& uid : b.owned->installedItemUids) {
		const ItemPtr item = career.FindItem(uid);
		const PartPtr part = item ? DatabaseManager::GetPart(item->partId) : nullptr;
		if (!part) continue;
		switch (part->Category()) {
		case PartCategory::Carburetor:
			b.carb = part;
			break;
		case PartCategory::Exhaust:
			b.exhaust = part;
			break;
		case PartCategory::Ignition:
			b.ignitionPart = part;
			break;
		case PartCategory::Gasket:
			b.gasket = part;
			break;
		case PartCategory::Clutch:
			b.clutch = part;
			break;
		case PartCategory::Ballast:
			b.ballastKg += part->weightKg;
			break;
		default:
			break;
		}
	}
}

float PeakRpm(const EngineBuild& b) {
	// A mounted exhaust without a resonance does not bring back the stock one; the engine's own
	// peak is used instead. A peak set by the user goes before both, but the red line still caps
	// it, so redlineRpm must be set first.
	const float resonance = b.exhaust ? b.exhaust->resonanceRpm : b.vehicle->stockExhaustResonanceRpm;
	const float wanted = Given(b.engine->peakRpmUser, Given(resonance, b.engine->peakRpm));
	return std::min(wanted, PeakBelowRedline * b.redlineRpm);
}

void ResolveScooter(EngineBuild& b) {
	const VehicleData& vehicle = *b.vehicle;
	const PartData& engine = *b.engine;
	// Comes first because the best venturi below depends on the peak.
	b.peakRpm = PeakRpm(b);
	b.exhaustMatch =
		b.exhaust
			? DynoMathSolver::ExhaustMatch(b.displacement, b.exhaust->idealDispMin, b.exhaust->idealDispMax)
			: DynoMathSolver::ExhaustMatch(b.displacement, vehicle.stockExhaustDispMin, vehicle.stockExhaustDispMax);

	b.venturiMm = b.carb ? b.carb->venturiMm : vehicle.stockVenturiMm;
	b.optimalVenturiMm = DynoMathSolver::OptimalVenturi(b.displacement, b.peakRpm);
	b.carbFlow = DynoMathSolver::CarbFlowFactor(b.venturiMm, b.optimalVenturiMm);

	// The estimate from gasket and deck, which gives way to the measured value when TrySquish has
	// one. The factor is worked out after that, from whichever holds.
	b.squishMm = (b.gasket ? b.gasket->thicknessMm : StockGasketMm) + engine.deckOffsetMm;
	float measured = 0;
	if (CompatibilityValidator::TrySquish(&vehicle, b.owned.get(), &engine, b.engineItem.get(), b.gasket.get(),
										  measured))
		b.squishMm = measured;
	b.squishFactor = DynoMathSolver::SquishFactor(b.squishMm, engine.squishMin, engine.squishMax, b.squishCollision);

	b.baseCV = engine.baseCV;
	// Work on the engine adds a share of the gap between base and maximum. From 5 to 10 CV the
	// highest fraction, 1.22, gives 6.1 CV more, so good work can pass the maximum. A maximum
	// below the base costs nothing.
	if (b.engineItem)
		b.workedBonusCV = std::clamp(b.engineItem->workFraction, 0.0f, HighestWorkFraction) *
						  std::max(0.0f, engine.maxCV - engine.baseCV);
	b.nominalCV = b.baseCV + b.workedBonusCV;

	const PartData* flywheel = b.ignitionPart.get();
	// An ignition part that leaves out mass or radius borrows the vehicle's value for that figure
	// alone. A disc of 1 kg and 0.05 m adds 0.00125 kg m².
	b.flywheelInertia =
		vehicle.crankInertia +
		FlywheelInertia(flywheel ? Given(flywheel->flywheelMassKg, vehicle.flywheelMassKg) : vehicle.flywheelMassKg,
						flywheel ? Given(flywheel->flywheelRadiusM, vehicle.flywheelRadiusM) : vehicle.flywheelRadiusM);
	b.clutchCapacityNm = b.clutch ? b.clutch->capacityNm : vehicle.stockClutchNm;
}

/// Draws the car's power curve from its configuration and parts. Without a configuration the simple figures stay.
void BuildPhysics(EngineBuild& b) {
	const std::shared_ptr<EngineConfig> preset = DatabaseManager::GetEngineConfig(b.vehicle.get());
	if (!preset) return;
	std::vector<CarPartPtr> parts;
	if (const auto catalogue = DatabaseManager::GetCarCatalog(b.vehicle.get()))
		parts = EngineAssembler::Resolve(*catalogue, b.owned->installedCarPartIds);
	// The build gets a configuration of its own, so the owner's timing trim added next does not
	// reach the preset.
	b.physics = std::make_shared<EngineConfig>(EngineAssembler::Apply(*preset, parts, b.limits));
	b.physics->ecu.advanceOffsetDeg += b.owned->ecuTimingTrimDeg;
	// Replaces the red line that Resolve set, before the curve is laid out up to it.
	b.redlineRpm = std::min(float(b.physics->engine.redlineRpm), EngineBuild::HighestRpm);
	b.idleRpm = float(b.physics->engine.idleRpm);

	// At least two points, because PhysicsCV interpolates between neighbours. The count is rounded
	// down, so the last point may lie below the red line.
	const int count = std::max(2, Engine::FloorToInt((b.redlineRpm - CurveStartRpm) / EngineBuild::CurveStep) + 1);
	float best = 0;
	for (int i = 0; i < count; ++i) {
		const float rpm = CurveStartRpm + EngineBuild::CurveStep * float(i);
		const EngineState state = EnginePhysics::EvaluateWot(*b.physics, rpm);
		// Drag and figures that are not finite are stored as 0, which keeps the curve fit for
		// interpolation.
		const float cv = std::isfinite(state.PowerCV()) ? std::max(0.0f, float(state.PowerCV())) : 0;
		b.curveRpm.push_back(rpm);
		b.curveCv.push_back(cv);
		b.curveAfr.push_back(float(state.afr));
		// Strictly greater, so the lowest speed wins among equals. If no point gives power, the
		// peak from ResolveCar stays.
		if (cv > best) {
			best = cv;
			b.peakRpm = rpm;
		}
		// These three gather the worst case over the whole curve, not the state at the peak.
		b.fuelLimited |= state.fuelLimited;
		b.maxBoostBar = std::max(b.maxBoostBar, float(state.boostBar));
		b.maxKnock = std::max(b.maxKnock, float(state.knockIndex));
	}
	b.baseCV = b.nominalCV = best;
	if (b.limits.clutchMaxTorqueNm > 0) b.clutchCapacityNm = float(b.limits.clutchMaxTorqueNm);
}

void ResolveCar(EngineBuild& b) {
	const VehicleData& vehicle = *b.vehicle;
	// Simple figures first, since BuildPhysics overwrites them only as far as it has better ones.
	b.peakRpm = Given(b.engine->peakRpm, vehicle.stockPeakRpm);
	b.baseCV = b.nominalCV = b.engine->baseCV;
	b.flywheelInertia = vehicle.crankInertia + FlywheelInertia(vehicle.flywheelMassKg, vehicle.flywheelRadiusM);
	b.clutchCapacityNm = vehicle.stockClutchNm;
	BuildPhysics(b);
}

} // namespace

std::shared_ptr<EngineBuild> EngineBuild::Resolve(const OwnedVehiclePtr& owned, const SaveData& career) {
	const VehiclePtr vehicle = owned ? DatabaseManager::GetVehicle(owned->vehicleId) : nullptr;
	if (!vehicle) return nullptr;

	const auto build = std::make_shared<EngineBuild>();
	EngineBuild& b = *build;
	b.owned = owned;
	b.vehicle = vehicle;
	// Whatever is not a four-stroke is treated as a two-stroke.
	b.twoStroke = vehicle->Cycle() != EngineCycle::FourStroke;
	b.turbo = vehicle->Turbo();
	CollectParts(b, career);
	b.totalMassKg = b.ballastKg + vehicle->weightKg;
	b.displacement = Given(b.engine->displacement, vehicle->displacement);
	// Has to stand before ResolveScooter, whose peak is capped by it.
	b.redlineRpm = std::min(Given(b.engine->redlineRpm, vehicle->stockRedlineRpm), HighestRpm);
	b.idleRpm = vehicle->idleRpm;
	b.programmable = !vehicle->IsTwoWheeler() || (b.ignitionPart && b.ignitionPart->programmable);
	b.popAndBang = b.exhaust && b.exhaust->popAndBang;
	if (b.engineItem) b.wearFactor = 1 - PowerLostPerWear * std::clamp(b.engineItem->wear, 0.0f, 100.0f);

	if (vehicle->IsTwoWheeler())
		ResolveScooter(b);
	else
		ResolveCar(b);

	b.exhaustGain = ExhaustGainFor(b.exhaust.get(), b.displacement);
	// ResolveCar does not touch squish, exhaust match or carburettor flow, so for cars these keep
	// their initial values here.
	b.staticFactor = b.exhaustGain * (b.squishFactor * b.exhaustMatch * b.carbFlow * b.wearFactor);
	return build;
}

float EngineBuild::ExhaustGainFor(const PartData* exhaust, float displacementCc) {
	if (!exhaust || exhaust->powerGainPct <= 0 || exhaust->idealDispMax <= 0) return 1;
	// An ideal range of 68 to 72 cm³ thus accepts 66 to 74. Outside it the exhaust's gain is
	// dropped altogether: 8 % means either 1.08 or 1.
	const bool fits = displacementCc >= exhaust->idealDispMin - FittingSlackCc &&
					  displacementCc <= exhaust->idealDispMax + FittingSlackCc;
	return fits ? 1 + exhaust->powerGainPct / 100 : 1;
}

float EngineBuild::PhysicsCV(float rpm) const {
	const float first = curveRpm.front();
	// Below the first point the power runs in a straight line down to 0 at standstill.
	if (rpm <= first) return curveCv.front() * rpm / std::max(1.0f, first);
	if (rpm >= redlineRpm) return 0;
	const float at = (rpm - first) / CurveStep;
	// Stops at the last pair of points. Between the last point and the red line t is held at 1, so
	// the last power stays until the drop to 0.
	const int k = std::clamp(int(at), 0, int(curveCv.size()) - 2);
	const float t = std::clamp(at - float(k), 0.0f, 1.0f);
	return curveCv[size_t(k)] + t * (curveCv[size_t(k) + 1] - curveCv[size_t(k)]);
}

float EngineBuild::PhysicsAfr(float rpm) const {
	// Takes the nearest point without interpolating; speeds beyond either end get the end's value.
	const int index = Engine::RoundToInt((rpm - curveRpm.front()) / CurveStep);
	return curveAfr[size_t(std::clamp(index, 0, int(curveAfr.size()) - 1))];
}

float EngineBuild::Afr() const {
	if (HasPhysicsCurve()) return PhysicsAfr(peakRpm);
	// For a carburettor the mixture leans out with the root of the air's density: 0.81 of the
	// density gives 0.9 of the ratio.
	return DynoMathSolver::Afr(*this, owned->jetRatio) * std::sqrt(std::clamp(airDensityRatio, 0.5f, 1.5f));
}

float EngineBuild::Advance(float rpm) const { return owned->ignition.Evaluate(rpm); }

float EngineBuild::MbtAdvance(float rpm) const { return OptimalAdvanceDeg(vehicle->Cycle(), turbo, rpm, redlineRpm); }

} // namespace Torvella
