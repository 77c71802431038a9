// The hub's menu where things go wrong, and the ways that a first visit does not take.

#include "hub/menu/hub_manager.h"

#include <gmock/gmock.h>

#include "data/career/career_file.h"
#include "data/career/save_slots.h"
#include "data/career/workshop_file.h"
#include "data/online/cloud_session.h"
#include "engine/core/files.h"
#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "engine/input/devices.h"
#include "engine_core/full_disk.h"
#include "hub/overlays/overlays.h"
#include "hub/showroom/parked_vehicles.h"
#include "online/cloud/garage_cloud_sync.h"
#include "online/wallet/cloud_wallet.h"
#include "simulation/engine/build_factory.h"

#include "support/driver.h"
#include "support/gallery/showroom.h"
#include "ui_input/input/input_adapter.h"
#include "ui_input/input/joystick_bridge.h"
#include "ui_input/transitions/scene_transition.h"
#include "workshop_rules/economy/engine_rack.h"
#include "workshop_rules/master/advisor_hooks.h"
#include "workshop_rules/session/workshop_session.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Engine::Node;

namespace {

// Hub() dereferences what it finds in the loaded scene, so it may be called only while the hub is
// active. It and Career() ask anew on each call, because a restart, a load or a new career can put
// another object in place of the last one.
class HubMenu : public testing::Test {
protected:
	static constexpr std::string_view Scene = SceneTransitionManager::HubScene;
	static MainMenuAndGarageHubManager& Hub() { return *Engine::Scenes::First<MainMenuAndGarageHubManager>(); }
	static const SavePtr& Career() { return EncryptedLocalSaveManager::Current(); }
	static OwnedVehiclePtr Scooter() { return AllodolaBuildFactory::PlayerAllodola(*Career()); }
	static std::filesystem::path Summary(int slot) { return SaveGameSystem::SlotFolder(slot) / "slot.json"; }

	// The career is made past the menu's own buttons, so the page and the showroom have to be
	// brought up to date by hand before a test looks at them.
	void Begin(int slot = 1) {
		SaveGameSystem::NewCareer(slot, 6000, "ru3", true, RealismLevel::Facile, AllodolaSimDatabase::Load());
		Hub().Show(pMain);
		Hub().showroom.RefreshShowroomLook();
		game.Seconds(0.3);
	}
	void Show(HubPage page) {
		Hub().Show(page);
		game.Seconds(0.3); // it slides in
	}
	// Two frames pass so that the key has taken effect before the caller reads the current page.
	void PressBack(bool pad = false) {
		pad ? game.Pad("buttonEast") : game.Key("escape");
		game.Frames(2);
	}
	/// The workshop or race that is being loaded; the menu stays until then.
	std::string GoesTo() {
		game.Wait([] { return Engine::Scenes::ActiveName() != Scene; }, 3);
		return Engine::Scenes::ActiveName();
	}

	Tests::Driver game{Scene, {.pictures = false}};
};

} // namespace

// One Back does one thing only: it closes what lies on top, or else turns the page. Each pair is a
// page and the one that Back leads to, so pRaces goes up to pHub and not straight to pMain, while
// pMain stays where it is. All of it runs once with the keyboard and once with the pad.
TEST_F(HubMenu, BackLeadsAPageUpUnlessSomethingElseIsMeant) {
	Begin();
	for (const bool pad : {false, true}) {
		SCOPED_TRACE(pad);
		for (const auto& [from, to] : {std::pair(pMain, pMain),
									   {pNew, pMain},
									   {pLoad, pMain},
									   {pHub, pMain},
									   {pSettings, pMain},
									   {pRemap, pSettings},
									   {pDiag, pSettings},
									   {pRaces, pHub}}) {
			Show(from);
			PressBack(pad);
			EXPECT_EQ(Hub().Current(), to) << from;
		}
		// The collection lies over the page and takes Back for itself: it closes, and pHub is
		// still there below.
		Show(pHub);
		GarageCollectionUI::Open();
		PressBack(pad);
		EXPECT_EQ(Hub().Current(), pHub) << "turned below the collection";
		EXPECT_FALSE(game.Sees("COMPRA UNA NUOVA")) << "the collection stays open";

		Show(pRaces);
		Scooter()->crankcaseBored = true; // no official race without a certificate
		game.Click("Gara_race_drag400");
		ASSERT_TRUE(game.Sees("GARA UFFICIALE NON AMMESSA"));
		// The notice takes this Back, so it needs a second one to leave pRaces.
		PressBack(pad);
		EXPECT_FALSE(game.Sees("GARA UFFICIALE NON AMMESSA"));
		EXPECT_EQ(Hub().Current(), pRaces);
	}

	// A calibration under way holds Back off, or a press meant for it would lose the page. Only
	// once it is cancelled does Back lead to pSettings again.
	Show(pDiag);
	JoystickBridge::calibStep = 0; // as with a joystick
	game.Frames(1);
	PressBack();
	EXPECT_EQ(Hub().Current(), pDiag);
	game.Click("Annulla calibrazione");
	PressBack();
	EXPECT_EQ(Hub().Current(), pSettings);
}

