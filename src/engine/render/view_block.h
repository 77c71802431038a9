/*
 * Lays out one view's matrices, surroundings, shadows and lights as a single block of memory for a
 * shader.
 */
#pragma once

#include "engine/core/maths.h"

namespace Torvella::Engine {

/// The block `View` of content/Shaders/view.glsl, member for member.
struct ViewBlock {
	static constexpr int MaxLights = 32, MaxCascades = 4, MaxSpotShadows = 8;
	struct Light {
		Vec4 colour, position, direction, cone;
	};

	Mat4 toClip{1};
	Vec4 eye{0}, forward{0};
	Vec4 ambientSky{0}, ambientSide{0}, ambientGround{0};
	Vec4 fogColour{0}, fogRange{0};
	Vec4 cascadeEnds{0}, cascadeTexel{0}, cascadeDepth{0};
	float spotTexel[MaxSpotShadows] = {};
	glm::uvec4 lightKinds{0};
	Mat4 cascades[MaxCascades], spots[MaxSpotShadows];
	Light lights[MaxLights];
};
// Ten vectors, 4 + 8 matrices and 32 lights of 64 bytes; a new member must enter this sum too.
static_assert(sizeof(ViewBlock) == 64 + 10 * 16 + 32 + 16 + 12 * 64 + 32 * 64);

} // namespace Torvella::Engine
