/*
 * Plays the market through its screens while a second player, Luca, acts directly on the back
 * end's world. Parts travel between the career's inventory and the listings, and the tests compare
 * both ends: what the inventory holds and what the accounts own. Replies arrive in real time, so a
 * click that sends a request is followed by a wait for its text or effect. Several tests make the
 * back end refuse, lose or hold a reply to see that no part goes missing.
 */
#include "data/career/career_file.h"
#include "online/cloud/garage_cloud_sync.h"
#include "online/market/marketplace.h"
#include "online/market/price.h"
#include "online/market/sell_dialog.h"
#include "online/online_test.h"
#include "online/wallet/cloud_wallet.h"
#include "workshop_rules/session/workshop_session.h"

using namespace Torvella;
using namespace Torvella::Cloud;
using Tests::BackEnd;
using Tests::Online::Json;

namespace {

class MarketTest : public Tests::OnlineTest {
protected:
	static constexpr const char* Cylinder = "cil_polinighisa102";

	static SaveData& Career() { return *EncryptedLocalSaveManager::Current(); }
	// Puts the part straight into the inventory, unknown to the back end until the game syncs it.
	// The uid is fixed, so one call per test is the limit.
	static ItemPtr AddPart(float wear = 0) {
		const auto item = std::make_shared<InventoryItem>();
		item->uid = "mio";
		item->partId = Cylinder;
		item->wear = wear;
		Career().inventory.push_back(item);
		return item;
	}
	/// Another player, who acts without a game of his own.
	Json As(const std::string& account, const std::string& call, const Json& body) {
		// Runs the call's function on the world itself instead of sending a request. An unknown
		// call name throws at at().
		Json reply;
		backEnd.Change([&](Tests::Online::World& world) {
			reply = Tests::Online::MarketCalls().at(call)(world, world.AccountNamed(account), body);
		});
		return reply;
	}
	// The parts are uploaded before the first is offered, because mp_sell_item names a part only
	// by its uid. The wear of 12.5 has an exact float value, so it can be compared with == after
	// the journey.
	void LucaSells(int count, int price) {
		Json items = Json::array();
		for (int i = 0; i < count; ++i) {
			const std::string uid = "di-luca-" + std::to_string(i);
			items.push_back({{"uid", uid},
							 {"part_id", Cylinder},
							 {"name", "Cilindro <b>di Luca"},
							 {"data", {{"uid", uid}, {"partId", Cylinder}, {"wear", 12.5}}}});
		}
		As(luca, "garage_sync_parts", {{"p_items", items}});
		for (const Json& item : items) As(luca, "mp_sell_item", {{"p_local_uid", item["uid"]}, {"p_price", price}});
	}

	const std::string luca = backEnd.AddAccount("luca@example.it", "segreta", "Luca", 1000);
};

} // namespace

TEST_F(MarketTest, WhatAnOpenReplacementNeedsIsNotSold) {
	SignInAndPlay();
	const AllodolaSim::SessionPtr workshop = AllodolaSim::WorkshopSession::Open();
	const ItemPtr cylinder = AddPart();
	workshop->StartReplacement("cilindro", {"cilindro"}, Cylinder, cylinder->uid);
	SellItemDialog::Show(cylinder);
	EXPECT_TRUE(game.Sees("Il pezzo serve alla sostituzione in corso"));
	EXPECT_FALSE(game.Sees("Certificazione del Maestro"));
	// The test's own pointer keeps the session alive, so the replacement can still be cancelled
	// below. Until then the storage tab must leave the part out even with no current session.
	AllodolaSim::WorkshopSession::SetCurrent(nullptr); // as after a restart
	MarketplaceUI::Open();
	game.Click("Scheda2");
	EXPECT_TRUE(AwaitText("Nessun pezzo vendibile"));
	game.Click("Chiudi");
	workshop->CancelReplacement();
	SellItemDialog::Show(cylinder);
	EXPECT_TRUE(game.Sees("Certificazione del Maestro"));

	game.Click("Pubblica");
	ASSERT_TRUE(AwaitText("in vendita a"));
	// The other order: the part is already listed when the replacement claims it, and then Luca
	// buys it. The first sync must leave it in the inventory, and only the one after the
	// cancellation takes it away.
	workshop->StartReplacement("cilindro", {"cilindro"}, Cylinder, cylinder->uid);
	As(luca, "mp_buy", {{"p_listing", As(luca, "mp_list", {})[0]["id"]}});
	const auto sync = [this] {
		bool done = false;
		CloudAuthScreen::I->Run(GarageCloudSync::SyncParts([&](const std::string&) { done = true; }));
		EXPECT_TRUE(Await([&] { return done; }));
	};
	sync();
	EXPECT_TRUE(Career().FindItem("mio"));
	workshop->CancelReplacement();
	sync();
	EXPECT_FALSE(Career().FindItem("mio"));
}

