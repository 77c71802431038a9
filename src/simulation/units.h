#pragma once

/// Between the units that players read and those that physics counts in, and what weighs on every ride.
namespace Torvella {

inline constexpr float CvToKw = 0.7355f;
inline constexpr float RpmPerRad = 9.549296f;   // rpm for each rad/s
inline constexpr float RadPerRpm = 0.10471976f; // rad/s for each rpm
inline constexpr float KmhPerMs = 3.6f;

inline constexpr float Gravity = 9.81f;  // m/s²
inline constexpr float RiderMassKg = 75; // with his helmet

} // namespace Torvella
