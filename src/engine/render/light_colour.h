#pragma once

#include <algorithm>
#include <cmath>

#include "engine/core/maths.h"

namespace Torvella::Engine {

/// Colours are given in display space; the renderer reckons with amounts of light.
inline float ToLight(float display) {
	return display <= 0.04045f ? display / 12.92f : std::pow((display + 0.055f) / 1.055f, 2.4f);
}
inline float ToDisplay(float light) {
	return light <= 0.0031308f ? light * 12.92f : 1.055f * std::pow(light, 1 / 2.4f) - 0.055f;
}
/// A colour above 1 glows: it is so many times as bright as the same hue within the screen's range.
inline Vec4 ToLight(const Vec4& colour) {
	const float glow = std::max({1.f, colour.r, colour.g, colour.b});
	return {glow * ToLight(colour.r / glow), glow * ToLight(colour.g / glow), glow * ToLight(colour.b / glow),
			colour.a};
}
inline Vec4 ToLight(const Colour& colour) { return ToLight(Vec4(colour.r, colour.g, colour.b, colour.a)); }

} // namespace Torvella::Engine
