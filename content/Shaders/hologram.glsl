// A part that isn't there yet: its outlines glow, what faces the viewer lets the engine show through.
#pragma unlit
#pragma blended

void ChangeSurface(inout Surface s, Point p) {
	float edge = 1.0 - abs(dot(p.normal, normalize(p.position)));
	s.opacity = min(1.0, s.opacity * (0.55 + 1.6 * edge * edge));
	s.base *= 0.8 + 1.2 * edge;
}
