#include "support/gallery/coast_road.h"

#include "coast/builders/site.h"
#include "engine/core/scenes.h"

namespace Torvella::Tests {

using namespace Engine;
using namespace AllodolaSim;

CoastWorld& ShowCoast(float s) {
	constexpr float ReadyM = 900;
	Camera& camera = Node::Create("MainCamera").Add<Camera>();
	const CoastLayoutPtr layout = CoastLayout::Build();
	LookAsRider(camera, *layout->track, s);
	CoastWorld& coast = CoastWorld::Create(layout, &camera);
	coast.BuildAround(s, ReadyM);
	return coast;
}

void LookAsRider(Camera& camera, const TrackPath& track, float s) {
	constexpr float EyesM = 1.5f, LaneM = 1.8f, AheadM = 30;
	camera.fieldOfView = 65;
	camera.node().SetPosition(track.Position(s, LaneM) + Up * EyesM);
	camera.node().LookAt(track.Position(s + AheadM, LaneM) + Up * 1.2f);
}

namespace {

/// Places are measured from the road's middle: along it, towards the sea, up; m.
struct View {
	std::string_view scene;
	float s; // arc length
	Vec3 from, at;
};
// clang-format off
constexpr View Outside[] = {
	{"Gallery_CoastBridge",      9300, {  0,  60,  -15   }, {  0,  0,   -12   }},
	{"Gallery_CoastHarbour",    16380, {-60, 190,   45   }, {  0,  0,    10   }},
	{"Gallery_CoastCliffTown",    200, {-60, 230,   40   }, {  0, 40,     0   }},
	{"Gallery_CoastPortal",      7998, {-25,  30,    8   }, {  5,  0,     2   }},
};
constexpr std::pair<std::string_view, float> FromTheSeat[] = {
	{"Gallery_CoastRoad",        3300},
	{"Gallery_CoastVillage",    11600},
	{"Gallery_CoastTunnelMouth", 7965},
	{"Gallery_CoastTunnel",      8010},
	{"Gallery_CoastSeafront",   15960},
};
// clang-format on

} // namespace

void RegisterCoastRoadGallery() {
	for (const auto& [scene, s] : FromTheSeat) Scenes::Register(scene, [s] { ShowCoast(s); });
	for (const View& view : Outside)
		Scenes::Register(view.scene, [&view] {
			ShowCoast(view.s);
			const Site site(*CoastLayout::Build(), view.s);
			Node& camera = Camera::Main()->node();
			camera.SetPosition(site.At(view.from.x, view.from.y, view.from.z));
			camera.LookAt(site.At(view.at.x, view.at.y, view.at.z));
		});
}

} // namespace Torvella::Tests
