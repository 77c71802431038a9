/*
 * Builds six fixed meshes in code and hands out one shared copy of each. Flat faces go through
 * AddQuad and round ones through AddTurned, which spins an outline about y; AddArc supplies the
 * curved outlines. Begin has to come first, since both builders append to submesh 0, and End last,
 * once the arrays are filled. Callers share one pointer per shape, so a change made through it
 * shows wherever that shape is used.
 */
#include "engine/render/mesh.h"

/// The unit shapes. Made once, on first use.
namespace Torvella::Engine {

namespace {

/// Four corners, seen from the side to which (b - a) x (c - a) points; `a` at the map's lower left, `b` above it.
void AddQuad(Mesh& mesh, Vec3 a, Vec3 b, Vec3 c, Vec3 d) {
	const uint32_t first = uint32_t(mesh.vertices.size());
	// Quads share no corners, so each face keeps its own flat normal. For Quad, (0, 1, 0) x (1, 1,
	// 0) gives (0, 0, -1): it faces -z.
	const Vec3 normal = glm::normalize(glm::cross(b - a, c - a));
	mesh.vertices.insert(mesh.vertices.end(), {a, b, c, d});
	mesh.normals.insert(mesh.normals.end(), 4, normal);
	mesh.uv.insert(mesh.uv.end(), {{0, 0}, {0, 1}, {1, 1}, {1, 0}});
	mesh.submeshes[0].insert(mesh.submeshes[0].end(), {first, first + 1, first + 2, first, first + 2, first + 3});
}

MeshPtr Begin(const char* name) {
	auto mesh = std::make_shared<Mesh>(name);
	mesh->submeshes.resize(1);
	return mesh;
}
MeshPtr End(MeshPtr mesh) {
	mesh->RecalculateTangents();
	mesh->Changed();
	return mesh;
}

/// A point of an outline that is turned about y: radius, height, and the normal there.
struct Turned {
	Vec2 at, normal;
};

/// Rings of points from top to bottom, joined by triangles.
void AddTurned(Mesh& mesh, const std::vector<Turned>& outline, int segments) {
	// One point more than segments: the first and last of a ring coincide in place but have u 0
	// and 1, which keeps the map whole across the seam.
	const uint32_t first = uint32_t(mesh.vertices.size()), ring = uint32_t(segments) + 1;
	for (size_t row = 0; row < outline.size(); ++row)
		for (int i = 0; i <= segments; ++i) {
			const float angle = 2 * Pi * float(i) / float(segments), x = std::sin(angle), z = std::cos(angle);
			const auto& [at, normal] = outline[row];
			mesh.vertices.push_back({at.x * x, at.y, at.x * z});
			mesh.normals.push_back({normal.x * x, normal.y, normal.x * z});
			mesh.uv.push_back({float(i) / float(segments), 1 - float(row) / float(outline.size() - 1)});
		}
	for (uint32_t row = 0; row + 1 < outline.size(); ++row)
		for (uint32_t i = 0; i + 1 < ring; ++i) {
			const uint32_t a = first + row * ring + i, b = a + ring;
			auto& corners = mesh.submeshes[0];
			// At a pole `a` and `a + 1` fall together, so this triangle would have no area and is
			// left out; the next line does the same for the lower row.
			if (outline[row].at.x > 0) corners.insert(corners.end(), {a, b, a + 1});
			if (outline[row + 1].at.x > 0) corners.insert(corners.end(), {a + 1, b, b + 1});
		}
}

/// Points of a quarter or half circle from one angle above the horizon to another.
void AddArc(std::vector<Turned>& outline, float radius, float height, float from, float to, int steps) {
	for (int i = 0; i <= steps; ++i) {
		const float angle = (from + (to - from) * float(i) / float(steps)) * DegToRad;
		// In floats the cosine of 90 degrees misses zero slightly, and AddTurned needs exactly
		// zero to recognise a pole.
		const bool pole = std::abs(std::abs(from + (to - from) * float(i) / float(steps)) - 90) < 1e-3f;
		const Vec2 out{pole ? 0 : std::cos(angle), std::sin(angle)};
		outline.push_back({out * radius + Vec2(0, height), out});
	}
}

} // namespace

MeshPtr Mesh::Cube() {
	static const MeshPtr shared = [] {
		MeshPtr mesh = Begin("Cube");
		// `up` must be at right angles to `out`, or the cross product below fails; hence Forward
		// for top and bottom.
		const Vec3 sides[6][2] = {{Forward, Up}, {-Forward, Up}, {Right, Up},
								  {-Right, Up},  {Up, Forward},  {-Up, Forward}};
		for (const auto& [out, up] : sides) {
			const Vec3 right = glm::cross(up, -out) * 0.5f, top = up * 0.5f, centre = out * 0.5f;
			AddQuad(*mesh, centre - right - top, centre - right + top, centre + right + top, centre + right - top);
		}
		return End(mesh);
	}();
	return shared;
}

MeshPtr Mesh::Sphere() {
	static const MeshPtr shared = [] {
		MeshPtr mesh = Begin("Sphere");
		std::vector<Turned> outline;
		AddArc(outline, 0.5f, 0, 90, -90, 24);
		AddTurned(*mesh, outline, 48);
		return End(mesh);
	}();
	return shared;
}

MeshPtr Mesh::Cylinder() {
	static const MeshPtr shared = [] {
		MeshPtr mesh = Begin("Cylinder");
		// Three separate outlines: the rims get their points twice, with the cap's normal and the
		// wall's, so the edge stays sharp.
		AddTurned(*mesh, {{{0, 1}, {0, 1}}, {{0.5f, 1}, {0, 1}}}, 40);
		AddTurned(*mesh, {{{0.5f, 1}, {1, 0}}, {{0.5f, -1}, {1, 0}}}, 40);
		AddTurned(*mesh, {{{0.5f, -1}, {0, -1}}, {{0, -1}, {0, -1}}}, 40);
		return End(mesh);
	}();
	return shared;
}

MeshPtr Mesh::Capsule() {
	static const MeshPtr shared = [] {
		MeshPtr mesh = Begin("Capsule");
		std::vector<Turned> outline;
		// The arcs meet at radius 0.5, heights 0.5 and -0.5; the band between those two rows is
		// the straight wall.
		AddArc(outline, 0.5f, 0.5f, 90, 0, 12);
		AddArc(outline, 0.5f, -0.5f, 0, -90, 12);
		AddTurned(*mesh, outline, 40);
		return End(mesh);
	}();
	return shared;
}

MeshPtr Mesh::Quad() {
	static const MeshPtr shared = [] {
		MeshPtr mesh = Begin("Quad");
		AddQuad(*mesh, {-0.5f, -0.5f, 0}, {-0.5f, 0.5f, 0}, {0.5f, 0.5f, 0}, {0.5f, -0.5f, 0});
		return End(mesh);
	}();
	return shared;
}

MeshPtr Mesh::Plane() {
	static const MeshPtr shared = [] {
		MeshPtr mesh = Begin("Plane");
		AddQuad(*mesh, {-5, 0, -5}, {-5, 0, 5}, {5, 0, 5}, {5, 0, -5});
		return End(mesh);
	}();
	return shared;
}

} // namespace Torvella::Engine
