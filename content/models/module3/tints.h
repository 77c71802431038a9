#pragma once

#include "places.h"

/// What heat, rain and road dirt have done to module 3's parts: colours that are multiplied into their materials'.
namespace Torvella::Models {

/// Blotches about so many mm wide, 0..1.
inline float Blotches(Vec3 at, float sizeMm) {
	const Vec3 p = at * (3 / sizeMm);
	const float large = std::sin(p.x + 1.7f * std::sin(0.8f * p.y)) +
						std::sin(0.7f * p.y + 1.9f * std::sin(1.1f * p.z)) +
						std::sin(1.2f * p.z + 1.3f * std::sin(0.9f * p.x + 0.37f * p.y));
	return Engine::Clamp01(0.5f + large / 4.4f + 0.1f * std::sin(2.9f * p.x + 2.3f * p.y - 3.1f * p.z));
}

/// The colours that bare steel takes on, from cold (0) over straw, bronze, violet and blue to a grey scale (1).
inline Vec3 Tempered(float heat) {
	constexpr Vec3 Scale[] = {
		{1, 1, 1},          {1, 0.93f, 0.8f}, {0.9f, 0.76f, 0.62f}, {0.76f, 0.67f, 0.72f}, {0.64f, 0.71f, 0.87f},
		{0.7f, 0.73f, 0.8f}};
	constexpr int Last = int(std::size(Scale)) - 1;
	const float place = Engine::Clamp01(heat) * Last;
	const int step = std::min(int(place), Last - 1);
	return glm::mix(Scale[step], Scale[step + 1], place - float(step));
}

/// A header is hottest at the port. The strap, which leaves it towards the flywheel's side, stays cold.
inline Vec3 HeaderHeat(Vec3 at, Vec3 /*normal*/, PbrKind) {
	using namespace EngineModule3Spec;
	constexpr float ReachMm = 290, StrapFromZ = 18, StrapColdZ = 60;
	const float fromPort = glm::distance(at, Vec3{ExFaceX, ExPortY(), 0});
	const float onPipe = at.y > 40 ? 1 - Engine::InverseLerp(StrapFromZ, StrapColdZ, at.z) : 1;
	return Tempered(onPipe * (1.05f - fromPort / ReachMm + 0.16f * (Blotches(at, 30) - 0.5f)));
}

/// Rust on the steel below; `wet`, 0..1, is how long water stays there.
inline Vec3 Rusted(Vec3 steel, Vec3 at, float wet) {
	constexpr Vec3 Rust{0.6f, 0.44f, 0.32f};
	return glm::mix(steel, Rust, 0.9f * Engine::SmoothStep(0, 1, (Blotches(at, 26) + 0.65f * wet - 0.85f) / 0.5f));
}

} // namespace Torvella::Models
