// Shadows: only how far things are from the lamp.
#include "view"

#ifdef VERTEX
layout(location = 0) in vec3 position;
layout(location = 3) in vec2 uv;
layout(location = 5) in vec4 row0;
layout(location = 6) in vec4 row1;
layout(location = 7) in vec4 row2;
layout(location = 8) in vec4 base;
layout(location = 11) in vec4 tiling;
layout(location = 12) in vec2 detail;
#ifdef CLIPPED
layout(location = 0) out vec2 pointUv;
layout(location = 1) flat out vec2 opacity; // of the colour; below which there are holes
#endif
layout(location = 0) uniform mat4 toLamp;

void main() {
	vec4 local = vec4(position, 1.0);
	gl_Position = toLamp * vec4(dot(row0, local), dot(row1, local), dot(row2, local), 1.0);
	// What stands between the sun and the box that is drawn still casts its shadow.
	if (toLamp[0].w == 0.0 && toLamp[1].w == 0.0 && toLamp[2].w == 0.0) gl_Position.z = max(gl_Position.z, 0.0);
	gl_Position = ClipPosition(gl_Position);
#ifdef CLIPPED
	pointUv = uv * tiling.xy + tiling.zw;
	opacity = vec2(base.a, detail.y);
#endif
}
#endif

#ifdef FRAGMENT
#ifdef CLIPPED
layout(binding = 0) uniform sampler2D baseMap;
layout(location = 0) in vec2 pointUv;
layout(location = 1) flat in vec2 opacity;
#endif

void main() {
#ifdef CLIPPED
	if (texture(baseMap, pointUv).a * opacity.x < opacity.y) discard;
#endif
}
#endif
