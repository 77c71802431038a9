// Covers the whole picture, behind everything; each point knows in which direction it lies.
#ifdef VERTEX
layout(location = 0) uniform vec4 rays[3]; // towards the picture's middle; from there to its right and upper edge
layout(location = 0) out vec3 ray;
void main() {
	vec2 corner = vec2(gl_VertexID == 1 ? 3.0 : -1.0, gl_VertexID == 2 ? 3.0 : -1.0);
	ray = rays[0].xyz + corner.x * rays[1].xyz + corner.y * rays[2].xyz;
	gl_Position = ClipPosition(vec4(corner, 0.0, 1.0));
}
#else
layout(location = 0) in vec3 ray;
layout(location = 0) out vec4 result;
#endif
