/*
 * Registers one scene for each entry of Views and, when a scene is opened, builds the coast around
 * that place. Fill sets up the camera, sky and sea first, then asks CoastScene for a detailed
 * middle, coarse road on both sides, landmarks and ground. Meshes become renderers in the scene at
 * once, while props collect in one PropsDrawer that draws them again each frame. All road
 * positions are arc lengths in metres, and a Site turns the view's offsets into world places at
 * the end.
 */
#include "support/gallery_coast_road.h"

#include "coast/builders/site.h"
#include "coast/kit/coast_kit.h"
#include "coast/kit/road_signs.h"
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
	// Copies the batches, so the piece that brought them may be dropped straight afterwards, as
	// Near does after each stretch.
	void Add(const CoastProps& props) { batches.insert(batches.end(), props.batches.begin(), props.batches.end()); }

	// A batch of 2500 places goes out as three calls of 1000, 1000 and 500; an empty one makes no
	// call. Each call gets a box grown from its own places, not from the whole batch.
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

private:
	std::vector<PropBatch> batches;
};

// Changes the material it is given and returns the same pointer, so other holders of that material
// get the cut-out too.
MaterialPtr CutOut(MaterialPtr material, float cutoff, bool bothSides) {
	material->Set("_AlphaClip", 1.f);
	material->Set("_Cutoff", cutoff);
	if (bothSides) material->Set("_Cull", 0.f);
	return material;
}

// The order is part of the contract: Show hands the whole list to each piece's renderer, and Far
// and Ground pick from it by CoastSub. A material must therefore stand at the index its CoastSub
// value gives.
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

// Step of Near and Far, and the grid to which Fill rounds the start of the detailed part. Another
// value also changes the random seeds of the stretches.
constexpr float StretchM = 100;

/// The coast around one place, without the streaming of a race.
class CoastScene {
public:
	CoastScene() : shape(CoastLayout::Build()), materials(SlotMaterials()) {}

	void Near(float from, float to);
	void Far(float from, float to);
	void Ground(Vec3 around, float reach);
	void Landmarks();
	void Show(std::string name, const CoastPiece& piece);

	CoastShape shape;
	// The drawer belongs to its node, not to this object: CoastScene is a local of Fill, and the
	// props must still be drawn after Fill has returned.
	PropsDrawer& drawer = Node::Create("Oggetti").Add<PropsDrawer>();

private:
	std::vector<MaterialPtr> materials;
};

// Splits a piece in two: its mesh becomes a renderer with all slot materials, its props go to the
// shared drawer.
void CoastScene::Show(std::string name, const CoastPiece& piece) {
	MeshRenderer::Create(name, nullptr, piece.mb.ToMesh(name), materials);
	drawer.Add(piece.props);
}

// Builds whole stretches: from 0 to 250 would give three, ending at 300.
void CoastScene::Near(float from, float to) {
	for (float s0 = from; s0 < to; s0 += StretchM) {
		const std::vector<RoadSection> sections = shape.Sections(s0, s0 + StretchM, 2);
		// Seeded by the stretch's number, so a place gets the same seed from whichever view it is
		// built. The stretch at 2900 m is number 29 and gets 29 * 7919 + 1009 = 230660.
		Random rnd(uint64_t(s0 / StretchM) * 7919 + 1009);
		const RoadStretch stretch{s0, s0 + StretchM, sections, rnd};
		CoastPiece piece;
		RoadMarks marks;
		CoastBuilders::BuildRoad(shape, stretch, piece);
		CoastBuilders::BuildSides(shape, stretch, piece);
		CoastBuilders::BuildDetails(shape, stretch, piece, marks);
		CoastBuilders::BuildTunnel(shape, stretch, piece);
		CoastBuilders::BuildHouses(shape, stretch, piece);
		Show("Pezzo", piece);
	}
}

// Takes sections every 10 m where Near takes them every 2, and gathers the whole range in one
// mesh. An empty range, such as 0 to 0 for the view at 200 m, runs no step of the loop.
void CoastScene::Far(float from, float to) {
	MeshBuilder far(2);
	for (float s0 = from; s0 < to; s0 += StretchM)
		CoastBuilders::BuildFar(shape, shape.Sections(s0, s0 + StretchM, 10), far);
	MeshRenderer::Create("Lontano", nullptr, far.ToMesh("Lontano"),
						 {materials[CoastSub::Asphalt], materials[CoastSub::Terrain]});
}

void CoastScene::Ground(Vec3 around, float reach) {
	for (const TerrainTile& tile : CoastTerrain::Tiles(shape)) {
		const Vec2 middle = tile.min + Vec2(TerrainTile::Size / 2);
		// Distance is taken to the tile's middle, so half a tile is added to let in one whose edge
		// just touches the circle. The Vec2 holds world x and z.
		if (glm::distance(middle, Vec2(around.x, around.z)) > reach + TerrainTile::Size / 2) continue;
		CoastTerrain::TileMeshes meshes = CoastTerrain::BuildGridTile(shape, tile);
		// A tile may come without a near mesh; its vegetation is handed on in either case.
		if (meshes.near) MeshRenderer::Create("Terreno", nullptr, meshes.near, {materials[CoastSub::Terrain]});
		drawer.Add(meshes.vegetation);
	}
	MeshRenderer::Create("Monti", nullptr, CoastTerrain::Backdrop(shape),
						 {CoastKit::Terrain("terreno_monti", 0.02f, 0.03f)});
	MeshBuilder signs(2);
	CoastTerrain::Signs(shape, signs);
	MeshRenderer::Create("Segnaletica", nullptr, signs.ToMesh("Segnaletica"),
						 {RoadSigns::SignMaterial(), CoastKit::Steel()});
}

