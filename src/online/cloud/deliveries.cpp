/*
 * Carries the market's reply into a career. Apply first takes in the bought parts with TakeBought,
 * then gives up the sold ones with GiveSold, and removes sold vehicles last; these steps gather
 * titles and listings in one Outcome, which the caller uses for saving, acknowledging and telling
 * the player. Records of other players come in through ReadGuest, and their uids and mounting
 * places are then set here instead of being believed. Parts bought from one whole meet again in
 * one vehicle or rack engine, because its uid is derived from the seller's.
 */
#include "online/cloud/deliveries.h"

#include "data/career/workshop_file.h"
#include "data/catalogue/database_manager.h"
#include "engine/core/clock.h"
#include "engine/core/json.h"
#include "engine/core/lists.h"
#include "online/cloud/garage_cloud_sync.h"
#include "online/reply.h"

namespace Torvella::Cloud {

using namespace Engine;
using GarageCloudSync::VehPrefix;

static constexpr std::string_view BoughtPrefix = "acq_"; // with the seller's uid behind it: the buyer's copy
static constexpr size_t LongestName = 80;

static void AddOnce(std::vector<std::string>& list, const std::string& text) {
	if (!text.empty() && !Holds(list, text)) list.push_back(text);
}

/// Another player's record, or null when it is none. Written and read once more, it has no gaps.
template <class T>
static std::shared_ptr<T> ReadGuest(const JsonValue& value) {
	if (!value.IsObject()) return nullptr;
	// A JsonError from either pass ends as null, so callers have one failure case and put a fresh
	// record in its place.
	try {
		const auto record = ReadJson<T>(MiniJson::Serialize(value));
		return record ? ReadJson<T>(WriteJson(*record)) : nullptr;
	} catch (const JsonError&) {
		return nullptr;
	}
}

// Bought

static ItemPtr ReadItem(const JsonValue& element, const std::string& uid) {
	ItemPtr item = ReadGuest<InventoryItem>(element["data"]);
	// A record without a partId counts as none. The fresh item then has default values and the
	// part_id of the element, which may be empty as well.
	if (!item || item->partId.empty()) {
		item = std::make_shared<InventoryItem>();
		item->partId = MiniJson::Str(element, "part_id").value_or("");
	}
	// The element's uid wins over the one inside the data: TakeBought looks the part up by it, and
	// with another uid the same part would arrive again with the next reply.
	item->uid = uid;
	item->installedOnVehicleUid.clear();
	item->wear = std::clamp(item->wear, 0.0f, 100.0f);
	item->workFraction = std::clamp(item->workFraction, 0.0f, 1.0f);
	return item;
}

// Also runs before a state is added, so that a vehicle uid has one state at most.
static void ForgetState(std::string_view vehicleUid) {
	std::erase_if(WorkshopSaveSystem::Sim()->vehicles,
				  [&](const StatePtr& state) { return state->vehicleUid == vehicleUid; });
}

static OwnedVehiclePtr BuildVehicle(SaveData& career, const std::string& uid, const JsonValue& element) {
	const JsonValue& bundle = element["block"];
	OwnedVehiclePtr vehicle = ReadGuest<OwnedVehicle>(bundle["vehicle"]);
	if (!vehicle) {
		vehicle = std::make_shared<OwnedVehicle>();
		vehicle->nickname = MiniJson::Str(element, "title").value_or("");
	}
	vehicle->uid = uid;
	vehicle->nickname = Guest(Cut(vehicle->nickname, LongestName));
	// An id that this catalogue lacks becomes the scooter, so that the vehicle has an entry to be
	// looked up.
	if (!DatabaseManager::GetVehicle(vehicle->vehicleId)) vehicle->vehicleId = DatabaseManager::ScooterId;
	career.vehicles.push_back(vehicle);
	if (const StatePtr state = ReadGuest<AllodolaVehicleState>(bundle["state"])) {
		state->vehicleUid = uid;
		ForgetState(uid);
		WorkshopSaveSystem::Sim()->vehicles.push_back(state);
	}
	return vehicle;
}

static void AddToBoughtVehicle(SaveData& career, std::string_view sellerUid, InventoryItem& item,
							   const JsonValue& element) {
	const std::string uid = std::string(BoughtPrefix) + std::string(sellerUid);
	OwnedVehiclePtr vehicle = career.FindVehicle(uid);
	// The first part to arrive builds the vehicle, the later ones find it: "veh:s1" reaches this
	// as "s1" and becomes "acq_s1" every time.
	if (!vehicle) vehicle = BuildVehicle(career, uid, element);
	item.installedOnVehicleUid = uid;
	// The part that the vehicle names as its engine is not listed among the installed ones as
	// well.
	if (vehicle->engineItemUid != item.uid) AddOnce(vehicle->installedItemUids, item.uid);
}

static void AddToBoughtBlock(SaveData& career, const std::string& sellerUid, InventoryItem& item,
							 const JsonValue& element) {
	const std::string uid = std::string(BoughtPrefix) + sellerUid;
	EngineBlockPtr block = career.FindBlock(uid);
	if (!block) {
		block = ReadGuest<EngineBlock>(element["block"]);
		if (!block) block = std::make_shared<EngineBlock>();
		block->uid = uid;
		// The list starts empty and gains one uid per delivered part, so it names no part that has
		// not arrived.
		block->itemUids.clear();
		block->createdUtcTicks = Clock::UtcTicks();
		if (block->name.empty()) block->name = MiniJson::Str(element, "title").value_or("");
		block->name = Guest(Cut(block->name, LongestName));
		career.engineRack.push_back(block);
	}
	AddOnce(block->itemUids, item.uid);
	item.installedOnVehicleUid = block->RackTag();
	const PartPtr part = DatabaseManager::GetPart(item.partId);
	if (block->engineItemUid.empty() && part && part->Category() == PartCategory::Cylinder)
		block->engineItemUid = item.uid; // an engine won in a challenge comes as its parts alone
}

// A part that is already here is not added twice, but its listing is still reported, which makes
// up for an acknowledgement that got lost. An element without a uid is skipped whole, listing
// included.
static void TakeBought(SaveData& career, const JsonValue& element, Deliveries::Outcome& outcome) {
	const std::string uid = MiniJson::Str(element, "uid").value_or("");
	if (uid.empty()) return;
	if (!career.FindItem(uid)) {
		const ItemPtr item = ReadItem(element, uid);
		career.inventory.push_back(item);
		const std::string whole = MiniJson::Str(element, "block_uid").value_or("");
		if (whole.starts_with(VehPrefix))
			AddToBoughtVehicle(career, whole.substr(VehPrefix.size()), *item, element);
		else if (!whole.empty())
			AddToBoughtBlock(career, whole, *item, element);
		AddOnce(outcome.arrived, Guest(MiniJson::Str(element, "title").value_or("")));
		outcome.changed = true;
	}
	AddOnce(outcome.listings, MiniJson::Str(element, "listing").value_or(""));
}

// Sold

/// A part that was mounted since it was offered, or waits for that, stays, and the back end goes on asking for its
/// listing.
static bool InUse(const SaveData& career, const InventoryItem& item) {
	const std::string& on = item.installedOnVehicleUid;
	// A loose part stays only if a job waits for it. A mounted one may go from the rack or from a
	// vehicle on sale, the two places for which Tag offers it as part of a whole.
	if (!item.IsInstalled()) return GarageCloudSync::IsAwaited(item);
	return !on.starts_with(EngineBlock::RackPrefix) && !Holds(career.vehiclesOnSale, on);
}

/// False when the part stays.
static bool GiveSold(SaveData& career, const JsonValue& element, std::vector<std::string>& soldVehicles,
					 Deliveries::Outcome& outcome) {
	const ItemPtr item = career.FindItem(MiniJson::Str(element, "uid").value_or(""));
	// Leaves before anything is noted, so neither title nor listing of this part gets into the
	// outcome.
	if (item && InUse(career, *item)) return false;
	const std::string whole = MiniJson::Str(element, "block_uid").value_or("");
	if (whole.starts_with(VehPrefix) && career.FindVehicle(whole.substr(VehPrefix.size())))
		AddOnce(soldVehicles, whole.substr(VehPrefix.size()));
	// A part that is gone already was given up earlier: its listing is acknowledged again, without
	// a title or a change.
	if (item) {
		std::erase(career.inventory, item);
		AddOnce(outcome.sold, Guest(MiniJson::Str(element, "title").value_or("")));
		outcome.changed = true;
	}
	AddOnce(outcome.listings, MiniJson::Str(element, "listing").value_or(""));
	return true;
}

static void RemoveSoldVehicle(SaveData& career, const std::string& uid) {
	std::erase(career.vehiclesOnSale, uid);
	const OwnedVehiclePtr vehicle = career.FindVehicle(uid);
	if (!vehicle) return;
	// Parts that remain in the inventory come loose, as they would otherwise point to a vehicle
	// that no longer exists.
	for (const ItemPtr& item : career.inventory)
		if (item->installedOnVehicleUid == uid) item->installedOnVehicleUid.clear();
	std::erase(career.vehicles, vehicle);
	ForgetState(uid);
	// If the active vehicle was sold, the first scooter takes its place; without one the uid is
	// left empty.
	if (career.activeVehicleUid != uid) return;
	const auto next = std::ranges::find(career.vehicles, DatabaseManager::ScooterId, &OwnedVehicle::vehicleId);
	career.activeVehicleUid = next == career.vehicles.end() ? "" : (*next)->uid;
}

Deliveries::Outcome Deliveries::Apply(SaveData& career, const JsonValue& reply) {
	Outcome outcome;
	for (const JsonValue& element : reply["incoming"].Items()) TakeBought(career, element, outcome);
	std::vector<std::string> soldVehicles, unfinished;
	for (const JsonValue& element : reply["remove"].Items())
		if (!GiveSold(career, element, soldVehicles, outcome))
			AddOnce(unfinished, MiniJson::Str(element, "listing").value_or(""));
	// Parts may share a listing. If one of two went and the other stays, the listing is taken out
	// again; next time the first is no longer found, and the listing is acknowledged once the
	// second goes too.
	std::erase_if(outcome.listings, [&](const std::string& listing) { return Holds(unfinished, listing); });
	// Vehicles go after the loop, so that InUse judges each part while the sale is still marked in
	// vehiclesOnSale.
	for (const std::string& uid : soldVehicles) RemoveSoldVehicle(career, uid);
	outcome.changed |= !soldVehicles.empty();
	return outcome;
}

} // namespace Torvella::Cloud
