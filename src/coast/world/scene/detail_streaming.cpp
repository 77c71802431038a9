/*
 * Decides by distance which renderers show each part of the coast. A stretch of road has a near
 * and a far version, and once all chunks of a band are built, one merged mesh can stand for all
 * their far versions. `StreamUpdate` first marks which chunks are near and which bands hold such a
 * chunk, then switches the renderers accordingly. Tiles of terrain simply change between two
 * versions.
 */
#include "coast/world/scene/detail_streaming.h"

#include "engine/core/clock.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

static float DetailRadius(QualityPreset quality) {
	return quality == QualityPreset::MobilePerformance ? 350 : quality == QualityPreset::Balanced ? 450 : 600;
}

DetailStreaming::DetailStreaming(BuiltCoast& coast, QualityPreset quality)
	: coast(coast), hdRadius(DetailRadius(quality)) {}

void DetailStreaming::SetOn(MeshRenderer* renderer, bool on) {
	if (renderer && renderer->Enabled() != on) renderer->SetEnabled(on);
}

/// On the plane, from a tile's edge.
static float SquaredDistance(const TerrainTile& tile, Vec3 eye) {
	constexpr float Half = TerrainTile::Size / 2;
	// Inside the tile both parts are 0. An eye 30 m past one edge and 40 m past the next gives 30²
	// + 40² = 2500.
	const Vec2 beyond = glm::max(glm::abs(Vec2(eye.x, eye.z) - tile.min - Half) - Half, Vec2(0));
	return glm::dot(beyond, beyond);
}

void DetailStreaming::StreamUpdate(Vec3 eye, bool force) {
	constexpr double EveryS = 0.15;
	if (!force && Clock::UnscaledTime() < nextStream) return;
	nextStream = Clock::UnscaledTime() + EveryS;
	// Already squared, as the distances below are: 600 m becomes 360000.
	const float radius = hdRadius * hdRadius;

	for (BuiltCoast::Band& band : coast.bands) band.anyHd = false;
	for (BuiltCoast::Chunk& chunk : coast.chunks) {
		if (!chunk.near) continue;
		chunk.hd = chunk.bounds.SquaredDistance(eye) < radius;
		coast.BandOf(chunk)->anyHd |= chunk.hd;
	}
	// Needs a pass of its own, since `anyHd` is settled only when all chunks of the band have been
	// seen. A chunk shows its near version, its far one, or neither while the merged band stands
	// in for it.
	for (const BuiltCoast::Chunk& chunk : coast.chunks) {
		if (!chunk.near) continue;
		const BuiltCoast::Band& band = *coast.BandOf(chunk);
		const bool merged = band.r && !band.anyHd;
		SetOn(chunk.near.Get(), chunk.hd);
		SetOn(chunk.far.Get(), !merged && !chunk.hd);
	}
	for (const BuiltCoast::Band& band : coast.bands) SetOn(band.r.Get(), !band.anyHd);
	for (const BuiltCoast::GridTile& tile : coast.gridTiles) {
		const bool near = SquaredDistance(tile.place, eye) < radius;
		SetOn(tile.r0.Get(), near);
		SetOn(tile.r1.Get(), !near);
	}
}

void DetailStreaming::StreamChunkBuilt(BuiltCoast::Chunk& chunk, Vec3 eye) {
	chunk.hd = chunk.bounds.SquaredDistance(eye) < hdRadius * hdRadius;
	SetOn(chunk.near.Get(), chunk.hd);
	SetOn(chunk.far.Get(), !chunk.hd);
	BuiltCoast::Band& band = *coast.BandOf(chunk);
	for (int i = band.first; i <= band.last; ++i)
		if (!coast.chunks[size_t(i)].built) return;
	// Reached only once the whole band is built. The forced update then switches off the single
	// far versions that the merged mesh replaces.
	MergeBand(band, chunk.index / BuiltCoast::BandChunks);
	StreamUpdate(eye, true);
}

void DetailStreaming::MergeBand(BuiltCoast::Band& band, int number) {
	std::vector<Mesh::Piece> pieces;
	for (int i = band.first; i <= band.last; ++i) pieces.push_back({coast.chunks[size_t(i)].farMesh});
	const std::string name = std::to_string(number);
	const MeshPtr whole = Mesh::Combine("Costa_lontano_fascia_" + name, pieces, false);
	// `band.r` stays null, and the chunks go on showing their own far versions.
	if (!whole->TriangleCount()) return;

	const size_t slots = coast.FarMats().size();
	for (size_t i = slots; i < whole->submeshes.size(); ++i) {
		// The pieces' submeshes lie one after another, so those with the same remainder share a
		// material: with 2 slots, submesh 5 joins submesh 1. This needs as many submeshes in each
		// far mesh as there are far materials.
		std::vector<uint32_t>& all = whole->submeshes[i % slots];
		all.insert(all.end(), whole->submeshes[i].begin(), whole->submeshes[i].end());
	}
	whole->submeshes.resize(slots);
	band.r = coast.Show("Lontano_fascia_" + name, whole, coast.FarMats());
	band.r->castShadows = ShadowMode::Off;
}

} // namespace Torvella::AllodolaSim
