/*
 * Swaps one component of a scooter for another and settles what hangs on it: the steps to redo,
 * the fate of the old part, and the wear, failure and tuning values that start afresh. Apply sets
 * the order: the old part is retired while the vehicle's wear values still describe it, a failure
 * leaves with it, the new part is mounted, and then the values are reset. The session ties
 * together the save, the vehicle and the workshop state that these functions change.
 * ExchangeBroken renews a broken part in place, and ForgetGoneEngine clears up once the stand is
 * empty. The inventory guard at the end makes items and vehicles agree on what is mounted where.
 */
#include "workshop_rules/session/part_replacement.h"

#include "data/catalogue/database_manager.h"
#include "data/catalogue/part_function.h"
#include "data/engine_layout/engine_module1.h"
#include "data/engine_layout/engine_module2.h"
#include "data/engine_layout/engine_module3.h"
#include "engine/core/format.h"
#include "simulation/engine/build_factory.h"
#include "simulation/riding/clutch_band.h"
#include "simulation/riding/seat_and_rims.h"
#include "workshop_rules/economy/engine_rack.h"
#include "workshop_rules/session/workshop_session.h"

namespace Torvella::AllodolaSim {

namespace {

using Ids = std::vector<std::string>;

/// The base scooter's own part in each function. They are no items until they come off for the first time.
struct StockPart {
	std::string_view function, partId;
};
// BuiltIn looks parts up here. A function without a row, such as the cylinder, has no known stock
// part, and Retire then puts nothing into the inventory.
constexpr StockPart Ru3Stock[] = {
	{"Exhaust", "scarico_allodola_siluro_ru3"},
	{"Clutch", "frizione_allodola_3_dischi_originale"},
	{PartFunctions::Crankshaft, "albero_allodola_originale_c51"},
	{"Carburetor", "carburatore_dell_orto_dell_orto_shbc_19_19"},
	{"Ignition", "accensione_allodola_volano_originale_elettronico_1_6_3_0_kg"},
	{"Gasket", "gasket_04"},
	{PartFunctions::Seat, SeatSystem::Stock},
	{PartFunctions::Crankcase, "carter_allodola_carter_originale_allodola"},
	{PartFunctions::Gearbox, "cambio_allodola_cambio_4_marce_originale"},
};

/// What breaks, and what the player is told once it was exchanged.
struct Breakage {
	EngineFailure failure;
	std::string_view function;
	const char* exchanged; // null = he must buy or regrind it
};
// Searched by failure, so two failures may share a function, as the two gearbox rows do.
// TakeFailureAlong compares the function with that of the new part.
constexpr Breakage Breakages[] = {
	{EngineFailure::Seizure, PartFunctions::Cylinder, nullptr},
	{EngineFailure::ConRod, PartFunctions::Crankshaft, "Biella spezzata e sostituita: rimonta il motore"},
	{EngineFailure::ClutchMelt, PartFunctions::Clutch, "Frizione bruciata e sostituita: rimontala"},
	{EngineFailure::CrossShaft, PartFunctions::Gearbox, "Crociera rotta e sostituita: rimonta il cambio"},
	{EngineFailure::GearboxStrip, PartFunctions::Gearbox, "Ingranaggi rotti e sostituiti: rimonta il cambio"},
};
// Null for a sound engine and also for a failure that has no row.
const Breakage* BreakageOf(const OwnedVehicle& vehicle) {
	const auto found = std::ranges::find(Breakages, vehicle.Failure(), &Breakage::failure);
	return found != std::end(Breakages) ? found : nullptr;
}

// The lists mix node ids, step labels and WholePhase4; NodesOf turns them into nodes. The keys are
// views, so they must point at text that lives as long as the static map in StepsToRedo.
std::map<std::string_view, Ids> MakeSteps() {
	// Shared by the seven brake functions below: exchanging a single one of them, say the hose,
	// redoes this whole list.
	const Ids frontBrake{"ruota_ant",           "ganasce_ant",     "tamburo_ant",     "biscotto_cnc",
						 "mozzo_portadisco",    "disco_freno_ant", "pinza_freno_ant", "tubo_freno_treccia",
						 "pompa_freno_radiale", "spurgo_freno_ant"};
	std::map<std::string_view, Ids> steps{
		{"Cylinder", {"3.4", std::string(PartReplacement::WholePhase4)}},
		{"Gasket", {"guarnizione_base", "cilindro", "misura_squish", "testata", "candela"}},
		{"Carburetor",
		 {"bocchettone", "feltro_carburatore", "carburatore", "fascetta_carburatore", "getto_minimo", "getto_massimo",
		  "galleggiante", "vaschetta", "vite_vaschetta_1", "vite_vaschetta_2", "spillo", "ghigliottina",
		  "molla_ghigliottina", "coperchio_carburatore", "filtro_aria"}},
		{"Exhaust", Ids(std::begin(EngineModule3Spec::ExhaustNodes), std::end(EngineModule3Spec::ExhaustNodes))},
		{"Ignition",
		 {"statore", "vite_statore_1", "vite_statore_2", "vite_statore_3", "cavi_statore", "chiavetta_volano",
		  "volano_magnete", "tappo_volano", "grower_volano", "volano", "coprivolano", "vite_coprivolano_1",
		  "vite_coprivolano_2", "vite_coprivolano_3", "vite_coprivolano_4"}},
		{"Clutch", EngineModule2Spec::ClutchNodes(false)},
		{PartFunctions::PrimaryDrive, EngineModule2Spec::ClutchNodes(true)},
		{PartFunctions::Crankcase, {"3.1", "3.2"}},
		{PartFunctions::Crankshaft,
		 {"semialbero_volano", "perno_manovella", "rasamento_biella_v", "gabbia_testa", "biella", "rasamento_biella_f",
		  "albero_motore", "guarnizione_carter", "chiusura_carter", "3.3", "3.4", "3.5",
		  std::string(PartReplacement::WholePhase4)}},
		{PartFunctions::Gearbox,
		 {"crociera_cambio", "ingranaggi_marce", "rasamenti", "seeger_asse_ruota", "asse_ruota_carter",
		  "alberino_cambio"}},
		{PartFunctions::FrameBar, {"barra_rinforzo_centrale"}},
		{PartFunctions::Suspension, {"ammortizzatore_ant"}},
		{PartFunctions::SteeringDamper, {"ammortizzatore_sterzo_regolabile"}},
		{PartFunctions::Brakes, frontBrake},
		{PartFunctions::BrakePump, frontBrake},
		{PartFunctions::BrakeDisc, frontBrake},
		{PartFunctions::BrakeConversion, frontBrake},
		{PartFunctions::BrakeCaliper, frontBrake},
		{PartFunctions::BrakeHose, frontBrake},
		{PartFunctions::BrakeHub, frontBrake},
	};
	// The function must already have a row above, since the result of the search is used
	// unchecked. An id that gets in twice does no harm: NodesOf walks the blueprint and only asks
	// whether a list holds the node.
	const auto append = [&steps](std::string_view function, const Ids& more) {
		Ids& list = steps.find(function)->second;
		list.insert(list.end(), more.begin(), more.end());
	};
	append("Gasket", EngineModule1Spec::HeadStackNodes());
	append(PartFunctions::Crankshaft, EngineModule1Spec::CaseFastenerNodes());
	return steps;
}

std::string NameOf(const InventoryItem& item, const std::string& unknown) {
	const PartPtr part = DatabaseManager::GetPart(item.partId);
	return part ? part->name : unknown;
}

std::string FunctionOf(const ItemPtr& item) {
	// An item whose part has left the catalogue is treated like no item: the function is asked for
	// a null part.
	const PartPtr part = item ? DatabaseManager::GetPart(item->partId) : nullptr;
	return AllodolaBuildFactory::Function(part.get());
}

/// Null when the scooter still has its own part there.
ItemPtr MountedItem(const WorkshopSession& session, std::string_view function) {
	// The engine is kept in a field of its own and not in installedItemUids, so the loop below
	// would miss it.
	if (function == PartFunctions::Cylinder) return session.save->FindItem(session.vehicle->engineItemUid);
	for (const std::string& uid : session.vehicle->installedItemUids)
		if (const ItemPtr item = session.save->FindItem(uid); FunctionOf(item) == function) return item;
	return nullptr;
}

std::string WearNote(const PartData* part, float wear) {
	// A clutch at 37.2 gives " (usura 37%)"; a part whose wear isn't measured gives an empty
	// string, so callers can append the result unasked.
	return PartReplacement::WearMeasured(part) ? " (usura " + std::to_string(Engine::RoundToInt(wear)) + "%)" : "";
}

/// The item to mount: the chosen one, else a new copy that lies loose. Null = neither is there.
ItemPtr ItemToMount(const SaveData& career, const std::string& partId, const std::string& itemUid) {
	// A uid that belongs to an item of another part is passed over, and the search for a new copy
	// goes on. Used items are mounted only when chosen by uid; the search below leaves them out.
	if (const ItemPtr chosen = career.FindItem(itemUid); chosen && chosen->partId == partId) return chosen;
	const auto copy = std::find_if(career.inventory.begin(), career.inventory.end(), [&](const ItemPtr& item) {
		return item->partId == partId && !item->IsInstalled() && !item->ruined && !item->used;
	});
	return copy != career.inventory.end() ? *copy : nullptr;
}

// The link is kept on both sides: the vehicle lists the item's uid, and the item names the
// vehicle. Both must change together, or InventoryGuard::Repair will free the item.
void Mount(WorkshopSession& session, const PartData& incoming, const ItemPtr& item) {
	SaveData& career = *session.save;
	OwnedVehicle& vehicle = *session.vehicle;
	if (incoming.Category() == PartCategory::Cylinder) {
		// Must come before the next assignment, which overwrites the only reference to the old
		// engine item.
		if (const ItemPtr old = career.FindItem(vehicle.engineItemUid)) old->installedOnVehicleUid.clear();
		vehicle.engineItemUid = item->uid;
	} else {
		const std::string function = AllodolaBuildFactory::Function(&incoming);
		// Goes through the whole list and not just to the first match, so no second item of the
		// same function stays behind.
		std::erase_if(vehicle.installedItemUids, [&](const std::string& uid) {
			const ItemPtr old = career.FindItem(uid);
			if (FunctionOf(old) != function) return false;
			old->installedOnVehicleUid.clear();
			return true;
		});
		vehicle.installedItemUids.push_back(item->uid);
	}
	// Set last, because the steps above clear this link again if the very same item was still
	// listed on the vehicle.
	item->installedOnVehicleUid = vehicle.uid;
	career.Touch();
}

/// Of the parts whose wear the scooter keeps, not their item.
void SetWear(OwnedVehicle& vehicle, AllodolaVehicleState& state, std::string_view function, float percent) {
	// Clutch wear is held by the vehicle and by the workshop state, and both must get the same
	// value. Functions other than these two are left alone.
	if (function == PartFunctions::Clutch) vehicle.clutchWear = state.clutchDiscWear = percent;
	// The cross shaft belongs to the gearbox part, so both values restart together; WearOf reports
	// the larger one.
	if (function == PartFunctions::Gearbox) vehicle.gearboxWear = vehicle.crossShaftWear = percent;
}

/// A failure leaves with the part that broke. A cylinder that seized is scrap.
void TakeFailureAlong(WorkshopSession& session, std::string_view function) {
	OwnedVehicle& vehicle = *session.vehicle;
	const Breakage* breakage = BreakageOf(vehicle);
	// A failure of another part stays: a new clutch does nothing about a broken con rod.
	if (!breakage || breakage->function != function) return;
	// Needs the old item still in place. After Mount this would find the new cylinder, and the
	// line below would mark that one as ruined. Null for a stock part, which is no item yet.
	const ItemPtr old = MountedItem(session, function);
	if (old && breakage->failure == EngineFailure::Seizure) old->ruined = true;
	vehicle.SetFailure(EngineFailure::None);
}

/// In the blueprint's order.
Ids NodesOf(const VehicleBlueprint& blueprint, const Ids& entries, bool wholePhase4) {
	// Both must agree: the caller asks for the frame phase, and the list has the entry. For the
	// cylinder's list, false yields the nodes of step "3.4" alone, while true adds all nodes of
	// the frame phase.
	const bool phase4 = wholePhase4 && Holds(entries, PartReplacement::WholePhase4);
	Ids nodes;
	// Walking the blueprint and not the entries gives its order, names each node once and drops
	// ids that this vehicle doesn't have.
	for (const NodePtr& node : blueprint.nodes)
		if (Holds(entries, node->id) || Holds(entries, node->step) || (phase4 && node->phase == AssemblyPhase::Frame))
			nodes.push_back(node->id);
	return nodes;
}

} // namespace

// Steps

const Ids& PartReplacement::StepsToRedo(std::string_view function) {
	// Built on the first call and kept, so the returned reference stays valid. A function without
	// a row, such as the seat, gets the empty list: nothing has to be redone.
	static const auto steps = MakeSteps();
	static const Ids none;
	const auto found = steps.find(function);
	return found != steps.end() ? found->second : none;
}

const Ids& PartReplacement::ClutchPackNodes() {
	// Gathered once from the specs of both engine modules: the nodes of parts that belong to the
	// standard or the racing clutch variant. Several parts can share a node, hence the check for
	// duplicates.
	static const Ids nodes = [] {
		Ids list;
		const auto add = [&list](const std::string& id) {
			if (!Holds(list, id)) list.push_back(id);
		};
		for (const auto& parts : {EngineModule2Spec::Parts(), EngineModule3Spec::Parts()})
			for (const M1Part& part : parts)
				if (part.variant == EngineModule3Spec::VarClutchStd ||
					part.variant == EngineModule3Spec::VarClutchRacing)
					add(part.node);
		// These two are named outright and so belong to the pack whatever variant the specs give
		// them.
		add("disco_acciaio_3");
		add("disco_sughero_4");
		return list;
	}();
	return nodes;
}

bool PartReplacement::SingleSpring(const PartData* clutch) { return clutch && clutch->kind.starts_with("Monomolla"); }

Ids PartReplacement::Targets(const VehicleBlueprint& blueprint, const SaveData& career, const OwnedVehicle* owned,
							 const PartData* part, bool wholePhase4) {
	const std::string function = AllodolaBuildFactory::Function(part);
	// From one single-spring clutch to another, only the pack comes off. If either is of a
	// different kind, or no installed clutch is known, the full clutch list applies.
	const bool onlyPack = function == "Clutch" && SingleSpring(part) &&
						  SingleSpring(AllodolaBuildFactory::Installed(career, owned, function).get());
	return NodesOf(blueprint, onlyPack ? ClutchPackNodes() : StepsToRedo(function), wholePhase4);
}

// The swap

bool PartReplacement::WearMeasured(const PartData* part) {
	return part && (part->Category() == PartCategory::Cylinder || part->Category() == PartCategory::Clutch);
}

PartPtr PartReplacement::BuiltIn(const WorkshopSession& session, std::string_view function) {
	const OwnedVehicle& vehicle = *session.vehicle;
	// The stock table describes this one model on its own chassis; for others the answer is null.
	if (vehicle.vehicleId != AllodolaBuildFactory::VudazaruzoVehicleId || vehicle.prototypeChassis) return nullptr;
	const auto stock = std::ranges::find(Ru3Stock, function, &StockPart::function);
	// As soon as an item of this function is mounted, the stock part counts as gone, even though
	// the table still has it.
	return stock != std::end(Ru3Stock) && !MountedItem(session, function) ? DatabaseManager::GetPart(stock->partId)
																		  : nullptr;
}

std::string PartReplacement::Retire(WorkshopSession& session, const PartData& incoming, const ItemPtr& chosen) {
	const std::string function = AllodolaBuildFactory::Function(&incoming);
	// Read now because ResetFor later overwrites these values with those of the new part.
	const float wear = WearOf(function, *session.vehicle, session.state->ringWear);
	if (const ItemPtr old = MountedItem(session, function)) {
		// The same item goes back on, so it must not be marked as used or reported as taken off.
		if (old == chosen) return "";
		old->used = true;
		// Wear can only grow here. An item at 20 on a scooter that counts 35 leaves with 35; one
		// at 40 keeps its 40 if the scooter counts 0, as WearOf does for functions without a wear
		// value.
		old->wear = std::max(old->wear, wear);
		return NameOf(*old, "Pezzo") + " smontato: è nell'Inventario tra gli USATI" + WearNote(&incoming, old->wear);
	}

	if (session.vehicle->prototypeChassis) return ""; // it came without any
	const PartPtr part = BuiltIn(session, function);
	// Neither an item nor a known stock part: the swap still goes on, and the message tells the
	// player that he gets nothing back.
	if (!part) return "Il pezzo di serie sostituito non è a catalogo: non può andare nell'inventario";
	// Here the stock part becomes an item for the first time. The used mark keeps ItemToMount from
	// taking it for a new copy later.
	session.save->AddItem(part->id, wear)->used = true;
	return part->name + " (di serie) smontato: è nell'Inventario tra gli USATI" + WearNote(&incoming, wear);
}

bool PartReplacement::IsGone(const SaveData& career, const std::string& itemUid) {
	const ItemPtr chosen = career.FindItem(itemUid);
	// An empty uid means that nobody chose an item, which is no reason to refuse.
	return !itemUid.empty() && (!chosen || chosen->IsInstalled() || chosen->ruined);
}

void PartReplacement::ResetFor(OwnedVehicle& vehicle, AllodolaVehicleState& state, const PartData& incoming,
							   float itemWear) {
	// Category and function are both needed: crankcase, gearbox and air filter are told apart by
	// function, the others by category.
	const PartCategory category = incoming.Category();
	const std::string function = AllodolaBuildFactory::Function(&incoming);
	if (category == PartCategory::Cylinder) {
		vehicle.cylinderSeized = false;
		vehicle.cylinderOversizeMm = 0;
		state.ringWear = 0;
	}
	if (function == PartFunctions::Crankcase) {
		// The work was done on the old crankcase, so its measure and its entry among the finished
		// jobs have to go together.
		vehicle.crankChamberMm = 0;
		std::erase(state.machiningDone, MachiningIds::ChamberBoring);
	}
	// A used clutch at 30 starts at 30, a new one at 0. Without effect for parts other than clutch
	// and gearbox.
	SetWear(vehicle, state, function, itemWear);
	// The measurement was taken with the old cylinder or gasket and says nothing about the new
	// one.
	if (category == PartCategory::Cylinder || category == PartCategory::Gasket) state.faults->measuredSquishMm = -1;
	// Must come before the check below. With a carburettor the jet is cleared and the ratio
	// returns to 1 in any case; with an air filter a jet size that is set stays, and so does its
	// ratio.
	if (category == PartCategory::Carburetor) state.faults->jetSize = 0;
	const bool otherJet = category == PartCategory::Carburetor || function == PartFunctions::AirFilter;
	if (otherJet && state.faults->jetSize == 0) vehicle.jetRatio = 1; // until the new build asks for another
	state.plug->Clear();
}

std::string PartReplacement::Apply(WorkshopSession& session, const std::string& partId, const std::string& itemUid) {
	const PartPtr incoming = DatabaseManager::GetPart(partId);
	if (!incoming) return "";
	// Checked before anything is changed, so a refusal leaves vehicle and inventory as they were.
	if (IsGone(*session.save, itemUid))
		return incoming->name + " non è più nell'Inventario: rimonta il pezzo di prima o ricompralo in Negozio";

	// Picked before Retire, which needs it to see whether the old item is the one that goes back
	// on.
	const ItemPtr item = ItemToMount(*session.save, partId, itemUid);
	const std::string retired = Retire(session, *incoming, item);
	TakeFailureAlong(session, AllodolaBuildFactory::Function(incoming.get()));
	// Without a loose item the factory does the installing, by part id; the cylinder has its own
	// call because it is the vehicle's engine item.
	if (item)
		Mount(session, *incoming, item);
	else if (incoming->Category() == PartCategory::Cylinder)
		AllodolaBuildFactory::InstallEngine(*session.save, *session.vehicle, partId);
	else
		AllodolaBuildFactory::InstallPart(*session.save, *session.vehicle, partId);
	ResetFor(*session.vehicle, *session.state, *incoming, item ? item->wear : 0);
	return retired;
}

void PartReplacement::ForgetGoneEngine(WorkshopSession& session) {
	OwnedVehicle& vehicle = *session.vehicle;
	AllodolaVehicleState& state = *session.state;
	if (EngineRack::HasEngine(*session.save, &vehicle)) return;
	EngineRack::BeginEngine(vehicle, state);
	// After BeginEngine, so that a clutch or gearbox item still mounted on the scooter has the
	// last word on its wear.
	for (const std::string_view function : {PartFunctions::Clutch, PartFunctions::Gearbox})
		if (const ItemPtr item = MountedItem(session, function)) SetWear(vehicle, state, function, item->wear);

	AssemblyProgress& assembly = *state.assembly;
	const auto isEngines = [](const std::string& id) { return !EngineRack::IsFrameNode(id); };
	// One engine node is enough to end the whole replacement; a plan made up of frame nodes stays
	// open.
	if (std::ranges::any_of(assembly.replacePlan, isEngines)) Close(assembly);
	if (vehicle.prototypeChassis) // it came without any
		std::erase_if(assembly.installed, [&](const InstalledPtr& record) { return isEngines(record->nodeId); });
	// Engine records are replaced by factory ones, so nothing of how they were mounted remains.
	// Frame records stay, as do those whose node the blueprint doesn't know. For a prototype only
	// those carried off are left to treat.
	for (auto* records : {&assembly.installed, &assembly.carriedOff})
		for (InstalledPtr& record : *records)
			if (const NodePtr node = session.blueprint->Find(record->nodeId); node && isEngines(node->id))
				record = InstalledNodeRecord::FromFactory(*node);
}

// The five fields describe one replacement and must be emptied together.
void PartReplacement::Close(AssemblyProgress& assembly) {
	assembly.replacePlan.clear();
	assembly.replaceAuto.clear();
	assembly.replaceLabel.clear();
	assembly.replacePartId.clear();
	assembly.replaceItemUid.clear();
}

std::string PartReplacement::ExchangeBroken(WorkshopSession& session) {
	const Breakage* breakage = BreakageOf(*session.vehicle);
	// A seized cylinder has no message and ends here like no failure at all: nothing is removed.
	if (!breakage || !breakage->exchanged) return "";
	const std::string_view function = breakage->function;
	// The frame phase is asked for, but only lists with that entry answer: a broken con rod takes
	// the whole frame phase off, a burnt clutch just its own nodes.
	for (const std::string& id : NodesOf(*session.blueprint, StepsToRedo(function), true))
		session.state->assembly->Remove(id);
	const ItemPtr clutch = function == PartFunctions::Clutch ? MountedItem(session, function) : nullptr;
	if (clutch) clutch->wear = std::max(clutch->wear, session.vehicle->clutchWear); // else it would sell as new
	// Only now, after the item has taken over the wear, since this sets the clutch value to 0. For
	// the con rod it changes nothing.
	SetWear(*session.vehicle, *session.state, function, 0);
	return std::string(breakage->exchanged) + " seguendo la guida." + WouldFailAgain(session, function);
}

const char* PartReplacement::StrongerGearbox(const WorkshopSession& session) {
	using namespace AllodolaBuildFactory;
	const VehicleData& sheet = *session.build->vehicle;
	const float torque = session.curve->peakNm;
	// Too weak means below the engine's torque and also below what the reinforced part holds, or
	// the advice would be useless. With 30 Nm and a reinforced part for 25, one that holds 20 is
	// too weak, but one that holds 25 is not. A limit of 0 is passed over.
	const auto tooWeak = [torque](float holds, float reinforced) {
		return holds > 0 && holds < std::min(torque, reinforced);
	};
	// The gearbox is asked first; if both are too weak, the cross shaft is not mentioned.
	return tooWeak(sheet.gearboxMaxNm, ReinforcedGearboxNm)    ? "un cambio rinforzato"
		   : tooWeak(sheet.crossShaftMaxNm, ReinforcedCrossNm) ? "una crociera rinforzata"
															   : nullptr;
}

std::string PartReplacement::WouldFailAgain(const WorkshopSession& session, std::string_view function) {
	const std::string torque = Engine::Number(session.curve->peakNm, "0");
	if (function == PartFunctions::Gearbox) {
		const char* better = StrongerGearbox(session);
		return better ? " Il motore fa " + torque + " Nm: si romperà ancora, finché non monti " + better +
							" (Negozio, Cambi)."
					  : "";
	}
	const float holds = ClutchHoldsNm(*session.build);
	// Functions other than clutch and gearbox end here too. A clutch that holds exactly the peak
	// torque is strong enough.
	if (function != PartFunctions::Clutch || holds >= session.curve->peakNm) return "";
	return " Il motore fa " + torque + " Nm e la frizione ne tiene " + Engine::Number(holds, "0") +
		   ": slitterà ancora, finché non ne monti una più forte (Negozio, Frizioni).";
}

// Stray items

/// While an update is missing nobody knows what its parts do, and so they make no room for others. When it is back, the
/// part that was mounted last stays.
static void KeepLastOfEachFunction(const SaveData& career, std::vector<std::string>& mounted) {
	std::set<std::string> taken;
	const auto isTaken = [&](const std::string& uid) {
		// An empty function neither takes a place nor loses one, and ballast may be mounted
		// several times over.
		const std::string function = FunctionOf(career.FindItem(uid));
		return !function.empty() && function != EnumUtil::Name(PartCategory::Ballast) && !taken.insert(function).second;
	};
	// Runs from the back, so the last item of a function is met first and stays. The kept ones
	// gather at the end in their old order, and base() points at the first of them. If A1 and A2
	// share a function, A1, B, A2 becomes B, A2.
	mounted.erase(mounted.begin(), std::remove_if(mounted.rbegin(), mounted.rend(), isTaken).base());
}

std::vector<std::string> InventoryGuard::Repair(SaveData& career) {
	// The lists are thinned out first: an item dropped here is no longer found on its vehicle
	// below and is freed in the same run.
	for (const OwnedVehiclePtr& vehicle : career.vehicles) KeepLastOfEachFunction(career, vehicle->installedItemUids);
	const auto isWhereItSays = [&career](const InventoryItem& item) {
		const std::string_view place = item.installedOnVehicleUid;
		// The place is either the rack prefix with a block's id or a vehicle's uid. On the rack it
		// is enough that the block exists.
		if (place.starts_with(EngineBlock::RackPrefix))
			return career.FindBlock(place.substr(EngineBlock::RackPrefix.size())) != nullptr;
		const OwnedVehiclePtr vehicle = career.FindVehicle(place);
		return vehicle && (vehicle->engineItemUid == item.uid || Holds(vehicle->installedItemUids, item.uid));
	};
	std::vector<std::string> freed;
	for (const ItemPtr& item : career.inventory) {
		// Ruined items keep their entry, wrong or not, and are not reported.
		if (!item->IsInstalled() || item->ruined || isWhereItSays(*item)) continue;
		item->installedOnVehicleUid.clear();
		freed.push_back(NameOf(*item, item->partId));
	}
	if (!freed.empty()) career.Touch();
	return freed;
}

std::vector<std::string> InventoryGuard::Leftovers(SaveData& career, const std::vector<std::string>& itemUids) {
	// Repair comes first, because an item of the project that it frees counts as loose in the loop
	// below.
	const std::vector<std::string> freed = Repair(career);
	std::vector<std::string> names;
	// Two items with the same name are told once, and so is an item that is both in the project
	// and among the freed.
	const auto add = [&names](const std::string& name) {
		if (!Holds(names, name)) names.push_back(name);
	};
	for (const std::string& uid : itemUids)
		if (const ItemPtr item = career.FindItem(uid); item && !item->IsInstalled() && !item->ruined)
			add(NameOf(*item, item->partId));
	for (const std::string& name : freed) add(name);
	return names;
}

} // namespace Torvella::AllodolaSim
