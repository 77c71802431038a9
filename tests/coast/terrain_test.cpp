/*
 * Checks the land around the road: tiles of ground with their plants, the grouping of props, the
 * mountains behind and the signs. Tests find the tile under a place, build it and compare its
 * vertices or plants with the road section nearest to them. The coast's shape is built once and
 * shared, as nothing here changes it. Several tests also count what they compared, so that an
 * empty result cannot pass.
 */
#include "coast/kit/coast_kit.h"
#include "coast/world/scene/prop_region.h"
#include "coast/world/scenery.h"

#include <gmock/gmock.h>

#include "support/driver.h"

using namespace testing;
using namespace Torvella;
using namespace Torvella::AllodolaSim;

namespace {

class TerrainTest : public Test {
	// Belongs to the fixture, so each test gets a new one, which stands before its body runs and
	// goes after it.
	Tests::Driver game{"", {.pictures = false}};

protected:
	static const CoastShape& Coast() {
		static const CoastShape shape(CoastLayout::Build());
		return shape;
	}
	static TerrainTile TileAt(Vec3 place) {
		for (const TerrainTile& tile : CoastTerrain::Tiles(Coast())) {
			// The lower border belongs to the tile and the upper one does not, so a place on a
			// shared border has just one tile. The second coordinate is z. A place without a tile
			// throws, which the covering test relies on.
			const Vec2 in = Vec2(place.x, place.z) - tile.min;
			if (in.x >= 0 && in.y >= 0 && in.x < TerrainTile::Size && in.y < TerrainTile::Size) return tile;
		}
		throw std::runtime_error("no tile");
	}
};

TEST_F(TerrainTest, TilesCoverTheRoadAndItsHills) {
	const std::vector<TerrainTile> tiles = CoastTerrain::Tiles(Coast());
	EXPECT_THAT(tiles.size(), AllOf(Ge(80u), Le(110u)));
	for (float s = 0; s <= 16600; s += 100)
		for (const float aside : {-300.f, 0.f, 300.f})
			EXPECT_NO_THROW(TileAt(Coast().Layout().track->Position(s, aside)));
}

/// Wherever the road runs, the ground must stay below it: a hump in the carriageway would stop every rider.
TEST_F(TerrainTest, NoGroundStandsInTheRoad) {
	for (const float s : {500.f, 3500.f, 7100.f, 9315.f, 9800.f, 16300.f}) {
		const Vec3 road = Coast().Layout().track->Position(s);
		const auto tile = CoastTerrain::BuildGridTile(Coast(), TileAt(road));
		ASSERT_TRUE(tile.near) << s;
		int near = 0;
		for (const Vec3 vertex : tile.near->vertices) {
			const auto ground = Coast().FieldH2(vertex.x, vertex.z);
			// The field answers with the number of a sample, one for every 2 m: 4650 means 9300 m
			// along the road.
			const RoadSection c = Coast().MakeSec(float(ground.nearest) * 2);
			// Over a tunnel the ground rightly lies above the road, and beyond 6 m it may rise.
			if (ground.distance > 6 || c.mode == CoastMode::Tunnel) continue;
			EXPECT_LT(vertex.y, c.e - 2) << s;
			++near;
		}
		EXPECT_GT(near, 10) << s;
	}
}

TEST_F(TerrainTest, TheGorgeAndTheHarbourBeachAreFree) {
	const RoadSection bridge = Coast().MakeSec(9315), harbour = Coast().MakeSec(16250);
	// Negative values of seaward lie inland. The heights are absolute, not measured from the road.
	const struct {
		const RoadSection& c;
		float seaward, height;
	} cases[] = {{bridge, -30, 9}, {bridge, 0, 0.5f}, {bridge, 30, -1}, {harbour, 20, -1}, {harbour, 60, -1}};
	for (const auto& [c, seaward, height] : cases) {
		const Vec3 place = c.p + c.r * (seaward * float(c.sea));
		const auto tile = CoastTerrain::BuildGridTile(Coast(), TileAt(place));
		for (const Vec3 vertex : tile.near->vertices) {
			if (glm::distance(Vec2(vertex.x, vertex.z), Vec2(place.x, place.z)) > 8) continue;
			EXPECT_LT(vertex.y, height) << c.s << " " << seaward;
		}
	}
}

TEST_F(TerrainTest, TreesAndBushesGrowWhereTheyCan) {
	const TerrainTile tile = TileAt(Coast().Layout().track->Position(4000, -200));
	const CoastProps plants = CoastTerrain::BuildGridTile(Coast(), tile).vegetation;
	// The same tile built twice must give the same plants in the same order, so planting may not
	// depend on what was built before.
	const CoastProps again = CoastTerrain::BuildGridTile(Coast(), tile).vegetation;
	size_t count = 0;
	ASSERT_EQ(plants.batches.size(), again.batches.size());
	for (size_t i = 0; i < plants.batches.size(); ++i) {
		const PropBatch& batch = plants.batches[i];
		EXPECT_EQ(batch.list, again.batches[i].list);
		count += batch.list.size();
		for (const Engine::Mat4& place : batch.list) {
			const auto ground = Coast().FieldH2(place[3].x, place[3].z);
			EXPECT_GT(ground.distance, 25);
			EXPECT_GT(place[3].y, 2);
		}
	}
	EXPECT_GT(count, 100u);
}

TEST_F(TerrainTest, PropsThatLookAlikeAreDrawnTogether) {
	const auto red = CoastKit::Mat("rosso", {1, 0, 0}, 0), blue = CoastKit::Mat("blu", {0, 0, 1}, 0);
	const Engine::MeshPtr tree = CoastKit::Olive(0);
	CoastProps props;
	props.Add(tree, 0, red, Engine::Mat4(1), false, 100);
	// Joins the first batch, as mesh, submesh and material agree; its own wish for shadows and its
	// 200 m are dropped.
	props.Add(tree, 0, red, Engine::Mat4(2), true, 200);
	props.Add(tree, 0, blue, Engine::Mat4(1), true, 200);
	ASSERT_EQ(props.batches.size(), 2u);
	EXPECT_EQ(props.batches[0].list.size(), 2u);
	EXPECT_FALSE(props.batches[0].shadows); // as the first one said
	EXPECT_EQ(props.batches[0].maxDist, 100);

	CoastProps whole;
	whole.AddAll(tree, std::array{red, blue, blue}, Engine::Mat4(1), false, 100);
	EXPECT_EQ(whole.batches.size(), 2u);

	PropRegion region; // is looked for where its props are, however far from the piece that they belong to
	CoastProps umbrella;
	umbrella.Add(tree, 0, red, Engine::Compose({130, 0, 0}, Engine::Quat(1, 0, 0, 0), Vec3(1)), false, 100);
	region.Take(umbrella, Engine::Box::FromCentre(Vec3(0), Vec3(10)));
	EXPECT_GT(region.bounds.max.x, 130);
}

TEST_F(TerrainTest, TheMountainsRiseInlandWithoutFoldingOver) {
	constexpr size_t Rings = 9;
	const std::vector<Vec3> v = CoastTerrain::Backdrop(Coast())->vertices;
	ASSERT_EQ(v.size(), (111 + 41) * Rings);
	// Vertices run ring by ring within a column, nine to each: v[i + 1] is the next ring, v[i +
	// Rings] the same ring one column on. The last column has no neighbour and is left out, as is
	// the last ring of each column.
	for (size_t i = 0; i + Rings < v.size(); ++i) {
		const size_t ring = i % Rings;
		if (ring + 1 == Rings) continue;
		EXPECT_GE(v[i + 1].y, v[i].y + 14.99f) << i;
		// Positive while the surface faces up; where a ring crosses over its neighbour the sign
		// turns.
		const float seenFromAbove = glm::cross(v[i + 1] - v[i], v[i + Rings] - v[i]).y;
		if (ring >= 2 && ring < 7) { // before, hills cover them; behind, the ridge does
			EXPECT_GT(seenFromAbove, 0) << i;
		}
	}
}

TEST_F(TerrainTest, SignsStandBesideTheRoad) {
	MeshBuilder signs(2);
	CoastTerrain::Signs(Coast(), signs);
	// Counts corners, not triangles: 2 faces of 2 triangles with 3 corners are 12 for each sign,
	// so there must be more than 50 signs.
	EXPECT_GT(signs.tri[0].size(), 50 * 12u);    // two faces of two triangles each
	for (const uint32_t corner : signs.tri[1]) { // no pole in the carriageway
		const Vec3 place = signs.v[corner];
		const RoadSection c = Coast().MakeSec(Coast().NearestS(place));
		// Anything 4 m or more above the road may reach over it, and gets a 5 that passes the
		// check.
		const float aside = place.y < c.e + 4 ? std::abs(glm::dot(place - c.p, c.r)) : 5;
		EXPECT_GT(aside, 4.8f) << c.s;
	}
}

} // namespace
