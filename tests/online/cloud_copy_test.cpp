/*
 * Follows a career between the save folder, a test back end and a second device. The tests add an
 * item, remember its uid and later look for it, which tells whose career is the open one. What
 * went to the cloud is read from the back end's counters: garage_save_put for a copied career,
 * garage_sync_parts for an exchange of parts. A first copy goes up after signing in and the next
 * may follow after 90 s, hence the many waits of 91 s.
 */
#include "data/career/career_file.h"
#include "data/career/save_slots.h"
#include "data/career/workshop_file.h"
#include "engine/core/crypto.h"
#include "engine/core/preferences.h"
#include "engine/core/scenes.h"
#include "engine_core/held_files.h"
#include "online/cloud/garage_cloud_sync.h"
#include "online/online_test.h"
#include "ui_input/transitions/scene_transition.h"

using namespace Torvella;
using namespace Torvella::Cloud;
using Tests::BackEnd;
using Tests::Online::Json;
namespace fs = std::filesystem;

namespace {

class CloudCopyTest : public Tests::OnlineTest {
protected:
	// Asks for the current career at each call. A reference kept over a restart, a change of slot
	// or a restore could belong to a career that is no longer open.
	static SaveData& Career() { return *EncryptedLocalSaveManager::Current(); }
	/// The game installed anew on the same machine.
	void LoseTheDataFolder() {
		CloudSession::SignOut();
		game.Restart("");
		// Emptied after the restart, so that nothing which the old run still wrote is left over.
		for (const auto& entry : fs::directory_iterator(game.DataFolder())) fs::remove_all(entry.path());
		// The preferences were read before their file went; without this the new installation
		// would remember the old one.
		Engine::Preferences::Reload();
		SaveGameSystem::AutoActivate();
	}
	void CopyACareerAndGoToAnotherDevice() {
		SignInAndPlay();
		Career().AddItem(Tests::PricedPart());
		SaveGameSystem::Save(false, "");
		game.Seconds(91);
		ASSERT_TRUE(Await([&] { return backEnd.Count("garage_sync_parts") == 2; }));

		DeviceKeyVault::ResetForTests();
		// Another key makes this another device: the copy in the cloud was made with the first
		// one's key and doesn't open here. The vault is shared by the whole process, so a test
		// that calls this helper resets it at its end.
		DeviceKeyVault::SetProvider([](const fs::path&) { return Engine::Bytes(32, 7); });
		game.RestartAs("portatile", "");
	}
	// Puts a row straight into the cloud, past the game's own upload, so that it can hold what the
	// game would never write.
	void SetSave(int slot, Json files) {
		backEnd.Change([&](Tests::Online::World& world) {
			world.AccountNamed(marco).saves[slot] = {{"slot", slot}, {"files", std::move(files)}};
		});
	}
};

std::string Base64(std::string_view text) { return Engine::Crypto::Base64(Engine::AsBytes(text)); }

} // namespace

TEST_F(CloudCopyTest, ALostDataFolderComesBackWithTheAccount) {
	SignInAndPlay();
	const std::string uid = Career().AddItem(Tests::PricedPart())->uid;
	SaveGameSystem::Save(false, "");
	ASSERT_TRUE(Await([&] { return backEnd.Count("garage_sync_parts") == 1; }));
	EXPECT_EQ(backEnd.Count("garage_save_put"), 1) << "the next may follow after 90 s";
	game.Seconds(91);
	ASSERT_TRUE(Await([&] { return backEnd.Count("garage_save_put") == 2; }));

	LoseTheDataFolder();
	// Shows that the item is gone from the disk, so that finding it later proves the download.
	ASSERT_FALSE(Career().FindItem(uid));
	SignInAndPlay();
	EXPECT_TRUE(Career().FindItem(uid)) << "the untouched career of the new installation gave way";
	EXPECT_TRUE(game.Sees("Carriera riscaricata dal cloud."));
}

