/*
 * Fills scenes with coast props, houses and a drag strip, each with its own camera. Props and
 * houses share LookFrom, which also sets up sky and ground, and are then laid out by Row. The drag
 * strip scenes build a strip instead and measure both camera points from its start.
 */
#include "support/gallery_coast.h"

#include "coast/kit/coast_kit.h"
#include "coast/world/evening.h"
#include "engine/render/camera.h"
#include "engine/render/environment.h"
#include "engine/render/renderer.h"
#include "racing/drag/drag_strip.h"

namespace Torvella::Tests {

using namespace Engine;
using namespace AllodolaSim;

namespace {

void LookFrom(Vec3 place, Vec3 at, float fieldOfView) {
	Camera& camera = Node::Create("MainCamera").Add<Camera>();
	camera.fieldOfView = fieldOfView;
	camera.node().SetPosition(place);
	camera.node().LookAt(at);
	CoastEvening::SetupSky(&camera, AdaptiveQualityManager::I().Effective, nullptr);
	Quality::Current().shadowDistance = 150;

	MeshBuilder ground(1);
	// The ground lies at height 0, the level from which Row counts a prop's height.
	ground.Quad(0, {-150, 0, -50}, {150, 0, -50}, {150, 0, 250}, {-150, 0, 250}, Up, 3);
	MeshRenderer::Create("Terra", nullptr, ground.ToMesh("Terra"), {CoastKit::Sand()});
}

struct Prop {
	MeshPtr mesh;
	std::vector<MaterialPtr> materials;
	float height = 0; // above the ground, m
};
/// Side by side, `apart` from middle to middle.
void Row(const std::vector<Prop>& props, float z, float apart, float turn = 0) {
	for (size_t i = 0; i < props.size(); ++i) {
		Node& prop = MeshRenderer::Create(props[i].mesh->name, nullptr, props[i].mesh, props[i].materials).node();
		// Centres the row on x = 0: nine props 1.5 m apart run from -6 to 6. The conversion to
		// float comes before the subtraction because size_t cannot go below zero.
		prop.SetPosition({(float(i) - float(props.size() - 1) / 2) * apart, props[i].height, z});
		prop.SetLocalEuler({0, turn, 0});
	}
}

} // namespace

void FillCoastPropsGallery() {
	using namespace CoastKit;
	LookFrom({0, 6.5f, -24}, {0, 4.6f, 0}, 42);
	const MaterialPtr blue = Mat("galleria_blu", {0.1f, 0.3f, 0.62f}, 0.3f);
	const MaterialPtr white = WhiteParapet();
	// Small things stand nearest the camera, boats and shades behind them and trees at the back,
	// so that the tall ones hide nothing.
	Row({{Baluster(), {white}},
		 {GuardrailPost(), {Steel()}, 0.4f},
		 {Agave(), {AgaveMat()}},
		 {Bush(), {Macchia()}},
		 {BushFar(), {Macchia()}},
		 {Rock3D(0), {Boulder()}},
		 {Rock3D(1), {Boulder()}},
		 {TunnelLamp(), {Lamp()}, 0.5f},
		 {MajolicaDome(), {Majolica()}}},
		-5, 1.5f);
	Row({{Gozzo(), {white, blue, Wood()}}, {Umbrella(), {Steel(), blue}}, {Pergola(), {Wood(), Canopy()}}}, 0, 5, 20);
	Row({{Olive(0), {Bark(), OliveLeaves()}},
		 {Olive(1), {Bark(), OliveLeaves()}},
		 {Palm(), {Wood(), Leaves()}},
		 {Cypress(0), {Bark(), CypressGreen()}},
		 {Cypress(2), {Bark(), CypressGreen()}},
		 {UmbrellaPine(0), {Bark(), Needles()}},
		 {UmbrellaPine(1), {Bark(), Needles()}}},
		14, 6);
}

void FillCoastHousesGallery() {
	LookFrom({0, 9, -42}, {0, 6, 0}, 39);
	std::vector<Prop> houses;
	// Mesh and materials must come from the same number, as the list of materials belongs to that
	// house.
	for (int v = 0; v < 6; ++v) houses.push_back({CoastKit::House(v), CoastKit::HouseMaterials(v)});
	// The end is not included: houses 0 to 2 stand in front, 3 to 5 behind and turned the other
	// way.
	Row({houses.begin(), houses.begin() + 3}, 0, 15, 25);
	Row({houses.begin() + 3, houses.end()}, 22, 18, -25);
}

namespace {

void FillDragStrip(Vec3 fromStart, Vec3 lookingAt, float fieldOfView) {
	Camera& camera = Node::Create("MainCamera").Add<Camera>();
	camera.fieldOfView = fieldOfView;
	// The strip needs the camera when it is created, but the camera's place depends on the strip's
	// start, so it is positioned only afterwards.
	DragStrip& strip = DragStrip::Create(400, &camera);
	const Vec3 start = strip.track->Position(0);
	camera.node().SetPosition(start + fromStart);
	camera.node().LookAt(start + lookingAt);
	// Both lanes get the same lights.
	strip.SetLights(0, true, true, 2, false, false);
	strip.SetLights(1, true, true, 2, false, false);
}

} // namespace

// From low down in a lane, looking along the strip; the next one looks across the start from the
// side and above.
void FillDragStripGallery() { FillDragStrip({DragStrip::Lane, 1.5f, -0.6f}, {1.5f, 1.3f, 20}, 65); }
void FillDragStripSideGallery() { FillDragStrip({34, 7, -24}, {0, 2, 12}, 50); }

} // namespace Torvella::Tests
