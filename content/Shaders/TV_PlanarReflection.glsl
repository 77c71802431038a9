// A polished floor, laid over the dull one: shows what a camera below it has seen, more the flatter one looks. That camera
// is the first one mirrored, head down; its picture is exchanged left and right.
#pragma unlit blended
uniform sampler2D _ReflectionTex; // with its smaller sizes, for the blur
uniform float _Strength = 0.95;
uniform float _F0 = 0.12;       // share that is mirrored when looking straight down
uniform float _FresnelPow = 3;
uniform float _Blur = 1;        // halvings of the picture
uniform vec4 _FadeCenter;       // x and z in the world,
uniform float _FadeRadius = 11; // m around it, where the mirror ends

void ChangeSurface(inout Surface s, Point p) {
	vec2 at = vec2(1.0 - p.screen.x, p.screen.y), step_ = 0.75 * exp2(_Blur) * pictureSize.zw;
	vec3 seen = vec3(0.0);
	for (int i = 0; i < 4; ++i) {
		vec2 aside = vec2((i & 1) * 2 - 1, (i >> 1) * 2 - 1);
		seen += 0.25 * textureLod(_ReflectionTex, at + aside * step_, _Blur).rgb;
	}
	float facing = abs(dot(normalize(p.position), p.normal));
	float mirrored = _F0 + (1.0 - _F0) * pow(max(1.0 - facing, 0.0), _FresnelPow);
	float away = distance(p.position.xz + eye.xz, _FadeCenter.xy) / _FadeRadius;
	s.base = seen;
	s.opacity = _Strength * mirrored * (1.0 - smoothstep(0.6, 1.0, away));
}