TEST_F(CloudCopyTest, ACareerLostFromTheDiskComesBack) {
	SignInAndPlay();
	const std::string uid = Career().AddItem(Tests::PricedPart())->uid;
	SaveGameSystem::Save(false, "");
	game.Seconds(91);
	ASSERT_TRUE(Await([&] { return backEnd.Count("garage_save_put") == 2; }));
	const auto playAgain = [&](bool isHeld) {
		// Going to another slot and back makes the game read slot 1 from the disk again.
		SaveGameSystem::Activate(2);
		{
			// The files are held just while slot 1 is opened and are let go at the end of this
			// block, before the sign-in starts.
			std::optional<HeldFiles> held;
			if (isHeld) held.emplace();
			SaveGameSystem::Activate(1);
		}
		EXPECT_FALSE(Career().FindItem(uid));
		CloudAuthScreen::Begin();
		ASSERT_TRUE(Await([] { return CloudAuthScreen::Ready; }));
		game.Frames(10);
	};
	game.Restart("");
	fs::remove_all(SaveGameSystem::SlotFolder(1));
	playAgain(false);
	EXPECT_TRUE(Career().FindItem(uid));

	game.Restart("");
	playAgain(true);
	LoseTheDataFolder();
	SignInAndPlay();
	EXPECT_TRUE(Career().FindItem(uid)) << "the cloud still has the real one";

	// A career deleted on purpose differs from one that was lost: the new one may be uploaded over
	// the cloud's.
	EncryptedLocalSaveManager::DeleteSave();
	EncryptedLocalSaveManager::LoadOrCreate();
	EXPECT_TRUE(GarageCloudSync::MayUpload()) << "he wanted to begin anew";
}

TEST_F(CloudCopyTest, AFallBackToACopyDoesNotReplaceTheCloudsCareer) {
	SignInAndPlay(); // the copy of this hour is of the untouched career
	// In the first round the copy on the disk is of an untouched career, which gives way unasked.
	// In the second it is of a played one, so the player has to choose.
	for (const bool isPlayed : {false, true}) {
		const std::string uid = Career().AddItem(Tests::PricedPart())->uid;
		SaveGameSystem::Save(false, "");
		const int uploads = backEnd.Count("garage_save_put");
		game.Seconds(91);
		ASSERT_TRUE(Await([&] { return backEnd.Count("garage_save_put") > uploads; }));

		game.Restart("");
		const fs::path career = EncryptedLocalSaveManager::FilePath();
		const std::string lastPlayed = SaveGameSystem::ReadMeta(1)->lastPlayedUtc;
		// Both the save and its .bak are spoiled, which leaves the older copies in the backups
		// folder to fall back on.
		for (const char* ending : {"", ".bak"})
			Engine::Files::WriteWhole(fs::path(career) += ending, std::string_view("rotta"));
		SaveGameSystem::Activate(1);
		ASSERT_FALSE(Career().FindItem(uid));
		EXPECT_LT(SaveGameSystem::ReadMeta(1)->lastPlayedUtc, lastPlayed) << "which the question says";
		CloudAuthScreen::Begin();
		if (isPlayed) {
			ASSERT_TRUE(AwaitText("Nel cloud c'è un'altra carriera"));
			game.Click("Riprendi quella");
		}
		ASSERT_TRUE(Await([] { return CloudAuthScreen::Ready; }));
		EXPECT_TRUE(Career().FindItem(uid));
		// With the old copy gone the next Save() makes a new one, now of a career with an item in
		// it. That is what makes the second round the played one.
		fs::remove_all(career.parent_path() / "backups");
		SaveGameSystem::Save(false, ""); // and makes a copy
	}
}

