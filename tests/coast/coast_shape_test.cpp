/*
 * Tests the ground beside the road in two forms: side profiles made for a section, and a height
 * field that is asked by place alone. MakeSec describes one spot, Sections also narrows it to suit
 * its neighbours, and Side, LandProfile and GroundY work on such a section. The two forms have to
 * agree at the road's edge and between the legs of a switchback, or the built ground would gape.
 * Heights in a profile are relative to the road.
 */
#include "coast/world/shape/height_field.h"

#include <gmock/gmock.h>

using namespace testing;
using namespace Torvella::AllodolaSim;

static const CoastShape& Coast() {
	static const CoastShape shape(CoastLayout::Build());
	return shape;
}

TEST(CoastShape, ASectionKnowsWhatStandsThere) {
	const struct {
		float s;
		CoastMode mode;
		bool bigTown, conca, white, guard, hairpin;
	} cases[] = {
		{100, CoastMode::Village, true, false, true, false, false}, // Positano
		{2700, CoastMode::Normal, false, false, true, true, false}, // white parapet
		{4000, CoastMode::Normal, false, false, false, true, false},
		{6500, CoastMode::Village, false, false, true, false, false},
		{7000, CoastMode::Normal, false, false, false, true, true},
		{8050, CoastMode::Tunnel, false, false, false, false, false},
		{9300, CoastMode::Bridge, false, false, true, false, false},
		{11200, CoastMode::Lemon, false, false, false, true, false},
		{11600, CoastMode::Village, false, true, true, true, false}, // Conca dei Marini
		{16000, CoastMode::Village, true, false, true, false, false},
		{16200, CoastMode::Promenade, true, false, true, false, false},
	};
	for (const auto& c : cases) {
		const RoadSection section = Coast().MakeSec(c.s);
		EXPECT_EQ(section.mode, c.mode) << c.s;
		EXPECT_EQ((std::array{section.bigTown, section.conca, section.white, section.guard, section.hairpin}),
				  (std::array{c.bigTown, c.conca, c.white, c.guard, c.hairpin}))
			<< c.s;
	}
	EXPECT_EQ(Coast().MakeSec(100).hw, 1.15f);
	EXPECT_EQ(Coast().MakeSec(11200).hw, 2.6f);
	EXPECT_GE(Coast().MakeSec(7996).hw, 10.2f); // rock enough above the portal
}

TEST(CoastShape, SectionsFollowTheNarrowestPlaceNearby) {
	// Both ends are included: 100 m in steps of 2 m give 50 gaps and 51 sections.
	EXPECT_EQ(Coast().Sections(0, 100, 2).size(), 51u);
	// A step longer than the stretch still gives its two ends.
	EXPECT_EQ(Coast().Sections(300, 301, 10).size(), 2u);
	const std::vector<RoadSection> sections = Coast().Sections(6900, 7300, 2); // through two hairpins
	EXPECT_EQ(sections.back().s, 7300);
	for (size_t i = 1; i < sections.size(); ++i) {
		const RoadSection &a = sections[i - 1], &b = sections[i];
		// Sections may only take room away from what MakeSec finds on its own; the small margin is
		// for rounding.
		EXPECT_LE(b.maxLand, Coast().MakeSec(b.s).maxLand + 0.001f) << b.s;
		// The room shrinks over several sections, because a sudden step would tear the ground
		// between two of them.
		EXPECT_LT(std::abs(a.maxSea - b.maxSea), 25) << b.s;
	}
}

/// There the road's other leg runs behind the spur, as high as this one.
TEST(CoastShape, TheRockWallStandsWhereARoadRunsBehindIt) {
	for (const float s : {2390.f, 2428.f, 2628.f, 3682.f, 3688.f, 4470.f}) EXPECT_GT(Coast().MakeSec(s).hw, 9) << s;
}

/// The legs of a switchback see each other over its loop.
TEST(CoastShape, NoWallStandsAloneInTheLoopOfAHairpin) {
	for (const CoastLayout::Zone& zone : Coast().Layout().zones) {
		if (zone.kind != ZoneKind::Hairpin) continue;
		for (float s = zone.from; s < zone.to; s += 2) {
			const RoadSection c = Coast().MakeSec(s);
			// At FarExtent or more nothing limits the land side, so the loop isn't there.
			if (c.limLand >= FarExtent) continue; // the mountain lies outside
			SideProfile land;
			Coast().LandProfile(c, land);
			// Read 6.5 m out from the road's middle, where a rock wall would stand up steeply.
			EXPECT_LT(CoastShape::ProfileY(land, 6.5f), 2.5f) << zone.name << " " << s;
		}
	}
}

