// Everything that has a surface: lit, unlit, additive, and the shaders by path.
//
// A shader by path is a file of its own beside this one. It names its parameters, with what holds until they are set, and
// changes the surface that it is given; vertices are moved by a second function, if there is one:
//
//     #pragma lit                         // or: unlit, additive. Further: blended, two_sided
//     uniform float _Ripple = 0.2;
//     uniform vec4 _Deep = vec4(0.02, 0.1, 0.2, 1);   // a colour: as on the screen, until ToLight
//     uniform sampler2D _Foam;                       // white until it is set
//     void ChangeSurface(inout Surface s, Point p) { s.base = ToLight(_Deep.rgb); }
//     #define MOVES_VERTICES
//     vec3 MoveVertex(vec3 world) { return world + vec3(0, _Ripple * sin(eye.w), 0); }
//
// `s` comes with the material's _BaseColor, _Metallic, _Smoothness, _EmissionColor and clear coat; maps are the file's own
// affair. A sky has `#pragma sky` and `vec3 Sky(vec3 direction)`, which returns light.
#include "view"

struct Point {
	vec3 position; // relative to the camera; plus eye.xyz: in the world
	vec3 normal;   // of the mesh, in the world
	vec2 uv;
	vec4 colour;   // of the vertex, light
	vec2 screen;   // 0..1 from the picture's lower left corner
};

#include "lighting"

#ifdef FRAGMENT
#if defined(ON_PROCESSOR) && defined(SAMPLES) && !defined(PLAIN)
// A processor's sampler blurs what is seen at a slant: take four finer looks along the pixel's longer side.
vec4 Texel(sampler2D map, vec2 at, vec2 dx, vec2 dy) {
	vec2 size = vec2(textureSize(map, 0));
	float wide = length(dx * size), high = length(dy * size);
	float level = log2(max(min(wide, high), 0.25 * max(wide, high)));
	vec2 along = (wide > high ? dx : dy) * (1.0 - min(wide, high) / max(max(wide, high), 1e-6));
	vec4 sum = vec4(0.0);
	for (int i = 0; i < 4; ++i) sum += textureLod(map, at + along * (float(i) - 1.5) / 3.0, level);
	return sum / 4.0;
}
vec4 Texel(sampler2D map, vec2 at) { return Texel(map, at, dFdx(at), dFdy(at)); }
#else
vec4 Texel(sampler2D map, vec2 at) { return texture(map, at); }
// For use inside a condition: `dx` and `dy` are what the place changes by from pixel to pixel.
vec4 Texel(sampler2D map, vec2 at, vec2 dx, vec2 dy) { return textureGrad(map, at, dx, dy); }
#endif
#endif

#include "own"

#ifdef VERTEX
layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec4 tangent;
layout(location = 3) in vec2 uv;
layout(location = 4) in vec4 colour;
// Of the instance: rows of its matrix, then see SurfaceValues.
layout(location = 5) in vec4 row0;
layout(location = 6) in vec4 row1;
layout(location = 7) in vec4 row2;
layout(location = 8) in vec4 base;
layout(location = 9) in vec4 finish;
layout(location = 10) in vec4 emission;
layout(location = 11) in vec4 tiling;
layout(location = 12) in vec2 detail;
layout(location = 13) in uvec2 lamps; // bits of the lights; first bit: receives shadows, the others: what it mirrors

#define LINK out
#else
#define LINK in
#endif

layout(location = 0) LINK vec3 pointPosition;
layout(location = 1) LINK vec3 pointNormal;
layout(location = 2) LINK vec4 pointColour;
layout(location = 3) LINK vec2 pointUv;
layout(location = 4) flat LINK vec4 surfaceBase;
layout(location = 5) flat LINK vec4 surfaceFinish;
layout(location = 6) flat LINK vec4 surfaceEmission;
layout(location = 7) flat LINK vec2 surfaceDetail;
layout(location = 8) flat LINK uvec2 surfaceLamps;
#ifdef NORMAL_MAP
layout(location = 9) LINK vec4 pointTangent;
#endif

#ifdef VERTEX
void main() {
	vec4 local = vec4(position, 1.0);
	vec3 world = vec3(dot(row0, local), dot(row1, local), dot(row2, local));
#ifdef MOVES_VERTICES
	world = MoveVertex(world + eye.xyz) - eye.xyz;
#endif
	// Normals are turned by the cofactors: right under any scale, and mirrored objects keep theirs outside.
	vec3 c0 = cross(row1.xyz, row2.xyz), c1 = cross(row2.xyz, row0.xyz), c2 = cross(row0.xyz, row1.xyz);
	float side = dot(row0.xyz, c0) < 0.0 ? -1.0 : 1.0;
	pointPosition = world;
	pointNormal = side * vec3(dot(c0, normal), dot(c1, normal), dot(c2, normal));
	pointColour = vec4(ToLightFast(colour.rgb), colour.a);
	pointUv = uv * tiling.xy + tiling.zw;
#ifdef NORMAL_MAP
	vec3 along = vec3(dot(row0.xyz, tangent.xyz), dot(row1.xyz, tangent.xyz), dot(row2.xyz, tangent.xyz));
	pointTangent = vec4(along, tangent.w * side);
#endif
	surfaceBase = base;
	surfaceFinish = finish;
	surfaceEmission = emission;
	surfaceDetail = detail;
	surfaceLamps = lamps;
	gl_Position = ClipPosition(toClip * vec4(world, 1.0));
}
#endif