void CoastScene::Landmarks() {
	// The three builders and the moorings all add to this one list, so the hulls are made once and
	// the boats join the drawer together, after the last builder has run.
	std::vector<Mat4> boats;
	CoastPiece bridge, amalfi, positano;
	CoastBuilders::BuildBridge(shape, bridge, boats);
	CoastBuilders::BuildAmalfi(shape, amalfi, boats);
	CoastBuilders::BuildPositano(shape, positano, boats);
	// Pointers, because a braced list of the pieces themselves would copy them.
	for (const CoastPiece* piece : {&bridge, &amalfi, &positano}) Show("Monumento", *piece);

	const std::vector<Mat4> moored = CoastBuilders::MooredBoats(shape.Layout());
	boats.insert(boats.end(), moored.begin(), moored.end());
	CoastProps props;
	const MaterialPtr hull[] = {CoastKit::Mat("scafo", {0.96f, 0.96f, 0.94f}, 0.55f),
								CoastKit::Mat("fascia_gozzo", {0.1f, 0.32f, 0.62f}, 0.5f),
								CoastKit::Mat("bordo_gozzo", {0.45f, 0.3f, 0.17f}, 0.35f)};
	for (const Mat4& place : boats) props.AddAll(CoastKit::Gozzo(), hull, place, true, 900);
	drawer.Add(props);
}

/// Places and looks are measured from the road's middle: along it, towards the sea, up; m.
struct View {
	std::string_view scene;
	float s; // arc length
	Vec3 from, at;
	float fieldOfView;
};
// clang-format off
constexpr View Views[] = {
	// From the rider's seat.
	{"Gallery_CoastRoad",        3300, {  0,   1.8f, 1.5f}, { 30,  1.8f,  1.2f}, 65},
	{"Gallery_CoastVillage",    11600, {  0,   1.8f, 1.5f}, { 30,  1.8f,  2   }, 65},
	{"Gallery_CoastTunnelMouth", 7965, {  0,   1.8f, 1.5f}, { 30,  1.8f,  2   }, 65},
	{"Gallery_CoastTunnel",      8010, {  0,   1.8f, 1.5f}, { 30,  1.8f,  2   }, 65},
	{"Gallery_CoastSeafront",   15960, {  0,   1.8f, 1.5f}, { 30, -5,     4   }, 65},
	// From outside.
	{"Gallery_CoastBridge",      9300, {  0,  60,  -15   }, {  0,  0,   -12   }, 65},
	{"Gallery_CoastHarbour",    16380, {-60, 190,   45   }, {  0,  0,    10   }, 65},
	{"Gallery_CoastCliffTown",    200, {-60, 230,   40   }, {  0, 40,     0   }, 65},
	{"Gallery_CoastPortal",      7998, {-25,  30,    8   }, {  5,  0,     2   }, 65},
};
// clang-format on

void Fill(const View& view) {
	// Detailed counts to each side of the view, so the fine part is up to 800 m long. Ground is
	// the radius for terrain tiles.
	constexpr float Detailed = 400, Ground = 900; // m around
	Camera& camera = Node::Create("MainCamera").Add<Camera>();
	const QualityPreset quality = AdaptiveQualityManager::I().Effective;
	CoastEvening::SetupSky(&camera, quality, nullptr);
	MaterialPtr sea;
	CoastEvening::CreateSea(nullptr, quality, sea);
	Quality::Current().shadowDistance = 120;

	CoastScene coast;
	// For the view at 7965 m: 7565 rounds down to 7500, and the fine part ends at 8300. At 200 m
	// the start would be -200 and is held at 0. Since `from` is a multiple of StretchM, the coarse
	// road before it ends exactly where the fine one begins.
	const float from = std::max(0.f, std::floor((view.s - Detailed) / StretchM) * StretchM);
	const float to = std::min(from + 2 * Detailed, coast.shape.Layout().length);
	coast.Near(from, to);
	coast.Far(0, from);
	coast.Far(to, coast.shape.Layout().length);
	coast.Landmarks();
	const Site site(coast.shape.Layout(), view.s);
	coast.Ground(site.place, Ground);
	camera.fieldOfView = view.fieldOfView;
	// The three numbers go in as along, towards the sea and up. The bridge view's {0, 60, -15}
	// thus stands 60 m out to sea and 15 m below the road. The position must be set before LookAt,
	// which turns the camera from where it stands.
	camera.node().SetPosition(site.At(view.from.x, view.from.y, view.from.z));
	camera.node().LookAt(site.At(view.at.x, view.at.y, view.at.z));
}

} // namespace

void RegisterCoastRoadGallery() {
	// The lambda keeps a reference, which holds because Views has static storage; entries of a
	// local list would be gone when the scene is opened.
	for (const View& view : Views) Scenes::Register(view.scene, [&view] { Fill(view); });
}

} // namespace Torvella::Tests
