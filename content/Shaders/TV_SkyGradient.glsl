// A low sun and thin clouds: the horizon is warm on its side and pale on the other. PLAIN = without the clouds.
#pragma sky
uniform vec4 _Zenith = vec4(0.17, 0.36, 0.68, 1);
uniform vec4 _Mid = vec4(0.55, 0.7, 0.87, 1);
uniform vec4 _Horizon = vec4(0.98, 0.86, 0.7, 1);
uniform vec4 _HorizonAway = vec4(0.8, 0.8, 0.84, 1); // away from the sun
uniform vec4 _Ground = vec4(0.62, 0.6, 0.6, 1);
uniform vec4 _SunDir = vec4(0, 0.4, 0.9, 0); // towards it
uniform vec4 _SunColor = vec4(1, 0.86, 0.66, 1);

#ifndef PLAIN
float Corner(vec2 at) {
	uvec2 c = uvec2(ivec2(at));
	uint h = (c.x * 374761393u) ^ (c.y * 668265263u);
	h = (h ^ (h >> 13)) * 1274126177u;
	return float((h ^ (h >> 16)) & 0xffffu) / 65535.0;
}
float Cloud(vec2 at) {
	vec2 cell = floor(at), f = at - cell;
	f = f * f * (3.0 - 2.0 * f);
	return mix(mix(Corner(cell), Corner(cell + vec2(1, 0)), f.x), mix(Corner(cell + vec2(0, 1)), Corner(cell + 1.0), f.x), f.y);
}
#endif

vec3 Sky(vec3 way) {
	vec3 sun = normalize(_SunDir.xyz);
	float side = 0.5 + 0.5 * dot(normalize(way.xz + 1e-5), normalize(sun.xz + 1e-5));
	vec3 light = mix(ToLight(_HorizonAway.rgb), ToLight(_Horizon.rgb), side * side);
	light = mix(light, ToLight(_Mid.rgb), smoothstep(0.0, 0.25, way.y));
	light = mix(light, ToLight(_Zenith.rgb), smoothstep(0.1, 0.8, way.y));
	light = mix(light, ToLight(_Ground.rgb), smoothstep(0.0, 0.1, -way.y));

	float near = max(dot(way, sun), 0.0);
#ifndef PLAIN
	// Thin high clouds, combed by the wind: streaks that crowd towards the horizon and are lit from the sun's side.
	if (way.y > 0.015) {
		vec2 at = way.xz / (way.y + 0.12);
		at = vec2(0.82 * at.x + 0.57 * at.y, 0.82 * at.y - 0.57 * at.x) * vec2(0.55, 1.7) + 20.0;
		at += 0.7 * vec2(Cloud(at * 0.9), Cloud(at.yx * 0.9 + 7.0));
		float thick = 0.52 * Cloud(at) + 0.26 * Cloud(at * 2.1 + 3.0) + 0.14 * Cloud(at * 4.3) + 0.08 * Cloud(at * 9.1);
		thick = smoothstep(0.47, 0.86, thick) * smoothstep(0.015, 0.16, way.y);
		vec3 lit = mix(ToLight(vec3(0.86, 0.84, 0.88)), ToLight(_SunColor.rgb) * 1.25, 0.25 + 0.75 * side * side);
		light = mix(light, lit, 0.75 * thick);
	}
#endif
	float glow = 0.12 * pow(near, 6.0) + 0.3 * pow(near, 60.0) + 1.2 * pow(near, 1500.0);
	float disc = 10.0 * smoothstep(0.99993, 0.99997, near) * step(0.0, way.y);
	return light + ToLight(_SunColor.rgb) * (glow + disc);
}
