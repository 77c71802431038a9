// A duel for coins between two players, each at his own machine: from the lobby to the strip and back.

#include "data/career/career_file.h"
#include "data/career/workshop_file.h"
#include "engine/core/scenes.h"
#include "engine/input/devices.h"
#include "online/challenges/duel_context.h"
#include "online/online_test.h"
#include "online/wallet/cloud_wallet.h"
#include "simulation/engine/build_factory.h"
#include "support/rider.h"
#include "ui_input/transitions/scene_transition.h"
#include "workshop_rules/session/workshop_session.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using namespace Torvella::Cloud;
using Tests::Rider;
using Tests::Online::Json;

namespace {

// Both players share one driver and one back end. RestartAs changes whose data the game runs on,
// while the room and the accounts live on in the back end between the two.
class DuelPlay : public Tests::OnlineTest {
protected:
	DuelPlay() {
		// Luca's account already exists here, because members are initialised before the
		// constructor's body. Marked as migrated, it stays at 1000 and takes nothing from his
		// career.
		backEnd.Change([&](Tests::Online::World& world) { world.AccountNamed(luca).migrated = true; });
	}
	/// In the garage, with a tuned scooter and the account signed in.
	void SitDown(const std::string& player) {
		game.RestartAs(player, WorkshopSaveSystem::WorkshopScene);
		game.Seconds(1);
		WorkshopSession& session = *WorkshopSession::Current();
		session.ApplyLevelPreset(*session.db->Level(3));
		// The scooter is tuned in the workshop, but the lobby is reached from the hub, so the game
		// starts again there before signing in.
		game.Restart(SceneTransitionManager::HubScene);
		SignIn(player + "@example.it");
		ASSERT_TRUE(Await([] { return CloudAuthScreen::Ready; }));
		game.Seconds(1);
	}
	bool Arrives(std::string_view scene) {
		return game.Wait([&] { return Engine::Scenes::ActiveName() == scene; }, 5);
	}
	void GoToTheStrip() {
		game.Click("Sfide");
		ASSERT_TRUE(AwaitText("CORRI ORA"));
		// Read when the stake is already paid and the race not yet begun, so that the race itself
		// must leave this sum unchanged.
		money = EncryptedLocalSaveManager::Current()->money;
		game.Click("Corri");
	}
	int64_t CoinsOf(const std::string& account) {
		int64_t credits = 0;
		// Change serves as a read here: the credits are copied out while the world is at hand.
		backEnd.Change([&](Tests::Online::World& world) { credits = world.AccountNamed(account).credits; });
		return credits;
	}

	const std::string luca = backEnd.AddAccount("luca@example.it", "segreta", "Luca", 1000);
	int money = 0; // before the race
};

} // namespace

TEST_F(DuelPlay, IsRiddenAndPaid) {
	ASSERT_NO_FATAL_FAILURE(SitDown("marco"));
	game.Click("Sfide");
	ASSERT_TRUE(AwaitText("Nessuna stanza aperta"));
	game.Click("Tipo"); // All-In
	game.Click("Crea");
	game.Click("Si");
	ASSERT_TRUE(AwaitText("ANNULLA (rimborso)"));

	ASSERT_NO_FATAL_FAILURE(SitDown("luca"));
	game.Click("Sfide");
	ASSERT_TRUE(AwaitText("ENTRA (100)"));
	game.Click("ENTRA (100)");
	game.Click("Si");
	ASSERT_TRUE(AwaitText("CORRI ORA"));
	game.Click("Chiudi");
	// The stake of 100 has left the career too; waiting for it keeps GoToTheStrip from noting the
	// sum too early.
	ASSERT_TRUE(Await([&] { return EncryptedLocalSaveManager::Current()->money == 900; }));
	ASSERT_NO_FATAL_FAILURE(GoToTheStrip());
	ASSERT_TRUE(Arrives(WorkshopSaveSystem::RaceScene));
	game.Seconds(1);
	game.Click("PARTI SUBITO");
	Rider rider(game);
	ASSERT_TRUE(rider.RideToTheEnd(60));
	EXPECT_FALSE(game.Sees("Premio: "));
	ASSERT_TRUE(AwaitText("s inviato, aspettiamo l'avversario."));
	EXPECT_EQ(EncryptedLocalSaveManager::Current()->money, money) << "neither fee nor prize: the room pays";

	// Marco works on his engine, which has no certificate then: he may practise, and his run still waits for him.
	game.RestartAs("marco", SceneTransitionManager::HubScene);
	ASSERT_TRUE(Await([] { return CloudAuthScreen::Ready; }));
	const OwnedVehiclePtr scooter = AllodolaBuildFactory::PlayerAllodola(*EncryptedLocalSaveManager::Current());
	// Changes the engine so that it may not race officially; set back further down, before the run
	// that is meant to count.
	scooter->crankcaseBored = true;
	ASSERT_NO_FATAL_FAILURE(GoToTheStrip());
	ASSERT_TRUE(game.WaitFor("GARA UFFICIALE NON AMMESSA"));
	game.Click("GuidaLibera");
	ASSERT_TRUE(Arrives(WorkshopSaveSystem::RaceScene));
	game.Seconds(1);
	game.Key("escape");
	game.Key("escape");
	ASSERT_TRUE(Arrives(WorkshopSaveSystem::WorkshopScene));
	// Practice must not use up his run, or he couldn't go to the strip again below.
	EXPECT_TRUE(DuelContext::Active());

	// He leaves before the green: his time doesn't count.
	scooter->crankcaseBored = false;
	Engine::Scenes::LoadNow(SceneTransitionManager::HubScene);
	game.Seconds(1);
	ASSERT_NO_FATAL_FAILURE(GoToTheStrip());
	ASSERT_TRUE(Arrives(WorkshopSaveSystem::RaceScene));
	game.Seconds(1);
	game.Click("PARTI SUBITO");
	// He puts it in gear with the clutch held, lets go and opens the throttle at once instead of
	// waiting for the light, which makes the start false.
	Engine::Input::Feed::Key("leftShift", true);
	game.Seconds(0.3);
	game.Key("e");
	Engine::Input::Feed::Key("leftShift", false);
	game.HoldKey("w", 3);
	ASSERT_TRUE(rider.RideToTheEnd(60));
	EXPECT_TRUE(game.Sees("LUCE ROSSA"));
	EXPECT_TRUE(game.Sees("nessun tempo inviato (gara non conclusa o non valida)."));
	// The one time sent is Luca's; Marco's ride to the end adds none.
	EXPECT_EQ(backEnd.Count("duel_submit"), 1);

	backEnd.Change([&](Tests::Online::World& world) {
		// Moves the world's clock on by the life of a room. The lobby call made in Luca's name
		// then lets the back end settle the expired room before the coins are read.
		world.skipped += Tests::Online::World::RoomSeconds;
		Tests::Online::DuelCalls().at("duel_lobby")(world, world.AccountNamed(luca), {});
	});
	// Both staked 100 and only Luca has a valid time, so he gets the prize of 180 and ends with
	// 1080, while Marco is left with 400.
	EXPECT_EQ(CoinsOf(luca), 1000 - 100 + 180);
	EXPECT_EQ(CoinsOf(marco), 500 - 100);
}
