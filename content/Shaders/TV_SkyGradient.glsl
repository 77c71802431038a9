// A clear sky with a low sun: the horizon is warm on its side and pale on the other.
#pragma sky
uniform vec4 _Zenith = vec4(0.17, 0.36, 0.68, 1);
uniform vec4 _Mid = vec4(0.55, 0.7, 0.87, 1);
uniform vec4 _Horizon = vec4(0.98, 0.86, 0.7, 1);
uniform vec4 _HorizonAway = vec4(0.8, 0.8, 0.84, 1); // away from the sun
uniform vec4 _Ground = vec4(0.62, 0.6, 0.6, 1);
uniform vec4 _SunDir = vec4(0, 0.4, 0.9, 0); // towards it
uniform vec4 _SunColor = vec4(1, 0.86, 0.66, 1);

vec3 Sky(vec3 way) {
	vec3 sun = normalize(_SunDir.xyz);
	float side = 0.5 + 0.5 * dot(normalize(way.xz + 1e-5), normalize(sun.xz + 1e-5));
	vec3 light = mix(ToLight(_HorizonAway.rgb), ToLight(_Horizon.rgb), side * side);
	light = mix(light, ToLight(_Mid.rgb), smoothstep(0.0, 0.25, way.y));
	light = mix(light, ToLight(_Zenith.rgb), smoothstep(0.1, 0.8, way.y));
	light = mix(light, ToLight(_Ground.rgb), smoothstep(0.0, 0.1, -way.y));

	float near = max(dot(way, sun), 0.0);
	float glow = 0.12 * pow(near, 6.0) + 0.3 * pow(near, 60.0) + 1.2 * pow(near, 1500.0);
	float disc = 10.0 * smoothstep(0.99993, 0.99997, near) * step(0.0, way.y);
	return light + ToLight(_SunColor.rgb) * (glow + disc);
}
