// Light on a surface: lamps with soft shadows, the surroundings, clear coat.

struct Surface {
	vec3 base;      // light
	float opacity;
	vec3 normal;    // in the world, length 1
	vec3 face;      // the same without the normal map
	float metallic;
	float smoothness;
	float occlusion; // 1 = open
	vec3 emission;  // light
	float coat;     // 0..1, clear varnish
	float coatSmoothness;
};

layout(binding = 14) uniform highp sampler2DArrayShadow sunShadows;
layout(binding = 15) uniform highp sampler2DArrayShadow spotShadows;

#ifdef FRAGMENT
// What is mirrored: cubes that are blurrier from level to level.
layout(binding = 13) uniform highp samplerCubeArray surroundings;
const float LastBlur = 5.0;

vec3 Surroundings(vec3 position, vec3 direction, float roughness, uint mirror) {
#ifdef MIRRORS
	// From the point to the wall, and from the cube's middle to the same place.
	Mirror from = mirrors[mirror];
	vec3 steps = max((from.boxMin.xyz - position) / direction, (from.boxMax.xyz - position) / direction);
	vec3 wall = position + direction * min(steps.x, min(steps.y, steps.z)) - from.place.xyz;
	wall = mix(normalize(wall), direction, roughness); // a rough surface sees more than that one place
	return textureLod(surroundings, vec4(wall, float(mirror)), roughness * LastBlur).rgb * from.place.w;
#else
	float level = roughness * LastBlur;
#ifdef PLAIN
	level = floor(level + 0.5); // two levels would cost twice as much
#endif
	return textureLod(surroundings, vec4(direction, 0.0), level).rgb * ambientSky.w;
#endif
}

// The same maps as plain depths.
layout(binding = 11) uniform highp sampler2DArray sunDepths;
layout(binding = 12) uniform highp sampler2DArray spotDepths;

const float SharpestShadow = 1.3; // texels
const float SpotNear = 0.03;      // m, where a spot's map begins
const float LampShade = 3.0;      // it is wider than the bulb that metal mirrors

// Who can afford several samples a pixel can afford softer shadows.
#if defined(PLAIN)
const int Taps = 1;
const float WidestShadow = SharpestShadow;
#elif defined(SAMPLES)
const int Taps = 24;
const float WidestShadow = 24.0;
#else
const int Taps = 12;
const float WidestShadow = 6.0;
#endif

// Evenly spread over a disc, as the seeds of a sunflower.
vec2 Disc(int i, int count) {
#ifdef PLAIN
	return vec2(0.0);
#else
	vec2 tap = sqrt((float(i) + 0.5) / float(count)) * vec2(cos(2.39996 * float(i)), sin(2.39996 * float(i)));
#ifdef SAMPLES // turned from pixel to pixel, or a wide shadow would show each tap as a copy of itself
	float turn = 6.28319 * fract(52.983 * fract(dot(gl_FragCoord.xy, vec2(0.0671, 0.00584))));
	tap = mat2(cos(turn), sin(turn), -sin(turn), cos(turn)) * tap;
#endif
	return tap;
#endif
}

// A point as a shadow map sees it.
struct InMap {
	vec3 at;
	vec2 slope; // how the depth of its surface changes along the map: a wide disc must not dip below it
	float layer;
};

InMap PlaceInMap(mat4 toMap, vec3 point, vec3 face, int layer) {
	vec4 clip = toMap * vec4(point, 1.0);
	InMap place = InMap(clip.xyz / (abs(clip.w) < 1e-4 ? 1e-4 : clip.w), vec2(0.0), float(layer));
#if defined(SAMPLES) && !defined(PLAIN)
	vec3 side = cross(face, abs(face.y) < 0.9 ? vec3(0.0, 1.0, 0.0) : vec3(1.0, 0.0, 0.0));
	vec4 a = toMap * vec4(side, 0.0), b = toMap * vec4(cross(face, side), 0.0);
	vec3 across = cross(a.xyz - place.at * a.w, b.xyz - place.at * b.w);
	if (abs(across.z) > 1e-12) place.slope = -across.xy / across.z;
#endif
	return place;
}
vec3 Beside(InMap place, vec2 offset) { return place.at + vec3(offset, min(dot(place.slope, offset), 0.0)); }

// Mean depth of what casts on this point; the point's own when nothing does.
float CasterDepth(highp sampler2DArray map, InMap place, float radius) {
#ifdef PLAIN
	return place.at.z; // shadows are as sharp everywhere
#else
	int last = textureSize(map, 0).x - 1;
	vec2 found = vec2(0.0);
	for (int i = 0; i < Taps / 2; ++i) {
		// Closer together near the middle: the shadow of a wire must not slip between them.
		vec3 at = Beside(place, Disc(i, Taps / 2) * radius * sqrt(float(i) / float(Taps / 2)));
		float depth = texelFetch(map, ivec3(clamp(ivec2(at.xy * float(last + 1)), 0, last), int(place.layer)), 0).r;
		if (depth < at.z) found += vec2(depth, 1.0);
	}
	return found.y > 0.0 ? found.x / found.y : place.at.z;
#endif
}

