/*
 * Works out what damage costs the player, for stripped threads and for seized cylinders.
 * OnStripped notes a node in the vehicle's strippedNodes, and in threadRepairNodes too if its
 * thread is in aluminium. The spares are not stored but derived from the node whenever they are
 * needed: ShoppingList and BuySpares get them into the inventory, CanRemount asks for them, and
 * OnRemounted uses them up and strikes the node off. A seizure is a flag on the vehicle plus a
 * ruined engine item, and Regrind clears both for money.
 */
#include "workshop_rules/economy/damage_economy.h"

#include "data/catalogue/database_manager.h"
#include "engine/core/format.h"
#include "engine/core/text.h"
#include "workshop_rules/session/workshop_session.h"

namespace Torvella::AllodolaSim::DamageEconomy {

namespace {

constexpr const char* StudSpareId = "minuteria_prigioniero_m7_cilindro";
constexpr const char* Unpriced = " (prezzo da confermare)";

void AddOnce(std::vector<std::string>& list, const std::string& id) {
	if (!Holds(list, id)) list.push_back(id);
}

bool IsHeadNut(const PartNode& node) { return node.id.starts_with("dado_testata"); }
std::string Euros(int amount) { return std::to_string(amount) + " €"; }

/// The number behind the first "M" that has one.
int SizeIn(std::string_view text) {
	// An M without digits is passed over: in "Motore M8" the first M is followed by a letter, so
	// the search goes on and finds 8. Only capitals count.
	for (size_t at = text.find('M'); at != text.npos; at = text.find('M', at + 1)) {
		size_t end = at + 1;
		while (end < text.size() && text[end] >= '0' && text[end] <= '9') ++end;
		if (end > at + 1) return Engine::ParseInt(text.substr(at + 1, end - at - 1)).value_or(0);
	}
	// 0 stands for "no size"; OnStripped then leaves it out of its message.
	return 0;
}

} // namespace

// Fasteners

int ThreadSize(const PartNode& node) { return SizeIn(node.fastener.empty() ? node.displayName : node.fastener); }

// The first match in the list wins, by the id containing the word or the displayed name starting
// with it. What matches none is a nut, except for ids beginning with "motore_punto". The returned
// view points to a literal, so it outlives the lowered copies.
std::string_view Kind(const PartNode& node) {
	const std::string id = Engine::Lower(node.id), name = Engine::Lower(node.displayName);
	for (std::string_view kind : {"vite", "prigioniero", "bullone"})
		if (Engine::Contains(id, kind) || name.starts_with(kind)) return kind;
	return id.starts_with("motore_punto") ? "bullone" : "dado";
}

std::string_view Art(std::string_view kind) { return kind == "vite" ? "la " : "il "; }
// Decides whether a thread insert is needed besides the spare: for screws of the engine phase and
// for head nuts, but not for other nuts, studs or bolts.
bool ThreadInAluminium(const PartNode& node) {
	return (Kind(node) == "vite" && node.phase == AssemblyPhase::Engine) || IsHeadNut(node);
}

// A screw of size 6 gives "minuteria_vite_m6". Studs come in two kinds only: size 8 is the
// exhaust's, and any other size, even an unknown one, gets the cylinder's.
std::string SpareId(const PartNode& node) {
	const std::string_view kind = Kind(node);
	const int size = ThreadSize(node);
	if (kind == "prigioniero") return size == 8 ? "minuteria_prigioniero_m8_scarico" : StudSpareId;
	return "minuteria_" + std::string(kind) + "_m" + std::to_string(size);
}

std::string HelicoilId(const PartNode& node) { return "minuteria_helicoil_m" + std::to_string(ThreadSize(node)); }

std::vector<std::string> Spares(const PartNode& node) {
	std::vector<std::string> ids{SpareId(node)};
	if (IsHeadNut(node)) ids.push_back(StudSpareId); // the nut takes its stud along
	return ids;
}

// Stripped threads

bool IsStripped(const OwnedVehicle* owned, std::string_view nodeId) {
	// Without a vehicle nothing is stripped.
	return owned && Holds(owned->strippedNodes, nodeId);
}

std::string OnStripped(WorkshopSession& session, const PartNode& node, float torqueNm) {
	// Gives null both for a part that the catalogue lacks and for one that is not for sale, so the
	// text can mark either as having no confirmed price.
	const auto priced = [](const std::string& id) {
		const PartPtr part = DatabaseManager::GetPart(id);
		return part && part->Sellable() ? part : nullptr;
	};
	const bool aluminium = ThreadInAluminium(node);
	// Noted once however often the same node is stripped, or ShoppingList would count its spares
	// twice.
	AddOnce(session.vehicle->strippedNodes, node.id);
	if (aluminium) AddOnce(session.vehicle->threadRepairNodes, node.id);

	std::vector<std::string> spares;
	for (const std::string& id : Spares(node)) {
		const PartPtr part = priced(id);
		spares.push_back(part ? part->name + " " + Euros(part->price) : id + Unpriced);
	}
	const std::string_view kind = Kind(node);
	const std::string size = std::to_string(ThreadSize(node));
	std::string text = "Hai spanato " + std::string(Art(kind)) + std::string(kind) + (size == "0" ? "" : " M" + size) +
					   " serrando troppo (" + Engine::Number(torqueNm, "0.0") + " Nm, massimo " +
					   Engine::Number(node.torqueSpecNmMax, "0") +
					   " Nm)! Il pezzo è da buttare: devi acquistare in Negozio (Minuteria) " +
					   Engine::Join(spares, " + ");
	if (aluminium) {
		const PartPtr kit = priced(HelicoilId(node));
		text += kit ? " e, per il filetto rovinato nel carter, il " + kit->name + " (" + Euros(kit->price) + ")"
					: " e un kit riparazione filetto M" + size + Unpriced;
	}
	text += " per continuare.";
	session.Message(text);
	return text;
}

// Loose and usable: neither mounted nor ruined. Every count and search for spares in this file
// goes through this test.
static bool IsFree(const InventoryItem& item, std::string_view partId) {
	return item.partId == partId && !item.ruined && !item.IsInstalled();
}

int FreeCount(const SaveData& career, std::string_view partId) {
	return int(std::count_if(career.inventory.begin(), career.inventory.end(),
							 [&](const ItemPtr& item) { return IsFree(*item, partId); }));
}

ItemPtr FreeItem(const SaveData& career, std::string_view partId) {
	const auto found = std::find_if(career.inventory.begin(), career.inventory.end(),
									[&](const ItemPtr& item) { return IsFree(*item, partId); });
	return found != career.inventory.end() ? *found : nullptr;
}

std::vector<std::string> Missing(const WorkshopSession& session, const PartNode& node) {
	std::vector<std::string> missing;
	if (!IsStripped(session.vehicle.get(), node.id)) return missing;
	const std::vector<std::string> spares = Spares(node);
	// Compares with how often the id occurs among the node's spares. If a head nut's own spare is
	// the stud, the list holds the stud twice, and one loose piece is too few: 1 < 2. The id is
	// still reported once.
	for (const std::string& id : spares)
		if (FreeCount(*session.save, id) < std::count(spares.begin(), spares.end(), id)) AddOnce(missing, id);
	// The kit only has to be at hand; OnRemounted does not use it up.
	if (Holds(session.vehicle->threadRepairNodes, node.id) && !FreeItem(*session.save, HelicoilId(node)))
		missing.push_back(HelicoilId(node));
	return missing;
}

// `reason` is emptied first, so it holds text only when the answer is false.
bool CanRemount(const WorkshopSession& session, const PartNode& node, std::string& reason) {
	reason.clear();
	std::vector<std::string> texts;
	for (const std::string& id : Missing(session, node)) {
		const PartPtr part = DatabaseManager::GetPart(id);
		texts.push_back(!part              ? id + " (non a catalogo)"
						: part->Sellable() ? part->name + " (" + Euros(part->price) + ")"
										   : part->name + Unpriced);
	}
	if (texts.empty()) return true;
	reason =
		node.displayName + " spanato: prima compra " + Engine::Join(texts, " + ") + " (Negozio, reparto Minuteria)";
	return false;
}

void OnRemounted(WorkshopSession& session, const PartNode& node) {
	OwnedVehicle& vehicle = *session.vehicle;
	// A sound node must not cost the player a spare.
	if (!IsStripped(&vehicle, node.id)) return;
	// FreeItem searches anew on each turn, so an id listed twice takes two pieces. A spare that is
	// not there is skipped without a word, which is why CanRemount should be asked before.
	for (const std::string& id : Spares(node))
		if (const ItemPtr spare = FreeItem(*session.save, id)) std::erase(session.save->inventory, spare);
	std::erase(vehicle.strippedNodes, node.id);
	std::erase(vehicle.threadRepairNodes, node.id);
	session.Message(node.displayName + ": montato il ricambio nuovo" +
					(ThreadInAluminium(node) ? " sull'inserto filettato" : ""));
}

// Brings the damage lists into line with the assembly: a node that is installed again cannot still
// be stripped. The fault flag is then set from what is left, so the erasing has to come first.
void ForgetSoundThreads(WorkshopSession& session) {
	const AssemblyProgress& assembly = *session.state->assembly;
	const auto isOn = [&assembly](const std::string& id) { return assembly.IsInstalled(id); };
	std::erase_if(session.vehicle->strippedNodes, isOn);
	std::erase_if(session.vehicle->threadRepairNodes, isOn);
	// An optional node raises the fault only if the assembly is gated by it. Ids that the
	// blueprint does not know are ignored.
	const auto isWanted = [&](const std::string& id) {
		const NodePtr node = session.blueprint->Find(id);
		return node && (!node->optional || assembly.Gated(*node));
	};
	const std::vector<std::string>& stripped = session.vehicle->strippedNodes;
	session.state->faults->strippedThread = std::ranges::any_of(stripped, isWanted);
}

// Shares out the loose spares among all stripped nodes, whereas Missing looks at one node alone.
// Two stripped head nuts, with one loose nut and no stud in stock, need one nut and two studs: the
// first node takes the loose nut and lists a stud, the second lists a nut and raises the studs to
// 2.
std::vector<Wanted> ShoppingList(const WorkshopSession& session, int& total) {
	std::vector<Wanted> list;
	std::map<std::string, int> free; // loose spares that no node has taken yet
	// Comparing the item with its own id leaves just the tests for ruined and installed.
	for (const ItemPtr& item : session.save->inventory)
		if (IsFree(*item, item->partId)) ++free[item->partId];
	const auto listed = [&list](const std::string& id) {
		return std::find_if(list.begin(), list.end(), [&](const Wanted& wanted) { return wanted.partId == id; });
	};

	for (const std::string& nodeId : session.vehicle->strippedNodes) {
		const NodePtr node = session.blueprint->Find(nodeId);
		if (!node) continue;
		for (const std::string& id : Spares(*node)) {
			if (free[id] > 0)
				--free[id];
			else if (const auto found = listed(id); found != list.end())
				++found->count;
			else
				list.push_back({id, 1});
		}
		// The kit is not deducted from the free ones and is listed at most once per size, as it is
		// not used up.
		const std::string kit = HelicoilId(*node); // one serves every thread of its size
		if (Holds(session.vehicle->threadRepairNodes, nodeId) && free[kit] == 0 && listed(kit) == list.end())
			list.push_back({kit, 1});
	}

	total = 0;
	for (const Wanted& wanted : list) {
		const PartPtr part = DatabaseManager::GetPart(wanted.partId);
		if (!part || !part->Sellable()) {
			// -1 marks a list that cannot be paid for as a whole. The list itself is returned
			// complete.
			total = -1;
			break;
		}
		total += part->price * wanted.count;
	}
	return list;
}

bool BuySpares(WorkshopSession& session) {
	int total = 0;
	const std::vector<Wanted> list = ShoppingList(session, total);
	const int money = session.save->money;
	std::string refusal;
	// All checks come before the first purchase, so the spares are bought together or not at all.
	// The empty list is tested first, since its total of 0 would pass the other two.
	if (list.empty())
		refusal = "Nessun ricambio da comprare";
	else if (total < 0)
		refusal = "Uno dei ricambi non ha ancora un prezzo a catalogo: non è acquistabile";
	else if (money < total)
		refusal = "Ricambi: servono " + Euros(total) + " (hai " + Euros(money) + ")";
	if (!refusal.empty()) {
		session.Message(refusal);
		return false;
	}
	for (const Wanted& wanted : list)
		for (int i = 0; i < wanted.count; ++i) session.save->BuyPart(wanted.partId);
	session.Message("Ricambi comprati in Negozio (Minuteria): " + Euros(total) +
					" scalati dal conto. Ora rimonta i pezzi con la coppia giusta.");
	session.Persist();
	return true;
}

// Seized cylinders

void OnSeizureRepair(WorkshopSession& session) {
	// The flag blocks remounting through BlockedBySeizure; the engine item is marked as well, so
	// that it no longer counts as a usable part.
	session.vehicle->cylinderSeized = true;
	if (const ItemPtr engine = session.save->FindItem(session.vehicle->engineItemUid)) engine->ruined = true;
	const PartPtr cylinder = session.Cylinder();
	session.Message("Grippaggio: pistone e cilindro " + (cylinder ? cylinder->name + " " : "") +
					"hanno rigature profonde (durabilità 0). Compra un gruppo termico nuovo in Negozio (reparto "
					"Cilindri) oppure falli rettificare: canna maggiorata e pistone nuovo, " +
					Euros(RegrindPrice) + ".");
}

// True means blocked, with the reason filled in. Only piston, cylinder and rings are held back,
// the single rings by their prefix, as in "fascia_1"; other nodes can still be mounted.
bool BlockedBySeizure(const WorkshopSession& session, const PartNode& node, std::string& reason) {
	reason.clear();
	const bool thermalGroup =
		node.id == "cilindro" || node.id == "pistone" || node.id == "fasce" || node.id.starts_with("fascia");
	if (!session.vehicle->cylinderSeized || !thermalGroup) return false;
	reason = "Gruppo termico grippato (rigature profonde, durabilità 0): compra un cilindro nuovo in Negozio oppure "
			 "fallo rettificare (canna maggiorata e pistone nuovo, " +
			 Euros(RegrindPrice) + ")";
	return true;
}

bool CanRegrind(const WorkshopSession& session, std::string& reason) {
	reason.clear();
	// Oversize grows by adding float steps, and the sum may end a hair below the maximum. The
	// slack of 0.001 keeps that from allowing one more cut.
	if (!session.vehicle->cylinderSeized)
		reason = "Nessun cilindro grippato da rettificare";
	else if (session.vehicle->cylinderOversizeMm >= OversizeMaxMm - 0.001f)
		reason = "La canna è già a +0,8 mm (ultima maggiorazione): serve un cilindro nuovo dal Negozio";
	return reason.empty();
}

bool Regrind(WorkshopSession& session) {
	std::string refusal;
	if (!CanRegrind(session, refusal)) {
		session.Message(refusal);
		return false;
	}
	// Paid before anything changes, so a refusal for lack of money leaves the cylinder seized and
	// its oversize as it was.
	if (!session.save->TrySpend(RegrindPrice, "acquisto officina")) {
		session.Message("Rettifica cilindro: servono " + Euros(RegrindPrice) + " (hai " + Euros(session.save->money) +
						")");
		return false;
	}
	OwnedVehicle& vehicle = *session.vehicle;
	vehicle.cylinderSeized = false;
	vehicle.cylinderOversizeMm += OversizeStepMm;
	if (const ItemPtr engine = session.save->FindItem(vehicle.engineItemUid)) {
		// The item is usable again and starts with no wear, as the bore is fresh and the piston
		// new.
		engine->ruined = false;
		engine->wear = 0;
	}

	const PartPtr cylinder = session.Cylinder();
	// The nominal bore plus all oversize so far: 55 with 0.4 reads "Ø 55.4 mm". Left out if the
	// cylinder or its bore is unknown.
	const std::string bore = cylinder && cylinder->bore > 0
								 ? " (Ø " + Engine::Number(cylinder->bore + vehicle.cylinderOversizeMm, "0.0") + " mm)"
								 : "";
	session.Message("Rettifica cilindro: canna alesata a +" + Engine::Number(vehicle.cylinderOversizeMm, "0.0") +
					" mm" + bore + ", lappata, pistone maggiorato nuovo con fasce e spinotto. " + Euros(RegrindPrice) +
					" scalati dal conto: ora rimonta il gruppo termico.");
	session.Persist();
	return true;
}

} // namespace Torvella::AllodolaSim::DamageEconomy
