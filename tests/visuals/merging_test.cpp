/*
 * Draws one scooter twice from the same camera, before and after its parts are merged, and asks
 * for nearly the same picture with under a quarter of the colour draws. The first picture and its
 * count must be taken before the merge, which changes the scooter itself.
 */
#include "visuals/scooter/merging.h"

#include <gtest/gtest.h>

#include "data/catalogue/database_manager.h"
#include "engine/render/camera.h"
#include "engine/render/environment.h"
#include "engine/render/graphics.h"
#include "engine/render/light.h"
#include "support/driver.h"
#include "visuals/scooter/vehicle_visual.h"

using namespace Torvella;
using namespace Torvella::Engine;

TEST(Merging, AScooterLooksTheSameInFewStrokes) {
	Tests::Driver game("", {.width = 320, .height = 240, .preset = 1});
	Camera& camera = Node::Create("MainCamera").Add<Camera>();
	camera.fieldOfView = 30;
	camera.node().SetPosition({2.5f, 1.2f, 2.8f});
	camera.node().LookAt({0, 0.45f, 0.6f});
	Node::Create("Sole").Add<Light>().type = Light::Type::Directional;
	DatabaseManager::EnsureLoaded();
	Node& scooter = VehicleVisual::CreateForRoad(*DatabaseManager::GetVehicle("allodola_ru3"), nullptr, nullptr).node();

	Quality::Current().detailBias = 1000; // the whole thins out otherwise than its parts do

	const auto look = [&] {
		game.Frames(1);
		Graphics::DrawFrame();
		return Graphics::ReadScreen();
	};
	const Bytes apart = look();
	const int draws = Graphics::LastFrame().colourDraws;
	MergeParts(scooter);
	const Bytes together = look();
	EXPECT_LT(Graphics::LastFrame().colourDraws, draws / 4);
	ASSERT_EQ(apart.size(), together.size());
	int different = 0;
	// A byte counts as different when it is off by more than 24 of 255. Of 300000 bytes fewer than
	// 600 may be.
	for (size_t i = 0; i < apart.size(); ++i) different += std::abs(apart[i] - together[i]) > 24;
	EXPECT_LT(different, int(apart.size() / 500));
}
