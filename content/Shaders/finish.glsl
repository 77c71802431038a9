// From light to what the screen shows.
#include "whole_picture"
#include "view"
#include "table"

#ifdef FRAGMENT
layout(binding = 0) uniform sampler2D picture;
layout(location = 0) uniform vec4 grain; // strength, where it lies; w: 1 = nothing shines through
#ifdef GRADED
layout(binding = 1) uniform sampler2D table;

vec3 Graded(vec3 light) {
	vec3 place = ToTable(light) * (TableSize - 1.0);
	float slice = floor(place.b);
	vec2 at = (place.rg + 0.5 + vec2(slice * TableSize, 0.0)) / vec2(TableSize * TableSize, TableSize);
	vec3 below = textureLod(table, at, 0.0).rgb, above = textureLod(table, at + vec2(1.0 / TableSize, 0.0), 0.0).rgb;
	return mix(below, above, place.b - slice);
}
float Noise(vec2 at) { return fract(52.983 * fract(dot(at, vec2(0.0671, 0.00584)))) - 0.5; }
#endif
#ifdef GLOW
layout(binding = 2) uniform sampler2D glow;
layout(location = 1) uniform vec3 glowColour;
#endif
#ifdef FOCUS
layout(binding = 3) uniform sampler2D blurred; // times its opacity
layout(binding = 4) uniform highp sampler2D distances;
layout(location = 4) uniform vec2 focus; // as in focus.glsl
#endif
#ifdef VIGNETTE
layout(location = 2) uniform vec4 vignette; // colour, strength
layout(location = 3) uniform float vignetteSmoothness;
#endif

void main() {
	vec4 colour = texture(picture, uv);
	if (grain.w > 0.0) colour.a = 1.0;
	else colour.rgb /= max(colour.a, 1e-4); // pictures hold their colours apart from their opacity
	colour.rgb = max(colour.rgb, 0.0);
#ifdef FOCUS
	vec4 soft = texture(blurred, uv);
	// The nearest of four: distances have no smooth edges, so what is sharp keeps its own with a pixel to spare.
	vec4 four = textureGather(distances, uv + 0.25 / vec2(textureSize(distances, 0)));
	float blur = clamp((min(min(four.x, four.y), min(four.z, four.w)) - focus.x) * focus.y, 0.0, 1.0);
	colour.rgb = mix(colour.rgb, soft.rgb / max(soft.a, 1e-4), smoothstep(0.0, 0.5, min(blur, soft.a)));
#endif
#ifdef GLOW
	colour.rgb += texture(glow, uv).rgb * glowColour;
#endif
#ifdef VIGNETTE
	vec2 away = abs(uv - 0.5) * vignette.a * 3.0;
	float open = pow(clamp(1.0 - dot(away, away), 0.0, 1.0), 5.0 * vignetteSmoothness);
	colour.rgb *= mix(vignette.rgb, vec3(1.0), open);
#endif
#ifdef GRADED
	colour.rgb = Graded(colour.rgb);
	float bright = dot(colour.rgb, vec3(0.3, 0.6, 0.1));
	colour.rgb += grain.x * (1.0 - sqrt(bright)) * colour.rgb * Noise(gl_FragCoord.xy + grain.yz);
	// A trace of noise keeps slow gradients from falling into steps.
	colour.rgb += Noise(gl_FragCoord.xy) / 255.0;
#else
	colour.rgb = ToDisplay(min(colour.rgb, 1.0));
#endif
	result = colour;
#ifdef SMOOTHED // which looks for edges in the brightness
	result.a = dot(colour.rgb, vec3(0.3, 0.59, 0.11));
#endif
}
#endif
