/*
 * Stores what a mesh renderer draws and bumps `changes` whenever a setter lets a new value
 * through, while enabling and disabling put the renderer into RenderWorld and take it out.
 */
#include "engine/render/renderer.h"

#include "engine/render/view/render_world.h"

namespace Torvella::Engine {

MeshRenderer& MeshRenderer::Create(std::string_view name, Node* parent, MeshPtr mesh,
								   std::vector<MaterialPtr> materials) {
	MeshRenderer& renderer = Node::Create(name, parent).Add<MeshRenderer>();
	renderer.SetMesh(std::move(mesh));
	renderer.SetMaterials(std::move(materials));
	return renderer;
}

void MeshRenderer::SetMesh(MeshPtr newMesh) {
	if (newMesh == mesh) return;
	mesh = std::move(newMesh);
	++changes;
}
void MeshRenderer::SetMaterials(std::vector<MaterialPtr> newMaterials) {
	if (newMaterials == materials) return;
	materials = std::move(newMaterials);
	++changes;
}
void MeshRenderer::SetOverrides(Overrides newOverrides) {
	// Overrides are not compared: only empty on empty is skipped, so setting the same filled
	// overrides again still counts as a change.
	if (newOverrides.Empty() && overrides.Empty()) return;
	overrides = std::move(newOverrides);
	++changes;
}

Box MeshRenderer::MeshBounds() const { return mesh ? mesh->bounds.Transformed(node().World()) : Box(); }

void MeshRenderer::OnEnable() { RenderWorld::Get().Add(*this); }
void MeshRenderer::OnDisable() { RenderWorld::Get().Remove(*this); }

} // namespace Torvella::Engine
