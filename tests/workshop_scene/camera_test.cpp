/*
 * These tests drive the workshop camera rig, the sliding drawer and the free-spot search through a
 * Tests::Driver, which feeds input and lets frames or seconds pass. The rig is tried on a bare
 * scene with stations at known points, where the expected figures can be worked out, and in the
 * loaded workshop, where the room limits it. Each test makes its driver before its nodes, acts,
 * lets time pass where a movement needs it, and then reads positions and flags back.
 */
#include <gtest/gtest.h>

#include "engine/core/scenes.h"
#include "engine/input/devices.h"
#include "engine/render/camera.h"
#include "engine/render/renderer.h"
#include "support/driver.h"
#include "ui_input/kits/allodola_ui.h"
#include "workshop_scene/free_spot.h"
#include "workshop_scene/orbit_area.h"
#include "workshop_scene/slide_drawer.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using Engine::Node;
using Engine::Vec2;
using Engine::Vec3;

namespace {

// The default initialisers of game and rig run before the constructor body, so the driver exists
// when the camera node is made, and the rig exists when its stations are filled.
class StationCamera : public testing::Test {
protected:
	StationCamera() {
		for (int i = 0; i < WorkshopCameraRig::StationCount; ++i) {
			Node& anchor = Node::Create("Postazione");
			// Station i stands at (i, 1, 0), so index 2 is at (2, 1, 0).
			anchor.SetPosition({float(i), 1, 0});
			rig.stations.push_back(anchor);
		}
		// An empty slot stays in the list, so the indices after it don't shift. Key 4 must find
		// nothing here, and cycling must step over it.
		rig.stations[WorkshopCameraRig::Porting] = nullptr;
		Node& screen = Engine::Canvas::Create("Schermo", 10).node();
		// The drags below act through this area, and Scroll finds it by the name "Area".
		AllodolaUI::Panel(screen, "Area", {}, AllodolaUI::Clear).node().Add<OrbitTouchArea>();
		game.Frames(2);
	}

	Tests::Driver game{"", {.pictures = false}};
	WorkshopCameraRig& rig = Node::Create("MainCamera").Add<Engine::Camera>().node().Add<WorkshopCameraRig>();
};

} // namespace

TEST_F(StationCamera, GoesToStationsByKey) {
	// Key 3 is fed as pressed and not released here, and the later 5 must still win.
	Engine::Input::Feed::Key("3", true);
	game.Key("5");
	EXPECT_EQ(rig.StationName(), "Banco prova");
	game.Key("4"); // there is none
	EXPECT_EQ(rig.StationName(), "Banco prova");
	// Key 5 chose index 4. One step back passes the empty index 3 and ends at index 2, the station
	// whose position is read below.
	rig.CycleStation(-1);
	EXPECT_EQ(rig.StationName(), "Cavalletto motore");

	// The rig travels to a station over time, so the place and direction are checked only after it
	// has had time to arrive.
	game.Seconds(3);
	const Vec3 focus = rig.stations[2]->Position();
	EXPECT_NEAR(glm::distance(rig.node().Position(), focus), rig.distance, 1e-3f);
	EXPECT_LT(Engine::Angle(rig.node().ForwardAxis(), focus - rig.node().Position()), 0.1f);
}

TEST_F(StationCamera, FollowsMouseAndFingers) {
	const float yaw = rig.yaw, pitch = rig.pitch;
	// The drag is 100 across and 50 along y. At 0.2 per pixel that makes 20 of yaw and 10 of
	// pitch.
	game.Drag(Vec2(400, 400), Vec2(500, 350));
	EXPECT_NEAR(rig.yaw, yaw + 20, 4); // less what the drag needed to begin
	EXPECT_NEAR(rig.pitch, pitch + 10, 2);

	const float distance = rig.distance;
	game.Touch(1, {400, 400});
	game.Touch(2, {500, 400});
	// The fingers start 100 apart and end 300 apart, and spreading them must bring the camera to
	// less than half its distance.
	for (int x = 500; x <= 700; x += 20) game.Touch(2, {float(x), 400});
	EXPECT_LT(rig.distance, distance * 0.5f);
	game.Lift(2);
	// Both values are taken after the second finger is lifted. From then on the remaining finger
	// may only turn the camera, so the distance has to stay exactly equal.
	const float near = rig.distance, turned = rig.yaw;
	for (int x = 400; x <= 500; x += 20) game.Touch(1, {float(x), 400});
	EXPECT_EQ(rig.distance, near);
	EXPECT_GT(rig.yaw, turned + 10);

	// A scroll this large runs into the lower limit, which is why the result can be compared
	// exactly.
	game.Scroll("Area", 100);
	EXPECT_EQ(rig.distance, WorkshopCameraRig::MinDistance);
}

