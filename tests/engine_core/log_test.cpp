/*
 * Checks how log lines reach listeners and the error output. The fixture records every line that
 * its own listener hears, with printing turned down in the meantime. Lines from other threads, or
 * from inside a listener, wait until `DeliverQueued` is called.
 */
#include "engine/core/log.h"

#include <stdexcept>
#include <thread>

#include <gmock/gmock.h>

using namespace Torvella::Engine;
using testing::ElementsAre;

namespace {

class LogTest : public testing::Test {
protected:
	LogTest() { Log::SetPrinted(Log::Level(99)); }
	~LogTest() override {
		Log::RemoveListener(listener);
		Log::SetPrinted(Log::Level::Info);
	}

	std::vector<std::string> heard;
	// Declared after `heard`, so the list exists before the first line can arrive.
	int listener = Log::AddListener([this](Log::Level, const std::string& line) { heard.push_back(line); });
};

} // namespace

TEST_F(LogTest, LinesOfOtherThreadsWaitForTheMainThread) {
	std::vector<std::thread> threads;
	for (int i = 0; i < 4; ++i)
		threads.emplace_back([] {
			for (int line = 0; line < 100; ++line) Log::Warning("elsewhere");
		});
	for (std::thread& thread : threads) thread.join();
	Log::Info("here");
	EXPECT_THAT(heard, ElementsAre("here"));
	Log::DeliverQueued();
	// Four threads with 100 lines each, and the one logged here.
	EXPECT_EQ(heard.size(), 401u);
}

TEST_F(LogTest, AListenerThatLogsOrFailsDoesNoHarm) {
	const int talker = Log::AddListener([](Log::Level, const std::string& line) {
		// Without this condition each answer would call forth another one.
		if (line != "answer") Log::Error("answer");
		throw std::runtime_error("broken listener");
	});
	Log::Info("question");
	EXPECT_THAT(heard, ElementsAre("question"));
	Log::DeliverQueued();
	EXPECT_THAT(heard, ElementsAre("question", "answer"));
	Log::RemoveListener(talker);
}

TEST_F(LogTest, EveryEventBeginsALineOfItsOwn) {
	Log::SetPrinted(Log::Level::Warning);
	testing::internal::CaptureStderr();
	Log::Info("[Rete] quiet");
	// The tab after the line break keeps the second line from passing for an event of its own.
	Log::Warning("[Rete] first\n[Save] forged");
	EXPECT_EQ(testing::internal::GetCapturedStderr(), "WARNING [Rete] first\n\t[Save] forged\n");
}
