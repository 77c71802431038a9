#include "workshop_scene/bench/line_of_sight.h"

#include "engine/rays/triangle_tree.h"
#include "engine/render/renderer.h"

namespace Torvella::AllodolaSim {

using namespace Engine;

/// Only furniture is looked at triangle by triangle: for every part on the trolley that would cost a frame.
std::vector<LineOfSight::Obstacle> LineOfSight::Near(const Wish& wish, const std::vector<const MeshRenderer*>& around) {
	constexpr float LargestPart = 0.7f; // m across
	const Box reach = Box::FromCentre(wish.point, Vec3(2 * wish.distance));
	std::vector<Obstacle> obstacles;
	for (const MeshRenderer* renderer : around) {
		const Box bounds = renderer->Bounds();
		if (!renderer->GetMesh() || bounds.Empty() || !bounds.Overlaps(reach)) continue;
		obstacles.push_back(
			{renderer, bounds, glm::length(bounds.Size()) < LargestPart && !bounds.Contains(wish.point)});
	}
	return obstacles;
}

bool LineOfSight::Blocks(const Obstacle& obstacle, const Ray& ray, float length) {
	const float toBox = Hit(ray, obstacle.bounds);
	if (toBox < 0 || toBox > length) return false;
	if (obstacle.solid) return true;
	const Mesh& mesh = *obstacle.renderer->GetMesh();
	const TriangleTree& tree = *(trees[&mesh] = TriangleTree::Of(mesh));
	const Mat4& inverse = obstacle.renderer->node().WorldInverse();
	Vec3 normal;
	return tree.Hit({TransformPoint(inverse, ray.origin), TransformVector(inverse, ray.direction)}, length, normal);
}

/// Of the part's middle, which counts most, and a fan of points above and beside it; below is what it rests on.
float LineOfSight::HiddenShare(const Wish& wish, Vec3 direction, const std::vector<Obstacle>& obstacles) {
	constexpr struct {
		Vec2 at; // radii
		float weight;
	} Points[] = {{{0, 0}, 0.4f},  {{-1, 0}, 0.12f},    {{1, 0}, 0.12f},
				  {{0, 1}, 0.12f}, {{-2, 0.5f}, 0.12f}, {{2, 0.5f}, 0.12f}};
	const Vec3 eye = wish.point + direction * wish.distance;
	const Vec3 across = Normalise(glm::cross(Up, direction)), upwards = glm::cross(direction, across);
	float hidden = 0;
	for (const auto& [at, weight] : Points) {
		const Vec3 way = wish.point + (across * at.x + upwards * at.y) * wish.radius - eye;
		const Ray ray{eye, Normalise(way)};
		const float length = glm::length(way) - wish.radius; // what lies right beside the part does not hide it
		if (std::ranges::any_of(obstacles, [&](const Obstacle& one) { return Blocks(one, ray, length); }))
			hidden += weight;
	}
	return hidden;
}

Vec3 LineOfSight::Clearest(const Wish& wish, const std::vector<const MeshRenderer*>& around) {
	constexpr float CostPerDegree = 0.002f; // a turn by 50° is worth a tenth of the view
	constexpr float Leeway = 0.15f;         // by which a direction may face the open side less than the wished one

	const std::vector<Obstacle> obstacles = Near(wish, around);
	Vec3 best = wish.direction;
	float least = HiddenShare(wish, best, obstacles);
	const Vec3 across = Normalise(glm::cross(wish.direction, Up));
	for (const float turn : {0, 20, -20, 40, -40, 65, -65, 90, -90, 135, -135, 180})
		for (const float raise : {0, 18, 36}) {
			const float cost = CostPerDegree * (std::abs(turn) + raise);
			const Vec3 direction = AngleAxis(turn, Up) * AngleAxis(raise, across) * wish.direction;
			const bool turnsAway = glm::dot(direction - wish.direction, wish.open) < -Leeway;
			if (cost >= least || turnsAway || direction.y > wish.steepest) continue;
			const float total = cost + HiddenShare(wish, direction, obstacles);
			if (total < least) best = direction, least = total;
		}
	return best;
}

} // namespace Torvella::AllodolaSim
