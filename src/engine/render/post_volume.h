#pragma once

#include <optional>

#include "engine/core/node.h"

namespace Torvella::Engine {

/// What is done to the finished picture. What is not set is left to volumes of lower priority, and in the end to the
/// values in brackets, which change nothing.
struct PostEffects {
	enum class ToneMapping {
		None,    // what is too bright for the screen is cut off
		Neutral, // it rolls off; everything else stays as it is
		Aces     // as on film: more contrast, paler highlights
	};
	std::optional<ToneMapping> toneMapping; // (Neutral)

	std::optional<float> exposure;             // stops (0)
	std::optional<float> contrast, saturation; // -100..100 (0)
	std::optional<Colour> filter;              // all colours are multiplied by it (white)
	std::optional<float> temperature, tint;    // -100..100, positive = warmer, more magenta (0)
	/// For the dark, middle and bright tones: a colour around (1, 1, 1), and in w how much brighter (0).
	std::optional<Vec4> lift, gamma, gain;

	std::optional<float> bloomThreshold; // light above it glows (1)
	std::optional<float> bloomIntensity; // (0 = none)
	std::optional<float> bloomScatter;   // 0..1, how far it reaches (0.7)
	std::optional<Colour> bloomTint;     // (white)

	std::optional<float> vignette, vignetteSmoothness; // 0..1 (0 = none, 0.3)
	std::optional<Colour> vignetteColour;              // (black)
	std::optional<float> grain;                        // 0..1 (0)

	std::optional<bool> depthOfField;           // distant things are blurred (false),
	std::optional<float> focusEnd, focusBlurry; // m; sharp up to the one (10), wholly blurred from the other on (30)
	std::optional<float> focusRadius;           // of the blur; 1 = 1/200 of the picture's height (1)

	std::optional<float> motionBlur; // always 0: whoever forbids it can say so

	/// Moves all that `other` sets towards its values; `share` 1 = takes them over.
	void Blend(const PostEffects& other, float share);
	/// What holds at a place in the active scenes; every value is set.
	static PostEffects At(Vec3 eye);
	bool operator==(const PostEffects&) const = default;
};

/// Gives the scene its effects: everywhere, or to cameras in a box around its node. Of several volumes the highest
/// priority wins, value by value.
class PostVolume final : public Component {
public:
	float priority = 0;
	PostEffects effects;
	float weight = 1;            // 0..1
	std::optional<Vec3> boxSize; // m, along the node's axes; none = everywhere
	float blendDistance = 0;     // m around the box over which the effects fade in

	void OnEnable() override;
	void OnDisable() override;
};

} // namespace Torvella::Engine
