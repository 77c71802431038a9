/*
 * Adds up triangles, vertices and copies by category and writes the sums as one line of Italian
 * text, followed by the greatest categories. Renderers and colliders are sorted by their place in
 * the coast's tree, drawn props by the name of their mesh. The remaining functions switch the sea,
 * shadows or distant pieces off and on, so that the cost of each can be seen by comparison.
 */
#include "coast/world/scene/coast_report.h"

#include <set>

#include "coast/world/scene/built_coast.h"
#include "engine/rays/collider.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

namespace {

/// Thousands, without their fraction.
std::string K(int64_t value) { return std::to_string(value / 1000) + "k"; }

/// What there is of each category, in the order in which they were met.
class Tally {
public:
	struct Entry {
		std::string category;
		int64_t triangles = 0, others = 0; // vertices, or things
	};
	void Add(const std::string& category, int64_t triangles, int64_t others) {
		auto entry = std::ranges::find(entries, category, &Entry::category);
		// Goes in at the end, which keeps the order of meeting. The iterator is taken anew, as
		// inserting may move the entries.
		if (entry == entries.end()) entry = entries.insert(entry, {category});
		entry->triangles += triangles;
		entry->others += others;
	}
	Entry Sum() const {
		Entry sum;
		for (const Entry& entry : entries) sum.triangles += entry.triangles, sum.others += entry.others;
		return sum;
	}
	template <class Write>
	std::string Greatest(int top, const Write& write) const {
		std::vector<Entry> sorted = entries;
		// Triangles decide the order even where `write` puts vertices first; equals stay in the
		// order in which they were met. With `top` at 0 or less the text is empty.
		std::ranges::stable_sort(sorted, std::greater(), &Entry::triangles);
		std::string text;
		for (const Entry& entry : sorted)
			if (top-- > 0) text += " | " + entry.category + " " + write(entry);
		return text;
	}

private:
	std::vector<Entry> entries;
};

std::string WithCount(const Tally::Entry& entry) {
	return K(entry.triangles) + " (" + std::to_string(entry.others) + ")";
}

/// "Terreno_3_7" is "Terreno".
std::string WithoutNumbers(std::string_view name) {
	const auto isDigit = [](char c) { return c >= '0' && c <= '9'; };
	std::string kept;
	for (size_t i = 0; i < name.size(); ++i) {
		// A separator goes only together with a digit after it: "Costa_lontano_12" becomes
		// "Costa_lontano", whose first underscore stays.
		const bool gap = (name[i] == '_' || name[i] == ' ') && i + 1 < name.size() && isDigit(name[i + 1]);
		if (!gap && !isDigit(name[i])) kept += name[i];
	}
	return kept;
}

} // namespace

std::string CoastReport::Category(const BuiltCoast& coast, const Node& node) {
	// Climbs to the ancestor directly below the coast's root, which names the piece. A node that
	// hangs there itself gets its own name alone, without a slash. Outside the coast's tree the
	// climb ends at the topmost node.
	const Node* piece = &node;
	while (piece->Parent() && piece->Parent() != &coast.root) piece = piece->Parent();
	return WithoutNumbers(piece->name) + (piece == &node ? "" : "/" + WithoutNumbers(node.name));
}

std::string CoastReport::FrameInstanceStats(const PropDrawer& props, int top) {
	Tally tally;
	for (const PropDrawer::Share& share : props.frameShares) tally.Add(share.name, share.triangles, share.count);
	return "istanze disegnate: " + K(tally.Sum().triangles) + " triangoli in " + std::to_string(tally.Sum().others) +
		   " copie" + tally.Greatest(top, WithCount);
}

std::string CoastReport::VisibleRendererStats(const BuiltCoast& coast, const Camera& camera, int top) {
	Tally tally;
	const Camera::Frustum frustum = camera.GetFrustum();
	// Only the bounds are tested against the view, so what stands hidden behind a mountain counts
	// too.
	for (const MeshRenderer* renderer : coast.root.AllBelow<MeshRenderer>(Node::Which::ActiveOnly))
		if (renderer->GetMesh() && frustum.Sees(renderer->Bounds()))
			tally.Add(Category(coast, renderer->node()), int64_t(renderer->GetMesh()->TriangleCount()), 1);
	return "renderer visibili: " + K(tally.Sum().triangles) + " triangoli in " + std::to_string(tally.Sum().others) +
		   " oggetti" + tally.Greatest(top, WithCount);
}

