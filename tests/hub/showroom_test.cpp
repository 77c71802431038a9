/*
 * Runs the hub's showroom frame by frame and measures what comes of it: where the scooter falls on
 * the screen, whether the mirror's camera agrees with plain geometry, where the turning comes to
 * rest and what is left when one scooter replaces another. Each test makes its driver before it
 * asks for a showroom, and lets frames or seconds pass where a result needs time. The helper at
 * the top turns what is drawn into a box in viewport shares, to be compared with the lens's
 * rectangle.
 */
#include "hub/showroom/showroom.h"

#include <gtest/gtest.h>

#include "engine/core/scenes.h"
#include "engine/render/renderer.h"
#include "hub/showroom/room/room.h"
#include "hub/showroom/view/footprint.h"
#include "hub/showroom/view/lens.h"
#include "support/driver.h"
#include "support/gallery/showroom.h"
#include "visuals/scooter/vehicle_visual.h"

using namespace Torvella;
using namespace Torvella::AllodolaSim;
using namespace Torvella::Engine;

/// Of all that is drawn of the scooter, in shares of the screen.
static Box SeenOnScreen(const HubShowroom& showroom) {
	// Vertices 0, 17, 34 and so on stand for the whole mesh. A sample can make the box a little
	// too small, but never too large.
	constexpr size_t Every = 17; // of the vertices
	Box seen;
	for (const MeshRenderer* renderer : showroom.Allodola->node().AllBelow<MeshRenderer>(Node::Which::ActiveOnly)) {
		if (!renderer->Shown()) continue;
		const std::vector<Vec3>& vertices = renderer->GetMesh()->vertices;
		for (size_t i = 0; i < vertices.size(); i += Every)
			seen.Add(showroom.Cam->WorldToViewport(renderer->node().ToWorld(vertices[i])));
	}
	return seen;
}

TEST(Showroom, TheScooterStaysBesideTheMenuHoweverItIsTurned) {
	Tests::Driver game("", {.pictures = false});
	HubShowroom& showroom = Tests::ShowCareer(SaveData::CreateNew());
	// The first pair is spelled out because it gives the list its type; the bare braces after it
	// are converted to that.
	for (const auto& [width, height] : {std::pair{1280, 800}, {1024, 768}, {2340, 1080}}) {
		game.SetScreen(width, height);
		for (float yaw = 0; yaw < 360; yaw += 60) {
			showroom.TestSet(yaw, 1);
			game.Frames(2);
			const Box seen = SeenOnScreen(showroom);
			EXPECT_GT(seen.min.x, ShowroomLens::RectX0) << width << " " << yaw;
			EXPECT_LT(seen.max.x, ShowroomLens::RectX1) << width << " " << yaw;
			EXPECT_GT(seen.min.y, ShowroomLens::RectY0) << width << " " << yaw;
			EXPECT_LT(seen.max.y, ShowroomLens::RectY1) << width << " " << yaw;
			// A scooter that shrinks to a dot would pass the four limits above, so it must also
			// fill a good part of the height.
			EXPECT_GT(seen.Size().y, 0.3f) << "far away";
		}
	}
}

TEST(Showroom, TheFloorMirrorsWhatStandsOnIt) {
	Tests::Driver game("", {.preset = 2});
	const HubShowroom& showroom = Tests::ShowCareer(SaveData::CreateNew());
	game.Frames(2);
	ASSERT_TRUE(showroom.PlanarReflection());
	const Camera& below = *Node::FindActive("Telecamera_riflesso")->Get<Camera>();
	for (const Vec3 point : {Vec3(0.4f, 0.9f, 0.6f), Vec3(-0.6f, 0.3f, -0.7f), Vec3(2, 1.5f, -4)}) {
		// Mirroring about the floor's top keeps x and z: a point 0.9 above the floor has its image
		// 0.9 below it. The main camera must see that image where the mirror's camera sees the
		// point itself.
		const Vec3 image(point.x, 2 * ShowroomKit::TopY - point.y, point.z);
		const Vec3 wanted = showroom.Cam->WorldToViewport(image), seen = below.WorldToViewport(point);
		EXPECT_NEAR(1 - seen.x, wanted.x, 1e-4f); // the floor's shader exchanges left and right
		EXPECT_NEAR(seen.y, wanted.y, 1e-4f);
	}
	game.SetScreen(600, 400);
	game.Frames(1);
	// The screen is 3:2 here and the mirror's picture 16:9, so it must not take over the screen's
	// shape.
	EXPECT_EQ(below.PixelSize(), Vec2(256, 144));
}

