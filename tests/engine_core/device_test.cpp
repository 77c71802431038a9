/*
 * Checks how addresses are handed to the desktop and what the device's id gives away. A small
 * script named xdg-open stands first in PATH and records its arguments, so no browser starts and
 * the exact call can be compared.
 */
#include "engine/core/device.h"

#include <chrono>
#include <cstdlib>
#include <thread>

#include <gtest/gtest.h>

#include "engine_core/temporary_folder.h"

using namespace Torvella::Engine;
namespace fs = std::filesystem;

TEST(Device, OpensOnlyWebAddressesAsOneArgument) {
	const TemporaryFolder folder;
	const fs::path opened = folder / "opened";
	// Writes the argument count and each argument with a bar behind it. The move at the end makes
	// the file appear only when complete, as the loop below waits for its name.
	Files::WriteWhole(folder / "xdg-open", "#!/bin/sh\nprintf '%s|' \"$#\" \"$@\" >'" + opened.string() +
											   ".new'\nmv '" + opened.string() + ".new' '" + opened.string() + "'\n");
	fs::permissions(folder / "xdg-open", fs::perms::owner_all);
	const std::string path = std::getenv("PATH");
	setenv("PATH", (folder.path.string() + ":" + path).c_str(), 1);

	for (const char* refused : {"", "file:///etc/passwd", "javascript:alert(1)", "--help", "httpx://a", "/bin/sh"})
		EXPECT_FALSE(Device::OpenUrl(refused)) << refused;
	EXPECT_TRUE(Device::OpenUrl("HTTPS://example.org/?a=1 2&b=$(reboot);'"));
	// The script may still be running when OpenUrl returns; this waits five seconds at most.
	for (int i = 0; i < 500 && !fs::exists(opened); ++i) std::this_thread::sleep_for(std::chrono::milliseconds(10));
	setenv("PATH", path.c_str(), 1);
	EXPECT_EQ(Files::TryReadText(opened), "1|HTTPS://example.org/?a=1 2&b=$(reboot);'|");
}

TEST(Device, IdDoesNotTellTheMachinesNumber) {
	const auto machine = Files::TryReadText("/etc/machine-id");
	if (!machine || machine->size() < 32) GTEST_SKIP() << "this machine has no number";
	EXPECT_EQ(Device::Id().size(), 64u);
	EXPECT_EQ(Device::Id().find(machine->substr(0, 8)), std::string::npos);
}