TEST_F(HubMenu, IsWalkedByKeysAlone) {
	Begin();
	// Gives the name of what is selected after the key, or an empty text if nothing is, so a lost
	// selection fails as a comparison and not as a crash.
	const auto press = [&](const char* key) {
		game.Key(key);
		const Node* selected = Engine::UiEvents::Selected();
		return selected ? selected->name : "";
	};
	EXPECT_EQ(press("enter"), "Continua"); // picked up, not pressed
	EXPECT_EQ(Hub().Current(), pMain);
	EXPECT_EQ(press("downArrow"), "Impostazioni");
	press("enter");
	EXPECT_EQ(Hub().Current(), pSettings);

	// Also after a visit to the workshop, where the master has spoken, and when the page was left by mouse.
	MaestroAdviceCenter::Post("Candela nera", "", nullptr);
	game.Frames(2);
	// The hub is loaded afresh over itself, with the message already posted; the seconds let the
	// load finish before keys are pressed.
	SceneTransitionManager::Load(std::string(Scene), "");
	game.Seconds(3);
	// The pages are changed without the keys here, so no selection is carried along: the next
	// arrow has to pick up Continua and not step on from it.
	Show(pSettings);
	Show(pMain);
	EXPECT_EQ(press("downArrow"), "Continua");

	for (const HubPage page : {pHub, pMain, pHub}) Show(page); // from the second visit on the money is its first button
	// The first arrow only picks up the money; the second steps from there to Ponte.
	press("downArrow");
	EXPECT_EQ(press("downArrow"), "Ponte");

	// On this page the first key picks up Inizia, the button that is meant to be pressed next.
	Show(pNew);
	EXPECT_EQ(press("enter"), "Inizia") << "which shines";
}

TEST_F(HubMenu, ThePadReachesEverySetting) {
	Begin();
	Tests::Driver::ThePad();
	Show(pSettings);
	// The pad has to get to the button and press it; that it did shows in the text of the setting.
	game.PadClick("Schermo");
	EXPECT_TRUE(game.Sees("Schermo intero"));
}

// A question for a new key can be left by Escape, by a change of page or by a restart. After the
// last two j is held, and the throttle must still be on w: a question that went on listening would
// have taken j.
TEST_F(HubMenu, ARebindingLeftWaitingHarmsNothing) {
	// The adapter is asked for on each call, so the reading also holds after the restart.
	const auto throttle = [] { return CrossPlatformInputAndUIAdapter::I().ControlOf("Gas", false); };
	game.Frames(1);
	Show(pRemap);
	// Goes by the row of the action, then by the button in it, and makes sure that the question is
	// really open; otherwise the checks that follow would prove nothing.
	const auto ask = [&] {
		game.Click(Node::FindActive("Azione_Gas")->Child("Tasto")->Get<Engine::UiTransform>()->OnScreen().Centre());
		EXPECT_TRUE(game.Sees("In attesa del nuovo tasto per «Gas»"));
	};
	ask();
	PressBack();
	EXPECT_EQ(Hub().Current(), pRemap) << "Escape takes the question back, no more";
	EXPECT_TRUE(game.Sees("Rimappatura annullata"));
	ask();
	Show(pMain);
	// Held long enough for a question still waiting to notice it.
	game.HoldKey("j", 0.4);
	EXPECT_EQ(throttle(), "w");
	Show(pRemap);
	ask();
	game.Restart(Scene);
	game.HoldKey("j", 0.4);
	EXPECT_EQ(throttle(), "w");
}