TEST_F(CloudCopyTest, TheCloudsCareerTakesNoPlaceOfOneThatCannotBeReadJustNow) {
	SignInAndPlay(); // which copies the untouched career
	const fs::path career = EncryptedLocalSaveManager::FilePath(), copies = career.parent_path() / "backups";
	// Drops the copy of the untouched career, so that the next one made holds the item and can
	// bring it back at the end of each round.
	fs::remove_all(copies);
	const std::string uid = Career().AddItem(Tests::PricedPart())->uid;
	SaveGameSystem::Save(false, ""); // and makes a copy
	for (const bool isMet : {true, false}) {
		game.Restart("");
		for (const char* ending : {"", ".bak"}) {
			fs::remove(fs::path(career) += ending); // it may share its content with another
			Engine::Files::WriteWhole(fs::path(career) += ending, std::string_view("rotta"));
		}
		// A link to itself exists but can't be opened, so there is a copy whose content is
		// unknown. The game must take that as unreadable for now, not as lost.
		fs::create_symlink(copies / "tv_20000101_000000.tvs", copies / "tv_20000101_000000.tvs"); // nobody can read it
		SaveGameSystem::Activate(2);
		// Set while slot 2 is open, so that slot 1 is opened with the account already known, or
		// unknown, to this installation.
		CloudSession::SetMetAccount(isMet ? marco : "");
		SaveGameSystem::Activate(1);
		ASSERT_FALSE(Career().FindItem(uid));
		CloudAuthScreen::Begin();
		ASSERT_TRUE(Await([] { return CloudAuthScreen::Ready; }));
		EXPECT_FALSE(fs::exists(career));
		EXPECT_EQ(CloudSession::MetAccount().empty(), !isMet);
		EXPECT_THAT(GarageCloudSync::WhyNoTrade(), testing::HasSubstr("chiudi il gioco e riaprilo"));

		SaveGameSystem::Activate(2);
		CloudSession::SetMetAccount(marco);
		// The request starts while slot 2 is open, and slot 1 is opened before a frame can bring
		// the reply. The restore must look again at which slot is open before it writes.
		const Engine::RoutineRef look = CloudAuthScreen::I->Run(GarageCloudSync::RestoreMissingSlots());
		SaveGameSystem::Activate(1);
		ASSERT_TRUE(Await([&] { return look.Done(); }));
		EXPECT_FALSE(fs::exists(career)) << "he opened that slot before the cloud's reply came";
		// Removes the link, not a copy. With the obstacle gone, the game finds the item in its own
		// backup after a restart.
		fs::remove(copies / "tv_20000101_000000.tvs");
		game.Restart("");
		EXPECT_TRUE(Career().FindItem(uid));
	}
}

TEST_F(CloudCopyTest, ACareerThatOpensOnlyElsewhereWaitsUntilHeHasPlayedHere) {
	CopyACareerAndGoToAnotherDevice();
	SignInAndPlay();
	EXPECT_TRUE(game.Sees("si apre solo sul dispositivo che l'ha salvata"));
	game.Seconds(200);
	EXPECT_FALSE(game.Sees("si apre solo sul dispositivo")) << "once";
	// Both uploads are still those of the first device; the untouched career here has replaced
	// nothing.
	EXPECT_EQ(backEnd.Count("garage_save_put"), 2);
	EXPECT_EQ(backEnd.Count("garage_sync_parts"), 2) << "its sales are the other device's";
	EXPECT_THAT(GarageCloudSync::WhyNoTrade(), testing::HasSubstr("su un altro dispositivo"));
	// From here on he has played on this device, so his career may take the place of the one he
	// was told about.
	Career().AddItem(Tests::PricedPart());
	SaveGameSystem::Save(false, "");
	game.Restart("");
	CloudAuthScreen::Begin();
	EXPECT_TRUE(Await([&] { return backEnd.Count("garage_save_put") == 3; })) << "he was told: he is not asked";
	DeviceKeyVault::ResetForTests();
}

