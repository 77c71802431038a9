/*
 * Checks the built road as a rider would meet it: paint and manholes, sides without holes, closed
 * tunnels, a free carriageway, and far views whose stretches join. A place is given as metres
 * along the road and an offset to the side, which the track turns into a point. Stretches are
 * built for the range under test, and looks are then cast at their meshes. Props are held apart
 * from the mesh, so the carriageway test goes through their vertices as well.
 */
#include <gmock/gmock.h>

#include "coast/built_road.h"

using namespace testing;
using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Tests::BuiltRoad;
using Tests::Coast;
using Tests::Eye;

TEST(RoadSurface, ARiderFeelsThePaintThatIsThere) {
	const RoadMarks marks{.crosswalks = {{50, 53}}, .manholes = {}};
	// The borders pin down the sizes: the edge line at 4.12 ends within 6 cm to either side, and
	// the dash from 2400 is painted at 2404.49 but no longer at 2404.5. The stripes belong to the
	// crosswalk from 50 to 53 above, so 54 is bare.
	const struct {
		std::string_view what;
		float s, lateral;
		bool painted;
	} cases[] = {
		{"edge line", 400, 4.12f, true},   {"in a tunnel", 8050, -4.12f, true},
		{"its border", 400, 4.06f, false}, {"its border", 400, 4.18f, false},
		{"dash", 2400, 0, true},           {"its end", 2404.49f, 0, true},
		{"after it", 2404.5f, 0, false},   {"before the next", 2411.9f, 0, false},
		{"its width", 2400, 0.05f, true},  {"beside it", 2400, 0.06f, false},
		{"hairpin", 7010, 0, true},        {"tunnel", 8054, 0, true},
		{"bridge", 9302, 0, true},         {"stripe", 51, -4.2f, true},
		{"stripe", 51, -0.1f, true},       {"stripe", 51, 3.8f, true},
		{"between", 51, -3.5f, false},     {"between", 51, 0.3f, false},
		{"beside all", 51, 4.3f, false},   {"after all", 54, 1, false},
	};
	for (const auto& c : cases)
		EXPECT_EQ(CoastBuilders::OnPaint(Coast(), marks, c.s, c.lateral), c.painted) << c.what << " at " << c.s;
}

TEST(RoadSurface, TownsHaveManholesWhereRidersPass) {
	const BuiltRoad town(16000, 16400), open(3000, 3400);
	EXPECT_EQ(town.marks.manholes.size(), 8u);
	EXPECT_THAT(open.marks.manholes.size(), Le(4u));
	EXPECT_FALSE(town.marks.crosswalks.empty());
	EXPECT_TRUE(open.marks.crosswalks.empty());
	// The second coordinate is the offset from the middle, with its sign for the side, hence the
	// absolute value.
	for (const Vec2 hole : town.marks.manholes) EXPECT_THAT(std::abs(hole.y), AllOf(Ge(1.8f), Le(3.2f)));
}

/// From the rider's head, whatever he looks at below the horizon is a surface that faces him: no gap between deck,
/// gutter, wall and parapet, on either side, where one kind of road follows another either.
TEST(RoadSides, LeaveNoHoleBesideTheRoad) {
	for (const float s0 : {300.f, 3000.f, 6700.f, 7200.f, 7900.f, 9200.f, 11100.f, 15800.f, 16200.f}) {
		// Built 100 m further than the walk below at both ends, so that slanting looks do not run
		// out over the end of the mesh.
		const Eye eye(BuiltRoad(s0 - 100, s0 + 200).piece.mb);
		for (float s = s0; s < s0 + 100; s += 1.7f) {
			const Vec3 right = Coast().Layout().Right(s), ahead = Coast().Layout().track->Forward(s);
			// From 1.2 m up, a look that drops 0.1 for each metre sideways would meet level ground
			// 12 m away, one that drops 0.22 after 5.5 m. The steps lie closest between 0.2 and
			// 0.23, which is 6 to 5.2 m from the middle.
			const Vec3 head = Coast().Layout().track->Position(s) + Engine::Up * 1.2f;
			for (const float side : {-1.f, 1.f})
				for (const float down : {0.1f, 0.15f, 0.2f, 0.215f, 0.22f, 0.23f, 0.28f, 0.6f})
					for (const float along : {-0.7f, 0.f, 0.7f})
						ASSERT_LT(eye.See(head, right * side + ahead * along - Engine::Up * down), 14)
							<< "at " << s << ", side " << side << ", down " << down << ", along " << along;
		}
	}
}

TEST(Tunnels, AreClosedAllAround) {
	const BuiltRoad road(7900, 8300);
	const Eye eye(road.piece.mb);
	for (float s = 7999; s < 8137; s += 1.7f) {
		const Vec3 right = Coast().Layout().Right(s), axis = Coast().Layout().track->Position(s) + Engine::Up * 2.f;
		// A full turn in the plane across the road, from 2 m above it: deck, walls and vault must
		// all be met within 7 m.
		for (int degrees = 0; degrees < 360; degrees += 7) {
			const float angle = float(degrees) * Engine::DegToRad;
			ASSERT_LT(eye.See(axis, right * std::cos(angle) + Engine::Up * std::sin(angle)), 7)
				<< "at " << s << ", " << degrees << " degrees";
		}
	}
	const auto lamps = std::ranges::find_if(road.piece.props.batches,
											[](auto& batch) { return batch.mat->name == "Costa_lampada_galleria"; });
	// Must stop the test here, for the end iterator may not be read below.
	ASSERT_NE(lamps, road.piece.props.batches.end());
	EXPECT_EQ(lamps->list.size(),
			  2 * 12u); // every 12 m, from 8004 to 8136
}