TEST_F(HubMenu, EntersTheCareerThatIsLiveNotItsFile) {
	Begin();
	const SavePtr live = Career();
	// The amount is only in memory. If entering the workshop read the slot again, 4321 would be
	// gone.
	live->money = 4321; // and could not be saved
	game.Click("ENTRA IN OFFICINA");
	// The very same object is asked for here, not an equal one; after the change of scene the
	// amount has to do.
	EXPECT_EQ(Career(), live);
	EXPECT_EQ(GoesTo(), WorkshopSaveSystem::WorkshopScene);
	EXPECT_EQ(Career()->money, 4321);
}

// There is no Begin here, so ENTRA IN OFFICINA leads to the page for a new career. When Inizia
// fails, that page stays and the career from before is still the current one.
TEST_F(HubMenu, ACareerThatCannotBeSavedDoesNotBegin) {
	// A plain file lies where the backup folder belongs. An ordinary save only goes without its
	// copy then, but a new career must not start.
	Engine::Files::WriteWhole(SaveGameSystem::SlotFolder(1) / "backup", std::string_view("in the way"));
	const SavePtr before = Career();
	game.Click("ENTRA IN OFFICINA");
	game.Click("Inizia");
	EXPECT_EQ(Hub().Current(), pNew);
	EXPECT_TRUE(game.Sees("Salvataggio non riuscito"));
	EXPECT_EQ(Career(), before);
}

TEST_F(HubMenu, QuitsWithoutSavingOnlyWhenAskedTwice) {
	Begin();
	// Lasts until the end of the test, so the second Esci meets the same full disk as the first.
	const FullDisk full(100);
	game.Click("Esci");
	EXPECT_FALSE(Engine::Loop::QuitRequested());
	// The text is checked in two pieces, because the reason between the brackets is not fixed
	// here.
	EXPECT_TRUE(game.Sees("Salvataggio non riuscito: il disco è pieno ("));
	EXPECT_TRUE(game.Sees("). Premi ancora Esci per uscire lo stesso"));
	// This save fails as well, but the player has been told and the game may end.
	game.Click("Esci");
	EXPECT_TRUE(Engine::Loop::QuitRequested());
}

TEST_F(HubMenu, SaysOfABackupOnlyWhenThereIsOne) {
	Begin();
	Show(pHub);
	game.Click("Salva partita");
	EXPECT_TRUE(game.Sees("Partita salvata nello slot 1 (con copia di backup)"));
	// The first save has left a folder here. It has to go before a file of the same name can take
	// its place and block the next backup.
	std::filesystem::remove_all(SaveGameSystem::SlotFolder(1) / "backup");
	Engine::Files::WriteWhole(SaveGameSystem::SlotFolder(1) / "backup", std::string_view("in the way"));
	game.Click("Salva partita");
	EXPECT_TRUE(game.Sees("Partita salvata nello slot 1, ma senza copia di backup: "));
}

TEST_F(HubMenu, HasItsTextsAlsoWhenTheSlotCannotBeEntered) {
	const std::filesystem::path slot = SaveGameSystem::SlotFolder(1);
	std::filesystem::remove_all(slot);
	// Following a link that points to itself fails for every user, while permissions taken away
	// would not stop root. The folder is removed first because its name must be free.
	std::filesystem::create_directory_symlink(slot, slot); // nobody can, whatever his rights
	// The hub has to meet the broken slot while it starts, not after it has read a good one.
	game.Restart(Scene);
	EXPECT_TRUE(game.Sees("Nessuna carriera: si comincia con una nuova partita"));
	game.Click("Esci");
	EXPECT_TRUE(game.Sees("Salvataggio non riuscito: manca il permesso di scrivere ("));
}

// The first Inizia only asks. Choosing another scooter takes that question back, so the second
// Inizia asks again and only the third one replaces the career.
TEST_F(HubMenu, BeginsAgainOnlyWhenAskedTwice) {
	Begin();
	Show(pNew);
	const SavePtr before = Career();
	game.Click("Inizia");
	game.Click("SceltaRealismo");
	EXPECT_EQ(Career(), before);
	game.Click("SceltaAllodola"); // another scooter: another question
	game.Click("Inizia");
	EXPECT_EQ(Career(), before);
	game.Click("Inizia");
	EXPECT_NE(Career(), before);
	EXPECT_EQ(SaveGameSystem::Backups(1).size(), 2u); // of the career of the first start too
}

