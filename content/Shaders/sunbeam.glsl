// Dust in the sun, on sheets that lie along its rays: u runs across a sheet, v from the window (0) to its end (1).
#pragma additive
#pragma two_sided

void ChangeSurface(inout Surface s, Point p) {
	float drift = 0.15 * eye.w;
	float streaks = 0.6 + 0.16 * sin(13.0 * p.uv.x + drift) + 0.05 * sin(37.0 * p.uv.x - drift);
	float sides = smoothstep(0.0, 0.1, min(p.uv.x, 1.0 - p.uv.x));
	float along = smoothstep(0.0, 0.06, p.uv.y) * (1.0 - smoothstep(0.0, 1.0, p.uv.y));
	// Seen edge-on or from close by, a sheet would show that it is one.
	float distance = length(p.position), facing = dot(p.normal, p.position) / distance;
	s.base *= streaks * sides * along * smoothstep(0.02, 0.22, abs(facing)) * smoothstep(0.8, 2.5, distance);
}
