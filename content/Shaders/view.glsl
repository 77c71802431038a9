// What every program of a view knows: the camera, the light, the air. Positions are relative to the camera, so that they
// stay exact far from the world's origin. Colours here are amounts of light.

const int MaxLights = 32; // the last ones are spots with shadows, from the end; before them a sun with shadows
const int SunSlot = 23;
const int MaxCascades = 4;
const int MaxSpotShadows = 8;
const int MaxMirrors = 8;

struct Light {
	vec4 colour;    // times intensity
	vec4 position;  // w = 1 / range², 0 = a directional light
	vec4 direction; // in which it shines; w = radius of the lamp, m
	vec4 cone;      // brightness = cosine × x + y; z = strength of its shadow, w = softness
};

// A cube of reflections.
struct Mirror {
	vec4 place;          // from where it was taken; w = strength
	vec4 boxMin, boxMax; // the room whose walls it shows
};

layout(std140, binding = 0) uniform View {
	mat4 toClip;       // from positions relative to the camera
	vec4 eye;          // the camera in the world; w = time, s
	vec4 forward;      // the camera's axis; w = time of the frame, s
	vec4 pictureSize;  // pixels, and 1 divided by them
	vec4 ambientSky;   // w = strength of reflections
	vec4 ambientSide;
	vec4 ambientGround;
	vec4 fogColour;    // w: 0 = none, 1 = linear, 2 = exponential squared
	vec4 fogRange;     // density, start, 1 / (end - start)
	vec4 cascadeEnds;  // distances along the camera's axis
	vec4 cascadeTexel; // size of a texel in the world, m
	vec4 cascadeDepth; // of the whole map, m
	vec4 spotTexel[2]; // the same at a distance of 1 m
	uvec4 lightKinds;  // bits of the lights: directional with shadow, spots with shadow, the rest
	mat4 cascades[MaxCascades];
	mat4 spots[MaxSpotShadows];
	Light lights[MaxLights];
	Mirror mirrors[MaxMirrors];
};

vec3 ToLight(vec3 display) {
	return mix(display / 12.92, pow((display + 0.055) / 1.055, vec3(2.4)), step(0.04045, display));
}
// The same to a thousandth, for the colours of vertices.
vec3 ToLightFast(vec3 display) { return display * (display * (display * 0.305306 + 0.682171) + 0.012523); }
vec3 ToDisplay(vec3 light) {
	return mix(light * 12.92, 1.055 * pow(light, vec3(1.0 / 2.4)) - 0.055, step(0.0031308, light));
}

// Where the depth range can't be set, it is turned into the old one.
vec4 ClipPosition(vec4 position) {
#ifndef CLIP_CONTROL
	position.z = 2.0 * position.z - position.w;
#endif
	return position;
}

// `share`: how much of what is behind the point it covers; so much of the fog lies before it.
vec3 WithFog(vec3 colour, vec3 position, float share) {
#ifndef FOG
	return colour;
#endif
	float distance = length(position);
	float clear = fogColour.w == 1.0 ? 1.0 - clamp((distance - fogRange.y) * fogRange.z, 0.0, 1.0)
									 : exp(-fogRange.x * fogRange.x * distance * distance);
	return mix(fogColour.rgb * share, colour, clear);
}