// 0..1, smooth between the texels.
float Compared(highp sampler2DArrayShadow map, vec2 at, float layer, float depth) {
#ifdef ON_PROCESSOR // for which this is far cheaper than the same done by the sampler
	vec4 four = textureGather(map, vec3(at, layer), depth);
	vec2 between = fract(at * vec2(textureSize(map, 0).xy) - 0.5);
	return mix(mix(four.w, four.z, between.x), mix(four.x, four.y, between.x), between.y);
#else
	return texture(map, vec4(at, layer, depth));
#endif
}

float Filtered(highp sampler2DArrayShadow map, InMap place, float radius) {
	float lit = 0.0;
	for (int i = 0; i < Taps; ++i) {
		vec3 at = Beside(place, Disc(i, Taps) * radius);
		lit += Compared(map, at.xy, place.layer, at.z);
	}
	return lit / float(Taps);
}

// Shadows are sharp where things stand and softer away from them. The point is moved off the surface, more so in grazing
// light: no stripes, and no gap under what stands on the floor.
float SunShadow(Light light, vec3 position, vec3 normal) {
	float along = dot(position, forward.xyz);
	int cascade = int(dot(vec4(greaterThan(vec4(along), cascadeEnds)), vec4(1.0)));
	if (cascade >= MaxCascades) return 1.0;
	float slope = 1.0 - clamp(dot(normal, -light.direction.xyz), 0.0, 1.0);
	vec3 point = position + normal * cascadeTexel[cascade] * (0.8 + 2.5 * slope);
	InMap place = PlaceInMap(cascades[cascade], point, normal, cascade);
	float texel = 1.0 / float(textureSize(sunShadows, 0).x);
	float away = (place.at.z - CasterDepth(sunDepths, place, WidestShadow * texel)) * cascadeDepth[cascade];
	float radius = clamp(LampShade * light.direction.w * away / cascadeTexel[cascade], SharpestShadow, WidestShadow) * texel;
	float fade = clamp((cascadeEnds.w - along) / (0.1 * cascadeEnds.w), 0.0, 1.0);
	return mix(1.0, Filtered(sunShadows, place, radius), light.cone.z * fade);
}

float SpotShadow(Light light, int map, vec3 position, vec3 normal, vec3 toLamp) {
	float distance = length(toLamp);
	float texel = spotTexel[map / 4][map % 4] * distance;
	float slope = 1.0 - clamp(dot(normal, toLamp) / distance, 0.0, 1.0);
	InMap place = PlaceInMap(spots[map], position + normal * texel * (0.8 + 2.5 * slope), normal, map);
	float size = 1.0 / float(textureSize(spotShadows, 0).x);
	// From the map's depth to the distance along the lamp's axis.
	float depth = CasterDepth(spotDepths, place, WidestShadow * size);
	float caster = SpotNear / max(1.0 - depth, 1e-6), own = SpotNear / max(1.0 - place.at.z, 1e-6);
	float radius = clamp(LampShade * light.direction.w * (own - caster) / (caster * texel), SharpestShadow, WidestShadow) * size;
	return mix(1.0, Filtered(spotShadows, place, radius), light.cone.z);
}

// What reaches the point of the lamp, before its shadow.
float Arriving(Light light, vec3 toLamp) {
	if (light.position.w == 0.0) return 1.0;
	float squared = dot(toLamp, toLamp);
	float fade = clamp(1.0 - squared * squared * light.position.w * light.position.w, 0.0, 1.0);
	float cone = clamp(dot(-toLamp, light.direction.xyz) * inversesqrt(squared) * light.cone.x + light.cone.y, 0.0, 1.0);
	return fade * fade * cone * cone / max(squared, 0.0004);
}