TEST(CoastShape, FindsTheRoadAgain) {
	for (const float s : {5000.f, 5300.f, 200.f, 16600.f}) {
		// The place is 3 m off the middle line, so the search has to cope with a point that isn't
		// a sample.
		const Vec3 place = Coast().Layout().track->Position(s, 3);
		EXPECT_NEAR(Coast().NearestS(place), s, 1) << s;
	}
}

TEST(CoastShape, TheDeckIsCrowned) {
	EXPECT_FLOAT_EQ(CoastShape::CrownY(0), 0.098f);
	EXPECT_EQ(CoastShape::CrownY(-4.25f), 0);
	// Past 4.25 m the deck drops to -0.005, the height at which the side profiles begin.
	EXPECT_EQ(CoastShape::CrownY(4.26f), -0.005f);
}

/// Along the whole road: a profile that ran back or jumped would fold the ground or tear it open.
TEST(CoastShape, TheSidesRunOutwardsWithoutAGap) {
	for (float s = 0; s <= 16600; s += 10) {
		const RoadSection c = Coast().MakeSec(s);
		for (const int side : {-1, 1}) {
			SCOPED_TRACE(std::to_string(s) + (side == c.sea ? " sea" : " land"));
			SideProfile profile;
			// No valid entry is negative, so -1 shows which ones Side has left untouched.
			profile.t.fill(-1);
			// In a tunnel Side returns false and writes nothing; the caller has to look at the
			// result before using the profile.
			ASSERT_EQ(Coast().Side(c, side, profile), c.mode != CoastMode::Tunnel);
			if (c.mode == CoastMode::Tunnel) {
				EXPECT_THAT(profile.t, Each(-1));
				continue;
			}
			EXPECT_THAT(profile.t, Each(AllOf(Ge(0), Lt(CoastSub::Count))));
			EXPECT_EQ(profile.p[0], Vec2(5.05f, -0.005f));
			if (c.mode == CoastMode::Bridge) continue; // back, underneath
			const float limit = side == c.sea ? c.limSea : c.limLand;
			// Only from point 5 on must the profile run outwards; the points before it may stand
			// above one another or step back.
			for (size_t i = 5; i < profile.p.size(); ++i) {
				ASSERT_GE(profile.p[i].x, profile.p[i - 1].x) << i;
				// The limit can lie nearer than point 4, and then the rest may go no farther out
				// than that point.
				ASSERT_LE(profile.p[i].x, std::max(limit, profile.p[4].x)) << i;
				ASSERT_LT(std::abs(profile.p[i].y), 150) << i;
			}
		}
	}
}

/// So do the tiles of terrain that go on from there. Between two legs of the road the slope is gentle.
TEST(CoastShape, TheSidesEndLowerOnSteepGround) {
	const auto dip = [](float s) {
		const RoadSection c = Coast().MakeSec(s);
		SideProfile profile;
		Coast().Side(c, c.sea, profile);
		// How far the profile's last point lies under the ground that GroundY gives for the same
		// distance.
		return Coast().GroundY(c, c.sea, profile.p.back().x) - profile.p.back().y;
	};
	EXPECT_GT(dip(7012), 5);
	EXPECT_LT(dip(6950), 1);
}

TEST(CoastShape, AProfileIsReadBetweenItsPoints) {
	SideProfile profile;
	// Up to point 20 the profile climbs 2 m for each metre; the points after it share x = 20 and
	// only go up.
	for (int i = 0; i < SideProfile::Points; ++i) profile.p[size_t(i)] = {std::min(i, 20), 2 * i};
	EXPECT_EQ(CoastShape::ProfileY(profile, 3.5f), 7);
	// Past its end the last point's height holds: 50, from point 25.
	EXPECT_EQ(CoastShape::ProfileY(profile, 99), 50);
	EXPECT_EQ(CoastShape::SegAt(profile, 3.5f, 0), 3);
	// The last argument is where the search starts, and segment 3 lies before 4.
	EXPECT_EQ(CoastShape::SegAt(profile, 3.5f, 4), -1);
	profile.p.fill({1, 0});
	// With all points in one place no segment has any width, so none is found and nothing is
	// divided by zero.
	EXPECT_EQ(CoastShape::SegAt(profile, 1, 0), -1);
}

