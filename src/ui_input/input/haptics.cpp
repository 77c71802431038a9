#include "ui_input/input/haptics.h"

#include "engine/core/clock.h"
#include "engine/core/device.h"
#include "engine/core/maths.h"

namespace Torvella::HapticFeedbackEngine {

using namespace Engine;

/// When the next pulse of those that go on is due, s of real time. They share it, so they do not blur.
static double nextTime = 0;

static bool Due(float distance) {
	const double now = Clock::RealTime();
	if (now < nextTime) return false;
	nextTime = now + distance;
	return true;
}

void EngineTick(float rpmFraction, float throttleFraction) {
	constexpr float AtIdle = 0.16f, QuickerBy = 0.115f; // s
	if (!enabled || !Due(AtIdle - QuickerBy * Clamp01(rpmFraction))) return;
	Pulse(0.15f + 0.45f * rpmFraction * (0.4f + 0.6f * throttleFraction), 12);
}
void LimiterBuzz() { Pulse(0.9f, 25); }
void ShiftClick() { Pulse(0.7f, 18); }
void PopBang() { Pulse(1, 35); }
void Crash() { Pulse(1, 220); }
void WheelieBalance(bool inWindow) {
	if (inWindow && Due(0.12f)) Pulse(0.25f, 14);
}

void Pulse(float intensity, int milliseconds) {
	constexpr float Least = 40, Range = 215; // below it nothing is felt
	if (enabled) Vib(milliseconds, RoundToInt(Least + Range * Clamp01(intensity)));
}

void Vib(int milliseconds, int amplitude) { Device::Phone().Vibrate(milliseconds, std::clamp(amplitude, 1, 255)); }

} // namespace Torvella::HapticFeedbackEngine
