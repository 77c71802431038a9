#pragma once

#include "coast/world/scene/prop_region.h"

namespace Torvella::AllodolaSim {

/// All of the coast that stands in the scene so far, built piece by piece or read from a file. Nothing is taken away
/// again while riders are on the road.
struct BuiltCoast {
	using MeshRef = Engine::Handle<Engine::MeshRenderer>;
	static constexpr float ChunkLen = 100;                  // m of road
	static constexpr int RegionChunks = 5, BandChunks = 10; // that share a region of props, and a view from afar

	/// The view from afar of neighbouring chunks, in one mesh.
	struct Band {
		int first = 0, last = 0; // chunks
		bool anyHd = false;      // one of them shows its details
		MeshRef r{};             // empty until all of them are built
	};
	/// A stretch of road with what stands beside it, or a landmark.
	struct Chunk {
		int index = -1;       // in `chunks`; -1 = a landmark
		float s0 = 0, s1 = 0; // m of arc length
		bool built = false;
		bool hd = false; // shows its details
		Engine::Box bounds{};
		Engine::Handle<Engine::Node> go{};
		MeshRef near{}, far{};
		Engine::MeshPtr farMesh{}; // for the band
	};
	struct GridTile {
		TerrainTile place;
		bool built = false;
		Engine::Box bounds{};
		Engine::Handle<Engine::Node> go{};
		MeshRef r0{}, r1{}; // near, far; empty over the sea
	};

	/// By `CoastSub`; the same ones every time.
	static std::vector<Engine::MaterialPtr> MakeMaterials();

	/// To the card, at once and not when a rider comes along.
	static void Send(Engine::Mesh& mesh);

	BuiltCoast(Engine::Node& root, const CoastLayout& layout);

	// What has been worked out becomes part of the scene.
	struct ChunkMeshes {
		Engine::MeshPtr near, far, collision; // collision: null = there is nothing to hit
		CoastProps props;
		RoadMarks marks;
	};
	void Add(Chunk& chunk, ChunkMeshes meshes);
	void Add(GridTile& tile, CoastTerrain::TileMeshes meshes);
	void FinishStatic(const std::string& name, const CoastPiece& landmark);
	Engine::MeshRenderer& Show(const std::string& name, Engine::MeshPtr mesh,
							   std::vector<Engine::MaterialPtr> materials);

	Band* BandOf(const Chunk& chunk) { return &bands[size_t(chunk.index / BandChunks)]; }
	std::vector<Engine::MaterialPtr> FarMats() const {
		return {subMats[CoastSub::Asphalt], subMats[CoastSub::Terrain]};
	}

	Engine::Node& root;                             // "Costiera_SS163"
	const std::vector<Engine::MaterialPtr> subMats; // by `CoastSub`
	std::vector<Chunk> chunks, extraChunks;         // the road's; landmarks
	std::vector<Band> bands;
	std::vector<GridTile> gridTiles;
	std::vector<PropRegion> regions, extraRegions; // by chunks; of landmarks and terrain
	RoadMarks marks;
	std::vector<Engine::Mat4> beachBoats; // ashore
	int ColliderCount = 0;

private:
	void AddCollider(Engine::Node& parent, Engine::MeshPtr mesh);
};

} // namespace Torvella::AllodolaSim
