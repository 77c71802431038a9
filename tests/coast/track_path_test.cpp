/*
 * Builds tracks from segments, from points and as a straight strip, and checks their geometry,
 * speed limits and visible parts. A track is a row of samples about a metre apart, with position,
 * direction and bend at each; questions about a distance are answered from the samples. Length()
 * counts the steps between them, which can differ from the metres when a segment is no whole
 * number long. The circuit is built anew for each test.
 */
#include "coast/track/track_path.h"

#include <gmock/gmock.h>

#include "engine/core/scene_tree.h"
#include "engine/render/renderer.h"

using namespace Torvella::AllodolaSim;
namespace Engine = Torvella::Engine;

namespace {

class TrackPathTest : public testing::Test {
protected:
	const TrackPtr city = TrackPath::CityHillclimb(Vec3(0));
};

float HeadingDeg(const TrackPath& track, float s) {
	const Vec3 forward = track.Forward(s);
	// 0 degrees is towards +z and 90 towards +x, so turning right increases the heading.
	return std::atan2(forward.x, forward.z) * Engine::RadToDeg;
}

} // namespace

TEST_F(TrackPathTest, TheTownCircuitClimbsItsTwoHairpins) {
	EXPECT_EQ(city->Length(), 842);
	EXPECT_EQ(city->finishM, 782);
	EXPECT_EQ(city->segs.size(), 10u);
	EXPECT_NEAR(HeadingDeg(*city, 200), 89, 1) << "after the right-hander";
	EXPECT_NEAR(HeadingDeg(*city, 350), 89 - 181, 1) << "after the first hairpin";
	EXPECT_NEAR(city->pts.back().y, 20.5f, 0.2f);
	EXPECT_FLOAT_EQ(city->CurvatureAt(160), 1 / 25.0f);
	// The sign tells the side: positive bends to the right, negative to the left. The value is one
	// over the radius.
	EXPECT_FLOAT_EQ(city->CurvatureAt(290), -1 / 12.0f);
	EXPECT_EQ(city->CurvatureAt(700), 0);
	EXPECT_NEAR(city->GradeRad(200), 0.06f, 0.001f);
}

TEST_F(TrackPathTest, APlaceIsDistanceAndOffset) {
	const auto strip = TrackPath::Drag(201.5f, 100, {5, 1, 0}, Engine::Forward);
	EXPECT_EQ(strip->id, "drag202");
	EXPECT_EQ(strip->segs[0].name, "Rettilineo 202 m");
	EXPECT_EQ(strip->finishM, 201.5f);
	// 302 steps, though the end lies at 301.5 m, as the position beyond the end shows below.
	EXPECT_EQ(strip->Length(), 302);
	EXPECT_EQ(TrackPath::Drag400(Vec3(0))->width, 9);
	EXPECT_EQ(strip->Position(-5), Vec3(5, 1, 0));
	EXPECT_NEAR(strip->Position(1000, 1).x, 6, 1e-4f) << "to the right is towards +x";
	EXPECT_NEAR(strip->Position(1000, 1).z, 301.5f, 1e-2f);
	EXPECT_EQ(strip->Index(2.5f), 2);
	// Halves go to the even neighbour: 2.5 becomes 2, but 3.5 becomes 4. What lies outside is held
	// at the first or last sample, and NAN gives the first.
	EXPECT_EQ(strip->Index(3.5f), 4);
	EXPECT_EQ(strip->Index(-7), 0);
	EXPECT_EQ(strip->Index(NAN), 0);
	EXPECT_EQ(strip->Index(1e9f), 302);
}

TEST_F(TrackPathTest, SegmentsOfAnyLengthAndNoDirection) {
	TrackPath track;
	track.segs = {{2.5f, 0, 0, 0, ""}, {0.4f, 0, 0, 0, ""}, {0, 0, 0, 0, ""}};
	// Built twice, since a second build must replace the samples and not add to them. 2.5 m become
	// two steps of 1.25 m, while 0.4 m and 0 m still get one step each: 2 + 1 + 1 = 4.
	for (int i = 0; i < 2; ++i) track.Build(Vec3(0), {0, 0, 5});
	ASSERT_EQ(track.Length(), 4);
	EXPECT_FLOAT_EQ(track.pts[1].z, 1.25f);
	EXPECT_FLOAT_EQ(track.pts[3].z, 2.9f);
	EXPECT_EQ(track.Forward(3), Engine::Forward) << "two samples at one place";
	// Without a direction the samples stay at the start, yet right is still +x.
	track.Build(Vec3(0), Vec3(0));
	EXPECT_EQ(track.Position(2, 1), Vec3(1, 0, 0));
}

