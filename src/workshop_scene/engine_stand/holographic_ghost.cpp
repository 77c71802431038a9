/*
 * Builds one hologram at a time and throws it away when the next comes. Show finds the place by
 * the part's anchor or else its station, fills a new node with ghost copies or a ball, and hangs
 * it there. Meshes and arrow share one material made for this hologram, which OnFrame pulses until
 * Hide lets go of it.
 */
#include "workshop_scene/engine_stand/holographic_ghost.h"

#include "engine/core/clock.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

Node* HolographicGhost::FindByName(std::string_view name) { return name.empty() ? nullptr : Node::FindActive(name); }

void HolographicGhost::OnCreate() {
	if (!ghostMaterial) ghostMaterial = Material::Load("Materials/TV_Ghost");
}

int CopyAsGhost(const Node& source, Node& ghost, const MaterialPtr& material, Node::Which which) {
	constexpr float LargerBy = 1.01f; // shows in front of what it copies
	int copies = 0;
	for (const MeshRenderer* renderer : source.AllBelow<MeshRenderer>(which)) {
		if (!renderer->GetMesh()) continue;
		const Node& from = renderer->node();
		MeshRenderer& copy = MeshRenderer::Create(from.name, &ghost, renderer->GetMesh(), {material});
		copy.castShadows = ShadowMode::Off;
		copy.receiveShadows = false;
		copy.node().SetPose(from.Position(), from.Rotation());
		// World scale set as local scale, which fits only while `ghost` has no parent and no scale
		// of its own.
		copy.node().SetLocalScale(from.Scale() * LargerBy);
		++copies;
	}
	return copies;
}

void HolographicGhost::Show(const PartNode* node) {
	Hide();
	if (!node) return;
	Node* anchor = FindByName(node->anchor);
	Node* parent = anchor ? anchor : FindByName("STATION_" + node->station);
	if (!parent) return;

	if (ghostMaterial) {
		// A copy, so that the pulsing does not change the material it came from.
		inst = ghostMaterial->Copy(ghostMaterial->name);
	} else {
		inst = std::make_shared<Material>(Shader::Unlit(), "Ologramma");
		inst->Set("_Surface", 1);
	}
	Node& hologram = Node::Create("Ghost_" + node->id);
	current = hologram;
	const int copies = anchor ? CopyAsGhost(*anchor, hologram, inst, Node::Which::ActiveOnly) : 0;
	if (copies == 0) { // something to look at where the part has no shape yet
		MeshRenderer& ball = MeshRenderer::Create("Sfera", &hologram, Mesh::Sphere(), {inst});
		ball.node().SetPosition(parent->Position() + Up * 0.15f);
		ball.node().SetLocalScale(0.12f);
	}
	// Only now, as CopyAsGhost relies on a node without a parent and must not find the hologram
	// below its own source.
	hologram.SetParent(parent);
	if (node->HasOrientation()) AddArrow(*parent);
}

/// The direction in which the part must face.
void HolographicGhost::AddArrow(const Node& parent) {
	const Vec3 start = parent.Position() + Up * 0.12f;
	arrow = current->Add<LineRenderer>();
	arrow->points = {start, start + parent.ForwardAxis() * 0.18f};
	arrow->width = 0.012f;
	arrow->material = inst;
}

void HolographicGhost::Hide() {
	if (current) current->Destroy();
	current = nullptr;
	arrow = nullptr;
	inst = nullptr;
}

void HolographicGhost::OnFrame() {
	if (!inst) return;
	// Runs from 0.1 to 1 and back in about 1.6 s of game time, which takes an alpha of 0.45 down
	// to 0.045.
	const float pulse = 0.55f + 0.45f * float(std::sin(4 * Clock::GameTime()));
	inst->Set("_BaseColor", ghostColor.WithAlpha(ghostColor.a * pulse));
}

} // namespace Torvella::AllodolaSim