TEST(WorkshopCamera, StaysInTheRoomAndComesNearerAtOnce) {
	Tests::Driver game("Garage_Allodola_Workshop", {.pictures = false});
	auto& rig = *Engine::Scenes::First<WorkshopCameraRig>();
	// Without an override the rig looks at the chosen station, so distances can be measured from
	// that station's position.
	rig.focusOverride = nullptr;
	rig.station = WorkshopCameraRig::Lift;
	rig.distance = WorkshopCameraRig::MaxDistance;
	// The greatest distance with a steep pitch asks for a high viewpoint, so the height check
	// below tests the room's limit.
	rig.pitch = 75;
	rig.ApplyNow();
	const Vec3 focus = rig.stations[WorkshopCameraRig::Lift]->Position();
	// This is the distance really reached, which the room may make shorter than rig.distance.
	// Zooming must shorten this one by more than 1% at once, without first using up the hidden
	// difference.
	const float seenFrom = glm::distance(rig.node().Position(), focus);
	EXPECT_LT(rig.node().Position().y, 3.3f) << "above the lamps";
	rig.Zoom(10);
	rig.ApplyNow();
	EXPECT_LT(glm::distance(rig.node().Position(), focus), 0.99f * seenFrom);
}

TEST(SlidingDrawer, HidesAndComesBackByItsHandle) {
	Tests::Driver game("", {.pictures = false});
	Node& screen = Engine::Canvas::Create("Schermo", 10).node();
	Node& panel = AllodolaUI::Panel(screen, "Pannello", {0.5f, 0.2f, 1, 0.8f}, AllodolaUI::PanelBg).node();
	Engine::Button& handle = AllodolaUI::Button(screen, "Linguetta", "Apri", {0, 0, 0.2f, 0.2f});
	SlideDrawer& drawer = SlideDrawer::Add(panel, {900, 0}, true, &handle);
	const Vec2 shown = panel.Get<Engine::UiTransform>()->Position();

	// No frame runs before the checks, so with true as second argument the panel must be gone
	// immediately and its handle there instead.
	drawer.Set(false, true);
	EXPECT_FALSE(panel.Active());
	EXPECT_TRUE(handle.node().Active());
	game.Click("Apri");
	EXPECT_TRUE(panel.Active());
	// The panel is active from the start of its way back but settles only on arrival, for which
	// 0.3 s must be enough.
	EXPECT_FALSE(drawer.Settled());
	game.Seconds(0.3);
	EXPECT_TRUE(drawer.Settled());
	EXPECT_EQ(panel.Get<Engine::UiTransform>()->Position(), shown);
	EXPECT_FALSE(handle.node().Active());
	drawer.Toggle();
	game.Seconds(0.3);
	EXPECT_FALSE(panel.Active());
}

TEST(FreeSpot, KeepsAwayFromThingsButNotFromLamps) {
	Tests::Driver game("", {.pictures = false});
	// The cube has sides of 1, so the scale is the full size. The floor, centred at -0.1 and 0.2
	// thick, has its top at height 0.
	const auto box = [](Vec3 centre, Vec3 size) -> Node& {
		Node& node = Engine::MeshRenderer::Create("Cosa", nullptr, Engine::Mesh::Cube(), {}).node();
		node.SetPosition(centre);
		node.SetLocalScale(size);
		return node;
	};
	Node& floor = box({0, -0.1f, 0}, {8, 0.2f, 8});
	// It hangs straight above the wished spot, from 2.9 to 3.1, and must not push the result away.
	box({2, 3, 2}, {1, 0.2f, 1}); // a lamp
	Node& bench = box({2, 0.5f, 2}, {1, 1, 1});
	const FreeSpot::Wish wish{
		.near = {2, 0, 2}, .liftTop = {-2, 0.1f, -2}, .liftAxis = Engine::Forward, .fallback = {9, 0, 9}};
	const FreeSpot::Found beside = FreeSpot::FindFreeSpot(wish);
	EXPECT_GE(beside.StandClearance, 1.39f);
	EXPECT_LT(glm::distance(beside.at, wish.near), 2.4f);
	// Only the 12 characters with the obstacle count are compared, because the rest of the text
	// may vary.
	EXPECT_EQ(beside.StandDiag.substr(0, 12), "2 ostacoli, ");

	// The lamp is still overhead, yet with the bench gone the spot found must be almost the wished
	// one.
	bench.Destroy();
	EXPECT_LT(glm::distance(FreeSpot::FindFreeSpot(wish).at, wish.near), 0.2f);

	// The floor now reaches only from -0.5 to 0.5 in x, too narrow to stand on. The search then
	// returns the fallback unchanged with a clearance of 0, which is how a caller can tell.
	floor.SetLocalScale({1, 0.2f, 8});
	const FreeSpot::Found narrow = FreeSpot::FindFreeSpot(wish);
	EXPECT_EQ(narrow.at, wish.fallback);
	EXPECT_EQ(narrow.StandClearance, 0);
}
