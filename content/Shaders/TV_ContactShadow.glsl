// Darkens what lies under a thing that stands on it.
#pragma unlit blended
uniform sampler2D _MainTex; // where the shadow lies, in its opacity
uniform float _Strength = 0.8;

void ChangeSurface(inout Surface s, Point p) {
	s.base = vec3(0.0);
	s.opacity = _Strength * texture(_MainTex, p.uv).a;
}
