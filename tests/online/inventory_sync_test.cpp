/*
 * Follows parts, engines and scooters between the career and the back end's market. A sync sends
 * the career's parts; the reply names what was sold, under remove, and what was bought, under
 * incoming. Deliveries applies both to the career, which must be saved before garage_ack confirms
 * the listings. A listing that is not confirmed is told again, so applying one twice must do no
 * harm. The tests break this chain at different points and check that a part is neither lost nor
 * doubled.
 */
#include <random>
#include <set>

#include "data/career/career_file.h"
#include "data/career/save_slots.h"
#include "data/career/workshop_file.h"
#include "engine/core/files.h"
#include "engine/core/log.h"
#include "online/cloud/deliveries.h"
#include "online/cloud/garage_cloud_sync.h"
#include "online/online_test.h"

using namespace Torvella;
using namespace Torvella::Cloud;
using testing::IsEmpty;
using Tests::BackEnd;
using Tests::Online::Json;

namespace {

/// Marco plays; Luca, known to the back end alone, sells to him and buys from him.
class InventorySyncTest : public Tests::OnlineTest {
protected:
	// Signing in starts a first sync by itself. Waiting for it here lets the tests count from one,
	// so that their own first sync is number 2.
	void SetUp() override {
		SignInAndPlay();
		ASSERT_TRUE(Await([&] { return backEnd.Count("garage_sync_parts") == 1; }));
	}
	// Fetched anew at each use, because a restart or a new career replaces the current one.
	static SaveData& Career() { return *EncryptedLocalSaveManager::Current(); }
	// Runs one sync to its end and returns its error, which is empty on success. If it never ends
	// the result is a question mark, so it cannot pass for a success.
	std::string Sync() {
		std::optional<std::string> result;
		CloudAuthScreen::I->Run(GarageCloudSync::SyncParts([&](const std::string& error) { result = error; }));
		EXPECT_TRUE(Await([&] { return result.has_value(); }));
		return result.value_or("?");
	}
	/// A call as Luca's game would make it.
	Json AsLuca(const char* call, const Json& body) {
		Json reply;
		backEnd.Change([&](Tests::Online::World& world) {
			reply = Tests::Online::MarketCalls().at(call)(world, world.AccountNamed(luca), body);
		});
		return reply;
	}
	// Acts on Marco's account behind his game's back, so the game learns of the change at its next
	// sync.
	Json AsMarco(const char* call, const Json& body) {
		Json reply;
		backEnd.Change([&](Tests::Online::World& world) {
			reply = Tests::Online::MarketCalls().at(call)(world, world.AccountNamed(marco), body);
		});
		return reply;
	}

	const std::string luca = backEnd.AddAccount("luca@example.it", "segreta", "Luca", 1000);
};

} // namespace

TEST_F(InventorySyncTest, ASoldPartLeavesAndItsMoneyArrives) {
	const std::string uid = Career().AddItem(Tests::PricedPart())->uid;
	// The back end must know a part before it can be sold, so the sync comes before mp_sell_item.
	ASSERT_EQ(Sync(), "");
	AsMarco("mp_sell_item", {{"p_local_uid", uid}, {"p_price", 100}});
	const Json listing = AsLuca("mp_list", {{"p_mine", false}})[0];
	AsLuca("mp_buy", {{"p_listing", listing["id"]}});
	EXPECT_EQ(Coins(), 595);

	// Losing the acknowledgement is no error of the sync: the part is already gone and the career
	// saved. The sale stays open and comes again in the next reply.
	backEnd.Fail("garage_ack", BackEnd::Fault::Cut);
	ASSERT_EQ(Sync(), "");
	EXPECT_FALSE(Career().FindItem(uid));
	EXPECT_TRUE(game.Sees("Venduti e consegnati: "));
	ASSERT_EQ(Sync(), "") << "told again, as it was not acknowledged";
	// An empty remove list shows that the second acknowledgement arrived.
	EXPECT_THAT(AsMarco("garage_sync_parts", {{"p_items", Json::array()}})["remove"], IsEmpty());
	EXPECT_EQ(AsLuca("garage_sync_parts", {{"p_items", Json::array()}})["incoming"][0]["uid"], uid);
}