TEST_F(MarketTest, APartIsSoldFromTheInventory) {
	SignInAndPlay();
	SellItemDialog::Show(AddPart());
	ASSERT_TRUE(game.Sees("Certificazione del Maestro"));
	game.Click("Prezzo");
	// Empties the suggested price, up to six digits, so that publishing meets a field without a
	// price.
	for (int i = 0; i < 6; ++i) game.Key("backspace");
	game.Click("Pubblica");
	EXPECT_TRUE(game.Sees(NoPrice));
	game.Click("Prezzo");
	game.Type("100");
	// The refusal must leave the dialog open with its price, since the next click publishes for
	// the same 100 coins.
	backEnd.Fail("mp_sell_item", BackEnd::Fault::Refuse);
	game.Click("Pubblica");
	ASSERT_TRUE(AwaitText("Non pubblicato: "));
	game.Click("Pubblica");
	ASSERT_TRUE(AwaitText("in vendita a 100 monete"));

	const Json listings = As(luca, "mp_list", {{"p_mine", false}});
	ASSERT_EQ(listings.size(), 1u);
	As(luca, "mp_buy", {{"p_listing", listings[0]["id"]}});
	MarketplaceUI::Open();
	game.Click("Scheda2"); // brings the storage up to date
	ASSERT_TRUE(AwaitText("Venduti e consegnati: "));
	EXPECT_FALSE(Career().FindItem("mio"));
}

TEST_F(MarketTest, APartIsBoughtOnce) {
	LucaSells(1, 100);
	SignInAndPlay();
	// A wallet that is still migrating or has changes pending could move the balance later and
	// spoil the comparison with coins - 100.
	ASSERT_TRUE(Await([] { return CloudSession::WalletMigrated && CloudWallet::Pending() == 0; }));
	const int64_t coins = Coins();
	const int syncs = backEnd.Count("me_profile");
	CloudWallet::SyncNow();
	ASSERT_TRUE(Await([&] { return backEnd.Count("me_profile") > syncs; }));
	// At this rate the 5000 frames of an Await last 5000 / 6000 = 0.83 s of game time, so the
	// career's money has to follow from the purchase itself.
	game.SetFrameRate(6000); // the next regular sync is far away
	MarketplaceUI::Open();
	ASSERT_TRUE(AwaitText("di Luca"));
	EXPECT_TRUE(game.Sees("1 di 1 annuncio"));
	game.Click("Acquista");
	game.Click("Si");
	ASSERT_TRUE(AwaitText("Arrivati in magazzino: "));
	ASSERT_TRUE(AwaitText("Nessun annuncio: pubblica tu il primo"));
	ASSERT_TRUE(Career().FindItem("di-luca-0"));
	EXPECT_EQ(Career().FindItem("di-luca-0")->wear, 12.5f);
	EXPECT_EQ(Coins(), coins - 100);
	EXPECT_TRUE(Await([&] { return Career().money == coins - 100; }));
}

TEST_F(MarketTest, APartBoughtWithoutAReplyArrives) {
	LucaSells(1, 100);
	SignInAndPlay();
	MarketplaceUI::Open();
	ASSERT_TRUE(AwaitText("di Luca"));
	// The purchase takes place but its answer is lost. The screen can't tell how it ended, so the
	// reloaded list and the arriving part have to show it.
	backEnd.Fail("mp_buy", BackEnd::Fault::LoseReply);
	game.Click("Acquista");
	game.Click("Si");
	ASSERT_TRUE(AwaitText("Collegamento interrotto: guarda nell'elenco com'è andata."));
	ASSERT_TRUE(AwaitText("Nessun annuncio: pubblica tu il primo"));
	EXPECT_TRUE(Career().FindItem("di-luca-0"));
}

