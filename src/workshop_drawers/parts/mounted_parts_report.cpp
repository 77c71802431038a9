/*
 * Turns the state of one scooter into a titled report of ready-made text. Subject gathers the
 * objects, from the workshop session or else from the save, and Reporter reads them. Reporter
 * first indexes the fitted items by function and scans the engine for its peaks; then each section
 * asks by function for names and wear. Asking for a name marks that part as told, so the section
 * of other parts has to be written after those that ask, and lists what is left.
 */
#include "workshop_drawers/parts/mounted_parts_report.h"

#include "data/career/workshop_file.h"
#include "data/catalogue/part_function.h"
#include "engine/core/text.h"
#include "simulation/engine/build_factory.h"
#include "simulation/engine/carburettor_jets.h"
#include "simulation/engine/engine_curve.h"
#include "simulation/engine/gears.h"
#include "simulation/engine/machining_requirements.h"
#include "simulation/engine/squish.h"
#include "simulation/riding/chassis.h"
#include "simulation/running/engine_diagnostics.h"
#include "ui_input/kits/allodola_ui.h"
#include "workshop_rules/economy/engine_rack.h"
#include "workshop_rules/economy/shop_catalogue.h"
#include "workshop_rules/session/workshop_session.h"

namespace Torvella::AllodolaSim {

namespace Factory = AllodolaBuildFactory;
using Engine::RoundToInt;
using Line = MountedPartsReport::Line;
using Section = MountedPartsReport::Section;

namespace {

// The scan begins at idle speed and moves by this step, so a peak is found no more exactly than
// that: from 1200 to 8020 rpm the last speed looked at is 8000.
constexpr float ScanStepRpm = 50;
constexpr float SafeHeadC = 185; // °C, when the cylinder has no figure of its own
// The text for an incomplete kit in Chassis has the 6 written out, so change both together.
constexpr int DiscKitPieces = 6;

std::string N(float value, std::string_view pattern) { return AllodolaUI::Num(value, pattern); }
std::string Percent(float share) { return std::to_string(RoundToInt(share)) + "%"; }
std::string Stock(const std::string& text) { return "<color=#9AA3AD>" + text + "</color>"; }
std::string Good(const std::string& text) { return "<color=#33CC4D>" + text + "</color>"; }
std::string Bad(const std::string& text) { return "<color=#F2332A>" + text + "</color>"; }
// From wear to what is left, both in percent: 30 gives 70. The lower limit matters, since wear of
// 120 would otherwise give -20, and a negative integrity means "not measured".
float Left(float wear) { return std::clamp(100 - wear, 0.f, 100.f); }

/// The scooter with everything that a line may ask of it.
struct Subject {
	// Find fills these by position in its first return, so their order must match the list there.
	SavePtr save;
	OwnedVehiclePtr vehicle;
	StatePtr state;
	BuildPtr build;
	DatabasePtr db;
	float headC = 0;

