/*
 * Tests how a career is sealed, written and found again when its file, its copies, the disk or the
 * key let it down. LoadOrCreate turns from the main file to the .bak of the save before and then
 * to the copies in backups, and gives a new career with 6000 when none of them opens. Damaged
 * files are set aside as .illeggibile and saving goes on. What cannot be reached for the moment is
 * left where it is and blocks saving until it has been read, and several tests turn on that
 * difference.
 */
#include "data/career/career_file.h"

#include "data/data_test.h"
#include "engine/core/clock.h"
#include "engine/core/device.h"
#include "engine_core/full_disk.h"
#include "engine_core/held_files.h"

using namespace Torvella;
using namespace Torvella::EncryptedLocalSaveManager;
using Engine::Bytes;
using Engine::ByteView;
namespace Files = Engine::Files;
namespace fs = std::filesystem;

namespace {

// Points the store at a slot folder inside the test's own folder. Slot folder and device key are
// kept for the whole process, so both are given up again at the end.
class SaveStoreTest : public DataTest {
protected:
	SaveStoreTest() { SetSlotFolder(folder / "slot"); }
	~SaveStoreTest() override {
		SetSlotFolder({});
		DeviceKeyVault::ResetForTests();
	}

	// Carries the present balance revision, so ApplyBalance has nothing to do and the money alone
	// tells one career from another.
	static SavePtr CareerWith(int money) {
		const auto career = std::make_shared<SaveData>();
		career->money = money;
		career->balanceRev = BalanceRev;
		return career;
	}
	fs::path Previous() const { return folder / "slot/torvella.tvs.bak"; }
	static void UseNoKeyStore() {
		// The throw makes the store fall back to the older form of the seal, which begins with
		// TVS1.
		DeviceKeyVault::SetProvider([](const fs::path&) -> Bytes { throw std::runtime_error("nessuno"); });
	}
	// Goes by the last extension, so anything added to keep the names apart must stand before it.
	std::vector<Bytes> FilesSetAside() const {
		std::vector<Bytes> contents;
		for (const auto& entry : fs::directory_iterator(folder / "slot"))
			if (entry.path().extension() == ".illeggibile") contents.push_back(Files::ReadBytes(entry.path()));
		return contents;
	}
};

} // namespace

TEST_F(SaveStoreTest, ACareerComesBackAsItWas) {
	const SavePtr career = SaveData::CreateNew();
	career->vehicles[0]->nickname = "Perla è \"mia\"";
	ASSERT_TRUE(Save(career, true));
	// Save makes the given object the live one, while LoadOrCreate builds another from disk. The
	// equal fields below have therefore been through the file.
	EXPECT_EQ(Current(), career);
	const SavePtr again = LoadOrCreate();
	EXPECT_NE(again, career);
	EXPECT_EQ(again->vehicles[0]->nickname, career->vehicles[0]->nickname);
	EXPECT_EQ(again->playerId, career->playerId);
	EXPECT_EQ(again->balanceRev, 1);
}

TEST_F(SaveStoreTest, TheContainerHasItsFixedSize) {
	// The text is padded to the next multiple of 16, by a whole block if it already is one, and 68
	// bytes come on top: 0 gives 16 + 68 = 84, 1000 gives 1008 + 68 = 1076, and 1008 gives 1024 +
	// 68 = 1092. The smallest container thus has 84 bytes, and 83 are refused.
	const std::pair<size_t, size_t> cases[] = {{0, 84}, {1000, 1076}, {1008, 1092}};
	for (auto [text, container] : cases) EXPECT_EQ(Encrypt(std::string(text, 'x')).size(), container);
	EXPECT_EQ(TryDecrypt(Encrypt("ciao")), "ciao");
	EXPECT_FALSE(TryDecrypt(ByteView(Encrypt("")).first(83)));
	EXPECT_FALSE(TryDecrypt({}));
}

TEST_F(SaveStoreTest, AnyChangedByteIsRefusedAndTheFileKept) {
	const Bytes sealed = Encrypt("{}"); // a career with nothing in it
	ASSERT_TRUE(TryDecrypt(sealed));
	for (size_t i = 0; i < sealed.size(); ++i) {
		Bytes changed = sealed;
		// In the fourth byte '2' is 0x32 and becomes 0x31, which is '1'. TVS2 then reads as TVS1,
		// and the older path must refuse the file as well.
		changed[i] ^= 3; // makes the tag that of the older form, too
		// Clears what the round before set aside, as the check below expects exactly one file.
		fs::remove_all(folder / "slot");
		Files::WriteWhole(FilePath(), changed);
		EXPECT_EQ(LoadOrCreate()->money, 6000) << "byte " << i << " of the file was not checked";
		EXPECT_THAT(FilesSetAside(), testing::ElementsAre(changed));
	}
}