TEST_F(HubMenu, SavedCareersComeBack) {
	Begin(2);
	Career()->money = 77;
	// Saved with a backup, which therefore holds 77.
	SaveGameSystem::Save(true, "");
	// Makes slot 1 the current career, so that Carica2 really has to change over.
	Begin(1);
	Show(pLoad);
	EXPECT_TRUE(game.Sees("Slot 2  ·  Carriera 2\n77 €  ·  Allodolina 125"));
	EXPECT_TRUE(game.Sees("Slot 3  ·  vuoto"));
	game.Click("Carica2");
	EXPECT_EQ(Hub().Current(), pHub);
	EXPECT_EQ(Career()->money, 77);

	Career()->money = 5;
	// Saved without a backup: the slot now holds 5 and its copy still 77. With a backup here too,
	// Ripristina2 could bring back the 5.
	SaveGameSystem::Save(false, "");
	Show(pLoad);
	game.Click("Ripristina2");
	EXPECT_EQ(Career()->money, 77);
}

// The summary is only what the menu reads for its labels. Whether it is empty, cut off or full of
// markup, the career beside it must load with its 1234 and its two scooters.
TEST_F(HubMenu, DamagedSummariesAndStrangeNamesAreNoEnd) {
	Begin();
	Career()->money = 1234;
	// A name with markup and 2000 letters goes through the same pages, the collection among them.
	Tests::AddScooter(*Career(), "<size=99>" + std::string(2000, 'x'));
	SaveGameSystem::Save(false, "");
	for (const std::string_view text : {"", "{", R"({"name":"<size=200>Mario","vehicleSummary":"<b>"})"}) {
		SCOPED_TRACE(text);
		Engine::Files::WriteWhole(Summary(1), text);
		// The summary has to be met at the start of the hub, so each text gets its own restart.
		game.Restart(Scene);
		game.Seconds(0.3);
		EXPECT_TRUE(game.Sees("GARAGE HUB")) << "taken for a first start";
		game.Click("GARAGE HUB");
		game.Click("COLLEZIONE PRIVATA · i tuoi mezzi");
		EXPECT_TRUE(game.Sees("2 mezzi in collezione"));
		game.Click("✕");
		EXPECT_EQ(Career()->money, 1234);
	}
	// A career without a single vehicle, and so without an active one, must still get into the
	// workshop.
	Career()->vehicles.clear();
	Career()->activeVehicleUid.clear();
	SaveGameSystem::Save(false, "");
	game.Restart(Scene);
	game.Click("ENTRA IN OFFICINA");
	EXPECT_EQ(GoesTo(), WorkshopSaveSystem::WorkshopScene);
}

TEST_F(HubMenu, WithoutAnEngineOnlyTheWorkshopIsOpen) {
	Begin();
	Show(pHub);
	std::string reason;
	// Set before the engine comes off, since the figure has to leave with it. The collection would
	// show 15.2 as 15,2 CV.
	WorkshopSaveSystem::StateFor(*Scooter(), *AllodolaSimDatabase::Load())->bestDynoCv = 15.2f;
	ASSERT_TRUE(EngineRack::Unmount(*Career(), Scooter(), "Domenica", reason)) << reason;
	GarageCollectionUI::Open();
	game.Frames(2);
	EXPECT_TRUE(game.Sees("senza motore (montane uno dalla Rastrelliera)"));
	EXPECT_FALSE(game.Sees("15,2 CV")) << "it went with its engine";
	game.Click("Chiudi");
	// Each of these three needs an engine. The refusal opens the rack with the reason on top, and
	// CHIUDI leads back to the same page for the next row.
	for (const char* row : {"Banco prova", "Banco da lavoro · motore", "GARE SU STRADA"}) {
		game.Click(row);
		EXPECT_TRUE(game.Sees("La Allodolina è senza motore"));
		EXPECT_TRUE(game.Sees("Monta uno dei motori qui sotto")) << row;
		game.Click("CHIUDI");
	}
	EXPECT_EQ(Hub().Current(), pHub);
	Show(pMain);
	Show(pHub);
	EXPECT_TRUE(game.Sees("La Allodolina è senza motore")); // who was refused elsewhere finds out here
	EngineRackUI::Open();
	game.Frames(2);
	// Taken to pieces, the engine is no longer on the rack to be mounted, so the player is told
	// the way to build it up again.
	game.Click("A PEZZI");
	game.Click("Si");
	EXPECT_TRUE(game.Sees("INVENTARIO → USATO → RIMONTA SUL BANCO"));
	game.Click("CHIUDI");

	// With the bare prototype chassis the races stay shut for another reason, but the engine bench
	// that was refused above now opens.
	Scooter()->prototypeChassis = true;
	game.Click("GARE SU STRADA");
	EXPECT_TRUE(game.Sees("Telaio Prototipo nudo"));
	EXPECT_EQ(Hub().Current(), pHub);
	game.Click("Banco da lavoro · motore"); // where its engine is built
	EXPECT_EQ(GoesTo(), WorkshopSaveSystem::WorkshopScene);
}

