/*
 * Checks the shared materials and meshes of the coast, which the kit makes on first request and
 * hands out again for the same key. Names matter as much as shapes here: far versions are found
 * from the mesh that is passed in, and the tests compare names, submesh counts, bounds and
 * triangle counts. Sizes are held to wide tolerances, so a prop may be remodelled a little without
 * breaking a test.
 */
#include "coast/kit/coast_kit.h"

#include <gmock/gmock.h>

#include "support/driver.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Engine::MeshPtr;

namespace {

class CoastKitTest : public testing::Test {
	Tests::Driver game{"", {.pictures = false}};
};

TEST_F(CoastKitTest, TheFirstCallDecidesHowAMaterialLooks) {
	const auto first = CoastKit::Mat("prova", {1, 0, 0}, 0.3f);
	// The name alone is the key: green and 0.9 are ignored because red and 0.3 came first.
	EXPECT_EQ(CoastKit::Mat("prova", {0, 1, 0}, 0.9f), first);
	EXPECT_EQ(first->GetColour("_BaseColor"), Engine::Colour(1, 0, 0));
	EXPECT_EQ(first->name, "Costa_prova");

	// Made clipped afterwards, it is still the same.
	EXPECT_EQ(CoastKit::Foliage("prova", "", {1, 1, 1}), first);
	// The call for foliage changed the shared material in place, so those who already hold it get
	// clipping and both faces as well.
	EXPECT_EQ(first->Queue(), 2450);
	EXPECT_EQ(first->GetFloat("_Cull"), 0);

	// The sign is dropped and large numbers wrap round, so -3 and 11 both end at plaster 3.
	EXPECT_EQ(CoastKit::Plaster(-3)->name, "Costa_intonaco_3");
	EXPECT_EQ(CoastKit::Plaster(-3), CoastKit::Plaster(11));
}

TEST_F(CoastKitTest, EveryPropStandsOnTheGroundWithItsSlots) {
	const struct {
		MeshPtr mesh;
		const char* name;
		size_t slots;
		float height; // m, more or less
	} cases[] = {
		{CoastKit::House(0), "Casa_0", 5, 10},
		{CoastKit::UmbrellaPine(0), "Pino_0", 2, 12},
		{CoastKit::Cypress(2), "Cipresso_2", 2, 12},
		{CoastKit::Olive(1), "Olivo_1", 2, 4},
		{CoastKit::Bush(), "Cespuglio", 1, 1},
		{CoastKit::Agave(), "Agave", 1, 1},
		{CoastKit::Palm(), "Palma", 2, 8},
		{CoastKit::Rock3D(3), "Masso_3", 1, 0.7f},
		{CoastKit::Pergola(), "Pergolato_limoni", 2, 2.7f},
		{CoastKit::GuardrailPost(), "Palo_guardrail", 1, 0.8f},
		{CoastKit::Gozzo(), "Gozzo", 3, 1.1f},
		{CoastKit::Umbrella(), "Ombrellone", 2, 2.5f},
		{CoastKit::MajolicaDome(), "Cupola_maiolicata", 1, 1.2f},
		{CoastKit::Baluster(), "Colonnina", 1, 0.9f},
	};
	for (const auto& c : cases) {
		SCOPED_TRACE(c.name);
		EXPECT_EQ(c.mesh->name, c.name);
		EXPECT_EQ(c.mesh->submeshes.size(), c.slots);
		// An empty submesh would still count as a slot, so each is looked into.
		for (const auto& corners : c.mesh->submeshes) EXPECT_FALSE(corners.empty());
		// A house of about 10 m may be 6.5 to 13.5 m high, measured from the mesh's origin.
		EXPECT_NEAR(c.mesh->bounds.max.y, c.height, 0.35f * c.height);
		EXPECT_LT(std::abs(c.mesh->bounds.Centre().x), 2);
	}
	// Index 7 is the row of Masso_3; a row put in before it moves this number.
	EXPECT_EQ(CoastKit::Rock3D(3), cases[7].mesh); // made once
}

TEST_F(CoastKitTest, FarVersionsAreFoundByNameAndCostLess) {
	const struct {
		MeshPtr mesh;
		const char* farName;
		float distance;
	} cases[] = {
		{CoastKit::House(2), "Casa_lontana_2", 140},       {CoastKit::UmbrellaPine(3), "Pino_lontano_3", 160},
		{CoastKit::Cypress(0), "Cipresso_lontano_0", 150}, {CoastKit::Olive(1), "Olivo_lontano_1", 130},
		{CoastKit::Bush(), "Cespuglio_lontano", 55},
	};
	// Written by each call of FarVersion: the range at which the far mesh takes over, or 0 when
	// there is none.
	float distance = 0;
	for (const auto& c : cases) {
		SCOPED_TRACE(c.farName);
		const MeshPtr farther = CoastKit::FarVersion(*c.mesh, distance);
		ASSERT_TRUE(farther);
		EXPECT_EQ(farther->name, c.farName);
		EXPECT_EQ(distance, c.distance);
		EXPECT_LT(farther->TriangleCount(), 0.7 * double(c.mesh->TriangleCount()));
		// A far version has no farther one, so the chain ends after one step.
		EXPECT_EQ(CoastKit::FarVersion(*farther, distance), nullptr);
		EXPECT_EQ(distance, 0);
	}
	EXPECT_EQ(CoastKit::FarVersion(*CoastKit::Palm(), distance), nullptr);
}

/// Four variants that were alike would show at once.
TEST_F(CoastKitTest, HousesDifferInSizeButNotFromTheirFarVersions) {
	std::set<int> heights, widths;
	for (int v = 0; v < 6; ++v) {
		const MeshPtr house = CoastKit::House(v);
		float distance;
		const Engine::Box near = house->bounds, far = CoastKit::FarVersion(*house, distance)->bounds;
		EXPECT_NEAR(near.max.y, far.max.y, 0.2f);
		// Heights are cut to whole metres and widths to half metres, so tiny differences don't
		// count as variety: a width of 7.3 m gives 14, and so does one of 7.4 m.
		heights.insert(int(near.max.y));
		widths.insert(int(near.Size().x * 2));
	}
	EXPECT_GE(heights.size(), 3u);
	EXPECT_GE(widths.size(), 4u);
}

} // namespace
