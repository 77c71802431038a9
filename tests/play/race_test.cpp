// Races from end to end: chosen in the workshop, ridden with keys, pad or fingers, and back with result and prize.

#include <gmock/gmock.h>

#include "advisor/notice_log.h"
#include "data/career/workshop_file.h"
#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "engine/input/devices.h"
#include "racing/race/race_results.h"
#include "support/rider.h"
#include "ui_input/transitions/scene_transition.h"
#include "workshop_rules/master/homologation.h"
#include "workshop_rules/session/workshop_session.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using testing::HasSubstr, testing::StartsWith;
using Tests::Hand, Tests::Rider;

namespace {

// Every test here runs once per Hand. The members are built in the order they are declared, game
// first because rider is built on it, and the constructor's body comes after both.
class RacePlay : public testing::TestWithParam<Hand> {
protected:
	/// With a tuned and homologated scooter, so that there is a prize to bring home.
	RacePlay() {
		// The next lines use the current session without a check, so the workshop has to be up and
		// running before them.
		game.Seconds(1);
		WorkshopSession& session = *WorkshopSession::Current();
		session.ApplyLevelPreset(*session.db->Level(3));
		Homologation::TryIssue(*session.save, session.vehicle.get(), session.state.get());
		// Read after the preset and the homologation, so whatever those do to the purse stays out
		// of the balance that ComeHome checks.
		money = session.save->money;
	}

	void Press(std::string_view what) { game.Press(what, GetParam()); }
	// Leaves the race scene loaded. An ASSERT in a helper ends the helper but not the test, which
	// is why the tests wrap this call in ASSERT_NO_FATAL_FAILURE.
	void GoRace(std::string_view button) {
		GetParam() == Hand::Pad ? game.Pad("select") : Press("GARE");
		Press(button);
		if (game.Arrives(WorkshopSaveSystem::RaceScene)) return;
		Press(button); // the master had a word to say first
		ASSERT_TRUE(game.Arrives(WorkshopSaveSystem::RaceScene)) << MaestroAdviceCenter::Latest();
	}
	/// From the results to the workshop, which has the race in its books.
	void ComeHome() {
		// Position counts from 1, but place is an index from 0: the winner has place 0, takes
		// prizes[0] and is written down as "1° posto" below.
		const int place = int(RaceResults::Position(*Rider::Race().Player(), Rider::Race().riders)) - 1;
		// A pointer of its own, because name and fee are still read when the race scene has been
		// left.
		const RacePtr race = Rider::Race().race;
		// The table may be shorter than the field: whoever finishes behind its last entry gets 0,
		// and then the results must show no prize line.
		const int prize = place < int(race->prizes.size()) ? race->prizes[size_t(place)] : 0;
		EXPECT_EQ(game.Sees("Premio: " + std::to_string(prize) + " €"), prize > 0);
		game.Seconds(1.1); // until the results take a press
		if (GetParam() == Hand::Pad) {
			const auto& scooter = *Rider::Race().Player()->dyn;
			game.Pad("buttonEast"); // on the road it shifts down
			// The same button has two meanings. The second press can lead home only when the
			// scooter has slowed to under 1 m/s and the road no longer claims it.
			ASSERT_TRUE(game.Wait([&] { return scooter.speedMs < 1; }));
			game.Frames(2);
			game.Pad("buttonEast");
		} else {
			Press("OfficinaRisultati");
		}
		ASSERT_TRUE(game.Arrives(WorkshopSaveSystem::WorkshopScene));
		EXPECT_THAT(WorkshopSaveSystem::Sim()->lastRaceResult,
					StartsWith(race->name + ": " + std::to_string(place + 1) + "° posto"));
		EXPECT_EQ(WorkshopSaveSystem::Sim()->vehicles.front()->racesRun, 1);
		// The whole trip in one sum: with a fee of 120 and a prize of 900 the purse has to be 780
		// fuller than before.
		EXPECT_EQ(WorkshopSession::Current()->save->money, money - race->entryFee + prize);
	}

	Tests::Driver game{WorkshopSaveSystem::WorkshopScene, {.pictures = false}};
	Rider rider{game, GetParam()};
	int money = 0;
};

} // namespace

