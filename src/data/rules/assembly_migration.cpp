#include "data/engine_layout/engine_module1.h"
#include "data/engine_layout/engine_module2.h"
#include "data/engine_layout/engine_module3.h"
#include "data/rules/rule_database.h"

// Older versions stored groups of parts as one record: the four studs, both piston rings, a case half with all its
// bolts. Here such assemblies get one record for each part.
namespace Torvella::AllodolaVudazaruzoData {

namespace {

InstalledPtr NewRecord(const std::string& nodeId, const InstalledNodeRecord& from, std::string_view note) {
	auto record = std::make_shared<InstalledNodeRecord>();
	record->nodeId = nodeId;
	record->toolId = from.toolId;
	record->orientationOk = from.orientationOk;
	record->note = std::string(note) + from.nodeId;
	return record;
}

void CopyTorque(const InstalledNodeRecord& from, InstalledNodeRecord& to) {
	to.appliedTorqueNm = from.appliedTorqueNm;
	to.torque = from.torque;
}

void ClearTorque(InstalledNodeRecord& record) {
	record.appliedTorqueNm = 0;
	record.torque = TorqueVerdict::NotRequired;
}

enum class OldRecord { Replaced, Kept };

/// Puts single records in the place of a grouped one, or behind it. Its torque goes to the nuts.
bool Expand(AssemblyProgress& progress, std::string_view groupId, OldRecord fate,
			const std::vector<std::string>& nodeIds) {
	const InstalledPtr group = progress.Get(groupId);
	if (!group) return false;

	auto place = std::find(progress.installed.begin(), progress.installed.end(), group);
	place = fate == OldRecord::Replaced ? progress.installed.erase(place) : place + 1;
	for (const std::string& nodeId : nodeIds) {
		if (progress.IsInstalled(nodeId)) continue;
		const InstalledPtr record = NewRecord(nodeId, *group, "migrato da ");
		if (nodeId.starts_with("dado_")) CopyTorque(*group, *record);
		place = progress.installed.insert(place, record) + 1;
	}
	if (fate == OldRecord::Kept) ClearTorque(*group);
	return true;
}

std::vector<std::string> StudNodes() {
	std::vector<std::string> nodes;
	for (int i = 0; i < int(EngineModule1Spec::Studs.size()); ++i) nodes.push_back(EngineModule1Spec::StudNode(i));
	return nodes;
}

/// Nodes, by the beginning of their id, that were mounted together with the old node before them; all others came with
/// the one after them.
constexpr std::string_view MountedWithPrevious[] = {
	"seeger_6303",
	"asta_selettore",
	"ingranaggio_",
	"scatola_selettore",
	"bilanciere",
	"molla_scatto",
	"sfera_scatto_",
	"corona",
	"molla_parastrappi_",
	"piattello_parastrappi",
	"ribattino_",
	"seeger_25",
	"rondella_pignone",
	"dado_pignone",
	"disco_",
	"molla_frizione",
	"rondella_frizione",
	"dado_frizione",
	"astuccio_leva",
	"oring_leva",
	"alberino_leva",
	"molla_leva",
	"leva_frizione",
	"grower_carterino_",
	"vite_carterino_",
	"ganascia_2",
	"molla_ganasce_",
	"coppiglia",
	"pedivella",
	"gommino_pedivella",
	"bullone_pedivella",
	"vite_statore_",
	"cavi_statore",
	"vite_coprivolano_",
	"rondella_collettore_",
	"dado_collettore_",
	"fascetta_carburatore",
	"getto_",
	"galleggiante",
	"vaschetta",
	"vite_vaschetta_",
	"spillo",
	"ghigliottina",
	"molla_ghigliottina",
	"coperchio_carburatore",
	"filtro_aria",
	"rondella_scarico_",
	"dado_scarico_",
	"rondella_staffa_marmitta",
	"dado_staffa_marmitta",
};

bool FollowsPrevious(std::string_view nodeId) {
	return std::any_of(std::begin(MountedWithPrevious), std::end(MountedWithPrevious),
					   [&](std::string_view prefix) { return nodeId.starts_with(prefix); });
}

const std::set<std::string>& NodesOfLaterModules() {
	static const std::set<std::string> nodes = [] {
		std::set<std::string> all = EngineModule2Spec::NewNodes();
		all.merge(EngineModule3Spec::NewNodes());
		return all;
	}();
	return nodes;
}

/// The old node whose presence tells that the new node at `position` is mounted too; null = none.
const PartNode* ReferenceFor(const std::vector<NodePtr>& phase, size_t position) {
	const auto isOld = [](const NodePtr& node) { return !node->optional && !NodesOfLaterModules().contains(node->id); };
	const auto here = phase.begin() + ptrdiff_t(position);
	if (!FollowsPrevious((*here)->id)) {
		const auto next = std::find_if(here + 1, phase.end(), isOld);
		if (next != phase.end()) return next->get();
	}
	const auto previous = std::find_if(std::make_reverse_iterator(here), phase.rend(), isOld);
	return previous != phase.rend() ? previous->get() : nullptr;
}

/// The old node that held the torque of a nut or screw which now has a node of its own.
std::string_view TorqueSource(std::string_view nodeId) {
	if (nodeId == "dado_pignone") return "pignone_primaria";
	if (nodeId.starts_with("vite_carterino_")) return "carterino_frizione";
	return "";
}

/// Adds the parts that the second and third engine module brought, where the parts around them are mounted.
bool MigrateModule2(AssemblyProgress& progress) {
	static const BlueprintPtr blueprint = Vudazaruzo();
	bool changed = false;
	for (int phaseNumber : {3, 4}) {
		const std::vector<NodePtr> phase = blueprint->Phase(phaseNumber);
		for (size_t i = 0; i < phase.size(); ++i) {
			const PartNode& node = *phase[i];
			if (node.optional || !NodesOfLaterModules().contains(node.id) || progress.IsInstalled(node.id)) continue;
			const PartNode* reference = ReferenceFor(phase, i);
			const InstalledPtr mounted = reference ? progress.Get(reference->id) : nullptr;
			if (!mounted) continue;

			const InstalledPtr record = NewRecord(node.id, *mounted, "migrato (v4) da ");
			const InstalledPtr source = progress.Get(TorqueSource(node.id));
			if (node.HasTorque() && source && source->torque != TorqueVerdict::NotRequired)
				CopyTorque(*source, *record);
			progress.installed.push_back(record);
			changed = true;
		}
	}
	for (std::string_view nodeId : {"pignone_primaria", "carterino_frizione"}) {
		const InstalledPtr record = progress.Get(nodeId);
		if (!record || record->torque == TorqueVerdict::NotRequired || blueprint->Find(nodeId)->HasTorque()) continue;
		ClearTorque(*record);
		changed = true;
	}
	return changed;
}

} // namespace

bool MigrateAssembly(AssemblyProgress* progress) {
	if (!progress) return false;
	using namespace EngineModule1Spec;

	bool changed = Expand(*progress, "prigionieri", OldRecord::Replaced, StudNodes());
	changed |= Expand(*progress, "seeger_spinotto", OldRecord::Replaced, {"seeger_spinotto_1", "seeger_spinotto_2"});
	changed |= Expand(*progress, "fasce", OldRecord::Replaced, {"fascia_inferiore", "fascia_superiore"});
	if (!progress->IsInstalled(CaseNutNode(0)))
		changed |= Expand(*progress, "chiusura_carter", OldRecord::Kept, CaseFastenerNodes());
	if (!progress->IsInstalled(HeadNutNode(0))) {
		std::vector<std::string> stack = HeadStackNodes();
		if (!progress->IsInstalled("candela")) std::erase(stack, "cuffia");
		changed |= Expand(*progress, "testata", OldRecord::Kept, stack);
	}
	changed |= MigrateModule2(*progress);
	return changed;
}

} // namespace Torvella::AllodolaVudazaruzoData
