/*
 * Turns loose parts into one engine project, so that the engine is opened once for all of them.
 * ProjectCandidates takes at most one item for each function, AdaptationPlan::Together settles
 * which of them can go in, and StartProjectFromInventory starts the replacement and tells the
 * player what to do. Picked is the state shared with the inventory drawer: if it is empty the
 * choice is automatic, and it is cleared once a project has started.
 */
#include "workshop_drawers/inventory/inventory_project.h"

#include "data/career/workshop_file.h"
#include "data/catalogue/part_function.h"
#include "engine/core/log.h"
#include "engine/core/text.h"
#include "simulation/engine/prototype_rules.h"
#include "workshop_rules/economy/shop_catalogue.h"
#include "workshop_rules/master/adaptation_plan.h"
#include "workshop_rules/master/advisor_hooks.h"
#include "workshop_rules/master/project_analysis.h"
#include "workshop_rules/session/workshop_session.h"
#include "workshop_scene/bench/engine_bench.h"
#include "workshop_scene/workshop_screen.h"

namespace Torvella::AllodolaSim::InventoryProject {

using Engine::Join;

namespace {

// The key is compared with what PartFunction returns; the name is for the player, in the note on
// duplicates.
struct Function {
	std::string_view key, name;
};
// In the order of the work.
// clang-format off
constexpr Function ProjectFns[] = {
	{PartFunctions::Crankcase,    "carter"},
	{PartFunctions::Crankshaft,   "albero motore"},
	{PartFunctions::Gearbox,      "cambio"},
	{PartFunctions::PrimaryDrive, "primaria"},
	{PartFunctions::Clutch,       "frizione"},
	{PartFunctions::Cylinder,     "cilindro"},
	{PartFunctions::Gasket,       "guarnizione/basetta"},
	{PartFunctions::Ignition,     "accensione"},
	{PartFunctions::Carburettor,  "carburatore"},
	{PartFunctions::Exhaust,      "marmitta"},
};
// clang-format on

constexpr std::string_view Source = "Progetto Elaborazione";

using AdaptationPlan::Project;

// An item that is mounted or ruined can't go into a project, whether marked or chosen
// automatically.
bool Usable(const InventoryItem& item) { return !item.IsInstalled() && !item.ruined; }

// The analysis is an extra. If it throws, the error is logged and the empty text makes the caller
// leave out the post, while the project goes on.
std::string Analysis(const WorkshopSession& session, const Project& project) {
	try {
		return MaestroProjectAnalyst::Text(MaestroProjectAnalyst::Analyze(&session, project.items),
										   int(project.items.size()));
	} catch (const std::exception& error) {
		Engine::Log::Warning(std::string("[Maestro] analisi progetto: ") + error.what());
		return "";
	}
}

// Tells two cases apart: either no suitable part was found, or those found must first be adapted.
std::string NothingToMount(const Project& project) {
	if (project.toAdapt.empty())
		return "Progetto Elaborazione: in inventario non ci sono pezzi nuovi del motore da montare. Comprali in "
			   "Negozio, poi torna qui.";
	return "Progetto Elaborazione: prima vanno adattati " + project.NamesToAdapt() +
		   " (Negozio → scheda del pezzo → ADATTA E MONTA: prigionieri lunghi, basette o barenatura).";
}

// The order of work and the number of steps are always told; boring, adapting and duplicates each
// add a sentence only if there is something to name.
std::string Notice(const Project& project, const std::vector<std::string>& toBore, int steps,
				   const std::vector<std::string>& skipped) {
	std::vector<std::string> names;
	for (const PartPtr& part : project.parts) names.push_back(part->name);
	std::string notice = "Progetto dall'inventario, in ordine d'officina: " + Join(names, " → ") +
						 ". Apro il motore una volta sola: " + std::to_string(steps) +
						 " pezzi da smontare seguendo i cerchi colorati, poi rimonti tutto pezzo per pezzo e chiudi "
						 "con il BANCO PROVA.";
	if (!toBore.empty())
		notice += " Barenatura imbocco carter per " + Join(toBore, ", ") +
				  ": quando i semicarter sono nudi si accende MANDA IN RETTIFICA, poi chiudi il blocco col cilindro "
				  "del progetto.";
	if (!project.toAdapt.empty()) notice += " Da adattare a parte (ADATTA E MONTA): " + project.NamesToAdapt() + ".";
	if (!skipped.empty()) notice += " Doppioni: " + Join(skipped, "; ") + ".";
	return notice;
}

} // namespace

bool IsProjectPart(const PartData* part) {
	return std::ranges::find(ProjectFns, PartFunction(part), &Function::key) != std::end(ProjectFns);
}

// The result follows the order of ProjectFns, not that of the inventory. The caller may pass null
// if it has no use for the notes on duplicates.
std::vector<ItemPtr> ProjectCandidates(std::vector<std::string>* skipped) {
	std::vector<ItemPtr> candidates;
	const SessionPtr session = WorkshopSession::Current();
	if (!session) return candidates;
	// Marks go stale when an item is sold, mounted or ruined. They must be removed before the test
	// for automatic below: a single stale mark would otherwise prevent the automatic choice and
	// match nothing.
	std::erase_if(Picked, [&](const std::string& uid) {
		const ItemPtr item = session->save->FindItem(uid);
		return !item || !Usable(*item);
	});

	const bool automatic = Picked.empty();
	const OwnedVehicle& scooter = *session->vehicle;
	const auto suits = [&](const PartData& part) { // in a prototype they may make room for each other
		return scooter.prototypeChassis || PrototypeRules::MountBlock(*session->save, &scooter, &part).empty();
	};
	for (const Function& function : ProjectFns) {
		ItemPtr first;
		int count = 0;
		for (const ItemPtr& item : session->save->inventory) {
			const PartPtr part = ShopCatalog::PartOf(item.get());
			if (!part || PartFunction(part.get()) != function.key) continue;
			// The automatic choice takes new parts that suit the scooter. A mark of the player's
			// stands without those two tests; whether the item is usable was settled above.
			const bool wanted = automatic
									? Usable(*item) && !ShopCatalog::IsUsed(item.get(), part.get()) && suits(*part)
									: Picked.contains(item->uid);
			// Keeps the first match but goes on counting: three new cylinders give the first one
			// and the note "cilindro (ne hai 3: monto il primo)".
			if (wanted && count++ == 0) first = item;
		}
		if (first) candidates.push_back(first);
		if (automatic && count > 1 && skipped)
			skipped->push_back(std::string(function.name) + " (ne hai " + std::to_string(count) + ": monto il primo)");
	}
	return candidates;
}

void StartProjectFromInventory() {
	const SessionPtr session = SessionAtRest();
	if (!session) return;
	// A second plan can't start while one is running.
	if (session->ReplacementActive()) return session->Message(session->FinishFirst());

	std::vector<std::string> skipped, toBore;
	const Project project = AdaptationPlan::Together(*session, ProjectCandidates(&skipped), session->save->money);
	// Returns before the marks are cleared, so the player's choice is still there after adapting
	// or buying parts.
	if (project.items.empty()) {
		const std::string text = NothingToMount(project);
		session->Message(text);
		return MaestroAdviceCenter::Post(text, std::string(Source), nullptr);
	}
	// Posted ahead of the notice below, which must stay the newest because it carries the route.
	if (const std::string analysis = Analysis(*session, project); !analysis.empty())
		MaestroAdviceCenter::Post(analysis, "Analisi del Maestro", nullptr);

	// parts and items run in parallel, so the same index names a part and its item. The need for
	// boring is asked before the project starts and changes the session.
	for (size_t i = 0; i < project.items.size(); ++i)
		if (AdaptationPlan::For(session.get(), project.parts[i], project.items[i]).NeedsRettifica())
			toBore.push_back(project.parts[i]->name);
	const std::string title = "progetto dall'inventario";
	const int steps = session->StartProject(title, project.parts, project.ItemUids());
	EngineBenchDirect::TurnToMounting();
	Picked.clear();
	// A negative number of steps is told as 0.
	const std::string notice = Notice(project, toBore, std::max(steps, 0), skipped);
	const RepairGuide::Route route{title, {RepairGuide::Step::Btn("Tab_MOTORE", "MOTORE")}};
	session->Message(notice); // first: the newest notice is the one with the route
	MaestroAdviceCenter::Post(notice, std::string(Source), &route);
	// Saved after the start, so that the new plan is part of what is stored.
	WorkshopSaveSystem::SaveAll();
	RepairGuide::Begin(route);
}

} // namespace Torvella::AllodolaSim::InventoryProject