TEST_P(RacePlay, WinsTheDragRace) {
	ASSERT_NO_FATAL_FAILURE(GoRace("Drag400"));
	EXPECT_TRUE(game.Sees("ASSETTO & PRESSIONE GOMME"));
	// This run starts with Enter instead of the button, while a pad is at hand that nobody
	// presses.
	if (GetParam() == Hand::Mouse) {
		game.ThePad(); // lies there
		game.Frames(2);
		game.Key("enter");
	} else {
		Press("PARTI SUBITO");
	}
	ASSERT_TRUE(rider.RideToTheEnd(60));
	EXPECT_TRUE(game.Sees("1. Tu   RT "));
	ComeHome();
}

TEST_P(RacePlay, ClimbsTheTownCircuit) {
	rider.reactionS = 0.25f;
	ASSERT_NO_FATAL_FAILURE(GoRace("Circuito"));
	ASSERT_TRUE(rider.RideToTheEnd(120));
	// Reaching the line is not enough: a single recovery on the way fails the test.
	EXPECT_EQ(Rider::Race().Player()->ride.recoveries, 0);
	ComeHome();
}

// Two tests by three hands make six runs. The empty first argument leaves the suite's name without
// a prefix.
INSTANTIATE_TEST_SUITE_P(, RacePlay, testing::Values(Hand::Mouse, Hand::Pad, Hand::Touch));

namespace {

/// A race that is begun at once.
class RaceScene : public testing::Test {
protected:
	// The id has to be set before the scene is loaded, since the load takes no argument for it.
	// Each call makes a new race, so player is fetched again and whatever a test kept from the
	// race before is out of date.
	void Begin(const std::string& raceId) {
		WorkshopSaveSystem::Sim()->pendingRaceId = raceId;
		Engine::Scenes::LoadNow(WorkshopSaveSystem::RaceScene);
		game.Frames(2);
		player = Rider::Race().Player();
	}
	Tests::Driver game{"", {.pictures = false}};
	Engine::Handle<AllodolaRoadController> player;
};

} // namespace

TEST_F(RaceScene, TakesTheSameTimeAtAnyFrameRate) {
	using Engine::Input::Feed::Key;
	// Rides the drag race by a fixed script and returns the finishing time. The inputs depend on
	// the moment alone, so that the frame rate is the one thing that differs between two rides.
	const auto ride = [&](int frameRate) {
		// 30, 60 and 144 frames a second give 5, 10 and 24 frames, so a moment lasts exactly a
		// sixth of a second each time. A rate that 6 doesn't divide would shift the inputs and
		// spoil the comparison.
		const int sixth = frameRate / 6; // frames between two inputs
		game.SetFrameRate(frameRate);
		Begin("race_drag400");
		game.Click("PARTI SUBITO");
		// The clutch is held while e puts it into gear, and stays in until moment 0 of the loop
		// lets it go and opens the throttle.
		Key("leftShift", true);
		game.Seconds(0.5);
		game.Key("e");
		game.Wait([] { return Rider::Race().state == StreetRaceManager::State::Running; });

		// 360 moments are 60 s: a scooter that never finishes ends the loop all the same.
		for (int moment = 0; !player->finished && moment < 60 * 6; ++moment) {
			// Shifts come 4, 7 and 11 s after the start. Each takes one moment with the clutch in
			// and the throttle shut, and the next moment reverses both.
			const bool shifts = moment == 24 || moment == 42 || moment == 66;
			Key("leftShift", shifts);
			Key("w", !shifts);
			Key("e", shifts);
			game.Frames(sixth);
		}
		Key("w", false);
		game.Seconds(0.5);
		return Rider::Race().Timing().Run(*player)->tFinish;
	};
	const float time = ride(60);
	// Without a lower bound three rides that all ended at 0 s would agree with each other and
	// pass.
	EXPECT_GT(time, 15);
	// 0.05 s is one and a half frames at 30 a second, but more than seven at 144.
	EXPECT_NEAR(ride(30), time, 0.05f);
	EXPECT_NEAR(ride(144), time, 0.05f);
}

