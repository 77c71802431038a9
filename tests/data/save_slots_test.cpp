/*
 * Takes the slot system through whole sessions on virtual time: starting, saving, backing up,
 * restoring, switching slots and shutting down, with files on disk. The fixture sets the hooks
 * through which SaveGameSystem reaches the game, and notes the settings applied and the saves
 * reported. Career() and WorkshopSaveSystem both work on whatever slot is active, so what they
 * give changes with Start, Activate and a restore. Failures come from a nearly full disk or from a
 * folder standing where a file belongs, and the checks then compare what is in memory and what is
 * on disk.
 */
#include "data/career/save_slots.h"

#include "data/career/career_file.h"
#include "data/career/workshop_file.h"
#include "data/data_test.h"
#include "data/online/cloud_session.h"
#include "data/online/online_mode_gate.h"
#include "engine/core/clock.h"
#include "engine/core/loop.h"
#include "engine/core/node.h"
#include "engine/core/preferences.h"
#include "engine_core/full_disk.h"

using namespace Torvella;
using namespace Torvella::SaveGameSystem;
using testing::Contains;
using testing::StartsWith;
namespace Files = Engine::Files;
namespace fs = std::filesystem;

namespace {

// Asks anew at each call, because starting, activating or restoring a career puts another object
// in its place. A reference kept across one of these would not show the new career.
SaveData& Career() { return *EncryptedLocalSaveManager::Current(); }

/// The game as it starts on a fresh device. `settings` are the career's, as they were last applied.
class SaveSlotsTest : public DataTest {
protected:
	SaveSlotsTest() {
		Engine::Clock::UseVirtualTime(true);
		Engine::Preferences::Reload();
		SaveGameSystem::PlayerScooter.Set([](SaveData& career) { return career.vehicles.at(0); });
		// The nickname takes the id of the level applied and ScooterTitle hands it back, so the
		// vehicle summary of a slot shows which level its scooter was given.
		SaveGameSystem::ApplyLevel.Set(
			[](SaveData&, OwnedVehicle& scooter, const ElaborationLevel& level) { scooter.nickname = level.id; });
		SaveGameSystem::ScooterTitle.Set([](SaveData&, OwnedVehicle& scooter) { return scooter.nickname; });
		// The three hooks write into one string. SetGuide starts it afresh and the others append,
		// so a text like "guide 0 assist" also checks that the guide is set first, then the
		// clutch, then the steering.
		SetGuide.Set([this](bool on) { settings = on ? "guide" : "no guide"; });
		SetClutchMode.Set([this](ClutchMode mode) { settings += " " + std::to_string(int(mode)); });
		SetSteerAssist.Set([this](bool on) { settings += on ? " assist" : " free"; });
		NotifySaved.Set([this] { ++notified; });
	}
	~SaveSlotsTest() override {
		// Comes first because shutting down can still save, which needs the slot and the hooks in
		// place. The hooks are global and some of them hold this, so they must be emptied before
		// the fixture is gone.
		Engine::Loop::Shutdown();
		ResetForTests();
		EncryptedLocalSaveManager::DeleteSave();
		SaveGameSystem::PlayerScooter.Set({});
		SaveGameSystem::ApplyLevel.Set({});
		SaveGameSystem::ScooterTitle.Set({});
		SetGuide.Set({});
		SetClutchMode.Set({});
		SetSteerAssist.Set({});
		NotifySaved.Set({});
		Cloud::CloudSession::Forget();
		Engine::Clock::UseVirtualTime(false);
	}

	/// The program ends and starts again.
	static void Restart() {
		// Shutdown saves the active career on its way out, so AutoActivate may find newer data
		// than the last explicit Save wrote.
		Engine::Loop::Shutdown();
		AutoActivate();
	}
	void Start(int slot, int budget, RealismLevel realism = RealismLevel::Facile, const char* model = "ru3") {
		NewCareer(slot, budget, model, true, realism, database);
	}
	static void Wait(double seconds) { Engine::Loop::Frame(seconds, false); }

	const DatabasePtr database = AllodolaSimDatabase::Load();
	std::string settings;
	int notified = 0;
};

} // namespace

TEST_F(SaveSlotsTest, TheFirstStartOpensSlotOne) {
	AutoActivate();
	EXPECT_EQ(ActiveSlot(), 1);
	EXPECT_EQ(LastSlot(), 1);
	EXPECT_EQ(Career().money, 6000);
	EXPECT_EQ(ReadMeta(1)->name, "Carriera 1");
	EXPECT_FALSE(ReadMeta(2));
	EXPECT_EQ(settings, "guide 0 assist");

	settings = "";
	Restart();
	EXPECT_EQ(settings, "") << "the player's own settings stay";
	// A remembered slot that cannot be opened must not stop the start, which falls back to slot 1.
	Engine::Preferences::SetInt("AllodolaSim.ActiveSlot", 4);
	Restart();
	EXPECT_EQ(ActiveSlot(), 1);
}

