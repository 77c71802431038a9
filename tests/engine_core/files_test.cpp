/*
 * Checks files, locks, signals and resources on the real file system. Most cases work in a
 * temporary folder of their own, and counting its files shows whether a write left anything
 * behind. What belongs to the whole process, such as signal handlers, the resource folder and
 * loaders, is put back at the end of a case, because later ones share it.
 */
#include "engine/core/files.h"

#include <csignal>

#include <gtest/gtest.h>

#include "engine/core/resources.h"
#include "engine/core/system.h"
#include "engine_core/full_disk.h"
#include "engine_core/temporary_folder.h"

using namespace Torvella::Engine;
namespace fs = std::filesystem;

TEST(Files, WriteMakesFoldersAndReplacesTheWholeFile) {
	const TemporaryFolder folder;
	const fs::path file = folder / "Slots/slot_1/career";
	Files::WriteWhole(file, std::string_view("a long first text"));
	// The second text is shorter, so any rest of the first would show.
	Files::WriteWhole(file, std::string_view("short"), Files::Durable::Yes);
	EXPECT_EQ(Files::ReadText(file), "short");
	EXPECT_EQ(folder.FileCount(), 1u) << "nothing stays beside the file";
}

TEST(Files, OneAtATimeHoldsALock) {
	const TemporaryFolder folder;
	const auto first = std::make_unique<System::Lock>(folder / "in_uso");
	EXPECT_TRUE(first->Held());
	EXPECT_TRUE(System::Lock(folder / "in_uso").Taken());
	// A lock file that cannot be made is a different failure from one that another holder has.
	EXPECT_FALSE(System::Lock(folder / "nessuna/cartella").Taken());
}

TEST(System, AClosedTerminalAsksForTheEnd) {
	static volatile std::sig_atomic_t asked = 0;
	// The handler can capture nothing, hence the static flag, of a type that a signal handler may
	// write.
	const auto before = std::signal(SIGTERM, [](int) { asked = 1; });
	System::OutliveTerminal();
	// The hangup that a closing terminal sends must arrive as a request to terminate.
	raise(SIGHUP);
	EXPECT_TRUE(asked);
	std::signal(SIGTERM, before);
	std::signal(SIGHUP, SIG_DFL);
}

TEST(Files, FullDiskKeepsTheOldFile) {
	const TemporaryFolder folder;
	const fs::path file = folder / "career";
	Files::WriteWhole(file, std::string_view("old"));
	{
		const FullDisk full(1000);
		// 5000 bytes do not fit into the 1000 allowed. The old text must survive and the
		// unfinished one must leave no file.
		EXPECT_THROW(Files::WriteWhole(file, std::string(5000, 'x')), FileError);
	}
	EXPECT_EQ(Files::ReadText(file), "old");
	EXPECT_EQ(folder.FileCount(), 1u);
}

TEST(Files, PrivateFilesAreForThisUserAlone) {
	const TemporaryFolder folder;
	Files::WriteWhole(folder / "key", Bytes{1}, Files::Durable::No, Files::Access::Private);
	EXPECT_EQ(fs::status(folder / "key").permissions(), fs::perms::owner_read | fs::perms::owner_write);
}

TEST(Files, WhatCannotBeReadIsAnError) {
	const TemporaryFolder folder;
	EXPECT_THROW(Files::ReadBytes(folder / "missing"), FileError);
	EXPECT_THROW(Files::ReadText(folder.path), FileError) << "a folder";
	EXPECT_FALSE(Files::TryReadText(folder / "missing"));
}

TEST(Files, ReadTextDropsTheByteOrderMark) {
	const TemporaryFolder folder;
	// The first three bytes are the mark; the two-byte letter at the end must stay whole.
	Files::WriteWhole(folder / "text", std::string_view("\xEF\xBB\xBFperch\xC3\xA9"));
	EXPECT_EQ(Files::ReadText(folder / "text"), "perch\xC3\xA9");
}

TEST(Files, SettingAsideNeverOverwrites) {
	const TemporaryFolder folder;
	std::vector<fs::path> names;
	for (const std::string_view text : {"one", "two", "three"}) {
		Files::WriteWhole(folder / "career", text);
		// Each round sets aside a file of the same name, so the second and third must find names
		// that are still free.
		names.push_back(Files::SetAside(folder / "career"));
	}
	EXPECT_EQ(names[0], folder / "career.broken");
	EXPECT_EQ(Files::ReadText(names[0]) + Files::ReadText(names[1]) + Files::ReadText(names[2]), "onetwothree");
	EXPECT_FALSE(fs::exists(folder / "career"));
}

TEST(Resources, PathsStayInTheirFolder) {
	const TemporaryFolder folder;
	Files::WriteWhole(folder / "secret.json", std::string_view("no"));
	Files::WriteWhole(folder / "content/Database/parts.json", std::string_view("yes"));
	// Two dots inside a name do not lead out of the folder and are allowed.
	Files::WriteWhole(folder / "content/v1..2.txt", std::string_view("yes"));
	const fs::path before = Resources::Folder();
	Resources::SetFolder(folder / "content");

	for (const char* good : {"Database/parts", "v1..2"}) EXPECT_EQ(Resources::Text(good), "yes") << good;
	const std::string absolute = (folder / "secret").string();
	// The explicit length of 16 keeps the zero byte and the x after it; without it the string
	// would end early and be the valid path from above.
	for (const std::string& bad : {std::string("../secret"), std::string("Database/../../secret"), absolute,
								   std::string("Database\\parts"), std::string("c:parts"), std::string(""),
								   std::string("Database/parts\0x", 16), std::string("Database/missing")})
		EXPECT_FALSE(Resources::Text(bad)) << bad;
	Resources::SetFolder(before);
}

TEST(Resources, LoadedOnesAreSharedWhileHeld) {
	struct Sound {
		std::string path;
	};
	EXPECT_FALSE(Resources::Load<Sound>("horn")) << "nobody has said how to load it";
	int loads = 0;
	Resources::SetLoader<Sound>([&](std::string_view path) {
		++loads;
		return path == "horn" ? std::make_shared<Sound>(Sound{std::string(path)}) : nullptr;
	});
	auto horn = Resources::Load<Sound>("horn");
	EXPECT_EQ(Resources::Load<Sound>("horn"), horn);
	EXPECT_EQ(loads, 1);
	// The cache does not keep a resource alive: once the last holder lets go, the next request
	// loads it again.
	horn.reset();
	EXPECT_EQ(Resources::Load<Sound>("horn")->path, "horn");
	EXPECT_EQ(loads, 2);
	EXPECT_FALSE(Resources::Load<Sound>("../horn"));
	// The loader refers to the local counter and must not outlive it.
	Resources::SetLoader<Sound>(nullptr);
}