TEST_F(RaceScene, WaitsForThePlayerWhilePreparing) {
	Begin("race_drag400");
	// Throttle and gearshift are among these keys. None may reach the scooter before the start is
	// pressed, so gear and position have to be exactly 0 afterwards.
	for (const char* key : {"w", "e", "m", "p"}) game.HoldKey(key, 1);
	EXPECT_EQ(player->dyn->gear, 0);
	EXPECT_EQ(player->dyn->positionM, 0);
	for (const auto& rider : Rider::Race().riders) EXPECT_LT(rider->dyn->rpm, 2500) << rider->riderName;
	EXPECT_EQ(Rider::Race().state, StreetRaceManager::State::Countdown);
	// Whatever lies on top at the control's place has to belong to the control itself, or a press
	// there would land on something else.
	for (const char* mode : {"ModoFrizione", "ModoSterzo"}) // the pad gets there
		EXPECT_TRUE(Engine::UiEvents::Hit(game.Where(mode))->IsBelow(*Engine::Node::FindActive(mode))) << mode;

	game.Pad("leftShoulder"); // taken up only now
	game.Pad("buttonSouth");
	EXPECT_FALSE(game.Sees("PARTI SUBITO"));
}

TEST_F(RaceScene, PunishesAFalseStartOnce) {
	Begin("race_circuito");
	game.HoldKey("leftShift", 0.3);
	// Clutch in, gear in, clutch out and throttle open, all before the countdown has ended.
	Engine::Input::Feed::Key("leftShift", true);
	game.Seconds(0.2);
	game.Key("e");
	Engine::Input::Feed::Key("leftShift", false);
	Engine::Input::Feed::Key("w", true);
	game.Seconds(2);
	EXPECT_GT(player->dyn->positionM, 0.2f); // he rolls, but pays for it
	// After two seconds of rolling the penalty is still 1 s, so it is charged once and not with
	// each frame that he moves.
	EXPECT_EQ(Rider::Race().penaltyS, 1);
}

TEST_F(RaceScene, StartsAtVia) {
	// On the circuit nothing has to be pressed: the countdown runs to its end by itself.
	Begin("race_circuito");
	ASSERT_TRUE(game.WaitFor("VIA!"));
	EXPECT_EQ(Rider::Race().state, StreetRaceManager::State::Running);
	game.Frames(30);
	EXPECT_TRUE(game.Sees("VIA!")) << "for a while";
}

TEST_F(RaceScene, StandsStillWhileMinimised) {
	Begin("race_drag400");
	game.Click("PARTI SUBITO");
	// The player is the first of the riders, so the last one is a rival, who gets going without
	// any input from the test.
	ASSERT_TRUE(game.Wait([&] { return Rider::Race().riders.back()->dyn->positionM > 20; }));
	Engine::Loop::Pause(true);
	game.Frames(1);
	const float elapsed = Rider::Race().elapsed, rival = Rider::Race().riders.back()->dyn->positionM;
	game.Seconds(5);
	// Exactly equal, not nearly: a paused frame must add nothing at all to the clock or to a
	// rival's way.
	EXPECT_EQ(Rider::Race().elapsed, elapsed);
	EXPECT_EQ(Rider::Race().riders.back()->dyn->positionM, rival);
	Engine::Loop::Pause(false);
	game.Seconds(1);
	// The five paused seconds must not be made up for: one second after the pause the clock shows
	// one second more, not six.
	EXPECT_NEAR(Rider::Race().elapsed, elapsed + 1, 0.02f);
	// A division by a frame of no length would turn the position into NaN. No comparison with NaN
	// is true, so this check fails then as well.
	EXPECT_LT(glm::length(Engine::Camera::Main()->node().Position()), 1e4f) << "no camera is lost by frames of 0 s";
}

// The same stall is reported three times, and the advice has to name the clutch and the starter of
// the device that was used last: keyboard, pad, then the screen.
TEST_F(RaceScene, NamesTheControlsThatHeHasInHand) {
	Begin("race_circuito");
	player->Emit("stall");
	EXPECT_TRUE(game.Sees("tira la frizione (Shift) e premi K"));
	game.Pad("buttonNorth");
	player->Emit("stall");
	EXPECT_TRUE(game.Sees("tira la frizione (LB) e premi Start"));
	game.Touch(1, {640, 400});
	game.Frames(2);
	player->Emit("stall");
	EXPECT_TRUE(game.Sees("tira la frizione (FRIZ.) e premi AVVIA"));

	player->Emit("kick_fail");
	// Once he has crashed, a stall must bring no advice of its own, so the message of the failed
	// kick remains the latest one.
	player->ride.crashed = true;
	player->Emit("stall"); // it is restarted for him
	EXPECT_TRUE(game.Sees("Il motore non parte"));
	EXPECT_THAT(MaestroAdviceCenter::Latest(), HasSubstr("Il motore non parte"));
}

