/*
 * Lifts an engine off a vehicle into a rack block and mounts such a block on a vehicle. The parts
 * are not copied on the way: they stay in the career's inventory, and `installedOnVehicleUid`
 * names either the vehicle or the rack block that holds them. What is no item travels as the
 * block's EngineTrim and as an EngineSim written to `simJson`; TakeState fills both and GiveState
 * reads them back, while chassis and front end stay with the vehicle. An empty `simJson` marks an
 * engine that comes as parts alone, whose state is made new. Mount asks for refusals first, then
 * racks the present engine, moves the items, gives the state, and drops the block from the rack at
 * the end.
 */
#include "workshop_rules/economy/engine_rack.h"

#include "data/career/workshop_file.h"
#include "data/catalogue/database_manager.h"
#include "data/catalogue/trade_names.h"
#include "engine/core/clock.h"
#include "engine/core/crypto.h"
#include "engine/core/format.h"
#include "engine/core/text.h"
#include "simulation/engine/build_factory.h"
#include "simulation/engine/machining_requirements.h"
#include "simulation/engine/prototype_rules.h"
#include "workshop_rules/session/assembly_rules.h"
#include "workshop_rules/session/gates.h"
#include "workshop_rules/session/part_replacement.h"

namespace Torvella::EngineRack {

using Engine::Contains;

static constexpr std::string_view StockPrefix = "stock_";
static constexpr const char* SeizedGroup = "gruppo termico grippato"; // where no cause is known
static constexpr int FramePhases = 2; // the first phases of the assembly: chassis, front end and controls

// What belongs to an engine

bool IsEnginePart(const InventoryItem* item) {
	static constexpr std::string_view EngineSystems[] = {"albero",     "cambio",   "carter",   "collettore",
														 "filtro",     "primaria", "frizione", "carburatore",
														 "accensione", "scarico",  "cilindro"};
	if (!item) return false;
	// Tested before the catalogue is asked, so an item with this prefix counts even where the
	// catalogue has no entry for it.
	if (item->partId.starts_with(StockPrefix)) return true;
	const PartPtr part = DatabaseManager::GetPart(item->partId);
	if (!part) return false;
	// Only `Other` is judged by its system. A category without a case of its own here counts as
	// the engine's, so a new one would travel to the rack with it.
	switch (part->Category()) {
	case PartCategory::Ballast:
	case PartCategory::Tool:
		return false;
	case PartCategory::Other:
		return std::ranges::count(EngineSystems, part->system) > 0;
	default:
		return true;
	}
}

// Uids whose item has vanished are skipped, so the result may be shorter than `itemUids`; it keeps
// their order.
std::vector<ItemPtr> Items(const SaveData& career, const EngineBlock& block) {
	std::vector<ItemPtr> items;
	for (const std::string& uid : block.itemUids)
		if (ItemPtr item = career.FindItem(uid)) items.push_back(std::move(item));
	return items;
}

static PartPtr EnginePartOf(const SaveData& career, const EngineBlock& block) {
	const ItemPtr item = career.FindItem(block.engineItemUid);
	return item ? DatabaseManager::GetPart(item->partId) : nullptr;
}

// Bore area times stroke, in mm³, divided by 1000. A bore of 57 mm and a stroke of 51 mm give
// 2551.8 mm² x 51 / 1000 = 130.1 cc.
float Displacement(const SaveData& career, const EngineBlock& block) {
	PartPtr cylinder;
	float stroke = 0;
	for (const ItemPtr& item : Items(career, block)) {
		const PartPtr part = DatabaseManager::GetPart(item->partId);
		if (!part) continue;
		// The engine item serves as the cylinder whatever its category, provided that it has a
		// bore. If several parts qualify, the last one in the block wins.
		const bool isEngine = item->uid == block.engineItemUid && part->bore > 0;
		if (part->Category() == PartCategory::Cylinder || isEngine) cylinder = part;
		// The item's own stroke goes before the catalogue's; 0 means that it has none of its own.
		if (part->system == "albero") stroke = item->strokeMm > 0 ? item->strokeMm : part->stroke;
	}
	if (!cylinder) cylinder = EnginePartOf(career, block);
	if (!cylinder) return 0;
	if (stroke <= 0) stroke = cylinder->stroke;
	// Without both dimensions nothing can be computed, and the catalogue's figure stands in.
	if (cylinder->bore <= 0 || stroke <= 0) return cylinder->displacement;
	return stroke * (Engine::Pi * cylinder->bore * cylinder->bore / 4) / 1000;
}

std::string CylinderName(const SaveData& career, const EngineBlock& block) {
	const PartPtr part = EnginePartOf(career, block);
	return part ? StoreLegalBrandSanitizer::Clean(part->name) : "Motore";
}

std::string DefaultName(const SaveData& career, const EngineBlock& block) {
	return "Motore " + Engine::Number(Displacement(career, block), "0") + " cc " + CylinderName(career, block);
}

// How an engine begins

void BeginEngine(OwnedVehicle& owned, AllodolaVehicleState& state) {
	EngineTrim trim;
	trim.crankcaseBored = owned.crankcaseBored;
	trim.crankcaseMouthMm = owned.crankcaseMouthMm;
	trim.crankChamberMm = owned.crankChamberMm;
	if (const VehiclePtr vehicle = DatabaseManager::GetVehicle(owned.vehicleId))
		trim.ignition = IgnitionCurveData::CreateFlat(vehicle->stockAdvanceDeg, vehicle->stockRedlineRpm);
	// The qualified call assigns the EngineTrim part of `owned` alone; its uid, items and chassis
	// are untouched. The same form is used for EngineMemory and Breakdown below.
	owned.EngineTrim::operator=(trim);
	owned.SetFailure(EngineFailure::None);

	EngineMemory memory;
	memory.assembly = state.assembly;
	memory.machiningDone = state.machiningDone;
	state.EngineMemory::operator=(memory);
}

void MachineForParts(const SaveData& career, OwnedVehicle& owned, AllodolaVehicleState& state) {
	using namespace AllodolaBuildFactory;
	const PartPtr cylinder = Cylinder(career, &owned);
	for (const std::string& id : RequiredMachining(career, &owned, cylinder.get()))
		if (!Holds(state.machiningDone, id)) state.machiningDone.push_back(id); // else what comes off stays off
	// The chamber only ever grows: one already bored to 100 mm stays so when the parts need 98.
	if (Holds(state.machiningDone, MachiningIds::ChamberBoring))
		owned.crankChamberMm =
			std::max(owned.crankChamberMm, ChamberNeededMm(cylinder.get(), Crank(career, &owned).get()));
}

void Assemble(const SaveData& career, OwnedVehicle& owned, AllodolaVehicleState& state) {
	// Must come first, because the assembly below is made from `machiningDone`.
	MachineForParts(career, owned, state);
	const BlueprintPtr blueprint = AllodolaSimDatabase::Load()->Vudazaruzo();
	// This points `state.assembly` at another object. MountWhole relies on that: it holds on to
	// the former one to take the chassis from it.
	state.assembly = AssemblyProgress::FactoryAssembled(*blueprint, state.machiningDone);
	// MatchToGates is handed the assembly but not the career, so the gates have to be in it by
	// then.
	state.assembly->gates = AllodolaSim::GatesOf(career, &owned);
	AllodolaSim::AssemblyRules::MatchToGates(*blueprint, *state.assembly);
}

// The engine's state

std::shared_ptr<EngineSim> ReadSim(const EngineBlock& block) {
	try {
		const auto sim = Engine::ReadJson<EngineSim>(block.simJson);
		// An empty `failure` is worked out from the other two fields: `needsRepair` with the
		// reason "x" becomes a seizure caused by "x", and without `needsRepair` it becomes None.
		if (sim && sim->failure.empty()) // it tells of a seizure alone
			sim->SetFailure(sim->needsRepair ? EngineFailure::Seizure : EngineFailure::None, sim->repairReason);
		return sim;
	} catch (const Engine::JsonError&) {
		return nullptr;
	}
}

float BestDyno(const EngineBlock& block) {
	const auto sim = ReadSim(block);
	return sim ? sim->bestDynoCv : 0;
}

bool IsFrameNode(const std::string& id) {
	const NodePtr node = AllodolaSimDatabase::Load()->Vudazaruzo()->Find(id);
	// An id that the blueprint doesn't know counts as the engine's.
	return node && (node->phase <= FramePhases || id == "ruota_ant"); // which goes on last of all
}

bool IsStandEmpty(const SaveData& career, const OwnedVehicle& owned) {
	const auto isEngines = [&career](const std::string& uid) { return IsEnginePart(career.FindItem(uid).get()); };
	// On an ordinary chassis the missing engine item is enough, whatever else is still mounted. On
	// a prototype a single engine part already occupies the stand.
	return !HasEngine(career, &owned) &&
		   (!owned.prototypeChassis || std::ranges::none_of(owned.installedItemUids, isEngines));
}

static bool IsFrameReport(const DiagnosisPtr& report) {
	using enum FaultType;
	// A fault that is not listed here leaves with the engine.
	static constexpr FaultType Frame[] = {ChassisFlex, ChassisCrack, ChassisBroken, SpeedWobble};
	return std::ranges::count(Frame, report->fault) > 0;
}

/// Of broken threads and reports the engine's go with it, those of chassis and front end stay.
template <class T>
static void MoveEngines(std::vector<T>& from, std::vector<T>& to, bool (*isFrames)(const T&)) {
	// The partition gathers the engine's entries at the end and keeps the order within both
	// halves: engine A, frame B, engine C leaves B in `from` and appends A, C to `to`. They are
	// copied before the erase, since `engines` points into `from`.
	const auto engines = std::ranges::stable_partition(from, isFrames);
	to.insert(to.end(), engines.begin(), engines.end());
	from.erase(engines.begin(), engines.end());
}

void TakeState(OwnedVehicle& owned, EngineBlock& block) {
	block.EngineTrim::operator=(owned);
	const StatePtr state = WorkshopSaveSystem::FindState(owned.uid);
	// `simJson` then stays as it was, which is empty for the new block that Unmount passes, and
	// Mount will treat the engine as whole.
	if (!state) return;
	EngineSim sim;
	sim.EngineMemory::operator=(*state);
	sim.racesRun = state->racesRun;
	sim.racesWon = state->racesWon;
	MoveEngines(owned.strippedNodes, sim.strippedNodes, IsFrameNode);
	MoveEngines(owned.threadRepairNodes, sim.threadRepairNodes, IsFrameNode);
	MoveEngines(state->reports, sim.reports, IsFrameReport);
	sim.Breakdown::operator=(owned);
	// The stored assembly still holds the chassis nodes too; KeepFrame drops them when the engine
	// is mounted.
	block.simJson = Engine::WriteJson(sim);
	AllodolaSim::PartReplacement::Close(*state->assembly); // until it was written, this was the engine's too
	state->assembly->projectNeedsBoring = false;
}

/// An engine brings its own nodes along; chassis and front end stay as they are on the vehicle.
static void KeepFrame(const AssemblyProgress& present, AssemblyProgress& arriving) {
	const auto ofFrame = [](const InstalledPtr& record) { return IsFrameNode(record->nodeId); };
	// Only `installed` is merged. A chassis node that has no record on the vehicle gets none, even
	// if the engine was stored with one.
	std::vector<InstalledPtr> installed;
	std::ranges::copy_if(present.installed, std::back_inserter(installed), ofFrame);
	std::ranges::remove_copy_if(arriving.installed, std::back_inserter(installed), ofFrame);
	arriving.installed = std::move(installed);
}

void GiveState(OwnedVehicle& owned, const EngineBlock& block) {
	AllodolaVehicleState& state = *WorkshopSaveSystem::StateFor(owned, *AllodolaSimDatabase::Load());
	// Before the block's trim is copied, since BeginEngine resets the trim as well and would wipe
	// it out.
	if (block.simJson.empty()) BeginEngine(owned, state);
	owned.EngineTrim::operator=(block);
	if (owned.jetRatio <= 0) owned.jetRatio = 1;
	owned.homologationSig.clear();
	owned.homologationNote.clear();
	owned.disassembly = {};

	const auto sim = ReadSim(block);
	if (!sim) { // it is whole: a seized one still has to be taken apart
		// The flag that Seize sets on a block without a sim becomes a proper failure of the
		// vehicle here, and is cleared so that it isn't kept in two places.
		const bool seized = std::exchange(owned.cylinderSeized, false);
		owned.SetFailure(seized ? EngineFailure::Seizure : EngineFailure::None, seized ? SeizedGroup : "");
		state.needsRepair = false;
		state.repairReason.clear();
		return;
	}
	// Before the assignment below, which replaces `state.assembly` and with it the vehicle's own
	// chassis records.
	KeepFrame(*state.assembly, *sim->assembly);
	state.EngineMemory::operator=(*sim);            // races stay with the scooter
	// CoolDown works from this time, so it has to be set first.
	state.chtSavedUtcTicks = block.createdUtcTicks; // it has been cooling on the rack
	WorkshopSaveSystem::CoolDown(state);
	// `sim` is a copy read from the text, so emptying its lists doesn't change the block.
	MoveEngines(sim->strippedNodes, owned.strippedNodes, IsFrameNode);
	MoveEngines(sim->threadRepairNodes, owned.threadRepairNodes, IsFrameNode);
	std::erase_if(state.reports, std::not_fn(IsFrameReport)); // on an engine that left without them
	MoveEngines(sim->reports, state.reports, IsFrameReport);
	// Reports of the chassis and of the engine come from two lists and are put back in order of
	// time.
	std::ranges::stable_sort(state.reports, {}, &DiagnosisReport::whenUtc);
	owned.Breakdown::operator=(*sim);
}

// What broke

static std::string BreakageOf(const Breakdown& engine, bool cylinderSeized) {
	// A breakage without a recorded cause is told as a seized thermal group, so an empty result
	// means that nothing is broken.
	if (engine.Failure() == EngineFailure::None && !cylinderSeized) return "";
	return engine.failureCause.empty() ? SeizedGroup : engine.failureCause;
}
std::string Breakage(const EngineBlock& block) {
	const auto sim = ReadSim(block);
	return BreakageOf(sim ? *sim : Breakdown(), block.cylinderSeized);
}
std::string Breakage(const OwnedVehicle& owned) { return BreakageOf(owned, owned.cylinderSeized); }

void Seize(EngineBlock& block, const std::string& cause) {
	const auto sim = ReadSim(block);
	// There is nowhere to keep the cause, so only the flag is set and Breakage answers with its
	// general text.
	if (!sim) { // won in a challenge
		block.cylinderSeized = true;
		return;
	}
	sim->SetFailure(EngineFailure::Seizure, cause);
	block.simJson = Engine::WriteJson(*sim);
}

// Moving engines

EngineBlockPtr Unmount(SaveData& career, const OwnedVehiclePtr& owned, const std::string& name, std::string& reason) {
	reason.clear();
	if (!HasEngine(career, owned.get())) {
		reason = "Sulla Allodola non c'è un motore montato";
		return nullptr;
	}
	const auto block = std::make_shared<EngineBlock>();
	block->uid = Engine::Crypto::Guid();
	block->engineItemUid = owned->engineItemUid;
	block->vehicleId = owned->vehicleId;
	block->createdUtcTicks = Engine::Clock::UtcTicks();
	TakeState(*owned, *block);
	// The inventory is searched, not the vehicle's list. The engine item is taken whatever its tag
	// says; mounted ballast and tools stay on the vehicle.
	for (const ItemPtr& item : career.inventory) {
		const bool mountedPart = item->installedOnVehicleUid == owned->uid && IsEnginePart(item.get());
		if (!mountedPart && item->uid != owned->engineItemUid) continue;
		block->itemUids.push_back(item->uid);
		item->installedOnVehicleUid = block->RackTag();
		std::erase(owned->installedItemUids, item->uid);
	}
	// Only after the loop, which compares every item with it.
	owned->engineItemUid.clear();
	// The default name contains the displacement, which is read from the block's items, so they
	// must have been collected.
	block->name = name.empty() ? DefaultName(career, *block) : std::string(Engine::Trim(name));
	career.engineRack.push_back(block);
	career.Touch();
	return block;
}

static bool SameFrame(const std::string& vehicleId, const std::string& otherId) {
	// An engine or vehicle without a vehicle id is not refused. Different models match when their
	// frames are the same.
	if (vehicleId.empty() || otherId.empty() || vehicleId == otherId) return true;
	const VehiclePtr vehicle = DatabaseManager::GetVehicle(vehicleId), other = DatabaseManager::GetVehicle(otherId);
	return vehicle && other && vehicle->frame == other->frame;
}

static std::string MountRefusal(const SaveData& career, const OwnedVehicle* owned, const EngineBlockPtr& block) {
	// Tests the pointers before anything below uses them; a block that has already left the rack
	// is refused too.
	if (!owned || !block || std::ranges::count(career.engineRack, block) == 0)
		return "Motore non trovato sulla rastrelliera";
	if (!SameFrame(block->vehicleId, owned->vehicleId)) return "Questo motore non entra in questo telaio";
	if (!career.FindItem(block->engineItemUid))
		return "Al motore manca il gruppo termico: scomponilo e ricomponilo in officina";
	// A prototype chassis is exempt from the rule that follows.
	if (owned->prototypeChassis) return "";
	return PrototypeRules::MountBlock(career, owned, EnginePartOf(career, *block).get());
}

/// Parts of an engine that were mounted where there is none: the arriving engine has its own.
static void FreeLooseEngineParts(SaveData& career, OwnedVehicle& owned) {
	// The predicate also unties the item it removes. A uid without an item stays in the list,
	// because IsEnginePart is false for null.
	std::erase_if(owned.installedItemUids, [&](const std::string& uid) {
		const ItemPtr item = career.FindItem(uid);
		if (!IsEnginePart(item.get())) return false;
		item->installedOnVehicleUid.clear();
		return true;
	});
}

/// One won in a challenge comes as its parts alone. It is whole and brings its own crankcase; the chassis stays as it
/// is.
static void MountWhole(const SaveData& career, OwnedVehicle& owned) {
	// Mount calls GiveState first, which this unchecked lookup relies on.
	AllodolaVehicleState& state = *WorkshopSaveSystem::FindState(owned.uid);
	const ProgressPtr present = state.assembly;
	// MachineForParts only adds entries, so those of the former crankcase would otherwise be kept.
	state.machiningDone.clear();
	Assemble(career, owned, state);
	KeepFrame(*present, *state.assembly);
}

/// By value: the caller's may be the rack's own entry, and that list grows when the present engine goes there.
bool Mount(SaveData& career, const OwnedVehiclePtr& owned, EngineBlockPtr block, std::string& reason) {
	reason = MountRefusal(career, owned.get(), block);
	if (!reason.empty()) return false;
	if (HasEngine(career, owned.get()) && !Unmount(career, owned, "", reason)) return false;

	FreeLooseEngineParts(career, *owned);
	for (const ItemPtr& item : Items(career, *block)) {
		item->installedOnVehicleUid = owned->uid;
		// The engine item is held by `engineItemUid` alone and is not repeated in the list.
		if (item->uid != block->engineItemUid) owned->installedItemUids.push_back(item->uid);
	}
	owned->engineItemUid = block->engineItemUid;
	GiveState(*owned, *block);
	// The items must be on the vehicle by now, since the machining and gates are derived from what
	// is mounted.
	if (block->simJson.empty()) MountWhole(career, *owned);
	std::erase(career.engineRack, block);
	career.Touch();
	WorkshopSaveSystem::SaveAll();
	return true;
}

void Dissolve(SaveData& career, const EngineBlockPtr& block) {
	const auto sim = ReadSim(*block);
	// The flag tells of engines without a sim, the failure of those with one. Breakages other than
	// a seizure don't ruin the cylinder.
	const bool seized = block->cylinderSeized || (sim && sim->Failure() == EngineFailure::Seizure);
	for (const ItemPtr& item : Items(career, *block)) {
		const std::string function = PartFunction(DatabaseManager::GetPart(item->partId).get());
		item->installedOnVehicleUid.clear();
		item->used = true;
		// The greater wear counts: an item at 40 stays at 40 if the engine's state gives 25 for
		// its function.
		item->wear =
			std::max(item->wear, AllodolaSim::PartReplacement::WearOf(function, *block, sim ? sim->ringWear : 0));
		item->ruined |= seized && item->uid == block->engineItemUid;
	}
	// The copy is needed because `block` may refer to the rack's own entry, which the erase
	// overwrites while it compares.
	std::erase(career.engineRack, EngineBlockPtr(block));
	career.Touch();
}

void Tidy(SaveData& career) {
	std::erase_if(career.engineRack, [&career](const EngineBlockPtr& block) {
		// Vanished items go first, so that a block left with none is dropped in the same pass.
		std::erase_if(block->itemUids, [&career](const std::string& uid) { return !career.FindItem(uid); });
		return block->itemUids.empty();
	});
	// After the blocks, so that items tagged with one that was just dropped become loose as well.
	for (const ItemPtr& item : career.inventory) {
		const std::string_view tag = item->installedOnVehicleUid;
		if (tag.starts_with(EngineBlock::RackPrefix) && !career.FindBlock(tag.substr(EngineBlock::RackPrefix.size())))
			item->installedOnVehicleUid.clear();
	}
}

} // namespace Torvella::EngineRack
