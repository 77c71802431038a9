// Two players trade parts, engines and whole scooters and duel for coins and engines, each with a game of his own, over
// a connection that loses, doubles and delays what is sent.

#include <random>
#include <set>

#include "data/career/career_file.h"
#include "data/online/mini_json.h"
#include "hub/overlays/sale.h"
#include "online/challenges/duel_context.h"
#include "online/cloud/garage_cloud_sync.h"
#include "online/online_test.h"
#include "online/wallet/cloud_wallet.h"
#include "workshop_rules/economy/engine_rack.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using namespace Torvella::Cloud;
using Engine::Routine;

namespace {

/// What a career holds, under the names that things had with their first owner.
std::multiset<std::string> Holdings(const SaveData& career) {
	// A scooter or engine may bear one more "acq_" for each change of owner, so "acq_acq_x" is
	// still "x" here. Parts are compared by their uid as it is.
	const auto first = [](std::string_view uid) {
		while (uid.starts_with("acq_")) uid.remove_prefix(4);
		return std::string(uid);
	};
	std::multiset<std::string> holdings;
	for (const ItemPtr& item : career.inventory) holdings.insert("pezzo " + item->uid);
	for (const OwnedVehiclePtr& vehicle : career.vehicles) holdings.insert("mezzo " + first(vehicle->uid));
	for (const EngineBlockPtr& block : career.engineRack) holdings.insert("motore " + first(block->uid));
	return holdings;
}

class TradePlay : public Tests::OnlineTest, public testing::WithParamInterface<uint32_t> {
protected:
	static constexpr int64_t StartCoins = 5000;
	struct Player {
		std::string name, account;
	};

	// Both accounts start with the same known sum, against which all coins are counted at the end.
	TradePlay() {
		backEnd.Change([&](Tests::Online::World& world) {
			for (const Player& player : players) {
				world.AccountNamed(player.account).migrated = true;
				world.AccountNamed(player.account).credits = StartCoins;
			}
		});
	}
	static SaveData& Career() { return *EncryptedLocalSaveManager::Current(); }

	// Makes the given player the one at the game; everything after it acts for him. The first time
	// there is no token yet and he signs in, later the session he kept is enough.
	void SitDown(const Player& player) {
		game.RestartAs(player.name, "");
		if (CloudSession::RefreshToken().empty())
			SignIn(player.name + "@example.it");
		else
			CloudAuthScreen::Begin();
		ASSERT_TRUE(Await([] { return CloudAuthScreen::Ready; }));
	}
	// Returns when the routine is done, so callbacks may safely write to the caller's local
	// variables. It runs on the sign-in screen, so SitDown has to come first.
	void RunToItsEnd(Routine routine) {
		const Engine::RoutineRef run = CloudAuthScreen::I->Run(std::move(routine));
		ASSERT_TRUE(Await([&] { return run.Done(); }));
	}
	/// Three parts, an engine on the rack and a scooter to sell.
	void Equip() {
		for (int i = 0; i < 3; ++i) Career().AddItem(Tests::PricedPart());
		std::string reason;
		// The engine of a first scooter goes to the rack. The scooter created after it is the last
		// in the list, and that is the one SellSomething takes.
		ASSERT_TRUE(EngineRack::Unmount(Career(), Career().CreateVehicle("allodola_ru3", 90, 4), "Da gara", reason));
		Career().CreateVehicle("allodola_ru3", 80, 7);
	}
	// From 0 to count - 1. A count of 0 would divide by zero, so the lists drawn from must hold
	// something.
	int Random(size_t count) { return int(random() % count); }

	// Picks a part, an engine or a scooter, at a price from 50 to 249. If the choice is fitted,
	// missing or the active scooter, this turn sells nothing.
	void SellSomething() {
		const int price = 50 + Random(200);
		switch (Random(3)) {
		case 0:
			if (const ItemPtr item = Career().inventory[size_t(Random(Career().inventory.size()))];
				!item->IsInstalled())
				RunToItsEnd(CloudApi::Rpc("mp_sell_item", Body(item->uid, price), ignore));
			break;
		case 1:
			if (!Career().engineRack.empty())
				RunToItsEnd(EngineRackUI::Sell(Career().engineRack.back(), price, "", [](const std::string&) {}));
			break;
		default:
			if (const OwnedVehiclePtr scooter = Career().vehicles.back(); scooter->uid != Career().activeVehicleUid)
				RunToItsEnd(GarageCollectionUI::Publish(scooter, price, "", nullptr, nullptr));
		}
	}
	static std::string Body(const std::string& uid, int price) {
		return "{\"p_local_uid\":" + MiniJson::Q(uid) + ",\"p_price\":" + std::to_string(price) + "}";
	}
	void BuySomething() {
		std::vector<std::string> offers;
		// Keeps the offers of the other player, as nobody is to buy his own. If no list arrives,
		// there is nothing to choose from and the turn passes without a purchase.
		const CloudApi::Replied take = [&](const std::string& body, const std::string&) {
			const JsonValue reply = MiniJson::Parse(body).value_or(JsonValue{});
			for (const JsonValue& listing : reply.Items())
				if (!MiniJson::Bool(listing, "mine")) offers.push_back(*MiniJson::Str(listing, "id"));
		};
		RunToItsEnd(CloudApi::Rpc("mp_list", "{\"p_mine\":false}", take));
		if (offers.empty()) return;
		const std::string& wanted = offers[size_t(Random(offers.size()))];
		RunToItsEnd(CloudApi::Rpc("mp_buy", "{\"p_listing\":" + MiniJson::Q(wanted) + "}", ignore));
	}

