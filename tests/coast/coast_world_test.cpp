// The coast in a running scene: what is built when, and what is shown of it from where.

#include <gmock/gmock.h>

#include "coast/kit/coast_kit.h"
#include "coast/world/coast_world.h"
#include "coast/world/scene/boats.h"
#include "coast/world/scene/built_coast.h"
#include "coast/world/scene/coast_report.h"
#include "coast/world/scene/tunnel_light.h"
#include "engine/core/clock.h"
#include "engine/core/log.h"
#include "engine/core/loop.h"
#include "engine/core/resources.h"
#include "engine/core/scenes.h"
#include "engine/engine.h"
#include "engine/render/light_colour.h"

using namespace testing;
using namespace Torvella;
using namespace Torvella::AllodolaSim;

namespace {

// Shared by the tests in this file, as building the layout once is enough and nothing here changes
// it.
const CoastLayoutPtr& Layout() {
	static const CoastLayoutPtr layout = CoastLayout::Build();
	return layout;
}

// Starts an engine without graphics for each test and stops it afterwards, so no world, node or
// light is left for the next one. Time is virtual and moves only with the frames a test asks for.
class CoastScene : public Test {
protected:
	CoastScene() {
		Engine::Log::SetPrinted(Engine::Log::Level::Warning);
		Engine::Clock::UseVirtualTime(true);
		EXPECT_TRUE(Engine::StartEngine(Engine::Graphics::Mode::None, 1280, 800));
		camera = Engine::Node::Create("MainCamera").Add<Engine::Camera>();
		// The camera has to stand on the road before a world is created, because the first chunks
		// are built around it.
		MoveTo(0);
	}
	~CoastScene() override {
		Engine::Loop::Shutdown();
		Engine::StopEngine();
		Engine::Clock::UseVirtualTime(false);
	}
	// Puts the eye 1.5 m above the road and looks along it.
	void MoveTo(float s) {
		camera->node().SetPosition(Layout()->track->Position(s) + Engine::Up * 1.5f);
		camera->node().SetRotation(Engine::LookRotation(Layout()->track->Forward(s)));
	}
	static void Frames(int count) {
		while (count-- > 0) Engine::Loop::Frame(1 / 60.0, false);
	}
	Engine::Handle<Engine::Camera> camera;
};

// A renderer that was never made counts as not shown, so the results can be added up.
bool On(const BuiltCoast::MeshRef& renderer) { return renderer && renderer->Enabled(); }

} // namespace

TEST_F(CoastScene, IsThereAroundTheStartAndThenEverywhere) {
	CoastWorld& world = CoastWorld::Create(Layout(), camera.Get());
	const BuiltCoast& coast = world.Built();
	const auto built = [&] { return std::ranges::count(coast.chunks, true, &BuiltCoast::Chunk::built); };
	EXPECT_EQ(coast.chunks.size(), 166u);
	// Create builds the chunks around the camera at once, so there is ground under it before the
	// first frame; the others follow in the loop.
	EXPECT_EQ(built(), 8);
	EXPECT_EQ(CoastWorld::ReadyAt, 0);
	Frames(1);
	EXPECT_EQ(built(), 9) << "one a frame";
	// 9000 m is the border between chunks 89 and 90, so either may come first.
	MoveTo(9000);
	Frames(3);
	EXPECT_TRUE(coast.chunks[90].built || coast.chunks[89].built) << "the nearest first";

	// At most 154 of the 166 chunks are left, and at one a frame 170 frames are enough.
	Frames(170);
	EXPECT_GT(CoastWorld::ReadyAt, 0);
	EXPECT_EQ(world.BuildProgress(), 1);
	EXPECT_EQ(coast.chunks.back().s1, Layout()->length);
	EXPECT_THAT(world.Manholes(), SizeIs(Gt(30u)));

	// Wherever one stands, every piece of the coast is shown, and in one way only.
	for (float s = 0; s < Layout()->length; s += 700) {
		MoveTo(s);
		// Some frames for the switch between near, far and band to catch up with the jump.
		Frames(10);
		int detailed = 0;
		for (const BuiltCoast::Chunk& chunk : coast.chunks) {
			const BuiltCoast::Band& band = coast.bands[size_t(chunk.index / BuiltCoast::BandChunks)];
			// Neighbouring chunks share one band renderer. A sum of 0 would be a hole in the
			// coast, and 2 would draw the same ground twice.
			ASSERT_EQ(On(chunk.near) + On(chunk.far) + On(band.r), 1) << "chunk " << chunk.index << " from " << s;
			detailed += On(chunk.near);
		}
		EXPECT_TRUE(On(coast.chunks[size_t(s / BuiltCoast::ChunkLen)].near)) << s;
		EXPECT_THAT(detailed, AllOf(Ge(5), Le(40))) << s;
		// A tile without r0 shows nothing at all; the others show exactly one of their two
		// renderers.
		for (const BuiltCoast::GridTile& tile : coast.gridTiles) ASSERT_EQ(On(tile.r0) + On(tile.r1), bool(tile.r0));
	}
	world.node().Destroy();
	EXPECT_EQ(CoastWorld::Instance(), nullptr);
}

