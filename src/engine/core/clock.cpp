/*
 * Keeps the game, unscaled, fixed-step and virtual clocks in one static state. `BeginFrame` moves
 * them all on by the frame's real seconds, then the loop calls `BeginFixedStep` until it returns
 * false and closes with `EndFixedSteps`. In between, `GameTime` and `FrameTime` answer for the
 * step instead of the frame. The stamp functions turn ticks into calendar text and touch none of
 * this state.
 */
#include "engine/core/clock.h"

#include <chrono>
#include <cmath>
#include <cstdio>
#include <ctime>

namespace Torvella::Engine::Clock {

static constexpr double LongestFrame = 0.1;           // s of game time
static constexpr int64_t TicksPerSecond = 10'000'000; // of 100 ns
using Ticks = std::chrono::duration<int64_t, std::ratio<1, TicksPerSecond>>;
static constexpr int64_t UnixEpoch = 621'355'968'000'000'000;                       // 1970-01-01 in ticks
static constexpr int64_t VirtualStart = UnixEpoch + 1'750'000'000 * TicksPerSecond; // 2025-06-15 15:06:40 UTC
static constexpr double Rounding = 1e-9; // s, so that 2 steps of 1/120 fit into 1/60

namespace {
struct State {
	double gameTime = 0, unscaledTime = 0;
	double frameTime = 0, unscaledFrameTime = 0;
	double fixedStep = 1.0 / 120;
	double sinceFixed = 0; // s of game time that no fixed step has covered yet
	double timeScale = 1;
	int64_t frameCount = 0, stepCount = 0;
	bool paused = false;
	bool inFixedStep = false;
	bool virtualTime = false;
	int64_t virtualUtc = VirtualStart;
	double virtualRealTime = 0;
};
} // namespace
static State now;
static const auto processStart = std::chrono::steady_clock::now();

double GameTime() { return now.inFixedStep ? FixedTime() : now.gameTime; }
float FrameTime() { return float(now.inFixedStep ? now.fixedStep : now.frameTime); }
double UnscaledTime() { return now.unscaledTime; }
float UnscaledFrameTime() { return float(now.unscaledFrameTime); }
double RealTime() {
	if (now.virtualTime) return now.virtualRealTime;
	return std::chrono::duration<double>(std::chrono::steady_clock::now() - processStart).count();
}
double FixedTime() { return now.gameTime - now.sinceFixed; }
float FixedStep() { return float(now.fixedStep); }
void SetFixedStep(float seconds) {
	// Written so that NaN is refused too. The comparison is in float because the default 1/120 is
	// held as a double: setting what `FixedStep` returned then changes nothing.
	if (!(seconds > 0) || seconds == float(now.fixedStep)) return;
	now.fixedStep = seconds;
	// Keeps less than one new step waiting, so a shorter step doesn't set off a burst: 0.008 s
	// left with a new step of 0.005 becomes 0.003.
	now.sinceFixed = std::fmod(now.sinceFixed, now.fixedStep);
}
// A pause leaves the stored scale alone, so it is back in force afterwards.
float TimeScale() { return now.paused ? 0 : float(now.timeScale); }
// Negative scales and NaN become 0; game time can't run backwards.
void SetTimeScale(float scale) { now.timeScale = scale > 0 ? scale : 0; }
void Pause(bool on) { now.paused = on; }
int64_t FrameCount() { return now.frameCount; }
bool InFixedStep() { return now.inFixedStep; }
int64_t StepCount() { return now.stepCount; }

int64_t UtcTicks() {
	if (now.virtualTime) return now.virtualUtc;
	return UnixEpoch + std::chrono::duration_cast<Ticks>(std::chrono::system_clock::now().time_since_epoch()).count();
}

/// By the calendar itself: not every system's functions know a time before 1970.
static tm SplitUtc(std::chrono::sys_seconds time) {
	// Rounds down, not towards zero, so the time of day is never negative: one second before 1970
	// is 23:59:59 on 1969-12-31.
	const auto day = std::chrono::floor<std::chrono::days>(time);
	const std::chrono::year_month_day date(day);
	const std::chrono::hh_mm_ss clock(time - day);
	tm parts{};
	parts.tm_year = int(date.year()) - 1900;
	parts.tm_mon = int(unsigned(date.month())) - 1;
	parts.tm_mday = int(unsigned(date.day()));
	parts.tm_hour = int(clock.hours().count());
	parts.tm_min = int(clock.minutes().count());
	parts.tm_sec = int(clock.seconds().count());
	return parts;
}
static tm SplitLocal(std::chrono::sys_seconds time) {
	const time_t seconds = time.time_since_epoch().count();
	tm parts{};
	localtime_r(&seconds, &parts);
	return parts;
}

static std::string Stamp(const char* pattern, int64_t ticks, tm (*split)(std::chrono::sys_seconds)) {
	const std::chrono::sys_time<Ticks> time(Ticks(ticks - UnixEpoch));
	// Drops the fraction of a second downwards, for times before 1970 as well.
	const tm parts = split(std::chrono::floor<std::chrono::seconds>(time));
	char text[80];
	// The patterns must take six ints in just this order.
	std::snprintf(text, sizeof text, pattern, parts.tm_year + 1900, parts.tm_mon + 1, parts.tm_mday, parts.tm_hour,
				  parts.tm_min, parts.tm_sec);
	return text;
}
std::string UtcStamp(int64_t ticks) { return Stamp("%04d%02d%02d_%02d%02d%02d", ticks, SplitUtc); }
std::string UtcSortable(int64_t ticks) { return Stamp("%04d-%02d-%02d %02d:%02d:%02dZ", ticks, SplitUtc); }
std::string LocalStamp(int64_t ticks) { return Stamp("%04d%02d%02d_%02d%02d%02d", ticks, SplitLocal); }

void UseVirtualTime(bool on) {
	now.virtualTime = on;
	now.virtualUtc = VirtualStart;
	now.virtualRealTime = 0;
}
void SetVirtualUtc(int64_t ticks) { now.virtualUtc = ticks; }

void BeginFrame(double realSeconds) {
	// A negative, infinite or NaN length counts as a frame of no time; a NaN would otherwise stay
	// in the sums for good.
	if (!(realSeconds > 0) || !std::isfinite(realSeconds)) realSeconds = 0;
	++now.frameCount;
	now.unscaledFrameTime = realSeconds;
	now.unscaledTime += realSeconds;
	// The limit applies after scaling. A hitch of 0.5 s at scale 1 moves game time by 0.1, about
	// 12 steps of 1/120, while unscaled time takes the full 0.5.
	now.frameTime = now.paused ? 0 : std::min(realSeconds * now.timeScale, LongestFrame);
	now.gameTime += now.frameTime;
	now.sinceFixed += now.frameTime;
	now.virtualRealTime += realSeconds;
	now.virtualUtc += std::llround(realSeconds * TicksPerSecond);
}

bool BeginFixedStep() {
	if (now.sinceFixed < now.fixedStep - Rounding) return false;
	// `Rounding` may let a step begin a hair early; without the 0 here, `FixedTime` would then
	// pass `gameTime`.
	now.sinceFixed = std::max(0.0, now.sinceFixed - now.fixedStep);
	now.inFixedStep = true;
	++now.stepCount;
	return true;
}
void EndFixedSteps() { now.inFixedStep = false; }

void Reset() {
	// Only the choice of virtual time outlives the reset; its values go back to their start.
	const bool virtualTime = now.virtualTime;
	now = {};
	now.virtualTime = virtualTime;
}

} // namespace Torvella::Engine::Clock
