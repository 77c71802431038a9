// The open sea in the evening. The water is flat; its waves are a slope at every point, worked out from its place and the
// time. Waves that are too small to be seen one by one make the surface rougher instead, so that nothing flickers.
#pragma unlit
uniform vec4 _SunDir = vec4(0, 0.4, 0.9, 0); // towards it
uniform vec4 _SunColor = vec4(1, 0.7, 0.42, 1);
uniform vec4 _SkyHorizon = vec4(0.92, 0.8, 0.68, 1);
uniform vec4 _SkyZenith = vec4(0.22, 0.4, 0.68, 1);
uniform float _Glint = 5; // brightness of the sun on the water

#ifdef FRAGMENT
vec2 SlopeAt(uvec2 corner) {
	uint h = (corner.x * 374761393u) ^ (corner.y * 668265263u);
	h = (h ^ (h >> 13)) * 1274126177u;
	h ^= h >> 16;
	return vec2(h & 0xffffu, h >> 16) / 32767.5 - 1.0;
}

// Clouds of slopes, one cell wide: their height and how it changes along x and y.
vec3 Waves(vec2 at) {
	vec2 cell = floor(at), f = at - cell, d = f * f * (f * (f * 30.0 - 60.0) + 30.0);
	f = f * f * f * (f * (f * 6.0 - 15.0) + 10.0);
	vec2 g = at - cell;
	uvec2 c = uvec2(ivec2(cell));
	vec2 sa = SlopeAt(c), sb = SlopeAt(c + uvec2(1u, 0u)), sc = SlopeAt(c + uvec2(0u, 1u)), sd = SlopeAt(c + uvec2(1u));
	float a = dot(sa, g), b = dot(sb, g - vec2(1.0, 0.0)), e = dot(sc, g - vec2(0.0, 1.0)), h = dot(sd, g - 1.0);
	float k = a - b - e + h;
	vec2 slope = mix(mix(sa, sb, f.x), mix(sc, sd, f.x), f.y) + d * (vec2(b, e) - a + k * f.yx);
	return vec3(a + f.x * (b - a) + f.y * (e - a) + f.x * f.y * k, slope);
}

void ChangeSurface(inout Surface s, Point p) {
	vec3 toEye = normalize(-p.position), sun = normalize(_SunDir.xyz);
	vec2 place = p.position.xz + eye.xz;
	float pixel = length(p.position) * 0.0011 / sqrt(max(toEye.y, 0.01)); // its size on the water, m

	// From a swell of 60 m down to ripples of a hand's breadth; crests lie across the wind.
	const vec2 wind = vec2(0.82, 0.57);
	vec2 slope = vec2(0.0);
	float rough = 0.0, size = 46.0, steep = 0.03;
#ifdef PLAIN
	const int Sizes = 4;
	const float Finer = 0.3, Steeper = 1.5;
#else
	const int Sizes = 8;
	const float Finer = 0.46, Steeper = 1.22;
#endif
	for (int i = 0; i < Sizes; ++i, size *= Finer) {
		float turn = 1.1 * sin(float(i) * 2.4); // every size runs its own way
		vec2 way = mat2(cos(turn), sin(turn), -sin(turn), cos(turn)) * wind, along = vec2(way.y, -way.x);
		float speed = 1.25 * sqrt(size); // of waves of this length in deep water, m/s
		vec2 at = vec2(dot(place, way) - speed * eye.w, 0.65 * dot(place, along)) / size + float(i) * 17.3;
		float seen = 1.0 - smoothstep(0.12, 0.5, pixel / size);
		if (seen > 0.0) {
			vec2 change = Waves(at).yz * steep * seen;
			slope += way * change.x + along * change.y * 0.65;
		}
		rough += steep * steep * (1.0 - seen * seen);
		steep *= Steeper;
	}
	vec3 normal = normalize(vec3(-slope.x, 1.0, -slope.y));

	// Waves hide their backs: from afar one sees the sides that lean towards the eye.
	float facing = max(dot(normal, toEye), 0.0) + 0.35 * sqrt(rough);
	float mirrors = 0.02 + 0.98 * pow(1.0 - min(facing, 1.0), 5.0);
	vec3 mirrored = reflect(-toEye, normal);
	mirrored.y = abs(mirrored.y) + 0.9 * sqrt(rough);
	mirrored = normalize(mirrored);
	float side = 0.5 + 0.5 * dot(normalize(mirrored.xz + 1e-5), normalize(sun.xz + 1e-5));
	vec3 zenith = ToLight(_SkyZenith.rgb), horizon = mix(mix(zenith, ToLight(_SkyHorizon.rgb), 0.45), ToLight(_SkyHorizon.rgb), side * side);
	vec3 sky = mix(horizon, zenith, smoothstep(0.0, 0.42, mirrored.y));

	// What comes up out of the water: deep blue, greener where light falls through a crest.
	float crest = clamp(0.5 + 3.0 * dot(slope, -toEye.xz), 0.0, 1.0);
	vec3 deep = mix(vec3(0.006, 0.035, 0.07), vec3(0.015, 0.10, 0.115), crest * crest);

	// The sun in every wave that leans the right way.
	vec3 between = normalize(toEye + sun);
	float spread = 0.0016 + 0.6 * rough, nh = max(dot(normal, between), 1e-3), n2 = nh * nh;
	float glint = exp((n2 - 1.0) / (n2 * spread)) / (n2 * n2 * spread) * 0.02;
	s.base = mix(deep, sky, mirrors) + ToLight(_SunColor.rgb) * (_Glint * glint * (0.3 + 4.0 * mirrors));
	s.opacity = 1.0;
}
#endif