TEST_F(InventorySyncTest, ABoughtScooterArrivesWhole) {
	// A block of veh: and a vehicle's uid marks a part as belonging to that scooter. Here s1 is
	// its engine and s2 an ordinary part.
	const Json items = {{{"uid", "s1"}, {"part_id", "stock_allodola_ru3"}, {"block", "veh:v1"}, {"wear", 3}},
						{{"uid", "s2"}, {"part_id", Tests::PricedPart()}, {"block", "veh:v1"}, {"wear", 0}}};
	AsLuca("garage_sync_parts", {{"p_items", items}});
	// The seller's data is partly unusable: an unknown vehicleId and a null among the reports. The
	// scooter must arrive all the same.
	const Json bundle = {
		{"vehicle", {{"uid", "v1"}, {"vehicleId", "sparita"}, {"nickname", "Gina"}, {"engineItemUid", "s1"}}},
		{"state", {{"vehicleUid", "v1"}, {"racesWon", 7}, {"reports", {nullptr}}}}};
	AsLuca("mp_create_vehicle_listing",
		   {{"p_vehicle_uid", "v1"}, {"p_name", "Gina"}, {"p_price", 300}, {"p_bundle", bundle}});
	AsMarco("mp_buy", {{"p_listing", AsMarco("mp_list", {})[0]["id"]}});

	// The first reply is lost, so the delivery has to come with a later sync. The extra round
	// after it would show a scooter or part that is delivered twice.
	backEnd.Fail("garage_sync_parts", BackEnd::Fault::LoseReply);
	EXPECT_EQ(Sync(), "rete");
	ASSERT_EQ(Sync(), "");
	ASSERT_EQ(Sync(), "");
	// The scooter gets a new uid, v1 becoming acq_v1, while its parts keep theirs and point to the
	// new one.
	const OwnedVehiclePtr scooter = Career().FindVehicle("acq_v1");
	ASSERT_TRUE(scooter);
	EXPECT_EQ(scooter->vehicleId, "allodola_ru3") << "the seller's is not in the catalogue";
	EXPECT_EQ(scooter->nickname, "Gina");
	// The engine s1 is not listed among the installed parts, though its own record names the
	// scooter.
	EXPECT_THAT(scooter->installedItemUids, testing::ElementsAre("s2"));
	EXPECT_EQ(Career().FindItem("s1")->installedOnVehicleUid, "acq_v1");
	EXPECT_EQ(WorkshopSaveSystem::FindState("acq_v1")->racesWon, 7);
	game.Restart("");
	EXPECT_TRUE(Career().FindVehicle("acq_v1"));
}

TEST_F(InventorySyncTest, AListingOfWhichAPartStaysIsAskedForAgain) {
	for (const char* uid : {"c1", "c2"}) {
		const ItemPtr item = Career().AddItem(Tests::PricedPart());
		item->uid = uid;
		// The conversion to std::string makes this compare text; two char pointers would compare
		// addresses. So c1 is mounted and c2 is loose.
		item->installedOnVehicleUid = uid == std::string("c1") ? "moto" : "";
	}
	// Listing l covers c1 and c2, and m names a part that the career does not hold.
	const auto reply = MiniJson::Parse(R"({"remove":[{"uid":"c1","block_uid":"veh:b","listing":"l"},)"
									   R"({"uid":"c2","block_uid":"veh:b","listing":"l"},{"uid":"x","listing":"m"}]})");
	// The result holds the listings that may be acknowledged. c2 leaves, but c1 is mounted and
	// stays, so l is held back; m has nothing left to remove and counts as done.
	EXPECT_THAT(Deliveries::Apply(Career(), *reply).listings, testing::ElementsAre("m"));
	EXPECT_FALSE(Career().FindItem("c2"));
	EXPECT_FALSE(Deliveries::Apply(Career(), *reply).changed) << "or each round would save and upload";
	// Once c1 is off the scooter, the same reply completes l.
	Career().FindItem("c1")->installedOnVehicleUid.clear();
	EXPECT_THAT(Deliveries::Apply(Career(), *reply).listings, testing::ElementsAre("l", "m"));
	EXPECT_FALSE(Career().FindItem("c1"));
}

