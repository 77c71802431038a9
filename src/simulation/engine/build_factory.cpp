/*
 * Mounts catalogue parts on a scooter of a career and works out the engine they make together.
 * ApplyLevel passes a tuning level's parts through InstallEngine and InstallPart, then resets
 * ignition and jet ratio; CreateTemp does so in a career of its own. Build starts from what
 * EngineBuild::Resolve finds, and one step after the other corrects that same build: gears,
 * carburettor, squish, prototype rules, intake, and last the player's settings. The order counts,
 * because later steps read what earlier ones wrote.
 */
#include "simulation/engine/build_factory.h"
#include "data/catalogue/part_function.h"
#include "simulation/engine/carburettor_jets.h"
#include "simulation/engine/gears.h"
#include "simulation/engine/squish.h"

#include "data/catalogue/compatibility.h"
#include "data/catalogue/database_manager.h"
#include "engine/core/log.h"
#include "simulation/engine/engine_curve.h"
#include "simulation/engine/fuel_mix.h"
#include "simulation/engine/intake_rules.h"
#include "simulation/engine/prototype_rules.h"
#include "simulation/riding/seat_and_rims.h"

namespace Torvella::AllodolaBuildFactory {

// Changes to the career

OwnedVehiclePtr PlayerAllodola(SaveData& career) {
	// The active vehicle goes first, then the first scooter in the list. Only a career without one
	// gets a new scooter, so asking can change the career.
	const auto isAllodola = [](const OwnedVehiclePtr& owned) {
		return owned && owned->vehicleId == VudazaruzoVehicleId;
	};
	if (const OwnedVehiclePtr active = career.FindVehicle(career.activeVehicleUid); isAllodola(active)) return active;
	const auto first = std::ranges::find_if(career.vehicles, isAllodola);
	return first != career.vehicles.end() ? *first : career.CreateVehicle(std::string(VudazaruzoVehicleId), 100, 0);
}

// Sets only the item's side of the link; the caller must enter the returned item's uid on the
// vehicle.
static ItemPtr AddMounted(SaveData& career, const OwnedVehicle& owned, const std::string& partId) {
	const ItemPtr item = career.AddItem(partId);
	item->installedOnVehicleUid = owned.uid;
	return item;
}

void InstallEngine(SaveData& career, OwnedVehicle& owned, const std::string& partId) {
	// Tested before anything comes off, so an unknown id leaves the old cylinder mounted.
	if (partId.empty() || !DatabaseManager::GetPart(partId)) {
		Engine::Log::Warning("[AllodolaSim] cilindro non in catalogo: " + partId);
		return;
	}
	// The old cylinder stays in the career as an item that is mounted nowhere.
	if (const ItemPtr old = career.FindItem(owned.engineItemUid)) old->installedOnVehicleUid.clear();
	owned.engineItemUid = AddMounted(career, owned, partId)->uid;
}

void InstallPart(SaveData& career, OwnedVehicle& owned, const std::string& partId) {
	// An empty id means no choice: what is mounted stays, without a warning.
	if (partId.empty()) return;
	const PartPtr part = DatabaseManager::GetPart(partId);
	if (!part) {
		Engine::Log::Warning("[AllodolaSim] pezzo non in catalogo: " + partId);
		return;
	}
	const std::string function = Function(part.get());
	// One part for each function: whatever has the new part's function comes off first. A uid
	// whose item or catalogue part can't be found stays, since its function is unknown.
	std::erase_if(owned.installedItemUids, [&](const std::string& uid) {
		const ItemPtr item = career.FindItem(uid);
		const PartPtr mounted = item ? DatabaseManager::GetPart(item->partId) : nullptr;
		if (!mounted || Function(mounted.get()) != function) return false;
		item->installedOnVehicleUid.clear();
		return true;
	});
	owned.installedItemUids.push_back(AddMounted(career, owned, partId)->uid);
}

void ApplyLevel(SaveData& career, OwnedVehicle& owned, const ElaborationLevel& level, const AIRiderProfile* rider) {
	// The rider's own choice wins unless it is empty; without a rider the level decides.
	const auto riders = [rider](std::string AIRiderProfile::*choice, const std::string& levels) {
		return rider && !(rider->*choice).empty() ? rider->*choice : levels;
	};
	const std::string cylinderId = riders(&AIRiderProfile::cylinderPartIdOverride, level.cylinderPartId);
	InstallEngine(career, owned, cylinderId);
	InstallPart(career, owned, level.carbPartId);
	InstallPart(career, owned, riders(&AIRiderProfile::exhaustPartIdOverride, level.exhaustPartId));
	InstallPart(career, owned, riders(&AIRiderProfile::clutchPartIdOverride, level.clutchPartId));
	InstallPart(career, owned, level.primaryPartId);
	InstallPart(career, owned, level.crankPartId);
	InstallPart(career, owned, level.gasketPartId);

	// The cylinder chosen above, the rider's included, sets the redline for the ignition. If it
	// has none, the vehicle's stock redline steps in.
	const PartPtr cylinder = DatabaseManager::GetPart(cylinderId);
	const VehiclePtr vehicle = DatabaseManager::GetVehicle(owned.vehicleId);
	float redlineRpm = cylinder ? cylinder->redlineRpm : 0;
	if (redlineRpm <= 0 && vehicle) redlineRpm = vehicle->stockRedlineRpm;
	owned.ignition = IgnitionCurveData::CreateFlat(level.AdvanceTarget(), redlineRpm);
	owned.jetRatio = 1;
}

TempScooter CreateTemp(const ElaborationLevel& level, const AIRiderProfile* rider) {
	TempScooter temp{std::make_shared<SaveData>(), nullptr};
	temp.vehicle = temp.career->CreateVehicle(std::string(VudazaruzoVehicleId), 100, 0);
	// The vehicle knows its parts only by uid, so it is returned with the career that holds them.
	// Without a vehicle the pointer stays null.
	if (temp.vehicle) ApplyLevel(*temp.career, *temp.vehicle, level, rider);
	return temp;
}

static void FitCarburettor(EngineBuild& b) {
	const float choke = ChokeMm(b.carb.get());
	// With no known choke, or one within 0.01 mm of the build's, the flow factor already there
	// stands.
	if (choke <= 0 || std::abs(choke - b.venturiMm) <= 0.01f) return;
	b.venturiMm = choke;
	b.carbFlow = DynoMathSolver::CarbFlowFactor(choke, b.optimalVenturiMm);
}

static void FitSquish(EngineBuild& b, const SaveData& career, const AllodolaVehicleState* state) {
	const TuningTargets targets = Targets(b.engine.get());
	// While an update is missing another cylinder stands in, which was never measured.
	const bool itself = b.engineItem && b.engineItem->partId == b.engine->id;
	// A measured value of 0 means not measured; then the squish is calculated from the parts.
	const bool measured = itself && state && state->faults->measuredSquishMm > 0;
	b.squishMm = measured ? state->faults->measuredSquishMm
						  : MeasureSquish(b.vehicle.get(), b.owned.get(), b.engine.get(), b.engineItem.get(),
										  b.gasket.get(), CrankStrokeForSquish(career, b.owned.get()));
	// Also sets squishCollision. The power range comes from the targets, the collision limit from
	// the cylinder itself.
	b.squishFactor =
		SquishPowerFactor(b.squishMm, targets.squishMin, targets.squishMax, b.engine->squishMin, b.squishCollision);
}

/// What the player set on the bench: main jet and ignition.
static void ApplySettings(EngineBuild& b, const AssemblyFaults& set, const AllodolaSimDatabase& database) {
	// Left to itself the scooter runs on the jet of the stock filter, and another intake runs lean.
	const bool wantsOther = b.intakeJetPoints != 0 && b.jetBaseNeed > 0;
	const int automatic = wantsOther ? Engine::RoundToInt(b.jetBaseNeed) : 0;
	// The player's jet goes before the automatic one. With another intake and a base need of 87.6
	// that is 88; otherwise 0 is passed on.
	ApplyJet(&database, b, set.jetSize > 0 ? set.jetSize : automatic);
	// Without an advance set by the player, the vehicle keeps its curve.
	if (set.ignitionAdvanceDeg > 0)
		b.owned->ignition = IgnitionCurveData::CreateFlat(set.ignitionAdvanceDeg, b.redlineRpm);
}

BuildPtr Build(SaveData& career, const OwnedVehiclePtr& owned, const AllodolaVehicleState* state,
			   const AllodolaSimDatabase& database) {
	const BuildPtr build = EngineBuild::Resolve(owned, career);
	// No build comes back as null, and a vehicle without two wheels as it was resolved, without
	// the steps below.
	if (!build || !build->vehicle->IsTwoWheeler()) return build;
	EngineBuild& b = *build;

	const PartPtr gearbox = Installed(career, owned.get(), PartFunctions::Gearbox);
	ApplyGearSet(b, gearbox.get());
	ApplyGearStrength(b, gearbox.get());
	FitCarburettor(b);
	FitSquish(b, career, state);
	PrototypeRules::Apply(&b, career, owned.get());

	const IntakeAndAirFilterSystem::Spec& intake = IntakeAndAirFilterSystem::Installed(career, owned.get());
	b.intakeKind = intake.kind;
	b.intakeJetPoints = intake.jetPoints;
	b.jetBaseNeed = JetNeededBase(&database, b); // for the stock filter's peak
	// The shifted peak stays below the redline: 9500 rpm times 1.05 would be 9975, but a redline
	// of 10000 caps it at 9700.
	if (intake.peakShift != 1) b.peakRpm = std::min(b.peakRpm * intake.peakShift, 0.97f * b.redlineRpm);

	// Worn rings cost up to a fifth of the power: wear of 50 gives 0.9, and 100 or more gives 0.8.
	// Without a state they count as new.
	const float rings = 1 - 0.002f * std::clamp(state ? state->ringWear : 0, 0.0f, 100.0f);
	const float oil = FuelMixSystem::PowerFactor(state ? state->fuelOilPct : FuelMixSystem::Default);
	// Each influence is a factor, so a single 0 leaves no power. Regrouping the product can change
	// its last digits.
	b.staticFactor = b.exhaustGain *
					 (rings * (b.squishFactor * b.exhaustMatch * b.carbFlow * b.wearFactor * intake.powerFactor * oil));
	b.totalMassKg += SeatSystem::MassDelta(career, owned.get()) + WheelSystem::MassDelta(career, owned.get());

	// Comes last, as it needs the jet need, the intake's points and the redline. Without a state,
	// jet ratio and ignition aren't set here.
	if (state) ApplySettings(b, *state->faults, database);
	return build;
}

} // namespace Torvella::AllodolaBuildFactory
