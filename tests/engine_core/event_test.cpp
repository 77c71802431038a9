/*
 * Checks that listeners may add, end or destroy things while an event is being raised, and that an
 * unset hook can be called.
 */
#include <gtest/gtest.h>

#include "engine/core/event.h"

using namespace Torvella::Engine;

TEST(EventTest, ListenersMayChangeTheListWhileItIsRaised) {
	Event<int> event;
	std::vector<int> heard;
	Subscription second;
	event.Add([&](int value) {
		heard.push_back(value);
		second.End();
		event.Add([&](int late) { heard.push_back(late * 10); }); // hears the next one
	});
	second = Subscription(event, [&](int) { heard.push_back(-1); });
	event(1);
	EXPECT_EQ(heard, std::vector<int>{1});
	// Only the listener added during the first call is heard, as 2 × 10; the one added now waits
	// for a third.
	event(2);
	EXPECT_EQ(heard, (std::vector<int>{1, 2, 20}));
}

TEST(EventTest, MayEndWhileItIsRaised) {
	auto event = std::make_unique<Event<>>();
	int calls = 0;
	const Subscription first(*event, [&] {
		++calls;
		event.reset();
	});
	const Subscription second(*event, [&] { ++calls; });
	(*event)();
	// The second listener is still called after the first has destroyed the event.
	EXPECT_EQ(calls, 2);
}

TEST(HookTest, DoesNothingUntilItIsSet) {
	static Hook<int(int)> hook{"Test"};
	EXPECT_EQ(hook(2), 0);
	hook.Set([](int value) { return value + 1; });
	EXPECT_EQ(hook(2), 3);
}
