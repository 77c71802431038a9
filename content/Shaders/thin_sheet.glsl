// Sheet metal and cups whose triangles stand twice, once for each side, on one set of vertices: the normal turns to the
// viewer.
#pragma lit

void ChangeSurface(inout Surface s, Point p) {
#ifdef FRAGMENT
	vec3 face = cross(dFdx(p.position), dFdy(p.position));
	if (dot(face, p.position) > 0.0) face = -face;
	if (dot(s.normal, face) < 0.0) s.normal = s.face = -s.normal;
#endif
}
