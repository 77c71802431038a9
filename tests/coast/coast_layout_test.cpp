/*
 * Pins the surveyed road to fixed numbers: its length, places, heights, zones, the side of the sea
 * and the room between the legs of hairpins. The tests share one layout, built on first use and
 * only read afterwards. Distances along the road are in metres and also serve as indices into the
 * samples, which lie one metre apart.
 */
#include "coast/world/coast_layout.h"

#include <gmock/gmock.h>

using namespace testing;
using namespace Torvella::AllodolaSim;

static const CoastLayout& Coast() {
	static const CoastLayoutPtr layout = CoastLayout::Build();
	return *layout;
}

TEST(CoastLayout, EndsWhereItWasSurveyed) {
	const CoastLayout& coast = Coast();
	EXPECT_EQ(coast.length, 16600);
	EXPECT_EQ(coast.finishM, 16400);
	// One section every 2 m with both ends counted: 16600 / 2 + 1.
	EXPECT_EQ(coast.Sections(), 8301);
	EXPECT_THAT((std::array{coast.track->pts.size(), coast.elev.size(), coast.sea.size()}), Each(16601u));

	const auto near = [](const Vec3& place, float x, float height, float z) {
		EXPECT_NEAR(place.x, x, 0.01f);
		EXPECT_EQ(place.y, height);
		EXPECT_NEAR(place.z, z, 0.01f);
	};
	near(coast.track->pts[0], -5047.58f, 42, 687.34f);
	near(coast.track->pts[16400], 4881.17f, 6, 1288.47f);
	const Vec3 end = coast.track->Forward(16600);
	EXPECT_NEAR(std::atan2(end.x, end.z), glm::radians(56.3f), 0.001f);

	// Stored worlds are recognised by the places of some samples, which must never move by a rounding step.
	EXPECT_EQ(coast.track->pts[12707].x * 20, 61562.5f);
}

TEST(CoastLayout, ClimbsWithoutSwingingBeyondItsSurveyedHeights) {
	const CoastLayout& coast = Coast();
	EXPECT_THAT(coast.elev, Each(AllOf(Ge(5), Le(68))));
	EXPECT_THAT(std::vector(&coast.elev[9278], &coast.elev[9353]), Each(32)); // the bridge
	// Before the start and past the end the outermost height holds.
	EXPECT_EQ(coast.Elev(-5), 42);
	EXPECT_EQ(coast.Elev(20000), 5);
	// A quarter of the way from sample 1000 to 1001, so the nearer one weighs three quarters.
	EXPECT_FLOAT_EQ(coast.Elev(1000.25f), coast.elev[1000] * 0.75f + coast.elev[1001] * 0.25f);
}

TEST(CoastLayout, TheSeaChangesSidesInTheMiddleOfEachHairpin) {
	const CoastLayout& coast = Coast();
	for (int s = 0; s <= 16600; ++s)
		ASSERT_EQ(coast.SeaAt(float(s)), (s >= 7009 && s <= 7174) || (s >= 9733 && s <= 9938) ? -1 : 1) << s;
	EXPECT_EQ(coast.SeaAt(-100), 1);
	EXPECT_EQ(coast.SeaAt(1e9f), 1);
}

TEST(CoastLayout, KnowsWhatStandsWhere) {
	const CoastLayout& coast = Coast();
	EXPECT_EQ(coast.ZoneAt("Paese", 11600)->name, "Conca dei Marini");
	EXPECT_TRUE(coast.In("Limoni", 11600)); // villages lie among the lemons
	// The end of a zone still belongs to it.
	EXPECT_TRUE(coast.In("Paese", 330));
	EXPECT_FALSE(coast.In("Paese", 330.1f));
	// Names are compared with their case.
	EXPECT_FALSE(coast.In("paese", 100));
	EXPECT_FALSE(coast.ZoneAt("Deserto", 100));
}

TEST(CoastLayout, SeesTheOtherLegsOfTheHairpins) {
	struct Case {
		float s;
		int side;
		float space, elev;
		bool sea;
	};
	for (const Case& c : {Case{7100, +1, 36, 53, true}, {7100, -1, 36, 39.1f, false}, {6950, +1, 36, 47.4f, false}}) {
		float elev = 0;
		bool sea = false;
		// The result is the distance to the other leg; the last two arguments are filled in with
		// what was found there. The 36 m at 7100 come back in the shape tests as 18 m for each
		// leg.
		EXPECT_NEAR(Coast().Space(c.s, c.side, elev, sea), c.space, 0.5f) << c.s;
		EXPECT_NEAR(elev, c.elev, 0.1f) << c.s;
		EXPECT_EQ(sea, c.sea) << c.s;
	}
	float elev = 0;
	bool sea = false;
	// Neither a side without another leg nor a place before the start gives a distance.
	EXPECT_EQ(Coast().Space(6950, -1, elev, sea), CoastLayout::NoOther);
	EXPECT_EQ(Coast().Space(-50, 1, elev, sea), CoastLayout::NoOther);
}