TEST_F(SaveSlotsTest, TheSingleCareerOfOlderVersionsMovesIntoSlotOne) {
	// With no slot active, SaveAll writes to the place outside the slots where the single career
	// used to lie.
	ResetForTests();
	Career().money = 77;
	ASSERT_TRUE(WorkshopSaveSystem::SaveAll());
	{
		// The move succeeds with hardly any room left because it links the files and does not copy
		// them.
		const FullDisk full(100);
		Restart();
		EXPECT_EQ(Career().money, 77) << "a new one would keep it out for good";
	}
	// Shutting down must come before the removal, or its save would put slot 1 back. With the
	// slots gone, the next start has to move the old career once more.
	Engine::Loop::Shutdown();
	fs::remove_all(Root());
	const fs::path inTheWay = SlotFolder(1) / WorkshopFile / "x"; // where no link can be made, a copy is
	fs::create_directories(inTheWay);
	std::string notice;
	const Engine::Subscription heard(EncryptedLocalSaveManager::OnTrouble, [&](const auto& text) { notice = text; });
	{
		const FullDisk full(100);
		AutoActivate();
	}
	EXPECT_THAT(notice, StartsWith("Il disco è pieno"));
	fs::remove_all(inTheWay.parent_path());
	EXPECT_FALSE(Save(false, "")) << "room came too late for this run";
	// After a failed move the whole run is closed to saving, and to new careers in any slot tried
	// here, since either could shut the old career out. Only the next start tries the move again.
	for (const int slot : {1, 2}) EXPECT_THROW(Start(slot, 1000), std::runtime_error);
	Restart();
	EXPECT_EQ(Career().money, 77);
	EXPECT_EQ(ReadMeta(1)->name, "Carriera 1 (salvataggio precedente)");
	Career().money = 78;
	ASSERT_TRUE(Save(false, ""));
	Restart();
	EXPECT_EQ(Career().money, 78);
}

TEST_F(SaveSlotsTest, ACareerComesBackWithItsRecordsAndItsBackup) {
	NewCareer(2, 6000, "50", false, RealismLevel::Simulazione, database);
	EXPECT_EQ(settings, "no guide 2 free");
	EXPECT_FALSE(EncryptedLocalSaveManager::ApplyBalance(Career())) << "a restart makes no worn clutch new";
	const LevelPtr level = database->Level(1);
	const StatePtr state = WorkshopSaveSystem::StateFor(*Career().vehicles[0], *database);
	EXPECT_EQ(state->levelId, level->id);
	EXPECT_EQ(state->machiningDone, level->requiredMachining);
	// The weaker run comes second, so the 9.1 expected in the summary proves that the best is kept
	// and not the latest.
	RecordDyno(state.get(), 9.1f, 6300);
	RecordDyno(state.get(), 8, 7000);
	RecordRace(state.get(), "race_drag400", 23.4f, true);
	RecordRace(state.get(), "race_drag400", 24, false);
	// The three calls end in one record. The best time stays 23.4, because 24 is slower and 0
	// counts as no time, yet the win that came with the 0 is counted, which makes 2.
	RecordRace(state.get(), "race_drag400", 0, true);
	state->racesRun = 3;
	Career().money = 5400;
	Wait(90);
	EXPECT_TRUE(Save(true, "test"));
	EXPECT_THAT(log, Contains("[Salvataggi] slot 2 salvato (test)"));

	Start(3, 2000, RealismLevel::Realistico);
	EXPECT_EQ(Career().money, 2000);
	EXPECT_EQ(settings, "guide 1 assist");

	Activate(2);
	EXPECT_EQ(settings, "no guide 2 free");
	EXPECT_EQ(Career().money, 5400);
	const StatePtr again = WorkshopSaveSystem::FindState(Career().vehicles[0]->uid);
	ASSERT_TRUE(again && again->raceRecords.size() == 1);
	EXPECT_EQ(again->raceRecords[0]->bestTime, 23.4f);
	EXPECT_EQ(again->raceRecords[0]->wins, 2);

	Career().money = 100;
	// Written without a backup, so the latest backup still holds 5400 and not 100.
	EXPECT_TRUE(Save(false, ""));
	EXPECT_TRUE(RestoreLatestBackup(2));
	EXPECT_EQ(Career().money, 5400);
	EXPECT_EQ(Backups(2).size(), 2u);
	EXPECT_FALSE(RestoreLatestBackup(3));

	// Read after the restore, so the summary must have come back together with the career. The 90
	// seconds of play are those of Wait(90).
	const SlotMeta meta = *ReadMeta(2);
	EXPECT_EQ(meta.money, 5400);
	EXPECT_EQ(meta.startBudget, 6000);
	EXPECT_EQ(meta.vehicleSummary, level->id);
	EXPECT_EQ(meta.bestDynoCv, 9.1f);
	EXPECT_EQ(meta.racesRun, 3);
	EXPECT_EQ(meta.playTimeS, 90);
	EXPECT_EQ(meta.realism, RealismLevel::Simulazione);
}

