/*
 * Sets a scooter down on its parent by one shift of its position, worked out from the world boxes
 * of its active renderers, with the tyres' boxes also gathered apart.
 */
#include "hub/showroom/view/footprint.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

bool IsTyre(const Renderer& renderer) { return renderer.node().name.find("pneumatico") != std::string::npos; }

Box StandOnParent(Node& scooter, float height) {
	Box all, tyres;
	for (const Renderer* renderer : scooter.AllBelow<Renderer>(Node::Which::ActiveOnly)) {
		const Box box = renderer->Bounds();
		if (box.Empty()) continue;
		all.Add(box);
		if (IsTyre(*renderer)) tyres.Add(box);
	}
	if (all.Empty()) return all;
	const Vec3 parent = scooter.Parent()->Position(), middle = all.Centre();
	const float ground = tyres.Empty() ? all.min.y : tyres.min.y;
	const Vec3 move = parent + Vec3(0, height, 0) - Vec3(middle.x, ground, middle.z);
	scooter.SetPosition(scooter.Position() + move);
	// Only the parent's position is taken off, not its turn, hence the unturned parent.
	return {all.min + move - parent, all.max + move - parent};
}

} // namespace Torvella::AllodolaSim