TEST(Showroom, TheLowestQualityHasNoMirror) {
	Tests::Driver game("", {.preset = 1});
	const HubShowroom& showroom = Tests::ShowCareer(SaveData::CreateNew());
	EXPECT_TRUE(showroom.LowEnd());
	EXPECT_FALSE(showroom.PlanarReflection());
	EXPECT_FALSE(Node::FindActive("Riflesso_pavimento"));
}

TEST(Showroom, LeftAloneTheScooterComesBackToItsBestSide) {
	Tests::Driver game("", {.pictures = false});
	HubShowroom& showroom = Tests::ShowCareer(SaveData::CreateNew());
	// Home is the nearest whole turn, not always zero: from 200 it is 160 on to 360 but 200 back
	// to 0. The tie at 180 goes to 0, and turns below zero count likewise.
	for (const auto& [yaw, home] : {std::pair{200.f, 360.f}, {170, 0}, {180, 0}, {-200, -360}}) {
		showroom.TestSet(yaw, 1);
		showroom.TestRelease();
		game.Seconds(12);
		EXPECT_NEAR(showroom.UserYaw(), home, 0.5f) << yaw;
	}

	showroom.SetDragging(true);
	showroom.Rotate(30);
	const float held = showroom.UserYaw();
	game.Seconds(10);
	// Compared without tolerance, since nothing may move the yaw while it is held.
	EXPECT_EQ(showroom.UserYaw(), held) << "a finger holds it";
	showroom.SetDragging(false);
	game.Seconds(1);
	EXPECT_GT(showroom.UserYaw(), held + 10) << "it runs on";
	game.Seconds(16);
	// How far it runs on is left open, so whichever whole turn is nearest counts as home.
	EXPECT_NEAR(showroom.UserYaw(), 360 * std::round(showroom.UserYaw() / 360), 0.5f);
}

TEST(Showroom, AnotherScooterStandsWhereTheLastOneStood) {
	Tests::Driver game("", {.pictures = false});
	const SavePtr career = SaveData::CreateNew();
	HubShowroom& showroom = Tests::ShowCareer(career);
	showroom.TestSet(70, 1);
	game.Frames(1);
	const Quat turned = showroom.Pivot->Rotation();
	const Handle<VehicleVisual> first = showroom.Allodola;
	career->vehicles.front()->disassembly.removedParts = {"ALD_sella"};
	Tests::ShowCareer(career);

	// The handle of the first scooter must be empty by now: showing the changed career builds
	// another one instead of altering the old.
	EXPECT_FALSE(first);
	EXPECT_LT(Angle(showroom.Pivot->Rotation(), turned), 0.1f);
	Box tyres;
	for (const MeshRenderer* renderer : showroom.Allodola->node().AllBelow<MeshRenderer>())
		if (IsTyre(*renderer)) tyres.Add(renderer->MeshBounds());
	EXPECT_NEAR(tyres.min.y, ShowroomKit::TopY, 1e-3f);
	EXPECT_NEAR(showroom.GroundGap, 0, 1e-3f);
	EXPECT_EQ(showroom.Pivot->Child("Ombre_contatto")->Children().size(), 3u);

	showroom.RemoveVehicle();
	EXPECT_FALSE(showroom.Allodola);
	// Nothing is checked after these frames; they show that the showroom can go on running with no
	// scooter in it.
	game.Frames(2);
}
