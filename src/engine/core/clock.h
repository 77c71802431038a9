#pragma once

#include <cstdint>
#include <string>

/// The game's clocks. The frame loop advances them; a test sets them.
namespace Torvella::Engine::Clock {

double GameTime();     // s, advances by `FrameTime`, stands while the time scale is 0; inside a fixed step, `FixedTime`
float FrameTime();     // s of game time since the last frame, at most 0.1; inside a fixed step, its length
double UnscaledTime(); // s, advances by `UnscaledFrameTime`
float UnscaledFrameTime();
double RealTime();  // s since the start of the program; also runs on inside a frame
double FixedTime(); // s of game time at the last fixed step: FixedTime <= GameTime < FixedTime + FixedStep
float FixedStep();  // s, 1/120 by default, for the whole process
void SetFixedStep(float seconds);
float TimeScale(); // 1 = normal, 0 = game time stands
void SetTimeScale(float scale);
void Pause(bool on); // game time stands, whatever the time scale; then it goes on as before
int64_t FrameCount();
bool InFixedStep();
int64_t StepCount(); // fixed steps begun so far

/// 100 ns since 0001-01-01 00:00:00 UTC.
int64_t UtcTicks();
/// UTC as "yyyyMMdd_HHmmss", and as "yyyy-MM-dd HH:mm:ssZ".
std::string UtcStamp(int64_t ticks = UtcTicks());
std::string UtcSortable(int64_t ticks = UtcTicks());
std::string LocalStamp(int64_t ticks = UtcTicks()); // "yyyyMMdd_HHmmss" in local time

/// A clock under a test's control: real time and UTC advance with the frames only.
void UseVirtualTime(bool on);
void SetVirtualUtc(int64_t ticks); // 2025-06-15 15:06:40 at first

/// For the frame loop.
void BeginFrame(double realSeconds); // real seconds since the last frame
bool BeginFixedStep();               // true while another step is due in this frame
void EndFixedSteps();
void Reset(); // as at the start of the program

} // namespace Torvella::Engine::Clock