	static Subject Find(const WorkshopSession* session);
};

// A session gives its live objects, with the head temperature from the diagnostics if they run and
// otherwise the residual one from the state. Without a usable session the main save is loaded and
// the engine built from it. If there is no save or no vehicle, build stays null, and Make falls
// back on that.
Subject Subject::Find(const WorkshopSession* session) {
	if (session && session->save && session->vehicle)
		return {session->save,  session->vehicle,
				session->state, session->build,
				session->db,    session->diag ? session->diag->thermal.chtC : session->state->chtResidualC};
	Subject found;
	found.db = AllodolaSimDatabase::Load();
	found.save = WorkshopSaveSystem::Main();
	found.vehicle = found.save ? Factory::PlayerAllodola(*found.save) : nullptr;
	if (!found.vehicle) return found;
	found.state = WorkshopSaveSystem::StateFor(*found.vehicle, *found.db);
	found.build = Factory::Build(*found.save, found.vehicle, found.state.get(), *found.db);
	found.headC = found.state->chtResidualC;
	return found;
}

/// Peaks of power and torque.
struct Peaks {
	float cv = 0, cvRpm = 0, nm = 0, nmRpm = 0;
	explicit Peaks(const EngineBuild& build) {
		// Power and torque peak at different speeds, so each keeps its own. The strict comparison
		// keeps the lowest speed among equal peaks, and an engine that gives nothing leaves all
		// four at zero.
		for (float rpm = build.idleRpm; rpm <= build.redlineRpm; rpm += ScanStepRpm) {
			const float power = DynoMathSolver::PowerCV(build, rpm), torque = DynoMathSolver::TorqueNm(power, rpm);
			if (power > cv) cv = power, cvRpm = rpm;
			if (torque > nm) nm = torque, nmRpm = rpm;
		}
	}
};

/// Writes the sections, and remembers which parts have had their line.
class Reporter {
public:
	// Dereferences the build at once, so the caller has to check it first.
	explicit Reporter(const Subject& subject) : s(subject), peaks(*s.build) { FindFitted(); }
	void Report(MountedPartsReport& report);

private:
	struct Fitted {
		std::string function;
		PartPtr part;
		ItemPtr item;
		bool told = false;
	};
	void FindFitted();
	// The pointer leads into the vector and holds until the next push_back; after FindFitted the
	// list no longer grows.
	Fitted* At(std::string_view function);
	std::string Name(std::string_view function, const std::string& stock);
	float Integrity(std::string_view function);
	/// The usual line: the part with that function, or the stock one.
	Line Of(std::string_view function, const char* label, const char* stock, std::string detail = "",
			const char* node = "");

	Section CylinderAndCrank();
	Section IntakeAndExhaust();
	Section Transmission();
	Section Chassis();
	Section Others();
	Section Health();
	std::string Jets() const;

