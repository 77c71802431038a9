/*
 * Puts the master's advice into Italian sentences: on a part in the shop, on a cylinder or crank
 * about to be fitted, on the next assembly step, on the risks of a race and on tuning levels. For
 * a shop part, Evaluate gathers the scooter's present state in a Bench and hands it to the judges
 * that suit the part's category; they add their findings to one ShopVerdict. The order of the
 * judges matters, since the first reason becomes the headline. MountCheck uses the same Bench and
 * the same tests of stroke, chamber and machining, so that shop and bench agree.
 */
#include "workshop_rules/master/master_mechanic.h"

#include "data/catalogue/compatibility.h"
#include "data/catalogue/database_manager.h"
#include "engine/core/format.h"
#include "engine/core/preferences.h"
#include "engine/core/text.h"
#include "simulation/engine/build_factory.h"
#include "simulation/engine/carburettor_jets.h"
#include "simulation/engine/engine_curve.h"
#include "simulation/engine/fuel_mix.h"
#include "simulation/engine/gears.h"
#include "simulation/engine/intake_rules.h"
#include "simulation/engine/machining_requirements.h"
#include "simulation/engine/prototype_rules.h"
#include "simulation/engine/squish.h"
#include "simulation/riding/chassis.h"
#include "simulation/riding/seat_and_rims.h"
#include "workshop_rules/master/adaptation_plan.h"
#include "workshop_rules/master/project_analysis.h"
#include "workshop_rules/session/part_replacement.h"
#include "workshop_rules/session/workshop_session.h"

