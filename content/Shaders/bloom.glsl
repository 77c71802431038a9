// The glow around what is brighter than the screen: the picture is halved again and again, then the levels are laid over
// each other from the smallest up. FIRST takes out the bright part, UP goes back up.
#include "whole_picture"

#ifdef FRAGMENT
layout(binding = 0) uniform sampler2D picture;

#ifdef FIRST
layout(location = 0) uniform float threshold;

// What is above the threshold, with a soft beginning. One glaring pixel counts less than four bright ones: it would
// flicker when the camera moves.
vec4 Bright(vec2 at) {
	vec3 light = clamp(textureLod(picture, at, 0.0).rgb, 0.0, 500.0);
	float peak = max(light.r, max(light.g, light.b));
	float soft = clamp(peak - 0.5 * threshold, 0.0, threshold);
	float over = max(soft * soft / (2.0 * threshold + 1e-4), peak - threshold);
	return vec4(light * over / max(peak, 1e-4), 1.0) / (1.0 + over);
}

void main() {
	vec2 pixel = 1.0 / vec2(textureSize(picture, 0));
	vec4 sum = Bright(uv) + Bright(uv + pixel * vec2(1.0, 1.0)) + Bright(uv + pixel * vec2(-1.0, 1.0)) +
			   Bright(uv + pixel * vec2(1.0, -1.0)) + Bright(uv + pixel * vec2(-1.0, -1.0));
	result = vec4(sum.rgb / sum.a, 1.0);
}

#elif defined(UP)
layout(binding = 1) uniform sampler2D finer;
layout(location = 0) uniform float scatter;

void main() {
	vec2 pixel = 1.0 / vec2(textureSize(picture, 0));
	vec3 sum = vec3(0.0);
	for (int y = -1; y <= 1; ++y)
		for (int x = -1; x <= 1; ++x) {
			float weight = float((2 - abs(x)) * (2 - abs(y))) / 16.0;
			sum += weight * textureLod(picture, uv + pixel * vec2(x, y), 0.0).rgb;
		}
	result = vec4(mix(textureLod(finer, uv, 0.0).rgb, sum, scatter), 1.0);
}

#else
// A wide, smooth halving: a point of light keeps its shape wherever it stands between the pixels.
void main() {
	vec2 pixel = 1.0 / vec2(textureSize(picture, 0));
	vec3 sum = 0.125 * textureLod(picture, uv, 0.0).rgb;
	for (int i = 0; i < 4; ++i) {
		vec2 corner = vec2((i & 1) * 2 - 1, (i >> 1) * 2 - 1), side = i < 2 ? vec2(corner.x, 0.0) : vec2(0.0, corner.x);
		sum += 0.125 * textureLod(picture, uv + pixel * corner, 0.0).rgb;
		sum += 0.03125 * textureLod(picture, uv + pixel * 2.0 * corner, 0.0).rgb;
		sum += 0.0625 * textureLod(picture, uv + pixel * 2.0 * side, 0.0).rgb;
	}
	result = vec4(sum, 1.0);
}
#endif
#endif