TEST(HeightField, EachSideStartsAtTheRoadsEdge) {
	using enum GroundKind;
	for (const GroundKind kind : {Normal, Village, Lemon, BigTown})
		EXPECT_FLOAT_EQ(PredSeaV(kind, 100, 40, SeaLip), -1) << int(kind);
	// On the land side the ground begins a little above the wall's 5 m: 2 cm in a village, 40 cm
	// on a normal stretch.
	EXPECT_FLOAT_EQ(PredLandV(Village, 5, 9, 9), 5.02f);
	EXPECT_FLOAT_EQ(PredLandV(Normal, 5, 9, 9), 5.4f);
	// The slope eases in three parts: 55 m at 0.86, 140 m at 0.6 and the remaining 10 m at 0.45,
	// which comes to about 141.2 m.
	EXPECT_FLOAT_EQ(PredLandV(Normal, 5, 9, 9 + 205), 5.4f + 0.86f * 55 + 0.6f * 140 + 0.45f * 10);
	// Half-way down the 40 m of slope 0.616 of the drop is behind, about -67.5; at its foot all
	// 108 m are, which gives -109.
	EXPECT_NEAR(PredSeaV(Normal, 100, 40, SeaLip + 20), -1 - 108 * 0.616f, 0.1f);
	EXPECT_NEAR(PredSeaV(Normal, 100, 40, SeaLip + 40), -109, 0.001f);
	EXPECT_NEAR(PredSeaV(Normal, 100, 40, SeaLip + 50), -111.2f, 0.001f);
}

TEST(HeightField, TheGroundRisesInlandAndDropsToTheSea) {
	for (const float s : {1000.f, 4000.f, 8050.f, 13000.f}) {
		const RoadSection c = Coast().MakeSec(s);
		const auto height = [&](float seaward) {
			// Multiplied by the side of the sea, a positive distance leads to the water on either
			// side of the road, and a negative one inland.
			const Vec3 place = c.p + c.r * (seaward * float(c.sea));
			return Coast().FieldH2(place.x, place.z).height;
		};
		EXPECT_GT(height(-60), c.e + 20) << s;
		EXPECT_NEAR(height(SeaLip), c.e - 1, 3) << s;
		EXPECT_LT(height(250), -5) << s;
	}
}

/// Off a cape its far side is land too, but behind the near one; between the legs of a switchback there is a slope.
TEST(HeightField, OnlyWhatLiesBetweenTwoLegsIsLevelled) {
	const auto height = [](float s, float seaward) {
		const RoadSection c = Coast().MakeSec(s);
		const Vec3 place = c.p + c.r * (seaward * float(c.sea));
		return Coast().FieldH2(place.x, place.z).height;
	};
	EXPECT_LT(height(5120, 25), 10); // the road is 60 m up
	EXPECT_LT(height(5230, 25), 10);
	// 18 m is half of the 36 m between the two legs.
	EXPECT_THAT(height(7100, 18), AllOf(Gt(39), Lt(47))); // the next leg runs at 39 m
}

TEST(HeightField, TheSeaChangesSidesGradually) {
	const CoastShape::Field& field = Coast().Samples();
	// Signed distance to the change at 7008.5: negative before it, positive after it.
	EXPECT_EQ(field.FlipDist(7000), 7000 - 7008.5f);
	EXPECT_EQ(field.FlipDist(7020), 11.5f);
	EXPECT_EQ(field.samples[1000].otherSide, 0);
	// Samples lie 2 m apart, so 3504 is at 7008 m, just before the change, where both sides weigh
	// almost the same. Sample 1000, at 2000 m, is far from one.
	EXPECT_GT(field.samples[3504].otherSide, 0.45f);
}

/// Where two legs of a switchback face each other, each stops half-way.
TEST(HeightField, TheSidesEndWhereAnotherStretchIsNearer) {
	// With no other leg about, the side runs out to 46 m; at 7100 the 36 m between the legs are
	// shared.
	EXPECT_EQ(Coast().SmoothExtent(4000, 1), 46);
	EXPECT_NEAR(Coast().SmoothExtent(7100, 1), 18, 1);
	EXPECT_NEAR(Coast().SmoothExtent(7100, -1), 18, 1);
	const Vec2 middle = Coast().Samples().samples[3550].place + Coast().Samples().samples[3550].right * 18.f;
	// Sample 3550 is at 7100 m, and 18 m to its right two stretches of road are about equally
	// near, so both must be found.
	EXPECT_GE(Coast().LobeScan(middle, 60, false), 2);
}

TEST(HeightField, TheNoiseIsTheSameEverywhere) {
	EXPECT_FLOAT_EQ(CoastShape::Hash3(1, 2, 3), 0.06998055f);
	EXPECT_FLOAT_EQ(CoastShape::Hash3(-5, 0, 17), 0.059588194f);
	// At whole coordinates the noise is the hash of that corner; in between it is blended.
	EXPECT_FLOAT_EQ(CoastShape::VNoise3({1, 2, 3}), CoastShape::Hash3(1, 2, 3));
}
