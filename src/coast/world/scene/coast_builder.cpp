/*
 * Turns the layout into meshes and puts them into the scene, either at once for the caller or one
 * stretch of road and one tile of terrain at a time on worker threads. `Step` joins what the last
 * call began, then starts the nearest pieces still to be built. Road and terrain have a shape
 * each, so both workers can run together. Whatever builds at once calls `FinishJobs` first, since
 * a shape must not be used by two threads.
 */
#include "coast/world/scene/coast_builder.h"

#include "coast/kit/coast_kit.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

CoastBuilder::CoastBuilder(BuiltCoast& coast, DetailStreaming& streaming, CoastLayoutPtr layout)
	: coast(coast), streaming(streaming), roadShape(layout), groundShape(layout) {
	CoastKit::MakeAll();
}

void CoastBuilder::GridInit() {
	constexpr float Size = TerrainTile::Size;
	for (const TerrainTile& place : CoastTerrain::Tiles(groundShape)) {
		// The box reaches from 150 - 450 = -300 to 600 in height. `Step` keeps a pointer into this
		// vector, so no tile may be added while a job is under way.
		const Vec3 middle{place.min.x + Size / 2, 150, place.min.y + Size / 2};
		coast.gridTiles.push_back({.place = place, .bounds = Box::FromCentre(middle, {Size, 900, Size})});
	}
}

static BuiltCoast::ChunkMeshes WorkOut(const CoastShape& shape, int index, float s0, float s1) {
	const std::vector<RoadSection> sections = shape.Sections(s0, s1, 2);
	// The seed comes from the index alone, so the order of building doesn't change a chunk's
	// random numbers: index 2 gives 2 * 7919 + 1009 = 16847.
	Random rnd(uint64_t(index) * 7919 + 1009);
	const RoadStretch stretch{s0, s1, sections, rnd};
	CoastPiece piece;
	RoadMarks marks;
	CoastBuilders::BuildRoad(shape, stretch, piece);
	CoastBuilders::BuildSides(shape, stretch, piece);
	CoastBuilders::BuildDetails(shape, stretch, piece, marks);
	CoastBuilders::BuildTunnel(shape, stretch, piece);
	CoastBuilders::BuildHouses(shape, stretch, piece);
	MeshBuilder far(2);
	CoastBuilders::BuildFar(shape, shape.Sections(s0, s1, 10), far);

	const std::string number = std::to_string(index);
	return {.near = piece.mb.ToMesh("Costa_" + number),
			.far = far.ToMesh("Costa_lontano_" + number, false),
			.collision = piece.col.Count() ? piece.col.ToCollider("Collider_" + number) : nullptr,
			.props = std::move(piece.props),
			.marks = std::move(marks)};
}

// Joining the scene

void CoastBuilder::Join(BuiltCoast::Chunk& chunk, BuiltCoast::ChunkMeshes meshes, Vec3 eye) {
	coast.Add(chunk, std::move(meshes));
	streaming.StreamChunkBuilt(chunk, eye);
}

void CoastBuilder::Join(BuiltCoast::GridTile& tile, CoastTerrain::TileMeshes meshes, Vec3 eye) {
	coast.Add(tile, std::move(meshes));
	streaming.StreamUpdate(eye, true);
}

void CoastBuilder::BuildChunk(BuiltCoast::Chunk& chunk, Vec3 eye) {
	// Has to come before `built` is tested: the chunk asked for may be the very one under way, and
	// `roadShape` must be free for this thread.
	FinishJobs(eye);
	if (!chunk.built) Join(chunk, WorkOut(roadShape, chunk.index, chunk.s0, chunk.s1), eye);
}

/// On the plane: tiles are as high as the mountains.
static float SquaredDistance(const BuiltCoast::GridTile& tile, Vec3 place) {
	return tile.bounds.SquaredDistance({place.x, tile.bounds.Centre().y, place.z});
}

void CoastBuilder::BuildTilesNear(Vec3 centre, float radius, Vec3 eye) {
	FinishJobs(eye);
	for (BuiltCoast::GridTile& tile : coast.gridTiles)
		if (!tile.built && SquaredDistance(tile, centre) < radius * radius)
			Join(tile, CoastTerrain::BuildGridTile(groundShape, tile.place), eye);
}

// Piece by piece

/// The first one of the nearest that are still to be built; null = none is left.
template <class Piece, class Distance>
static Piece* NearestToBuild(std::vector<Piece>& pieces, Distance distance) {
	Piece* nearest = nullptr;
	float least = INFINITY;
	for (Piece& piece : pieces) {
		if (piece.built) continue;
		const float away = distance(piece);
		// The first unbuilt piece is taken whatever its distance; of equals the earlier one stays.
		if (nearest && away >= least) continue;
		nearest = &piece;
		least = away;
	}
	return nearest;
}

void CoastBuilder::FinishJobs(Vec3 eye) {
	// `piece` is cleared before the join, so a second call finds nothing and doesn't ask a spent
	// future. `get` waits for an unfinished worker and passes on its exception.
	if (auto* chunk = std::exchange(chunkJob.piece, nullptr)) Join(*chunk, chunkJob.meshes.get(), eye);
	if (auto* tile = std::exchange(tileJob.piece, nullptr)) Join(*tile, tileJob.meshes.get(), eye);
}

bool CoastBuilder::Step(Vec3 eye) {
	FinishJobs(eye);
	const TrackPath& track = *roadShape.Layout().track;
	const auto* chunk = chunkJob.piece = NearestToBuild(coast.chunks, [&](const BuiltCoast::Chunk& chunk) {
		const Vec3 away = track.Position((chunk.s0 + chunk.s1) / 2) - eye;
		return glm::dot(away, away);
	});
	const auto* tile = tileJob.piece =
		NearestToBuild(coast.gridTiles, [&](const BuiltCoast::GridTile& tile) { return SquaredDistance(tile, eye); });
	// `async` would copy the shape, hence `cref`; index and ends go by value, so that the worker
	// needn't read the chunk.
	if (chunk)
		chunkJob.meshes =
			std::async(std::launch::async, WorkOut, std::cref(roadShape), chunk->index, chunk->s0, chunk->s1);
	if (tile)
		tileJob.meshes =
			std::async(std::launch::async, CoastTerrain::BuildGridTile, std::cref(groundShape), tile->place);
	// After the last pieces were begun, one more call joins them and returns false.
	return chunk || tile;
}

} // namespace Torvella::AllodolaSim
