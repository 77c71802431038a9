/*
 * Builds the bridge, the two towns, the arcade and stretches of road, then measures from chosen
 * places how far a look goes before it meets something. Most places come from a road section: its
 * point, its direction across the road, and a sign that turns this direction towards the sea or
 * the land. Upper bounds on a distance prove that something stands there, lower bounds that the
 * way is free. Props are no part of these meshes, so houses and boats are checked by their
 * placement matrices.
 */
#include <gmock/gmock.h>

#include "coast/builders/landmarks/town_buildings.h"
#include "coast/built_road.h"
#include "coast/kit/coast_kit.h"

using namespace testing;
using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Tests::Coast;
using Tests::Eye;

namespace {

using Boats = std::vector<Engine::Mat4>;

CoastPiece Bridge(Boats& boats) {
	CoastPiece piece;
	EXPECT_TRUE(CoastBuilders::BuildBridge(Coast(), piece, boats));
	return piece;
}

} // namespace

/// Standing on its floor one sees rock all around, but for the sea, and the bridge above.
TEST(Gorge, IsClosedTowardsTheLand) {
	Boats boats;
	const Eye eye(Bridge(boats).mb);
	const float middle = (Coast().BridgeFrom() + Coast().BridgeTo()) / 2;
	const RoadSection c = Coast().MakeSec(middle);
	// The road's direction is flattened and brought back to length one, so that the looks below
	// stay level even where the road slopes.
	const Vec3 sea = c.r * float(c.sea), ahead = Engine::Normalise(Vec3(c.f.x, 0, c.f.z));
	for (const float towardsSea : {-40.f, -15.f, 8.f}) {
		const Vec3 place{c.p.x + sea.x * towardsSea, CoastShape::GorgeFloor(towardsSea) + 4,
						 c.p.z + sea.z * towardsSea};
		EXPECT_NEAR(eye.See(place, -Engine::Up), 4, 0.7f) << towardsSea;
		// 0 degrees looks along the road, 90 inland and 180 back along it; the open side towards
		// the sea is left out.
		for (int degrees = 0; degrees <= 180; degrees += 6) { // from one wall over the end to the other
			const float angle = float(degrees) * Engine::DegToRad;
			EXPECT_LT(eye.Touch(place, ahead * std::cos(angle) - sea * std::sin(angle)), 250)
				<< towardsSea << " " << degrees;
		}
	}
	// Starting at height 10, a look reaches the height c.e after c.e - 10, so the hit must lie
	// below that.
	EXPECT_LT(eye.See({c.p.x, 10, c.p.z}, Engine::Up), c.e - 10); // the arch
	EXPECT_THAT(boats, SizeIs(3));
}

TEST(Gorge, IsFreeUnderTheDeckAndAroundItsHouses) {
	const float middle = (Coast().BridgeFrom() + Coast().BridgeTo()) / 2;
	const RoadSection c = Coast().MakeSec(middle);
	const Vec3 sea = c.r * float(c.sea), ahead = Engine::Normalise(Vec3(c.f.x, 0, c.f.z));
	const Eye road(Tests::BuiltRoad(9200, 9400).piece.mb);
	// Starts 30 m out on the sea side and runs inland: 60 m free means 30 m beyond the road's
	// middle too.
	for (const float below : {3.f, 8.f, 14.f})
		EXPECT_GT(road.Touch(c.p + sea * 30.f - Engine::Up * below, -sea), 60) << "m below the road: " << below;

	Boats boats;
	const CoastPiece bridge = Bridge(boats);
	const Eye rock(bridge.mb);
	int houses = 0;
	for (const PropBatch& batch : bridge.props.batches) {
		if (batch.sub != 0) continue;
		// The first column's length is the scale along x: scale 1.5 and a mesh 8 m wide give 6 m.
		// The first house speaks for its whole batch.
		const float halfWidth = glm::length(Vec3(batch.list[0][0])) * batch.mesh->bounds.Size().x / 2;
		for (const Engine::Mat4& house : batch.list) {
			++houses;
			for (const float side : {-1.f, 1.f})
				EXPECT_GT(rock.Touch(Vec3(house[3]) + Engine::Up, ahead * side), halfWidth) << batch.mesh->name;
		}
	}
	EXPECT_EQ(houses, 3);
}