TEST_F(CoastScene, StandsInPlainColoursWhenItsFilesAreMissing) {
	const std::filesystem::path content = Engine::Resources::Folder();
	// Held on to, so its colour can still be compared after the cache is emptied.
	const Engine::MaterialPtr painted = CoastKit::Asphalt();
	ASSERT_NE(painted->GetTexture("_BaseMap"), nullptr);
	// Otherwise the kit would hand out the painted materials again and the missing folder would go
	// unnoticed.
	CoastKit::ClearCache();
	Engine::Resources::SetFolder("/nowhere");
	const BuiltCoast& coast = CoastWorld::Create(Layout(), camera.Get()).Built();
	Frames(2);
	const Engine::MaterialPtr plain = coast.subMats[CoastSub::Asphalt];
	EXPECT_EQ(plain->GetTexture("_BaseMap"), nullptr);
	EXPECT_EQ(plain->GetColour("_BaseColor"), painted->GetColour("_BaseColor"));
	EXPECT_EQ(coast.subMats[CoastSub::Terrain], CoastKit::Rock());
	EXPECT_EQ(coast.root.Child("Mare"), nullptr) << "water can't do without its shader";
	// Folder and cache outlast the test, so both are put back: the plain materials must not reach
	// the next one.
	Engine::Resources::SetFolder(content);
	CoastKit::ClearCache();
}

/// Other threads may then look everything up at once.
TEST_F(CoastScene, NeedsNoPropThatTheKitHasNotMade) {
	// Only looks the keys up; a prop that was never made gives null.
	const auto made = [] {
		std::vector<const void*> all;
		for (const char* key : {"catarifrangente", "intonaco_7", "fronde_olivo", "lampada_galleria"})
			all.push_back(CoastKit::Cached(key).get());
		return all;
	};
	CoastKit::MakeAll();
	// Each new mesh takes the next id, so a difference of one means that the second MakeAll made
	// no mesh.
	const uint64_t before = Engine::Mesh().id;
	CoastKit::MakeAll();
	EXPECT_EQ(Engine::Mesh().id, before + 1) << "everything once";
	EXPECT_THAT(made(), Each(NotNull()));
}

TEST_F(CoastScene, DrawsPropsByDistance) {
	const Engine::MeshPtr box = Engine::Mesh::Cube();
	const Engine::MaterialPtr white = Engine::Material::Create("Bianco", {1, 1, 1});
	// At the origin without rotation the camera looks along +z.
	camera->node().SetPose(Engine::Vec3(0), Engine::Quat(1, 0, 0, 0));
	camera->farPlane = 5000;
	PropDrawer drawer(QualityPreset::Balanced); // props up to 1300 m, shadows up to 35 m, small ranges times 0.6
	// Draws one region with a single prop, so the count is 0 or 1 and can be compared with `seen`.
	const auto drawn = [&](Engine::Vec3 place, float maxDist, bool shadows = true) {
		CoastProps props;
		const Engine::Mat4 at = Engine::Compose(place, Engine::Quat(1, 0, 0, 0), Engine::Vec3(1));
		props.Add(box, 0, white, at, shadows, maxDist);
		PropRegion region;
		region.Take(props, Engine::Box::FromCentre(place, Engine::Vec3(1)));
		drawer.Begin(*camera);
		drawer.DrawRegion(region);
		return drawer.DrawnInstances;
	};
	const struct {
		const char* what;
		Engine::Vec3 place;
		float maxDist;
		bool shadows, seen;
	} cases[] = {
		{"small, near enough", {0, 0, 539}, 900, true, true},
		{"small, too far", {0, 0, 541}, 900, true, false},
		{"large", {0, 0, 900}, 901, true, true},
		{"too far for this machine", {0, 0, 1305}, 3000, true, false},
		{"behind, but its shadow shows", {0, 0, -30}, 900, true, false},
		{"behind, without a shadow", {0, 0, -30}, 900, false, false},
		{"beside the view", {300, 0, 100}, 900, true, false},
	};
	// A range of 900 m still counts as small and shrinks to 540 m, hence 539 and 541; 901 m is
	// kept whole. Both props behind the camera count as not drawn, whether or not they cast a
	// shadow.
	for (const auto& c : cases) EXPECT_EQ(drawn(c.place, c.maxDist, c.shadows), c.seen) << c.what;

	// More than fit into one call, with a second submesh that joins them.
	CoastProps many;
	// The boxes stand 1 cm apart from 100 to 115 m, all in view and in range, so none may be
	// missing from the count.
	for (int i = 0; i < 1500; ++i)
		many.Add(box, 0, white,
				 Engine::Compose({0, 0, 100 + 0.01f * float(i)}, Engine::Quat(1, 0, 0, 0), Engine::Vec3(1)), false,
				 900);
	PropRegion region;
	region.Take(many, {});
	// Set before Begin, so that the whole frame is recorded.
	drawer.CollectFrameStats = true;
	drawer.Begin(*camera);
	drawer.DrawRegion(region);
	EXPECT_EQ(drawer.DrawnInstances, 1500);
	// 12 triangles to a cube times 1500 copies are 18000.
	EXPECT_EQ(CoastReport::FrameInstanceStats(drawer, 3),
			  "istanze disegnate: 18k triangoli in 1500 copie | Cube 18k (1500)");
}

