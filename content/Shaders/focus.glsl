// Distant things out of focus, at half the picture's size: their colours times how blurred they are, and that in opacity.
#include "whole_picture"

#ifdef FRAGMENT
layout(binding = 0) uniform sampler2D picture;
layout(binding = 1) uniform highp sampler2D distances;
layout(location = 0) uniform vec4 focus; // sharp up to x, m; 1 / (from there to wholly blurred); radius, as a share of uv

const int Taps = 32;

void main() {
	ivec2 size = textureSize(distances, 0);
	vec4 sum = vec4(0.0);
	float weights = 0.0;
	for (int i = 0; i < Taps; ++i) {
		float away = sqrt((float(i) + 0.5) / float(Taps)), angle = 2.3999632 * float(i);
		vec2 aside = away * focus.zw * vec2(cos(angle), sin(angle));
		ivec2 at = clamp(ivec2((uv + aside) * vec2(size)), ivec2(0), size - 1);
		float blur = clamp((texelFetch(distances, at, 0).r - focus.x) * focus.y, 0.0, 1.0);
		float weight = exp(-1.5 * away * away);
		sum += vec4(texelFetch(picture, at * 2, 0).rgb * blur, blur) * weight;
		weights += weight;
	}
	result = sum / weights;
}
#endif
