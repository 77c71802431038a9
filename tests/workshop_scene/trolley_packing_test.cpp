/*
 * Checks PackTrolley, which lays boxes out on the trolley's shelves and trays, against numbers
 * worked out by hand. The places come back in the order of the sizes given, whatever order the
 * parts are packed in.
 */
#include "workshop_scene/engine_stand/trolley_packing.h"

#include <gtest/gtest.h>

using namespace Torvella::AllodolaSim;
using Torvella::Engine::Vec3;

TEST(TrolleyPacking, AnEmptyTrolleyIsTheNarrowestOne) {
	const TrolleyLayout layout = PackTrolley({});
	EXPECT_FLOAT_EQ(layout.width, 1.6f);
	EXPECT_TRUE(layout.trays.empty());
}

TEST(TrolleyPacking, LargePartsGoFirstAndSmallOnesShareATray) {
	const std::vector<Vec3> sizes{
		{0.02f, 0.01f, 0.02f}, {0.3f, 0.2f, 0.2f}, {0.01f, 0.01f, 0.01f}, {0.035f, 0.01f, 0.02f}};
	const TrolleyLayout layout = PackTrolley(sizes);
	const auto& [nut, cylinder, washer, pin] =
		std::tie(layout.places[0], layout.places[1], layout.places[2], layout.places[3]);
	EXPECT_NEAR(cylinder.centre.x, -0.68f + 0.15f, 1e-5f);
	// Shelf height, the 0.006 that parts rest above it, and half the part's own height: 0.966.
	EXPECT_NEAR(cylinder.centre.y, 0.86f + 0.006f + 0.1f, 1e-5f);
	EXPECT_NEAR(cylinder.centre.z, -0.29f + 0.1f, 1e-5f);
	EXPECT_FLOAT_EQ(pin.centre.z, -0.29f + 0.01f) << "a part of 35 mm is not small: it lies beside the cylinder";
	EXPECT_NEAR(nut.centre.z, -0.29f + 0.2f + 0.024f + 0.01f, 1e-5f) << "small parts begin a row of their own";
	ASSERT_EQ(layout.trays.size(), 1u);
	// The height is taken from the tray itself, so only the footprint is tested.
	EXPECT_TRUE(layout.trays[0].Contains({washer.centre.x, layout.trays[0].min.y, washer.centre.z}));
	EXPECT_EQ(layout.overflow, 0);
}

TEST(TrolleyPacking, GrowsUntilAllFitAndStacksWhatNeverDoes) {
	struct Case {
		int parts; // of 30 × 20 cm: two rows a shelf
		float width;
		int overflow;
	};
	// 4 to a row of 1.36 m, 5 to one of 1.56 m, 11 to the longest, 3.56 m.
	for (const Case& c : {Case{16, 1.6f, 0}, Case{17, 1.8f, 0}, Case{44, 3.8f, 0}, Case{47, 3.6f, 3}}) {
		// Two shelves of two rows take 16 parts at 4 to a row. The 17th forces the next width,
		// with 5 to a row and room for 20. At 11 to a row 44 fit, which leaves 3 of 47 over.
		const std::vector<Vec3> sizes(size_t(c.parts), Vec3{0.3f, 0.1f, 0.2f});
		const TrolleyLayout layout = PackTrolley(sizes);
		EXPECT_NEAR(layout.width, c.width, 1e-5f) << c.parts;
		EXPECT_EQ(layout.overflow, c.overflow) << c.parts;
		EXPECT_EQ(layout.places.back().fits, c.overflow == 0);
	}
}