// The career is changed directly and the two callbacks are called by hand, as if a sync had come
// in while the windows are open. Neither window is opened again between the change and the look at
// it.
TEST_F(HubMenu, ShowsWhatASyncHasChanged) {
	Begin();
	std::string reason;
	ASSERT_TRUE(EngineRack::Unmount(*Career(), Scooter(), "Domenica", reason)) << reason;
	Career()->money = 4321;
	Cloud::CloudWallet::OnBalance();
	EXPECT_TRUE(game.Sees("4321 €"));
	EngineRackUI::Open();
	game.Frames(2);
	EXPECT_TRUE(game.Sees("Domenica"));
	Career()->engineRack.clear();
	Cloud::GarageCloudSync::OnInventoryChanged();
	game.Frames(2);
	EXPECT_FALSE(game.Sees("Domenica"));
}

TEST_F(HubMenu, ForgetsAMissingEngineThatWasMounted) {
	Begin();
	Show(pHub);
	std::string reason;
	ASSERT_TRUE(EngineRack::Unmount(*Career(), Scooter(), "Domenica", reason)) << reason;
	// The refusal brings up the rack, so the engine can be mounted right where it was missed. The
	// hint on the hub page has to go with its cause.
	game.Click("GARE SU STRADA");
	game.Click("Monta");
	game.Click("Si");
	game.Click("CHIUDI");
	EXPECT_FALSE(game.Sees("La Allodolina è senza motore"));
}

TEST_F(HubMenu, AnEngineOnTheRackHasANameWhateverIsTyped) {
	Begin();
	EngineRackUI::Open();
	game.Frames(2);
	game.Click("SMONTA MOTORE COMPLETO");
	game.Click("Nome");
	// Blanks are not an empty text, so a check for emptiness alone would let them through as a
	// name.
	game.Type("  ");
	game.Click("Ok");
	ASSERT_EQ(Career()->engineRack.size(), 1u);
	EXPECT_TRUE(Career()->engineRack[0]->name.starts_with("Motore ")) << Career()->engineRack[0]->name;
	EXPECT_TRUE(EngineRack::ReadSim(*Career()->engineRack[0])) << "though the workshop was never entered";
}

TEST_F(HubMenu, AScooterThatIsWantedElsewhereStaysOffTheLift) {
	Begin();
	const std::string before = Scooter()->uid;
	const std::string other = Tests::AddScooter(*Career(), "Freccia")->uid;
	Hub().showroom.RefreshShowroomLook();
	// The wait is long enough for a scooter that sets out to be back in its place. The reason must
	// be shown, the menu must not, and the active scooter must be the one from before.
	const auto refused = [&](const char* why) {
		SCOPED_TRACE(why);
		RealMultiVehicleShowroom::Instance()->Select(other, true);
		game.Seconds(1.5);
		EXPECT_TRUE(game.Sees(why));
		EXPECT_FALSE(game.Sees("MOTO ATTIVA"));
		EXPECT_EQ(Career()->activeVehicleUid, before);
	};
	GarageCollectionUI::Open(); // its row will not know of the sale
	// The open window is not told, so its button is still the one from before the sale. The check
	// has to be made at the click.
	Career()->vehiclesOnSale = {other};
	game.Click("PORTA SUL PONTE");
	EXPECT_EQ(Career()->activeVehicleUid, before);
	game.Click("✕");
	refused("Freccia è in vendita");

	Career()->vehiclesOnSale.clear();
	// A part that waits to be replaced counts as work under way on the lift, and no other scooter
	// may take its place.
	WorkshopSession::Open()->state->assembly->replaceLabel = "cilindro";
	refused("Finisci prima il lavoro in corso sul Ponte.");
	GarageCollectionUI::Open();
	game.Frames(2);
	game.Click(Node::FindActive(other)->Child("Motore")->Get<Engine::UiTransform>()->OnScreen().Centre());
	EXPECT_FALSE(game.Sees("SMONTA MOTORE COMPLETO")); // it would take the engine off this one
}

