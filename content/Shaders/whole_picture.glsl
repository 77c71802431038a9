// The corners of a step that works on a whole picture.
#ifdef VERTEX
layout(location = 0) out vec2 uv; // 0..1 from the lower left corner
void main() {
	uv = vec2(gl_VertexID == 1 ? 2.0 : 0.0, gl_VertexID == 2 ? 2.0 : 0.0);
	gl_Position = vec4(uv * 2.0 - 1.0, 0.0, 1.0);
}
#else
layout(location = 0) in vec2 uv;
layout(location = 0) out vec4 result;
#endif
