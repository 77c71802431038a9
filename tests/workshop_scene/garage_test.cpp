/*
 * Builds the garage and its stations without loading a scene, then checks that the spot found for
 * the engine stand has a clearance of at least 1.35 and lies less than 3.6 from the bench.
 */
#include <gtest/gtest.h>

#include "support/driver.h"
#include "visuals/room/garage_visuals.h"
#include "workshop_scene/free_spot.h"
#include "workshop_scene/stations.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Engine::Node;

TEST(Garage, GivesTheEngineStandRoomBesideTheBench) {
	Tests::Driver game("", {.pictures = false});
	GarageVisuals::Lift lift;
	ASSERT_TRUE(GarageVisuals::Build(nullptr, nullptr, lift));
	EXPECT_EQ(lift.axis, Engine::Forward);
	const Stations::Built stations = Stations::Build();

	// Both builds come first, because bench and stand are dereferenced without a check.
	const Node* bench = Node::FindActive("STATION_banco_morsa");
	const Node* stand = Node::FindActive("STATION_cavalletto_motore");
	const FreeSpot::Found spot =
		FreeSpot::FindFreeSpot({bench->Position(), lift.top, lift.axis, stand->Position(), stand});
	EXPECT_GE(spot.StandClearance, 1.35f) << spot.StandDiag;
	EXPECT_LT(glm::distance(spot.at, bench->Position()), 3.6f) << spot.StandDiag;
}
