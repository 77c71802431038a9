#include <gmock/gmock.h>

#include "engine/core/event.h"
#include "support/driver.h"

using namespace Torvella;
using testing::UnorderedElementsAreArray;

/// A call upward that nobody has set does nothing and says nothing: this finds the forgotten ones.
TEST(StartUpTest, EveryHookIsSet) {
	// Their folders are still to be written. A line goes as its code arrives.
	static constexpr std::string_view Awaited[] = {
		"BuildDepartments", "BuildSparkPlugDrawer", "CheckUpdates",   "ClaimDaily",    "FinishDuel",
		"MakeSyncTap",      "MakeWalletTap",        "NotifySaved",    "OpenEarnGuide", "OpenSupport",
		"ReportToWallet",   "SellEngine",           "SellItemDialog", "SellVehicle",   "WalletActive",
	};
	static constexpr std::string_view Optional[] = {"LoadBundle"};

	Tests::Driver game;
	std::vector<std::string_view> expected(std::begin(Awaited), std::end(Awaited));
	expected.insert(expected.end(), std::begin(Optional), std::end(Optional));
	EXPECT_THAT(Engine::HookBase::Unset(), UnorderedElementsAreArray(expected));
}
