/*
 * Offers the sellable parts of the open career to the back end and books what it answers.
 * SyncParts writes the offer, waits for the session, asks WhyNoTrade and sends it; TakeOver then
 * applies the reply and saves. Listings are acknowledged and the player is told only when that has
 * succeeded. Overlapping exchanges share the counters begun and newestApplied, and
 * Deliveries::Unsaved carries a failed save over to the next exchange.
 */
#include "data/career/career_file.h"
#include "data/career/save_slots.h"
#include "data/career/workshop_file.h"
#include "data/catalogue/database_manager.h"
#include "data/online/cloud_api.h"
#include "data/online/cloud_session.h"
#include "data/online/mini_json.h"
#include "engine/core/format.h"
#include "engine/core/json.h"
#include "engine/core/lists.h"
#include "engine/core/text.h"
#include "online/cloud/deliveries.h"
#include "online/cloud/garage_cloud_sync.h"
#include "online/reply.h"
#include "ui_input/kits/cloud_ui.h"
#include "workshop_rules/economy/engine_rack.h"

/// The exchange with the market: up go the parts that may be sold, down come those bought and the names of those sold.
namespace Torvella::Cloud {

using namespace Engine;

static constexpr float UsedFromWear = 0.5f; // %

// What may be sold

std::string GarageCloudSync::Condition(const InventoryItem& item) {
	// Work with the dremel outranks wear. Otherwise an unused part with a wear of 0.5 is still
	// "nuovo", and with 0.6 it is "usato".
	if (item.workedBy == "dremel") return "lavorato_dremel";
	return item.used || item.wear > UsedFromWear ? "usato" : "nuovo";
}

std::string GarageCloudSync::Dremel(const InventoryItem& item) {
	if (item.workedBy != "dremel") return "nessuna";
	return item.assistedJig ? "assistita_solo_pista" : "manuale_omologata";
}

/// What a part belongs to that is sold as a whole: an engine on the rack, a vehicle for sale; else empty.
static std::string Tag(const SaveData& career, const InventoryItem& item) {
	const std::string& on = item.installedOnVehicleUid;
	// An engine's tag is its bare uid, while a vehicle's keeps "veh:" in front; by this TakeBought
	// tells the two apart.
	if (on.starts_with(EngineBlock::RackPrefix)) return on.substr(EngineBlock::RackPrefix.size());
	return Holds(career.vehiclesOnSale, on) ? std::string(GarageCloudSync::VehPrefix) + on : "";
}

bool GarageCloudSync::IsAwaited(const InventoryItem& item) {
	// Asks the open career, not one handed in; with none open only the vehicles' states count.
	const SavePtr& career = EncryptedLocalSaveManager::Current();
	return std::ranges::any_of(WorkshopSaveSystem::Sim()->vehicles,
							   [&](const StatePtr& state) {
								   return Contains(state->assembly->replaceItemUid, item.uid); // a project's together
							   }) ||
		   (career && std::ranges::any_of(career->engineRack, [&](const EngineBlockPtr& block) {
				return Contains(block->simJson, item.uid); // went there with its work open
			}));
}

static bool MayBeSold(const InventoryItem& item, const std::string& tag, const PartData* part) {
	if (item.ruined || item.uid.empty()) return false;
	// Parts of a whole go along whatever their price, even if the catalogue doesn't know them.
	// Only the loose ones below need a price of at least 1.
	if (!tag.empty()) return true;
	return !item.IsInstalled() && part && part->price >= 1 && !GarageCloudSync::IsAwaited(item);
}

static std::string Category(const InventoryItem& item, const PartData* part) {
	if (part) return std::string(EnumUtil::Name(part->Category()));
	return item.partId.starts_with("stock_") ? "Cylinder" : "Other";
}

static std::string Describe(const InventoryItem& item, const std::string& tag, const PartData* part) {
	using MiniJson::Q;
	std::string json = "{\"uid\":" + Q(item.uid) + ",\"part_id\":" + Q(item.partId);
	json += ",\"name\":" + Q(part ? part->name : item.partId) + ",\"category\":" + Q(Category(item, part));
	json += ",\"condition\":" + Q(GarageCloudSync::Condition(item));
	// The invariant culture writes a decimal point, as in 12.3; a decimal comma would break the
	// JSON.
	json += ",\"wear\":" + Number(item.wear, "0.0", Culture::Invariant);
	json += ",\"dremel\":" + Q(GarageCloudSync::Dremel(item)) + ",\"data\":" + WriteJson(item);
	if (!tag.empty()) json += ",\"block\":" + Q(tag);
	return json + '}';
}

static std::string Offer(const SaveData& career) {
	std::string items;
	for (const ItemPtr& item : career.inventory) {
		if (!item) continue;
		const std::string tag = Tag(career, *item);
		const PartPtr part = DatabaseManager::GetPart(item->partId);
		if (!MayBeSold(*item, tag, part.get())) continue;
		if (!items.empty()) items += ',';
		items += Describe(*item, tag, part.get());
	}
	// With nothing to sell the list is empty, but it is still sent, as the same call brings the
	// deliveries.
	return "{\"p_items\":[" + items + "]}";
}

// The exchange

static void Tell(const Deliveries::Outcome& outcome) {
	std::string notice;
	if (!outcome.arrived.empty()) notice = "Arrivati in magazzino: " + Join(outcome.arrived, ", ") + ". ";
	if (!outcome.sold.empty()) notice += "Venduti e consegnati: " + Join(outcome.sold, ", ") + ".";
	if (!notice.empty()) AllodolaSim::CloudUI::Toast(notice, 5);
}

/// An error text, empty when the career holds what the reply brought and is saved.
static std::string TakeOver(const SavePtr& career, const std::string& body, Deliveries::Outcome& outcome) {
	// Another career may have been opened during the wait. The reply belongs to the one that made
	// the offer, so it must not be applied to any other.
	if (EncryptedLocalSaveManager::Current() != career) return "la carriera è cambiata: riprova";
	outcome = Deliveries::Apply(*career, MiniJson::Parse(body).value_or(JsonValue{}));
	if (outcome.changed) EngineRack::Tidy(*career);
	// After a failed save the same reply changes nothing the second time. The flag makes this
	// exchange save all the same, and until that works the error text keeps the listings from
	// being acknowledged.
	if (outcome.changed || Deliveries::Unsaved) {
		Deliveries::Unsaved = !SaveGameSystem::Save(false, "marketplace");
		if (outcome.changed) GarageCloudSync::OnInventoryChanged();
	}
	return Deliveries::Unsaved ? "la carriera non è stata salvata" : "";
}

/// Exchanges may overlap. A reply that a later one has overtaken is out of date: it may name parts as bought that have
/// been sold on since.
static int begun = 0, newestApplied = 0;

// `done` is taken by value, because a reference could dangle once the routine has been suspended.
Routine GarageCloudSync::SyncParts(std::function<void(const std::string& error)> done) {
	const SavePtr career = EncryptedLocalSaveManager::Current();
	if (!career) {
		if (done) done("nessuna carriera aperta");
		co_return;
	}
	const std::string offer = Offer(*career);
	co_await CloudSession::EnsureFresh();
	if (const std::string reason = WhyNoTrade(); !reason.empty()) {
		if (done) done(reason);
		co_return;
	}
	// Numbered after the waiting, right before sending, so the numbers follow the order of the
	// requests.
	const int number = ++begun;
	Deliveries::Outcome outcome;
	std::string result;
	const CloudApi::Replied take = [&](const std::string& body, const std::string& error) {
		result = error;
		// If exchange 2 is answered before exchange 1, newestApplied is 2 and reply 1 is dropped.
		// Its result and outcome stay empty: no error, nothing to acknowledge.
		if (!error.empty() || number < newestApplied) return;
		newestApplied = number;
		result = TakeOver(career, body, outcome);
	};
	co_await CloudApi::Rpc("garage_sync_parts", offer, take);
	if (result.empty()) {
		// A failed acknowledgement needs no handling: when the listing comes again, TakeBought and
		// GiveSold report it once more without repeating the change.
		const CloudApi::Replied ignore = [](const std::string&, const std::string&) {};
		for (const std::string& listing : outcome.listings) {
			const std::string body = "{\"p_listing\":" + MiniJson::Q(listing) + "}";
			co_await CloudApi::Rpc("garage_ack", body, ignore);
		}
		Tell(outcome);
	}
	if (done) done(result);
}

} // namespace Torvella::Cloud
