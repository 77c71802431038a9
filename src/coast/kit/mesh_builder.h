#pragma once

#include "engine/render/mesh.h"

namespace Torvella::AllodolaSim {

using Engine::Vec2;
using Engine::Vec3;

/// Puts a mesh together face by face, in metres. `sub` is the submesh, which is also the material slot. A face is told
/// where it looks (`facing`) and winds itself accordingly.
class MeshBuilder {
public:
	explicit MeshBuilder(int submeshes);

	int Count() const { return int(v.size()); } // vertices so far
	int V(Vec3 p, Vec2 t);                      // returns its index
	int VN(Vec3 p, Vec2 t, Vec3 n);             // with a normal of its own
	void Tri(int sub, int a, int b, int c, Vec3 facing);
	void Quad(int sub, int a, int b, int c, int d, Vec3 facing);
	void Quad(int sub, Vec3 p0, Vec3 p1, Vec3 p2, Vec3 p3, Vec3 facing, float tile = 1); // tile: metres per UV unit
	/// Below an edge of the ground: where what comes next lies lower, nobody looks under it.
	void Skirt(int sub, Vec3 a, Vec3 b, Vec3 outwards);
	void Box(int sub, Vec3 min, Vec3 max, float tile = 1);
	void Vault(int sub, Vec3 center, float radius, float length, int seg = 10); // half a cylinder along x
	void Dome(int sub, Vec3 center, float radius, int seg = 12, int rings = 6); // half a sphere
	void Cylinder(int sub, Vec3 p0, Vec3 p1, float r0, float r1, int seg = 8, bool caps = false); // caps: only at p1
	/// Skins what lies around `center`: rings of seg + 1 vertices each, from vertex `first` on.
	void JoinRings(int sub, int first, Vec3 center, int seg, int rings);

	struct BoxFace {
		Vec3 corners[4], facing;
	};
	static std::array<BoxFace, 6> BoxFaces(Vec3 min, Vec3 max); // -z, +z, -x, +x, top, bottom

	Engine::MeshPtr ToMesh(std::string name, bool tangents = true) const;
	Engine::MeshPtr ToCollider(std::string name) const; // never seen: triangles alone

	std::vector<Vec3> v;
	std::vector<Vec2> uv;
	std::vector<Vec3> cn; // normals of their own; zero = worked out from the faces
	std::vector<std::vector<uint32_t>> tri;
};

} // namespace Torvella::AllodolaSim
