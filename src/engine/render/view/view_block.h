#pragma once

#include "engine/core/maths.h"

namespace Torvella::Engine {

/// The block `View` of content/Shaders/view.glsl, member for member.
struct ViewBlock {
	/// Spots with shadows stand at the end of the lights, the last one first; before them the sun, if it casts any.
	static constexpr int MaxLights = 32, SunSlot = 23, MaxCascades = 4, MaxSpotShadows = 8, MaxMirrors = 8;
	struct Light {
		Vec4 colour{0}, position{0}, direction{0, -1, 0, 0.01f}, cone{0};
	};
	struct Mirror {
		Vec4 place, boxMin, boxMax;
	};

	Mat4 toClip{1};
	Vec4 eye{0}, forward{0}, pictureSize{0};
	Vec4 ambientSky{0}, ambientSide{0}, ambientGround{0};
	Vec4 fogColour{0}, fogRange{0};
	Vec4 cascadeEnds{0}, cascadeTexel{0}, cascadeDepth{0};
	float spotTexel[MaxSpotShadows] = {};
	glm::uvec4 lightKinds{0};
	Mat4 cascades[MaxCascades], spots[MaxSpotShadows];
	Light lights[MaxLights];
	Mirror mirrors[MaxMirrors];
};
static_assert(sizeof(ViewBlock) == 64 + 11 * 16 + 32 + 16 + 12 * 64 + 32 * 64 + 8 * 48);

} // namespace Torvella::Engine