TEST_F(CloudCopyTest, WhoHasPlayedHereIsAskedBeforeACareerThatOpensOnlyElsewhereIsReplaced) {
	CopyACareerAndGoToAnotherDevice();
	// Played before signing in, which is why a question comes here and not just a notice.
	const std::string mine = Career().AddItem(Tests::PricedPart())->uid;
	SignIn();
	ASSERT_TRUE(AwaitText("Sostituisci la copia"));
	game.Click("Lasciala");
	ASSERT_TRUE(Await([] { return CloudAuthScreen::Ready; }));
	SaveGameSystem::Save(false, "");
	game.Seconds(200);
	EXPECT_FALSE(game.Sees("Sostituisci la copia")) << "once in a run";
	// Two uploads and two exchanges, all from the first device: leaving the copy alone stops both
	// here.
	EXPECT_EQ(backEnd.Count("garage_save_put") + backEnd.Count("garage_sync_parts"), 4);
	EXPECT_THAT(GarageCloudSync::WhyNoTrade(), testing::HasSubstr("al prossimo avvio"));

	// The answer holds for one run. The next start asks again, and this time the copy is replaced.
	game.Restart("");
	CloudAuthScreen::Begin();
	ASSERT_TRUE(AwaitText("Sostituisci la copia"));
	game.Click("Sostituisci la copia");
	EXPECT_TRUE(Await([&] { return backEnd.Count("garage_save_put") == 3; }));
	EXPECT_TRUE(Career().FindItem(mine));
	game.Restart("");
	CloudAuthScreen::Begin();
	EXPECT_TRUE(Await([] { return CloudAuthScreen::Ready; })) << "and is not asked again";
	DeviceKeyVault::ResetForTests();
}

TEST_F(CloudCopyTest, WhoHasPlayedInAnotherSlotIsAskedToo) {
	CopyACareerAndGoToAnotherDevice();
	backEnd.Change([&](Tests::Online::World& world) { // a second one there
		auto& saves = world.AccountNamed(marco).saves;
		// The same files under a second number, so slot 2 can't be opened on this device either.
		saves[2] = saves.at(1);
		saves[2]["slot"] = 2;
	});
	Career().AddItem(Tests::PricedPart());
	SaveGameSystem::Save(false, "");
	// Signs in from the untouched slot 2, so he is only told. Back in slot 1, where he has played,
	// the next round has to ask before it uploads.
	SaveGameSystem::Activate(2);
	SignInAndPlay();
	EXPECT_TRUE(game.Sees("si apre solo sul dispositivo che l'ha salvata"));
	SaveGameSystem::Activate(1);
	SaveGameSystem::Save(false, "");
	game.Seconds(91);
	ASSERT_TRUE(AwaitText("Sostituisci la copia"));
	EXPECT_TRUE(game.Sees("Si aprono solo sul dispositivo che le ha salvate")) << "he may lose both";
	EXPECT_EQ(backEnd.Count("garage_save_put"), 2);
	DeviceKeyVault::ResetForTests();
}

TEST_F(CloudCopyTest, WhatWasBoughtLastIsCopiedAtQuitting) {
	SignInAndPlay();
	ASSERT_TRUE(Await([&] { return backEnd.Count("garage_sync_parts") == 1; }));
	const std::string uid = Career().AddItem(Tests::PricedPart())->uid;
	// Neither a Save() nor the wait of 90 s comes before it: the last upload has to take the
	// career as it stands.
	GarageCloudSync::BeginLastUpload();
	EXPECT_TRUE(Await([] { return !GarageCloudSync::LastUploadGoesOn(); }));
	EXPECT_EQ(backEnd.Count("garage_save_put"), 2);
	LoseTheDataFolder();
	SignInAndPlay();
	EXPECT_TRUE(Career().FindItem(uid));

	// Waits for one more exchange to pass before the line is made to stall.
	const int exchanges = backEnd.Count("garage_sync_parts");
	ASSERT_TRUE(Await([&] { return backEnd.Count("garage_sync_parts") > exchanges; }));
	backEnd.Fail("garage_save_put", BackEnd::Fault::Stall);
	GarageCloudSync::BeginLastUpload();
	// 4.9 s and then 0.2 s more: the upload may hold up quitting for about 5 s, and the limit has
	// to fall between the two checks.
	game.Seconds(4.9);
	EXPECT_TRUE(GarageCloudSync::LastUploadGoesOn());
	game.Seconds(0.2);
	EXPECT_FALSE(GarageCloudSync::LastUploadGoesOn()) << "nobody waits longer for a dead line";
	backEnd.Resume();
}

