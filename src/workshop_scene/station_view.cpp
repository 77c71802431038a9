/*
 * Hides the walls that stand between the camera's eye and the station's focus, while their shadows
 * stay, and touches the renderers just when a wall's state changes.
 */
#include "workshop_scene/station_view.h"

#include "engine/render/renderer.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

static bool StandsBetween(const Node& wall, Vec3 eye, Vec3 focus) {
	constexpr float Margin = 0.2f; // m; so near to its inner side, what hangs on it fills the picture
	const Vec3 size = wall.LocalScale();
	// Measured along the wall's thinnest axis, with the focus side made positive: eye -0.1 and
	// focus -2 give 0.1, below the margin, so the wall opens.
	const int across = size.x < std::min(size.y, size.z) ? 0 : size.y < size.z ? 1 : 2;
	const auto offset = [&](Vec3 point) { return wall.DirectionToLocal(point - wall.Position())[across]; };
	return offset(eye) * glm::sign(offset(focus)) < Margin;
}

void StationView::OpenTowards(std::optional<Vec3> eye) {
	open.resize(walls.size());
	for (size_t i = 0; i < walls.size(); ++i) {
		if (!walls[i]) continue;
		const bool inTheWay = eye && StandsBetween(*walls[i], *eye, node().Position());
		if (inTheWay == open[i]) continue;
		open[i] = inTheWay;
		for (Renderer* renderer : walls[i]->AllBelow<Renderer>())
			renderer->castShadows = inTheWay ? ShadowMode::ShadowsOnly : ShadowMode::On;
	}
}

} // namespace Torvella::AllodolaSim
