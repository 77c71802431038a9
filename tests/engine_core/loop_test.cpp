/*
 * Checks the order of phases within a frame and the arithmetic of the clock. Subscriptions, a
 * probe and a coroutine all write into `heard`, which shows where each phase falls. The other
 * tests feed frame lengths to `Loop::Frame` and compare game, fixed, unscaled and virtual time.
 */
#include "probe.h"

using namespace Torvella::Engine;

namespace {
class LoopTest : public TreeTest {};

Routine NoteEachFrame() {
	for (;;) {
		co_await NextFrame();
		heard.push_back("routine");
	}
}

TEST_F(LoopTest, TheFrameKeepsItsOrder) {
	Probe& probe = AddProbe("p");
	Scenes::Register("next", [] { heard.push_back("scene"); });
	// The scene loaded below takes over at the start of the next frame, and the probe has to
	// outlast that change.
	probe.node().KeepAcrossScenes();
	std::vector<Subscription> subscriptions;
	const auto note = [&](Event<>& event, const char* name) {
		subscriptions.emplace_back(event, [name] { heard.push_back(name); });
	};
	// Subscribed in reverse, so the order heard must come from the loop and not from the order of
	// subscribing.
	note(Loop::Draw, "draw");
	note(Loop::Layout, "layout");
	note(Loop::GuiPasses, "gui");
	note(Loop::CanvasEvents, "canvas");
	note(Loop::BeforeCanvasEvents, "before canvas");
	note(Loop::Input, "input");
	note(Loop::BeforeInput, "before input");
	note(Loop::OsEvents, "os");
	probe.Run(NoteEachFrame());
	Scenes::Load("next");
	heard.clear();
	// 1/60 s holds two fixed steps of 1/120 s, hence "p.fixed" twice.
	Loop::Frame(1.0 / 60);
	EXPECT_EQ(TakeHeard(), (Texts{"scene", "os", "before input", "input", "p.start", "p.fixed", "p.fixed",
								  "before canvas", "canvas", "p.frame", "routine", "p.late", "gui", "layout", "draw"}));
	Loop::Frame(0, false);
	EXPECT_EQ(TakeHeard().back(), "layout");
}

TEST_F(LoopTest, GameTimeLeadsTheFixedStepsByLessThanOne) {
	Probe& probe = AddProbe("p");
	double lastFixed = 0;
	int steps = 0;
	probe.on["fixed"] = [&] {
		++steps;
		EXPECT_NEAR(Clock::FixedTime() - lastFixed, 1.0 / 120, 1e-6);
		EXPECT_EQ(Clock::GameTime(), Clock::FixedTime());
		EXPECT_EQ(Clock::FrameTime(), Clock::FixedStep());
		lastFixed = Clock::FixedTime();
	};
	for (int i = 0; i < 10000; ++i) {
		// Three lengths that are mostly no multiple of the step, so remainders have to be carried
		// from frame to frame.
		Loop::Frame(i % 3 == 0 ? 1.0 / 60 : i % 3 == 1 ? 1.0 / 144 : 0.0111, false);
		ASSERT_LE(Clock::FixedTime(), Clock::GameTime());
		ASSERT_LT(Clock::GameTime(), Clock::FixedTime() + Clock::FixedStep());
	}
	// The small addition keeps a product just below a whole number from losing a step when it is
	// cut to an int.
	EXPECT_EQ(steps, int(Clock::GameTime() * 120 + 1e-3));
	// At the usual rates every frame has the same number of steps.
	Clock::Reset();
	lastFixed = 0;
	for (int i = 0; i < 10000; ++i) {
		steps = 0;
		Loop::Frame(1.0 / 60, false);
		ASSERT_EQ(steps, 2);
	}
}

TEST_F(LoopTest, AFrameCountsForATenthOfASecondAtMost) {
	Loop::Frame(5);
	EXPECT_FLOAT_EQ(Clock::FrameTime(), 0.1f);
	EXPECT_DOUBLE_EQ(Clock::GameTime(), 0.1);
	// The limit applies to game time only; unscaled time takes the full 5 s.
	EXPECT_DOUBLE_EQ(Clock::UnscaledTime(), 5);
	for (const double broken : {-1.0, double(NAN), double(INFINITY)}) Loop::Frame(broken);
	EXPECT_DOUBLE_EQ(Clock::GameTime(), 0.1);
	// The three broken lengths add no game time but still count as frames.
	EXPECT_EQ(Clock::FrameCount(), 4);
}

TEST_F(LoopTest, VirtualTimeStandsBetweenFrames) {
	Clock::UseVirtualTime(true);
	Clock::SetVirtualUtc(638'756'064'000'000'000 + 5'000'000); // 2025-02-20, half a second after midnight
	// From half a second after midnight this leads to 23:59:59.5, and the stamp drops the
	// fraction. The next half second reaches midnight exactly.
	Loop::Frame(86399);
	EXPECT_EQ(Clock::UtcStamp(), "20250220_235959");
	Loop::Frame(0.5);
	EXPECT_EQ(Clock::UtcSortable(), "2025-02-21 00:00:00Z");
	EXPECT_DOUBLE_EQ(Clock::RealTime(), 86399.5);
	EXPECT_EQ(Clock::UtcStamp(0), "00010101_000000");
	Clock::UseVirtualTime(false);
	EXPECT_GT(Clock::UtcTicks(), 638'000'000'000'000'000);
}
} // namespace
