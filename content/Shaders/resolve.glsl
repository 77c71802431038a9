// One colour from a pixel's samples, mixed as the eye sees them: half covered looks half way, and a glaring highlight keeps
// a smooth edge. With OCCLUSION corners lose what reaches them from all around; how much of a pixel's light that is stands
// in its opacity.
#include "whole_picture"

#ifdef FRAGMENT
#ifdef SAMPLES
layout(binding = 0) uniform highp sampler2DMS picture;
layout(binding = 2) uniform highp sampler2DMS depths;
layout(location = 0) uniform int samples;
#else
layout(binding = 0) uniform highp sampler2D picture;
layout(binding = 2) uniform highp sampler2D depths;
#endif

#ifdef OCCLUSION
layout(binding = 1) uniform highp sampler2D openness; // and distance; half the size
layout(location = 1) uniform vec4 toDistance;         // as in distance.glsl

// Of the four neighbours, those that lie on the sample's own surface.
float Openness(ivec2 at, int which) {
	float depth = texelFetch(depths, at, which).r;
	float own = min((toDistance.x * depth + toDistance.y) / (toDistance.z * depth + toDistance.w), 1e5);
	ivec2 first = at / 2, last = textureSize(openness, 0) - 1;
	vec2 share = vec2(at & 1) * 0.5;
	vec2 sum = vec2(0.0);
	for (int i = 0; i < 4; ++i) {
		ivec2 corner = ivec2(i & 1, i >> 1);
		vec2 other = texelFetch(openness, clamp(first + corner, ivec2(0), last), 0).rg;
		vec2 near = mix(1.0 - share, share, vec2(corner));
		float apart = abs(other.g - own) / own;
		sum += (near.x * near.y + 0.05) * vec2(other.r, 1.0) / (1e-6 + apart * apart);
	}
	return sum.x / sum.y;
}
#endif

// Each is darkened by itself, or an edge before a dark corner would get a bright seam.
vec4 Sample(ivec2 at, int which) {
	vec4 colour = texelFetch(picture, at, which);
#ifdef OCCLUSION
	colour = vec4(colour.rgb * (1.0 - colour.a * (1.0 - Openness(at, which))), 1.0);
#endif
	return colour;
}

void main() {
	ivec2 at = ivec2(gl_FragCoord.xy);
#ifdef SAMPLES
	vec4 sum = vec4(0.0);
	float weights = 0.0;
	for (int i = 0; i < samples; ++i) {
		vec4 colour = Sample(at, i);
		colour.rgb = sqrt(max(colour.rgb, 0.0));
		float weight = 1.0 / (1.0 + max(colour.r, max(colour.g, colour.b)));
		sum += colour * weight;
		weights += weight;
	}
	sum /= weights;
	result = vec4(sum.rgb * sum.rgb, sum.a);
#else
	result = Sample(at, 0);
#endif
}
#endif
