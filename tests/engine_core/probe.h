#pragma once

#include <functional>
#include <map>
#include <string>
#include <vector>

#include <gtest/gtest.h>

#include "engine/core/clock.h"
#include "engine/core/log.h"
#include "engine/core/loop.h"
#include "engine/core/scenes.h"

namespace Torvella::Engine {

inline std::vector<std::string> heard; // "node.callback", in order

/// Notes its callbacks, and does in them what a test has told it to.
class Probe : public Component {
public:
	std::map<std::string, std::function<void()>> on;
	static inline std::function<void(Probe&)> prepare; // before anything else in `OnCreate`

	void OnCreate() override {
		if (prepare) prepare(*this);
		Note("create");
	}
	void OnEnable() override { Note("enable"); }
	void OnStart() override { Note("start"); }
	void OnFixedStep() override { Note("fixed"); }
	void OnFrame() override { Note("frame"); }
	void OnLateFrame() override { Note("late"); }
	void OnDisable() override { Note("disable"); }
	void OnDestroy() override { Note("destroy"); }
	void OnPause(bool paused) override { Note(paused ? "pause" : "resume"); }
	void OnQuit() override { Note("quit"); }

private:
	void Note(const std::string& callback) {
		heard.push_back(node().name + "." + callback);
		const auto action = on.find(callback);
		if (action != on.end()) action->second();
	}
};

/// An empty tree before and after, and no lines on standard error.
class TreeTest : public testing::Test {
protected:
	void SetUp() override {
		Log::SetPrinted(Log::Level(99));
		Clock::Reset();
		logListener = Log::AddListener([this](Log::Level level, const std::string& line) {
			if (level != Log::Level::Info) complaints.push_back(line);
		});
	}
	void TearDown() override {
		Probe::prepare = nullptr;
		Loop::Shutdown();
		Log::RemoveListener(logListener);
		heard.clear();
	}

	static std::vector<std::string> TakeHeard() { return std::exchange(heard, {}); }
	static Probe& AddProbe(const char* name, Node* parent = nullptr) { return Node::Create(name, parent).Add<Probe>(); }

	std::vector<std::string> complaints; // warnings and errors

private:
	int logListener = 0;
};

using Texts = std::vector<std::string>;

} // namespace Torvella::Engine
