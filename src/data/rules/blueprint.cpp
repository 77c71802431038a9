/*
 * Answers questions about one vehicle's assembly by setting its progress against the blueprint.
 * The blueprint gives the order of mounting, the torque windows and the gates; the progress holds
 * the installed records and the open gates, and the next part to mount follows from both. A
 * vehicle that starts out complete gets its records straight from the blueprint.
 */
#include "data/rules/blueprint.h"

#include "engine/core/format.h"

namespace Torvella {

namespace {

/// Half-width of the tolerance on both sides of a torque window, Nm.
constexpr float TorqueToleranceNm = 0.05f;

/// `AssemblyProgress::layout` of assemblies in the present blueprint's terms.
constexpr int PresentLayout = 10;

} // namespace

// The tests run from low to high, so each relies on those before it. With a window of 10–12 Nm,
// 9.9 is Under, 12.04 still Ok, 14 is Over, and beyond 12 × 1.25 = 15 the thread is Stripped.
TorqueVerdict PartNode::CheckTorque(float nm) const {
	if (!HasTorque()) return TorqueVerdict::NotRequired;
	if (nm < torqueSpecNmMin - TorqueToleranceNm) return TorqueVerdict::Under;
	if (nm <= torqueSpecNmMax + TorqueToleranceNm) return TorqueVerdict::Ok;
	return nm <= torqueSpecNmMax * StripFactor ? TorqueVerdict::Over : TorqueVerdict::Stripped;
}

std::string PartNode::TorqueText() const {
	if (!HasTorque()) return "—";
	std::string text;
	if (fastenerCount > 0) text = std::to_string(fastenerCount) + "× ";
	if (fastenerCount > 0 || !fastener.empty()) text += fastener + " ";
	return text + Engine::Number(torqueSpecNmMin, "0") + "–" + Engine::Number(torqueSpecNmMax, "0") + " Nm";
}

// -------------------------------------------------------------------------------------------------- blueprint

NodePtr VehicleBlueprint::Find(std::string_view nodeId) const {
	for (const NodePtr& node : nodes)
		if (node->id == nodeId) return node;
	return nullptr;
}

std::vector<NodePtr> VehicleBlueprint::Ordered() const {
	std::vector<NodePtr> ordered = nodes;
	// Sorts a copy, so the blueprint's own list keeps its order; nodes with an equal index stay in
	// list order.
	std::stable_sort(ordered.begin(), ordered.end(), [](const NodePtr& a, const NodePtr& b) {
		return a->installationOrderIndex < b->installationOrderIndex;
	});
	return ordered;
}

std::vector<NodePtr> VehicleBlueprint::Phase(int phase) const {
	std::vector<NodePtr> ordered = Ordered();
	std::erase_if(ordered, [&](const NodePtr& node) { return node->phase != phase; });
	return ordered;
}

NodePtr VehicleBlueprint::NextToInstall(const AssemblyProgress& progress, int phase) const {
	for (const NodePtr& node : Ordered()) {
		if (phase > 0 && node->phase != phase) continue;
		// Gated is false for a node without a gate, so an optional node tied only to a machining
		// operation is never proposed here.
		if (node->optional && !progress.Gated(*node)) continue;
		if (!progress.IsInstalled(node->id)) return node;
	}
	return nullptr;
}

// -------------------------------------------------------------------------------------------------- progress

InstalledPtr AssemblyProgress::Get(std::string_view nodeId) const {
	for (const InstalledPtr& record : installed)
		if (record && record->nodeId == nodeId) return record;
	return nullptr;
}

void AssemblyProgress::Remove(std::string_view nodeId) {
	const auto found = std::find(installed.begin(), installed.end(), Get(nodeId));
	if (found != installed.end()) installed.erase(found);
}

bool AssemblyProgress::Gated(const PartNode& node) const {
	std::string_view gate = node.gatedByFunction;
	if (gate.empty()) return false;
	// A leading ! turns the answer round: with gate x present, "x" is open and "!x" is closed.
	const bool closes = gate.front() == '!';
	if (closes) gate.remove_prefix(1);
	const bool present = std::find(gates.begin(), gates.end(), gate) != gates.end();
	return present != closes;
}

InstalledPtr InstalledNodeRecord::FromFactory(const PartNode& node) {
	auto record = std::make_shared<InstalledNodeRecord>();
	record->nodeId = node.id;
	record->toolId = "fabbrica";
	if (node.HasTorque()) {
		// The middle of the window, 11 Nm for 10–12, which CheckTorque would call Ok.
		record->appliedTorqueNm = node.TorqueSpecNm();
		record->torque = TorqueVerdict::Ok;
	}
	return record;
}

ProgressPtr AssemblyProgress::FactoryAssembled(const VehicleBlueprint& blueprint,
											   const std::vector<std::string>& machiningDone) {
	// The new progress starts without gates, which leaves "!x" nodes open; other optional nodes
	// need their machining in the done list.
	const auto isFitted = [&](const PartNode& node) {
		if (!node.optional || node.gatedByFunction.starts_with('!')) return true;
		return !node.machiningId.empty() &&
			   std::find(machiningDone.begin(), machiningDone.end(), node.machiningId) != machiningDone.end();
	};

	auto progress = std::make_shared<AssemblyProgress>();
	progress->blueprintId = blueprint.id;
	progress->layout = PresentLayout;
	for (const NodePtr& node : blueprint.Ordered())
		if (isFitted(*node)) progress->installed.push_back(InstalledNodeRecord::FromFactory(*node));
	return progress;
}

} // namespace Torvella
