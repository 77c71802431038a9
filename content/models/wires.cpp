/*
 * Builds centre lines for wires as lists of points: straight legs joined by rounded corners, or a
 * helix about y. Both are sampled in angle, so a curve gets more points the further it turns,
 * whatever its radius.
 */
#include "wires.h"

namespace Torvella::Models {

std::vector<Vec3> Bent(const std::vector<Vec3>& corners, float radius) {
	constexpr float StepDeg = 15;
	// `corners` must hold at least one point.
	std::vector<Vec3> path{corners.front()};
	for (size_t i = 1; i + 1 < corners.size(); ++i) {
		const Vec3 in = corners[i] - corners[i - 1], out = corners[i + 1] - corners[i];
		const Vec3 from = glm::normalize(in), to = glm::normalize(out);
		const float turn = std::acos(std::clamp(glm::dot(from, to), -1.f, 1.f));
		// Nearly straight: `inwards` and the division by the tangent would lose their meaning.
		if (turn < 0.02f) continue;
		// At most 0.49 of the shorter leg, so the bends at both its ends cannot overlap.
		const float leg = std::min(radius * std::tan(turn / 2), 0.49f * std::min(glm::length(in), glm::length(out)));
		const float r = leg / std::tan(turn / 2);
		const Vec3 inwards = glm::normalize(to - from * glm::dot(from, to));
		const Vec3 start = corners[i] - from * leg;
		const int pieces = int(std::ceil(turn * Engine::RadToDeg / StepDeg));
		for (int k = 0; k <= pieces; ++k) {
			const float at = turn * float(k) / float(pieces);
			path.push_back(start + inwards * (r * (1 - std::cos(at))) + from * (r * std::sin(at)));
		}
	}
	path.push_back(corners.back());
	return path;
}

std::vector<Vec3> Wound(float radius, float from, float pitch, float turns, float fromDeg) {
	constexpr float StepDeg = 10;
	const int steps = int(std::ceil(std::abs(turns) * 360 / StepDeg));
	std::vector<Vec3> path;
	for (int i = 0; i <= steps; ++i) {
		const float turn = turns * float(i) / float(steps);
		const Vec2 across = Polar(radius, fromDeg + 360 * turn);
		// A negative `turns` winds the other way but still climbs.
		path.push_back({across.x, from + pitch * std::abs(turn), across.y});
	}
	return path;
}

} // namespace Torvella::Models