TEST_F(InventorySyncTest, NothingIsAcknowledgedThatWasNotSaved) {
	AsLuca("garage_sync_parts",
		   {{"p_items", {{{"uid", "p1"}, {"part_id", Tests::PricedPart()}, {"name", "Marmitta"}}}}});
	AsLuca("mp_sell_item", {{"p_local_uid", "p1"}, {"p_price", 10}});
	AsMarco("mp_buy", {{"p_listing", AsMarco("mp_list", {})[0]["id"]}});

	// The slot folder is moved aside and a plain file takes its name, so saving fails whatever
	// rights the test runs with.
	const std::filesystem::path slot = EncryptedLocalSaveManager::SlotFolder(), away = slot.string() + "_";
	std::filesystem::rename(slot, away);
	Engine::Files::WriteWhole(slot, "no folder: nothing can be saved");
	// Level 99 lies above the real ones and keeps the expected errors out of the output; Warning
	// is set again right after.
	Engine::Log::SetPrinted(Engine::Log::Level(99));
	EXPECT_NE(Sync(), "");
	Engine::Log::SetPrinted(Engine::Log::Level::Warning);
	EXPECT_EQ(backEnd.Count("garage_ack"), 0);
	std::filesystem::remove(slot);
	std::filesystem::rename(away, slot);
	// With the folder back, the unconfirmed purchase is delivered again, saved, and acknowledged
	// exactly once.
	EXPECT_EQ(Sync(), "");
	EXPECT_EQ(backEnd.Count("garage_ack"), 1);
}

TEST_F(InventorySyncTest, AReplyForAnotherCareerIsDropped) {
	AsLuca("garage_sync_parts",
		   {{"p_items", {{{"uid", "p1"}, {"part_id", Tests::PricedPart()}, {"name", "Marmitta"}}}}});
	AsLuca("mp_sell_item", {{"p_local_uid", "p1"}, {"p_price", 10}});
	AsMarco("mp_buy", {{"p_listing", AsMarco("mp_list", {})[0]["id"]}});
	// Hold keeps the reply back until Resume. The request therefore leaves with one career open
	// and its answer comes when another is.
	backEnd.Fail("garage_sync_parts", BackEnd::Fault::Hold);
	std::string result;
	CloudAuthScreen::I->Run(GarageCloudSync::SyncParts([&](const std::string& error) { result = error; }));
	ASSERT_TRUE(Await([&] { return backEnd.Count("garage_sync_parts") == 2; }));
	SaveGameSystem::NewCareer(2, 0, "ru3", true, RealismLevel::Facile, AllodolaSimDatabase::Load());
	backEnd.Resume();
	// The sync must end with an error and without an acknowledgement; otherwise the purchase would
	// be ticked off with no career holding it.
	ASSERT_TRUE(Await([&] { return !result.empty(); }));
	EXPECT_FALSE(Career().FindItem("p1"));
	EXPECT_EQ(backEnd.Count("garage_ack"), 0);
	EXPECT_EQ(Sync(), "");
	EXPECT_TRUE(Career().FindItem("p1")) << "it follows the open career";
}

