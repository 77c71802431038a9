/*
 * Replaces many small renderers by one with a single submesh for each material. `Gather` walks
 * down from the root and notes meshes, places and materials, `Key` finds out whether an equal mesh
 * exists, and `Merge` builds it if not. The gathered parts are switched off at the end, so a part
 * whose renderer is enabled later is drawn besides its merged copy.
 */
#include "visuals/scooter/merging.h"

#include <map>

namespace Torvella {

using namespace Engine;

namespace {

/// What is merged: parts in their places, and the material of each of their submeshes, by number.
struct Assembly {
	ShadowMode shadows = ShadowMode::On;
	int layer = 0;
	size_t mostTriangles = SIZE_MAX; // of a part
	std::vector<Mesh::Piece> pieces;
	std::vector<MeshRenderer*> renderers;
	std::vector<size_t> looks; // for each submesh of all pieces
	std::vector<MaterialPtr> materials;

	void Gather(const Node& node, const Mat4& place);
	size_t NumberOf(const MaterialPtr& material);
	std::string Key() const;
	MeshPtr Merge(const std::string& name) const;
};

// The merged renderer has one shadow mode and one layer for everything, so parts that differ in
// these cannot join. Null materials are refused too.
bool CanMerge(const MeshRenderer& renderer, ShadowMode shadows, int layer) {
	constexpr int LastOpaque = 2500;
	return renderer.Shown() && renderer.GetMesh() && !renderer.Materials().empty() && renderer.GetOverrides().Empty() &&
		   renderer.castShadows == shadows && renderer.receiveShadows && renderer.node().layer == layer &&
		   std::ranges::all_of(renderer.Materials(),
							   [](const MaterialPtr& each) { return each && each->Queue() <= LastOpaque; });
}

void Assembly::Gather(const Node& node, const Mat4& place) {
	// An inactive node takes its whole branch out.
	if (!node.Active()) return;
	if (MeshRenderer* renderer = node.Get<MeshRenderer>();
		renderer && CanMerge(*renderer, shadows, layer) && renderer->GetMesh()->TriangleCount() <= mostTriangles) {
		renderers.push_back(renderer);
		pieces.push_back({renderer->GetMesh(), place});
		// Submeshes beyond the last material use that last one. Three submeshes with materials A,
		// B, A add 0, 1, 0 to `looks`.
		for (size_t i = 0; i < renderer->GetMesh()->submeshes.size(); ++i)
			looks.push_back(NumberOf(renderer->Materials()[std::min(i, renderer->Materials().size() - 1)]));
	}
	for (const Node* child : node.Children())
		Gather(*child, place * Compose(child->LocalPosition(), child->LocalRotation(), child->LocalScale()));
}

size_t Assembly::NumberOf(const MaterialPtr& material) {
	const size_t number = size_t(std::ranges::find(materials, material) - materials.begin());
	if (number == materials.size()) materials.push_back(material);
	return number;
}

/// Tells assemblies with different meshes apart.
std::string Assembly::Key() const {
	// Holds the raw bytes of mesh ids, places and material numbers, not the materials: a red and a
	// blue model whose numbers agree share a mesh. The least difference in a place makes another
	// one.
	std::string key;
	const auto add = [&](const auto& value) { key.append(reinterpret_cast<const char*>(&value), sizeof value); };
	for (const Mesh::Piece& piece : pieces) add(piece.mesh->id), add(piece.transform);
	for (const size_t look : looks) add(look);
	return key;
}

MeshPtr Assembly::Merge(const std::string& name) const {
	const MeshPtr whole = Mesh::Combine(name, pieces, false);
	std::vector<std::vector<uint32_t>> byMaterial(materials.size());
	for (size_t i = 0; i < whole->submeshes.size(); ++i) {
		// Relies on the combined submeshes being in the order in which `Gather` met them, as
		// `looks` is.
		std::vector<uint32_t>& corners = byMaterial[looks[i]];
		corners.insert(corners.end(), whole->submeshes[i].begin(), whole->submeshes[i].end());
	}
	whole->submeshes = std::move(byMaterial);
	return whole;
}

} // namespace

void MergeParts(Node& root, ShadowMode shadows, size_t mostTriangles) {
	Assembly assembly;
	assembly.shadows = shadows;
	assembly.mostTriangles = mostTriangles;
	assembly.layer = root.layer;
	// Starts from the identity, not from the root's own pose, because the merged mesh becomes a
	// child of the root.
	assembly.Gather(root, Mat4(1));
	if (assembly.pieces.size() < 2) return;

	static std::map<std::string, std::weak_ptr<Mesh>> made;
	// Must run before the next line: afterwards it would erase the new, still empty entry to which
	// `known` refers.
	std::erase_if(made, [](const auto& entry) { return entry.second.expired(); });
	std::weak_ptr<Mesh>& known = made[assembly.Key()];
	MeshPtr mesh = known.lock();
	if (!mesh) known = mesh = assembly.Merge(root.name);
	MeshRenderer& whole = MeshRenderer::Create("Tutto", &root, mesh, assembly.materials);
	whole.castShadows = shadows;
	whole.node().layer = root.layer;
	for (MeshRenderer* renderer : assembly.renderers) renderer->SetEnabled(false);
}

} // namespace Torvella
