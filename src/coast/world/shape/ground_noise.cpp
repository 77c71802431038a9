/*
 * Makes the noise that roughens the ground, the same for the same point each time, as nothing is
 * remembered between calls. Hash3 gives every whole-numbered corner a value, VNoise3 blends the
 * corners around a point, and Fbm3 adds three scales of that. Relief turns the result into heights
 * and TerrainWarp into sideways shifts.
 */
#include "coast/world/road_shape.h"

namespace Torvella::AllodolaSim {

using Engine::Clamp01;

/// Whole numbers only, and so the same on every machine.
float CoastShape::Hash3(int x, int y, int z) {
	uint32_t h = 374761393u * uint32_t(x) + 668265263u * uint32_t(y) + 1274126177u * uint32_t(z);
	h = (h ^ uint32_t(int32_t(h) >> 13)) * 1103515245u;
	h ^= uint32_t(int32_t(h) >> 16);
	// 31 bits give 0 to 1; the highest values round up to 1 itself.
	return float(h & 0x7fffffffu) / 2147483648.f;
}

float CoastShape::VNoise3(Vec3 p) {
	// The cast cuts towards zero, so -0.5 gives 0 and needs the 1 taken off.
	const auto floor = [](float v) { return int(v) - (v < float(int(v))); };
	const int x = floor(p.x), y = floor(p.y), z = floor(p.z);
	const Vec3 f = p - Vec3(x, y, z), eased = f * f * (3.f - 2.f * f);
	const auto mix = [](float from, float to, float t) { return from + (to - from) * t; };
	const auto edge = [&](int dy, int dz) {
		return mix(Hash3(x, y + dy, z + dz), Hash3(x + 1, y + dy, z + dz), eased.x);
	};
	const auto face = [&](int dz) { // mostly asked for on the plane, where the upper half plays no part
		return eased.y == 0 ? edge(0, dz) : mix(edge(0, dz), edge(1, dz), eased.y);
	};
	return mix(face(0), face(1), eased.z);
}

float CoastShape::Fbm3(Vec3 p) {
	// The weights add up to 1, which keeps the sum within 0 to 1 and around 0.5.
	return 0.55f * VNoise3(p) + 0.3f * VNoise3(2.03f * p + Vec3(17.1f, 3.3f, 9.7f)) +
		   0.15f * VNoise3(4.11f * p + Vec3(5.5f, 21.2f, 13.4f));
}

float CoastShape::Relief(Vec3 point, float distance) const {
	constexpr float SmoothM = 7; // beside the road
	// Hills reach up to 9 m either way from 62 m on, bumps 2.2 m from 32 m on. Both begin at 7 m,
	// so one test serves for the two.
	const float hills = 9 * Clamp01((distance - SmoothM) / 55), bumps = 2.2f * Clamp01((distance - SmoothM) / 25);
	if (hills <= 0) return 0;
	return hills * 2 * (Fbm3({point.x / 48, 0, point.z / 48}) - 0.5f) +
		   bumps * 2 * (VNoise3({point.x / 11 + 7.3f, 0, point.z / 11 + 2.9f}) - 0.5f);
}

Vec3 CoastShape::TerrainWarp(Vec3 point, float amplitude) const {
	const auto shift = [&](float x, float z, Vec3 detail) {
		return 2 * amplitude * (Fbm3({point.x / 42 + x, 0, point.z / 42 + z}) - 0.5f) +
			   0.16f * amplitude * (VNoise3(point / 11.f + detail) - 0.5f);
	};
	return {shift(11.3f, 7.9f, {2.2f, 9.4f, 5.1f}), 0, shift(3.7f, 21.4f, {8.8f, 1.3f, 4.6f})};
}

} // namespace Torvella::AllodolaSim
