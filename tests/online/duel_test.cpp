/*
 * Plays duels through the lobby's screens as Marco, while Luca, his opponent, acts by direct calls
 * on the back end's world. A duel runs from creating a room, which takes the stake, through
 * joining and racing to submitting a time, and it closes once both times are in. DuelContext links
 * lobby and race: it holds the pending duel as static state that the race entry and the finish
 * both consult. Faults are armed just before the click or finish whose call they should hit.
 */
#include "data/career/career_file.h"
#include "engine/core/node.h"
#include "engine/core/text.h"
#include "online/challenges/duel_context.h"
#include "online/challenges/lobby.h"
#include "online/online_test.h"
#include "racing/race/start/race_entry.h"
#include "simulation/engine/build_factory.h"
#include "workshop_rules/economy/engine_rack.h"

using namespace Torvella;
using namespace Torvella::Cloud;
using Tests::Online::Json;

namespace {

class DuelTest : public Tests::OnlineTest {
protected:
	// The prefix picks the table: duel_join is looked up among the duel calls, garage_sync_parts
	// among the market calls. The call runs inside Change on the server's data, so Luca needs no
	// game or sign-in of his own.
	Json As(const std::string& account, const std::string& call, const Json& body) {
		Json reply;
		backEnd.Change([&](Tests::Online::World& world) {
			const auto& calls = call.starts_with("duel_") ? Tests::Online::DuelCalls() : Tests::Online::MarketCalls();
			reply = calls.at(call)(world, world.AccountNamed(account), body);
		});
		return reply;
	}
	void Finish(const std::string& race, float time) { DuelContext::Finish(*CloudAuthScreen::I, race, time); }
	int64_t AllCoins() {
		int64_t coins = 0;
		backEnd.Change([&](Tests::Online::World& world) { coins = world.AllCoins(); });
		return coins;
	}

	// The base class is built before this member, so backEnd exists by now and Luca's account,
	// with 1000 coins, is there before a test body runs.
	const std::string luca = backEnd.AddAccount("luca@example.it", "segreta", "Luca", 1000);
};

} // namespace

TEST_F(DuelTest, TwoPlayersRaceForCoins) {
	SignInAndPlay();
	game.Seconds(1);
	LiveRoomLobbyUI::Open();
	ASSERT_TRUE(AwaitText("Nessuna stanza aperta"));
	game.Click("Tipo"); // All-In
	const int64_t before = Coins();
	game.Click("Crea");
	EXPECT_TRUE(game.Sees("Ti vengono scalate 100 monete"));
	game.Click("Si");
	ASSERT_TRUE(AwaitText("ANNULLA (rimborso)"));
	// The stake leaves when the room is created, before an opponent has joined.
	EXPECT_EQ(Coins(), before - 100);

	// Marco's room is the sole one, so index 0 is his. Joining needs the code and the displacement
	// class, both copied from the room.
	const Json room = As(luca, "duel_lobby", {})[0];
	As(luca, "duel_join", {{"p_code", room["room_code"]}, {"p_class", room["displacement_class"]}});
	game.Click("Aggiorna");
	ASSERT_TRUE(AwaitText("CORRI ORA"));
	game.Click("Corri");
	EXPECT_FALSE(game.Sees("SFIDE CLANDESTINE"));
	ASSERT_TRUE(DuelContext::Active());

	Finish("race_amalfi", 10);
	EXPECT_TRUE(DuelContext::Active()) << "another race leaves it pending";
	// Two faults wait for the same call, so the time has to be sent again after each. The second
	// loses the reply, which means a repeated submission must not count as a second result.
	backEnd.Fail("duel_submit", Tests::BackEnd::Fault::Cut);
	backEnd.Fail("duel_submit", Tests::BackEnd::Fault::LoseReply);
	Finish("race_drag400", 31.25f);
	ASSERT_TRUE(AwaitText("senza rete il tempo non parte"));
	// The resend waits on game time, so the test moves the clock by eleven seconds for each new
	// attempt instead of clicking anything.
	game.Seconds(11);
	ASSERT_TRUE(Await([&] { return backEnd.Count("duel_submit") == 2; }));
	game.Seconds(11);
	ASSERT_TRUE(AwaitText("tempo 31,250 s inviato, aspettiamo l'avversario."));
	// Luca's time is the second one, so the room closes at once. His 33 s lose to Marco's 31.25 s.
	EXPECT_EQ(As(luca, "duel_submit", {{"p_room", room["id"]}, {"p_time", 33}})["status"], "chiusa");
	// Marco paid 100 and receives 180 of the 200 staked: before - 100 + 180 = before + 80.
	EXPECT_EQ(Coins(), before + 80);
	LiveRoomLobbyUI::Open();
	EXPECT_TRUE(AwaitText("Marco vs Luca · VINCE Marco (180 monete)"));
}

