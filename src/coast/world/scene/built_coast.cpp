/*
 * Turns finished meshes into scene nodes with renderers and colliders, and keeps the lists by
 * which the coast is looked up later. The constructor lays out empty chunks, bands and regions for
 * the whole road; the `Add` methods then fill in one chunk or terrain tile each, in whatever order
 * they arrive. Landmarks and terrain put their props into `extraRegions`, apart from the road's
 * own.
 */
#include "coast/world/scene/built_coast.h"

#include "coast/kit/coast_kit.h"
#include "engine/core/format.h"
#include "engine/rays/collider.h"
#include "engine/render/graphics.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

// Pixels whose alpha lies below the cutoff are dropped. Queue 2450 comes after the road layers,
// which use 2001 to 2003.
static MaterialPtr CutOut(MaterialPtr material, float cutoff) {
	material->Set("_AlphaClip", 1.f);
	material->Set("_Cutoff", cutoff);
	material->Enable("_ALPHATEST_ON");
	material->SetQueue(2450);
	return material;
}

/// What lies on the road, a few millimetres above it: the later, the higher.
static MaterialPtr OnRoad(MaterialPtr material, int layer) {
	material->SetQueue(2000 + layer);
	return material;
}

std::vector<MaterialPtr> BuiltCoast::MakeMaterials() {
	using namespace CoastKit;
	// Meshes pick their material by position, so each `CoastSub` slot needs an entry here; one
	// left out would stay null.
	std::vector<MaterialPtr> mats(CoastSub::Count);
	// clang-format off
	mats[CoastSub::Asphalt]  = Asphalt();
	mats[CoastSub::Paint]    = CutOut(Mat("vernice_consumata", {0.95f, 0.95f, 0.92f}, 0.35f, 0, "vernice_consumata_albedo"), 0.45f);
	mats[CoastSub::Terrain]  = CoastKit::Terrain("terreno", 0.16f, 0.2f);
	mats[CoastSub::Stone]    = StoneWall();
	mats[CoastSub::White]    = WhiteParapet();
	mats[CoastSub::Steel]    = Steel();
	mats[CoastSub::Net]      = CutOut(Mat("rete_paramassi", {0.82f, 0.83f, 0.85f}, 0.45f, 0.6f, "rete_paramassi_albedo"), 0.4f);
	mats[CoastSub::Patch]    = OnRoad(Mat("rattoppo", {0.36f, 0.36f, 0.38f}, 0.32f, 0, "asfalto_albedo", "asfalto_normal", 0.8f), 1);
	mats[CoastSub::Bitumen]  = OnRoad(Mat("bitume", {0.03f, 0.03f, 0.032f}, 0.42f), 2);
	mats[CoastSub::Iron]     = OnRoad(Mat("ghisa", {0.85f, 0.82f, 0.8f}, 0.42f, 0.55f, "ghisa_albedo", "ghisa_normal"), 3);
	mats[CoastSub::Concrete] = Mat("cemento_chiaro", {0.8f, 0.78f, 0.74f}, 0.12f, 0, "intonaco_albedo", "intonaco_normal", 0.35f);
	mats[CoastSub::Pebbles]  = Pebbles();
	// clang-format on
	mats[CoastSub::Net]->Set("_Cull", 0.f);
	return mats;
}

BuiltCoast::BuiltCoast(Node& root, const CoastLayout& layout) : root(root), subMats(MakeMaterials()) {
	// A road of 1230 m gives 13 chunks, the last only 30 m long, in the bands 0 to 9 and 10 to 12,
	// and three regions. The extra region takes the rest of the division.
	const int count = CeilToInt(layout.length / ChunkLen);
	for (int i = 0; i < count; ++i)
		chunks.push_back(
			{.index = i, .s0 = ChunkLen * float(i), .s1 = std::min(layout.length, ChunkLen * float(i + 1))});
	for (int first = 0; first < count; first += BandChunks)
		bands.push_back({.first = first, .last = std::min(first + BandChunks, count) - 1});
	regions.resize(size_t(count / RegionChunks + 1));
}

