// The sky behind everything: its material's shader, or the ambient colours as a gradient. With ROOM it is a workshop in
// those colours, which metal mirrors where there is no sky.
#include "view"
#include "far_behind"
#include "own"

#ifdef FRAGMENT

vec3 Gradient(float height) {
	vec3 colour = mix(ambientSide.rgb, ambientSky.rgb, smoothstep(0.0, 0.7, height));
	return mix(colour, ambientGround.rgb, smoothstep(0.0, 0.4, -height));
}

// 1 inside, 0 outside a rectangle.
float Inside(vec2 at, vec2 middle, vec2 halfSize) {
	vec2 beyond = abs(at - middle) - halfSize;
	return 1.0 - smoothstep(-0.03, 0.03, max(beyond.x, beyond.y));
}

#ifdef ROOM
layout(location = 3) uniform vec4 room[3]; // colours of its ceiling, walls and floor

// Slabs, with pools of light under the lamps and the window's patch.
vec3 Floor(vec2 at) {
	vec2 fromJoint = abs(fract(at / 1.25 + 0.3) - 0.5);
	float slabs = 1.0 - 0.6 * smoothstep(0.45, 0.49, max(fromJoint.x, fromJoint.y));
	vec2 fromLamp = vec2(abs(at.x) - 1.1, 0.55 * (at.y + 0.5));
	float pools = 2.6 * exp(-1.6 * dot(fromLamp, fromLamp)) + 2.5 * Inside(at, vec2(2.4, -1.2), vec2(0.5, 1.1));
	float own = smoothstep(0.25, 0.8, length(at)); // the shadow of what does the mirroring
	return (room[2].rgb * 0.8 + room[1].rgb * 0.2) * slabs * (0.45 + pools * vec3(1.0, 0.9, 0.76)) * (0.35 + 0.65 * own);
}

// Seen from the middle of a room of 8 x 10 m, 1.2 m above its floor: two long lamps, a window, an open door, pale walls
// with dark cupboards. Chrome is known by such sharp changes from light to dark.
vec3 Room(vec3 direction) {
	vec3 size = vec3(4.0, direction.y > 0.0 ? 2.0 : 1.2, 5.0);
	vec3 steps = size / max(abs(direction), vec3(1e-5));
	float distance = min(steps.x, min(steps.y, steps.z));
	vec3 at = direction * distance;
	if (distance == steps.y) {
		if (direction.y < 0.0) return Floor(at.xz);
		float lamps = Inside(vec2(abs(at.x), at.z), vec2(1.5, 0.3), vec2(0.16, 3.4));
		float beams = smoothstep(0.38, 0.42, abs(fract(at.z / 2.4) - 0.5));
		return room[0].rgb * (1.4 - 0.9 * beams + 14.0 * lamps);
	}
	// Pale above a dark skirting of oil paint.
	vec3 wall = room[1].rgb * mix(0.4, mix(1.5, 2.2, smoothstep(0.0, 2.0, at.y)), smoothstep(-0.03, 0.03, at.y + 0.1));
	vec2 on = distance == steps.z ? at.xy : at.zy;
	wall *= 1.0 - 0.85 * Inside(vec2(abs(on.x - 0.4), on.y), vec2(2.9, -0.2), vec2(0.55, 1.1));
	if (distance == steps.z) return wall + (direction.z < 0.0 ? Inside(on, vec2(-1.0, -0.1), vec2(0.55, 1.1)) * 5.0 * room[0].rgb : vec3(0.0));
	float panes = Inside(on, vec2(-1.9, 0.55), vec2(0.62, 0.75)) + Inside(on, vec2(-0.5, 0.55), vec2(0.62, 0.75));
	return wall + (direction.x > 0.0 ? panes * 9.0 * room[0].rgb : vec3(0.0));
}
#endif

void main() {
	vec3 direction = normalize(ray);
#if defined(OWN_SURFACE)
	result = vec4(Sky(direction), 1.0);
#elif defined(ROOM)
	// Lamps shine on it too: where little light goes round, there is more of theirs.
	result = vec4(Room(direction) * 1.5 / (1.0 + 5.0 * room[1].g), 1.0);
#else
	result = vec4(Gradient(direction.y), 1.0);
#endif
}
#endif