std::string CoastReport::MemoryStats(const BuiltCoast& coast) {
	std::set<const Mesh*> counted;
	Tally meshes, hit, instances;
	const auto add = [&](Tally& tally, const Mesh* mesh, const Node& node) {
		// A mesh counts once, for the first node that has it. Renderers are gone through before
		// colliders and share this set, so a collider that uses a drawn mesh adds nothing, and
		// `hit` holds only the meshes made for collision.
		if (mesh && counted.insert(mesh).second)
			tally.Add(Category(coast, node), int64_t(mesh->TriangleCount()), int64_t(mesh->vertices.size()));
	};
	for (const MeshRenderer* renderer : coast.root.AllBelow<MeshRenderer>())
		add(meshes, renderer->GetMesh().get(), renderer->node());
	for (const Collider* collider : coast.root.AllBelow<Collider>()) add(hit, collider->GetMesh(), collider->node());
	for (const auto* regions : {&coast.extraRegions, &coast.regions})
		for (const PropRegion& region : *regions)
			for (const PropRegion::RBatch& batch : region.order) {
				const auto count = int64_t(batch.list.size());
				const auto& submeshes = batch.mesh->submeshes;
				// Three indices make a triangle: a submesh of 36 with 500 copies counts 36 / 3 *
				// 500 = 6000. A submesh that the mesh doesn't have counts as 0. The full mesh is
				// taken, not the far version, so this is the upper end of what drawing could cost.
				const size_t sub = size_t(batch.sub), corners = sub < submeshes.size() ? submeshes[sub].size() : 0;
				instances.Add("", int64_t(corners / 3) * count, count);
			}

	const Tally::Entry all = meshes.Sum(), solid = hit.Sum(), copies = instances.Sum();
	return "modelli in memoria: " + K(all.others) + " vertici, " + K(all.triangles) + " triangoli" +
		   meshes.Greatest(10, [](auto& entry) { return K(entry.others) + " v / " + K(entry.triangles) + " t"; }) +
		   " · collider separati " + K(solid.others) + " v / " + K(solid.triangles) + " t · istanze " +
		   std::to_string(copies.others) + " (" + K(copies.triangles) + " triangoli se tutte disegnate)";
}

// Leaving things out

void CoastReport::DebugSea(const BuiltCoast& coast, bool on) {
	if (Node* sea = coast.root.Child("Mare")) sea->SetActive(on);
}

void CoastReport::DebugTerrainShadows(const BuiltCoast& coast, bool on) {
	const auto set = [on](const BuiltCoast::MeshRef& renderer) {
		if (renderer) renderer->castShadows = on ? ShadowMode::On : ShadowMode::Off;
	};
	// Reaches only the detailed renderers of pieces that stand by now; one built later keeps its
	// own setting until the next call.
	for (const BuiltCoast::Chunk& chunk : coast.chunks) set(chunk.near);
	for (const BuiltCoast::GridTile& tile : coast.gridTiles) set(tile.r0);
}

int CoastReport::DebugCullBeyond(const BuiltCoast& coast, Vec3 eye, float distance) {
	constexpr float TileReach = 340.8f; // from a tile's middle to beyond its corners, m
	int off = 0;
	const auto show = [&](const Handle<Node>& piece, bool near) {
		if (!piece) return;
		// A distance of 0 or less switches every piece back on, and the result is then 0.
		const bool on = distance <= 0 || near;
		if (piece->ActiveSelf() != on) piece->SetActive(on);
		// Counts pieces that are off after this call, including those that were off before.
		off += !on;
	};
	for (const BuiltCoast::Chunk& chunk : coast.chunks)
		show(chunk.go, chunk.bounds.SquaredDistance(eye) <= distance * distance);
	for (const BuiltCoast::GridTile& tile : coast.gridTiles) {
		const Vec2 middle = tile.place.min + TerrainTile::Size / 2;
		// Measured from the middle, the reach keeps a tile on while any corner may still be near
		// enough: at 1000 m it goes only when its middle is more than 1340.8 m away.
		show(tile.go, glm::distance(middle, Vec2(eye.x, eye.z)) <= distance + TileReach);
	}
	return off;
}

} // namespace Torvella::AllodolaSim
