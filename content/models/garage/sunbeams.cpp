#include "room.h"

/// Dust in the sun: crossed sheets along its rays, which content/Shaders/sunbeam.glsl makes glow.
namespace Torvella::Models {

/// How far the sun's ray goes from a place until it meets floor or wall, mm.
static double Reach(Point3 from) {
	const Point3 end{RoomX, 0, RoomFront}, steps = (from - end) / Point3(ToSun);
	return std::min({steps.x, steps.y, steps.z});
}

/// The rays through a line across an opening.
static void AddSheet(Point3 from, Point3 to) {
	Skin skin;
	skin.points = {from, to, to - Point3(ToSun) * Reach(to), from - Point3(ToSun) * Reach(from)};
	skin.normals.assign(4, glm::normalize(glm::cross(ToSun, Vec3(to - from))));
	skin.corners = {0, 1, 2, 0, 2, 3};
	Shared("G_muro_struttura").Add(Surface::Dust, std::move(skin)).coats.back().uv = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
}

static void AddBeam(const Area& hole, const std::function<Point3(double, double)>& at) {
	for (const double share : {0.3, 0.7}) {
		const double x = glm::mix(hole.left, hole.right, share), y = glm::mix(hole.bottom, hole.top, share);
		AddSheet(at(hole.left, y), at(hole.right, y));
		AddSheet(at(x, hole.bottom), at(x, hole.top));
	}
}

void AddSunbeams() {
	for (const Area& hole : Skylights) AddBeam(hole, [](double x, double z) { return Point3{x, RoomHeight, z}; });
	for (const Window& window : Windows)
		if (window.wall == &LeftWall) AddBeam(window.hole, [](double x, double y) { return LeftWall.At({x, y, 0}); });
}

} // namespace Torvella::Models
