// From light to what the screen shows.
#include "view"

#ifdef VERTEX
layout(location = 0) out vec2 uv;
void main() {
	uv = vec2(gl_VertexID == 1 ? 2.0 : 0.0, gl_VertexID == 2 ? 2.0 : 0.0);
	gl_Position = vec4(uv * 2.0 - 1.0, 0.0, 1.0);
}
#endif

#ifdef FRAGMENT
layout(binding = 0) uniform sampler2D picture;
layout(location = 0) uniform vec4 how; // x: bright light rolls off; y: nothing shines through
layout(location = 0) in vec2 uv;
layout(location = 0) out vec4 result;

// Leaves what is below the knee alone; above it, brightness approaches 1. Half of it works on each colour by itself, as
// film does: red heat turns orange, then yellow, and at last white.
vec3 Rolled(vec3 light) {
	const float knee = 0.72, room = 1.0 - knee;
	return mix(light, 1.0 - room * room / (max(light, knee) - knee + room), step(knee, light));
}
vec3 RollOff(vec3 light) {
	float peak = max(max(light.r, light.g), max(light.b, 1e-4));
	return mix(light * (Rolled(vec3(peak)).r / peak), Rolled(light), 0.5);
}

void main() {
	vec4 colour = texture(picture, uv);
	if (how.y > 0.0) colour.a = 1.0;
	else colour.rgb /= max(colour.a, 1e-4); // pictures hold their colours apart from their opacity
	vec3 light = how.x > 0.0 ? RollOff(max(colour.rgb, 0.0)) : clamp(colour.rgb, 0.0, 1.0);
	vec3 shown = ToDisplay(light);
	// A trace of noise keeps slow gradients from falling into steps.
	if (how.x > 0.0) shown += (fract(52.983 * fract(dot(gl_FragCoord.xy, vec2(0.0671, 0.00584)))) - 0.5) / 255.0;
	result = vec4(shown, colour.a);
}
#endif
