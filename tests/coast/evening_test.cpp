/*
 * Sets up the evening sky, the sea and the ground on a real but windowless graphics context and
 * checks what they leave in the scene, in the quality settings and on the screen. The tests that
 * need shaders draw a tiny picture and read its pixels back. Materials are cached by the kit and
 * belong to the running context, so the cache has to be emptied before graphics stop or start
 * anew.
 */
#include "coast/world/evening.h"

#include <gmock/gmock.h>

#include "coast/kit/coast_kit.h"
#include "coast/kit/road_signs.h"
#include "engine/core/loop.h"
#include "engine/core/scenes.h"
#include "engine/render/card/gl_context.h"
#include "engine/render/card/texture_card.h"
#include "engine/render/environment.h"
#include "engine/render/graphics.h"
#include "engine/render/renderer.h"
#include "engine/render/view/look.h"

using namespace Torvella::Engine;
using namespace Torvella::AllodolaSim;

namespace {

class EveningTest : public testing::Test {
protected:
	void SetUp() override { ASSERT_TRUE(Graphics::Start(Graphics::Mode::Headless, 64, 64)); }
	void TearDown() override {
		// Cached materials go first, while the context they were made in still exists.
		CoastKit::ClearCache();
		Loop::Shutdown();
		Graphics::Stop();
		// The wanted interface is global and would otherwise carry over to the next test.
		Gl::wantedApi = Gl::Api::Desktop;
	}
};

TEST_F(EveningTest, TheScenesOwnSunSinksToWhereTheSkyShowsIt) {
	// A spot light made first, to show that the sun is chosen by its type and not by its order.
	Node::Create("Lampada").Add<Light>().type = Light::Type::Spot;
	Light& own = Node::Create("Luce").Add<Light>();
	own.type = Light::Type::Directional;
	Camera& camera = Node::Create("MainCamera").Add<Camera>();

	EXPECT_EQ(&CoastEvening::SetupSky(&camera, QualityPreset::MaxPC, nullptr), &own);
	// The light shines away from the sun, so its axis is the opposite of the direction towards it.
	EXPECT_LT(glm::distance(own.node().ForwardAxis(), -CoastEvening::SunTo), 1e-4f);
	EXPECT_EQ(Environment::Current().sky->GetVector("_SunDir"), Vec4(CoastEvening::SunTo, 0));
	EXPECT_EQ(camera.farPlane, 6500);
	EXPECT_TRUE(Quality::Current().ambientOcclusion);

	// Gone at once, so the next call finds no directional light and has to make its own. It also
	// has to do without a camera.
	own.node().DestroyNow();
	Light& made = CoastEvening::SetupSky(nullptr, QualityPreset::Balanced, nullptr);
	EXPECT_EQ(made.node().name, "Sole");
	EXPECT_EQ(made.node().Parent(), nullptr);
	EXPECT_FALSE(Quality::Current().ambientOcclusion);
}

TEST_F(EveningTest, SeaAndGroundHaveTheirShadersOnPcsAndPhones) {
	for (const Gl::Api api : {Gl::Api::Desktop, Gl::Api::Es}) {
		// Chosen before the start, since the context is made for the interface wanted at that
		// moment.
		Gl::wantedApi = api;
		ASSERT_TRUE(Graphics::Start(Graphics::Mode::Headless, 64, 64));
		Node& world = Node::Create("Costa");
		MaterialPtr water;
		Node* sea = CoastEvening::CreateSea(&world, QualityPreset::MobilePerformance, water);
		ASSERT_TRUE(sea && water);
		EXPECT_EQ(sea->Parent(), &world);
		EXPECT_EQ(water->GetFloat("_Glint"), 2.5f);
		EXPECT_EQ(sea->Get<MeshRenderer>()->Bounds().Size(), Vec3(13000, 40, 13000));

		const MaterialPtr ground = CoastKit::Terrain("terreno", 0.16f, 0.2f);
		EXPECT_TRUE(ground->Has("_RockScaleFar"));
		EXPECT_FALSE(Material::Values::ResolvedOf(*ground).look.features & Look::Coat) << "rock has no clear coat";
		// The next round runs on another context and must not be given this material; the mesh
		// below keeps its own hold on it.
		CoastKit::ClearCache();
		MeshRenderer::Create("Terreno", &world, Mesh::Plane(), {ground}).node().SetPosition({5, 2, 0}); // on the right

		Camera& camera = Node::Create("MainCamera", &world).Add<Camera>();
		camera.clear = Camera::Clear::Colour;
		// Magenta has full red, so a pixel with little red has been painted over by sea or ground.
		camera.clearColour = {1, 0, 1};
		camera.node().SetPosition({0, 8, 0});
		camera.node().LookAt({0, 0, 0.1f});
		Graphics::DrawFrame();
		const Bytes picture = Graphics::ReadScreen();
		// Four bytes a pixel, red first, in row 32 of 64. Column 16 lies on the left, over open
		// water, and column 48 on the right, over the ground.
		const auto isSeen = [&](size_t x) { return picture[(32 * 64 + x) * 4] < 200; };
		EXPECT_TRUE(isSeen(16) && isSeen(48)) << int(api);
		world.DestroyNow();
	}
}

TEST_F(EveningTest, EveryTextureOfTheCoastIsThere) {
	using namespace CoastKit;
	for (const MaterialPtr& material :
		 {Rock(), Asphalt(), Scrub(), StoneWall(), WhiteParapet(), Pebbles(), Canopy(), Majolica(), FacadeDetails(),
		  RoofTiles(), Bougainvillea(), Macchia(), Needles(), CypressGreen(), OliveLeaves(), RoadSigns::SignMaterial()})
		EXPECT_TRUE(material->GetTexture("_BaseMap")) << material->name;
	const Vec4 bend = RoadSigns::Cell("curva");
	// The texel in the middle of the cell's top edge: the cell counts its rows from the other end
	// than the picture does, hence 2047 minus y. Its fourth byte is the alpha, which must be clear
	// there.
	const size_t top = size_t((2047 - bend.y) * 2048 + bend.x + bend.z / 2);
	EXPECT_EQ(RoadSigns::SignMaterial()->GetTexture("_BaseMap")->Read()[top * 4 + 3], 0) << "its neighbour would show";
	EXPECT_EQ(Asphalt()->GetTexture("_BaseMap")->OnCard().options.anisotropy, 16) << "a road is seen at a slant";
	for (const char* name : {"vernice_consumata_albedo", "rete_paramassi_albedo", "ghisa_albedo", "ghisa_normal",
							 "tachimetro_ventaglio_albedo"})
		EXPECT_TRUE(Tex(name)) << name;
}

} // namespace
