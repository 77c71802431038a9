// From light to what the screen shows, worked out once for a table of colours whenever the effects change.
#include "whole_picture"
#include "view"
#include "table"

#ifdef FRAGMENT
layout(location = 0) uniform vec4 factor;  // exposure, white balance and filter; w: 0 = cut off, 1 = neutral, 2 = film
layout(location = 1) uniform vec2 contrast; // exponent around a middle grey, saturation
layout(location = 2) uniform vec3 lift;
layout(location = 3) uniform vec3 gamma;
layout(location = 4) uniform vec3 gain;

float Brightness(vec3 light) { return dot(light, vec3(0.2126, 0.7152, 0.0722)); }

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

// The curve of a film print: a middle grey stays one. Colours are thinned with grey on the way, so that none burns out by
// itself.
vec3 Film(vec3 light) {
	const float thinned = 0.15;
	vec3 film = mix(light, vec3(Brightness(light)), thinned);
	film = film * (4.29 * film + 0.55) / (film * (4.165 * film + 1.04) + 1.0);
	return (film - thinned * Brightness(film)) / (1.0 - thinned);
}

void main() {
	vec2 at = floor(gl_FragCoord.xy);
	float slice = floor(at.x / TableSize);
	vec3 light = FromTable(vec3(at.x - slice * TableSize, at.y, slice) / (TableSize - 1.0)) * factor.rgb;
	light *= pow(max(Brightness(light), 1e-5) / 0.18, contrast.x - 1.0); // colours keep their strength
	light = max(mix(vec3(Brightness(light)), light, contrast.y), 0.0);
	if (factor.w == 1.0) light = RollOff(light);
	if (factor.w == 2.0) light = Film(light);
	vec3 shown = ToDisplay(clamp(light, 0.0, 1.0));
	shown = max(shown * gain + lift * (1.0 - shown), 0.0);
	result = vec4(min(pow(shown, 1.0 / gamma), 1.0), 1.0);
}
#endif
