// Targeted replacements and projects: only what stands before a component comes off, then the new part is there.

#include "data/catalogue/database_manager.h"
#include "data/engine_layout/engine_module3.h"
#include "engine/core/text.h"
#include "simulation/engine/build_factory.h"
#include "simulation/engine/prototype_rules.h"
#include "workshop_rules/economy/damage_economy.h"
#include "workshop_rules/economy/engine_rack.h"
#include "workshop_rules/master/adaptation_plan.h"
#include "workshop_rules/master/advisor_hooks.h"
#include "workshop_rules/session/part_replacement.h"
#include "workshop_rules/session/removal_planner.h"
#include "workshop_rules/session/workshop_session.h"

namespace Torvella::AllodolaSim {

namespace {

constexpr std::string_view Separator = "|"; // between a project's parts, and between their items
constexpr const char* ProjectSource = "Progetto Elaborazione";

// Keeps the planner's order, which NextReplacementRemoval later follows when it looks for the
// first node that can come off.
std::vector<std::string> Ids(const std::vector<NodePtr>& nodes) {
	std::vector<std::string> ids;
	for (const NodePtr& node : nodes) ids.push_back(node->id);
	return ids;
}

/// What to take off for a fault of the engine, and what to do then. What is only set wrongly stays together.
struct Repair {
	FaultType fault;
	std::string_view label, nodeId, fix;
	std::string_view otherId = ""; // of a pair
	std::string_view nuts = "";    // how their ids begin: if some are loose, only those come off
};
// clang-format off
constexpr std::string_view SealInwards = "rimonta il paraolio col labbro verso l'interno";
constexpr std::string_view CheckBarrel = "controlla canna e pistone, sostituisci quello che è rigato o forato";
// ResolveWithMaestro takes the first row that matches the fault; for a fault that isn't here it
// plans no removal and shows the report's own solution. The fixes begin in lower case because they
// also go into the middle of a sentence.
constexpr Repair Repairs[] = {
	{FaultType::PistonReversed,         "pistone",                "pistone",           "rimonta il pistone con la freccia verso lo scarico"},
	{FaultType::SeegerLateral,          "seeger dello spinotto",  "seeger_spinotto_1", "rimonta i seeger con l'apertura in alto o in basso", "seeger_spinotto_2"},
	{FaultType::RingGapsMisaligned,     "fasce elastiche",        "fascia_superiore",  "rimonta le fasce con le estremità sui grani di fermo", "fascia_inferiore"},
	{FaultType::FlywheelSealReversed,   "paraolio lato volano",   "paraolio_volano",   SealInwards},
	{FaultType::ClutchSealReversed,     "paraolio lato frizione", "paraolio_frizione", SealInwards},
	{FaultType::HeadNutsUnderTorque,    "dadi testata",           "testata",           "ripassa i dadi della testata a croce alla coppia indicata", "", "dado_testata_"},
	{FaultType::FlywheelNutUnderTorque, "dado volano",            "volano",            "serra il dado del volano alla coppia indicata"},
	{FaultType::CaseBoltsUnderTorque,   "viti del carter",        "chiusura_carter",   "serra le viti del carter alla coppia indicata", "", "dado_carter_"},
	{FaultType::DryClutchDiscs,         "dischi frizione",        "pacco_frizione",    "bagna i dischi nell'olio cambio e rimonta il pacco"},
	{FaultType::WeakClutch,             "dischi frizione",        "pacco_frizione",    "monta molla o dischi rinforzati adatti alla coppia del motore"},
	{FaultType::Seizure,                "gruppo termico",         "cilindro",          CheckBarrel},
	{FaultType::PistonHole,             "gruppo termico",         "cilindro",          CheckBarrel},
	{FaultType::KeySheared,             "chiavetta del volano",   "chiavetta_volano",  "sostituisci la chiavetta a disco e serra il dado del volano alla coppia"},
};
// clang-format on

/// Fatal reports of the engine tell of seizures alone; the others are the frame's.
bool TellsOfSeizure(const DiagnosisReport& report) {
	// Relies on the order of FaultType: whatever lies from ChassisFlex to SpeedWobble counts as
	// the frame's, so a new engine fault must stay outside that range.
	return report.fatal && (report.fault < FaultType::ChassisFlex || report.fault > FaultType::SpeedWobble);
}

/// Of an engine that isn't there nothing has to be taken apart: what the plan names is off at once.
void ClearEmptyStand(AssemblyProgress& assembly) {
	// Frame nodes stay in the plan, since they can be on the scooter without an engine and the
	// player still has to take them off.
	const auto isEngines = [](const std::string& id) { return !EngineRack::IsFrameNode(id); };
	for (const std::string& id : assembly.replacePlan) {
		if (!isEngines(id)) continue;
		// With the node go the small ones it carries; FinishReplacement takes everything in
		// replaceAuto off without the player.
		assembly.replaceAuto.push_back(id);
		for (std::string& small : RemovalPlanner::CarriedBy(id)) assembly.replaceAuto.push_back(std::move(small));
	}
	std::erase_if(assembly.replacePlan, isEngines);
}

} // namespace

// Opening

int WorkshopSession::StartReplacement(const std::string& label, const std::vector<std::string>& targets,
									  const std::string& partId, const std::string& itemUid) {
	// The removal is split in two: replacePlan is what the player takes off by hand, replaceAuto
	// what FinishReplacement takes off by itself. An empty partId makes it a repair, in which no
	// part is swapped. A plan already under way is overwritten, so a caller has to check
	// ReplacementActive first.
	AssemblyProgress& assembly = *state->assembly;
	const std::set<std::string> variants = ActiveVariants();
	std::vector<NodePtr> automatic;
	assembly.replacePlan = Ids(RemovalPlanner::Plan(*blueprint, assembly, targets, &variants, automatic));
	assembly.replaceAuto = Ids(automatic);
	assembly.replaceLabel = label.empty() ? "componente" : label;
	assembly.replacePartId = partId;
	assembly.replaceItemUid = itemUid;
	// Only now, as it moves ids from one list to the other, and before the steps are counted.
	if (!EngineRack::HasEngine(*save, vehicle.get())) ClearEmptyStand(assembly);

	const int steps = ReplacementTotal();
	// Nothing stands in the way, for example because the target is already off: the replacement
	// closes at once, and 0 tells the caller so.
	if (steps == 0) {
		FinishReplacement();
		return 0;
	}
	Message("Sostituzione " + assembly.replaceLabel + ": " +
			(steps == 1 ? "1 pezzo da smontare"
						: std::to_string(steps) + " pezzi da smontare (solo quelli che lo bloccano)"));
	OnChanged();
	Persist();
	return steps;
}

int WorkshopSession::StartProject(const std::string& label, const std::vector<PartPtr>& parts,
								  const std::vector<std::string>& itemUids) {
	// Refused with -1, to tell it from 0, which means that the project went through with nothing
	// to take off by hand.
	if (parts.empty() || ReplacementActive() || std::find(parts.begin(), parts.end(), nullptr) != parts.end())
		return -1;
	std::vector<std::string> targets, partIds, uids;
	for (size_t i = 0; i < parts.size(); ++i) {
		// Two parts may share a node, which must stand among the targets once.
		for (const std::string& id : PartReplacement::Targets(*blueprint, *save, vehicle.get(), parts[i].get(), false))
			if (std::find(targets.begin(), targets.end(), id) == targets.end()) targets.push_back(id);
		partIds.push_back(parts[i]->id);
		// An empty uid keeps both lists in step: parts a and b with the one item u1 become "a|b"
		// and "u1|".
		uids.push_back(i < itemUids.size() ? itemUids[i] : "");
	}
	return StartReplacement(label, targets, Engine::Join(partIds, Separator), Engine::Join(uids, Separator));
}

// Under way

std::set<std::string> WorkshopSession::ActiveVariants() const {
	// Worked out anew at every call, because swapping a part can change which variants are active.
	return EngineModule3Spec::ActiveVariants(
		[this](std::string_view function) { return AllodolaBuildFactory::Installed(*save, vehicle.get(), function); });
}

int WorkshopSession::ReplacementLeft() const {
	// Ids stay in the plan after their node has come off, so those still mounted are what is left:
	// of 5 ids with 2 nodes off, 3.
	const std::vector<std::string>& plan = state->assembly->replacePlan;
	return int(std::count_if(plan.begin(), plan.end(),
							 [this](const std::string& id) { return state->assembly->IsInstalled(id); }));
}

NodePtr WorkshopSession::NextReplacementRemoval() const {
	// A null result means either that no replacement is under way or that nothing in the plan can
	// come off right now.
	if (!ReplacementActive()) return nullptr;
	const std::set<std::string> variants = ActiveVariants();
	std::string ignored;
	for (const std::string& id : state->assembly->replacePlan) {
		const NodePtr node = blueprint->Find(id);
		if (node && RemovalPlanner::CanRemove(*blueprint, *state->assembly, *node, &variants, ignored)) return node;
	}
	return nullptr;
}

std::vector<NodePtr> WorkshopSession::RemovalPlan(const PartNode& node) const {
	const std::set<std::string> variants = ActiveVariants();
	std::vector<NodePtr> automatic;
	return RemovalPlanner::Plan(*blueprint, *state->assembly, {node.id}, &variants, automatic);
}

// Closing

void WorkshopSession::FinishReplacement() {
	AssemblyProgress& assembly = *state->assembly;
	// Copied before Close, so that the messages below don't depend on what it leaves in these
	// fields.
	const int steps = ReplacementTotal();
	const std::string label = assembly.replaceLabel;
	const std::vector<std::string> partIds = Engine::Split(assembly.replacePartId, Separator);
	const std::vector<std::string> itemUids = Engine::Split(assembly.replaceItemUid, Separator);
	// A project of one part gives a single id and so runs as a plain replacement, without the
	// leftovers and boring steps below.
	const bool project = partIds.size() > 1;
	// Has to be asked before Apply, which may itself use the item. For a project SwapProjectParts
	// gives the answer further down.
	bool gone = !project && PartReplacement::IsGone(*save, assembly.replaceItemUid);
	const bool repair = assembly.replacePartId.empty();

	for (const std::string& id : assembly.replaceAuto) assembly.Remove(id);
	std::string swapped; // what became of the old part
	if (project)
		gone = !SwapProjectParts(partIds, itemUids);
	else if (!repair)
		swapped = PartReplacement::Apply(*this, partIds.front(), assembly.replaceItemUid);
	if (!swapped.empty()) Message(swapped);
	PartReplacement::Close(assembly);

	// Gets the uids as the project began with them, not the lists that SwapProjectParts may have
	// reduced, so that parts dropped on the way can be named.
	if (project) ReportLeftovers(itemUids);
	Retuned();
	// After the swap, so that the cylinder being checked is the project's.
	if (project) AskForProjectBoring();
	const std::string advice = PrototypeRules::BalanceAdvice(*save, vehicle.get());
	if (!advice.empty()) MaestroAdviceCenter::Post(advice, "Prototipo H2O", nullptr);

	// A project of 3 steps reads "Smontaggio mirato finito (3 passi): pezzi nuovi pronti, ora
	// rimonta ..."; for a repair, or when the new part is gone, the middle is left out.
	const std::string ready = repair || gone ? "" : project ? "pezzi nuovi pronti, " : "pezzo nuovo pronto, ";
	Message("Smontaggio mirato finito (" + std::to_string(steps) + (steps == 1 ? " passo): " : " passi): ") + ready +
			"ora rimonta " + label + " seguendo la guida." +
			(project ? " A motore chiuso: BANCO PROVA per la rullata." : ""));
	Persist();
}

/// When one of its items was used elsewhere meanwhile, a project goes on with those that make an engine without it.
static void DoWithoutGone(const WorkshopSession& session, std::vector<std::string>& partIds,
						  std::vector<std::string>& itemUids) {
	const auto isGone = [&session](const std::string& uid) { return PartReplacement::IsGone(*session.save, uid); };
	if (std::ranges::none_of(itemUids, isGone)) return;
	std::vector<std::string> ids, uids; // `Apply` says of those that are gone what became of them
	std::vector<ItemPtr> left;
	// With a, b and c chosen and b gone, the new lists begin with b and go on with those of a and
	// c that Together keeps. Ids and uids stay paired by position.
	for (size_t i = 0; i < partIds.size() && i < itemUids.size(); ++i) {
		if (isGone(itemUids[i]) || !DatabaseManager::GetPart(partIds[i])) {
			ids.push_back(partIds[i]);
			uids.push_back(itemUids[i]);
		} else if (const ItemPtr item = itemUids[i].empty() ? DamageEconomy::FreeItem(*session.save, partIds[i])
															: session.save->FindItem(itemUids[i])) {
			// An empty uid stands for a free item of that part; when no item is found, the part
			// drops out of both lists.
			left.push_back(item);
		}
	}
	for (const ItemPtr& item : AdaptationPlan::Together(session, left, session.save->money).items) {
		ids.push_back(item->partId);
		uids.push_back(item->uid);
	}
	partIds = ids;
	itemUids = uids;
}

bool WorkshopSession::SwapProjectParts(std::vector<std::string> partIds, std::vector<std::string> itemUids) {
	DoWithoutGone(*this, partIds, itemUids);
	bool anyFitted = false;
	for (size_t i = 0; i < partIds.size(); ++i) {
		const std::string uid = i < itemUids.size() ? itemUids[i] : "";
		// Has to come before Apply, which may use the item up. One item of the project that is
		// still there is enough to make this true.
		anyFitted |= !PartReplacement::IsGone(*save, uid);
		const std::string told = PartReplacement::Apply(*this, partIds[i], uid);
		if (!told.empty()) Message(told);
		const PartPtr part = DatabaseManager::GetPart(partIds[i]);
		// Worked out afresh after Apply, since the swap may have changed which nodes the part
		// belongs to. What is mounted there comes off, so that the player mounts it anew.
		for (const std::string& id : PartReplacement::Targets(*blueprint, *save, vehicle.get(), part.get(), false))
			state->assembly->Remove(id);
	}
	return anyFitted;
}

void WorkshopSession::ReportLeftovers(const std::vector<std::string>& itemUids) {
	const std::vector<std::string> names = InventoryGuard::Leftovers(*save, itemUids);
	if (names.empty()) return;
	const std::string text =
		"Avanzati dal progetto, di nuovo disponibili nell'Inventario: " + Engine::Join(names, ", ") +
		" (rimontali o tocca VENDO).";
	Message(text);
	MaestroAdviceCenter::Post(text, ProjectSource, nullptr);
}

/// The bare crankcase must fit the project's cylinder before anything goes back on.
void WorkshopSession::AskForProjectBoring() {
	std::vector<std::string> quotes;
	int total = 0;
	if (PendingRettifica(quotes, total).empty()) return;
	// Makes CanInstall refuse nodes until PendingRettifica finds nothing more to bore; CanInstall
	// then clears the flag itself.
	state->assembly->projectNeedsBoring = true;
	const PartPtr cylinder = Cylinder();
	const RepairGuide::Route route{"barenatura carter del progetto",
								   {RepairGuide::Step::Btn("MandaInRettifica", "MANDA IN RETTIFICA")}};
	MaestroAdviceCenter::Post("Semicarter nudi: il cilindro del progetto (" + (cylinder ? cylinder->name : "") +
								  ") richiede la barenatura dell'imbocco carter. Non si rimonta niente finché non "
								  "tocchi MANDA IN RETTIFICA (" +
								  std::to_string(total) + " €: " + Engine::Join(quotes, " | ") + ").",
							  ProjectSource, &route);
	RepairGuide::Begin(route);
}

void WorkshopSession::CancelReplacement() {
	// Unlike FinishReplacement, this neither takes off what is in replaceAuto nor fits the new
	// part.
	PartReplacement::Close(*state->assembly);
	Rebuild();
	Persist();
}

// The master's help

int WorkshopSession::ResolveWithMaestro(const DiagnosisReport& report, std::string& hint) {
	const Repair* repair = std::ranges::find(Repairs, report.fault, &Repair::fault);
	const bool inside = repair != std::end(Repairs);
	std::string fix = report.solution.empty() ? "per questo guasto non serve smontare il motore." : report.solution;
	if (inside) {
		fix = std::string(repair->fix) + ".";
		fix[0] = char(std::toupper(fix[0])); // every fix begins with a plain letter
	}
	hint = "Maestro: " + fix;
	// A broken engine is dealt with before any plan is made: a seizure goes to RepairThermalGroup,
	// while another failure only has its cause shown.
	if (const EngineFailure failure = vehicle->Failure(); TellsOfSeizure(report) && failure != EngineFailure::None) {
		if (failure == EngineFailure::Seizure)
			RepairThermalGroup(); // put together again as it is, it would still be broken
		else
			hint = "Motore da riparare: " + vehicle->failureCause;
		return 0;
	}
	if (!inside) return 0;
	// StartReplacement would overwrite the plan under way.
	if (ReplacementActive()) {
		hint = FinishFirst();
		return 0;
	}

	const std::string label(repair->label);
	std::vector<std::string> targets;
	// With dado_testata_2 too loose and the other head nuts right, that nut alone becomes the
	// target; when none is marked Under, the row's nodeId is used instead, here testata.
	for (const InstalledPtr& record : state->assembly->installed)
		if (!repair->nuts.empty() && record->nodeId.starts_with(repair->nuts) && record->torque == TorqueVerdict::Under)
			targets.push_back(record->nodeId);
	if (targets.empty()) targets.emplace_back(repair->nodeId);
	if (!repair->otherId.empty()) targets.emplace_back(repair->otherId);
	// The empty part id marks a repair, so FinishReplacement swaps nothing.
	const int steps = StartReplacement(label, targets, "");
	hint = steps > 0 ? "Maestro: per " + label +
						   (steps == 1 ? " basta 1 passo" : " bastano " + std::to_string(steps) + " passi") +
						   " di smontaggio (solo i pezzi che lo bloccano). Poi " + std::string(repair->fix) + "."
					 : "Maestro: " + label + " è già raggiungibile. " + fix;
	if (report.fault == FaultType::WeakClutch) hint += PartReplacement::WouldFailAgain(*this, PartFunctions::Clutch);
	return steps;
}

} // namespace Torvella::AllodolaSim