// Brightness of the lamp's image in the surface; the lamp is a ball, so that polished metal shows a disc, not a spark.
float Highlight(vec3 normal, vec3 toEye, vec3 toLamp, float radius, float roughness) {
	float alpha = roughness * roughness;
#ifdef PLAIN // rough enough to show the lamp, whatever its size
	float a2 = max(alpha * alpha, 0.0004);
	vec3 direction = normalize(toLamp);
	float near = 0.5 + 0.5 * dot(reflect(-toEye, normal), direction);
	float spread = near * (a2 - 1.0) + 1.0;
	return 0.25 * a2 / (spread * spread) * clamp(5.0 * dot(normal, direction), 0.0, 1.0);
#else
	vec3 mirrored = reflect(-toEye, normal);
	vec3 aside = dot(toLamp, mirrored) * mirrored - toLamp;
	vec3 nearest = toLamp + aside * clamp(radius * inversesqrt(max(dot(aside, aside), 1e-8)), 0.0, 1.0);
	vec3 direction = normalize(nearest);
	vec3 between = normalize(direction + toEye);

	float wider = min(1.0, alpha + 0.5 * radius * inversesqrt(dot(toLamp, toLamp)));
	float energy = alpha / wider;
	float a2 = alpha * alpha;
	float nh = clamp(dot(normal, between), 0.0, 1.0);
	float nl = clamp(dot(normal, direction), 0.0, 1.0);
	float nv = clamp(dot(normal, toEye), 0.0, 1.0);
	float spread = nh * nh * (a2 - 1.0) + 1.0;
	float visible = 0.5 / max(mix(2.0 * nl * nv, nl + nv, alpha), 1e-4);
	return energy * energy * a2 / (spread * spread) * visible * nl;
#endif
}

float Fifth(float x) { return x * x * x * x * x; }

// How much of the surroundings a rough surface mirrors at the first bounce: reflectance × x + y.
vec2 MirrorShare(float roughness, float nv) {
#ifdef PLAIN
	float grazing = (1.0 - roughness) * Fifth(1.0 - nv);
	return vec2(1.0 - grazing, grazing);
#else
	const vec4 c0 = vec4(-1.0, -0.0275, -0.572, 0.022), c1 = vec4(1.0, 0.0425, 1.04, -0.04);
	vec4 r = roughness * c0 + c1;
	float a = min(r.x * r.x, exp2(-9.28 * nv)) * r.x + r.y;
	return vec2(-1.04, 1.04) * a + r.zw;
#endif
}

struct Lit {
	vec3 diffuse, specular;
	float ambient; // of that, how much comes from all around, 0..1
	float mirrored; // of what lies behind glass, how much gives way to the reflection, 0..1
};

void AddLamp(inout Lit lit, Light light, vec3 toLamp, float arriving, Surface s, vec3 toEye, vec3 reflectance,
			 float roughness, float coatRoughness) {
	vec3 direction = normalize(toLamp);
	// A lamp behind a surface doesn't shine on its bumps.
	vec3 light_ = light.colour.rgb * (arriving * clamp(16.0 * dot(s.face, direction), 0.0, 1.0));
	lit.diffuse += light_ * clamp(dot(s.normal, direction), 0.0, 1.0);
	float fresnel = 0.0;
#ifndef PLAIN
	fresnel = Fifth(1.0 - clamp(dot(normalize(direction + toEye), toEye), 0.0, 1.0));
#endif
	// In grazing light smooth surfaces become mirrors; rough ones, such as leaves, shade themselves.
	vec3 atEdge = max(vec3(smoothstep(0.05, 0.35, 1.0 - roughness)), reflectance);
	vec3 shine = (reflectance + (atEdge - reflectance) * fresnel) * Highlight(s.normal, toEye, toLamp, light.direction.w, roughness);
#ifdef COAT
	float coat = s.coat * (0.04 + 0.96 * fresnel);
	shine = shine * (1.0 - coat) + coat * Highlight(s.normal, toEye, toLamp, light.direction.w, coatRoughness);
#endif
	lit.specular += light_ * shine;
}

vec3 ToLamp(Light light, vec3 position) {
	return light.position.w == 0.0 ? -light.direction.xyz : light.position.xyz - position;
}

// How much of a lamp without shadows is hidden by what stands around: as much as of the air's light.
const float FillShare = 0.7;

// In the corners of a model such a lamp reaches only what faces it.
float IntoCorner(Surface s, vec3 toLamp) {
	float facing = max(dot(s.normal, normalize(toLamp)), 0.0);
	return 0.45 + 0.55 * clamp(facing + 2.0 * s.occlusion * s.occlusion - 1.0, 0.0, 1.0);
}

// How much the surface turns within one pixel. A sharp bright edge would sparkle when the camera moves: it is taken for a
// rougher one.
float Bend(vec3 normal) {
	vec3 across = dFdx(normal), up = dFdy(normal);
	return min(0.15 * (dot(across, across) + dot(up, up)), 0.18);
}
float Roughness(float smoothness, float bend) {
#ifdef PLAIN
	return max(1.0 - smoothness, 0.09 + min(bend * 30.0, 0.2) + 2.0 * bend);
#endif
	float alpha = max((1.0 - smoothness) * (1.0 - smoothness), 0.002);
	return sqrt(sqrt(alpha * alpha + bend));
}

