/*
 * Works out how open each point of a coat is to the light, by sending rays from its surface
 * against a tree of triangles. Together builds that tree from chosen coats, and it has to exist
 * before Darken or DarkenEvenly fills `coat.open`, which MeshOf later puts into the alpha. Darken
 * samples within triangles and softens the result; DarkenEvenly samples at the points themselves
 * with many more rays.
 */
#include "shade.h"

#include <mutex>

namespace Torvella::Models {

using Engine::TriangleTree;

// The tree stays in mm, unlike the meshes of the model, so `reach` and the offsets from the
// surface are in mm too.
TriangleTree Together(const std::vector<Item>& items,
					  const std::function<bool(const Item&, const Item::Coat&)>& which) {
	Engine::Mesh mesh;
	mesh.submeshes.resize(1);
	for (const Item& item : items)
		for (const Item::Coat& coat : item.coats) {
			if (!which(item, coat)) continue;
			const uint32_t first = uint32_t(mesh.vertices.size());
			for (const Point3 p : coat.skin.points) mesh.vertices.emplace_back(p);
			for (const uint32_t corner : coat.skin.corners) mesh.submeshes[0].push_back(first + corner);
		}
	mesh.RecalculateBounds();
	return TriangleTree(mesh);
}

/// What part of the sky a surface sees at a point, 0..1.
static float Open(const TriangleTree& tree, Vec3 from, Vec3 normal, uint32_t seed, float reach, int rays = 20) {
	// Close to vertical, the cross product with Up would shrink towards zero and could not be
	// normalised, so Right takes its place.
	const Vec3 side =
		glm::normalize(std::abs(normal.y) < 0.9f ? glm::cross(normal, Engine::Up) : glm::cross(normal, Engine::Right));
	const Vec3 other = glm::cross(normal, side);
	float seen = 0;
	for (int ray = 0; ray < rays; ++ray) {
		// Even steps in the square of `flat` crowd the rays around the normal, so a plain mean
		// already weights them by their slope. The seed turns the whole fan, giving seven
		// variants.
		const float height = (float(ray) + 0.5f) / float(rays), turn = float(ray) * 2.399963f + float(seed % 7),
					flat = std::sqrt(height);
		float distance = reach;
		Vec3 struck;
		const Vec3 way =
			side * (flat * std::cos(turn)) + other * (flat * std::sin(turn)) + normal * std::sqrt(1 - height);
		// A near hit darkens more than a far one: at half the reach it still counts 0.5. The start
		// is lifted 0.6 mm so that the ray clears its own triangle.
		seen += tree.Hit({from + normal * 0.6f, way}, distance, struck) ? distance / reach : 1;
	}
	return seen / float(rays);
}

/// Shadows without blotches: every point takes after its neighbours.
static void Soften(Item::Coat& coat) {
	for (int round = 0; round < 2; ++round) {
		// Sums start from each point's own value and read only the round before. In a lone
		// triangle with 1, 0.4 and 0.4 the first becomes (1 + 0.2 + 0.2) / 2 = 0.7.
		std::vector<float> sum(coat.open), weight(coat.open.size(), 1);
		for (size_t i = 0; i < coat.skin.corners.size(); ++i) {
			const uint32_t here = coat.skin.corners[i], next = coat.skin.corners[i % 3 == 2 ? i - 2 : i + 1];
			for (const auto& [to, from] : {std::pair{here, next}, {next, here}})
				sum[to] += 0.5f * coat.open[from], weight[to] += 0.5f;
		}
		for (size_t i = 0; i < sum.size(); ++i) coat.open[i] = sum[i] / weight[i];
	}
}

void Darken(Item::Coat& coat, const TriangleTree& tree, float reach) {
	// Taken from points within the triangles, so that what is hidden in a corner does not darken a whole wall.
	const Skin& skin = coat.skin;
	std::vector<float> sum(skin.points.size()), weight(skin.points.size());
	// One task takes the even triangles, the other the odd ones. Both can touch the same points,
	// so each sums on its own and adds up under the lock.
	InParallel(2, [&](size_t half) {
		std::vector<float> ownSum(skin.points.size()), ownWeight(skin.points.size());
		for (size_t i = 3 * half; i < skin.corners.size(); i += 6) {
			const uint32_t* abc = &skin.corners[i];
			const Vec3 a(skin.points[abc[0]]), b(skin.points[abc[1]]), c(skin.points[abc[2]]);
			// Large triangles count for more; the small addition keeps the weight of one without
			// area above zero.
			const float area = glm::length(glm::cross(b - a, c - a)) + 1e-3f;
			for (int corner = 0; corner < 3; ++corner) {
				Vec3 share(0.15f);
				share[corner] = 0.7f;
				const Vec3 normal = Engine::Normalise(skin.normals[abc[0]] * share.x + skin.normals[abc[1]] * share.y +
													  skin.normals[abc[2]] * share.z);
				if (normal == Vec3(0)) continue;
				ownSum[abc[corner]] +=
					area * Open(tree, a * share.x + b * share.y + c * share.z, normal, uint32_t(i), reach);
				ownWeight[abc[corner]] += area;
			}
		}
		static std::mutex mutex;
		const std::lock_guard lock(mutex);
		for (size_t i = 0; i < sum.size(); ++i) sum[i] += ownSum[i], weight[i] += ownWeight[i];
	});
	coat.open.resize(sum.size());
	for (size_t i = 0; i < sum.size(); ++i)
		coat.open[i] = weight[i] > 0 ? std::clamp(sum[i] / weight[i] * 1.12f, 0.12f, 1.f) : 1;
	Soften(coat);
}

// All points use the same fan of rays, so no pattern from changing seeds shows and no softening
// follows.
void DarkenEvenly(Item::Coat& coat, const TriangleTree& tree, float reach) {
	constexpr int Rays = 160;
	constexpr float Above = 3; // mm: clear of what lies on the surface
	const Skin& skin = coat.skin;
	// Each used point is listed once, so parallel tasks write to separate places and need no lock.
	std::vector<uint32_t> used = skin.corners;
	std::ranges::sort(used);
	used.erase(std::unique(used.begin(), used.end()), used.end());
	coat.open.assign(skin.points.size(), 1);
	InParallel(used.size(), [&](size_t i) {
		const Vec3 normal = skin.normals[used[i]], from = Vec3(skin.points[used[i]]) + normal * Above;
		coat.open[used[i]] = std::max(Open(tree, from, normal, 0, reach, Rays), 0.12f);
	});
}

} // namespace Torvella::Models