TEST_F(RaceScene, ARideAloneIsNoLostRace) {
	Begin("race_circuito");
	const StreetRaceManager& race = Rider::Race();
	// Both results are recorded by hand for the same race. With the player as the sole rider the
	// count of races stays 0, and with the whole field it becomes 1.
	RaceResults::Of(*race.race, {race.riders.front()}, {}, false).Record(*race.race, *player, *player);
	EXPECT_EQ(player->state->racesRun, 0);
	RaceResults::Of(*race.race, race.riders, {}, false).Record(*race.race, *player, *player);
	EXPECT_EQ(player->state->racesRun, 1);
}

/// The winner's thumb is still on the throttle, which is also the button that confirms.
TEST_F(RaceScene, TheResultsTakeNoPressAtFirst) {
	enum Damage { None, BrokenEngine, BentFrame };
	for (const Damage damage : {None, BrokenEngine, BentFrame}) {
		SCOPED_TRACE(damage);
		// Filled up on each pass, because every Begin takes the entry fee again.
		WorkshopSaveSystem::Main()->money = 1000;
		Begin("race_circuito");
		// Takes the pad in hand, which decides below whether the results select a button for him.
		game.Pad("buttonNorth");
		const StreetRaceManager& race = Rider::Race();
		ASSERT_TRUE(game.Wait([&] { return race.state == StreetRaceManager::State::Running; }));
		// A riding hint that is still up at the finish has to be gone when the results appear.
		Engine::Scenes::First<RaceDashboardUI>()->TuckHint("Abbassati", 7);
		// All of them are put on the line at once. With the player alone there the race would go
		// on running until the rivals had arrived.
		for (const auto& rider : race.riders) rider->dyn->positionM = race.course.track->finishM;
		// The damage is done before the next frame, so it is already there when the results are
		// drawn up.
		if (damage == BrokenEngine) player->owned->SetFailure(EngineFailure::ConRod);
		player->state->chassis->bent = damage == BentFrame;
		ASSERT_TRUE(game.Wait([&] { return race.state == StreetRaceManager::State::Finished; }));
		EXPECT_FALSE(game.Sees("Abbassati"));
		// A retry loads the scene of the same name again, so the name wouldn't give it away. The
		// number of the active scene and the purse, which pays a new fee, would.
		const int scene = Engine::Scenes::ActiveNumber(), money = WorkshopSaveSystem::Main()->money;
		// Presses in the first moments must do nothing, and nothing is selected yet for them to
		// hit. The selection appears within the second that follows.
		for (int i = 0; i < 5; ++i) game.Pad("buttonSouth");
		EXPECT_EQ(Engine::UiEvents::Selected(), nullptr);
		game.Seconds(1);
		const Engine::Node* selected = Engine::UiEvents::Selected();
		ASSERT_TRUE(selected);
		// With a sound scooter another try is offered first. After a broken engine or a bent frame
		// it is the way to the workshop.
		EXPECT_EQ(selected->name, damage == None ? "Riprova" : "OfficinaRisultati");
		for (const char* button : {"rightShoulder", "dpad/right", "dpad/right", "dpad/down", "dpad/up"})
			game.Pad(button);
		EXPECT_EQ(Engine::UiEvents::Selected()->name, "OfficinaRisultati") << "the road's own buttons are out of reach";
		EXPECT_EQ(game.Sees("Telaio piegato"), damage == BentFrame);
		// The workshop button is selected now, so an Enter that pressed it would leave the scene
		// and change its number.
		game.Key("enter");                         // is no button of the pad's
		if (damage != None) game.Click("Riprova"); // a race that it can't ride
		game.Seconds(1);
		EXPECT_EQ(Engine::Scenes::ActiveNumber(), scene);
		EXPECT_EQ(WorkshopSaveSystem::Main()->money, money);
	}
}

TEST_F(RaceScene, HidesThePlayersMarkerFromHisOwnEyes) {
	Begin("race_circuito");
	const Engine::Node* marker = player->node().Child("Segnaposto");
	EXPECT_TRUE(marker->Active());
	game.Key("c");
	game.Frames(2);
	EXPECT_FALSE(marker->Active());
}