TEST_F(InventorySyncTest, AReplyThatWasOvertakenBringsNothingBack) {
	AsLuca("garage_sync_parts",
		   {{"p_items", {{{"uid", "p1"}, {"part_id", Tests::PricedPart()}, {"name", "Marmitta"}}}}});
	AsLuca("mp_sell_item", {{"p_local_uid", "p1"}, {"p_price", 10}});
	AsMarco("mp_buy", {{"p_listing", AsMarco("mp_list", {})[0]["id"]}});
	backEnd.Fail("garage_sync_parts", BackEnd::Fault::Hold); // its reply names the part as bought
	bool late = false;
	CloudAuthScreen::I->Run(GarageCloudSync::SyncParts([&](const std::string&) { late = true; }));
	ASSERT_TRUE(Await([&] { return backEnd.Count("garage_sync_parts") == 2; }));

	// The first round brings p1 in. The second reports it as Marco's, without which he could not
	// sell it on.
	for (int i = 0; i < 2; ++i) ASSERT_EQ(Sync(), ""); // it arrives, and is offered
	AsMarco("mp_sell_item", {{"p_local_uid", "p1"}, {"p_price", 10}});
	AsLuca("mp_buy", {{"p_listing", AsLuca("mp_list", {})[0]["id"]}});
	ASSERT_EQ(Sync(), "");
	ASSERT_FALSE(Career().FindItem("p1"));
	// The old reply still names p1 as bought. Applying it now would give Marco a part that already
	// belongs to Luca.
	backEnd.Resume();
	ASSERT_TRUE(Await([&] { return late; }));
	EXPECT_FALSE(Career().FindItem("p1"));
}

TEST_F(InventorySyncTest, OnlyWhatMayBeSoldIsOffered) {
	SaveData& career = Career();
	// The parts of a new career would otherwise appear in the list that is compared below.
	career.inventory.clear();
	const std::string part = Tests::PricedPart();
	const auto add = [&](const char* uid, const char* on, float wear) {
		const ItemPtr item = career.AddItem(part, wear);
		item->uid = uid;
		item->installedOnVehicleUid = on;
		return item;
	};
	// Eight parts, of which four may be offered. Wear up to 0.5 counts as nuovo and 0.51 as usato.
	// Ruined, unknown and mounted parts stay out, but forSale goes in because its scooter v2 is
	// itself on sale.
	add("loose", "", 0.5f);
	add("worn", "", 0.51f);
	add("ruined", "", 0)->ruined = true;
	add("mounted", "v1", 0);
	add("racked", "rack:b1", 0);
	add("forSale", "v2", 0);
	add("unknown", "", 0)->partId = "mai_visto";
	add("planned", "", 0);
	career.engineRack.push_back(std::make_shared<EngineBlock>());
	// The part counts as taken once a rack engine's saved work names it, even as one of several
	// uids joined by a bar and before it is marked as installed.
	career.engineRack.back()->simJson = R"({"assembly":{"replaceItemUid":"planned|other"}})"; // went there half done
	career.vehiclesOnSale = {"v2"};
	ASSERT_EQ(Sync(), "");
	std::vector<std::string> offered;
	const Json sent = Json::parse(backEnd.LastBody("garage_sync_parts"));
	for (const Json& item : sent["p_items"])
		offered.push_back(item["uid"].get<std::string>() + " " + item["condition"].get<std::string>() + " " +
						  item.value("block", ""));
	// Each entry is uid, condition and block, so a loose part ends in a space. The block is b1 for
	// a rack engine and veh:v2 for a scooter.
	EXPECT_THAT(offered,
				testing::ElementsAre("loose nuovo ", "worn usato ", "racked nuovo b1", "forSale nuovo veh:v2"));
}

TEST_F(InventorySyncTest, HostileRepliesLeaveACareerThatOpens) {
	// The replies go to Apply directly, without a back end. The empty text does not parse and
	// becomes an empty JsonValue, which Apply must accept as well.
	for (const char* reply : {"", "[]", "7", R"({"incoming":7,"remove":{"uid":"x"}})",
							  R"({"incoming":[null,{"uid":5,"data":{"wear":"x"}},{"uid":"h1","data":{"partId":7}},)"
							  R"({"uid":"h2","block_uid":"b","block":{"ignition":{"rpm":[1]},"name":"<b>x"}},)"
							  R"({"uid":"h3","block_uid":"veh:","data":{"wear":1e300,"partId":"x"},"block":[]}]})"})
		Deliveries::Apply(Career(), MiniJson::Parse(reply).value_or(JsonValue{}));
	// h3 is kept despite its absurd wear and a block of the wrong type; the restart then shows
	// that what was saved can be read again.
	ASSERT_TRUE(Career().FindItem("h3"));
	game.Restart("");
	EXPECT_TRUE(Career().FindBlock("acq_b"));
}

