// One colour from a pixel's samples, mixed as the eye sees them: half covered looks half way, and a glaring highlight keeps
// a smooth edge.

#ifdef VERTEX
void main() {
	gl_Position = vec4(gl_VertexID == 1 ? 3.0 : -1.0, gl_VertexID == 2 ? 3.0 : -1.0, 0.0, 1.0);
}
#endif

#ifdef FRAGMENT
layout(binding = 0) uniform highp sampler2DMS picture;
layout(location = 0) uniform int samples;
layout(location = 0) out vec4 result;
void main() {
	vec4 sum = vec4(0.0);
	float weights = 0.0;
	for (int i = 0; i < samples; ++i) {
		vec4 colour = texelFetch(picture, ivec2(gl_FragCoord.xy), i);
		colour.rgb = sqrt(max(colour.rgb, 0.0));
		float weight = 1.0 / (1.0 + max(colour.r, max(colour.g, colour.b)));
		sum += colour * weight;
		weights += weight;
	}
	sum /= weights;
	result = vec4(sum.rgb * sum.rgb, sum.a);
}
#endif