// `bend`: of its normal; `lamps`: bits of the lights that reach this object; `mirror`: its cube of reflections.
Lit LightOn(Surface s, float bend, vec3 position, uint lamps, bool shadowed, uint mirror) {
	vec3 toEye = normalize(-position);
	float nv = clamp(dot(s.normal, toEye), 0.0, 1.0);
	float roughness = Roughness(s.smoothness, bend);
	float coatRoughness = Roughness(s.coatSmoothness, bend);
	vec3 reflectance = mix(vec3(0.04), s.base, s.metallic);

	Lit lit = Lit(vec3(0.0), vec3(0.0), 0.0, 0.0), everywhere = lit; // from lamps without shadows, which fill a room like air
#ifdef NO_LAMPS
#elif defined(FEW_LAMPS)
	// Without loops, which a processor runs through even when there is nothing in them.
#define LAMP(i) \
	{ \
		vec3 toLamp = ToLamp(lights[i], position); \
		float arriving = (lamps >> i & 1u) == 0u ? 0.0 : Arriving(lights[i], toLamp); \
		AddLamp(lit, lights[i], toLamp, arriving, s, toEye, reflectance, roughness, coatRoughness); \
	}
	LAMP(0) LAMP(1) LAMP(2) LAMP(3)
#else
	for (uint rest = lamps & lightKinds.z; rest != 0u; rest &= rest - 1u) {
		Light light = lights[findLSB(rest)];
		vec3 toLamp = ToLamp(light, position);
		float arriving = Arriving(light, toLamp) * IntoCorner(s, toLamp);
		AddLamp(lit, light, toLamp, arriving, s, toEye, reflectance, roughness, coatRoughness);
	}
	everywhere = lit;
#ifdef SPOT_SHADOWS
	for (uint rest = lamps & lightKinds.y; rest != 0u; rest &= rest - 1u) {
		int i = findLSB(rest);
		Light light = lights[i];
		vec3 toLamp = ToLamp(light, position);
		float arriving = Arriving(light, toLamp);
		if (shadowed && arriving > 0.0) arriving *= SpotShadow(light, MaxLights - 1 - i, position, s.face, toLamp);
		AddLamp(lit, light, toLamp, arriving, s, toEye, reflectance, roughness, coatRoughness);
	}
#endif
#endif
#ifdef SUN_SHADOWS // there is one sun
	{
		Light light = lights[SunSlot];
		bool dark = (lamps & lightKinds.x) == 0u || dot(s.face, light.direction.xyz) >= 0.0;
		float arriving = dark ? 0.0 : shadowed ? SunShadow(light, position, s.face) : 1.0;
		AddLamp(lit, light, -light.direction.xyz, arriving, s, toEye, reflectance, roughness, coatRoughness);
	}
#endif

	// The surroundings. In a corner they are hidden, for mirrors less so than for matt surfaces.
	float up = s.normal.y;
	vec3 around = ambientSide.rgb * (1.0 - abs(up)) + ambientSky.rgb * max(up, 0.0) + ambientGround.rgb * max(-up, 0.0);
	around *= s.occlusion;
	vec3 mirrored = reflect(-toEye, s.normal);
	float open = s.occlusion;
#ifndef PLAIN
	open = clamp(pow(nv + open, exp2(-16.0 * roughness - 1.0)) - 1.0 + open, 0.0, 1.0);
#endif
	// What a rough surface loses at the first bounce comes out after the next ones: without it, castings would be dark.
	vec2 share = MirrorShare(roughness, nv);
	vec3 again = 1.0 + reflectance * (1.0 / (share.x + share.y) - 1.0);
	vec3 reflected = open * Surroundings(position, mirrored, roughness, mirror) * (reflectance * share.x + share.y) * again;
	lit.mirrored = share.y * s.smoothness;
	vec3 matt = s.base * (1.0 - s.metallic);
#ifdef COAT
	float coat = s.coat * (0.04 + 0.96 * Fifth(1.0 - nv));
	reflected = reflected * (1.0 - coat) + open * coat * Surroundings(position, mirrored, coatRoughness, mirror);
	matt *= 1.0 - coat;
#endif
#ifdef AMBIENT_SHARE
	const vec3 seen = vec3(0.2126, 0.7152, 0.0722);
	vec3 filling = (around + FillShare * everywhere.diffuse) * matt +
				   (reflected + FillShare * everywhere.specular) * sqrt(roughness);
	float fromAround = dot(filling, seen);
	lit.ambient = fromAround / max(dot((around + lit.diffuse) * matt + reflected + lit.specular + s.emission, seen), 1e-5);
#endif
	lit.diffuse = (lit.diffuse + around) * matt;
	lit.specular += reflected;
	return lit;
}
#endif
