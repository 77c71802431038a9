/*
 * Drives a chain of nested routines from the outermost one. `Begin` notes a wait in the progress
 * that the whole chain shares; `Resume` lets the chain rest until that wait is over, then runs the
 * innermost frame on.
 */
#include "engine/core/routine.h"

#include "engine/core/clock.h"

namespace Torvella::Engine {

static bool IsOver(const Wait& wait) {
	switch (wait.kind) {
	case Wait::Kind::Frames:
		return double(Clock::FrameCount()) >= wait.amount;
	case Wait::Kind::GameTime:
		return Clock::GameTime() >= wait.amount;
	case Wait::Kind::RealTime:
		return Clock::UnscaledTime() >= wait.amount;
	case Wait::Kind::Condition:
		return wait.condition();
	}
	return true;
}

bool Routine::promise_type::Begin(const Wait& wait) {
	if (wait.kind == Wait::Kind::Condition && wait.condition()) return false;
	Wait& until = progress->wait.emplace(wait);
	// From here on the amount is a point in time: 3 frames, asked for at frame 100, become 103.
	if (wait.kind == Wait::Kind::Frames) until.amount += double(Clock::FrameCount());
	if (wait.kind == Wait::Kind::GameTime) until.amount += Clock::GameTime();
	if (wait.kind == Wait::Kind::RealTime) until.amount += Clock::UnscaledTime();
	// Even a wait of zero rests until the next frame.
	progress->restUntil = Clock::FrameCount() + 1;
	return true;
}

bool Routine::Resume() {
	if (Done()) return false;
	promise_type::Progress& progress = frame.promise().own;
	if (progress.wait) {
		if (Clock::FrameCount() < progress.restUntil || !IsOver(*progress.wait)) return true;
		progress.wait.reset();
	}
	for (;;) {
		const Frame at = progress.innermost;
		at.resume();
		if (progress.wait) return true;
		if (!at.done()) continue; // it called another routine
		if (at == frame) break;
		// The caller goes on next, and what this one threw comes out at its `co_await`.
		progress.innermost = at.promise().caller;
	}
	// Only an error of the outermost routine is left to throw here.
	if (frame.promise().error) std::rethrow_exception(std::exchange(frame.promise().error, nullptr));
	return false;
}

} // namespace Torvella::Engine