TEST_F(SaveStoreTest, NothingSetAsideIsOverwritten) {
	for (const char* content : {"primo", "secondo", "terzo"}) {
		Files::WriteWhole(FilePath(), std::string_view(content));
		fs::remove(Previous());
		Files::WriteWhole(Previous(), std::string_view(content));
		LoadOrCreate();
	}
	// Three rounds with two broken files each, and each needs a name of its own.
	EXPECT_EQ(FilesSetAside().size(), 6u);
}

TEST_F(SaveStoreTest, TheCareerBeforeTheBrokenOneIsSafe) {
	ASSERT_TRUE(Save(CareerWith(1)));
	// This save turns career 1 into the .bak, which is what remains when the main file breaks.
	ASSERT_TRUE(Save(CareerWith(2)));
	Files::WriteWhole(FilePath(), std::string_view("rotto"));
	EXPECT_EQ(LoadOrCreate()->money, 1);
	EXPECT_EQ(LoadOrCreate()->money, 1) << "also when nothing was saved since";
	ASSERT_TRUE(Save(CareerWith(3)));
	Files::WriteWhole(FilePath(), std::string_view("rotto"));
	EXPECT_EQ(LoadOrCreate()->money, 1) << "the broken file never takes the place of the copy";
}

TEST_F(SaveStoreTest, WhenBothAreBrokenAnHourlyCopyOpens) {
	std::string notice;
	const Engine::Subscription heard(OnTrouble, [&](const std::string& text) { notice = text; });
	ASSERT_TRUE(Save(CareerWith(3))); // which is also copied
	const auto spoil = [&] {
		for (const fs::path& file : {FilePath(), Previous()}) {
			fs::remove(file); // it may share its content with another
			Files::WriteWhole(file, std::string_view("rotto"));
		}
	};
	spoil();
	// The good copy gets a newer neighbour that is broken and, below, an older one that cannot be
	// read. The search must get past both.
	Files::WriteWhole(folder / "slot/backups" / ("tv_" + Engine::Clock::UtcStamp() + "_2.tvs"),
					  std::string_view("rotta anche questa"));
	const fs::path held = folder / "slot/backups/tv_20000101_000000.tvs";
	// A link to itself ends in a loop error for every user, whereas withdrawn permissions would
	// not stop root.
	fs::create_symlink(held, held); // nobody can read it now
	LoadOrCreate();
	EXPECT_FALSE(fs::exists(FilePath())) << "it may be the career saved last";
	fs::remove(held);
	const fs::path copies = folder / "slot/backups", real = folder / "real";
	fs::rename(copies, real);
	fs::create_directory_symlink(copies, copies); // nor can anybody enter their folder
	LoadOrCreate();
	EXPECT_FALSE(fs::exists(FilePath()));
	EXPECT_THAT(notice, testing::HasSubstr("non si apre (" + copies.string() + "): in questa partita non si salva"));
	fs::remove(copies);
	fs::rename(real, copies);
	{
		// The copy opens but cannot be written back as the main file. It must stay where it is, so
		// that the next start finds it again and can save it.
		const FullDisk full(100);
		EXPECT_EQ(LoadOrCreate()->money, 3);
	}
	EXPECT_FALSE(fs::exists(FilePath()));
	notice.clear();
	EXPECT_EQ(LoadOrCreate()->money, 3) << "at the next start, too";
	EXPECT_THAT(notice, testing::HasSubstr("ultima copia che si apre"));
	EXPECT_TRUE(fs::exists(FilePath())) << "it is saved at once";
	spoil();
	// Now nothing is left that opens and nothing that is merely out of reach, so a new career may
	// begin.
	fs::remove_all(folder / "slot/backups");
	EXPECT_EQ(LoadOrCreate()->money, 6000);
	EXPECT_THAT(notice, testing::HasSubstr("ne comincia una nuova"));
}

TEST_F(SaveStoreTest, WhatTheSystemRefusesToReadIsSetAside) {
	ASSERT_TRUE(Save(CareerWith(5)));
	// The .bak is now the only career. The folder put in place of the main file will not become
	// readable later, so it is moved out of the way and saving goes on.
	fs::rename(FilePath(), Previous());
	fs::create_directories(FilePath()); // reading it fails, whoever asks
	EXPECT_EQ(LoadOrCreate()->money, 5);
	EXPECT_TRUE(Save(CareerWith(4)));
	EXPECT_EQ(LoadOrCreate()->money, 4);
	EXPECT_TRUE(fs::is_directory(FilePath() += ".illeggibile"));
}