TEST_F(CloudCopyTest, WhoIsAtWorkIsCopiedToo) {
	// Both reads of the cloud fail at first, so nothing may be uploaded yet. The third comes while
	// he is in the workshop, and the first upload has to follow from there.
	backEnd.Fail("garage_saves", BackEnd::Fault::Refuse, 2);
	SignInAndPlay();
	ASSERT_TRUE(Await([&] { return backEnd.Count("garage_saves") == 2; }));
	Engine::Scenes::LoadNow(WorkshopSaveSystem::ClassicScene);
	game.Seconds(91);
	EXPECT_TRUE(Await([&] { return backEnd.Count("garage_save_put") == 1; }));
}

TEST_F(CloudCopyTest, WhoHasPlayedChoosesBetweenHisCareerAndTheClouds) {
	SignInAndPlay();
	const std::string old = Career().AddItem(Tests::PricedPart())->uid;
	SaveGameSystem::Save(false, "");
	game.Seconds(91);
	ASSERT_TRUE(Await([&] { return backEnd.Count("garage_save_put") == 2; }));
	// The order matters: after "Riprendi quella" the cloud still holds the old career, which the
	// second round needs for its question. "Tieni questa" replaces it.
	for (const char* answer : {"Riprendi quella", "Tieni questa"}) {
		const int uploads = backEnd.Count("garage_save_put");
		LoseTheDataFolder();
		const std::string mine = Career().AddItem(Tests::PricedPart())->uid;
		SignIn();
		ASSERT_TRUE(AwaitText("Nel cloud c'è un'altra carriera"));
		// Long enough for another upload, but while the question is open neither career may
		// replace the other.
		game.Seconds(91);
		EXPECT_EQ(backEnd.Count("garage_save_put"), uploads);
		game.Click(answer);
		ASSERT_TRUE(Await([&] { return backEnd.Count("garage_save_put") > uploads; }));
		const bool takesOld = answer == std::string("Riprendi quella");
		EXPECT_EQ(bool(Career().FindItem(old)), takesOld);
		EXPECT_EQ(bool(Career().FindItem(mine)), !takesOld);
		const std::vector<fs::path> backups = SaveGameSystem::Backups(1);
		ASSERT_EQ(backups.size(), takesOld ? 2u : 1u) << "what gave way is kept";
	}
}

TEST_F(CloudCopyTest, TwoAccountsOnOneMachineKeepTheirCareersApart) {
	backEnd.AddAccount("luca@example.it", "segreta", "Luca");
	SignInAndPlay();
	const std::string uid = Career().AddItem(Tests::PricedPart())->uid;
	SaveGameSystem::Save(false, "");
	game.Seconds(91);
	ASSERT_TRUE(Await([&] { return backEnd.Count("garage_save_put") == 2; }));

	CloudSession::SignOut();
	game.Restart("");
	// A new career in the same slot, with an item so that it counts as played. Signing in as Luca
	// uploads it to his account, and the counter goes on from 2 because it covers both accounts.
	SaveGameSystem::NewCareer(1, 0, "ru3", true, RealismLevel::Facile, AllodolaSimDatabase::Load());
	Career().AddItem(Tests::PricedPart());
	SignIn("luca@example.it");
	ASSERT_TRUE(Await([&] { return backEnd.Count("garage_save_put") == 3; }));

	CloudSession::SignOut();
	game.Restart("");
	SignIn();
	ASSERT_TRUE(AwaitText("Nel cloud c'è un'altra carriera")) << "Luca's must not replace it unasked";
	// Leaves the sign-in screen with the question open. It must come again with a later round
	// instead of being taken as answered.
	Engine::Scenes::LoadNow(AllodolaSim::SceneTransitionManager::HubScene);
	game.Seconds(91);
	ASSERT_TRUE(AwaitText("Nel cloud c'è un'altra carriera")) << "he left without an answer";
	game.Click("Riprendi quella");
	EXPECT_TRUE(Await([&] { return bool(Career().FindItem(uid)); }));
}

