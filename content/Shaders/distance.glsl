// How far things are along the camera's axis, at half the picture's size.
#include "whole_picture"

#ifdef FRAGMENT
#ifdef SAMPLES
layout(binding = 0) uniform highp sampler2DMS depths;
ivec2 Size() { return textureSize(depths); }
#else
layout(binding = 0) uniform highp sampler2D depths;
ivec2 Size() { return textureSize(depths, 0); }
#endif
layout(location = 0) uniform vec4 toDistance; // (x × depth + y) / (z × depth + w)

void main() {
	ivec2 last = Size() - 1;
	float depth = texelFetch(depths, min(ivec2(gl_FragCoord.xy) * 2, last), 0).r;
	result = vec4(min((toDistance.x * depth + toDistance.y) / (toDistance.z * depth + toDistance.w), 1e5), 0.0, 0.0, 1.0);
}
#endif
