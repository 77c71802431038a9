/*
 * Changes the career: money, parts and vehicles. Records point to each other by uid, and Find
 * resolves these links by searching the lists. A purchase runs through BuyPart, which checks, pays
 * with TrySpend and then adds an item or, for the prototype frame, a vehicle. Changes made here
 * end in Touch, which stamps the time of the last one.
 */
#include "data/career/career.h"

#include <limits>

#include "data/catalogue/database_manager.h"
#include "engine/core/clock.h"
#include "engine/core/crypto.h"

namespace Torvella {

using namespace Engine;

using DatabaseManager::ScooterId, DatabaseManager::PrototypeFrameId;

static constexpr std::string_view CarId = "supra_mk4";
static constexpr int StartMoney = 6000; // euros

// clang-format off
constinit const std::array<PartRefund, 24> SaveData::RemovedPartPrices = {{
	{"cyl_allodola_102_polari",          145}, {"exh_malotti_hr_7800",    240},
	{"cyl_allodola_130_quattrini_m1l",   500}, {"exh_yashuni_race_8500",  280},
	{"cyl_allodola_160_falc",            750}, {"exh_dbrace_pista_9600",  390},
	{"cyl_allodola_200_quattrini_m200",  880}, {"exh_yashuni_bfa_9800",   520},
	{"cyl_allodola_bfa_288_aria",       6250}, {"ign_ignitech_cdi",       180},
	{"cyl_allodola_bfa_306_lc",         1400}, {"ign_allodolatronic",     220},
	{"carb_dellorta_phbh24",              95}, {"ign_ignitech_rotor",     420},
	{"carb_dellorta_phbh28",             120}, {"clu_malotti_race",       210},
	{"carb_dellorta_phbh30",             130}, {"clu_polari_pro",         320},
	{"carb_keihiko_pwk28",               150}, {"ballast_2kg",             60},
	{"carb_keihiko_pwk34",               190}, {"ballast_5kg",            120},
	{"carb_keihiko_pwk36",               210}, {"exh_polari_sport_7200",  190},
}};
// clang-format on

/// Money never runs over into debt.
static int AddMoney(int money, int amount) {
	// Added in 64 bits, then capped at 2147483647: 2147483000 + 1000 gives the cap, not a negative
	// sum. Only the upper end is guarded; both callers pass amounts of zero or more.
	return int(std::min<int64_t>(int64_t(money) + amount, std::numeric_limits<int>::max()));
}

/// The first of the records whose text is `value`; null when there is none, or for an empty value.
template <class T>
static std::shared_ptr<T> Find(const std::vector<std::shared_ptr<T>>& records, std::string T::*text,
							   std::string_view value) {
	// An empty uid stands for no link, such as a scooter without an engine, and must not match a
	// record whose own text is empty.
	if (value.empty()) return nullptr;
	const auto found = std::ranges::find_if(records, [&](const auto& record) { return (*record).*text == value; });
	return found == records.end() ? nullptr : *found;
}

void SaveData::Touch() { lastModifiedUtcTicks = Clock::UtcTicks(); }

bool SaveData::TrySpend(int amount, const std::string& reason) {
	// Paying the exact balance is allowed. So is an amount of zero, which succeeds without raising
	// the event.
	if (amount < 0 || amount > money) return false;
	money -= amount;
	Touch();
	if (amount > 0) OnMoneyChanged(-amount, reason);
	return true;
}

void SaveData::Earn(int amount, const std::string& reason) {
	// A negative amount counts as zero, so earning can't take money away.
	money = AddMoney(money, std::max(amount, 0));
	Touch();
	if (amount > 0) OnMoneyChanged(amount, reason);
}

ItemPtr SaveData::FindItem(std::string_view uid) const { return Find(inventory, &InventoryItem::uid, uid); }
OwnedVehiclePtr SaveData::FindVehicle(std::string_view uid) const { return Find(vehicles, &OwnedVehicle::uid, uid); }
EngineBlockPtr SaveData::FindBlock(std::string_view uid) const { return Find(engineRack, &EngineBlock::uid, uid); }

bool EngineRack::HasEngine(const SaveData& career, const OwnedVehicle* owned) {
	// A uid alone is not enough: if its item has left the inventory, the vehicle counts as having
	// no engine.
	return owned && !owned->engineItemUid.empty() && career.FindItem(owned->engineItemUid);
}

bool SaveData::HasPart(std::string_view partId) const {
	// Mounted parts count too, as they stay in the inventory.
	return std::ranges::any_of(inventory, [&](const ItemPtr& item) { return item->partId == partId && !item->ruined; });
}

std::shared_ptr<BestTimeRecord> SaveData::GetRecord(std::string_view key) const {
	return Find(records, &BestTimeRecord::key, key);
}

// The id is not checked against the catalogue. The item starts loose, and the caller gets the same
// object that the inventory holds, so it can still link it, as CreateVehicle does.
ItemPtr SaveData::AddItem(const std::string& partId, float wear) {
	const auto item = std::make_shared<InventoryItem>();
	item->uid = Crypto::Guid();
	item->partId = partId;
	item->wear = wear;
	inventory.push_back(item);
	Touch();
	return item;
}

/// The prototype's frame is bought as a vehicle of its own, which comes without an engine. The receipt is no part of
/// the inventory.
static ItemPtr AddPrototype(SaveData& career) {
	// BuyPart has made sure that the scooter's model exists; without it this would be null.
	const OwnedVehiclePtr vehicle = career.CreateVehicle(std::string(ScooterId), 100, 0);
	vehicle->prototypeChassis = true;
	// Must be set before the count below, which includes this vehicle: the first prototype gets
	// number 1.
	vehicle->nickname = "Allodolina Prototipo " +
						std::to_string(std::ranges::count(career.vehicles, true, [](const OwnedVehiclePtr& owned) {
							return owned->prototypeChassis;
						}));
	// CreateVehicle has just added a stock engine. It is removed while its uid is still known, and
	// the link is cleared after that.
	std::erase(career.inventory, career.FindItem(vehicle->engineItemUid));
	vehicle->engineItemUid.clear();
	career.Touch();

	const auto receipt = std::make_shared<InventoryItem>();
	// Names the new vehicle, and as a result that isn't null it tells the buyer's code that the
	// purchase went through. FindItem won't find it.
	receipt->uid = "telaio:" + vehicle->uid;
	receipt->partId = PrototypeFrameId;
	return receipt;
}

ItemPtr SaveData::BuyPart(const std::string& partId) {
	const PartPtr part = DatabaseManager::GetPart(partId);
	if (!part || !part->Sellable()) return nullptr;
	// A ruined tool doesn't count in HasPart, so it can be bought again.
	if (part->Category() == PartCategory::Tool && HasPart(partId)) return nullptr; // one of each is enough

	const bool isPrototype = partId == PrototypeFrameId;
	if (isPrototype && !DatabaseManager::GetVehicle(ScooterId)) return nullptr;
	// Payment comes after the checks, since nothing below gives the money back.
	if (!TrySpend(part->price, "acquisto " + (part->name.empty() ? partId : part->name))) return nullptr;
	return isPrototype ? AddPrototype(*this) : AddItem(partId);
}

OwnedVehiclePtr SaveData::CreateVehicle(const std::string& vehicleId, float condition, float engineWear) {
	const VehiclePtr model = DatabaseManager::GetVehicle(vehicleId);
	// Leaves before anything is added, so an unknown model changes nothing.
	if (!model) return nullptr;
	const auto vehicle = std::make_shared<OwnedVehicle>();
	vehicle->uid = Crypto::Guid();
	vehicle->vehicleId = vehicleId;
	vehicle->nickname = model->name;
	vehicle->condition = condition;
	vehicle->ignition = IgnitionCurveData::CreateFlat(model->stockAdvanceDeg, model->stockRedlineRpm);

	const ItemPtr engine = AddItem("stock_" + vehicleId, engineWear);
	// Engine and vehicle point at each other; code that separates them has to clear both links.
	engine->installedOnVehicleUid = vehicle->uid;
	vehicle->engineItemUid = engine->uid;

	vehicles.push_back(vehicle);
	if (activeVehicleUid.empty()) activeVehicleUid = vehicle->uid;
	Touch();
	return vehicle;
}

SavePtr SaveData::CreateNew() {
	DatabaseManager::EnsureLoaded();
	const auto career = std::make_shared<SaveData>();
	career->playerId = Crypto::Guid();
	career->money = StartMoney;
	// Comes first so that the scooter, not the car, becomes the active vehicle. The catalogue must
	// be loaded by now, or neither would be created.
	career->CreateVehicle(std::string(ScooterId), 100, 5);
	career->CreateVehicle(std::string(CarId), 100, 3);
	career->Touch();
	return career;
}

// Pays and unlinks inside the test itself, which works because erase_if asks once for each item.
// Wear doesn't lower the refund: two ballast_2kg items bring 120 euros and a result of 2.
int SaveData::PurgeRemovedParts() {
	const auto isRemoved = [&](const ItemPtr& item) {
		const auto refund = std::ranges::find(RemovedPartPrices, item->partId, &PartRefund::partId);
		// Both must hold: a listed price and no such part in the catalogue. A listed part that the
		// catalogue has again stays with the player.
		if (refund == RemovedPartPrices.end() || DatabaseManager::GetPart(item->partId)) return false;
		// Goes past Earn, so OnMoneyChanged is not raised for refunds.
		money = AddMoney(money, refund->euros);
		for (const OwnedVehiclePtr& vehicle : vehicles) std::erase(vehicle->installedItemUids, item->uid);
		return true;
	};
	const int removed = int(std::erase_if(inventory, isRemoved));
	if (removed > 0) Touch();
	return removed;
}

} // namespace Torvella