TEST_F(CloudCopyTest, NothingIsUploadedBeforeTheCloudWasRead) {
	backEnd.Fail("garage_saves", BackEnd::Fault::Refuse);
	// The failures are used up in order: the first read is refused, the second gets a reply of the
	// wrong shape. Neither says that the cloud is empty, so neither allows an upload.
	backEnd.Fail("garage_saves", BackEnd::Fault::AsList); // nothing that tells of a slot
	SignInAndPlay();
	ASSERT_TRUE(Await([&] { return backEnd.Count("garage_saves") == 2; })) << "at the hand-over, then the first round";
	std::string refusal;
	CloudAuthScreen::I->Run(GarageCloudSync::SyncParts([&](const std::string& error) { refusal = error; }));
	EXPECT_TRUE(Await([&] { return !refusal.empty(); })) << "nor does the market trade with this career";
	EXPECT_EQ(backEnd.Count("garage_save_put") + backEnd.Count("garage_sync_parts"), 0);
	game.Seconds(91);
	EXPECT_TRUE(Await([&] { return backEnd.Count("garage_save_put") == 1; })) << "the next round could read it";
}

TEST_F(CloudCopyTest, AGameThatComesOnlineLateIsCopiedToo) {
	SignInAndPlay();
	ASSERT_TRUE(Await([&] { return backEnd.Count("garage_save_put") == 1; }));
	game.Restart("");
	backEnd.Fail("app_config", BackEnd::Fault::Refuse);
	CloudAuthScreen::Begin();
	ASSERT_TRUE(Await([] { return CloudAuthScreen::Ready && CloudSession::Offline; }));
	// The game tries again by itself after about half a minute, without a new sign-in.
	game.Seconds(31);
	ASSERT_TRUE(Await([] { return !CloudSession::Offline; }));
	SaveGameSystem::Save(false, "");
	EXPECT_TRUE(Await([&] { return backEnd.Count("garage_save_put") == 2; }));
}

TEST_F(CloudCopyTest, ACareerThatComesLateDisturbsNobodyAtWork) {
	SignInAndPlay();
	const std::string uid = Career().AddItem(Tests::PricedPart())->uid;
	SaveGameSystem::Save(false, "");
	game.Seconds(91);
	ASSERT_TRUE(Await([&] { return backEnd.Count("garage_save_put") == 2; }));

	LoseTheDataFolder();
	// The read at signing in breaks off, so the career arrives with a later round, when he is
	// already in the workshop.
	backEnd.Fail("garage_saves", BackEnd::Fault::Cut);
	SignInAndPlay();
	Engine::Scenes::LoadNow(WorkshopSaveSystem::WorkshopScene);
	game.Seconds(91);
	ASSERT_TRUE(Await([&] { return backEnd.Count("garage_saves") >= 3; }));
	// Gives the reply some frames to take effect, as the next check is that nothing happens.
	game.Frames(10);
	EXPECT_FALSE(Career().FindItem(uid));
	EXPECT_EQ(backEnd.Count("garage_save_put"), 2) << "nor does his new career replace it";
	// Back in the hub nothing is under way that a change of career could disturb, so the next
	// round may bring it.
	Engine::Scenes::LoadNow(AllodolaSim::SceneTransitionManager::HubScene);
	game.Seconds(91);
	EXPECT_TRUE(Await([&] { return bool(Career().FindItem(uid)); }));
}

TEST_F(CloudCopyTest, ABadRowLeavesNothingAndTheNextFollows) {
	SetSave(0, {{"slot.json", Base64("{}")}});
	// The first file is good and the second can't be decoded. Slot 2 must not be left with half a
	// career.
	SetSave(2, {{"torvella.tvs", Base64("x")}, {"slot.json", "***"}});
	// Names with folders in front: "../../slot.json" has to end up as slot.json inside the slot's
	// own folder, and the text file must not be written there at all.
	SetSave(3, {{"../../slot.json", Base64("{\"name\":\"Terza\"}")}, {"../../../fuori.txt", Base64("x")}});
	SignInAndPlay();
	EXPECT_FALSE(SaveGameSystem::SlotExists(2));
	ASSERT_TRUE(SaveGameSystem::SlotExists(3));
	EXPECT_EQ(SaveGameSystem::ReadMeta(3)->name, "Terza");
	// Exactly one entry, the slot.json whose name was read above.
	EXPECT_EQ(std::distance(fs::directory_iterator(SaveGameSystem::SlotFolder(3)), {}), 1);
}
