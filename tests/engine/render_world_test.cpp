// The renderer in a large world: far from the origin, layers seen from afar, many things in one call.

#include "engine/core/random.h"
#include "engine/render/card/gl_context.h"
#include "engine/render/view/render_world.h"
#include "engine/render_picture.h"

namespace Torvella::Engine {

// The camera rides on the scooter, so its view of the dial is the same in every place. The picture
// taken at the origin is the measure, and each far one must equal it byte for byte, which leaves
// no room for even one trembling edge.
TEST_F(Pictures, WhatMovesWithTheCameraStandsStillFarFromTheOrigin) {
	camera->fieldOfView = 20;
	Node& scooter = Node::Create("Scooter");
	MeshRenderer& dial = Place(Mesh::Quad(), Flat({1, 1, 1}));
	dial.node().SetParent(&scooter);
	dial.node().SetLocalScale(0.1f);
	const auto picture = [&](Vec3 place) {
		scooter.SetPosition(place);
		dial.node().SetLocalPose({0.011f, 0.007f, 0.6f}, AngleAxis(20, Forward));
		// Around 4711 neighbouring floats lie about 0.0005 apart, so an offset of 0.0013 rounded
		// into a float position would shift the view. The exact pose keeps those digits until the
		// camera's own place is subtracted.
		camera->node().SetExactPose(scooter.ToExactWorld({0.0013f, 0.0021f, 0}), Quat(1, 0, 0, 0));
		Draw();
		return Graphics::ReadScreen();
	};
	const Bytes atHome = picture(Vec3(0));
	// The uneven steps make the coordinates round differently each time, so one lucky place can't
	// pass for all.
	for (const float step : {0.f, 0.37f, 1.11f, 1.93f}) EXPECT_EQ(picture({4711.3f + step, 312, -3903.7f}), atHome);
}

/// Paint 5 mm above a road, up to 150 m away.
TEST_F(Pictures, LayersKeepTheirOrderFromAfar) {
	const MaterialPtr road = Flat({1, 0, 0}), paint = Flat({0, 1, 0});
	paint->SetQueue(2450);
	const auto look = [&] {
		// Far over near is about 217,000, which leaves little depth precision to tell 5 mm apart
		// at a distance.
		camera->nearPlane = 0.03f, camera->farPlane = 6500;
		camera->node().SetPosition({0, 1.2f, 0});
		for (const auto& [material, height] : {std::pair(road, 0.f), std::pair(paint, 0.005f)}) {
			Node& strip = Place(Mesh::Plane(), material).node();
			strip.SetPosition({0, height, 75});
			strip.SetLocalScale({10, 1, 14});
		}
		Draw();
		int hidden = 0;
		// Samples climb the middle column from near the camera to just under the horizon at 0.5.
		// Red there means that the road shows through the paint.
		for (float y = 0.1f; y < 0.495f; y += 0.005f) hidden += At(0.5f, y).r > 100;
		return hidden;
	};
	EXPECT_EQ(look(), 0);
	// The wishes are set before Start, so that the renderer comes up with them. They outlive this
	// test and are put back at its end for the tests that follow.
	Gl::wantedApi = Gl::Api::Es;
	Gl::wantExtensions = false;
	ASSERT_TRUE(Graphics::Start(Graphics::Mode::Headless, Width, Height));
	EXPECT_EQ(look(), 0) << "where the depth buffer is coarse";
	Gl::wantedApi = Gl::Api::Desktop;
	Gl::wantExtensions = true;
}

TEST_F(Pictures, InstancedThingsShowWhateverTheyAre) {
	camera->clear = Camera::Clear::Sky;
	const auto at = [](float x, float mirror) { return Compose({x, 0, 0}, Quat(1, 0, 0, 0), {mirror, 1, 1}); };
	const MaterialPtr glass = Flat({1, 0, 0, 0.5f});
	glass->Set("_Surface", 1.f);
	Graphics::DrawInstanced(Mesh::Quad(), 0, glass, std::vector{at(-0.6f, 1)});
	// A negative scale turns the winding of the triangles round. Both kinds share one call here,
	// so which side faces the camera must be settled for each instance, or the mirrored one is
	// culled.
	Graphics::DrawInstanced(Mesh::Quad(), 0, Flat({0, 1, 0}), std::vector{at(0, 1), at(0.6f, -1)});
	Draw();
	// Both samples lie in the same column, the second above the glass, where there is plain sky. A
	// sky drawn after the glass would cover the red and make them alike.
	EXPECT_GT(At(0.35f, 0.5f).r, At(0.35f, 0.9f).r + 50) << "glass before the sky";
	EXPECT_GT(At(0.65f, 0.5f).g, 250) << "a mirrored one among others";
}

TEST_F(Pictures, WithoutACardWhatIsWhollyHiddenIsSeldomDrawn) {
	if (!Gl::Can().onProcessor) GTEST_SKIP() << "a graphics card draws everything";
	Quality::Current().hdr = false;
	Quality::Current().detailBias = 100; // the sphere keeps its triangles
	Node& wall = Place(Mesh::Quad(), Flat({1, 0, 0}), {0, 0, -1}).node();
	Place(Mesh::Sphere(), Flat({0, 1, 0})).node().SetLocalScale(0.3f);
	const auto drawsIn = [&](int frames) {
		int draws = 0;
		for (int i = 0; i < frames; ++i) {
			Draw();
			// The counts speak of one frame, so they are added up after each Draw.
			draws += Graphics::LastFrame().colourDraws;
		}
		return draws;
	};
	// The first frames go uncounted: the sphere has to be found hidden before it can be left out.
	drawsIn(8);
	EXPECT_EQ(drawsIn(8), 8 + 2) << "the wall always, the sphere behind it in every fourth frame";

	wall.SetPosition({2, 0, -1});
	drawsIn(4);
	EXPECT_GT(Middle().g, 250) << "back within four frames";
	EXPECT_EQ(drawsIn(8), 16);

	wall.SetPosition({0, 0, -1});
	drawsIn(8);
	// From the other side the wall stands behind the sphere. What was learnt from the old place
	// must not hide it for even one frame, so a single Draw has to show it.
	camera->node().SetPose({0, 0, 3}, Euler(0, 180, 0));
	drawsIn(1);
	EXPECT_GT(Middle().g, 250) << "at once from elsewhere";
}

/// Each has its own box, however many there are in a call: far lamps and shadow maps that don't reach it cost nothing.
TEST_F(Pictures, InstancedThingsAreSeenAndLitOneByOne) {
	const auto at = [](float x) { return Compose({x, 0, 0}, Quat(1, 0, 0, 0), Vec3(1)); };
	Graphics::DrawInstanced(Mesh::Cube(), 0, Flat({1, 1, 1}), std::vector{at(-50), at(0), at(50)});
	// Collect is called here without a Draw, so the queued instances are brought into the world by
	// hand.
	RenderWorld::Get().Update();

	Pass pass;
	// All planes are the same, so the test is x + 10 > 0: the cube at -50 falls out, those at 0
	// and 50 stay.
	std::fill(std::begin(pass.frustum.planes), std::end(pass.frustum.planes), Vec4(1, 0, 0, 10)); // x > -10
	// The box around x = 50 is at most 2 from the lamp at 48, and 4 < 25 sets its bit. The one
	// around 0 is over 40 away and gets none.
	pass.lampsOn = [](const Box& box, int) { return box.SquaredDistance({48, 0, 0}) < 25 ? 1u : 0u; };
	std::vector<Instance> seen;
	RenderWorld::Get().Collect(pass, seen);
	ASSERT_EQ(seen.size(), 2u);
	EXPECT_EQ(seen[0].lamps, 0u);
	EXPECT_EQ(seen[1].lamps, 1u);
}

} // namespace Torvella::Engine
