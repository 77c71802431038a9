/*
 * Predicts what chosen parts would do to a scooter by mounting them on a throwaway copy and
 * sweeping that copy's power curve. Analyze has Fitted make the copy, reads power, displacement
 * and clutch capacity from its build, then hands the figures to the advice helpers. A helper
 * returns an empty string when it has nothing to say; those are dropped, so an empty list means a
 * balanced project. Text words the outcome for the player, and TryOn takes the same road for a
 * single catalogue part.
 */
#include "workshop_rules/master/project_analysis.h"

#include "data/catalogue/database_manager.h"
#include "engine/core/format.h"
#include "engine/core/text.h"
#include "simulation/engine/build_factory.h"
#include "simulation/engine/engine_curve.h"
#include "simulation/riding/chassis.h"
#include "simulation/units.h"
#include "workshop_rules/economy/shop_catalogue.h"
#include "workshop_rules/economy/titles.h"
#include "workshop_rules/session/part_replacement.h"
#include "workshop_rules/session/workshop_session.h"

namespace Torvella::AllodolaSim::MaestroProjectAnalyst {

namespace Factory = AllodolaBuildFactory;

static constexpr float SweepStepRpm = 50;
static constexpr float ClutchReserve = 1.15f;  // a clutch should hold this much more than the engine gives
static constexpr float WellMatched = 0.95f;    // factors of carburettor and exhaust from which nothing is said
static constexpr float VenturiSlackMm = 2;     // around the best size
static constexpr float ExhaustSlackCc = 2;     // around the range that an exhaust is made for
static constexpr float NeedsExhaustCc = 110;   // from which the stock exhaust no longer does
static constexpr float NeedsExpansionCc = 195; // from which a chamber of its own pays
static constexpr float NeedsLongPrimaryCv = 28, LongPrimaryRatio = 2.35f;

static std::string Whole(float value) { return Engine::Number(value, "0"); }
static std::string Tenths(float value) { return Engine::Number(value, "0.0"); }

// Samples from idle up to the redline; with idle at 1200 and redline at 8030 the last sample is
// 8000. On a tie the lower speed stays, and an engine that never gives positive power yields 0 CV
// at 0 rpm.
float PeakCv(const EngineBuild& build, float& atRpm) {
	float peak = 0;
	atRpm = 0;
	for (float rpm = build.idleRpm; rpm <= build.redlineRpm; rpm += SweepStepRpm) {
		const float cv = DynoMathSolver::PowerCV(build, rpm);
		if (cv <= peak) continue;
		peak = cv;
		atRpm = rpm;
	}
	return peak;
}

// Displacement matters only for the first step: 5 CV from 50 cc is "originale", 5 CV from 100 cc
// already "leggera". Upper limits are exclusive, so exactly 12 CV counts as "media".
std::string Level(float cv, float cc) {
	if (cv < 6 && cc <= 60) return "originale";
	if (cv < 12) return "leggera (turismo)";
	if (cv < 20) return "media (strada sportiva)";
	if (cv < 30) return "spinta (sportiva)";
	if (cv < 40) return "racing";
	return "big bore estremo";
}

// The text starts with a space so that callers can append it straight to their sentence, and an
// empty return leaves that sentence whole. The highest score comes first.
std::string Suggest(const VehicleData* vehicle, PartCategory category, const std::function<bool(const PartData&)>& test,
					const std::function<float(const PartData&)>& score) {
	if (!vehicle) return "";
	std::vector<PartPtr> parts = DatabaseManager::GetCompatibleParts(*vehicle, category);
	std::erase_if(parts, [&](const PartPtr& part) { return !test(*part); });
	if (parts.empty()) return "";
	// Stable, so parts with equal scores keep the order in which the catalogue gave them.
	std::stable_sort(parts.begin(), parts.end(),
					 [&](const PartPtr& a, const PartPtr& b) { return score(*a) > score(*b); });
	return " (in Negozio: " + parts[0]->name + (parts.size() > 1 ? ", " + parts[1]->name : "") + ")";
}

// Advice

static std::string ClutchAdvice(const Result& result, const VehicleData* vehicle) {
	// At 20 Nm the clutch must hold 23, so one of 22 draws the advice. A capacity of 0 or less
	// gives nothing to compare and stays silent.
	const float need = result.torqueNew * ClutchReserve;
	if (result.clutchNm <= 0 || result.clutchNm >= need) return "";
	const auto capacity = [](const PartData& part) { return part.capacityNm; };
	return "Frizione: tiene " + Whole(result.clutchNm) + " Nm, il motore ne fa " + Whole(result.torqueNew) +
		   ": prendi una frizione rinforzata da almeno " + Whole(std::ceil(need)) + " Nm" +
		   Suggest(
			   vehicle, PartCategory::Clutch, [&](const PartData& part) { return part.capacityNm >= need; }, capacity);
}

static std::string CarburettorAdvice(const EngineBuild& build, const VehicleData* vehicle) {
	const float best = build.optimalVenturiMm;
	if (build.carbFlow >= WellMatched || best <= 0) return "";
	// Distance from the best size: with 24 mm wanted, 22 to 26 pass the test. It is negated as a
	// score because Suggest puts the highest first.
	const auto offBy = [best](const PartData& part) { return std::abs(part.venturiMm - best); };
	return "Carburatore: diffusore " + Whole(build.venturiMm) + " mm, per questo motore serve circa " + Whole(best) +
		   " mm" +
		   Suggest(
			   vehicle, PartCategory::Carburetor, [&](const PartData& part) { return offBy(part) <= VenturiSlackMm; },
			   [&](const PartData& part) { return -offBy(part); });
}

static std::string ExhaustAdvice(const EngineBuild& build, float cc, const VehicleData* vehicle) {
	// A part with no upper limit set never matches. One made for 125 to 150 cc is accepted from
	// 123 to 152.
	const auto madeFor = [cc](const PartData& part) {
		return part.idealDispMax > 0 && cc >= part.idealDispMin - ExhaustSlackCc &&
			   cc <= part.idealDispMax + ExhaustSlackCc;
	};
	// This warning stands even when the shop has no match. Power gain weighs ten times the other
	// figure in the ranking: 3 and 5 score 35, ahead of 2 and 14 with 34.
	if (build.exhaustMatch < WellMatched || (!build.exhaust && cc > NeedsExhaustCc))
		return "Marmitta: non e' accordata per " + Whole(cc) + " cc" +
			   Suggest(vehicle, PartCategory::Exhaust, madeFor,
					   [](const PartData& part) { return part.powerGainPct * 10 + part.deltaCvPctMax; });
	// From here on the exhaust suits the engine, so this is only a possible gain. It is skipped
	// for an exhaust that already adds power, and below when the shop has nothing better to name.
	if (!build.exhaust || build.exhaust->powerGainPct > 0 || cc < NeedsExpansionCc) return "";
	const std::string better = Suggest(
		vehicle, PartCategory::Exhaust, [&](const PartData& part) { return part.powerGainPct > 0 && madeFor(part); },
		[](const PartData& part) { return part.powerGainPct; });
	if (better.empty()) return "";
	return "Marmitta: con " + Whole(cc) + " cc un'espansione calcolata dedicata da' piu' potenza" + better;
}

static std::string PrimaryAdvice(const WorkshopSession& session, float cv) {
	std::string label;
	const float ratio = session.PrimaryRatio(&label);
	// A higher ratio is a shorter gear, so only ratios above the limit are worth a word, and only
	// once the engine has the power to pull a longer one.
	if (cv < NeedsLongPrimaryCv || ratio <= LongPrimaryRatio) return "";
	return "Primaria: con " + Whole(cv) + " CV la " + label +
		   " e' corta, valuta una primaria lunga da velocita' (28/68, 29/68, 30/68, 31/67)";
}

static std::string ChassisAdvice(const WorkshopSession& session, const Result& result) {
	if (!ChassisCatalog::NeedsReinforcement(result.ccNew, result.cvNew)) return "";
	const ChassisSetup chassis = ChassisCatalog::Current(*session.save, session.vehicle.get(), session.state.get());
	// Bar and damper must both be there to silence the warning; one alone is not enough.
	return chassis.bar && chassis.damper ? "" : "Telaio: " + std::string(ChassisCatalog::PowerWarning);
}

// Analysis

/// A session on a copy of the scooter, with the items mounted. Nothing that happens to it reaches the career.
static std::unique_ptr<WorkshopSession> Fitted(const SaveData& career, const OwnedVehicle& owned,
											   const AllodolaVehicleState* state, const std::vector<ItemPtr>& items) {
	auto trial = std::make_unique<WorkshopSession>();
	// Set before anything is mounted, since this session holds only trial data.
	trial->persist = false;
	trial->db = AllodolaSimDatabase::Load();
	trial->save = std::make_shared<SaveData>();
	trial->save->inventory = career.inventory;
	trial->vehicle = Engine::Clone(owned);
	trial->state = std::make_shared<AllodolaVehicleState>();
	// Everything else in the state keeps its defaults, so a new advice or power factor that reads
	// another field needs it copied here too. Without a state the whole trial runs on defaults.
	if (state) { // what the engine's power and the advice ask for
		trial->state->faults = Engine::Clone(*state->faults);
		trial->state->chassis = state->chassis;
		trial->state->ringWear = state->ringWear;
		trial->state->fuelOilPct = state->fuelOilPct;
	}
	for (const ItemPtr& item : items) {
		const PartPtr part = ShopCatalog::PartOf(item.get());
		if (!part) continue;
		// An item the player already owns came along with the inventory; adding it again would
		// list it twice.
		if (!career.FindItem(item->uid)) trial->save->inventory.push_back(item);
		// Fitting and resetting must both be done for every part before Build below, which reads
		// the save, the vehicle and the state.
		Factory::Fit(*trial->save, *trial->vehicle, *item);
		PartReplacement::ResetFor(*trial->vehicle, *trial->state, *part, item->wear);
	}
	trial->build = Factory::Build(*trial->save, trial->vehicle, trial->state.get(), *trial->db);
	return trial;
}

Peaks TryOn(const SaveData& career, const OwnedVehicle& owned, const AllodolaVehicleState* state,
			const PartData& part) {
	const auto item = std::make_shared<InventoryItem>();
	item->uid = "in negozio";
	item->partId = part.id;
	item->strokeMm = PartData::StrokeOptions(&part).empty() ? 0 : part.stroke;
	float ignored;
	// The bare scooter also goes through Fitted, so both peaks rest on the same reduced state and
	// differ only by the part. Each temporary session lives until its PeakCv call has returned.
	return {PeakCv(*Fitted(career, owned, state, {})->build, ignored),
			PeakCv(*Fitted(career, owned, state, {item})->build, ignored)};
}

Result Analyze(const WorkshopSession* session, const std::vector<ItemPtr>& items) {
	Result result;
	if (!session || !session->save || !session->vehicle) return result;
	const auto analyse = [&](const std::vector<ItemPtr>& mounted) {
		return Fitted(*session->save, *session->vehicle, session->state.get(), mounted);
	};
	float ignored;
	// The session's own build is preferred; only when it has none is a copy without new items
	// made.
	const BuildPtr now = session->build ? session->build : analyse({})->build;
	result.cvNow = PeakCv(*now, ignored);
	result.ccNow = now->displacement;

	// Must outlive the advice below: `build` refers into it, and the primary and chassis checks
	// read its vehicle and state.
	const std::unique_ptr<WorkshopSession> trial = analyse(items);
	const EngineBuild& build = *trial->build;
	result.cvNew = PeakCv(build, result.rpmNew);
	result.ccNew = build.displacement;
	// Torque is power in watts over angular speed: 20 CV at 7000 rpm is about 14710 W over 733
	// rad/s, or 20 Nm. The test avoids a division by zero when no peak was found.
	result.torqueNew = result.rpmNew > 0 ? result.cvNew * 1000 * CvToKw / (result.rpmNew * RadPerRpm) : 0;
	result.clutchNm = build.clutchCapacityNm;
	result.titleNew = DynamicVehicleAndPartTitleSystem::VehicleTitle(*trial->save, trial->vehicle.get(), result.cvNew);
	result.level = Level(result.cvNew, result.ccNew);

	const VehiclePtr vehicle = DatabaseManager::GetVehicle(trial->vehicle->vehicleId);
	// The clutch and chassis helpers read `result`, so its new figures must be filled in by now.
	// The order here is the order in which the player reads the advice.
	result.advice = {ClutchAdvice(result, vehicle.get()), CarburettorAdvice(build, vehicle.get()),
					 ExhaustAdvice(build, result.ccNew, vehicle.get()), PrimaryAdvice(*trial, result.cvNew),
					 ChassisAdvice(*trial, result)};
	std::erase(result.advice, "");
	return result;
}

std::string Text(const Result& r, int pieces) {
	const std::string text = "Analisi del Maestro su " + std::to_string(pieces) + (pieces == 1 ? " pezzo" : " pezzi") +
							 ": " + Tenths(r.ccNow) + " cc / " + Tenths(r.cvNow) + " CV oggi → " + Tenths(r.ccNew) +
							 " cc / circa " + Tenths(r.cvNew) + " CV a " + Whole(r.rpmNew) +
							 " giri (pezzi di scatola, prima di lavorazioni e carburazione). Elaborazione " + r.level +
							 ". ";
	if (r.Balanced()) return text + "Abbinamento equilibrato: puoi montare cosi'.";
	return text + "Per equilibrarlo ti consiglio: " + Engine::Join(r.advice, " · ") +
		   ". Decidi tu cosa comprare: il progetto parte comunque coi pezzi scelti.";
}

} // namespace Torvella::AllodolaSim::MaestroProjectAnalyst