TEST_F(InventorySyncTest, EveryPartEndsWithOneOwnerWhateverTheConnectionDoes) {
	std::set<std::string> lucas; // what Luca's game holds
	const std::string part = Tests::PricedPart();
	// Stands in for Luca's game with a faultless connection: report what he holds, drop what was
	// sold, add what was bought, then acknowledge both lists.
	const auto syncLuca = [&] {
		Json items = Json::array();
		for (const std::string& uid : lucas) items.push_back({{"uid", uid}, {"part_id", part}, {"name", uid}});
		const Json reply = AsLuca("garage_sync_parts", {{"p_items", items}});
		for (const Json& sold : reply["remove"]) lucas.erase(sold["uid"].get<std::string>());
		for (const Json& bought : reply["incoming"]) lucas.insert(bought["uid"].get<std::string>());
		for (const char* list : {"incoming", "remove"})
			for (const Json& element : reply[list]) AsLuca("garage_ack", {{"p_listing", element["listing"]}});
	};
	/// Nothing when the seller's game has not reported the part, or it is on its way.
	const auto trade = [&](const std::string& seller, const std::string& buyer, const std::string& uid) {
		// Sale and purchase happen within one Change, so no sync can come between them. A refusal
		// is expected and caught here, inside the callback.
		backEnd.Change([&](Tests::Online::World& world) {
			const auto& calls = Tests::Online::MarketCalls();
			try {
				const Json sale{{"p_local_uid", uid}, {"p_price", 1}};
				const Json listing = calls.at("mp_sell_item")(world, world.AccountNamed(seller), sale);
				calls.at("mp_buy")(world, world.AccountNamed(buyer), {{"p_listing", listing["id"]}});
			} catch (const Tests::Online::Refusal&) {
			}
		});
	};
	std::vector<std::string> all;
	// Twelve parts, six for either side, each starting with one owner.
	for (int i = 0; i < 6; ++i) {
		all.push_back(Career().AddItem(part)->uid);
		all.push_back("luca" + std::to_string(i));
		lucas.insert(all.back());
	}
	// A fixed seed, and a plain remainder instead of a distribution, whose results differ between
	// libraries, so a failing sequence can be repeated.
	std::mt19937 random(7);
	for (int round = 0; round < 60; ++round) {
		backEnd.FailAtRandom(uint32_t(round), 0.4);
		// The result is ignored because with a failure rate of 0.4 an error is normal. The trades
		// that follow then meet deliveries in different states of completion.
		Sync();
		syncLuca();
		const std::string& uid = all[random() % all.size()];
		trade(marco, luca, uid);
		trade(luca, marco, all[random() % all.size()]);
		// After rounds 19, 39 and 59 the game restarts, so the career has to come from its file
		// with deliveries possibly still open. The connection works meanwhile, as signing in has
		// to succeed.
		if (round % 20 != 19) continue;
		backEnd.Resume();
		game.Restart("");
		CloudAuthScreen::Begin();
		ASSERT_TRUE(Await([] { return CloudAuthScreen::Ready; }));
	}
	backEnd.Resume();
	// Guards the test itself: if nearly every trade were refused, the check of the owners would
	// pass without proving anything.
	backEnd.Change([](Tests::Online::World& world) { EXPECT_GT(world.deliveries.size(), 20u); });
	// With the connection restored, two rounds for both sides must settle whatever is still on its
	// way.
	for (int i = 0; i < 2; ++i) {
		EXPECT_EQ(Sync(), "");
		syncLuca();
	}
	// The sum is 0 for a part that was lost and 2 for one that was doubled.
	for (const std::string& uid : all)
		EXPECT_EQ(int(lucas.contains(uid)) + int(bool(Career().FindItem(uid))), 1) << uid;
}
