// Light in the air: halos, shafts, cones. Times _Color; it fades close to the eye, so that nobody walks into a wall of it.
#pragma additive two_sided
uniform sampler2D _MainTex;
uniform float _Intensity = 1;

void ChangeSurface(inout Surface s, Point p) {
	vec4 light = texture(_MainTex, p.uv);
	s.base *= light.rgb * light.a * _Intensity * smoothstep(0.05, 0.5, length(p.position));
}