	// Not a copy: the Subject has to outlive the Reporter.
	const Subject& s;
	const Peaks peaks;
	const bool hasEngine = EngineRack::HasEngine(*s.save, s.vehicle.get()); // else a stock one stands in
	const PartPtr cylinder = Factory::Cylinder(*s.save, s.vehicle.get());
	// Needs cylinder, and members are initialised in the order of declaration, so it must stay
	// below it.
	const Factory::TuningTargets targets = Factory::Targets(cylinder.get());
	std::vector<Fitted> fitted; // in the order of mounting
};

// Lists one item for each function, beginning with the engine's. A later item with a function
// already listed takes over the earlier one's place: exhaust A, carburettor B, exhaust C become C,
// B. Uids that lead to no known part are skipped.
void Reporter::FindFitted() {
	std::vector<std::string> uids = s.vehicle->installedItemUids;
	uids.insert(uids.begin(), s.vehicle->engineItemUid);
	for (const std::string& uid : uids) {
		const ItemPtr item = s.save->FindItem(uid);
		const PartPtr part = ShopCatalog::PartOf(item.get());
		if (!part) continue;
		const std::string function = PartFunction(part.get());
		if (Fitted* same = At(function))
			same->part = part, same->item = item;
		else
			fitted.push_back({function, part, item});
	}
}

Reporter::Fitted* Reporter::At(std::string_view function) {
	const auto found = std::ranges::find(fitted, function, &Fitted::function);
	return found != fitted.end() ? &*found : nullptr;
}

// Also marks the part as told, which keeps it out of Others. With nothing fitted it returns the
// stock text in grey.
std::string Reporter::Name(std::string_view function, const std::string& stock) {
	Fitted* part = At(function);
	if (!part) return Stock(stock);
	part->told = true;
	return part->part->name;
}

// A stock part has no item and so no wear to read; -1 leaves its integrity cell empty.
float Reporter::Integrity(std::string_view function) {
	const Fitted* part = At(function);
	return part ? Left(part->item->wear) : -1;
}

// Name and integrity come from the same fitted item. Lines made here offer the shop even when the
// part is a stock one.
Line Reporter::Of(std::string_view function, const char* label, const char* stock, std::string detail,
				  const char* node) {
	return {label, Name(function, stock), std::move(detail), Integrity(function), node, true};
}

Section Reporter::CylinderAndCrank() {
	const EngineBuild& build = *s.build;
	const ItemPtr item = s.save->FindItem(s.vehicle->engineItemUid);
	const float ringWear = s.state->ringWear;
	std::string size;
	if (cylinder) size = "Ø " + N(cylinder->bore, "0.0") + " × " + N(cylinder->stroke, "0.0") + " mm";
	// The fraction runs from 0 to 1 as a share, so 0.25 is told as 25%; an untouched cylinder gets
	// no such note.
	if (cylinder && item && item->workFraction > 0) size += " · lavorato " + Percent(item->workFraction * 100);
	// Called for its mark alone: the cylinder's line is put together by hand below, and without
	// this Others would list the cylinder a second time.
	Name(PartFunctions::Cylinder, "");
	return {
		"1 · GRUPPO TERMICO & ALBERO",
		{
			{"Cilindro", cylinder ? cylinder->name : "di serie", size, item ? Left(item->wear) : -1, "cilindro", true},
			{"Pistone e fasce", "del gruppo termico", "usura fasce " + Percent(ringWear), Left(ringWear), "pistone"},
			{"Testata", "del gruppo termico", "", -1, "testata"},
			Of(PartFunctions::Crankshaft, "Albero motore", "albero di serie",
			   "corsa " + N(Factory::CrankStroke(*s.save, s.vehicle.get()), "0.0") + " mm", "albero_motore"),
			{"Cuscinetti di banco", Stock("di serie")},
			Of(PartFunctions::Gasket, "Guarnizione / basetta", "guarnizione di serie", "", "guarnizione_base"),
			{"Squish attuale", N(build.squishMm, "0.00") + " mm",
			 "obiettivo " + N(targets.squishMin, "0.00") + "–" + N(targets.squishMax, "0.00") + " mm" +
				 (build.squishCollision ? " · URTO pistone-testa" : "")},
			{"Cilindrata reale", N(build.displacement, "0.0") + " cc"},
		}};
}

/// The main jet and the idle jet.
std::string Reporter::Jets() const {
	// The jet that is stored comes first, if its size is at least 1. Otherwise the calculated need
	// stands in and is marked as a reference: nothing stored and a need of 98 give "98 (di
	// riferimento)". With neither it is the stock one. The idle jet follows only if the
	// carburettor has a table with a smallest entry.
	const int stored = s.state->faults->jetSize;
	const float need = Factory::JetNeeded(s.db.get(), *s.build);
	const Factory::CarbJets* table = Factory::CarbJetTable(s.build->carb.get());
	const std::string idle = table ? table->Min() : "";
	return (stored >= 1 ? std::to_string(stored)
			: need > 0  ? N(need, "0") + " (di riferimento)"
						: "di serie") +
		   (idle.empty() ? "" : "  /  " + idle);
}

Section Reporter::IntakeAndExhaust() {
	const EngineBuild& build = *s.build;
	const float need = Factory::JetNeeded(s.db.get(), build);
	// Zero stands for an exhaust without a figure, and then the line has no detail on resonance
	// and match.
	const float resonance = build.exhaust ? build.exhaust->resonanceRpm : 0;
	return {
		"2 · ALIMENTAZIONE, ACCENSIONE & SCARICO",
		{
			Of(PartFunctions::Carburettor, "Carburatore", "carburatore di serie",
			   "diffusore Ø " + N(build.venturiMm, "0") + " mm", "carburatore"),
			{"Getto max / min", Jets(),
			 "necessario " + (need > 0 ? N(need, "0") : "—") + " · miscela AFR " + N(build.Afr(), "0.0"), -1,
			 "getto_massimo"},
			{"Aspirazione",
			 Factory::IsReedCylinder(cylinder.get()) ? "pacco lamellare al cilindro" : "valvola rotante al carter"},
			Of(PartFunctions::Ignition, "Accensione / volano", "accensione di serie",
			   "anticipo " + N(build.Advance(peaks.cvRpm), "0.0") + "° (obiettivo " + N(targets.advanceMin, "0") + "–" +
				   N(targets.advanceMax, "0") + "°)",
			   "volano"),
			Of(PartFunctions::Exhaust, "Marmitta", "marmitta di serie",
			   resonance > 0 ? "risonanza " + N(resonance, "0") + " giri · accordo " + Percent(build.exhaustMatch * 100)
							 : "",
			   "marmitta"),
		}};
}

Section Reporter::Transmission() {
	const EngineBuild& build = *s.build;
	const VehicleData& vehicle = *build.vehicle;
	std::string primary;
	// Returns the ratio and also writes its description into primary, which the line for the
	// primary drive uses below.
	const float primaryRatio = Factory::PrimaryRatio(*s.save, s.vehicle.get(), &primary);
	std::vector<std::string> ratios;
	// Total reduction from crankshaft to wheel: primary 3, gear 2 and final drive 1.5 make 9. The
	// size before the push gives the number of the gear, counted from 1.
	for (const float gear : vehicle.gearRatios)
		ratios.push_back(std::to_string(ratios.size() + 1) + "ª " +
						 N(primaryRatio * gear * vehicle.finalDrive, "0.00"));
	const PartPtr carter = Factory::Carter(*s.save, s.vehicle.get());

	// The margin is capacity divided by peak torque: 12 Nm against 8 Nm is ×1.50. The floor of 0.1
	// Nm prevents a division by zero when the engine gives no torque.
	Line clutch = Of(PartFunctions::Clutch, "Frizione", "frizione di serie",
					 "regge " + N(build.clutchCapacityNm, "0.0") + " Nm (motore " + N(peaks.nm, "0.0") +
						 " Nm, margine ×" + N(build.clutchCapacityNm / std::max(peaks.nm, 0.1f), "0.00") +
						 ") · dischi consumati " + Percent(s.state->clutchDiscWear),
					 "disco_spingidisco");
	// Replaces the wear of the item by that of the discs, which the state records for a stock
	// clutch too.
	clutch.integrity = Left(s.state->clutchDiscWear);
	Line gearbox = Of(PartFunctions::Gearbox, "Cambio", "4 marce originale",
					  "rapporti totali " + Engine::Join(ratios, " · ") + " · regge " + N(vehicle.gearboxMaxNm, "0") +
						  " Nm, crociera " + N(vehicle.crossShaftMaxNm, "0") + " Nm");
	gearbox.value += "  (" + std::to_string(ratios.size()) + " marce)";
	return {"3 · TRASMISSIONE & FRIZIONE",
			{
				Of(PartFunctions::Crankcase, "Carter", "carter di serie",
				   "camera Ø " + N(Factory::ChamberMm(s.vehicle.get(), carter.get()), "0.00") + " mm"),
				Of(PartFunctions::PrimaryDrive, "Primaria", "primaria di serie",
				   primary + " · rapporto " + N(primaryRatio, "0.00")),
				clutch,
				gearbox,
			}};
}

// The lines start from Of, for the mark and the integrity, and are then corrected by the setup,
// which knows what is really in effect on the scooter.
Section Reporter::Chassis() {
	const ChassisSetup setup = ChassisCatalog::Current(*s.save, s.vehicle.get(), s.state.get());
	Line fork = Of(PartFunctions::Brakes, "Forcella / freno ant.", "tamburo di serie");
	// A full kit replaces the name. With 3 pieces the name stays and the detail reads "3/6 pezzi";
	// with none the line is left as it was.
	if (setup.discParts >= DiscKitPieces)
		fork.value = "kit freno a disco Ø " + N(setup.discDiaMm, "0") + " mm";
	else if (setup.discParts > 0)
		fork.detail = "kit disco incompleto: " + std::to_string(setup.discParts) + "/6 pezzi";

	Line bar = Of(PartFunctions::FrameBar, "Barra di rinforzo", "barra saldata",
				  "rigidità telaio ×" + N(setup.stiffness, "0.0"));
	// Of gives "barra saldata" when no item is fitted, and that may stand only if the setup has a
	// bar.
	if (!setup.bar) bar.value = Stock("non montata");
	Line damper = Of(PartFunctions::SteeringDamper, "Ammortizzatore di sterzo", "montato");
	damper.value = setup.damper ? damper.value + "  (" + std::to_string(s.state->chassis->damperClicks) + " click)"
								: Stock("non montato");
	return {"4 · CICLISTICA & FRENI",
			{
				fork,
				Of(PartFunctions::Suspension, "Ammortizzatori", "ammortizzatori di serie"),
				{"Freno posteriore", Stock("tamburo di serie")},
				bar,
				damper,
				{"Gomme", "3.00-10", "di serie"},
			}};
}

// Relies on the marks set by the other sections, so it must run after them.
Section Reporter::Others() {
	Section section{"ALTRI PEZZI MONTATI", {}};
	for (const Fitted& each : fitted) {
		if (each.told) continue;
		const PartCategory category = each.part->Category();
		const std::string label =
			category == PartCategory::Other ? "Accessorio" : std::string(EnumUtil::Name(category));
		// Has neither node nor shop flag, so the sheet offers no buttons here.
		section.lines.push_back({label, each.part->name, each.part->kind, Left(each.item->wear)});
	}
	return section;
}

Section Reporter::Health() {
	const AllodolaVehicleState& state = *s.state;
	const float safeC = cylinder && cylinder->chtSafeMaxC > 0 ? cylinder->chtSafeMaxC : SafeHeadC;
	// A needed repair hides a failure, as only the first that applies is told.
	const std::string engine = state.needsRepair                             ? Bad("DA RIPARARE")
							   : s.vehicle->Failure() != EngineFailure::None ? Bad("GUASTO: " + s.vehicle->failureCause)
																			 : Good("in ordine");
	// A crack that has been welded counts as sound.
	const bool cracked = state.chassis->cracked && !state.chassis->welded;
	const Line frame{"Telaio", cracked ? Bad("crepa sul tunnel") : Good("integro")};
	// The build is then that of a stock engine standing in, and its power would be told of an
	// engine that is not there.
	if (!hasEngine) return {"5 · PRESTAZIONI & STATO DI SALUTE", {{"Stato del motore", Bad("non montato")}, frame}};
	return {
		"5 · PRESTAZIONI & STATO DI SALUTE",
		{
			{"Potenza calcolata", N(peaks.cv, "0.0") + " CV a " + N(peaks.cvRpm, "0") + " giri",
			 state.bestDynoCv > 0
				 ? "record al banco " + N(state.bestDynoCv, "0.0") + " CV a " + N(state.bestDynoRpm, "0") + " giri"
				 : "nessuna prova al banco registrata"},
			{"Coppia", N(peaks.nm, "0.0") + " Nm a " + N(peaks.nmRpm, "0") + " giri"},
			{"Temperatura testata (CHT)", N(s.headC, "0") + " °C", "sicura fino a " + N(safeC, "0") + " °C"},
			{"Miscela olio 2T", N(state.fuelOilPct, "0.0") + " %", "la temperatura dell'olio cambio non è simulata"},
			{"Stato del motore", engine, state.needsRepair ? state.repairReason : ""},
			frame,
		}};
}

void Reporter::Report(MountedPartsReport& report) {
	report.title += "  ·  Allodolina ";
	report.title +=
		!hasEngine ? "senza motore" : N(s.build->displacement, "0.0") + " cc" + (cylinder ? " " + cylinder->name : "");
	// A prototype's engine is there piece by piece, its cylinder last.
	if (std::ranges::any_of(fitted, [](const Fitted& each) { return EngineRack::IsEnginePart(each.item.get()); }))
		report.sections = {CylinderAndCrank(), IntakeAndExhaust(), Transmission()};
	report.sections.push_back(Chassis());
	// An empty section would leave a bare heading, so it is dropped.
	if (Section others = Others(); !others.lines.empty()) report.sections.push_back(std::move(others));
	report.sections.push_back(Health());
}

} // namespace

MountedPartsReport MountedPartsReport::Make(const WorkshopSession* session) {
	MountedPartsReport report{"SCHEDA MOTO & PEZZI MONTATI", {}};
	// Kept in a variable because the Reporter only refers to it.
	const Subject subject = Subject::Find(session);
	if (subject.save && subject.vehicle && subject.build)
		Reporter(subject).Report(report);
	else
		report.sections.push_back({"Nessuna Allodolina nel salvataggio", {}});
	return report;
}

} // namespace Torvella::AllodolaSim