/// Each mouth has a front that a rider sees from outside, over the road's whole width.
TEST(Tunnels, HaveAFrontAtBothEnds) {
	const Eye eye(BuiltRoad(7900, 8300).piece.mb);
	const TrackPath& track = *Coast().Layout().track;
	// The second number is the way into the tunnel: +1 where the road enters at 7998, -1 at 8138,
	// which is entered backwards.
	for (const auto& [mouth, way] : {std::pair(7998.f, 1.f), std::pair(8138.f, -1.f)})
		for (const float lateral : {-4.f, 0.f, 4.f}) {
			// 20 m before the mouth, so at 7978 and at 8158, and 8 m up: the front must be met
			// about 20 m ahead.
			const Vec3 eyes = track.Position(mouth - 20 * way, lateral) + Engine::Up * 8.f;
			EXPECT_NEAR(eye.See(eyes, track.Forward(mouth) * way), 20, 2.5f) << mouth << " " << lateral;
		}
}

/// Over the whole road, a rider passes between everything that stands there.
TEST(Carriageway, IsFree) {
	constexpr float Low = 0.15f, High = 4; // m above the road
	const TrackPath& track = *Coast().Layout().track;
	for (float s0 = 0; s0 < Coast().Layout().length; s0 += 100) {
		const BuiltRoad road(s0, s0 + 100);
		const Eye eye(road.piece.mb);
		// Looking down from 4 m, more than 3.85 m must be free; what lies lower than 0.15 m on the
		// road does not count.
		for (float s = s0 + 0.5f; s < s0 + 100; s += 3)
			for (const float lateral : {-4.f, -2.f, 0.f, 2.f, 4.f})
				ASSERT_GT(eye.See(track.Position(s, lateral) + Engine::Up * High, -Engine::Up), High - Low)
					<< s << " " << lateral;

		for (const PropBatch& batch : road.piece.props.batches)
			for (const Engine::Mat4& place : batch.list) {
				// The nearest point may fall outside the stretch just built; clamping keeps the
				// comparison within it.
				const float s = std::clamp(Coast().NearestS(Vec3(place[3])), s0, s0 + 100);
				const Vec3 middle = track.Position(s);
				if (glm::distance(middle, Vec3(place[3])) > 20) continue;
				const Vec3 right = Coast().Layout().Right(s), ahead = track.Forward(s);
				// Vertices are tested one by one against a box across the road: 1 m long, 0.1 m
				// narrower than the road on each side, from 0.15 to 4 m high. Whatever hangs
				// higher, riders pass beneath.
				for (const Vec3 vertex : batch.mesh->vertices) {
					const Vec3 from = Engine::TransformPoint(place, vertex) - middle;
					const bool abreast = std::abs(glm::dot(from, ahead)) < 0.5f; // further off, the road has bent away
					const bool inTheWay = std::abs(glm::dot(from, right)) < CoastLayout::HalfRoad - 0.1f;
					ASSERT_FALSE(abreast && inTheWay && from.y > Low && from.y < High)
						<< batch.mesh->name << " " << batch.mat->name << " at " << s;
				}
			}
	}
}

/// The rock beside the road is as whole from afar as it is from near.
TEST(FarView, ShowsWallsWithoutGaps) {
	MeshBuilder far(2);
	CoastBuilders::BuildFar(Coast(), Coast().Sections(3000, 3100, 10), far);
	const Eye eye(far);
	for (float s = 3002; s < 3100; s += 3) {
		const RoadSection c = Coast().MakeSec(s);
		// A look inland from 3 m above the road must meet the rock within 10 m.
		EXPECT_LT(eye.See(c.p + Engine::Up * 3.f, c.r * float(-c.sea)), 10) << s;
	}
}

/// Where one stretch ends and the next begins, near or far, their edges lie on each other.
TEST(Stretches, MeetWithoutAGap) {
	for (const float s : {400.f, 3000.f, 7000.f, 8100.f, 9300.f, 11600.f, 16200.f}) {
		// Picks the vertices in the plane across the road at s, within 1 cm of it and 9 m of the
		// road's middle. That is the seam, found without knowing the order in which the builder
		// adds its vertices.
		const auto edge = [&](const MeshBuilder& mb) {
			const Vec3 place = Coast().Layout().track->Position(s), ahead = Coast().Layout().track->Forward(s);
			std::vector<Vec3> found;
			for (const Vec3 v : mb.v)
				if (glm::distance(v, place) < 9 && std::abs(glm::dot(v - place, Vec3(ahead.x, 0, ahead.z))) < 0.01f)
					found.push_back(v);
			return found;
		};
		const auto far = [](float from) {
			MeshBuilder mb(2);
			CoastBuilders::BuildFar(Coast(), Coast().Sections(from, from + 100, 10), mb);
			return mb;
		};
		const std::vector<Vec3> before = edge(far(s - 100)), after = edge(far(s));
		// With too few vertices found, the comparison below would prove nothing.
		ASSERT_THAT(before, SizeIs(Ge(4u))) << s;
		for (const Vec3 v : before)
			EXPECT_TRUE(std::ranges::any_of(after, [v](Vec3 w) { return glm::distance(v, w) < 0.01f; })) << s;
	}
}
