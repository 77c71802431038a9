/*
 * Builds single shapes and checks their counts, the side that their triangles face, their texture
 * coordinates and the mesh made from them. A builder keeps shared vertex lists and one index list
 * for each submesh. Shapes append to these, and ToMesh turns the result into an engine mesh.
 */
#include "coast/kit/mesh_builder.h"

#include <gmock/gmock.h>

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Engine::Pi;

namespace {

// Off the origin and different on each axis, so a shape that ignores its centre or swaps axes is
// noticed.
constexpr Vec3 Centre{3, -2, 5};

/// Triangles whose front does not look the way `outward` tells for their middle.
int TurnedWrong(const MeshBuilder& b, const std::function<Vec3(Vec3 middle)>& outward) {
	int wrong = 0;
	for (const auto& corners : b.tri)
		for (size_t i = 0; i < corners.size(); i += 3) {
			const Vec3 p = b.v[corners[i]], q = b.v[corners[i + 1]], r = b.v[corners[i + 2]];
			const Vec3 front = glm::cross(q - p, r - p);
			// The cross product of two edges points to the front. Triangles squeezed to a line or
			// point have no front and are passed over.
			if (glm::length(front) > 1e-5f && glm::dot(front, outward((p + q + r) / 3.f)) <= 0) ++wrong;
		}
	return wrong;
}

TEST(MeshBuilderTest, ShapesHaveTheirCornersAndLookOutwards) {
	const auto fromCentre = [](Vec3 middle) { return middle - Centre; };
	// A vault runs along x, so outward is measured from its axis and not from one point.
	const auto fromAxis = [](Vec3 middle) { return Vec3{0, middle.y, middle.z} - Vec3{0, Centre.y, Centre.z}; };
	const struct {
		const char* name;
		void (*build)(MeshBuilder& b);
		int vertices;
		size_t triangles;
		std::function<Vec3(Vec3)> outward;
	} cases[] = {
		{"box", [](MeshBuilder& b) { b.Box(0, Centre - 1.f, Centre + 1.f); }, 24, 12, fromCentre},
		{"vault", [](MeshBuilder& b) { b.Vault(0, Centre, 2, 6); }, 22, 20, fromAxis},
		{"lowest vault", [](MeshBuilder& b) { b.Vault(0, Centre, 2, 6, 1); }, 4, 2, [](Vec3) { return Engine::Up; }},
		{"dome", [](MeshBuilder& b) { b.Dome(0, Centre, 2); }, 91, 144, fromCentre},
		{"post", [](MeshBuilder& b) { b.Cylinder(0, Centre - Engine::Up, Centre + Engine::Up, 1, 0.5f); }, 18, 16,
		 fromCentre},
		{"closed bar",
		 [](MeshBuilder& b) { b.Cylinder(0, Centre - Engine::Right, Centre + Engine::Right, 1, 1, 8, true); }, 19, 24,
		 fromCentre},
	};
	for (const auto& c : cases) {
		SCOPED_TRACE(c.name);
		MeshBuilder b(1);
		c.build(b);
		EXPECT_EQ(b.Count(), c.vertices);
		EXPECT_EQ(b.tri[0].size() / 3, c.triangles);
		EXPECT_EQ(TurnedWrong(b, c.outward), 0);
	}
}

TEST(MeshBuilderTest, TexturesLieInMetres) {
	MeshBuilder b(1);
	b.Box(0, {0, 0, 0}, {2, 1, 3});
	// Four corners for each face: the fifth face, the top, begins at vertex 16. It is 2 m by 3 m,
	// and so are its coordinates.
	constexpr size_t Top = 4 * 4;
	EXPECT_THAT(std::vector(&b.uv[Top], &b.uv[Top + 4]),
				testing::ElementsAre(Vec2{0, 0}, Vec2{2, 0}, Vec2{2, 3}, Vec2{0, 3}));
}

TEST(MeshBuilderTest, ANormalOfOnesOwnStays) {
	MeshBuilder b(2);
	// Has length one already (0.36 + 0.64), so normalising could not change it.
	const Vec3 own{0.6f, 0, 0.8f};
	const int corner = b.VN({0, 0, 0}, {0, 0}, own);
	b.Tri(1, corner, b.V({1, 0, 0}, {1, 0}), b.V({0, 0, 1}, {0, 1}), Engine::Up);
	const Engine::MeshPtr mesh = b.ToMesh("Prova");
	EXPECT_EQ(mesh->submeshes.size(), 2u);
	EXPECT_THAT(mesh->normals, testing::ElementsAre(own, Engine::Up, Engine::Up));
	EXPECT_EQ(mesh->tangents.size(), 3u);
	EXPECT_TRUE(b.ToMesh("Prova", false)->tangents.empty());
}

} // namespace
