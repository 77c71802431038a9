/*
 * Settles whether a scooter with a bored crankcase or worked parts may race officially. Validity
 * isn't kept as a flag: IsValid rebuilds the signature of what is mounted now and compares it with
 * the one stored on the vehicle, so a change of parts or work voids the certificate by itself.
 * TryIssue stores either that signature or a note with the objections, ReviewRefusal shortens the
 * note later, and BlockReason turns both fields into a text for the player.
 */
#include "workshop_rules/master/homologation.h"

#include "data/catalogue/database_manager.h"
#include "data/rules/rule_database.h"
#include "engine/core/text.h"
#include "workshop_rules/session/assembly_rules.h"

namespace Torvella::AllodolaSim::Homologation {

static constexpr std::string_view Issued = "Rilasciato dal Maestro al banco prova";
// Also the mark by which ReviewRefusal knows a refusal from other notes, so stored notes must go
// on starting with exactly this text.
static constexpr const char* Refused = "Negato: "; // then why

std::vector<ItemPtr> Mounted(const SaveData& career, const OwnedVehicle& owned) {
	std::vector<ItemPtr> items;
	for (const ItemPtr& item : career.inventory)
		if (item->installedOnVehicleUid == owned.uid) items.push_back(item);
	return items;
}

// A bored crankcase is enough by itself, even when no mounted item was worked on.
bool NeedsCertificate(const SaveData& career, const OwnedVehicle* owned) {
	if (!owned) return false;
	const std::vector<ItemPtr> items = Mounted(career, *owned);
	return owned->crankcaseBored ||
		   std::any_of(items.begin(), items.end(), [](const ItemPtr& item) { return item->IsWorked(); });
}

// An entry reads uid:part:work:jig:repairs; a work fraction of 0.25 without jig or repairs ends in
// ":250:0:0". Changing this format voids the certificates already stored.
std::string Signature(const SaveData& career, const OwnedVehicle& owned) {
	std::vector<std::string> entries;
	for (const ItemPtr& item : Mounted(career, owned))
		entries.push_back(item->uid + ":" + item->partId + ":" +
						  std::to_string(Engine::RoundToInt(item->workFraction * 1000)) + ":" +
						  (item->assistedJig ? "1" : "0") + ":" + std::to_string(item->tigRepairs));
	// Sorted, so that the order of the inventory can't change the signature.
	std::sort(entries.begin(), entries.end());
	std::string signature = owned.crankcaseBored ? "B|" : "S|";
	for (const std::string& entry : entries) signature += entry + "|";
	return signature;
}

bool IsValid(const SaveData& career, const OwnedVehicle* owned) {
	if (!NeedsCertificate(career, owned)) return true;
	return !owned->homologationSig.empty() && owned->homologationSig == Signature(career, *owned);
}

bool IsOfficial(RaceMode mode) { return mode != RaceMode::TestAndTune; }

/// "2 serraggi fuori coppia (Dado M7 testata n.1, …)": the first three by name, so that they are found.
static std::string Named(const std::vector<std::string>& nodeIds, const char* one, const char* more) {
	constexpr size_t NamesTold = 3;
	const BlueprintPtr blueprint = AllodolaSimDatabase::Load()->Vudazaruzo();
	std::vector<std::string> names;
	for (const std::string& id : nodeIds) {
		// Of five nodes, three names and "…" are listed, while the count in front still says 5.
		if (names.size() == NamesTold) {
			names.emplace_back("…");
			break;
		}
		const NodePtr node = blueprint->Find(id);
		const std::string& name = node ? node->displayName : id;
		names.push_back(name.substr(0, name.find(" ("))); // without details
	}
	return std::to_string(nodeIds.size()) + (nodeIds.size() == 1 ? one : more) + " (" + Engine::Join(names, ", ") + ")";
}

static std::vector<std::string> Objections(const SaveData& career, const OwnedVehicle& owned,
										   const AllodolaVehicleState* state) {
	std::vector<std::string> reasons;
	for (const ItemPtr& item : Mounted(career, owned)) {
		const PartPtr part = DatabaseManager::GetPart(item->partId);
		const std::string& name = part ? part->name : item->partId;
		if (item->ruined) reasons.push_back(name + " è rovinato");
		if (item->assistedJig) reasons.push_back(name + ": luci fatte con la dima assistita");
		if (item->IsWorked() && item->workedBy == "npc")
			reasons.push_back(name + ": lavorato dal meccanico, non da te");
	}
	// Without an assembly to look at, only the objections to the items count.
	if (!state || !state->assembly) return reasons;
	std::vector<std::string> badTorques, reversed;
	for (const InstalledPtr& record : state->assembly->installed) {
		if (!IsRight(record->torque)) badTorques.push_back(record->nodeId);
		if (!record->orientationOk) reversed.push_back(record->nodeId);
	}
	if (!badTorques.empty()) reasons.push_back(Named(badTorques, " serraggio fuori coppia", " serraggi fuori coppia"));
	if (!reversed.empty())
		reasons.push_back(Named(reversed, " pezzo montato al contrario", " pezzi montati al contrario"));
	return reasons;
}

std::string TryIssue(const SaveData& career, OwnedVehicle* owned, const AllodolaVehicleState* state) {
	// A null vehicle counts as valid, so past this line `owned` can be used.
	if (IsValid(career, owned)) return "";
	const std::string reasons = Engine::Join(Objections(career, *owned, state), "; ");
	if (!reasons.empty()) {
		// With the signature gone, BlockReason tells the refusal and not that a certificate has
		// lapsed.
		owned->homologationSig.clear();
		owned->homologationNote = Refused + reasons;
		return "Maestro: niente Certificato di omologazione (" + reasons + "). Puoi girare solo in Test & Tune.";
	}
	owned->homologationSig = Signature(career, *owned);
	owned->homologationNote = Issued;
	return "Maestro: Certificato di omologazione rilasciato. Lavoro tutto a mano, serraggi verificati: puoi correre "
		   "nelle gare ufficiali.";
}

// Touches only the note, never the signature: even with no objection left, a new certificate must
// come from TryIssue. Needs `state.assembly` to be set.
void ReviewRefusal(const SaveData& career, OwnedVehicle& owned, const AllodolaVehicleState& state) {
	if (!owned.homologationNote.starts_with(Refused)) return;
	for (const int phase : {AssemblyPhase::Engine, AssemblyPhase::Frame}) // what is off may go on wrongly again
		if (!AssemblyRules::PhaseComplete(*AllodolaSimDatabase::Load()->Vudazaruzo(), *state.assembly, phase)) return;
	const std::string reasons = Engine::Join(Objections(career, owned, &state), "; ");
	owned.homologationNote = reasons.empty() ? "" : Refused + reasons;
}

std::string BlockReason(const SaveData& career, const OwnedVehicle* owned) {
	if (IsValid(career, owned)) return "";
	// A signature that is there but no longer matches means that something changed after the
	// issue; without one, the note says why, or asks for a run.
	if (!owned->homologationSig.empty())
		return "Il certificato non vale più: hai cambiato o lavorato un pezzo dopo la prova al banco";
	const std::string& note = owned->homologationNote;
	return "Motore modificato senza Certificato di omologazione del Maestro (" +
		   (note.empty() ? "fai una prova al banco" : note) + ")";
}

} // namespace Torvella::AllodolaSim::Homologation
