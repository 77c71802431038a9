#include "support/gallery/coast.h"

#include "coast/kit/coast_kit.h"
#include "coast/world/evening.h"
#include "engine/core/random.h"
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
	for (int v = 0; v < 6; ++v) houses.push_back({CoastKit::House(v), CoastKit::HouseMaterials(v)});
	Row({houses.begin(), houses.begin() + 3}, 0, 15, 25);
	Row({houses.begin() + 3, houses.end()}, 22, 18, -25);
}

void FillCoastTexturesGallery() {
	using namespace CoastKit;
	Camera& camera = Node::Create("MainCamera").Add<Camera>();
	camera.orthographicSize = 4.2f;
	camera.node().SetPosition({0, 0, -10});
	Light& sun = Node::Create("Sole").Add<Light>();
	sun.type = Light::Type::Directional;
	sun.intensity = 1.2f;
	sun.node().LookAt({0.8f, -0.9f, 1});
	const MaterialPtr iron = Mat("ghisa", {0.85f, 0.82f, 0.8f}, 0.42f, 0.55f, "ghisa_albedo", "ghisa_normal");
	const MaterialPtr all[] = {Asphalt(),  Rock(),          Scrub(),       StoneWall(), Pebbles(),      WhiteParapet(),
							   Plaster(4), RoofTiles(),     Majolica(),    Canopy(),    iron,           FacadeDetails(),
							   Macchia(),  Bougainvillea(), OliveLeaves(), Needles(),   CypressGreen(), Dark()};
	for (int i = 0; i < int(std::size(all)); ++i) {
		Node& card = MeshRenderer::Create(all[i]->name, nullptr, Mesh::Quad(), {all[i]}).node();
		card.SetPosition({float(i % 6) * 2.4f - 6, 2.7f - float(i / 6) * 2.7f, 0});
		card.SetLocalScale(2.3f);
	}
}

void FillCoastEveningGallery() {
	constexpr float Road = 14; // m above the sea
	Camera& camera = Node::Create("MainCamera").Add<Camera>();
	camera.node().SetPosition({0, Road + 1.5f, -1.8f});
	camera.node().LookAt({-60, Road - 5, -9});
	CoastEvening::SetupSky(&camera, AdaptiveQualityManager::I().Effective, nullptr);
	MaterialPtr sea;
	CoastEvening::CreateSea(nullptr, AdaptiveQualityManager::I().Effective, sea);

	constexpr int Cells = 200;
	constexpr float Cell = 3; // m
	MeshBuilder cliffs(1), road(3);
	for (int i = 0; i <= Cells; ++i)
		for (int j = 0; j <= Cells; ++j) {
			const float x = 60 - Cell * float(i), z = Cell * float(j) - 120;
			const float coast = -14 - 50 * (Noise(x * 0.011f + 3, 1) - 0.5f) - 0.0011f * x * x;
			const float inland = z - coast + 9 * (Noise(x * 0.07f, z * 0.07f) - 0.5f);
			const float height = inland < 0 ? inland : std::min(inland * 2.2f, 11 + inland * 0.3f);
			const float above = std::max(z - 6, 0.f) * 1.6f + 12 * (Noise(x * 0.05f, z * 0.05f + 9) - 0.5f);
			const bool bench = std::abs(z) < 6 && x > -170;
			cliffs.V({x,
					  bench ? std::min(Road - 0.2f, height + 9) : height + (z > 6 ? std::min(above, 70 + 0.2f * z) : 0),
					  z},
					 {0, 0});
		}
	for (int i = 0; i < Cells; ++i)
		for (int j = 0; j < Cells; ++j) {
			const int corner = i * (Cells + 1) + j;
			cliffs.Quad(0, corner, corner + 1, corner + Cells + 2, corner + Cells + 1, Up);
		}
	MeshRenderer::Create("Terreno", nullptr, cliffs.ToMesh("Terreno"), {CoastKit::Terrain("terreno", 0.16f, 0.2f)});

	road.Quad(0, {-160, Road, -4.2f}, {20, Road, -4.2f}, {20, Road, 4.2f}, {-160, Road, 4.2f}, Up, 3.5f);
	road.Box(1, {-160, Road - 3, -5.2f}, {20, Road + 0.9f, -4.8f}, 3);
	for (const float z : {-3.9f, 3.9f})
		road.Quad(2, {-160, Road + 0.006f, z - 0.06f}, {20, Road + 0.006f, z - 0.06f}, {20, Road + 0.006f, z + 0.06f},
				  {-160, Road + 0.006f, z + 0.06f}, Up);
	MeshRenderer::Create("Strada", nullptr, road.ToMesh("Strada"),
						 {CoastKit::Asphalt(), CoastKit::StoneWall(), CoastKit::Paint()});
}

namespace {

void FillDragStrip(Vec3 fromStart, Vec3 lookingAt, float fieldOfView) {
	Camera& camera = Node::Create("MainCamera").Add<Camera>();
	camera.fieldOfView = fieldOfView;
	DragStrip& strip = DragStrip::Create(400, &camera);
	const Vec3 start = strip.track->Position(0);
	camera.node().SetPosition(start + fromStart);
	camera.node().LookAt(start + lookingAt);
	strip.SetLights(0, true, true, 2, false, false);
	strip.SetLights(1, true, true, 2, false, false);
}

} // namespace

void FillDragStripGallery() { FillDragStrip({DragStrip::Lane, 1.5f, -0.6f}, {1.5f, 1.3f, 20}, 65); }
void FillDragStripSideGallery() { FillDragStrip({34, 7, -24}, {0, 2, 12}, 50); }

} // namespace Torvella::Tests
