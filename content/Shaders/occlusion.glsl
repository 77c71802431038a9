// How open each place is to the light around it, from the distances alone. Two steps: a few looks round every point, turned
// differently in each of 4 x 4 pixels; then (with EVEN) those 4 x 4 are taken together where they lie on one surface.
#include "whole_picture"

#ifdef FRAGMENT
layout(binding = 0) uniform highp sampler2D distances; // with EVEN: openness, distance

#ifdef EVEN
void main() {
	ivec2 here = ivec2(gl_FragCoord.xy), last = textureSize(distances, 0) - 1;
	float own = texelFetch(distances, here, 0).g;
	vec2 sum = vec2(0.0);
	for (int y = -2; y < 2; ++y)
		for (int x = -2; x < 2; ++x) {
			vec2 other = texelFetch(distances, clamp(here + ivec2(x, y), ivec2(0), last), 0).rg;
			float weight = max(1.0 - 40.0 * abs(other.g - own) / own, 0.001);
			sum += weight * vec2(other.r, 1.0);
		}
	result = vec4(sum.x / sum.y, own, 0.0, 1.0);
}
#else
layout(location = 0) uniform vec4 lens;   // place = ((uv × 2 - 1) × xy - zw, 1) × distance
layout(location = 1) uniform vec2 radius; // how far is looked: as a share of the distance; at most, m

const int Looks = 8;
const float Depth = 6.5; // how dark corners are

vec3 Place(vec2 at) { return vec3((at * 2.0 - 1.0) * lens.xy - lens.zw, 1.0) * textureLod(distances, at, 0.0).r; }

// The shorter way to a neighbour: across an edge lies another surface.
vec3 Nearer(vec3 a, vec3 b) { return dot(a, a) < dot(b, b) ? a : b; }

void main() {
	vec2 pixel = 1.0 / vec2(textureSize(distances, 0));
	vec3 here = Place(uv);
	vec2 right = vec2(pixel.x, 0.0), up = vec2(0.0, pixel.y);
	vec3 along = Nearer(Place(uv + right) - here, here - Place(uv - right));
	vec3 upwards = Nearer(Place(uv + up) - here, here - Place(uv - up));
	vec3 normal = normalize(cross(upwards, along)); // towards the camera
	normal *= -sign(dot(normal, here));

	float reach = min(radius.x * here.z, radius.y);
	vec2 onPicture = reach / (2.0 * here.z * lens.xy);
	ivec2 cell = ivec2(gl_FragCoord.xy) & 3;
	float turn = float((cell.x * 4 + cell.y * 7 + (cell.x ^ cell.y) * 2) & 15) / 16.0;
	float hidden = 0.0;
	for (int i = 0; i < Looks; ++i) {
		float part = (float(i) + 0.3 + 0.7 * turn) / float(Looks), angle = 6.2831853 * (turn + 0.618034 * float(i));
		vec3 way = Place(uv + vec2(cos(angle), sin(angle)) * part * onPicture) - here;
		float squared = dot(way, way);
		float raised = max(dot(way, normal) - 0.0007 * here.z, 0.0) * inversesqrt(squared + 1e-9);
		hidden += raised * max(1.0 - squared / (reach * reach), 0.0);
	}
	result = vec4(clamp(1.0 - Depth * hidden / float(Looks), 0.0, 1.0), here.z, 0.0, 1.0);
}
#endif
#endif