TEST_F(RaceScene, BooksARideOnceHoweverItIsLeft) {
	WorkshopSaveSystem::Main()->money = 1000;
	Begin("race_circuito");
	// The fee of 120 is taken on entry.
	EXPECT_EQ(WorkshopSaveSystem::Main()->money, 880);
	Rider rider(game);
	ASSERT_TRUE(rider.RideTo(100, 30));
	const float before = player->owned->totalKm;
	// Held apart from player, as the distance is compared after the race scene is gone.
	const OwnedVehiclePtr scooter = player->owned;
	// Leaving takes two presses close together. After 3.1 s the first has lapsed, so the next one
	// starts over and the race scene has to be still there.
	game.Key("escape");
	game.Seconds(3.1);
	game.Key("escape"); // too late: it counts as the first again
	EXPECT_EQ(Engine::Scenes::ActiveName(), WorkshopSaveSystem::RaceScene);
	// Metres to kilometres, read while the race still exists. After some 100 m the scooter gains
	// about 0.1 km, so a second booking would be far outside the tolerance of 0.01.
	const float ridden = player->dyn->odometerM / 1000;
	game.Key("escape");
	// One press too many: the press before already completes the pair, and the ride must not be
	// booked again while the scene is being left.
	game.Key("escape");
	game.Wait([] { return Engine::Scenes::ActiveName() == WorkshopSaveSystem::WorkshopScene; });
	EXPECT_NEAR(scooter->totalKm - before, ridden, 0.01f);
	EXPECT_EQ(WorkshopSaveSystem::Main()->money, 880);
	EXPECT_EQ(WorkshopSaveSystem::Sim()->vehicles.front()->racesRun, 0);
}

TEST_F(RaceScene, IsNotLeftBehindTheCurtain) {
	Begin("race_drag400");
	// While the next scene is on its way the two presses that otherwise leave the race must have
	// no effect on the one still standing.
	SceneTransitionManager::Load(std::string(WorkshopSaveSystem::RaceScene), "");
	game.Key("escape");
	game.Key("escape");
	EXPECT_EQ(Rider::Race().state, StreetRaceManager::State::Countdown) << "he would stand in a race that is over";
}

/// He has crossed the line first, and the others are still under way.
TEST_F(RaceScene, AVictoryIsPaidHoweverTheRaceIsLeft) {
	// Moves just the player onto the line and checks that the race is still running, so the prize
	// is earned while the results are not there yet.
	const auto win = [&] {
		WorkshopSaveSystem::Main()->money = 1000;
		Begin("race_circuito");
		ASSERT_TRUE(game.Wait([] { return Rider::Race().state == StreetRaceManager::State::Running; }));
		player->dyn->positionM = Rider::Race().course.track->finishM;
		game.Frames(3);
		EXPECT_EQ(Rider::Race().state, StreetRaceManager::State::Running);
	};
	win();
	game.Click("Officina");
	ASSERT_TRUE(game.Arrives(WorkshopSaveSystem::WorkshopScene));
	// 1000 less the fee of 120 plus the prize of 900 makes 1780, the sum expected on every way
	// out.
	EXPECT_EQ(WorkshopSaveSystem::Main()->money, 1000 - 120 + 900);
	EXPECT_THAT(WorkshopSaveSystem::Sim()->lastRaceResult, HasSubstr("1° posto, premio 900 €"));
	win();
	Engine::Loop::RequestQuit();
	// The request alone changes nothing yet; this frame gives the game the chance to act on it,
	// and the prize has to be booked by its end.
	game.Frames(1);
	EXPECT_EQ(WorkshopSaveSystem::Main()->money, 1000 - 120 + 900) << "the career's last copy goes to the cloud now";
	game.Restart("");
	// After the restart the money comes from what was saved, which shows that the prize was more
	// than a number in memory. The slot's summary has to agree with it.
	EXPECT_EQ(WorkshopSaveSystem::Main()->money, 1000 - 120 + 900);
	EXPECT_EQ(SaveGameSystem::ReadMeta(SaveGameSystem::ActiveSlot())->money, 1000 - 120 + 900);
}