TEST(Landmarks, LeaveTheRoadFree) {
	Boats boats;
	CoastPiece amalfi, positano;
	CoastBuilders::BuildAmalfi(Coast(), amalfi, boats);
	CoastBuilders::BuildPositano(Coast(), positano, boats);
	const Eye eyes[] = {Eye(Bridge(boats).mb), Eye(amalfi.mb), Eye(positano.mb)};
	for (const auto& [from, to] : {std::pair(0, 400), std::pair(9200, 9400), std::pair(15800, 16600)})
		for (int s = from; s < to; s += 2)
			for (const float lateral : {-4.f, 0.f, 4.f}) {
				// From 4 m up, more than 3.9 m must be free, so a landmark may rise at most 0.1 m
				// over the road.
				const Vec3 above = Coast().Layout().track->Position(float(s), lateral) + Engine::Up * 4.f;
				for (const Eye& eye : eyes) ASSERT_GT(eye.See(above, -Engine::Up), 3.9f) << s << " " << lateral;
			}
	for (const Engine::Mat4& boat : boats) EXPECT_THAT(boat[3].y, AllOf(Gt(0), Lt(3))); // ashore
}

TEST(Arcade, ShowsItsPiersFromBothSides) {
	MeshBuilder mb(CoastSub::Count);
	Arcade(Coast(), mb, 16100, 4.8f);
	const Eye eye(mb);
	const RoadSection c = Coast().MakeSec(16100);
	const Vec3 under = c.p - c.r * (9.6f * float(c.sea)) + Engine::Up * 3.f, ahead(c.f.x, 0, c.f.z);
	for (const float way : {-1.f, 1.f}) EXPECT_LT(eye.See(under, ahead * way), 3) << way;
}

TEST(Arcade, HasNoHouseInIt) {
	int houses = 0;
	for (const PropBatch& batch : Tests::BuiltRoad(15900, 16500).piece.props.batches) {
		if (!batch.mesh->name.starts_with("Casa_") || batch.sub != 0) continue;
		// The name's last character is taken as the kind of house: "Casa_3" gives 3.
		const Vec2 half = CoastKit::HouseSize(batch.mesh->name.back() - '0') / 2.f;
		for (const Engine::Mat4& house : batch.list) {
			const float s = Coast().NearestS(Vec3(house[3]));
			const RoadSection c = Coast().MakeSec(s);
			const Vec3 land = c.r * float(-c.sea);
			if (s < ArcadeFrom || s > ArcadeTo || glm::dot(Vec3(house[3]) - c.p, land) < 0) continue;
			++houses;
			// Houses may stand at an angle to the road, so each corner of the ground plan is
			// measured.
			for (const Vec2 corner : {half, -half, Vec2(half.x, -half.y), Vec2(-half.x, half.y)})
				EXPECT_GT(glm::dot(Engine::TransformPoint(house, {corner.x, 0, corner.y}) - c.p, land), 10) << s;
		}
	}
	// Without this, the test would pass if the filters above let no house through.
	EXPECT_GT(houses, 20);
}

TEST(Landmarks, BoatsLieAlongThePier) {
	const Boats boats = CoastBuilders::MooredBoats(Coast().Layout());
	ASSERT_THAT(boats, SizeIs(9));
	for (size_t i = 0; i < boats.size(); ++i) {
		EXPECT_FLOAT_EQ(boats[i][3].y, -0.3f);
		// Boats 0, 4 and 8 are the large ones.
		EXPECT_NEAR(glm::length(Vec3(boats[i][0])), i % 4 == 0 ? 1.6f : 1, 0.001f) << i;
	}
	EXPECT_NEAR(glm::distance(Vec3(boats[0][3]), Vec3(boats[8][3])), 0.64f * 150, 0.1f);
}
