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
layout(location = 0) uniform vec4 toneMapped; // x: 0 = as it is, 1 = bright light rolls off
layout(location = 0) in vec2 uv;
layout(location = 0) out vec4 result;

// Leaves what is below the knee alone; above it, brightness approaches 1 and very bright colours turn pale.
vec3 RollOff(vec3 light) {
	const float knee = 0.72;
	float peak = max(light.r, max(light.g, light.b));
	if (peak <= knee) return light;
	float room = 1.0 - knee;
	float mapped = 1.0 - room * room / (peak - knee + room);
	float pale = 1.0 - 1.0 / (0.12 * (peak - mapped) + 1.0);
	return mix(light * (mapped / peak), vec3(mapped), pale);
}

void main() {
	vec4 colour = texture(picture, uv);
	vec3 light = toneMapped.x > 0.0 ? RollOff(max(colour.rgb, 0.0)) : clamp(colour.rgb, 0.0, 1.0);
	result = vec4(ToDisplay(light), colour.a);
}
#endif