TEST_F(RaceScene, GivesTheFeeBackToWhoLeavesFromTheSetUpPanel) {
	// The fee is 50. Before the start it comes back and he has 1000 again; after the start it is
	// lost and 950 remain.
	for (const bool started : {false, true}) {
		WorkshopSaveSystem::Main()->money = 1000;
		Begin("race_drag400");
		EXPECT_EQ(WorkshopSaveSystem::Main()->money, 950);
		if (started) game.Click("PARTI SUBITO");
		game.Key("escape");
		game.Key("escape");
		ASSERT_TRUE(game.Arrives(WorkshopSaveSystem::WorkshopScene));
		EXPECT_EQ(WorkshopSaveSystem::Main()->money, started ? 950 : 1000);
	}
	// The last pass left 950 and the purse isn't filled up here, so entering takes it to 900. The
	// 950 after the restart are therefore the fee given back.
	Begin("race_drag400");
	game.Restart("");
	EXPECT_EQ(WorkshopSaveSystem::Main()->money, 950) << "he closed the game there";
}

TEST_F(RaceScene, IsLeftByHoldingStart) {
	Begin("race_circuito");
	// A short touch of Start must not bring up the hint, and with the throttle open not even a
	// long one may.
	game.HoldPad("start", 0.3);
	EXPECT_FALSE(game.Sees("Tieni premuto Start"));
	game.Trigger("rightTrigger", 1);
	game.HoldPad("start", 3);
	EXPECT_FALSE(game.Sees("Tieni premuto Start")) << "he rides";
	game.Trigger("rightTrigger", 0);
	// Pressed without a release, so the button stays down through both waits: first the hint
	// appears, then the same hold leads home.
	game.PadButton("start", true);
	EXPECT_TRUE(game.WaitFor("Tieni premuto Start per tornare in officina", 1));
	EXPECT_TRUE(game.Arrives(WorkshopSaveSystem::WorkshopScene));
	game.PadButton("start", false);
}

/// However fast he was and whatever he still holds.
TEST_F(RaceScene, BehindTheLineHeComesToAStand) {
	// The limit for braking behind the line: seven tenths of gravity.
	constexpr float JoltsTheFrame = 0.7f * VehicleDynamicsController::G; // m/s²
	// Pairs of speed and front brake strength. The last one brakes with nearly twice the usual
	// force, to see that the stop stays gentle there too.
	for (const auto& [kmh, frontBrake] : {std::pair{90.0f, 1.0f}, {130.0f, 1.0f}, {90.0f, 1.9f}}) {
		SCOPED_TRACE(std::to_string(kmh) + " km/h, front brake " + std::to_string(frontBrake));
		Begin("race_circuito");
		ASSERT_TRUE(game.Wait([] { return Rider::Race().state == StreetRaceManager::State::Running; }));
		VehicleDynamicsController& dynamics = *player->dyn;
		dynamics.positionM = Rider::Race().course.track->finishM - 1;
		dynamics.speedMs = kmh / 3.6f;
		// The wheels get the speed of the road, v / r. Left as they were they would slip from the
		// first frame, and the tyres' forces would spoil the measurement.
		dynamics.omegaW = dynamics.omegaF = dynamics.speedMs / dynamics.v->wheelRadiusM;
		dynamics.externalFrontBrakeFactor = frontBrake;
		// The throttle stays open through the whole stop, and the scooter has to come to rest
		// against it.
		Engine::Input::Feed::Key("w", true);
		// Eight seconds at 60 frames a second. Each frame is checked, since a jolt may last for
		// one alone.
		for (int i = 0; i < 8 * 60; ++i) {
			game.Frames(1);
			ASSERT_GT(dynamics.axMs2, -JoltsTheFrame) << player->SpeedKmh();
		}
		Engine::Input::Feed::Key("w", false);
		EXPECT_TRUE(player->finished);
		EXPECT_LT(player->SpeedKmh(), 1);
		EXPECT_FALSE(player->ride.crashed);
		EXPECT_FALSE(game.Sees("Motore spento"));
	}
}

TEST_F(RaceScene, RidesByItselfForDevelopment) {
	// The switch is static and outlives the test, so it is turned off again below. The wait
	// between is an EXPECT for that reason: an ASSERT would return and leave it on for the tests
	// that follow.
	TestDrive::TestAutopilot = true;
	Begin("race_circuito");
	EXPECT_TRUE(game.Wait([&] { return bool(player->finished); }, 120));
	TestDrive::TestAutopilot = false;
	const std::string summary = Rider::Race().TestSummary();
	EXPECT_TRUE(summary.ends_with("nessuna caduta")) << summary << "\n" << TestDrive::TestLog;
	// The summary speaks of falls, so the log has to prove that he also got out of first gear.
	EXPECT_THAT(TestDrive::TestLog, HasSubstr("   cambio 1→2 a "));
}