namespace Torvella::AllodolaSim {

using Engine::Number;
namespace Factory = AllodolaBuildFactory;

static constexpr std::string_view GuideKey = "AllodolaSim.GuideEnabled";
static constexpr std::string_view ChamberBoring = MachiningIds::ChamberBoring;
// Strokes closer than this count as equal and need no word about a spacer gasket.
static constexpr float SameStrokeMm = 0.1f;
static constexpr float PoorExhaustMatch = 0.95f;
static constexpr float LeanJetRatio = 0.96f;     // of the jet that the engine needs
static constexpr float DirtyIntakePerMin = 0.5f; // wear from which an intake is worth a warning
static constexpr float NoticeableLoss = 0.03f;   // of the peak power

// Verdict

void ShopVerdict::Raise(CompatLight raised, std::string reason) {
	// Keeps the higher of the two lights, so a milder finding that comes later doesn't lower it;
	// its reason is added all the same.
	light = std::max(light, raised);
	reasons.push_back(std::move(reason));
}

// The first reason speaks for the whole verdict, so whichever judge runs first decides what the
// player reads. A green light with no reason gets the standard praise; another light without one
// gives an empty text.
std::string ShopVerdict::Headline() const {
	if (!reasons.empty()) return reasons.front();
	return light == CompatLight::Green ? "Compatibile Plug & Play con i pezzi montati" : "";
}

namespace MasterMechanicAdvisor {

std::string F1(float value) { return Number(value, "0.#"); }
static std::string F0(float value) { return Number(value, "0"); }
static std::string F2(float value) { return Number(value, "0.00"); }

// The guide is on until the player switches it off, as a missing key reads as 1.
bool Enabled() { return Engine::Preferences::Int(GuideKey, 1) == 1; }
void SetEnabled(bool on) {
	Engine::Preferences::SetInt(GuideKey, on);
	Engine::Preferences::Flush();
}

// An unknown id is shown as it stands, so the text never has a gap.
std::string MachiningName(const std::string& machiningId) {
	const MachiningPtr machining = AllodolaSimDatabase::Load()->Machining(machiningId);
	return machining ? machining->name : machiningId;
}

static std::string MachiningNames(const std::vector<std::string>& ids) {
	std::vector<std::string> names;
	for (const std::string& id : ids) names.push_back(MachiningName(id));
	return Engine::Join(names, ", ");
}

// Takes the upper power figure, or the base one when no upper figure is given, at the rpm of peak
// power. 0 means unknown; the clutch checks warn only when the torque exceeds what the clutch
// holds, so an unknown cylinder raises no warning.
float PeakTorqueEstimate(const PartData* cylinder) {
	if (!cylinder || cylinder->peakRpm <= 0) return 0;
	return DynoMathSolver::TorqueNm(cylinder->maxCV > 0 ? cylinder->maxCV : cylinder->baseCV, cylinder->peakRpm);
}

// A part's own figures

static std::string ThroatText(const PartData& carburettor) {
	const float choke = Factory::ChokeMm(&carburettor);
	// When choke and venturi are the same within 0.01 mm, one figure says it all; otherwise both
	// are told, because the size at the mouth isn't the one that the choke has.
	if (std::abs(choke - carburettor.venturiMm) <= 0.01f) return "Diffusore Ø " + F1(carburettor.venturiMm) + " mm";
	return "Diametro imbocco " + F1(carburettor.venturiMm) + " mm, diffusore " + F1(choke) + " mm";
}

std::vector<std::string> Specs(const PartData* part) {
	std::vector<std::string> lines;
	if (!part) return lines;
	const PartData& p = *part;
	const PartCategory category = p.Category();
	// The text comes as a lambda and is built only when the figure is known. The teeth below
	// depend on this: their ratio may be worked out only after they have been read.
	const auto add = [&](bool known, auto text) {
		if (known) lines.push_back(text());
	};
	// Filled by TryTeeth while the arguments of its `add` are evaluated; the lambda captures them
	// by reference and runs later, and only on success. Capturing by value would copy them too
	// early or not, depending on the order of evaluation.
	int drive, driven;
	// clang-format off
	add(p.bore > 0,         [&] { return "Alesaggio " + F1(p.bore) + " mm"; });
	add(p.stroke > 0,       [&] { return "Corsa " + F1(p.stroke) + " mm"; });
	add(p.displacement > 0, [&] { return "Cilindrata " + F1(p.displacement) + " cc"; });
	add(p.conRodMm > 0,     [&] { return "Biella " + F1(p.conRodMm) + " mm"; });
	add(p.spigotMm > 0,     [&] { return "Colletto cilindro Ø " + F1(p.spigotMm) + " mm"; });
	add(category == PartCategory::Carburetor && p.venturiMm > 0, [&] { return ThroatText(p); });
	// The teeth are read from the part's name; 18 and 67 give "18/67" and a ratio of 67 / 18 =
	// 3.72.
	add(p.system == "primaria" && Factory::TryTeeth(p.name, drive, driven), [&] {
		return "Denti primaria " + std::to_string(drive) + "/" + std::to_string(driven) + " (rapporto " +
			   F2(float(driven) / float(drive)) + ")";
	});
	add(p.thicknessMm > 0, [&] { return "Spessore " + F1(p.thicknessMm) + " mm"; });
	add(p.capacityNm > 0,  [&] { return "Tenuta frizione " + F1(p.capacityNm) + " Nm"; });
	// A base of 8 and a maximum of 10 read "8–10"; when the maximum isn't higher, the base stands
	// alone.
	add(p.baseCV > 0,      [&] { return "Potenza " + F1(p.baseCV) + (p.baseCV < p.maxCV ? "–" + F1(p.maxCV) : "") + " CV"; });
	add(p.peakRpm > 0,     [&] { return "Picco " + F0(p.peakRpm) + " giri, limite " + F0(p.redlineRpm); });
	add(p.exhaustPortDeg > 0, [&] { return "Fasi: scarico " + F0(p.exhaustPortDeg) + "°, travasi " + F0(p.transferPortDeg) + "°"; });
	add(p.resonanceRpm > 0,   [&] { return "Risonanza scarico ~" + F0(p.resonanceRpm) + " giri"; });
	add(p.maxCvSupported > 0 && category != PartCategory::Cylinder, [&] { return "Adatto fino a " + F1(p.maxCvSupported) + " CV"; });
	add(!p.intake.empty(),    [&] { return "Aspirazione: " + p.intake; });
	// clang-format on
	return lines;
}

// Verdict on a part of the shop

namespace {

/// A scooter that a part is held against.
struct Bench {
	// The first three fields are given by the caller and the others derived from them as the
	// aggregate is built. Members are initialised in order of declaration, so these three must
	// stay in front. They are borrowed, not owned: a Bench serves one call and must not outlive
	// the career.
	const SaveData& career;
	const OwnedVehicle* owned;
	const AllodolaVehicleState* state;
	VehiclePtr vehicle = owned ? DatabaseManager::GetVehicle(owned->vehicleId) : nullptr;
	PartPtr cylinder = Factory::Cylinder(career, owned);
	float crankStroke = Factory::CrankStroke(career, owned);

