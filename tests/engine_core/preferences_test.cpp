/*
 * Tests Preferences and Secrets on real files in a temporary folder that the fixture makes the
 * data folder. Preferences change in memory, Flush writes them and Reload reads the file back as a
 * restart would, so a check after Reload speaks of the file. Several tests first plant a damaged,
 * blocked or held preferences.json and look at what is read, kept or moved aside. Secrets need no
 * Flush: Set stores them itself, and they open only under the device id that wrote them. Data
 * folder, log level and device id are shared by the whole process, so a test that changes them
 * must leave them fit for the next.
 */
#include "engine/core/preferences.h"

#include <gtest/gtest.h>

#include "engine/core/device.h"
#include "engine/core/files.h"
#include "engine/core/log.h"
#include "engine_core/held_files.h"
#include "engine_core/temporary_folder.h"

using namespace Torvella::Engine;
namespace fs = std::filesystem;

namespace {

class PreferencesTest : public testing::Test {
protected:
	PreferencesTest() {
		Log::SetPrinted(Log::Level::Error);
		Use(folder.path);
	}
	~PreferencesTest() override { Log::SetPrinted(Log::Level::Info); }

	// Reload comes second, so that it reads from the new folder.
	static void Use(const fs::path& dataFolder) {
		Files::SetDataFolder(dataFolder);
		Preferences::Reload();
	}

	// As a member it exists before the constructor body uses its path, and it is deleted with its
	// contents after the destructor body has run.
	const TemporaryFolder folder;
};
using SecretsTest = PreferencesTest;

} // namespace

TEST_F(PreferencesTest, ValuesOfEveryKindSurviveARestart) {
	Preferences::SetInt("slot", -3);
	Preferences::SetFloat("volume", 0.1f);
	Preferences::SetFloat("whole", 2);
	Preferences::SetText("name", "Pinuccio \xC3\xA8 \"qui\"\n");
	Preferences::SetInt("gone", 1);
	Preferences::Delete("gone");
	ASSERT_TRUE(Preferences::Flush());
	Preferences::Reload();

	EXPECT_EQ(Preferences::Int("slot", 7), -3);
	// 0.1 has no exact binary form, so plain equality demands that the file brings back the very
	// same float.
	EXPECT_EQ(Preferences::Float("volume"), 0.1f);
	EXPECT_EQ(Preferences::Float("whole"), 2);
	EXPECT_EQ(Preferences::Text("name"), "Pinuccio \xC3\xA8 \"qui\"\n");
	EXPECT_FALSE(Preferences::Has("gone"));
	EXPECT_EQ(Preferences::Int("volume", 7), 7) << "a value of another kind";
	EXPECT_EQ(Preferences::Text("never", "default"), "default");
}

TEST_F(PreferencesTest, BrokenTextIsStoredReadably) {
	Preferences::SetText("name", "a\xFFz");
	ASSERT_TRUE(Preferences::Flush());
	Preferences::Reload();
	// 0xFF cannot occur in UTF-8. It comes back as U+FFFD, whose bytes are EF BF BD, and its
	// neighbours stay.
	EXPECT_EQ(Preferences::Text("name"), "a\xEF\xBF\xBDz");
}

