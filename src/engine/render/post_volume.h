#pragma once

#include "engine/core/node.h"

namespace Torvella::Engine {

/// What is done to the finished picture. What is not set is left to volumes of lower priority.
struct PostEffects {
	enum class ToneMapping { None, Neutral, Aces };
	std::optional<ToneMapping> toneMapping;
	std::optional<float> bloomThreshold, bloomIntensity, bloomScatter; // intensity 0 = none
	std::optional<float> exposure;                                     // stops
	std::optional<float> contrast, saturation;                         // -100..100
	std::optional<float> temperature;                                  // -100..100, positive = warmer
	std::optional<float> vignette;                                     // 0..1
	std::optional<float> motionBlur;                                   // 0..1
	std::optional<bool> depthOfField;
};

/// Gives the whole scene its effects; the highest priority wins.
class PostVolume final : public Component {
public:
	float priority = 0;
	PostEffects effects;
};

} // namespace Torvella::Engine
