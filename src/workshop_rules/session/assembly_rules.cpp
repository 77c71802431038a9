/*
 * Decides whether a part may be mounted or removed, and keeps the list of installed records in
 * step with those decisions. The refusal helpers return the first Italian reason they meet, or an
 * empty string for consent, which CanInstall and CanRemove turn into a bool. Install runs the same
 * check, then judges the torque, and adds a record only if the thread survives. MatchToGates goes
 * round these checks and edits the list directly.
 */
#include "workshop_rules/session/assembly_rules.h"

#include "engine/core/format.h"

namespace Torvella::AllodolaSim {

namespace {

// An optional node counts towards its phase only while its gate is open.
bool Counts(const AssemblyProgress& progress, const PartNode& node) { return !node.optional || progress.Gated(node); }

bool AnyInstalled(const VehicleBlueprint& blueprint, const AssemblyProgress& progress, int phase) {
	return std::any_of(blueprint.nodes.begin(), blueprint.nodes.end(),
					   [&](const NodePtr& node) { return node->phase == phase && progress.IsInstalled(node->id); });
}

// Only the steering and frame phases depend on others. For the frame, the lowest unfinished phase
// is the one named.
std::string PhaseReason(const VehicleBlueprint& blueprint, const AssemblyProgress& progress, int phase) {
	if (phase == AssemblyPhase::Steering && !AssemblyRules::PhaseComplete(blueprint, progress, AssemblyPhase::Body))
		return "Prima completa la Fase 1: guaine e cavi passano nel tunnel prima della forcella";
	if (phase != AssemblyPhase::Frame) return "";
	for (int earlier : {1, 2, 3})
		if (!AssemblyRules::PhaseComplete(blueprint, progress, earlier))
			return "Il blocco va nel telaio solo con scocca pronta (Fasi 1-2) e motore completo sul banco (Fase 3): "
				   "manca "
				   "la Fase " +
				   std::to_string(earlier);
	return "";
}

std::string InstallRefusal(const VehicleBlueprint& blueprint, const AssemblyProgress& progress, const PartNode& node,
						   const GarageEnvironment* garage) {
	if (!blueprint.Find(node.id)) return "Non è un pezzo di questo mezzo";
	if (progress.IsInstalled(node.id)) return "Già montato";
	if (std::string reason = PhaseReason(blueprint, progress, node.phase); !reason.empty()) return reason;
	// Nodes with the same order index don't block each other. Optional ones never block here,
	// though a gated one still keeps its phase incomplete.
	for (const NodePtr& other : blueprint.nodes) {
		const bool before = other->phase == node.phase && other->installationOrderIndex < node.installationOrderIndex;
		if (before && !other->optional && !progress.IsInstalled(other->id))
			return "Prima va montato: " + other->displayName + " (passo " + other->step + ")";
	}
	// Without a garage no tools are asked for.
	if (garage)
		for (const std::string& tool : node.requiredTools)
			if (!garage->HasTool(tool)) return "Attrezzo mancante in questa officina: " + tool;
	return "";
}

// With nodes 1, 2 and 3 of a phase mounted, only 3 may come off. Unlike in mounting, optional
// nodes block here as well, because whatever sits later must go first.
std::string RemoveRefusal(const VehicleBlueprint& blueprint, const AssemblyProgress& progress, const PartNode& node) {
	if (!progress.IsInstalled(node.id)) return "Non è montato";
	for (const std::string& blocker : node.blockingParts) {
		if (!progress.IsInstalled(blocker)) continue;
		// A blocker that the blueprint doesn't know is shown by its bare id.
		const NodePtr found = blueprint.Find(blocker);
		return "Prima smonta: " + (found ? found->displayName : blocker);
	}
	if (node.phase == AssemblyPhase::Engine && AnyInstalled(blueprint, progress, AssemblyPhase::Frame))
		return "Prima togli il motore dal telaio (Fase 4)";
	for (const NodePtr& other : blueprint.nodes) {
		const bool after = other->phase == node.phase && other->installationOrderIndex > node.installationOrderIndex;
		if (after && progress.IsInstalled(other->id))
			return "Prima smonta: " + other->displayName + " (si smonta in ordine inverso)";
	}
	return "";
}

// A torque fault hides a wrong orientation in the text; the record keeps both. A stripped thread
// never gets here, as Install returns before.
std::string_view MountedText(TorqueVerdict verdict, bool orientationOk) {
	switch (verdict) {
	case TorqueVerdict::Under:
		return "Montato ma sotto coppia: con le vibrazioni si allenterà";
	case TorqueVerdict::Over:
		return "Montato oltre coppia: filetto snervato, rischio di spanatura";
	default:
		return orientationOk ? "Montato correttamente" : "Montato, ma nel modo sbagliato.";
	}
}

} // namespace

// A phase with no node that counts is complete.
bool AssemblyRules::PhaseComplete(const VehicleBlueprint& blueprint, const AssemblyProgress& progress, int phase) {
	return std::none_of(blueprint.nodes.begin(), blueprint.nodes.end(), [&](const NodePtr& node) {
		return node->phase == phase && Counts(progress, *node) && !progress.IsInstalled(node->id);
	});
}

bool AssemblyRules::CanInstall(const VehicleBlueprint& blueprint, const AssemblyProgress& progress,
							   const PartNode& node, const GarageEnvironment* garage, std::string& reason) {
	reason = InstallRefusal(blueprint, progress, node, garage);
	return reason.empty();
}

bool AssemblyRules::CanRemove(const VehicleBlueprint& blueprint, const AssemblyProgress& progress, const PartNode& node,
							  std::string& reason) {
	reason = RemoveRefusal(blueprint, progress, node);
	return reason.empty();
}

InstallResult AssemblyRules::Install(const VehicleBlueprint& blueprint, AssemblyProgress& progress,
									 const GarageEnvironment* garage, const PartNode& node, float torqueNm,
									 bool orientationOk) {
	InstallResult result;
	// The refusal is already in the message. It also covers a node that is mounted, so Install
	// never adds a second record for it.
	if (!CanInstall(blueprint, progress, node, garage, result.message)) return result;

	// NaN, infinity and negative values all become 0, so a broken reading ends as no torque rather
	// than a huge one.
	torqueNm = std::isfinite(torqueNm) ? std::max(torqueNm, 0.0f) : 0;
	if (node.HasTorque()) {
		const std::string applied = Engine::Number(torqueNm, "0.0") + " Nm";
		// Judged before the wrench is looked for, so the verdict is set even when no wrench covers
		// the value and the mounting is refused.
		result.torque = node.CheckTorque(torqueNm);
		if (garage) {
			const WorkshopTool* wrench = garage->TorqueWrenchFor(torqueNm);
			if (!wrench) {
				result.message = "Nessuna chiave dinamometrica copre " + applied;
				return result;
			}
			result.toolUsed = wrench->id;
		} else {
			result.toolUsed = "";
		}
		// Returns before the record is made: the node stays unmounted and the progress unchanged.
		// Too little or too much torque short of this still mounts, with a warning.
		if (result.torque == TorqueVerdict::Stripped) {
			result.message = "Filetto spanato nel carter in alluminio (" + applied + " contro " + node.TorqueText() +
							 "): va riparato con inserto filettato";
			return result;
		}
	}

	auto record = std::make_shared<InstalledNodeRecord>();
	record->nodeId = node.id;
	record->appliedTorqueNm = torqueNm;
	record->toolId = result.toolUsed.value_or("");
	record->orientationOk = orientationOk;
	record->torque = result.torque;
	progress.installed.push_back(record);
	result.ok = true;
	result.message = MountedText(result.torque, orientationOk);
	return result;
}

// Brings gated nodes in line with their gates, with no regard to phase, order or tools. An open
// gate makes its optional node count, so without the factory record a finished phase would turn
// incomplete. A second run with the same gates adds nothing.
void AssemblyRules::MatchToGates(const VehicleBlueprint& blueprint, AssemblyProgress& progress) {
	for (const NodePtr& node : blueprint.nodes) {
		if (node->gatedByFunction.empty()) continue;
		if (!progress.Gated(*node))
			progress.Remove(node->id);
		else if (!progress.IsInstalled(node->id))
			progress.installed.push_back(InstalledNodeRecord::FromFactory(*node));
	}
}

} // namespace Torvella::AllodolaSim
