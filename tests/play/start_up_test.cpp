#include <gmock/gmock.h>

#include "engine/core/event.h"
#include "support/driver.h"

using namespace Torvella;
using testing::UnorderedElementsAreArray;

/// A call upward that nobody has set does nothing and says nothing: this finds the forgotten ones.
TEST(StartUpTest, EveryHookIsSet) {
	static constexpr std::string_view Optional[] = {"LoadBundle"};

	Tests::Driver game;
	EXPECT_THAT(Engine::HookBase::Unset(), UnorderedElementsAreArray(Optional));
}