void BuiltCoast::AddCollider(Node& parent, MeshPtr mesh) {
	if (!mesh) return;
	Node::Create("Collider", &parent).Add<Collider>().SetMesh(std::move(mesh));
	++ColliderCount;
}

// The upload has to come first: with the tangents cleared before it, the card would never get
// them.
void BuiltCoast::Send(Mesh& mesh) {
	Graphics::Prepare(mesh);
	mesh.tangents = {}; // the card has them, and there are 15 MB in all
}

static MeshRenderer& AddMesh(const std::string& name, Node& parent, MeshPtr mesh, std::vector<MaterialPtr> materials) {
	BuiltCoast::Send(*mesh);
	return MeshRenderer::Create(name, &parent, std::move(mesh), std::move(materials));
}

// Call once per chunk, since a second call would add another node and repeat props and marks.
// `near` and `far` must not be null; only the collision mesh may be.
void BuiltCoast::Add(Chunk& chunk, ChunkMeshes meshes) {
	constexpr float Margin = 3; // m
	chunk.built = true;
	chunk.go = Node::Create("Pezzo_" + Number(chunk.index, "000"), &root);
	chunk.near = AddMesh("Dettaglio", *chunk.go, meshes.near, subMats);
	chunk.far = AddMesh("Lontano", *chunk.go, meshes.far, FarMats());
	chunk.far->castShadows = ShadowMode::Off;
	chunk.farMesh = std::move(meshes.far);
	AddCollider(*chunk.go, std::move(meshes.collision));

	chunk.bounds = meshes.near->bounds;
	chunk.bounds.Add(chunk.farMesh->bounds);
	chunk.bounds = {chunk.bounds.min - Margin, chunk.bounds.max + Margin};
	// Five neighbours share a region: chunk 12 goes into region 2. The box passed on already
	// includes the margin.
	regions[size_t(chunk.index / RegionChunks)].Take(meshes.props, chunk.bounds);
	const auto append = [](auto& to, const auto& from) { to.insert(to.end(), from.begin(), from.end()); };
	append(marks.crosswalks, meshes.marks.crosswalks);
	append(marks.manholes, meshes.marks.manholes);
}

// `tile.bounds` must be filled in beforehand, as it is handed to the props here and not derived
// from the meshes. Over the sea both meshes are null, and the node stays without a renderer.
void BuiltCoast::Add(GridTile& tile, CoastTerrain::TileMeshes meshes) {
	tile.built = true;
	tile.go = Node::Create("Terreno_" + std::to_string(tile.place.ix) + "_" + std::to_string(tile.place.iz), &root);
	if (!meshes.far) meshes.far = meshes.near; // a few cells, too few for the coarse grid
	if (meshes.near) tile.r0 = AddMesh("dettaglio", *tile.go, meshes.near, {subMats[CoastSub::Terrain]});
	if (meshes.far) {
		tile.r1 = AddMesh("lontano", *tile.go, meshes.far, {subMats[CoastSub::Terrain]});
		tile.r1->castShadows = ShadowMode::Off;
		// The coarse mesh starts hidden, so that the two do not overlap.
		tile.r1->SetEnabled(false);
	}
	extraRegions.emplace_back().Take(meshes.vegetation, tile.bounds);
}

MeshRenderer& BuiltCoast::Show(const std::string& name, MeshPtr mesh, std::vector<MaterialPtr> materials) {
	return AddMesh(name, root, std::move(mesh), std::move(materials));
}

void BuiltCoast::FinishStatic(const std::string& name, const CoastPiece& landmark) {
	constexpr float Margin = 10; // m
	const MeshPtr mesh = landmark.mb.ToMesh(name);
	Node& node = Show(name, mesh, subMats).node();
	if (landmark.col.Count()) AddCollider(node, landmark.col.ToCollider(name + "_collider"));
	const Box bounds{mesh->bounds.min - Margin, mesh->bounds.max + Margin};
	// `index` stays -1 and the near and far renderers stay empty. Do not pass such a chunk to
	// `BandOf`: -1 / 10 is 0 in C++, which would give the road's first band.
	extraChunks.push_back({.built = true, .bounds = bounds, .go = node});
	extraRegions.emplace_back().Take(landmark.props, bounds);
}

} // namespace Torvella::AllodolaSim
