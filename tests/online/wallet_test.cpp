/*
 * Plays a career's money against a test back end and checks that the career and the account's
 * coins end up equal. Money moves through the save or is recorded in the wallet directly, while
 * the test edits the back end's world or makes named calls fail. Except where migration is tested,
 * each test signs in and waits for Settled() first, so that its sums start from an agreed balance.
 * A restart stands for a new run of the game, and Begin() or a sign-in must follow before anything
 * is paid.
 */
#include "data/career/career_file.h"
#include "data/career/save_slots.h"
#include "data/rules/rule_database.h"
#include "online/events/events_carousel.h"
#include "online/online_test.h"
#include "online/wallet/cloud_wallet.h"

using namespace Torvella;
using namespace Torvella::Cloud;
using Tests::BackEnd;

namespace {

class WalletTest : public Tests::OnlineTest {
protected:
	static SaveData& Career() { return *EncryptedLocalSaveManager::Current(); }
	// Both halves are needed: an empty queue doesn't show that the career has taken up the
	// account's balance, and equal sums may hold while an entry still waits for its answer.
	bool Settled() {
		return Await([&] { return CloudWallet::Pending() == 0 && Career().money == Coins(); });
	}
};

} // namespace

TEST_F(WalletTest, TheCareersMoneyBecomesCoinsOnce) {
	backEnd.Change([&](Tests::Online::World& world) { world.AccountNamed(marco).migrated = false; });
	Career().money = 1000;
	SignInAndPlay();
	// Spent without waiting for Settled(), so it may overlap the migration. The sum must be 1300;
	// if the 800 left were migrated and the 200 then charged as well, it would be 1100.
	Career().TrySpend(200, "marmitta");
	ASSERT_TRUE(Settled());
	EXPECT_EQ(Coins(), 500 + 1000 - 200);
	EXPECT_EQ(backEnd.Count("wallet_migrate"), 1);
}

TEST_F(WalletTest, WhatIsSpentOfflineIsPaidLater) {
	SignInAndPlay();
	ASSERT_TRUE(Settled());
	CloudSession::Offline = true;
	Career().TrySpend(120, "candela");
	game.Seconds(15);
	EXPECT_EQ(Coins(), 500);
	game.Restart("");
	// Read before Begin(), so the one entry can only come from what the last run stored.
	EXPECT_EQ(CloudWallet::Pending(), 1) << "kept from run to run";
	CloudAuthScreen::Begin();
	ASSERT_TRUE(Settled());
	EXPECT_EQ(Coins(), 380);
}