TEST_F(CoastScene, LiesInTheDarkInTunnels) {
	Engine::Light& sun = Engine::Node::Create("Sole").Add<Engine::Light>();
	Engine::Node& root = Engine::Node::Create("Costa");
	Engine::Environment& air = Engine::Environment::Current();
	// White before the tunnel light is made, so the values read later are shares of 1.
	air.ambientSky = {1, 1, 1};
	TunnelLight light(*Layout(), sun, root, QualityPreset::MaxPC);
	const auto tunnel = *std::ranges::find(Layout()->zones, ZoneKind::Tunnel, &CoastLayout::Zone::kind);
	const struct {
		float inside, sky; // m from the mouth; share of the evening's light
		int lamps;
	} cases[] = {{-70, 1, 0}, {-50, 1, 0}, {3, 1, 6}, {15, 0.58f, 6}, {60, 0.16f, 8}, {-70, 1, 0}};
	for (const auto& c : cases) {
		// One second in small steps lets the light settle before it is measured.
		for (int i = 0; i < 60; ++i) light.Shine(tunnel.from + c.inside, 1 / 60.f);
		// The colour is turned into linear light first, since the share applies to that.
		EXPECT_NEAR(Engine::ToLight(air.ambientSky.r), c.sky, 0.01f) << c.inside;
		EXPECT_NEAR(air.reflectionIntensity, c.sky, 0.01f) << "what metal mirrors, " << c.inside;
		// At 0.16 the fraction is 1: exposure rises by 1.7 and the sun falls to 0.35. At 0.58 it
		// is a half: 0.85 and 0.95. The last row goes back outside to show that all of it returns.
		EXPECT_NEAR(*Engine::PostEffects::At({}).exposure, 1.7f * (1 - c.sky) / 0.84f, 0.02f) << "eyes, " << c.inside;
		EXPECT_NEAR(sun.intensity, 1.55f - 1.2f * (1 - c.sky) / 0.84f, 0.01f) << c.inside;
		int lamps = 0;
		for (const Engine::Light* lamp : root.AllBelow<Engine::Light>()) lamps += lamp->Enabled();
		EXPECT_NEAR(lamps, c.lamps, 2) << c.inside;
	}
}

TEST(BoatsTest, LieOffTheRoad) {
	const std::vector<Engine::Mat4> boats = Boats::AtAnchor(*Layout());
	ASSERT_EQ(boats.size(), 22u + 9); // along the pier, however the world came to be
	// Measured in plan, without heights, against each metre of the road. Only the first 22 boats
	// are meant; the other nine lie along the pier, nearer to land.
	for (const Engine::Mat4& boat : std::span(boats).first(22))
		for (const Engine::Vec3 road : Layout()->track->pts)
			ASSERT_GT(glm::distance(Engine::Vec2(boat[3].x, boat[3].z), Engine::Vec2(road.x, road.z)), 125);
}
