#pragma once

namespace Torvella {

/// The phone's pulses of the classic game. Call the ones that go on (`EngineTick`, `WheelieBalance`) every frame: they
/// keep their own distance.
namespace HapticFeedbackEngine {

inline bool enabled = true;

void EngineTick(float rpmFraction, float throttleFraction); // 0..1 each; quicker at high revs
void LimiterBuzz();
void ShiftClick();
void PopBang(); // from the exhaust
void Crash();
void WheelieBalance(bool inWindow);

void Pulse(float intensity, int milliseconds); // 0..1
void Vib(int milliseconds, int amplitude);     // 1..255

} // namespace HapticFeedbackEngine

} // namespace Torvella
