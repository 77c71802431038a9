// One level of the surroundings as a surface of some roughness mirrors them.
#include "view"
#include "far_behind"

#ifdef FRAGMENT
layout(binding = 0) uniform highp samplerCube sharp;
layout(location = 3) uniform float roughness;

const int Samples = 48;

void main() {
	vec3 normal = normalize(ray);
	vec3 side = normalize(cross(abs(normal.y) < 0.9 ? vec3(0.0, 1.0, 0.0) : vec3(1.0, 0.0, 0.0), normal));
	vec3 other = cross(normal, side);
	float a2 = max(pow(roughness, 4.0), 1e-6);
	vec4 sum = vec4(0.0);
	int used = roughness > 0.0 ? Samples : 1;
	for (int i = 0; i < used; ++i) {
		// Spread evenly over the lobe; each sample stands for a patch, read from a level of that size.
		float part = (float(i) + (used > 1 ? 0.5 : 0.0)) / float(Samples), turn = 2.3999632 * float(i);
		float cosine = sqrt((1.0 - part) / (1.0 + (a2 - 1.0) * part));
		vec2 aside = sqrt(max(1.0 - cosine * cosine, 0.0)) * vec2(cos(turn), sin(turn));
		vec3 between = side * aside.x + other * aside.y + normal * cosine;
		vec3 direction = 2.0 * cosine * between - normal;
		float weight = dot(normal, direction);
		if (weight <= 0.0) continue;
		float spread = cosine * cosine * (a2 - 1.0) + 1.0;
		float density = a2 / (4.0 * 3.14159 * spread * spread);
		float texels = float(textureSize(sharp, 0).x);
		float level = 0.5 * log2(6.0 * texels * texels / (4.0 * 3.14159 * float(Samples) * density)) + 0.5;
		sum += weight * vec4(textureLod(sharp, direction, max(level, 0.0)).rgb, 1.0);
	}
	result = vec4(sum.rgb / sum.a, 1.0);
}
#endif