TEST_F(MarketTest, APartArrivesAlsoWhenTheMarketIsClosedMeanwhile) {
	LucaSells(1, 100);
	SignInAndPlay();
	MarketplaceUI::Open();
	ASSERT_TRUE(AwaitText("di Luca"));
	backEnd.Fail("mp_buy", BackEnd::Fault::Hold);
	game.Click("Acquista");
	game.Click("Si");
	game.Click("Chiudi");
	// Resuming before the request has arrived would test nothing, so the count must reach 1 while
	// the market is already closed.
	ASSERT_TRUE(Await([&] { return backEnd.Count("mp_buy") == 1; }));
	backEnd.Resume();
	ASSERT_TRUE(AwaitText("Arrivati in magazzino: "));
	EXPECT_TRUE(Career().FindItem("di-luca-0"));
}

TEST_F(MarketTest, APartOfTheStorageGoesOnSaleAndComesBack) {
	SignInAndPlay();
	AddPart();
	MarketplaceUI::Open();
	game.Click("Scheda2");
	ASSERT_TRUE(AwaitText("1 pezzi vendibili"));
	game.Click("Prezzo");
	game.Type("21");
	game.Click("Vendi");
	// 95% of 21 is 19.95, and the seller's share is cut to whole coins: 19.
	EXPECT_TRUE(game.Sees("ricevi il 95% (19)."));
	backEnd.Fail("mp_create_listing", BackEnd::Fault::LoseReply);
	game.Click("Si");
	ASSERT_TRUE(AwaitText("RITIRA ANNUNCIO"));
	game.Click("Ritira");
	game.Click("Si");
	ASSERT_TRUE(AwaitText("Non hai annunci attivi"));
	EXPECT_TRUE(Career().FindItem("mio"));
}

TEST_F(MarketTest, ListingsAreFiltered) {
	LucaSells(500, 10);
	SignInAndPlay();
	MarketplaceUI::Open();
	ASSERT_TRUE(AwaitText("500 di 500 annunci"));
	game.Click("Cat5");
	EXPECT_TRUE(game.Sees("0 di 500 annunci"));
	game.Click("Cat2");
	EXPECT_TRUE(game.Sees("500 di 500 annunci"));
	game.Click("Cerca");
	// The names contain the first word, apart from its case, but not the second: one matching word
	// is not enough.
	game.Type("LUCA zzz");
	EXPECT_TRUE(game.Sees("0 di 500 annunci"));
}

TEST_F(MarketTest, RepliesThatAreNoneLeaveTheScreenUsable) {
	SignInAndPlay();
	MarketplaceUI::Open();
	// A broken connection is shown as an error, whereas a reply that is no JSON or is empty counts
	// as a list without entries.
	for (const auto fault : {BackEnd::Fault::Cut, BackEnd::Fault::NoJson, BackEnd::Fault::Empty}) {
		backEnd.Fail("mp_list", fault);
		game.Click("Aggiorna");
		ASSERT_TRUE(Await([&] { return !game.Sees("Carico…"); }));
		EXPECT_TRUE(game.Sees(fault == BackEnd::Fault::Cut ? "Errore: rete" : "Nessun annuncio"));
	}
	game.Click("Chiudi");
	EXPECT_FALSE(game.Sees("MARKETPLACE"));
}

TEST(SellItemDialogTest, EstimatesByPriceWearAndWork) {
	struct Case {
		int price;
		float wear, work;
		int estimate;
	};
	// Wear takes its percentage off the price: 120 * (1 - 0.375) = 75. Half the work adds 60
	// whatever the price, hence 135, and 60 for a part worn to 100. Halves go to the even number,
	// 12.5 to 12 and 13.5 to 14, and the result is at least 1.
	for (const Case& at : std::initializer_list<Case>{{120, 0, 0, 120},
													  {120, 37.5f, 0, 75},
													  {120, 37.5f, 0.5f, 135},
													  {25, 50, 0, 12},
													  {27, 50, 0, 14},
													  {0, 0, 0, 1},
													  {90, 100, 0.5f, 60}}) {
		InventoryItem item;
		item.wear = at.wear;
		item.workFraction = at.work;
		PartData part;
		part.price = at.price;
		EXPECT_EQ(SellItemDialog::Estimate(&item, &part), at.estimate) << at.price << ' ' << at.wear;
	}
	// Rounded down in each case: 1234 * 0.95 = 1172.3 gives 1172, and a price of 1 leaves the
	// seller nothing.
	for (const auto& [price, share] : {std::pair(1, 0), {20, 19}, {21, 19}, {100, 95}, {101, 95}, {1234, 1172}})
		EXPECT_EQ(SellerShare(price), share);
}
