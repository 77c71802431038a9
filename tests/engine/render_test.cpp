/*
 * Draws small scenes and checks single pixels, counts of draws and log lines for the renderer as a
 * whole: materials, culling, batching, light and shadows, cameras, overlays, particles, shaders
 * from files and broken input. Most tests place meshes through the Pictures fixture, draw, and
 * compare with values worked out by hand. LightTest adds a floor, a plate and a lamp, and
 * ShaderTest points the resources at a temporary folder. Settings that belong to the whole
 * process, such as the wanted OpenGL API, are put back by the tests that change them.
 */
#include "engine/core/clock.h"
#include "engine/core/random.h"
#include "engine/core/resources.h"
#include "engine/core/scenes.h"
#include "engine/render/card/gl_context.h"
#include "engine/render/draw_list.h"
#include "engine/render/effects.h"
#include "engine/render/light.h"
#include "engine/render_picture.h"

namespace Torvella::Engine {

MATCHER_P(IsNearly, colour, "") {
	// Two steps per channel leave room for rounding on the way from screen values to light and
	// back.
	return std::abs(arg.r - colour.r) <= 2 && std::abs(arg.g - colour.g) <= 2 && std::abs(arg.b - colour.b) <= 2;
}

TEST_F(Pictures, UnlitColoursAndTexturesAreSeenAsGiven) {
	Place(Mesh::Quad(), Flat({0.2f, 0.5f, 0.6f}), {-0.6f, 0, 0});
	const MaterialPtr textured = Flat({1, 1, 1});
	Texture::Options options;
	// Without blending between the two rows, a point just above or below the middle shows one
	// row's exact colour.
	options.filter = Texture::Filter::Point;
	textured->Set("_BaseMap", Texture::Create("Two rows", 1, 2, Bytes{10, 20, 30, 255, 60, 130, 170, 255}, options));
	Place(Mesh::Quad(), textured, {0.6f, 0, 0});
	Draw();
	EXPECT_THAT(At(0.35f, 0.5f), IsNearly(Pixel{51, 128, 153}));
	EXPECT_THAT(At(0.65f, 0.45f), IsNearly(Pixel{10, 20, 30})) << "row 0 is the lowest";
	EXPECT_THAT(At(0.65f, 0.55f), IsNearly(Pixel{60, 130, 170}));
	EXPECT_THAT(At(0.05f, 0.05f), IsNearly(Pixel{0, 0, 0}));
}

TEST_F(Pictures, OnlyTheFrontIsSeenUnlessBothSidesAreAskedFor) {
	const MaterialPtr white = Flat({1, 1, 1});
	Node& quad = Place(Mesh::Quad(), white).node();
	const auto isSeen = [&] {
		Draw();
		return Middle().r > 128;
	};
	EXPECT_TRUE(isSeen());
	quad.SetLocalEuler({0, 180, 0});
	EXPECT_FALSE(isSeen());
	white->Set("_Cull", 0.f);
	EXPECT_TRUE(isSeen());
	white->Set("_Cull", 2.f);
	quad.SetLocalEuler({0, 0, 0});
	// A negative scale turns the winding of the triangles around, so the renderer has to swap
	// which side it takes for the front.
	quad.SetLocalScale({-1, 1, 1});
	EXPECT_TRUE(isSeen()) << "a mirrored object keeps its front";
}

TEST_F(Pictures, EqualMeshesAndLooksAreDrawnTogetherWithTheirOwnColours) {
	const MaterialPtr shared = Flat({1, 1, 1}), other = Flat({0, 0, 1});
	for (int i = 0; i < 30; ++i) {
		MeshRenderer& renderer =
			Place(Mesh::Quad(), i % 3 ? shared : other, {i < 15 ? -0.6f : 0.6f, 0, 0.01f * float(i)});
		// Only numbers 0 and 15 get colours of their own. They are the nearest quads of the left
		// and right stack, at z = 0 and 0.15, so they are the ones seen.
		if (i % 15) continue;
		Overrides own;
		own.Set("_BaseColor", i ? Colour{0, 1, 0} : Colour{1, 0, 0});
		renderer.SetOverrides(own);
	}
	Draw();
	// Two materials and two overrides still make one draw, since they differ in colour alone. A
	// texture on one of them, set below, splits it into two.
	EXPECT_EQ(Graphics::LastFrame().colourDraws, 1);
	EXPECT_THAT(At(0.35f, 0.5f), IsNearly(Pixel{255, 0, 0}));
	EXPECT_THAT(At(0.65f, 0.5f), IsNearly(Pixel{0, 255, 0}));
	// An override belongs to its renderer and must not be written into the shared material.
	EXPECT_EQ(shared->GetColour("_BaseColor"), (Colour{1, 1, 1}));

	other->Set("_BaseMap", Texture::White());
	Draw();
	EXPECT_EQ(Graphics::LastFrame().colourDraws, 2);
}

TEST_F(Pictures, AFaceInOnePointOfItsNormalMapIsLitAsIfItHadNone) {
	const MeshPtr face = Mesh::Quad()->Copy("Face");
	// With one texture coordinate for all corners and no tangents, the directions of the normal
	// map cannot be worked out from the mesh. A map that points straight out must then change
	// nothing.
	std::fill(face->uv.begin(), face->uv.end(), Vec2(0.5f));
	std::fill(face->normals.begin(), face->normals.end(), Right);
	face->tangents.clear();
	face->Changed();
	Environment::Current().SetAmbient({0.5f, 0.5f, 0.5f});
	const MaterialPtr material = Material::Create("Plain", {0.5f, 0.5f, 0.5f}, 0, 0);
	Place(face, material);
	Draw();
	const Pixel plain = Middle();
	material->Set("_BumpMap", Texture::Create("Flat", 1, 1, Bytes{128, 128, 255, 255}, {.srgb = false}));
	Draw();
	EXPECT_THAT(Middle(), IsNearly(plain));
}

TEST_F(Pictures, WhatIsHiddenIsNotDrawn) {
	MeshRenderer& quad = Place(Mesh::Quad(), Flat({1, 1, 1}));
	const auto isSeen = [&] {
		Draw();
		return Middle().r > 128;
	};
	ASSERT_TRUE(isSeen());
	const Box whole = quad.Bounds();
	quad.forcedOff = true;
	EXPECT_FALSE(isSeen());
	// Being forced off empties the bounds of what is drawn, while the mesh's own bounds stay
	// available.
	EXPECT_TRUE(quad.Bounds().Empty());
	EXPECT_EQ(quad.MeshBounds().max, whole.max);
	quad.forcedOff = false;
	quad.node().SetActive(false);
	EXPECT_FALSE(isSeen());
	quad.node().SetActive(true);
	quad.node().layer = 7;
	camera->layers = ~(1u << 7);
	EXPECT_FALSE(isSeen());
	camera->layers = ~0u;
	EXPECT_TRUE(isSeen());
}

TEST_F(Pictures, AClippedSurfaceHasHolesAndABlendedOneLetsThrough) {
	Place(Mesh::Quad(), Flat({1, 0, 0}), {0, 0, 0.5f});
	const MaterialPtr front = Flat({0, 0, 1, 0.4f});
	Place(Mesh::Quad(), front);
	front->Enable("_ALPHATEST_ON");
	EXPECT_EQ(front->Queue(), 2450);
	Draw();
	// An alpha of 0.4 falls below the clip limit, so the whole front quad becomes a hole and the
	// red one behind shows.
	EXPECT_THAT(Middle(), IsNearly(Pixel{255, 0, 0}));
	front->Enable("_ALPHATEST_ON", false);
	front->Set("_Surface", 1.f);
	EXPECT_EQ(front->Queue(), 3000);
	Draw();
	// Blending works on light and not on screen values: 0.6 of red light is shown as 203 and 0.4
	// of blue as 170.
	EXPECT_THAT(Middle(), IsNearly(Pixel{203, 0, 170})) << "40 % of the light is blue";
}

TEST_F(Pictures, LeavesDoNotThinOutFromAfar) {
	constexpr int Side = 64, Leaf = 4; // pixels
	Engine::Random random(5);
	bool leaves[Side / Leaf][Side / Leaf];
	int count = 0;
	for (auto& row : leaves)
		for (bool& leaf : row) count += leaf = random.NextFloat() < 0.34f;
	Bytes pixels;
	// Fills cells of 4 × 4 pixels from the 16 × 16 table. Pixel 1000 is row 15, column 40, and
	// takes its alpha from leaves[3][10].
	for (int i = 0; i < Side * Side; ++i)
		pixels.insert(pixels.end(), {0, 255, 0, uint8_t(leaves[i / Side / Leaf][i % Side / Leaf] ? 255 : 0)});
	// The share of opaque texels, which the green part of the quad has to match at every size.
	const float share = float(count * Leaf * Leaf) / (Side * Side);

	const MaterialPtr spray = Flat({1, 1, 1});
	spray->Set("_BaseMap", Texture::Create("Fronda", Side, Side, pixels));
	spray->Set("_AlphaClip", 1.f);
	Place(Mesh::Quad(), spray).node().SetLocalScale(20); // fills the picture
	camera->orthographicSize = 10;
	for (const int size : {32, 8, 4}) { // of one spray on the screen, pixels
		// The quad is 120 pixels high, so size 4 repeats the texture 30 times and a leaf is a
		// quarter of a pixel wide. Averaged alpha against a fixed limit would then lose or gain
		// leaves.
		spray->SetTiling(Vec2(float(Height) / float(size)));
		Draw();
		float green = 0; // pixels; some are covered in part
		for (size_t i = 1; i < picture.size(); i += 4) green += float(picture[i]) / 255;
		// The view is 20 units high, like the quad, which therefore covers 120 × 120 of the 160 ×
		// 120 pixels.
		const float quad = float(Height * Height); // it is square
		EXPECT_NEAR(green / quad, share, 0.1f) << size;
	}
}

// Light

class LightTest : public Pictures {
protected:
	/// A white floor under a plate in the air, and a lamp straight above them.
	void SetUp() override {
		Pictures::SetUp();
		Environment::Current().SetAmbient({0, 0, 0});
		Environment::Current().reflectionIntensity = 0;
		camera->node().SetPose({0, 1, -1.5f}, Euler(34, 0, 0)); // looks under the plate
		// Placed before the plate, so that Scenes::First finds the floor in the tests that replace
		// it.
		Place(Mesh::Plane(), Material::Create("Floor", {1, 1, 1}, 0, 0));
		plate = &Place(Mesh::Cube(), Material::Create("Plate", {1, 1, 1}, 0, 0), {0, 2, 0});
		plate->node().SetLocalScale({1, 0.05f, 1});
		lamp = &Node::Create("Lamp").Add<Light>();
		lamp->node().SetPose({0, 4, 0}, Euler(90, 0, 0));
		lamp->shadows = true;
	}
	/// Brightness of the floor in the middle of the picture, 0..255.
	int Floor() {
		Draw();
		return Middle().r;
	}
	MeshRenderer* plate = nullptr;
	Light* lamp = nullptr;
};

TEST_F(LightTest, SunAndSpotsCastShadowsOfWhatMayCast) {
	for (const Light::Type type : {Light::Type::Directional, Light::Type::Spot}) {
		lamp->type = type;
		// A spot weakens with the square of the distance: 12 / 4² = 0.75 reaches the floor, while
		// a sun keeps its full 1.
		lamp->intensity = type == Light::Type::Spot ? 12 : 1;
		plate->castShadows = ShadowMode::Off;
		const int open = Floor();
		EXPECT_GT(open, 150);
		plate->castShadows = ShadowMode::On;
		EXPECT_LT(Floor(), 5);
		// The plate itself is not drawn now, yet its shadow has to stay.
		plate->castShadows = ShadowMode::ShadowsOnly;
		EXPECT_LT(Floor(), 5);
		lamp->shadowStrength = 0.5f;
		EXPECT_THAT(Floor(), testing::AllOf(testing::Gt(5), testing::Lt(open)));
		// Put back for the next type of lamp, whose first shadows are expected to be dark.
		lamp->shadowStrength = 1;
	}
}

TEST_F(LightTest, AShadowIsKeptWhileItsCasterTremblesButFollowsOneThatCreeps) {
	lamp->type = Light::Type::Spot;
	// Fills the shadow map with the plate at x = 0, the place from which the moves below are
	// measured.
	Draw();
	const auto drawsAt = [&](float x) {
		plate->node().SetLocalPosition({x, 2, 0});
		Draw();
		return Graphics::LastFrame().shadowDraws;
	};
	EXPECT_EQ(drawsAt(0.00008f), 0);
	EXPECT_EQ(drawsAt(0.00016f), 0);
	// Each step is the same 0.00008, so comparing with the frame before would never redraw the
	// shadow. It has to be compared with the place where it was last drawn, and 0.00024 from there
	// is enough.
	EXPECT_GT(drawsAt(0.00024f), 0);
}

TEST_F(LightTest, ASheetCastsFromItsFrontOrFromBothSides) {
	lamp->type = Light::Type::Directional;
	plate->SetMesh(Mesh::Plane());
	plate->node().SetLocalScale(0.1f);
	EXPECT_LT(Floor(), 5);
	plate->node().SetLocalEuler({180, 0, 0}); // its back to the lamp
	EXPECT_GT(Floor(), 150);
	plate->castShadows = ShadowMode::TwoSided;
	EXPECT_LT(Floor(), 5);
}

TEST_F(LightTest, FallOffWithTheSquareAndEndAtTheirRange) {
	lamp->type = Light::Type::Point;
	lamp->shadows = false;
	lamp->range = 100;
	// The lamp hangs 4 above the floor, so 4 / 4² = 0.25 arrives. The picture's middle is the
	// floor right under it.
	lamp->intensity = 0.25f * 16;
	const auto light = [](int display) { return std::pow(float(display) / 255, 2.2f); };
	EXPECT_NEAR(light(Floor()), 0.25f, 0.02f) << "colour × intensity / distance²";
	// Just less than the distance of 4, so nothing may reach the floor.
	lamp->range = 3.9f;
	EXPECT_EQ(Floor(), 0);
	lamp->range = 100;
	lamp->layers = 1u << 3;
	EXPECT_EQ(Floor(), 0) << "the floor is on another layer";
}

TEST_F(LightTest, ThirtyLampsReachOneFloor) {
	lamp->node().Destroy();
	for (int i = 0; i < 30; ++i) {
		Light& one = Node::Create("Lamp").Add<Light>();
		one.node().SetPosition({0, 2, 0});
		// From a height of 2 each lamp gives 4 × 0.5 / 30 / 2², which is 0.5 / 30, and the thirty
		// add up to 0.5. Lamps dropped beyond some limit would show as a darker floor.
		one.intensity = 4 * 0.5f / 30;
	}
	EXPECT_NEAR(std::pow(float(Floor()) / 255, 2.2f), 0.5f, 0.04f);
}

/// In which no point has a place in the shadow map.
TEST_F(LightTest, ASurfaceCrossesThePlaneAcrossALamp) {
	lamp->type = Light::Type::Spot;
	// The lamp looks along z, so the plane across it is z = 0. Points in that plane have a depth
	// of zero for the lamp, and dividing by it gives no place in the shadow map.
	lamp->node().SetPose({0, -1, 0}, Quat(1, 0, 0, 0));
	plate->node().Destroy();
	// This is the floor; the plate was destroyed just before.
	Scenes::First<MeshRenderer>()->node().Destroy();
	const auto slope = std::make_shared<Mesh>("Slope");
	// On this surface z equals y, so it crosses the lamp's plane at y = 0.
	slope->vertices = {{-1, -1, -1}, {-1, 1, 1}, {1, 1, 1}, {1, -1, -1}};
	slope->normals.assign(4, Up);
	slope->submeshes = {{0, 1, 2, 0, 2, 3}};
	slope->Changed();
	Place(slope, Material::Create("Slope", {1, 1, 1}, 0, 0));
	constexpr float Pixel = 1 / 64.f;
	camera->orthographicSize = Pixel * Height / 2;
	// Height is even, so the picture's middle falls between two rows. Half a pixel up puts the
	// centres of row 59 exactly at y = 0.
	camera->node().SetPose({0, Pixel / 2, -3}, Quat(1, 0, 0, 0)); // a row of pixels lies in the plane
	Draw();
	// Reads rows 57 to 61 around that line. They lie far to the side of the lamp's direction, so
	// any light there comes from a failed division.
	for (int y = -2; y <= 2; ++y) EXPECT_EQ(At(0.5f, 0.5f + float(y) / Height).r, 0);
}

TEST_F(LightTest, AgainstALowSunLeavesStayDarkAndAsphaltGlares) {
	lamp->type = Light::Type::Directional;
	// The sun stands 5 degrees high and shines towards the camera.
	lamp->node().SetLocalEuler({5, 180, 0});
	plate->node().Destroy();
	camera->node().SetPose({0, 0.3f, -1.5f}, Euler(4, 0, 0));
	const auto brightness = [&](float smoothness) {
		// The ground is black, so the brightness seen is what it mirrors and grows with the
		// smoothness.
		Scenes::First<MeshRenderer>()->SetMaterials({Material::Create("Ground", {0, 0, 0}, 0, smoothness)});
		return Floor();
	};
	EXPECT_LT(brightness(0.05f), 60);
	EXPECT_GT(brightness(0.3f), 200);
}

// Far away

TEST_F(Pictures, PaintFourMillimetresAboveARoadShowsFarFromTheOrigin) {
	// At coordinates near 4900 neighbouring floats are about 0.0005 apart, which is coarse beside
	// a gap of 0.004 between road and paint.
	const Vec3 here{4800, 60, -4900};
	const MaterialPtr road = Flat({0, 0, 0}), paint = Flat({1, 1, 1});
	Place(Mesh::Plane(), road, here).node().SetLocalScale({100, 1, 100});
	Place(Mesh::Plane(), paint, here + Vec3(0, 0.004f, 0)).node().SetLocalScale({100, 1, 100});
	camera->nearPlane = 0.03f;
	camera->farPlane = 6500;
	camera->node().SetPose(here + Vec3(0, 1.5f, 0), Euler(0.8f, 0, 0)); // the middle lies about 107 m away
	Draw();
	int dark = 0;
	// Looks at the lower half, where the ground is. One dark pixel means that the road came
	// through the paint.
	for (int x = 0; x < Width; ++x)
		for (int y = 0; y < Height / 2; ++y) dark += At(float(x) / Width, float(y) / Height).r < 250;
	EXPECT_EQ(dark, 0);
}

// Cameras

TEST_F(Pictures, PlacesOnTheScreenAndRaysAgree) {
	camera->node().SetPose({1, 2, -3}, Euler(10, 20, 5));
	// A point 4 in front of the camera, a little right of the middle and below it. Its screen z
	// has to be that same 4 with each kind of lens.
	const Vec3 point = camera->node().ToWorld({0.4f, -0.3f, 4});
	const auto check = [&](const char* lens) {
		SCOPED_TRACE(lens);
		const Vec3 screen = camera->WorldToScreen(point);
		EXPECT_NEAR(screen.z, 4, 1e-3f);
		EXPECT_LT(glm::length(camera->ScreenToWorld(screen) - point), 1e-3f);
		const Ray ray = camera->ScreenToRay(Vec2(screen));
		// The cross product is zero when the point lies on the line of the ray.
		EXPECT_LT(glm::length(glm::cross(ray.direction, point - ray.origin)), 1e-3f);
		return screen;
	};
	const Vec3 usual = check("perspective");
	EXPECT_GT(usual.x, Width / 2);
	EXPECT_LT(usual.y, Height / 2);
	EXPECT_LT(camera->WorldToScreen(camera->node().ToWorld({0, 0, -1})).z, 0) << "behind the camera";

	Mat4 shifted = camera->Projection();
	// This entry adds 0.32 of the depth to x, and dividing by depth leaves a shift of 0.32. The
	// screen is 2 wide in these units, so the picture moves by 0.16 of its width, or 25.6 pixels.
	shifted[2][0] += 0.32f; // the axis lies at 0.66 of the width
	camera->projection = shifted;
	EXPECT_NEAR(check("shifted").x, usual.x + 0.16f * Width, 0.01f);
	camera->projection.reset();
	camera->orthographicSize = 2;
	// A size of 2 is half the height, so 4 units fill 120 pixels and -0.3 lies 9 below the middle,
	// at 51.
	EXPECT_NEAR(check("orthographic").y, Height / 2 - 0.3f * Height / 4, 0.01f);
}

TEST_F(Pictures, ACameraDrawsIntoItsTargetOnRequest) {
	Place(Mesh::Quad(), Flat({0, 1, 0}));
	Camera& second = Node::Create("Second").Add<Camera>();
	second.CopySettings(*camera);
	// Keeps the camera out of ordinary frames, so its target stays empty until Render is called.
	second.automatic = false;
	second.clearColour = {0, 0, 0, 0};
	second.target = Texture::CreateTarget("Preview", 64, 64, {false, 4, false});
	second.node().SetPosition({0, 0, -3});
	EXPECT_EQ(second.target->Read()[3], 0);
	second.Render();
	const Bytes pixels = second.target->Read();
	ASSERT_EQ(pixels.size(), 64u * 64 * 4);
	// Column 32 of row 32, with four bytes for each pixel.
	const size_t middle = (32 * 64 + 32) * 4;
	EXPECT_EQ(Bytes(&pixels[middle], &pixels[middle] + 4), (Bytes{0, 255, 0, 255}));
	EXPECT_EQ(pixels[3], 0) << "nothing is there";

	// A picture of that picture has the same colours.
	const MaterialPtr copy = Flat({1, 1, 1});
	// The target is now read as a texture. If it were converted between light and screen values
	// once too often, colours between 0 and 1 would change.
	copy->Set("_BaseMap", second.target);
	Place(Mesh::Quad(), copy, {0, 0, -0.5f});
	Draw();
	EXPECT_THAT(Middle(), IsNearly(Pixel{0, 255, 0}));
}

// Over the picture

TEST_F(Pictures, OverlaysBlendAsSeenInTheirOrderAndClips) {
	DrawList below, above;
	const auto fill = [](DrawList& list, uint32_t colour, Vec4 clip, Colour tint) {
		// One triangle with sides of 400 covers the whole 160 × 120 picture, so the clip alone
		// decides where it shows.
		list.vertices = {{{0, 0}, {0, 0}, colour}, {{0, 400}, {0, 0}, colour}, {{400, 0}, {0, 0}, colour}};
		list.indices = {0, 1, 2};
		list.batches = {{nullptr, clip, tint, 0, 3}};
	};
	fill(below, DrawList::Pack({0.2f, 0.2f, 0.2f}), {0, 0, Width, Height}, {2, 1, 1});
	fill(above, DrawList::Pack({1, 1, 1, 0.5f}), {0, 0, Width / 2, Height}, {1, 1, 1});
	// Added in the wrong order on purpose: the lower number has to be drawn first.
	Overlays::Add(7, above);
	Overlays::Add(3, below);
	Draw();
	// Blending is done on screen values here: red is 51 × 2 = 102, and half white over it gives
	// 127.5 + 51 = 178. Green and blue are 127.5 + 25.5 = 153.
	EXPECT_THAT(At(0.25f, 0.5f), IsNearly(Pixel{178, 153, 153}));
	EXPECT_THAT(At(0.75f, 0.5f), IsNearly(Pixel{102, 51, 51}));
	Draw();
	EXPECT_THAT(At(0.25f, 0.5f), IsNearly(Pixel{0, 0, 0})) << "they last one frame";
}

TEST_F(Pictures, OverlaysKeepTheirColoursOnAPhoneWithoutExtensions) {
	DrawList list;
	list.vertices = {{{0, 0}, {0, 0}, ~0u}, {{0, 400}, {0, 0}, ~0u}, {{400, 0}, {0, 0}, ~0u}};
	list.indices = {0, 1, 2};
	const TexturePtr paint = Texture::Create("Paint", 1, 1, Bytes{200, 100, 30, 255});
	list.batches = {{paint, {0, 0, Width, Height}, {1, 1, 1}, 0, 3}};
	Gl::wantedApi = Gl::Api::Es;
	Gl::wantExtensions = false;
	const bool there = Gl::Restart();
	// Both wishes are put back before the assertion, which leaves the test when it fails.
	Gl::wantedApi = Gl::Api::Desktop;
	Gl::wantExtensions = true;
	ASSERT_TRUE(there);
	Place(Mesh::Quad(), Flat({1, 1, 1})).Materials()[0]->Set("_BaseMap", paint);
	Draw();
	// One texture is used in two ways: the material turns it into light and back, while the
	// overlay below has to show its bytes unchanged.
	EXPECT_THAT(Middle(), IsNearly(Pixel{200, 100, 30})) << "read as light";
	Overlays::Add(1, list);
	Draw();
	EXPECT_THAT(Middle(), IsNearly(Pixel{200, 100, 30})) << "read as seen";
}

TEST_F(Pictures, InstancedThingsLastOneFrame) {
	const std::vector<Mat4> places{Compose({-0.6f, 0, 0}, Quat(1, 0, 0, 0), Vec3(1)),
								   Compose({0.6f, 0, 0}, Quat(1, 0, 0, 0), Vec3(1))};
	Graphics::DrawInstanced(Mesh::Quad(), 0, Flat({1, 1, 1}), places);
	Draw();
	EXPECT_GT(At(0.35f, 0.5f).r, 250);
	EXPECT_GT(At(0.65f, 0.5f).r, 250);
	Draw();
	EXPECT_EQ(At(0.35f, 0.5f).r, 0);

	Graphics::DrawInstanced(Mesh::Quad(), 0, Flat({1, 1, 1}), places);
	// The frame runs without drawing and still has to drop the request, or requests would pile up
	// while nothing is drawn.
	Loop::Frame(1 / 60.0, false); // also when nobody draws it
	Draw();
	EXPECT_EQ(At(0.35f, 0.5f).r, 0);
}

TEST_F(Pictures, ParticlesLinesAndTextShow) {
	ParticleEmitter& smoke = Node::Create("Smoke").Add<ParticleEmitter>();
	smoke.rate = 100;
	smoke.startSpeed = 0;
	smoke.startSize = smoke.endSize = 1;
	for (int i = 0; i < 30; ++i) Loop::Frame(1 / 60.0, false);
	// Thirty frames are half a second, so a rate of 100 gives 50, with one to spare for rounding.
	EXPECT_NEAR(smoke.LiveCount(), 50, 1);
	Draw();
	EXPECT_GT(Middle().r, 200);
	smoke.rate = 0;
	// Just over one second, in which the youngest particle has to die as well.
	for (int i = 0; i < 61; ++i) Loop::Frame(1 / 60.0, false);
	EXPECT_EQ(smoke.LiveCount(), 0);

	LineRenderer& line = Node::Create("Line").Add<LineRenderer>();
	line.points = {{-1, 0, 0}, {1, 0, 0}};
	line.width = 0.3f;
	line.colour = {1, 0, 0};
	Draw();
	EXPECT_THAT(Middle(), IsNearly(Pixel{255, 0, 0}));
	line.node().Destroy();

	TextMesh& text = Node::Create("Text").Add<TextMesh>();
	text.text = "HHHH\nHHHH";
	text.fontSize = 10;
	text.anchor = TextAnchor::MiddleCentre;
	const Box bounds = text.MeshBounds();
	EXPECT_NEAR(bounds.Centre().x, 0, 0.1f);
	EXPECT_NEAR(bounds.Size().y, 1.2f + 0.73f, 0.1f) << "a line of 1.2 em and a capital";
	Draw();
	int bright = 0;
	// This row crosses the upper line of letters, and their strokes have to fill more than a tenth
	// of it.
	for (int x = 0; x < Width; ++x) bright += At(float(x) / Width, 0.65f).r > 200;
	EXPECT_GT(bright, Width / 10);
}

// Shaders by path

class ShaderTest : public Pictures {
protected:
	void SetUp() override {
		Pictures::SetUp();
		// The process id keeps test processes that run side by side out of each other's folder.
		folder = std::filesystem::temp_directory_path() / ("shaders_" + std::to_string(getpid()));
		std::filesystem::create_directories(folder);
		// The usual shaders are copied, since they too are looked up in the folder set below.
		std::filesystem::copy(Resources::Folder() / "Shaders", folder / "Shaders",
							  std::filesystem::copy_options::recursive);
		usual = Resources::Folder();
		Resources::SetFolder(folder);
	}
	void TearDown() override {
		// The usual folder is set again before the copy is deleted, so that nothing is looked up
		// in a missing folder.
		Resources::SetFolder(usual);
		std::filesystem::remove_all(folder);
		Pictures::TearDown();
	}
	ShaderPtr Write(const char* name, std::string_view text) {
		Files::WriteWhole(folder / "Shaders" / (std::string(name) + ".glsl"), text);
		return Resources::Load<Shader>("Shaders/" + std::string(name));
	}
	std::filesystem::path folder, usual;
};

TEST_F(ShaderTest, ShowTheirNamedParameters) {
	const ShaderPtr shader =
		Write("Stripes", "#pragma unlit\nuniform vec4 _Tone = vec4(0, 0.5, 0, 1); // as on the screen\n"
						 "uniform float _Share = 1;\nuniform sampler2D _Mask;\n"
						 "void ChangeSurface(inout Surface s, Point p) {\n"
						 "	s.base = ToLight(_Tone.rgb) * _Share * texture(_Mask, p.uv).rgb;\n}\n");
	ASSERT_TRUE(shader);
	EXPECT_TRUE(shader->Has("_Share"));
	EXPECT_FALSE(shader->Has("_Metallic"));
	auto material = std::make_shared<Material>(shader);
	EXPECT_EQ(material->GetFloat("_Share"), 1);
	MeshRenderer& quad = Place(Mesh::Quad(), material);
	Draw();
	// The default written in the shader is used: 0.5 is 128 on the screen. The mask was never set
	// and has to count as white, or the product would be black.
	EXPECT_THAT(Middle(), IsNearly(Pixel{0, 128, 0}));
	material->Set("_Tone", Colour{0.4f, 0, 0});
	Draw();
	EXPECT_THAT(Middle(), IsNearly(Pixel{102, 0, 0}));
	Overrides own;
	// Applies to this quad alone and wins over the default of 1, which makes the product zero.
	own.Set("_Share", 0.f);
	quad.SetOverrides(own);
	Draw();
	EXPECT_THAT(Middle(), IsNearly(Pixel{0, 0, 0}));
}

TEST_F(ShaderTest, ThatAreMissingOrBrokenAreNone) {
	Log::SetPrinted(Log::Level(99));
	EXPECT_FALSE(Resources::Load<Shader>("Shaders/Nowhere"));
	// The statement lacks its semicolon, so compiling fails and the load has to return nothing.
	EXPECT_FALSE(Write("Broken", "void ChangeSurface(inout Surface s, Point p) { s.base = 1 }\n"));
	const ShaderPtr sky =
		Write("Evening", "#pragma sky\nuniform vec4 _Zenith;\nvec3 Sky(vec3 way) { return _Zenith.rgb; }\n");
	ASSERT_TRUE(sky);
	Environment::Current().sky = std::make_shared<Material>(sky);
	Environment::Current().sky->Set("_Zenith", Vec4(0, 0, 0.5f, 0));
	camera->clear = Camera::Clear::Sky;
	Draw();
	// A Vec4 is taken as light and not converted like a colour: 0.5 of light is 188 on the screen,
	// not 128.
	EXPECT_THAT(Middle(), IsNearly(Pixel{0, 0, 188}));
}

TEST_F(ShaderTest, AtLowQualityTheSkyIsPlain) {
	const ShaderPtr sky =
		Write("Cloudy", "#pragma sky\nvec3 Sky(vec3 way) {\n#ifdef PLAIN\n	return vec3(0);\n#else\n"
						"	return vec3(1);\n#endif\n}\n");
	Environment::Current().sky = std::make_shared<Material>(sky);
	camera->clear = Camera::Clear::Sky;
	Draw();
	EXPECT_EQ(Middle().r, 255);
	// PLAIN is defined without HDR. The sky has to change to that variant at the next frame,
	// without being loaded again.
	Quality::Current().hdr = false;
	Draw();
	EXPECT_EQ(Middle().r, 0);
}

TEST_F(ShaderTest, MaterialsComeFromFilesToo) {
	Log::SetPrinted(Log::Level(99));
	const auto load = [&](const char* name, std::string_view text) {
		Files::WriteWhole(folder / "Materials" / (std::string(name) + ".json"), text);
		return Resources::Load<Material>("Materials/" + std::string(name));
	};
	const MaterialPtr ghost = load("Ghost", R"({"shader": "Unlit", "_BaseColor": [0.2, 0.6, 1, 0.4], "_Surface": 1})");
	ASSERT_TRUE(ghost);
	EXPECT_EQ(ghost->GetColour("_BaseColor"), (Colour{0.2f, 0.6f, 1, 0.4f}));
	EXPECT_EQ(ghost->Queue(), 3000);
	// A colour with a single number is refused, and the result is no material at all rather than
	// one filled up in part.
	EXPECT_FALSE(load("Broken", R"({"_BaseColor": [0.2]})"));
	EXPECT_FALSE(Resources::Load<Material>("Materials/Nowhere"));
}

// Trouble

TEST_F(Pictures, BrokenInputGivesALogLineAndAPicture) {
	Log::SetPrinted(Log::Level(99));
	int errors = 0;
	const int listener =
		Log::AddListener([&](Log::Level level, const std::string&) { errors += level == Log::Level::Error; });
	EXPECT_FALSE(Texture::FromPicture("Broken", Bytes{1, 2, 3}, {}));
	// A 4 × 4 texture needs 64 bytes and gets 7. The result is a usable texture of width 1 and not
	// a null pointer.
	EXPECT_EQ(Texture::Create("Too short", 4, 4, Bytes(7))->Width(), 1);
	auto mesh = std::make_shared<Mesh>("Corners that do not exist");
	mesh->vertices = {{0, 0, 0}, {0, 1, 0}, {1, 1, 0}};
	// Index 9 has no vertex. Only the triangle that uses it may be dropped.
	mesh->submeshes = {{0, 1, 2, 0, 1, 9}};
	mesh->Changed();
	Place(mesh, Flat({1, 1, 1}), {-0.5f, -0.5f, 0});
	Place(nullptr, nullptr);
	Place(Mesh::Quad(), nullptr, {0, 0, 4});
	Draw();
	EXPECT_GT(At(0.45f, 0.55f).r, 128) << "the sound triangle is drawn";
	EXPECT_EQ(errors, 3);
	// The listener holds a reference to the local counter, so it has to go before the test
	// returns.
	Log::RemoveListener(listener);

	// A picture without pixels must be harmless to draw and read, and drawing has to work again
	// once the size is back.
	Graphics::SetHeadlessSize(0, 0);
	Graphics::DrawFrame();
	EXPECT_TRUE(Graphics::ReadScreen().empty());
	EXPECT_FALSE(Graphics::SavePicture("/nowhere/picture.png"));
	Graphics::SetHeadlessSize(Width, Height);
	Draw();
	EXPECT_GT(At(0.45f, 0.55f).r, 128);
}

TEST_F(Pictures, AMistakeOfOpenGlStandsInTheLogOnce) {
	Log::SetPrinted(Log::Level(99));
	int lines = 0;
	const int listener =
		Log::AddListener([&](Log::Level, const std::string& line) { lines += line.find("OpenGL: ") != line.npos; });
	for (int i = 0; i < 3; ++i) glEnable(GL_TEXTURE_2D_ARRAY); // which can't be switched
	glFinish();
	// Lines may wait in a queue, so they are delivered while the listener is still there to count
	// them. Three equal mistakes may give one line.
	Log::DeliverQueued();
	Log::RemoveListener(listener);
	EXPECT_EQ(lines, 1);
}

TEST_F(Pictures, AreMadeAnewInAnotherContext) {
	const MaterialPtr material = Flat({1, 1, 1});
	material->Set("_BaseMap", Texture::Create("Red", 1, 1, Bytes{200, 0, 0, 255}));
	Place(Mesh::Quad(), material);
	for (const Gl::Api api : {Gl::Api::Desktop, Gl::Api::Es}) {
		Draw();
		EXPECT_THAT(Middle(), IsNearly(Pixel{200, 0, 0}));
		Gl::wantedApi = api;
		// Starting again replaces the context while mesh, material and texture stay. They have to
		// be uploaded anew by the next Draw, which for ES is the one after the loop.
		ASSERT_TRUE(Graphics::Start(Graphics::Mode::Headless, Width, Height));
	}
	Draw();
	EXPECT_THAT(Middle(), IsNearly(Pixel{200, 0, 0})) << "with OpenGL ES";
	Gl::wantedApi = Gl::Api::Desktop;
}

TEST(NoGraphicsTest, EverythingElseWorks) {
	// This mode has no context at all. The test has no fixture, so it starts and stops the engine
	// itself.
	ASSERT_TRUE(Graphics::Start(Graphics::Mode::None, 800, 600));
	Camera& camera = Node::Create("MainCamera").Add<Camera>();
	Node::Create("Lamp").Add<Light>();
	MeshRenderer& cube = MeshRenderer::Create("Cube", nullptr, Mesh::Cube(), {Material::Create("Red", {1, 0, 0})});
	cube.node().SetPosition({0, 0, 5});
	EXPECT_EQ(cube.Bounds().max, Vec3(0.5f, 0.5f, 5.5f));
	// The camera stands at the origin, so a point straight ahead falls on the middle of 800 × 600
	// with its distance as z.
	EXPECT_EQ(camera.WorldToScreen({0, 0, 5}), Vec3(400, 300, 5));
	Graphics::DrawInstanced(Mesh::Cube(), 0, cube.Materials()[0], std::vector<Mat4>(3, Mat4(1)));
	Loop::Frame(1 / 60.0);
	camera.target = Texture::CreateTarget("Target", 8, 8, {});
	camera.Render();
	// Nothing was drawn, but reading still returns the 8 × 8 × 4 = 256 bytes that callers count
	// on.
	EXPECT_EQ(camera.target->Read().size(), 8u * 8 * 4);
	EXPECT_TRUE(Graphics::ReadScreen().empty());
	EXPECT_FALSE(Graphics::SavePicture("picture.png"));
	Loop::Shutdown();
	Graphics::Stop();
}

} // namespace Torvella::Engine