TEST_F(DuelTest, ARoomIsJoinedByItsCodeOrCancelled) {
	SignInAndPlay();
	LiveRoomLobbyUI::Open();
	// The reply to the creation is lost, yet the lobby must still find the room and offer to
	// cancel it, or the stake would be stuck.
	backEnd.Fail("duel_create", Tests::BackEnd::Fault::LoseReply);
	game.Click("Crea");
	game.Click("Si");
	ASSERT_TRUE(AwaitText("ANNULLA (rimborso)"));
	game.Click("Annulla");
	game.Click("Si");
	ASSERT_TRUE(AwaitText("Stanza annullata, puntata restituita."));

	// Luca's room takes Marco's own class, so that the class cannot be what keeps Marco out when
	// he types the code.
	const Json room = As(luca, "duel_create",
						 {{"p_class", LiveRoomLobbyUI::MyClass()}, {"p_track", "ss163"}, {"p_stake_kind", "standard"}});
	game.Click("Codice");
	game.Type(room["room_code"].get<std::string>());
	game.Click("Entra");
	EXPECT_TRUE(AwaitText("CORRI ORA"));
}

TEST_F(DuelTest, ACodeAsksWhatItsRoomCosts) {
	SignInAndPlay();
	LiveRoomLobbyUI::Open();
	ASSERT_TRUE(AwaitText("Nessuna stanza aperta"));
	const Json room =
		As(luca, "duel_create",
		   {{"p_class", LiveRoomLobbyUI::MyClass()}, {"p_track", "drag400"}, {"p_stake_kind", "all_in_100"}});
	const int64_t before = Coins();
	game.Click("Codice");
	// The code is typed in lower case, so entering it must not depend on capitals.
	game.Type(Engine::Lower(room["room_code"].get<std::string>()));
	// Before asking for money the lobby looks up the room's stake. When that lookup fails, entry
	// is refused with the reason and nothing is charged.
	for (const auto& [fault, reason] : {std::pair(Tests::BackEnd::Fault::Cut, "rete"),
										{Tests::BackEnd::Fault::Empty, "risposta del server non leggibile"},
										{Tests::BackEnd::Fault::NoJson, "risposta del server non leggibile"}}) {
		backEnd.Fail("duel_lobby", fault);
		game.Click("Entra");
		ASSERT_TRUE(AwaitText(std::string("Non entrato: ") + reason));
		// Empty and NoJson give the same text, so a notice still on screen from one attempt would
		// satisfy the wait of the next.
		game.Seconds(6);
	}
	game.Click("Entra");
	ASSERT_TRUE(AwaitText("Ti vengono scalate 100 monete. "));
	// The price is on screen but not yet confirmed, so the coins are untouched; Si takes the 100.
	EXPECT_EQ(Coins(), before);
	game.Click("Si");
	ASSERT_TRUE(AwaitText("CORRI ORA"));
	EXPECT_EQ(Coins(), before - 100);
}

