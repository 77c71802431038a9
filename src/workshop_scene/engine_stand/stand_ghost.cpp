/*
 * Puts a tinted copy of the next part at its anchor, with a sphere that rays can hit and a colour
 * that pulses. ShowGhost clears an earlier ghost through HideGhost before it builds the new one;
 * HitGhost and PulseGhost do nothing while there is none.
 */
#include "engine/core/clock.h"
#include "workshop_scene/engine_stand/engine_block_view.h"
#include "workshop_scene/engine_stand/holographic_ghost.h"

/// The hologram on the engine, at the place of the part that goes on next. Touching it counts as touching that place.
namespace Torvella::AllodolaSim {

using namespace Engine;

void EngineBlockView::ShowGhost(std::string_view node) {
	if (ghost && node == ghostNode) return;
	HideGhost();
	const Inst* inst = Shown(node);
	if (!inst) return;
	if (!ghostMat) {
		const MaterialPtr material = Material::Load("Materials/TV_Ghost");
		if (!material) return;
		// Copied once and kept, so that the pulse writes to this copy and not to the loaded
		// material.
		ghostMat = material->Copy("TV_Ghost (banco)");
	}
	ghostNode = node;
	ghost = Node::Create("Ghost_" + ghostNode, inst->anchor.Get());
	CopyAsGhost(*inst->mounted, *ghost, ghostMat, Node::Which::All);

	Node& grab = Node::Create("PresaGhost", ghost.Get());
	grab.layer = InteractivePartAnchorSystem::Layer;
	grab.SetPosition(this->node().ToWorld(inst->mountCenterLocal));
	// Divided by the scale to stay in metres: a 0.05 m part gets a radius of 0.025 m, a tiny one 6
	// mm.
	grab.Add<Collider>().SetSphere(Vec3(0), std::max(inst->size / 2, 0.006f) / std::max(grab.Scale().x, 0.0001f));
	PartAnchorTag& tag = grab.Add<PartAnchorTag>();
	tag.node = ghostNode;
	tag.ghost = true;
	PulseGhost();
}

void EngineBlockView::HideGhost() {
	if (ghost) ghost->Destroy();
	ghost = nullptr;
	ghostNode.clear();
}

bool EngineBlockView::HitGhost(const Ray& ray) const {
	constexpr float Reach = 50; // m
	Collider::RayHit hit;
	const Collider* grab = ghost ? ghost->GetBelow<Collider>() : nullptr;
	return grab && grab->Raycast(ray, Reach, hit);
}

void EngineBlockView::PulseGhost() {
	// The alpha swings between 0.15 and 0.45, once in about 1.4 s.
	if (ghost)
		ghostMat->Set("_BaseColor", Colour{0.3f, 0.62f, 1, 0.3f + 0.15f * float(std::sin(4.5 * Clock::GameTime()))});
}

} // namespace Torvella::AllodolaSim
