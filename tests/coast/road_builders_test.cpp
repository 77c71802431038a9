#include <gmock/gmock.h>

#include "coast/world/scenery.h"

using namespace testing;
using namespace Torvella::AllodolaSim;

namespace {

const CoastShape& Coast() {
	static const CoastShape shape(CoastLayout::Build());
	return shape;
}

/// A stretch with whatever `build` adds to it.
template <class Build>
CoastPiece Built(float s0, const Build& build) {
	const std::vector<RoadSection> sections = Coast().Sections(s0, s0 + 100, 2);
	Torvella::Engine::Random rnd(1);
	CoastPiece piece;
	build(RoadStretch{s0, s0 + 100, sections, rnd}, piece);
	return piece;
}

} // namespace

TEST(RoadSurface, ARiderFeelsThePaintThatIsThere) {
	const RoadMarks marks{.crosswalks = {{50, 53}}, .manholes = {}};
	const struct {
		float s, lateral;
		bool painted;
	} cases[] = {
		{400, 4.12f, true},  {8050, -4.12f, true}, {400, 4.06f, false}, {400, 4.18f, false}, // edge lines
		{2400, 0, true},     {2404.49f, 0, true},  {2404.5f, 0, false}, {2411.9f, 0, false}, // dashes
		{2400, 0.05f, true}, {2400, 0.06f, false},                                           //
		{7010, 0, true},     {8054, 0, true},      {9302, 0, true}, // no gaps in hairpins, tunnels, on bridges
		{51, -4.2f, true},   {51, -0.1f, true},    {51, 0.2f, true},    {51, 3.8f, true}, // stripes
		{51, -3.5f, false},  {51, 0.3f, false},    {51, 4.3f, false},   {54, 1, false},
	};
	for (const auto& c : cases)
		EXPECT_EQ(CoastBuilders::OnPaint(Coast(), marks, c.s, c.lateral), c.painted) << c.s << " " << c.lateral;
}

TEST(RoadSurface, DetailsLieOnTheRoadOfTheirStretch) {
	RoadMarks marks;
	for (const float s0 : {100.f, 9300.f, 16300.f}) {
		const size_t manholes = marks.manholes.size();
		const CoastPiece piece = Built(s0, [&](const RoadStretch& stretch, CoastPiece& out) {
			CoastBuilders::BuildDetails(Coast(), stretch, out, marks);
		});
		const bool town = s0 != 9300;
		EXPECT_EQ(marks.manholes.size() >= manholes + 2, town) << s0;
		for (const Vec3 v : piece.mb.v) {
			const float s = Coast().NearestS(v);
			const Vec3 centre = Coast().Layout().track->Position(s);
			EXPECT_THAT(s, AllOf(Ge(s0 - 1), Le(s0 + 101)));
			EXPECT_LT(glm::length(Vec2(v.x - centre.x, v.z - centre.z)), 5.1f);
		}
	}
	for (const Vec2 hole : marks.manholes) EXPECT_THAT(std::abs(hole.y), AllOf(Ge(1.8f), Le(3.2f)));
}

/// Wherever a side is built, its first vertices stand on the deck's edge: a gap would show the sky.
TEST(RoadSides, JoinTheDeckWithoutAGap) {
	for (const float s0 : {0.f, 3000.f, 6900.f, 7900.f, 8100.f, 9200.f, 9300.f, 11500.f, 16200.f}) {
		const CoastPiece deck = Built(
			s0, [](const RoadStretch& stretch, CoastPiece& out) { CoastBuilders::BuildRoad(Coast(), stretch, out); });
		const CoastPiece sides = Built(
			s0, [](const RoadStretch& stretch, CoastPiece& out) { CoastBuilders::BuildSides(Coast(), stretch, out); });
		const auto& edge = deck.mb.v;
		for (size_t i = 0; i < sides.mb.v.size(); ++i) {
			if (sides.mb.uv[i].y != 0 || sides.mb.uv[i].x * 3 < s0 - 1) continue; // not a ribbon's first vertex
			const bool met =
				std::ranges::any_of(edge, [&](Vec3 v) { return glm::distance(v, sides.mb.v[i]) < 0.002f; });
			EXPECT_TRUE(met) << "at " << sides.mb.uv[i].x * 3;
		}
	}
}

TEST(RoadSides, StayOutOfTunnels) {
	const auto build = [](const RoadStretch& stretch, CoastPiece& out) {
		CoastBuilders::BuildSides(Coast(), stretch, out);
	};
	EXPECT_EQ(Built(8020, build).mb.Count(), 0);
	for (const Vec3 v : Built(7900, build).mb.v) // up to the mouth at 7998
		EXPECT_LT(glm::dot(v - Coast().MakeSec(7998).p, Coast().MakeSec(7998).f), 40);
}
