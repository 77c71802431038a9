#include "engine/core/log.h"

#include <atomic>
#include <cstdio>
#include <mutex>
#include <thread>

#include "engine/core/event.h"

namespace Torvella::Engine {

namespace {

struct Line {
	Log::Level level;
	std::string text;
};

/// The thread that hears the listeners: the one that starts the program, or where another drives the frames, that one.
std::atomic<std::thread::id> mainThread = std::this_thread::get_id();
std::atomic<Log::Level> lowestPrinted = Log::Level::Info;

/// Never destroyed: whatever ends late may still write a line.
struct State {
	Event<Log::Level, const std::string&> listeners; // main thread only
	bool telling = false;                            // a listener is being called; main thread only

	std::mutex lock;
	std::vector<Line> queued; // guarded by `lock`
};
State& Shared() {
	static State& state = *new State;
	return state;
}

/// A thread that fails in a loop while the main thread is busy must not eat the memory.
constexpr size_t MaxQueued = 10000; // lines

/// In one write, so that lines of several threads don't mix. Further lines of a text are indented: a line that begins
/// with a tag is always an event of its own.
void Print(Log::Level level, std::string_view text) {
	std::string out = level == Log::Level::Error ? "ERROR " : level == Log::Level::Warning ? "WARNING " : "";
	for (char c : text) {
		out += c;
		if (c == '\n') out += '\t';
	}
	out += '\n';
	std::fwrite(out.data(), 1, out.size(), stderr);
}

void Tell(const Line& line) {
	State& state = Shared();
	struct Telling {
		bool& flag;
		explicit Telling(bool& flag) : flag(flag) { flag = true; }
		~Telling() { flag = false; }
	} telling(state.telling);
	state.listeners(line.level, line.text);
}

/// A log that fails would hide what it was to report: whatever goes wrong in here ends in here.
void Write(Log::Level level, std::string_view text) noexcept {
	try {
		if (level >= lowestPrinted) Print(level, text);
		State& state = Shared();
		// What a listener itself logs waits too, or it would call itself for ever.
		if (std::this_thread::get_id() == mainThread && !state.telling) {
			if (!state.listeners.Empty()) Tell({level, std::string(text)});
			return;
		}
		const std::lock_guard guard(state.lock);
		if (state.queued.size() < MaxQueued) state.queued.push_back({level, std::string(text)});
	} catch (...) {
	}
}

} // namespace

void Log::Info(std::string_view line) { Write(Level::Info, line); }
void Log::Warning(std::string_view line) { Write(Level::Warning, line); }
void Log::Error(std::string_view line) { Write(Level::Error, line); }

int Log::AddListener(std::function<void(Level, const std::string& line)> listener) {
	return Shared().listeners.Add(std::move(listener));
}

void Log::RemoveListener(int number) { Shared().listeners.Remove(number); }

void Log::DeliverQueued() {
	mainThread = std::this_thread::get_id();
	State& state = Shared();
	std::vector<Line> lines;
	{
		const std::lock_guard guard(state.lock);
		lines.swap(state.queued);
	}
	for (const Line& line : lines) {
		try {
			Tell(line);
		} catch (...) { // as in `Write`
		}
	}
}

void Log::SetPrinted(Level lowest) { lowestPrinted = lowest; }

} // namespace Torvella::Engine