TEST_F(DuelTest, ThePalioHandsTheLosersEngineOver) {
	SignInAndPlay();
	SaveData& career = *EncryptedLocalSaveManager::Current();
	std::string reason;
	// The engine taken off this scooter is what Marco can stake: a palio is played for a racked
	// engine instead of coins.
	const EngineBlockPtr own =
		EngineRack::Unmount(career, career.CreateVehicle("allodola_ru3", 90, 4), "Da gara", reason);
	// The braces make an array of one object. Reporting a part with block di-luca is what gives
	// Luca an engine to stake.
	const Json engine{{{"uid", "cil"}, {"part_id", "cil_polinighisa102"}, {"block", "di-luca"}}};
	As(luca, "garage_sync_parts", {{"p_items", engine}});
	// Runs one whole palio in which Luca has 30 s, so a time below 30 wins for Marco and one above
	// loses. Its ASSERTs leave just the lambda, hence the ASSERT_NO_FATAL_FAILURE around both
	// calls.
	const auto ride = [&](float time) {
		LiveRoomLobbyUI::Open();
		game.Click("Tipo");
		game.Click("Tipo");
		EXPECT_TRUE(game.Sees("In palio: "));
		game.Click("Crea");
		game.Click("Si");
		ASSERT_TRUE(AwaitText("ANNULLA (rimborso)"));
		// Closed rooms stay in the list, so on the second ride the new room is the last one, not
		// the first.
		const Json room = As(luca, "duel_lobby", {}).back();
		As(luca, "duel_join",
		   {{"p_code", room["room_code"]}, {"p_class", room["displacement_class"]}, {"p_block", "di-luca"}});
		As(luca, "duel_submit", {{"p_room", room["id"]}, {"p_time", 30}});
		game.Click("Aggiorna");
		ASSERT_TRUE(AwaitText("CORRI ORA"));
		game.Click("Corri");
		Finish("race_drag400", time);
		ASSERT_TRUE(Await([&] { // the notice may still be the last ride's
			const Json rooms = As(luca, "duel_lobby", {});
			return std::ranges::any_of(
				rooms, [&](const Json& one) { return one["id"] == room["id"] && one["status"] == "chiusa"; });
		}));
		ASSERT_TRUE(AwaitText(" chiusa: guarda il risultato nella lobby."));
		LiveRoomLobbyUI::Open(); // to see who has won
	};
	ASSERT_NO_FATAL_FAILURE(ride(29));
	// The won engine arrives under its old uid with acq_ in front, di-luca becoming acq_di-luca,
	// while its part keeps the uid cil.
	ASSERT_TRUE(Await([&] { return bool(career.FindBlock("acq_di-luca")); }));
	EXPECT_THAT(career.FindBlock("acq_di-luca")->itemUids, testing::ElementsAre("cil"));
	EXPECT_TRUE(career.FindBlock(own->uid));
	const EngineBlockPtr won = career.FindBlock("acq_di-luca");
	const OwnedVehiclePtr scooter = career.CreateVehicle("allodola_ru3", 90, 4);
	// Mounting the won engine takes it off the rack and puts the scooter's former one there. Once
	// that is dissolved, Marco's own engine is again the one left to stake, and losing it must
	// empty the rack.
	EXPECT_TRUE(EngineRack::Mount(career, scooter, won, reason)) << reason;
	EngineRack::Dissolve(career, career.engineRack.back()); // what it had before

	// Luca lost his engine in the first ride, so he reports another part under the same block to
	// have a stake again.
	As(luca, "garage_sync_parts", {{"p_items", {{{"uid", "altro"}, {"block", "di-luca"}}}}});
	ASSERT_NO_FATAL_FAILURE(ride(31));
	EXPECT_TRUE(Await([&] { return !career.FindBlock(own->uid); }));
	EXPECT_TRUE(career.engineRack.empty());
}

TEST_F(DuelTest, ADuelCostsAndPaysNothingInTheRaceItself) {
	std::string said;
	const AllodolaSim::RaceNotice say = [&](const std::string& text, float) { said = text; };
	SaveData& career = *EncryptedLocalSaveManager::Current();
	const auto scooter = AllodolaBuildFactory::PlayerAllodola(career);
	const int money = career.money;
	// Setting both fields by hand makes a duel pending without a lobby or back end. It stays
	// pending for the rest of the test.
	DuelContext::RoomId = "una";
	DuelContext::RaceId = "race_drag400";
	const auto entry =
		AllodolaSim::RaceEntry::Enter(*AllodolaSimDatabase::Load(), "race_drag400", career, scooter.get(), say);
	EXPECT_EQ(entry.race->id, "race_drag400");
	EXPECT_TRUE(entry.race->riskFree);
	EXPECT_EQ(career.money, money);
	EXPECT_EQ(said, "Sfida: vale questo tempo, senza iscrizione né premio di gara");

	// The pending duel's race admits this chassis, while for race_circuito, which is not the
	// duel's, Enter returns some other race.
	scooter->prototypeChassis = true; // races only against other players
	const auto raceOf = [&](const char* id) {
		return AllodolaSim::RaceEntry::Enter(*AllodolaSimDatabase::Load(), id, career, scooter.get(), say).race->id;
	};
	EXPECT_EQ(raceOf("race_drag400"), "race_drag400");
	EXPECT_NE(raceOf("race_circuito"), "race_circuito");
}

TEST(LobbyTest, ClassesByDisplacement) {
	// The bounds are inclusive: 55 is still class 50 and 55.5 already 130; 215 is still 210 and
	// 216 already 250. A displacement of 0 has no class and gives a question mark.
	for (const auto& [cc, name] : {std::pair(0.0f, "?"), {55, "50"}, {55.5f, "130"}, {215, "210"}, {216, "250"}})
		EXPECT_EQ(LiveRoomLobbyUI::ClassFor(cc), name);
}
