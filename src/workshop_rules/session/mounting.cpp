// Single nodes of the player's scooter on and off.

#include "data/career/workshop_file.h"
#include "simulation/engine/build_factory.h"
#include "simulation/engine/machining_requirements.h"
#include "simulation/engine/prototype_rules.h"
#include "simulation/running/engine_diagnostics.h"
#include "workshop_rules/economy/burrs.h"
#include "workshop_rules/economy/damage_economy.h"
#include "workshop_rules/economy/engine_rack.h"
#include "workshop_rules/master/adaptation_plan.h"
#include "workshop_rules/master/master_mechanic.h"
#include "workshop_rules/session/removal_planner.h"
#include "workshop_rules/session/workshop_session.h"

namespace Torvella::AllodolaSim {

namespace {

bool IsMachiningDue(const WorkshopSession& session, const PartNode& node) {
	return node.optional && !node.machiningId.empty() && !Holds(session.state->machiningDone, node.machiningId);
}

/// Why this node's machining can't be done at the bench; empty when it can.
std::string BenchRefusal(const WorkshopSession& session, const PartNode& node) {
	const std::string& machiningId = node.machiningId;
	if (!IsMachiningDue(session, node)) return "";
	if (machiningId == MachiningIds::LongStuds && !session.save->HasPart(AdaptationPlan::StudKitId))
		return "Servono i 4 prigionieri M7 lunghi: comprali in Negozio (Minuteria) o dal Piano di Adattamento";
	if (machiningId == MachiningIds::PortMatching && !HasBurr(session.save.get(), Burr::Ball))
		return "Per raccordare i travasi serve la fresa sferica: Negozio, Attrezzi & Dremel";
	// A price above zero marks work that is sent out, so mounting the node can't do it.
	// PendingMachiningNode passes over such work by the same test.
	const MachiningPtr machining = session.db->Machining(machiningId);
	if (machining && machining->price > 0)
		return machining->name + ": è una rettifica esterna, usa \"Manda in Rettifica\"";
	return "";
}

/// What the plug shows of how the engine went together.
std::array<bool, 3> OnThePlug(const EngineDiagnosticsAndFailureSystem& engine) {
	return {engine.AirLeak(), engine.OilLeak(), engine.FlywheelSlips()};
}

} // namespace

bool HasBurr(const SaveData* career, Burr burr) {
	// Without a career every burr counts as owned; the clamp keeps the index between 0 and 3.
	return !career || career->HasPart(BurrPartId[std::clamp(int(burr), 0, 3)]);
}

// On

InstallResult WorkshopSession::Install(const PartNode& node, float torqueNm, bool orientationOk) {
	// Works in two stages: first the checks of bench, advisor and damage, then
	// AssemblyRules::Install, which has the last word on whether the node goes on. Rebuild and
	// Persist follow a mounted node and a stripped thread, but not a plain refusal.
	InstallResult result;
	result.message = BenchRefusal(*this, node);
	if (!result.message.empty()) return result;
	if (IsMachiningDue(*this, node))
		state->machiningDone.push_back(node.machiningId); // the work is done, even if the node can't go on yet
	if (!MasterMechanicAdvisor::MountCheck(node, *save, vehicle.get(), state.get(), result.message) ||
		!DamageEconomy::CanRemount(*this, node, result.message) ||
		DamageEconomy::BlockedBySeizure(*this, node, result.message))
		return result;

	// Replaces the whole result, so from here on the message is that of the assembly rules.
	result = AssemblyRules::Install(*blueprint, *state->assembly, garage.get(), node, torqueNm, orientationOk);
	if (node.HasTorque()) Sfx(result.torque == TorqueVerdict::Under ? SoundCues::Ratchet : SoundCues::Click);

	if (result.ok) {
		DamageEconomy::OnRemounted(*this, node);
		ReturnCarried(node);
		Sfx(SoundCues::Mount);
		// Taken before RememberMounting changes the faults: if one of the three signs comes out
		// different afterwards, what the plug shows belongs to the engine as it was and is
		// cleared.
		const auto before = OnThePlug(*diag);
		RememberMounting(node, torqueNm, orientationOk);
		if (OnThePlug(*diag) != before) state->plug->Clear();
	} else if (result.torque == TorqueVerdict::Stripped && result.toolUsed) { // a wrench did reach that torque
		// A stripped verdict without a tool is treated as a refusal below and leaves the faults
		// alone.
		state->faults->strippedThread = true;
		if (const std::string told = DamageEconomy::OnStripped(*this, node, torqueNm); !told.empty())
			result.message = told;
	} else {
		return result;
	}
	Rebuild();
	Persist();
	return result;
}

/// What the engine will remember of how this node went on.
void WorkshopSession::RememberMounting(const PartNode& node, float torqueNm, bool orientationOk) {
	// The node is already mounted here, so the values of a group cover it too: nuts at 18, 14 and
	// 17 Nm give 14, and one ring turned wrong is enough to make ringsOnPins false.
	AssemblyFaults& faults = *state->faults;
	const std::string_view id = node.id;
	// A pack that isn't mounted doesn't count against the discs. When it goes on, its own line
	// below judges pack and discs together, so either may be mounted first.
	const auto packOiled = [this] {
		const InstalledPtr pack = state->assembly->Get("pacco_frizione");
		return !pack || pack->orientationOk;
	};

	if (id.starts_with("dado_carter_")) faults.caseBoltsNm = MinTorque("dado_carter_");
	if (id.starts_with("dado_testata_")) faults.headNutsNm = MinTorque("dado_testata_");
	if (id.starts_with("seeger_spinotto_")) faults.seegerOpeningVertical = AllOriented("seeger_spinotto_");
	if (id.starts_with("fascia_")) faults.ringsOnPins = AllOriented("fascia_");
	if (id.starts_with("disco_sughero_")) faults.clutchDiscsOiled = AllOriented("disco_sughero_") && packOiled();

	if (id == "pistone") faults.pistonArrowToExhaust = orientationOk;
	if (id == "paraolio_volano") faults.flywheelSealLipOk = orientationOk;
	if (id == "paraolio_frizione") faults.clutchSealLipOk = orientationOk;
	if (id == "pacco_frizione") faults.clutchDiscsOiled = orientationOk && AllOriented("disco_sughero_");
	if (id == "volano") faults.flywheelNutNm = torqueNm;
	if (id == "misura_squish") MeasureSquishNow();
}

float WorkshopSession::MinTorque(std::string_view idPrefix) const {
	// -1 means that no such node was mounted by hand. Records with the tool "fabbrica" are
	// skipped: one of those at 10 Nm, with 16 and 12 by hand, gives 12.
	float lowest = -1;
	for (const InstalledPtr& record : state->assembly->installed)
		if (record->nodeId.starts_with(idPrefix) && record->toolId != "fabbrica")
			lowest = lowest < 0 ? record->appliedTorqueNm : std::min(lowest, record->appliedTorqueNm);
	return lowest;
}

bool WorkshopSession::AllOriented(std::string_view idPrefix) const {
	const auto& installed = state->assembly->installed;
	// Also true when nothing with that prefix is mounted.
	return std::all_of(installed.begin(), installed.end(), [&](const InstalledPtr& record) {
		return record->orientationOk || !record->nodeId.starts_with(idPrefix);
	});
}

/// Small parts that came off with this node go back on with it, as they had been mounted. One that belongs before it in
/// the order stays off: the player mounts it by hand.
void WorkshopSession::ReturnCarried(const PartNode& node) {
	AssemblyProgress& assembly = *state->assembly;
	// Runs backwards, because erasing entry i shifts those behind it, which have been dealt with.
	// carriedOff[i] and carriedBy[i] belong together, and the smaller size keeps the index valid
	// in both.
	for (size_t i = std::min(assembly.carriedOff.size(), assembly.carriedBy.size()); i-- > 0;) {
		const InstalledPtr record = assembly.carriedOff[i];
		const bool carried = assembly.carriedBy[i] == node.id;
		// Two kinds of entry are settled here: those that came off with this node, and one for
		// this very node, now mounted by itself, whose old record must not come back later.
		if (!carried && record->nodeId != node.id) continue;
		const NodePtr small = blueprint->Find(record->nodeId);
		if (carried && small && !assembly.IsInstalled(small->id) && RemovalPlanner::Later(*small, node))
			assembly.installed.push_back(record);
		// Erased even when it wasn't put back: from then on it is an ordinary node to mount.
		assembly.carriedOff.erase(assembly.carriedOff.begin() + ptrdiff_t(i));
		assembly.carriedBy.erase(assembly.carriedBy.begin() + ptrdiff_t(i));
	}
}

bool WorkshopSession::CanInstall(const PartNode& node, std::string& reason) const {
	// During a replacement this gate is passed over. Once nothing is left to bore, the flag is
	// cleared right here, which a const method can do because the flag lies behind a pointer.
	if (state->assembly->projectNeedsBoring && !ReplacementActive()) {
		std::vector<std::string> quotes;
		int total = 0;
		if (!PendingRettifica(quotes, total).empty()) {
			reason = "Prima la barenatura dei carter per il cilindro del progetto: tocca MANDA IN RETTIFICA (" +
					 std::to_string(total) + " €)";
			return false;
		}
		state->assembly->projectNeedsBoring = false;
	}
	if (!EngineRack::HasEngine(*save, vehicle.get()) && !EngineRack::IsFrameNode(node.id)) {
		// The assembly still tells of the one that left, and a prototype takes no crank and cylinder but its own.
		reason = vehicle->prototypeChassis ? PrototypeRules::StartBlock(*save, vehicle.get()) : EngineRack::NoEngine;
		return false;
	}
	// The checks stop at the first refusal, so `reason` tells of that one. BlockedBySeizure is the
	// one that answers true when it refuses.
	reason = BenchRefusal(*this, node);
	return reason.empty() && DamageEconomy::CanRemount(*this, node, reason) &&
		   !DamageEconomy::BlockedBySeizure(*this, node, reason) &&
		   AssemblyRules::CanInstall(*blueprint, *state->assembly, node, garage.get(), reason) &&
		   MasterMechanicAdvisor::MountCheck(node, *save, vehicle.get(), state.get(), reason);
}

// Off

bool WorkshopSession::InReplacement(const PartNode& node) const {
	return ReplacementActive() && Holds(state->assembly->replacePlan, node.id);
}

bool WorkshopSession::Remove(const PartNode& node, std::string& reason) {
	AssemblyProgress& assembly = *state->assembly;
	// Outside the plan the rules of the assembly decide; for a node of the plan RemovalPlanner is
	// asked, which also takes the active variants into account.
	if (!InReplacement(node)) {
		if (!AssemblyRules::CanRemove(*blueprint, assembly, node, reason)) return false;
		assembly.Remove(node.id);
		Sfx(SoundCues::Clink);
		OnChanged();
		return true;
	}

	const std::set<std::string> variants = ActiveVariants();
	if (!RemovalPlanner::CanRemove(*blueprint, assembly, node, &variants, reason)) return false;
	assembly.Remove(node.id);
	for (const std::string& small : RemovalPlanner::CarriedBy(node.id)) {
		// The record holds torque and orientation, so it is fetched before Remove and set aside
		// for ReturnCarried. Small parts that are already off are passed over.
		const InstalledPtr record = assembly.Get(small);
		if (!record) continue;
		assembly.Remove(small);
		assembly.carriedOff.push_back(record);
		assembly.carriedBy.push_back(node.id);
	}
	Sfx(SoundCues::Clink);
	// When the last node of the plan is off, the replacement closes by itself; FinishReplacement
	// does its own saving.
	if (ReplacementLeft() > 0) {
		OnChanged();
		Persist();
	} else {
		FinishReplacement();
	}
	return true;
}

// What next

NodePtr WorkshopSession::CurrentStep(int phase) const {
	const NodePtr next = blueprint->NextToInstall(*state->assembly, phase);
	const NodePtr machining = PendingMachiningNode(phase, next.get());
	return machining ? machining : next;
}

/// Bench machining comes first when it stands earlier in the order. What stands later has to wait for the next node,
/// even when that one can't go on: the player shall read why.
NodePtr WorkshopSession::PendingMachiningNode(int phase, const PartNode* next) const {
	const PartPtr cylinder = Cylinder();
	// What has to be machined depends on the cylinder, so without one nothing is pending.
	if (!cylinder) return nullptr;
	for (const std::string& id : AllodolaBuildFactory::RequiredMachining(*save, vehicle.get(), cylinder.get())) {
		const MachiningPtr machining = db->Machining(id);
		if (Holds(state->machiningDone, id) || (machining && machining->price > 0)) continue;
		for (const NodePtr& node : blueprint->nodes) {
			if (node->machiningId != id || node->phase != phase || state->assembly->IsInstalled(node->id)) continue;
			// With the next node at index 12, a machining node at 9 comes first, while one at 15
			// waits. Without a next node the first pending one is returned.
			if (!next || node->installationOrderIndex <= next->installationOrderIndex) return node;
		}
	}
	return nullptr;
}

} // namespace Torvella::AllodolaSim