	/// Joins the other's room, hands in a time, or opens a room: whatever comes first in the lobby.
	void Duel() {
		JsonValue rooms;
		const CloudApi::Replied take = [&](const std::string& body, const std::string&) {
			rooms = MiniJson::Parse(body).value_or(JsonValue{});
		};
		RunToItsEnd(CloudApi::Rpc("duel_lobby", "", take));
		const auto& rack = Career().engineRack;
		// The inside of a JSON object without its braces, shared by joining and opening a room. An
		// empty rack gives "p_block":null, so he brings no engine.
		const std::string setup =
			R"("p_class":"130","p_block":)" + (rack.empty() ? "null" : MiniJson::Q(rack.back()->uid));
		for (const JsonValue& room : rooms.Items()) {
			const std::string state = *MiniJson::Str(room, "status"), code = *MiniJson::Str(room, "room_code");
			const bool host = MiniJson::Bool(room, "i_am_host");
			// Each side has a field for its own time, and a room where his is already filled is
			// passed over. The time handed in is between 20 and 39.
			if (state == "in_corso" && !MiniJson::Has(room, host ? "host_time" : "guest_time"))
				return RunToItsEnd(DuelContext::Submit(*MiniJson::Str(room, "id"), code, 20 + float(Random(20))));
			if (state == "aperta" && !host)
				return RunToItsEnd(CloudApi::Rpc("duel_join", "{\"p_code\":\"" + code + "\"," + setup + "}", ignore));
		}
		// Reached if no room wants anything of him, as when the one open room is his own.
		const char* stake = Random(2) ? "all_in_100" : "libretto";
		RunToItsEnd(CloudApi::Rpc("duel_create",
								  R"({"p_track":"drag400","p_stake_kind":")" + std::string(stake) + "\"," + setup + "}",
								  ignore));
	}

	const CloudApi::Replied ignore = [](const std::string&, const std::string&) {};
	const Player players[2] = {{"marco", marco}, {"luca", backEnd.AddAccount("luca@example.it", "segreta", "Luca")}};
	std::mt19937 random{GetParam()};
};

} // namespace

TEST_P(TradePlay, NothingIsMadeOrLost) {
	std::multiset<std::string> before, after;
	for (const Player& player : players) {
		SitDown(player);
		Equip();
		before.merge(Holdings(Career()));
	}
	// The two take turns, eight each. Every turn syncs before and after the deals, so that what
	// arrived meanwhile can be sold on.
	for (int turn = 0; turn < 16; ++turn) {
		SitDown(players[turn % 2]);
		// The faults draw their seed from the test's own generator, so a seed repeats them too.
		// They end with the turn, and signing in is spared.
		backEnd.FailAtRandom(random(), 0.25);
		RunToItsEnd(GarageCloudSync::SyncParts());
		BuySomething();
		SellSomething();
		Duel();
		RunToItsEnd(GarageCloudSync::SyncParts());
		backEnd.Resume();
	}

	int64_t fees = 0; // burnt: 5 % of each sale, 20 coins of each decided duel for coins
	backEnd.Change([&](Tests::Online::World& world) {
		// Skips the time that a room may stay open, then asks for the lobby once, so that
		// unfinished duels are settled before the coins are counted.
		world.skipped += Tests::Online::World::RoomSeconds;
		Tests::Online::DuelCalls().at("duel_lobby")(world, world.AccountNamed(marco), {});
		for (const Tests::Online::Room& room : world.rooms)
			if (room.kind == "all_in_100" && !room.winner.empty()) fees += 20;
		// Five percent, rounded up to whole coins: a price of 50 gives (250 + 99) / 100 = 3, and
		// 249 gives 13.
		for (const Tests::Online::Listing& listing : world.listings)
			if (!listing.buyer.empty()) fees += (listing.price * 5 + 99) / 100;
		EXPECT_EQ(world.AllCoins(), 2 * StartCoins - fees);
	});
	// Proves that at least one sale or duel for coins came about; otherwise the sums would agree
	// because nothing had happened.
	EXPECT_GT(fees, 0);
	for (const Player& player : players) { // what is on its way arrives
		SitDown(player);
		RunToItsEnd(GarageCollectionUI::PruneSales());
		RunToItsEnd(GarageCloudSync::SyncParts());
		after.merge(Holdings(Career()));
		int64_t coins = 0;
		backEnd.Change([&](Tests::Online::World& world) { coins = world.AccountNamed(player.account).credits; });
		// The purse in the game follows the account with a delay, so this waits until no booking
		// is pending and both show the same sum.
		EXPECT_TRUE(Await([&] { return CloudWallet::Pending() == 0 && Career().money == coins; }));
	}
	// Compared over both players together: a trade moves a thing from one to the other and leaves
	// the union as it was, while a loss or a copy changes it.
	EXPECT_EQ(after, before);
}

INSTANTIATE_TEST_SUITE_P(Seeds, TradePlay, testing::Values(12, 29));
