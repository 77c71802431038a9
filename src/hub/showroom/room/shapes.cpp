/*
 * Computes the showroom's meshes from formulas. Each function feeds points and triangles to a
 * `Builder` and ends with `Done`. Points are numbered in the order they are added and the
 * triangles work out those numbers from loop counters, so a change to the order or number of
 * points in a loop must be carried over to the indices.
 */
#include "hub/showroom/room/kit.h"

namespace Torvella::AllodolaSim::ShowroomKit {

using namespace Engine;

namespace {

struct Builder {
	MeshPtr mesh;
	explicit Builder(std::string name) : mesh(std::make_shared<Mesh>(std::move(name))) { mesh->submeshes.resize(1); }

	void Vertex(Vec3 position, Vec2 uv) {
		mesh->vertices.push_back(position);
		mesh->uv.push_back(uv);
	}
	void Triangle(int a, int b, int c) {
		for (int corner : {a, b, c}) mesh->submeshes[0].push_back(uint32_t(corner));
	}
	// Whoever supplies normals must supply one for each vertex, since a single one is enough to
	// switch off the calculation.
	MeshPtr Done() {
		if (mesh->normals.empty()) mesh->RecalculateNormals();
		mesh->Changed();
		return mesh;
	}
};

// A point on a circle about the y axis; `share` 0 lies on +x, 0.25 on +z, and 1 is back at the
// start.
Vec3 Around(float radius, float share) {
	const float angle = 2 * Pi * share;
	return {radius * std::cos(angle), 0, radius * std::sin(angle)};
}

} // namespace

MeshPtr Torus() {
	constexpr float Radius = 0.165f, Tube = 0.052f * 1.15f;
	constexpr int Along = 32, Across = 12;
	// Built on the first call and then shared by all callers, so changing the returned mesh would
	// change every tyre.
	static const MeshPtr shared = [] {
		Builder tyre("Gomma");
		// Both loops include their end, which doubles the points at the seams: the texture
		// coordinate there is 6 on one side and 0 on the other. A row thus has 13 points, the
		// `Across + 1` in the indices.
		for (int a = 0; a <= Along; ++a)
			for (int i = 0; i <= Across; ++i) {
				const float round = 2 * Pi * float(i) / Across, share = float(a) / Along;
				const Vec3 normal = Around(std::cos(round), share) + Up * std::sin(round);
				tyre.Vertex(Around(Radius, share) + Tube * normal, {6 * share, float(i) / Across});
				tyre.mesh->normals.push_back(normal);
			}
		for (int a = 0; a < Along; ++a)
			for (int i = 0; i < Across; ++i) {
				const int k = a * (Across + 1) + i, next = k + Across + 1;
				tyre.Triangle(k, k + 1, next);
				tyre.Triangle(next, k + 1, next + 1);
			}
		return tyre.Done();
	}();
	return shared;
}

MeshPtr Ring(float rIn, float rOut, int seg) {
	Builder ring("Anello");
	for (int i = 0; i <= seg; ++i) {
		const float share = float(i) / float(seg);
		ring.Vertex(Around(rIn, share), {share, 0});
		ring.Vertex(Around(rOut, share), {share, 1});
	}
	// Inner points are even and outer ones odd. The corners run so that the cross product of a
	// triangle's edges points up.
	for (int k = 0; k < 2 * seg; k += 2) {
		ring.Triangle(k, k + 2, k + 1);
		ring.Triangle(k + 1, k + 2, k + 3);
	}
	return ring.Done();
}

MeshPtr Disk(float r, int seg) {
	Builder disc("Disco");
	disc.Vertex(Vec3(0), Vec2(0));
	for (int i = 0; i < seg; ++i) disc.Vertex(Around(r, float(i) / float(seg)), Vec2(0));
	// The remainder closes the circle: the last triangle goes back to vertex 1. No doubled point
	// is needed, as the disc has no texture coordinates to speak of.
	for (int i = 0; i < seg; ++i) disc.Triangle(0, 1 + (i + 1) % seg, 1 + i);
	return disc.Done();
}

MeshPtr Drum() {
	constexpr int Steps = 128;
	Builder drum("Tamburo");
	// Three points per step: side below, side above and lid. The upper rim is there twice because
	// it needs an outward normal for the side and an upward one for the lid, which keeps the edge
	// sharp. Doubling `rim` makes it a unit normal, its radius being 0.5.
	for (int i = 0; i <= Steps; ++i) {
		const float share = float(i) / Steps;
		const Vec3 rim = Around(0.5f, share);
		for (float y : {-1.f, 1.f})
			drum.Vertex(rim + Up * y, {share, (y + 1) / 2}), drum.mesh->normals.push_back(2.f * rim);
		drum.Vertex(rim + Up, Vec2(rim.x, rim.z) + 0.5f), drum.mesh->normals.push_back(Up);
	}
	for (int k = 0; k < 3 * Steps; k += 3) {
		drum.Triangle(k, k + 1, k + 3);
		drum.Triangle(k + 3, k + 1, k + 4);
		// The lid is a fan from the first rim point instead of a centre; its first and last
		// triangles have no area.
		drum.Triangle(2, k + 5, k + 2);
	}
	return drum.Done();
}

MeshPtr ShaftMesh(const std::array<Vec3, 4>& rect, Vec3 dir, float len) {
	Builder shaft("Fascio");
	for (int side = 0; side < 4; ++side) {
		// Each side gets four points of its own, so that the texture spans every side fully and
		// the edges stay sharp. The last side joins corner 3 to corner 0.
		const Vec3 from = rect[size_t(side)], to = rect[size_t(side + 1) % 4], away = len * dir;
		shaft.Vertex(from, {0, 0});
		shaft.Vertex(to, {1, 0});
		shaft.Vertex(to + away, {1, 1});
		shaft.Vertex(from + away, {0, 1});
		shaft.Triangle(4 * side, 4 * side + 1, 4 * side + 2);
		shaft.Triangle(4 * side, 4 * side + 2, 4 * side + 3);
	}
	return shaft.Done();
}

MeshPtr ConeMesh(float len, float r0, float r1, int seg) {
	Builder cone("Cono");
	for (int i = 0; i <= seg; ++i) {
		const Vec3 round = Around(1, float(i) / float(seg));
		// Runs 1, 0, 1 round the tube, so the texture is mirrored and meets itself without a jump
		// at the seam. With 8 segments, steps 0, 2, 4 and 8 give 1, 0.5, 0 and 1.
		const float aside = std::abs(2 * float(i) / float(seg) - 1);
		cone.Vertex({r0 * round.x, r0 * round.z, 0}, {aside, 0});
		cone.Vertex({r1 * round.x, r1 * round.z, len}, {aside, 1});
	}
	for (int k = 0; k < 2 * seg; k += 2) {
		cone.Triangle(k, k + 1, k + 2);
		cone.Triangle(k + 2, k + 1, k + 3);
	}
	return cone.Done();
}

MeshPtr Cloth(float w, float h, float phase) {
	constexpr int Rows = 6, Columns = 12;
	Builder cloth("Bandiera");
	for (int r = 0; r <= Rows; ++r)
		for (int q = 0; q <= Columns; ++q) {
			const float down = float(r) / Rows, out = float(q) / Columns;
			const float wave = 0.035f * std::sin(7.5f * out + phase) + 0.01f * std::sin(3 * down + 2 * out);
			// Multiplying the wave by `out` holds the cloth still at the pole and lets it swing
			// most at the free end, by less than 0.045. That end is also 5 % shorter: 0.399 for a
			// height of 0.42.
			cloth.Vertex({out * w, -down * h * (1 - 0.05f * out), out * wave}, {out, 1 - down});
		}
	for (int r = 0; r < Rows; ++r)
		for (int q = 0; q < Columns; ++q) {
			const int k = r * (Columns + 1) + q, below = k + Columns + 1;
			cloth.Triangle(k, k + 1, below);
			cloth.Triangle(below, k + 1, below + 1);
		}
	return cloth.Done();
}

} // namespace Torvella::AllodolaSim::ShowroomKit
