/*
 * Checks that meshes are drawn with fewer triangles where it does not show, and what such coarser
 * levels must keep. Some tests draw a plate and compare the triangle count and colours of the
 * picture. The others skip the picture: they ask for the levels with Order, have Work build them,
 * and inspect their corners. Those corners index the vertices of the full mesh, so normals and
 * positions can be looked up there.
 */
#include <set>

#include "engine/render/card/mesh_levels.h"
#include "engine/render_picture.h"

namespace Torvella::Engine {

/// A plate of 2 x 2 m, seen from -z, of many small squares; white, with vertices placed and coloured by the caller.
template <class Change>
static MeshPtr Plate(Change change) {
	// Makes 65 * 65 = 4225 vertices and 64 * 64 * 2 = 8192 triangles.
	constexpr uint32_t Side = 64; // squares
	auto mesh = std::make_shared<Mesh>("Plate");
	mesh->submeshes.emplace_back();
	for (uint32_t i = 0; i < (Side + 1) * (Side + 1); ++i) {
		const Vec2 at(float(i % (Side + 1)) / Side * 2 - 1, float(i / (Side + 1)) / Side * 2 - 1);
		mesh->vertices.push_back({at, 0});
		mesh->normals.push_back(-Forward);
		mesh->colours.push_back({1, 1, 1});
		change(at, mesh->vertices.back(), mesh->colours.back());
		// The last vertex of a row and the whole last row start no square; without this the
		// indices would wrap to the next row or run past the end.
		if (i % (Side + 1) == Side || i / (Side + 1) == Side) continue;
		// For i = 0 this gives the triangles 0, 65, 1 and 1, 65, 66, wound so that they face -z
		// like the normals.
		for (const uint32_t corner : {0u, Side + 1, 1u, 1u, Side + 1, Side + 2})
			mesh->submeshes[0].push_back(i + corner);
	}
	mesh->Changed();
	return mesh;
}

TEST_F(Pictures, FewTrianglesWhereNobodySeesTheDifference) {
	// A hill of 30 cm, which the eye looks at from its side.
	const MeshPtr hill =
		Plate([](Vec2 at, Vec3& vertex, Colour&) { vertex.z = -0.3f * std::cos(at.x) * std::cos(at.y); });
	Node& thing = Place(hill, Flat({1, 1, 1})).node();
	thing.SetLocalEuler({0, 60, 0});
	const auto trianglesAt = [&](float distance) {
		thing.SetPosition({0, 0, distance});
		Draw();
		// Fewer triangles count only if the plate is still there, so each distance also checks
		// that the middle is white.
		EXPECT_GT(Middle().r, 250);
		return Graphics::LastFrame().triangles;
	};
	EXPECT_EQ(trianglesAt(-2), int64_t(hill->TriangleCount()));
	const int64_t coarse = trianglesAt(5);
	EXPECT_LT(coarse, 1000);
	EXPECT_LT(trianglesAt(40), coarse / 2);

	Quality::Current().detailBias = 100;
	EXPECT_GT(trianglesAt(5), coarse * 2) << "who has the power sees more";

	// Back to 1, so that the full count that follows comes from the camera's switch and not from
	// the raised bias.
	Quality::Current().detailBias = 1;
	camera->detailLevels = false;
	EXPECT_EQ(trianglesAt(5), int64_t(hill->TriangleCount()));

	for (Vec3& vertex : hill->vertices) vertex.x += 10;
	hill->Changed();
	Draw();
	EXPECT_EQ(Middle().r, 0) << "levels of what the mesh was are out of date";
}

/// Two walls of a room, whose plaster repeats: in their corner each has vertices of its own.
TEST_F(Pictures, CoarserWallsKeepTheirOwnNormals) {
	constexpr uint32_t Side = 16; // squares
	const auto room = std::make_shared<Mesh>("Room");
	room->submeshes.emplace_back();
	for (const bool second : {false, true})
		for (uint32_t i = 0; i < (Side + 1) * (Side + 1); ++i) {
			const Vec2 at = Vec2(i % (Side + 1), i / (Side + 1)) / float(Side);
			// The walls meet in the line x = 0, z = 0. Both have vertices there, at the same
			// positions but with different normals, and merging them would bend the shading around
			// the corner.
			room->vertices.push_back(second ? Vec3(0, at.y, at.x) : Vec3(at.x - 1, at.y, 0));
			room->normals.push_back(second ? -Right : Forward);
			room->uv.push_back(at * 5.f);
			if (i % (Side + 1) == Side || i / (Side + 1) == Side) continue;
			// The index of the vertex just added, which keeps the second wall's triangles among
			// its own vertices, from 289 on.
			const uint32_t start = uint32_t(room->vertices.size()) - 1;
			for (const uint32_t corner : {0u, 1u, Side + 1, 1u, Side + 2, Side + 1})
				room->submeshes[0].push_back(start + corner);
		}
	room->Changed();
	const auto coarser = MeshLevels::Order(*room);
	MeshLevels::Work();
	ASSERT_GT(coarser->levels.size(), 1u);
	for (const MeshLevels::Level& level : coarser->levels) {
		const std::vector<uint32_t>& corners = level.submeshes[0];
		// i / 3 * 3 is the first corner of the triangle, as 7 gives 6. Equal normals within each
		// triangle show that none spans both walls.
		for (size_t i = 0; i < corners.size(); ++i)
			EXPECT_EQ(room->normals[corners[i]], room->normals[corners[i / 3 * 3]]) << corners.size() / 3;
	}
}

/// Else cracks open where a neighbour is drawn more finely.
TEST_F(Pictures, CoarserGroundKeepsTheEdgesThatItShares) {
	const MeshPtr ground = Plate([](Vec2, Vec3&, Colour&) {});
	ground->edgesAreShared = true;
	const auto isOnEdge = [&](uint32_t vertex) {
		// Exact comparison works because the bounds come from these same coordinates.
		const Vec3 at = ground->vertices[vertex], &min = ground->bounds.min, &max = ground->bounds.max;
		return at.x == min.x || at.x == max.x || at.y == min.y || at.y == max.y;
	};
	const auto onEdges = [&](const std::vector<uint32_t>& corners) {
		std::set<uint32_t> found;
		std::ranges::copy_if(corners, std::inserter(found, found.end()), isOnEdge);
		return found;
	};
	const auto coarser = MeshLevels::Order(*ground);
	MeshLevels::Work();
	ASSERT_FALSE(coarser->levels.empty());
	// As sets, the corners compare without regard to order or repetition: each level must still
	// use all 256 vertices along the edge.
	for (const MeshLevels::Level& level : coarser->levels)
		EXPECT_EQ(onEdges(level.submeshes[0]), onEdges(ground->submeshes[0]));
}

TEST_F(Pictures, ShadeOnFlatGroundOutlivesItsTriangles) {
	// The plate is flat, so its shape gives no reason to keep triangles; only the rim of the black
	// spot does.
	const MeshPtr stained = Plate([](Vec2 at, Vec3&, Colour& colour) {
		if (glm::length(at) < 0.5f) colour = {0, 0, 0};
	});
	Place(stained, Flat({1, 1, 1}));
	Draw();
	EXPECT_LT(Graphics::LastFrame().triangles, int64_t(stained->TriangleCount()) / 2);
	EXPECT_LT(Middle().r, 10);
	EXPECT_LT(At(0.5f, 0.57f).r, 60);
	EXPECT_GT(At(0.5f, 0.7f).r, 240);
}

} // namespace Torvella::Engine
