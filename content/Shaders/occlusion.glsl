// How open each place is to the light around it, from the distances alone. Two steps: a few cuts through the half ball above every
// point, turned differently in each of 4 x 4 pixels; then (with EVEN) those 4 x 4 are taken together where they lie on one surface.
#include "whole_picture"

#ifdef FRAGMENT
layout(binding = 0) uniform highp sampler2D distances; // with EVEN: openness, distance

#ifdef EVEN
layout(location = 0) uniform int first; // pixel of the 4 x 4, from this one

void main() {
	ivec2 here = ivec2(gl_FragCoord.xy), last = textureSize(distances, 0) - 1;
	float own = texelFetch(distances, here, 0).g;
	vec2 sum = vec2(0.0);
	for (int y = first; y < first + 4; ++y)
		for (int x = first; x < first + 4; ++x) {
			vec2 other = texelFetch(distances, clamp(here + ivec2(x, y), ivec2(0), last), 0).rg;
			float weight = max(1.0 - 40.0 * abs(other.g - own) / own, 0.001);
			sum += weight * vec2(other.r, 1.0);
		}
	result = vec4(sum.x / sum.y, own, 0.0, 1.0);
}
#else
layout(location = 0) uniform vec4 lens;   // place = ((uv × 2 - 1) × xy - zw, 1) × distance
layout(location = 1) uniform vec2 radius; // how far is looked: as a share of the distance; at most, m

const int Cuts = 3, Looks = 5; // looks to each side of a cut
const float Thickness = 0.7;   // what is seen is taken to be so thick, as a share of the reach
const float Depth = 2.3;       // how dark corners are

vec3 Place(vec2 at) { return vec3((at * 2.0 - 1.0) * lens.xy - lens.zw, 1.0) * textureLod(distances, at, 0.0).r; }

// The shorter way to a neighbour: across an edge lies another surface.
vec3 Nearer(vec3 a, vec3 b) { return dot(a, a) < dot(b, b) ? a : b; }

// Where a direction lies in the fan of a cut, 0..1: equal steps hide equal shares of the light.
float InFan(vec3 way, vec3 toEye, float side, float normalAngle) {
	float angle = side * acos(clamp(dot(normalize(way), toEye), -1.0, 1.0)) - normalAngle;
	return 0.5 + 0.5 * sin(clamp(angle, -1.5708, 1.5708));
}

// The fan has 32 blades; these lie between two places in it.
uint Blades(float a, float b) {
	uint first = uint(round(min(a, b) * 32.0)), end = uint(round(max(a, b) * 32.0));
	return end == first ? 0u : 0xffffffffu >> (32u - (end - first)) << first;
}

void main() {
	vec2 size = vec2(textureSize(distances, 0)), pixel = 1.0 / size;
	vec3 here = Place(uv);
	vec2 right = vec2(pixel.x, 0.0), up = vec2(0.0, pixel.y);
	vec2 inner = clamp(uv, 1.5 * pixel, 1.0 - 1.5 * pixel); // at the border there are neighbours on one side only
	vec3 middle = Place(inner);
	vec3 along = Nearer(Place(inner + right) - middle, middle - Place(inner - right));
	vec3 upwards = Nearer(Place(inner + up) - middle, middle - Place(inner - up));
	vec3 normal = normalize(cross(upwards, along)); // towards the camera
	normal *= -sign(dot(normal, here));

	float reach = min(radius.x * here.z, radius.y);
	vec2 onPicture = reach / (2.0 * here.z * lens.xy);
	vec3 toEye = normalize(-here), from = here + normal * 0.006 * reach;
	ivec2 cell = ivec2(gl_FragCoord.xy) & 3;
	float turn = (float((cell.x + cell.y & 3) * 4 + cell.x) + 0.5) / 16.0, start = float((cell.y - cell.x & 3) + 1) / 4.0;
	float hidden = 0.0;
	for (int cut = 0; cut < Cuts; ++cut) {
		float angle = 3.14159 * (float(cut) + turn) / float(Cuts);
		vec2 direction = vec2(cos(angle), sin(angle));
		vec3 aside = normalize(vec3(direction, 0.0) - toEye * dot(direction, toEye.xy));
		float normalAngle = atan(dot(normal, aside), dot(normal, toEye));
		uint covered = 0u;
		for (int i = 0; i < 2 * Looks; ++i) {
			float side = (i & 1) == 0 ? 1.0 : -1.0, part = (float(i >> 1) + start) / float(Looks);
			vec2 at = uv + side * direction * (part * part * onPicture + pixel);
			vec3 way = Place((floor(at * size) + 0.5) * pixel) - from;
			if (dot(way, normal) <= 0.0 || at != clamp(at, 0.0, 1.0)) continue;
			vec3 behind = way - toEye * Thickness * reach;
			covered |= Blades(InFan(way, toEye, side, normalAngle), InFan(behind, toEye, side, normalAngle));
		}
		hidden += float(bitCount(covered)) / float(32 * Cuts);
	}
	result = vec4(pow(max(1.0 - hidden, 0.0), Depth), here.z, 0.0, 1.0);
}
#endif
#endif
