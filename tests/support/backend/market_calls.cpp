/*
 * Tracks which parts each player owns and moves them between players by sale. `SyncParts` takes
 * the game's own list for the free parts; the selling calls gather a `Listing`, and `Open` locks
 * its parts under the listing's id, so later reports leave them alone. `Buy` moves the coins and
 * creates a `Delivery`, while `Withdraw` unlocks the parts. Each sync then repeats to both games
 * what came in and what must go, until `Acknowledge` marks it as done for that side.
 */
#include <algorithm>

#include "support/backend/world.h"

/// What players own and sell: their games report the parts, listings lock them, deliveries carry them over.
namespace Torvella::Tests::Online {

static constexpr int64_t FeePercent = 5; // of the price, rounded up, burnt
static constexpr const char* VehiclePrefix = "veh:";

// The parts that a game reports

static Json Incoming(const Delivery& delivery, const Part& part) {
	Json item{{"uid", part.uid},
			  {"part_id", Text(part.sent, "part_id")},
			  {"block_uid", delivery.tag},
			  {"title", delivery.title},
			  {"listing", delivery.id}};
	if (part.sent.contains("data")) item["data"] = part.sent["data"];
	if (!delivery.bundle.is_null()) item["block"] = delivery.bundle;
	return item;
}

/// A part's last journey to or from this player; those before no longer count.
static const Delivery* LastJourney(const World& world, const Account& owner, const std::string& uid) {
	// Searched from the end, so deliveries must be stored in the order they happened. If A sells a
	// part to B and buys it back, the second journey counts for A.
	for (auto delivery = world.deliveries.rbegin(); delivery != world.deliveries.rend(); ++delivery)
		if ((delivery->to == owner.id || delivery->from == owner.id) &&
			std::ranges::find(delivery->parts, uid, &Part::uid) != delivery->parts.end())
			return &*delivery;
	return nullptr;
}

/// Free parts are those that the game last named. A part that was sold stays gone, also when an old save brings it
/// back.
static void TakeParts(World& world, Account& caller, const Json& items) {
	// Held parts stay even if the report omits them: `Buy` and `Withdraw` look them up by uid.
	std::erase_if(caller.parts, [](const auto& entry) { return entry.second.locked.empty(); });
	for (const Json& item : items) {
		const std::string uid = Text(item, "uid");
		const Delivery* journey = LastJourney(world, caller, uid);
		// Skips a part without uid, one held or already named in this list, and one that this
		// player gave away last. A part bought back passes, as its last journey leads here.
		if (uid.empty() || caller.parts.contains(uid) || (journey && journey->from == caller.id)) continue;
		caller.parts[uid] = {uid, item, Text(item, "block"), ""};
	}
}

static Json SyncParts(World& world, Account& caller, const Json& body) {
	// Checked before `TakeParts`, which first drops the free parts; a broken report must not empty
	// the garage. An empty list is valid and does clear the free parts.
	if (!body.contains("p_items") || !body["p_items"].is_array()) throw Refusal("inventario non valido");
	TakeParts(world, caller, body["p_items"]);
	Json incoming = Json::array(), remove = Json::array();
	for (const Delivery& delivery : world.deliveries)
		for (const Part& part : delivery.parts) {
			// A part passed on counts only in its latest delivery. If B buys from A and sells to C
			// before a sync, B is told to remove it but not to add it.
			if (LastJourney(world, caller, part.uid) != &delivery) continue;
			// Repeated at each sync until acknowledged, so a lost reply does no harm.
			if (delivery.to == caller.id && !delivery.arrived) incoming.push_back(Incoming(delivery, part));
			if (delivery.from == caller.id && !delivery.takenOut)
				remove.push_back({{"uid", part.uid},
								  {"block_uid", delivery.tag},
								  {"title", delivery.title},
								  {"listing", delivery.id}});
		}
	return {{"incoming", incoming}, {"remove", remove}};
}

static Json Acknowledge(World& world, Account& caller, const Json& body) {
	for (Delivery& delivery : world.deliveries) {
		// The id is that of the listing, or of the room for a staked engine. Each side sets only
		// its own flag, and repeating it changes nothing.
		if (delivery.id != Text(body, "p_listing")) continue;
		if (delivery.to == caller.id) delivery.arrived = true;
		if (delivery.from == caller.id) delivery.takenOut = true;
	}
	return {{"ok", true}};
}

// Putting on sale

static Json PartCertificate(const Part& part) {
	const double wear = Amount(part.sent, "wear");
	return {{"usura_pct", wear}, {"integrita_pct", 100 - wear}, {"dremel", Text(part.sent, "dremel")}};
}

static Json Open(World& world, Account& caller, Listing listing, const Json& body) {
	// The fraction is cut off: 1.9 becomes 1, and 0.9 becomes 0 and is refused.
	listing.price = int64_t(Amount(body, "p_price"));
	if (listing.price < 1) throw Refusal("il prezzo deve essere almeno 1 moneta");
	if (listing.parts.empty()) throw Refusal("il back end non conosce ancora questi pezzi: sincronizza il garage");
	listing.id = world.NewId();
	listing.code = world.NewCode("AN-");
	listing.seller = caller.id;
	listing.description = Text(body, "p_description");
	// Locks come after the last refusal, so a rejected offer leaves the parts free.
	for (const std::string& uid : listing.parts) caller.parts.at(uid).locked = listing.id;
	world.listings.push_back(listing);
	return {{"id", listing.id}, {"listing_code", listing.code}};
}

static Json SellPart(World& world, Account& caller, const std::string& uid, const Json& body) {
	const auto found = caller.parts.find(uid);
	if (found == caller.parts.end()) throw Refusal("pezzo non trovato nel tuo magazzino");
	const Part& part = found->second;
	if (!part.locked.empty()) throw Refusal("questo pezzo e' gia' in vendita o in palio");
	if (!part.block.empty()) throw Refusal("questo pezzo e' montato: si vende solo tutto insieme");
	Listing listing{.kind = "pezzo", .title = Text(part.sent, "name"), .partId = Text(part.sent, "part_id")};
	listing.cert = PartCertificate(part);
	listing.parts = {uid};
	return Open(world, caller, std::move(listing), body);
}
static Json SellItem(World& world, Account& caller, const Json& body) {
	return SellPart(world, caller, Text(body, "p_local_uid"), body);
}
static Json CreateListing(World& world, Account& caller, const Json& body) {
	return SellPart(world, caller, Text(body, "p_item"), body);
}

/// All free parts with that tag; refuses when one of them is held already.
static std::vector<std::string> PartsOf(const Account& owner, const std::string& tag) {
	std::vector<std::string> uids;
	for (const auto& [uid, part] : owner.parts) {
		if (part.block != tag) continue;
		// One held part refuses the whole set, so the same part cannot stand in two listings.
		if (!part.locked.empty()) throw Refusal("e' gia' in vendita o in palio");
		uids.push_back(uid);
	}
	return uids;
}

static Json VehicleCertificate(const Json& bundle, const Account& seller, const std::vector<std::string>& parts) {
	if (!bundle.is_object()) throw Refusal("il mezzo non ha scheda");
	double wear = 0;
	// Average wear: parts with 10 and 30 add 5 and 15, which gives 20 and an integrity of 80.
	// Without parts the loop does not run, and `Open` refuses the sale.
	for (const std::string& uid : parts) wear += Amount(seller.parts.at(uid).sent, "wear") / double(parts.size());
	return {{"cilindrata_cc", Amount(bundle, "cc")},
			{"cv", Amount(bundle, "cv")},
			{"nm", Amount(bundle, "nm")},
			{"pezzi", parts.size()},
			{"integrita_pct", 100 - wear},
			{"look", bundle.value("look", Json())},
			{"scheda", bundle.value("scheda", Json())}};
}

static Json SellVehicle(World& world, Account& caller, const Json& body) {
	Listing listing{.kind = "veicolo", .title = Text(body, "p_name")};
	// Must equal the `block` that the game reports for mounted parts: uid 42 gives "veh:42".
	listing.tag = VehiclePrefix + Text(body, "p_vehicle_uid");
	listing.parts = PartsOf(caller, listing.tag);
	listing.bundle = body.value("p_bundle", Json());
	listing.cert = VehicleCertificate(listing.bundle, caller, listing.parts);
	return Open(world, caller, std::move(listing), body);
}

static Json SellEngine(World& world, Account& caller, const Json& body) {
	Listing listing{.kind = "motore", .title = Text(body, "p_name"), .tag = Text(body, "p_block_uid")};
	listing.parts = PartsOf(caller, listing.tag);
	listing.bundle = body.value("p_block", Json());
	listing.cert = {{"cilindrata_cc", Amount(listing.bundle, "cc")},
					{"cv", Amount(listing.bundle, "cv")},
					{"pezzi", listing.parts.size()},
					{"integrita_pct", 100},
					{"dremel", "nessuna"}};
	return Open(world, caller, std::move(listing), body);
}

static Json MyVehicleSales(World& world, Account& caller, const Json&) {
	Json tags = Json::array();
	for (const Listing& listing : world.listings)
		if (listing.seller == caller.id && listing.state == Listing::State::Active && listing.kind == "veicolo")
			tags.push_back({{"block_uid", listing.tag}});
	return tags;
}

// The market

static Json List(World& world, Account& caller, const Json& body) {
	Json rows = Json::array();
	for (const Listing& listing : world.listings) {
		const bool mine = listing.seller == caller.id;
		if (listing.state != Listing::State::Active || (Flag(body, "p_mine") && !mine)) continue;
		rows.push_back({{"id", listing.id},
						{"kind", listing.kind},
						{"title", listing.title},
						{"listing_code", listing.code},
						{"price", listing.price},
						{"mine", mine},
						{"seller_name", world.AccountNamed(listing.seller).name},
						{"description", listing.description},
						{"part_id", listing.partId},
						{"cert", listing.cert}});
	}
	return rows;
}

static Listing& ActiveListing(World& world, const Json& body) {
	// A listing already sold or withdrawn is refused like an unknown one, so a doubled purchase
	// pays only once.
	for (Listing& listing : world.listings)
		if (listing.id == Text(body, "p_listing") && listing.state == Listing::State::Active) return listing;
	throw Refusal("annuncio non piu' disponibile", 409);
}

static Json Buy(World& world, Account& caller, const Json& body) {
	Listing& listing = ActiveListing(world, body);
	if (listing.seller == caller.id) throw Refusal("non puoi comprare il tuo annuncio");
	if (caller.credits < listing.price) throw Refusal("monete insufficienti");
	Account& seller = world.AccountNamed(listing.seller);
	// The refusals for price and ownership are above: from here on both accounts and the listing
	// change together.
	caller.credits -= listing.price;
	// The fee rounds up: at 100 it is 599 / 100 = 5 and the seller gets 95; at 10 it is 149 / 100
	// = 1 and the seller gets 9.
	seller.credits += listing.price - (listing.price * FeePercent + 99) / 100;
	listing.state = Listing::State::Sold;
	listing.buyer = caller.id;

	Delivery delivery{.id = listing.id, .from = seller.id, .to = caller.id, .title = listing.title, .tag = listing.tag};
	delivery.bundle = listing.bundle;
	// The lock has kept these parts with the seller, so `at` finds them. They are copied before
	// `Deliver` gets the journey.
	for (const std::string& uid : listing.parts) delivery.parts.push_back(seller.parts.at(uid));
	world.Deliver(std::move(delivery));
	return {{"ok", true}, {"credits", caller.credits}};
}

static Json Withdraw(World& world, Account& caller, const Json& body) {
	Listing& listing = ActiveListing(world, body);
	if (listing.seller != caller.id) throw Refusal("questo annuncio non e' tuo", 403);
	listing.state = Listing::State::Withdrawn;
	// Free again, the parts last only until the next sync unless the game still names them.
	for (const std::string& uid : listing.parts) caller.parts.at(uid).locked.clear();
	return {{"ok", true}};
}

const std::map<std::string, Call>& MarketCalls() {
	static const std::map<std::string, Call> calls{
		{"garage_sync_parts", SyncParts},
		{"garage_ack", Acknowledge},
		{"mp_list", List},
		{"mp_buy", Buy},
		{"mp_cancel", Withdraw},
		{"mp_sell_item", SellItem},
		{"mp_create_listing", CreateListing},
		{"mp_create_vehicle_listing", SellVehicle},
		{"mp_create_engine_listing", SellEngine},
		{"mp_my_vehicle_sales", MyVehicleSales},
	};
	return calls;
}

} // namespace Torvella::Tests::Online
