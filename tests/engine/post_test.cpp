/*
 * Draws small scenes and compares their pixels to check post effects, smoothing, ambient
 * occlusion, reflections and the OpenGL ES path. PostTest adds a volume to the Pictures fixture
 * and turns the camera's effects on; MirrorTest builds a scene with a chrome ball on top of that.
 * A test changes a setting, draws again and compares with an earlier picture or a bound, so what
 * At returns belongs to the latest Draw. The last tests use Pictures directly and start without a
 * volume.
 */
#include "engine/render/card/gl_context.h"
#include "engine/render/effects.h"
#include "engine/render/light.h"
#include "engine/render/post_volume.h"
#include "engine/render/reflection_probe.h"
#include "engine/render_picture.h"
#include "support/gallery/materials.h"

namespace Torvella::Engine {

class PostTest : public Pictures {
protected:
	// The base comes first, since it resets the quality and creates the camera changed here. One
	// sample and no smoothing keep edges hard, so that a grey pixel can only come from what a test
	// turns on.
	void SetUp() override {
		Pictures::SetUp();
		Quality::Current().samples = 1;
		camera->postEffects = true;
		camera->smoothing = Camera::Smoothing::Off;
		volume = &AddVolume(0);
	}
	static PostVolume& AddVolume(float priority) {
		PostVolume& one = Node::Create("Volume").Add<PostVolume>();
		one.priority = priority;
		return one;
	}
	Pixel Drawn(float x = 0.5f, float y = 0.5f) {
		Draw();
		return At(x, y);
	}
	PostVolume* volume = nullptr;
};

TEST_F(PostTest, TheHighestPriorityWinsValueByValue) {
	volume->effects.contrast = 10;
	volume->effects.vignette = 0.2f;
	PostVolume& above = AddVolume(5);
	// Only the contrast is set here, so the vignette must still come from the volume below.
	above.effects.contrast = 30;
	EXPECT_EQ(PostEffects::At(Vec3(0)).contrast, 30);
	EXPECT_EQ(PostEffects::At(Vec3(0)).vignette, 0.2f);
	EXPECT_EQ(PostEffects::At(Vec3(0)).saturation, 0) << "set by nobody";

	above.node().SetPosition({10, 0, 0});
	above.boxSize = Vec3(2);
	above.blendDistance = 2;
	EXPECT_EQ(PostEffects::At({10.5f, 0, 0}).contrast, 30);
	// The box reaches from x = 9 to 11 and its border 2 further. At 8 half of the border is
	// crossed, so contrast is 10 + (30 - 10) / 2 = 20; at 6 the volume has no effect.
	EXPECT_NEAR(*PostEffects::At({8, 0, 0}).contrast, 20, 0.01f) << "half way into the box's border";
	EXPECT_EQ(PostEffects::At({6, 0, 0}).contrast, 10);
	above.node().SetActive(false);
	EXPECT_EQ(PostEffects::At({10, 0, 0}).contrast, 10);
}

TEST_F(PostTest, EffectsChangeColours) {
	Place(Mesh::Quad(), Flat({0.5f, 0.4f, 0.3f}));
	const Pixel plain = Drawn();
	EXPECT_NEAR(plain.r, 128, 2) << "without effects colours stay as they are";
	EXPECT_NEAR(plain.b, 77, 2);
	const auto with = [&](auto PostEffects::*field, auto value) {
		// Clearing the effects first measures each one alone. The last one set stays in the volume
		// after the call.
		volume->effects = {};
		volume->effects.*field = value;
		return Drawn();
	};
	// Exposure counts in doublings of light, not of screen values: 0.5 on the screen is 0.214 as
	// light, doubled 0.428, which is about 175 on the screen.
	EXPECT_NEAR(with(&PostEffects::exposure, 1.f).r, 176, 3) << "twice the light";
	const Pixel grey = with(&PostEffects::saturation, -100.f);
	EXPECT_NEAR(grey.r, grey.b, 2);
	const Pixel warm = with(&PostEffects::temperature, 50.f);
	EXPECT_GT(warm.r - warm.b, plain.r - plain.b + 10);
	EXPECT_LT(with(&PostEffects::filter, Colour{1, 1, 0}).b, 10);
	EXPECT_GT(with(&PostEffects::lift, Vec4(1, 1, 1.4f, 0)).b, plain.b + 15);
	EXPECT_GT(with(&PostEffects::gain, Vec4(1.2f, 1, 1, 0)).r, plain.r + 15);
	EXPECT_LT(with(&PostEffects::vignette, 0.5f).r, plain.r + 3);
	camera->node().SetPosition({0, 0, -0.5f}); // the quad fills the picture
	// The vignette of the last call is still set. Its effect is compared between corner and
	// middle, hence the camera moved close enough for the quad to cover both.
	Draw();
	EXPECT_LT(At(0.02f, 0.02f).r, Middle().r - 30) << "vignette";
}

TEST_F(PostTest, WhatIsTooBrightGlowsAndKeepsItsColour) {
	Place(Mesh::Quad(), Flat({4, 1.5f, 0.2f})).node().SetLocalScale(0.4f);
	const Pixel hot = Drawn();
	EXPECT_GT(hot.r, hot.b + 40) << "rolled off, not cut to white";
	// This point lies beside the quad, so what it gains later is glow and not the quad itself.
	const int around = At(0.36f, 0.5f).r;
	volume->effects.bloomIntensity = 1;
	EXPECT_GT(Drawn(0.36f, 0.5f).r, around + 20);
	EXPECT_GT(At(0.36f, 0.5f).r, At(0.1f, 0.5f).r) << "less farther away";
	// The quad's strongest channel is 4, far below this threshold, so the glow has to vanish
	// again.
	volume->effects.bloomThreshold = 50;
	EXPECT_LT(Drawn(0.36f, 0.5f).r, around + 3);
}

TEST_F(PostTest, DistantThingsGetOutOfFocus) {
	const MaterialPtr white = Flat({1, 1, 1});
	Place(Mesh::Quad(), white, {-1.5f, 0, 0});
	// It is 100 from the camera instead of 3, which is 33 times as far. Scaled by 33 and moved to
	// 50 / 100 = 0.5 to the side, it mirrors the near quad at -1.5 / 3.
	Place(Mesh::Quad(), white, {50, 0, 97}).node().SetLocalScale(33); // looks as large
	const auto greys = [&](float from, float to) {
		Draw();
		int count = 0;
		// Walks along the middle row and counts red values from 39 to 217, which are neither black
		// nor white and so belong to a soft edge.
		for (float x = from; x < to; x += 1.f / Width) count += std::abs(At(x, 0.5f).r - 128) < 90;
		return count;
	};
	EXPECT_EQ(greys(0, 1), 0);
	volume->effects.depthOfField = true;
	volume->effects.focusRadius = 8;
	EXPECT_GT(greys(0.5f, 1), 2 * greys(0, 0.5f));
}

TEST_F(PostTest, EdgesAreSmoothed) {
	Place(Mesh::Quad(), Flat({1, 1, 1})).node().SetLocalEuler({0, 0, 8});
	const auto greys = [&] {
		Draw();
		int count = 0;
		// Steps of four visit the red channel of each pixel in the whole picture.
		for (size_t i = 0; i < picture.size(); i += 4) count += std::abs(picture[i] - 128) < 100;
		return count;
	};
	EXPECT_EQ(greys(), 0);
	for (const auto how : {Camera::Smoothing::Fast, Camera::Smoothing::Fine}) {
		camera->smoothing = how;
		EXPECT_GT(greys(), 60);
	}
	camera->smoothing = Camera::Smoothing::Off;
	Quality::Current().samples = 4;
	EXPECT_GT(greys(), 60) << "quality changes while the game runs";
}

TEST_F(PostTest, CornersLoseAmbientLightOnly) {
	const MaterialPtr white = Material::Create("White", {0.8f, 0.8f, 0.8f}, 0, 0);
	Place(Mesh::Cube(), white, {0, 0.5f, 0.5f});
	Place(Mesh::Plane(), white);
	camera->node().SetPose({0, 1.5f, -2}, Euler(40, 0, 0));
	Environment::Current().SetAmbient({0.6f, 0.6f, 0.6f});
	Environment::Current().reflectionIntensity = 0;
	// The cube's front stands at z = 0 on the floor, so this is a spot of floor just before the
	// edge where they meet.
	const Vec3 corner = camera->WorldToViewport({0, 0, -0.03f});
	// Returns by how much occlusion darkens that spot. It draws twice and leaves occlusion
	// switched on.
	const auto darkened = [&] {
		Quality::Current().ambientOcclusion = false;
		const int open = Drawn(corner.x, corner.y).r;
		Quality::Current().ambientOcclusion = true;
		return open - Drawn(corner.x, corner.y).r;
	};
	for (const int samples : {1, 4}) {
		Quality::Current().samples = samples;
		EXPECT_GT(darkened(), 15);
	}
	Environment::Current().SetAmbient({0, 0, 0});
	Light& sun = Node::Create("Sun").Add<Light>();
	sun.type = Light::Type::Directional;
	sun.node().SetLocalEuler({60, 0, 0});
	sun.intensity = 0.5f;
	sun.shadows = true; // it finds its own corners
	// With ambient light at zero the sun alone is left, and occlusion must not take anything from
	// it, not even by rounding.
	EXPECT_EQ(darkened(), 0);
}

// Reflections

class MirrorTest : public PostTest {
protected:
	/// A chrome ball between a red wall to the left and a blue one to the right, in the dark.
	void SetUp() override {
		PostTest::SetUp();
		Environment::Current().SetAmbient({0, 0, 0});
		ball = &Place(Mesh::Sphere(), Material::Create("Chrome", {1, 1, 1}, 1, 1));
		Place(Mesh::Cube(), Flat({1, 0, 0}), {-5, 0, 0}).node().SetLocalScale({0.1f, 9, 9});
		Place(Mesh::Cube(), Flat({0, 0, 1}), {5, 0, 0}).node().SetLocalScale({0.1f, 9, 9});
		probe = &Node::Create("Probe").Add<ReflectionProbe>();
		probe->clearColour = Colour{0, 0, 0};
	}
	bool MirrorsBothWalls() {
		Draw();
		// Both points lie on the ball, left and right of its middle, where its surface turns
		// towards the two walls.
		const Pixel left = At(0.425f, 0.5f), right = At(0.575f, 0.5f);
		return left.r > 100 && left.b < 50 && right.b > 100 && right.r < 50;
	}
	MeshRenderer* ball = nullptr;
	ReflectionProbe* probe = nullptr;
};

TEST_F(MirrorTest, AProbeShowsWhatIsAround) {
	// Nothing has been taken by the probe yet, so the chrome stays dark.
	EXPECT_FALSE(MirrorsBothWalls());
	// Probe and ball share one place. Clearing bit 3 of the mask and moving the ball to layer 3
	// keeps the ball out of the probe's picture.
	probe->layers = ~(1u << 3); // a ball does not see itself
	ball->node().layer = 3;
	probe->Render();
	EXPECT_TRUE(MirrorsBothWalls());
	EXPECT_TRUE(Gl::Restart());
	// Render is not called again here: the probe has to renew its picture by itself after the
	// context was replaced.
	EXPECT_TRUE(MirrorsBothWalls()) << "taken again in another context";
	Quality::Current().reflectionProbes = false;
	EXPECT_FALSE(MirrorsBothWalls());
	Quality::Current().reflectionProbes = true;
	EXPECT_TRUE(MirrorsBothWalls());
	probe->intensity = 0;
	EXPECT_FALSE(MirrorsBothWalls());
	probe->intensity = 1;
	ball->node().SetPosition({0, 0, 20}); // outside its box
	// The camera follows the ball at the same distance of 3, so the same two points are compared.
	camera->node().SetPosition({0, 0, 17});
	EXPECT_FALSE(MirrorsBothWalls());
}

TEST_F(MirrorTest, ASpreadProbeTakesOneSideAFrame) {
	ball->node().SetActive(false);
	probe->spread = true;
	probe->Render();
	// A cube has six sides and one is taken per frame, so after five frames the probe must not be
	// ready and after the sixth it must be.
	for (int i = 0; i < 5; ++i) Draw();
	EXPECT_FALSE(probe->Ready());
	Draw();
	EXPECT_TRUE(probe->Ready());
}

TEST_F(MirrorTest, AFloorMirrorsWhatASecondCameraSees) {
	const ShaderPtr shader = Shader::Load("Shaders/TV_PlanarReflection");
	ASSERT_TRUE(shader);
	ball->node().SetActive(false);
	camera->node().SetPose({0, 1, -4}, Euler(8, 0, 0));
	Camera& below = Node::Create("Below").Add<Camera>();
	// The settings are copied first, so that the order, layers and effects set below are not
	// overwritten.
	below.CopySettings(*camera);
	below.order = -10;
	// Leaves out layer 1, which the floor is put on further down. From below the floor would
	// otherwise stand between this camera and the cube.
	below.layers = ~2u;
	below.postEffects = false;
	const Vec3 forward = camera->node().ForwardAxis(), up = camera->node().UpAxis();
	// The camera is mirrored at the plane y = 0: its height and the y of both axes change sign.
	below.node().SetPose({0, -1, -4}, LookRotation({forward.x, -forward.y, forward.z}, {up.x, -up.y, up.z}));
	below.target = Texture::CreateTarget("Mirror", Width, Height, {false, 1, true});
	auto polish = std::make_shared<Material>(shader);
	polish->Set("_ReflectionTex", below.target);
	polish->Set("_F0", 1.f);
	polish->Set("_Blur", 0.f);
	Place(Mesh::Plane(), polish).node().layer = 1;
	Place(Mesh::Cube(), Flat({0, 1, 0}), {1, 0.7f, 0}).node().SetLocalScale(0.4f);

	// The cube's centre is at y = 0.7, so its mirror image is at -0.7. The second point has the
	// same height on the side without a cube and must stay dark.
	const Vec3 there = camera->WorldToViewport({1, -0.7f, 0}), other = camera->WorldToViewport({-1, -0.7f, 0});
	EXPECT_GT(Drawn(there.x, there.y).g, 200) << "as far below the floor as the cube stands above it";
	EXPECT_LT(At(other.x, other.y).g, 50);
}

TEST_F(Pictures, NothingSparklesWhileTheCameraCreeps) {
	camera->node().Destroy();
	Tests::FillMaterialsGallery();
	Graphics::SetHeadlessSize(640, 360);
	// A sparkle is a pixel that is far brighter or darker than both before and after.
	Bytes before, now;
	int sparkles = 0;
	for (int frame = 0; frame < 8; ++frame) {
		Camera::Main()->node().RotateAbout({}, Up, 0.02f); // a fifth of a pixel at the far side
		Draw();
		for (size_t i = 1; i < before.size(); i += 4)
			sparkles += now[i] > std::max(before[i], picture[i]) + 40 || now[i] < std::min(before[i], picture[i]) - 40;
		// Shifts the pictures by one. The first two rounds only fill the buffers, so the eight
		// frames give six comparisons, each of a middle picture with its neighbours.
		before = std::exchange(now, picture);
	}
	EXPECT_LT(sparkles, 40) << "in six pictures of 230,000 pixels";
}

TEST_F(Pictures, GlassIsClearFromTheFrontAndClosesTowardsItsEdge) {
	// Without reflected light, whatever the glass reflects instead of letting through is missing
	// from the white background and shows as darker.
	Environment::Current().reflectionIntensity = 0;
	camera->clearColour = {1, 1, 1};
	const MaterialPtr glass = Material::Create("Glass", {0, 0, 0, 0.05f}, 0, 1);
	glass->Set("_Surface", 1.f);
	Node& pane = Place(Mesh::Quad(), glass).node();
	Draw();
	EXPECT_GT(Middle().g, 240);
	pane.SetLocalEuler({0, 80, 0});
	Draw();
	EXPECT_LT(Middle().g, 190);
}

// The phone's OpenGL

TEST_F(Pictures, TheGalleryLooksTheSameOnAPhone) {
	camera->node().Destroy();
	Tests::FillMaterialsGallery();
	PostEffects& effects = Node::Create("Volume").Add<PostVolume>().effects;
	effects.toneMapping = PostEffects::ToneMapping::Aces;
	effects.bloomIntensity = effects.vignette = 0.3f;
	effects.depthOfField = true;
	Quality::Current().ambientOcclusion = true;
	Draw();
	const Bytes desktop = picture;
	Gl::wantedApi = Gl::Api::Es;
	const bool there = Gl::Restart();
	// Set back before the assertions, because a failing one leaves the test at once and the next
	// tests would start with ES.
	Gl::wantedApi = Gl::Api::Desktop;
	ASSERT_TRUE(there);
	ASSERT_TRUE(Gl::Can().es);
	Draw();
	int differ = 0, brightest = 0;
	for (size_t i = 0; i < picture.size(); ++i) {
		differ += std::abs(picture[i] - desktop[i]) > 2;
		// Alpha is skipped, as it could be high in a black picture. The brightest value guards
		// against two black pictures that agree.
		if (i % 4 != 3) brightest = std::max<int>(brightest, picture[i]);
	}
	EXPECT_LT(differ, 20) << "no more than rounding, in a few places across an edge";
	EXPECT_GT(brightest, 200);
}

} // namespace Torvella::Engine
