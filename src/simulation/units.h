#pragma once

/// Between the units that players read and those that physics counts in.
namespace Torvella {

inline constexpr float CvToKw = 0.7355f;
inline constexpr float RpmPerRad = 9.549296f; // rpm for each rad/s
inline constexpr float KmhPerMs = 3.6f;

} // namespace Torvella
