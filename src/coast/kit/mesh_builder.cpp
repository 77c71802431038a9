/*
 * Gathers vertices and triangles in shared arrays and hands them out as finished engine meshes.
 * The solids get their corners from V or VN and their faces from Quad, which leads to Tri, where
 * the winding is settled. A caller fixes the number of submeshes, adds shapes one after another
 * and then takes the result with ToMesh or ToCollider, which copy the arrays and leave the builder
 * as it was. One index means the same vertex in v, uv and cn, so these three must stay equally
 * long.
 */
#include "coast/kit/mesh_builder.h"

namespace Torvella::AllodolaSim {

using Engine::Normalise;
using Engine::Pi;

// The number of submeshes is fixed here: Tri fetches its list with at(), which throws for a slot
// beyond it. The reserved sizes only save reallocations and are no limit.
MeshBuilder::MeshBuilder(int submeshes) : tri(size_t(submeshes)) {
	v.reserve(1024);
	uv.reserve(1024);
	cn.reserve(1024);
	for (auto& corners : tri) corners.reserve(2048);
}

int MeshBuilder::V(Vec3 p, Vec2 t) { return VN(p, t, Vec3(0)); }

int MeshBuilder::VN(Vec3 p, Vec2 t, Vec3 n) {
	v.push_back(p);
	uv.push_back(t);
	cn.push_back(n);
	return Count() - 1;
}

void MeshBuilder::Tri(int sub, int a, int b, int c, Vec3 facing) {
	// The cross product tells which way a, b, c looks; if that is against facing, b and c change
	// places. For (0,0,0), (1,0,0), (0,1,0) it is (0,0,1), so a facing of (0,0,-1) stores a, c, b.
	// Only the sign counts, so facing need not have unit length.
	const Vec3 front = glm::cross(v.at(size_t(b)) - v.at(size_t(a)), v.at(size_t(c)) - v.at(size_t(a)));
	if (glm::dot(front, facing) < 0) std::swap(b, c);
	auto& corners = tri.at(size_t(sub));
	corners.insert(corners.end(), {uint32_t(a), uint32_t(b), uint32_t(c)});
}

void MeshBuilder::Quad(int sub, int a, int b, int c, int d, Vec3 facing) {
	Tri(sub, a, b, c, facing);
	Tri(sub, a, c, d, facing);
}

void MeshBuilder::Quad(int sub, Vec3 p0, Vec3 p1, Vec3 p2, Vec3 p3, Vec3 facing, float tile) {
	// From p0 to p1 is the width, from p3 to p0 the height. A face 6 m wide with a tile of 2 gets
	// u from 0 to 3.
	const float wide = glm::length(p1 - p0) / tile, high = glm::length(p0 - p3) / tile;
	const int first = V(p0, {0, 0});
	V(p1, {wide, 0});
	V(p2, {wide, high});
	V(p3, {0, high});
	Quad(sub, first, first + 1, first + 2, first + 3, facing);
}

// Solids

std::array<MeshBuilder::BoxFace, 6> MeshBuilder::BoxFaces(Vec3 min, Vec3 max) {
	// Corners by number: 1 = at the greater x, 2 = y, 4 = z.
	// clang-format off
	static constexpr struct { int corners[4]; Vec3 facing; } Faces[] = {
		{{0, 1, 3, 2}, { 0,  0, -1}},
		{{5, 4, 6, 7}, { 0,  0,  1}},
		{{4, 0, 2, 6}, {-1,  0,  0}},
		{{1, 5, 7, 3}, { 1,  0,  0}},
		{{2, 3, 7, 6}, { 0,  1,  0}},
		{{4, 5, 1, 0}, { 0, -1,  0}},
	};
	// clang-format on
	std::array<BoxFace, 6> faces;
	for (size_t i = 0; i < faces.size(); ++i) {
		faces[i].facing = Faces[i].facing;
		for (size_t k = 0; k < 4; ++k) {
			const int corner = Faces[i].corners[k];
			// Corner 5 is 1 + 4, so it lies at max.x, min.y, max.z.
			faces[i].corners[k] = {corner & 1 ? max.x : min.x, corner & 2 ? max.y : min.y, corner & 4 ? max.z : min.z};
		}
	}
	return faces;
}

void MeshBuilder::Skirt(int sub, Vec3 a, Vec3 b, Vec3 outwards) {
	constexpr float Depth = 15;                                         // m
	const Vec3 slope = Engine::Normalise(outwards + Engine::Up * 0.4f); // lit as if it led down gently
	const auto corner = [&](Vec3 p) { return VN(p, Vec2(p.x, p.z) / 6.f, slope); };
	const Vec3 down = Engine::Up * -Depth;
	// Each index comes from VN itself, so the order in which the arguments are evaluated does not
	// matter.
	Quad(sub, corner(a), corner(b), corner(b + down), corner(a + down), outwards);
}

void MeshBuilder::Box(int sub, Vec3 min, Vec3 max, float tile) {
	for (const auto& [p, facing] : BoxFaces(min, max)) Quad(sub, p[0], p[1], p[2], p[3], facing, tile);
}

void MeshBuilder::Vault(int sub, Vec3 center, float radius, float length, int seg) {
	const auto outward = [&](float strip) { // from +z over the top to -z
		const float angle = strip * Pi / float(seg);
		return Vec3{0, std::sin(angle), std::cos(angle)};
	};
	const Vec3 half{length / 2, 0, 0};
	const int first = Count();
	for (int i = 0; i <= seg; ++i) {
		const Vec3 rim = center + outward(float(i)) * radius;
		// Arc length, angle times radius, keeps the texture in metres around the curve too: for a
		// radius of 2 it ends at 6.28.
		const float along = float(i) * Pi / float(seg) * radius;
		V(rim - half, {0, along});
		V(rim + half, {length, along});
	}
	for (int i = 0; i < seg; ++i) {
		const int k = first + 2 * i;
		Quad(sub, k, k + 1, k + 3, k + 2, outward(float(i) + 0.5f));
	}
}

void MeshBuilder::Dome(int sub, Vec3 center, float radius, int seg, int rings) {
	const int first = Count();
	for (int i = 0; i <= rings; ++i)
		for (int j = 0; j <= seg; ++j) {
			// Column seg lies where column 0 does but has u = 3 instead of 0; sharing the vertices
			// would squeeze the whole texture backwards into the last segment.
			const float height = float(i) * Pi / 2 / float(rings), around = float(j) * 2 * Pi / float(seg);
			const Vec3 outward{std::cos(height) * std::cos(around), std::sin(height),
							   std::cos(height) * std::sin(around)};
			V(center + outward * radius, {3 * float(j) / float(seg), float(i) / float(rings)});
		}
	JoinRings(sub, first, center, seg, rings);
}

void MeshBuilder::JoinRings(int sub, int first, Vec3 center, int seg, int rings) {
	for (int i = 0; i < rings; ++i)
		for (int j = 0; j < seg; ++j) {
			// The corner diagonally opposite k, one ring up and one step on. With 12 segments,
			// vertex 0 has 13 straight above it and 14 across.
			const int k = first + i * (seg + 1) + j, across = k + seg + 2;
			Quad(sub, k, k + 1, across, across - 1, (v[size_t(k)] + v[size_t(across)]) * 0.5f - center);
		}
}

void MeshBuilder::Cylinder(int sub, Vec3 p0, Vec3 p1, float r0, float r1, int seg, bool caps) {
	const Vec3 axis = Normalise(p1 - p0);
	// A cross product with a nearly parallel vector almost vanishes, so a steep axis is crossed
	// with Right instead of Up. p0 and p1 must differ, or there is no axis.
	const Vec3 side = Normalise(glm::cross(axis, std::abs(axis.y) < 0.95f ? Engine::Up : Engine::Right));
	const Vec3 front = glm::cross(axis, side);
	const auto outward = [&](float i) {
		const float angle = i * 2 * Pi / float(seg);
		return side * std::cos(angle) + front * std::sin(angle);
	};
	const float length = glm::length(p1 - p0);
	const int first = Count();
	for (int i = 0; i <= seg; ++i) {
		const float u = float(i) / float(seg);
		V(p0 + outward(float(i)) * r0, {u, 0});
		V(p1 + outward(float(i)) * r1, {u, length});
	}
	for (int i = 0; i < seg; ++i) {
		const int k = first + 2 * i;
		Quad(sub, k, k + 2, k + 3, k + 1, outward(float(i) + 0.5f));
	}
	if (!caps) return;
	const int middle = V(p1, {0, 0});
	// The odd offsets are the rim at p1. The cap shares these vertices with the wall, so each has
	// one normal for both.
	for (int i = 0; i < seg; ++i) Tri(sub, middle, first + 2 * i + 1, first + 2 * i + 3, axis);
}

Engine::MeshPtr MeshBuilder::ToMesh(std::string name, bool tangents) const {
	auto mesh = std::make_shared<Engine::Mesh>(std::move(name));
	mesh->vertices = v;
	mesh->uv = uv;
	mesh->submeshes = tri;
	mesh->RecalculateNormals();
	// Has to follow the calculation, which would otherwise overwrite the given normals. Tangents
	// wait until the normals are final.
	for (size_t i = 0; i < cn.size(); ++i)
		if (glm::dot(cn[i], cn[i]) >= 1e-10f) mesh->normals[i] = cn[i];
	if (tangents) mesh->RecalculateTangents();
	mesh->Changed();
	return mesh;
}

Engine::MeshPtr MeshBuilder::ToCollider(std::string name) const {
	auto mesh = std::make_shared<Engine::Mesh>(std::move(name));
	mesh->vertices = v;
	mesh->submeshes = tri;
	mesh->Changed();
	return mesh;
}

} // namespace Torvella::AllodolaSim
