/*
 * Checks how the state of the workshop is cached, saved and read back, above all when the file
 * can't be read or written. Sim and StateFor work on a cache that SaveAll writes out, and
 * ResetCache stands for a new start of the game, so the next access reads the file again. The rule
 * behind the failure tests is that a player's file is either set aside or left untouched, but not
 * overwritten unread.
 */
#include "data/career/workshop_file.h"

#include "data/career/career_file.h"
#include "data/data_test.h"
#include "engine/core/clock.h"
#include "engine_core/full_disk.h"
#include "engine_core/held_files.h"

using namespace Torvella;
using namespace Torvella::WorkshopSaveSystem;
namespace Files = Engine::Files;
namespace Clock = Engine::Clock;

namespace {

// One tick is 100 ns.
constexpr int64_t Second = 10'000'000; // ticks

class WorkshopStoreTest : public DataTest {
protected:
	WorkshopStoreTest() {
		Clock::UseVirtualTime(true);
		EncryptedLocalSaveManager::DeleteSave();
		ResetCache();
		scooter.uid = "v1";
	}
	// LoadScene and the cache outlive a test. The hook must go because ARaceLeadsOutAndBack sets
	// one that refers to its own local string.
	~WorkshopStoreTest() override {
		LoadScene.Set({});
		EncryptedLocalSaveManager::DeleteSave();
		ResetCache();
		Clock::UseVirtualTime(false);
	}
	std::vector<std::string> FilesSetAside() const {
		std::vector<std::string> contents;
		for (const auto& entry : std::filesystem::directory_iterator(folder.path))
			if (entry.path().string().find(".broken") != std::string::npos)
				contents.push_back(Files::ReadText(entry.path()));
		return contents;
	}

	OwnedVehicle scooter;
	const DatabasePtr database = AllodolaSimDatabase::Load();
};

} // namespace

TEST_F(WorkshopStoreTest, AVehicleGetsOneStateAndKeepsIt) {
	const StatePtr state = StateFor(scooter, *database);
	EXPECT_FALSE(state->assembly->installed.empty());
	EXPECT_EQ(StateFor(scooter, *database), state);
	EXPECT_FALSE(std::filesystem::exists(FilePath())) << "nothing is written yet";

	state->fuelOilPct = 3.5f;
	ASSERT_TRUE(SaveAll()) << "no live career is no failure";
	ResetCache();
	const StatePtr again = StateFor(scooter, *database);
	EXPECT_EQ(again->fuelOilPct, 3.5f);
	EXPECT_EQ(again->assembly->installed.size(), state->assembly->installed.size());
	EXPECT_EQ(Sim()->vehicles.size(), 1u);
	EXPECT_EQ(Sim()->pendingTab, -9);
}

TEST_F(WorkshopStoreTest, TheHeadCoolsWhileNobodyLooks) {
	const int64_t now = Clock::UtcTicks();
	// After 600 s the excess over 22 degrees has shrunk to 1/e: 22 + 98 / 2.718 = 58.05. A head at
	// 22 stays there, and a time in the future or of 0 changes nothing. The second read must not
	// count the same 600 s again, which would bring it down to about 35.
	const struct {
		float storedC;
		int64_t storedAt;
		float readC;
	} cases[] = {
		{120, now - 600 * Second, 58.05f}, {22, now - 600 * Second, 22}, {120, now + Second, 120}, {120, 0, 120}};
	for (const auto& [storedC, storedAt, readC] : cases) {
		const StatePtr state = StateFor(scooter, *database);
		state->chtResidualC = storedC;
		state->chtSavedUtcTicks = storedAt;
		EXPECT_NEAR(StateFor(scooter, *database)->chtResidualC, readC, 0.01);
		EXPECT_NEAR(StateFor(scooter, *database)->chtResidualC, readC, 0.01) << "at once again";
	}
}

TEST_F(WorkshopStoreTest, AnOldAssemblyIsConvertedOnceOnly) {
	AssemblyProgress& assembly = *StateFor(scooter, *database)->assembly;
	// Layout 0 makes the next StateFor convert the assembly and mark it as 10. That mark is what
	// later tells an assembly the player emptied from one still to be converted.
	assembly.layout = 0;
	StateFor(scooter, *database);
	EXPECT_EQ(assembly.layout, 10);
	assembly.installed.clear(); // the player takes the scooter apart
	EXPECT_TRUE(StateFor(scooter, *database)->assembly->installed.empty());
}

