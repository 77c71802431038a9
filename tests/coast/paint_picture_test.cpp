#include <gmock/gmock.h>

#include "coast/built_road.h"
#include "engine/core/loop.h"
#include "engine/render/camera.h"
#include "engine/render/environment.h"
#include "engine/render/graphics.h"

using namespace Torvella::AllodolaSim;
using namespace Torvella::Engine;
using Torvella::Tests::BuiltRoad;
using Torvella::Tests::Coast;

namespace {

/// Of the road's mesh only some slots.
MeshPtr Only(const MeshPtr& road, std::initializer_list<int> subs) {
	const MeshPtr mesh = road->Copy("Strada");
	for (int i = 0; i < CoastSub::Count; ++i)
		if (std::ranges::find(subs, i) == subs.end()) mesh->submeshes[size_t(i)].clear();
	mesh->Changed();
	return mesh;
}

MaterialPtr Flat(float grey) {
	const auto flat = std::make_shared<Material>(Shader::Unlit());
	flat->Set("_BaseColor", Colour{grey, grey, grey});
	return flat;
}

} // namespace

/// Paint, patches and covers lie only millimetres above the deck, which is built from other corners than they are. None
/// may sink in: there it would come and go as one rides along.
TEST(RoadPicture, NothingOnTheDeckSinksIn) {
	constexpr int Width = 320, Height = 180;
	Quality::Current() = {};
	ASSERT_TRUE(Graphics::Start(Graphics::Mode::Headless, Width, Height));
	Camera& camera = Node::Create("MainCamera").Add<Camera>();
	camera.postEffects = false;
	camera.clear = Camera::Clear::Colour;
	camera.clearColour = {0, 0, 0};
	camera.nearPlane = 0.05f;
	camera.farPlane = 6500;
	const TrackPath& track = *Coast().Layout().track;
	for (const float s : {0.f, 3300.f, 7000.f, 9300.f, 16100.f}) { // town, cliffs, hairpin, bridge, harbour
		const MeshPtr road = BuiltRoad(s, s + 100).piece.mb.ToMesh("Strada");
		Node& deck = MeshRenderer::Create("Asfalto", nullptr, Only(road, {CoastSub::Asphalt}), {Flat(0)}).node();
		Node& marks = MeshRenderer::Create(
						  "Segni", nullptr,
						  Only(road, {CoastSub::Paint, CoastSub::Patch, CoastSub::Bitumen, CoastSub::Iron}), {Flat(1)})
						  .node();
		for (const float ahead : {12.f, 30.f, 60.f}) {
			camera.fieldOfView = 600 / ahead;
			camera.node().SetPosition(track.Position(s, 1.8f) + Up * 1.5f);
			camera.node().LookAt(track.Position(s + ahead));
			const auto look = [&](float lower) {
				deck.SetPosition(Up * -lower);
				Graphics::DrawFrame();
				return Graphics::ReadScreen();
			};
			const Bytes seen = look(0), whole = look(0.03f);
			int sunk = 0;
			for (size_t i = 0; i < seen.size(); i += 4) sunk += whole[i] - seen[i] > 100;
			EXPECT_LT(sunk, 5) << s << " + " << ahead;
		}
		deck.DestroyNow();
		marks.DestroyNow();
	}
	Loop::Shutdown();
	Graphics::Stop();
}
