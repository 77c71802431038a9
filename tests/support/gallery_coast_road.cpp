#include "support/gallery_coast_road.h"

#include <cstdlib>

#include "coast/builders/site.h"
#include "coast/kit/coast_kit.h"
#include "coast/world/evening.h"
#include "coast/world/scenery.h"
#include "engine/core/scenes.h"
#include "engine/render/graphics.h"

namespace Torvella::Tests {

using namespace Engine;
using namespace AllodolaSim;

namespace {

/// Draws the props of all pieces, each frame anew.
class PropsDrawer final : public Component {
public:
	std::vector<PropBatch> batches;

	void OnLateFrame() override {
		constexpr size_t Most = 1000; // in one call
		for (const PropBatch& batch : batches)
			for (size_t i = 0; i < batch.list.size(); i += Most) {
				const std::span some = std::span(batch.list).subspan(i, std::min(Most, batch.list.size() - i));
				Box bounds;
				for (const Mat4& place : some) bounds.Add(batch.mesh->bounds.Transformed(place));
				Graphics::DrawInstanced(batch.mesh, batch.sub, batch.mat, some, bounds,
										batch.shadows ? ShadowMode::On : ShadowMode::Off);
			}
	}
};

MaterialPtr CutOut(MaterialPtr material, float cutoff, bool bothSides) {
	material->Set("_AlphaClip", 1.f);
	material->Set("_Cutoff", cutoff);
	if (bothSides) material->Set("_Cull", 0.f);
	return material;
}

std::vector<MaterialPtr> SlotMaterials() {
	using namespace CoastKit;
	return {Asphalt(),
			CutOut(Mat("vernice_consumata", {0.95f, 0.95f, 0.92f}, 0.35f, 0, "vernice_consumata_albedo"), 0.45f, false),
			CoastKit::Terrain("terreno", 0.16f, 0.2f),
			StoneWall(),
			WhiteParapet(),
			Steel(),
			CutOut(Mat("rete_paramassi", {0.82f, 0.83f, 0.85f}, 0.45f, 0.6f, "rete_paramassi_albedo"), 0.4f, true),
			Mat("rattoppo", {0.36f, 0.36f, 0.38f}, 0.32f, 0, "asfalto_albedo", "asfalto_normal", 0.8f),
			Mat("bitume", {0.03f, 0.03f, 0.032f}, 0.42f),
			Mat("ghisa", {0.85f, 0.82f, 0.8f}, 0.42f, 0.55f, "ghisa_albedo", "ghisa_normal"),
			Mat("cemento_chiaro", {0.8f, 0.78f, 0.74f}, 0.12f, 0, "intonaco_albedo", "intonaco_normal", 0.35f),
			Pebbles()};
}

class CoastScene {
public:
	CoastScene() : shape(CoastLayout::Build()), materials(SlotMaterials()) {}

	void Stretches(float from, float to);
	void Far(float from, float to);
	void Landmarks();
	void Show(std::string name, const CoastPiece& piece);

	CoastShape shape;
	PropsDrawer& drawer = Node::Create("Oggetti").Add<PropsDrawer>();

private:
	std::vector<MaterialPtr> materials;
	RoadMarks marks;
};

void CoastScene::Show(std::string name, const CoastPiece& piece) {
	MeshRenderer::Create(name, nullptr, piece.mb.ToMesh(name), materials);
	drawer.batches.insert(drawer.batches.end(), piece.props.batches.begin(), piece.props.batches.end());
}

void CoastScene::Stretches(float from, float to) {
	constexpr float Length = 100;
	for (float s0 = std::max(0.f, std::floor(from / Length) * Length); s0 < to && s0 < shape.Layout().length;
		 s0 += Length) {
		const std::vector<RoadSection> sections = shape.Sections(s0, s0 + Length, 2);
		Random rnd(uint64_t(s0 / Length) * 7919 + 1009);
		const RoadStretch stretch{s0, s0 + Length, sections, rnd};
		CoastPiece piece;
		CoastBuilders::BuildRoad(shape, stretch, piece);
		CoastBuilders::BuildSides(shape, stretch, piece);
		CoastBuilders::BuildDetails(shape, stretch, piece, marks);
		CoastBuilders::BuildTunnel(shape, stretch, piece);
		CoastBuilders::BuildHouses(shape, stretch, piece);
		Show("Pezzo_" + std::to_string(int(s0)), piece);
	}
}

void CoastScene::Far(float from, float to) {
	MeshBuilder far(2);
	for (float s0 = std::max(0.f, from); s0 < to && s0 < shape.Layout().length; s0 += 100)
		CoastBuilders::BuildFar(shape, shape.Sections(s0, s0 + 100, 10), far);
	MeshRenderer::Create("Lontano", nullptr, far.ToMesh("Lontano"), {materials[0], materials[2]});
}

void CoastScene::Landmarks() {
	std::vector<Mat4> boats;
	for (const auto& build : {+[](const CoastShape& shape, CoastPiece& piece, std::vector<Mat4>& ashore) {
								  CoastBuilders::BuildBridge(shape, piece, ashore);
							  },
							  &CoastBuilders::BuildAmalfi, &CoastBuilders::BuildPositano}) {
		CoastPiece piece;
		build(shape, piece, boats);
		Show("Monumento", piece);
	}
	const std::vector<Mat4> moored = CoastBuilders::MooredBoats(shape.Layout());
	boats.insert(boats.end(), moored.begin(), moored.end());
	CoastProps props;
	const MaterialPtr hull[] = {CoastKit::Mat("scafo", {0.96f, 0.96f, 0.94f}, 0.55f),
								CoastKit::Mat("fascia_gozzo", {0.1f, 0.32f, 0.62f}, 0.5f),
								CoastKit::Mat("bordo_gozzo", {0.45f, 0.3f, 0.17f}, 0.35f)};
	for (const Mat4& place : boats) props.AddAll(CoastKit::Gozzo(), hull, place, true, 900);
	drawer.batches.insert(drawer.batches.end(), props.batches.begin(), props.batches.end());
}

} // namespace

void RegisterCoastRoadGallery() {
	Scenes::Register("Gallery_Coast", [] {
		const char* view = std::getenv("COAST_VIEW");
		float v[9] = {3300, 0, -1.8f, 1.5f, 30, -1.8f, 1.2f, 65, 400}; // s; along, sea, up; looking at; fov; reach
		for (int i = 0; view && *view && i < 9; ++i) {
			v[i] = std::strtof(view, const_cast<char**>(&view));
			if (*view == ',') ++view;
		}
		Camera& camera = Node::Create("MainCamera").Add<Camera>();
		CoastEvening::SetupSky(&camera, AdaptiveQualityManager::I().Effective, nullptr);
		MaterialPtr sea;
		CoastEvening::CreateSea(nullptr, AdaptiveQualityManager::I().Effective, sea);
		CoastScene scene;
		scene.Stretches(v[0] - v[8], v[0] + v[8]);
		scene.Far(0, std::floor((v[0] - v[8]) / 100) * 100);
		scene.Far(std::ceil((v[0] + v[8]) / 100) * 100, 16600);
		scene.Landmarks();
		const Site site(scene.shape.Layout(), v[0]);
		camera.fieldOfView = v[7];
		camera.node().SetPosition(site.At(v[1], v[2], v[3]));
		camera.node().LookAt(site.At(v[4], v[5], v[6]));
		Quality::Current().shadowDistance = 120;
	});
}

} // namespace Torvella::Tests