TEST_F(SaveSlotsTest, TheBudgetGivesWayToTheWallet) {
	const struct {
		int budget;
		int64_t wallet; // -1 = not signed in
		int money;
	} cases[] = {{-100, -1, 0}, {3000, -1, 3000}, {3000, 5'000'000'000, 2147483647}, {3000, 0, 0}};
	for (const auto& [budget, wallet, money] : cases) {
		// A negative wallet means signed out, and the budget counts, with -100 raised to 0.
		// Otherwise the credits replace it: 5,000,000,000 does not fit an int and stops at
		// 2147483647, while 0 is a real balance and gives 0. The summary keeps the budget as it
		// was asked for, even -100.
		Cloud::CloudSession::SetRefreshToken(wallet < 0 ? "" : "token");
		Cloud::CloudSession::Credits = wallet;
		Cloud::CloudSession::WalletMigrated = wallet >= 0;
		Start(1, budget);
		EXPECT_EQ(Career().money, money);
		EXPECT_EQ(ReadMeta(1)->startBudget, budget);
	}
}

TEST_F(SaveSlotsTest, ANewCareerCostsTheOldOneOnlyWhenItIsSaved) {
	Start(1, 1000);
	Start(2, 2000);
	const SavePtr live = EncryptedLocalSaveManager::Current();
	// A failed start must leave the active slot, the folder of the career store and the live
	// object as they were. If the folder stayed on slot 1, the next save of the career in slot 2
	// would land on top of the old one.
	const auto mustFail = [&](const char* why) {
		EXPECT_THROW(Start(1, 3000), std::runtime_error) << why;
		EXPECT_EQ(ActiveSlot(), 2);
		EXPECT_EQ(EncryptedLocalSaveManager::SlotFolder(), SlotFolder(2));
		EXPECT_EQ(EncryptedLocalSaveManager::Current(), live);
	};
	// A plain file takes the name of the backup folder, so the old career cannot be backed up and
	// must not be replaced.
	Files::WriteWhole(SlotFolder(1) / "backup", std::string_view("in the way"));
	mustFail("no backup");
	EXPECT_FALSE(fs::exists(SlotFolder(1) / "backup.tmp")) << "the next save may need its room";
	fs::remove(SlotFolder(1) / "backup");
	fs::remove(SlotFolder(1) / "torvella.tvs.bak");
	// A folder with something in it cannot give way to a file, so this time the backup has its
	// room but writing the new career fails.
	fs::create_directories(SlotFolder(1) / "torvella.tvs.bak/in the way");
	mustFail("no new career");
	Activate(1);
	EXPECT_EQ(Career().money, 1000);

	fs::remove_all(SlotFolder(1) / "torvella.tvs.bak");
	Start(1, 3000);
	EXPECT_EQ(Career().money, 3000);
	EXPECT_TRUE(RestoreLatestBackup(1));
	EXPECT_EQ(Career().money, 1000);

	fs::create_directories(SlotFolder(3) / "torvella.tvs"); // reading it fails, whoever asks
	Start(3, 4000);
	EXPECT_EQ(Career().money, 4000);
}

TEST_F(SaveSlotsTest, AFailedSaveIsNotReportedAsDone) {
	Start(1, 1000);
	// Reads career and summary as a pair, to show that neither was replaced without the other.
	const auto saved = [] {
		return std::pair(Files::ReadBytes(SlotFolder(1) / CareerFile), Files::ReadText(SlotFolder(1) / SummaryFile));
	};
	const auto before = saved();
	Career().money = 5;
	// The long text goes into the workshop data and not into the career, so the save fails as a
	// whole although one part of it had room.
	WorkshopSaveSystem::Sim()->lastRaceResult = std::string(10'000, 'x');
	log.clear();
	{
		const FullDisk full(9'000); // the career alone would fit
		EXPECT_FALSE(Save(true, "test"));
	}
	EXPECT_THAT(log, testing::ElementsAre(StartsWith("[AllodolaSim] salvataggio fallito: "))) << "once";
	EXPECT_EQ(saved(), before);
	EXPECT_EQ(notified, 0);
	EXPECT_TRUE(Backups(1).empty());
	EXPECT_TRUE(Save(true, "test"));
	EXPECT_EQ(notified, 1);
}

TEST_F(SaveSlotsTest, FiveBackupsStay) {
	Start(1, 0);
	for (int i = 1; i <= 7; ++i) {
		Career().money = i;
		ASSERT_TRUE(Save(true, ""));
		Wait(i % 2); // some within the same second
	}
	EXPECT_EQ(Backups(1).size(), 5u);
	Career().money = 100;
	// Saves 6 and 7 share a second, because Wait(0) lies between them, and 7 must still count as
	// the later one.
	EXPECT_TRUE(RestoreLatestBackup(1));
	EXPECT_EQ(Career().money, 7);

	fs::rename(Backups(1).back(), SlotFolder(1) / "backup/99990101_000000_manuale"); // the clock was ahead
	for (const char* day : {"02", "03", "04", "05"})
		fs::create_directories(SlotFolder(1) / ("backup/999901" + std::string(day) + "_000000_manuale"));
	fs::create_directories(SlotFolder(1) / "backup/20000101_000000_dal_cloud"); // perhaps the only copy of a career
	// Five backups now carry names from the year 9999, which sort after today's. The new one must
	// still be the latest and survive the clearing, and so must the cloud one, although its name
	// is the oldest.
	ASSERT_TRUE(Backup(1, "adesso"));
	EXPECT_THAT(Backups(1).back().string(), testing::EndsWith("adesso"));
	EXPECT_THAT(Backups(1), Contains(testing::ResultOf([](const fs::path& p) { return p.string(); },
													   testing::EndsWith("dal_cloud"))));
}

TEST_F(SaveSlotsTest, ItSavesByItself) {
	AutoActivate();
	log.clear();
	// Hands over the log and empties it, so each check sees only what was written since the one
	// before.
	const auto saves = [&] { return std::exchange(log, {}); };
	Wait(1);
	// After 1 + 299 = 300 seconds nothing has been saved yet. The next two frames together bring
	// exactly one save.
	Wait(299);
	EXPECT_THAT(saves(), testing::IsEmpty());
	Wait(1);
	Wait(1);
	EXPECT_THAT(saves(), testing::ElementsAre("[Salvataggi] slot 1 salvato (automatico ogni 5 minuti)"));
	Engine::Loop::Pause(true);
	Engine::Loop::Pause(false);
	EXPECT_THAT(saves(), testing::ElementsAre("[Salvataggi] slot 1 salvato (app in pausa)"));
	// Changed in memory only, so the 9 found after the restart can come only from the save on
	// shutdown.
	Career().money = 9;
	Engine::Loop::Shutdown();
	EXPECT_THAT(saves(), testing::ElementsAre("[Salvataggi] slot 1 salvato (uscita)"));
	AutoActivate();
	EXPECT_EQ(Career().money, 9);
}

TEST_F(SaveSlotsTest, ABrokenSummaryIsReplaced) {
	Start(1, 1000);
	// A summary that breaks off must not make the slot look empty: ReadMeta logs the reason and
	// answers with the default name, and the next save writes a whole one.
	Files::WriteWhole(SlotFolder(1) / "slot.json", std::string_view("{\"money\":"));
	EXPECT_EQ(ReadMeta(1)->name, "Carriera 1");
	EXPECT_THAT(log, Contains(StartsWith("[Salvataggi] slot 1 riepilogo illeggibile: ")));
	ASSERT_TRUE(Save(false, ""));
	EXPECT_EQ(ReadMeta(1)->money, 1000);
}

TEST_F(SaveSlotsTest, TheGateStaysOffline) {
	// Going online is refused and logged, while going offline succeeds silently, so the log holds
	// just the two refusals.
	EXPECT_FALSE(OfflineOnlineModeGate::SetOnlineMode(true));
	EXPECT_TRUE(OfflineOnlineModeGate::SetOnlineMode(false));
	EXPECT_FALSE(OfflineOnlineModeGate::CanUseOnlineFeature("sfide"));
	EXPECT_THAT(log, testing::ElementsAre("[Gate] Online non disponibile in Fase 1 (offline-first).",
										  "[Gate] 'sfide' richiede modalita' Online (Fase 2)."));
}
