#pragma once

#include <future>

#include "coast/world/scene/detail_streaming.h"

namespace Torvella::AllodolaSim {

/// Builds road and terrain piece by piece: around the start at once, the rest nearest first, one stretch of road and
/// one tile of terrain a frame. Other threads work them out, so that no frame waits for long.
class CoastBuilder {
public:
	CoastBuilder(BuiltCoast& coast, DetailStreaming& streaming, CoastLayoutPtr layout);

	void GridInit(); // which tiles of terrain there will be; first of all

	/// The shape that the road is built from. Not to be asked between `Step` and `FinishJobs`.
	const CoastShape& RoadShape() const { return roadShape; }

	// At once. `eye`: from where the coast is seen.
	void BuildChunk(BuiltCoast::Chunk& chunk, Engine::Vec3 eye);
	void BuildTilesNear(Engine::Vec3 centre, float radius, Engine::Vec3 eye);

	/// Puts into the scene what was begun a frame ago, and begins the next pieces. False = everything stands.
	bool Step(Engine::Vec3 eye);
	void FinishJobs(Engine::Vec3 eye);

private:
	template <class Piece, class Meshes>
	struct Job {
		Piece* piece = nullptr; // null: nothing is under way
		std::future<Meshes> meshes;
	};
	void Join(BuiltCoast::Chunk& chunk, BuiltCoast::ChunkMeshes meshes, Engine::Vec3 eye);
	void Join(BuiltCoast::GridTile& tile, CoastTerrain::TileMeshes meshes, Engine::Vec3 eye);

	BuiltCoast& coast;
	DetailStreaming& streaming;
	const CoastShape roadShape, groundShape; // each remembers answers, and so serves one thread at a time
	Job<BuiltCoast::Chunk, BuiltCoast::ChunkMeshes> chunkJob;
	Job<BuiltCoast::GridTile, CoastTerrain::TileMeshes> tileJob;
};

} // namespace Torvella::AllodolaSim
