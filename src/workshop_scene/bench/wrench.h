#pragma once

#include "data/rules/blueprint.h"

/// How fast the torque changes while the player holds the wrench, Nm/s: any thread takes about two seconds, and the
/// wrench slows down where the right torque begins.
namespace Torvella::AllodolaSim::TorqueWrench {

inline float TighteningRate(const PartNode& node, float nm) {
	const float rate = std::max(4.f, node.torqueSpecNmMax / 2.2f);
	return nm > 0.8f * node.torqueSpecNmMin ? rate * 0.45f : rate;
}
inline float LooseningRate(float startNm) { return std::max(6.f, startNm / 1.4f); }
inline bool InWindow(const PartNode& node, float nm) {
	return nm >= node.torqueSpecNmMin && nm <= node.torqueSpecNmMax;
}

} // namespace Torvella::AllodolaSim::TorqueWrench
