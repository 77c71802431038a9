// Cliffs and slopes of the coast: limestone where it is steep, scrub where something can grow. Textures lie on the world
// itself, along its axes, so that neighbouring pieces of ground fit and no face is stretched.
#pragma lit
uniform sampler2D _RockMap;
uniform sampler2D _RockNormal;
uniform sampler2D _ScrubMap;
uniform sampler2D _ScrubNormal;
uniform sampler2D _NoiseTex;
uniform float _RockScale = 0.16;     // repeats a metre
uniform float _RockScaleFar = 0.056; // the same map once more, so that it isn't seen to repeat
uniform float _ScrubScale = 0.2;
uniform float _SeaLevel = 0; // m; far below the ground = there is no sea

#ifdef FRAGMENT
struct Ground {
	vec3 colour, slope; // the slope is added to the surface's normal
};
vec3 world, alongX, alongY; // the place, and what it changes by from pixel to pixel
float patches;              // grows by 1 from one patch of ground to the next

#ifdef PLAIN
// From the side alone that the surface looks to most.
Ground Cover(sampler2D map, sampler2D bumps, float scale, vec3 face) {
	vec3 to = abs(face);
	bool up = to.y > max(to.x, to.z), aside = to.x > to.z;
	vec2 at = up ? world.xz : aside ? world.zy : world.xy, dx = up ? alongX.xz : aside ? alongX.zy : alongX.xy,
		 dy = up ? alongY.xz : aside ? alongY.zy : alongY.xy;
	vec3 colour = Texel(map, at * scale, dx * scale, dy * scale).rgb;
	vec2 bent = Texel(bumps, at * scale, dx * scale, dy * scale).xy * 2.0 - 1.0;
	return Ground(colour, up ? vec3(bent.x, 0.0, bent.y) : aside ? vec3(0.0, bent.yx) : vec3(bent, 0.0));
}
#else
Ground Look(sampler2D map, sampler2D bumps, float scale, ivec2 axes) {
	vec2 at = vec2(world[axes.x], world[axes.y]) * scale, dx = vec2(alongX[axes.x], alongX[axes.y]) * scale,
		 dy = vec2(alongY[axes.x], alongY[axes.y]) * scale;
	// Each patch begins elsewhere in the map: no row of equal spots runs along a slope.
	const vec2 elsewhere = vec2(0.37, 0.71);
	vec2 here = at + elsewhere * floor(patches), next = here + elsewhere;
	float share = smoothstep(0.3, 0.7, fract(patches));
	vec3 colour = vec3(0.0);
	vec2 bent = vec2(0.0);
	if (share < 1.0) {
		colour = Texel(map, here, dx, dy).rgb * (1.0 - share);
		bent = Texel(bumps, here, dx, dy).xy * (1.0 - share);
	}
	if (share > 0.0) {
		colour += Texel(map, next, dx, dy).rgb * share;
		bent += Texel(bumps, next, dx, dy).xy * share;
	}
	bent = bent * 2.0 - 1.0;
	vec3 slope = vec3(0.0);
	slope[axes.x] = bent.x;
	slope[axes.y] = bent.y;
	return Ground(colour, slope);
}

// From all sides that the surface looks to; where it looks to one only, the others cost nothing.
Ground Cover(sampler2D map, sampler2D bumps, float scale, vec3 face) {
	const ivec2 Axes[3] = ivec2[3](ivec2(2, 1), ivec2(0, 2), ivec2(0, 1));
	vec3 shares = face * face;
	shares = max(shares * shares - 0.03, 0.0);
	shares /= shares.x + shares.y + shares.z;
	Ground sum = Ground(vec3(0.0), vec3(0.0));
	for (int i = 0; i < 3; ++i) {
		if (shares[i] <= 0.0) continue;
		Ground one = Look(map, bumps, scale, Axes[i]);
		sum.colour += one.colour * shares[i];
		sum.slope += one.slope * shares[i];
	}
	return sum;
}
#endif

void ChangeSurface(inout Surface s, Point p) {
	world = p.position + eye.xyz;
	alongX = dFdx(p.position);
	alongY = dFdy(p.position);
	vec3 face = p.normal;
	float far = smoothstep(25.0, 160.0, length(p.position) * _RockScale / 0.16);
	patches = 16.0 * texture(_NoiseTex, world.xz * 0.0011 + world.y * vec2(0.0007, 0.0009)).r;
	float wide = texture(_NoiseTex, world.xz * 0.0021).r, fine = texture(_NoiseTex, world.xz * 0.019 + world.y * 0.013).r;

	// Plants hold where it is no steeper than about 45 degrees, higher where the noise says so.
	float grown = smoothstep(0.56, 0.7, face.y + 0.4 * (fine - 0.5) + 0.3 * (wide - 0.5));
	Ground ground = Ground(vec3(0.0), vec3(0.0));
	if (grown < 1.0) {
		Ground rock = Cover(_RockMap, _RockNormal, _RockScale, face);
#ifndef PLAIN
		Ground again = Cover(_RockMap, _RockNormal, _RockScaleFar, face);
		rock.colour = mix(rock.colour * (0.4 + dot(again.colour, vec3(0.333))), again.colour, 0.6 * far);
		rock.slope = mix(rock.slope, again.slope, 0.3 + 0.4 * far);
#endif
		ground = Ground(rock.colour * (1.0 - grown), rock.slope * (1.1 * (1.0 - grown)));
	}
	if (grown > 0.0) {
		// From afar bushes are blots, large and small ones, and nowhere the same.
#ifdef PLAIN
		float share = far, bushes = wide + 0.6 * fine + 0.35;
#else
		float share = 0.8 * far, bushes = texture(_NoiseTex, world.xz * 0.0047).r +
										  0.7 * texture(_NoiseTex, world.zx * 0.0016).r +
										  0.6 * texture(_NoiseTex, world.xz * 0.00037).r;
#endif
		Ground scrub = Ground(vec3(0.0), vec3(0.0));
		if (share < 1.0) scrub = Cover(_ScrubMap, _ScrubNormal, _ScrubScale, face);
		vec3 blots = mix(vec3(0.42, 0.52, 0.42), vec3(1.5, 1.4, 1.45), smoothstep(0.85, 1.5, bushes));
		scrub.colour = mix(scrub.colour, textureLod(_ScrubMap, vec2(0.5), 12.0).rgb * blots, share);
		scrub.slope *= 1.0 - 0.5 * share;
		ground.colour += scrub.colour * mix(vec3(0.8, 0.87, 0.8), vec3(1.2, 1.1, 0.95), wide) * grown;
		ground.slope += scrub.slope * (0.7 * grown);
	}
	vec3 colour = ground.colour;
	s.normal = normalize(face + ground.slope);
	s.smoothness = 0.12;

	// The sea keeps the lowest metre dark and wet, and breaks on it in white.
	float tide = world.y - _SeaLevel + 0.5 * (fine - 0.5);
	float wet = 1.0 - smoothstep(0.5, 1.7, tide);
	colour *= 1.0 - 0.55 * wet;
	s.smoothness += 0.5 * wet;
	float swash = tide - 0.12 * sin(eye.w * 0.9 + 14.0 * wide);
	colour = mix(colour, vec3(0.85, 0.88, 0.88), 0.8 * (1.0 - smoothstep(0.1, 0.42, swash)) * smoothstep(-0.5, 0.0, swash));
	s.base *= colour;
}
#endif