TEST_F(WorkshopStoreTest, AnUnreadableFileIsKept) {
	std::string notice;
	const Engine::Subscription heard(EncryptedLocalSaveManager::OnTrouble, [&](const auto& text) { notice = text; });
	// The first text doesn't parse, the second parses but has a number for a list. Both must
	// survive side by side, so setting aside the second may not replace the first.
	for (const std::string_view broken : {"{\"vehicles\":[", "{\"vehicles\":5}"}) {
		Files::WriteWhole(FilePath(), broken);
		ResetCache();
		EXPECT_TRUE(Sim()->vehicles.empty());
		EXPECT_TRUE(SaveAll());
	}
	EXPECT_THAT(FilesSetAside(), testing::UnorderedElementsAre("{\"vehicles\":[", "{\"vehicles\":5}"));
	EXPECT_THAT(log, testing::Contains(testing::StartsWith("[AllodolaSim] stato illeggibile, ne creo uno nuovo: ")));
	EXPECT_THAT(notice, testing::StartsWith("Lo stato dell'officina non si apre"));
}

TEST_F(WorkshopStoreTest, WhatTheSystemRefusesToReadIsSetAside) {
	std::filesystem::create_directories(FilePath()); // reading it fails, whoever asks
	// The first run has to move the directory away, or its save would have no place to go. The
	// second reads back "x" and adds another, which proves that the save was real.
	for (int run = 0; run < 2; ++run) {
		ResetCache();
		Sim()->lastRaceResult += "x";
		EXPECT_TRUE(SaveAll());
	}
	EXPECT_EQ(Sim()->lastRaceResult, "xx");
	EXPECT_TRUE(std::filesystem::is_directory(FilePath() += ".broken"));
}

TEST_F(WorkshopStoreTest, WhatAnotherProgramHoldsIsNotWrittenOver) {
	Files::WriteWhole(FilePath(), std::string_view(R"({"vehicles":[{"racesWon":7}]})"));
	ResetCache();
	{
		const HeldFiles held;
		EXPECT_TRUE(Sim()->vehicles.empty());
	}
	// The file is free again, but the cache still holds the empty state from the failed read.
	// Writing that would lose the 7 races won; only ResetCache and a new read allow saving.
	EXPECT_FALSE(SaveAll()) << "still unread";
	ResetCache();
	EXPECT_TRUE(SaveAll());
	EXPECT_EQ(Sim()->vehicles.at(0)->racesWon, 7);

	ResetCache();
	std::filesystem::rename(FilePath(), folder.path / "real");
	// A link to itself makes every lookup of the path fail. The rename further down replaces the
	// link with the real file, and saving must still be refused.
	std::filesystem::create_symlink(FilePath(), FilePath()); // it can't even be looked for, as in a closed folder
	std::vector<std::string> notices;
	const Engine::Subscription heard(EncryptedLocalSaveManager::OnTrouble,
									 [&](const auto& text) { notices.push_back(text); });
	EXPECT_TRUE(Sim()->vehicles.empty());
	EXPECT_THAT(notices, testing::ElementsAre(testing::HasSubstr("Chiudi il gioco e riaprilo")));
	std::filesystem::rename(folder.path / "real", FilePath());
	EXPECT_FALSE(SaveAll());

	notices.clear();
	ResetCache();
	{
		const HeldFiles held;
		// Both files fail to load here, yet the player is to be told once.
		EncryptedLocalSaveManager::LoadOrCreate();
		Sim();
	}
	EXPECT_EQ(notices.size(), 1u) << "of career and workshop together";
}

TEST_F(WorkshopStoreTest, AFailedSaveSaysSoAndKeepsTheOldFile) {
	StateFor(scooter, *database);
	ASSERT_TRUE(SaveAll());
	const std::string old = Files::ReadText(FilePath());
	{
		const FullDisk full(100);
		EXPECT_FALSE(SaveAll());
	}
	EXPECT_THAT(log, testing::Contains(testing::StartsWith("[AllodolaSim] salvataggio fallito: ")));
	EXPECT_EQ(Files::ReadText(FilePath()), old);

	Main();
	// A directory in place of the career file makes writing it fail. The old file has to go first,
	// as create_directory can't replace it. SaveAll answers for both files, so the workshop alone
	// isn't enough.
	std::filesystem::remove(EncryptedLocalSaveManager::FilePath());
	std::filesystem::create_directory(EncryptedLocalSaveManager::FilePath());
	EXPECT_FALSE(SaveAll()) << "the career was not written";
}

TEST_F(WorkshopStoreTest, ARaceLeadsOutAndBack) {
	std::string heard;
	LoadScene.Set([&](const std::string& scene, const std::string& reason) { heard = scene + ", " + reason; });
	GoToRace("race_drag400");
	EXPECT_EQ(heard, "StreetRace_TestTrack, prima della gara");
	EXPECT_EQ(Sim()->pendingRaceId, "race_drag400");

	SaveData career;
	AllodolaVehicleState state;
	RecordRace(state, true, 150, career);
	RecordRace(state, false, 0, career);
	EXPECT_EQ(career.money, 150);
	EXPECT_EQ(state.racesRun, 2);
	EXPECT_EQ(state.racesWon, 1);
	ReturnToWorkshop("Vinta!");
	EXPECT_EQ(heard, "Garage_Allodola_Workshop, dopo la gara");
	EXPECT_EQ(Sim()->lastRaceResult, "Vinta!");
}