TEST_F(SaveStoreTest, WhatAnotherProgramHoldsIsNotWrittenOver) {
	Files::WriteWhole(FilePath(), Encrypt(R"({"money":5})"));
	SavePtr career;
	{
		// While this lives the main file cannot be read. The career given out meanwhile is new,
		// and a second call returns the same object, so what was changed in it is not lost.
		const HeldFiles held;
		career = LoadOrCreate();
		EXPECT_EQ(career->money, 6000);
		EXPECT_EQ(LoadOrCreate(), career) << "the live one";
	}
	// The file is free again, but what it holds has not been read yet, and saving now would
	// destroy it. The next LoadOrCreate reads it, and from then on Save works.
	EXPECT_FALSE(Save(career)) << "still unread";
	EXPECT_TRUE(FilesSetAside().empty());
	EXPECT_EQ(LoadOrCreate()->money, 5);
	EXPECT_TRUE(Save(CareerWith(4)));
}

TEST_F(SaveStoreTest, WhatLiesBehindAClosedFolderIsNotWrittenOver) {
	Files::WriteWhole(FilePath(), Encrypt(R"({"money":5})"));
	const fs::path slot = folder / "slot", real = folder / "real";
	// The folder is whole under another name while a link to itself takes its place. Every path
	// through it fails, and this must not be taken for a first start without a career.
	fs::rename(slot, real);
	fs::create_directory_symlink(slot, slot); // nobody can enter it, whatever his rights
	const SavePtr career = LoadOrCreate();
	EXPECT_EQ(career->money, 6000);
	fs::remove(slot);
	fs::rename(real, slot);
	EXPECT_FALSE(Save(career)) << "still unread";
	EXPECT_EQ(LoadOrCreate()->money, 5);
}

TEST_F(SaveStoreTest, AFullDiskLeavesTheOldCareer) {
	const SavePtr old = CareerWith(1);
	ASSERT_TRUE(Save(old));
	{
		const FullDisk full(100);
		EXPECT_FALSE(Save(CareerWith(2)));
	}
	EXPECT_EQ(WhyNotSaved(), "il disco è pieno (" + (folder / "slot").string() + ")");
	// A failed save does not make the new career the live one either.
	EXPECT_EQ(Current(), old);
	EXPECT_EQ(LoadOrCreate()->money, 1);
	EXPECT_THAT(log, testing::Contains(testing::StartsWith("[Save] ")));
}

TEST_F(SaveStoreTest, AnOlderSealIsRenewedWithTheDeviceKey) {
	UseNoKeyStore();
	ASSERT_TRUE(Save(CareerWith(7)));
	EXPECT_THAT(log, testing::Contains("[KeyVault] Android Keystore non disponibile: nessuno"));
	EXPECT_EQ(Files::ReadText(FilePath()).substr(0, 4), "TVS1");

	// With a device key available, loading still opens the TVS1 file and at once writes it again
	// as TVS2.
	DeviceKeyVault::SetProvider([](const fs::path&) { return Bytes(32, 5); });
	EXPECT_EQ(LoadOrCreate()->money, 7);
	EXPECT_EQ(Files::ReadText(FilePath()).substr(0, 4), "TVS2");
	EXPECT_THAT(log, testing::Contains("[Save] Salvataggio migrato alla chiave Android Keystore"));

	UseNoKeyStore();
	EXPECT_EQ(LoadOrCreate()->money, 7) << "from the copy in the older form";
	// Without the device key the TVS2 file no longer opens and is set aside, not lost.
	EXPECT_EQ(FilesSetAside().size(), 1u);
}

TEST_F(SaveStoreTest, ACareerOpensOnItsOwnDeviceOnly) {
	const std::string id = Engine::Device::Id();
	const Bytes sealed = Encrypt("{}");
	// Drops the key held in memory, so it must be obtained again as in a new run. After SetId the
	// same call makes sure that no key made under the old id is still in use.
	DeviceKeyVault::ResetForTests();
	EXPECT_TRUE(TryDecrypt(sealed)) << "in the next run";
	Engine::Device::SetId("un altro");
	DeviceKeyVault::ResetForTests();
	EXPECT_FALSE(TryDecrypt(sealed));
	Engine::Device::SetId(id);
}