TEST_F(HubMenu, WhatTheMarketBringsIsSeenAtOnce) {
	Begin();
	GarageCollectionUI::Open();
	Tests::AddScooter(*Career(), "Comprata");
	Cloud::GarageCloudSync::OnInventoryChanged();
	Career()->money = 1234;
	// The showroom has parked the new scooter before any frame has run; the one on the turntable
	// is not counted. The open collection follows with the next frame, which is why it also shows
	// the money that was set after the callback.
	EXPECT_EQ(RealMultiVehicleShowroom::Instance()->Count(), 1);
	game.Frames(1);
	EXPECT_TRUE(game.Sees("Comprata"));
	EXPECT_TRUE(game.Sees("1.234 monete"));
}

TEST_F(HubMenu, TheMenuOfAParkedScooterLeadsOn) {
	Begin();
	Tests::AddScooter(*Career(), "Freccia");
	Hub().showroom.RefreshShowroomLook();
	// Returns nothing because ASSERT_TRUE needs a void function. If it fails it leaves only this
	// lambda, and the test goes on.
	const auto choose = [&](const char* name, const char* action) {
		GarageCollectionUI::Open();
		game.Frames(2);
		game.Click(name); // on its row
		ASSERT_TRUE(game.WaitFor(std::string(name) + " · MOTO ATTIVA"));
		game.Click(action);
	};
	choose("Freccia", "GARA");
	EXPECT_EQ(Hub().Current(), pRaces);
	// Freccia is on the turntable now, so the first scooter is the parked one. Each choice swaps
	// the two, which is what lets Freccia be chosen again below.
	choose("Allodolina 125 RU3", "VENDI INTERA");
	EXPECT_TRUE(game.Sees("Tocca VENDI INTERA sulla riga di Allodolina 125 RU3."));
	game.Click("✕");
	choose("Freccia", "OFFICINA");
	EXPECT_EQ(GoesTo(), WorkshopSaveSystem::WorkshopScene);
}

TEST_F(HubMenu, AScooterTappedOnTheWayOutAsksNothing) {
	Begin();
	const std::string other = Tests::AddScooter(*Career(), "Freccia")->uid;
	Hub().showroom.RefreshShowroomLook();
	RealMultiVehicleShowroom::Instance()->Select(other, true);
	// Called in the same frame as Select, while the scooter has still to move. Its menu must not
	// open over a hub that is being left.
	Hub().OpenWorkshop(WorkshopPlaces::Dyno);
	EXPECT_EQ(GoesTo(), WorkshopSaveSystem::WorkshopScene);
	EXPECT_FALSE(game.Sees("MOTO ATTIVA"));
}

TEST_F(HubMenu, ARaceNamesItsFeeWhileThereIsOne) {
	Begin();
	Show(pRaces);
	EXPECT_TRUE(game.Sees("iscrizione"));
	// A refresh token is all that it takes here to count as signed in, and then the page names no
	// fee.
	Cloud::CloudSession::SetRefreshToken("signed in");
	Show(pRaces);
	EXPECT_FALSE(game.Sees("iscrizione"));
}

// Nobody is signed in, and each button has to answer with a text instead of doing nothing.
TEST_F(HubMenu, OfflineTheOnlineServicesSayWhatTheyNeed) {
	Begin();
	game.Click("Cerca aggiornamenti");
	game.Frames(2);
	EXPECT_TRUE(game.Sees("Nessun aggiornamento dei contenuti disponibile."));
	game.Click("Assistenza 24/7");
	EXPECT_TRUE(game.Sees("Per scrivere all'assistenza entra col tuo account"));
	Show(pHub);
	game.Click("[SYNC]");
	EXPECT_TRUE(game.Sees("Entra col tuo account per sincronizzare il portafoglio."));
}
