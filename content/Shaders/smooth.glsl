// Smooths the steps along edges in the finished picture: finds how far a step goes on to both sides, and so how much of the
// pixel the neighbouring colour covers. FINE looks further and at fainter edges.
#include "whole_picture"

#ifdef FRAGMENT
layout(binding = 0) uniform highp sampler2D picture;

#ifdef FINE
const int Steps = 9;
const int Reach[Steps] = int[](1, 2, 3, 4, 6, 8, 12, 18, 26); // pixels
const float Faintest = 0.03, Share = 0.1;
#else
const int Steps = 5;
const int Reach[Steps] = int[](1, 2, 4, 7, 13);
const float Faintest = 0.06, Share = 0.16;
#endif

vec4 Colour(ivec2 at) { return texelFetch(picture, clamp(at, ivec2(0), textureSize(picture, 0) - 1), 0); }
#ifdef OPAQUE // then the brightness stands in the opacity
float Bright(ivec2 at) { return Colour(at).a; }
#else
float Bright(ivec2 at) { return dot(Colour(at).rgb, vec3(0.3, 0.59, 0.11)); }
#endif

void main() {
	ivec2 here = ivec2(gl_FragCoord.xy);
	float middle = Bright(here);
	float left = Bright(here - ivec2(1, 0)), right = Bright(here + ivec2(1, 0));
	float down = Bright(here - ivec2(0, 1)), up = Bright(here + ivec2(0, 1));
	float brightest = max(middle, max(max(left, right), max(down, up)));
	float range = brightest - min(middle, min(min(left, right), min(down, up)));
	bool edge = range > max(Faintest, Share * brightest);

	// Across the edge lies the neighbour that differs most.
	bool level = abs(up + down - 2.0 * middle) >= abs(left + right - 2.0 * middle);
	float before = level ? down : left, after = level ? up : right;
	bool back = abs(before - middle) > abs(after - middle);
	ivec2 along = level ? ivec2(1, 0) : ivec2(0, 1), across = back ? -along.yx : along.yx;
	float other = back ? before : after, contrast = abs(other - middle), both = other + middle;

	// Along the border between the two, until one of them changes.
	ivec2 ends = ivec2(0);
	vec2 change = vec2(0.0);
	bvec2 found = bvec2(!edge);
	for (int i = 0; i < Steps && !all(found); ++i) {
		ivec2 one = here - along * Reach[i], two = here + along * Reach[i];
		vec2 now = vec2(Bright(one) + Bright(one + across), Bright(two) + Bright(two + across)) - both;
		ends = ivec2(found.x ? ends.x : Reach[i], found.y ? ends.y : Reach[i]);
		change = vec2(found.x ? change.x : now.x, found.y ? change.y : now.y);
		found = bvec2(found.x || abs(now.x) >= 0.5 * contrast, found.y || abs(now.y) >= 0.5 * contrast);
	}
	// Covered only where the edge ends by turning towards this pixel's side.
	bool covered = ((ends.x < ends.y ? change.x : change.y) < 0.0) != (2.0 * middle < both);
	float share = covered ? 0.5 - float(min(ends.x, ends.y)) / max(float(ends.x + ends.y), 1.0) : 0.0;
	// A single bright or dark point is thinned a little.
	float lonely = clamp(abs(0.25 * (left + right + up + down) - middle) / max(range, 1e-4), 0.0, 1.0);
	share = edge ? max(share, 0.5 * lonely * lonely) : 0.0;
	result = mix(Colour(here), Colour(here + across), share);
#ifdef OPAQUE
	result.a = 1.0;
#endif
}
#endif