TEST_F(TrackPathTest, PointsMakeTheSameRoadAsSegments) {
	const auto copy = TrackPath::FromPoints("copia", 7, 782, city->pts, city->radiusAt, city->turnAt);
	for (float s = 1; s < city->Length(); s += 7) {
		EXPECT_NEAR(copy->GradeRad(s), city->GradeRad(s), 0.05f) << s;
		// Exactly equal, because radius and turn are handed over; slope and direction have to be
		// found again from the points, hence the tolerances.
		EXPECT_EQ(copy->CurvatureAt(s), city->CurvatureAt(s)) << s;
		EXPECT_GT(glm::dot(copy->fwd[size_t(s)], city->fwd[size_t(s)]), 0.99f) << s;
	}
}

/// Whoever is never faster than allowed and brakes as hard as he said takes every bend.
TEST_F(TrackPathTest, TheAllowedSpeedLeavesRoomToBrake) {
	constexpr float Mu = 1, Margin = 1.1f, Braking = 5;
	float speed = 36;
	for (float s = 0; s < 400; s += 0.1f) {
		const float allowed = city->AllowedSpeed(s, 120, Mu, Margin, Braking);
		// Speed after braking over 0.1 m, from v² - 2ad: 36 m/s becomes the root of 1296 - 1.05,
		// about 35.99. Braking is 5 % harder than what was promised to AllowedSpeed, to make up
		// for the steps. The maximum keeps the root from a negative number.
		if (speed > allowed) speed = std::sqrt(std::max(0.0f, speed * speed - 2 * 1.05f * Braking * 0.1f));
		ASSERT_LE(speed, TrackPath::CornerLimit(city->RadiusAt(s), Mu)) << s;
	}
	// 999 is the answer where no bend sets a limit.
	EXPECT_EQ(city->AllowedSpeed(700, 120, Mu, Margin, Braking), 999);

	float distance = -1;
	EXPECT_FLOAT_EQ(city->NextLimit(100, 90, Mu, distance), TrackPath::CornerLimit(25, Mu));
	EXPECT_EQ(distance, 42) << "looking every two metres";
	EXPECT_FLOAT_EQ(city->NextLimit(150, 150, Mu, distance), TrackPath::CornerLimit(12, Mu)) << "the tightest wins";
	// 150 + 120 is 270, where the 12 m bend is met; the wider one before it gives way.
	EXPECT_EQ(distance, 120);
	EXPECT_EQ(city->NextLimit(700, 90, Mu, distance), 999);
}

TEST_F(TrackPathTest, RoadAndLinesFaceUpBetweenTheWalls) {
	Engine::Node& root = city->BuildVisual("TRACK_circuito", nullptr, nullptr, nullptr, nullptr);
	int walls = 0;
	for (const auto* part : root.AllBelow<Engine::MeshRenderer>()) {
		if (part->node().name == "Muretto") {
			++walls;
			const Engine::Mesh& wall = *part->GetMesh();
			const Vec3 size = part->node().LocalScale();
			for (size_t i = 1; i < wall.vertices.size(); ++i) { // 3 m of stones in each texture, on every side
				// Four corners make a face, so between corners 3 and 4 there is no edge to
				// measure.
				if (i % 4 == 0) continue;
				// The scale of the node turns the mesh into metres: an edge of 6 m must span 2 in
				// the texture.
				const float metres = glm::distance(wall.vertices[i] * size, wall.vertices[i - 1] * size);
				ASSERT_NEAR(glm::distance(wall.uv[i], wall.uv[i - 1]), metres / 3, 1e-4f) << i;
			}
			continue;
		}
		for (const Vec3 normal : part->GetMesh()->normals) ASSERT_GT(normal.y, 0.9f) << part->node().name;
	}
	EXPECT_EQ(walls, 68);
	const auto& asphalt = *root.Child("Asfalto")->Get<Engine::MeshRenderer>()->GetMesh();
	EXPECT_EQ(asphalt.TriangleCount(), 842u * 2);
	EXPECT_NEAR(glm::distance(asphalt.vertices[0], asphalt.vertices[1]), 7, 1e-4f);
	EXPECT_EQ(city->StripMesh(0, 0.1f, 0, true)->TriangleCount(), 140u * 2) << "3 m of paint every 6 m";
	// The built nodes stay in the scene tree until they are destroyed; later tests would find them
	// there.
	Engine::SceneTree::DestroyAll();
}