	PartPtr Installed(std::string_view function) const { return Factory::Installed(career, owned, function); }
	// Without a state nothing counts as done, so all machining stays due.
	bool Done(std::string_view machiningId) const { return state && Holds(state->machiningDone, machiningId); }
	float ChamberMm() const { return Factory::ChamberMm(owned, Factory::Carter(career, owned).get()); }
	// The fitted clutch's own figure comes first, then the vehicle's stock value. Callers must
	// test for more than 0 before they compare, or an unknown clutch would seem to slip with every
	// engine.
	float ClutchNm() const { // 0 = unknown
		const PartPtr clutch = Installed("Clutch");
		if (clutch && clutch->capacityNm > 0) return clutch->capacityNm;
		return vehicle ? vehicle->stockClutchNm : 0;
	}
	// `part` is the cylinder. A prototype pair made for each other passes whatever its strokes
	// say; for the others the stroke rule decides.
	bool CrankSuits(const PartData& part) const {
		return PrototypeRules::MadeForEachOther(Factory::Crank(career, owned).get(), &part) ||
			   AdaptationPlan::StrokeCompatible(crankStroke, part.stroke);
	}
	/// A full-circle crank fills the chamber: it must have been bored widely enough, whatever for.
	bool ChamberTooSmall(const PartData* crank) const {
		// The 0.01 mm absorbs rounding: in a chamber of 85 mm, a need of 85.005 still passes and
		// one of 85.5 doesn't. Other cranks are never refused here.
		return Factory::IsFullCircleCrank(crank) &&
			   Factory::ChamberNeededMm(cylinder.get(), crank) > ChamberMm() + 0.01f;
	}
	// An engine strong enough to need reinforcement wants both the bar and the damper; one of them
	// alone isn't enough.
	bool FrameHolds(float displacementCc, float powerCv) const {
		if (!ChassisCatalog::NeedsReinforcement(displacementCc, powerCv)) return true;
		const ChassisSetup chassis = ChassisCatalog::Current(career, owned, state);
		return chassis.bar && chassis.damper;
	}
};

} // namespace

// 0 means that the mounted crank will do. Otherwise it names the stroke of the cheapest crank on
// sale that is compatible, which needn't equal the cylinder's: for a 51 mm cylinder the answer is
// 53 if the cheapest compatible crank has that stroke. With none on sale, the cylinder's own
// stroke is named. The Bench can do without a state here, as the stroke test doesn't look at it.
float MissingStroke(const SaveData& career, const OwnedVehicle* owned, const PartData& cylinder) {
	if (Bench{career, owned, nullptr}.CrankSuits(cylinder)) return 0;
	const PartPtr sold = AdaptationPlan::Cheapest([&cylinder](const PartData& part) {
		return AdaptationPlan::IsCrank(&part) && part.stroke > 0 &&
			   AdaptationPlan::StrokeCompatible(part.stroke, cylinder.stroke);
	});
	return sold ? sold->stroke : cylinder.stroke;
}

static void JudgeStroke(const Bench& bench, const PartData& cylinder, ShopVerdict& verdict) {
	const float crank = bench.crankStroke, wanted = MissingStroke(bench.career, bench.owned, cylinder);
	const bool prototypes = PrototypeRules::IsProtoEngine(&cylinder);
	// A crank that must be replaced ends the matter: advice on a spacer for the old one would be
	// pointless.
	if (wanted > 0)
		return verdict.Raise(CompatLight::Yellow, "Serve l'albero corsa " + F1(wanted) + " (ora " + F1(crank) + "): " +
													  (prototypes ? "compralo in Alberi e premi lì ADATTA E MONTA"
																  : "si monta insieme col Piano di Adattamento"));
	if (prototypes) return; // its squish is right with any crank that goes in
	// Here the crank is compatible, but perhaps not equal: 53 mm on a 51 mm cylinder differs by 2,
	// more than the 0.1 allowed, and is called longer.
	if (cylinder.stroke > 0 && crank > 0 && std::abs(crank - cylinder.stroke) > SameStrokeMm)
		verdict.Raise(CompatLight::Yellow, "Albero corsa " + F1(crank) + " più " +
											   (crank > cylinder.stroke ? "lungo" : "corto") + " del cilindro (" +
											   F1(cylinder.stroke) +
											   "): basetta spessore per lo squish, la sceglie il Maestro");
}

// Measures the cylinder with the gasket that is mounted now. The null stands where JudgeGasket
// passes the mounted item: a part in the shop has no item yet. Both ends of the target range still
// count as good, and a squish above it is reported as much as one below.
static void JudgeSquish(const Bench& bench, const PartData& cylinder, const PartData* gasket, ShopVerdict& verdict) {
	const float measured = Factory::MeasureSquish(bench.vehicle.get(), bench.owned, &cylinder, nullptr, gasket,
												  Factory::CrankStrokeForSquish(bench.career, bench.owned));
	const Factory::TuningTargets target = Factory::Targets(&cylinder);
	if (measured >= target.squishMin && measured <= target.squishMax) return;
	verdict.Raise(CompatLight::Yellow, "Richiede cambio guarnizione base per regolare lo squish (" + F2(measured) +
										   " mm, target " + Number(target.squishMin, "0.0") + "–" +
										   Number(target.squishMax, "0.0") + ")");
}

// Serves the shop's verdict and the refusal at the bench alike, so both name the same work.
static std::vector<std::string> MachiningDue(const Bench& bench, const PartData& cylinder) {
	std::vector<std::string> due = Factory::RequiredMachining(bench.career, bench.owned, &cylinder);
	// A chamber that is still too small is due whatever was done before: it was bored for another crank.
	std::erase_if(due, [&](const std::string& id) { return id != ChamberBoring && bench.Done(id); });
	return due;
}

// Holds a new cylinder against the clutch, carburettor, gasket, crankcase and frame as they are
// now. Everything found here is yellow at most, since other parts or machining can put it right.
static void JudgeCylinder(const Bench& bench, const PartData& part, ShopVerdict& verdict) {
	JudgeStroke(bench, part, verdict);
	const float holds = bench.ClutchNm(), torque = PeakTorqueEstimate(&part);
	if (holds > 0 && holds < torque)
		verdict.Raise(CompatLight::Yellow, "La frizione montata tiene " + F1(holds) + " Nm: con ~" + F1(torque) +
											   " Nm slitterà (serve frizione rinforzata)");
	// Uses the cylinder's base power, as JudgeCarburettor does from the other side, so that the
	// pair gets the same answer whichever of the two is being bought.
	const PartPtr carburettor = bench.Installed("Carburetor");
	if (carburettor && carburettor->maxCvSupported > 0 && carburettor->maxCvSupported < part.baseCV)
		verdict.Raise(CompatLight::Yellow, carburettor->name + " alimenta fino a " + F1(carburettor->maxCvSupported) +
											   " CV: serve un carburatore più grande");

	const PartPtr gasket = bench.Installed("Gasket");
	const CompatReport fit =
		CompatibilityValidator::Evaluate(bench.vehicle.get(), bench.owned, &part, nullptr, gasket.get());
	// What blocks the mounting is only yellow in the shop: boring the crankcase to the spigot
	// makes room. A cylinder with no known spigot can't be given a diameter, so nothing is said.
	if (fit.severity == CompatSeverity::Block && part.spigotMm > 0)
		verdict.Raise(CompatLight::Yellow, "Richiede barenatura carter a " + F1(part.spigotMm) + " mm");
	for (const std::string& id : MachiningDue(bench, part))
		verdict.Raise(CompatLight::Yellow, "Richiede lavorazione sul banco: " + MachiningName(id));
	// The frame is judged by the higher of the two power figures, not by the base one.
	if (!bench.FrameHolds(part.displacement, std::max(part.baseCV, part.maxCV)))
		verdict.Raise(CompatLight::Yellow, std::string(ChassisCatalog::PowerWarning));
	// Recommendations go straight into the reasons and leave the light alone; a green part stays
	// green, though its headline may then be the recommendation.
	for (const std::string& id : Factory::RecommendedMachining(&part))
		if (!bench.Done(id)) verdict.reasons.push_back("Consigliata: " + MachiningName(id));
	JudgeSquish(bench, part, gasket.get(), verdict);
}

/// Jets that are known to work, for the part's own figures; empty when there are none.
static std::string ReferenceJets(const PartData& carburettor) {
	// The carburettor's own table takes precedence over the tuning levels; of its entries, those
	// that are empty or 0 are left out.
	if (const Factory::CarbJets* jets = Factory::CarbJetTable(&carburettor)) {
		std::string text = "Getti di riferimento (bibbia): massimo " + std::to_string(jets->max);
		if (!jets->Range().empty()) text += " (" + jets->Range() + ")";
		if (!jets->scale.empty()) text += " " + std::string(jets->scale);
		if (!jets->Min().empty()) text += ", minimo " + jets->Min();
		if (jets->starter > 0) text += ", starter " + std::to_string(jets->starter);
		if (!jets->needle.empty()) text += ", spillo " + std::string(jets->needle);
		return text;
	}
	// With no table of its own, the carburettor borrows the main jet of a tuning level, and the
	// text names that level's cylinder so that the player knows what the jet was meant for.
	const LevelPtr level = Factory::JetReferenceLevel(AllodolaSimDatabase::Load().get(), &carburettor);
	if (!level) return "";
	return "Getto max di riferimento " + std::to_string(level->jetRef) + " (bibbia, " + level->cylinderName + ")";
}

static void JudgeCarburettor(const Bench& bench, const PartData& part, ShopVerdict& verdict) {
	if (bench.cylinder && part.maxCvSupported > 0 && part.maxCvSupported < bench.cylinder->baseCV)
		verdict.Raise(CompatLight::Yellow, "Alimenta fino a " + F1(part.maxCvSupported) +
											   " CV: il cilindro montato ne fa " + F1(bench.cylinder->baseCV));
	// Jets are information and not a finding, so they join the specs and can't become the
	// headline.
	if (const std::string jets = ReferenceJets(part); !jets.empty()) verdict.specs.push_back(jets);
}

static void JudgeExhaust(const Bench& bench, const PartData& part, ShopVerdict& verdict) {
	// Without a cylinder or a known displacement range there is nothing to compare.
	if (!bench.cylinder || part.idealDispMax <= 0) return;
	const float match =
		DynoMathSolver::ExhaustMatch(bench.cylinder->displacement, part.idealDispMin, part.idealDispMax);
	if (match < PoorExhaustMatch)
		verdict.Raise(CompatLight::Yellow, "Progettata per " + F1(part.idealDispMin) + "–" + F1(part.idealDispMax) +
											   " cc: col cilindro montato rende meno");
}

// The counterpart of the clutch test in JudgeCylinder: here the clutch is new and the cylinder
// mounted. With no cylinder the torque is 0 and nothing is raised.
static void JudgeClutch(const Bench& bench, const PartData& part, ShopVerdict& verdict) {
	const float torque = PeakTorqueEstimate(bench.cylinder.get());
	if (part.capacityNm > 0 && torque > part.capacityNm)
		verdict.Raise(CompatLight::Yellow,
					  "Tiene " + F1(part.capacityNm) + " Nm: col cilindro montato (~" + F1(torque) + " Nm) slitterà");
}

static void JudgeCrank(const Bench& bench, const PartData& part, ShopVerdict& verdict) {
	// With no engine in the frame the stroke is taken as 0, which means unknown, so the crank
	// isn't measured against a cylinder that isn't there.
	const bool hasCylinder = bench.cylinder && EngineRack::HasEngine(bench.career, bench.owned);
	const float cylinder = hasCylinder ? bench.cylinder->stroke : 0;
	// The piston rises by half the difference in stroke: a 54 mm crank under a 51 mm cylinder
	// lifts it by 1.5 mm, shown as "+1.5". A shorter crank gives a negative value that brings its
	// own sign.
	const float offset = (part.stroke - cylinder) * 0.5f; // of the piston at top dead centre
	if (!AdaptationPlan::StrokeCompatible(part.stroke, cylinder))
		verdict.Raise(CompatLight::Yellow, "Serve un cilindro corsa " + F1(part.stroke) + " (ora " + F1(cylinder) +
											   "): si monta insieme col Piano di Adattamento");
	else if (part.stroke > 0 && cylinder > 0 && std::abs(part.stroke - cylinder) > SameStrokeMm)
		verdict.Raise(CompatLight::Yellow, "Corsa " + F1(part.stroke) + " su cilindro da " + F1(cylinder) +
											   ": pistone " + (offset > 0 ? "+" : "") + F1(offset) +
											   " mm al PMS, basetta spessore per lo squish (guida il Maestro)");
	if (bench.ChamberTooSmall(&part)) verdict.Raise(CompatLight::Yellow, "Richiede barenatura camera di manovella");
	// No stroke on record means that it is chosen with the order; the part's note says between
	// which.
	if (part.stroke <= 0) verdict.reasons.push_back("Corsa da scegliere alla consegna: " + part.note);
}

static void JudgeFilter(const Bench& bench, const PartData& part, ShopVerdict& verdict) {
	const auto& from = IntakeAndAirFilterSystem::Installed(bench.career, bench.owned);
	const auto& to = IntakeAndAirFilterSystem::ForPart(&part);
	const SessionPtr session = WorkshopSession::Current();
	// The jet comes from the session that is open now; 0 stands for none known.
	const int jet = session && session->build ? session->CurrentJet() : 0;
	std::string advice = IntakeAndAirFilterSystem::Advice(from, to, jet);
	const bool rejet = std::abs(to.jetPoints - from.jetPoints) >= 0.5f;
	// Even on green the advice is stored as a reason, so the headline tells it in place of the
	// standard praise. Going from 2 to 2.4 jet points stays green; from 0 to 3 turns yellow.
	verdict.Raise(rejet ? CompatLight::Yellow : CompatLight::Green, std::move(advice));
	if (to.dirtWearPerMin >= DirtyIntakePerMin)
		verdict.Raise(CompatLight::Yellow,
					  "Senza rete: più CV agli alti, ma su strada sporca consuma fasce e cilindro");
}

static void JudgeSeat(const PartData& part, ShopVerdict& verdict) {
	const PartPtr reference = DatabaseManager::GetPart(SeatSystem::Stock);
	// Says nothing when a weight is unknown or the seat is the stock one itself, which would be
	// compared with itself.
	if (!reference || reference->weightKg <= 0 || part.weightKg <= 0 || reference->id == part.id) return;
	// Only a remark, with no change of light: 3.5 kg against 5 gives a difference of -1.5 kg.
	verdict.reasons.push_back("Peso " + F1(part.weightKg) + " kg contro " + F1(reference->weightKg) +
							  " kg del sellone (" + F1(part.weightKg - reference->weightKg) + " kg, pesi stimati)");
}

static void JudgePrototype(const Bench& bench, const PartData& part, ShopVerdict& verdict) {
	const std::string block = PrototypeRules::MountBlock(bench.career, bench.owned, &part);
	// The one red from a judge; nothing more is listed, because no further purchase is worth
	// naming while the part can't go on.
	if (!block.empty()) return verdict.Raise(CompatLight::Red, block);
	// Set only when the part is itself a prototype engine, so that the list of what is missing is
	// drawn up for that engine; null for other prototype parts.
	const PartData* engine = PrototypeRules::IsProtoEngine(&part) ? &part : nullptr;
	std::vector<std::string> needed = PrototypeRules::Missing(bench.career, bench.owned, engine);
	if (engine) {
		JudgeStroke(bench, part, verdict);
		const float holds = bench.ClutchNm(), torque = PeakTorqueEstimate(&part);
		// Looks for the word "Frizione" in the list so that a clutch isn't asked for twice. This
		// ties the check to the Italian wording of PrototypeRules::Missing: change it there and
		// this must follow.
		const bool named = Engine::Contains(Engine::Join(needed, ", "), "Frizione"); // for the twin's long crank
		// Rounded up, so the clutch asked for never falls short: 23.2 Nm of torque asks for at
		// least 24. It goes to the front of the list.
		if (holds > 0 && holds < torque && !named)
			needed.insert(needed.begin(),
						  "Frizione da almeno " + F0(std::ceil(torque)) + " Nm (ora " + F1(holds) + ")");
	}
	if (!needed.empty()) verdict.Raise(CompatLight::Yellow, "Per girare serve anche: " + Engine::Join(needed, ", "));
}

static void JudgeGasket(const Bench& bench, const PartData& part, ShopVerdict& verdict) {
	if (!bench.cylinder || PrototypeRules::IsProtoEngine(bench.cylinder.get())) return;
	// The mounted item goes into the measurement here, unlike in JudgeSquish, because this
	// cylinder is already the player's own.
	const ItemPtr engine = bench.owned ? bench.career.FindItem(bench.owned->engineItemUid) : nullptr;
	const float left = Factory::MeasureSquish(bench.vehicle.get(), bench.owned, bench.cylinder.get(), engine.get(),
											  &part, Factory::CrankStrokeForSquish(bench.career, bench.owned));
	const float least = Factory::Targets(bench.cylinder.get()).squishMin;
	// Only too little squish is reported, as that makes the engine knock; a gasket that leaves
	// more than the target passes without a word.
	if (left < least)
		verdict.Raise(CompatLight::Yellow, "Troppo sottile: lascia " + F2(left) + " mm di squish (minimo " +
											   Number(least, "0.0#") + "): il motore batte in testa");
}

static void JudgePower(const Bench& bench, const PartData& part, ShopVerdict& verdict) {
	// The cylinder is known to the Bench already; any other part is compared with the one that has
	// the same function.
	const PartPtr mounted =
		part.Category() == PartCategory::Cylinder ? bench.cylinder : bench.Installed(Factory::Function(&part));
	if (!EngineRack::HasEngine(bench.career, bench.owned) || (mounted && mounted->id == part.id)) return;
	// Tries the part alone on the engine as it stands. From 10 CV a result of 9.6 is reported and
	// 9.8 isn't, because losses below 3% are too small to matter.
	const auto [now, with] = MaestroProjectAnalyst::TryOn(bench.career, *bench.owned, bench.state, part);
	if (with <= now * (1 - NoticeableLoss))
		verdict.Raise(CompatLight::Yellow, "Da solo toglie potenza: da " + F1(now) + " a " + F1(with) + " CV");
}

// Passes whenever either side leaves its frame open: a part with none or "any", or a scooter whose
// frame isn't known.
static bool WrongFrame(const Bench& bench, const PartData& part) {
	const std::string frame = bench.vehicle ? bench.vehicle->frame : "";
	return !part.frame.empty() && part.frame != "any" && !frame.empty() && part.frame != frame;
}

ShopVerdict Evaluate(const PartData* part, const SaveData& career, const OwnedVehicle* owned,
					 const AllodolaVehicleState* state) {
	ShopVerdict verdict;
	if (!part) {
		verdict.Raise(CompatLight::Red, "Pezzo sconosciuto");
		return verdict;
	}
	verdict.specs = Specs(part);
	const Bench bench{career, owned, state};
	// Prototypes have rules of their own and leave here, before the frame test and the ordinary
	// judges.
	if (PrototypeRules::IsProto(part)) {
		JudgePrototype(bench, *part, verdict);
		return verdict;
	}
	// A true answer implies a known vehicle, so the message may read its frame. No other advice
	// follows, since the part can't be used at all.
	if (WrongFrame(bench, *part)) {
		verdict.Raise(CompatLight::Red,
					  "Pezzo per telaio " + part->frame + ": la tua Allodolina è " + bench.vehicle->frame + "frame");
		return verdict;
	}
	const PartCategory category = part->Category();
	if (category == PartCategory::Cylinder) JudgeCylinder(bench, *part, verdict);
	if (category == PartCategory::Carburetor) JudgeCarburettor(bench, *part, verdict);
	if (category == PartCategory::Exhaust) JudgeExhaust(bench, *part, verdict);
	if (category == PartCategory::Clutch) JudgeClutch(bench, *part, verdict);
	// Cranks, filters and seats share the category Other; the Italian system name tells them
	// apart.
	if (category == PartCategory::Other && part->system == "albero") JudgeCrank(bench, *part, verdict);
	if (category == PartCategory::Other && part->system == "filtro") JudgeFilter(bench, *part, verdict);
	if (category == PartCategory::Other && part->system == "sella") JudgeSeat(*part, verdict);
	if (category == PartCategory::Gasket) JudgeGasket(bench, *part, verdict);
	// Runs after the judges of the category, so a loss of power becomes the headline only when
	// they had nothing to say.
	JudgePower(bench, *part, verdict);
	if (!part->missing.empty()) verdict.reasons.push_back("Dati da confermare: " + part->missing);
	return verdict;
}

// Assembly

static std::string CylinderRefusal(const Bench& bench) {
	// Needs a cylinder in the Bench; MountCheck sees to that. The fit is tested before the
	// machining, so a cylinder that can't go on for another reason is refused for that one.
	const PartPtr gasket = bench.Installed("Gasket");
	const ItemPtr item = bench.owned ? bench.career.FindItem(bench.owned->engineItemUid) : nullptr;
	std::string reason;
	if (!CompatibilityValidator::CanMountCylinder(bench.vehicle.get(), bench.owned, bench.cylinder.get(), item.get(),
												  gasket.get(), reason))
		return reason;
	const std::vector<std::string> due = MachiningDue(bench, *bench.cylinder);
	if (due.empty()) return "";
	return bench.cylinder->name +
		   " non entra sul carter non lavorato. Lavorazioni obbligatorie: " + MachiningNames(due);
}

static std::string CrankRefusal(const Bench& bench) {
	const PartPtr crank = Factory::Crank(bench.career, bench.owned);
	// Measures against the boring actually done, not against a mark that boring took place: a
	// chamber opened for one crank may still be too small for the next.
	if (!bench.ChamberTooSmall(crank.get())) return "";
	return "Albero a spalle piene: prima la barenatura della camera di manovella (Ø " + F2(bench.ChamberMm()) + " -> " +
		   F2(Factory::ChamberNeededMm(bench.cylinder.get(), crank.get())) + " mm)";
}

// True means that the part may go on and `reason` is empty; otherwise `reason` is the refusal for
// the player. Only the cylinder and the crank are tested, all other nodes pass at once.
bool MountCheck(const PartNode& node, const SaveData& career, const OwnedVehicle* owned,
				const AllodolaVehicleState* state, std::string& reason) {
	reason.clear();
	const bool isCylinder = node.id == "cilindro", isCrank = node.id == "albero_motore";
	if (!isCylinder && !isCrank) return true;
	const Bench bench{career, owned, state};
	// The strokes come first for both nodes, so a mismatched pair is refused whichever of the two
	// is fitted first.
	if (bench.cylinder && !bench.CrankSuits(*bench.cylinder))
		reason = "Albero corsa " + F1(bench.crankStroke) + " non compatibile con cilindro corsa " +
				 F1(bench.cylinder->stroke);
	else if (isCrank)
		reason = CrankRefusal(bench);
	else if (bench.cylinder)
		reason = CylinderRefusal(bench);
	return reason.empty();
}

// A null node means that no step is left. Without a garage the tools appear by their ids and no
// torque wrench is named.
std::string StepAdvice(const PartNode* node, const GarageEnvironment* garage) {
	if (!node) return "Montaggio completo.";
	std::vector<std::string> lines{"Fase " + node->step + " – " + node->displayName};
	if (!node->requiredTools.empty()) {
		std::vector<std::string> tools;
		for (const std::string& id : node->requiredTools) tools.push_back(garage ? garage->ToolName(id) : id);
		lines.push_back("Attrezzo: " + Engine::Join(tools, ", "));
	}
	if (node->HasTorque()) {
		const WorkshopTool* wrench = garage ? garage->TorqueWrenchFor(node->TorqueSpecNm()) : nullptr;
		lines.push_back("Coppia: " + node->TorqueText() + (wrench ? " (" + wrench->name + ")" : ""));
	}
	if (node->HasOrientation()) lines.push_back("Verso: " + node->orientationRule);
	if (!node->mechanicalWhy.empty()) lines.push_back("Perché: " + node->mechanicalWhy);
	return std::string(Engine::Trim(Engine::Join(lines, "\n")));
}

// Race

std::string RaceRisk(const WorkshopSession* session) {
	// Returns only the first risk found, so the order is the ranking: a lean jet, too little oil,
	// a weak frame, too much oil, and last the gearbox.
	if (!session || !session->build || !session->state) return "";
	const EngineBuild& build = *session->build;
	const float oil = session->state->fuelOilPct;

	const float neededJet = Factory::JetNeeded(session->db.get(), build);
	const int jet = session->CurrentJet();
	// The jet may fall up to 4% short of the need: with 95 needed, 92 gives 0.968 and passes, 90
	// gives 0.947 and is lean. A need of 0 or a jet below 1 is left out of the comparison.
	if (neededJet > 0 && jet >= 1 && float(jet) / neededJet < LeanJetRatio) {
		const auto& intake = IntakeAndAirFilterSystem::Installed(*session->save, session->vehicle.get());
		return "carburazione magra con il " + std::string(intake.name) + ": porta il getto massimo a " +
			   std::to_string(Engine::RoundToInt(neededJet)) + " (Reparti → Aspirazione)";
	}
	const std::string mix = "miscela al " + Number(oil, "0.0") + "%: ";
	// The limit depends on the engine, and so does the advice: tuned engines are sent to a richer
	// share of oil than the others.
	if (oil < FuelMixSystem::LowThreshold(&build))
		return mix + "con questo motore grippa sul rettilineo, portala al " +
			   (FuelMixSystem::Tuned(&build) ? "3-3,5%" : "2%");
	const Bench bench{*session->save, session->vehicle.get(), session->state.get()};
	if (bench.cylinder && !bench.FrameHolds(bench.cylinder->displacement, build.nominalCV))
		return std::string(ChassisCatalog::PowerWarning);
	if (FuelMixSystem::Smoky(oil)) return mix + "fumerà, imbratterà la candela e perderà potenza";
	// A null answer means that there is no gearbox to recommend, so nothing is said; otherwise it
	// is the name that goes into the text.
	if (const char* better = PartReplacement::StrongerGearbox(*session))
		return "con " + F0(session->curve->peakNm) + " Nm il cambio può rompersi in gara: monta " + better +
			   " (Negozio, Cambi)";
	return "";
}

// Tuning levels

LevelPtr RecommendForCv(const AllodolaSimDatabase& database, float targetCv) {
	// Sorts a copy, as the database is shared and must keep its order.
	std::vector<LevelPtr> levels = database.levels;
	std::stable_sort(levels.begin(), levels.end(),
					 [](const LevelPtr& a, const LevelPtr& b) { return a->level < b->level; });
	// The lowest level whose upper power reaches the target wins. With upper limits of 6, 10 and
	// 15 CV, a target of 8 gives the second level; 20 is beyond them all and falls back to the
	// last. Null comes only from an empty database.
	for (const LevelPtr& level : levels)
		if (level->cvMax >= targetCv) return level;
	return levels.empty() ? nullptr : levels.back();
}

std::string LevelSummary(const ElaborationLevel& l) {
	std::string speed;
	// A level with no upper speed reads "90+"; one without a lower speed leaves speed out
	// altogether.
	if (l.kmhMin > 0) speed = ", " + F0(l.kmhMin) + (l.kmhMax > 0 ? "–" + F0(l.kmhMax) : "+") + " km/h";
	std::string jets;
	// When lowest and highest jet are equal, the reference jet is shown instead of a range;
	// without a reference no jet is named, even if a range is known.
	if (l.jetRef > 0)
		jets = " (getto " +
			   (l.jetMax == l.jetMin ? std::to_string(l.jetRef)
									 : std::to_string(l.jetMin) + "–" + std::to_string(l.jetMax)) +
			   ")";
	const std::string advance =
		F1(l.advanceMinDeg) + (l.advanceMinDeg < l.advanceMaxDeg ? "–" + F1(l.advanceMaxDeg) : "") + "°";

	std::string text = l.Label() + ": " + F1(l.cvMin) + "–" + F1(l.cvMax) + " CV" + speed;
	text += "\nCilindro: " + l.cylinderName + " · Albero: " + l.crankName;
	text += "\nCarburatore: " + l.carbName + jets + " · Primaria: " + l.primaryName;
	text += "\nFrizione: " + l.clutchName + " · Scarico: " + l.exhaustName;
	text += "\nSquish " + F2(l.squishTargetMinMm) + "–" + F2(l.squishTargetMaxMm) + " mm · Anticipo " + advance +
			" · Candela " + l.sparkPlug;
	if (!l.requiredMachining.empty()) text += "\nLavorazioni obbligatorie: " + MachiningNames(l.requiredMachining);
	return text;
}

} // namespace MasterMechanicAdvisor

} // namespace Torvella::AllodolaSim