TEST_F(PreferencesTest, WhatNobodyCanHaveStoredCountsAsNone) {
	// Nesting this deep could exhaust the stack of a parser that calls itself for each level; the
	// values beside it must still be read.
	const std::string deep = std::string(200'000, '[') + std::string(200'000, ']');
	Files::WriteWhole(folder / "preferences.json",
					  R"({"deep":)" + deep +
						  R"(,"slot":4294967297,"volume":1e300,"huge":1e18,"endless":-1e999,"name":"Gino"})");
	Preferences::Reload();
	// The file holds 2^32 + 1, which cut to 32 bits would read as 1. The default shows that it was
	// refused.
	EXPECT_EQ(Preferences::Int("slot", 7), 7);
	// 1e300 fits a double but no float, whose largest value is about 3.4e38; the -1e999 below fits
	// neither.
	EXPECT_EQ(Preferences::Float("volume", 0.5f), 0.5f);
	EXPECT_EQ(Preferences::Int("huge", 7), 7);
	EXPECT_EQ(Preferences::Float("endless", 0.5f), 0.5f);
	EXPECT_EQ(Preferences::Text("name"), "Gino");
	// One change makes Flush write the file anew: the good name stays and the unusable number is
	// gone.
	Preferences::SetInt("slot", 2);
	EXPECT_TRUE(Preferences::Flush());
	Preferences::Reload();
	EXPECT_EQ(Preferences::Text("name"), "Gino");
	EXPECT_FALSE(Preferences::Has("endless"));
}

TEST_F(PreferencesTest, ABrokenFileIsSetAside) {
	const fs::path file = folder / "preferences.json";
	// In turn: an object cut off, valid JSON that is no object, and an empty file.
	for (const std::string_view broken : {"{\"slot\": 2", "[1, 2]", ""}) {
		Files::WriteWhole(file, broken);
		Preferences::Reload();
		EXPECT_EQ(Preferences::Int("slot", 7), 7);
		EXPECT_FALSE(fs::exists(file));
	}
	EXPECT_EQ(Files::ReadText(folder / "preferences.json.broken"), "{\"slot\": 2");
	// The first broken file has kept the plain name, so the two after it went elsewhere and none
	// was overwritten.
	EXPECT_EQ(folder.FileCount(), 3u);
}

TEST_F(PreferencesTest, WhatTheSystemRefusesToReadIsSetAside) {
	fs::create_directory(folder / "preferences.json"); // reading it fails, whoever asks
	for (int run = 1; run < 3; ++run) {
		Preferences::Reload();
		// The first run finds the directory and starts from 0. By the second it has been moved
		// aside, and the 1 just flushed is read.
		EXPECT_EQ(Preferences::Int("runs"), run - 1);
		Preferences::SetInt("runs", run);
		EXPECT_TRUE(Preferences::Flush());
	}
	EXPECT_TRUE(fs::is_directory(folder / "preferences.json.broken"));
}

TEST_F(PreferencesTest, WhatAnotherProgramHoldsIsNotWrittenOver) {
	Files::WriteWhole(folder / "preferences.json", std::string_view(R"({"slot":1,"name":"Gino"})"));
	{
		const HeldFiles held;
		Preferences::Reload();
		Preferences::SetInt("slot", 2);
		// Writing now would put a file with only slot in place of one that also has a name.
		EXPECT_FALSE(Preferences::Flush());
	}
	// Once the hold has ended, the pending 2 replaces the stored 1 and the name is still there.
	EXPECT_TRUE(Preferences::Flush());
	Preferences::Reload();
	EXPECT_EQ(Preferences::Int("slot"), 2);
	EXPECT_EQ(Preferences::Text("name"), "Gino");
}

TEST_F(PreferencesTest, WhatCannotBeWrittenIsKeptForTheNextTry) {
	Preferences::SetInt("slot", 2);
	fs::create_directory(folder / "preferences.json"); // in the way
	Log::SetPrinted(Log::Level(99));
	EXPECT_FALSE(Preferences::Flush());
	fs::remove(folder / "preferences.json");
	// The failed flush has kept the change pending, so no second SetInt is needed.
	EXPECT_TRUE(Preferences::Flush());
	Preferences::Reload();
	EXPECT_EQ(Preferences::Int("slot"), 2);
}

TEST_F(SecretsTest, AreStoredAtOnceAndUnreadable) {
	EXPECT_EQ(Secrets::Get("token"), "");
	ASSERT_TRUE(Secrets::Set("token", "very-secret"));
	ASSERT_TRUE(Secrets::Set("other", "more"));
	EXPECT_EQ(Secrets::Get("token"), "very-secret");
	for (const auto& entry : fs::directory_iterator(folder.path)) {
		EXPECT_EQ(Files::ReadText(entry.path()).find("secret"), std::string::npos) << entry.path();
		// With the owner's bits masked out, anything left would open the file to others.
		EXPECT_EQ(entry.status().permissions() & ~fs::perms::owner_all, fs::perms::none) << entry.path();
	}
	Secrets::Delete("token");
	EXPECT_EQ(Secrets::Get("token"), "");
	EXPECT_EQ(Secrets::Get("other"), "more");
}

TEST_F(SecretsTest, OpenOnlyOnTheMachineThatWroteThem) {
	ASSERT_TRUE(Secrets::Set("token", "very-secret"));
	const std::string id = Device::Id();
	Device::SetId("another machine with a copy of the whole folder");
	EXPECT_EQ(Secrets::Get("token"), "");
	// Putting the id back also shows that the failed read left the file as it was.
	Device::SetId(id);
	EXPECT_EQ(Secrets::Get("token"), "very-secret");
}

TEST_F(SecretsTest, ADamagedFileDoesNotLockThePlayerOut) {
	ASSERT_TRUE(Secrets::Set("token", "very-secret"));
	Bytes file = Files::ReadBytes(folder / "secrets.bin");
	// One flipped bit is enough for Get to return nothing; the next Set must start afresh instead
	// of failing. The file has to be longer than 20 bytes for this.
	file[20] ^= 1;
	Files::WriteWhole(folder / "secrets.bin", file);
	EXPECT_EQ(Secrets::Get("token"), "");
	ASSERT_TRUE(Secrets::Set("token", "new"));
	EXPECT_EQ(Secrets::Get("token"), "new");
}