#ifdef FRAGMENT
layout(binding = 0) uniform sampler2D baseMap;
layout(binding = 1) uniform sampler2D metalMap;
layout(binding = 2) uniform sampler2D normalMap;
layout(binding = 3) uniform sampler2D occlusionMap;
layout(binding = 4) uniform sampler2D emissionMap;

layout(location = 0) out vec4 result; // light, times opacity

#ifdef NORMAL_MAP
vec3 MappedNormal(vec3 normal) {
	vec3 bent = texture(normalMap, pointUv).xyz * 2.0 - 1.0;
	bent.xy *= surfaceDetail.x;
	vec3 tangent = pointTangent.xyz, second = cross(normal, tangent) * pointTangent.w;
#ifndef PLAIN
	if (dot(tangent, tangent) < 1e-6) // the mesh has none
#endif
	{ // from the way the map lies on the screen
		vec3 dx = dFdx(pointPosition), dy = dFdy(pointPosition);
		vec2 ux = dFdx(pointUv), uy = dFdy(pointUv);
		float turn = sign(ux.x * uy.y - ux.y * uy.x);
		if (turn == 0.0) return normal; // one point of the map covers the whole face
		tangent = (dx * uy.y - dy * ux.y) * turn;
		second = (dy * ux.x - dx * uy.x) * turn;
	}
	tangent = normalize(tangent - normal * dot(normal, tangent));
	second = normalize(second - normal * dot(normal, second));
	return normalize(tangent * bent.x + second * bent.y + normal * bent.z);
}
#endif

void main() {
	Surface s;
	vec4 tint = max(pointColour, 0.0); // at an edge a sample may lie beyond the triangle
	s.base = surfaceBase.rgb * tint.rgb;
	s.opacity = surfaceBase.a;
	s.metallic = surfaceFinish.x;
	s.smoothness = surfaceFinish.y;
	s.coat = surfaceFinish.z;
	s.coatSmoothness = surfaceFinish.w;
	s.emission = surfaceEmission.rgb;
#ifdef LIT
	s.occlusion = min(tint.a, 1.0);
#else
	s.occlusion = 1.0;
	s.opacity *= tint.a;
#endif
#ifdef BASE_MAP
	vec4 baseTexel = Texel(baseMap, pointUv);
	s.base *= baseTexel.rgb;
	s.opacity *= baseTexel.a;
#endif
#ifdef METAL_MAP
	vec4 metalTexel = texture(metalMap, pointUv);
	s.metallic *= metalTexel.r;
	s.smoothness *= metalTexel.a;
#endif
#ifdef OCCLUSION_MAP
	s.occlusion *= 1.0 - surfaceEmission.a * (1.0 - texture(occlusionMap, pointUv).g);
#endif
#ifdef EMISSION_MAP
	s.emission *= texture(emissionMap, pointUv).rgb;
#endif
#ifdef CLIPPED // leaves on their cards have the normals of the whole crown, whichever side is seen
	vec3 smoothNormal = normalize(pointNormal);
#else
	vec3 smoothNormal = normalize(gl_FrontFacing ? pointNormal : -pointNormal);
#endif
	s.normal = s.face = smoothNormal;
#ifdef NORMAL_MAP
	s.normal = MappedNormal(smoothNormal);
#endif
#ifdef OWN_SURFACE
	ChangeSurface(s, Point(pointPosition, smoothNormal, pointUv, pointColour, gl_FragCoord.xy * pictureSize.zw));
#endif

#ifdef LIT
	float bend = Bend(s.normal); // before any pixel is left out: its neighbours ask how it differs from them
#endif
#ifdef CLIPPED
#ifdef SAMPLES // its border covers as many of the pixel's samples as it covers of the pixel
	float covered = clamp((s.opacity - surfaceDetail.y) / max(fwidth(s.opacity), 1e-4) + 0.5, 0.0, 1.0);
	int count = int(covered * float(gl_NumSamples) + 0.5);
	if (count == 0) discard;
	gl_SampleMask[0] = (1 << count) - 1;
#else
	if (s.opacity < surfaceDetail.y) discard;
#endif
	s.opacity = 1.0;
#endif

#ifdef LIT
	// Seen at a slant, glass is thicker.
	float facing = abs(dot(smoothNormal, normalize(pointPosition)));
	float thinness = mix(1.0, facing * facing + 0.02, smoothstep(0.85, 0.95, s.smoothness));
	s.opacity /= s.opacity + (1.0 - s.opacity) * thinness;
	Lit lit = LightOn(s, bend, pointPosition, surfaceLamps.x, (surfaceLamps.y & 1u) != 0u, surfaceLamps.y >> 1);
	vec3 light = lit.diffuse * s.opacity + lit.specular + s.emission;
	float covers = mix(s.opacity, 1.0, lit.mirrored); // glass closes towards its edge
	result = vec4(WithFog(light, pointPosition, covers), covers);
#ifdef AMBIENT_SHARE
	result.a = lit.ambient;
#endif
#else
#ifdef ADDITIVE
	float share = 0.0;
#else
	float share = s.opacity;
#endif
	result = vec4(WithFog(s.base * s.opacity, pointPosition, share), s.opacity);
#ifdef AMBIENT_SHARE
	result.a = 0.0;
#endif
#endif
	// A highlight beyond what half a float holds may be stored as infinity, which spreads with every later step.
	result.rgb = min(result.rgb, 30000.0);
}
#endif