TEST_F(SaveStoreTest, EachComputerFindsTheCareerThatItSavedLast) {
	const std::string id = Engine::Device::Id();
	// Changing the device id plays the part of carrying the folder to another computer. The files
	// of the other one do not open there and are set aside, and on the way back each computer has
	// to find its own among them.
	const auto carryTo = [](const std::string& device) {
		Engine::Device::SetId(device);
		DeviceKeyVault::ResetForTests();
		return LoadOrCreate()->money;
	};
	ASSERT_TRUE(Save(CareerWith(1))); // which is also copied
	ASSERT_TRUE(Save(CareerWith(2)));
	EXPECT_EQ(carryTo("un altro"), 6000);
	ASSERT_TRUE(Save(CareerWith(3)));
	EXPECT_EQ(carryTo(id), 2) << "not the copy, which is older";
	ASSERT_TRUE(Save(CareerWith(4)));
	EXPECT_EQ(carryTo("un altro"), 3);
	// This computer has had 2 and later 4 set aside, so the later one has to win.
	EXPECT_EQ(carryTo(id), 4) << "not what was set aside first";
}

TEST_F(SaveStoreTest, ACopyIsKeptEveryHour) {
	const auto copy = [&](int day) {
		return folder / ("slot/backups/tv_200001" + std::to_string(day) + "_000000.tvs");
	};
	for (int day = 10; day < 20; ++day) Files::WriteWhole(copy(day), std::string_view("x"));
	const auto saveAfter = [&](int minutes) {
		// The age of a copy is its write time, not the date in its name, which here is always in
		// 2000. At 59 minutes no copy is made. At 61 one is, and copy 10 goes, so ten remain both
		// times.
		fs::last_write_time(copy(19), fs::file_time_type::clock::now() - std::chrono::minutes(minutes));
		EXPECT_TRUE(Save(CareerWith(1)));
		const fs::directory_iterator copies(folder / "slot/backups");
		EXPECT_EQ(std::distance(begin(copies), end(copies)), 10);
	};
	saveAfter(59);
	EXPECT_TRUE(fs::exists(copy(10)));
	saveAfter(61);
	EXPECT_FALSE(fs::exists(copy(10))) << "the oldest makes room";
}

TEST_F(SaveStoreTest, AClockThatWasSetBackHoldsUpNoCopy) {
	const fs::path ahead = folder / "slot/backups/tv_99990101_000000.tvs";
	Files::WriteWhole(ahead, std::string_view("x"));
	// Measured plainly, this copy would seem fresh for a whole day. It must count as due instead:
	// the first save adds a copy, which makes 2, and the second finds that one fresh and adds
	// none.
	fs::last_write_time(ahead, fs::file_time_type::clock::now() + std::chrono::hours(24));
	for (int i = 0; i < 2; ++i) {
		EXPECT_TRUE(Save(CareerWith(1)));
		const fs::directory_iterator copies(folder / "slot/backups");
		EXPECT_EQ(std::distance(begin(copies), end(copies)), 2);
	}
}

TEST_F(SaveStoreTest, RebalancedClutchesBecomeNewOnce) {
	const SavePtr career = SaveData::CreateNew();
	OwnedVehicle& scooter = *career->vehicles[0];
	const ItemPtr clutch = career->AddItem(std::string(RebalancedClutches[0]), 80);
	scooter.installedItemUids.push_back(clutch->uid);
	// Both scooters are worn alike, but only the first has a rebalanced clutch mounted. Its wear
	// is kept in the item and in the scooter, and both must go back to 0 while the other keeps its
	// 80.
	scooter.clutchWear = career->vehicles[1]->clutchWear = 80;
	EXPECT_TRUE(ApplyBalance(*career));
	EXPECT_EQ(clutch->wear, 0);
	EXPECT_EQ(scooter.clutchWear, 0);
	EXPECT_EQ(career->vehicles[1]->clutchWear, 80);
	EXPECT_FALSE(ApplyBalance(*career));
}

TEST_F(SaveStoreTest, DeletingLeavesNoCareer) {
	ASSERT_TRUE(Save(CareerWith(1)));
	// The second save leaves a .bak beside the main file, and either would bring the career back
	// if it stayed.
	ASSERT_TRUE(Save(CareerWith(2)));
	DeleteSave();
	EXPECT_FALSE(Current());
	{
		// The new career cannot be written here, so the load after it has to start from nothing
		// once more.
		const FullDisk full(100);
		EXPECT_EQ(LoadOrCreate()->money, 6000);
	}
	EXPECT_EQ(LoadOrCreate()->money, 6000) << "nor does a copy come back later in this run";
}