TEST_F(WalletTest, WhatWasEarnedMeanwhileIsThereAtTheStart) {
	SignInAndPlay();
	ASSERT_TRUE(Settled());
	// The account goes to 580 while the career settled at 500; Settled() below holds only once the
	// career has taken up the 80.
	backEnd.Change([&](Tests::Online::World& world) { world.AccountNamed(marco).credits += 80; });
	game.Restart("");
	game.SetFrameRate(100'000); // no later sync falls due
	CloudAuthScreen::Begin();
	EXPECT_TRUE(Settled());
}

TEST_F(WalletTest, TheOfflineGameEndsWithTheFault) {
	SignInAndPlay();
	ASSERT_TRUE(Settled());
	game.Restart("");
	backEnd.Fail("app_config", BackEnd::Fault::Cut);
	CloudAuthScreen::Begin();
	ASSERT_TRUE(Await([] { return CloudAuthScreen::Ready && CloudSession::Offline; }));
	Career().TrySpend(120, "candela");
	// The retry after 31 seconds meets this fault and the game stays offline. Nothing lifts the
	// fault by hand: the test counts on it being spent by then, so that the next retry pays the
	// 120.
	backEnd.Fail("token", BackEnd::Fault::Cut);
	game.Seconds(31);
	ASSERT_TRUE(Await([&] { return backEnd.Count("token") > 0; }));
	EXPECT_TRUE(CloudSession::Offline);
	game.Seconds(31);
	EXPECT_TRUE(Settled());
	EXPECT_EQ(Coins(), 380);
}

TEST_F(WalletTest, WhoStartedWithoutALineIsCheckedWhenItIsBack) {
	SignInAndPlay();
	ASSERT_TRUE(Settled());
	game.Restart("");
	backEnd.Fail("app_config", BackEnd::Fault::Cut);
	// The start can't read this, as its app_config call is cut. The check therefore comes with the
	// first retry, and the 120 must stay unpaid until 41 is asked for again.
	backEnd.Change([](Tests::Online::World& world) { world.config["min_version_code"] = 42; });
	CloudAuthScreen::Begin();
	ASSERT_TRUE(Await([] { return CloudAuthScreen::Ready && CloudSession::Offline; }));
	Career().TrySpend(120, "candela");
	game.Seconds(31);
	EXPECT_TRUE(AwaitText("AGGIORNAMENTO OBBLIGATORIO"));
	EventsCarouselUI::Open();
	EXPECT_TRUE(AwaitText("Nessuna rete: riprova quando sei connesso.")) << "no screen is a way round it";
	EXPECT_TRUE(CloudSession::Offline);
	EXPECT_EQ(Coins(), 500);
	backEnd.Change([](Tests::Online::World& world) { world.config["min_version_code"] = 41; });
	game.Seconds(31);
	EXPECT_TRUE(Settled());
	EXPECT_EQ(Coins(), 380);
}

TEST_F(WalletTest, WhoseSessionHasEndedIsToldOnceAndNothingIsLost) {
	// Both rounds use the same account, so the balance is read afresh in each: 500 falls to 490,
	// then 490 to 480.
	for (const bool offline : {false, true}) {
		SCOPED_TRACE(offline);
		SignInAndPlay();
		ASSERT_TRUE(Settled());
		if (offline) {
			game.Restart("");
			backEnd.Fail("app_config", BackEnd::Fault::Cut);
			CloudAuthScreen::Begin();
			ASSERT_TRUE(Await([] { return CloudAuthScreen::Ready && CloudSession::Offline; }));
		}
		const int64_t before = Coins();
		// With the refresh tokens gone too, the session can't be renewed and only a new sign-in
		// helps.
		backEnd.Change([](Tests::Online::World& world) {
			world.sessions.clear();
			world.refreshTokens.clear();
		});
		Career().TrySpend(10, "candela");
		// After an offline start the lost session shows only when the next retry is due.
		if (offline) game.Seconds(31);
		ASSERT_TRUE(AwaitText("sessione scaduta: riavvia il gioco e accedi"));
		// Taken once the message is up: from here a save and two minutes of play may not ask for
		// another token, nor may the parts be offered before he signs in.
		const int renewals = backEnd.Count("token"), offers = backEnd.Count("garage_sync_parts");
		SaveGameSystem::Save(false, "");
		game.Seconds(120);
		EXPECT_FALSE(game.Sees("sessione scaduta"));
		EXPECT_EQ(backEnd.Count("token"), renewals);

		game.Restart("");
		CloudAuthScreen::Begin();
		ASSERT_TRUE(AwaitText("sessione scaduta"));
		EXPECT_FALSE(game.Sees("riavvia")) << "he has only to sign in";
		EXPECT_EQ(backEnd.Count("garage_sync_parts"), offers) << "it would be refused at every save";
		SignInAndPlay();
		ASSERT_TRUE(Settled());
		EXPECT_EQ(Coins(), before - 10);
		game.Restart("");
		CloudSession::SignOut();
	}
}

TEST_F(WalletTest, ASessionThatEndsBeforeItsTimeIsRenewed) {
	SignInAndPlay();
	ASSERT_TRUE(Settled());
	// The refresh tokens stay, so the game can renew the session by itself and still pay: 500 -
	// 120 = 380.
	backEnd.Change([](Tests::Online::World& world) { world.sessions.clear(); });
	Career().TrySpend(120, "candela");
	EXPECT_TRUE(Settled());
	EXPECT_EQ(Coins(), 380);
}

TEST_F(WalletTest, ACareerBegunOfflineHasItsBudget) {
	const auto moneyOfANewCareer = [] {
		SaveGameSystem::NewCareer(2, 1500, "50", false, RealismLevel::Simulazione, AllodolaSimDatabase::Load());
		return Career().money;
	};
	SignInAndPlay();
	ASSERT_TRUE(Settled());
	EXPECT_EQ(moneyOfANewCareer(), 500);
	// With zero credits, a career that took its money from the account even when offline would
	// begin with nothing instead of its 1500.
	CloudSession::Credits = 0; // not read yet
	CloudSession::Offline = true;
	EXPECT_EQ(moneyOfANewCareer(), 1500);
}

TEST_F(WalletTest, ACareerBegunBeforeItsWalletFillsIt) {
	backEnd.Change([&](Tests::Online::World& world) { world.AccountNamed(marco).migrated = false; });
	backEnd.Fail("wallet_migrate", BackEnd::Fault::Cut);
	SignInAndPlay();
	// Waits until the cut attempt has been made, so that the new career begins between it and the
	// next one. The sum then holds the new 1500 and nothing of the career before.
	ASSERT_TRUE(Await([&] { return backEnd.Count("wallet_migrate") == 1; }));
	SaveGameSystem::NewCareer(1, 1500, "50", false, RealismLevel::Simulazione, AllodolaSimDatabase::Load());
	EXPECT_TRUE(Settled());
	EXPECT_EQ(Coins(), 500 + 1500);
}

TEST_F(WalletTest, NoCoinIsMadeOrLostByABadConnection) {
	SignInAndPlay();
	ASSERT_TRUE(Settled());
	int64_t expected = 500;
	for (const uint32_t seed : {1u, 2u, 3u}) {
		backEnd.FailAtRandom(seed, 0.4);
		for (int i = 0; i < 20; ++i) {
			// Prices run from 1 to 7 and begin again, 77 in 20 rounds. If every spend goes
			// through, a seed adds 200 - 77 = 123.
			const int price = 1 + i % 7;
			Career().Earn(10, "gara");
			// Only a spend that the career accepted is counted, since a refused one must not reach
			// the account either.
			expected += 10 - (Career().TrySpend(price, "olio") ? price : 0);
			game.Frames(20);
			std::this_thread::sleep_for(std::chrono::milliseconds(2));
		}
		backEnd.Resume();
		CloudWallet::SyncNow();
		ASSERT_TRUE(Settled());
		EXPECT_EQ(Coins(), expected);
	}
}

TEST_F(WalletTest, TheBackEndDecides) {
	SignInAndPlay();
	ASSERT_TRUE(Settled());
	CloudWallet::Record(-900, "troppo caro");
	CloudWallet::ClaimDaily();
	CloudWallet::ClaimDaily();
	// The refused 900 and one bonus are waiting; the second claim adds nothing. The final 600 is
	// 500 plus a bonus of 100, with the 900 given back to the career.
	EXPECT_EQ(CloudWallet::Pending(), 2) << "one bonus";
	ASSERT_TRUE(AwaitText("1 operazione/i non accettata/e"));
	ASSERT_TRUE(Settled());
	EXPECT_EQ(Coins(), 600);
}

TEST_F(WalletTest, RepliesThatAreNoneLeaveTheMoneyAlone) {
	SignInAndPlay();
	ASSERT_TRUE(Settled());
	for (const auto fault : {BackEnd::Fault::Empty, BackEnd::Fault::NoJson, BackEnd::Fault::Refuse}) {
		backEnd.Fail("wallet_apply", fault);
		backEnd.Fail("me_profile", fault);
		// Noted before the earning, so that the wait below ends on a profile call made under this
		// fault. The five frames after it let the game take in the bad reply before the money is
		// compared.
		const int before = backEnd.Count("me_profile");
		Career().Earn(1, "resto");
		const int money = Career().money;
		ASSERT_TRUE(Await([&] { return backEnd.Count("me_profile") > before; }));
		game.Frames(5);
		EXPECT_EQ(Career().money, money);
		CloudWallet::SyncNow();
		ASSERT_TRUE(Settled());
	}
}

TEST_F(WalletTest, CoinsOfOneAccountAreNotPaidToTheNext) {
	const std::string luca = backEnd.AddAccount("luca@example.it", "segreta", "Luca", 50);
	// Already migrated, so the money in the career isn't added to his 50 coins.
	backEnd.Change([&](Tests::Online::World& world) { world.AccountNamed(luca).migrated = true; });
	SignInAndPlay();
	ASSERT_TRUE(Settled());
	CloudSession::Offline = true;
	// Left unpaid under Marco's account. Luca must see 50 and an empty queue, not 120, and Marco's
	// next sign-in must still bring 570.
	Career().Earn(70, "gara");
	CloudSession::SignOut();
	game.Restart("");
	SignIn("luca@example.it");
	ASSERT_TRUE(Await([&] { return CloudAuthScreen::Ready && Career().money == 50; }));
	EXPECT_EQ(CloudWallet::Pending(), 0);
	CloudSession::SignOut();
	game.Restart("");
	SignInAndPlay();
	ASSERT_TRUE(Settled());
	EXPECT_EQ(Coins(), 570);
}
